/*
 * Checks how units turn numbers into text and text into numbers. Chosen values are compared with
 * their exact text, whole ranges are sent through text and back, and typed input is read with its
 * liberties. The last test sends panorama through a 32-bit float. Shown and Read are the way into
 * the units for all of them.
 */
#include "values/EkUnit.h"

#include <gtest/gtest.h>

#include <cmath>

namespace {

std::string Shown(const EkUnit& unit, double value) { return unit.ToText(value).ToUTF8(); }

// Text that gives no number becomes NaN, which is equal to nothing, so the comparisons below fail
// on it by themselves.
double Read(const EkUnit& unit, std::string_view text) {
    return unit.FromText(EkString::FromUTF8(text)).value_or(NAN);
}

} // namespace

// Decimals give way as numbers grow: 0.005 is "0.50%" and 0.5 is "50.0%". Rounding does not change
// the unit, so 999.5 is "1000 Hz" and not kilohertz. A shape between two others shows their
// mixture, 5.25 being a quarter of the way from Sine to Harmonics, until the share rounds to a
// whole, as at 5.996.
TEST(EkUnit, ShowsQuantities) {
    const struct {
        const EkUnit& unit;
        double value;
        const char* text;
    } cases[] = {
        {EkUnits::Percents, 0.5, "50.0%"},
        {EkUnits::Percents, 0.005, "0.50%"},
        {EkUnits::Gain, 0.5, "-6.02 dB"},
        {EkUnits::Gain, 0.1, "-20.0 dB"},
        {EkUnits::Gain, 0, "silence"},
        {EkUnits::SquareRootGain, std::sqrt(0.5), "-6.02 dB"},
        {EkUnits::Frequency, 0.5, "0.5000 Hz"},
        {EkUnits::Frequency, 50, "50.0 Hz"},
        {EkUnits::Frequency, 999.5, "1000 Hz"},
        {EkUnits::Frequency, 12345, "12.3 kHz"},
        {EkUnits::Log10Frequency, 2, "100 Hz"},
        {EkUnits::Pan, 0, "center"},
        {EkUnits::Pan, 0.004, "0% right"},
        {EkUnits::Degrees, 0.25, "90° (25.0%)"},
        {EkUnits::TimeMs, 0.00005, "0.050 ms"},
        {EkUnits::TimeMs, 0.005, "5.0 ms"},
        {EkUnits::TimeMs, 0.0104, "10 ms"},
        {EkUnits::TimeMsOrPeak, 0.00001, "Peak"},
        {EkUnits::TimeMsOrDisabled, 0, "Disabled"},
        {EkUnits::Ratio, 20, "Infinity"},
        {EkUnits::Ratio, 4, "4.00 : 1"},
        {EkUnits::Ratio, 0.5, "1 : 1.50"},
        {EkUnits::MIDINote, 127, "G10"},
        {EkUnits::SignalGeneratorShape, 5.25, "75% Sine, 25% Harmonics"},
        {EkUnits::SignalGeneratorShape, 5.996, "Harmonics"},
        {EkUnits::SignalGeneratorShape, 20, "Mess"},
    };
    for (const auto& [unit, value, text] : cases) EXPECT_EQ(Shown(unit, value), text);
    // 1000 Hz lies 21 cents above 987.8 Hz. That is MIDI note 83, called B5 here, while
    // EkUnits::MIDINote counts octaves one higher: its C#5 is 61, so its 83 is B6.
    EXPECT_EQ(FrequencyToNoteText(1000), u"B5 (+21 cents)");
    EXPECT_EQ(FrequencyToNoteText(82), u"E2 (-9 cents)");
    EXPECT_EQ(FrequencyToNoteText(0), u"");
}

