#pragma once

#include "controls/EkControlValue.h"

// Rows of parameter panels: a label and a control for a value, in the panel's last grid of two columns.

enum class ValueRow { Tracker, Knob, Button };

// A knob shows the label itself and takes both columns.
EkControlValue& AddValueControl(EkControl& panel, ValueRow kind, EkContentDataRef label, EkString id,
                                EkEditedValue value);
// The same without knobs: sliders take their place.
EkControlValue& AddValueRow(EkControl& panel, ValueRow kind, EkContentDataRef label, EkString id,
                            EkEditedValue value);
