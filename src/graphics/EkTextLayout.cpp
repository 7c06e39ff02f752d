/*
 * Breaks a text into lines, draws them glyph by glyph and answers questions about the size of a
 * text. MeasureLine finds one line at the start of a text; the EkTextLayout constructor cuts it
 * off and repeats this for the rest. Draw then walks through the text with the stored counts and
 * doesn't break it again, so the font must keep its size and spacing in between.
 */
#include "graphics/EkTextLayout.h"

#include "graphics/EkDrawer.h"

#include <algorithm>

// `line` holds all that fitted so far, `broken` the state before the last blank, with that blank
// in its length only. With advances of 8 and a width of 30, "ab cd" overflows at the c and returns
// length 3, shown 2, width 16.
EkTextLine EkFont::MeasureLine(std::u16string_view text, int width) const {
    EkTextLine line, broken; // behind the last blank
    for (const char16_t character : text) {
        const bool isControl = character < u' ' && character != u'\t';
        // Comes before the width check, so a blank that doesn't fit itself still ends this line
        // and doesn't begin the next.
        if (character <= u' ') {
            broken = line;
            broken.length = line.length + 1;
        }
        if (character == u'\n') {
            broken.endsParagraph = true;
            return broken;
        }
        if (!isControl) {
            const int advance = GetAdvance(character);
            // Without a blank the word is cut here. If its first character is already too wide,
            // the length is 0.
            if (int64_t(line.width) + advance > width) return broken.length > 0 ? broken : line;
            line.width += advance;
            line.spaces += character <= u' ';
        }
        line.shown = ++line.length;
    }
    // The end of the text counts as the end of a paragraph, which keeps Draw from justifying the
    // last line.
    line.endsParagraph = true;
    return line;
}

EkTextLayout::EkTextLayout(const EkFont& font, std::u16string_view text, int width, int layout)
    : font(font), text(text), layout(layout) {
    const bool isSingle = layout & EkDrawer::SingleLine;
    if (isSingle) width = EkFont::unlimited;
    // An empty text has no lines and no height, and a line feed at the very end adds no line.
    while (!text.empty() && !(isSingle && !lines.empty())) {
        const EkTextLine line = font.MeasureLine(text, width);
        // Nothing would be removed from the text, and the loop would not end.
        if (line.length == 0) break; // not even one character fits
        lines.push_back(line);
        this->width = std::max(this->width, line.width);
        text.remove_prefix(size_t(line.length));
    }
    height = int(std::min<int64_t>(int64_t(lines.size()) * font.GetLineHeight(), EkFont::unlimited));
}

void EkTextLayout::Draw(EkBitmap& target, const EkRect& area, EkColor color, EkColorOp op) const {
    // Negative when the text is higher than the area. It then starts at the top, whatever the
    // alignment.
    const int room = area.GetHeight() - height;
    int top = area.y1;
    if (room > 0 && layout & EkDrawer::TextMiddle)
        top += room / 2;
    else if (room > 0 && layout & EkDrawer::TextBottom)
        top += room;

    std::u16string_view rest = text;
    for (const EkTextLine& line : lines) {
        int x = area.x1, missing = area.GetWidth() - line.width;
        int afterEach = 0, spaces = 0;
        // Justified lines get the same gap behind every character, and the spaces share what is left.
        switch (layout & EkDrawer::TextJustified) {
        // TextJustified has the bits of both TextCentered and TextRight, so it serves as the mask
        // and as a case of its own.
        case EkDrawer::TextCentered:
            // Rounds up: with 5 pixels missing the line moves by 3.
            x += (missing + 1) >> 1;
            break;
        case EkDrawer::TextRight:
            x += missing;
            break;
        case EkDrawer::TextJustified:
            if (line.endsParagraph) break;
            spaces = line.spaces;
            // With a length of 6 and 23 pixels missing, each character gets 4, and the remaining 3
            // go to the spaces.
            if (line.length > 1) afterEach = missing / (line.length - 1);
            missing -= afterEach * (line.length - 1);
        }
        for (const char16_t character : rest.substr(0, size_t(line.shown))) {
            // MeasureLine gave these no width, so they must not move the pen either.
            if (character < u' ' && character != u'\t') continue;
            const EkGlyph& glyph = font.GetGlyph(character);
            if (const EkAlphaMask* const mask = glyph.mask.get())
                target.DrawAlphaMask(
                    EkRect::FromSize(x + glyph.left, top + glyph.top, mask->GetWidth(), mask->GetHeight()),
                    *mask, {}, color, op);
            x += glyph.advance + font.GetCharacterSpacing() + afterEach;
            if (character <= u' ' && spaces > 0) {
                // Dividing anew each time uses up every pixel: 7 for three spaces become 2, 2 and
                // 3.
                const int share = missing / spaces--;
                missing -= share;
                x += share;
            }
        }
        // Also skips the blank or line feed that ended the line and isn't shown.
        rest.remove_prefix(size_t(line.length));
        top += font.GetLineHeight();
        if (top > area.y2) break;
    }
}

EkPoint EkFont::GetTextSize(std::u16string_view text) const {
    const EkTextLayout layout(*this, text, unlimited, 0);
    return {layout.GetWidth(), layout.GetHeight()};
}

// Words end at the same characters at which MeasureLine breaks, so no word is cut at this width.
int EkFont::GetMaxWordWidth(std::u16string_view text) const {
    int widest = 0, word = 0;
    for (const char16_t character : text) {
        word = character > u' ' ? word + GetAdvance(character) : 0;
        widest = std::max(widest, word);
    }
    return widest;
}

int EkTextMeasure::HeightForWidth(const EkFont& font, std::u16string_view text, int width, int layout,
                                  int* widestLine) {
    const EkTextLayout lines(font, text, width, layout);
    if (widestLine) *widestLine = lines.GetWidth();
    return lines.GetHeight();
}

int EkTextMeasure::NaturalWidth(const EkFont& font, std::u16string_view text, int layout) {
    if (layout & EkDrawer::SingleLine) return EkTextLayout(font, text, EkFont::unlimited, layout).GetWidth();
    return font.GetMaxWordWidth(text);
}

// Halves the range between the widest word and the unbroken text. If even the unbroken text is too
// high, no trial succeeds and its full width is returned.
int EkTextMeasure::WidthForHeight(const EkFont& font, std::u16string_view text, int height, int layout) {
    int enough = font.GetTextSize(text).x;
    if (layout & EkDrawer::SingleLine) return enough;
    int tooNarrow = font.GetMaxWordWidth(text);
    while (enough - tooNarrow > 1) {
        const int middle = tooNarrow + (enough - tooNarrow) / 2;
        const EkTextLayout lines(font, text, middle, 0);
        if (lines.GetHeight() <= height)
            enough = lines.GetWidth();
        else
            tooNarrow = middle;
    }
    return enough;
}
