/*
 * Turns a path into sound in memory. LoadAudioFile reads the file whole, picks a reader by
 * extension or else tries them in turn, and refuses a result without frames. The WAV, AIFF and TOQ
 * readers check the header, find the samples and convert them to one row of floats per channel.
 * WAV and AIFF are walked chunk by chunk, while TOQ keeps its fields at fixed positions. A failed
 * check throws, so a half-read sound is not returned.
 */
#include "dsp/AudioFiles.h"

#include "dsp/ChunkReader.h"
#include "foundation/EkFormatter.h"
#include "io/EkFile.h"
#include "io/EkStdFileStream.h"
#include "io/InvalidContents.h"

#include <cmath>
#include <cstring>
#include <utility>

namespace {

constexpr int64_t largestFile = 1 << 30;

// The ten bytes in which AIFF files state their rate: 80 bits of the floating-point processors of old.
double ExtendedToDouble(const uint8_t* bytes) {
    // The sign shares these two bytes with the 15-bit exponent. It is masked off here and applied
    // at the end.
    const int exponent = int(ReadBigEndian(bytes, 2) & 0x7FFF);
    // The mantissa has 64 bits with its leading one written out, hence the 63 below; 16383 is the
    // bias of the exponent. 44100 Hz has exponent 0x400E (16398) and a mantissa of 0xAC44 followed
    // by zeros, which is 44100 * 2^48; scaled by 2^(16398 - 16383 - 63) = 2^-48 it gives 44100.
    const double mantissa = ReadBigEndian(bytes + 2, 4) * 0x1p32 + ReadBigEndian(bytes + 6, 4);
    const double value = exponent == 0x7FFF ? INFINITY : std::ldexp(mantissa, exponent - 16383 - 63);
    return bytes[0] & 0x80 ? -value : value;
}

// Asked before a buffer gets its channels, so that a count from the file cannot size it beyond the
// limit.
bool HasUsableChannels(const EkSampleFormat& format) {
    return format.channels > 0 && format.channels <= EkAudioSampleBuffer::maxChannels;
}

std::vector<uint8_t> ReadWholeFile(const EkString& path) {
    EkStdFileStream stream(path, EkFileMode::Read);
    const int64_t size = stream.GetSize();
    if (size > largestFile) ThrowInvalidContents(u"Could not load samples.");
    std::vector<uint8_t> bytes(size_t(size), 0);
    // Should fewer bytes arrive than the size promised, the zeros behind them are cut off, or they
    // would pass for file contents.
    bytes.resize(size_t(stream.Read(bytes.data(), size)));
    return bytes;
}

} // namespace

EkAudioSampleBuffer ReadWav(std::span<const uint8_t> file) {
    if (file.size() < 12) ThrowInvalidContents(u"No WAVe header found.");
    if (!HasText(file, "RIFF")) ThrowInvalidContents(u"The stream is not a RIFF standard file.");
    if (!HasText(file, "WAVE", 8)) ThrowInvalidContents(u"Note a WAVe file.");

    EkAudioSampleBuffer sound;
    EkSampleFormat format;
    // Skips RIFF, the overall length and WAVE; that length is not compared with the size of the
    // file.
    for (ChunkReader chunk(file.subspan(12), false); chunk.Next();) {
        if (chunk.name == "fmt ") {
            if (chunk.body.size() < 16) ThrowInvalidContents(u"No format chunk found.");
            const uint8_t* const fields = chunk.body.data();
            const uint32_t tag = ReadLittleEndian(fields, 2);
            sound.sampleRate = ReadLittleEndian(fields + 4, 4);
            format = {.channels = int(ReadLittleEndian(fields + 2, 2)),
                      .bits = int(ReadLittleEndian(fields + 14, 2)),
                      .isFloat = tag == 3};
            // Tag 1 stands for whole numbers, 3 for floating point. Other encodings end here,
            // before a sample is converted.
            if ((tag != 1 && tag != 3) || sound.sampleRate == 0 || !HasUsableChannels(format))
                ThrowInvalidContents(u"Invalid WAVe file format tag contents.");
        } else if (chunk.name == "data") {
            if (!chunk.hasLength) ThrowInvalidContents(u"No data chunk length found.");
            if (chunk.length == 0 || chunk.length > INT32_MAX)
                ThrowInvalidContents(u"Invalid data chunk length.");
            // An accepted format has at least one channel, so zero means that the samples came
            // before their description.
            if (format.channels == 0) ThrowInvalidContents(u"No format chunk found.");
            sound.bitsPerSample = format.bits;
            sound.isFloat = format.isFloat;
            sound.channels.resize(size_t(format.channels));
            if (chunk.body.size() < chunk.length || !sound.AppendInterleaved(chunk.body, format))
                ThrowInvalidContents(u"Could not load WAV samples.");
            // Chunks behind the samples are not looked at.
            return sound;
        } else if (!chunk.hasLength)
            ThrowInvalidContents(u"No unknown chunk length found.");
    }
    ThrowInvalidContents(u"No chunk identifier found.");
}

