#pragma once

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <span>
#include <string_view>

inline uint32_t ReadLittleEndian(const uint8_t* bytes, int count) {
    uint32_t value = 0;
    while (count-- > 0) value = value << 8 | bytes[count];
    return value;
}
inline uint32_t ReadBigEndian(const uint8_t* bytes, int count) {
    uint32_t value = 0;
    for (int i = 0; i < count; ++i) value = value << 8 | bytes[i];
    return value;
}

// Whether a file has this text at a position.
inline bool HasText(std::span<const uint8_t> file, std::string_view text, size_t position = 0) {
    return file.size() >= position + text.size() &&
           std::equal(text.begin(), text.end(), file.begin() + ptrdiff_t(position),
                      [](char a, uint8_t b) { return uint8_t(a) == b; });
}

// Walks the chunks of a RIFF or IFF file: four letters, a length, so many bytes and one more if that is odd.
class ChunkReader {
  public:
    // Behind the file's own header.
    ChunkReader(std::span<const uint8_t> chunks, bool bigEndian) : rest(chunks), bigEndian(bigEndian) {}

    // False when not even a name is left.
    bool Next() {
        if (rest.size() < 4) return false;
        name = {reinterpret_cast<const char*>(rest.data()), 4};
        hasLength = rest.size() >= 8;
        length = !hasLength ? 0 : bigEndian ? ReadBigEndian(&rest[4], 4) : ReadLittleEndian(&rest[4], 4);
        rest = rest.subspan(hasLength ? 8 : 4);
        body = rest.first(std::min<size_t>(length, rest.size()));
        rest = rest.subspan(std::min<size_t>(length + (length & 1), rest.size()));
        return true;
    }

    std::string_view name;
    bool hasLength = false;
    size_t length = 0;             // as announced
    std::span<const uint8_t> body; // as much of it as the file has

  private:
    std::span<const uint8_t> rest;
    bool bigEndian;
};
