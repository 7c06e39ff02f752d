/*
 * Sets each drawing operation of EkBitmap beside its counterpart in pixman or cairo. Both sides
 * have a bitmap of the same size, and the libraries paint straight into the pixels of theirs
 * through an image or surface laid over it. These wrappers, the colors and the glyph positions are
 * prepared before the timing, so only the painting is compared. The helpers at the top serve the
 * pixman cases; circles and glyphs go through cairo.
 */
#include "Benchmark.h"

#include "graphics/EkAlphaMask.h"
#include "graphics/EkBitmap.h"
#include "graphics/EkFont.h"

#include <cairo.h>
#include <pixman.h>

#include <cmath>
#include <memory>
#include <random>

// The same work as pixman and cairo do it.

namespace {
constexpr int width = 400, height = 200;

// The seed is fixed, so pictures of one size have the same pixels in each run. The alpha is random
// too, which gives blending a mix of translucent pixels.
EkBitmap MakePicture(int pictureWidth = width, int pictureHeight = height) {
    std::mt19937 random(3);
    EkBitmap picture(pictureWidth, pictureHeight);
    for (EkColor& pixel : picture.GetPixels()) pixel = uint32_t(random());
    return picture;
}

// One deleter for three kinds of handles; the overload is chosen by the pointer type.
struct Unreference {
    void operator()(pixman_image_t* image) const { pixman_image_unref(image); }
    void operator()(cairo_surface_t* surface) const { cairo_surface_destroy(surface); }
    void operator()(cairo_t* context) const { cairo_destroy(context); }
};
using Image = std::unique_ptr<pixman_image_t, Unreference>;

// Takes the first row as the start of all pixels. The callers count on the rows following each
// other without gaps, four bytes for each pixel.
uint32_t* GetBits(EkBitmap& bitmap) { return reinterpret_cast<uint32_t*>(bitmap.GetRow(0)); }

// The image borrows the pixels and doesn't own them, so the bitmap has to outlive it. The
// benchmarks declare the bitmap first for that reason.
Image MakeImage(EkBitmap& bitmap) {
    return Image(pixman_image_create_bits(PIXMAN_a8r8g8b8, bitmap.GetWidth(), bitmap.GetHeight(),
                                          GetBits(bitmap), bitmap.GetWidth() * 4));
}

// Multiplying by 257 spreads 8 bits over 16: 255 becomes 65,535 and 128 becomes 0x8080. pixman
// expects the channels already multiplied by alpha, so alpha should not be below 96, where it
// would fall under the 0x6000 of the blue.
Image MakeSolid(int alpha) {
    const pixman_color_t color = {0x2000, 0x4000, 0x6000, uint16_t(alpha * 257)};
    return Image(pixman_image_create_solid_fill(&color));
}

// Covers width by height from the top left corner of each image. An empty mask lets the source
// through unchanged.
void Composite(pixman_op_t op, const Image& source, const Image& mask, const Image& target) {
    pixman_image_composite32(op, source.get(), mask.get(), target.get(), 0, 0, 0, 0, 0, 0, width, height);
}

const Benchmark fill("graphics.Fill", [] {
    EkBitmap ours = MakePicture(), theirs = ours;
    const Image target = MakeImage(theirs), color = MakeSolid(128);
    // pixman_fill counts the length of a row in 32-bit words, so it gets the width and not four
    // times as much.
    Compare(
        "opaque", 1.3, [&] { ours.FillRectangle(ours.GetArea(), 0xFF204060); },
        [&] { pixman_fill(GetBits(theirs), width, 32, 0, 0, width, height, 0xFF204060); });
    Compare(
        "translucent", 1.2, [&] { ours.FillRectangle(ours.GetArea(), 0x80204060); },
        [&] { Composite(PIXMAN_OP_OVER, color, nullptr, target); });
});

const Benchmark transfer("graphics.Transfer", [] {
    EkBitmap ours = MakePicture(), theirs = ours, source = MakePicture();
    // half serves as a mask, of which only the alpha counts: it stands for the opacity of 128
    // given to BitBlt.
    const Image target = MakeImage(theirs), picture = MakeImage(source), half = MakeSolid(128);
    Compare(
        "Alphablend", 1.6, [&] { ours.BitBlt(ours.GetArea(), source); },
        [&] { Composite(PIXMAN_OP_OVER, picture, nullptr, target); });
    Compare(
        "Alphablend with opacity", 1.2, [&] { ours.BitBlt(ours.GetArea(), source, {}, 128); },
        [&] { Composite(PIXMAN_OP_OVER, picture, half, target); });
    Compare(
        "Copy", 1.3, [&] { ours.BitBlt(ours.GetArea(), source, {}, 255, EkColorOp::Copy); },
        [&] { Composite(PIXMAN_OP_SRC, picture, nullptr, target); });
    EkAlphaMask mask;
    source.ToAlphaMask(mask);
    const Image color = MakeSolid(255);
    // A mask has one byte for each pixel, so a row is as long as the width. pixman accepts only
    // row lengths divisible by four, which 400 is; another width would need a look here.
    const Image coverage(pixman_image_create_bits(PIXMAN_a8, width, height,
                                                  reinterpret_cast<uint32_t*>(mask.GetRow(0)), width));
    Compare(
        "mask", 1.2, [&] { ours.DrawAlphaMask(ours.GetArea(), mask, {}, 0xFF204060); },
        [&] { Composite(PIXMAN_OP_OVER, color, coverage, target); });
});

const Benchmark stretch("graphics.Stretch", [] {
    const struct {
        const char* what;
        int sourceWidth, sourceHeight;
        double most;
    } cases[] = {{"to double size", 200, 100, 0.8}, {"near 1 : 1", 390, 195, 1}, {"to half", 800, 400, 1.5}};
    for (const auto& c : cases) {
        EkBitmap ours = MakePicture(), theirs = ours, source = MakePicture(c.sourceWidth, c.sourceHeight);
        const Image target = MakeImage(theirs), picture = MakeImage(source);
        pixman_transform_t scale;
        // The transform leads from the target back to the source, so its factors are source by
        // target: 0.5 to draw at double size and 2 to draw at half.
        pixman_transform_init_scale(&scale, pixman_double_to_fixed(double(c.sourceWidth) / width),
                                    pixman_double_to_fixed(double(c.sourceHeight) / height));
        pixman_image_set_transform(picture.get(), &scale);
        // Set explicitly, because pixman would otherwise take the nearest pixel, which is less
        // work.
        pixman_image_set_filter(picture.get(), PIXMAN_FILTER_BILINEAR, nullptr, 0);
        Compare(
            c.what, c.most,
            [&] { ours.StretchBlt(ours.GetArea(), source, source.GetArea(), 255, EkColorOp::Copy); },
            [&] { Composite(PIXMAN_OP_SRC, picture, nullptr, target); });
    }
});

const Benchmark circles("graphics.Circles", [] {
    EkBitmap ours = MakePicture(220, 220), theirs = ours;
    // 880 is the length of a row in bytes, 220 pixels of four. cairo ignores the alpha byte in
    // this format.
    const std::unique_ptr<cairo_surface_t, Unreference> surface(cairo_image_surface_create_for_data(
        reinterpret_cast<unsigned char*>(GetBits(theirs)), CAIRO_FORMAT_RGB24, 220, 220, 880));
    const std::unique_ptr<cairo_t, Unreference> context(cairo_create(surface.get()));
    cairo_set_source_rgba(context.get(), 0.1, 0.2, 0.3, 0.9);
    cairo_set_line_width(context.get(), 1);
    // The largest circle reaches from 10 to 210 around its center and so stays within the 220
    // pixels.
    for (const int radius : {5, 20, 100}) {
        // The arc is added anew in each run, because cairo_stroke and cairo_fill use up the path.
        // The center is at 110.5 because cairo puts whole numbers on the edges between pixels, so
        // this is the middle of pixel 110.
        const auto drawTheirs = [&](void (*draw)(cairo_t*)) {
            cairo_arc(context.get(), 110.5, 110.5, radius, 0, 2 * M_PI);
            draw(context.get());
        };
        const std::string size = " of radius " + std::to_string(radius);
        Compare(("outline" + size).c_str(), 0.5,
                [&] {
                    ours.Circle({110, 110}, radius, 0xE0204060);
                },
                [&] { drawTheirs(cairo_stroke); });
        Compare(("filled" + size).c_str(), 0.5,
                [&] {
                    ours.FillCircle({110, 110}, radius, 0xE0204060);
                },
                [&] { drawTheirs(cairo_fill); });
    }
});

const Benchmark glyphs("graphics.Glyphs", [] {
    const std::u16string text = u"Threshold -12.00 dB  Attack 10.0 ms  Release 120 ms  Ratio 4.00 : 1 ";
    const EkFont& font = EkFont::GetDefault();
    EkBitmap ours = MakePicture(600, 20), theirs = ours;
    const std::unique_ptr<cairo_surface_t, Unreference> surface(cairo_image_surface_create_for_data(
        reinterpret_cast<unsigned char*>(GetBits(theirs)), CAIRO_FORMAT_RGB24, 600, 20, 2400));
    const std::unique_ptr<cairo_t, Unreference> context(cairo_create(surface.get()));
    cairo_set_source_rgba(context.get(), 0.1, 0.2, 0.3, 1);
    cairo_select_font_face(context.get(), "Roboto", CAIRO_FONT_SLANT_NORMAL, CAIRO_FONT_WEIGHT_NORMAL);
    cairo_set_font_size(context.get(), 13);
    // With a null pointer going in, cairo allocates the array itself, and it has to be given back
    // with cairo_glyph_free.
    cairo_glyph_t* placed = nullptr;
    int count = 0;
    // Finding and placing the glyphs happens once, outside the timing. The baseline is at 13, so
    // the text fits the 20 rows of the bitmap.
    cairo_scaled_font_text_to_glyphs(cairo_get_scaled_font(context.get()), 0, 13,
                                     EkString(text).ToUTF8().c_str(), -1, &placed, &count, nullptr, nullptr,
                                     nullptr);
    Compare(
        "68, without layout", 1.2,
        [&] {
            int x = 0;
            for (const char16_t character : text) {
                const EkGlyph& glyph = font.GetGlyph(character);
                // A glyph without a mask paints nothing but still moves x on by its advance.
                if (glyph.mask)
                    ours.DrawAlphaMask(EkRect::FromSize(x + glyph.left, glyph.top, glyph.mask->GetWidth(),
                                                        glyph.mask->GetHeight()),
                                       *glyph.mask, {}, 0xFF204060);
                x += glyph.advance;
            }
        },
        [&] { cairo_show_glyphs(context.get(), placed, count); });
    cairo_glyph_free(placed);
});

} // namespace
