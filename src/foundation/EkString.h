#pragma once

#include <atomic>
#include <compare>
#include <cstddef>
#include <cstdint>
#include <limits>
#include <string>
#include <string_view>

template <class Element> class EkList;

namespace EkCharFilter {
class Interface;
}

// The text type of the whole system: UTF-16, a value that shares its characters until it is changed.
// A text in the program (u"Gain") is borrowed without copying; everything else is a counted block.
// Behind the last character there is always a zero. Indices and counts are in UTF-16 units.
//
// Functions that only read take std::u16string_view; an EkString converts to it by itself.
// `==` compares exactly. `Compare` and `CompareTextNoCase` fold accents: "é" equals "e" there.
class EkString {
  public:
    constexpr EkString() noexcept = default;
    // Borrows a text of the program. Being consteval it refuses any array that could die.
    template <size_t size> consteval EkString(const char16_t (&text)[size])
        : data(text), length(int32_t(size - 1)) {}
    explicit EkString(std::u16string_view text);
    constexpr EkString(const EkString& other) noexcept
        : data(other.data), length(other.length), block(other.block) {
        if (block) Share();
    }
    constexpr EkString(EkString&& other) noexcept
        : data(other.data), length(other.length), block(other.block) {
        other.Forget();
    }
    EkString& operator=(const EkString& other) noexcept;
    EkString& operator=(EkString&& other) noexcept;
    constexpr ~EkString() {
        if (block) Release();
    }

    // Text from outside (host, system, files). Broken sequences become U+FFFD.
    static EkString FromUTF8(std::string_view text);
    std::string ToUTF8() const;
    static EkString FromCharacter(char16_t character) { return EkString({&character, 1}); }

    constexpr int GetLength() const { return length; }
    constexpr bool IsEmpty() const { return length == 0; }
    // Zero-terminated.
    constexpr const char16_t* GetText() const { return data; }
    constexpr char16_t operator[](int index) const { return data[index]; }
    constexpr operator std::u16string_view() const { return {data, size_t(length)}; }
    constexpr std::u16string_view View() const { return *this; }
    const char16_t* begin() const { return data; }
    const char16_t* end() const { return data + length; }

    void Clear() { *this = EkString(); }
    void Append(std::u16string_view text) { Insert(length, text); }
    void AppendRepeated(char16_t character, int count);
    EkString& operator+=(std::u16string_view text) {
        Append(text);
        return *this;
    }
    EkString& operator+=(char16_t character) {
        Append({&character, 1});
        return *this;
    }
    // An index beyond the end inserts at the end.
    void Insert(int index, std::u16string_view text);
    void Delete(int index, int count);
    // Both go on behind the replacement and return how many were replaced.
    int ReplaceChar(char16_t character, std::u16string_view replacement);
    int ReplaceNoCase(std::u16string_view find, std::u16string_view replacement);

    // Only A-Z and a-z change.
    EkString ToUpperCase() const;
    EkString ToLowerCase() const;

    // A blank is any character up to and including the space.
    void TrimLeft();
    void TrimRight();
    void Trim();
    void TrimLeftBlanksAndDigits();
    void TrimRightBlanksAndDigits();
    void RemoveBlanks();
    // Keeps tabs and line feeds.
    void RemoveControlCharacters();
    void ControlsToSpaces();
    void FilterCharacters(const EkCharFilter::Interface& filter);

    struct Entity {
        char16_t character;
        std::u16string_view name;
    };
    // Replaces "&name;" by its character; names are compared without case and accents.
    EkString DecodeEntities(const Entity* table, size_t count) const;

    // All searches return -1 when there is nothing to find.
    int FindChar(char16_t character, int start = 0) const;
    int FindCharReverse(char16_t character, int start = std::numeric_limits<int>::max()) const;
    int FindNoCase(std::u16string_view pattern, int start = 0) const;
    // Cut to what is there; the whole text is shared, not copied.
    EkString Substring(int index, int count = std::numeric_limits<int>::max()) const;
    bool IsDigits() const;
    // Skips leading separators; a separator at the end adds no empty part.
    void Split(char16_t separator, EkList<EkString>& parts) const;
    // As above, but a separator at the very start gives an empty first part.
    void SplitByString(std::u16string_view separator, EkList<EkString>& parts) const;

    // Difference of the first characters that differ after folding accents; 0 when equal.
    static int Compare(std::u16string_view a, std::u16string_view b);
    // How well the words of this text match those of the other; the largest int for a full match.
    int WordMatchScore(std::u16string_view other) const;
    // First up to four characters, the first in the lowest byte.
    uint32_t ToFourCC() const;

    // "-005" for -5 with width 3 and fill '0': the sign stands before the fill.
    static EkString FromInteger(int64_t value, int base = 10, int width = 0, char16_t fill = u' ');
    // Fixed notation with so many decimals below 10, from 10 on significant digits. Never depends on the
    // locale.
    static EkString FromReal(double value, int precision = 4);

    friend bool operator==(const EkString& a, const EkString& b) noexcept { return a.View() == b.View(); }
    friend bool operator==(const EkString& a, std::u16string_view b) noexcept { return a.View() == b; }
    template <size_t size> friend bool operator==(const EkString& a, const char16_t (&b)[size]) noexcept {
        return a.View() == std::u16string_view(b, size - 1);
    }

  private:
    struct Block {
        std::atomic<int32_t> holders{1};
        int32_t capacity; // characters without the closing zero
        char16_t* Text() { return reinterpret_cast<char16_t*>(this + 1); }
    };

    void Share() const noexcept { block->holders.fetch_add(1, std::memory_order_relaxed); }
    void Release() noexcept;
    constexpr void Forget() noexcept {
        data = u"";
        length = 0;
        block = nullptr;
    }
    // Makes the characters this string's own, with room for so many; returns where to write.
    char16_t* Reserve(size_t characters);
    void SetLength(int characters);
    template <class Keep> void KeepOnly(Keep&& keep);

    const char16_t* data = u"";
    int32_t length = 0;
    Block* block = nullptr; // null: the characters belong to the program
};

EkString operator+(const EkString& a, std::u16string_view b);

// As Compare, but also ignoring case: the order of names, keys and lists.
int CompareTextNoCase(std::u16string_view a, std::u16string_view b);
// The base letter of an accented character, otherwise the character itself.
char16_t FoldAccent(char16_t character);
// "a - b", or the one that is not empty.
EkString JoinWithDash(const EkString& a, const EkString& b);

EkString UnsignedToText(uint64_t value, int base = 10, int width = 0, char16_t fill = u' ');
// Reads an optional '-' and digits; `used` receives how many characters that took.
int64_t TextToInteger(std::u16string_view text, int base = 10, int* used = nullptr);
// 0 for a text that does not start with a number; the result is always finite.
double TextToReal(std::u16string_view text);

// Order for sorted containers whose keys ignore case and accents.
struct EkTextLess {
    using is_transparent = void;
    bool operator()(std::u16string_view a, std::u16string_view b) const {
        return CompareTextNoCase(a, b) < 0;
    }
};
