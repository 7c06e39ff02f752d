/*
 * Runs the sound through the multi-band limiter: it is split into bands, each band is adjusted and
 * limited, and their sum gets the output gain and passes the master limiter.
 * InitProcessing_LockedPart has to come first, as it lays out the band buffers, which hold
 * effectBlockSize frames, and sets the ramps. Edits arrive as marks that ApplyPendingChanges turns
 * into new filters and balance. What changes while sound plays is faded or ramped over a block,
 * and members such as `expanded` and `masterSounds` remember how the last block ended.
 */
#include "effect/EkAudioEffectPluginToAudioPluginMultiBandAdapter.h"

#include "dsp/FloatKernels.h"

#include <algorithm>
#include <cmath>
#include <functional>

using MultiBand = EkAudioEffectPluginToAudioPluginMultiBandAdapter;

void MultiBand::Process(const float* const* inputs, float* const* outputs, int frames) {
    // Silence has no length: a few frames of it take over whatever is changed meanwhile.
    constexpr int enough = 16;
    if (IsAtRest(inputs, frames)) {
        // Meters that get nothing fall by themselves.
        const bool shown = std::exchange(showsMeters, false);
        // A block of 512 frames is processed as 16 here, and the whole output is overwritten with
        // zeros below.
        ProcessSound(inputs, outputs, std::min(frames, enough));
        showsMeters = shown;
        for (BandSplit& split : splits) split.Rest();
        for (int c = 0; c < channels; ++c) std::fill_n(outputs[c], frames, 0.0f);
    } else {
        ProcessSound(inputs, outputs, frames);
    }
    // Gets the full length even when only a few frames were processed, so macros move at the same
    // pace in silence.
    AdvanceMacros(frames);
}

// When silence has lasted for longer than any delay, filter or detector remembers. Most tracks of a session
// are silent most of the time.
bool MultiBand::IsAtRest(const float* const* inputs, int frames) {
    constexpr float silence = 1e-12f;
    constexpr double longestMemory = 2; // seconds
    const auto isSilent = [&](const float* samples) {
        // The first sample alone mostly settles it for a channel with sound, which saves the scan
        // of the block. Needs at least one frame.
        return std::fabs(samples[0]) < silence && PeakAbs(samples, frames) < silence;
    };
    if (!std::all_of(inputs, inputs + channels, isSilent)) {
        silentSeconds = 0;
        return false;
    }
    // Adds up over blocks: at 48 kHz, 480 frames count 0.01 s, so rest begins with the 200th
    // silent block. Gains are looked at only from then on, and one that is still returning keeps
    // the full processing going.
    silentSeconds += frames / GetFormat().engineRate;
    return silentSeconds >= longestMemory && HaveGainsReturned(0);
}

// Those of the channels from `first` on.
bool MultiBand::HaveGainsReturned(int first) {
    return std::all_of(bands, bands + GetBandCount(), [&](const Band& band) {
        // Brings info.gains up to date, which is read right after.
        band.engine->PublishGains();
        const auto& gains = band.engine->info.gains;
        return std::all_of(gains + first, gains + channels, [](double gain) { return gain == 1; });
    });
}

// Lets the channels from `sounding` on rest, or wakes them. Waking works at once, but channels may
// rest only when their gains are back at 1. With 8 channels playing and 2 sounding, channels 2 to
// 7 are checked; if one is still reduced, all 8 go on and the result is false.
bool MultiBand::LetChannelsRest(int sounding) {
    const int all = GetFormat().engineChannels;
    const bool rests = sounding == all || sounding >= channels || HaveGainsReturned(sounding);
    if (!rests) sounding = all;
    if (sounding == channels) return rests;
    channels = sounding;
    master->SetSoundingChannels(channels);
    for (Band& band : bands) band.engine->SetSoundingChannels(channels);
    // An odd last channel still needs its pair: 3 channels use pairs 0 and 1, and pairs from 2 on
    // rest.
    for (int i = (channels + 1) / 2; i < pairs; ++i) splits[i].Rest();
    return rests;
}

// One part of a block. Everything after the split works in place.
void MultiBand::ProcessSound(const float* const* inputs, float* const* outputs, int frames) {
    // The inputs aren't read after SplitBands, and Expand is the first to write to the outputs,
    // which it uses as room for the whole sound. The order matters: the band counts steer the
    // split, and Limit relies on the `expanded` that Expand has set.
    ShowSamples(InputMeter, inputs, frames);
    CountSoundingBands(frames);
    SplitBands(inputs, frames);
    Expand(outputs, frames);
    temporary.Start(temporaryGain.EffectiveValue(), frames);
    for (int i = 0; i < soundingBands; ++i) {
        AdjustInput(i, frames);
        Limit(i, frames);
    }
    SumBands(outputs, frames);
    AdjustOutput(outputs, frames);
    ProcessMaster(outputs, frames);
    ShowSamples(OutputMeter, outputs, frames);
}

