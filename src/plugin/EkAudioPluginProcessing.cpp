#include "plugin/AutomationAdapter.h"

#include "dsp/EkProcessingContext.h"
#include "dsp/FloatKernels.h"
#include "foundation/EkEventProcessor.h"
#include "plugin/BlockKernels.h"
#include "plugin/ChannelMode.h"
#include "plugin/ReadingPoint.h"

#include <cmath>
#include <ctime>
#include <span>

namespace {

constexpr int usualSubBlock = 256;

// Of the steady clock, in nanoseconds, a few milliseconds late: costs next to nothing.
int64_t GetRoughTime() {
    timespec time;
    clock_gettime(CLOCK_MONOTONIC_COARSE, &time);
    return time.tv_sec * 1'000'000'000 + time.tv_nsec;
}

} // namespace

// What a delay needs for a longer latency is allocated before the sound has to wait for it.
struct EkAudioPlugin::Fitting {
    LatencyDelay& delay;
    LatencyDelay::Memory memory;
};

// Channels are numbered bus * hostChannels + channel here, for inputs and outputs alike. Nothing moves
// between two calls of InitProcessing, so the pointers that the effect gets are found once.
struct EkAudioPlugin::Blocks {
    std::vector<float> storage;
    std::vector<float*> inputs, outputs; // at the host's rate
    std::vector<LatencyDelay> bypass;    // for each of them, fed by the host's input itself
    ReadingPoint bypassPoint, dryPoint;
    std::optional<bool> wasBypassed; // nothing before the first sound

    EkProcessingContext oversampling; // when the factor is above 1
    float* const* engineInputs = nullptr;
    float* const* engineOutputs = nullptr;

    // At the engine's rate, in slots of eight for each bus. Unused ones read silence and write nowhere.
    const float* effectInputs[slotCount];
    float* effectOutputs[slotCount];
    const float* silent = nullptr;
    float* nowhere = nullptr;
    int slots = 0;

    // Channels that pass by, because the mode leaves them out: they keep the pace of the others.
    std::vector<const float*> dryInputs;
    std::vector<float*> dryOutputs;
    std::vector<LatencyDelay> dryDelays; // for each of them

    // At the host's rate, the channels of the main bus whose sound the effect changes.
    std::vector<float*> processedInputs, processedOutputs;

    // Hosts may connect eight channels and play two. From the last pair down, those that have long been
    // silent rest: nothing is worked out for them. These are the counts of those that don't, at each stage,
    // when sound comes on the first pair, the first two pairs, and so on.
    struct Part {
        int channels, effect, dry, processed;
    };
    std::vector<Part> parts;
    std::vector<double> silence; // of each channel, in seconds
    Part sounding{};

    bool pairs = false; // the mode's conversions apply
    const ChannelMode* mode = nullptr;
    EkAGCProcessor gain;

    float clipLevel = -1;
    int framesAbove = 0; // since the effect has asked for a lower one
    int downLatency = 0; // of the oversampling's second filter

    void Build(const Format& format);
    void FindParts(const Format& format, int channels);
    float FollowClipLevel(float wanted, int frames);
    void MixBypass(bool on, int latency, int frames);
    void PassDryChannels(int latency, int frames);
    std::vector<Fitting> PrepareFitting(const Format& format, int hostLatency, int engineLatency);
};

EkAudioPlugin::EkAudioPlugin(EkPluginSurroundings surroundings) : surroundings(std::move(surroundings)) {
    // Made here, so that the audio thread's first post need not wait for another thread that is making it.
    EkEventProcessor::GetGlobal();
}
EkAudioPlugin::~EkAudioPlugin() = default;

