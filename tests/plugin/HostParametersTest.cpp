/*
 * Checks the parameter list as a host uses it: lookup by present and former names, typed texts,
 * wrong indices, and gain changes that turn into ramps while sound is played. ProductList replaces
 * the parameters of the test plug-in by a long list, whose indices are fixed by the renumbering at
 * its end. Player prepares a plug-in with a smoothed gain and feeds it a constant 1, so an output
 * sample shows the gain at its frame. A change made between two calls of Play is heard in the
 * blocks that follow.
 */
#include "support/TestModule.h"

#include <gtest/gtest.h>

#include <deque>
#include <thread>

namespace {

// Parameters with the names and tags of the whole product, in the order in which it adds them.
class ProductList : public TestPlugin {
  public:
    // The final renumbering sorts by tag and keeps the adding order among equal tags. Slope is
    // added first, but its tag 30 puts it behind the 67 parameters with tag 0 and the 12 with tag
    // 6, at index 79. Changing a tag or the order of these calls therefore moves the indices that
    // the tests expect.
    ProductList() {
        // The adapters that the base class has made must go first, or they would take up indices
        // of their own.
        for (const auto& adapter : GetAutomationAdapters()) adapter->temporary = true;
        DestroyTemporaryAutomationAdapters();
        const auto number = [](int i) { return EkString::FromInteger(i); };
        Add(30, u"", u"Slope");
        for (const char16_t* name : {u"Input gain", u"Output gain", u"Temporary gain"}) Add(0, u"", name);
        for (int i = 1; i <= 6; ++i) Add(0, u"", EkString(u"Band gain ") + number(i));
        for (int i = 1; i <= 5; ++i) Add(0, u"", EkString(u"Band limit ") + number(i));
        for (const char16_t* name : {u"Ceiling", u"Dry/wet", u"Threshold", u"Even harmonics", u"Mode"})
            Add(0, u"", name);
        for (int i = 1; i <= 6; ++i) {
            const EkString band = EkString(u"Band ") + number(i), advanced = band + u" - Advanced";
            for (const char16_t* name : {u"Threshold", u"Output gain", u"Knee size"}) Add(0, band, name);
            for (const char16_t* name : {u"Attack", u"Release"}) Add(0, advanced, name);
            Add(6, advanced, u"Look-ahead");
            Add(0, advanced, u"Mode");
            Add(6, advanced, u"Character");
            Add(0, advanced, u"Saturation");
        }
        for (int i = 1; i <= 4; ++i) {
            const EkString macro = EkString(u"MultiParameter ") + number(i);
            for (const char16_t* name : {u"Value", u"Value", u"MaxValue", u"Range", u"Switch time"})
                Add(30, macro, name);
            for (int link = 2; link <= 4; ++link)
                for (const char16_t* name : {u" Value", u" MaxValue", u" Range"})
                    Add(71, macro, EkString(u"Parameter ") + number(link) + name);
        }
        for (int i = 1; i <= 32; ++i)
            for (const char16_t* name : {u" Enabled", u" Value", u" MaxValue", u" Range", u" Invert"})
                Add(73, u"MIDI controllers", EkString(u"Controller ") + number(i) + name);
        for (int i = 1; i <= 32; ++i)
            for (const char16_t* name : {u" Enabled", u" Value", u" MaxValue"})
                Add(73, u"MIDI note controllers", EkString(u"Note controller ") + number(i) + name);
        for (const char16_t* name : {u"Preset trigger - previous", u"Preset trigger - next"})
            Add(73, u"", name);
        for (int i = 1; i <= 6; ++i) Add(0, u"", EkString(u"Band panorama ") + number(i));
        RenumberAutomationAdapters();
    }

  private:
    void Add(int tag, const EkString& prefix, std::u16string_view name) {
        DefineRealParameter(ownRecords.emplace_back(), EkString(name), u"", u"", 0, 1, 0);
        ownRecords.back().tag = tag;
        auto adapter = std::make_unique<ParameterBaseCustom>(ownRecords.back());
        adapter->groupPrefix = prefix;
        AddAutomationAdapter(std::move(adapter));
    }

    // A deque leaves its elements in place when it grows at the end, so references to earlier
    // records stay valid; a vector could move them.
    std::deque<EkPluginParameter> ownRecords;
};

// Plays a constant 1 and returns the last samples of the block, which show the gain.
class Player {
  public:
    // The first block after the set-up is played and thrown away here, so that its start is not
    // mistaken for a ramp under test.
    explicit Player(TestPlugin& plugin) : plugin(plugin) {
        plugin.module.records[TestModule::Gain].Set(EkPluginParameter::Smoothed);
        plugin.RenumberAutomationAdapters();
        plugin.SetBlockSetup(4096, false);
        plugin.InitProcessing();
        Play(512);
    }
    // The result refers to the player's own buffer, which the next call overwrites; a test that
    // needs it longer has to copy it.
    const std::vector<float>& Play(int frames) {
        std::vector<float> input(size_t(frames), 1.0f);
        output.assign(size_t(frames), 0.0f);
        // Both input channels read the same samples, and only the first output gets a buffer. The
        // remaining slots are null.
        float *inputs[EkAudioPlugin::slotCount] = {input.data(), input.data()},
              *outputs[EkAudioPlugin::slotCount] = {output.data()};
        plugin.ProcessAudio(inputs, outputs, frames, true);
        return output;
    }

  private:
    TestPlugin& plugin;
    std::vector<float> output;
};

} // namespace

