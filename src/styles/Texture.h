#pragma once

#include "foundation/EkEnumerations.h"
#include "graphics/EkDrawer.h"

#include <array>
#include <vector>

// What the definition of a style says of a control's parts, ready to be painted. States are bits of
// DrawerStyle::DrawState.

// A bitmap that is drawn as a frame of any size. A layer takes over what it leaves open from its state, and
// that from its texture.
struct TextureLayer {
    EkPoint leastArea; // in which this layer is used
    EkPoint corner;
    EkDrawer::FrameFill fill{};
    std::array<uint8_t, 4> tints{}; // how far it takes over each of the main colours
    bool withSaturation = true;     // and not the hue alone
    EkBitmap bitmap;
};

// How a part looks in one state: the first layer that fits, and over it an area and a frame of one colour.
struct TextureImage {
    bool isPresent = false;
    EkPoint size; // of the first layer, if there is one
    bool minimalByCorners = false;
    int cornerRadius = 0;
    EkColorOp op = EkColorOp::Alphablend;
    uint8_t alpha = 255;
    EkColor fill, frame;
    EkPoint inset;
    int gradient = 16; // to the middle row and back; 0 for none
    std::vector<TextureLayer> layers;

    void Paint(EkDrawer& drawer, const EkRect& area, int opacity) const;
    // In its own height, cut by the area.
    void PaintStrip(EkDrawer& drawer, const EkRect& area, int opacity) const;
    // The bitmap in its own size, in the middle.
    void PaintCentered(EkDrawer& drawer, const EkRect& area, int opacity) const;
    EkPoint GetMinimalSize() const;
    EkPoint GetBitmapSize() const;

  private:
    const TextureLayer* FindLayer(const EkRect& area) const;
    void PaintArea(EkDrawer& drawer, const EkRect& area, int opacity, int step) const;
};

struct Texture {
    enum State { Normal, Focused, Highlighted, FocusedHighlighted, Pressed, PressedHighlighted, Disabled };
    static constexpr size_t stateCount = 7;

    std::array<TextureImage, stateCount> images;
    std::array<uint8_t, stateCount> alphas{};
    EkPoint border, contentOffset;

    const TextureImage& GetNormal() const { return images[Normal]; }
    const TextureImage& Select(uint8_t drawState) const;
    uint8_t SelectAlpha(uint8_t drawState) const;
    void Paint(EkDrawer& drawer, const EkRect& area, uint8_t drawState) const {
        Select(drawState).Paint(drawer, area, SelectAlpha(drawState));
    }
};

// Of one caption size.
struct CaptionTexture : Texture {
    EkColor textColor;
    EkColorOp textOp = EkColorOp::Alphablend;
    EkStdFont font = EkStdFont::Normal;
    int height = 0, topBorder = 0, imageHeight = 0;
    EkRect contentInset; // from each side
    int textOffset = 0;  // downwards
    bool backgroundStartsBelow = false, isTextCentered = true;
};

struct WindowTexture {
    Texture body;
    std::array<CaptionTexture, 3> captions; // small, normal, large

    const CaptionTexture* GetCaption(EkCaptionType type) const {
        const int index = int(type) - 1;
        return index >= 0 && index < int(captions.size()) ? &captions[size_t(index)] : nullptr;
    }
};

struct ButtonTexture : Texture {
    EkPoint pressedOffset; // of the contents
};

struct CheckTexture {
    Texture box;
    std::array<Texture, 3> marks; // by EkCheckBoxState
};

// Of sliders and progress bars.
struct BarTexture {
    Texture track, filled, valueButton;
    bool isFilledOverTrack = false, hasValueButton = false;
    int borderSize = 0;
};

// Of rotators and knobs.
struct DialTexture {
    Texture dial, pointer, value;
    double baseAngle = 0.785398; // from below to both ends, radians
    double pointerRatio = 0.5;   // how far out the pointer is
};

struct ScrollBarTexture {
    Texture track, thumb;
    int arrowSize = 0, leastThumb = 0;
};

struct RowTexture {
    Texture current, selected;
};

struct ItemTexture {
    Texture background, item, selectedItem;
};
