#pragma once

#include "foundation/EkEnumerations.h"
#include "foundation/EkEvent.h"
#include "foundation/EkRect.h"
#include "graphics/EkColor.h"
#include "graphics/EkCursor.h"
#include "graphics/EkFont.h"

class EkAlphaMask;
class EkControl;
class EkDrawer;
struct EkSystemEvent;

// How controls look and how much room their borders and captions take. One for all windows, unless a window
// has its own. `state` has the bits of DrawerStyle::DrawState.
class EkStyle : public EkEventTarget {
  public:
    // Null where the style has no such picture.
    virtual const EkBitmap* GetIcon(EkStdIcon icon, const EkControl* control, uint8_t state) = 0;
    virtual const EkBitmap* GetBitmap(EkStdBitmap bitmap, const EkControl* control, uint8_t state) = 0;
    // Null: the pointer that the window system has for it.
    virtual const EkCursor* GetCursor(EkStdCursor cursor, const EkControl* control, uint8_t state) = 0;
    virtual EkFont& GetFont(EkStdFont font, const EkControl* control, uint8_t state) = 0;
    virtual EkColor GetStateColor(EkStdColor color, const EkControl* control, uint8_t state) = 0;
    // How opaque pictures are in a state.
    virtual uint8_t GetStateAlpha(uint8_t state) = 0;
    virtual int GetStdSize(EkStdSize size) = 0;
    virtual uint8_t GetTextShadowAlpha(const EkControl& control) = 0;

    virtual int ScaleX(int value) { return value; }
    virtual int ScaleY(int value) { return value; }

    // Between a control's extent and that of its contents.
    virtual int AddBorders(const EkControl& control, bool vertical, int length) = 0;
    virtual int RemoveBorders(const EkControl& control, bool vertical, int length) = 0;
    virtual EkPoint ComputeControlSize(const EkControl& control, EkPoint content) = 0;
    virtual EkPoint GetMinimalControlSize(const EkControl& control) = 0;
    virtual EkPoint GetDefaultControlSize(const EkControl& control) = 0;
    // Of a collapsed control.
    virtual EkPoint GetCaptionArea(const EkControl& control) = 0;
    // `area` is what the mouse hits, `client` where children lie.
    virtual void ComputeClientRect(const EkControl& control, EkRect& area, EkRect& client) = 0;
    virtual bool HitTestControl(const EkControl& control, EkPoint point) = 0;
    virtual bool HitTestCaption(const EkControl& control, EkPoint point) = 0;
    virtual void OffsetPressedContent(const EkControl& /*control*/, EkRect& /*area*/) {}
    // Leaves the mask empty for a rectangular window.
    virtual void GetWindowShape(const EkControl& /*window*/, EkAlphaMask& /*shape*/) {}

    // Surround what a style keeps with a control.
    virtual void PrepareControl(EkControl& control) = 0;
    virtual void ReleaseControl(EkControl& /*control*/) {}
    virtual bool PreviewSystemEvent(EkControl& /*control*/, const EkSystemEvent& /*event*/) { return false; }

    virtual void PaintControl(EkControl& control, EkDrawer& drawer) = 0;

    // ---- Parts of controls ----
    // Here they are plain and flat. All paint in the drawer's state, which the caller sets for rows.

    // The position that lies at a column of a slider: 0..1, beyond that next to it.
    virtual double GetTrackerValueAt(const EkControl& tracker, int x);
    // Empty where there is none, or no room for it.
    virtual EkRect GetTrackerValueButtonRect(const EkControl& tracker);
    struct ScrollBarSizes {
        int arrow;      // the length of each, 0 without them
        int leastThumb; // the length of the shortest one
    };
    virtual ScrollBarSizes GetScrollBarSizes(const EkControl& scrollBar);
    // The box of a row in a list or tree.
    virtual void PaintCheckBox(EkDrawer& drawer, EkCheckBoxState state, const EkRect& area);
    // Of rows in lists, trees and menus. `current`: the one that the keys move.
    virtual void PaintItemBackground(const EkControl& control, EkDrawer& drawer, const EkRect& area,
                                     bool selected, bool current);
    virtual void PaintTreeExpander(const EkControl& tree, EkDrawer& drawer, const EkRect& area,
                                   bool expanded);
    virtual void PaintTreeLine(const EkControl& tree, EkDrawer& drawer, EkPoint from, EkPoint to);
    virtual void PaintTab(const EkControl& tabs, EkDrawer& drawer, const EkRect& area, bool selected);
    virtual void PaintMenuBarItem(const EkControl& bar, EkDrawer& drawer, const EkRect& area, bool selected);
    // `upright`: between columns.
    virtual void PaintSplitterBar(const EkControl& splitter, EkDrawer& drawer, const EkRect& area,
                                  bool upright, bool pressed);
};
