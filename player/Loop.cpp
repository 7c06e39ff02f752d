/*
 * Fills a block from a sound that starts again at its end, then lets the plug-in process it in
 * place.
 */
#include "Loop.h"

#include <algorithm>

Loop::Loop(Plugin& plugin, const Sound& sound, int blockFrames)
    : plugin(plugin),
      sound(sound),
      frames(size_t(blockFrames)),
      block(size_t(std::max(plugin.GetInputCount(), plugin.GetOutputCount())), std::vector<float>(frames)) {
    // `block` is never resized, so these stay valid.
    for (auto& channel : block) pointers.push_back(channel.data());
}

void Loop::PlayBlock() {
    // A block may cross the end: with 1000 frames of sound, the second 512 are 488 and then 24
    // from the start. The sound needs at least one frame.
    for (size_t done = 0; done < frames;) {
        const size_t count = std::min(frames - done, sound.GetFrames() - position);
        for (size_t c = 0; c < block.size(); ++c)
            if (c < sound.channels.size())
                std::copy_n(sound.channels[c].begin() + ptrdiff_t(position), count, pointers[c] + done);
            else
                std::fill_n(pointers[c] + done, count, 0.0f);
        position = (position + count) % sound.GetFrames();
        done += count;
    }
    plugin.Process(pointers.data(), pointers.data(), int(frames));
}
