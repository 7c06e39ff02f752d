/*
 * Writes audio files with sox or builds them byte by byte, loads them and compares samples, rate,
 * bit depth or error text with what is expected. Outcome turns a load into one string, samples or
 * error message alike, so that good and bad contents fit in one table. The damage test hands
 * altered bytes straight to the readers instead. Random numbers come from fixed seeds, so a
 * failure can be repeated. Two tests need sox on the path.
 */
#include "dsp/AudioFiles.h"
#include "foundation/EkException.h"
#include "support/Folders.h"
#include "support/Texts.h"

#include <gtest/gtest.h>

#include <cmath>
#include <numbers>
#include <random>
#include <string>

namespace {

// Lowest byte first, as WAV stores its numbers: Little(8000, 4) gives 40 1F 00 00.
std::string Little(uint64_t value, int bytes) {
    std::string result;
    for (; bytes > 0; --bytes, value >>= 8) result += char(value);
    return result;
}
std::string Big(uint64_t value, int bytes) {
    const std::string reversed = Little(value, bytes);
    return {reversed.rbegin(), reversed.rend()};
}

// The length counts the body alone; an odd body gets a zero byte after it, as RIFF wants chunks at
// even places. "odd" is stored with length 3 and takes 4 bytes.
std::string Chunk(const char* name, const std::string& body) {
    return name + Little(body.size(), 4) + body + std::string(body.size() % 2, '\0');
}
// The six zero bytes stand where the byte rate and the block size belong. Files built this way
// must load, so the reader can't depend on these two fields.
std::string Format(int tag, int channels, int rate, int bits) {
    return Chunk("fmt ", Little(uint64_t(tag), 2) + Little(uint64_t(channels), 2) +
                             Little(uint64_t(rate), 4) + std::string(6, '\0') + Little(uint64_t(bits), 2));
}
// The total length after RIFF is left at 0, and such files must load all the same.
std::string Riff(const std::string& chunks) { return "RIFF" + std::string(4, '\0') + "WAVE" + chunks; }

std::string BigChunk(const char* name, const std::string& body) { return name + Big(body.size(), 4) + body; }
std::string Aiff(const std::string& chunks) { return "FORM" + std::string(4, '\0') + "AIFF" + chunks; }

// The samples of all channels one after the other, or what was thrown.
std::string Outcome(const std::string& contents, const char* name) {
    const TemporaryFolder folder;
    WriteFile(folder.path() / name, contents);
    try {
        const EkAudioSampleBuffer sound = LoadAudioFile(EkString::FromUTF8((folder.path() / name).string()));
        std::string result = std::to_string(int(sound.sampleRate)) + ":";
        for (const auto& channel : sound.channels)
            for (const float sample : channel) result += " " + EkString::FromReal(sample, 2).ToUTF8();
        return result;
    } catch (const EkException& failure) {
        return failure.GetMessage().ToUTF8();
    }
}

EkAudioSampleBuffer LoadShipped(const char* name) {
    return LoadAudioFile(EkString::FromUTF8(std::string(PROJECT_FOLDER "/tests/dsp/sounds/") + name));
}

} // namespace

