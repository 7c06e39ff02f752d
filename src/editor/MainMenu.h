#pragma once

#include "foundation/EkString.h"

#include <functional>
#include <optional>

class EkCustomEditor;

// What the "Settings" button of the editor opens.
void ShowMainMenu(EkCustomEditor& editor);

// The version that the maker's server has, or nothing when this one is the newest. Asks on the calling
// thread; throws when the server can't be reached, or answers with an error.
std::optional<EkString> FindNewerVersion(const std::function<void()>& callback = {});
