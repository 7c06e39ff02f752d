#include "effect/EkAudioEffectPluginToAudioPluginMultiBandAdapter.h"

#include "dsp/FloatKernels.h"

#include <cmath>

using MultiBand = EkAudioEffectPluginToAudioPluginMultiBandAdapter;

// One part of a block. Both limiting stages and the split work in place.
void MultiBand::Process(const float* const* inputs, float* const* outputs, int frames) {
    SplitBands(inputs, frames);
    for (int c = 0; c < channels; ++c) std::fill_n(outputs[c], frames, 0.0f);
    for (int i = 0; i < GetBandCount(); ++i) {
        const Band& band = bands[i];
        AdjustInput(i, frames);
        using Output = EkDynamicsAudioEffectPlugin::Output;
        band.engine->SetOutput(LoadShared(band.muted)      ? Output::Silent
                               : LoadShared(band.bypassed) ? Output::Delayed
                                                           : Output::Processed);
        band.engine->Process(sound[i], sound[i], frames);
        for (int c = 0; c < channels; ++c) AddFloats(outputs[c], sound[i][c], frames);
    }
    AdjustOutput(outputs, frames);
    if (LoadShared(masterEnabled)) master->Process(outputs, outputs, frames);
}

void MultiBand::SplitBands(const float* const* inputs, int frames) {
    const float* const pair[MaximumChannels] = {inputs[0], channels > 1 ? inputs[1] : nullptr};
    split.Process(pair, sound, frames);
    if (LoadShared(expandedBand) < 0) return;
    // All bands together are the whole sound, with the latency and the phase that the others expect.
    for (int c = 0; c < channels; ++c) {
        for (int i = 1; i < GetBandCount(); ++i) AddFloats(sound[0][c], sound[i][c], frames);
        for (int i = 1; i < GetBandCount(); ++i) std::copy_n(sound[0][c], frames, sound[i][c]);
    }
}

void MultiBand::AdjustInput(int index, int frames) {
    Band& band = bands[index];
    const auto [gain, step] = band.gainRamp.Next(
        inputGain.EffectiveValue() + temporaryGain.EffectiveValue() + band.gain.EffectiveValue(), frames);
    for (int c = 0; c < channels; ++c) CopyWithGainRamp(sound[index][c], sound[index][c], frames, gain, step);

    const float from = band.lastPanorama, to = float(band.panorama.EffectiveValue());
    band.lastPanorama = to;
    if (channels == 2 && (from != 0 || to != 0))
        PanStereo(sound[index][0], sound[index][1], frames, from, (to - from) / float(frames));
}

void MultiBand::AdjustOutput(float* const* sum, int frames) {
    const auto [gain, step] = outputRamp.Next(
        outputGain.EffectiveValue() + outputCompensation - temporaryGain.EffectiveValue(), frames);
    for (int c = 0; c < channels; ++c) CopyWithGainRamp(sum[c], sum[c], frames, gain, step);
}

void MultiBand::ProcessOutputChannel(float* samples, int frames, int) { split.AlignPhase(samples, frames); }

void MultiBand::InitProcessing_LockedPart() {
    const Format& format = GetFormat();
    effectContext.midSide = format.mode == EkChannelMode::Mid || format.mode == EkChannelMode::Side ||
                            format.mode == EkChannelMode::MidSide;
    channels = std::min(format.engineChannels, MaximumChannels);
    storage.assign(size_t(MaximumBands * channels * effectBlockSize), 0.0f);
    float* next = storage.data();
    for (auto& band : sound) {
        band[1] = nullptr;
        for (int c = 0; c < channels; ++c) band[c] = std::exchange(next, next + effectBlockSize);
    }

    master->ApplyProcessingFormat(channels, format.engineRate);
    for (Band& band : bands) band.engine->ApplyProcessingFormat(channels, format.engineRate);
    DesignLinearPhase();
    split.Reset();
    marks = ~0u;
    ApplyPendingChanges();

    const double before = inputGain.EffectiveValue() + temporaryGain.EffectiveValue();
    for (Band& band : bands) {
        band.gainRamp.Reset(before + band.gain.EffectiveValue());
        band.lastPanorama = float(band.panorama.EffectiveValue());
    }
    outputRamp.Reset(outputGain.EffectiveValue() + outputCompensation - temporaryGain.EffectiveValue());
}

void MultiBand::ApplyPendingChanges() {
    if (marks.load(std::memory_order_relaxed)) {
        if (marks.exchange(0) & LimitsMark) UpdateSplit();
        UpdateBalance();
    }
    master->ApplyPendingChanges();
    for (int i = 0; i < GetBandCount(); ++i) bands[i].engine->ApplyPendingChanges();
}

BandSplit::Settings MultiBand::GetSplitSettings() const {
    BandSplit::Settings settings{GetBandCount(), {}, GetFormat().engineRate, crossoverType, fixedQ};
    for (int i = 0; i < settings.bandCount - 1; ++i)
        settings.frequencies[i] = std::pow(10, limits[i].EffectiveValue());
    return settings;
}

// Linear-phase filters take too long for a block. An offline render waits for them, so that each bounce is
// the same.
void MultiBand::UpdateSplit() {
    if (!split.IsLinearPhase())
        split.Design(GetSplitSettings());
    else if (GetFormat().offline)
        DesignLinearPhase();
    else if (!linearPhaseWanted.exchange(true))
        onLinearPhaseWanted.PostFromAudio({});
}

void MultiBand::DesignLinearPhase() {
    linearPhaseWanted = false;
    std::unique_ptr<BandSplit::LinearPhase> fresh;
    if (linearPhase && GetBandCount() > 1)
        fresh = std::make_unique<BandSplit::LinearPhase>(GetSplitSettings());
    EkSynchronizerGuard processing(processingLock);
    split.Exchange(fresh);
}

int MultiBand::GetLatency() const {
    int lookAhead = 0;
    for (int i = 0; i < GetBandCount(); ++i) lookAhead = std::max(lookAhead, bands[i].engine->GetLatency());
    // The host counts whole samples of its own rate.
    const int latency = lookAhead + split.GetLatency(), factor = GetFormat().factor;
    return latency + (factor - (latency + GetFilterLatency()) % factor) % factor;
}

void MultiBand::SetLatency(int samples) {
    for (Band& band : bands) band.engine->SetDelay(std::max(samples - split.GetLatency(), 0));
}

int MultiBand::QueryEffectOption() const {
    const int tail = bands[0].engine->QueryEffectOption() + master->QueryEffectOption();
    if (GetBandCount() < 2) return tail;
    return tail + (split.IsLinearPhase() ? 4098 : 4096);
}
