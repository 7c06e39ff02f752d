#pragma once

#include "graphics/EkColor.h"

class EkBitmap;
class EkFont;

// What a control asks the look of its window while it paints itself, answered for that control in its draw
// state. The numbers are those of EkStdIcon, EkStdBitmap, EkStdFont, EkStdColor and EkStdSize.
class DrawerStyle {
  public:
    enum DrawState : uint8_t { Enabled = 1, Focused = 2, Highlighted = 4, Pressed = 8 };

    virtual ~DrawerStyle() = default;

    // Null: there is none.
    virtual const EkBitmap* GetIcon(int icon) = 0;
    virtual const EkBitmap* GetBitmap(int bitmap) = 0;
    // -1 is the control's own font.
    virtual EkFont& GetFont(int font) = 0;
    virtual EkColor GetStateColor(int color) = 0;
    virtual int GetStdSize(int size) = 0;
    virtual uint8_t GetStateAlpha() = 0;
    virtual int ScaleX(int value) = 0;
    virtual int ScaleY(int value) = 0;
    virtual uint8_t GetDrawState() = 0;
    virtual void SetDrawState(uint8_t state) = 0;
};
