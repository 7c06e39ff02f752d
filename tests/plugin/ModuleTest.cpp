/*
 * Checks an effect module from the outside in: the command function that creates and drives it,
 * its saved settings and groups, random settings, the curves and ramps of single parameters, and
 * the host object that owns it. Parameter values live in the module's records. A writer changes a
 * record and marks the module, and ApplyPendingChanges later lets the module recompute from the
 * records. The tests compare records, answers and counts of updates at the ends of this path.
 */
#include "io/EkXMLItem.h"
#include "support/TestModule.h"

#include <gtest/gtest.h>

#include <cmath>
#include <thread>

namespace {

// Gives the interface template a plain function for TestModule. The first command comes with a
// null instance and answers with the new module as an integer; later commands need that pointer.
intptr_t TestInterface(EkPlugin* instance, int32_t command, EkServiceArguments* arguments) {
    return RunPluginInterface<TestModule>(instance, command, arguments);
}

} // namespace

TEST(Module, IsDrivenThroughItsInterfaceFunctionAlone) {
    EkPlugin* instance = nullptr;
    // The instance is captured by reference, so calls after the attachment use the pointer that it
    // returned.
    const auto call = [&](int command, EkServiceArguments&& arguments) {
        return TestInterface(instance, command, &arguments);
    };
    instance = reinterpret_cast<EkPlugin*>(call(EkPlugin::AttachHostCommand, {}));
    ASSERT_TRUE(instance);
    auto* const info = reinterpret_cast<EkPluginInfo*>(call(EkPlugin::GetInfoCommand, {}));
    ASSERT_EQ(info->parameters.size(), TestModule::recordCount);
    call(EkPlugin::InitializeCommand, {});
    info->parameters[TestModule::Inverted].SetValue(1);
    const double rate = 48000;
    call(EkAudioEffectPlugin::SetFormatCommand, EkServiceArguments(1, &rate));
    float samples[4] = {1, 2, 3, 4};
    float* channel = samples;
    // Input and output are the same channel, so the module has to work in place; the inverted 4
    // becomes -4.
    call(EkAudioEffectPlugin::ProcessCommand, EkServiceArguments(nullptr, &channel, &channel, 4));
    EXPECT_EQ(samples[3], -4);
    for (const int unknown : {8, 9, 10, 16, 17, 18, 19}) EXPECT_EQ(call(unknown, {}), -1) << unknown;
    call(EkPlugin::DestroyCommand, {});
}

TEST(Module, MayGiveSomeCommandsAMeaning) {
    // The answers show which arguments arrived and in which order: 7 and 8 give 10 * 7 + 8 = 78,
    // and swapped they would give 87.
    struct Talking : TestModule {
        void OnHostCommand13() override { heard += 13; }
        intptr_t QueryHostValue(void* value) override { return *static_cast<int*>(value); }
        intptr_t OnHostCommand20(intptr_t first, intptr_t second) override { return 10 * first + second; }
        void OnAudioCommand104(intptr_t value) override { heard += value; }
        void OnAudioCommand107() override { heard += 107; }
        intptr_t heard = 0;
    } talking;
    TestModule silent;
    int number = 42;
    struct {
        int command;
        EkServiceArguments arguments;
        // The silence is what a module without overrides answers: -1 for the commands that ask
        // something, 0 for those that only tell.
        intptr_t answer, silence;
    } cases[] = {
        {13, {}, 0, 0},
        {14, EkServiceArguments(&number), 42, -1},
        {20, EkServiceArguments(7, 8), 78, -1},
        {104, EkServiceArguments(1000), 0, 0},
        {107, {}, 0, 0},
    };
    for (auto& row : cases) {
        EXPECT_EQ(talking.Dispatch(row.command, row.arguments), row.answer) << row.command;
        EXPECT_EQ(silent.Dispatch(row.command, row.arguments), row.silence) << row.command;
    }
    EXPECT_EQ(talking.heard, 13 + 1000 + 107);
}

// Whoever changes a value leaves a mark; whoever takes the mark must see the value, or find the next mark.
TEST(Module, TheLastValueIsAlwaysInEffect) {
    // inEffect is written inside ApplyPendingChanges, which the test's own thread calls, so it
    // needs no lock.
    struct Recomputing : TestModule {
        void UpdateFromParameters() override { inEffect = records[Color].GetValue(); }
        double inEffect = 0;
    } module;
    constexpr int changes = 100'000;
    std::atomic<int> done{0};
    std::thread host([&] {
        for (int i = 1; i <= changes; ++i) {
            module.records[TestModule::Color].SetValue(double(i) / changes);
            module.MarkChanged();
            // The count is released after the value and its mark. A reader that acquires the count
            // i therefore finds a value of at least i / changes; a newer one is allowed, an older
            // one is not.
            done.store(i, std::memory_order_release);
        }
    });
    for (int seen = 0; seen < changes;) {
        seen = done.load(std::memory_order_acquire);
        module.ApplyPendingChanges();
        ASSERT_GE(module.inEffect, double(seen) / changes);
    }
    host.join();
    // The loop ends only after the last count was seen and applied, so the result is exactly 1.
    EXPECT_EQ(module.inEffect, 1);
}

