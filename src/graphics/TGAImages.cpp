/*
 * Decodes a TGA image from memory into a bitmap. The whole stream is read first; a reader then
 * takes header, palette and pixels from the front of the remaining bytes, so the order of these
 * steps is the order of the file. The header chooses one of the converters from file bytes to a
 * colour, and a single loop serves plain and packed pixels with it. Bad headers and data that end
 * too early leave by an exception.
 */
#include "foundation/EkException.h"
#include "foundation/Translate.h"
#include "graphics/EkBitmap.h"
#include "graphics/ImageFile.h"
#include "io/EkResourceSet.h"

#include <array>

namespace {

[[noreturn]] void ThrowInvalid(const EkString& reason) {
    throw EkException(Translate(u"Invalid file contents. ") + Translate(reason), EkException::BadData);
}

class TGAReader {
  public:
    explicit TGAReader(std::span<const uint8_t> file) : rest(file) {}

    EkBitmap Read() {
        if (rest.size() < 18) ThrowInvalid(u"No TGA header present.");
        const uint8_t* const header = Take(18);
        // Low byte first: 0x2C, 0x01 gives 300.
        const auto word = [&](int offset) { return header[offset] | header[offset + 1] << 8; };
        const bool hasPalette = header[1] != 0, isTopDown = header[17] & 0x20;
        const int paletteLength = word(5), paletteDepth = header[7];
        const int width = word(12), height = word(14), depth = header[16];
        // This bit of the image type marks run-length packing: type 2 is plain true colour, type
        // 10 the same packed.
        isPacked = header[2] & 8;

        // With at most 256 entries the palette fits its array below, and as indices are single
        // bytes, none can reach past it.
        if (hasPalette && (paletteLength > 256 || (paletteDepth != 24 && paletteDepth != 32)))
            ThrowInvalid(u"Invalid TGA header.");
        if (width == 0 || height == 0) return {};
        if (width > largestImageSide || height > largestImageSide || (hasPalette && depth != 8))
            ThrowInvalid(u"Invalid TGA header.");
        // Skips the identification text, whose length is the header's first byte; the palette or
        // the pixels follow it.
        Take(header[0]);

        EkBitmap picture(width, height);
        if (hasPalette) {
            // What the file leaves out is transparent.
            std::array<EkColor, 256> palette{};
            for (int i = 0; i < paletteLength; ++i)
                palette[size_t(i)] = paletteDepth == 24 ? From24Bits(Take(3)) : From32Bits(Take(4));
            ReadPixels(picture, 1, [&](const uint8_t* index) { return palette[*index]; });
        } else if (depth == 8) {
            ReadPixels(picture, 1, [](const uint8_t* grey) { return EkColor::FromRGB(*grey, *grey, *grey); });
        } else if (depth == 16) {
            ReadPixels(picture, 2, From16Bits);
        } else if (depth == 24) {
            ReadPixels(picture, 3, From24Bits);
        } else if (depth == 32) {
            ReadPixels(picture, 4, From32Bits);
        } else {
            ThrowInvalid(u"Invalid TGA header.");
        }
        // Pixels are filled in the order of the file, which begins with the bottom row unless the
        // header says otherwise.
        if (!isTopDown) picture.FlipVertical();
        return picture;
    }

  private:
    // Five bits per channel, moved to the top of a byte: the largest value, 31, becomes 248.
    static EkColor From16Bits(const uint8_t* bytes) {
        const int value = bytes[0] | bytes[1] << 8;
        return EkColor::FromRGB((value >> 10 & 31) << 3, (value >> 5 & 31) << 3, (value & 31) << 3,
                                value & 0x8000 ? 128 : 0);
    }
    static EkColor From24Bits(const uint8_t* bytes) { return EkColor::FromRGB(bytes[2], bytes[1], bytes[0]); }
    static EkColor From32Bits(const uint8_t* bytes) {
        return EkColor::FromRGB(bytes[2], bytes[1], bytes[0], bytes[3]);
    }

    // Moves on past the bytes it returns. They are not copied, so the pointer holds only as long
    // as the file's memory.
    const uint8_t* Take(size_t count) {
        if (count > rest.size()) EkStream::ThrowReadError();
        const uint8_t* const taken = rest.data();
        rest = rest.subspan(count);
        return taken;
    }

    // Each pixel takes `size` bytes. Packets begin with their length; the top bit says that one pixel
    // repeats.
    template <class Convert> void ReadPixels(EkBitmap& picture, size_t size, Convert convert) {
        // Runs over the picture as one span, so a packet may continue into the next row.
        for (std::span<EkColor> pixels = picture.GetPixels(); !pixels.empty();) {
            const int packet = isPacked ? *Take(1) : 0;
            // Packed, 0x83 means one pixel four times and 0x03 four separate pixels. A last packet
            // that is too long is cut to what the picture still needs. Unpacked, everything is a
            // single packet of separate pixels.
            const size_t count = isPacked ? std::min(size_t(packet & 127) + 1, pixels.size()) : pixels.size();
            if (packet & 128) {
                std::fill_n(pixels.begin(), count, convert(Take(size)));
            } else {
                const uint8_t* const bytes = Take(count * size);
                for (size_t i = 0; i < count; ++i) pixels[i] = convert(bytes + i * size);
            }
            pixels = pixels.subspan(count);
        }
    }

    std::span<const uint8_t> rest;
    bool isPacked = false;
};

} // namespace

void EkBitmap::LoadTGA(EkStream& stream) {
    // The reader only refers to these bytes, so they must outlive it. This bitmap is assigned
    // after decoding has succeeded; an exception before that leaves it as it was.
    const std::vector<uint8_t> file = ReadImageFile(stream);
    *this = TGAReader(file).Read();
}

void EkBitmap::LoadFromResource(EkResource& resource) { LoadTGA(resource.GetStream()); }
