#include "graphics/RowKernels.h"

#include <emmintrin.h>

#include <algorithm>
#include <cstring>

namespace {

// The channels of two pixels. All products of the operators that use lanes stay below 65,536.
using Lanes = uint16_t __attribute__((vector_size(16)));
using Bytes = uint8_t __attribute__((vector_size(16)));

// What unsigned lanes can't say themselves.
int NotBelowZero(int a, int b) { return std::max(a - b, 0); }
Lanes NotBelowZero(Lanes a, Lanes b) { return Lanes(_mm_subs_epu16(__m128i(a), __m128i(b))); }
int UpTo255(int a) { return std::min(a, 255); }
Lanes UpTo255(Lanes a) { return Lanes(_mm_min_epi16(__m128i(a), _mm_set1_epi16(255))); }

template <class L> L Mix(L color, L old, L weight) { return (color * weight + old * (255 - weight)) >> 8; }

enum class Alpha { Kept, Weight, Grows };

// An operator answers the new value of a channel from colour c, old value d and weight k.
struct Alphablend {
    static constexpr Alpha alpha = Alpha::Kept;
    template <class L> static L Channel(L c, L d, L k) { return Mix(c, d, k); }
};
struct Copy {
    static constexpr Alpha alpha = Alpha::Weight;
    template <class L> static L Channel(L c, L, L) { return c; }
};
struct Overlay : Alphablend {
    static constexpr Alpha alpha = Alpha::Grows;
};
struct Modulate {
    static constexpr Alpha alpha = Alpha::Kept;
    template <class L> static L Channel(L c, L d, L k) { return Mix(L((c * (d + 1)) >> 8), d, k); }
};
struct Invert {
    static constexpr Alpha alpha = Alpha::Kept;
    template <class L> static L Channel(L, L d, L k) { return Mix(L(255 - d), d, k); }
};
struct Add {
    static constexpr Alpha alpha = Alpha::Kept;
    template <class L> static L Channel(L c, L d, L k) { return UpTo255(L(d + (((c + 1) * k) >> 8))); }
};
struct Subtract {
    static constexpr Alpha alpha = Alpha::Kept;
    template <class L> static L Channel(L c, L d, L k) { return NotBelowZero(d, L(((c + 1) * k) >> 8)); }
};
struct Difference {
    static constexpr Alpha alpha = Alpha::Kept;
    template <class L> static L Channel(L c, L d, L k) { return Mix(NotBelowZero(c, d), d, k); }
};
struct AddAndOverflow {
    static constexpr Alpha alpha = Alpha::Kept;
    template <class L> static L Channel(L c, L d, L) { return (c + d) & 255; }
};

// The others calculate with plain integers.
struct IncContrast {
    static constexpr bool plain = true;
    static int Channel(int c, int d, int k) {
        return Mix(std::clamp(127 + (d - 127) * (4335 - 16 * c) / 255, 0, 255), d, k);
    }
};
struct DecContrast {
    static constexpr bool plain = true;
    static int Channel(int c, int d, int k) { return Mix(127 + (d - 127) * c / 255, d, k); }
};
struct LightenByContrast {
    static constexpr bool plain = true;
    static int Channel(int c, int d, int k) {
        const int amount = (c + 1) * k >> 8;
        return amount == 255 ? 255 : std::min(d * 255 / (255 - amount), 255);
    }
};
struct DarkenByContrast {
    static constexpr bool plain = true;
    static int Channel(int c, int d, int k) {
        const int amount = (256 - c) * k >> 8;
        return amount == 255 ? 0 : std::clamp((d - amount) * 255 / (255 - amount), 0, 255);
    }
};

// These three look at all channels of a pixel.
int Brightness(EkColor color) { return std::max({color.blue, color.green, color.red}); }

EkColor WithBrightness(EkColor color, int old, int brightness) {
    const auto scaled = [&](int channel) { return old == 0 ? brightness : channel * brightness / old; };
    return EkColor::FromRGB(scaled(color.red), scaled(color.green), scaled(color.blue), color.alpha);
}

struct Lighten {
    static EkColor WholePixel(EkColor c, EkColor d, int k) {
        const int old = Brightness(d);
        return WithBrightness(d, old, std::min(old + ((Brightness(c) + 1) * k >> 8), 255));
    }
};
struct Darken {
    static EkColor WholePixel(EkColor c, EkColor d, int k) {
        const int old = Brightness(d);
        return WithBrightness(d, old, std::max(old - ((256 - Brightness(c)) * k >> 8), 0));
    }
};
struct Color {
    static EkColor WholePixel(EkColor c, EkColor d, int k) {
        int hue, saturation, value, unused;
        c.ToHSV(hue, unused, unused);
        d.ToHSV(unused, saturation, value);
        EkColor tinted = d;
        tinted.SetHSV(hue, saturation, value);
        return EkColor::FromRGB(Mix<int>(tinted.red, d.red, k), Mix<int>(tinted.green, d.green, k),
                                Mix<int>(tinted.blue, d.blue, k), d.alpha);
    }
};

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

int Weight(int alpha, int coverage) { return (alpha + 1) * coverage >> 8; }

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
                if (d.alpha == 0) return c.WithAlpha(k);
                result.alpha = uint8_t(std::min(d.alpha + k, 255));
            }
        }
        return result;
    }
}

__m128i Load(const EkColor* pixels) { return _mm_loadu_si128(reinterpret_cast<const __m128i*>(pixels)); }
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
        const __m128i first = _mm_shufflelo_epi16(__m128i(colors), 0xFF);
        const Lanes alpha = Lanes(_mm_shufflehi_epi16(first, 0xFF));
        return ((alpha + 1) * Lanes(_mm_set1_epi16(short(opacity)))) >> 8;
    }

    const EkColor* source;
    int opacity;
};

template <class Operator, class Input> void Row(EkColor* row, int count, const Input& input) {
    int i = 0;
    if constexpr (TakesLanes<Operator>)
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

const RowKernels* RowKernels::For(EkColorOp op) {
    switch (op) {
    case EkColorOp::Alphablend:
        return &Rows<Alphablend>::kernels;
    case EkColorOp::Modulate:
        return &Rows<Modulate>::kernels;
    case EkColorOp::Copy:
        return &Rows<Copy>::kernels;
    case EkColorOp::Overlay:
        return &Rows<Overlay>::kernels;
    case EkColorOp::Color:
        return &Rows<Color>::kernels;
    case EkColorOp::Invert:
        return &Rows<Invert>::kernels;
    case EkColorOp::Add:
        return &Rows<Add>::kernels;
    case EkColorOp::Subtract:
        return &Rows<Subtract>::kernels;
    case EkColorOp::Lighten:
        return &Rows<Lighten>::kernels;
    case EkColorOp::Darken:
        return &Rows<Darken>::kernels;
    case EkColorOp::Difference:
        return &Rows<Difference>::kernels;
    case EkColorOp::IncContrast:
        return &Rows<IncContrast>::kernels;
    case EkColorOp::DecContrast:
        return &Rows<DecContrast>::kernels;
    case EkColorOp::LightenByContrast:
        return &Rows<LightenByContrast>::kernels;
    case EkColorOp::DarkenByContrast:
        return &Rows<DarkenByContrast>::kernels;
    case EkColorOp::AddAndOverflow:
        return &Rows<AddAndOverflow>::kernels;
    default:
        return nullptr;
    }
}