void EkAudioPlugin::Blocks::Build(const Format& format) {
    const int buses = std::max(format.inputBuses, format.outputBuses), channels = buses * format.hostChannels;
    const size_t hostLength = size_t(format.longestBlock), engineLength = hostLength * size_t(format.factor);
    storage.assign(2 * size_t(channels) * hostLength + 2 * engineLength, 0.0f);
    float* next = storage.data();
    const auto take = [&](size_t length) { return std::exchange(next, next + length); };
    for (int i = 0; i < channels; ++i) inputs.push_back(take(hostLength));
    for (int i = 0; i < channels; ++i) outputs.push_back(take(hostLength));
    silent = take(engineLength);
    nowhere = take(engineLength);

    oversampling.Configure(
        {format.hostRate, format.factor, format.linearPhase, channels, format.longestBlock});
    const bool up = format.factor > 1;
    downLatency = oversampling.GetLatency() / 2 / format.factor;
    engineInputs = up ? oversampling.GetInputs() : inputs.data();
    engineOutputs = up ? oversampling.GetOutputs() : outputs.data();

    mode = &ChannelMode::Get(format.mode);
    const bool surround = format.mode == EkChannelMode::Surround;
    pairs = format.hostChannels > 1 && !surround;
    std::fill_n(effectInputs, slotCount, silent);
    std::fill_n(effectOutputs, slotCount, nowhere);
    slots = buses * busStride;
    for (int bus = 0; bus < buses; ++bus) {
        int slot = bus * busStride;
        for (int i = 0; i < format.hostChannels; ++i) {
            const bool isSwapped = pairs && mode->swapped && i < 2;
            const int channel = bus * format.hostChannels + (isSwapped ? 1 - i : i);
            const bool wanted = surround ? format.surroundChannels[size_t(i)] : i < format.engineChannels;
            if (wanted) {
                effectInputs[slot] = engineInputs[channel];
                effectOutputs[slot++] = engineOutputs[channel];
            } else if (bus < format.outputBuses) {
                dryInputs.push_back(engineInputs[channel]);
                dryOutputs.push_back(engineOutputs[channel]);
                // One that is left of the mode's pair has silence beside it, so that the other pairs stay
                // whole.
                if (!surround && i == 1 && format.hostChannels > 2) {
                    dryInputs.push_back(silent);
                    dryOutputs.push_back(nowhere);
                }
            }
            if (bus == 0 && (wanted || (pairs && mode->midSide && i < 2))) {
                processedInputs.push_back(inputs[size_t(channel)]);
                processedOutputs.push_back(outputs[size_t(channel)]);
            }
        }
    }
    dryDelays.resize(dryInputs.size());
    FindParts(format, channels);
    bypassPoint.Reset(format.hostRate);
    dryPoint.Reset(format.engineRate);
}

// Each stage works in pairs. Where the user's choice of channels splits one, a silent channel of a later pair
// is taken along, and with it all up to there.
void EkAudioPlugin::Blocks::FindParts(const Format& format, int channels) {
    const Part all{channels, format.engineChannels, int(dryInputs.size()), int(processedInputs.size())};
    for (int count = 2; count < channels && channels == format.hostChannels; count += 2) {
        Part part{count, all.effect, all.effect == 2 ? count - 2 : count, all.processed};
        if (format.mode == EkChannelMode::Surround) {
            const auto countLimited = [&](int most) {
                const auto first = format.surroundChannels.begin();
                return int(std::count(first, first + most, true));
            };
            const int limited = countLimited(count), others = count - limited;
            part.effect = std::min(std::max(limited + limited % 2, 2), all.effect);
            part.dry = std::min(others + others % 2, all.dry);
            part.processed = std::min(part.effect, all.processed);
            const auto isComplete = [&] {
                const int present = countLimited(part.channels);
                return present >= part.processed && part.channels - present >= part.dry;
            };
            while (part.channels < channels && !isComplete())
                part.channels = std::min(part.channels + 2, channels);
        }
        parts.push_back(part);
    }
    parts.push_back(all);
    sounding = all;
    silence.assign(size_t(channels), 0);
}

// Sound from the block in which the level fell is still on its way through the filter.
float EkAudioPlugin::Blocks::FollowClipLevel(float wanted, int frames) {
    if (wanted < 0) wanted = std::numeric_limits<float>::infinity();
    const bool waits = wanted < clipLevel && framesAbove <= downLatency + frames;
    framesAbove = waits ? framesAbove + frames : 0;
    if (!waits) clipLevel = wanted;
    return clipLevel;
}