// Enter in a field that still holds the shown text must not move the value to another place.
TEST(EkUnit, ReadsWhatItShows) {
    const struct {
        const EkUnit& unit;
        double minimum, maximum;
    } ranges[] = {
        {EkUnits::Percents, -1, 4},        {EkUnits::Gain, 0, 4},
        {EkUnits::SquareRootGain, 0, 2},   {EkUnits::Frequency, 0, 24000},
        {EkUnits::Log10Frequency, 1, 4.4}, {EkUnits::Pan, -1, 1},
        {EkUnits::Degrees, 0, 1},          {EkUnits::TimeMs, 0, 0.1},
        {EkUnits::TimeMsOrPeak, 0, 1},     {EkUnits::TimeMsOrDisabled, 0, 1},
        {EkUnits::MIDINote, 0, 127},       {EkUnits::SignalGeneratorShape, 0, 15},
        {EkUnits::Ratio, -1, 20},
    };
    for (const auto& [unit, minimum, maximum] : ranges)
        for (int i = 0; i <= 1000; ++i) {
            // The square crowds the samples near the minimum, where the texts have most decimals:
            // for 0 to 24000 Hz the first steps are 0.024 and 0.096 Hz, and the middle one is 6000
            // Hz.
            const double value = minimum + (maximum - minimum) * std::pow(i / 1000.0, 2);
            const std::string text = Shown(unit, value);
            const double read = Read(unit, text);
            // The text is rounded, so the number itself may be off by a hundredth of its size and
            // the width of the range together. The stricter check is the next one, on the numbers
            // in both texts.
            EXPECT_NEAR(read, value, 0.01 * (std::fabs(value) + maximum - minimum)) << text;
            // As exactly as it was shown: "10.0 ms" may come back as "10 ms".
            EXPECT_NEAR(TextToReal(unit.ToText(read)), TextToReal(EkString::FromUTF8(text)), 1e-9) << text;
        }
}

TEST(EkUnit, ReadsWhatPeopleType) {
    EXPECT_DOUBLE_EQ(Read(EkUnits::Percents, "25"), 0.25);
    // 6 dB is a factor of 10 to the power 6/20, about 1.995.
    EXPECT_DOUBLE_EQ(Read(EkUnits::Gain, "+6 dB"), std::pow(10, 0.3));
    // Without a number the text counts as 0 dB, which is a factor of 1.
    EXPECT_DOUBLE_EQ(Read(EkUnits::Gain, "abc"), 1);
    EXPECT_DOUBLE_EQ(Read(EkUnits::Frequency, "12.5 khz"), 12500);
    // A "k" multiplies by a thousand as part of "khz", not as the start of another word.
    EXPECT_DOUBLE_EQ(Read(EkUnits::Frequency, "2 kg"), 2);
    // 0 Hz has no logarithm to store.
    EXPECT_TRUE(std::isnan(Read(EkUnits::Log10Frequency, "0")));
    EXPECT_DOUBLE_EQ(Read(EkUnits::Pan, "-30"), -0.3);
    EXPECT_DOUBLE_EQ(Read(EkUnits::Pan, "left"), -1);
    // Five octaves of 12 and one semitone make 61.
    EXPECT_DOUBLE_EQ(Read(EkUnits::MIDINote, "c#5"), 61);
    EXPECT_DOUBLE_EQ(Read(EkUnits::MIDINote, "61"), 61);
    EXPECT_EQ(TextToPoint(u"640,480"), TextToPoint(u"640;480"));
}

// Hosts keep parameters as 32-bit floats; a percent must not fall to the one below.
TEST(EkUnit, WholePercentsOfPanoramaStayWhole) {
    for (int percent = -100; percent <= 100; ++percent) {
        // Exactly 0 has a word of its own; 0.004 in the first test is "0% right" instead.
        const std::string text = percent == 0  ? "center"
                                 : percent < 0 ? std::to_string(-percent) + "% left"
                                               : std::to_string(percent) + "% right";
        EXPECT_EQ(Shown(EkUnits::Pan, percent / 100.0), text);
        // Goes the way of a host: -1..1 becomes a position in 0..1, is cut to a float and comes
        // back. 0.29 may return slightly below itself and must still read 29%, not 28%. The
        // middle, 0.5, is exact in a float, so "center" survives.
        const float position = float((percent / 100.0 + 1) / 2);
        EXPECT_EQ(Shown(EkUnits::Pan, position * 2.0 - 1), text);
    }
}
