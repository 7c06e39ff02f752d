/*
 * Fills its area, less a margin, with a standard colour or one of its own, and paints the content
 * over it.
 */
#include "graphs/colors/EkColorBox.h"

EkColorBox::EkColorBox(EkControl* parent, EkString id, EkContentDataRef content, bool stretches)
    : EkControlContent(parent, std::move(id), std::move(content)) {
    tabStop = false;
    passive = true;
    SetControlType(EkControlType::NoBackground);
    if (!stretches) layoutRatio.x = 0;
    ApplyDefaultSize();
}

EkPoint EkColorBox::GetContentSize() {
    // An empty content asks for a single pixel, so the size then comes from the layout or the
    // owner.
    return GetContent()->IsEmpty() ? EkPoint{1, 1} : EkControlContent::GetContentSize();
}

void EkColorBox::Paint(EkDrawer& drawer) {
    const EkColor color = ownColor.alpha ? ownColor : drawer.GetStateColor(int(colorIndex));
    // Multiplies three alphas, adding 1 so that 255 changes nothing: alpha 128 with an opaque
    // colour and a state alpha of 255 stays 128.
    const int opacity = alpha * (color.alpha + 1) >> 8;
    const EkColor fill = color.WithAlpha(drawer.GetStateAlpha() * (opacity + 1) >> 8);
    const EkRect area = GetContentRect();
    const EkRect box{area.x1 + margin, area.y1 + margin, area.x2 - margin, area.y2 - margin};
    if (radius > 0)
        drawer.FillRoundRectangle(box, radius, fill);
    else
        drawer.FillRectangle(box, fill);
    if (!GetContent()->IsEmpty()) EkControlContent::Paint(drawer);
}
