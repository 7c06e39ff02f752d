/*
 * Draws value ranges as rows of cells along a vertical or horizontal bar. GetCells turns the
 * ranges into runs of cell numbers, splitting them where the colour changes. Update compares these
 * runs with the ones it saw last and invalidates only the cells that differ, while Paint computes
 * them afresh and draws them over a faint full scale. Whoever changes the ranges has to call
 * Update for this to show.
 */
#include "graphs/meters/EkBarMeter.h"

#include "controls/EkButton.h"
#include "foundation/Rounding.h"
#include "gui/EkLayoutSide.h"

EkBarMeter::EkBarMeter(EkControl* parent, EkString id, TextButton button, EkStdFont font, EkPoint buttonSize)
    : EkControl(parent, std::move(id)) {
    SetControlType(EkControlType::NoBackground);
    tabStop = false;
    // Without a button there is no layout either, and textButton isn't set here.
    if (button == TextButton::None) return;
    textButton = new EkButton(this, u"text", EkString());
    textButton->SetControlType(EkControlType::NoBackground);
    textButton->SetFont(font);
    textButton->layoutRatio = {};
    EkLayout* layout;
    if (button == TextButton::Right) {
        // Only the size across the chosen side is set: the width for a button on the right, the
        // height for one at the bottom.
        textButton->minimalClientSize.x = buttonSize.x;
        layout = new EkLayoutRight(this);
    } else {
        textButton->minimalClientSize.y = buttonSize.y;
        layout = new EkLayoutBottom(this);
    }
    layout->AddControl(*textButton);
    // A click on the button is passed on as a click on the meter.
    textButton->OnClick.AddEvent(OnClick);
}

EkRect EkBarMeter::GetBarRect() const { return clientRect; }
// A square bar counts as vertical.
bool EkBarMeter::IsVertical() const { return GetBarRect().GetHeight() >= GetBarRect().GetWidth(); }

// Adds the run of cells from one value to another, cut to the scale. The caller has to make sure
// that maximum is above minimum and pitch isn't zero, since both end up in divisions.
void EkBarMeter::AddCells(std::vector<Cells>& cells, double from, double to, const Range::Part& part) const {
    const double scale = 1 / (maximum - minimum);
    // On a scale from -60 to 0, the values -60 to -30 become 0 to 0.5. With 200 pixels between the
    // ends of the bar and a pitch of 4, count is 50 and the run goes from cell 0 to 25, both
    // included.
    const double start = (from - minimum) * scale, end = (to - minimum) * scale;
    // Written so that what is no number shows nothing.
    if (!(from <= to && start <= 1 && end > 0)) return;
    const EkRect bar = GetBarRect();
    const int count = (IsVertical() ? bar.y2 - bar.y1 : bar.x2 - bar.x1) / pitch;
    cells.push_back({int(RoundHalfUp(std::max(start, 0.0) * count)),
                     int(RoundHalfUp(std::min(end, 1.0) * count)), part.colorIndex, part.ownColor});
}

std::vector<EkBarMeter::Cells> EkBarMeter::GetCells() const {
    std::vector<Cells> cells;
    if (pitch < 2 || !(maximum > minimum)) return cells;
    for (const Range* const range : ranges) {
        // The negated comparison also skips a range in which either end is no number.
        if (!range->shown || !(range->from <= range->to)) continue;
        double from = range->from;
        for (size_t i = 0; i < range->parts.size(); ++i) {
            const Range::Part& part = range->parts[i];
            // A range from -60 to -5 with parts ending at -20, -10 and 0 gives -60 to -20, -20 to
            // -10 and -10 to -5. The final part also takes what lies beyond its own end, so that
            // no piece of the range goes without a colour.
            const bool isLast = i + 1 == range->parts.size() || range->to <= part.end;
            if (isLast || from <= part.end) AddCells(cells, from, isLast ? range->to : part.end, part);
            if (isLast) break;
            // A part that ends below the start of the range is passed over, and the maximum keeps
            // from where it was instead of pulling it back.
            from = std::max(from, part.end);
        }
    }
    return cells;
}

void EkBarMeter::Update() {
    std::vector<Cells> cells = GetCells();
    if (cells == shownCells) return;
    // Runs are compared by their place in the list. Where one list is longer, the extra runs have
    // no partner and are invalidated whole.
    for (size_t i = 0; i < std::max(cells.size(), shownCells.size()); ++i) {
        const Cells* const now = i < cells.size() ? &cells[i] : nullptr;
        const Cells* const before = i < shownCells.size() ? &shownCells[i] : nullptr;
        if (now && before && now->IsSameColor(*before)) {
            // With the same colour only the moved ends matter: if last goes from 20 to 25, cells
            // 20 to 25 are redrawn and the rest stays.
            if (now->first != before->first) InvalidateCells(now->first, before->first);
            if (now->last != before->last) InvalidateCells(now->last, before->last);
        } else {
            if (now) InvalidateCells(now->first, now->last);
            if (before) InvalidateCells(before->first, before->last);
        }
    }
    // Replaced only after the loop, which still needs the former runs.
    shownCells = std::move(cells);
}

