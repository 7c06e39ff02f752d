#pragma once

#include "gui/EkControlContent.h"

// A coloured area, with a content on it or without.
class EkColorBox : public EkControlContent {
  public:
    explicit EkColorBox(EkControl* parent, EkString id = {}, EkContentDataRef content = {},
                        bool stretches = true);

    EkStdColor colorIndex = EkStdColor::Shape;
    EkColor ownColor; // in place of that one unless its alpha is 0
    uint8_t alpha = 255;
    int radius = 0; // of the corners
    int margin = 0;

    EkPoint GetContentSize() override;
    void Paint(EkDrawer& drawer) override;
};
