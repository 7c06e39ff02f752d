#pragma once

#include "foundation/EkString.h"

#include <functional>

class EkControl;
class EkLayout;
class EkXMLItem;

// Builds trees of controls from their definitions:
//
//     <panel id="Main" caption="Main">
//      <grid columns="2">
//       <static text="Gain"/><knob id="Gain"/>
//      </grid>
//     </panel>
//
// The name of an element says what it makes, its attributes are read by what was made. Controls in a layout's
// element go into that layout; those directly in a control's element lie where they say. Elements with
// unknown names belong to the control around them. A layout's element in another one's becomes the last
// layout, which takes the controls that follow.
//
// Each room adds its controls once, before the first window (RegisterGuiControls and the like).
namespace EkXmlLoaderRegistry {
using CreateControl = std::function<EkControl*(EkControl& parent)>;
using CreateLayout = std::function<EkLayout*(EkControl& owner)>;

void AddControl(const EkString& keyword, CreateControl create);
void AddLayout(const EkString& keyword, CreateLayout create);

// A control without arguments of its own.
template <class Control> void AddControl(const EkString& keyword) {
    AddControl(keyword, [](EkControl& parent) { return new Control(&parent); });
}

// `attach`: to the last layout of the parent.
void LoadChildren(EkControl& parent, const EkXMLItem& element, bool attach);

// At the end of the module.
void Clear();
} // namespace EkXmlLoaderRegistry

// The layouts, and the controls that only hold or show something.
void RegisterGuiControls();
