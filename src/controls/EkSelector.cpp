/*
 * Shows a row or column of equal cells, one of them selected, and lets the user pick another by
 * mouse or arrow keys. The cells come from the steps of an edited value or are added one by one by
 * the owner. Every user action ends in SetSelected, which limits the index, stores it, passes it
 * on to the value and posts the change event if asked to. Painting and hit testing share the same
 * cell rectangles, so a click lands on the cell that is seen there.
 */
#include "controls/EkSelector.h"

#include "gui/ControlLook.h"
#include "gui/ReadAttributes.h"

using Event = EkSystemEvent;

namespace {

// Scales the opacity by the colour's own alpha. With alpha 255, 90 stays 90; with alpha 127 it
// becomes 90 * 128 >> 8 = 45.
EkColor Faint(EkColor color, int opacity) { return color.WithAlpha(opacity * (color.alpha + 1) >> 8); }

// Brighter or darker by 40 of 255.
EkColor Shift(EkColor color) {
    constexpr int difference = 40;
    const int largest = std::max({color.red, color.green, color.blue});
    const int shifted = largest >= 128 ? largest - difference : largest + difference;
    // All parts scale by the same ratio, which keeps the hue: 200, 100, 50 becomes 160, 80, 40.
    // Black has no ratio to scale by, so each part becomes 40.
    const auto scaled = [&](int part) { return largest ? part * shifted / largest : shifted; };
    return EkColor::FromRGB(scaled(color.red), scaled(color.green), scaled(color.blue), color.alpha);
}

} // namespace

EkSelector::EkSelector(EkControl* parent, EkString id, EkEditedValue value)
    : EkControl(parent, std::move(id)) {
    SetControlType(EkControlType::NoBackground);
    hoverHighlight = true;
    SetValue(std::move(value));
}

void EkSelector::SetValue(EkEditedValue newValue) {
    value = std::move(newValue);
    items.clear();
    for (int i = 0; value && i < value->GetStepCount(); ++i)
        AddItem(EkContentDataRef::ConstructText(value->FormatStep(i),
                                                EkDrawer::TextMiddle | EkDrawer::SingleLine));
    // The value's step wins over the selection held so far, also over a bound variable. Without a
    // value the selection stays and the cells are gone.
    if (value) selected.Set(value->GetStep());
    Refresh();
}

void EkSelector::AddItem(EkContentDataRef content) {
    content.MakeUnique().alignment = EkAlignment::Center;
    items.push_back(std::move(content));
}

// The inner max keeps the upper limit from falling below 0, which std::clamp doesn't allow. With
// no cells the result is 0, though there is no cell 0.
int EkSelector::GetSelected() const { return std::clamp(selected.Get(), 0, std::max(GetItemCount() - 1, 0)); }

void EkSelector::SetSelected(int index, bool notify) {
    index = std::clamp(index, 0, std::max(GetItemCount() - 1, 0));
    // Compares with the stored number, not the limited one. If a bound variable holds 7 and there
    // are 3 cells, SetSelected(2) still writes the 2.
    if (index == selected.Get()) return;
    selected.Set(index);
    if (value) value->SetStep(index);
    Invalidate();
    if (notify) PostChangeEvent();
}

// Here the bound variable wins and the value follows it. Add the cells first: with none, a
// variable other than 0 is set to 0.
void EkSelector::BindSelected(EkValueBinding<int32_t> binding) {
    selected = binding;
    if (GetSelected() != selected.Get()) selected.Set(GetSelected());
    if (value) value->SetStep(GetSelected());
    Invalidate();
}

// What can't be shared out evenly goes to the last ones.
EkRect EkSelector::GetItemRect(int index) const {
    if (index < 0 || index >= GetItemCount()) return {};
    const EkRect& area = areaRect;
    const int length = vertical ? area.GetHeight() : area.GetWidth();
    int start = 0, extent = 0;
    for (int i = 0; i <= index; ++i) {
        start += extent;
        // Each cell gets an equal part of what is left: 10 pixels for 3 cells give 10 / 3 = 3, 7 /
        // 2 = 3 and 4 / 1 = 4.
        extent = (length - start) / (GetItemCount() - i);
    }
    return vertical ? EkRect{area.x1, area.y1 + start, area.x2, area.y1 + start + extent - 1}
                    : EkRect{area.x1 + start, area.y1, area.x1 + start + extent - 1, area.y2};
}

