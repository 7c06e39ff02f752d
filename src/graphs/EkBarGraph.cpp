/*
 * Shows numbers that belong to someone else as bars, and writes to them where the mouse goes.
 * Painting and hit testing share GetLayout, so a bar is hit where it is drawn. A press inside the
 * area begins a drag in the editor, which then sends the moves here until the button is released.
 */
#include "graphs/EkBarGraph.h"

#include "foundation/Rounding.h"
#include "foundation/SharedValue.h"
#include "graphs/EkGraphEditor.h"

// The drag ends first, while the old numbers are still bound. Only the address of the count is
// kept, so it and the values must outlive this binding.
void EkBarGraph::Bind(std::span<float> newValues, const int32_t& newCount) {
    EndDrag();
    values = newValues;
    count = &newCount;
    Invalidate();
}

EkBarGraph::Layout EkBarGraph::GetLayout(const EkGraphEditor& editor) const {
    const GraphView view = editor.GetView();
    if (!count || !(maximum > minimum) || !view.IsUsable()) return {};
    Layout layout;
    layout.count = std::clamp(LoadShared(*count), 0, int32_t(values.size()));
    // The width of the whole row at this zoom: 400 pixels that show 0.25 to 0.75 make 800, so 16
    // bars are 50 wide and the first begins 200 left of the area.
    const double all = view.area.GetWidth() / (view.x2 - view.x1);
    layout.left = view.area.x1 - view.x1 * all;
    layout.width = all / std::max(layout.count, 1);
    // Narrower than two pixels they are a blur that nobody could hit.
    return layout.width < 2 ? Layout() : layout;
}

void EkBarGraph::Paint(const EkGraphEditor& editor, EkDrawer& drawer) {
    const Layout layout = GetLayout(editor);
    const EkRect& area = editor.GetGraphArea();
    const EkClipScope clip(drawer, area);
    const GraphView view = editor.GetView({0, 1, minimum, maximum});
    const EkColor color = GetColor(drawer);
    const auto getY = [&](double value) { return int(ClampNumber(view.ToPixelY(value), area.y1, area.y2)); };
    const int baseY = getY(base);
    for (int i = 0; i < layout.count; ++i) {
        const int y = getY(LoadShared(values[size_t(i)]));
        // Both edges come from the same formula, so bars neither overlap nor leave gaps: a width
        // of 2.5 gives 0-1, 2-4 and 5-6. Rounding down also holds left of zero.
        const EkRect bar{int(std::floor(layout.left + i * layout.width)), std::min(y, baseY),
                         int(std::floor(layout.left + (i + 1) * layout.width)) - 1, std::max(y, baseY)};
        // Alternating strengths tell neighbours apart: full alpha gives 100 and 80.
        const int alpha = i % 2 == 0 ? (color.alpha + 1) * 100 >> 8 : (color.alpha + 1) * 5 >> 4;
        drawer.FillRectangle(bar, color.WithAlpha(alpha));
        if (enabled) drawer.Rectangle(bar, color);
    }
}

void EkBarGraph::SetBarAt(const EkGraphEditor& editor, EkPoint point, bool toBase) {
    const Layout layout = GetLayout(editor);
    const double place = std::floor((point.x - layout.left) / layout.width);
    // An empty layout has width 0, and the infinity or NaN from that division ends here too.
    if (!(place >= 0 && place < layout.count)) return;
    const int index = int(place);
    const double value = editor.GetView({0, 1, minimum, maximum}).ToValueY(point.y);
    StoreShared(values[size_t(index)], float(toBase ? base : ClampNumber(value, minimum, maximum)));
    if (currentType >= 0 && size_t(index) < types.size())
        StoreShared(types[size_t(index)], uint8_t(currentType));
    OnBarChange.Post({this, index});
    Invalidate();
}

bool EkBarGraph::OnSystemEvent(EkGraphEditor& editor, const EkSystemEvent& event) {
    const bool starts =
        event.type == EkSystemEvent::LeftButtonDown || event.type == EkSystemEvent::RightButtonDown;
    if (!starts && !editor.IsDragging(*this)) return false;
    const EkPoint point = editor.GetPoint(event);
    if (GetLayout(editor).count == 0) return false;
    if (starts) {
        if (!editor.GetGraphArea().Contains(point)) return false;
        resets = event.type == EkSystemEvent::RightButtonDown;
        // Comes before the first change, so that OnEdit announces the drag ahead of OnBarChange.
        editor.BeginDrag(*this);
    }
    SetBarAt(editor, point, resets);
    return true;
}
