#pragma once

#include "plugin/EkAudioPlugin.h"

#include <memory>

// What each instance is made around.
std::unique_ptr<EkAudioPlugin> CreateProductPlugin();
