/*
 * Deflates bytes written to it into a target stream, or inflates what it reads from one. One
 * buffer serves both directions: it collects deflate's output on the way to the target, or holds
 * compressed input until inflate has used it up. state exists from a successful Open until
 * Release, and Read and Write test it to see whether the stream is open. A deflating stream goes
 * through Open, Write and Finish in that order, and Close throws if Finish was left out.
 */
#include "io/EkZLibStream.h"

#include "foundation/EkException.h"
#include "foundation/Translate.h"

#include <algorithm>
#include <limits>

#include <zlib.h>

namespace {

constexpr unsigned bufferSize = 16384;
// zlib counts in 32 bits.
constexpr int64_t largestPiece = 1 << 30;

[[noreturn]] void ThrowInvalid(int32_t code) {
    throw EkException(Translate(u"Source compressed stream has invalid content."), code);
}

} // namespace

EkZLibStream::EkZLibStream() = default;
EkZLibStream::EkZLibStream(EkStream& target, Direction direction, int level) {
    Open(target, direction, level);
}
// Goes to Release and not to Close, so that destroying an unfinished writer, as when an exception
// passes through, does not throw again.
EkZLibStream::~EkZLibStream() { Release(); }

void EkZLibStream::Release() {
    // The flag picks the matching zlib call, so Open has to close the old state before it sets
    // deflating anew.
    if (state) deflating ? deflateEnd(state.get()) : inflateEnd(state.get());
    state.reset();
}

void EkZLibStream::Open(EkStream& newTarget, Direction direction, int level) {
    Close();
    auto fresh = std::make_unique<z_stream_s>();
    deflating = direction == Direction::Deflate;
    // Maps 1 to 100 onto zlib's 0 to 9: 1 gives 0, 50 gives 49 / 10 = 4 and 100 gives 9.
    if ((deflating ? deflateInit(fresh.get(), std::clamp((level - 1) / 10, 0, 9))
                   : inflateInit(fresh.get())) != Z_OK)
        throw EkException(Translate(deflating ? EkString(u"Could not initialize deflating.")
                                              : u"Could not initialize inflating."),
                          EkException::CannotOpen);
    // Taken over only after zlib has set it up, so Release never ends a state that failed to
    // start.
    state = std::move(fresh);
    if (!buffer) buffer = std::make_unique_for_overwrite<uint8_t[]>(bufferSize);
    target = &newTarget;
    total = 0;
    atEnd = false;
}

void EkZLibStream::Close() {
    if (deflating && state)
        throw EkException(Translate(u"ZLIB stream has not been terminated."), EkException::BadData);
    Release();
    target = nullptr;
}

void EkZLibStream::Deflate(int mode) {
    // A full buffer may mean that zlib holds more output, so this repeats until a call leaves
    // room.
    do {
        state->next_out = buffer.get();
        state->avail_out = bufferSize;
        deflate(state.get(), mode);
        if (state->avail_out < bufferSize) target->Write(buffer.get(), bufferSize - state->avail_out);
    } while (state->avail_out == 0);
}

void EkZLibStream::Write(const void* bytes, int64_t count) {
    if (!deflating || !state) ThrowNotImplemented(u"write to stream");
    const auto* source = static_cast<const Bytef*>(bytes);
    for (int64_t piece; count > 0; count -= piece, source += piece, total += piece) {
        piece = std::min(count, largestPiece);
        state->next_in = const_cast<Bytef*>(source);
        state->avail_in = uInt(piece);
        Deflate(Z_NO_FLUSH);
    }
}

void EkZLibStream::Finish() {
    if (!deflating || !state) return;
    Deflate(Z_FINISH);
    Release();
}

int64_t EkZLibStream::Read(void* bytes, int64_t count) {
    if (deflating || !state) ThrowNotImplemented(u"read from stream");
    int64_t done = 0;
    while (done < count && !atEnd) {
        if (state->avail_in == 0) {
            const int64_t more = target->Read(buffer.get(), bufferSize);
            // A source that runs dry before zlib's end mark is an error, not a short read.
            if (more <= 0) ThrowInvalid(EkException::General);
            state->next_in = buffer.get();
            state->avail_in = uInt(more);
        }
        const int64_t piece = std::min(count - done, largestPiece);
        state->next_out = static_cast<Bytef*>(bytes) + done;
        state->avail_out = uInt(piece);
        const int result = inflate(state.get(), Z_SYNC_FLUSH);
        done += piece - state->avail_out;
        atEnd = result == Z_STREAM_END;
        // Z_BUF_ERROR only says that no progress was possible; the next round brings more input.
        if (!atEnd && result != Z_OK && result != Z_BUF_ERROR) ThrowInvalid(EkException::BadData);
    }
    total += done;
    return done;
}
