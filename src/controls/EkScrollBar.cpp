/*
 * Turns keys, wheel and mouse into positions within a range, and positions into the pixels of a
 * thumb. User input ends in SetPosition, which limits the position and posts a change only if it
 * moved. Painted values, mouse tracking and cursor share one geometry, computed anew from range
 * and size, so the thumb that is shown is the one that is grabbed. A drag lives in dragOffset,
 * from the press on the thumb until the release, a move without the button, or the bar being left
 * or hidden.
 */
#include "controls/EkScrollBar.h"

#include "gui/EkStyle.h"
#include "gui/ReadAttributes.h"

using Event = EkSystemEvent;

EkScrollBar::EkScrollBar(EkControl* parent, EkString id, Orientation orientation, int minimum, int maximum,
                         int position, int page, int step)
    : EkControl(parent, std::move(id)),
      step(step),
      minimum(minimum),
      maximum(maximum),
      position(position),
      page(page) {
    SetOrientation(orientation);
    tabStop = false;
    hoverHighlight = true;
    // Brings the given position into range, which needs the other fields to be set: with the
    // default range and page, 95 becomes 91.
    SetPosition(position);
}

void EkScrollBar::SetOrientation(Orientation orientation) {
    const bool horizontal = orientation == Horizontal;
    // The control type is the only record of the orientation; IsHorizontal reads it back.
    SetControlType(horizontal ? EkControlType::HorizontalScrollBar : EkControlType::VerticalScrollBar);
    layoutRatio = horizontal ? EkPoint{100, 0} : EkPoint{0, 100};
    ApplyDefaultSize();
}

void EkScrollBar::SetPosition(int64_t newPosition, bool notify) {
    // The argument has 64 bits so that callers can add a step or page without overflow. The upper
    // limit is never below minimum, as the clamp requires.
    const int limited = int(std::clamp<int64_t>(newPosition, minimum, GetLastPosition()));
    if (limited == position) return;
    position = limited;
    Invalidate();
    if (notify) PostChangeEvent();
}

void EkScrollBar::SetRange(int newMinimum, int newMaximum, int newPosition, int newPage, bool notify) {
    minimum = newMinimum;
    maximum = newMaximum;
    const int64_t count = int64_t(maximum) - minimum + 1;
    // The page must be set before the position, whose limit depends on it: for 0 to 99 with a page
    // of 20, a position of 95 becomes 80.
    page = int(std::clamp<int64_t>(newPage, 0, std::clamp<int64_t>(count, 0, INT_MAX)));
    position = int(std::clamp<int64_t>(newPosition, minimum, GetLastPosition()));
    // True only if there are more units than the page shows: 0 to 99 is enabled with a page of 99
    // and disabled with 100.
    SetEnabled(maximum >= int64_t(minimum) + page);
    Invalidate();
    // Unlike SetPosition, this posts even if the position is still the same.
    if (notify) PostChangeEvent();
}

EkScrollBar::Geometry EkScrollBar::GetGeometry() const {
    const auto [arrow, leastThumb] = GetStyle().GetScrollBarSizes(*this);
    const EkPoint size = GetShownSize();
    const int length = IsHorizontal() ? size.x : size.y, track = std::max(length - 2 * arrow, 0);
    // For example, a length of 200 with arrows of 16 leaves a track of 168. With 0 to 99, a page
    // of 20 and a smaller least thumb, the thumb is 33 long and 135 pixels are free. Position 40
    // of 80 then lies 67.5 pixels along, rounded to 68, so the thumb starts at 84.
    const int64_t count = int64_t(maximum) - minimum + 1;
    const int visible = count > 0 ? int(std::min<int64_t>(int64_t(track) * page / count, track)) : track;
    // The least length keeps the thumb easy to grab, but it can't exceed the track, so the free
    // part is never negative.
    const int thumb = std::max(visible, std::min(leastThumb, track)), free = track - thumb;
    const int64_t positions = GetLastPosition() - minimum;
    const int before =
        positions > 0 ? int((int64_t(free) * (int64_t(position) - minimum) * 2 + positions) / (2 * positions))
                      : 0;
    return {length, arrow, arrow + before, thumb, free};
}

PaintedValues EkScrollBar::GetPaintedValues() const {
    const Geometry now = GetGeometry();
    PaintedValues values;
    values.thumbStart = now.thumbStart;
    values.thumbEnd = now.thumbStart + now.thumbLength - 1;
    return values;
}

bool EkScrollBar::OnKey(const Event& event) {
    if (event.key < EkKey::PageUp || event.key > EkKey::Down) return false;
    // The release belongs to a key that was used here, so it is taken too, without a second move.
    if (event.type == Event::KeyUp) return true;
    switch (event.key) {
    case EkKey::PageUp:
        PageBack(true);
        break;
    case EkKey::PageDown:
        PageForward(true);
        break;
    case EkKey::Home:
        GoToStart(true);
        break;
    case EkKey::End:
        GoToEnd(true);
        break;
    case EkKey::Left:
    case EkKey::Down:
        StepForward(true);
        break;
    default:
        StepBack(true);
    }
    return true;
}

