/*
 * Fills lists of marks with values from 0 to 1 and decides which of their captions fit into a
 * strip. The constructors and fill methods add the marks in rising order, which Render relies on.
 * Render turns values into pixels, gives room to the ends first and then goes from the highest
 * mark down. It writes its results into the marks themselves, and the layout only points to them.
 * So a layout is good until the next Render or Clear of the same renderer.
 */
#include "controls/EkAxisRenderer.h"

#include "foundation/Translate.h"

#include <climits>
#include <cmath>

namespace {

// For values around 1 this is as strict as equality, so a mark counts as the upper end only if it
// is set to 1 itself, not to a sum that comes close.
bool IsNear(double a, double b) { return std::abs(a - b) < 1e-50; }

// Marks of an axis that is zoomed in far lie anywhere.
int Truncate(double position) { return int(std::clamp(position, -1e9, 1e9)); }

} // namespace

EkAxisMark& EkAxisRendererList::AddMark(double value, EkContentDataRef caption) {
    // Each mark has its own allocation, so references to it stay valid while the list grows.
    auto mark = std::make_unique<EkAxisMark>();
    mark->value = value;
    mark->caption = std::move(caption);
    return *marks.Add(std::move(mark));
}

EkAxisMark& EkAxisRendererList::AddMark(double value, const EkString& caption) {
    return AddMark(value,
                   EkContentDataRef::ConstructText(caption, EkDrawer::TextMiddle | EkDrawer::SingleLine));
}

void EkAxisRendererList::Render(const EkDrawer& drawer, const EkRect& area, Orientation orientation,
                                EkAxisLayout& layout, int spacing, double viewMinimum, double viewMaximum) {
    layout = {};
    if (marks.empty()) return;
    const bool isHorizontal = orientation == Horizontal;
    const bool isZoomed = !IsNear(viewMinimum, 0) || !IsNear(viewMaximum, 1);
    const double viewLength = viewMaximum - viewMinimum;
    // On a vertical axis pixels count from the lower edge up until the end of Render.
    const int start = isHorizontal ? area.x1 : 0, end = isHorizontal ? area.x2 : area.y2 - area.y1;
    // In a view from 0.25 to 0.75 the value 0.3 lies at 0.1. A view without length would divide by
    // zero and leaves values as they are.
    const auto toView = [&](double value) {
        return isZoomed && viewLength != 0 ? (value - viewMinimum) / viewLength : value;
    };
    const auto place = [&](double value) {
        const double pixel = start + toView(value) * (end - start);
        return isHorizontal ? pixel : area.y2 - pixel; // values grow upwards
    };
    for (const auto& mark : marks) {
        const EkPoint size = mark->caption->ComputeSize(drawer);
        mark->captionSize = isHorizontal ? size.x : size.y;
        mark->viewPosition = toView(mark->value);
        mark->pixel = start + mark->viewPosition * (end - start);
    }

    layout.hasSubMarks = hasSubMarks;
    // The first and last pixels that are still free for captions. They have 64 bits so that taking
    // off the spacing can't overflow.
    int64_t leftLimit = INT_MIN, rightLimit = INT_MAX;
    const auto show = [&](EkAxisMark& mark, int from) {
        const int to = from + mark.captionSize - 1;
        mark.captionRect = isHorizontal ? EkRect{from, area.y1, to, area.y2}
                                        : EkRect{area.x1, area.y2 - to, area.x2, area.y2 - from};
        layout.shownMarks.Add(&mark);
    };
    // The captions of both ends are always there, within the area.
    int first = 0, last = marks.GetCount() - 1;
    // The caption of a mark at 1 ends at the edge instead of being centred on it. With the end at
    // 200, a size of 30 and a spacing of 10 it takes 171 to 200, and the next one must end by 160.
    if (EkAxisMark& mark = *marks.back(); IsNear(mark.value, 1)) {
        const int from = Truncate(mark.pixel) - mark.captionSize + 1;
        show(mark, from);
        rightLimit = int64_t(from) - spacing - 1;
        --last;
    }
    // Only the room is reserved here. The mark itself is shown after the loop, so that the list
    // stays in falling order until it is reversed.
    const bool startIsPinned = marks.GetCount() > 1 && IsNear(marks.front()->value, 0);
    if (startIsPinned) {
        leftLimit = int64_t(Truncate(marks.front()->pixel)) + marks.front()->captionSize + spacing;
        first = 1;
    }
    EkList<EkAxisMark*> hidden;
    // Each caption that fits moves the right limit to its left, so higher values win over lower
    // ones.
    for (int i = last; i >= first; --i) {
        EkAxisMark& mark = *marks[size_t(i)];
        const int from = Truncate(mark.pixel) - mark.captionSize / 2;
        if (from >= leftLimit && from + mark.captionSize - 1 <= rightLimit) {
            show(mark, from);
            rightLimit = int64_t(from) - spacing - 1;
        } else if (hasSubMarks && (!isZoomed || (mark.viewPosition >= 0 && mark.viewPosition < 1))) {
            hidden.Add(&mark);
        }
    }
    if (startIsPinned) show(*marks.front(), Truncate(marks.front()->pixel));
    std::ranges::reverse(layout.shownMarks);
    // Turns the upward count into coordinates of the drawer, for the shown marks only. The lines
    // below come from place, which does this itself.
    if (!isHorizontal)
        for (EkAxisMark* const mark : layout.shownMarks) mark->pixel = area.y2 - mark->pixel;

    if (!hasSubMarks) return;
    for (const EkAxisMark* const mark : hidden) layout.minorLines.Add({place(mark->value), mark->value});
    if (hidden.empty())
        for (const EkAxisMark* const mark : layout.shownMarks)
            for (const double value : mark->subMarks) layout.minorLines.Add({place(value), value});
}

