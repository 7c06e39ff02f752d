/*
 * Breaks runs of text and inline objects into lines, and measures and draws them. GetExtent and
 * Draw walk the runs in the same way: MeasureLine finds the line at a position, and Advance moves
 * the position past it. No line is stored between the calls, so Draw breaks the text anew and gets
 * the measured lines only if its area has the same width. A line counts its characters twice:
 * length is what it consumes, shown is what it draws.
 */
#include "richtext/EkSTMLParagraph.h"

#include "io/EkAttributeList.h"

void EkSTMLParagraph::ReadAttributes(const EkAttributeList& attributes) {
    if (const EkString* const value = attributes.Find(u"singleline")) singleLine = TextToInteger(*value) != 0;
    ReadBackground(attributes);
}

// As EkFont::MeasureLine, but through runs of several fonts.
EkSTMLParagraph::Line EkSTMLParagraph::MeasureLine(const EkSTMLDrawContext& context, Position start,
                                                   int width) const {
    // broken is the line as it stood before the last blank, with that blank consumed but not
    // shown. With characters 10 wide, "ab cd" in a width of 40 overflows at the d and returns
    // length 3, shown 2 and width 20. If no blank came before, the line breaks inside the word.
    Line line, broken; // behind the last blank
    for (size_t i = start.run; i < runs.size(); ++i) {
        const Run& run = runs[i];
        const int offset = i == start.run ? start.offset : 0;
        if (run.object) {
            if (offset > 0) continue;
            const EkPoint size = run.object->GetObjectSize(context);
            if (int64_t(line.width) + size.x > width) return broken.length > 0 ? broken : line;
            line.width += size.x;
            line.height = std::max(line.height, size.y);
            line.shown = ++line.length;
            continue;
        }
        const std::u16string_view text = run.text.View().substr(size_t(offset));
        if (text.empty()) continue;
        const EkFont& font = context.GetFont(run.style);
        line.height = std::max(line.height, font.GetLineHeight());
        line.ascent = std::max(line.ascent, font.GetAscent());
        for (const char16_t character : text) {
            const bool isControl = character < u' ' && character != u'\t';
            if (character <= u' ') {
                broken = line;
                broken.length = line.length + 1;
            }
            if (character == u'\n') {
                broken.endsParagraph = true;
                return broken;
            }
            // Control characters take no width but are counted, because Advance and Draw count raw
            // characters.
            if (!isControl) {
                const int advance = font.GetAdvance(character);
                if (int64_t(line.width) + advance > width) return broken.length > 0 ? broken : line;
                line.width += advance;
                line.spaces += character <= u' ';
            }
            line.shown = ++line.length;
        }
    }
    line.endsParagraph = true;
    // The two lengths are equal only when the last character was a blank; it is consumed but not
    // drawn.
    if (singleLine && broken.length > 0 && broken.length == line.length) --line.shown;
    return line;
}

// Reaching the end of a run moves on to the next one, so empty runs are skipped: 3 characters from
// the start of "ab", "" and "cd" lead to offset 1 in "cd".
void EkSTMLParagraph::Advance(Position& position, int count) const {
    while (position.run < runs.size()) {
        const Run& run = runs[position.run];
        const int left = (run.object ? 1 : run.text.GetLength()) - position.offset;
        if (count < left) {
            position.offset += count;
            return;
        }
        count -= left;
        position = {position.run + 1, 0};
    }
}

int EkSTMLParagraph::GetHeight(const EkSTMLDrawContext& context, int width, int) {
    int used;
    return GetExtent(context, width, used);
}

// In a single line, text behind the first line break is not measured, just as Draw does not show
// it. A line break at the very end adds no further line. There must be at least one run, as the
// first gives the height of a blank line.
int EkSTMLParagraph::GetExtent(const EkSTMLDrawContext& context, int width, int& used) {
    int64_t height = 0;
    used = 0;
    if (singleLine) width = unlimited;
    for (Position at; at.run < runs.size();) {
        const Line line = MeasureLine(context, at, width);
        // Advance by 0 would stay in place, and the loop would never end.
        if (line.length == 0) break; // not even one character fits
        height += line.height;
        used = std::max(used, line.width);
        if (singleLine) break;
        Advance(at, line.length);
    }
    // A blank line.
    if (height == 0) return context.GetFont(runs[0].style).GetLineHeight();
    return int(std::min<int64_t>(height, unlimited));
}