// The effect runs on while it is bypassed, so that coming back plays no old sound. Each way takes a block.
void EkAudioPlugin::Blocks::MixBypass(bool on, int latency, int frames) {
    const bool before = wasBypassed.value_or(on);
    wasBypassed = on;
    if (!on && !before) return;
    // The inputs are no longer needed.
    const std::vector<float*>& delayed = on && before ? outputs : inputs;
    bypassPoint.MoveTo(latency);
    const size_t count = size_t(sounding.channels);
    bypassPoint.Read(std::span(bypass).first(count), delayed.data(), nowhere, frames);
    for (size_t i = 0; i < count && on != before; ++i)
        FadeFloats(outputs[i], delayed[i], frames, before ? 0 : 1, (before ? 1 : -1) / float(frames));
}

void EkAudioPlugin::Blocks::PassDryChannels(int latency, int frames) {
    const std::span<LatencyDelay> delays = std::span(dryDelays).first(size_t(sounding.dry));
    if (delays.empty()) return;
    for (size_t i = 0; i < delays.size(); ++i) delays[i].Write(dryInputs[i], frames);
    dryPoint.MoveTo(latency);
    dryPoint.Read(delays, dryOutputs.data(), nowhere, frames);
}

int EkAudioPlugin::ToHostLatency(int samples) const {
    return (samples + filterLatency + format.factor / 2) / format.factor;
}

std::vector<EkAudioPlugin::Fitting>
EkAudioPlugin::Blocks::PrepareFitting(const Format& format, int hostLatency, int engineLatency) {
    std::vector<Fitting> fittings;
    const auto add = [&](LatencyDelay& delay, int latency, int longestBlock) {
        if (!delay.HasRoomFor(latency, longestBlock))
            fittings.push_back({delay, LatencyDelay::Allocate(latency, longestBlock)});
    };
    for (LatencyDelay& delay : bypass) add(delay, hostLatency, format.longestBlock);
    for (LatencyDelay& delay : dryDelays) add(delay, engineLatency, format.longestBlock * format.factor);
    return fittings;
}

void EkAudioPlugin::InitProcessing() {
    ReinitialisationScope scope(*this);
    // If anything below fails, there is nothing to run sound with, and it stays silent.
    const std::unique_ptr<Blocks> old = std::move(blocks);
    const double oldRate = format.hostRate;

    format = requested;
    format.engineRate = format.hostRate * format.factor;
    presentFactor = format.factor;
    midiRate = format.hostRate;
    format.inputBuses = std::min(GetInputBusCount(), slotCount / busStride);
    format.outputBuses = std::min(GetOutputBusCount(), slotCount / busStride);
    const int given = std::max(format.requestedInputs, format.requestedOutputs);
    const int offered = std::clamp(channelsPerBus, 1, busStride);
    format.hostChannels = std::clamp(given < 0 ? offered : given, 1, offered);
    // What the user chose stays in `requested`, for instances that have the buses.
    if (!HasSurroundBuses() && format.mode == EkChannelMode::Surround) format.mode = EkChannelMode::LeftRight;
    if (format.mode == EkChannelMode::Surround) {
        const auto first = format.surroundChannels.begin();
        format.engineChannels = std::max(int(std::count(first, first + format.hostChannels, true)), 1);
    } else {
        format.engineChannels =
            std::min(format.hostChannels, ChannelMode::Get(format.mode).processedChannels);
    }

    auto fresh = std::make_unique<Blocks>();
    fresh->Build(format);
    format.gainCompensation |= format.gainMeasured;
    format.gainCompensation &= format.inputBuses > 0 && !fresh->processedInputs.empty();
    filterLatency = fresh->oversampling.GetLatency();
    InitProcessing_LockedPart();

    const int latency = std::max(GetLatency(), 0), hostLatency = ToHostLatency(latency);
    // The delays of bypassed sound go on with what they have.
    if (old && old->bypass.size() == fresh->inputs.size() && oldRate == format.hostRate)
        fresh->bypass = std::move(old->bypass);
    fresh->bypass.resize(fresh->inputs.size());
    if (format.gainCompensation)
        fresh->gain.Prepare(format.hostRate, int(fresh->processedInputs.size()), hostLatency,
                            hostLatency + int(format.hostRate), format.gainWindow);
    auto fittings = fresh->PrepareFitting(format, hostLatency, latency);
    blocks = std::move(fresh);
    TakeLatency(latency, fittings);
}

