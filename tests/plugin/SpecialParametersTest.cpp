/*
 * Checks that models held as special parameters (a signal generator, an ADSR and an envelope) can
 * be driven one number at a time through a plug-in's parameters. The fixture puts the three models
 * into a test module and has adapters made for them. Its tests find a parameter by its full name,
 * set a position from 0 to 1, and then look at the position read back, the text, the model's own
 * field or the wave. One test leaves the plug-in out and compares the points that an ADSR builds
 * with worked-out ones.
 */
#include "dsp/EkSignalGenerator.h"
#include "plugin/EkADSR.h"
#include "support/TestModule.h"
#include "support/Texts.h"

#include <gtest/gtest.h>

namespace {

// A module with one model of each kind.
struct Models : TestModule {
    Models() {
        using enum EkPluginSpecialParameter::Type;
        envelope.AddPointPair(0, 1);
        envelope.points.Insert(1, {0.5, 0.5});
        // The entries point at this object's own members, so a copy of the module would still
        // drive the models of the original.
        special[0] = {HarmonicsGenerator, u"LFO", u"Shape", u"Modulator", &generator};
        special[1] = {ADSR, u"ADSR", {}, {}, &adsr};
        special[2] = {Envelope, u"Curve", {}, {}, &envelope};
        info.parameters = {};
        info.specialParameters = special;
    }
    void OnParameterChange(int) override { ++changes; }

    EkSignalGenerator generator;
    EkADSR adsr;
    EkEnvelope envelope;
    EkPluginSpecialParameter special[3];
    int changes = 0;
};

struct SpecialParameters : testing::Test {
    SpecialParameters() {
        CreateAutomationAdapters(plugin, models, u"Band 2");
        plugin.RenumberAutomationAdapters();
    }
    int Find(const EkString& name) { return plugin.FindParameterByName(u"Band 2 - " + name); }

    // Declared before the plug-in and so destroyed after it, because the plug-in's adapters were
    // made for these models.
    Models models;
    TestPlugin plugin;
};

} // namespace

TEST_F(SpecialParameters, EachNumberIsAParameter) {
    EXPECT_EQ(plugin.GetParameterCount(), 6 + 224 + 11 + 20);
    // Made of the entry's three texts, outermost group first. The ADSR and the curve have no outer
    // groups, so their own name is the whole prefix.
    const EkString generator = u"Modulator - Shape - LFO - ";
    // The position is what the host sets, the value what must then stand in the model. Where a
    // range runs from -1 to 1, position 0.25 becomes 2 * 0.25 - 1 = -0.5. Step shapes are numbered
    // up to 37, so 1 / 37 picks number 1. Names count from 1: "Value 32" is stepValues[31].
    const struct {
        EkString name;
        double position, value;
        EkString text;
    } cases[] = {
        {generator + u"Shape", 0.5, 7.5, u""},
        {generator + u"Smoothness", 0.25, 0.25, u"25.0%"},
        {generator + u"Step sequencer - Value 32", 0.25, -0.5, u"-50.0%"},
        {generator + u"Step sequencer - Shape 2", 1 / 37.0, 1, u"Linear up"},
        {generator + u"Transformations - Halve", 1, 1, u"100.0%"},
        {generator + u"Shape harmonics - Phase 7", 0.5, 0.5, u"50.0%"},
        {generator + u"Generator - Slope", 0, -1, u"-100.0%"},
        {generator + u"Harmonics - Level 64", 0.75, 0.75, u"75.0%"},
        {u"ADSR - Release", 0.25, 0.0390625, u"39 ms"},
        {u"ADSR - Sustain", 0.5, 0.5, u"50.0%"},
        {u"ADSR - Decay shape", 0.25, -0.5, u"-50.0%"},
        {u"Curve - Point 2 X", 0.9, 0.9, u"90.0%"},
        {u"Curve - Point 2 curvature", 0.75, 0.5, u"50.0%"},
    };
    const auto& settings = models.generator.settings;
    for (const auto& row : cases) {
        const int index = Find(row.name);
        ASSERT_GE(index, 0) << row.name.ToUTF8();
        const int before = models.changes;
        plugin.SetParameter(index, row.position);
        EXPECT_EQ(models.changes, before + 1);
        EXPECT_NEAR(plugin.GetParameter(index), row.position, 1e-7) << row.name.ToUTF8();
        if (row.text.IsEmpty()) continue;
        EXPECT_EQ(plugin.GetParameterValueName(index), row.text);
        EXPECT_EQ(plugin.GetParameterValueNameFrom01(index, row.position), row.text);
        if (row.text == u"Linear up") continue; // read as a number only
        // The text is rounded: 0.0390625 seconds reads as 39 ms, which parses to slightly less
        // than position 0.25. Hence the wider tolerance.
        EXPECT_NEAR(plugin.ParseParameterValueName(index, row.text), row.position, 1e-3) << row.name.ToUTF8();
    }
    EXPECT_EQ(plugin.ParseParameterValueName(Find(generator + u"Shape"), u"7.5"), 0.5);
    // Paired with the rows by index, so a new row needs its field at the same place here. The
    // fields are read after the whole loop, which also reveals a later row that overwrote an
    // earlier one's field.
    const double values[] = {settings.shapePosition,
                             settings.smoothness,
                             settings.stepValues[31],
                             double(settings.stepTypes[1]),
                             settings.halve,
                             settings.harmonicPhases[6],
                             settings.slope,
                             settings.magnitudes[63],
                             models.adsr.release,
                             models.adsr.sustain,
                             models.adsr.decayShape,
                             models.envelope.points[1].x,
                             models.envelope.points[1].curvature};
    for (size_t i = 0; i < std::size(values); ++i) EXPECT_NEAR(values[i], cases[i].value, 1e-7) << i;
}

