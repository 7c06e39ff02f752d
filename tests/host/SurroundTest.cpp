/*
 * Runs eight channels of sound through the plug-in in its surround mode and compares them with
 * stereo instances, with the untouched input and between formats. Whether an instance gets eight
 * channels or two depends on a configuration file in a temporary data folder, so Switch has to run
 * before an instance is loaded. Settings go in before Start, then Play feeds the sound block by
 * block and GetDifference measures how far two channels are apart. The last tests follow the
 * settings through saved states and offer speaker arrangements to the VST 3 processor directly.
 */
#include "BuiltModule.h"
#include "Sound.h"
#include "State.h"
#include "Vst3Host.h"
#include "support/Folders.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>

namespace {

constexpr int frames = 512;

// The user's setting. Instances read it when they are made.
class Surround : public testing::Test {
  protected:
    // The folder is a member, so it exists before this body runs. The 1 replaces a value that is
    // already set.
    Surround() { setenv("XDG_DATA_HOME", folder.path().c_str(), 1); }

    void Switch(bool on) {
        std::filesystem::create_directories(folder.path() / "Harvonel");
        WriteFile(folder.path() / "Harvonel" / "EkPluginConfiguration.xml",
                  on ? "<Configuration Surround='1'/>" : "<Configuration/>");
    }

  private:
    const TemporaryFolder folder;
};

using Channels = std::vector<std::vector<float>>;

// Only whole blocks are played: 48000 samples give 93 blocks, or 47616 samples, and the rest is
// dropped. The result can thus be shorter than the sound. The sound may have fewer channels than
// the plug-in, whose other inputs then get silence, but not more.
Channels Play(Plugin& plugin, const Channels& sound) {
    Channels result(sound.size());
    std::vector<float> silence(frames);
    Channels outputs(size_t(plugin.GetOutputCount()), silence);
    for (size_t start = 0; start + frames <= sound[0].size(); start += frames) {
        std::vector<const float*> in(size_t(plugin.GetInputCount()), silence.data());
        std::vector<float*> out;
        for (size_t c = 0; c < sound.size(); ++c) in[c] = sound[c].data() + start;
        for (auto& channel : outputs) out.push_back(channel.data());
        plugin.Process(in.data(), out.data(), frames);
        for (size_t c = 0; c < sound.size(); ++c)
            result[c].insert(result[c].end(), outputs[c].begin(), outputs[c].end());
    }
    return result;
}

// Compares a[i] with b[i - late], so with a delay of 100 the sample a[100] meets b[0]. The first
// late samples of a are not looked at. The length of a sets the range, so the played result goes
// first and b must reach as far.
double GetDifference(const std::vector<float>& a, const std::vector<float>& b, size_t late = 0) {
    double largest = 0;
    for (size_t i = late; i < a.size(); ++i)
        largest = std::max(largest, double(std::fabs(a[i] - b[i - late])));
    return largest;
}

// Four pairs, each with a level of its own. All but the first pause for so long that they come to rest.
Channels MakeMusic() {
    Channels music;
    for (const double peak : {2.0, 0.1, 3.0, 1.0}) {
        const Sound pair = MakeSwells(48000, peak);
        for (const auto& channel : pair.channels) {
            std::vector<float>& sound = music.emplace_back(channel);
            // The new channel is already counted here, so sizes 1 and 2 are the first pair. Later
            // ones grow to three times their length with zeros, and the loop below appends the
            // swell once more: sound, two lengths of rest, sound. The first pair gets the swell
            // four times over.
            sound.resize(channel.size() * (music.size() > 2 ? 3 : 1));
            while (sound.size() < channel.size() * 4)
                sound.insert(sound.end(), channel.begin(), channel.end());
        }
    }
    return music;
}

bool Has(Plugin& plugin, const std::string& text) {
    return GetDocument(plugin).find(text) != std::string::npos;
}

} // namespace