void EkAudioPlugin::TakeLatency(int latency, std::vector<Fitting>& fittings) {
    for (auto& [delay, memory] : fittings) delay.Exchange(memory);
    engineLatency = latency;
    totalLatency = ToHostLatency(latency);
    blocks->gain.SetLatency(totalLatency);
    gate.AwaitSound(bypassed ? 0 : int(totalLatency));
    SetLatency(latency);
}

bool EkAudioPlugin::FitLatency() {
    EkSynchronizerGuard settings(settingsLock);
    const int latency = std::max(GetLatency(), 0);
    if (!blocks || latency == engineLatency) return false;
    // Declared outside of the inner lock: old memory is freed when the sound runs again.
    auto fittings = blocks->PrepareFitting(format, ToHostLatency(latency), latency);
    EkSynchronizerGuard processing(processingLock);
    TakeLatency(latency, fittings);
    return true;
}

void EkAudioPlugin::ProcessAudio(const BlockScope& scope, const float* const* inputs, float* const* outputs,
                                 int frames, bool replacing) noexcept {
    const bool done = scope && blocks && Guarded("EkAudioPlugin::ProcessAudio", false, [&] {
                          ProcessBlock(inputs, outputs, frames, replacing);
                          return true;
                      });
    if (done || !replacing || !outputs) return;
    const int buses = std::min(GetOutputBusCount(), slotCount / busStride);
    for (int slot = 0; slot < buses * busStride; ++slot)
        if (outputs[slot]) std::fill_n(outputs[slot], std::max(frames, 0), 0.0f);
}

void EkAudioPlugin::ProcessBlock(const float* const* inputs, float* const* outputs, int frames,
                                 bool replacing) {
    lastBlock.store(GetRoughTime(), std::memory_order_relaxed);
    player.store(std::this_thread::get_id(), std::memory_order_relaxed);
    if (frames <= 0) return ApplyPendingChanges();
    if (!outputs || !outputs[0]) return;
    PrepareBlock(frames);
    PrepareForProcessingOnce(frames);
    const bool bypass = bypassed;
    const double firstPosition = songPosition;
    const double quarterNotes = wantsTransport ? tempo / (format.hostRate * 60) : 0; // of a frame
    for (int start = 0; start < frames; start += format.longestBlock) {
        songPosition = firstPosition + start * quarterNotes;
        ProcessPiece(inputs, outputs, start, std::min(frames - start, format.longestBlock), replacing,
                     bypass);
    }
    FinishBlock();
}

// The host's pointer for a channel; null for silence.
const float* EkAudioPlugin::FindInput(const float* const* inputs, int bus, int channel) const {
    if (!inputs || bus >= format.inputBuses) return nullptr;
    const float* const* const group = inputs + bus * busStride;
    const int given = format.requestedInputs < 0 ? channelsPerBus : format.requestedInputs;
    if (!group[0]) return nullptr;
    if (channel < given && group[channel]) return group[channel];
    // A mono input plays on both sides.
    return channel == 1 && given > 0 ? group[0] : nullptr;
}

void EkAudioPlugin::FindSoundingChannels(const float* const* inputs, int frames) {
    constexpr float silent = 1e-12f;
    constexpr double longestMemory = 2; // seconds, of any delay, filter or detector
    Blocks& block = *blocks;
    if (block.parts.size() < 2) return;
    const int count = int(block.silence.size());
    int last = 2; // those behind it have long been silent
    for (int i = last; i < count; ++i) {
        double& silence = block.silence[size_t(i)];
        const bool isSilent = std::fabs(inputs[i][0]) < silent && PeakAbs(inputs[i], frames) < silent;
        silence = isSilent ? silence + frames / format.hostRate : 0;
        if (silence < longestMemory) last = i + 1;
    }
    const Blocks::Part& part = block.parts[size_t((last - 1) / 2)];
    block.sounding = LetChannelsRest(part.effect) ? part : block.parts.back();
    block.oversampling.SetSoundingChannels(block.sounding.channels);
}

