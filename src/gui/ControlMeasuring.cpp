/*
 * Works out sizes from the inside to the outside: children are measured before their parent, and
 * MeasureNeeds then combines layouts, client control, free children and own content and has the
 * style turn that into a full size. PlaceInCell works the other way and fits a control into a cell
 * it is given. Where one side of a control depends on the other, ComputePlasticSize supplies the
 * missing side.
 */
#include "foundation/EkException.h"
#include "gui/EkLayout.h"
#include "gui/EkStyle.h"
#include "gui/EkWindows.h"

// How large controls have to be, from the innermost to the window.

namespace {

// Where an item goes in one direction of its cell, and how large it becomes. `nearBit` and `farBit` are those
// of EkAlignment.
void PlaceAlong(int first, int last, bool fills, int border, int placement, int nearBit, int farBit, int& at,
                int& extent) {
    // Both ends of the cell belong to it. In a cell from 10 to 29 with a border of 2, a filling
    // item gets extent 16 at 12. One of extent 6 goes to 12 at the near side, to 22 at the far
    // side and to 17 in the middle, where the border plays no part.
    if (fills) {
        extent = last - first + 1 - 2 * border;
        at = first + border;
    } else if (placement & nearBit)
        at = first + border;
    else if (placement & farBit)
        at = last - extent + 1 - border;
    else
        at = first + (last - extent - first + 1) / 2;
}

} // namespace

void EkControl::PlaceInCell(const EkRect& cell) {
    EkPoint placed = GetShownSize();
    PlaceAlong(cell.x1, cell.x2, layoutRatio.x != 0 || plastic, layoutBorder.x, layoutPlacement, 1, 2,
               position.x, placed.x);
    PlaceAlong(cell.y1, cell.y2, layoutRatio.y != 0 || plastic, layoutBorder.y, layoutPlacement, 4, 8,
               position.y, placed.y);
    // A collapsed control keeps the height it had in size.y, as the cell only decides about what
    // is shown of it.
    size = {placed.x, collapsed ? size.y : placed.y};
    UpdateWindowPosition();
}

EkRect EkControl::GetContentRect() {
    EkRect rect = areaRect;
    GetStyle().OffsetPressedContent(*this, rect);
    return rect;
}

int EkControl::GetPlasticFlags() {
    int flags = clientControl && clientControl->visible ? clientControl->GetPlasticFlags() : 0;
    for (const auto& layout : layouts) flags |= layout->GetPlasticFlags();
    return flags;
}

// A control with `plastic` or `plasticAdaptSize` needs its own version, since measuring it ends in
// this exception otherwise.
int EkControl::ComputePlasticSize(bool, int) { ThrowNotImplemented(u"compute plastic control size"); }

int EkControl::GetPlasticExtent(bool vertical, int extent) {
    EkStyle& style = GetStyle();
    // The borders come off the given side and go onto the computed one, hence the opposite
    // directions.
    const int inner = ComputePlasticSize(vertical, style.RemoveBorders(*this, vertical, extent));
    return style.AddBorders(*this, !vertical, inner);
}

void EkControl::ApplyDefaultSize() {
    size = GetStyle().GetDefaultControlSize(*this);
    minimalSize = {};
}

void EkControl::ApplyDefaultSizes() {
    if (placedByLayout && defaultSizeInLayout) size = GetStyle().GetDefaultControlSize(*this);
    for (EkControl* const child : children) child->ApplyDefaultSizes();
}

void EkControl::UpdateAdaptedSizes() {
    // Children first, because UpdateMinimalSize measures by the sizes they have now.
    for (EkControl* const child : children) child->UpdateAdaptedSizes();
    if (adaptSize) UpdateMinimalSize();
}

