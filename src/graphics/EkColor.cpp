/*
 * Converts colours to and from hexadecimal text and HSV, and picks a readable black or white. The
 * HSV conversions use integers only, so a round trip can shift channels slightly.
 */
#include "graphics/EkColor.h"

#include <algorithm>

EkColor EkColor::FromText(std::u16string_view text) {
    const uint32_t number = uint32_t(TextToInteger(text, 16));
    // Moves alpha from the last byte to the first: 11223344 becomes 0x44112233.
    return text.size() == 8 ? number >> 8 | number << 24 : number | 0xFF000000;
}

EkString EkColor::ToText() const { return UnsignedToText(GetValue() << 8 | alpha, 16, 8, u'0'); }

void EkColor::ToHSV(int& hue, int& saturation, int& value) const {
    const auto [lowest, highest] = std::minmax({blue, green, red});
    const int range = highest - lowest;
    value = highest;
    hue = saturation = 0;
    if (range == 0) return;
    saturation = range * 255 / highest;
    const auto position = [&](int start, int difference) {
        // The mask wraps negative hues round the circle: magenta gives -42, which becomes 214.
        return (start + difference * 255 / (6 * range)) & 255;
    };
    hue = red == highest     ? position(0, green - blue)
          : green == highest ? position(85, blue - red)
                             : position(170, red - green);
}

void EkColor::SetHSV(int hue, int saturation, int value) {
    const auto set = [&](int r, int g, int b) {
        red = uint8_t(r);
        green = uint8_t(g);
        blue = uint8_t(b);
    };
    // Six sectors of 256 steps each: hue 85 gives 510, so sector 1 and fraction 254, almost pure
    // green.
    const int sector = hue * 6 >> 8, fraction = hue * 6 & 255;
    const auto scaled = [&](int weight) {
        return (255 - ((saturation + 1) * weight >> 8)) * (value + 1) >> 8;
    };
    const int low = (255 - saturation) * (value + 1) >> 8;
    if (saturation == 0) return set(value, value, value);
    switch (sector) {
    case 0:
        return set(value, scaled(255 - fraction), low);
    case 1:
        return set(scaled(fraction), value, low);
    case 2:
        return set(low, value, scaled(255 - fraction));
    case 3:
        return set(low, scaled(fraction), value);
    case 4:
        return set(scaled(255 - fraction), low, value);
    default:
        return set(value, low, scaled(fraction));
    }
}

EkColor EkColor::GetContrastColor() const {
    // The weights sum to 65,535, just under 1 << 16, so grey 128 still gets white and grey 129
    // black.
    const int brightness = red * 19595 + green * 38469 + blue * 7471;
    return brightness >= 128 << 16 ? 0xFF000000 : 0xFFFFFFFF;
}
