#pragma once

#include "gui/EkWindowSystem.h"

// One connection to the X server for all windows, made by Connect.
std::unique_ptr<EkWindowSystem> CreateX11WindowSystem();
