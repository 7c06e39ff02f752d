/*
 * Stacks controls in a row or column, along one edge of the area or over all that is left of it.
 * Collect adds up what the visible controls take and the ratios of those that stretch; Place deals
 * out the space by these sums, and GetMinimalLength turns them into a minimal length. The sums
 * carry one spacing too many, after the last control, which both allow for. Collect also writes
 * the lengths of wrapped texts into the controls, so it does more than measure.
 */
#include "gui/EkLayoutSide.h"

#include "gui/EkControl.h"
#include "gui/ReadAttributes.h"

void EkLayoutSideBase::LoadControlXML(EkControl& item, const EkXMLItem& element) {
    ReadInteger(element, u"space", item.spaceAfter);
}

bool EkLayoutSideBase::Stretches(const EkControl& item, Axis along) {
    // A collapsed control keeps its shown height instead of taking a share.
    return GetRatio(item, along) > 0 && !(along == Vertical && item.IsCollapsed());
}

int EkLayoutSideBase::GetWidestChild(Axis axis, SizeComputer sizeOf) const {
    // -1 means that nothing is visible, while 0 means visible controls without size; the callers
    // tell the two apart.
    int widest = -1;
    for (const EkControl* const item : items)
        if (item->IsVisible()) widest = std::max(widest, sizeOf(*item, axis));
    return widest;
}

EkLayoutSideBase::Stack EkLayoutSideBase::Collect(Axis along, int across, SizeComputer sizeOf) const {
    Stack stack;
    const int space = GetSpacing();
    for (EkControl* const item : items) {
        if (!item->IsVisible()) continue;
        ++stack.count;
        stack.fixed += space + item->spaceAfter;
        const int ratio = GetRatio(*item, along);
        if (item->plastic) {
            item->size.*along = GetPlasticLength(*item, along, across);
            (ratio > 0 ? stack.plasticStretched : stack.plasticFixed) += item->size.*along;
            stack.ratioSum += ratio;
        } else if (Stretches(*item, along)) {
            stack.ratioSum += ratio;
        } else {
            stack.fixed += sizeOf(*item, along);
        }
    }
    return stack;
}

void EkLayoutSideBase::Place(Axis along, const EkRect& area, int fixed, int ratioSum) const {
    const int space = GetSpacing();
    EkPoint position = area.GetPosition(), size = area.GetSize();
    // Length 200, spacing 4, a control of 50 and ratios 1 and 2: fixed is 62, so 204 - 62 = 142 is
    // free and becomes 47 and 95, the last one taking the rounding.
    int64_t free = std::max(size.*along + space - fixed, 0);
    for (EkControl* const item : items) {
        if (!item->IsVisible()) continue;
        if (Stretches(*item, along)) {
            const int ratio = GetRatio(*item, along);
            size.*along = int(free * ratio / ratioSum);
            free -= size.*along;
            ratioSum -= ratio;
        } else {
            size.*along = item->GetShownSize().*along;
        }
        item->PlaceInCell(EkRect::FromSize(position.x, position.y, size.x, size.y));
        position.*along += size.*along + item->spaceAfter + space;
    }
}

int EkLayoutSideBase::GetMinimalLength(Axis along, int fixed, int ratioSum, SizeComputer sizeOf) const {
    // The free length at which each share suffices: sizes 30 and 60 with ratios 1 and 3 need 120
    // and 80, so 120.
    int64_t shared = 0;
    for (const EkControl* const item : items) {
        if (item->IsVisible() && Stretches(*item, along) && !item->plastic)
            shared = std::max(shared, int64_t(ratioSum) * sizeOf(*item, along) / GetRatio(*item, along));
    }
    return std::max(int(fixed + shared - GetSpacing()), 0);
}

// The only control of a row or column may follow from its length: a line of wrapped text at the bottom.
void EkLayoutSide::MeasureOnlyPlasticItem(int length) const {
    if (length <= 0 || items.size() != 1 || !items[0]->plastic || !items[0]->IsVisible()) return;
    EkControl& item = *items[0];
    // Overwrites the minimal size, so callers do this before they ask for the widest child. A
    // length of 200 with a border of 5 wraps at 190.
    item.minimalSize.*Across() = item.GetPlasticExtent(!IsRow(), length - 2 * item.layoutBorder.*Along());
}

