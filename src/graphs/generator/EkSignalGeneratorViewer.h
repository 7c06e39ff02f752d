#pragma once

#include "dsp/EkSignalGenerator.h"
#include "gui/EkControl.h"

// Shows one period of a generator. Where a phase is bound, it is dragged sideways.
class EkSignalGeneratorViewer : public EkControl {
  public:
    // The generator belongs to the owner.
    EkSignalGeneratorViewer(EkControl* parent, EkString id, EkSignalGenerator& generator);

    // Of the generator's settings, -1..1. Null: only shows. Posts OnChange; the owner updates the generator.
    void BindPhase(double* newPhase);
    EkEvent<EkOnItemParams<bool>> OnEdit; // a drag begins (true) and ends

    EkPoint GetContentSize() override { return {1, ScaleY(92)}; }
    int GetPlasticFlags() override { return StretchesX | StretchesY; }
    void Paint(EkDrawer& drawer) override;
    bool OnSystemEvent(const EkSystemEvent& event) override;
    EkStdCursor GetCursorAt(EkPoint point, const EkCursor*& custom) override;

  private:
    void SetPhase(double newPhase);
    void EndDrag();

    EkSignalGenerator& generator;
    double* phase = nullptr;
    bool isDragged = false;
    EkPoint start;
};
