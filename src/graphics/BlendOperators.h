/*
 * Holds the arithmetic of each blending operator as a stateless struct whose functions are static.
 * Channel templates run on a plain int or on eight 16-bit lanes at once, so one formula serves
 * both. The contrast operators need division and signed steps and take plain integers only.
 * Lighten, Darken and Color get the whole pixel, because there each channel depends on the others.
 * Weights must lie within 0 to 255.
 */
#pragma once

#include "graphics/EkColor.h"

#include <emmintrin.h>

#include <algorithm>

// What each EkColorOp makes of one pixel. The loops around them stand in RowKernels.cpp.
namespace BlendOperators {

// The channels of two pixels. All products of the operators that use lanes stay below 65,536.
using Lanes = uint16_t __attribute__((vector_size(16)));

// Unsigned lanes wrap, so differences and sums that may leave 0 to 255 go through these.
inline int ReduceDownToZero(int a, int b) { return std::max(a - b, 0); }
inline Lanes ReduceDownToZero(Lanes a, Lanes b) { return Lanes(_mm_subs_epu16(__m128i(a), __m128i(b))); }
inline int UpTo255(int a) { return std::min(a, 255); }
// SSE2 has only the signed 16-bit minimum. It works here because the sums it gets, at most 510 in
// Add, stay far below 32,768.
inline Lanes UpTo255(Lanes a) { return Lanes(_mm_min_epi16(__m128i(a), _mm_set1_epi16(255))); }

// The two products add up to 65,025 at most and so fit a lane. Shifting divides by 256, not 255:
// colour 200 over 100 at weight 128 gives 38,300 >> 8 = 149, and 255 over 255 gives 254.
template <class L> L Mix(L color, L old, L weight) { return (color * weight + old * (255 - weight)) >> 8; }

enum class Alpha { Kept, Weight, Grows };

// An operator answers the new value of a channel from colour c, old value d and weight k.
struct KeepsAlpha {
    static constexpr Alpha alpha = Alpha::Kept;
};
struct Alphablend : KeepsAlpha {
    template <class L> static L Channel(L c, L d, L k) { return Mix(c, d, k); }
};
struct Copy {
    static constexpr Alpha alpha = Alpha::Weight;
    template <class L> static L Channel(L c, L, L) { return c; }
};
// Hides the Kept inherited through Alphablend; the channel formula stays shared.
struct Overlay : Alphablend {
    static constexpr Alpha alpha = Alpha::Grows;
};
struct Modulate : KeepsAlpha {
    // With d + 1 a white colour is neutral: 255 * 101 >> 8 is 100 again for d = 100.
    template <class L> static L Channel(L c, L d, L k) { return Mix(L((c * (d + 1)) >> 8), d, k); }
};
struct Invert : KeepsAlpha {
    template <class L> static L Channel(L, L d, L k) { return Mix(L(255 - d), d, k); }
};
struct Add : KeepsAlpha {
    template <class L> static L Channel(L c, L d, L k) { return UpTo255(L(d + (((c + 1) * k) >> 8))); }
};
struct Subtract : KeepsAlpha {
    template <class L> static L Channel(L c, L d, L k) { return ReduceDownToZero(d, L(((c + 1) * k) >> 8)); }
};
struct Difference : KeepsAlpha {
    // One-sided: where d is larger than c, the old value is mixed with 0.
    template <class L> static L Channel(L c, L d, L k) { return Mix(ReduceDownToZero(c, d), d, k); }
};
struct AddAndOverflow : KeepsAlpha {
    // Wraps modulo 256 and ignores the weight: 200 + 100 gives 44.
    template <class L> static L Channel(L c, L d, L) { return (c + d) & 255; }
};

// The others calculate with plain integers.
struct IncContrast {
    static constexpr bool plain = true;
    static int Channel(int c, int d, int k) {
        // The factor runs from 1 for c = 255 to 17 for c = 0, so d = 130 under black becomes 127 +
        // 51 = 178 before mixing.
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
        // An amount of 255 would divide by zero. With c = 127 and k = 255 the amount is 127, and d
        // = 100 becomes 25,500 / 128 = 199.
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
inline int Brightness(EkColor color) { return std::max({color.blue, color.green, color.red}); }

// Scales the channels by one ratio, so their proportions stay. `old` must be the largest channel,
// or results could pass 255 and be cut by FromRGB. Black has no proportions and becomes grey.
inline EkColor WithBrightness(EkColor color, int old, int brightness) {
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

} // namespace BlendOperators
