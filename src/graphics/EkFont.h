#pragma once

#include "foundation/EkSharedBuffer.h"
#include "foundation/EkString.h"
#include "foundation/EkVector2DT.h"
#include "graphics/EkAlphaMask.h"

#include <array>
#include <limits>
#include <memory>

// A face in a font file. Its name is that of the family, with the style behind it unless bold and italic say
// it all: "Sans", "Sans Condensed", "Sans Bold Italic".
struct EkFontDescriptor {
    EkString path; // empty for a font in memory
    EkString faceName;
    bool bold = false, italic = false;
};

// A character as pixels.
struct EkGlyph {
    bool isRendered = false;
    int advance = 0;                   // to the next character
    int left = 0, top = 0;             // of the mask: from the pen, and from the top of the line
    std::unique_ptr<EkAlphaMask> mask; // null: nothing to draw
};

// One line of a text.
struct EkTextLine {
    int length = 0; // characters that it takes from the text, with the blank or line feed that ends it
    int shown = 0;  // without that
    int spaces = 0; // among those shown; tabs count
    int width = 0;  // of those shown
    bool endsParagraph = false;
};

// An open font face of one size. All lengths are pixels, all characters UTF-16 units.
// Characters are rendered when they are first asked for. Each font is used by one thread at a time.
class EkFont {
  public:
    static constexpr int unlimited = std::numeric_limits<int>::max();

    EkFont();
    ~EkFont();
    EkFont(EkFont&&) noexcept;
    EkFont& operator=(EkFont&&) noexcept;

    // Each opens another face, which has no size yet. What fails throws and leaves the old one.
    void LoadFace(const EkSharedBuffer& file);
    void LoadFromDescriptor(const EkFontDescriptor& descriptor);
    // Roboto, which comes with the program.
    enum class Shipped { Regular, Medium, Italic };
    void LoadShipped(Shipped face);
    // A font of the machine; bold and italic are made up where the face that is found lacks them.
    void Open(std::u16string_view faceName, bool bold, bool italic, bool anyStyle);
    void Close();
    bool IsOpen() const { return face != nullptr; }
    const EkFontDescriptor& GetDescriptor() const { return descriptor; }

    // Widens and slants the characters of a face that does not have these styles itself.
    void SynthesizeStyle(bool bold, bool italic);
    // Without a width the font keeps its proportions. Both negative: whole pixels.
    void SetSize(double height, double width = 0);
    // Pixels after every character.
    void SetCharacterSpacing(int pixels) { characterSpacing = pixels; }

    int GetAscent() const { return ascent; }
    int GetDescent() const { return descent; }
    int GetLineHeight() const { return lineHeight; }
    int GetCharacterSpacing() const { return characterSpacing; }

    const EkGlyph& GetGlyph(char16_t character) const {
        const auto& page = pages[character >> 8];
        if (page && (*page)[character & 255].isRendered) return (*page)[character & 255];
        return Render(character);
    }
    int GetAdvance(char16_t character) const { return GetGlyph(character).advance + characterSpacing; }

    // Of all characters in one line, whatever they are.
    int GetTextWidth(std::u16string_view text) const;
    // How many characters fit; a line feed ends them.
    int GetFittingCharacters(std::u16string_view text, int width, int* used = nullptr) const;
    // The first line of a text that is broken behind blanks to fit, or inside a word that is wider than all.
    EkTextLine MeasureLine(std::u16string_view text, int width = unlimited) const;
    // Of the text with its own line feeds.
    EkPoint GetTextSize(std::u16string_view text) const;
    // The narrowest width that leaves all words whole.
    int GetMaxWordWidth(std::u16string_view text) const;

    // The font of drawers without a style, Roboto 13.
    static EkFont& GetDefault();
    // Looks for the machine's fonts once. Throws when none has this name and style; `anyStyle` takes what the
    // family has.
    static const EkFontDescriptor& FindFace(std::u16string_view faceName, bool bold, bool italic,
                                            bool anyStyle);
    // The name and style of a file. Throws for what is no font.
    static EkFontDescriptor Inspect(const EkString& path);
    // Frees what the default and the search keep: for the end of the module.
    static void FreeShared();

  private:
    struct Face;
    using GlyphPage = std::array<EkGlyph, 256>;

    void Take(std::unique_ptr<Face> opened, EkString path);
    void ClearGlyphCache() const { pages = {}; }
    const EkGlyph& Render(char16_t character) const;

    std::unique_ptr<Face> face;
    EkFontDescriptor descriptor;
    int ascent = 0, descent = 0, lineHeight = 0, characterSpacing = 0;
    mutable std::array<std::unique_ptr<GlyphPage>, 256> pages;
};
