#include "io/EkMemoryStream.h"

#include "io/Hexadecimal.h"

#include <algorithm>
#include <cstring>

void EkMemoryStream::Write(const void* bytes, int64_t count) {
    if (count <= 0) return;
    const auto* const source = static_cast<const uint8_t*>(bytes);
    std::vector<uint8_t>& target = buffer.MakeUnique();
    const int64_t inside = std::min(count, int64_t(target.size()) - position);
    std::copy_n(source, inside, target.begin() + position);
    target.insert(target.end(), source + inside, source + count);
    position += count;
}

int64_t EkMemoryStream::Read(void* target, int64_t count) {
    count = std::clamp<int64_t>(count, 0, GetLength() - position);
    if (count > 0) std::memcpy(target, GetCurrentPointer(), size_t(count));
    position += count;
    return count;
}

EkStream::Line EkMemoryStream::ReadLine(char* target, int size) {
    const std::span<const uint8_t> bytes = GetBytes();
    Line result = IsEnd() ? Line::Nothing : Line::Partial;
    char* const last = target + std::max(size, 1) - 1;
    while (result == Line::Partial && target < last) {
        if (IsEnd()) {
            result = Line::Whole;
            break;
        }
        const char byte = char(bytes[size_t(position++)]);
        if (byte == '\n')
            result = Line::Whole;
        else if (byte != '\r')
            *target++ = byte;
    }
    if (size > 0) *target = 0;
    return result;
}

void EkMemoryStream::Seek(int64_t offset, Origin origin) {
    const int64_t start = origin == Origin::Begin ? 0 : origin == Origin::End ? GetLength() : position;
    position = offset < -start ? 0 : offset > GetLength() - start ? GetLength() : start + offset;
}

void EkMemoryStream::SetBuffer(EkSharedBuffer shared) {
    buffer = std::move(shared);
    position = 0;
}

void EkMemoryStream::LoadHex(std::u16string_view digits) {
    const std::vector<uint8_t> bytes = BytesFromHex(digits);
    Write(bytes.data(), int64_t(bytes.size()));
}
