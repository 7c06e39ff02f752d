#pragma once

#include "foundation/EkException.h"
#include "foundation/EkFormatter.h"
#include "foundation/Translate.h"
#include "io/EkFile.h"

// Throws the message with the system's reason behind it. The reason is an errno.
template <class... Arguments>
[[noreturn]] void ThrowSystemFailure(int reason, const EkString& pattern, const Arguments&... arguments) {
    throw EkException(FormatText(Translate(pattern), arguments...) + u" " + GetSystemErrorText(reason));
}
