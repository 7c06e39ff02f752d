/*
 * Checks what plug-in instances share through the global configuration file and that saving the
 * state does not disturb the sound. Each Configuration test has a temporary folder of its own, and
 * instances created with the same Surroundings see each other's settings only through the file
 * there. The last test needs no folder: it saves on one thread while it plays on another.
 */
#include "support/Folders.h"
#include "support/TestModule.h"
#include "support/Texts.h"

#include <gtest/gtest.h>

#include <atomic>
#include <thread>

namespace {

class Configuration : public testing::Test {
  protected:
    EkPluginSurroundings Surroundings() const {
        return {EkString::FromUTF8((folder.path() / "Maker" / "Product").string()),
                EkString::FromUTF8((folder.path() / "Maker").string())};
    }
    std::filesystem::path Global() const { return folder.path() / "Maker/Product/GlobalConfiguration.xml"; }

    TemporaryFolder folder;
};

} // namespace

TEST_F(Configuration, HasItsDefaultsUntilSomethingIsSet) {
    TestPlugin plugin(1, 2, Surroundings());
    EXPECT_FALSE(plugin.GetSurround());
    EXPECT_TRUE(plugin.GetConfirmationEnabled());
    EXPECT_TRUE(plugin.LoadTabletMode(true));
    EXPECT_EQ(plugin.GetDefaultSize(), EkPoint());
    // Set on this instance alone and used as long as the file has no mode.
    plugin.defaultEditorMode = EkEditorMode::Knobs;
    EXPECT_EQ(plugin.GetEditorMode(), EkEditorMode::Knobs);
    EXPECT_FALSE(plugin.LoadDefaultSettings());
    EXPECT_FALSE(std::filesystem::exists(folder.path() / "Maker")); // asking writes nothing

    plugin.SetSurround(true);
    plugin.SetEditorMode(EkEditorMode::Buttons);
    plugin.SetDefaultSize({800, 600});
    TestPlugin other(1, 2, Surroundings());
    other.name = u"Testplug-in"; // blanks make no difference
    EXPECT_TRUE(other.GetSurround());
    EXPECT_EQ(other.GetEditorMode(), EkEditorMode::Buttons);
    EXPECT_EQ(other.GetDefaultSize(), (EkPoint{800, 600}));
    other.ResetDefaultSize();
    // The reset came from the other instance, so the size is read anew when asked for and not
    // remembered.
    EXPECT_EQ(plugin.GetDefaultSize(), EkPoint());
}

TEST_F(Configuration, NewInstancesStartFromTheDefaultSettings) {
    TestPlugin plugin(1, 2, Surroundings());
    plugin.SetParameter(TestModule::Gain, 0.75);
    plugin.SetEditorMode(EkEditorMode::Knobs);
    plugin.SetDefaultSettingsToCurrent();
    // Changed after the default settings were taken, so a fresh instance must start with 0.75 and
    // not with this.
    plugin.SetParameter(TestModule::Gain, 0.25);

    TestPlugin fresh(1, 2, Surroundings());
    EXPECT_TRUE(fresh.LoadDefaultSettings());
    EXPECT_EQ(fresh.GetParameter(TestModule::Gain), 0.75);

    // Damaged default settings are as good as none, and the rest of the document counts.
    plugin.EditGlobalConfiguration(
        [](EkXMLItem& configuration) { configuration.FindSubItem(u"DefaultSettings")->SetText(u"78DA00"); });
    TestPlugin another(1, 2, Surroundings());
    EXPECT_FALSE(another.LoadDefaultSettings());
    // Gain keeps its initial 0.5, so the damaged settings were not applied even in part.
    EXPECT_EQ(another.GetParameter(TestModule::Gain), 0.5);
    EXPECT_EQ(another.GetEditorMode(), EkEditorMode::Knobs);
}

// Hosts save projects while they play.
TEST(State, SavingIsNotHeard) {
    TestPlugin plugin;
    plugin.SetParameter(TestModule::Gain, 0.6);
    plugin.InitProcessing();
    const auto play = [&] {
        std::vector<float> sound(256);
        for (size_t i = 0; i < sound.size(); ++i) sound[i] = float(i) / 256;
        // The output is written over the input, and both inputs share the same samples.
        float *inputs[EkAudioPlugin::slotCount] = {sound.data(), sound.data()},
              *outputs[EkAudioPlugin::slotCount] = {sound.data()};
        plugin.ProcessAudio(inputs, outputs, 256, true);
        return sound;
    };
    // The first block is thrown away, so that the one used for comparison already follows another,
    // as all later ones do.
    play();
    const std::vector<float> usual = play();
    std::atomic<bool> saved{false};
    std::thread saver([&] {
        for (int i = 0; i < 1000; ++i) {
            EkXMLItem settings(u"settings");
            plugin.Store(EkStoreContext::Saving(settings));
        }
        saved = true;
    });
    // Counts blocks that differ in even one sample; with the same input and settings they have to
    // be exactly equal.
    int others = 0;
    while (!saved) others += play() != usual;
    saver.join();
    EXPECT_EQ(others, 0);
    // Silence would be equal each time and prove nothing. The last sample is looked at because the
    // input begins with 0.
    EXPECT_NE(usual[255], 0);
}
