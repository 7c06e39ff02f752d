/*
 * Builds masks of coverage and turns them into runs, bitmaps, rectangles and back from bitmaps or
 * streams. Create and Load finish a separate mask first and then move it in, so an exception on
 * the way leaves the old one, and success drops the old runs. BuildSpans has to follow once the
 * coverage is filled in, because writing through GetRow does not update the runs.
 */
#include "graphics/EkAlphaMask.h"

#include "foundation/EkException.h"
#include "foundation/EkStream.h"
#include "foundation/Translate.h"
#include "graphics/EkBitmap.h"
#include "io/EkMemoryStream.h"

#include <algorithm>
#include <cstring>

void EkAlphaMask::Create(int newWidth, int newHeight) {
    // Both sides are checked before they are multiplied, which also bounds the allocation to 4096
    // x 4096 bytes.
    if (newWidth < 0 || newHeight < 0 || newWidth > largestSide || newHeight > largestSide)
        throw EkException(Translate(u"Invalid file contents. "), EkException::BadData);
    EkAlphaMask created;
    created.coverage.resize(size_t(newWidth) * size_t(newHeight));
    created.width = newWidth;
    created.height = newHeight;
    *this = std::move(created);
}

void EkAlphaMask::BuildSpans() {
    spans.clear();
    for (int y = 0; y < height; ++y) {
        const uint8_t* row = GetRow(y);
        for (int x = 0; x < width; ++x) {
            if (row[x] == 0) continue;
            const int first = x;
            while (x + 1 < width && row[x + 1] != 0) ++x;
            // The inner loop has moved x to the last covered pixel. A row 0 5 9 0 7 gives the runs
            // 1 to 2 and 4 to 4.
            spans.push_back({y, first, x});
        }
    }
    // Set even when no run was found, so an entirely uncovered mask differs from one whose runs
    // were never listed.
    hasSpans = true;
}

void EkAlphaMask::ToBitmap(EkBitmap& target, EkColor color) const {
    EkBitmap picture(width, height);
    // Adding 1 to alpha lets an opaque colour keep the coverage exactly: 128 * 256 >> 8 is 128.
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x)
            picture.GetRow(y)[x] = color.WithAlpha(GetRow(y)[x] * (color.alpha + 1) >> 8);
    target = std::move(picture);
}

std::vector<EkRect> EkAlphaMask::ToRegion(int threshold) const {
    std::vector<EkRect> region;
    for (int y = 0; y < height; ++y) {
        const uint8_t* row = GetRow(y);
        for (int x = 0; x < width; ++x) {
            // A threshold of 0 or less accepts every pixel, so each row becomes one rectangle of
            // full width.
            if (row[x] < threshold) continue;
            const int first = x;
            while (x + 1 < width && row[x + 1] >= threshold) ++x;
            region.push_back({first, y, x, y});
        }
    }
    return region;
}

void EkBitmap::ToAlphaMask(EkAlphaMask& mask) const {
    // Throws when the bitmap has a side above largestSide.
    mask.Create(width, height);
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x) mask.GetRow(y)[x] = GetRow(y)[x].alpha;
}

// Little-endian: width, height and 12 bytes without meaning; then tiles of 16 x 16 from left to right and
// from the top, each either one value for all (0, value) or its own 256 bytes (1, bytes); then "MASK".
void EkAlphaMask::Load(EkStream& stream) {
    constexpr int tile = 16;
    const auto invalid = [](const EkString& reason) {
        return EkException(Translate(u"Invalid file contents. ") + Translate(reason), EkException::BadData);
    };
    int32_t header[5];
    stream.ReadRequired(header, sizeof header);
    EkAlphaMask loaded(header[0], header[1]);
    for (int top = 0; top < loaded.height; top += tile)
        for (int left = 0; left < loaded.width; left += tile) {
            int32_t state, value;
            uint8_t values[tile * tile];
            stream.ReadRequired(&state, sizeof state);
            if (state == 0) {
                stream.ReadRequired(&value, sizeof value);
                // Only the low byte of the 32-bit value counts.
                std::memset(values, value & 255, sizeof values);
            } else if (state == 1) {
                stream.ReadRequired(values, sizeof values);
            } else {
                throw invalid(u"Invalid sector state.");
            }
            // Tiles at the right and bottom edges are stored in full, but only their inner part is
            // copied. At width 20 the second tile supplies 4 columns.
            const int columns = std::min(tile, loaded.width - left),
                      rows = std::min(tile, loaded.height - top);
            for (int y = 0; y < rows; ++y)
                std::copy_n(values + y * tile, columns, loaded.GetRow(top + y) + left);
        }
    char end[4];
    stream.ReadRequired(end, sizeof end);
    if (std::memcmp(end, "MASK", sizeof end) != 0) throw invalid(u"No alpha mask terminator found.");
    *this = std::move(loaded);
}

void EkAlphaMask::LoadFromMemory(std::span<const uint8_t> memory) {
    EkMemoryStream stream(memory);
    Load(stream);
}
