/*
 * Fills a control from the attributes of an XML element, then has the registry load the element's
 * children. Plain yes-or-no settings come from two tables that pair an attribute name with a
 * member pointer, one for controls and one for the window of a root. Settings with consequences go
 * through their setters, while positions and sizes are written straight to the fields. Children
 * come last, so they find their parent's own attributes already read.
 */
#include "gui/EkControl.h"
#include "gui/EkXmlLoaderRegistry.h"
#include "gui/ReadAttributes.h"

// What all controls read from their definitions.

namespace {

// With the member pointer in the row, a further flag needs one more row in a table and no code in
// LoadFromXML.
template <class Object> struct FlagAttribute {
    std::u16string_view name;
    bool Object::*flag;
};

constexpr FlagAttribute<EkControl> controlFlags[] = {
    {u"tabstop", &EkControl::tabStop},
    {u"autodetectminimalsize", &EkControl::autoDetectMinimalSize},
    {u"overlaycontrol", &EkControl::overlayControl},
    {u"adaptsize", &EkControl::adaptSize},
    {u"plastic", &EkControl::plastic},
    {u"plasticadaptsize", &EkControl::plasticAdaptSize},
    {u"collapsable", &EkControl::collapsable},
    {u"layoutsaveratio", &EkControl::ratioFollowsMinimalSize},
    {u"useparenthelp", &EkControl::useParentHelp},
    {u"enablesavestate", &EkControl::enableSaveState},
    {u"savesubcontrolstate", &EkControl::saveSubcontrolState},
};

constexpr FlagAttribute<WindowData> windowFlags[] = {
    {u"closeonescape", &WindowData::closeOnEscape},
    {u"movetoscreencenter", &WindowData::moveToScreenCenter},
    {u"autosavestate", &WindowData::autoSaveState},
    {u"savewindowpos", &WindowData::saveWindowPosition},
    {u"savewindowsize", &WindowData::saveWindowSize},
};

} // namespace

void EkControl::LoadFromXML(const EkXMLItem& element) {
    for (const auto& [name, flag] : controlFlags) ReadFlag(element, name, this->*flag);
    if (IsRoot())
        for (const auto& [name, flag] : windowFlags) ReadFlag(element, name, (*window).*flag);

    // `now` starts as the present value for ReadFlag to replace, and the setter runs in either
    // case.
    const auto setFlag = [&](std::u16string_view name, bool now, void (EkControl::*set)(bool)) {
        ReadFlag(element, name, now);
        (this->*set)(now);
    };
    ReadText(element, u"id", id);
    setFlag(u"visible", visible, &EkControl::SetVisible);
    setFlag(u"enabled", enabled, &EkControl::SetEnabled);
    setFlag(u"collapsed", collapsed, &EkControl::SetCollapsed);
    if (const EkString* const name = element.FindAttribute(u"controltype"))
        SetControlType(ParseEnum<EkControlType>(*name));
    if (const EkString* const name = element.FindAttribute(u"font")) SetFont(ParseEnum<EkStdFont>(*name));

    // This goes round SetSize, so a size given here is neither raised to the minimal size nor
    // followed by a refresh.
    const auto readPair = [&](std::u16string_view x, std::u16string_view y, EkPoint& pair) {
        ReadExtent(element, x, pair.x);
        ReadExtent(element, y, pair.y);
    };
    readPair(u"posx", u"posy", position);
    readPair(u"sizex", u"sizey", size);
    readPair(u"minclientsizex", u"minclientsizey", minimalClientSize);
    readPair(u"layoutratiox", u"layoutratioy", layoutRatio);
    readPair(u"layoutborderx", u"layoutbordery", layoutBorder);
    if (const EkString* const name = element.FindAttribute(u"layoutplacement"))
        layoutPlacement = uint8_t(ParseEnum<EkAlignment>(*name));
    int isClient = 0, showsHelp = 1;
    ReadInteger(element, u"clientlayout", isClient);
    // A root has no parent whose client it could be, so the attribute does nothing there.
    if (isClient && parent) parent->SetClientControl(this);

    if (const EkString* const text = element.FindAttribute(u"caption"))
        SetCaption(*text, EkCaptionType::Normal);
    // Read after the caption, because SetCaption has just set the type to Normal.
    if (const EkString* const name = element.FindAttribute(u"captiontype"))
        SetCaptionType(ParseEnum<EkCaptionType>(*name));
    // Help is on unless the element turns it off. UpdateHelpButton later drops the flag if there
    // is nothing to explain.
    ReadInteger(element, u"showhelp", showsHelp);
    if (showsHelp) SetCaptionFlags(captionFlags | HelpButton);
    ReadText(element, u"help", help);

    EkXmlLoaderRegistry::LoadChildren(*this, element, false);
}
