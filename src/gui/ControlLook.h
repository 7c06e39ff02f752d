#pragma once

#include "graphics/EkDrawer.h"
#include "gui/EkControl.h"

// Answers a drawer for one control, from the style of its window.
class ControlLook : public DrawerStyle {
  public:
    explicit ControlLook(EkControl& control) : control(control), state(control.GetDrawState()) {}

    const EkBitmap* GetIcon(int icon) override;
    const EkBitmap* GetBitmap(int bitmap) override;
    EkFont& GetFont(int font) override;
    EkColor GetStateColor(int color) override;
    int GetStdSize(int size) override;
    uint8_t GetStateAlpha() override;
    int ScaleX(int value) override { return control.ScaleX(value); }
    int ScaleY(int value) override { return control.ScaleY(value); }
    uint8_t GetDrawState() override { return state; }
    void SetDrawState(uint8_t newState) override { state = newState; }

  private:
    EkControl& control;
    uint8_t state;
};

// For measuring outside a paint: has the control's fonts and sizes, and nothing to draw on.
class ControlMeasurer {
  public:
    explicit ControlMeasurer(EkControl& control) : look(control), drawer(&look) {}
    EkDrawer& GetDrawer() { return drawer; }

  private:
    ControlLook look;
    EkDrawer drawer;
};
