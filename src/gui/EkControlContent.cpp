/*
 * Sizes and paints controls by the content they hold. A new content is stored by ReplaceContent,
 * which then hands it to PrepareContent; SetContent also asks for a repaint. Measuring and
 * painting both go through the virtual GetContent, so a class that picks another content there is
 * measured for what it shows.
 */
#include "gui/EkControlContent.h"

#include "gui/ControlLook.h"
#include "gui/EkLayoutGrid.h"

EkControlContent::EkControlContent(EkControl* parent, EkString id, EkContentDataRef content)
    : EkControl(parent, std::move(id)), content(std::move(content)) {}

void EkControlContent::SetContent(EkContentDataRef newContent) {
    ReplaceContent(std::move(newContent));
    Invalidate();
}

// The hook gets the stored member itself, so its changes are kept. The constructor and LoadFromXML
// don't call it.
void EkControlContent::ReplaceContent(EkContentDataRef newContent) {
    content = std::move(newContent);
    PrepareContent(content);
}

void EkControlContent::LoadFromXML(const EkXMLItem& element) {
    EkControl::LoadFromXML(element);
    content.LoadFromXML(element);
}

EkPoint EkControlContent::GetContentSize() {
    ControlMeasurer measurer(*this);
    const EkDrawer& drawer = measurer.GetDrawer();
    const EkContentDataRef shown = GetContent();
    if (plastic) return {shown->ComputeMinimalWidth(drawer), shown->ComputeHeight(drawer)};
    return shown->ComputeSize(drawer);
}

int EkControlContent::ComputePlasticSize(bool vertical, int extent) {
    ControlMeasurer measurer(*this);
    const EkDrawer& drawer = measurer.GetDrawer();
    const EkContentDataRef shown = GetContent();
    return vertical ? shown->ComputeWidthForHeight(drawer, extent)
                    : shown->ComputeHeightForWidth(drawer, extent);
}

void EkControlContent::PaintBackground(EkDrawer& drawer) {
    if (!inverseBackground) return EkControl::PaintBackground(drawer);
    const EkColor color = drawer.GetStateColor(int(EkStdColor::Shape));
    // The added 1 lets an opaque colour keep the whole state alpha: 255 with 200 gives 256 * 200
    // >> 8 = 200, while 127 with 200 gives 100.
    const int alpha = (color.alpha + 1) * drawer.GetStateAlpha() >> 8;
    const EkPoint shown = GetShownSize();
    drawer.FillRectangle({0, 0, shown.x - 1, shown.y - 1},
                         EkColor::FromRGB(255 - color.red, 255 - color.green, 255 - color.blue, alpha));
}

void EkControlContent::Paint(EkDrawer& drawer) { GetContent()->Draw(drawer, GetContentRect()); }

EkStatic::EkStatic(EkControl* parent, EkString id, EkContentDataRef content, bool keepRatio)
    : EkControlContent(parent, std::move(id), std::move(content)) {
    SetControlType(EkControlType::Static);
    passive = true;
    tabStop = false;
    if (!keepRatio) layoutRatio.x = 0;
    ApplyDefaultSize();
}

EkStatic& EkControl::AddLabel(EkContentDataRef content, EkControl& child) {
    // A layout enters `layouts` in its base constructor, so back() finds the new one and this
    // control owns it.
    if (layouts.empty()) new EkLayoutGrid(this, 2);
    EkLayout& layout = *layouts.back();
    auto* const label = new EkStatic(this, child.GetId() + u"Label", std::move(content));
    // With both ratios 0 the text keeps its size, while the child's 100 lets it stretch sideways.
    label->layoutRatio = {};
    layout.AddControl(*label);
    child.layoutRatio.x = 100;
    child.statePartner = label;
    layout.AddControl(child);
    return *label;
}

EkStaticMultiLine::EkStaticMultiLine(EkControl* parent, EkString id, EkString text, int textLayout)
    : EkStatic(parent, std::move(id),
               EkContentDataRef::ConstructText(std::move(text), textLayout & ~EkDrawer::SingleLine)) {
    // The EkStatic constructor has set the horizontal ratio to 0, so this has to come after it.
    layoutRatio = {100, 100};
}
