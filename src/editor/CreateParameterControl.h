#pragma once

#include "foundation/EkEnumerations.h"
#include "gui/EkControl.h"
#include "plugin/EkPluginParameter.h"

// A control that edits a parameter record in place. It has neither label nor listeners.
struct ParameterControl {
    EkControl* control = nullptr; // null for groups and buttons
    bool needsLabel = true;       // false when it shows the name itself
};
// Without an id and a label it has those of the record.
ParameterControl CreateParameterControl(EkPluginParameter& record, EkControl& parent, EkEditorMode mode,
                                        EkString id = {}, EkString label = {});

// The help text of a record, with its range and default when it is a number.
EkString GetParameterHelp(const EkPluginParameter& record);
