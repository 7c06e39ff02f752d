#pragma once

#include "foundation/EkException.h"

#include <initializer_list>

// A message of this room: translated, then "{0}", "{1}" replaced by the arguments.
EkString Message(const EkString& pattern, std::initializer_list<std::u16string_view> arguments = {});
