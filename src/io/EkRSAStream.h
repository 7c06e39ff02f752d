#pragma once

#include "io/EkBigInteger.h"
#include "io/EkBufferingStream.h"

// RSA without padding schemes: blocks of half the modulus are written as numbers of its whole length.
class EkRSAStream : public EkCryptoStream {
  public:
    explicit EkRSAStream(EkStream& target, int keyBits = 0);

    // Of the modulus, rounded up to 64. The keys have to be set or generated afterwards.
    void SetKeyLength(int bits) override;
    // The public exponent is 65537 or a random prime.
    void GenerateKey(bool randomExponent = false) override;
    // The modulus and the private or public exponent; reading needs the key length first.
    void WriteKey(EkStream& stream, bool privateKey = false) const override;
    void ReadKey(EkStream& stream, bool privateKey = false) override;

  protected:
    void EncryptBlock(std::span<const uint8_t> plain, Block cipher) override;
    void DecryptBlock(std::span<const uint8_t> cipher, Block plain) override;

  private:
    static void Transform(std::span<const uint8_t> from, const EkBigInteger& exponent,
                          const EkBigInteger& modulus, Block to);

    EkBigInteger publicExponent, privateExponent, modulus;
};
