/*
 * Checks hashes and ciphers against fixed results, big-number arithmetic against Python, and RSA
 * by a round trip through fresh keys. Digest and Number turn literals into what the classes take
 * and give. Most streams work on an EkMemoryStream with a single position, so what was written
 * must be rewound with Seek(0) before it is read, and a cipher stream is closed before its output
 * is examined.
 */
#include "foundation/EkException.h"
#include "io/EkBigInteger.h"
#include "io/EkBlowfishStream.h"
#include "io/EkHashStream.h"
#include "io/EkMemoryStream.h"
#include "io/EkRSAStream.h"
#include "support/Texts.h"

#include <gtest/gtest.h>

#include <string>
#include <string_view>

namespace {

// Hashes the message in pieces of the given size, which must not be 0 or the loop would never end.
// The nine bytes before Reset would change every digest if Reset left anything behind. An empty
// message leads to no further Write, so Finish has to cope with that.
template <class Hash> EkString Digest(std::string_view message, size_t piece) {
    Hash hash;
    hash.Write("left over", 9);
    hash.Reset();
    for (size_t i = 0; i < message.size(); i += piece) {
        const std::string_view part = message.substr(i, piece);
        hash.Write(part.data(), int64_t(part.size()));
    }
    hash.Finish();
    return hash.GetDigestHex();
}

// From its hexadecimal digits.
EkBigInteger Number(std::string digits) {
    // Fills up to whole words of eight digits: ABCDEF012 has nine digits, gets seven zeros and
    // makes two words. The outer remainder keeps a length that already fits from gaining eight
    // more.
    digits.insert(0, (8 - digits.size() % 8) % 8, '0');
    EkBigInteger number;
    number.Resize(int(digits.size() / 8));
    EkMemoryStream words;
    // Goes from the end, because the lowest word comes first: for ABCDEF012 that is BCDEF012, then
    // 0000000A.
    for (size_t i = digits.size(); i > 0; i -= 8) {
        const auto word = uint32_t(std::stoul(digits.substr(i - 8, 8), nullptr, 16));
        words.Write(&word, sizeof word);
    }
    words.Seek(0);
    number.ReadWords(words);
    return number;
}

} // namespace

TEST(EkHashStream, PublishedVectors) {
    const std::string_view digits = "1234567890";
    std::string eighty, million(1000000, 'a');
    for (int i = 0; i < 8; ++i) eighty += digits;
    const struct {
        std::string_view message;
        EkString md5, ripemd;
    } cases[] = {
        {"", u"D41D8CD98F00B204E9800998ECF8427E", u"9C1185A5C5E9FC54612808977EE8F548B2258D31"},
        {"abc", u"900150983CD24FB0D6963F7D28E17F72", u"8EB208F7E05D987A9B044A8E98C6B087F15A0BFC"},
        {"abcdbcdecdefdefgefghfghighijhijkijkljklmklmnlmnomnopnopq", u"8215EF0796A20BCAAAE116D3876C664A",
         u"12A053384A9C0C88E405A06C27DCF49ADA62EB2B"},
        {eighty, u"57EDF4A22BE3C955AC49DA2E2107B67A", u"9B752E45573D4B39F4DBD3323CAB82BF63326BFB"},
        {million, u"7707D6AE4E027C70EEA2A935C2296F21", u"52783243C1697BDBE16D37F97F68F08325DC1528"},
    };
    // The way a message is cut must not matter. Pieces of 61 bytes do not divide the 64-byte block
    // of these hashes, so they straddle its borders, while the largest size passes each message
    // whole.
    for (const auto& [message, md5, ripemd] : cases)
        for (const size_t piece : {size_t(1), size_t(61), size_t(1000000)}) {
            EXPECT_EQ(Digest<EkMD5Stream>(message, piece), md5) << message.size();
            EXPECT_EQ(Digest<EkRIPEMDStream>(message, piece), ripemd) << message.size();
        }
}

TEST(EkBlowfishStream, KeepsTheLengthOfAMessage) {
    const struct {
        std::string_view plain;
        EkString cipher;
    } cases[] = {
        {"Hello, world!", u"E7967F93FE685E58271700084E"},
        {"short", u"73686F7274"}, // less than one block stays as it is
    };
    for (const auto& [plain, digits] : cases) {
        EkMemoryStream cipher;
        EkBlowfishStream writer(cipher);
        writer.SetKeyText(u"key");
        // Single bytes force the stream to gather its blocks itself. The 13 bytes of the first
        // message must still give 13 bytes of cipher, without padding.
        for (const char& byte : plain) writer.Write(&byte, 1);
        writer.Close();
        EXPECT_EQ(cipher.ReadAllAsHex(true), digits);

        cipher.Seek(0);
        EkBlowfishStream reader(cipher);
        reader.SetKeyText(u"key");
        EXPECT_EQ(reader.ReadAllAsText(false).ToUTF8(), plain);
    }
    EkMemoryStream nothing;
    // Writing before a key is set must throw.
    EXPECT_THROW(EkBlowfishStream(nothing).Write("x", 1), EkException);
}

