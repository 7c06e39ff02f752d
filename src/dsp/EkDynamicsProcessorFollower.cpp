/*
 * Turns the detector's samples into gains, one block at a time. Process measures amplitudes, takes
 * their logarithms, smooths them by attack and release, looks them up in the transfer curve and
 * multiplies the sound; a block that stays below the knee gets a plain gain ramp instead. A
 * channel's `levels` buffer holds squares, amplitudes, logarithms and gains in turn, so the steps
 * can't trade places. Configure depends on the sample rate, the longest window and trueRMS, so it
 * comes after SetFormat and SetOptions.
 */
#include "dsp/EkDynamicsProcessorFollower.h"

#include "dsp/FloatKernels.h"
#include "dsp/VectorMath.h"

#include <algorithm>
#include <cmath>

namespace {

// Added to every level: logarithms and divisions need one.
constexpr float faintest = 1e-15f;

} // namespace

// A level line at 1 in a range of 0 to 4: the speed is the same at every distance until another
// shape is drawn.
EkDynamicsProcessorFollower::EkOptions::EkOptions() {
    attackShape.maxY = 4;
    attackShape.AddPointPair(1, 1);
    releaseShape = attackShape;
}

void EkDynamicsProcessorFollower::EkOptions::Store(const EkStoreContext& context) {
    // What a document lacks stays as it is.
    context.Real(u"LinkChannels", link, link);
    context.Flag(u"SideChainPlay", listen, listen);
    context.Flag(u"SideChainSecondaryChannel", secondarySideChain, secondarySideChain);
    context.Integer(u"LookAheadDelay", lookAhead, lookAhead);
    context.Flag(u"TrueRMS", trueRMS, trueRMS);
    context.Flag(u"EnabledSideChain", sideChain.filtersEnabled, sideChain.filtersEnabled);
    context.Flag(u"DynamicsPsychoAcousticPrefiltering", sideChain.psychoAcousticPrefilter,
                 sideChain.psychoAcousticPrefilter);
    context.Flag(u"ThreePhaseFiltering", sideChain.quadratureLevel, sideChain.quadratureLevel);
    context.Flag(u"SideChainEqEnabled", equalizerEnabled, equalizerEnabled);
    equalizer.Store(context.Item(u"SideChainEq"));
}

void EkDynamicsProcessorFollower::EkOptions::StoreShapes(const EkStoreContext& context) {
    // Their range is written, but it never changes.
    attackShape.storesRange = releaseShape.storesRange = context.saving;
    // While loading, storesRange is false, so EkEnvelope::Store passes over the limits in the
    // document and clamps the points to the range that is already set.
    attackShape.Store(context.Item(u"CustomAttackShape"));
    releaseShape.Store(context.Item(u"CustomReleaseShape"));
}

EkDynamicsProcessorFollower::EkDynamicsProcessorFollower() {
    SetFormat(44100, 2, 0);
    SetOptions({});
    Configure({});
}

void EkDynamicsProcessorFollower::SetFormat(double sampleRate, int channelCount, int longestBlock,
                                            double newLongestRMS) {
    channels.resize(size_t(std::clamp(channelCount, 1, MaximumChannels)));
    // Two blocks per channel in one allocation. Two channels with blocks of 512 take 2048 floats:
    // the second channel's levels start at 1024, its work at 1536. The pointers must be set anew
    // whenever `memory` is.
    memory.assign(2 * channels.size() * size_t(longestBlock), 0.0f);
    float* next = memory.data();
    longestRMS = newLongestRMS;
    for (Channel& channel : channels) {
        channel.squares.SetLength(longestRMS * sampleRate);
        channel.levels = next;
        channel.work = next + longestBlock;
        next += 2 * longestBlock;
    }
    // No window has -1 samples, so the next Configure sets the length in every channel.
    rmsSamples = -1;
    following.sampleRate = sampleRate;
    sideChain.SetFormat(sampleRate, longestBlock);
    Reset();
}

void EkDynamicsProcessorFollower::SetOptions(const EkOptions& options) {
    trueRMS = options.trueRMS;
    listen = options.listen && options.sideChain.filtersEnabled;
    sideChain.SetSettings(options.sideChain);
    sideChain.SetEqualizer(options.equalizerEnabled ? &options.equalizer : nullptr);
    following.attackCurve.BuildItems(options.attackShape);
    following.releaseCurve.BuildItems(options.releaseShape);
}

void EkDynamicsProcessorFollower::Reset() {
    for (Channel& channel : channels) {
        channel.follower.Reset();
        channel.squares.Clear();
        channel.held = 0;
        channel.highest = -INFINITY;
    }
    sideChain.Reset();
    started = fading = false;
}

