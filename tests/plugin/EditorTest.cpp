/*
 * Checks how a plug-in keeps an editor informed, with a small editor that notes which parameter
 * changes reach it and on which thread. The plug-in reaches the editor through a pointer set by
 * the test, and without it no editor can be created. Parameter writes may come from another
 * thread; they wait until Tick hands them on.
 */
#include "support/TestModule.h"

#include <gtest/gtest.h>

#include <thread>

namespace {

struct Editor : EditorLink {
    bool Create() override { return open = true; }
    void Prepare(EkPoint) override {}
    bool Rebuild() override { return true; }
    void Destroy() override { open = false; }
    bool IsOpen() const override { return open; }
    EkPoint GetSize() const override { return {}; }
    void SetSize(EkPoint) override {}
    EkPoint GetWorkArea() const override { return {}; }
    bool IsAltHeld() const override { return false; }
    // Other kinds of change are dropped, so the two vectors grow together and their entries match
    // by position.
    void Changed(EditorChange what, int index) override {
        if (what != EditorChange::Parameter) return;
        changed.push_back(index);
        threads.push_back(std::this_thread::get_id());
    }
    void MidiHeard(int, int) override {}

    bool open = false;
    std::vector<int> changed;
    std::vector<std::thread::id> threads;
};

} // namespace

TEST(Editor, ManyChangesAreOneRefreshOnTheThreadOfTheTick) {
    TestPlugin plugin;
    Editor editor;
    plugin.editorLink = &editor;
    // The join ends the ten writes before the check, so the empty list shows that SetParameter
    // does not call the editor itself.
    std::thread([&] {
        for (int i = 0; i < 10; ++i) plugin.SetParameter(2, i / 10.0);
    }).join();
    EXPECT_TRUE(editor.changed.empty());
    plugin.Tick();
    plugin.Tick();
    EXPECT_EQ(editor.changed, std::vector<int>{2});
    EXPECT_EQ(editor.threads, std::vector<std::thread::id>{std::this_thread::get_id()});
}

TEST(Editor, PluginsGoWithRefreshesPending) {
    for (int i = 0; i < 200; ++i) {
        TestPlugin plugin;
        Editor editor;
        plugin.editorLink = &editor;
        plugin.SetParameter(i % 5, 0.75);
        plugin.InitProcessing();
        // Odd rounds deliver the first change, so the plug-in goes with one or with both changes
        // still waiting.
        if (i % 2) plugin.Tick();
        plugin.SetParameter(0, 0.25);
    }
}

TEST(Editor, OpensOnceAndOnlyWithALink) {
    TestPlugin plugin;
    EXPECT_FALSE(plugin.CreateEditor());
    EXPECT_FALSE(plugin.RecreateEditor());
    Editor editor;
    plugin.editorLink = &editor;
    EkPluginParameter record;
    const auto model = std::make_shared<ModelAdapter>(record);
    plugin.AddAutomationAdapter(model);
    EXPECT_TRUE(plugin.CreateEditor());
    EXPECT_FALSE(plugin.CreateEditor());
    EXPECT_EQ(model->attached, 1);
    plugin.DestroyEditor();
    EXPECT_TRUE(plugin.RecreateEditor());
    EXPECT_TRUE(plugin.RecreateEditor());
    // One for CreateEditor and one for each RecreateEditor, also for the one that found the editor
    // open.
    EXPECT_EQ(model->attached, 3);
}
