#pragma once

#include "foundation/EkString.h"
#include "foundation/EkVector2DT.h"

// An open font face of one size, with its glyphs.
class EkFont {
  public:
    int GetAscent() const { return ascent; }
    int GetDescent() const { return descent; }
    int GetLineHeight() const { return lineHeight; }
    // Of the text as one line.
    int GetTextWidth(std::u16string_view text);
    // Of the text with its own line ends.
    EkPoint GetTextSize(std::u16string_view text);

  private:
    int ascent = 0, descent = 0, lineHeight = 0;
};
