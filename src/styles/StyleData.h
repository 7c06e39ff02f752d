#pragma once

#include "graphics/EkCursor.h"
#include "graphics/EkFont.h"
#include "styles/Texture.h"

class EkResourceSet;

inline constexpr size_t controlTypeCount = size_t(EkControlType::MenuBar) + 1;
template <class Value> using ForControlTypes = std::array<Value, controlTypeCount>;
template <class Enumeration, Enumeration last, class Value> using ForEach =
    std::array<Value, size_t(last) + 1>;

// All that a style knows, as read from its definition. It is filled aside and replaced whole.
struct StyleData {
    // Everything that is missing or damaged throws with its name. Adds what the definition may leave out.
    static std::unique_ptr<StyleData> Load(EkResourceSet& definition);

    std::array<EkColor, 4> mainColors;
    double scaleX = 1, scaleY = 1;

    ForEach<EkStdIcon, EkStdIcon::Phone, EkBitmap> icons;
    ForEach<EkStdBitmap, EkStdBitmap::Exclamation, EkBitmap> bitmaps;
    ForEach<EkStdFont, EkStdFont::Large4, EkFont> fonts;
    ForEach<EkStdCursor, EkStdCursor::Hollow, EkCursor> cursors;
    ForEach<EkStdColor, EkStdColor::Blue, EkColor> colors;
    ForEach<EkStdSize, EkStdSize::WindowBorderSizeY, int> sizes{};
    struct {
        float disabled = 1, focused = 1, highlighted = 1, pressed = 1;
    } alphaFactors;

    struct Rendering {
        int invert = -1; // 1 yes, 0 no, otherwise as the parent
        uint8_t textShadowAlpha = 100;
    };
    struct Border {
        EkPoint size, contentOffset;
    };
    ForControlTypes<EkPoint> minimalSizes, defaultSizes;
    ForControlTypes<Rendering> rendering;
    ForControlTypes<Border> borders;

    WindowTexture window, panel, control, edit, menu;
    ButtonTexture button, captionButton;
    CheckTexture checkBox, radioButton;
    BarTexture tracker, progressBar;
    DialTexture rotator, knob;
    ScrollBarTexture horizontalScrollBar, verticalScrollBar;
    ItemTexture tabSet, menuBar;
    std::array<EkBitmap, 3> rowCheckBoxes; // by EkCheckBoxState
    uint8_t rowCheckBoxAlpha = 255;
    RowTexture listRow, menuRow;
    struct {
        EkColor line, fill;
        int crossInset = 3; // of the plus sign
    } tree;
    Texture uprightSplitter, levelSplitter;
};
