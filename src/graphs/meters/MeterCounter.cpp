#include "graphs/meters/MeterCounter.h"

#include "dsp/FloatKernels.h"

#include <algorithm>
#include <climits>
#include <cmath>
#include <functional>

struct MeterCounter::Loudness {
    static constexpr unsigned Capacity = 4096;

    explicit Loudness(double sampleRate)
        : weighting(sampleRate), hopLength(std::max(int(std::lround(sampleRate / HopsPerSecond)), 1)) {}

    void Add(const float* const* channels, int count, int frames, bool measuresPlain);
    void FinishHop();

    const KWeighting weighting;
    const int hopLength;
    EkLoudnessPrefilter states[MaximumChannels / 2];
    int position = 0; // in the present hop
    double weighted = 0, plain = 0;

    Hop hops[Capacity];
    std::atomic<unsigned> written{0}, taken{0};
};

MeterCounter::MeterCounter(double sampleRate, bool countsLoudness)
    : loudness(countsLoudness ? std::make_unique<Loudness>(sampleRate) : nullptr) {}
MeterCounter::~MeterCounter() = default;

template <class Better> void MeterCounter::Add(Shared& shared, float value, int frames, Better better) {
    Extreme old = shared.load(std::memory_order_relaxed), sum;
    do {
        const bool replaces = old.frames == 0 || better(value, old.value);
        sum = {replaces ? value : old.value, int(std::min(int64_t(old.frames) + frames, int64_t(INT_MAX)))};
    } while (!shared.compare_exchange_weak(old, sum, std::memory_order_relaxed));
}

void MeterCounter::Samples(const float* const* channels, int count, int frames) {
    count = std::min(count, MaximumChannels);
    for (int c = 0; c < count; ++c) {
        // One broken sample must not fill the bar for ever.
        const float peak = PeakAbs(channels[c], frames);
        Add(peaks[c], std::isfinite(peak) ? peak : 0, frames, std::greater<float>());
    }
    if (loudness) loudness->Add(channels, count, frames, measuresPlain.load(std::memory_order_relaxed));
}

void MeterCounter::Gain(int channel, double lowest, int frames) {
    if (channel < MaximumChannels)
        Add(gains[channel], std::isfinite(lowest) ? float(lowest) : 1, frames, std::less<float>());
}

void MeterCounter::Loudness::Add(const float* const* channels, int count, int frames, bool measuresPlain) {
    float filtered[2][256];
    float* const outputs[2] = {filtered[0], filtered[1]};
    for (int done = 0; done < frames;) {
        const int now = std::min({frames - done, hopLength - position, int(std::size(filtered[0]))});
        for (int c = 0; c < count; c += 2) {
            // Two channels at once cost as much as one.
            const int pair = std::min(count - c, 2);
            const float* const inputs[2] = {channels[c] + done, channels[c + pair - 1] + done};
            if (pair == 2)
                weighting.Process(states[c / 2], inputs, outputs, now);
            else
                weighting.Process(states[c / 2], inputs[0], outputs[0], now);
            for (int i = 0; i < pair; ++i) {
                const double weight = c + i < 3 ? 1 : 1.41;
                weighted += weight * SumSquares(filtered[i], now);
                if (measuresPlain) plain += weight * SumSquares(inputs[i], now);
            }
        }
        done += now;
        position += now;
        if (position == hopLength) FinishHop();
    }
}

void MeterCounter::Loudness::FinishHop() {
    if (!std::isfinite(weighted + plain)) {
        // The filters would never forget it.
        for (EkLoudnessPrefilter& state : states) state.FreeStates();
        weighted = plain = 0;
    }
    const unsigned index = written.load(std::memory_order_relaxed);
    if (index - taken.load(std::memory_order_acquire) < Capacity) {
        hops[index % Capacity] = {float(weighted / hopLength), float(plain / hopLength)};
        written.store(index + 1, std::memory_order_release);
    }
    position = 0;
    weighted = plain = 0;
}

bool MeterCounter::TakeHop(Hop& hop) {
    if (!loudness) return false;
    const unsigned index = loudness->taken.load(std::memory_order_relaxed);
    if (index == loudness->written.load(std::memory_order_acquire)) return false;
    hop = loudness->hops[index % Loudness::Capacity];
    loudness->taken.store(index + 1, std::memory_order_release);
    return true;
}
