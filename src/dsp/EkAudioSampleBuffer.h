#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <vector>

// How samples lie in a file: frame by frame, the channels side by side.
struct EkSampleFormat {
    int channels = 0;
    int bits = 0; // 8, 16, 24 or 32
    bool isFloat = false;
    bool bigEndian = false; // as in AIFF, where bytes have a sign too

    int GetFrameSize() const { return channels * bits / 8; }
};

// Decoded sound. Full scale is -1..1.
struct EkAudioSampleBuffer {
    static constexpr int maxChannels = 8;

    std::vector<std::vector<float>> channels; // all equally long
    double sampleRate = 44100;                // Hz
    // Of the source.
    int bitsPerSample = 16;
    bool isFloat = true;
    float fullScale = 0; // the value of the largest sample, in files that name one

    int GetFrameCount() const { return channels.empty() ? 0 : int(channels[0].size()); }
    // Makes it so large; new samples are 0.
    void Allocate(int channelCount, int frames);

    // Lengthens all channels. False, and nothing done, where the sound would need more than 1 GiB.
    bool Extend(size_t frames);
    // The same with these samples behind the present ones; a cut last frame is left out. The format has as
    // many channels as there are here.
    bool AppendInterleaved(std::span<const uint8_t> data, const EkSampleFormat& format);
};
