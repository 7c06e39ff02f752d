/*
 * Combines blocks and rows of pixels with colours, one set of loops for each drawing operator.
 * RowKernels::For picks the three functions that Rows makes for an operator. Through an input
 * class they hand colours and weights to Row, which takes four pixels at a time with FourPixels
 * where the operator allows lanes, and the rest with Pixel. Both ways must agree, or a result
 * would depend on a pixel's place in the row. Large blocks of one colour may go through
 * ChannelTables instead.
 */
#include "graphics/RowKernels.h"

#include "graphics/BlendOperators.h"

#include <cstring>
#include <iterator>

namespace {

using namespace BlendOperators;

// These three concepts ask only whether an operator has the member, not for its value: one with
// plain set to false would still count as plain.
template <class Operator>
concept TakesWholePixels = requires {
    Operator::WholePixel;
};
template <class Operator>
concept TakesPlainChannels = requires {
    Operator::plain;
};
template <class Operator>
concept TakesLanes = requires {
    Operator::alpha;
};

// Adding 1 lets full alpha pass the coverage on unchanged: 256 * 255 >> 8 is 255. Alpha 127 gives
// 128 * 255 >> 8 = 127, and alpha 0 gives 0.
int Weight(int alpha, int coverage) { return (alpha + 1) * coverage >> 8; }

// Without a WholePixel of its own, an operator works channel by channel, and the pixel keeps its
// alpha unless the operator's alpha rule says otherwise.
template <class Operator> EkColor Pixel(EkColor c, EkColor d, int k) {
    if constexpr (TakesWholePixels<Operator>)
        return Operator::WholePixel(c, d, k);
    else {
        EkColor result;
        result.blue = uint8_t(Operator::Channel(int(c.blue), int(d.blue), k));
        result.green = uint8_t(Operator::Channel(int(c.green), int(d.green), k));
        result.red = uint8_t(Operator::Channel(int(c.red), int(d.red), k));
        result.alpha = d.alpha;
        if constexpr (TakesLanes<Operator>) {
            if (Operator::alpha == Alpha::Weight) result.alpha = uint8_t(k);
            if (Operator::alpha == Alpha::Grows) {
                // A fully transparent pixel adds nothing of its own colour: it takes c unmixed,
                // with the weight as alpha.
                if (d.alpha == 0) return c.WithAlpha(k);
                // Limited before the cast, since 200 + 100 would wrap to 44 in a byte.
                result.alpha = uint8_t(std::min(d.alpha + k, 255));
            }
        }
        return result;
    }
}

__m128i Load(const EkColor* pixels) { return _mm_loadu_si128(reinterpret_cast<const __m128i*>(pixels)); }
// Low widens the first two pixels to 16 bits a channel and High the last two; Pack joins them
// again in that order.
Lanes Low(__m128i pixels) { return Lanes(_mm_unpacklo_epi8(pixels, _mm_setzero_si128())); }
Lanes High(__m128i pixels) { return Lanes(_mm_unpackhi_epi8(pixels, _mm_setzero_si128())); }
__m128i Pack(Lanes low, Lanes high) { return _mm_packus_epi16(__m128i(low), __m128i(high)); }
__m128i Choose(__m128i mask, __m128i yes, __m128i no) {
    return _mm_or_si128(_mm_and_si128(mask, yes), _mm_andnot_si128(mask, no));
}

struct Weights {
    Lanes low, high;
};

// As Pixel, for four of them.
template <class Operator> __m128i FourPixels(__m128i c, __m128i d, Weights k) {
    const __m128i alpha = _mm_set1_epi32(int(0xFF000000));
    __m128i result =
        Pack(Operator::Channel(Low(c), Low(d), k.low), Operator::Channel(High(c), High(d), k.high));
    if (Operator::alpha == Alpha::Kept) return Choose(alpha, d, result);
    const __m128i weights = Pack(k.low, k.high);
    if (Operator::alpha == Alpha::Weight) return Choose(alpha, weights, result);
    const __m128i transparent = _mm_cmpeq_epi32(_mm_and_si128(d, alpha), _mm_setzero_si128());
    // The byte sum stops at 255 as in Pixel. Where the old alpha is 0 the sum is the weight
    // itself, so only the colour needs a choice.
    return Choose(alpha, _mm_adds_epu8(d, weights), Choose(transparent, c, result));
}

// Where colour and weight of the pixels of a row come from.
class SolidInput {
  public:
    SolidInput(EkColor color, int weight) : color(color), weight(weight) {}
    EkColor Color(int) const { return color; }
    int WeightOf(int) const { return weight; }
    __m128i FourColors(int) const { return _mm_set1_epi32(int(color.GetValue())); }
    Weights FourWeights(int) const {
        const Lanes all = Lanes(_mm_set1_epi16(short(weight)));
        return {all, all};
    }

  private:
    EkColor color;
    int weight;
};

class MaskedInput {
  public:
    MaskedInput(EkColor color, const uint8_t* coverage) : color(color), coverage(coverage) {}
    EkColor Color(int) const { return color; }
    int WeightOf(int i) const { return Weight(color.alpha, coverage[i]); }
    __m128i FourColors(int) const { return _mm_set1_epi32(int(color.GetValue())); }
    Weights FourWeights(int i) const {
        int four;
        std::memcpy(&four, coverage + i, 4);
        // Coverages a b c d become aabbccdd and then aaaabbbbccccdddd, one copy for each channel
        // of their pixel.
        __m128i spread = _mm_cvtsi32_si128(four);
        spread = _mm_unpacklo_epi8(spread, spread);
        spread = _mm_unpacklo_epi16(spread, spread);
        const Lanes alpha = Lanes(_mm_set1_epi16(short(color.alpha + 1)));
        return {(Low(spread) * alpha) >> 8, (High(spread) * alpha) >> 8};
    }