void EkDynamicsProcessorFollower::Configure(const EkSettings& settings) {
    following.attack = settings.attack;
    following.release = settings.release;
    following.attackShape = settings.attackShape;
    following.releaseShape = settings.releaseShape;
    following.releaseMode = settings.releaseMode;
    following.autoSpeed = settings.autoSpeed;
    following.threshold = settings.threshold;
    inputGain = settings.inputGain;

    keepPeak = following.GetRemainder(settings.peakHold);
    keepSquares = trueRMS ? 0 : following.GetRemainder(settings.rmsLength);
    // Cut to what SetFormat provided for: 50 ms with a longest window of 10 ms become 480 samples
    // at 48 kHz. A longest window of 0 leaves a peak detector, whatever the settings ask for.
    const double samples = std::min(settings.rmsLength, longestRMS) * following.sampleRate;
    if (samples != rmsSamples)
        for (Channel& channel : channels) channel.squares.SetLength(samples);
    rmsSamples = samples;

    // Channels that go their own ways from now on start from where they were together.
    if (IsLinked() && settings.link != 1)
        for (size_t i = 1; i < channels.size(); ++i) channels[i].follower = channels[0].follower;
    // Set only now, because IsLinked above has to tell of the old link. While linked, Process
    // follows channel 0 alone, so the other followers are out of date.
    link = settings.link;
    following.Update();

    // A second Configure before the next block must not swap again: previousCurve already holds
    // what the last block ended with, and the curve in between was never heard.
    if (started && !fading) std::swap(curve, previousCurve);
    fading = started;
    const double factor = settings.wet * settings.inputGain * settings.outputGain;
    if (settings.bypassed)
        curve.BuildFlat(factor);
    else
        curve.Build(settings.curve, settings.curveDomain, factor, 1 - settings.wet);
    wet = settings.bypassed ? 1 : settings.wet;
}

void EkDynamicsProcessorFollower::Process(const float* const* detector, float* const* sound, int frames,
                                          int soundingChannels) {
    if (frames <= 0) return;
    const int count = sounding = std::min(int(channels.size()), soundingChannels);
    float* filtered[MaximumChannels];
    if (sideChain.IsActive() || listen) {
        for (int i = 0; i < count; ++i) filtered[i] = channels[size_t(i)].work;
        sideChain.Process(detector, filtered, count, frames);
        detector = filtered;
    }
    const int detected = IsLinked() ? 1 : count;
    // Comes before anything writes to `sound`, which may be the detector's own buffers. Once the
    // levels are measured and the listening copy is made, `work` is free for other uses.
    for (int i = 0; i < detected; ++i) MeasureLevels(detector, i, frames);
    if (listen)
        for (int i = 0; i < count; ++i) std::copy_n(filtered[i], frames, sound[i]);

    for (int first = 0; first < detected; first += 2) {
        const int end = std::min(first + 2, detected);
        const bool straight = StayStraight(first, end, frames);
        if (!straight) FollowLevels(first, end, frames);
        for (int i = first; i < end; ++i) {
            // While listening, followers and meters run on but no sound is scaled. Linked, the
            // single pass scales all sounding channels; otherwise each level scales its own.
            const int scaled = listen ? 0 : IsLinked() ? count : 1;
            straight ? ScaleStraight(channels[size_t(i)], sound + i, scaled, frames)
                     : ScaleSound(channels[size_t(i)], sound + i, scaled, frames);
        }
    }
    started = true;
    fading = false;
}

// The amplitude that counts for one channel, with its share of the others.
void EkDynamicsProcessorFollower::MeasureLevels(const float* const* detector, int index, int frames) {
    Channel& channel = channels[size_t(index)];
    float* const levels = channel.levels;
    const int count = int(channels.size());
    const bool peaks = rmsSamples == 0 && keepPeak == 0;
    if (peaks && (link == 0 || count == 1)) {
        const float gain = float(inputGain);
        Float4 loudest = {};
        MapFloats(detector[index], levels, frames, [&](Float4 sample) {
            const Float4 level = Abs(sample) * gain + faintest;
            loudest = Max(level, loudest);
            return level;
        });
        channel.loudest = std::max({loudest[0], loudest[1], loudest[2], loudest[3]});
        return;
    }
    const double factor = inputGain * inputGain;
    for (int k = 0; k < sounding; ++k) {
        const float* const source = detector[k];
        // Shares of power, which add up to the squared input gain when all channels sound. Two
        // channels with a link of 0.5 and a gain of 1 give 0.5 / 2 + 0.5 = 0.75 to the own channel
        // and 0.25 to the other.
        const float share = float(factor * (link / count + (k == index ? 1 - link : 0)));
        if (k == 0)
            for (int i = 0; i < frames; ++i) levels[i] = source[i] * source[i] * share;
        else
            for (int i = 0; i < frames; ++i) levels[i] += source[i] * source[i] * share;
    }
    if (!peaks) HoldLevels(channel, frames);
    for (int i = 0; i < frames; ++i) levels[i] = std::sqrt(levels[i]) + faintest;
    channel.loudest = MaxFloats(levels, frames);
}

