/*
 * Loads a small plug-in module as a host would, in VST 2 and VST 3 form, and puts its editor into
 * real windows on an X server of the test's own. Clicks and keys go in through the window system,
 * and the results are read back as pixel colours, as the width of the blue bar or from the host's
 * callbacks. In most tests the editor moves on while the host's loop runs, so they poll for a
 * state rather than expect it at once. Other tests take that loop away, run it on other threads,
 * or end the plug-in within it.
 */
#include "EmbeddedEditor.h"
#include "host/EkModule.h"
#include "io/EkFile.h"

#include <filesystem>
#include <fstream>
#include <mutex>

namespace {

struct Format {
    const char* name;
    std::unique_ptr<Plugin> (*load)(const std::string& path);
};
// GoogleTest finds this by the type of its argument and shows the name; otherwise it would print
// the bytes of the two pointers.
void PrintTo(const Format& format, std::ostream* out) { *out << format.name; }
class EachFormat : public EmbeddedEditor, public testing::WithParamInterface<Format> {
  protected:
    // A member of the derived class, so it is destroyed before the base's destructor asks the
    // library for its exception count and closes it. The X server, a member of the base, is there
    // before the plug-in loads and outlives it.
    const std::unique_ptr<Plugin> plugin = GetParam().load(module);
};
// The last argument gives the suffix of the test names, for which GoogleTest accepts letters,
// digits and underscores.
INSTANTIATE_TEST_SUITE_P(Formats, EachFormat,
                         testing::Values(Format{"Vst2", LoadVst2}, Format{"Vst3", LoadVst3}),
                         [](const auto& info) { return info.param.name; });

// Windows, threads, open files, and whether the module is loaded.
struct Traces {
    static int CountFiles(const char* folder) {
        const std::filesystem::directory_iterator files(folder);
        return int(std::distance(begin(files), end(files)));
    }
    // The kernel lists each mapped file here, so the name disappears when the last handle to the
    // module is closed and it is really unloaded.
    static bool IsModuleLoaded() {
        std::ifstream maps("/proc/self/maps");
        return std::string(std::istreambuf_iterator<char>(maps), {}).find("smalleditor") != std::string::npos;
    }
    // These initialisers do the measuring: making a Traces object takes a snapshot of this moment.
    int windows = std::stoi(XServer::Ask("xwininfo -root -tree | grep -c 0x"));
    // Reading the folder of descriptors opens one itself. It is counted in each snapshot alike and
    // makes no difference between them.
    int threads = CountFiles("/proc/self/task"), descriptors = CountFiles("/proc/self/fd");
    bool isLoaded = IsModuleLoaded();
    // Ended threads and the windows of closed connections go a moment later.
    bool AreTheMost() const {
        // Takes new snapshots until none of the counts is above this one. Fewer is fine, but
        // whether the module is loaded has to be the same.
        return Becomes(
            [this] {
                const Traces now;
                return now.windows <= windows && now.threads <= threads && now.descriptors <= descriptors &&
                       now.isLoaded == isLoaded;
            },
            [] {});
    }
};
void PrintTo(const Traces& traces, std::ostream* out) {
    *out << traces.windows << " windows, " << traces.threads << " threads, " << traces.descriptors
         << " descriptors, loaded " << traces.isLoaded;
}

} // namespace

