/*
 * Loads the built module as a host does and opens its editor in a window on an X server. The
 * BuiltEditor tests run once for each format through the common Plugin interface, while
 * TakesAllSizes calls the VST3 view directly to see its answers about sizes.
 */
#include "BuiltModule.h"
#include "Loop.h"
#include "Vst3Frame.h"
#include "support/Becomes.h"
#include "support/XServer.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <thread>

// What strict hosts do to the editor of the built file. Other habits of theirs are tried with the small one,
// in tests/editor.

namespace {

struct Format {
    const char* name;
    std::unique_ptr<Plugin> (*load)(const std::string& path);
};
// GoogleTest calls this to print the parameter; otherwise it would show raw bytes.
void PrintTo(const Format& format, std::ostream* out) { *out << format.name; }

struct BuiltEditor : testing::TestWithParam<Format> {
    // The members are built in this order and destroyed in reverse, so the plugin goes before its
    // window, and the server goes last.
    const XServer server;
    HostWindow window{0, 0, 1200, 900};
    const std::unique_ptr<Plugin> plugin = GetParam().load(builtModule);
};
INSTANTIATE_TEST_SUITE_P(Formats, BuiltEditor,
                         testing::Values(Format{"Vst2", LoadVst2}, Format{"Vst3", LoadVst3}),
                         [](const auto& info) { return info.param.name; });

// Counts the threads and open descriptors of this process at the moment it is made. Listing a
// folder takes a descriptor too, but it is in both counts and cancels out.
struct Traces {
    static long Count(const char* folder) {
        const std::filesystem::directory_iterator files(folder);
        return std::distance(begin(files), end(files));
    }
    long threads = Count("/proc/self/task"), descriptors = Count("/proc/self/fd");
};

} // namespace

TEST_P(BuiltEditor, IsAsLargeAsItSaid) {
    const Plugin::Size said = plugin->GetEditorSize();
    ASSERT_TRUE(plugin->OpenEditor(window.GetId()));
    // Gives the editor several chances to change its size after opening, which it must not do.
    for (int turn = 0; turn < 20; ++turn) plugin->RunEditor();
    EXPECT_EQ(plugin->GetEditorSize(), said);
    const std::string size = std::to_string(said.width) + "x" + std::to_string(said.height);
    // Prints the id of the child window that has exactly this size and sits at 0, 0, or nothing.
    const std::string shown = XServer::Ask("xwininfo -children -id " + std::to_string(window.GetId()) +
                                           " | sed -n 's/^ *\\(0x[0-9a-f]*\\) .* " + size + "+0+0 .*/\\1/p'");
    ASSERT_NE(shown, "");
    // Hosts that embed by the rules of XEMBED look for it. It asks for nothing.
    EXPECT_NE(XServer::Ask("xprop _XEMBED_INFO -id " + shown).find("= 0x0, 0x0\n"), std::string::npos);
}

// Each time from a new thread, while sound plays.
TEST_P(BuiltEditor, OpensAHundredTimesDuringSound) {
    const std::vector<uint8_t> state = plugin->SaveState();
    int edits = 0;
    plugin->onEdit = [&](int, double) { ++edits; };
    const auto open = [&] {
        std::thread([&] {
            EXPECT_TRUE(plugin->OpenEditor(window.GetId()));
            plugin->RunEditor();
            plugin->CloseEditor();
        }).join();
    };
    plugin->Start(48000, 512);
    std::atomic<bool> ends{false};
    std::thread audio([&] {
        const Sound sound = MakeDrumLoop(48000);
        for (Loop loop(*plugin, sound, 512); !ends;) {
            loop.PlayBlock();
            std::this_thread::sleep_for(std::chrono::milliseconds(2));
        }
    });
    // The first opening may create things that stay for good, so counting starts after it.
    open();
    const Traces before;
    for (int i = 1; i <= 100; ++i) open();
    // Waits for the counts to fall, as threads may take a moment to vanish.
    EXPECT_TRUE(Becomes(
        [&] {
            const Traces now;
            return now.threads <= before.threads && now.descriptors <= before.descriptors;
        },
        [] {}));
    // The audio thread has to end before `edits` is read and the state compared.
    ends = true;
    audio.join();
    EXPECT_EQ(edits, 0);
    EXPECT_EQ(plugin->SaveState(), state);
}

TEST(BuiltVst3Editor, TakesAllSizes) {
    const XServer server;
    const HostWindow window(0, 0, 1200, 900);
    const vst3::Module module(builtModule);
    vst3::Instance instance(module);
    vst3::Frame frame;
    const auto view = vst3::owned(instance.controller->createView("editor"));
    // Comes before `attached`, because on Linux a view gets the host's run loop through its frame.
    view->setFrame(&frame);
    ASSERT_EQ(view->attached(reinterpret_cast<void*>(uintptr_t(window.GetId())), "X11EmbedWindowID"),
              vst3::kResultOk);
    for (const auto& [width, height] :
         {std::pair(0, 0), {1, 5000}, {5000, 1}, {1000, 700}, {1920, 1080}, {3840, 2160}, {847, 618}}) {
        vst3::ViewRect wanted(0, 0, width, height), now;
        // May change `wanted` to a size that the view accepts. That size, not the one first asked
        // for, is then set and must be reported back.
        EXPECT_EQ(view->checkSizeConstraint(&wanted), vst3::kResultOk);
        EXPECT_EQ(view->onSize(&wanted), vst3::kResultOk);
        frame.loop.Turn();
        EXPECT_EQ(view->getSize(&now), vst3::kResultOk);
        EXPECT_EQ(std::pair(now.getWidth(), now.getHeight()),
                  std::pair(wanted.getWidth(), wanted.getHeight()));
    }
    EXPECT_EQ(view->removed(), vst3::kResultOk);
}
