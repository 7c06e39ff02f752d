/*
 * Links three font files into the program's read-only data and opens faces from those bytes, so no
 * font needs to be found on disk. The default font is loaded and sized on the first request.
 */
#include "foundation/Lasting.h"
#include "graphics/EkFont.h"

// The font files as they are, linked into the program.
#define LINK_FILE(name, file)                                                                                \
    asm(".pushsection .rodata\n.balign 16\n" #name ":\n.incbin \"" ROBOTO_FOLDER "/" file "\"\n" #name       \
        "End:\n.popsection");                                                                                \
    extern "C" [[gnu::visibility("hidden")]] const uint8_t name[], name##End[]

LINK_FILE(robotoRegular, "Roboto-Regular.ttf");
LINK_FILE(robotoMedium, "Roboto-Medium.ttf");
LINK_FILE(robotoItalic, "Roboto-Italic.ttf");

// The end symbol lies one past the last byte, so each pair of labels gives the whole file as a
// range.
void EkFont::LoadShipped(Shipped wanted) {
    const auto load = [this](const uint8_t* begin, const uint8_t* end) {
        LoadFace(EkSharedBuffer::Borrow({begin, end}));
    };
    if (wanted == Shipped::Regular) load(robotoRegular, robotoRegularEnd);
    if (wanted == Shipped::Medium) load(robotoMedium, robotoMediumEnd);
    if (wanted == Shipped::Italic) load(robotoItalic, robotoItalicEnd);
}

EkFont& EkFont::GetDefault() {
    EkFont& font = Lasting<EkFont>();
    // Tested at each call: FreeShared puts a fresh font in this place, which must be loaded and
    // sized again.
    if (!font.IsOpen()) {
        font.LoadShipped(Shipped::Regular);
        font.SetSize(13);
    }
    return font;
}
