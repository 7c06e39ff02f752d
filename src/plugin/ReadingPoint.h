#pragma once

#include "plugin/LatencyDelay.h"

#include <span>

// Where the delays of a few channels are read. A new place fades in, so that nothing clicks, as soon as there
// is sound.
class ReadingPoint {
  public:
    // The first place after this is taken at once.
    void Reset(double sampleRate);
    // So many samples back. While a fade runs, the next one waits for its end.
    void MoveTo(int samples);
    // The scratch memory holds a block.
    void Read(std::span<const LatencyDelay> delays, float* const* outputs, float* scratch, int frames);

    // Reads what was written last, as it is.
    bool IsNow() const { return started && place == 0 && before == 0 && wanted == 0; }
    // Equal points read equal sound.
    bool operator==(const ReadingPoint&) const = default;

  private:
    int place = 0, before = 0, wanted = 0; // samples; before = place when nothing fades
    int faded = 0, fadeLength = 1;         // frames
    bool started = false;
};