// Bands that were taken away play what the delays still hold of them.
void MultiBand::CountSoundingBands(int frames) {
    // Going from 5 bands to 3, the split makes 3 at once while 5 go on sounding until the longest
    // delay has run out. Added bands sound immediately.
    const int count = GetBandCount();
    if (count != splitBands) {
        splitBands = count;
        soundingBands = std::max(soundingBands, count);
        framesToEnd = bands[0].engine->GetLongestDelay();
    } else if (framesToEnd > 0) {
        framesToEnd -= frames;
    } else {
        soundingBands = count;
    }
}

void MultiBand::SplitBands(const float* const* inputs, int frames) {
    // The split no longer fills these bands, so they get silence, which pushes the rest out of
    // their delays.
    for (int i = splitBands; i < soundingBands; ++i)
        for (int c = 0; c < channels; ++c) std::fill_n(sound[i][c], frames, 0.0f);
    for (int c = 0; c < channels; c += 2) {
        const bool both = c + 1 < channels;
        const float* const pair[] = {inputs[c], both ? inputs[c + 1] : nullptr};
        float* split[MaximumBands][2];
        for (int i = 0; i < MaximumBands; ++i) {
            split[i][0] = sound[i][c];
            split[i][1] = both ? sound[i][c + 1] : nullptr;
        }
        splits[c / 2].Process(pair, split, frames);
    }
}

// All bands together are the whole sound, with the latency and the phase that everything else expects. The
// expanded one gets it within a block, while the others fall silent.
void MultiBand::Expand(float* const* whole, int frames) {
    const int wanted = LoadShared(expandedBand);
    if (wanted < 0 && expanded < 0) return;
    SumBands(whole, frames);
    for (int i = 0; i < soundingBands; ++i) {
        // The fade starts with the band's own share and changes it evenly. A band that becomes
        // expanded goes from 1 to 0, so the whole replaces it; one that stops goes from 0 to 1;
        // one that stays has 0 throughout.
        const float from = i == expanded, to = i == wanted;
        for (int c = 0; c < channels && from + to > 0; ++c)
            FadeFloats(sound[i][c], whole[c], frames, 1 - from, (from - to) / float(frames));
    }
    expanded = wanted;
}

void MultiBand::AdjustInput(int index, int frames) {
    const Band& band = bands[index];
    float* const* const samples = sound[index];
    Ramps& ramps = bandRamps[index];
    ramps.gain.Apply(inputGain.EffectiveValue() + band.gain.EffectiveValue(), samples, channels, frames);
    temporary.Apply(samples, channels, frames);
    const float from = ramps.panorama, to = float(band.panorama.EffectiveValue());
    ramps.panorama = to;
    // Two centred ends need no work, but the block that returns to the centre still has to fade
    // there.
    if (GetFormat().engineChannels == 2 && (from != 0 || to != 0))
        PanStereo(samples[0], samples[1], frames, from, (to - from) / float(frames));
    ShowSamples(FirstBandMeter + index, samples, frames);
}

void MultiBand::Limit(int index, int frames) {
    const Band& band = bands[index];
    // Muting goes before bypassing. Process is called in each case, so the engine doesn't miss a
    // block and its delays keep moving.
    const bool silent = LoadShared(band.muted) || (expanded >= 0 && expanded != index);
    using enum EkDynamicsAudioEffectPlugin::Output;
    band.engine->SetOutput(silent ? Silent : LoadShared(band.bypassed) ? Delayed : Processed);
    band.engine->Process(sound[index], sound[index], frames);
}

void MultiBand::SumBands(float* const* sum, int frames) {
    for (int c = 0; c < channels; ++c) {
        std::copy_n(sound[0][c], frames, sum[c]);
        for (int i = 1; i < soundingBands; ++i) AddFloats(sum[c], sound[i][c], frames);
    }
}

void MultiBand::AdjustOutput(float* const* sum, int frames) {
    outputRamp.Apply(outputGain.EffectiveValue() + outputCompensation, sum, channels, frames);
    // The temporary gain was applied ahead of the bands, whose sound comes out bandDelay frames
    // later, so it is taken back with that delay.
    temporary.TakeBack(sum, channels, bandDelay, frames);
}