int EkSelector::GetItemAt(EkPoint point) const {
    for (int i = 0; i < GetItemCount(); ++i)
        if (GetItemRect(i).Contains(point)) return i;
    return -1;
}

EkPoint EkSelector::GetContentSize() {
    ControlMeasurer measurer(*this);
    EkPoint cell;
    for (const EkContentDataRef& item : items) {
        const EkPoint size = item->ComputeSize(measurer.GetDrawer());
        cell = {std::max(cell.x, size.x), std::max(cell.y, size.y)};
    }
    // All cells take the size of the largest content plus 2. Contents of 30 x 12 and 40 x 10 need
    // cells of 42 x 14, so 84 x 14 side by side.
    cell += EkPoint{2, 2};
    return vertical ? EkPoint{cell.x, cell.y * GetItemCount()} : EkPoint{cell.x * GetItemCount(), cell.y};
}

void EkSelector::Arrange() {
    Actualise();
    EkControl::Arrange();
}

void EkSelector::Actualise() {
    Invalidate();
    // Takes over a step changed elsewhere. No event is posted, since the user didn't choose it.
    if (value) SetSelected(value->GetStep());
}

void EkSelector::Paint(EkDrawer& drawer) {
    const EkColor color = GetStateColor(EkStdColor::Shape);
    if (HasFocus() || alwaysTinted) drawer.FillRectangle(areaRect, Faint(color, 15));
    for (int i = 0; i < GetItemCount(); ++i) {
        const EkRect cell = GetItemRect(i);
        const bool isSelected = i == GetSelected();
        if (isSelected && gradientSelection)
            drawer.FillRectangleGradientMirrored(cell, color, Shift(color), EkDrawer::Direction::Vertical);
        else if (isSelected || i == hovered)
            drawer.FillRectangle(cell, Faint(color, isSelected ? 90 : 30));
        inverseBackground = isSelected && gradientSelection; // its text contrasts with the colour
        items[size_t(i)]->Draw(drawer, cell);
        // Reset at once, or the next cells would be drawn with inverted text as well.
        inverseBackground = false;
    }
}

void EkSelector::SetHovered(int index) {
    if (std::exchange(hovered, index) != index) Invalidate();
}

bool EkSelector::OnSystemEvent(const Event& event) {
    const int under = event.IsMouse() ? GetItemAt(GetPoint(event)) : -1;
    const bool isArrow = event.key == EkKey::Left || event.key == EkKey::Right;
    switch (event.type) {
    case Event::LeftButtonDown:
    case Event::LeftDoubleClick:
        // The press itself selects, not the release. A press beside the cells leaves the selection
        // alone but still updates the hovered cell below.
        if (under >= 0) SetSelected(under, true);
        [[fallthrough]];
    case Event::MouseMove:
        SetHovered(under);
        return true;
    case Event::MouseLeave:
        SetHovered(-1);
        break;
    case Event::KeyDown:
        if (!isArrow) break;
        // SetSelected limits the index, so the arrows stop at the ends instead of wrapping round.
        SetSelected(GetSelected() + (event.key == EkKey::Right ? 1 : -1), true);
        return true;
    case Event::KeyUp:
        if (isArrow) return true;
        break;
    default:
        break;
    }
    return EkControl::OnSystemEvent(event);
}

bool EkSelector::StoreState(EkXMLItem& element) {
    EkControl::StoreState(element);
    element.SetAttributeInteger(u"selected", GetSelected());
    return true;
}

void EkSelector::LoadState(const EkXMLItem& element) {
    EkControl::LoadState(element);
    // Starts from the current selection, which stays if nothing is read into it. The cells have to
    // be there before this, as SetSelected limits the index to them.
    int index = GetSelected();
    ReadInteger(element, u"selected", index);
    SetSelected(index);
}
