#pragma once

#include "gui/EkControlContent.h"

// A banner: a content on a gradient from top to bottom, with lines at its edges if they are asked for. Posts
// OnChange when it is pressed.
class EkPanelGradient : public EkStatic {
  public:
    EkPanelGradient(EkControl* parent, EkString id, EkContentDataRef content);

    struct Shade {
        int index = -1;   // EkStdColor; -1 for no line
        float factor = 1; // of its brightness
        EkColor own{};    // in place of both, unless it is transparent
    };
    Shade top{int(EkStdColor::Light)}, bottom{int(EkStdColor::Dark)};
    Shade leftLine, rightLine, topLine, bottomLine;

    void Paint(EkDrawer& drawer) override;
    bool OnSystemEvent(const EkSystemEvent& event) override;
    EkStdCursor GetCursorAt(EkPoint point, const EkCursor*& custom) override;

  protected:
    EkPanelGradient(EkControl* parent, EkString id, EkContentDataRef content, EkColor top, EkColor bottom,
                    int border);
};

// With white text.
class EkPanelGradientRed : public EkPanelGradient {
  public:
    EkPanelGradientRed(EkControl* parent, EkString id, EkContentDataRef content)
        : EkPanelGradient(parent, std::move(id), std::move(content), 0xFF802020, 0xFF400000, 5) {}
};

class EkPanelGradientBlack : public EkPanelGradient {
  public:
    EkPanelGradientBlack(EkControl* parent, EkString id, EkContentDataRef content, bool bordered = true)
        : EkPanelGradient(parent, std::move(id), std::move(content), 0xFF404040, 0xFF000000,
                          bordered ? 8 : -1) {}
};
