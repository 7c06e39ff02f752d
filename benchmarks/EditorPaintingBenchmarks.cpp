/*
 * Runs the editor on a stub window system inside this process, where its window can be repainted
 * and its parts rebuilt at will. One benchmark compares a full repaint with a plain copy of as
 * many pixels. The other rebuilds the editor of one plugin over and over while a second plugin
 * plays on its own thread, and watches whether the blocks of that thread get long or have to wait.
 */
#include "Benchmark.h"

#include "Sound.h"
#include "dsp/FlushDenormals.h"
#include "effect/EkHarvonelAudioEffectPlugin.h"
#include "foundation/GuiDoor.h"
#include "gui/EkWindows.h"
#include "host/CreateProductPlugin.h"
#include "host/EkModule.h"
#include "host/ModuleHandle.h"
#include "support/Folders.h"
#include "support/StubWindowSystem.h"

#include <pixman.h>
#include <sys/resource.h>

#include <atomic>
#include <ctime>
#include <thread>

// The editor without a screen, to reach what hosts can't ask for.

namespace {

// Members are made in the order module, plugin, holder, and go in reverse. The plugin takes its
// surroundings from the module, and the holder is made from the plugin, so this order must stay.
// The window system is opened before the editor is created.
struct Editor {
    Editor() {
        EkWindows::Get().Open(std::make_unique<StubWindowSystem>());
        plugin.InitProcessing();
        plugin.editorLink = holder.get();
        plugin.CreateEditor();
        plugin.PrepareEditorHolder();
        holder->Open(1);
        plugin.SetEditorOpen(true);
    }
    ~Editor() {
        // The editor goes while the link to its holder still stands; the holder itself is
        // destroyed only after this body.
        plugin.DestroyEditor();
        plugin.editorLink = nullptr;
    }

    const ModuleHandle module;
    EkHarvonelAudioEffectPlugin plugin{ModuleHandle::GetModule().GetSurroundings()};
    const std::unique_ptr<EditorHolder> holder = CreateProductEditor(plugin);
};

struct NewUser {
    NewUser() { setenv("XDG_DATA_HOME", folder.path().c_str(), 1); }
    ~NewUser() { unsetenv("XDG_DATA_HOME"); }
    const TemporaryFolder folder;
};

const Benchmark painting("editor.Painting", [] {
    const NewUser user;
    Editor editor;
    constexpr int width = 1600, height = 1200;
    // The size is set before the picture is taken, as the reference copies 1600 by 1200 pixels out
    // of it.
    editor.holder->SetSize({width, height});
    EkWindow& window = *EkWindows::Get().GetWindows().front();
    EkBitmap picture, copy(width, height);
    EkWindows::Get().CopyWindowBitmap(window, picture);
    const auto makeImage = [](EkBitmap& bitmap) {
        return pixman_image_create_bits(PIXMAN_a8r8g8b8, bitmap.GetWidth(), bitmap.GetHeight(),
                                        reinterpret_cast<uint32_t*>(bitmap.GetRow(0)), bitmap.GetWidth() * 4);
    };
    // The images use the pixels of the bitmaps in place, so both bitmaps must live until the
    // images are released below.
    pixman_image_t *const from = makeImage(picture), *const to = makeImage(copy);
    Compare(
        "whole, to a copy of its pixels", 20, [&] { window.RepaintNow(); },
        [&] { pixman_image_composite32(PIXMAN_OP_SRC, from, nullptr, to, 0, 0, 0, 0, 0, 0, width, height); });
    pixman_image_unref(from);
    pixman_image_unref(to);
});

// The audio thread does nothing but play, so its processor time is that of the blocks.
const Benchmark rebuilding("editor.Rebuilding", [] {
    const NewUser user;
    // 5,625 blocks, which is one minute of sound, though they are played faster than that.
    constexpr int frames = 512, blocks = 48000 * 60 / frames;
    Editor editor;
    EkHarvonelAudioEffectPlugin other;
    other.SetBlockSetup(frames, false);
    other.InitProcessing();
    const Sound music = MakeSwells(48000, 4);
    std::atomic<bool> isPlaying{true};
    double longest = 0;
    long waits = 0;
    std::thread audio([&] {
        const FlushDenormals flush;
        std::vector<float> left(frames), right(frames);
        float* const outputs[EkAudioPlugin::slotCount] = {left.data(), right.data()};
        const auto getTime = [] {
            timespec time;
            clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
            return double(time.tv_sec) + double(time.tv_nsec) * 1e-9;
        };
        const auto countWaits = [] {
            rusage usage;
            getrusage(RUSAGE_THREAD, &usage);
            // Counts how often the thread gave up the processor of its own accord, as it does when
            // it blocks on a held lock.
            return usage.ru_nvcsw;
        };
        for (int block = 0; block < blocks; ++block) {
            // Wraps around early enough that a whole block still fits behind each place.
            const size_t place = size_t(block * frames) % (music.GetFrames() - frames);
            const float* const inputs[EkAudioPlugin::slotCount] = {&music.channels[0][place],
                                                                   &music.channels[1][place]};
            const long before = countWaits();
            const double start = getTime();
            other.ProcessAudio(inputs, outputs, frames, true);
            longest = std::max(longest, getTime() - start);
            // Read before the sleep below, which gives up the processor too and would count as a
            // wait.
            waits += countWaits() - before;
            std::this_thread::sleep_for(std::chrono::microseconds(500));
        }
        isPlaying = false;
    });
    int rebuilt = 0;
    while (isPlaying) {
        // Held for one rebuild and the pumping after it, then let go at the end of the round.
        const GuiDoor door(GuiDoor::Wait);
        editor.plugin.RecreateEditor();
        EkWindows::Get().Pump();
        ++rebuilt;
    }
    // longest and waits are plain variables of the audio thread, so they may be read only after it
    // has ended.
    audio.join();
    Report("editors", rebuilt, "");
    // A block lasts 10.67 ms, so 1 ms of processor time would be about 9.4 percent.
    Report("longest block beside them", longest * 48000 / frames * 100, "% of what it lasts", 50);
    // A count is whole, so a limit of 0.5 means that not one block may wait.
    Report("blocks that waited", double(waits), "", 0.5);
});

} // namespace