void EkBarMeter::InvalidateCells(int first, int last) {
    // The ends come in either order, as a run may have grown or shrunk.
    const auto [lower, upper] = std::minmax(first, last);
    const EkRect bar = GetBarRect();
    // Cell 0 lies at the bottom or at the left. With bar.y2 = 200 and a pitch of 4, cells 20 to 25
    // cover the rows 97 to 120, including the gap above the upper one.
    InvalidateRect(IsVertical()
                       ? EkRect{bar.x1, bar.y2 - pitch * (upper + 1) + 1, bar.x2, bar.y2 - pitch * lower}
                       : EkRect{bar.x1 + pitch * lower, bar.y1, bar.x1 + pitch * (upper + 1) - 1, bar.y2});
}

void EkBarMeter::Paint(EkDrawer& drawer) {
    if (pitch < 2 || !(maximum > minimum)) return;
    const EkColor shape = drawer.GetStateColor(int(EkStdColor::Shape));
    std::vector<Cells> all;
    // The whole scale as a single run, drawn first with about an eighth of the opacity, so that
    // unlit cells remain visible beneath the ranges.
    AddCells(all, minimum, maximum, {});
    for (const Cells& cells : all) DrawCells(drawer, cells, shape.WithAlpha((shape.alpha + 1) >> 3));
    // A part's own colour wins unless its alpha is 0; then the colour index decides.
    for (const Cells& cells : GetCells())
        DrawCells(drawer, cells,
                  cells.ownColor.alpha ? cells.ownColor : drawer.GetStateColor(int(cells.colorIndex)));
}

void EkBarMeter::DrawCells(EkDrawer& drawer, const Cells& cells, EkColor color) const {
    // Each cell runs into a colour that is darker, or lighter if it is dark.
    const int brightest = std::max({color.blue, color.green, color.red});
    // A brightest channel of 200 gives 136, and a channel of 100 beside it becomes 68, so the hue
    // is kept. Black has nothing to scale and becomes an even 64, which also avoids a division by
    // zero.
    const int second = brightest >= 128 ? brightest - 64 : brightest + 64;
    const auto shade = [&](int channel) { return brightest ? channel * second / brightest : second; };
    const EkColor end =
        EkColor::FromRGB(shade(color.red), shade(color.green), shade(color.blue), color.alpha);

    const EkRect bar = GetBarRect(), clip = drawer.GetClipRect();
    const bool isVertical = IsVertical();
    // Limits the loop to cells within the clip rectangle. Vertical cells count upwards, so the
    // lower edge of the clip gives the first one: with bar.y2 = 200 and clip.y2 = 120 that is cell
    // 20.
    const int first = (isVertical ? bar.y2 - clip.y2 : clip.x1 - bar.x1) / pitch;
    const int last = (isVertical ? bar.y2 - clip.y1 : clip.x2 - bar.x1) / pitch;
    for (int i = std::max(cells.first, first); i <= std::min(cells.last, last); ++i) {
        if (!isVertical) {
            const int x = bar.x1 + pitch * i;
            // A pitch of 2 leaves one pixel for the cell and one for the gap, too little for a
            // gradient.
            if (pitch == 2)
                drawer.FillRectangle({x, bar.y1, x, bar.y2}, color);
            else
                drawer.FillRectangleGradient({x, bar.y1, x + pitch - 2, bar.y2}, color, end,
                                             EkDrawer::Direction::Horizontal);
            continue;
        }
        const int y = bar.y2 - pitch * i;
        if (pitch == 2) {
            drawer.FillRectangle({bar.x1, y, bar.x2, y}, color);
        } else if (pitch == 4) {
            // Three rows are drawn singly, with the main colour in the middle and the second one
            // on both sides; the fourth is the gap.
            drawer.FillRectangle({bar.x1, y - 2, bar.x2, y - 2}, end);
            drawer.FillRectangle({bar.x1, y - 1, bar.x2, y - 1}, color);
            drawer.FillRectangle({bar.x1, y, bar.x2, y}, end);
        } else {
            // Covers pitch - 1 rows and leaves the topmost one free as the gap to the next cell.
            drawer.FillRectangleGradient({bar.x1, y - pitch + 2, bar.x2, y}, color, end,
                                         EkDrawer::Direction::Vertical);
        }
    }
}
