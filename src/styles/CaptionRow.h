#pragma once

#include "foundation/EkObject.h"
#include "gui/EkControlPointer.h"

#include <array>

struct CaptionTexture;

// The buttons in the caption of a control: Close, Maximize, Minimize, Collapse, Help, then its own. They lie
// on a panel that fills the caption and belongs to the control. The row itself is attached to the control.
class CaptionRow final : public EkObject {
  public:
    // Null before the first update.
    static CaptionRow* Find(EkControl& control);
    // Brings place and buttons up to date. Without a texture there is no caption, and the row is hidden.
    static void Update(EkControl& control, const CaptionTexture* caption);
    static void Release(EkControl& control);
    // That of a caption whose text stands beside its buttons.
    static int ComputeWidth(const EkControl& control, const CaptionTexture& caption);

    explicit CaptionRow(EkControl& control);
    EkControl* GetPanel() const { return panel; }

  private:
    void UpdateButtons(EkControl& control);

    EkControlPointer panel;
    std::array<EkControlPointer, 5> buttons;
};