TEST(AudioFiles, HoldWhatOtherProgramsWrote) {
    const TemporaryFolder folder;
    constexpr int frames = 3000, channels = 2;
    std::mt19937 random(1);
    std::vector<int32_t> samples(frames * channels);
    for (int32_t& sample : samples) sample = int32_t(random());
    // The extremes of the range: -1 and a value just below 1, which few bits can't reach. With 8
    // bits the nearest is 127/128, almost a whole step away.
    samples[0] = INT32_MIN;
    samples[1] = INT32_MAX;
    WriteFile(folder.path() / "source", {reinterpret_cast<const char*>(samples.data()), samples.size() * 4});

    const struct {
        const char* name;
        const char* format;
        int bits;
    } cases[] = {
        {"8.wav", "-t wavpcm -b 8 -e unsigned-integer", 8},
        {"16.wav", "-t wavpcm -b 16", 16},
        {"24.wav", "-t wavpcm -b 24", 24},
        {"32.wav", "-t wavpcm -b 32 -e signed-integer", 32},
        {"float.wav", "-t wavpcm -b 32 -e floating-point", 32},
        {"8.aiff", "-b 8", 8},
        {"16.aif", "-b 16", 16},
        {"24.AIFF", "-t aiff -b 24", 24},
        {"16.flac", "-b 16", 16},
        {"24.flac", "-b 24", 24},
    };
    for (const auto& [name, format, bits] : cases) {
        const std::string path = (folder.path() / name).string();
        // Raw input has no header, so type, rate and channel count are given before its name. -D
        // turns off dither, whose noise would widen the errors.
        const std::string command = "sox -V1 -D -t s32 -r 96000 -c 2 '" +
                                    (folder.path() / "source").string() + "' " + format + " '" + path +
                                    "' 2>&1";
        ASSERT_EQ(std::system(command.c_str()), 0) << command;
        const EkAudioSampleBuffer sound = LoadAudioFile(EkString::FromUTF8(path));
        ASSERT_EQ(sound.GetFrameCount(), frames) << name;
        EXPECT_EQ(sound.sampleRate, 96000) << name;
        EXPECT_EQ(sound.bitsPerSample, bits) << name;
        // The distance of neighbouring values on a scale from -1 to 1, 1/32768 for 16 bits. It
        // stops at 24 bits because a float has no more precision near full scale.
        const double step = std::ldexp(1.0, 1 - std::min(bits, 24));
        double largest = 0;
        for (size_t i = 0; i < samples.size(); ++i)
            largest = std::max(largest, std::abs(double(sound.channels[i % channels][i / channels]) -
                                                 std::ldexp(double(samples[i]), -31)));
        EXPECT_LE(largest, 1.51 * step) << name;
    }
}

TEST(AudioFiles, MpegSoundIsWhole) {
    // A quarter of a second of a sine. The first frame of such a slow file begins with FF E3.
    EkAudioSampleBuffer sound = LoadShipped("8000.mp3");
    // Exactly 2000 frames, with the sine starting at the first: the silence that MPEG coding adds
    // must be gone. One period is 16 samples, so a shift by a single sample would already miss by
    // nearly 0.2.
    ASSERT_EQ(sound.GetFrameCount(), 2000);
    for (int i = 0; i < 2000; ++i)
        EXPECT_NEAR(sound.channels[0][size_t(i)], 0.5 * std::sin(i * 500 / 8000.0 * 2 * std::numbers::pi),
                    0.05);

    sound = LoadShipped("packets.vob"); // four frames, spread over packets of a film without pictures
    EXPECT_EQ(sound.GetFrameCount(), 4 * 1152);
    EXPECT_EQ(sound.sampleRate, 44100);
}

TEST(AudioFiles, ContentsCount) {
    const std::string two = Little(0, 2) + Little(0x4000, 2), bigTwo = Big(0, 2) + Big(0x4000, 2);
    const std::string format = Format(1, 1, 8000, 16), loaded = "8000: 0.00 0.50";
    // Bit patterns of floats. NaN and infinity must come out as 0.
    const std::string nan = Little(0x7FC00000, 4), infinity = Little(0xFF800000, 4),
                      half = Little(0x3F000000, 4);
    // An 80-bit float: the exponent is 0x400B - 16383 = 12 and the mantissa 1.953125, and 1.953125
    // * 4096 = 8000.
    const std::string rate = Big(0x400BFA0000000000, 8) + Big(0, 2); // 8000
    const std::string common = BigChunk("COMM", Big(1, 2) + Big(2, 4) + Big(16, 2) + rate);
    const std::string samples = BigChunk("SSND", Big(0, 8) + bigTwo);
    const std::string toq = "TOQ1" + std::string(32, '\0') + Little(8000, 4);
    const std::string scale = Little(0x3F800000, 4) + std::string(8, '\0'); // 1
    const std::string invalid = "Invalid file contents. ";
    // The kind of file is found from its contents, as x.dat shows. WAV needs the format before the
    // data, AIFF takes both orders. A length of 0xFFFFFFF8 is -8 if read as signed, which would
    // lead from the end of an 8-byte chunk header back to its start, again and again.
    const struct {
        std::string contents;
        const char* name;
        std::string outcome;
    } cases[] = {
        {Riff(Chunk("LIST", "odd") + format + Chunk("data", two)), "x.wav", loaded},
        {Riff(format + Chunk("data", two)), "x.dat", loaded},
        {Riff(Format(3, 1, 8000, 32) + Chunk("data", nan + infinity + half)), "x.wav",
         "8000: 0.00 0.00 0.50"},
        {Riff(Chunk("data", two) + format), "x.wav", invalid + "No format chunk found."},
        {Riff(format + "data" + Little(0, 4)), "x.wav", invalid + "Invalid data chunk length."},
        {Riff(format + "data" + Little(0x7FFFFFFF, 4) + two), "x.wav",
         invalid + "Could not load WAV samples."},
        {Riff("LIST" + Little(0xFFFFFFF8, 4)), "x.wav", invalid + "No chunk identifier found."},
        {Riff(Format(1, 1, 0, 16) + Chunk("data", two)), "x.wav",
         invalid + "Invalid WAVe file format tag contents."},
        {Riff(Format(1, 1, 8000, 12) + Chunk("data", two)), "x.wav", "Invalid source bitrate."},
        {Aiff(common + samples), "x.aif", loaded},
        {Aiff(samples + common), "x.aif", loaded},
        {Aiff(common + BigChunk("SSND", Big(0xFFFFFFF8, 4) + Big(0, 4) + bigTwo)), "x.aif",
         invalid + "Could not load AIFF samples."},
        {toq + Little(1, 4) + Little(2, 4) + scale + Little(0, 4) + Little(0x40000000, 4), "x.toq", loaded},
        {toq + Little(8, 4) + Little(0x7FFFFFFF, 4) + scale, "x.toq", invalid + "Could not load samples."},
        {"text", "x.txt", "Unknown audio format"},
    };
    // Only the beginning is compared, so a message may go on with details.
    for (const auto& [contents, name, outcome] : cases)
        EXPECT_EQ(Outcome(contents, name).substr(0, outcome.size()), outcome) << name;
}

