#pragma once

#include "foundation/EkException.h"
#include "foundation/Translate.h"

// "Invalid file contents. " and what is wrong with them.
[[noreturn]] inline void ThrowInvalidContents(const EkString& reason) {
    throw EkException(Translate(u"Invalid file contents. ") + Translate(reason), EkException::BadData);
}
