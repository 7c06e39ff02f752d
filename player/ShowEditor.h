#pragma once

#include "Plugin.h"
#include "Sound.h"

// Shows the plug-in's editor and plays the sound through it over and over, until the user closes the window.
// Returns at once when there is no editor or no display.
void ShowEditor(Plugin& plugin, const Sound& sound, int blockFrames);