void MultiBand::ProcessMaster(float* const* sum, int frames) {
    // Comes before the master limiter, so that the meters see the sum that goes into it.
    if (showsMeters) ShowReduction(sum, frames);
    const bool on = LoadShared(masterEnabled), changes = on != masterSounds;
    // When it has just been switched off, the master runs for one more block, so that its sound
    // can fade into the untouched sum.
    if (!on && !changes) return;
    float* const* const before = sound[0]; // no longer needed
    for (int c = 0; c < channels && changes; ++c) std::copy_n(sum[c], frames, before[c]);
    master->Process(sum, sum, frames);
    for (int c = 0; c < channels && changes; ++c)
        FadeFloats(sum[c], before[c], frames, masterSounds, float(on - masterSounds) / float(frames));
    masterSounds = on;
}

void MultiBand::ShowSamples(int meter, const float* const* samples, int frames) {
    if (showsMeters && meters[meter]) meters[meter]->Samples(samples, channels, frames);
}

void MultiBand::ShowReduction(const float* const* sum, int frames) {
    for (int i = 0; i < GetBandCount(); ++i) bands[i].engine->PublishGains();
    const auto show = [&](int meter, int channel, double gain) {
        if (meters[meter]) meters[meter]->Gain(channel, gain, frames);
    };
    // Muted bands show no reduction on their own meter, and bypassed ones don't count for the
    // lowest gain. For saturation, a peak of 2 gives 0.5, while peaks up to 1 give 1.
    for (int c = 0; c < channels; ++c) {
        double lowest = 1;
        for (int i = 0; i < GetBandCount(); ++i) {
            const Band& band = bands[i];
            const double gain = band.engine->info.gains[c];
            show(FirstBandMeter + i, c, LoadShared(band.muted) ? 1 : gain);
            if (!LoadShared(band.bypassed)) lowest = std::min(lowest, gain);
        }
        show(GainMeter, c, lowest);
        // What it would take to keep the sum below full scale.
        if (meters[SaturationMeter]) show(SaturationMeter, c, 1 / std::max(PeakAbs(sum[c], frames), 1.0f));
    }
}

void MultiBand::SetMeter(int meter, MeterSink* sink) {
    EkSynchronizerGuard processing(processingLock);
    meters[meter] = sink;
    showsMeters = std::any_of(meters, std::end(meters), std::identity());
}

void MultiBand::ProcessOutputChannels(float* const* samples, int count, int frames) {
    // Recursive crossovers turn the phase of the summed bands, so these channels get the same turn
    // from the design in splits[0], which all pairs share. Linear-phase ones leave nothing to
    // match.
    if (IsLinearPhase())
        alignment.Rest();
    else
        alignment.Process(splits[0], samples, count, frames);
}

void MultiBand::InitProcessing_LockedPart() {
    const Format& format = GetFormat();
    channels = format.engineChannels;
    pairs = (channels + 1) / 2;
    alignment.SetChannels(format.hostChannels * format.outputBuses);
    // Has room for the maximum of bands, so a new band count needs no memory during processing.
    // Assigning may move the storage, so all pointers into it are set again below.
    storage.assign(size_t(MaximumBands * channels * effectBlockSize), 0.0f);
    float* next = storage.data();
    for (auto& band : sound) {
        for (int c = 0; c < channels; ++c) band[c] = std::exchange(next, next + effectBlockSize);
    }

    master->ApplyProcessingFormat(channels, format.engineRate);
    for (Band& band : bands) band.engine->ApplyProcessingFormat(channels, format.engineRate);
    // Also needed with a recursive crossover: the filters are then empty and replace any earlier
    // linear-phase ones. The recursive design itself follows through LimitsMark in
    // ApplyPendingChanges.
    DesignLinearPhase();
    for (BandSplit& split : splits) split.Reset();
    if (!IsLinearPhase()) Mark(LimitsMark);
    Mark(BalanceMark);
    ApplyPendingChanges();

    // Ramps start at their targets, so that the first block doesn't glide from values of an
    // earlier run.
    for (int i = 0; i < MaximumBands; ++i) {
        bandRamps[i].gain.Reset(inputGain.EffectiveValue() + bands[i].gain.EffectiveValue());
        bandRamps[i].panorama = float(bands[i].panorama.EffectiveValue());
    }
    outputRamp.Reset(outputGain.EffectiveValue() + outputCompensation);
    splitBands = soundingBands = GetBandCount();
    expanded = LoadShared(expandedBand);
    masterSounds = LoadShared(masterEnabled);
    midiControllers.ForgetHeldNotes();
    temporary.Prepare(temporaryGain.EffectiveValue(), bands[0].engine->GetLongestDelay(), effectBlockSize);
}

