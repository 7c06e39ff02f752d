/*
 * Measures loudness from the power of short hops: the last four make a block, and a gate derived
 * from the non-silent blocks decides which of the remembered ones count. Reset leaves the old
 * entries in both rings, as they are overwritten before the counts let them be read.
 */
#include "dsp/EkAudioIntegratedLoudnessComputer.h"

#include "dsp/FloatKernels.h"

#include <algorithm>
#include <numeric>

namespace {
constexpr size_t rememberedBlocks = 36000;
constexpr double silence = 1.1724653045822964e-07;   // -70 LUFS
constexpr double relativeGate = 0.15848931924611134; // -8 dB
} // namespace

EkAudioIntegratedLoudnessComputer::EkAudioIntegratedLoudnessComputer() : blocks(rememberedBlocks) {}

void EkAudioIntegratedLoudnessComputer::Reset() {
    hopCount = blockCount = 0;
    loudSum = loudCount = power = 0;
}

void EkAudioIntegratedLoudnessComputer::AddHop(double hopPower) {
    hops[hopCount++ % HopsPerBlock] = hopPower;
    if (hopCount < HopsPerBlock) return;
    const double block = std::accumulate(hops, hops + HopsPerBlock, 0.0) / HopsPerBlock;
    blocks[blockCount++ % rememberedBlocks] = block;
    if (block > silence) {
        loudSum += block;
        ++loudCount;
    }
    // A mean of 0.01 puts the gate at 0.00158. The mean includes blocks that the ring has since
    // dropped.
    const double gate = loudCount > 0 ? std::max(relativeGate * loudSum / loudCount, silence) : silence;
    power = MeanAbove(blocks.data(), int(std::min(blockCount, rememberedBlocks)), gate);
}
