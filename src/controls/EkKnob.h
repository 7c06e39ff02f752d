#pragma once

#include "controls/EkControlValue.h"

// A dial that is turned by dragging up and down; the text lies on it.
class EkRotator : public EkControlValue {
  public:
    explicit EkRotator(EkControl* parent, EkString id = {}, EkEditedValue value = {});

    bool OnSystemEvent(const EkSystemEvent& event) override;
    EkStdCursor GetCursorAt(EkPoint point, const EkCursor*& custom) override;
    void StoreHelp(EkXMLItem& element) const override;
};

// A dial with its label and its value beside it.
class EkKnob : public EkRotator {
  public:
    explicit EkKnob(EkControl* parent, EkString id = {}, EkEditedValue value = {});

    void SetLabelContent(EkContentDataRef content);

    EkPoint GetContentSize() override;
    void Actualise() override;
    int GetPlasticFlags() override { return StretchesX; }
    void Paint(EkDrawer& drawer) override;

  protected:
    bool IsInTextArea(EkPoint point) override;

  private:
    // In bold, unless the knob has a font of its own.
    const EkContentData& GetLabel();

    EkContentDataRef label;
    bool hasOwnFont = false;
};