// Closing the window of a plug-in means no more than that to some hosts.
TEST_P(EachFormat, GoesWithAHostWindowThatIsOnlyHidden) {
    Window window(50);
    ASSERT_TRUE(plugin->OpenEditor(window.GetId()));
    // Asks the window system for children of the host's window: the editor takes its window out
    // while the host's is hidden. Unlike GetColor, which reads a fixed place on the screen, this
    // still works when the window has been moved into another.
    const auto isShown = [&] {
        return XServer::Ask("xwininfo -children -id " + std::to_string(window.GetId())).find("0 children") ==
               std::string::npos;
    };
    EXPECT_TRUE(Becomes({plugin.get()}, [&] { return window.GetColor(10, 65) == barBlue; }));
    XServer::Do("windowunmap " + std::to_string(window.GetId()));
    EXPECT_TRUE(Becomes({plugin.get()}, [&] { return !isShown(); }));
    XServer::Do("windowmap " + std::to_string(window.GetId()));
    EXPECT_TRUE(Becomes({plugin.get()}, [&] { return window.GetColor(10, 65) == barBlue; }));

    // Some put it into another window, and stop calling when they hide that.
    const Window around(350);
    XServer::Do("windowreparent " + std::to_string(window.GetId()) + " " + std::to_string(around.GetId()));
    Run(*plugin);
    EXPECT_TRUE(isShown());
    XServer::Do("windowunmap " + std::to_string(around.GetId()));
    // Nothing calls the plug-in while this waits, so the editor has to notice by itself that the
    // outer window went away.
    EXPECT_TRUE(::Becomes([&] { return !isShown(); }, [] {}));
    XServer::Do("windowmap " + std::to_string(around.GetId()));
    EXPECT_TRUE(Becomes({plugin.get()}, isShown));
    plugin->CloseEditor();
}

TEST_P(EachFormat, ShowsThePlugInAndChangesIt) {
    Window window(50);
    EXPECT_EQ(plugin->GetEditorSize(), usualSize);
    ASSERT_TRUE(plugin->OpenEditor(window.GetId()));
    EXPECT_EQ(plugin->GetEditorSize(), usualSize);
    EXPECT_TRUE(Becomes({plugin.get()}, [&] { return window.GetColor(10, 65) == barBlue; }));
    // The editor covers columns 0 to 305 and rows 0 to 129. Column 304 is still dark because the
    // bar isn't full; column 306 and row 130 are the first that belong to the host.
    EXPECT_EQ(window.GetColor(304, 65), barDark);
    EXPECT_EQ(window.GetColor(306, 65), hostGrey);
    EXPECT_EQ(window.GetColor(10, 130), hostGrey);

    plugin->Start(48000, 64);
    plugin->SetParameter(0, 0.75);
    float silence[64] = {};
    float* const channels[] = {silence, silence};
    plugin->Process(channels, channels, 64);
    // 0.75 of the 304 pixels in the bar's row are 228; the tolerance allows for about 3 more or
    // fewer.
    EXPECT_TRUE(Becomes({plugin.get()}, [&] { return std::abs(window.GetBar() - 0.75) < 0.01; }));

    double edited = -1;
    plugin->onEdit = [&](int index, double value) {
        EXPECT_EQ(index, 0);
        edited = value;
    };
    // The bar starts at column 1, so this is (77 - 1) / 304 = 0.25.
    window.Press(77, 65);
    EXPECT_TRUE(Becomes({plugin.get()}, [&] { return std::abs(window.GetBar() - 0.25) < 0.01; }));
    EXPECT_NEAR(edited, 0.25, 0.01);
}

TEST_P(EachFormat, GrowsWhenTheHostAgrees) {
    Window window(50);
    ASSERT_TRUE(plugin->OpenEditor(window.GetId()));
    std::vector<Plugin::Size> asked;
    bool agrees = false;
    plugin->onEditorResize = [&](Plugin::Size size) {
        asked.push_back(size);
        return agrees;
    };
    window.Press(100, 108);
    ASSERT_TRUE(Becomes({plugin.get()}, [&] { return !asked.empty(); }));
    // The request has been refused by now; these turns give the editor time in which it could grow
    // all the same.
    Run(*plugin);
    EXPECT_EQ(window.GetColor(10, 140), hostGrey);
    EXPECT_EQ(plugin->GetEditorSize(), usualSize);

    agrees = true;
    window.Press(100, 108);
    // Row 170 lies between the usual height of 130 and the taller one of 180.
    EXPECT_TRUE(Becomes({plugin.get()}, [&] { return window.GetColor(10, 170) == tallerBrown; }));
    const Plugin::Size taller{usualSize.width, usualSize.height + 50};
    // One request for each click, and the same size both times: the refused one didn't change what
    // the editor starts from.
    EXPECT_EQ(asked, (std::vector{taller, taller}));
    EXPECT_EQ(plugin->GetEditorSize(), taller);
}

