/*
 * WrapLines cuts the text into `lines`, each a start and a length within `text`, and everything
 * else for several lines works on that list, so it has to run again when the text, the font or the
 * width changes. firstLine and scrollX say what is seen, and are kept in step with the scroll
 * bars. scrollX counts pixels in an edit of several lines, but characters in a single line. Paint
 * draws the visible lines through PaintLine; a single line is first scrolled to the cursor there.
 */
#include "controls/EkEdit.h"
#include "controls/EkScrollBar.h"
#include "gui/EkStyle.h"

// How an edit breaks its text into lines, scrolls and paints them.

namespace {

int GetWidth(const EkFont& font, std::u16string_view text) {
    int width = 0;
    font.GetFittingCharacters(text, EkFont::unlimited, &width);
    return width;
}

} // namespace

EkPoint EkEdit::GetContentSize() { return {0, rows * GetStyleFont().GetLineHeight()}; }

void EkEdit::Arrange() {
    EkControl::Arrange();
    WrapLines();
}

void EkEdit::WrapLines() {
    if (!multiLine) return;
    lines.clear();
    const EkFont& font = GetStyleFont();
    const EkRect area = GetTextRect();
    const int width = area.x2 - area.x1;
    std::u16string_view rest = text;
    widestLine = 0;
    // With a negative width nothing is measured, and the line added after the loop is the only
    // one.
    while (!rest.empty() && width >= 0) {
        const EkTextLine line = font.MeasureLine(rest, wrapLines ? width : EkFont::unlimited);
        // rest always ends where the text ends, so its length gives the start: 4 characters left
        // of 10 start at 6.
        const int start = text.GetLength() - int(rest.size());
        // At least one character, however narrow the edit is.
        const int length = std::max(line.length, 1), shown = line.length > 0 ? line.shown : 1;
        lines.Add({start, shown});
        widestLine = std::max(widestLine, line.width);
        rest.remove_prefix(size_t(length));
    }
    // The cursor needs a line to stand on in an empty text and after a final line break: "ab\n"
    // ends with the line {3, 0}. The test for empty comes first, as an empty text has no last
    // character to look at.
    if (lines.empty() || text[text.GetLength() - 1] == u'\n') lines.Add({text.GetLength(), 0});
    // The text may have become shorter. There is at least one line by now, so the bounds are in
    // order.
    firstLine = std::clamp(firstLine, 0, lines.GetCount() - 1);
    visibleLines = area.GetHeight() / std::max(font.GetLineHeight(), 1);
    UpdateScrollBars();
}

void EkEdit::ShowScrollBars() {
    verticalBar->SetVisible(multiLine);
    horizontalBar->SetVisible(multiLine && !wrapLines);
    WrapLines();
    Invalidate();
}

// The positions are read back after the ranges are set, so that the fields agree with what the
// bars show. With wrapping the horizontal position is given as 0.
void EkEdit::UpdateScrollBars() {
    if (!multiLine) return;
    const EkRect area = GetTextRect();
    horizontalBar->SetRange(0, widestLine, wrapLines ? 0 : scrollX, area.x2 - area.x1);
    scrollX = horizontalBar->GetPosition();
    verticalBar->SetRange(0, lines.GetCount() - 1, firstLine, visibleLines);
    firstLine = verticalBar->GetPosition();
}

void EkEdit::OnScroll() {
    firstLine = verticalBar->GetPosition();
    scrollX = horizontalBar->GetPosition();
    Invalidate();
}

int EkEdit::GetCursorLine() const {
    const auto found = std::ranges::find_if(
        lines, [&](const Line& line) { return cursor >= line.start && cursor - line.start <= line.length; });
    return found == lines.end() ? lines.GetCount() - 1 : int(found - lines.begin());
}

std::u16string_view EkEdit::GetLineText(int line) const {
    return text.View().substr(size_t(lines[size_t(line)].start), size_t(lines[size_t(line)].length));
}

void EkEdit::ScrollCursorIntoView() {
    if (!multiLine || lines.empty()) return; // a single line scrolls while it is painted
    const int line = GetCursorLine(), oldLine = firstLine, oldX = scrollX;
    firstLine = std::clamp(firstLine, std::min(line - visibleLines + 1, line), line);
    if (!wrapLines) {
        const EkRect area = GetTextRect();
        const size_t before = size_t(cursor - lines[size_t(line)].start);
        const int x = GetWidth(GetStyleFont(), GetLineText(line).substr(0, before));
        // The same in pixels: in a width of 100 with the cursor at 250, scrollX may be 150 to 250.
        scrollX = std::clamp(scrollX, x - (area.x2 - area.x1), x);
    }
    if (firstLine == oldLine && scrollX == oldX) return;
    UpdateScrollBars();
    Invalidate();
}

// Keeps the distance from the left edge in pixels rather than the number of characters, as these
// differ in width. A line that doesn't exist is ignored, so callers may ask for one above the
// first or below the last.
void EkEdit::MoveToLine(int line, bool select) {
    if (line < 0 || line >= lines.GetCount()) return;
    const EkFont& font = GetStyleFont();
    const int now = GetCursorLine();
    const size_t before = size_t(cursor - lines[size_t(now)].start);
    const int x = GetWidth(font, GetLineText(now).substr(0, before));
    MoveCursor(lines[size_t(line)].start + font.GetFittingCharacters(GetLineText(line), x), select);
}

