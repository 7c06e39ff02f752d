/*
 * Saves states, disturbs the plug-in, loads them again and compares every parameter as well as the
 * bytes of a new save. Each test runs for both formats through the loader given as its parameter.
 * The states come from random settings with macros and filled preset slots, drawn from a fixed
 * seed so that a failure repeats. One test does this at rest, the other while a second thread
 * plays.
 */
#include "BuiltModule.h"
#include "State.h"
#include "io/EkXMLItem.h"

#include <gtest/gtest.h>

#include <atomic>
#include <random>
#include <thread>

// A host that restores a state finds every parameter as it was, also those that nothing uses at the moment.

namespace {

using Random = std::mt19937;

constexpr int frames = 64;

struct Format : testing::TestWithParam<decltype(&LoadVst2)> {
    std::unique_ptr<Plugin> Create() const { return GetParam()(builtModule); }
};

// Drawn as a float, so an interface that passes floats hands the position on unrounded.
double Draw(Random& random) { return std::uniform_real_distribution<float>()(random); }

std::vector<double> GetPositions(Plugin& plugin) {
    std::vector<double> positions;
    for (int i = 0; i < plugin.GetParameterCount(); ++i) positions.push_back(plugin.GetParameter(i));
    return positions;
}

void PlayBlock(Plugin& plugin) {
    float samples[frames] = {};
    float* const channels[] = {samples, samples};
    plugin.Process(channels, channels, frames);
}

// The block lets processing see the new positions before anybody saves or compares.
void SetAtRandom(Plugin& plugin, Random& random) {
    for (int i = 0; i < plugin.GetParameterCount(); ++i) plugin.SetParameter(i, Draw(random));
    PlayBlock(plugin);
}

void ExpectPositions(Plugin& plugin, const std::vector<double>& wanted) {
    constexpr double tolerance = 0.001; // twelve digits say no more of the start of a steep curve
    const std::vector<double> positions = GetPositions(plugin);
    // ASSERT leaves only this function. Callers wrap it in ASSERT_NO_FATAL_FAILURE so that they
    // stop too.
    for (size_t i = 0; i < wanted.size(); ++i)
        ASSERT_NEAR(positions[i], wanted[i], tolerance) << plugin.GetParameterName(int(i));
}

// Macros that move parameters, some by more links than the host automates.
void AddMacros(EkXMLItem& settings, Random& random) {
    constexpr std::u16string_view modes[] = {u"Normal", u"Switch", u"Trigger", u"Banks"},
                                  targets[] = {u"Dry/wet", u"Band 2 - Threshold", u"Band limit 1",
                                               u"Band 5 - Advanced - Attack", u"MultiParameter 3 - Value"};
    // The document brings macros of its own. Without this the new ones would be added to them.
    settings.RemoveSubItems(u"MultiParameters");
    EkXMLItem& macros = settings.AppendSubItem(u"MultiParameters");
    for (int i = 0; i < 4; ++i) {
        EkXMLItem& macro = macros.AppendSubItem(EkString(u"MultiParameter") + EkString::FromInteger(i));
        macro.SetAttribute(u"Mode", EkString(modes[random() % 4]));
        macro.SetAttributeReal(u"Value", Draw(random));
        // Starts at 0 to 5 and runs to 6, so a macro gets one to six links: a start at 4 gives
        // two. Targets are drawn independently, so several links may move the same parameter.
        for (unsigned link = random() % 6; link < 6; ++link) {
            EkXMLItem& item = macro.AppendSubItem(u"Parameter");
            item.SetAttribute(u"ParameterName", EkString(targets[random() % 5]));
            item.SetAttributeInteger(u"FullRange", random() % 5);
            item.SetAttributeReal(u"Value", Draw(random));
            item.SetAttributeReal(u"MaxValue", Draw(random));
        }
    }
}

// A state as a user leaves it, with settings of its own in each slot.
void LoadUsedState(Plugin& plugin, Random& random) {
    EkXMLItem slots[8], state;
    for (EkXMLItem& slot : slots) {
        SetAtRandom(plugin, random);
        slot.LoadFromText(GetDocument(plugin));
        // The document of an instance holds its slots as well. They are taken out, or each slot
        // would carry further slots inside.
        for (int i = 0; i < 8; ++i) slot.RemoveSubItems(EkString(u"Preset") + EkString::FromInteger(i));
        slot.SetAttributeInteger(u"BandCount", random() % 6 + 1);
        AddMacros(slot, random);
    }
    // Slot 0 forms the top level of the state, and slots 1 to 7 hang below it as Preset1 to
    // Preset7. The name is set after copying, so the item has it whatever the copy brought along.
    state.Copy(slots[0]);
    for (int i = 1; i < 8; ++i) {
        const EkString name = EkString(u"Preset") + EkString::FromInteger(i);
        state.AppendSubItem(name).Copy(slots[i]).SetName(name);
    }
    ASSERT_TRUE(LoadDocument(plugin, state.WriteToText()));
}

// What strict hosts do with an instance, whatever it holds.
void CheckEachParameter(Plugin& plugin, Random& random) {
    // Taken once and loaded after each single change. All positions are compared each time, not
    // just the one that moved, so a side effect on another parameter shows up. The last comparison
    // finds any drift that the many loads have left in the saved bytes.
    const std::vector<uint8_t> state = plugin.SaveState();
    const std::vector<double> positions = GetPositions(plugin);
    for (int i = 0; i < plugin.GetParameterCount(); ++i) {
        plugin.SetParameter(i, Draw(random));
        ASSERT_TRUE(plugin.LoadState(state));
        ASSERT_NO_FATAL_FAILURE(ExpectPositions(plugin, positions));
    }
    EXPECT_EQ(plugin.SaveState(), state);
}

} // namespace