EkAxisRendererVolumedB::EkAxisRendererVolumedB(int top) : EkAxisRendererList(true) {
    AddMark(0, Translate(u"silence"));
    // The exponent makes 12 dB about half the axis: with top 0, -12 lies at 0.50 and -24 at 0.25.
    // The loop meets 1 exactly only if top is a multiple of 6.
    for (int level = -120; level <= top; level += 6)
        AddMark(std::pow(10, (level - top) / 40.0), EkString::FromInteger(level) + u" dB");
}

void EkAxisRendererVolumedBValues::FillMarks(double minimum, double maximum, int step, bool withUnit) {
    Clear();
    step = std::max(step, 1);
    const auto toNearest = [](double level) { return int(std::floor(level + 0.5)); };
    int first = toNearest(minimum);
    const int last = toNearest(maximum);
    // The division rounds towards zero, so with a step of 12 a start of -50 becomes -48, and the
    // steps from there meet 0.
    if (first < 0 && last >= 0) first = first / step * step; // 0 dB is a mark
    // The last level is set to exactly 1, so that Render takes it for the end even if maximum was
    // rounded. This also avoids 0 / 0 when both limits are equal.
    for (int level = first; level <= last; level += step)
        AddMark(level == last ? 1 : (level - minimum) / (maximum - minimum),
                EkString::FromInteger(level) + (withUnit ? u" dB" : u""));
}

EkAxisRendererFrequencyLog::EkAxisRendererFrequencyLog(double minimum, double maximum)
    : EkAxisRendererList(true) {
    static constexpr struct {
        int frequency;
        EkString caption;
        int parts; // up to the next mark
    } steps[] = {{20, u"20", 3},     {50, u"50", 5},    {100, u"100", 1}, {200, u"200", 3},
                 {500, u"500", 5},   {1000, u"1k", 1},  {2000, u"2k", 3}, {5000, u"5k", 5},
                 {10000, u"10k", 1}, {20000, u"20k", 0}};
    // The limits are logarithms already. From log10(20) to log10(20000), 200 Hz lies at (2.301 -
    // 1.301) / 3, a third of the way.
    const auto toValue = [&](double frequency) {
        return (std::log10(frequency) - minimum) / (maximum - minimum);
    };
    for (size_t i = 0; i < std::size(steps); ++i) {
        const auto& [frequency, caption, parts] = steps[i];
        const double logarithm = std::log10(frequency);
        if (logarithm < minimum - 1e-20 || logarithm > maximum + 1e-20) continue;
        EkAxisMark& mark = AddMark(toValue(frequency), caption);
        // The parts are even in Hz, not on the axis: 20 to 50 in 3 parts gives 30 and 40. The last
        // step has 0 parts, so steps[i + 1] is never read past the table.
        for (int part = 1; part < parts; ++part)
            mark.subMarks.Add(toValue(frequency + double(steps[i + 1].frequency - frequency) * part / parts));
    }
}

void EkAxisRendererList::FillNumbers(int first, int last, int step, std::u16string_view unit) {
    Clear();
    // At least 1, so that a single number doesn't divide by zero. The 64 bits of the counter keep
    // it from overflowing when last is near the largest int.
    const double range = std::max<double>(double(last) - first, 1);
    for (int64_t number = first; number <= last; number += std::max(step, 1))
        AddMark(double(number - first) / range, EkString::FromInteger(number) + unit);
}
