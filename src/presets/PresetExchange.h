#pragma once

#include "foundation/EkString.h"

#include <functional>
#include <optional>

class PresetStore;

// What the exchange has come to: 0 to 5, often several times while the network is slow. It may throw, which
// cancels the exchange as long as nothing has been sent.
using PresetExchangeReport = std::function<void(int step)>;

// Gets presets that others have given to the maker's server, and gives the user's own ones that have never
// been there. `id` tells the server which presets these are. Takes as long as the network does: not for the
// thread of windows.
//
// Returns how many presets are new, nothing when it was cancelled. Throws for what went wrong.
std::optional<int> RunOnlinePresetExchange(const PresetStore& store, const EkString& id,
                                           const PresetExchangeReport& report = {});
// Whether the last one was so many days ago.
bool IsPresetExchangeDue(const PresetStore& store, int days);