// Whatever a file says, it loads or fails: the sanitizer sees the rest.
TEST(AudioFiles, DamageIsNoDanger) {
    const TemporaryFolder folder;
    const std::string path = (folder.path() / "x.flac").string();
    ASSERT_EQ(std::system(("sox -D -r 44100 -n -b 16 '" + path + "' synth 0.02 sine 500").c_str()), 0);
    const std::string flac = ReadFile(path), mp3 = ReadFile(PROJECT_FOLDER "/tests/dsp/sounds/8000.mp3");
    // A change of one bit in the middle of the file must be noticed; FLAC frames carry checksums
    // for this.
    std::string oneBit = flac;
    oneBit[flac.size() / 2] ^= 1;
    EXPECT_EQ(Outcome(oneBit, "x.flac"), "Could not load flac file.");

    std::mt19937 random(1);
    int loaded = 0;
    const std::string files[] = {
        flac, mp3, Riff(Chunk("LIST", "odd") + Format(1, 2, 8000, 24) + Chunk("data", std::string(600, 'x'))),
        Aiff(BigChunk("COMM", Big(1, 2) + Big(9, 4) + Big(8, 2) + Big(0x400BFA0000000000, 8) + Big(0, 2)) +
             BigChunk("SSND", std::string(8, '\0') + "123456789"))};
    for (int i = 0; i < 2000; ++i) {
        std::string contents = files[size_t(i) % std::size(files)];
        for (int change = 0; change < 3; ++change) {
            // Changes stay near the start, where the headers with their sizes and counts lie.
            const size_t place = random() % std::min<size_t>(contents.size(), 80);
            contents[place] = random() % 2 ? '\xFF' : char(random());
        }
        // i also picks one of four files, so in eight rounds every file comes once whole and once
        // cut, possibly to nothing.
        if (i % 8 >= 4) contents.resize(random() % contents.size());
        const std::span bytes(reinterpret_cast<const uint8_t*>(contents.data()), contents.size());
        using Bytes = std::span<const uint8_t>;
        static constexpr EkAudioSampleBuffer (*readers[])(Bytes) = {
            ReadWav, ReadAiff, ReadToq, [](Bytes file) { return ReadFlac(file); },
            [](Bytes file) { return ReadMpeg(file); }};
        // Only EkException is an orderly failure. Any other exception escapes the loop and fails
        // the test.
        for (const auto read : readers) try {
                const EkAudioSampleBuffer sound = read(bytes);
                EXPECT_TRUE(std::isfinite(sound.sampleRate) && sound.sampleRate > 0);
                ++loaded;
            } catch (const EkException&) {
            }
    }
    // Of 10000 attempts some must succeed, or the test would reach little beyond the first checks
    // of the readers.
    EXPECT_GT(loaded, 100);
}