TEST_P(Format, RestoresEachParameter) {
    Random random(1);
    const auto plugin = Create();
    plugin->Start(48000, frames);
    SetAtRandom(*plugin, random);
    ASSERT_NO_FATAL_FAILURE(CheckEachParameter(*plugin, random));
    // The second pass starts from a state with macros and slots, and moves everything once more,
    // so the positions saved are not simply those that were loaded.
    LoadUsedState(*plugin, random);
    SetAtRandom(*plugin, random);
    ASSERT_NO_FATAL_FAILURE(CheckEachParameter(*plugin, random));
}

// Nor does anything move afterwards by itself: no macro, no switch on its way, no preset trigger.
TEST_P(Format, RestoresWhilePlaying) {
    const auto playing = Create(), other = Create();
    for (Plugin* const plugin : {playing.get(), other.get()}) plugin->Start(48000, frames);
    std::atomic<int> blocks{0};
    std::atomic<bool> stop{false};
    std::thread sound([&] {
        // The count rises after a block is complete, which the check below relies on.
        for (; !stop; ++blocks) PlayBlock(*playing);
    });
    // A failed ASSERT returns from this lambda only, so the thread is still stopped and joined.
    // Destroying it unjoined would end the whole test program.
    const auto check = [&] {
        Random random(1);
        for (int round = 0; round < 10; ++round) {
            LoadUsedState(*other, random);
            const std::vector<uint8_t> state = other->SaveState();
            ASSERT_TRUE(playing->LoadState(state));
            // The block under way when the count is read may have begun before the load. If it
            // reads 10, that is the one that makes it 11, and on reaching 13 two whole blocks have
            // followed.
            for (const int loaded = blocks; blocks < loaded + 3;) std::this_thread::yield();
            ASSERT_NO_FATAL_FAILURE(ExpectPositions(*playing, GetPositions(*other))) << round;
            ASSERT_EQ(playing->SaveState(), state) << round;
        }
    };
    check();
    stop = true;
    sound.join();
}

INSTANTIATE_TEST_SUITE_P(Restore, Format, testing::Values(LoadVst2, LoadVst3));
