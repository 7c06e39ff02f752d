/*
 * Encrypts and decrypts a stream in 8-byte blocks with Blowfish, chained by CBC. A key comes from
 * GenerateKey, ReadKey or SetKeyText, and all three end in ScheduleKey, which derives the subkeys
 * and boxes that the block functions read and only then sets the block sizes.
 */
#include "io/EkBlowfishStream.h"

#include "io/BlowfishDigits.h"

#include <algorithm>
#include <bit>
#include <cstring>

static_assert(std::endian::native == std::endian::little, "blocks are transformed as they lie in memory");

EkBlowfishStream::EkBlowfishStream(EkStream& target) : EkCryptoStream(target) {
    SetBlockModification(std::make_unique<CBCBlockModification>());
}

void EkBlowfishStream::ScheduleKey() {
    const uint32_t* digits = blowfishDigits;
    for (size_t i = 0; i < subkeys.size(); ++i) {
        uint32_t word = 0;
        // The key is used in a circle, highest byte first: with 56 bytes, subkey 14 starts again
        // at byte 0.
        for (size_t k = 0; k < 4; ++k) word = word << 8 | key[(4 * i + k) % key.size()];
        subkeys[i] = *digits++ ^ word;
    }
    for (auto& box : boxes)
        for (uint32_t& word : box) word = *digits++;

    // Each encrypted block replaces the next two words and is the input of the following one, so
    // the cipher already works with what has been replaced. Another order would give other tables.
    Halves block{};
    const auto fill = [&](auto& words) {
        for (size_t i = 0; i < words.size(); i += 2) {
            Encrypt(block);
            words[i] = block[0];
            words[i + 1] = block[1];
        }
    };
    fill(subkeys);
    for (auto& box : boxes) fill(box);
    SetBlockSizes(8, 8); // not earlier: without a key no data may pass
}

inline uint32_t EkBlowfishStream::Scramble(uint32_t half) const {
    return ((boxes[0][half >> 24] + boxes[1][half >> 16 & 255]) ^ boxes[2][half >> 8 & 255]) +
           boxes[3][half & 255];
}

void EkBlowfishStream::Encrypt(Halves& block) const {
    auto [left, right] = block;
    // Two rounds a pass, with the halves trading roles instead of places; the last line puts them
    // in their final order.
    for (size_t i = 0; i < 16; i += 2) {
        left ^= subkeys[i];
        right ^= Scramble(left) ^ subkeys[i + 1];
        left ^= Scramble(right);
    }
    block = {right ^ subkeys[17], left ^ subkeys[16]};
}

void EkBlowfishStream::Decrypt(Halves& block) const {
    auto [left, right] = block;
    // The same rounds with the subkeys from 17 down to 0 undo Encrypt; Scramble needs no inverse,
    // as its values cancel under xor.
    for (size_t i = 17; i > 1; i -= 2) {
        left ^= subkeys[i];
        right ^= Scramble(left) ^ subkeys[i - 1];
        left ^= Scramble(right);
    }
    block = {right ^ subkeys[0], left ^ subkeys[1]};
}

void EkBlowfishStream::EncryptBlock(std::span<const uint8_t> plain, Block cipher) {
    Halves block;
    std::memcpy(&block, plain.data(), sizeof block);
    Encrypt(block);
    std::memcpy(cipher.data(), &block, sizeof block);
}

void EkBlowfishStream::DecryptBlock(std::span<const uint8_t> cipher, Block plain) {
    Halves block;
    std::memcpy(&block, cipher.data(), sizeof block);
    Decrypt(block);
    std::memcpy(plain.data(), &block, sizeof block);
}

void EkBlowfishStream::GenerateKey(bool) {
    FillWithKeyMaterial(key);
    ScheduleKey();
}

void EkBlowfishStream::WriteKey(EkStream& stream, bool) const {
    stream.Write(key.data(), int64_t(key.size()));
}

void EkBlowfishStream::ReadKey(EkStream& stream, bool) {
    // Read aside, so that a failed read leaves the old key and its schedule together.
    std::array<uint8_t, 56> read;
    stream.ReadRequired(read.data(), int64_t(read.size()));
    key = read;
    ScheduleKey();
}

void EkBlowfishStream::SetKeyText(std::u16string_view text) {
    // Clears what an earlier key would leave behind a text shorter than 56 characters.
    key = {};
    std::transform(text.begin(), text.begin() + std::min(text.size(), key.size()), key.begin(),
                   [](char16_t c) { return uint8_t(c); });
    ScheduleKey();
}
