/*
 * Keeps the controls that a layout places and works out the extents they need, borders included.
 * The layout belongs to its owner control but only refers to its items, which get their back
 * pointer in AppendControl and lose it in RemoveControl.
 */
#include "gui/EkLayout.h"

#include "gui/EkControl.h"
#include "gui/EkStyle.h"
#include "gui/ReadAttributes.h"

int EkLayout::CurrentSizeComputer(const EkControl& item, Axis axis) {
    return (item.plastic ? item.minimalSize : item.GetShownSize()).*axis + 2 * item.layoutBorder.*axis;
}

// With a minimal width of 40, a shown width of 60 and a border of 3, an item of ratio 0 needs 66,
// a stretched one 46. A collapsed item needs no height, not even for its borders.
int EkLayout::MinimalSizeComputer(const EkControl& item, Axis axis) {
    if (axis == Vertical && item.IsCollapsed()) return 0;
    int size = item.minimalSize.*axis;
    // One that nothing stretches needs the size that it has.
    if (GetRatio(item, axis) == 0 && !item.plastic) size = std::max(size, item.GetShownSize().*axis);
    return size + 2 * item.layoutBorder.*axis;
}

// Returns the part of the spacing that `required` didn't cover. With 100 required, a size of 30
// and spacing of 5 leave 65 and return 0; a size of 62 then leaves 0 and returns 2. The spacing
// must not be negative, as clamp needs ordered bounds.
int EkLayout::Needs::Consume(Axis across, int size, int spacing) {
    consumed.*across += size + spacing;
    const int missing = size + spacing - required.*across;
    required.*across = std::max(-missing, 0);
    return std::clamp(missing, 0, spacing);
}

// The owner keeps it in a unique_ptr, so a layout with an owner must come from new.
EkLayout::EkLayout(EkControl* owner) {
    if (owner) owner->layouts.emplace_back(this);
}

EkLayout::~EkLayout() {
    while (!items.empty()) EkLayout::RemoveControl(*items[0]);
}

void EkLayout::LoadFromXML(const EkXMLItem& element) {
    ReadExtent(element, u"layoutspace", space);
    ReadExtent(element, u"deflayoutborderx", defaultBorder.x);
    ReadExtent(element, u"deflayoutbordery", defaultBorder.y);
}

void EkLayout::AppendControl(EkControl& item) {
    item.placedByLayout = true;
    // A negative default leaves the item's own border alone.
    if (defaultBorder.x >= 0) item.layoutBorder.x = defaultBorder.x;
    if (defaultBorder.y >= 0) item.layoutBorder.y = defaultBorder.y;
    item.owningLayout = this;
    items.Add(&item);
}

// The item must be in this layout, since its index is used unchecked.
void EkLayout::RemoveControl(EkControl& item) {
    items.RemoveAt(int(std::ranges::find(items, &item) - items.begin()));
    item.placedByLayout = false;
    item.owningLayout = nullptr;
}

void EkLayout::AddControl(EkControl& item) {
    AppendControl(item);
    item.spaceAfter = 0;
}

void EkLayout::InsertControl(int index, EkControl& item) {
    AddControl(item);
    items.Move(items.GetCount() - 1, index);
}

int EkLayout::GetSpacing() const {
    return items.empty() ? 0 : items[0]->GetStyle().GetStdSize(EkStdSize::DefaultLayoutSpace) + space;
}

int EkLayout::GetPlasticFlagsOfItems() const {
    int flags = 0;
    for (EkControl* const item : items) {
        if (!item->IsVisible()) continue;
        const int stretched = (GetRatio(*item, Horizontal) > 0 ? EkControl::StretchesX : 0) |
                              (GetRatio(*item, Vertical) > 0 ? EkControl::StretchesY : 0);
        // An item counts only in directions where it is stretched: both flags with a ratio of
        // {100, 0} give StretchesX alone.
        flags |= item->GetPlasticFlags() & stretched;
    }
    return flags;
}

int EkLayout::GetRatio(const EkControl& item, Axis axis) { return std::max(item.layoutRatio.*axis, 0); }

int EkLayout::GetPlasticLength(EkControl& item, Axis along, int across) {
    // `across` includes the borders: 200 with borders of 5 asks for the length at 190, and the
    // borders along the other axis are added to the result.
    const int inside = across - 2 * item.layoutBorder.*Other(along);
    return item.GetPlasticExtent(along == Horizontal, inside) + 2 * item.layoutBorder.*along;
}