// Squares in, their mean or held peak out.
void EkDynamicsProcessorFollower::HoldLevels(Channel& channel, int frames) {
    for (int i = 0; i < frames; ++i) {
        double square = channel.levels[i];
        if (rmsSamples > 0 && trueRMS) {
            channel.squares.AddBlock(&channel.levels[i], 1);
            square = channel.squares.GetMean();
        } else if (rmsSamples > 0)
            square += (channel.held - square) * keepSquares;
        // `held` serves the hold and the exponential window alike. With the hold alone and
        // keepPeak at 0.5, the squares 1 and 0.1 give 1 and then max(0.1, 0.5) = 0.5; with
        // keepPeak at 0 each square passes unchanged.
        channel.held = std::max(square, channel.held * keepPeak);
        channel.levels[i] = float(channel.held);
    }
}

// Most sound is quiet: below the knee the gain is the same for all levels, so nobody has to follow them as
// long as the next louder one counts at once.
bool EkDynamicsProcessorFollower::StayStraight(int first, int end, int frames) {
    if (!following.Jumps()) return false;
    const float straight = GetStraightLogarithm();
    for (int i = first; i < end; ++i)
        if (channels[size_t(i)].follower.GetLogarithm() > straight) return false;
    float loudest[2];
    for (int i = first; i < end; ++i) {
        loudest[i - first] = Log(Float4{} + channels[size_t(i)].loudest)[0];
        if (loudest[i - first] > straight) return false;
    }
    // Rest moves the followers on, so it waits until both channels have passed all tests.
    // Otherwise FollowLevels could take a follower through the same block twice.
    for (int i = first; i < end; ++i)
        channels[size_t(i)].follower.Rest(following, loudest[i - first], frames);
    return true;
}

// Leaves logarithms.
void EkDynamicsProcessorFollower::FollowLevels(int first, int end, int frames) {
    for (int i = first; i < end; ++i) {
        Channel& channel = channels[size_t(i)];
        MapFloats(channel.levels, channel.levels, frames, [](Float4 level) { return Log(level); });
    }
    Channel& left = channels[size_t(first)];
    Channel* const right = first + 1 < end ? &channels[size_t(first) + 1] : nullptr;
    EkAttackReleaseProcessor::Process(following, left.follower, right ? &right->follower : nullptr,
                                      left.levels, right ? right->levels : left.work, frames);
}

void EkDynamicsProcessorFollower::ScaleStraight(Channel& channel, float* const* sound, int soundCount,
                                                int frames) {
    channel.highest = -INFINITY;
    const float from = float((fading ? previousCurve : curve).GetStraightGain()),
                to = float(curve.GetStraightGain());
    for (int i = 0; i < soundCount; ++i)
        CopyWithGainRamp(sound[i], sound[i], frames, from, (to - from) / float(frames));
}

void EkDynamicsProcessorFollower::ScaleSound(Channel& channel, float* const* sound, int soundCount,
                                             int frames) {
    const float highest = MaxFloats(channel.levels, frames);
    // StayStraight also refuses when the attack doesn't jump or the other channel of the pair is
    // loud, so these levels may still all lie below the knee.
    if (highest <= GetStraightLogarithm()) return ScaleStraight(channel, sound, soundCount, frames);
    channel.highest = highest;
    float* const gains = channel.levels;
    // Has to run first: `gains` is the levels buffer, and the next lookup overwrites the
    // logarithms.
    if (fading) previousCurve.GetGains(channel.levels, channel.work, frames);
    curve.GetGains(channel.levels, gains, frames);
    // Sample 0 has the old gain, and the last one falls a step short of the new gain, which the
    // next block takes up.
    if (fading)
        for (int i = 0; i < frames; ++i)
            gains[i] = channel.work[i] + (gains[i] - channel.work[i]) * (float(i) / float(frames));
    for (int i = 0; i < soundCount; ++i) MultiplyFloats(sound[i], sound[i], gains, frames);
}

double EkDynamicsProcessorFollower::GetMeterGain(int channel) {
    const float highest = channels[IsLinked() ? 0 : size_t(channel)].highest;
    // This catches the -INFINITY that Reset and ScaleStraight leave. Above the knee, a gain of
    // 0.25 with wet at 0.5 shows as 0.125 + 0.5 = 0.625.
    if (highest <= GetStraightLogarithm()) return 1;
    return std::min(curve.GetGain(highest), 1000.0f) * wet + 1 - wet;
}
