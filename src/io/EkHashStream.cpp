/*
 * Computes MD5 and RIPEMD-160 digests of a byte stream. Write collects bytes into blocks of 64 and
 * hands each full one through Compress to the TransformBlock of the derived class, which mixes it
 * into the shared state. Finish pads the message to a whole number of blocks, after which the
 * state is the digest. Reset must come before the next message.
 */
#include "io/EkHashStream.h"

#include "io/EkMemoryStream.h"

#include <algorithm>
#include <bit>
#include <cstring>

static_assert(std::endian::native == std::endian::little, "words are read and written as they lie in memory");

void EkHashStream::Reset() {
    // Both algorithms start from these words; MD5 uses the first four. The waiting bytes need no
    // clearing, as a length of 0 marks them as unfilled.
    state = {0x67452301, 0xEFCDAB89, 0x98BADCFE, 0x10325476, 0xC3D2E1F0};
    length = 0;
}

void EkHashStream::Compress(const uint8_t* bytes) {
    std::array<uint32_t, 16> block;
    std::memcpy(block.data(), bytes, sizeof block);
    TransformBlock(block, state);
}

void EkHashStream::Write(const void* bytes, int64_t count) {
    const auto* source = static_cast<const uint8_t*>(bytes);
    while (count > 0) {
        // The total length also tells how full the block is. Writing 100 bytes to a new stream
        // compresses 64 and leaves 36 waiting, and 100 % 64 is 36.
        const auto filled = int64_t(length % waiting.size());
        const int64_t piece = std::min(count, int64_t(waiting.size()) - filled);
        std::copy_n(source, piece, waiting.begin() + filled);
        length += uint64_t(piece);
        source += piece;
        count -= piece;
        if (length % waiting.size() == 0) Compress(waiting.data());
    }
}

void EkHashStream::Finish() {
    // Taken first, because the writes below pass through Write and increase the length themselves.
    const uint64_t bits = length * 8;
    Write("\x80", 1);
    // The length includes the 0x80 byte by now. A message of 3 bytes has 4 and gets 52 more, which
    // makes 56; one of 60 bytes has 61 and gets 59, which makes 120, as the count no longer fits
    // into the first block.
    WritePadding(int64_t((120 - length % 64) % 64)); // leaves 8 bytes of the last block
    Write(&bits, sizeof bits);
}

// For MD5 this is 16 of the 20 bytes, so the unused fifth word stays out.
void EkHashStream::WriteDigest(EkStream& target) const { target.Write(state.data(), GetDigestSize()); }

EkString EkHashStream::GetDigestHex() const {
    EkMemoryStream digest;
    WriteDigest(digest);
    return digest.ReadAllAsHex(true);
}

void EkMD5Stream::TransformBlock(const std::array<uint32_t, 16>& block, State& state) const {
    static constexpr uint32_t sines[64] = {
        0xD76AA478, 0xE8C7B756, 0x242070DB, 0xC1BDCEEE, 0xF57C0FAF, 0x4787C62A, 0xA8304613, 0xFD469501,
        0x698098D8, 0x8B44F7AF, 0xFFFF5BB1, 0x895CD7BE, 0x6B901122, 0xFD987193, 0xA679438E, 0x49B40821,
        0xF61E2562, 0xC040B340, 0x265E5A51, 0xE9B6C7AA, 0xD62F105D, 0x02441453, 0xD8A1E681, 0xE7D3FBC8,
        0x21E1CDE6, 0xC33707D6, 0xF4D50D87, 0x455A14ED, 0xA9E3E905, 0xFCEFA3F8, 0x676F02D9, 0x8D2A4C8A,
        0xFFFA3942, 0x8771F681, 0x6D9D6122, 0xFDE5380C, 0xA4BEEA44, 0x4BDECFA9, 0xF6BB4B60, 0xBEBFBC70,
        0x289B7EC6, 0xEAA127FA, 0xD4EF3085, 0x04881D05, 0xD9D4D039, 0xE6DB99E5, 0x1FA27CF8, 0xC4AC5665,
        0xF4292244, 0x432AFF97, 0xAB9423A7, 0xFC93A039, 0x655B59C3, 0x8F0CCC92, 0xFFEFF47D, 0x85845DD1,
        0x6FA87E4F, 0xFE2CE6E0, 0xA3014314, 0x4E0811A1, 0xF7537E82, 0xBD3AF235, 0x2AD7D2BB, 0xEB86D391,
    };
    static constexpr int rotations[4][4] = {
        {7, 12, 17, 22}, {5, 9, 14, 20}, {4, 11, 16, 23}, {6, 10, 15, 21}};

    // The fifth word belongs to the state but not to MD5: it is passed through unchanged.
    auto [a, b, c, d, unused] = state;
    for (uint32_t i = 0; i < 64; ++i) {
        const uint32_t round = i / 16;
        const uint32_t mixed = round == 0   ? (b & c) | (~b & d)
                               : round == 1 ? (b & d) | (c & ~d)
                               : round == 2 ? b ^ c ^ d
                                            : c ^ (b | ~d);
        // Each round visits all 16 words in an order of its own; the remainder is taken below.
        // Round 1 begins with 5 * 16 + 1 = 81, which is word 1, and continues with 6 and 11.
        const uint32_t word = round == 0 ? i : round == 1 ? 5 * i + 1 : round == 2 ? 3 * i + 5 : 7 * i;
        const uint32_t sum = a + mixed + sines[i] + block[word % 16];
        a = d;
        d = c;
        c = b;
        // b still holds its old value here, which c has just received; the sum had to be formed
        // before the words moved on.
        b += std::rotl(sum, rotations[round][i % 4]);
    }
    state = {state[0] + a, state[1] + b, state[2] + c, state[3] + d, unused};
}

