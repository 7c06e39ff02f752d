#pragma once

#include "foundation/SharedValue.h"
#include "graphics/EkColor.h"

// The colour that a control shows and changes: its own, or a variable of the owner, which outlives it.
class BoundColor {
  public:
    BoundColor(EkColor color = 0xFF000000) : own(color) {}
    BoundColor(EkColor* variable) : variable(variable) {}

    EkColor Get() const { return LoadShared(variable ? *variable : own); }
    void Set(EkColor color) { StoreShared(variable ? *variable : own, color); }
    // What is the owner's has no place in the window's file.
    bool IsOwn() const { return !variable; }

  private:
    EkColor* variable = nullptr;
    EkColor own;
};
