/*
 * Does arithmetic on whole numbers held as 32-bit words, up to modular powers, inverses and the
 * search for primes. Sums and products run in 64 bits, whose upper half carries over to the next
 * word. Divide turns a number into its remainder, and ModPow, ModInverse and the primality test
 * all rest on it. Numbers may have leading zeros, so they are compared by value.
 */
#include "io/EkBigInteger.h"

#include "foundation/Translate.h"
#include "io/EkBufferingStream.h"

#include <algorithm>
#include <bit>

namespace {

constexpr uint64_t wordRange = uint64_t(1) << 32;

} // namespace

void EkBigInteger::SetWord(uint32_t value) {
    words.assign(std::max<size_t>(words.size(), 1), 0);
    words[0] = value;
}

bool EkBigInteger::IsZero() const {
    return std::all_of(words.begin(), words.end(), [](uint32_t word) { return word == 0; });
}

int EkBigInteger::Compare(const EkBigInteger& other) const {
    for (size_t i = std::max(words.size(), other.words.size()); i-- > 0;) {
        const uint32_t a = i < words.size() ? words[i] : 0;
        const uint32_t b = i < other.words.size() ? other.words[i] : 0;
        if (a != b) return a < b ? -1 : 1;
    }
    return 0;
}

void EkBigInteger::ReadWords(EkStream& stream) {
    // Read aside, so that the number stays as it was if ReadRequired throws.
    Words read(words.size());
    stream.ReadRequired(read.data(), int64_t(read.size() * sizeof read[0]));
    words.swap(read);
}

void EkBigInteger::WriteWords(EkStream& stream) const {
    stream.Write(words.data(), int64_t(words.size() * sizeof words[0]));
}

EkString EkBigInteger::ToHexText() const {
    EkString text;
    for (size_t i = words.size(); i-- > 0;) text += UnsignedToText(words[i], 16, 8, u'0').View();
    return text;
}

void EkBigInteger::Trim() {
    while (!words.empty() && words.back() == 0) words.pop_back();
}

void EkBigInteger::Add(const EkBigInteger& other) {
    // One word more than the longer number takes the last carry; ModInverse trims it off again
    // when it is zero.
    words.resize(std::max(words.size(), other.words.size()) + 1);
    uint64_t sum = 0;
    for (size_t i = 0; i < words.size(); ++i) {
        sum += uint64_t(words[i]) + (i < other.words.size() ? other.words[i] : 0);
        words[i] = uint32_t(sum);
        sum >>= 32;
    }
}

void EkBigInteger::AddWord(uint32_t value) {
    for (size_t i = 0; i < words.size() && value != 0; ++i) {
        words[i] += value;
        // A sum below what was added has wrapped: 0xFFFFFFFF + 2 leaves 1 and carries 1. A carry
        // out of the highest word is lost.
        value = words[i] < value;
    }
}

void EkBigInteger::Subtract(const EkBigInteger& other) {
    int64_t difference = 0;
    for (size_t i = 0; i < words.size(); ++i) {
        difference += int64_t(words[i]) - (i < other.words.size() ? other.words[i] : 0);
        words[i] = uint32_t(difference);
        // The shift keeps the sign, so a borrow goes on as -1: 0 - 1 writes 0xFFFFFFFF.
        difference >>= 32;
    }
}

void EkBigInteger::Multiply(const Words& a, const Words& b, Words& product) {
    // Wipes the product first, so it must be neither a nor b.
    product.assign(a.size() + b.size(), 0);
    for (size_t i = 0; i < a.size(); ++i) {
        uint64_t sum = 0;
        for (size_t k = 0; k < b.size(); ++k) {
            // Cannot overflow: (2^32 - 1)^2 + 2 * (2^32 - 1) is just 2^64 - 1.
            sum += uint64_t(a[i]) * b[k] + product[i + k];
            product[i + k] = uint32_t(sum);
            sum >>= 32;
        }
        product[i + b.size()] = uint32_t(sum);
    }
}