void MultiBand::ApplyPendingChanges() {
    EkAudioEffectPluginToAudioPluginAdapter::ApplyPendingChanges();
    // The plain load keeps blocks without changes cheap. The exchange takes all marks at once, and
    // one that is set later stays for the next call. The balance is updated for any mark, the
    // split only for LimitsMark.
    if (marks.load(std::memory_order_relaxed)) {
        if (marks.exchange(0) & LimitsMark) UpdateSplit();
        UpdateBalance();
    }
    master->ApplyPendingChanges();
    for (int i = 0; i < GetBandCount(); ++i) bands[i].engine->ApplyPendingChanges();
}

BandSplit::Settings MultiBand::GetSplitSettings(const CrossoverSettings& kind, int count,
                                                const double* points) const {
    BandSplit::Settings settings{count, {}, GetFormat().engineRate, kind};
    // Limits are base-10 logarithms of the frequency, so 3 is 1000 Hz. A count of bands has one
    // limit fewer.
    for (int i = 0; i < count - 1; ++i) settings.frequencies[i] = std::pow(10, points[i]);
    return settings;
}

BandSplit::Settings MultiBand::GetSplitSettings() const {
    double points[MaximumBands - 1];
    for (int i = 0; i < MaximumBands - 1; ++i) points[i] = limits[i].EffectiveValue();
    return GetSplitSettings(crossover, GetBandCount(), points);
}

// Linear-phase filters take too long for a block. An offline render waits for them, so that each bounce is
// the same.
void MultiBand::UpdateSplit() {
    // The flag lets only the first change post a request; later ones rely on the design that is
    // still to come.
    if (!IsLinearPhase())
        DesignRecursive();
    else if (GetFormat().offline)
        DesignLinearPhase();
    else if (!linearPhaseWanted.exchange(true))
        onLinearPhaseWanted.PostFromAudio({});
}

void MultiBand::DesignRecursive() {
    const BandSplit::Settings settings = GetSplitSettings();
    for (int i = 0; i < pairs; ++i) splits[i].Design(settings);
}

MultiBand::LinearPhases MultiBand::CreateLinearPhase(const BandSplit::Settings& settings) const {
    LinearPhases filters;
    if (settings.crossover.linearPhase && settings.bandCount > 1)
        for (int i = 0; i < pairs; ++i)
            filters[size_t(i)] = std::make_unique<BandSplit::LinearPhase>(settings);
    return filters;
}

// Pairs that are no longer in use lose theirs.
void MultiBand::ExchangeLinearPhase(LinearPhases& filters) {
    for (size_t i = 0; i < filters.size(); ++i) splits[i].Exchange(filters[i]);
}

void MultiBand::DesignLinearPhase() {
    // Cleared before the settings are read: a limit that moves during the design posts a new
    // request instead of getting lost.
    linearPhaseWanted = false;
    auto filters = CreateLinearPhase(GetSplitSettings());
    // Locked only for the exchange, as the design takes long. The guard is declared after
    // `filters` and so goes first, which means that what is left in them is freed without the
    // lock.
    EkSynchronizerGuard processing(processingLock);
    ExchangeLinearPhase(filters);
}

int MultiBand::GetLatency() const {
    int lookAhead = 0;
    for (int i = 0; i < GetBandCount(); ++i) lookAhead = std::max(lookAhead, bands[i].engine->GetLatency());
    // The host counts whole samples of its own rate.
    const int latency = lookAhead + splits[0].GetLatency(), factor = GetFormat().factor;
    // Rounds up so that the sum with the filter latency divides by the factor. With factor 4,
    // latency 101 and filter latency 6, 107 leaves 3, so 1 is added and 108 makes 27 host samples.
    return latency + (factor - (latency + GetFilterLatency()) % factor) % factor;
}

void MultiBand::SetLatency(int samples) {
    // The split has used up its part of the total. All bands get the same remaining delay, or
    // their sum would no longer fit together.
    bandDelay = std::max(samples - splits[0].GetLatency(), 0);
    for (Band& band : bands) band.engine->SetDelay(bandDelay);
}

int MultiBand::GetTail() const {
    const int tail = bands[0].engine->GetTail() + master->GetTail();
    // A single band has no crossover, so the split adds nothing to the tail.
    if (GetBandCount() < 2) return tail;
    return tail + (splits[0].GetLatency() > 0 ? 4098 : 4096);
}
