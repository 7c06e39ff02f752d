#pragma once

#include "foundation/EkException.h"

#include <pluginterfaces/base/funknown.h>

// A door for the host, around what says whether it worked.
template <class Call> Steinberg::tresult Enter(const char* name, Call&& call) noexcept {
    return Guarded(name, false, call) ? Steinberg::kResultOk : Steinberg::kResultFalse;
}
