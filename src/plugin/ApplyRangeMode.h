#pragma once

#include "foundation/EkEnumerations.h"

// Where a controller or a multiparameter moves the position of a parameter, 0..1.
// The controller stands at x, -1..1; base, maximum and range are the settings of its link, 0..1.
double ApplyRangeMode(double x, double base, double maximum, double range, EkRangeMode mode, bool invert);