TEST_F(SpecialParameters, EnvelopePointsKeepTheirOrder) {
    // Returns the position read back, which differs from the one asked for when the envelope
    // limits or refuses the move.
    const auto set = [&](const EkString& name, double position) {
        const int index = Find(u"Curve - " + name);
        plugin.SetParameter(index, position);
        return plugin.GetParameter(index);
    };
    // The next point stands at 1, and point 2 stops 1e-10 short of it.
    EXPECT_EQ(set(u"Point 2 X", 1), 1 - 1e-10);
    EXPECT_EQ(set(u"Point 1 X", 0.4), 0); // fixed
    models.envelope.points[1].flags |= EkEnvelopePoint::Locked;
    EXPECT_EQ(set(u"Point 2 Y", 0.1), 0.5);
    // The envelope has three points, so setting a fourth must neither report a change nor give a
    // text.
    const int changes = models.changes, missing = Find(u"Curve - Point 4 Y");
    plugin.SetParameter(missing, 0.5);
    EXPECT_EQ(models.changes, changes);
    EXPECT_EQ(plugin.GetParameterValueName(missing), u"");
}

TEST(ADSR, BuildsItsEnvelope) {
    EkADSR adsr;
    adsr.attack = 0.5;
    adsr.release = 1;
    adsr.timeScale = 2;
    const auto getPoints = [&] {
        adsr.Update();
        std::vector<std::pair<double, double>> points;
        for (const EkEnvelopePoint& point : adsr.envelope.points) points.emplace_back(point.x, point.y);
        return points;
    };
    using Points = std::vector<std::pair<double, double>>;
    // Times are multiplied by timeScale: the attack ends at 0.5 * 2 = 1, and the release takes 1 *
    // 2 = 2, from 1.1 to 3.1. A decay of no length adds no point.
    adsr.decay = 0;
    EXPECT_EQ(getPoints(), (Points{{0, 0}, {1, 1}, {1.1, 1}, {3.1, 0}}));
    EXPECT_DOUBLE_EQ(adsr.computer.GetValue(0.5), 0.5);
    // Now the delay ends at 2, the attack at 3, the hold at 4 and the decay at 4.5, where the
    // sustain level is reached.
    adsr.delay = 1;
    adsr.hold = 0.5;
    adsr.decay = 0.25;
    adsr.sustain = 0.5;
    EXPECT_EQ(getPoints(), (Points{{0, 0}, {2, 0}, {3, 1}, {4, 1}, {4.5, 0.5}, {4.6, 0.5}, {6.6, 0}}));

    // The release begins at the level that the drawn decay ends with.
    adsr.drawn = true;
    // The drawn part is stretched over the attack's time, 0.5 * 2 = 1. Delay, hold and decay are
    // still set but add no points.
    adsr.attackAndDecay.AddPointPair(0, 0.5);
    adsr.ending.AddPointPair(1, 0);
    EXPECT_EQ(getPoints(), (Points{{0, 0}, {1, 0.5}, {1.1, 0.5}, {3.1, 0}}));
}

TEST_F(SpecialParameters, WhatTheHostMovesIsHeardWithoutAnEditor) {
    const EkString generator = u"Modulator - Shape - LFO - ";
    models.generator.settings.seed = 1;
    const auto move = [&](const EkString& name, double position) {
        const EkWaveTable before = models.generator.TakeWave();
        plugin.SetParameter(Find(generator + name), position);
        plugin.Tick();
        return models.generator.TakeWave().values != before.values;
    };
    EXPECT_TRUE(move(u"Shape", 0.9));
    models.generator.settings.mode = EkSignalGeneratorMode::Harmonics;
    EXPECT_TRUE(move(u"Harmonics - Level 2", 0.75));
    EXPECT_EQ(models.generator.settings.magnitudes[1], 0.75f);
    // Moving the slope replaces the levels, so the level set by hand has to be checked before
    // this.
    EXPECT_TRUE(move(u"Generator - Slope", 0.5));
    EXPECT_NE(models.generator.settings.magnitudes[1], 0.75f) << "computed anew";
}
