/*
 * Converts between bytes and hexadecimal digits on the way to and from another stream, piece by
 * piece through a buffer on the stack, so that any count works without allocation here.
 */
#include "io/EkHexaStream.h"

#include "io/Hexadecimal.h"

#include <algorithm>

namespace {

constexpr int64_t pieceSize = 4096; // bytes, twice as many digits

} // namespace

void EkHexaStream::Write(const void* bytes, int64_t count) {
    const auto* source = static_cast<const uint8_t*>(bytes);
    char digits[2 * pieceSize];
    while (count > 0) {
        // 5000 bytes go out as 8192 and 1808 digits.
        const int64_t piece = std::min(count, pieceSize);
        WriteHexDigits(source, size_t(piece), digits);
        target.Write(digits, 2 * piece);
        source += piece;
        count -= piece;
    }
}

int64_t EkHexaStream::Read(void* buffer, int64_t count) {
    auto* const bytes = static_cast<uint8_t*>(buffer);
    char digits[2 * pieceSize];
    int64_t total = 0;
    while (total < count) {
        const int64_t wanted = std::min(count - total, pieceSize);
        // A lone last digit is dropped.
        const int64_t piece = target.Read(digits, 2 * wanted) / 2;
        // A negative result of the target counts as nothing read.
        ReadHexDigits(digits, size_t(std::max<int64_t>(piece, 0)), bytes + total);
        total += std::max<int64_t>(piece, 0);
        // The target has run short, so the caller gets fewer bytes than asked for.
        if (piece < wanted) break;
    }
    return total;
}
