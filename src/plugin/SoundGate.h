#pragma once

#include <atomic>

// Lets the sound fade out before it is interrupted, and in again when there is new one: a step would click.
class SoundGate {
  public:
    // --- Whoever interrupts, on any thread. Several may do so at once.

    void Close() { ++interruptions; }
    void Open() { --interruptions; }
    bool IsShut() const { return shut; }

    // --- Where sound runs.

    // New sound takes so many frames to arrive. Until then a shut gate stays shut.
    void AwaitSound(int frames) { silence = frames; }
    void Process(float* const* sound, int channels, int frames, double sampleRate);

  private:
    std::atomic<int> interruptions{0};
    std::atomic<bool> shut{false};
    float gain = 1;
    int silence = 0; // frames that are still to come before the gate rises
};
