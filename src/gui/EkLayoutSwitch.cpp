/*
 * Lays out pages that share one place, and margins that are kept free. ShowOnly decides which page
 * is visible, Arrange gives that page its cell and returns what is left of the area, and Measure
 * asks for room for the largest page. The border layout takes no controls: its two margins shrink
 * the area in Arrange and are added to the needs in Measure.
 */
#include "gui/EkLayoutSwitch.h"

#include "gui/EkControl.h"
#include "gui/ReadAttributes.h"

void EkLayoutSwitch::ShowOnly(EkControl* page, bool refresh) {
    if (items.empty()) return;
    // Without a page, the first one leads to the parent. The pointer is tested again below,
    // because the owner may be gone after the changes.
    const EkControlPointer owner = (page ? page : items[0])->GetParent();
    {
        const EkLayoutStateGuard guard(*owner);
        for (size_t i = 0; i < items.size(); ++i) items[i]->SetVisible(items[i] == page);
    }
    if (refresh && owner) owner->Refresh();
}

EkRect EkLayoutSwitch::Arrange(EkControl&, const EkRect& area) {
    const auto page = std::ranges::find_if(items, &EkControl::IsVisible);
    if (page == items.end()) return area;
    EkRect cell = area, rest = area;
    // Both corners belong to the rectangle, hence the 1: a page 30 wide in an area from 0 to 99
    // ends at column 29.
    const EkPoint end = area.GetPosition() + (*page)->GetShownSize() - EkPoint{1, 1};
    const bool stretchesX = GetRatio(**page, Horizontal) > 0, stretchesY = GetRatio(**page, Vertical) > 0;
    if (!stretchesX) {
        cell.x2 = std::min(area.x2, end.x);
        rest.x1 = std::min(area.x2, end.x + GetSpacing());
    }
    if (!stretchesY) {
        cell.y2 = std::min(area.y2, end.y);
        rest.y1 = std::min(area.y2, end.y + GetSpacing());
    }
    (*page)->PlaceInCell(cell);
    return stretchesX && stretchesY ? EkRect() : rest;
}

void EkLayoutSwitch::Measure(EkControl&, Needs& needs, SizeComputer sizeOf) {
    EkPoint largest; // hidden pages count too, so the window keeps its size
    for (const EkControl* const item : items) largest.y = std::max(largest.y, sizeOf(*item, Vertical));
    // Heights come first, because the width of a plastic page follows from the greatest height.
    for (EkControl* const item : items)
        largest.x = std::max(largest.x, item->plastic ? GetPlasticLength(*item, Horizontal, largest.y)
                                                      : sizeOf(*item, Horizontal));
    needs.required.x = std::max(needs.required.x, largest.x);
    needs.required.y = std::max(needs.required.y, largest.y);
    needs.spareNear = needs.spareFar = {};
}

int EkLayoutSwitch::GetPlasticFlags() {
    int flags = 0;
    for (EkControl* const item : items) flags |= item->GetPlasticFlags();
    return flags;
}

void EkLayoutOccupyBorder::LoadFromXML(const EkXMLItem& element) {
    EkLayout::LoadFromXML(element);
    ReadExtent(element, u"x1", near.x);
    ReadExtent(element, u"y1", near.y);
    ReadExtent(element, u"x2", far.x);
    ReadExtent(element, u"y1", far.y); // definitions rely on equal margins above and below
}

void EkLayoutOccupyBorder::AddControl(EkControl&) {
    ThrowNotImplemented(u"add control to occupy-space layout");
}

EkRect EkLayoutOccupyBorder::Arrange(EkControl&, const EkRect& area) {
    const EkPoint start = area.GetPosition() + near;
    // Margins wider than the area do not reverse the rectangle: with start.x 8 and an end at 5, x2
    // becomes 8.
    return {start.x, start.y, std::max(start.x, area.x2 - far.x), std::max(start.y, area.y2 - far.y)};
}

void EkLayoutOccupyBorder::Measure(EkControl&, Needs& needs, SizeComputer) {
    const EkPoint margins = near + far;
    needs.required.x = std::max(needs.required.x, margins.x);
    needs.Consume(Horizontal, margins.x, 0);
    needs.Consume(Vertical, margins.y, 0);
    needs.required.y = std::max(needs.required.y, margins.y);
    needs.spareNear = needs.spareFar = {};
}
