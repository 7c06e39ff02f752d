#pragma once

#include "foundation/EkRect.h"
#include "graphics/EkColor.h"

#include <span>
#include <vector>

class EkBitmap;
class EkStream;

// A picture of coverage alone, 0 to 255: a colour is drawn through it. Glyphs and control marks are such
// masks.
class EkAlphaMask {
  public:
    static constexpr int largestSide = 4096;

    // Covered pixels of one row, both ends included.
    struct Run {
        int row, first, last;
    };

    EkAlphaMask() = default;
    // Starts as zeros, without runs. Throws for a side below 0 or above the largest.
    EkAlphaMask(int width, int height) { Create(width, height); }
    void Create(int newWidth, int newHeight);
    void Clear() { *this = EkAlphaMask(); }

    int GetWidth() const { return width; }
    int GetHeight() const { return height; }
    uint8_t* GetRow(int y) { return coverage.data() + size_t(y) * size_t(width); }
    const uint8_t* GetRow(int y) const { return coverage.data() + size_t(y) * size_t(width); }

    // Lists the covered pixels. From then on drawing touches these alone.
    void BuildSpans();
    bool HasSpans() const { return hasSpans; }
    // From the top, in a row from left to right.
    std::span<const Run> GetSpans() const { return spans; }

    // The colour, with alpha scaled by coverage.
    void ToBitmap(EkBitmap& target, EkColor color) const;
    // Where coverage reaches the threshold: one rectangle for each run.
    std::vector<EkRect> ToRegion(int threshold) const;

    // What fails throws and leaves the old mask.
    void Load(EkStream& stream);
    void LoadFromMemory(std::span<const uint8_t> memory);

  private:
    int width = 0, height = 0;
    bool hasSpans = false;
    std::vector<uint8_t> coverage;
    std::vector<Run> spans;
};