TEST(Module, SavesAndLoadsEveryTypeOfRecord) {
    TestModule saved, loaded;
    saved.records[TestModule::Gain].SetValue(-1.25);
    saved.records[TestModule::DelayFrames].SetValue(300);
    saved.records[TestModule::Shape].SetValue(2);
    saved.records[TestModule::Inverted].SetValue(1);
    saved.records[TestModule::Extra].SetValue(1);
    // Characters with a meaning in XML and letters beyond ASCII have to survive the way through
    // text.
    saved.records[TestModule::Title].text = u"<Été> & \"more\"";
    EkXMLItem element(u"settings");
    saved.SaveSettings(element);
    EXPECT_EQ(element.GetAttributeOrDefault(u"parametershapeEnum"), u"Logarithmic");

    EkXMLItem read;
    ASSERT_TRUE(read.LoadFromText(element.WriteToText()));
    loaded.records[TestModule::Color].SetValue(0.9); // was not touched in the other one
    loaded.LoadSettings(read);
    for (int i = 0; i < TestModule::recordCount; ++i) {
        EXPECT_EQ(loaded.records[i].GetValue(), saved.records[i].GetValue()) << i;
        EXPECT_EQ(loaded.records[i].text, saved.records[i].text) << i;
    }
    // Loading recomputes once for the whole set, not once per record.
    EXPECT_EQ(loaded.updates, 1);
}

TEST(Module, HostileAttributesGiveValuesInRange) {
    // The number types read the same text differently. From 1e999 the real gain overflows and is
    // held at 24, while delay and shape take the digit before the e and become 1. Text without a
    // number gives 0, even for the shape, whose default is 1.
    const struct {
        EkString text;
        double gain, delay, shape; // -24..24 with default 0, 0..4096, 0..2 with default 1
    } cases[] = {
        {u"nan", 0, 0, 0}, {u"1e999", 24, 1, 1}, {u"-5", -5, 0, 0},
        {u"abc", 0, 0, 0}, {u"9", 9, 9, 2},      {u"99999999999999999999", 24, 4096, 2},
    };
    for (const auto& row : cases) {
        TestModule module;
        EkXMLItem element(u"settings");
        for (const std::u16string_view id : {u"gain", u"delay", u"shape", u"inverted", u"extra", u"color"})
            element.SetAttribute(EkString(u"parameter") + id, row.text);
        module.LoadSettings(element);
        EXPECT_EQ(module.records[TestModule::Gain].GetValue(), row.gain) << row.text.ToUTF8();
        EXPECT_EQ(module.records[TestModule::DelayFrames].GetValue(), row.delay) << row.text.ToUTF8();
        EXPECT_EQ(module.records[TestModule::Shape].GetValue(), row.shape) << row.text.ToUTF8();
    }
    TestModule module;
    EkXMLItem element(u"settings");
    // An unknown name, unlike an unreadable number, leaves the default of 1.
    element.SetAttribute(u"parametershapeEnum", u"none of these");
    module.LoadSettings(element);
    EXPECT_EQ(module.records[TestModule::Shape].GetValue(), 1);
}

TEST(Module, GroupsMoveFromOneBandToAnother) {
    struct Bands : TestModule {
        // Records 0 and 2 open the two groups, and the band's number is part of the identifiers
        // inside. Moving a group has to exchange 2 for 15, numbers of different length, to find
        // the attack of the other band.
        Bands() {
            DefineGroupParameter(records[0], u"Band 2", u"band2", u"", false);
            DefineRealParameter(records[1], u"Attack", u"attack 2", u"", 0, 1, 0);
            DefineGroupParameter(records[2], u"Band 15", u"band15", u"", false);
            DefineRealParameter(records[3], u"Attack", u"attack 15", u"", 0, 1, 0);
            info.parameters = std::span(records, 4);
        }
    } module;
    module.records[1].SetValue(0.75);
    EkXMLItem group(u"group");
    module.SaveParameterGroup(0, group);
    module.LoadParameterGroup(2, group);
    EXPECT_EQ(module.records[3].GetValue(), 0.75);
}