// The full size that this control needs, by the minimal sizes of what is inside or by their present ones.
EkPoint EkControl::MeasureNeeds(bool minimal) {
    EkStyle& style = GetStyle();
    EkLayout::Needs needs;
    EkPoint& required = needs.required;
    // Takes the larger value in each direction and no sum: client, content and free children share
    // the same inner area.
    const auto require = [&](EkPoint need) {
        required = {std::max(required.x, need.x), std::max(required.y, need.y)};
    };
    if (!minimal || layoutsInMinimalSize)
        for (const auto& layout : layouts)
            minimal ? layout->MeasureMinimal(*this, needs) : layout->MeasureCurrent(*this, needs);
    if (minimalClientSize.x) require({ScaleX(minimalClientSize.x), 0});
    if (minimalClientSize.y) require({0, ScaleY(minimalClientSize.y)});

    bool isInsideFree = true; // nothing takes the spacing next to the inner area
    if (clientControl && clientControl->visible) {
        EkControl& client = *clientControl;
        if (client.plastic) {
            // Of the two shapes that fit, the one that adds less.
            const int height = std::max(client.minimalSize.y, required.y);
            const EkPoint byHeight{std::max(client.GetPlasticExtent(true, height), required.x), height};
            const int width = std::max(client.minimalSize.x, required.x);
            const EkPoint byWidth{width, std::max(client.GetPlasticExtent(false, width), required.y)};
            // With {100, 50} required, a client that needs width 180 at height 50 costs 80, and
            // one that needs height 90 at width 100 costs 40, so {100, 90} is taken. Equal costs
            // go to the shape by width.
            const auto cost = [&](EkPoint need) { return need.x - required.x + need.y - required.y; };
            required = cost(byHeight) >= cost(byWidth) ? byWidth : byHeight;
        } else {
            require(minimal ? client.minimalSize : client.GetShownSize());
        }
        required += client.layoutBorder + client.layoutBorder;
        isInsideFree = false;
    }
    if (freeChildrenExtendMinimalSize)
        for (const EkControl* const child : children)
            if (child->visible && !child->placedByLayout && !child->overlayControl) {
                require(child->position + child->GetShownSize());
                isInsideFree = false;
            }
    if (plasticAdaptSize)
        require(ComputeAspectSize());
    else
        require(minimal ? GetContentSize() : GetMinimalContentSize());
    if (isInsideFree) needs.consumed -= needs.spareNear + needs.spareFar;

    const EkPoint least = style.GetMinimalControlSize(*this), inner = needs.consumed + required;
    return style.ComputeControlSize(*this, {std::max(inner.x, least.x), std::max(inner.y, least.y)});
}

// Of all shapes that its text can take, the one that comes closest to that of the screen.
EkPoint EkControl::ComputeAspectSize() {
    const struct PlasticScope { // contents measure themselves differently
        explicit PlasticScope(bool& flag) : flag(flag) { flag = true; }
        ~PlasticScope() { flag = false; }
        bool& flag;
    } scope(plastic);
    const EkRect screen = EkWindows::Get().GetWorkArea(root);
    const double widthToHeight =
        aspectFactor * std::max(screen.GetWidth(), 1) / std::max(screen.GetHeight(), 1);
    int tooNarrow = GetContentSize().x;
    int enough = std::max(GetStyle().RemoveBorders(*this, false, screen.GetWidth()), tooNarrow);
    // Halves the range until both ends are neighbours. If 450 is tried at a ratio of 1.6 and the
    // text is then 200 high, 450 is not below 320, so `enough` drops to 450. At a height of 300
    // the limit would be 480 and `tooNarrow` would rise to 450.
    while (enough - tooNarrow > 1) {
        const int middle = (tooNarrow + enough) / 2;
        (middle < widthToHeight * ComputePlasticSize(false, middle) ? tooNarrow : enough) = middle;
    }
    const int height = ComputePlasticSize(false, enough);
    return {ComputePlasticSize(true, height), height};
}

void EkControl::ComputeMinimalSize() {
    for (EkControl* const child : children) child->ComputeMinimalSize();
    EkPoint need = MeasureNeeds(true);
    // With a fixed minimal size the measured need gives way to it; otherwise the need becomes the
    // minimal size.
    if (autoDetectMinimalSize)
        (fixedMinimalSize ? need : minimalSize) = fixedMinimalSize ? minimalSize : need;
    if (ratioFollowsMinimalSize) layoutRatio = minimalSize;
    if (!defaultSizeInLayout || overlayControl) return;
    EkPoint newSize = need;
    if (!exactMinimalSize) newSize = {std::max(need.x, size.x), std::max(need.y, size.y)};
    if (IsRoot() && !window->keepSizeWhereNotPlastic) {
        // A root that was 300 wide and needs 200 shrinks to 200, unless something inside can
        // stretch in that direction and use the rest.
        const int flags = GetPlasticFlags();
        if (!(flags & StretchesX)) newSize.x = need.x;
        if (!(flags & StretchesY)) newSize.y = need.y;
    }
    SetSizeAndNotify(newSize);
}

void EkControl::UpdateMinimalSize() {
    const EkPoint need = MeasureNeeds(false);
    // Only grows the control. A size above the need stays, while the minimal size follows the need
    // in both directions.
    SetSizeAndNotify({std::max(need.x, size.x), std::max(need.y, size.y)});
    minimalSize = need;
}
