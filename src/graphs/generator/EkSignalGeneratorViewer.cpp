/*
 * Draws one period of the generator's wave and lets the user shift a bound phase by dragging,
 * turning the wheel or double-clicking. Mouse input ends in SetPhase, which stores the clamped
 * number, redraws and posts the change. A drag is framed by two OnEdit events, and EndDrag makes
 * sure that each beginning gets just one end. Without a bound phase the control only paints.
 */
#include "graphs/generator/EkSignalGeneratorViewer.h"

#include "foundation/Rounding.h"
#include "foundation/SharedValue.h"

using Event = EkSystemEvent;

EkSignalGeneratorViewer::EkSignalGeneratorViewer(EkControl* parent, EkString id, EkSignalGenerator& generator)
    : EkControl(parent, std::move(id)), generator(generator) {
    SetControlType(EkControlType::NoBackground);
    ApplyDefaultSize();
}

// A running drag is ended before the pointer changes, so that its movements can't go on into
// another number.
void EkSignalGeneratorViewer::BindPhase(double* newPhase) {
    EndDrag();
    phase = newPhase;
}

void EkSignalGeneratorViewer::SetPhase(double newPhase) {
    // The phase must be bound here; OnSystemEvent sees to that by leaving early when it is null.
    StoreShared(*phase, ClampNumber(newPhase, -1, 1));
    Invalidate();
    PostChangeEvent();
}

void EkSignalGeneratorViewer::EndDrag() {
    if (std::exchange(isDragged, false)) OnEdit.Post({this, false});
}

bool EkSignalGeneratorViewer::OnSystemEvent(const Event& event) {
    if (!phase) return EkControl::OnSystemEvent(event);
    const EkPoint point = GetPoint(event);
    switch (event.type) {
    case Event::LeftButtonDown:
        isDragged = true;
        start = point;
        OnEdit.Post({this, true});
        return true;
    case Event::LeftButtonUp:
    case Event::MouseLeave:
    case Event::Hidden:
        EndDrag();
        // Leaving and hiding end the drag too, but are reported as not handled.
        return event.type == Event::LeftButtonUp;
    case Event::LeftDoubleClick:
        SetPhase(0);
        return true;
    case Event::MouseMove:
        if (!IsLeftDown()) EndDrag();
        // A move to the start itself is skipped. Such a move can follow from putting the cursor
        // back below, and would otherwise post a change of nothing.
        if (!isDragged || point == start) return isDragged;
        // Dragging over the full width adds 1: at a width of 200, 50 pixels to the right add 0.25.
        // The lower limit of 1 avoids a division by zero. If the cursor can't be put back, start
        // moves along, so that the same distance isn't added twice.
        SetPhase(LoadShared(*phase) + double(point.x - start.x) / std::max(clientRect.GetWidth(), 1));
        // The mouse stays, so that the screen doesn't end.
        if (!SetCursorPosition(start)) start = point;
        return true;
    case Event::MouseWheel:
        SetPhase(LoadShared(*phase) + event.GetWheelSteps() * 0.01);
        return true;
    default:
        return EkControl::OnSystemEvent(event);
    }
}

EkStdCursor EkSignalGeneratorViewer::GetCursorAt(EkPoint point, const EkCursor*& custom) {
    if (isDragged) return EkStdCursor::Hollow;
    return phase ? EkStdCursor::ArrowLeftRight : EkControl::GetCursorAt(point, custom);
}

void EkSignalGeneratorViewer::Paint(EkDrawer& drawer) {
    constexpr int border = 5;
    const EkRect area = clientRect;
    if (area.IsEmpty()) return;
    const EkColor shape = drawer.GetStateColor(int(EkStdColor::Shape));
    // Scales the opacity of the shape colour: by 100 gives 100 for an alpha of 255, and 50 for
    // 127.
    const auto faint = [&](int by) { return shape.WithAlpha(by * (shape.alpha + 1) >> 8); };
    const int middle = (area.y1 + area.y2) / 2, left = area.x1 + border, right = area.x2 - border;
    drawer.FillRectangle({left, middle, right, middle}, faint(80));
    // With y1 = 0 and y2 = 92, height is 41: a value of 1 lands at 5, 0 at 46 and -1 at 87, which
    // keeps the border on both sides.
    const int width = right - left + 1, height = (area.y2 - area.y1 - 9) / 2;
    if (width <= 0 || height <= 0) return;

    // Held until the end of the method, as the wave is read by reference and must not change
    // between two points.
    const EkSynchronizerGuard guard(generator.lock);
    const EkWaveTable& wave = generator.GetWave();
    // One point beyond the clip rectangle on both sides, so that parts fit together.
    const EkRect seen = drawer.GetClipRect();
    std::vector<EkPointF> line;
    for (int x = std::max(left, seen.x1 - 1); x <= std::min(right, seen.x2 + 1); ++x) {
        const double value = wave.GetValue(double(x - left) / width);
        const double y = area.y2 - border - height * (1 + value);
        const int pixel = int(RoundHalfUp(y));
        drawer.FillRectangle({x, std::min(pixel, middle), x, std::max(pixel, middle)}, faint(100));
        line.push_back({double(x), y});
    }
    drawer.DrawLineStrip(line, faint(200));
}