TEST(EkBigInteger, AgreesWithPython) {
    // Words of all ones and all zeros are where a long division goes wrong.
    FILE* const python = popen(R"(python3 -c '
import random, math
random.seed(1)
def number(words):
    return int("".join(random.choice(["00000000", "FFFFFFFF", "80000000", "%08X" % random.getrandbits(32)])
                       for _ in range(words)), 16)
for words in [1, 2, 3, 4, 8] * 60 + [64]:
    modulus = number(words) | 1 << 32 * words - random.choice([1, 9, 31])
    base, exponent = number(random.choice([1, 2 * words])), number(min(words, 4) if words < 64 else 64)
    inverse = pow(base, -1, modulus) if math.gcd(base, modulus) == 1 else 0
    print(*("%X" % n for n in (base, exponent, modulus, pow(base, exponent, modulus), inverse)))')",
                               "r");
    ASSERT_TRUE(python);
    int cases = 0;
    // Each line holds base, exponent, modulus, power and inverse. The longest is a base of 128
    // words, or 1024 digits, which fits the limit of 2047.
    for (char texts[5][2048]; std::fscanf(python, "%2047s %2047s %2047s %2047s %2047s", texts[0], texts[1],
                                          texts[2], texts[3], texts[4]) == 5;
         ++cases) {
        EkBigInteger numbers[5];
        for (int i = 0; i < 5; ++i) numbers[i] = Number(texts[i]);
        const auto& [base, exponent, modulus, power, inverse] = numbers;
        EXPECT_EQ(EkBigInteger::ModPow(base, exponent, modulus).Compare(power), 0) << texts[2];
        // Python's side prints 0 where base and modulus share a factor, so ModInverse must answer
        // zero when there is no inverse.
        EXPECT_EQ(EkBigInteger::ModInverse(base, modulus).Compare(inverse), 0) << texts[2];
    }
    EXPECT_EQ(Number("ABCDEF012").ToHexText(), u"0000000ABCDEF012");
    // popen succeeds once the shell starts, so a missing python3 shows up here and in the count.
    // 301 is 60 rounds of five sizes plus the one with 64 words.
    EXPECT_EQ(pclose(python), 0);
    EXPECT_EQ(cases, 301);
}

TEST(EkBigInteger, Primes) {
    const std::pair<const char*, bool> cases[] = {
        {"0", false},
        {"1", false},
        {"3", true},
        {"6B", true},
        {"71", true},
        {"231", false},
        {"19919", true},
        {"1991A", false},
        {"BFA17CC7", false}, // passes the test with the bases 2, 3, 5 and 7
        {"1FFFFFFFFFFFFFFF", true},
        {"7FFFFFFFFFFFFFFF", false},
    };
    // The digits are hexadecimal: 231 is 561, or 3 * 11 * 17, which passes Fermat's test for every
    // base that shares no factor with it. The last two are 2^61 - 1, a prime, and 2^63 - 1, which
    // 7 divides.
    for (const auto& [digits, prime] : cases) EXPECT_EQ(Number(digits).IsProbablePrime(30), prime) << digits;
}

TEST(EkRSAStream, NewKeysOpenWhatTheyClosed) {
    for (const bool randomExponent : {false, true}) {
        EkMemoryStream cipher, publicKey, privateKey;
        EkRSAStream owner(cipher, 512);
        owner.GenerateKey(randomExponent);
        owner.WriteKey(publicKey);
        owner.WriteKey(privateKey, true);
        EXPECT_EQ(publicKey.GetSize(), 128);

        EkRSAStream writer(cipher, 512);
        publicKey.Seek(0);
        writer.ReadKey(publicKey);
        writer.WriteString(u"A message that is longer than one block of 32 bytes");
        writer.Close();
        // The 51 characters need two blocks of 32 bytes, and each comes out as 64 bytes, the 512
        // bits of the key.
        EXPECT_EQ(cipher.GetSize(), 128);

        EkRSAStream reader(cipher, 512);
        privateKey.Seek(0);
        reader.ReadKey(privateKey, true);
        cipher.Seek(0);
        EXPECT_EQ(reader.ReadRequiredLine(), u"A message that is longer than one block of 32 bytes");
        // The private half alone cannot write.
        EXPECT_THROW(reader.WritePadding(32), EkException);
    }
}