TEST_F(Surround, SoundsLikeAnInstanceForEachPair) {
    const Channels music = MakeMusic();
    for (const char* const linearPhase : {"0", "1"}) {
        // Gives a fresh, started instance each time, so nothing of an earlier sound is left in it.
        const auto prepare = [&](bool on, const std::string& limited = "11111111") {
            Switch(on);
            auto plugin = LoadVst2(builtModule);
            SetSetting(*plugin, "LinearPhaseCrossover", linearPhase);
            SetSetting(*plugin, "ChannelMode", on ? "Surround" : "Left + Right");
            SetSetting(*plugin, "SurroundChannelsEnable", limited);
            plugin->Start(48000, frames);
            return plugin;
        };
        Channels apart;
        // The reference: each pair goes alone through a stereo instance of its own. It is made
        // once for each crossover and serves all four masks below.
        for (size_t c = 0; c < 8; c += 2)
            for (const auto& channel : Play(*prepare(false), {music[c], music[c + 1]}))
                apart.push_back(channel);
        // After a rest, transforms begin elsewhere in the sound and round differently.
        const double same = *linearPhase == '1' ? 2e-5 : 1e-6;
        // Also where those that are limited make other pairs than those that rest.
        for (const std::string limited : {"11111111", "10111111", "11101111", "00010110"}) {
            const auto whole = prepare(true, limited);
            ASSERT_EQ(whole->GetInputCount(), 8);
            const Channels together = Play(*whole, music);
            for (size_t c = 0; c < 8; ++c) {
                // Channels that are not limited have no counterpart in the reference, so they
                // count as equal here. The next test looks at them.
                const double difference = limited[c] == '1' ? GetDifference(together[c], apart[c]) : 0;
                EXPECT_LT(difference, same) << limited << " " << c;
            }
        }
    }
}

TEST_F(Surround, ChannelsThatAreNotLimitedPassByJustAsLate) {
    Switch(true);
    const Channels music = MakeMusic();
    const struct {
        // Each digit stands for one channel, from the left: "10101101" leaves channels 1, 3 and 6
        // alone.
        const char *mode, *limited;
    } cases[] = {{"Surround", "10101101"}, {"Left + Right", "11000000"}, {"Left", "10000000"}};
    for (const auto& each : cases) {
        SCOPED_TRACE(each.mode);
        const auto plugin = LoadVst2(builtModule);
        SetSetting(*plugin, "ChannelMode", each.mode);
        SetSetting(*plugin, "SurroundChannelsEnable", each.limited);
        SetSetting(*plugin, "LinearPhaseCrossover", "1"); // keeps the phase
        SetParameterByName(*plugin, "Ceiling", "-20");
        plugin->Start(48000, frames);
        const Channels result = Play(*plugin, music);
        for (size_t c = 0; c < 8; ++c) {
            // An unlimited channel has to come out as it went in, later by the latency that the
            // plug-in reports. Without that shift it would differ from the input.
            const double difference = GetDifference(result[c], music[c], size_t(plugin->GetLatency()));
            if (each.limited[c] == '0')
                EXPECT_LT(difference, 1e-6) << c;
            else
                EXPECT_GT(difference, 0.01) << c;
        }
    }
}

// Neither the ceiling after oversampling nor the gain compensation reaches the other channel.
TEST_F(Surround, OneChannelLeavesTheOtherAsLoud) {
    Switch(false);
    Channels tone(2, std::vector<float>(48000));
    // A step of 0.05 makes a period of about 126 samples, so the 4800 samples checked at the end
    // hold some 38 peaks and their maximum comes very close to 0.8.
    for (size_t i = 0; i < tone[0].size(); ++i)
        tone[0][i] = tone[1][i] = float(0.8 * std::sin(double(i) * 0.05));
    for (const char* const compensation : {"0", "1"}) {
        const auto plugin = LoadVst2(builtModule);
        SetSetting(*plugin, "ChannelMode", "Left");
        SetSetting(*plugin, "upsampling", "2");
        SetSetting(*plugin, "AGC", compensation);
        SetParameterByName(*plugin, "Ceiling", "-12");
        plugin->Start(48000, frames);
        const Channels result = Play(*plugin, tone);
        EXPECT_NEAR(*std::max_element(result[1].end() - 4800, result[1].end()), 0.8, 0.01);
    }
}

