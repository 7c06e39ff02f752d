#include "dsp/AudioFiles.h"

#include "dsp/ChunkReader.h"
#include "io/InvalidContents.h"

#include <mpg123.h>

#include <memory>

#include <unistd.h>

namespace {

using Bytes = std::span<const uint8_t>;

// What a packet of a program stream holds behind its own header.
Bytes GetPacketContents(Bytes packet) {
    size_t i = 0;
    const auto next = [&] { return i < packet.size() ? packet[i] : 0; };
    if ((next() & 0xC0) == 0x80) // MPEG-2
        i = packet.size() < 3 ? packet.size() : 3 + size_t(packet[2]);
    else {
        while (next() == 0xFF) ++i;
        if ((next() & 0xC0) == 0x40) i += 2;                                 // size of the buffer
        i += (next() & 0xF0) == 0x20 ? 5 : (next() & 0xF0) == 0x30 ? 10 : 1; // times
    }
    return packet.subspan(std::min(i, packet.size()));
}

// The first audio stream of a program stream, without pictures and other streams.
std::vector<uint8_t> ExtractAudio(Bytes file) {
    std::vector<uint8_t> audio;
    for (size_t i = 0; i + 6 <= file.size();) {
        const uint32_t code = ReadBigEndian(&file[i], 4);
        if (code >> 8 != 1) {
            ++i;
            continue;
        }
        i += 4;
        if (code < 0x1BC) continue; // headers of the whole, in which no code appears by chance
        const size_t length = std::min<size_t>(ReadBigEndian(&file[i], 2), file.size() - i - 2);
        const Bytes contents = GetPacketContents(file.subspan(i + 2, length));
        if (code == 0x1C0) audio.insert(audio.end(), contents.begin(), contents.end());
        i += 2 + length;
    }
    return audio;
}

// What the decoder reads from.
struct Source {
    Bytes bytes;
    size_t position = 0;

    static ssize_t Read(void* source, void* buffer, size_t count) {
        auto& [bytes, position] = *static_cast<Source*>(source);
        count = std::min(count, bytes.size() - position);
        std::copy_n(bytes.begin() + ptrdiff_t(position), count, static_cast<uint8_t*>(buffer));
        position += count;
        return ssize_t(count);
    }
    static off_t Seek(void* source, off_t offset, int origin) {
        auto& [bytes, position] = *static_cast<Source*>(source);
        const auto size = off_t(bytes.size());
        const off_t target = offset + (origin == SEEK_SET ? 0 : origin == SEEK_END ? size : off_t(position));
        if (target < 0 || target > size) return -1;
        position = size_t(target);
        return target;
    }
};

} // namespace

EkAudioSampleBuffer ReadMpeg(Bytes file, const LoadingGoesOn& goesOn) {
    std::vector<uint8_t> audio;
    if (HasText(file, {"\0\0\1\xBA", 4})) {
        audio = ExtractAudio(file);
        if (audio.empty()) ThrowInvalidContents(u"MPEG stream header error.");
        file = audio;
    } else if (HasText(file, "RIFF") && file.size() >= 12) {
        ChunkReader chunk(file.subspan(12), false);
        do {
            if (!chunk.Next() || !chunk.hasLength || chunk.length > INT32_MAX)
                ThrowInvalidContents(u"Invalid MPEG header in WAVe file.");
        } while (chunk.name != "data");
        file = chunk.body;
    } else if (HasText(file, "INFO") && file.size() >= 8)
        file = file.subspan(std::min<size_t>(8 + size_t(ReadBigEndian(&file[4], 4)), file.size()));

    // The decoder finds the first frame behind tags and up to 1024 other bytes, leaves out a tag at the end,
    // and the silence that encoders add.
    const std::unique_ptr<mpg123_handle, decltype(&mpg123_delete)> decoder(mpg123_new(nullptr, nullptr),
                                                                           mpg123_delete);
    Source source{file};
    EkAudioSampleBuffer sound;
    EkSampleFormat format{.bits = 16};
    long rate = 0;
    int encoding = 0;
    if (!decoder || mpg123_param(decoder.get(), MPG123_ADD_FLAGS, MPG123_QUIET, 0) != MPG123_OK ||
        mpg123_replace_reader_handle(decoder.get(), Source::Read, Source::Seek, nullptr) != MPG123_OK ||
        mpg123_open_handle(decoder.get(), &source) != MPG123_OK ||
        mpg123_getformat(decoder.get(), &rate, &format.channels, &encoding) != MPG123_OK)
        ThrowInvalidContents(u"Error initializing MPEG decoder.");
    // A file may change from stereo to mono on its way: everything comes as it began.
    mpg123_format_none(decoder.get());
    mpg123_format(decoder.get(), rate, format.channels, MPG123_ENC_SIGNED_16);

    sound.sampleRate = double(rate);
    sound.isFloat = false;
    sound.channels.resize(size_t(format.channels));
    std::vector<uint8_t> piece(size_t(1) << 16);
    for (int result = MPG123_OK; result != MPG123_DONE;) {
        if (goesOn && !goesOn(double(source.position) / double(file.size())))
            ThrowInvalidContents(u"Error decompressing MPEG stream.");
        size_t size = 0;
        result = mpg123_read(decoder.get(), piece.data(), piece.size(), &size);
        if ((result != MPG123_OK && result != MPG123_NEW_FORMAT && result != MPG123_DONE) ||
            !sound.AppendInterleaved(std::span(piece).first(size), format))
            ThrowInvalidContents(u"Error decompressing MPEG stream.");
    }
    return sound;
}
