/*
 * Opens font files with FreeType and turns their characters into cached alpha masks with pixel
 * metrics. A new face is opened and checked on the side, then Take swaps it in, so a bad file
 * doesn't disturb the font in use. It needs SetSize next, as line metrics are zero until then.
 * Glyphs are rendered on first request into pages of 256, and a new face, size or slant empties
 * these pages. Measuring adds the advances of the same glyphs, so it fills the cache too.
 */
#include "graphics/EkFont.h"

#include "foundation/EkException.h"
#include "foundation/Translate.h"
#include "io/EkFile.h"
#include "io/EkMemoryStream.h"
#include "io/EkStdFileStream.h"

#include <algorithm>
#include <new>

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_OUTLINE_H

// A library costs next to nothing, so each face has its own: no two fonts share anything.
struct EkFont::Face {
    Face() {
        if (FT_Init_FreeType(&library)) throw std::bad_alloc();
    }
    // This runs before the members are destroyed, so FreeType closes the face while `file` still
    // holds its bytes.
    ~Face() { FT_Done_FreeType(library); } // closes the face too
    Face(const Face&) = delete;
    Face& operator=(const Face&) = delete;

    // The error comes first because `face` is null after a failed opening and FT_IS_SCALABLE reads
    // through it. Fonts that have only bitmaps open without an error, but Render needs outlines.
    void Check(FT_Error error) const {
        if (error == 0 && FT_IS_SCALABLE(face)) return;
        const EkString reason = error == FT_Err_Unknown_File_Format ? EkString(u"Unknown font file format.")
                                                                    : EkString(u"Invalid font file format.");
        throw EkException(Translate(u"Invalid file contents. ") + Translate(reason), EkException::BadData);
    }

    EkSharedBuffer file; // which the face reads from as long as it lives
    FT_Library library = nullptr;
    FT_Face face = nullptr;
};

// Defaulted here, where Face is complete: the unique_ptr can't delete it from the header.
EkFont::EkFont() = default;
EkFont::~EkFont() = default;
EkFont::EkFont(EkFont&&) noexcept = default;
EkFont& EkFont::operator=(EkFont&&) noexcept = default;

void EkFont::LoadFace(const EkSharedBuffer& file) {
    auto opened = std::make_unique<Face>();
    opened->file = file;
    opened->Check(
        FT_New_Memory_Face(opened->library, file.GetData(), FT_Long(file.GetSize()), 0, &opened->face));
    Take(std::move(opened), {});
}

// Only the path is used. Name and style are read again from the face, so SynthesizeStyle compares
// with what the file has.
void EkFont::LoadFromDescriptor(const EkFontDescriptor& found) {
    // Read whole: a file that is mapped ends the host when somebody overwrites it.
    EkStdFileStream file(found.path, EkFileMode::Read);
    EkMemoryStream contents;
    CopyStream(file, contents);
    LoadFace(contents.GetBuffer());
    // Has to follow LoadFace, which leaves a descriptor with an empty path.
    descriptor.path = found.path;
}

// Goes through Take in a temporary font, so the name is built just as for a font that is loaded.
EkFontDescriptor EkFont::Inspect(const EkString& path) {
    auto opened = std::make_unique<Face>();
    opened->Check(FT_New_Face(opened->library, EkFile::ToNative(path).c_str(), 0, &opened->face));
    EkFont font;
    font.Take(std::move(opened), path);
    return font.descriptor;
}

void EkFont::Take(std::unique_ptr<Face> opened, EkString path) {
    // Owned by the Face object, which stays where it is when `opened` is moved from.
    const FT_Face newFace = opened->face;
    const auto text = [](const char* name) { return EkString::FromUTF8(name ? name : ""); };
    EkString name = text(newFace->family_name);
    const EkString style = text(newFace->style_name);
    const std::u16string_view plainStyles[] = {u"", u"regular", u"book", u"bold", u"italic", u"oblique"};
    if (std::ranges::none_of(plainStyles, [&](auto plain) { return CompareTextNoCase(style, plain) == 0; }))
        name = name + u" " + style;

    Close();
    face = std::move(opened);
    descriptor = {std::move(path), name, bool(newFace->style_flags & FT_STYLE_FLAG_BOLD),
                  bool(newFace->style_flags & FT_STYLE_FLAG_ITALIC)};
}

// The character spacing stays, as it isn't taken from the face.
void EkFont::Close() {
    ClearGlyphCache();
    face.reset();
    descriptor = {};
    ascent = descent = lineHeight = 0;
}

void EkFont::Open(std::u16string_view faceName, bool bold, bool italic, bool anyStyle) {
    LoadFromDescriptor(FindFace(faceName, bold, italic, anyStyle));
    SynthesizeStyle(bold, italic);
}

