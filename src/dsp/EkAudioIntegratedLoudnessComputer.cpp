#include "dsp/EkAudioIntegratedLoudnessComputer.h"

#include "dsp/FloatKernels.h"

#include <algorithm>
#include <iterator>

namespace {
constexpr size_t rememberedBlocks = 36000;
constexpr double silence = 1.1724653045822964e-07;   // -70 LUFS
constexpr double relativeGate = 0.15848931924611134; // -8 dB
} // namespace

void EkAudioIntegratedLoudnessComputer::Prepare(double sampleRate, int newChannelCount) {
    weighting = KWeighting(sampleRate);
    channelCount = std::clamp(newChannelCount, 1, MaximumChannels);
    hopLength = std::max(int(0.4 * sampleRate) / HopsPerBlock, 1);
    blocks.resize(rememberedBlocks);
    Reset();
}

void EkAudioIntegratedLoudnessComputer::Reset() {
    std::fill(std::begin(channels), std::end(channels), Channel());
    std::fill(std::begin(hops), std::end(hops), 0.0);
    blockCount = 0;
    loudSum = loudCount = 0;
    power.store(0, std::memory_order_relaxed);
}

void EkAudioIntegratedLoudnessComputer::FeedChannel(int index, const float* samples, int frames) {
    if (index >= channelCount) return;
    const double weight = index < 3 ? 1 : 1.41; // what comes from behind seems louder
    Channel& channel = channels[index];
    float weighted[256];
    while (frames > 0) {
        const int now = std::min({frames, hopLength - channel.position, int(std::size(weighted))});
        weighting.Process(channel.state, samples, weighted, now);
        double& energy = hops[channel.hop % PendingHops];
        if (index == 0 && channel.position == 0) energy = 0;
        energy += weight * SumSquares(weighted, now);
        channel.position += now;
        if (channel.position == hopLength) {
            channel.position = 0;
            if (index == channelCount - 1) FinishHop(channel.hop);
            ++channel.hop;
        }
        samples += now;
        frames -= now;
    }
}

void EkAudioIntegratedLoudnessComputer::FinishHop(unsigned hop) {
    if (hop < HopsPerBlock - 1) return;
    double block = 0;
    for (unsigned i = 0; i < HopsPerBlock; ++i) block += hops[(hop - i) % PendingHops];
    block /= HopsPerBlock * hopLength;

    blocks[blockCount++ % rememberedBlocks] = block;
    if (block > silence) {
        loudSum += block;
        ++loudCount;
    }
    const double gate = loudCount > 0 ? std::max(relativeGate * loudSum / loudCount, silence) : silence;
    power.store(MeanAbove(blocks.data(), int(std::min(blockCount, rememberedBlocks)), gate),
                std::memory_order_relaxed);
}
