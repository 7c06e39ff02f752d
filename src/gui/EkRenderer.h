#pragma once

#include "foundation/EkRect.h"

class EkBitmap;
class EkControl;

// Brings controls into the bitmap of their window.
//
// A control with children keeps a picture of itself without them: a child that is painted again takes what
// lies behind it from there, so nothing else is painted. Controls of type Empty draw nothing; what is behind
// them belongs to the next ancestor that does.
class EkRenderer {
  public:
    // Adds to what is dirty; false when that covered it already.
    static bool InvalidateArea(EkControl& control, const EkRect& area);
    // Parents come before their children, and later children lie above earlier ones.
    static void PaintControl(EkControl& control, const EkRect& area);
    static void ReleaseControl(EkControl& control);

  private:
    static bool MakePicture(EkControl& control);
    static void PaintInto(EkControl& control, EkBitmap& target, EkPoint origin, const EkRect& area);
};
