/*
 * Reads and writes WAV files, makes two test sounds and measures levels. ReadWav walks the chunks
 * of a file held in memory and turns its samples into floats through ReadSample, while WriteWav
 * puts out 32-bit floats. Measure combines the sample peak, an interpolated peak and a gated
 * loudness, for which two filters in series are made anew for each channel. Nothing is kept
 * between calls, and the generators start from fixed seeds, so a sound can be made again.
 */
#include "Sound.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdint>
#include <cstring>
#include <fstream>
#include <iterator>
#include <numbers>
#include <random>
#include <stdexcept>
#include <string>

namespace {

constexpr double pi = std::numbers::pi;

// Values below 1e-10 count as 1e-10, so silence gives -200 dB and not minus infinity.
double Decibels(double value) { return 20 * std::log10(std::max(value, 1e-10)); }

// Copies the bytes, as an offset need not be aligned for Value. They keep their order, so the
// machine has to be little-endian as WAV is.
template <class Value> Value Get(const std::string& data, size_t offset) {
    if (offset + sizeof(Value) > data.size()) throw std::runtime_error("the file ends too early");
    Value value;
    std::memcpy(&value, data.data() + offset, sizeof value);
    return value;
}

// Matches the first 16 bytes of a fmt chunk without padding, because it is read and written as a
// whole; order and widths must stay.
struct Format {
    uint16_t tag, channels;
    uint32_t rate, bytesPerSecond;
    uint16_t frameBytes, bits;
};

float ReadSample(const std::string& data, size_t offset, const Format& format) {
    if (format.tag == 3) return Get<float>(data, offset);
    switch (format.bits) {
    case 16:
        return float(Get<int16_t>(data, offset)) / 32768.f;
    case 24: {
        uint32_t bits = 0;
        // The three bytes fill the low end of bits, and the shift moves their sign bit to the top:
        // 0x400000 becomes 0x40000000, which is 0.5 after the division.
        std::memcpy(&bits, data.data() + offset, 3);
        return float(int32_t(bits << 8)) / 2147483648.f;
    }
    default:
        return float(Get<int32_t>(data, offset)) / 2147483648.f;
    }
}

// One second-order section with the coefficients b0, b1, b2, a1, a2.
class Section {
  public:
    explicit Section(std::array<double, 5> c) : c(c) {}
    // Transposed direct form II. s1 has to be renewed before s2, as it needs the old s2. Samples
    // must come in order, and one Section serves one channel.
    double operator()(double x) {
        const double y = c[0] * x + s1;
        s1 = c[1] * x - c[3] * y + s2;
        s2 = c[2] * x - c[4] * y;
        return y;
    }