// Does nothing for a style that the descriptor already has. Open asks for both in one call, as
// FT_Set_Transform replaces any earlier matrix.
void EkFont::SynthesizeStyle(bool bold, bool italic) {
    const bool widen = bold && !descriptor.bold, slant = italic && !descriptor.italic;
    if (!face || (!widen && !slant)) return;
    ClearGlyphCache();
    constexpr FT_Fixed one = 0x10000;
    // In 16.16 fixed point: x becomes 5/4 x + 1/4 y. A stroke 8 wide gets 10, and a point 12 above
    // the baseline moves 3 to the right.
    FT_Matrix matrix = {widen ? one * 5 / 4 : one, slant ? one / 4 : 0, 0, one};
    FT_Set_Transform(face->face, &matrix, nullptr);
    descriptor.bold |= widen;
    descriptor.italic |= slant;
}

void EkFont::SetSize(double height, double width) {
    // Larger ones could take all memory for a single character.
    const auto isUsable = [](double size) { return size >= 0 && size <= 1000; };
    // Stays an error without a face, for mixed signs and for NaN, so the check below throws before
    // it touches a null face.
    FT_Error error = FT_Err_Invalid_Argument;
    if (face && isUsable(height) && isUsable(width))
        error = FT_Set_Char_Size(face->face, FT_F26Dot6(width * 64), FT_F26Dot6(height * 64), 0, 0);
    else if (face && isUsable(-height) && isUsable(-width))
        error = FT_Set_Pixel_Sizes(face->face, FT_UInt(-width), FT_UInt(-height));
    if (error || face->face->size->metrics.height <= 0)
        throw EkException(Translate(u"Unable to accept required font size."));
    ClearGlyphCache();
    const FT_Size_Metrics& metrics = face->face->size->metrics;
    // FreeType counts in 1/64 pixel, with the descender negative below the baseline: -192 becomes
    // a descent of 3. With an ascent of 12 and a font height of 14, lines are still 15 apart, so
    // that they don't overlap.
    ascent = int(metrics.ascender / 64);
    descent = -int(metrics.descender / 64);
    lineHeight = std::max(ascent + descent, int(metrics.height / 64));
}

// A character that cannot be rendered takes no room.
const EkGlyph& EkFont::Render(char16_t character) const {
    // The high byte selects the page and the low byte the glyph: U+0416 is entry 0x16 of page 4.
    // Pages don't move, so a returned reference holds until the cache is cleared.
    auto& page = pages[character >> 8];
    if (!page) page = std::make_unique<GlyphPage>();
    EkGlyph& glyph = (*page)[character & 255];
    // Set before anything can fail, so that a character without a picture is remembered as empty
    // and not tried at every request.
    glyph.isRendered = true;
    if (!face || FT_Load_Char(face->face, character, FT_LOAD_FORCE_AUTOHINT | FT_LOAD_NO_BITMAP))
        return glyph;

    // Broken fonts have characters a thousand times their size.
    const FT_GlyphSlot slot = face->face->glyph;
    // Measured before FT_Render_Glyph allocates the pixels. The box is in 1/64 pixel, hence the
    // factor in the limit.
    FT_BBox box;
    FT_Outline_Get_CBox(&slot->outline, &box);
    constexpr FT_Pos largest = EkAlphaMask::largestSide * 64;
    if (box.xMax - box.xMin > largest || box.yMax - box.yMin > largest) return glyph;
    if (FT_Render_Glyph(slot, FT_RENDER_MODE_NORMAL)) return glyph;

    const FT_Bitmap& bitmap = slot->bitmap;
    // A blank has no pixels: its mask stays null, but it still gets its advance below.
    if (bitmap.width > 0 && bitmap.rows > 0 && bitmap.pixel_mode == FT_PIXEL_MODE_GRAY) {
        auto mask = std::make_unique<EkAlphaMask>(int(bitmap.width), int(bitmap.rows));
        // Row by row, since the rows in FreeType's buffer are `pitch` bytes apart, which may be
        // more than the width.
        for (int y = 0; y < mask->GetHeight(); ++y)
            std::copy_n(bitmap.buffer + ptrdiff_t(y) * bitmap.pitch, bitmap.width, mask->GetRow(y));
        mask->BuildSpans();
        glyph.mask = std::move(mask);
    }
    glyph.advance = int(slot->advance.x / 64);
    glyph.left = slot->bitmap_left;
    // bitmap_top counts upwards from the baseline: with an ascent of 12 and a bitmap_top of 9, the
    // mask starts 3 below the top of the line.
    glyph.top = ascent - slot->bitmap_top;
    return glyph;
}

int EkFont::GetTextWidth(std::u16string_view text) const {
    int width = 0;
    for (const char16_t character : text) width += GetAdvance(character);
    return width;
}

// Control characters other than tabs are counted but take no room. With advances of 8 and a width
// of 20, "abc" gives 2 characters and 16 used.
int EkFont::GetFittingCharacters(std::u16string_view text, int width, int* used) const {
    int count = 0, sum = 0;
    for (const char16_t character : text) {
        if (character == u'\n') break;
        if (character >= u' ' || character == u'\t') {
            const int advance = GetAdvance(character);
            // In 64 bits, because with a width of `unlimited` the sum could overflow an int before
            // it is compared.
            if (int64_t(sum) + advance > width) break;
            sum += advance;
        }
        ++count;
    }
    if (used) *used = sum;
    return count;
}
