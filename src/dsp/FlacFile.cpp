/*
 * Decodes a FLAC file from memory into a sample buffer, or throws. ReadFlac drives the library's
 * decoder, which pulls bytes through Read and delivers the format through ReadInformation, samples
 * through Write and complaints through NoteError. These functions share one Decoding, passed as
 * the data pointer. Write checks each frame against the format that ReadInformation stored, so
 * that has to arrive first. The result is judged only after the decoder has finished.
 */
#include "dsp/AudioFiles.h"

#include "foundation/EkException.h"
#include "foundation/Translate.h"

#include <FLAC/stream_decoder.h>

#include <algorithm>
#include <memory>

namespace {

// What the decoder works on; it calls the functions below.
struct Decoding {
    std::span<const uint8_t> file;
    const LoadingGoesOn& goesOn;
    // Initialised from `file`, so it has to be declared after it. Read shortens it from the front.
    std::span<const uint8_t> rest = file;
    EkAudioSampleBuffer sound{};
    uint64_t announcedFrames = 0;
    bool isDamaged = false;
};

FLAC__StreamDecoderReadStatus Read(const FLAC__StreamDecoder*, FLAC__byte* buffer, size_t* count,
                                   void* data) {
    auto& rest = static_cast<Decoding*>(data)->rest;
    *count = std::min(*count, rest.size());
    std::copy_n(rest.begin(), *count, buffer);
    rest = rest.subspan(*count);
    return *count ? FLAC__STREAM_DECODER_READ_STATUS_CONTINUE
                  : FLAC__STREAM_DECODER_READ_STATUS_END_OF_STREAM;
}

void ReadInformation(const FLAC__StreamDecoder*, const FLAC__StreamMetadata* metadata, void* data) {
    auto& [file, goesOn, rest, sound, announcedFrames, isDamaged] = *static_cast<Decoding*>(data);
    // Once a length is known, a further block can't change the format under the samples.
    if (metadata->type != FLAC__METADATA_TYPE_STREAMINFO || announcedFrames > 0) return;
    const auto& information = metadata->data.stream_info;
    announcedFrames = information.total_samples;
    sound.sampleRate = information.sample_rate;
    sound.bitsPerSample = int(information.bits_per_sample);
    sound.isFloat = false;
    sound.channels.resize(information.channels);
}

FLAC__StreamDecoderWriteStatus Write(const FLAC__StreamDecoder*, const FLAC__Frame* frame,
                                     const FLAC__int32* const channels[], void* data) {
    auto& [file, goesOn, rest, sound, announcedFrames, isDamaged] = *static_cast<Decoding*>(data);
    // Progress is the share of bytes handed to the decoder so far. Stopping here adds no samples,
    // and ReadFlac then throws as it does for a file it can't load.
    if (goesOn && !goesOn(1 - double(rest.size()) / double(file.size())))
        return FLAC__STREAM_DECODER_WRITE_STATUS_ABORT;
    const auto& header = frame->header;
    // Taken before Extend, because this block's samples go behind the ones already there.
    const auto start = size_t(sound.GetFrameCount());
    // A frame may say something else than the beginning of the file.
    if (header.channels != sound.channels.size() || int(header.bits_per_sample) != sound.bitsPerSample ||
        header.sample_rate != sound.sampleRate || !sound.Extend(header.blocksize))
        return FLAC__STREAM_DECODER_WRITE_STATUS_ABORT;
    // Brings every bit depth to the range -1..1. At 16 bits the factor is 65536 / 2147483647, so
    // -32768 becomes -1 and 32767 about 0.99997.
    const double scale = double(int64_t(1) << (32 - header.bits_per_sample)) / INT32_MAX;
    for (size_t c = 0; c < header.channels; ++c)
        std::transform(channels[c], channels[c] + header.blocksize,
                       sound.channels[c].begin() + ptrdiff_t(start),
                       [scale](FLAC__int32 sample) { return float(sample * scale); });
    return FLAC__STREAM_DECODER_WRITE_STATUS_CONTINUE;
}

// What is wrong behind the last frame, such as a tag of another format, does no harm.
void NoteError(const FLAC__StreamDecoder*, FLAC__StreamDecoderErrorStatus, void* data) {
    auto& decoding = *static_cast<Decoding*>(data);
    // Until the stream information arrives, announcedFrames is 0 and no error is noted.
    if (uint64_t(decoding.sound.GetFrameCount()) < decoding.announcedFrames) decoding.isDamaged = true;
}

} // namespace

EkAudioSampleBuffer ReadFlac(std::span<const uint8_t> file, const LoadingGoesOn& goesOn) {
    const std::unique_ptr<FLAC__StreamDecoder, decltype(&FLAC__stream_decoder_delete)> decoder(
        FLAC__stream_decoder_new(), FLAC__stream_decoder_delete);
    if (!decoder) throw EkException(Translate(u"Error allocating flac decoder."));
    // The decoder accepts this setting only before it is initialised.
    FLAC__stream_decoder_set_md5_checking(decoder.get(), true);
    Decoding decoding{file, goesOn};
    if (FLAC__stream_decoder_init_stream(decoder.get(), Read, nullptr, nullptr, nullptr, nullptr, Write,
                                         ReadInformation, NoteError,
                                         &decoding) != FLAC__STREAM_DECODER_INIT_STATUS_OK)
        throw EkException(Translate(u"Error initializing flac decoder."));

    // This can be true although the decoder skipped damaged data and found its place again, so the
    // flag from NoteError and the number of frames count as well.
    const bool isDecoded = FLAC__stream_decoder_process_until_end_of_stream(decoder.get());
    // Only the end compares the sum over all samples.
    const bool isWhole = FLAC__stream_decoder_finish(decoder.get()) && !decoding.isDamaged;
    const EkAudioSampleBuffer& sound = decoding.sound;
    // A stream may give its length as 0, meaning unknown; that is refused too.
    if (!isDecoded || !isWhole || uint64_t(sound.GetFrameCount()) != decoding.announcedFrames ||
        decoding.announcedFrames == 0 || sound.bitsPerSample < 8 || sound.sampleRate < 11000)
        throw EkException(Translate(u"Could not load flac file."));
    // A member of a local object is not moved by a plain return, so without std::move all samples
    // would be copied.
    return std::move(decoding.sound);
}
