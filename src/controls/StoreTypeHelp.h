#pragma once

#include "foundation/Translate.h"
#include "io/EkXMLItem.h"

#include <initializer_list>

// Describes a kind of control for help: its name, what it is for, and a line for each thing that the user can
// do with it. Keys and clicks stand in <control> tags.
inline void StoreTypeHelp(EkXMLItem& element, const EkString& name, const EkString& description,
                          std::initializer_list<EkString> uses) {
    element.SetAttribute(u"controlname", Translate(name));
    element.SetAttribute(u"control", Translate(description));
    for (const EkString& use : uses) element.AppendSubItem(u"controlitem").SetText(Translate(use));
}
