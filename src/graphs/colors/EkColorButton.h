#pragma once

#include "controls/EkButton.h"
#include "graphs/colors/BoundColor.h"

// A button that shows a colour.
class EkColorButton : public EkButton {
  public:
    explicit EkColorButton(EkControl* parent, EkString id = {}, BoundColor color = {});

    EkColor GetColor() const { return color.Get(); }
    void SetColor(EkColor newColor);
    void BindColor(BoundColor newColor);

    void LoadFromXML(const EkXMLItem& element) override;
    EkPoint GetContentSize() override { return {ScaleX(32), ScaleY(16)}; }
    void Paint(EkDrawer& drawer) override;
    bool StoreState(EkXMLItem& element) override;
    void LoadState(const EkXMLItem& element) override;

  private:
    BoundColor color;
};

// Lets the user choose the colour in a window. Posts OnChange at each step there, and when it is cancelled.
class EkColorSelectButton : public EkColorButton {
  public:
    using EkColorButton::EkColorButton;
    void Click(EkPoint point) override;
};