void EkRIPEMDStream::TransformBlock(const std::array<uint32_t, 16>& block, State& state) const {
    static constexpr uint32_t constants[2][5] = {{0, 0x5A827999, 0x6ED9EBA1, 0x8F1BBCDC, 0xA953FD4E},
                                                 {0x50A28BE6, 0x5C4DD124, 0x6D703EF3, 0x7A6D76E9, 0}};
    // By round and word.
    static constexpr int rotations[5][16] = {{11, 14, 15, 12, 5, 8, 7, 9, 11, 13, 14, 15, 6, 7, 9, 8},
                                             {12, 13, 11, 15, 6, 9, 9, 7, 12, 15, 11, 13, 7, 8, 7, 7},
                                             {13, 15, 14, 11, 7, 7, 6, 8, 13, 14, 13, 12, 5, 5, 6, 9},
                                             {14, 11, 12, 14, 8, 6, 5, 5, 15, 12, 15, 14, 9, 9, 8, 6},
                                             {15, 12, 13, 13, 9, 5, 8, 6, 14, 11, 12, 11, 8, 6, 5, 5}};
    // Each round takes the words in the order of the one before, permuted by this.
    static constexpr size_t permutation[16] = {7, 4, 13, 1, 10, 6, 15, 3, 12, 0, 9, 5, 2, 14, 11, 8};

    // Two independent lines of 80 steps start from the same state and are joined only at the end.
    State results[2];
    for (size_t line = 0; line < 2; ++line) {
        auto [a, b, c, d, e] = state;
        for (size_t round = 0; round < 5; ++round)
            for (size_t i = 0; i < 16; ++i) {
                // The second line begins with the words 5, 14, 7. Its round 1 permutes them once,
                // to 6, 11, 3.
                size_t word = line == 0 ? i : (9 * i + 5) % 16;
                for (size_t k = 0; k < round; ++k) word = permutation[word];
                // The second line uses the five functions in reverse order.
                const size_t mix = line == 0 ? round : 4 - round;
                const uint32_t mixed = mix == 0   ? b ^ c ^ d
                                       : mix == 1 ? (b & c) | (~b & d)
                                       : mix == 2 ? (b | ~c) ^ d
                                       : mix == 3 ? (b & d) | (c & ~d)
                                                  : b ^ (c | ~d);
                const uint32_t sum = a + mixed + block[word] + constants[line][round];
                a = e;
                e = d;
                d = std::rotl(c, 10);
                c = b;
                // a already holds the old e, which the algorithm adds after the rotation. The
                // rotation depends on the word, not on the step, so one table serves both lines.
                b = std::rotl(sum, rotations[round][word]) + a;
            }
        results[line] = {a, b, c, d, e};
    }
    // A copy, since the loop overwrites words that it needs later: state[4] takes the old
    // state[0]. Each sum is shifted by one place against the next, as in state[0] = before[1] +
    // results[0][2] + results[1][3].
    const State before = state;
    for (size_t i = 0; i < 5; ++i)
        state[i] = before[(i + 1) % 5] + results[0][(i + 2) % 5] + results[1][(i + 3) % 5];
}
