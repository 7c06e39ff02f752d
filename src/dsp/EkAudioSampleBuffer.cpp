/*
 * Turns raw sample bytes into floats, one vector for each channel. AppendInterleaved checks the
 * format, lets Extend lengthen the channels or refuse, and then goes through the data once per
 * channel, stepping from frame to frame. Format and size are checked before anything grows, so
 * that a bad format or a refusal leaves the sound as it was.
 */
#include "dsp/EkAudioSampleBuffer.h"

#include "foundation/EkException.h"
#include "foundation/Translate.h"

#include <algorithm>
#include <bit>
#include <cmath>

namespace {

constexpr size_t mostSamples = size_t(1) << 28; // of all channels together

// One channel of whole numbers with this many bytes, which are moved to the top of a word.
template <int bytes>
void ConvertIntegers(const uint8_t* source, int frameSize, bool bigEndian, std::span<float> target) {
    constexpr int shift = 32 - 8 * bytes;
    // The largest positive number becomes 1: with 16 bits, 32767 gives 1 and -32768 slightly less
    // than -1.
    constexpr double scale = 1 / (double(INT32_MAX >> shift) * (int64_t(1) << shift));
    // Single bytes that aren't big-endian have no sign and their middle at 128. Turning the top
    // bit makes 128 into 0 and 255 into 127.
    const uint32_t zero = bytes == 1 && !bigEndian ? 0x80000000 : 0;
    for (float& sample : target) {
        uint32_t word = zero;
        for (int i = 0; i < bytes; ++i)
            word ^= uint32_t(source[bigEndian ? bytes - 1 - i : i]) << (shift + 8 * i);
        sample = float(int32_t(word) * scale);
        source += frameSize;
    }
}

void ConvertFloats(const uint8_t* source, int frameSize, std::span<float> target) {
    for (float& sample : target) {
        const uint32_t word = source[0] | source[1] << 8 | source[2] << 16 | uint32_t(source[3]) << 24;
        sample = std::bit_cast<float>(word);
        if (!std::isfinite(sample)) sample = 0; // would stay in every filter and running sum
        source += frameSize;
    }
}

} // namespace

void EkAudioSampleBuffer::Allocate(int channelCount, int frames) {
    channels.resize(size_t(channelCount));
    for (auto& channel : channels) channel.resize(size_t(frames));
}

bool EkAudioSampleBuffer::Extend(size_t frames) {
    const size_t most = mostSamples / std::max<size_t>(channels.size(), 1);
    const auto present = size_t(GetFrameCount());
    // Compares with the room that is left, as present + frames could overflow. Two channels may
    // hold 134217728 frames each.
    if (frames > most - present) return false;
    for (auto& channel : channels) {
        // Twice as much each time, but never beyond the limit.
        if (present + frames > channel.capacity())
            channel.reserve(std::min(std::max(present + frames, 2 * channel.capacity()), most));
        channel.resize(present + frames);
    }
    return true;
}

bool EkAudioSampleBuffer::AppendInterleaved(std::span<const uint8_t> data, const EkSampleFormat& format) {
    const int bits = format.bits;
    if ((bits != 8 && bits != 16 && bits != 24 && bits != 32) || (format.isFloat && bits != 32))
        throw EkException(Translate(u"Invalid source bitrate."));
    // Has to be taken before Extend, after which the new frames count too: the conversion starts
    // here in each channel.
    const auto present = size_t(GetFrameCount());
    const int frameSize = format.GetFrameSize();
    // The division drops a cut frame: 10 bytes of 16-bit stereo are 2 frames.
    if (!Extend(data.size() / size_t(frameSize))) return false;
    const uint8_t* source = data.data();
    for (auto& channel : channels) {
        const std::span target = std::span(channel).subspan(present);
        if (format.isFloat)
            ConvertFloats(source, frameSize, target);
        else if (bits == 8)
            ConvertIntegers<1>(source, frameSize, format.bigEndian, target);
        else if (bits == 16)
            ConvertIntegers<2>(source, frameSize, format.bigEndian, target);
        else if (bits == 24)
            ConvertIntegers<3>(source, frameSize, format.bigEndian, target);
        else
            ConvertIntegers<4>(source, frameSize, format.bigEndian, target);
        // On to the first sample of the next channel.
        source += bits / 8;
    }
    return true;
}
