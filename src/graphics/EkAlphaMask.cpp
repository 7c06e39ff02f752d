#include "graphics/EkAlphaMask.h"

#include "foundation/EkException.h"
#include "graphics/EkBitmap.h"

void EkAlphaMask::Create(int newWidth, int newHeight) {
    if (newWidth < 0 || newHeight < 0 || newWidth > largestSide || newHeight > largestSide)
        throw EkException(u"Invalid file contents. ", EkException::BadData);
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
            spans.push_back({y, first, x});
        }
    }
    hasSpans = true;
}

void EkAlphaMask::ToBitmap(EkBitmap& target, EkColor color) const {
    EkBitmap picture(width, height);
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
            if (row[x] < threshold) continue;
            const int first = x;
            while (x + 1 < width && row[x + 1] >= threshold) ++x;
            region.push_back({first, y, x, y});
        }
    }
    return region;
}

void EkBitmap::ToAlphaMask(EkAlphaMask& mask) const {
    mask.Create(width, height);
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x) mask.GetRow(y)[x] = GetRow(y)[x].alpha;
}
