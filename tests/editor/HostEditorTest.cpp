#include "host/HostBridge.h"

#include "EmbeddedEditor.h"
#include "gui/EkLayoutSide.h"
#include "host/EkDynamicLibrary.h"
#include "io/EkFile.h"
#include "support/Becomes.h"
#include "support/Folders.h"
#include "support/StubWindowSystem.h"
#include "support/TestModule.h"

#include <gtest/gtest.h>

namespace {

struct TestEditor : EkEditor {
    TestEditor(EkAudioPlugin& plugin, int& built) : EkEditor(plugin, u"TestEditor"), built(built) {
        SetCaptionType(EkCaptionType::None);
    }
    void CreateContents() override {
        ++built;
        if (height == 0) throw EkException(u"No contents.");
        auto* const field = new EkControl(this, u"field");
        field->minimalClientSize = {198, height};
        (new EkLayoutVertical(this))->AddControl(*field);
    }
    int& built;
    int height = 98;
};

// A host that has an instance with an editor, and grants what it is asked for.
struct TestHost : HostBridge::Host {
    TestHost() {
        EkPluginSurroundings surroundings;
        surroundings.dataFolder = EkFile::FromNative(folder.path().string());
        auto made = std::make_unique<TestPlugin>(1, 2, surroundings);
        plugin = made.get();
        auto window = std::make_unique<EditorHolder>([this] {
            auto editor = std::make_unique<TestEditor>(*plugin, built);
            root = editor.get();
            return editor;
        });
        bridge = std::make_unique<HostBridge>(*this, GuiInstance::Callers::AnyThread, EkString(u"Test"),
                                              std::move(made), std::move(window));
    }
    void ParameterEdited(int32_t, double, bool) override {}
    void LatencyChanged() override { ++latencies; }
    bool ResizeEditor(EkPoint size) override {
        asked.push_back(size);
        return true;
    }

    TemporaryFolder folder;
    TestPlugin* plugin = nullptr;
    TestEditor* root = nullptr;
    int built = 0;
    std::atomic<int> latencies{0};
    std::vector<EkPoint> asked;
    std::unique_ptr<HostBridge> bridge;
};

struct Screen {
    StubWindowSystem& screen = StubWindowSystem::Open();
};

struct HostEditorTest : testing::Test, Screen, TestHost {};

} // namespace

// Hosts ask for the size of editors that they never open.
TEST_F(HostEditorTest, HasASizeBeforeItOpens) {
    EXPECT_FALSE(bridge->GetEditor().GetMinimalSize());
    const std::optional<EkPoint> size = bridge->GetEditor().GetSize();
    ASSERT_TRUE(size);
    EXPECT_EQ(size, bridge->GetEditor().GetMinimalSize());
    EXPECT_EQ(bridge->GetEditor().GetSize(), size);
    EXPECT_FALSE(plugin->IsEditorOpen());
    EXPECT_TRUE(bridge->GetEditor().Open(7));
    EXPECT_TRUE(plugin->IsEditorOpen());
    bridge->GetEditor().Close();
    EXPECT_FALSE(plugin->IsEditorOpen());
    EXPECT_EQ(built, 1);
    EXPECT_TRUE(asked.empty());
}

TEST_F(HostEditorTest, OpensAsLargeAsTheUserWantsIt) {
    plugin->SetDefaultSize({500, 20});
    const EkPoint size = *bridge->GetEditor().GetSize();
    EXPECT_EQ(size, EkPoint(500, bridge->GetEditor().GetMinimalSize()->y));
}

// A choice of the user may need other controls.
TEST_F(HostEditorTest, AsksForRoomWhenItIsBuiltAnew) {
    HostEditor& editor = bridge->GetEditor();
    ASSERT_TRUE(editor.Open(7));
    const EkPoint before = *editor.GetSize();
    {
        const GuiDoor door = editor.OpenDoor();
        root->height += 60;
        EXPECT_TRUE(plugin->RecreateEditor());
        EXPECT_TRUE(asked.empty()) << "the host is not called from inside";
    }
    const EkPoint after = before + EkPoint{0, 60};
    EXPECT_EQ(asked, std::vector{after});
    EXPECT_EQ(editor.GetSize(), after);
    EXPECT_EQ(built, 2);
}

TEST_F(HostEditorTest, OpensAgainAfterItCouldNotBeBuilt) {
    HostEditor& editor = bridge->GetEditor();
    ASSERT_TRUE(editor.Open(7));
    {
        const GuiDoor door = editor.OpenDoor();
        root->height = 0;
        EXPECT_THROW(plugin->RecreateEditor(), EkException);
    }
    editor.Idle();
    EXPECT_FALSE(editor.SetSize({300, 200}));
    editor.Close();
    EXPECT_TRUE(editor.Open(7));
    EXPECT_TRUE(editor.GetMinimalSize());
}

