/*
 * Draws an upright line at a number of the owner and writes the number back while the user drags
 * the line. Painting and hit testing share GetPixel, which goes from number to position to pixel;
 * a drag goes the other way through PositionToValue. A class that overrides one conversion has to
 * override the other as its inverse, or the line would leave the mouse.
 */
#include "graphs/EkLineGraph.h"

#include "foundation/Rounding.h"
#include "foundation/SharedValue.h"
#include "graphs/EkGraphEditor.h"

void EkLineGraphVertical::Bind(double* newValue) {
    // A drag writes through `value` without a check for null, so none may outlast the old binding.
    EndDrag();
    value = newValue;
    Invalidate();
}

double EkLineGraphVertical::GetPixel(const EkGraphEditor& editor) const {
    return editor.GetView(*this).ToPixelX(ValueToPosition(LoadShared(*value)));
}

bool EkLineGraphVertical::IsOnLine(const EkGraphEditor& editor, EkPoint point) const {
    constexpr int reach = 4;
    return value && editor.GetGraphArea().Contains(point) &&
           std::abs(ToInteger(GetPixel(editor)) - point.x) < reach;
}

void EkLineGraphVertical::Paint(const EkGraphEditor& editor, EkDrawer& drawer) {
    if (!value) return;
    const EkRect& area = editor.GetGraphArea();
    const EkClipScope clip(drawer, area);
    const int x = ToInteger(RoundHalfUp(GetPixel(editor)));
    const EkColor color = GetColor(drawer);
    // Full opacity gives 256 * 120 >> 8 = 120, and 60 for the lines beside it.
    const int alpha = (color.alpha + 1) * 120 >> 8;
    drawer.FillRectangle({x, area.y1, x, area.y2}, color.WithAlpha(alpha));
    if (!isWide) return;
    for (const int beside : {x - 1, x + 1})
        drawer.FillRectangle({beside, area.y1, beside, area.y2}, color.WithAlpha((alpha + 1) >> 1));
}

EkString EkLineGraphVertical::GetHint(const EkGraphEditor& editor) const {
    if (!value || !editor.IsDragging(*this)) return {};
    return editor.FormatAxisValue(EkGraphEditor::BottomAxis, LoadShared(*value));
}

bool EkLineGraphVertical::OnSystemEvent(EkGraphEditor& editor, const EkSystemEvent& event) {
    const EkPoint point = editor.GetPoint(event);
    if (editor.IsDragging(*this)) {
        // The mouse may leave the plot during a drag; the clamp below then holds the line at its
        // edge.
        const double position = editor.GetView(*this).ToValueX(point.x);
        StoreShared(*value, PositionToValue(ClampNumber(position, 0, 1)));
        Invalidate();
        OnChange.Post({this});
        return true;
    }
    if (event.type != EkSystemEvent::LeftButtonDown || !IsOnLine(editor, point)) return false;
    editor.BeginDrag(*this);
    return true;
}

std::optional<EkStdCursor> EkLineGraphVertical::GetCursorAt(const EkGraphEditor& editor,
                                                            EkPoint point) const {
    if (editor.IsDragging(*this) || IsOnLine(editor, point)) return EkStdCursor::ArrowLeftRight;
    return {};
}

namespace {
constexpr double lowest = 1.3010299956639813, decades = 3; // from 20 Hz
} // namespace

double EkLineGraphVerticalLogFrequency::ValueToPosition(double number) const {
    // 1 kHz has the logarithm 3 and lies at (3 - 1.301) / 3, about 0.566. Numbers outside the
    // three decades are shown at the nearer end.
    return ClampNumber((number - lowest) / decades, 0, 1);
}
double EkLineGraphVerticalLogFrequency::PositionToValue(double position) const {
    return ClampNumber(lowest + position * decades, lowest, lowest + decades);
}
