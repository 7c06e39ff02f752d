/*
 * Builds controls and layouts from XML by looking up each element's name in two tables of
 * creators. LoadChildren makes the object, lets it read its element, and goes down into layouts
 * itself. The tables are shared by all callers and have to be filled, by RegisterGuiControls or
 * the Add functions, before anything is loaded, because unknown names are skipped silently.
 */
#include "gui/EkXmlLoaderRegistry.h"

#include "foundation/Lasting.h"
#include "gui/EkControlContent.h"
#include "gui/EkLayoutCorner.h"
#include "gui/EkLayoutGrid.h"
#include "gui/EkLayoutSwitch.h"
#include "gui/EkPanel.h"
#include "gui/ReadAttributes.h"

#include <map>

namespace {

// LoadChildren asks `controls` first, so a keyword that is in both tables makes a control.
struct Creators {
    std::map<EkString, EkXmlLoaderRegistry::CreateControl, EkTextLess> controls;
    std::map<EkString, EkXmlLoaderRegistry::CreateLayout, EkTextLess> layouts;
};

} // namespace

void EkXmlLoaderRegistry::AddControl(const EkString& keyword, CreateControl create) {
    // A keyword that is registered again replaces its earlier creator.
    Lasting<Creators>().controls[keyword] = std::move(create);
}

void EkXmlLoaderRegistry::AddLayout(const EkString& keyword, CreateLayout create) {
    Lasting<Creators>().layouts[keyword] = std::move(create);
}

// With `attach`, the controls found go into the parent's last layout, so it must have one by then.
// Without it they are made and loaded but not placed.
void EkXmlLoaderRegistry::LoadChildren(EkControl& parent, const EkXMLItem& element, bool attach) {
    const Creators& creators = Lasting<Creators>();
    for (const auto& item : element.GetItems()) {
        if (const auto found = creators.controls.find(item->GetName()); found != creators.controls.end()) {
            EkControl* const control = found->second(parent);
            control->LoadFromXML(*item);
            // The client control is left out of the layout even when attaching.
            if (!attach || parent.clientControl == control) continue;
            EkLayout& layout = *parent.layouts.back();
            layout.AddControl(*control);
            // The same element is read twice: by the control for itself, and by the layout for the
            // control's place, which has to be added first.
            layout.LoadControlXML(*control, *item);
        } else if (const auto found = creators.layouts.find(item->GetName());
                   found != creators.layouts.end()) {
            // Controls inside a layout element become children of the same parent, not of the
            // layout. For a `panel` within `top`, the creator makes the layout for the parent, and
            // the inner call makes the panel and attaches it.
            found->second(parent)->LoadFromXML(*item);
            LoadChildren(parent, *item, true);
        }
    }
}

// After this, elements are skipped until creators are registered again.
void EkXmlLoaderRegistry::Clear() { Lasting<Creators>() = {}; }

// The keywords are what the XML has to say and needn't resemble the class: `overlay` makes an
// EkLayoutSwitch.
void RegisterGuiControls() {
    using namespace EkXmlLoaderRegistry;
    AddLayout(u"grid", [](EkControl& owner) { return new EkLayoutGrid(&owner); });
    AddLayout(u"top", [](EkControl& owner) { return new EkLayoutTop(&owner); });
    AddLayout(u"left", [](EkControl& owner) { return new EkLayoutLeft(&owner); });
    AddLayout(u"right", [](EkControl& owner) { return new EkLayoutRight(&owner); });
    AddLayout(u"bottom", [](EkControl& owner) { return new EkLayoutBottom(&owner); });
    AddLayout(u"corner", [](EkControl& owner) { return new EkLayoutCorner(&owner); });
    AddLayout(u"vertical", [](EkControl& owner) { return new EkLayoutVertical(&owner); });
    AddLayout(u"horizontal", [](EkControl& owner) { return new EkLayoutHorizontal(&owner); });
    AddLayout(u"overlay", [](EkControl& owner) { return new EkLayoutSwitch(&owner); });
    AddLayout(u"occupyborder", [](EkControl& owner) { return new EkLayoutOccupyBorder(&owner); });

    AddControl<EkControl>(u"control");
    AddControl<EkPanel>(u"panel");
    AddControl<EkContainer>(u"container");
    // Has a creator of its own because the constructor needs content as well: it starts without
    // text, and the flags keep what is set to one line.
    AddControl(u"static", [](EkControl& parent) {
        return new EkStatic(&parent, {},
                            EkContentDataRef::ConstructText({}, EkDrawer::TextMiddle | EkDrawer::SingleLine));
    });
    AddControl(u"multilinestatic", [](EkControl& parent) { return new EkStaticMultiLine(&parent, {}, {}); });
}
