/*
 * Decides for one UTF-16 unit at a time whether a text may hold it, from a few ranges and a list
 * of extra signs, through constant filters that share one interface.
 */
#include "foundation/EkCharFilter.h"

#include <string_view>

namespace EkCharFilter {
namespace {

struct Filter final : Interface {
    // Not the bits of GetClasses: 8 means everything here but hexadecimal letters there, so the
    // constructor takes both numbers.
    enum Sets : uint8_t { Letters = 1, Digits = 2, HexaLetters = 4, All = 8 };

    constexpr Filter(uint8_t sets, std::u16string_view signs, uint8_t classes)
        : sets(sets), classes(classes), signs(signs) {}

    bool Accepts(char16_t c) const override {
        // Folds ASCII capitals only; an accented letter passes just where All or the signs admit
        // it.
        const char16_t lower = c >= u'A' && c <= u'Z' ? char16_t(c + 32) : c;
        return (sets & All) || ((sets & Letters) && lower >= u'a' && lower <= u'z') ||
               ((sets & HexaLetters) && lower >= u'a' && lower <= u'f') ||
               ((sets & Digits) && c >= u'0' && c <= u'9') || signs.find(c) != signs.npos;
    }
    uint8_t GetClasses() const override { return classes; }

    uint8_t sets, classes;
    std::u16string_view signs;
};

// The last number is the sum of the class bits: 7 for alpha is 1 + 2 + 4, and 10 for integerHexa
// is 2 + 8.
constinit const Filter all{Filter::All, u"", 23}, letters{Filter::Letters, u"", 1},
    alpha{Filter::Letters | Filter::Digits, u" -.", 7}, alphaStrict{Filter::Letters | Filter::Digits, u"", 3},
    integerHexa{Filter::Digits | Filter::HexaLetters, u"", 10}, integer{Filter::Digits, u"-", 2},
    real{Filter::Digits, u"-.", 6};

} // namespace

constinit const Interface &AllFilter = all, &LettersFilter = letters, &AlphaFilter = alpha,
                          &AlphaStrictFilter = alphaStrict, &IntegerHexaFilter = integerHexa,
                          &IntegerFilter = integer, &FloatFilter = real;

} // namespace EkCharFilter
