#pragma once

// Takes what a meter shows, from the audio thread: no waiting, no allocation. Whoever has something to show
// keeps a pointer that may be null, and changes it under the processing lock.
class MeterSink {
  public:
    // The largest level or the lowest gain of so many frames.
    virtual void Peak(int channel, double value, int frames) = 0;
    virtual void Samples(int channel, const float* samples, int frames) = 0;

  protected:
    ~MeterSink() = default;
};
