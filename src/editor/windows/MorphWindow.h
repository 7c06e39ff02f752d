#pragma once

#include "editor/windows/SlotMorph.h"
#include "gui/EkWindow.h"

// A field whose corners are the slots A to D. Wherever the handle is dragged, their settings are mixed.
class MorphWindow final : public EkWindow {
  public:
    MorphWindow(EkControl& owner, EkHarvonelAudioEffectPlugin& plugin);

    // The settings from before the window was opened.
    const std::shared_ptr<const LimiterSettings>& GetBefore() const { return before; }

    void Paint(EkDrawer& drawer) override;
    bool OnSystemEvent(const EkSystemEvent& event) override;
    EkStdCursor GetCursorAt(EkPoint point, const EkCursor*& custom) override;

  private:
    EkPoint GetSpan() const; // of the handle's centre, in pixels
    EkPoint GetHandle() const;
    bool IsOnHandle(EkPoint point) const;
    void MoveHandle(EkPoint to);

    EkHarvonelAudioEffectPlugin& plugin;
    const std::shared_ptr<const LimiterSettings> before;
    SlotMorph morph;
    EkPointF place{0.5, 0.5}; // 0..1
    bool isDragging = false, isMixing = false;
    EkPoint grabOffset;                // from the handle to the mouse
    EkEvent<EkOnNotifyParams> onMoved; // mixes once for all moves of a pump
};

// Opens it, and settles what becomes of the result.
void ShowMorphWindow(EkHarvonelAudioEffectPlugin& plugin, EkControl& owner);