int EkSTMLParagraph::GetMinimalWidth(const EkSTMLDrawContext& context) {
    if (!singleLine) return ComputeWidestWord(context);
    int used;
    GetExtent(context, unlimited, used);
    return used;
}

int EkSTMLParagraph::GetMinimalHeight(const EkSTMLDrawContext& context) {
    int used;
    return GetExtent(context, unlimited, used);
}

// A word goes on across runs and includes the objects in it, since MeasureLine has no blank to
// break at there.
int EkSTMLParagraph::ComputeWidestWord(const EkSTMLDrawContext& context) const {
    int widest = 0, word = 0;
    for (const Run& run : runs) {
        if (run.object) word += run.object->GetObjectSize(context).x;
        widest = std::max(widest, word);
        const EkFont& font = context.GetFont(run.style);
        for (const char16_t character : run.text) {
            word = character > u' ' ? word + font.GetAdvance(character) : 0;
            widest = std::max(widest, word);
        }
    }
    return widest;
}

void EkSTMLParagraph::Draw(EkSTMLDrawContext& context, const EkRect& area, bool inverted) {
    const EkColor ink = context.GetInk(inverted);
    inverted = DrawBackground(context, area, inverted);
    const int width = singleLine ? unlimited : area.GetWidth();
    Position at;
    for (int top = area.y1; top <= area.y2 && at.run < runs.size();) {
        const Line line = MeasureLine(context, at, width);
        if (line.length == 0) return;
        int x = area.x1, missing = area.GetWidth() - line.width;
        int afterEach = 0, spaces = 0;
        if (alignment == Center) x += (missing + 1) >> 1;
        if (alignment == Right) x += missing;
        if (alignment == Justify && !line.endsParagraph) {
            // The same gap behind every character, and the spaces share what is left.
            spaces = line.spaces;
            // With 23 pixels missing, a length of 11 and 2 spaces, each character gets 2 and the
            // remaining 3 go to the spaces as 1 and 2.
            if (line.length > 1) afterEach = missing / (line.length - 1);
            missing -= afterEach * (line.length - 1);
        }
        int left = line.shown;
        for (size_t i = at.run; left > 0 && i < runs.size(); ++i) {
            const Run& run = runs[i];
            const int offset = i == at.run ? at.offset : 0;
            const auto fillCell = [&](int advance) {
                if (run.inverted)
                    context.drawer.FillRectangle(EkRect::FromSize(x, top, advance, line.height), ink);
            };
            if (run.object) {
                if (offset > 0) continue;
                const int advance = run.object->GetObjectSize(context).x;
                fillCell(advance);
                // The area is just as wide as the object needs, so a width attribute has no effect
                // here; the full height of the line leaves room to align it vertically.
                run.object->Draw(context, EkRect::FromSize(x, top, advance, line.height), inverted);
                x += advance + afterEach;
                --left;
                continue;
            }
            if (run.text.IsEmpty()) continue;
            const EkFont& font = context.GetFont(run.style);
            EkColor color = context.GetColor(run.color);
            color = color.WithAlpha((color.alpha + 1) * run.alpha >> 8);
            // An inverted run on an inverted background comes out in its own colour again.
            if (run.inverted != inverted) color = InvertValue(color);
            // Puts all fonts on one baseline: with a line ascent of 20 and a font ascent of 12 the
            // glyphs start 8 lower.
            const int lineTop = top + line.ascent - font.GetAscent();
            const std::u16string_view text = run.text.View().substr(size_t(offset), size_t(left));
            left -= int(text.size());
            for (const char16_t character : text) {
                if (character < u' ' && character != u'\t') continue;
                const EkGlyph& glyph = font.GetGlyph(character);
                int advance = glyph.advance + font.GetCharacterSpacing();
                if (character <= u' ' && spaces > 0) {
                    // Dividing by the spaces still to come gives the last one the whole rest, so
                    // that rounding loses no pixel.
                    const int share = missing / spaces--;
                    missing -= share;
                    advance += share;
                }
                fillCell(advance);
                if (const EkAlphaMask* const mask = glyph.mask.get())
                    context.drawer.DrawAlphaMask(EkRect::FromSize(x + glyph.left, lineTop + glyph.top,
                                                                  mask->GetWidth(), mask->GetHeight()),
                                                 *mask, {}, color);
                x += advance + afterEach;
            }
        }
        if (singleLine) return;
        top += line.height;
        Advance(at, line.length);
    }
}
