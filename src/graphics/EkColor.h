#pragma once

#include "foundation/EkString.h"

#include <cstdint>

// A colour and a pixel: alpha is straight, 255 is opaque.
struct alignas(4) EkColor {
    uint8_t blue = 0, green = 0, red = 0, alpha = 0;

    constexpr EkColor() = default;
    // 0xAARRGGBB
    constexpr EkColor(uint32_t value)
        : blue(uint8_t(value)),
          green(uint8_t(value >> 8)),
          red(uint8_t(value >> 16)),
          alpha(uint8_t(value >> 24)) {}
    static constexpr EkColor FromRGB(int red, int green, int blue, int alpha = 255) {
        return uint32_t(alpha & 255) << 24 | uint32_t(red & 255) << 16 | uint32_t(green & 255) << 8 |
               uint32_t(blue & 255);
    }
    constexpr uint32_t GetValue() const {
        return uint32_t(alpha) << 24 | uint32_t(red) << 16 | uint32_t(green) << 8 | blue;
    }
    constexpr EkColor WithAlpha(int newAlpha) const {
        return (GetValue() & 0xFFFFFF) | uint32_t(newAlpha & 255) << 24;
    }

    // Eight hexadecimal digits are RRGGBBAA; anything else is read as RRGGBB and opaque.
    static EkColor FromText(std::u16string_view text);
    EkString ToText() const;

    // All three 0..255; on the circle of hues red is 0, green 85, blue 170. Grey has hue and saturation 0.
    void ToHSV(int& hue, int& saturation, int& value) const;
    // Keeps alpha.
    void SetHSV(int hue, int saturation, int value);
    // Opaque black or white, whichever stands out.
    EkColor GetContrastColor() const;

    friend constexpr bool operator==(EkColor, EkColor) = default;
};
