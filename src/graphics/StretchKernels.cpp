// Pictures scaled by interpolating between neighbouring pixels: first across, then down.

#include "graphics/Brush.h"

#include <emmintrin.h>

#include <vector>

namespace {

using Lanes = uint16_t __attribute__((vector_size(16)));

// Where a target pixel comes from along one axis: between the source pixels `index` and `index` + 1, so far
// on the way to the second, in 1/255. Mixtures are divided by 256 with 255 more, so that two equal pixels
// give the same again.
struct Place {
    int index, weight;
};

// The places of the visible target pixels, the first of which is `first`.
struct Axis {
    int first = 0;
    std::vector<Place> places;

    int GetCount() const { return int(places.size()); }
    void Reserve(int64_t begin, int64_t end) {
        first = int(begin);
        if (begin <= end) places.reserve(size_t(end - begin + 1));
    }
    void Add(float position, int size) {
        const int index = std::clamp(int(position), 0, std::max(size - 2, 0));
        places.push_back({index, std::clamp(int((position - float(index)) * 255), 0, 255)});
    }
};

// Target pixels t1 to t2 show source pixels s1 to s2. Those that would show something beyond the source are
// left out. The clip rectangle's c1 to c2 select places, they never move one.
Axis Stretched(int64_t t1, int64_t t2, int s1, int s2, int size, int c1, int c2) {
    Axis axis;
    if (size == 0 || t2 < t1 || s2 < s1 || s2 < 0 || s1 >= size) return axis;
    const float step = t1 == t2 ? 0 : float(s2 - s1) / float(t2 - t1);
    const auto targetPixels = [&](int sourcePixels) {
        const float count = step == 0 ? 0 : float(sourcePixels) * (1 / step);
        return int64_t(std::clamp(count, -4.f * farthest, 4.f * farthest));
    };
    if (s1 < 0) {
        t1 -= targetPixels(s1);
        s1 = 0;
    }
    if (s2 >= size) t2 = t1 + targetPixels(size - 1 - s1);
    const int64_t begin = std::max<int64_t>(t1, c1), end = std::min<int64_t>(t2, c2);
    axis.Reserve(begin, end);
    for (int64_t target = begin; target <= end; ++target)
        axis.Add(float(s1) + step * float(target - t1), size);
    return axis;
}

// Source pixels s1 to s2 again and again, from t1 on.
Axis Repeated(int t1, int t2, int s1, int s2, int size, int c1, int c2) {
    Axis axis;
    s1 = std::max(s1, 0);
    s2 = std::min(s2, size - 1);
    if (s2 < s1) return axis;
    const int begin = std::max(t1, c1), end = std::min(t2, c2);
    axis.Reserve(begin, end);
    for (int target = begin; target <= end; ++target)
        axis.Add(float(s1 + (target - t1) % (s2 - s1 + 1)), size);
    return axis;
}

// The places across, ready for use: both neighbours' weights for all their channels.
struct Columns {
    std::vector<Lanes> weights;
    std::vector<int> indices;

    explicit Columns(const std::vector<Place>& places) : weights(places.size()), indices(places.size()) {
        for (size_t i = 0; i < places.size(); ++i) {
            const uint16_t second = uint16_t(places[i].weight), first = uint16_t(255 - second);
            weights[i] = Lanes{first, first, first, first, second, second, second, second};
            indices[i] = places[i].index;
        }
    }

