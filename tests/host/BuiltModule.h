#pragma once

#include <string>

// What hosts load.
inline const std::string builtModule =
    BUILD_FOLDER "/Harvonel Brantel.vst3/Contents/x86_64-linux/Harvonel Brantel.so";
