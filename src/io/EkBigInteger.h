#pragma once

#include "foundation/EkStream.h"

#include <vector>

// A whole number, not negative, of any size: 32-bit words, the lowest first. Its length counts them all, also
// leading zeros.
class EkBigInteger {
  public:
    EkBigInteger() = default;
    explicit EkBigInteger(uint32_t value) : words{value} {}

    int GetLength() const { return int(words.size()); }
    // New words are zero.
    void Resize(int length) { words.resize(size_t(length)); }
    // Keeps the length, which becomes at least one word.
    void SetWord(uint32_t value);
    bool IsZero() const;
    // -1, 0 or 1, by value.
    int Compare(const EkBigInteger& other) const;

    // As many words as there are, little-endian.
    void ReadWords(EkStream& stream);
    void WriteWords(EkStream& stream) const;
    // Eight digits a word.
    EkString ToHexText() const;

    // The other one is not larger.
    void Subtract(const EkBigInteger& other);
    friend EkBigInteger operator*(const EkBigInteger& a, const EkBigInteger& b);
    // The divisor is not zero.
    friend EkBigInteger operator%(EkBigInteger a, const EkBigInteger& divisor);
    // As long as the modulus, which is not zero.
    static EkBigInteger ModPow(const EkBigInteger& base, const EkBigInteger& exponent,
                               const EkBigInteger& modulus);
    // Zero when there is none.
    static EkBigInteger ModInverse(const EkBigInteger& value, const EkBigInteger& modulus);

    // Every word, so that nobody can guess them.
    void RandomFill();
    // Of the present length, with both highest bits set: the product of two has twice as many bits.
    void GeneratePrime(int trials);
    // Each trial lets a composite number pass in at most one of four cases.
    bool IsProbablePrime(int trials) const;

  private:
    using Words = std::vector<uint32_t>;

    void Trim();
    void Add(const EkBigInteger& other);
    void AddWord(uint32_t value);
    // Leaves the remainder here.
    void Divide(const EkBigInteger& divisor, Words* quotient);
    static void Multiply(const Words& a, const Words& b, Words& product);

    Words words;
};