EkRect EkLayoutSide::Arrange(EkControl&, const EkRect& area) {
    const Axis along = Along(), across = Across();
    MeasureOnlyPlasticItem(area.GetSize().*along);
    const int width = GetWidestChild(across, CurrentSizeComputer);
    if (width < 0) return area;
    // Runs even for a width of 0, since it also sets the lengths of wrapped texts.
    const Stack stack = Collect(along, width, CurrentSizeComputer);
    if (width == 0) return area;

    EkRect own = area, rest = area;
    const int taken = width + GetSpacing();
    // Both ends are inclusive: with x from 0 to 99, width 20 and spacing 4, Left takes 0 to 19 and
    // leaves 24 to 99, while Right takes 80 to 99 and leaves 0 to 75.
    switch (side) {
    case Left:
        own.x2 = area.x1 + width - 1;
        rest.x1 += taken;
        break;
    case Top:
        own.y2 = area.y1 + width - 1;
        rest.y1 += taken;
        break;
    case Right:
        own.x1 = area.x2 - width + 1;
        rest.x2 -= taken;
        break;
    case Bottom:
        own.y1 = area.y2 - width + 1;
        rest.y2 -= taken;
        break;
    }
    Place(along, own, stack.fixed + stack.plasticFixed, stack.ratioSum);
    return rest;
}

void EkLayoutSide::Measure(EkControl&, Needs& needs, SizeComputer sizeOf) {
    const Axis along = Along(), across = Across();
    // Nothing makes the row narrower than its items are.
    const int width = std::max(GetWidestChild(across, sizeOf), GetWidestChild(across, CurrentSizeComputer));
    if (width < 0) return;
    const Stack stack = Collect(along, width, sizeOf);
    if (width == 0) return;
    const int length = GetMinimalLength(along, stack.fixed + stack.plasticFixed, stack.ratioSum, sizeOf);
    const int space = needs.Consume(across, width, GetSpacing());
    (side == Left || side == Top ? needs.spareNear : needs.spareFar).*across = space;
    needs.spareNear.*along = needs.spareFar.*along = 0;
    needs.required.*along = std::max(needs.required.*along, length);
}

// A lone wrapped text is measured at the owner's minimal client size, scaled, before the base
// class reads the result. The owner has to come as an argument: the edges of EkLayoutCorner are
// built with none.
void EkLayoutSide::MeasureMinimal(EkControl& owner, Needs& needs) {
    const EkPoint length{owner.ScaleX(owner.minimalClientSize.x), owner.ScaleY(owner.minimalClientSize.y)};
    MeasureOnlyPlasticItem(length.*Along());
    EkLayout::MeasureMinimal(owner, needs);
}

int EkLayoutSide::GetPlasticFlags() {
    return GetPlasticFlagsOfItems() & (IsRow() ? EkControl::StretchesX : EkControl::StretchesY);
}

EkRect EkLayoutClient::Arrange(EkControl&, const EkRect& area) {
    const Stack stack = Collect(along, area.GetSize().*Other(along), CurrentSizeComputer);
    if (stack.count > 0) Place(along, area, stack.fixed + stack.plasticFixed, stack.ratioSum);
    // Leaves nothing even when no control is visible.
    return {};
}

void EkLayoutClient::Measure(EkControl&, Needs& needs, SizeComputer sizeOf) {
    if (items.empty()) return;
    const Axis across = Other(along);
    if (const int width = GetWidestChild(across, sizeOf); width >= 0) {
        const Stack stack = Collect(along, width, sizeOf);
        // GetMinimalLength passes over wrapped texts, so those that stretch are added here with
        // the length they need.
        const int length = GetMinimalLength(along, stack.fixed + stack.plasticStretched + stack.plasticFixed,
                                            stack.ratioSum, sizeOf);
        needs.Consume(across, width, GetSpacing());
        needs.required.*along = std::max(needs.required.*along, length);
    }
    // Items, even hidden ones, clear the spare spacing; without any, the early return keeps it.
    needs.spareNear = needs.spareFar = {};
}

int EkLayoutClient::GetPlasticFlags() { return GetPlasticFlagsOfItems(); }