TEST_P(EachFormat, LeavesKeysThatItDoesNotWantToTheHost) {
    Window window(50);
    ASSERT_TRUE(plugin->OpenEditor(window.GetId()));
    Run(*plugin);
    EXPECT_TRUE(plugin->PressKey(0, 'a'));
    // The editor shows the code of the last character it took as the colour of this area.
    EXPECT_TRUE(Becomes({plugin.get()}, [&] { return window.GetColor(10, 20) == 'a'; }));
    EXPECT_FALSE(plugin->PressKey(7, 0)) << "Space starts the host's transport";

    // The same keys, as the window system sends them.
    window.Press(10, 20);
    // Keys from the window system go to the window with the focus, so the click has to take effect
    // before they are sent.
    EXPECT_TRUE(Becomes({plugin.get()}, [&] { return window.HasFocusInside(); }));
    XServer::Do("key b key space");
    EXPECT_TRUE(Becomes({plugin.get()}, [&] { return window.GetColor(10, 20) == 'b'; }));
    std::vector<int> keys;
    // Press and release may arrive in different turns, so they are gathered until there are two.
    EXPECT_TRUE(Becomes({plugin.get()}, [&] {
        for (const int key : window.TakeKeys()) keys.push_back(key);
        return keys.size() >= 2;
    }));
    constexpr int space = 65;
    // Space comes as 65 when pressed and as -65 when released. The comparison of the whole list
    // also shows that the b, which the editor used, didn't reach the host.
    EXPECT_EQ(keys, (std::vector{space, -space}));
}

TEST_P(EachFormat, OpensWhileSoundStartsAndStops) {
    // Saved before the other thread starts, so that loading it is what meets the running sound.
    const std::vector<uint8_t> state = plugin->SaveState();
    std::atomic<bool> ends{false};
    std::thread sound([&] {
        float left[64] = {}, right[64] = {};
        float* const channels[] = {left, right};
        while (!ends) {
            plugin->Start(48000, 64);
            for (int block = 0; block < 50; ++block) plugin->Process(channels, channels, 64);
            plugin->Stop();
        }
    });
    Window window(50);
    for (int i = 0; i < 15; ++i) {
        // Not an ASSERT: that would return while the thread is still joinable, and the destructor
        // of std::thread would then end the program.
        EXPECT_TRUE(plugin->OpenEditor(window.GetId()));
        Run(*plugin, 1);
        EXPECT_TRUE(plugin->LoadState(state));
        Run(*plugin, 1);
        plugin->CloseEditor();
    }
    ends = true;
    sound.join();
}

// The sound goes on.
TEST_P(EachFormat, LivesWithoutADisplay) {
    Window window(50);
    ASSERT_TRUE(plugin->OpenEditor(window.GetId()));
    Run(*plugin, 3);
    server.Kill();
    Run(*plugin, 3);
    // Without a display, opening fails and the size is empty, but neither may bring the process
    // down. The call to close that follows has no open editor to close.
    EXPECT_FALSE(plugin->OpenEditor(window.GetId()));
    EXPECT_EQ(plugin->GetEditorSize(), Plugin::Size());
    plugin->CloseEditor();

    // A new server after the first has died: the same plug-in instance has to connect again. Both
    // this server and the window go before the plug-in does, whose editor is still open then.
    const XServer next;
    Window other(50);
    EXPECT_TRUE(plugin->OpenEditor(other.GetId()));
    EXPECT_TRUE(Becomes({plugin.get()}, [&] { return other.GetColor(10, 108) == tallerBrown; }));
}

