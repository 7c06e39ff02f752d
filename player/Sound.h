#pragma once

#include <filesystem>
#include <vector>

// Sound as channels of samples; 1.0 is full scale.
struct Sound {
    double rate = 48000;
    std::vector<std::vector<float>> channels;

    size_t GetFrames() const { return channels.empty() ? 0 : channels[0].size(); }
};

// WAV with 16, 24 or 32 bits or floats; throws std::runtime_error for anything else.
Sound ReadWav(const std::filesystem::path& path);
// 32-bit floats.
void WriteWav(const std::filesystem::path& path, const Sound& sound);

// Four bars of kick, snare and hi-hat, about 9 dB too loud.
Sound MakeDrumLoop(double rate);
// Two seconds of pink noise in stereo, as broad as music, that swells twice, by 10 dB to `peak` (1 is full
// scale).
Sound MakeSwells(double rate, double peak);

struct Levels {
    double peak;     // dBFS
    double truePeak; // dBTP, between the samples at four times the rate
    double loudness; // LUFS, gated, after ITU-R BS.1770
};
Levels Measure(const Sound& sound);
