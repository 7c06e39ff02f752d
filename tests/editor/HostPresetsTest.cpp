/*
 * Writes a file of four presets that differ in their output gain, then pulls the trigger parameter
 * while blocks are played, and watches the gain to see which preset was loaded. It runs once for
 * each plug-in format. The file has to be in the user's data folder before the first trigger.
 */
#include "EmbeddedEditor.h"
#include "State.h"
#include "io/EkFile.h"
#include "io/EkXMLItem.h"

// The host steps through the presets of a plug-in whose editor nobody has ever opened. There is no display.

namespace {

// The parameter is the function that loads the module, so one test body serves both formats.
struct HostPresets : testing::TestWithParam<decltype(&LoadVst2)> {};

int FindParameter(Plugin& plugin, std::string_view name) {
    for (int i = 0; i < plugin.GetParameterCount(); ++i)
        if (plugin.GetParameterName(i) == name) return i;
    return -1;
}

} // namespace

INSTANTIATE_TEST_SUITE_P(Formats, HostPresets, testing::Values(&LoadVst2, &LoadVst3));

TEST_P(HostPresets, LoadOneForEachTrigger) {
    const std::unique_ptr<Plugin> plugin = GetParam()(module);
    const int gain = FindParameter(*plugin, "Output gain"),
              next = FindParameter(*plugin, "Preset trigger - next");
    ASSERT_TRUE(gain >= 0 && next >= 0);

    EkXMLItem store(u"Brantelpresets");
    constexpr int count = 4;
    for (int i = 0; i < count; ++i) {
        // Preset 0 gets position 0.0, preset 3 gets 0.3, so the gain alone tells which one is
        // loaded.
        plugin->SetParameter(gain, i / 10.0);
        EkXMLItem& preset = store.AppendSubItem(u"preset");
        preset.LoadFromText(GetDocument(*plugin));
        preset.SetName(u"preset");
        preset.SetAttributeInteger(u"name", i);
    }
    const EkString folder = EkFile::GetSystemPath(EkFile::UserData);
    EkFile::CreatePath(folder);
    store.SaveToFile(CombinePath(folder, u"Brantelpresets.xml"));

    plugin->Start(48000, 64);
    const auto play = [&] {
        float samples[64] = {};
        float* const channels[] = {samples, samples};
        plugin->Process(channels, channels, 64);
    };
    const auto becomes = [&](double position) {
        return Becomes([&] { return std::abs(plugin->GetParameter(gain) - position) < 0.001; }, play);
    };
    // The gain still stands at 0.3 from the last preset made. The first trigger goes on to preset
    // 1, and the fourth wraps round to preset 0.
    for (const double wanted : {0.1, 0.2, 0.3, 0.0}) {
        plugin->SetParameter(next, 0);
        // A block must pass with the trigger at 0, or the plug-in might not see it rise.
        play();
        plugin->SetParameter(next, 1);
        EXPECT_TRUE(becomes(wanted)) << wanted;
        // About 300 ms more, in which a second load would move the gain on.
        for (int i = 0; i < 30; ++i) {
            play();
            std::this_thread::sleep_for(10ms);
        }
        EXPECT_TRUE(becomes(wanted)) << "more than one was loaded";
    }
    plugin->Stop();
}