EkAudioSampleBuffer ReadAiff(std::span<const uint8_t> file) {
    if (!HasText(file, "FORM") || !HasText(file, "AIFF", 8))
        ThrowInvalidContents(u"The stream is not an AIFF standard file.");

    // They may stand in either order.
    std::span<const uint8_t> common, samples;
    // An empty span stands for "not found yet". That works because COMM is taken only with 18
    // bytes or more, and SSND only when something follows its start.
    for (ChunkReader chunk(file.subspan(12), true); common.empty() || samples.empty();) {
        if (!chunk.Next()) EkStream::ThrowReadError();
        if (chunk.name == "COMM") {
            if (chunk.body.size() < 18) EkStream::ThrowReadError();
            common = chunk.body;
        } else if (chunk.name == "SSND") {
            // The sound is preceded by two fields of four bytes, the first of which tells how many
            // more bytes to skip: 4 gives a start of 12. A start of 0 marks a chunk too short for
            // the fields.
            const size_t start = chunk.body.size() < 8 ? 0 : 8 + size_t(ReadBigEndian(chunk.body.data(), 4));
            if (start == 0 || start >= chunk.length || chunk.body.size() < chunk.length)
                ThrowInvalidContents(u"Could not load AIFF samples.");
            samples = chunk.body.subspan(start);
        }
    }

    EkAudioSampleBuffer sound;
    const EkSampleFormat format{.channels = int(ReadBigEndian(common.data(), 2)),
                                .bits = int(ReadBigEndian(&common[6], 2)),
                                .bigEndian = true};
    sound.sampleRate = std::floor(ExtendedToDouble(&common[8]) + 0.5);
    sound.bitsPerSample = format.bits;
    sound.isFloat = false;
    // An exponent of 0x7FFF has become infinity and is refused here, like rates that round to zero
    // or less.
    if (!HasUsableChannels(format) || !(sound.sampleRate > 0) || !std::isfinite(sound.sampleRate))
        ThrowInvalidContents(u"The stream is not an AIFF standard file.");
    sound.channels.resize(size_t(format.channels));
    if (!sound.AppendInterleaved(samples, format)) ThrowInvalidContents(u"Could not load AIFF samples.");
    return sound;
}

// The system's own format: a header of 60 bytes, then the whole numbers of one channel after the other.
EkAudioSampleBuffer ReadToq(std::span<const uint8_t> file) {
    if (file.size() < 60) ThrowInvalidContents(u"No TOQ header found.");
    // As signed numbers, values from 2^31 up turn negative and fail the checks below.
    const auto rate = int32_t(ReadLittleEndian(&file[36], 4)),
               channels = int32_t(ReadLittleEndian(&file[40], 4));
    const auto frames = int32_t(ReadLittleEndian(&file[44], 4));
    EkAudioSampleBuffer sound;
    // Copied because the bytes need not be aligned for a number. It is used only after the check
    // for a finite value.
    std::memcpy(&sound.fullScale, &file[48], sizeof sound.fullScale);
    if (!HasText(file, "TOQ1") || rate <= 0 || channels <= 0 || channels > EkAudioSampleBuffer::maxChannels ||
        frames <= 0 || !std::isfinite(sound.fullScale))
        ThrowInvalidContents(u"Invalid TOQ header.");
    sound.sampleRate = rate;
    sound.bitsPerSample = 32;

    const uint8_t* samples = file.data() + 60;
    sound.channels.resize(size_t(channels));
    // Two channels of 100 frames need 800 bytes behind the header. The size is compared first, so
    // Extend is not called for frames that the file does not have; surplus bytes are ignored.
    if ((file.size() - 60) / 4 < size_t(channels) * size_t(frames) || !sound.Extend(size_t(frames)))
        ThrowInvalidContents(u"Could not load samples.");
    // The largest whole number becomes fullScale: when that is 1, 0x40000000 gives about 0.5.
    const double scale = double(sound.fullScale) / INT32_MAX;
    for (auto& channel : sound.channels)
        for (float& sample : channel) {
            // Multiplied as double, since a float cannot hold every 32-bit whole number.
            sample = float(int32_t(ReadLittleEndian(samples, 4)) * scale);
            samples += 4;
        }
    return sound;
}

namespace {

using Bytes = std::span<const uint8_t>;
using Reader = EkAudioSampleBuffer (*)(Bytes file, const LoadingGoesOn& goesOn);
// Of what needs no decoding.
template <EkAudioSampleBuffer (*read)(Bytes)>
EkAudioSampleBuffer ReadAtOnce(Bytes file, const LoadingGoesOn&) {
    return read(file);
}
// The order counts for files of unknown extension: the first reader that does not throw wins.
constexpr std::pair<std::u16string_view, Reader> readers[] = {{u"wav", ReadAtOnce<ReadWav>},
                                                              {u"aif", ReadAtOnce<ReadAiff>},
                                                              {u"toq", ReadAtOnce<ReadToq>},
                                                              {u"flac", ReadFlac},
                                                              {u"mp3", ReadMpeg}};

} // namespace

EkAudioSampleBuffer LoadAudioFile(const EkString& path, const LoadingGoesOn& goesOn) {

    const std::vector<uint8_t> file = ReadWholeFile(path);
    const auto read = [&] {
        EkString extension = EkFile::GetExtensionPart(path);
        // Makes "aiff" and "aifc" find the same row; ReadAiff still insists on AIFF in the header.
        if (CompareTextNoCase(extension.Substring(0, 3), u"aif") == 0) extension = u"aif";
        // A known extension is final: when its reader throws, no other format is tried.
        for (const auto& [name, reader] : readers)
            if (CompareTextNoCase(extension, name) == 0) return reader(file, goesOn);
        for (const auto& [name, reader] : readers) try {
                return reader(file, goesOn);
            } catch (const EkException&) { // the next one may know it
            }
        throw EkException(FormatText(Translate(u"Unknown audio format {0}."), path));
    };
    EkAudioSampleBuffer sound = read();
    if (sound.GetFrameCount() < 1) throw EkException(Translate(u"Empty audio file."));
    return sound;
}
