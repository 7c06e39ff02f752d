/*
 * Writes a list of presets into a temporary folder and checks that a new plug-in instance reads
 * it, starts with the first entry and goes to others by their index. MakePreset takes the settings
 * from a real instance, so the entries have the form that SaveSettings writes.
 */
#include "effect/EkHarvonelAudioEffectPlugin.h"
#include "io/EkFile.h"
#include "io/EkMemoryStream.h"
#include "support/Folders.h"
#include "support/Texts.h"

#include <gtest/gtest.h>

namespace {

// Settings with a macro, as digits.
std::string MakePreset(double slope, bool compressed) {
    EkHarvonelAudioEffectPlugin plugin;
    plugin.slope.SetValue(slope);
    // An index that no check below expects: if loading took it from the settings, the comparisons
    // with 0 and 1 would fail.
    plugin.activePreset = 7;
    plugin.macros[1].Edit([](MacroSettings& macro) {
        macro.links[0].enabled = true;
        macro.links[0].parameterName = u"Ceiling";
    });
    EkXMLItem settings(u"settings"), digits;
    plugin.SaveSettings(settings);
    digits.SetXMLValue(settings, compressed);
    return digits.GetText().ToUTF8();
}

} // namespace

TEST(ActivePresets, ANewInstanceStartsWithTheFirst) {
    TemporaryFolder folder;
    WriteFile(folder.path() / "Brantelpresets.active",
              "<presets NamePrefix='My '><preset Name='Soft'>" + MakePreset(2, true) +
                  "</preset><preset Name='Hard'>" + MakePreset(5, false) +
                  "</preset><preset Name='Broken'>12xy</preset></presets>");
    const auto plugin =
        EkHarvonelAudioEffectPlugin::Create({{}, EkFile::FromNative(folder.path().string()), nullptr});
    ASSERT_EQ(plugin->activePresets.entries.GetCount(), 3);
    // The prefix of the list goes in front of each name. This entry is also the uncompressed one.
    EXPECT_EQ(plugin->activePresets.entries[1].name, u"My Hard");
    EXPECT_EQ(plugin->slope.GetValue(), 2);
    EXPECT_EQ(plugin->activePreset, 0);
    // Its macro waits for a controller.
    const EkMIDIController& slot = plugin->midiControllers.controllers[1];
    EXPECT_EQ(slot.parameterName, u"MultiParameter 2 - Value");
    EXPECT_EQ(slot.parameterIndex, plugin->FindParameterByName(u"MultiParameter 2 - Value"));
    EXPECT_EQ(slot.controller, 21);
    EXPECT_EQ(slot.enabled.GetValue(), 0);

    plugin->activePreset = 1;
    plugin->LoadActivePreset();
    EXPECT_EQ(plugin->slope.GetValue(), 5);
    EXPECT_EQ(plugin->activePreset, 1);
    plugin->activePreset = 2;
    // The text of the third entry is not all digits. The failed load must leave the slope of the
    // second in place.
    EXPECT_THROW(plugin->LoadActivePreset(), EkException);
    EXPECT_EQ(plugin->slope.GetValue(), 5);
}
