#pragma once

#include "graphics/EkBitmap.h"
#include "graphics/EkFont.h"

#include <vector>

// A text broken into lines, for measuring and for drawing. `layout` is made of EkDrawer::TextLayout.
// Font and text must outlive it.
class EkTextLayout {
  public:
    // Breaks the lines to the width, but a single line only at its end.
    EkTextLayout(const EkFont& font, std::u16string_view text, int width, int layout);

    // Of the widest line.
    int GetWidth() const { return width; }
    int GetHeight() const { return height; }

    // Starts lines until one would begin below the area, which has the width that they were broken to.
    void Draw(EkBitmap& target, const EkRect& area, EkColor color, EkColorOp op) const;

  private:
    const EkFont& font;
    std::u16string_view text;
    int layout, width = 0, height = 0;
    std::vector<EkTextLine> lines;
};

// What a text needs when one side is given.
namespace EkTextMeasure {
int HeightForWidth(const EkFont& font, std::u16string_view text, int width, int layout,
                   int* widestLine = nullptr);
// The narrowest that leaves words whole, or all of a single line.
int NaturalWidth(const EkFont& font, std::u16string_view text, int layout);
// The narrowest with which the text is not higher.
int WidthForHeight(const EkFont& font, std::u16string_view text, int height, int layout);
} // namespace EkTextMeasure
