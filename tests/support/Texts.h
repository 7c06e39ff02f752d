#pragma once

#include "foundation/EkString.h"

#include <ostream>

// Makes failures readable.
inline void PrintTo(const EkString& text, std::ostream* out) { *out << '"' << text.ToUTF8() << '"'; }
