#pragma once

#include "dsp/WeightedEnergy.h"
#include "plugin/MeterSink.h"

#include <atomic>
#include <memory>

// Sits in the sound and only counts; the meters make the rest of it, at their own pace. Made anew for each
// sample rate.
class MeterCounter final : public MeterSink {
  public:
    static constexpr int MaximumChannels = 8;

    // The energy of each 10 ms is kept only for meters of loudness.
    MeterCounter(double sampleRate, bool countsLoudness);
    ~MeterCounter();

    // ---- For the meters ----

    // The largest or smallest value of so many frames; 0 frames: nothing came.
    struct Extreme {
        float value = 0;
        int frames = 0;
    };
    // Since the last call.
    Extreme TakePeak(int channel) { return Take(peaks[channel]); }
    Extreme TakeGain(int channel) { return Take(gains[channel]); }

    // 10 ms of all channels together, as a mean square. What comes from behind counts more.
    struct Hop {
        float weighted = 0; // by the frequency weighting
        float plain = 0;    // not measured while the weighting is on
    };
    static constexpr int HopsPerSecond = 100;
    // The next one that nobody has taken. The last 40 s wait.
    bool TakeHop(Hop& hop);
    // Measures only `weighted` unless told otherwise.
    std::atomic<bool> measuresPlain{false};

    // ---- For the sound ----

    void Samples(const float* const* channels, int count, int frames) override;
    void Gain(int channel, double lowest, int frames) override;

  private:
    struct Loudness;
    using Shared = std::atomic<Extreme>; // both at once, or a level would fall without its sound
    static_assert(Shared::is_always_lock_free);

    static Extreme Take(Shared& shared) { return shared.exchange({}, std::memory_order_relaxed); }
    template <class Better> static void Add(Shared& shared, float value, int frames, Better better);

    Shared peaks[MaximumChannels], gains[MaximumChannels];
    const std::unique_ptr<Loudness> loudness;
};