void EkAudioPlugin::ProcessPiece(const float* const* hostInputs, float* const* hostOutputs, int start,
                                 int frames, bool replacing, bool bypass) {
    Blocks& block = *blocks;
    const int channels = format.hostChannels;
    const float* inputs[slotCount];
    for (int i = 0; i < int(block.inputs.size()); ++i) {
        inputs[i] = FindInput(hostInputs, i / channels, i % channels);
        inputs[i] = inputs[i] ? inputs[i] + start : block.silent;
    }
    FindSoundingChannels(inputs, frames);
    const Blocks::Part& sounding = block.sounding;
    for (int i = 0; i < sounding.channels; ++i) {
        block.bypass[size_t(i)].Write(inputs[i], frames);
        CopySane(block.inputs[size_t(i)], inputs[i], frames);
        if (format.factor < 2) std::fill_n(block.outputs[size_t(i)], frames, 0.0f);
    }

    if (format.gainCompensation)
        block.gain.MeasureInput(block.processedInputs.data(), frames, sounding.processed);
    if (format.factor > 1) block.oversampling.Upsample(block.inputs.data(), frames);
    PerformProcessing(frames * format.factor);
    if (format.factor > 1) {
        block.oversampling.Downsample(block.outputs.data(), frames);
        const float limit = block.FollowClipLevel(float(GetOutputClipLevel()), frames);
        for (int i = 0; i < sounding.processed && limit >= 0; ++i)
            ClampFloats(block.processedOutputs[size_t(i)], frames, -limit, limit);
    }
    if (format.gainCompensation) {
        block.gain.ApplyToOutput(block.processedOutputs.data(), frames, sounding.processed);
        measuredGain = block.gain.GetGain();
    }

    block.MixBypass(bypass, totalLatency, frames);
    gate.Process(block.outputs.data(), sounding.channels, frames, format.hostRate);

    const int given = format.requestedOutputs < 0 ? channels : std::min(format.requestedOutputs, channels);
    for (int bus = 0; bus < format.outputBuses; ++bus)
        for (int channel = 0; channel < given; ++channel) {
            float* output = hostOutputs[bus * busStride + channel];
            if (!output) continue;
            output += start;
            const int i = bus * channels + channel;
            const float* const sound = i < sounding.channels ? block.outputs[size_t(i)] : block.silent;
            if (replacing)
                std::copy_n(sound, frames, output);
            else
                AddFloats(output, sound, frames);
        }
}

void EkAudioPlugin::ProcessInParts(int frames, int length, bool ramps) {
    const double quarterNotes = wantsTransport ? tempo / (format.engineRate * 60) : 0; // of a frame
    const float* inputs[slotCount];
    float* outputs[slotCount];
    std::copy_n(blocks->effectInputs, slotCount, inputs);
    std::copy_n(blocks->effectOutputs, slotCount, outputs);
    for (int left = frames;;) {
        const int part = std::min(length, left);
        ApplyPendingChanges();
        Process(inputs, outputs, part);
        if ((left -= part) == 0) break;
        songPosition += part * quarterNotes;
        if (ramps) InterpolationProcess(part);
        for (int slot = 0; slot < blocks->slots; ++slot) {
            inputs[slot] += part;
            outputs[slot] += part;
        }
    }
}

void EkAudioPlugin::PerformProcessing(int frames) {
    Blocks& block = *blocks;
    const int channels = format.hostChannels;
    for (int bus = 0; bus < format.inputBuses && block.pairs; ++bus) {
        float* const* const pair = block.engineInputs + bus * channels;
        if (block.mode->midSide) EncodeMidSide(pair[0], pair[1], pair[0], pair[1], frames);
        if (block.mode->negated) ScaleFloats(pair[1], frames, -1);
    }

    const bool ramps = InterpolationPrepare(frames);
    int length = ramps ? std::min(subBlockLimit, smoothingSubBlock) : subBlockLimit;
    if (length < 1) length = usualSubBlock;
    if (length >= frames) {
        ApplyPendingChanges();
        Process(block.effectInputs, block.effectOutputs, frames);
    } else {
        ProcessInParts(frames, length, ramps);
    }
    if (ramps) InterpolationFinish();

    block.PassDryChannels(engineLatency, frames);
    if (block.sounding.dry > 0) ProcessOutputChannels(block.dryOutputs.data(), block.sounding.dry, frames);
    for (int bus = 0; bus < format.outputBuses && block.pairs && block.mode->midSide; ++bus) {
        float* const* const pair = block.engineOutputs + bus * channels;
        DecodeMidSide(pair[0], pair[1], pair[0], pair[1], frames);
    }
}
