#pragma once

// Takes what a meter shows, from the audio thread: no waiting, no allocation. Whoever has something to show
// keeps a pointer that may be null, and changes it under the processing lock.
class MeterSink {
  public:
    virtual void Samples(const float* const* channels, int count, int frames) = 0;
    // The lowest of so many frames; 1 changes nothing.
    virtual void Gain(int channel, double lowest, int frames) = 0;

  protected:
    ~MeterSink() = default;
};