  private:
    EkColor color;
    const uint8_t* coverage;
};

class SourceInput {
  public:
    SourceInput(const EkColor* source, int opacity) : source(source), opacity(opacity) {}
    EkColor Color(int i) const { return source[i]; }
    int WeightOf(int i) const { return Weight(source[i].alpha, opacity); }
    __m128i FourColors(int i) const { return Load(source + i); }
    Weights FourWeights(int i) const {
        const __m128i colors = Load(source + i);
        return {FromAlpha(Low(colors)), FromAlpha(High(colors))};
    }

  private:
    Lanes FromAlpha(Lanes colors) const {
        // Lane 3 of each half is a pixel's alpha; 0xFF copies it to all four lanes.
        const __m128i first = _mm_shufflelo_epi16(__m128i(colors), 0xFF);
        const Lanes alpha = Lanes(_mm_shufflehi_epi16(first, 0xFF));
        return ((alpha + 1) * Lanes(_mm_set1_epi16(short(opacity)))) >> 8;
    }

    const EkColor* source;
    int opacity;
};

// Of ten pixels, eight go through FourPixels in two turns and the last two through Pixel.
// Operators without an alpha member use Pixel for the whole row. The bound i + 4 <= count also
// keeps the inputs from reading past their arrays.
template <class Operator, class Input> void Row(EkColor* row, int count, const Input& input) {
    int i = 0;
    // Unrolled, because plain copies would wait for the loop itself.
    if constexpr (TakesLanes<Operator>)
#pragma GCC unroll 4
        for (; i + 4 <= count; i += 4)
            _mm_storeu_si128(reinterpret_cast<__m128i*>(row + i),
                             FourPixels<Operator>(input.FourColors(i), Load(row + i), input.FourWeights(i)));
    for (; i < count; ++i) row[i] = Pixel<Operator>(input.Color(i), row[i], input.WeightOf(i));
}

// With one colour and one weight a channel's new value depends on the old one alone.
template <class Operator> class ChannelTables {
  public:
    ChannelTables(EkColor color, int weight) {
        for (int old = 0; old < 256; ++old) {
            blue[old] = uint8_t(Operator::Channel(color.blue, old, weight));
            green[old] = uint8_t(Operator::Channel(color.green, old, weight));
            red[old] = uint8_t(Operator::Channel(color.red, old, weight));
        }
    }
    // Alpha stays as it is, so this suits only operators that keep it and work on each channel
    // separately.
    void Apply(EkColor* row, int count) const {
        for (int i = 0; i < count; ++i) {
            EkColor& pixel = row[i];
            pixel.blue = blue[pixel.blue];
            pixel.green = green[pixel.green];
            pixel.red = red[pixel.red];
        }
    }

  private:
    uint8_t blue[256], green[256], red[256];
};

template <class Operator> struct Rows {
    static void Solid(EkColor* pixels, int width, int height, ptrdiff_t stride, EkColor color, int coverage) {
        const int weight = Weight(color.alpha, coverage);
        if (width != 1) return SolidBlock(pixels, width, height, stride, color, weight);
        // The single pixels of lines and curves.
        for (; height > 0; --height, pixels += stride) *pixels = Pixel<Operator>(color, *pixels, weight);
    }
    [[gnu::noinline]] static void SolidBlock(EkColor* pixels, int width, int height, ptrdiff_t stride,
                                             EkColor color, int weight) {
        // Filling the tables takes 3 * 256 = 768 channel results, while 512 pixels worked out
        // singly take 1536, so only larger blocks use them. The product is formed in 64 bits
        // because width times height can exceed an int.
        if constexpr (TakesPlainChannels<Operator>)
            if (int64_t(width) * height > 512) {
                const ChannelTables<Operator> tables(color, weight);
                for (; height > 0; --height, pixels += stride) tables.Apply(pixels, width);
                return;
            }
        for (; height > 0; --height, pixels += stride)
            Row<Operator>(pixels, width, SolidInput{color, weight});
    }
    static void Masked(EkColor* row, int count, EkColor color, const uint8_t* coverage) {
        Row<Operator>(row, count, MaskedInput(color, coverage));
    }
    static void Source(EkColor* row, int count, const EkColor* source, int opacity) {
        Row<Operator>(row, count, SourceInput(source, opacity));
    }
    static constexpr RowKernels kernels = {Solid, Masked, Source};
};

} // namespace

// An operator's value is its index here, so a new EkColorOp needs its entry at the same place. The
// kernels are static: the pointer stays valid and callers do not free it.
const RowKernels* RowKernels::For(EkColorOp op) {
    // In the order of EkColorOp.
    static constexpr const RowKernels* all[] = {
        nullptr,
        &Rows<Alphablend>::kernels,
        &Rows<Modulate>::kernels,
        &Rows<Copy>::kernels,
        &Rows<Overlay>::kernels,
        &Rows<Color>::kernels,
        &Rows<Invert>::kernels,
        &Rows<Add>::kernels,
        &Rows<Subtract>::kernels,
        &Rows<Lighten>::kernels,
        &Rows<Darken>::kernels,
        &Rows<Difference>::kernels,
        &Rows<IncContrast>::kernels,
        &Rows<DecContrast>::kernels,
        &Rows<LightenByContrast>::kernels,
        &Rows<DarkenByContrast>::kernels,
        &Rows<AddAndOverflow>::kernels,
    };
    // A negative value would become a huge size_t and so end as null too.
    return size_t(op) < std::size(all) ? all[size_t(op)] : nullptr;
}
