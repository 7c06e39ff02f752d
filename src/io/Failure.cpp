/*
 * Copies a pattern and puts an argument in place of "{0}" and the like; "{3}" with only two
 * arguments stays as written.
 */
#include "io/Failure.h"

EkString Message(const EkString& pattern, std::initializer_list<std::u16string_view> arguments) {
    EkString text;
    for (const char16_t* c = pattern.begin(); c != pattern.end(); ++c) {
        const size_t index = c + 2 < pattern.end() && c[0] == u'{' && c[2] == u'}' ? size_t(c[1] - u'0') : 10;
        if (index < arguments.size()) {
            text += arguments.begin()[index];
            c += 2;
        } else
            text += *c;
    }
    return text;
}