  private:
    std::array<double, 5> c;
    double s1 = 0, s2 = 0;
};

// The two filters of the K weighting for any rate.
Section HeadFilter(double rate) {
    // tan fits the corner frequency to the rate. Dividing by a0 below makes the first feedback
    // coefficient 1, which is why Section has no place for it.
    const double k = std::tan(pi * 1681.974450955533 / rate), q = 0.7071752369554196;
    const double high = std::pow(10, 3.999843853973347 / 20), band = std::pow(high, 0.4996667741545416);
    const double a0 = 1 + k / q + k * k;
    return Section({(high + band * k / q + k * k) / a0, 2 * (k * k - high) / a0,
                    (high - band * k / q + k * k) / a0, 2 * (k * k - 1) / a0, (1 - k / q + k * k) / a0});
}
Section LowCut(double rate) {
    const double k = std::tan(pi * 38.13547087602444 / rate), q = 0.5003270373238773;
    const double a0 = 1 + k / q + k * k;
    return Section({1, -2, 1, 2 * (k * k - 1) / a0, (1 - k / q + k * k) / a0});
}

double Loudness(const Sound& sound) {
    const size_t step = size_t(sound.rate / 10), frames = sound.GetFrames();
    // An incomplete last step is dropped: 12000 frames at 48000 Hz make two steps of 4800. The max
    // avoids dividing by zero when step is 0.
    std::vector<double> steps(frames / std::max<size_t>(step, 1)); // energy of each 100 ms
    for (const auto& channel : sound.channels) {
        Section head = HeadFilter(sound.rate), low = LowCut(sound.rate);
        for (size_t i = 0; i < steps.size() * step; ++i) {
            const double y = low(head(channel[i]));
            steps[i / step] += y * y / double(step);
        }
    }
    std::vector<double> blocks; // 400 ms, a new one every 100 ms
    for (size_t i = 0; i + 4 <= steps.size(); ++i)
        blocks.push_back((steps[i] + steps[i + 1] + steps[i + 2] + steps[i + 3]) / 4);
    const auto mean = [&](double gate) {
        double sum = 0;
        int count = 0;
        for (double energy : blocks)
            if (energy > gate) {
                sum += energy;
                ++count;
            }
        return count ? sum / count : 0;
    };
    const double absolute = std::pow(10, (-70 + 0.691) / 10);
    // The relative gate lies 10 dB, a factor of 10 in energy, below the mean of the blocks above
    // the absolute gate. The higher gate counts.
    const double energy = mean(std::max(absolute, mean(absolute) / 10));
    // Sounds under 400 ms have no block, so mean gives 0 and the floor of 1e-12 makes that
    // -120.691.
    return -0.691 + 10 * std::log10(std::max(energy, 1e-12));
}

double TruePeak(const Sound& sound) {
    constexpr int factor = 4, taps = 24;
    std::array<std::array<double, taps>, factor> phases;
    for (int phase = 0; phase < factor; ++phase)
        for (int tap = 0; tap < taps; ++tap) {
            // x is the distance in samples from the interpolated point, -12 to 11.75. At phase 0
            // the sinc is 1 at x = 0 and practically 0 at the other taps, so this phase returns
            // the samples themselves.
            const double x = tap - taps / 2 + double(phase) / factor, window = x / (taps / 2 + 0.5);
            phases[size_t(phase)][size_t(tap)] =
                (x == 0 ? 1 : std::sin(pi * x) / (pi * x)) * std::pow(std::cos(pi / 2 * window), 2);
        }
    double peak = 0;
    // Needs full runs of 24 samples: shorter channels yield 0 and the edges are not centred on, so
    // Measure also takes the sample peak into account.
    for (const auto& channel : sound.channels)
        for (size_t i = 0; i + taps <= channel.size(); ++i)
            for (const auto& phase : phases) {
                double sum = 0;
                for (size_t tap = 0; tap < taps; ++tap) sum += phase[tap] * channel[i + tap];
                peak = std::max(peak, std::abs(sum));
            }
    return peak;
}

} // namespace

Sound ReadWav(const std::filesystem::path& path) {
    std::ifstream file(path, std::ios::binary);
    if (std::filesystem::is_directory(path)) throw std::runtime_error(path.string() + " is a folder");
    const std::string data{std::istreambuf_iterator<char>(file), {}};
    if (!file) throw std::runtime_error(path.string() + " cannot be read");
    if (data.size() < 12 || data.compare(0, 4, "RIFF") != 0 || data.compare(8, 4, "WAVE") != 0)
        throw std::runtime_error(path.string() + " is no WAV file");
    // Zeroed, so a data chunk that comes before the fmt chunk fails the test of known formats.
    Format format{};
    for (size_t chunk = 12; chunk + 8 <= data.size();) {
        const size_t size = Get<uint32_t>(data, chunk + 4), start = chunk + 8;
        if (data.compare(chunk, 4, "fmt ") == 0) {
            format = Get<Format>(data, start);
            // The extensible form keeps the real tag in the first two bytes of its sub-format, 24
            // bytes into the chunk.
            if (format.tag == 0xFFFE) format.tag = Get<uint16_t>(data, start + 24);
        } else if (data.compare(chunk, 4, "data") == 0) {
            const bool known =
                (format.tag == 1 && (format.bits == 16 || format.bits == 24 || format.bits == 32)) ||
                (format.tag == 3 && format.bits == 32);
            if (!known || format.channels == 0 || format.rate == 0)
                throw std::runtime_error(path.string() + ": only WAV files with 16, 24 or 32 bits are read");
            const size_t width = format.bits / 8u, frameBytes = width * format.channels;
            Sound sound{double(format.rate), std::vector<std::vector<float>>(format.channels)};
            // The chunk may claim more than the file holds, and an incomplete last frame is
            // dropped.
            const size_t frames = std::min(size, data.size() - start) / frameBytes;
            if (frames == 0) break;
            for (size_t c = 0; c < format.channels; ++c)
                for (size_t i = 0; i < frames; ++i)
                    sound.channels[c].push_back(ReadSample(data, start + i * frameBytes + c * width, format));
            return sound;
        }
        // Chunks are padded to an even length: one of 3 bytes takes up 4.
        chunk = start + size + (size & 1);
    }
    throw std::runtime_error(path.string() + " holds no sound");
}