// Hosts differ in what they forget. Whatever it was, the editor then opens in the next window and works.
TEST_P(EachFormat, SurvivesCarelessHosts) {
    // Old windows are kept until the end of a round, since a host that forgets to close still has
    // its window when the next one opens.
    std::vector<std::unique_ptr<Window>> windows;
    const auto open = [&](int y) {
        windows.push_back(std::make_unique<Window>(y));
        EXPECT_TRUE(plugin->OpenEditor(windows.back()->GetId()));
    };
    const std::pair<const char*, std::function<void()>> habits[] = {
        {"closes", [&] { plugin->CloseEditor(); }},
        {"closes twice",
         [&] {
             plugin->CloseEditor();
             plugin->CloseEditor();
         }},
        {"forgets to close", [] {}},
        {"destroys its window first",
         [&] {
             windows.back()->Destroy();
             plugin->CloseEditor();
         }},
        {"destroys its window and runs on",
         [&] {
             windows.back()->Destroy();
             Run(*plugin);
         }},
        {"opens in a window that is gone",
         [&] {
             windows.back()->Destroy();
             plugin->OpenEditor(windows.back()->GetId());
             Run(*plugin);
         }},
        {"asks for the size once more",
         [&] {
             plugin->CloseEditor();
             plugin->GetEditorSize();
         }},
    };
    // Serves as the top of the first window and also as the column of the click. Each round thus
    // expects another bar, such as 10 / 306 = 0.03 and then 50 / 306 = 0.16, and what the round
    // before left can't pass for a result.
    int y = 10;
    for (const auto& [habit, act] : habits) {
        open(y);
        Run(*plugin, 3);
        act();
        // 270 further down, clear of the first window, which is 250 high.
        open(y + 270);
        Window& now = *windows.back();
        now.Press(y, 65);
        EXPECT_TRUE(Becomes({plugin.get()}, [&] { return std::abs(now.GetBar() - y / 306.0) < 0.01; }))
            << habit;
        // Exactly one window of the editor's size on the whole screen: the one from before the
        // habit is gone.
        EXPECT_EQ(XServer::Ask("xwininfo -root -tree | grep -c 306x130"), "1\n") << habit;
        plugin->CloseEditor();
        windows.clear();
        y += 40;
    }
}

TEST_F(EmbeddedEditor, RemembersHowTheUserLeftIt) {
    Window window(50);
    const auto plugin = LoadVst2(module);
    ASSERT_TRUE(plugin->OpenEditor(window.GetId()));
    plugin->CloseEditor();
    EXPECT_TRUE(EkFile::Exists(CombinePath(EkModule().GetModuleDataPath(), u"SmallEditor.winstate")));
}

// The clicks are 61 pixels apart, about a fifth of the bar, so each step waits for a value not
// seen before. The remaining editor has to react while the other is open, after that has closed,
// and after its plug-in and window have been destroyed.
TEST_F(EmbeddedEditor, ClosingOneLeavesTheOtherReacting) {
    for (const auto load : {LoadVst2, LoadVst3}) {
        auto closed = load(module), left = LoadVst3(module);
        auto gone = std::make_unique<Window>(50);
        Window window(350);
        ASSERT_TRUE(closed->OpenEditor(gone->GetId()));
        ASSERT_TRUE(left->OpenEditor(window.GetId()));
        gone->Press(61, 65);
        window.Press(122, 65);
        EXPECT_TRUE(Becomes({closed.get(), left.get()}, [&] {
            return std::abs(gone->GetBar() - 0.2) < 0.01 && std::abs(window.GetBar() - 0.4) < 0.01;
        }));
        closed->CloseEditor();
        window.Press(183, 65);
        EXPECT_TRUE(Becomes({left.get()}, [&] { return std::abs(window.GetBar() - 0.6) < 0.01; }));
        closed.reset();
        gone.reset();
        window.Press(244, 65);
        EXPECT_TRUE(Becomes({left.get()}, [&] { return std::abs(window.GetBar() - 0.8) < 0.01; }));
    }
}

