#pragma once

#include <cstdint>

// Which characters a text may hold: what edit fields let through and what FilterCharacters keeps.
namespace EkCharFilter {

class Interface {
  public:
    virtual bool Accepts(char16_t character) const = 0;
    // Bits: 1 letters, 2 digits, 4 the signs space, '-' and '.', 8 hexadecimal letters, 16 everything else.
    virtual uint8_t GetClasses() const = 0;

  protected:
    ~Interface() = default;
};

extern const Interface &AllFilter, &LettersFilter, &AlphaFilter, &AlphaStrictFilter, &IntegerHexaFilter,
    &IntegerFilter, &FloatFilter;

} // namespace EkCharFilter
