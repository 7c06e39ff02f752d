#pragma once

#include "dsp/EkAudioSampleBuffer.h"
#include "foundation/EkString.h"

#include <functional>

// Asked now and then while a long file is decoded, of which so much (0..1) is done: false makes the reader
// give up and throw.
using LoadingGoesOn = std::function<bool(double done)>;

// Reads a WAV, AIFF, FLAC, MP3 or TOQ file. Of another extension each format is tried. Throws when the file
// is damaged, has no sound, or more than 1 GiB of it.
EkAudioSampleBuffer LoadAudioFile(const EkString& path, const LoadingGoesOn& goesOn = {});

// The single formats, from the bytes of a whole file.
EkAudioSampleBuffer ReadWav(std::span<const uint8_t> file);
EkAudioSampleBuffer ReadAiff(std::span<const uint8_t> file);
EkAudioSampleBuffer ReadToq(std::span<const uint8_t> file);
EkAudioSampleBuffer ReadFlac(std::span<const uint8_t> file, const LoadingGoesOn& goesOn = {});
EkAudioSampleBuffer ReadMpeg(std::span<const uint8_t> file, const LoadingGoesOn& goesOn = {});