// A setting of the user that this instance cannot follow is kept for others.
TEST_F(Surround, StateOutlivesInstancesWithStereoBuses) {
    // The settings have to survive in both cases, though with the switch off the instances have
    // only stereo buses.
    for (const bool on : {true, false}) {
        Switch(on);
        const auto vst2 = LoadVst2(builtModule), vst3 = LoadVst3(builtModule), again = LoadVst2(builtModule);
        SetSetting(*vst2, "ChannelMode", "Surround");
        // Choosing the mode is enough to bring in the mask, with all channels on.
        EXPECT_TRUE(Has(*vst2, "SurroundChannelsEnable=\"11111111\""));
        SetSetting(*vst2, "SurroundChannelsEnable", "11101111");
        ASSERT_TRUE(vst3->LoadState(vst2->SaveState()));
        // The state goes from VST 2 through VST 3 into a second VST 2 instance, so a setting that
        // either format drops would be missed here.
        ASSERT_TRUE(again->LoadState(vst3->SaveState()));
        EXPECT_EQ(GetDocument(*again), GetDocument(*vst2));
        EXPECT_TRUE(Has(*again, "ChannelMode=\"Surround\""));
        EXPECT_TRUE(Has(*again, "SurroundChannelsEnable=\"11101111\""));

        // A mask that is too short is filled up with ones: "101" becomes "10111111".
        SetSetting(*again, "SurroundChannelsEnable", "101");
        EXPECT_TRUE(Has(*again, "SurroundChannelsEnable=\"10111111\""));
        // The mask is part of the document only while the mode is Surround.
        SetSetting(*again, "ChannelMode", "Left");
        EXPECT_FALSE(Has(*again, "SurroundChannelsEnable"));
        SetSetting(*again, "EnableSurroundProcessing", "1"); // of older versions
        EXPECT_TRUE(Has(*again, "ChannelMode=\"Surround\""));
        EXPECT_FALSE(Has(*again, "EnableSurroundProcessing"));
    }
    // The loop ended with the switch off, so both instances have stereo buses. There, Surround has
    // to sound exactly like Left + Right.
    const Sound music = MakeSwells(48000, 2);
    const auto plain = LoadVst2(builtModule), surround = LoadVst2(builtModule);
    SetSetting(*plain, "ChannelMode", "Left + Right");
    SetSetting(*surround, "ChannelMode", "Surround");
    for (Plugin* const plugin : {plain.get(), surround.get()}) plugin->Start(48000, frames);
    EXPECT_EQ(Play(*plain, music.channels), Play(*surround, music.channels));
}

TEST_F(Surround, Vst3TakesTracksOfUpToEightChannels) {
    using namespace vst3;
    using namespace vst3::SpeakerArr;
    // Has to be written before the instance below is made; with it the default arrangement is 7.1
    // instead of stereo.
    Switch(true);
    const Module module(builtModule);
    Instance instance(module);
    SpeakerArrangement present = 0;
    instance.processor->getBusArrangement(kInput, 0, present);
    EXPECT_EQ(present, k71Cine);
    for (SpeakerArrangement wanted : {kMono, kStereo, k51, k71Cine, k71Music}) {
        EXPECT_EQ(instance.processor->setBusArrangements(&wanted, 1, &wanted, 1), kResultTrue);
        // Twelve channels are more than the eight allowed. The refusal must leave the arrangement
        // accepted just before in place, which the next check reads back.
        SpeakerArrangement twelve = k71_4;
        EXPECT_EQ(instance.processor->setBusArrangements(&twelve, 1, &twelve, 1), kResultFalse);
        instance.processor->getBusArrangement(kOutput, 0, present);
        EXPECT_EQ(present, wanted);
    }
}