// There are hosts that run VST 2.4 editors on a thread of their own, with a lock held that they also take
// when a plug-in calls them.
TEST_F(EmbeddedEditor, RunOnThreadsOfTheirOwn) {
    // Recursive because onEdit takes it again on the thread that already holds it during
    // RunEditor. An edit reported from another thread would have to wait for the lock.
    std::recursive_mutex hostLock;
    struct Instance {
        std::unique_ptr<Plugin> plugin;
        Window window;
        std::atomic<double> edited{0};
        std::atomic<int> strayCalls{0};
    } vst2{LoadVst2(module), Window(50)}, vst3{LoadVst3(module), Window(350)};
    std::atomic<bool> ends{false};
    const auto run = [&](Instance& instance, bool locks) {
        // Remembers the thread that opens and runs the editor, and counts the edits that arrive on
        // any other.
        instance.plugin->onEdit = [&, thread = std::this_thread::get_id()](int, double value) {
            const std::lock_guard lock(hostLock);
            instance.strayCalls += std::this_thread::get_id() != thread;
            instance.edited = value;
        };
        const auto call = [&](auto&& function) {
            std::unique_lock lock(hostLock, std::defer_lock);
            if (locks) lock.lock();
            function();
        };
        // Opening, running and closing all happen on the instance's own thread, under the lock for
        // VST 2 and without it for VST 3.
        call([&] { instance.plugin->OpenEditor(instance.window.GetId()); });
        while (!ends) {
            call([&] { instance.plugin->RunEditor(); });
            std::this_thread::sleep_for(5ms);
        }
        call([&] { instance.plugin->CloseEditor(); });
    };
    std::thread first([&] { run(vst2, true); }), second([&] { run(vst3, false); });
    for (Instance* const instance : {&vst2, &vst3})
        EXPECT_TRUE(::Becomes([&] { return instance->window.GetColor(10, 108) == tallerBrown; }, [] {}));
    for (int i = 1; i <= 10; ++i)
        for (Instance* const instance : {&vst2, &vst3}) {
            const double wanted = i / 11.0;
            // The reverse of how the bar is read: for i = 1, 0.0909 * 304 gives 27, so column 28
            // is clicked and the value is 27 / 304 = 0.089.
            instance->window.Press(int(wanted * 304) + 1, 65);
            EXPECT_TRUE(::Becomes([&] { return std::abs(instance->edited - wanted) < 0.01; }, [] {}));
        }
    ends = true;
    first.join();
    second.join();
    EXPECT_EQ(vst2.strayCalls, 0);
    EXPECT_EQ(vst3.strayCalls, 0);
}
// Doesn't use the fixture, whose own handle would keep the module loaded for the whole test.
TEST(EditorLife, LeavesNothingBehind) {
    XServer server;
    LoadVst2(module); // what libraries and sanitizers keep is there now
    const Traces before;
    for (const auto load : {LoadVst2, LoadVst3}) {
        auto plugin = load(module);
        const auto openAndClose = [&] {
            const Window window(50);
            ASSERT_TRUE(plugin->OpenEditor(window.GetId()));
            plugin->RunEditor();
            plugin->CloseEditor();
        };
        openAndClose();
        // Taken after one round, so that what the first opening sets up for good isn't held
        // against it. The next 200 rounds may add nothing.
        const Traces once;
        for (int i = 0; i < 200; ++i) openAndClose();
        EXPECT_TRUE(once.AreTheMost()) << testing::PrintToString(Traces());
        const Window window(50);
        // Left open on purpose: destroying the plug-in has to clean up an editor that nobody
        // closed.
        plugin->OpenEditor(window.GetId());
        plugin.reset();
    }
    EXPECT_TRUE(before.AreTheMost()) << testing::PrintToString(Traces());
    // Makes sure that the comparison above stood for an unloaded module.
    EXPECT_FALSE(before.isLoaded);
}

// The user asks for a larger editor, and the host throws the plug-in out.
TEST_F(EmbeddedEditor, MayEndInsideACallOfVst2) {
    Window window(50);
    auto plugin = LoadVst2(module);
    Plugin& dying = *plugin;
    ASSERT_TRUE(dying.OpenEditor(window.GetId()));
    dying.onEditorResize = [&](Plugin::Size) {
        // Runs inside RunEditor of the very plug-in that it destroys, so the module has to get
        // back out of that call without its instance.
        plugin.reset();
        return true;
    };
    window.Press(100, 108);
    EXPECT_TRUE(::Becomes([&] { return !plugin; }, [&] { dying.RunEditor(); }));
    // Nothing runs the editor any more; its window has to be gone and the host's background to
    // show again.
    EXPECT_TRUE(::Becomes([&] { return window.GetColor(10, 65) == hostGrey; }, [] {}));
}