void WriteWav(const std::filesystem::path& path, const Sound& sound) {
    const uint16_t channels = uint16_t(sound.channels.size());
    const uint32_t bytes = uint32_t(sound.GetFrames() * channels * 4);
    const Format format{
        3, channels, uint32_t(sound.rate), uint32_t(sound.rate) * channels * 4, uint16_t(channels * 4), 32};
    std::ofstream file(path, std::ios::binary);
    const auto put = [&](const auto& value) {
        file.write(reinterpret_cast<const char*>(&value), sizeof value);
    };
    file << "RIFF";
    // Counts what follows this number: 4 bytes for WAVE, 26 for fmt, 12 for fact and 8 for the
    // data header, then the samples.
    put(uint32_t(bytes + 50));
    file << "WAVEfmt ";
    put(uint32_t(sizeof format + 2));
    put(format);
    put(uint16_t(0)); // nothing more about the format
    file << "fact";   // which all but whole numbers must have
    put(uint32_t(4));
    put(uint32_t(sound.GetFrames()));
    file << "data";
    put(bytes);
    for (size_t i = 0; i < sound.GetFrames(); ++i)
        for (const auto& channel : sound.channels) put(channel[i]);
    if (!file.flush()) throw std::runtime_error("cannot write " + path.string());
}

Sound MakeDrumLoop(double rate) {
    const size_t beat = size_t(rate / 2); // 120 beats a minute
    Sound sound{rate, {std::vector<float>(beat * 16), std::vector<float>(beat * 16)}};
    std::minstd_rand random(7);
    std::uniform_real_distribution<double> noise(-1, 1);
    // Adds to what is there, so hits may overlap, and stops at the loop's end. wave is called once
    // a frame in order, which the hi-hat's last value relies on.
    const auto hit = [&](size_t start, double seconds, double left, double right, auto&& wave) {
        const size_t end = std::min(sound.GetFrames(), start + size_t(seconds * rate));
        for (size_t i = start; i < end; ++i) {
            const double value = wave(double(i - start) / rate);
            sound.channels[0][i] += float(left * value);
            sound.channels[1][i] += float(right * value);
        }
    };
    // Eighth notes: kick on beats 1 and 3, snare on 2 and 4, hi-hat on all. They share one
    // generator, so another length changes the noise after it.
    for (size_t i = 0; i < 32; ++i) {
        const size_t start = i * beat / 2;
        if (i % 4 == 0)
            hit(start, 0.4, 1.8, 1.8, [](double t) {
                // The pitch is the derivative of the phase, 50 + 120 * exp(-30 t), and falls from
                // 170 to 50 Hz.
                return std::sin(2 * pi * (50 * t + 4 * (1 - std::exp(-t * 30)))) * std::exp(-t * 9);
            });
        if (i % 4 == 2)
            hit(start, 0.25, 1.3, 1.5, [&](double t) {
                return (noise(random) * 0.7 + std::sin(2 * pi * 190 * t) * 0.5) * std::exp(-t * 18);
            });
        double last = 0;
        hit(start, 0.08, 0.5, 0.35, [&](double t) {
            const double value = noise(random), high = value - last;
            last = value;
            return high * std::exp(-t * 60);
        });
    }
    return sound;
}

Sound MakeSwells(double rate, double peak) {
    std::minstd_rand random(11);
    std::uniform_real_distribution<double> noise(-1, 1);
    // Falls by 3 dB an octave: a sum of three low-passes, after Paul Kellet.
    const auto pink = [&, a = 0.0, b = 0.0, c = 0.0]() mutable {
        const double white = noise(random);
        a = 0.99765 * a + white * 0.0990460;
        b = 0.96300 * b + white * 0.2965164;
        c = 0.57000 * c + white * 1.0526913;
        return a + b + c + white * 0.1848;
    };
    // The copies have their own a, b and c but draw from the same generator, so they give three
    // different noises.
    auto middle = pink, left = pink, right = pink;
    Sound sound{rate, {{}, {}}};
    double highest = 0;
    for (int i = 0, frames = int(rate * 2); i < frames; ++i) {
        // The squared sine peaks at a quarter and at three quarters of the length and moves the
        // gain between 0.3 and 1.
        const double swell = 0.3 + 0.7 * std::pow(std::sin(2 * pi * i / frames), 2), common = middle();
        for (auto* const side : {&left, &right}) {
            const double value = swell * (common + 0.5 * (*side)());
            sound.channels[side == &right].push_back(float(value));
            highest = std::max(highest, std::abs(value));
        }
    }
    for (auto& channel : sound.channels)
        for (float& sample : channel) sample *= float(peak / highest);
    return sound;
}

Levels Measure(const Sound& sound) {
    double peak = 0;
    for (const auto& channel : sound.channels)
        for (float sample : channel) peak = std::max(peak, double(std::abs(sample)));
    return {Decibels(peak), Decibels(std::max(peak, TruePeak(sound))), Loudness(sound)};
}