    // One load brings both neighbours.
    __m128i GetWeighted(const EkColor* source, size_t column) const {
        const __m128i pixels = _mm_loadl_epi64(reinterpret_cast<const __m128i*>(source + indices[column]));
        return __m128i(Lanes(_mm_unpacklo_epi8(pixels, _mm_setzero_si128())) * weights[column]);
    }
    __m128i GetTwo(const EkColor* source, size_t first, size_t second) const {
        const __m128i a = GetWeighted(source, first), b = GetWeighted(source, second);
        return __m128i((Lanes(_mm_unpacklo_epi64(a, b)) + Lanes(_mm_unpackhi_epi64(a, b)) + 255) >> 8);
    }
};

void InterpolateAcross(EkColor* row, const EkColor* source, int sourceWidth, const Columns& columns) {
    const size_t count = columns.indices.size();
    if (sourceWidth == 1) {
        std::fill_n(row, count, *source);
        return;
    }
    size_t i = 0;
    for (; i + 4 <= count; i += 4)
        _mm_storeu_si128(
            reinterpret_cast<__m128i*>(row + i),
            _mm_packus_epi16(columns.GetTwo(source, i, i + 1), columns.GetTwo(source, i + 2, i + 3)));
    for (; i < count; ++i)
        row[i] =
            uint32_t(_mm_cvtsi128_si32(_mm_packus_epi16(columns.GetTwo(source, i, i), _mm_setzero_si128())));
}

void MixRows(EkColor* row, const EkColor* upper, const EkColor* lower, int weight, size_t count) {
    const auto* a = reinterpret_cast<const uint8_t*>(upper);
    const auto* b = reinterpret_cast<const uint8_t*>(lower);
    auto* mixed = reinterpret_cast<uint8_t*>(row);
    const uint16_t lowerWeight = uint16_t(weight), upperWeight = uint16_t(255 - weight);
    for (size_t i = 0; i < count * 4; ++i)
        mixed[i] = uint8_t(uint16_t(a[i] * upperWeight + b[i] * lowerWeight + 255) >> 8);
}

void Stretch(EkBitmap& target, const EkBitmap& source, const Axis& across, const Axis& down, int opacity,
             EkColorOp op) {
    const RowKernels* kernels = RowKernels::For(op);
    if (!kernels || across.places.empty() || down.places.empty()) return;
    const size_t count = across.places.size();
    const Columns columns(across.places);
    // The two source rows in use, interpolated across, and their mixture. Neighbours never share a buffer.
    std::vector<EkColor> buffer(count * 3);
    EkColor* const rows[] = {&buffer[0], &buffer[count]};
    int held[] = {-1, -1};
    const auto getRow = [&](int y) {
        if (held[y & 1] != y) InterpolateAcross(rows[y & 1], source.GetRow(y), source.GetWidth(), columns);
        held[y & 1] = y;
        return rows[y & 1];
    };
    for (int i = 0; i < down.GetCount(); ++i) {
        const auto [index, weight] = down.places[size_t(i)];
        const EkColor* upper = getRow(index);
        const EkColor* lower = source.GetHeight() == 1 ? upper : getRow(index + 1);
        EkColor* row = target.GetRow(down.first + i) + across.first;
        // A copy at full opacity is the mixture itself.
        const bool plainCopy = op == EkColorOp::Copy && opacity == 255;
        EkColor* mixed = plainCopy ? row : &buffer[count * 2];
        MixRows(mixed, upper, lower, weight, count);
        if (!plainCopy) kernels->source(row, int(count), mixed, opacity);
    }
}

} // namespace

void EkBitmap::StretchBlt(const EkRect& area, const EkBitmap& source, const EkRect& part, int opacity,
                          EkColorOp op) {
    const EkRect t = Limited(area), s = Limited(part);
    Stretch(*this, source, Stretched(t.x1, t.x2, s.x1, s.x2, source.width, clip.x1, clip.x2),
            Stretched(t.y1, t.y2, s.y1, s.y2, source.height, clip.y1, clip.y2), opacity, op);
}

void EkBitmap::StretchBltH(const EkRect& area, const EkBitmap& source, const EkRect& part, int opacity,
                           EkColorOp op) {
    const EkRect t = Limited(area), s = Limited(part);
    Stretch(*this, source, Stretched(t.x1, t.x2, s.x1, s.x2, source.width, clip.x1, clip.x2),
            Repeated(t.y1, t.y2, s.y1, s.y2, source.height, clip.y1, clip.y2), opacity, op);
}

void EkBitmap::StretchBltV(const EkRect& area, const EkBitmap& source, const EkRect& part, int opacity,
                           EkColorOp op) {
    const EkRect t = Limited(area), s = Limited(part);
    Stretch(*this, source, Repeated(t.x1, t.x2, s.x1, s.x2, source.width, clip.x1, clip.x2),
            Stretched(t.y1, t.y2, s.y1, s.y2, source.height, clip.y1, clip.y2), opacity, op);
}
