#pragma once

#include "io/EkBufferingStream.h"

#include <array>

// Blowfish in blocks of 8 bytes, chained. Its words are little-endian and a key always has 56 bytes, shorter
// texts being filled with zeros: the data are not those of other programs.
class EkBlowfishStream : public EkCryptoStream {
  public:
    explicit EkBlowfishStream(EkStream& target);

    void GenerateKey(bool = false) override;
    void WriteKey(EkStream& stream, bool = false) const override;
    void ReadKey(EkStream& stream, bool = false) override;
    // The low byte of each of the first 56 characters.
    void SetKeyText(std::u16string_view text) override;

  protected:
    void EncryptBlock(std::span<const uint8_t> plain, Block cipher) override;
    void DecryptBlock(std::span<const uint8_t> cipher, Block plain) override;

  private:
    using Halves = std::array<uint32_t, 2>;

    void ScheduleKey();
    uint32_t Scramble(uint32_t half) const;
    void Encrypt(Halves& block) const;
    void Decrypt(Halves& block) const;

    std::array<uint8_t, 56> key{};
    std::array<uint32_t, 18> subkeys{};
    std::array<std::array<uint32_t, 256>, 4> boxes{};
};
