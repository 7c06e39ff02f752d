/*
 * An EkStyle that depends on no resources: pictures and cursors are null, each font is the default
 * one, and the rest follows from a control's type, caption, size and state. Its one field is set
 * at construction and stays, so an object can serve any number of controls.
 */
#pragma once

#include "gui/EkStyle.h"

// Flat and grey, without any pictures: the look when no other can be loaded.
class PlainStyle final : public EkStyle {
  public:
    explicit PlainStyle(int border = 1) : border(border) {}

    // Callers must cope with null, here for whatever icon they ask.
    const EkBitmap* GetIcon(EkStdIcon, const EkControl*, uint8_t) override { return nullptr; }
    const EkBitmap* GetBitmap(EkStdBitmap, const EkControl*, uint8_t) override { return nullptr; }
    const EkCursor* GetCursor(EkStdCursor, const EkControl*, uint8_t) override { return nullptr; }
    EkFont& GetFont(EkStdFont, const EkControl*, uint8_t) override { return EkFont::GetDefault(); }
    EkColor GetStateColor(EkStdColor color, const EkControl* control, uint8_t state) override;
    uint8_t GetStateAlpha(uint8_t state) override;
    int GetStdSize(EkStdSize size) override;
    uint8_t GetTextShadowAlpha(const EkControl&) override { return 0; }

    int AddBorders(const EkControl& control, bool vertical, int length) override;
    int RemoveBorders(const EkControl& control, bool vertical, int length) override;
    EkPoint ComputeControlSize(const EkControl& control, EkPoint content) override;
    EkPoint GetMinimalControlSize(const EkControl& control) override;
    EkPoint GetDefaultControlSize(const EkControl& control) override;
    EkPoint GetCaptionArea(const EkControl& control) override;
    void ComputeClientRect(const EkControl& control, EkRect& area, EkRect& client) override;
    bool HitTestControl(const EkControl& control, EkPoint point) override;
    bool HitTestCaption(const EkControl& control, EkPoint point) override;
    // Nothing to prepare, as painting reads what it needs from the control.
    void PrepareControl(EkControl&) override {}

    void PaintControl(EkControl& control, EkDrawer& drawer) override;

  private:
    // Measure with this instead of `border`, since some types of control have none.
    int GetBorder(const EkControl& control) const;
    int GetCaptionHeight(const EkControl& control) const;
    // `area` is the whole control, starting at 0, 0; the mark goes to its left end.
    void PaintMark(const EkControl& control, EkDrawer& drawer, const EkRect& area);
    void PaintValue(const EkControl& control, EkDrawer& drawer, const EkRect& area);

    const int border; // pixels on each side, of controls that have a background
};
