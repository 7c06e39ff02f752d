/*
 * Checks that chosen parameters keep their index, their ID and their position in a newly made
 * plugin. A parameter inserted, removed or renamed makes a row fail, and a change in the count of
 * 394 stops the test before any row is read.
 */
#include "LimiterHost.h"
#include "support/Texts.h"

#include <gtest/gtest.h>

// Projects store these places and names.
TEST(Parameters, KeepTheirPlaces) {
    const EkHarvonelAudioEffectPlugin plugin;
    ASSERT_EQ(plugin.GetParameterCount(), 394);
    const struct {
        int index;
        EkString id;
        double value;
    } cases[] = {
        {0, u"Input gain", 0.5},
        {3, u"Band gain 1", 0.5},
        {9, u"Band limit 1", 0.3333},
        {10, u"Band limit 2", 0.6667},
        {14, u"Ceiling", 1},
        {15, u"Dry/wet", 0.2},
        {16, u"Threshold", 0},
        {21, u"Band 1 - Knee size", 1},
        {22, u"Band 1 - Advanced - Attack", 0},
        {37, u"Band 3 - Advanced - Release", 0},
        {61, u"Band panorama 1", 0.5},
        {67, u"Band 1 - Advanced - Look-ahead", 0.25},
        {68, u"Band 1 - Advanced - Character", 0},
        {79, u"Slope", 0.375},
        {80, u"MultiParameter 1 - Value", 0.5},
        {81, u"MultiParameter 1 - Value", 0.5},
        {84, u"MultiParameter 1 - Switch time", 0.1291},
        {100, u"MultiParameter 1 - Parameter 2 Value", 0.5},
        {135, u"MultiParameter 4 - Parameter 4 Range", 1},
        {136, u"MIDI controllers - Controller 1 Enabled", 0},
        {393, u"Preset trigger - next", 0},
    };
    for (const auto& row : cases) {
        EXPECT_EQ(plugin.GetParameterID(row.index), row.id);
        // The positions are written with four decimals at most, so 0.3333 stands for a third and
        // needs this tolerance.
        EXPECT_NEAR(plugin.GetParameter(row.index), row.value, 0.0001) << row.index;
    }
}
