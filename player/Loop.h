#pragma once

#include "Plugin.h"
#include "Sound.h"

// Plays a sound over and over through a plug-in, each block in place, as most hosts do.
class Loop {
  public:
    // The sound has as many channels as the plug-in hears; further inputs are silent.
    Loop(Plugin& plugin, const Sound& sound, int blockFrames);

    void PlayBlock();
    void Play(int blocks) {
        for (int i = 0; i < blocks; ++i) PlayBlock();
    }
    // What came out of the last block.
    const std::vector<std::vector<float>>& GetBlock() const { return block; }

  private:
    Plugin& plugin;
    const Sound& sound;
    const size_t frames;
    size_t position = 0;
    std::vector<std::vector<float>> block;
    std::vector<float*> pointers;
};
