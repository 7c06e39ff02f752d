#pragma once

#include "gui/EkControl.h"

// Hue, saturation and value, each 0..255.
struct ColorHSV {
    int32_t parts[3] = {0, 0, 255};
    EkColor GetColor(uint8_t alpha = 255) const;
    // Grey has no hue and black no saturation: these stay as they are.
    void Follow(EkColor color);
    friend bool operator==(const ColorHSV&, const ColorHSV&) = default;
};

// A square in which two of the three are chosen, and beside it a scale for the one that is fixed there.
class EkColorEditorField : public EkControl {
  public:
    explicit EkColorEditorField(EkControl* parent, EkString id = {});

    const ColorHSV& GetColor() const { return color; }
    void SetColor(const ColorHSV& newColor);
    enum Mode { Hue, Saturation, Value }; // what is fixed
    int GetMode() const { return mode; }
    void SetMode(int newMode);

    EkPoint GetContentSize() override { return {312, 256}; }
    void Paint(EkDrawer& drawer) override;
    bool OnSystemEvent(const EkSystemEvent& event) override;

  private:
    void Render();
    // The parts that lie along the square's width and height.
    int GetPartX() const { return mode == Hue ? Saturation : Hue; }
    int GetPartY() const { return mode == Value ? Saturation : Value; }

    ColorHSV color;
    int mode = Hue;
    bool onScale = false; // where the button went down
    EkBitmap field{256, 256}, scale{24, 256};
};
