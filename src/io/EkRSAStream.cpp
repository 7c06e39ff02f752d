#include "io/EkRSAStream.h"

#include "io/EkMemoryStream.h"

#include <algorithm>

EkRSAStream::EkRSAStream(EkStream& target, int keyBits) : EkCryptoStream(target) {
    if (keyBits != 0) SetKeyLength(keyBits);
}

void EkRSAStream::SetKeyLength(int bits) {
    const int halfWords = std::max(bits + 63, 0) / 64;
    SetBlockSizes(4 * halfWords, 8 * halfWords);
    for (EkBigInteger* number : {&publicExponent, &privateExponent, &modulus}) number->Resize(2 * halfWords);
}

void EkRSAStream::GenerateKey(bool randomExponent) {
    const int words = modulus.GetLength();
    const EkBigInteger one(1);
    do {
        EkBigInteger p, q;
        p.Resize(words / 2);
        q.Resize(words / 2);
        p.GeneratePrime(50);
        do q.GeneratePrime(50);
        while (p.Compare(q) == 0);
        modulus = p * q;

        if (randomExponent)
            publicExponent.GeneratePrime(words + 50);
        else
            publicExponent.SetWord(65537);
        p.Subtract(one);
        q.Subtract(one);
        privateExponent = EkBigInteger::ModInverse(publicExponent, p * q);
    } while (privateExponent.IsZero()); // the exponent divides p - 1 or q - 1
}

void EkRSAStream::WriteKey(EkStream& stream, bool privateKey) const {
    modulus.WriteWords(stream);
    (privateKey ? privateExponent : publicExponent).WriteWords(stream);
}

void EkRSAStream::ReadKey(EkStream& stream, bool privateKey) {
    EkBigInteger newModulus = modulus, exponent = modulus;
    newModulus.ReadWords(stream);
    exponent.ReadWords(stream);
    modulus = std::move(newModulus);
    (privateKey ? privateExponent : publicExponent) = std::move(exponent);
}

void EkRSAStream::Transform(std::span<const uint8_t> from, const EkBigInteger& exponent,
                            const EkBigInteger& modulus, Block to) {
    if (exponent.IsZero() || modulus.IsZero()) ThrowNotInitialized();
    EkBigInteger number;
    number.Resize(int(from.size() / 4));
    EkMemoryStream source(from), target;
    number.ReadWords(source);
    number = EkBigInteger::ModPow(number, exponent, modulus);
    number.Resize(int(to.size() / 4));
    number.WriteWords(target);
    std::copy_n(target.GetBytes().begin(), to.size(), to.begin());
}

void EkRSAStream::EncryptBlock(std::span<const uint8_t> plain, Block cipher) {
    Transform(plain, publicExponent, modulus, cipher);
}

void EkRSAStream::DecryptBlock(std::span<const uint8_t> cipher, Block plain) {
    Transform(cipher, privateExponent, modulus, plain);
}
