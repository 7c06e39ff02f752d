#pragma once

#include "foundation/EkString.h"
#include "foundation/Translate.h"

#include <array>
#include <type_traits>

// Patterns with numbered places, for writing texts and for reading them back:
//
//     "{0} of {1}"        arguments in the order of their numbers, 0 to 31, wherever they stand
//     "{0;.2}"            two decimals; without this, real numbers have four
//     "{0x;04}"           hexadecimal, filled with zeros to width 4; "{0; 4}" fills with spaces
//     "{+0.2}"            a '+' before positive numbers
//     "{{0}}"             the text "{0}"
//
// The number takes up to three digits: put another character, such as ';', before an option that is a digit.
// A user's text is always an argument, never a pattern.
struct EkPatternPlace {
    int index = 0;
    bool hexadecimal = false, plus = false;
    int width = 0, precision = 4;
    char16_t fill = u' ';

    bool IsUsable() const { return index >= 0 && index < 32; }
};

// Steps through a pattern.
class EkPatternReader {
  public:
    enum class Step { Literal, Place, End };

    explicit EkPatternReader(std::u16string_view pattern) : rest(pattern) {}
    // A pattern that ends inside a place throws "Formatting string ends in an argument specification.".
    Step Next();

    char16_t literal = 0;
    EkPatternPlace place;
    std::u16string_view rest; // behind the last step

  private:
    int ReadNumber(size_t digits);
};

// Builds a text from a pattern and its arguments. Usually called as FormatText.
class EkFormatter {
  public:
    explicit EkFormatter(std::u16string_view pattern);

    // Each fills the place with the next number; one that the pattern does not have is passed over.
    EkFormatter& ArgString(std::u16string_view text);
    EkFormatter& ArgText(const char* text); // UTF-8, may be null
    EkFormatter& ArgInteger(int64_t value);
    EkFormatter& ArgUnsigned(uint64_t value);
    EkFormatter& ArgReal(double value);

    template <class Value> EkFormatter& Arg(const Value& value) {
        if constexpr (std::is_convertible_v<const Value&, std::u16string_view>)
            return ArgString(value);
        else if constexpr (std::is_floating_point_v<Value>)
            return ArgReal(value);
        else if constexpr (std::is_unsigned_v<Value>)
            return ArgUnsigned(value);
        else if constexpr (std::is_integral_v<Value>)
            return ArgInteger(value);
        else
            return ArgText(value);
    }

    const EkString& GetText() const { return text; }

  private:
    struct Place : EkPatternPlace {
        int position = -1; // in the text; -1: the pattern does not have it
        int order = 0;     // among places at the same position
    };
    const Place* NextPlace() const { return next < int(places.size()) ? &places[size_t(next)] : nullptr; }

    std::array<Place, 32> places;
    EkString text;
    int count = 0, next = 0;
};

template <class... Values> EkString FormatText(std::u16string_view pattern, const Values&... values) {
    EkFormatter formatter(pattern);
    (formatter.Arg(values), ...);
    return formatter.GetText();
}

// Reads a text by a pattern: finds what stands at each place. A mismatch only ends the search.
class EkTextScan {
  public:
    EkTextScan(std::u16string_view pattern, std::u16string_view text);

    // How many places were found; callers take it as success.
    int GetCount() const { return count; }

    // Each reads the next place, and leaves its argument alone when there is none. A text that is no integer
    // gives 0 and ends the reading. Integers of up to 32 bits.
    template <class Integer> EkTextScan& ReadInteger(Integer& value) {
        static_assert(sizeof(Integer) <= 4);
        if (next >= count) return *this;
        int used = 0;
        value = Integer(Parse(used));
        used > 0 ? ++next : count = next;
        return *this;
    }
    // Goes on even when there is no digit.
    EkTextScan& ReadInt64(int64_t& value);
    EkTextScan& ReadReal(double& value);
    EkTextScan& ReadFloat(float& value);

  private:
    struct Capture {
        EkString text;
        bool hexadecimal = false;
    };
    // Empty for one beyond those that a pattern can have.
    Capture GetNext() const { return next < int(captures.size()) ? captures[size_t(next)] : Capture(); }
    int64_t Parse(int& used) const;

    std::array<Capture, 32> captures;
    int count = 0, next = 0;
};
