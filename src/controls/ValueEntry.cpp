#include "controls/EkControlValue.h"
void EkControlValue::ShowValueMenu() {}
void EkControlValue::EnterValue(bool) {}
