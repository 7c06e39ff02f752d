/*
 * Counts in the sound and lets the display fetch the results without a lock on either side.
 * Samples and Gain merge each block into an extreme and its number of frames, which Take swaps for
 * an empty one. For loudness, the sound is also cut into pieces, weighted and summed, and each
 * finished 10 ms goes into a ring for TakeHop. That ring allows one writer and one reader.
 */
#include "graphs/meters/MeterCounter.h"

#include "dsp/FloatKernels.h"

#include <algorithm>
#include <climits>
#include <cmath>
#include <functional>

struct MeterCounter::Loudness {
    // About 41 s at 100 hops a second. It must be a power of two, so that the remainder still fits
    // when the unsigned indices wrap.
    static constexpr unsigned Capacity = 4096;

    // High rates need several pieces for 10 ms.
    explicit Loudness(double sampleRate)
        : piecesPerHop(
              std::max(int(std::ceil(sampleRate / HopsPerSecond / WeightedEnergy::LongestPiece)), 1)),
          energy(KWeighting(sampleRate), int(std::lround(sampleRate / HopsPerSecond / piecesPerHop))) {}

    void Add(const float* const* channels, int count, int frames, bool measuresPlain);
    void AddPiece(int count, bool measuresPlain);
    void FinishHop();

    // Stands before `energy`, whose initialiser divides by it. At 48000 Hz the pieces of a hop
    // make up 480 frames.
    const int piecesPerHop;
    const WeightedEnergy energy;
    WeightedEnergy::State states[MaximumChannels];
    float sound[MaximumChannels][WeightedEnergy::LongestPiece]; // of the present piece
    int position = 0, pieces = 0;                               // in the piece, in the hop
    double weighted = 0, plain = 0;

    Hop hops[Capacity];
    // The sound writes only `written`, the reader only `taken`; their difference is the number of
    // hops waiting.
    std::atomic<unsigned> written{0}, taken{0};
};

MeterCounter::MeterCounter(double sampleRate, bool countsLoudness)
    : loudness(countsLoudness ? std::make_unique<Loudness>(sampleRate) : nullptr) {}
MeterCounter::~MeterCounter() = default;

// Tries again if Take or another block came between: the failed exchange loads the present state
// into `old`, and the sum is made anew from it.
template <class Better> void MeterCounter::Add(Shared& shared, float value, int frames, Better better) {
    Extreme old = shared.load(std::memory_order_relaxed), sum;
    do {
        // An empty entry takes any value. Otherwise its 0 would count as the smallest gain and
        // hide the real one.
        const bool replaces = old.frames == 0 || better(value, old.value);
        // Adds in 64 bits and stops at INT_MAX, as nobody may fetch for a long time.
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
    const int length = energy.GetPieceLength();
    for (int done = 0; done < frames;) {
        // Blocks need not match pieces: with pieces of 480 and 400 frames waiting, a block of 200
        // gives 80 to this piece and 120 to the next.
        const int now = std::min(frames - done, length - position);
        for (int c = 0; c < count; ++c) std::copy_n(channels[c] + done, now, sound[c] + position);
        done += now;
        position += now;
        if (position == length) AddPiece(count, measuresPlain);
    }
}

void MeterCounter::Loudness::AddPiece(int count, bool measuresPlain) {
    const int length = energy.GetPieceLength();
    // An odd last channel is paired with itself but counted once: three channels go as 0 with 1,
    // then 2 with 2.
    for (int c = 0; c < count; c += 2) {
        // Two channels at once cost as much as one.
        const float* const pair[2] = {sound[c], sound[std::min(c + 1, count - 1)]};
        double energies[2] = {};
        energy.Add(states + c, pair, energies);
        for (int i = 0; i < std::min(count - c, 2); ++i) {
            const double weight = c + i < 3 ? 1 : 1.41;
            weighted += weight * energies[i];
            if (measuresPlain) plain += weight * SumSquares(pair[i], length);
        }
    }
    position = 0;
    if (++pieces == piecesPerHop) FinishHop();
}

void MeterCounter::Loudness::FinishHop() {
    if (!std::isfinite(weighted + plain)) {
        // The filters would never forget it.
        for (WeightedEnergy::State& state : states) state = {};
        weighted = plain = 0;
    }
    const unsigned index = written.load(std::memory_order_relaxed);
    // If the ring is full, the new hop is dropped and the waiting ones stay. The acquire ensures
    // that the reader has finished with a slot before it is overwritten.
    if (index - taken.load(std::memory_order_acquire) < Capacity) {
        const double frames = pieces * energy.GetPieceLength();
        hops[index % Capacity] = {float(weighted / frames), float(plain / frames)};
        // Released after the hop is stored, so whoever sees the new index also sees the whole hop.
        written.store(index + 1, std::memory_order_release);
    }
    pieces = 0;
    weighted = plain = 0;
}

bool MeterCounter::TakeHop(Hop& hop) {
    if (!loudness) return false;
    const unsigned index = loudness->taken.load(std::memory_order_relaxed);
    if (index == loudness->written.load(std::memory_order_acquire)) return false;
    hop = loudness->hops[index % Loudness::Capacity];
    // Gives the slot back only once it has been copied.
    loudness->taken.store(index + 1, std::memory_order_release);
    return true;
}