// Long division with words for digits. Both numbers are shifted until the divisor's highest bit is set: a
// digit guessed from the highest words is then at most two too large.
void EkBigInteger::Divide(const EkBigInteger& divisor, Words* quotient) {
    // A copy, because it gets shifted. For 7 / 3 the shift is 30 bits: 0x1C0000000 / 0xC0000000
    // gives the digit 2 and leaves 0x40000000, which shifted back is the remainder 1.
    Words d = divisor.words;
    while (!d.empty() && d.back() == 0) d.pop_back();
    if (d.empty()) throw EkException(u"Division by zero.", EkException::InvalidArgument);
    if (quotient) quotient->assign(words.size() >= d.size() ? words.size() - d.size() + 1 : 0, 0);
    if (words.size() < d.size()) return;

    const int shift = std::countl_zero(d.back());
    const auto shiftLeft = [shift](Words& number) {
        uint64_t carry = 0;
        for (uint32_t& word : number) {
            carry |= uint64_t(word) << shift;
            word = uint32_t(carry);
            carry >>= 32;
        }
    };
    shiftLeft(d);
    // Takes the bits shifted out at the top and gives the first step its word i + n.
    words.push_back(0);
    shiftLeft(words);

    const size_t n = d.size();
    const uint64_t highest = d[n - 1], second = n > 1 ? d[n - 2] : 0;
    for (size_t i = words.size() - n; i-- > 0;) {
        const uint64_t top = uint64_t(words[i + n]) << 32 | words[i + n - 1];
        uint64_t digit = std::min(top / highest, wordRange - 1);
        uint64_t rest = top - digit * highest;
        // The divisor's second word lowers the digit until it is at most one too large. Once rest
        // needs more than 32 bits the comparison could not hold, and rest << 32 would overflow.
        while (n > 1 && rest < wordRange && digit * second > (rest << 32 | words[i + n - 2])) {
            --digit;
            rest += highest;
        }
        uint64_t product = 0;
        int64_t difference = 0;
        for (size_t k = 0; k <= n; ++k) {
            product += k < n ? digit * d[k] : 0;
            difference += int64_t(words[i + k]) - int64_t(uint32_t(product));
            words[i + k] = uint32_t(difference);
            difference >>= 32;
            product >>= 32;
        }
        if (difference < 0) { // one too large after all
            --digit;
            // Adds the divisor back once; the carry out of the top cancels the borrow.
            uint64_t sum = 0;
            for (size_t k = 0; k <= n; ++k) {
                sum += uint64_t(words[i + k]) + (k < n ? d[k] : 0);
                words[i + k] = uint32_t(sum);
                sum >>= 32;
            }
        }
        if (quotient) (*quotient)[i] = uint32_t(digit);
    }

    words.resize(n);
    uint64_t carry = 0;
    for (size_t i = n; i-- > 0;) {
        carry = carry << 32 | words[i];
        words[i] = uint32_t(carry >> shift);
    }
}

EkBigInteger operator*(const EkBigInteger& a, const EkBigInteger& b) {
    EkBigInteger product;
    EkBigInteger::Multiply(a.words, b.words, product.words);
    return product;
}

EkBigInteger operator%(EkBigInteger a, const EkBigInteger& divisor) {
    a.Divide(divisor, nullptr);
    return a;
}

EkBigInteger EkBigInteger::ModPow(const EkBigInteger& base, const EkBigInteger& exponent,
                                  const EkBigInteger& modulus) {
    const EkBigInteger factor = base % modulus;
    // Reduced as well, so that a modulus of 1 gives 0.
    EkBigInteger result = EkBigInteger(1) % modulus, product;
    const auto multiply = [&](const EkBigInteger& by) {
        Multiply(result.words, by.words, product.words);
        product.Divide(modulus, nullptr);
        result.words.swap(product.words);
    };
    // Squares for each bit from the top and multiplies where it is set: for the exponent 5, binary
    // 101, the result goes through b, b^2, b^4 and b^5.
    for (size_t bit = exponent.words.size() * 32; bit-- > 0;) {
        multiply(result);
        if (exponent.words[bit / 32] >> bit % 32 & 1) multiply(factor);
    }
    result.Resize(modulus.GetLength());
    return result;
}

