#include "graphs/RegisterGraphs.h"

void RegisterGraphs() {}