TEST(Module, RandomisingKeepsWhatItShould) {
    TestModule module;
    module.records[TestModule::Gain].Set(EkPluginParameter::Randomisable, false);
    bool moved = false;
    // Many rounds in a row would carry the color out of its range if a step were not held inside
    // it.
    for (int round = 0; round < 200; ++round) {
        module.GenerateRandomSettings(0.3);
        EXPECT_EQ(module.records[TestModule::Gain].GetValue(), 0);
        EXPECT_EQ(module.records[TestModule::Inverted].GetValue(), 0);
        EXPECT_EQ(module.records[TestModule::Extra].GetValue(), 0);
        const double color = module.records[TestModule::Color].GetValue();
        // One round might leave the color where it was, so a single move over the whole run is
        // enough.
        moved |= color != 0.5;
        EXPECT_TRUE(color >= 0 && color <= 1);
    }
    EXPECT_TRUE(moved);
    module.GenerateRandomSettings(1);
    EXPECT_EQ(module.records[TestModule::Gain].GetValue(), 0);
}

TEST(Parameter, PositionsFollowTheCurve) {
    EkPluginParameter parameter;
    const auto at = [&](double position) {
        parameter.SetPosition(position);
        return parameter.GetValue();
    };
    // Halfway up a range of 100, the curves give 100 * 0.5, 100 * 0.5² = 25 and 100 * 0.5⁴ = 6.25.
    // GetPosition must undo the curve.
    for (const auto& [curve, middle] :
         {std::pair(EkPluginParameter::Linear, 50.0), std::pair(EkPluginParameter::Square, 25.0),
          std::pair(EkPluginParameter::FourthPower, 6.25)}) {
        DefineRealParameter(parameter, u"", u"", u"", 0, 100, 0).curve = curve;
        EXPECT_EQ(at(0.5), middle);
        EXPECT_DOUBLE_EQ(parameter.GetPosition(), 0.5);
    }
    DefineIntegerParameter(parameter, u"", u"", u"", 0, 10, 0).curve = EkPluginParameter::Linear;
    // Integers round to the nearest: 2.5 becomes 3 and 2.4 becomes 2.
    EXPECT_EQ(at(0.25), 3);
    EXPECT_EQ(at(0.24), 2);
    DefineEnumerationParameter(parameter, u"", u"", u"", TestModule::shapeNames, 0);
    // An enumeration splits the range into equal parts instead of rounding. With three names, 0.66
    // * 3 = 1.98 is still entry 1 and 0.67 * 3 = 2.01 is entry 2.
    EXPECT_EQ(at(0.66), 1);
    EXPECT_EQ(at(0.67), 2);
    // Hosts send anything.
    EXPECT_EQ(at(std::nan("")), 2);
    EXPECT_EQ(at(-3), 0);
    EXPECT_EQ(at(1.5), 2);
}

TEST(Parameter, RampsOnceToANewValue) {
    EkPluginParameter parameter;
    DefineRealParameter(parameter, u"", u"", u"", 0, 1, 0.5);
    double start, step;
    // Without a change there is no ramp, but the start is filled in all the same.
    EXPECT_FALSE(parameter.TakeRamp(10, start, step));
    EXPECT_EQ(start, 0.5);
    parameter.SetValue(1);
    EXPECT_TRUE(parameter.TakeRamp(10, start, step));
    EXPECT_EQ(start, 0.5);
    // The step is the difference over the frames, (1 - 0.5) / 10. Taking the ramp uses it up, so
    // the next call starts from the new value.
    EXPECT_EQ(step, 0.05);
    EXPECT_FALSE(parameter.TakeRamp(10, start, step));
    EXPECT_EQ(start, 1);
}

TEST(ModuleHost, OwnsTheModuleAndHearsIt) {
    // Static, because a local class cannot use the ordinary variables of the function around it.
    static int alive;
    struct Counted : TestModule {
        Counted() { ++alive; }
        ~Counted() override { --alive; }
    };
    std::unique_ptr<EkAudioEffectPluginHost> host;
    // A missing function gives 4, and one that answers the attachment with a null module gives 5.
    // Neither may leave a host behind.
    EXPECT_EQ(EkPluginSystem::CreatePlugin(nullptr, u"None", host), 4);
    EXPECT_EQ(EkPluginSystem::CreatePlugin(
                  [](EkPlugin*, int32_t, EkServiceArguments*) { return intptr_t(0); }, u"Empty", host),
              5);
    EXPECT_FALSE(host);
    ASSERT_EQ(EkPluginSystem::CreatePlugin(RunPluginInterface<Counted>, u"Test", host), 0);
    EXPECT_EQ(alive, 1);
    EXPECT_EQ(host->GetInfo().parameters.size(), TestModule::recordCount);

    int heard = 0;
    host->onNotice[EkPluginHost::GroupLoaded] = [&](intptr_t) { ++heard; };
    EkXMLItem group(u"group");
    host->GetInstance()->LoadParameterGroup(0, group);
    EXPECT_EQ(heard, 1);
    host.reset();
    EXPECT_EQ(alive, 0);
}