// Euclid's algorithm; `before` and `now` are the factors of the value that go with the remainders. Their
// signs alternate.
EkBigInteger EkBigInteger::ModInverse(const EkBigInteger& value, const EkBigInteger& modulus) {
    // For 3 modulo 7 the quotients 2 and 3 take before to 1 and then 2, and negative ends as
    // false: the inverse is 7 - 2 = 5, and 3 * 5 = 15 leaves 1.
    EkBigInteger dividend = modulus, divisor = value % modulus;
    EkBigInteger before(0), now(1), quotient;
    bool negative = false;
    while (!divisor.IsZero()) {
        dividend.Divide(divisor, &quotient.words);
        std::swap(dividend, divisor);
        EkBigInteger next = quotient * now;
        next.Add(before);
        next.Trim();
        before = std::exchange(now, std::move(next));
        negative = !negative;
    }
    // The last divisor is the greatest common one; unless it is 1 there is no inverse.
    if (dividend.Compare(EkBigInteger(1)) != 0) return EkBigInteger(0);
    // The flag gives the sign of now, and before has the opposite one, so here it is below zero.
    if (!negative) {
        EkBigInteger inverse = modulus;
        inverse.Subtract(before);
        before = std::move(inverse);
    }
    before.Resize(modulus.GetLength());
    return before;
}

void EkBigInteger::RandomFill() {
    FillWithKeyMaterial({reinterpret_cast<uint8_t*>(words.data()), words.size() * sizeof words[0]});
}

void EkBigInteger::GeneratePrime(int trials) {
    if (words.empty()) throw EkException(Translate(u"Big integer object has not been initialized."));
    RandomFill();
    words[0] |= 1;
    do {
        AddWord(2);
        // Set again each time, as a carry may have cleared them. Each factor is then at least 3/4
        // of the range, and 3/4 * 3/4 = 9/16 is still above half.
        words.back() |= 0xC0000000;
    } while (!IsProbablePrime(trials));
}

bool EkBigInteger::IsProbablePrime(int trials) const {
    const EkBigInteger one(1);
    if (words.empty() || words[0] % 2 == 0 || Compare(one) == 0) return false;
    // Small divisors are far cheaper than a trial. A number equal to the divisor is prime, since a
    // smaller factor would have shown before; 35 fails at 5.
    for (uint32_t divisor = 3; divisor <= 107; divisor += 2) {
        uint64_t rest = 0;
        for (size_t i = words.size(); i-- > 0;) rest = (rest << 32 | words[i]) % divisor;
        if (rest == 0) return Compare(EkBigInteger(divisor)) == 0;
    }

    // this - 1 = odd * 2^twos
    EkBigInteger minusOne = *this;
    // The number is odd, so nothing is borrowed, and above 1, so the search for a set bit ends.
    // 113 gives 112 = 7 * 2^4.
    minusOne.words[0] -= 1;
    size_t twos = 0;
    while (!(minusOne.words[twos / 32] >> twos % 32 & 1)) ++twos;
    EkBigInteger odd;
    odd.words.resize(words.size());
    for (size_t bit = twos; bit < words.size() * 32; ++bit)
        odd.words[(bit - twos) / 32] |= (minusOne.words[bit / 32] >> bit % 32 & 1) << (bit - twos) % 32;

    for (; trials > 0; --trials) {
        EkBigInteger base(0);
        base.RandomFill();
        // The base lies between 2 and this - 2, for 113 from 2 to 111: 1 and this - 1 would let
        // any odd number pass.
        base.words[0] =
            2 + base.words[0] % (minusOne.Compare(EkBigInteger(~0u)) < 0 ? words[0] - 3 : ~0u - 2);
        EkBigInteger power = ModPow(base, odd, *this);
        size_t squared = 0;
        if (power.Compare(one) == 0) continue;
        // For a prime, a power that did not start at 1 reaches minusOne within twos - 1 squarings;
        // one that does not proves the number composite.
        while (power.Compare(minusOne) != 0) {
            if (++squared == twos) return false;
            power = power * power % *this;
        }
    }
    return true;
}