int EkEdit::GetCharIndexAt(EkPoint point) {
    if (centerText) return cursor;
    const EkFont& font = GetStyleFont();
    const EkRect area = GetTextRect();
    int x = point.x - area.x1;
    if (multiLine) {
        if (lines.empty()) return 0;
        const int height = std::max(font.GetLineHeight(), 1);
        const int line =
            std::clamp((height * firstLine + point.y - area.y1) / height, 0, lines.GetCount() - 1);
        return lines[size_t(line)].start + font.GetFittingCharacters(GetLineText(line), scrollX + x);
    }
    const EkString shown = GetDisplayText();
    // scrollX is an index here and was set by the last painting; the text may be shorter since.
    int index = std::min(scrollX, shown.GetLength());
    if (x >= 0) return index + font.GetFittingCharacters(shown.View().substr(size_t(index)), x);
    while (x < 0 && index >= 0)
        if (--index > 0) x += font.GetAdvance(shown[index]);
    return index;
}

// ---- Painting ----

// Moves the text as little as possible. Looks only at what is seen, however long the text is.
void EkEdit::ScrollSingleLine(const EkFont& font, int width, std::u16string_view shown) {
    // Goes back from the cursor as long as the characters fit, which gives the leftmost start that
    // still shows it. With characters 10 wide, a width of 50 and cursor 20, first is 15: scrollX 3
    // becomes 15, 18 stays, 25 becomes 20.
    int first = cursor, used = 0;
    while (first > 0 && (used += font.GetAdvance(shown[size_t(first) - 1])) <= width) --first;
    scrollX = std::clamp(scrollX, first, cursor);
}

// `line` starts with the character `start` at the left edge of the area, and may be longer than it.
void EkEdit::PaintLine(EkDrawer& drawer, const EkFont& font, EkRect area, std::u16string_view line, int start,
                       bool hasCursor) {
    const EkColor color = drawer.GetStateColor(int(EkStdColor::Text));
    int width = 0;
    const size_t fitting = size_t(font.GetFittingCharacters(line, area.GetWidth(), &width));
    line = line.substr(0, fitting + 1); // the last one may be cut
    if (centerText && width < area.GetWidth()) area.x1 += (area.GetWidth() - width + 1) / 2;
    // Positions outside this piece of text are moved to its nearer end, so a selection over
    // several lines is cut to each of them.
    const auto toX = [&](int position) {
        const int before = std::clamp(position - start, 0, int(line.size()));
        return area.x1 + GetWidth(font, line.substr(0, size_t(before)));
    };
    drawer.AlignedTextOut(font, area, line, EkDrawer::TextMiddle | EkDrawer::SingleLine, color);
    if (HasSelection()) {
        const auto [first, last] = GetSelectionRange();
        // Both edges belong to the rectangle. If the selection lies wholly before or after this
        // line, both calls give the same x, and the right edge ends up one less than the left:
        // empty.
        const EkRect selected{toX(first), area.y1, toX(last + 1) - 1, area.y2};
        if (!selected.IsEmpty()) drawer.FillRectangle(selected, color, EkColorOp::Invert);
    }
    if (hasCursor && caretShown) {
        const int x = toX(cursor);
        drawer.FillRectangle({x, area.y1, x, area.y2}, color, EkColorOp::Invert);
    }
}

void EkEdit::Paint(EkDrawer& drawer) {
    const EkRect area = GetTextRect(GetContentRect());
    const EkClipScope clip(drawer, area);
    if (text.IsEmpty() && !HasFocus()) {
        const int layout =
            EkDrawer::TextMiddle | EkDrawer::SingleLine | (centerText ? EkDrawer::TextCentered : 0);
        drawer.AlignedTextOut(drawer.GetFont(int(EkStdFont::Italic)), area, hintText, layout,
                              drawer.GetStateColor(int(EkStdColor::Text)));
        return;
    }
    const EkFont& font = drawer.GetFont(-1);
    if (!multiLine) {
        const EkString shown = GetDisplayText();
        ScrollSingleLine(font, area.x2 - area.x1, shown);
        PaintLine(drawer, font, area, shown.View().substr(size_t(scrollX)), scrollX, true);
        return;
    }
    // Only this line gets the caret, since at a wrap the same position is the end of one line and
    // the start of the next.
    const int height = font.GetLineHeight(), cursorLine = GetCursorLine();
    EkRect row{area.x1, area.y1, area.x2, area.y1 + height - 1};
    for (int i = firstLine; i < lines.GetCount() && row.y1 <= area.y2; ++i) {
        std::u16string_view line = GetLineText(i);
        int hiddenWidth = 0;
        const int hidden = font.GetFittingCharacters(line, scrollX, &hiddenWidth);
        // Whole characters left of the view are skipped, and the next one may begin outside the
        // area, where the clip cuts it. With characters 10 wide and scrollX 23, two are hidden and
        // the row starts 3 pixels left of the area.
        row.x1 = area.x1 - scrollX + hiddenWidth;
        PaintLine(drawer, font, row, line.substr(size_t(hidden)), lines[size_t(i)].start + hidden,
                  i == cursorLine);
        row = row.Moved(0, height);
    }
}
