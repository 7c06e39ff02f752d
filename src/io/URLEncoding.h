#pragma once

#include "foundation/EkString.h"

// Escapes for requests: each character becomes '%' and the two digits of its low byte.
// In paths only controls, blanks and characters whose low byte is 128 or more; in values all but letters and
// digits.
EkString EkURLEncodePath(std::u16string_view text);
EkString EkURLEncodeValue(std::u16string_view text);
// One character for each byte of the text's UTF-8 form: both functions then escape these.
std::u16string UTF8AsCharacters(std::u16string_view text);