// The host's own sizes are not reported back, or both would resize for ever. Absurd ones do no harm.
TEST_F(HostEditorTest, FollowsTheHost) {
    HostEditor& editor = bridge->GetEditor();
    ASSERT_TRUE(editor.Open(7));
    const EkPoint least = *editor.GetMinimalSize();
    EXPECT_TRUE(editor.SetSize({640, 480}));
    EXPECT_EQ(editor.GetSize(), EkPoint(640, 480));
    EXPECT_TRUE(editor.SetSize({-3, 0}));
    EXPECT_EQ(editor.GetSize(), least);
    EXPECT_TRUE(editor.SetSize({INT_MAX, 480}));
    EXPECT_LT(editor.GetSize()->x, 32768);
    editor.SetSize({300, 200});
    EXPECT_TRUE(asked.empty());
}

// Hosts run the loop of closed editors, too, and then nothing is pumped.
TEST_F(HostEditorTest, PostedEventsArriveWithoutAnOpenEditor) {
    EkEventTarget target;
    std::atomic<bool> arrived{false};
    EkEvent<EkOnNotifyParams> event;
    event.AddHandler(target, [&] { arrived = true; });
    event.Post({});
    EXPECT_TRUE(Becomes([&] { return arrived.load(); }, [&] { bridge->GetEditor().Idle(); }));
}

// A host whose thread is blocked by another plug-in's dialog still hears of a latency that a parameter moves,
// whether other editors go on or not.
TEST_F(HostEditorTest, ThePlugInIsServedWhenTheHostStopsIdling) {
    bridge->Start(HostBridge::Latency::Read);
    ASSERT_TRUE(bridge->GetEditor().Open(7));
    plugin->module.records[TestModule::DelayFrames].SetValue(100);
    EXPECT_TRUE(Becomes([&] { return latencies == 1; }, [] {}));
    EXPECT_EQ(plugin->GetTotalLatency(), 100);

    TestHost other;
    ASSERT_TRUE(other.bridge->GetEditor().Open(8));
    plugin->module.records[TestModule::DelayFrames].SetValue(200);
    EXPECT_TRUE(Becomes([&] { return latencies == 2; },
                        [&] {
                            const GuiDoor door = other.bridge->GetEditor().OpenDoor();
                            screen.Pass(10);
                        }));
    EXPECT_EQ(plugin->GetTotalLatency(), 200);
}

// A module of the maker that another one has loaded shows its editors among the windows of that one,
// whichever of both ends first.
TEST(HostEditor, UsesTheWindowsOfTheModuleThatLoadedIt) {
    for (const bool guestEndsFirst : {true, false}) {
        StubWindowSystem& screen = StubWindowSystem::Open();
        auto own = std::make_unique<TestHost>();
        const EkDynamicLibrary library(EkString::FromUTF8(module));
        auto guest = LoadVst2(module);
        double edited = -1;
        guest->onEdit = [&](int, double value) { edited = value; };
        ASSERT_TRUE(own->bridge->GetEditor().Open(7));
        ASSERT_TRUE(guest->OpenEditor(8));
        ASSERT_EQ(EkWindows::Get().GetWindows().size(), 2u);
        EkControl& shown = *EkWindows::Get().GetWindows()[1];
        EXPECT_EQ(shown.GetShownSize(), EkPoint(usualSize.width, usualSize.height));

        if (!guestEndsFirst) own.reset();
        {
            const GuiDoor door(GuiDoor::Wait);
            screen.time += 1000; // a press right after a window has vanished was meant for that
            screen.MoveTo(shown.GetWindowOrigin() + EkPoint{77, 65});
            screen.Press(WindowInput::Left);
            screen.Release(WindowInput::Left);
        }
        EXPECT_TRUE(Becomes([&] { return std::abs(edited - 0.25) < 0.01; }, [&] { guest->RunEditor(); }))
            << edited;
        EXPECT_GT(screen.shownTimes, 0);

        // Whose turn it is to use the windows is settled between both, too.
        std::atomic<bool> ends{false};
        std::thread other([&] {
            while (!ends) guest->RunEditor();
        });
        for (int i = 0; own && i < 1000; ++i) own->bridge->GetEditor().Idle();
        ends = true;
        other.join();

        guest.reset();
        if (guestEndsFirst) {
            EXPECT_EQ(EkWindows::Get().GetWindows().size(), 1u);
            EXPECT_TRUE(own->bridge->GetEditor().SetSize({640, 480}));
        }
    }
    EXPECT_FALSE(EkWindows::Get().GetSystem());
}