// Projects store these names and indices.
TEST(HostParameters, AreFoundByPresentAndOldNames) {
    ProductList plugin;
    // By tag these are 67 with 0, 12 with 6, 21 with 30, 36 with 71 and 258 with 73.
    ASSERT_EQ(plugin.GetParameterCount(), 394);
    // 19 general parameters and 7 with tag 0 for each of two bands come before band 3, whose
    // release is the fifth: 19 + 14 + 4 = 37.
    EXPECT_EQ(plugin.GetParameterID(37), u"Band 3 - Advanced - Release");
    // A present name wins over an old reading, so the plain threshold is 16 and not that of the
    // first band, which is 19. Letter case, a missing dash and a bracketed suffix do not hinder
    // the search.
    const std::pair<std::u16string_view, int> cases[] = {
        {u"Threshold", 16},          {u"Band 2 Threshold", 26},
        {u"Band 2 - Threshold", 26}, {u"band 3 release (advanced)", 37},
        {u"Knee size", 21}, // from when there was only one band
        {u"MultiParameter 1", 80},   {u"Slope", 79},
        {u"Nonsense", -1},           {u"", -1},
    };
    for (const auto& [name, index] : cases)
        EXPECT_EQ(plugin.FindParameterByOldName(name), index) << EkString(name).ToUTF8();

    // The second argument is written when an old name had to be translated; a name that is still
    // in use leaves it as it was.
    EkString current = u"unchanged";
    plugin.FindParameterByOldName(u"Threshold", &current);
    EXPECT_EQ(current, u"unchanged");
    plugin.FindParameterByOldName(u"Band 3 Release (Advanced)", &current);
    EXPECT_EQ(current, u"Band 3 - Advanced - Release");
}

// Whoever tries all ways to read them is never done.
TEST(HostParameters, DamagedNamesCostNoTime) {
    ProductList plugin;
    EkString name;
    // With a hundred open brackets and then about a million closing ones, a search that tried each
    // pairing would grow out of hand. Both names have to be refused with -1.
    name.AppendRepeated(u'(', 100);
    name += u"a)";
    EXPECT_EQ(plugin.FindParameterByOldName(name), -1);
    name.AppendRepeated(u')', 1 << 20);
    EXPECT_EQ(plugin.FindParameterByOldName(name), -1);
}

TEST(HostParameters, TypedTextsBecomePositions) {
    TestPlugin plugin;
    EXPECT_EQ(plugin.ParseParameterValueName(TestModule::Gain, u"+3.00 dB"), 0.5625);
    EXPECT_EQ(plugin.ParseParameterValueName(TestModule::Inverted, u"On "), 1); // as typed
    EXPECT_EQ(plugin.ParseParameterValueName(TestModule::Color, u"25.0%"), 0.25);
    EXPECT_EQ(plugin.ParseParameterValueName(TestModule::Shape, u"logarithmic"), 1);
    EXPECT_EQ(plugin.ParseParameterValueName(TestModule::Shape, u"none of these"), 0);
    // Outside of the list nothing happens.
    plugin.SetParameter(-1, 1);
    plugin.SetParameter(1000, 1);
    EXPECT_EQ(plugin.GetParameter(0), 0.5);
    EXPECT_EQ(plugin.GetParameterDefaultValue(-1), 0.5);
}

TEST(HostParameters, RampOverTheBlock) {
    TestPlugin plugin;
    Player player(plugin);
    plugin.SetParameter(TestModule::Gain, 0.75); // 12 dB
    const std::vector<float> output = player.Play(1024);
    // 12 dB is a factor of 3.98. A quarter of the way the ramp must still be low, and at the end
    // of the block it must have come far without passing the target.
    EXPECT_LT(output[255], 1.5f);
    EXPECT_GT(output[1023], 2.5f);
    EXPECT_LT(output[1023], 4.0f);
    player.Play(1024); // the module itself reaches a gain one block later
    EXPECT_NEAR(player.Play(1024).front(), 3.9811f, 0.0001f);
}

// Short blocks take a change at once; the next long one must not start from what was before.
TEST(HostParameters, RampsNeverStepBack) {
    TestPlugin plugin;
    Player player(plugin);
    float last = 0;
    for (int i = 0; i < 40; ++i) {
        // Each round adds 0.48 dB, from 0 up to 18.72 dB, while short and long blocks take turns,
        // so both ways of taking a change follow each other.
        plugin.SetParameter(TestModule::Gain, 0.5 + i / 100.0);
        for (const float sample : player.Play(i % 2 ? 1024 : 64)) {
            // The small tolerance forgives rounding within a steady gain, but no audible step
            // down.
            ASSERT_GE(sample, last * 0.99999f) << "block " << i;
            last = sample;
        }
    }
}

// The host writes while the ramp runs, from its own thread.
TEST(HostParameters, ChangesDuringARampAreKept) {
    class Plugin : public TestPlugin {
      public:
        int interruptions = 0;

      protected:
        void Process(const float* const* inputs, float* const* outputs, int frames) override {
            // With a count of 2 the write falls before the second call of Process. The test relies
            // on the ramp cutting its block into several calls, so that this happens in the middle
            // of the ramp.
            if (interruptions > 0 && --interruptions == 0)
                std::thread([&] { SetParameter(TestModule::Gain, 0.25); }).join();
            TestPlugin::Process(inputs, outputs, frames);
        }
    } plugin;
    Player player(plugin);
    plugin.SetParameter(TestModule::Gain, 1);
    plugin.interruptions = 2;
    player.Play(1024);
    EXPECT_EQ(plugin.GetParameter(TestModule::Gain), 0.25);
    player.Play(1024);
    player.Play(64);
    // Position 0.25 is -12 dB, a factor of 0.2512. The two blocks before give the gain time to
    // arrive.
    EXPECT_NEAR(player.Play(64).front(), 0.2512f, 0.0001f);
}