// The arrows and the track move it at the press, at each move and at the release.
void EkScrollBar::TrackMouse(const Event& event) {
    const Geometry now = GetGeometry();
    const EkPoint point = GetPoint(event);
    const int along = std::clamp(IsHorizontal() ? point.x : point.y, 0, std::max(now.length - 1, 0));
    // A drag comes before the other tests, so the pointer may cross arrows and track without
    // setting them off.
    if (dragOffset >= 0) {
        if (event.type == Event::LeftButtonUp) {
            dragOffset = -1;
        } else if (now.free > 0) {
            // The inverse of GetGeometry, rounded likewise. In the example there, 68 pixels give
            // (2 * 68 * 80 + 135) / 270, which is 40 again. Without free pixels there is nothing
            // to divide by, and the position stays.
            const int64_t pixels = along - dragOffset - now.arrow, positions = GetLastPosition() - minimum;
            const int64_t moved = std::clamp<int64_t>(pixels, 0, now.free) * positions;
            SetPosition(minimum + (2 * moved + now.free) / (2 * now.free), true);
        }
    } else if (along < now.arrow)
        StepBack(true);
    else if (along > now.length - now.arrow)
        StepForward(true);
    else if (along < now.thumbStart)
        PageBack(true);
    else if (along >= now.thumbStart + now.thumbLength)
        PageForward(true);
    else if (event.type == Event::LeftButtonDown || event.type == Event::LeftDoubleClick)
        dragOffset = along - now.thumbStart;
}

bool EkScrollBar::OnSystemEvent(const Event& event) {
    switch (event.type) {
    case Event::KeyDown:
    case Event::KeyUp:
        if (OnKey(event)) return true;
        break;
    case Event::MouseWheel: {
        const int64_t amount = int64_t(event.GetWheelSteps()) * step;
        // Positive wheel steps lead back on a vertical bar and forward on a horizontal one.
        SetPosition(IsHorizontal() ? position + amount : position - amount, true);
        return true;
    }
    case Event::LeftButtonDown:
    case Event::LeftDoubleClick:
    case Event::LeftButtonUp:
        TrackMouse(event);
        return true;
    case Event::MouseMove:
        if (!(event.modifiers & Event::LeftButton)) dragOffset = -1; // the release was lost
        // Moves without a press held on this bar are left to the base class.
        if (!IsLeftDown() || !(event.modifiers & Event::LeftButton)) break;
        TrackMouse(event);
        return true;
    case Event::MouseLeave:
    case Event::Hidden:
        dragOffset = -1;
        break;
    default:
        break;
    }
    return EkControl::OnSystemEvent(event);
}

EkStdCursor EkScrollBar::GetCursorAt(EkPoint point, const EkCursor*&) {
    const Geometry now = GetGeometry();
    const int along = IsHorizontal() ? point.x : point.y;
    if (dragOffset >= 0) return EkStdCursor::Move;
    if (along < now.arrow || along > now.length - now.arrow) return EkStdCursor::Link;
    return EkStdCursor::Arrow;
}

void EkScrollBar::LoadFromXML(const EkXMLItem& element) {
    int vertical = 1;
    ReadInteger(element, u"vertical", vertical);
    // Comes before the base class reads its attributes, because it sets the ratio and default
    // size, which would otherwise replace what was loaded.
    SetOrientation(vertical ? Vertical : Horizontal);
    EkControl::LoadFromXML(element);
    ReadInteger(element, u"mmin", minimum);
    ReadInteger(element, u"mmax", maximum);
    ReadInteger(element, u"pagesize", page);
    ReadInteger(element, u"increase", step);
    ReadInteger(element, u"position", position);
}

bool EkScrollBar::StoreState(EkXMLItem& element) {
    EkControl::StoreState(element);
    element.SetAttributeInteger(u"mmin", minimum);
    element.SetAttributeInteger(u"mmax", maximum);
    element.SetAttributeInteger(u"pagesize", page);
    element.SetAttributeInteger(u"pos", position);
    return true;
}

void EkScrollBar::LoadState(const EkXMLItem& element) {
    EkControl::LoadState(element);
    // Starting from the present values keeps whatever the element doesn't mention. SetRange then
    // limits all four together and sets the enabled state, without posting.
    int least = minimum, most = maximum, seen = page, at = position;
    ReadInteger(element, u"mmin", least);
    ReadInteger(element, u"mmax", most);
    ReadInteger(element, u"pagesize", seen);
    ReadInteger(element, u"pos", at);
    SetRange(least, most, at, seen);
}
