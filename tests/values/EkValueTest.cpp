/*
 * Checks the values that stand behind controls: numbers, enumerations, lists, grids and bent
 * scales, and their creation from a definition in XML. A value keeps its own number or edits a
 * variable it points to, and can be set by position in 0..1, by steps, by text or from an
 * attribute. Whichever way is taken, the result must stay in range. The setters report whether
 * something changed, and many checks are on that answer.
 */
#include "io/EkXMLItem.h"
#include "values/CreateValue.h"
#include "values/EkUnitValues.h"
#include "values/EkValueList.h"
#include "values/EkValueScalePower.h"

#include <gtest/gtest.h>

#include <cmath>

namespace {

EkXMLItem Definition(const char* document) {
    EkXMLItem item;
    item.LoadFromText(document);
    return item;
}

} // namespace

TEST(EkValue, EditsTheVariableBehindIt) {
    double gain = 7;
    EkValueNumber<double> value(&gain, 0, 1);
    EXPECT_EQ(gain, 1); // the range holds from the start
    EXPECT_TRUE(value.SetNormalized(0.25));
    EXPECT_EQ(gain, 0.25);
    EXPECT_TRUE(value.SetText(u"0.5"));
    EXPECT_EQ(gain, 0.5);
    // The variable is changed behind the back of the value, which must read it anew and keep no
    // copy.
    gain = 0.75;
    EXPECT_EQ(value.GetNormalized(), 0.75);

    // The range holds for enumerations as well: 7 is replaced as soon as the value gets the
    // variable.
    auto mode = EkRangeMode(7);
    EkValueEnum<EkRangeMode> choice(&mode);
    EXPECT_EQ(mode, EkRangeMode::Interval);
}

// A damaged document must not bring a length or an index out of its range.
TEST(EkValue, StaysInRangeWhateverIsLoaded) {
    // "1e999" is too large for a double and the row of nines for a 64-bit integer. The checks ask
    // for a result within the range, not for a particular one.
    for (const char* text : {"nan", "1e999", "-5", "abc", "", "99999999999999999999"}) {
        EkXMLItem item(u"state");
        item.SetAttribute(u"value", EkString::FromUTF8(text));
        EkValueNumber<double> real(0.5, 0.1, 1);
        real.Load(item);
        EXPECT_TRUE(real.Get() >= 0.1 && real.Get() <= 1) << text;
        EkValueNumber<int32_t> integer(5, 1, 10);
        integer.Load(item);
        EXPECT_TRUE(integer.Get() >= 1 && integer.Get() <= 10) << text;
    }
    EkValueNumber<double> value(0.5, 0, 1);
    // NaN has no place in the range, so it is ignored and not clamped to an end.
    value.SetNormalized(NAN);
    EXPECT_EQ(value.Get(), 0.5);
    value.Load(EkXMLItem(u"without the attribute"));
    EXPECT_EQ(value.Get(), 0.5);
}

TEST(EkValue, KeysAndWheelMoveBySteps) {
    EkValueNumber<double> real(50.0, 0, 100);
    // Acceleration doubles the steps: 3 gives 2 * 2 * 2 = 8 steps of 0.1.
    real.Increment(1, 3);
    EXPECT_DOUBLE_EQ(real.Get(), 50.8);
    // 5 would give 32 steps, but ten are the limit, so 50.8 moves by 1.0.
    real.Increment(1, 5); // acceleration ends at ten steps
    EXPECT_DOUBLE_EQ(real.Get(), 51.8);

    EkValueNumber<int32_t> integer(50, 0, 100);
    // The pairs build on each other: 3 steps move the whole number by 1, 8 by 2, -9 back by 2, and
    // 1000 stops at the maximum.
    const std::pair<int, int> steps[] = {{0, 50}, {3, 51}, {8, 53}, {-9, 51}, {1000, 100}, {1, 100}};
    for (const auto& [count, result] : steps) {
        // Two of the pairs change nothing: the 0, and the last 1, which comes when the value is at
        // 100 already.
        EXPECT_EQ(integer.Step(count), count != 0 && count != 1) << count;
        EXPECT_EQ(integer.Get(), result) << count;
    }

    EkValueFrequency frequency(1000);
    // Steps are even on a logarithmic scale. 100 of them are a tenth of the three decades from 20
    // to 20000 Hz, a factor of 10 to the power 0.3, or 1.995.
    frequency.Step(100);
    EXPECT_EQ(frequency.GetText(), u"1995 Hz");
    // The middle of that scale is the geometric mean, about 632 Hz.
    frequency.SetNormalized(0.5);
    EXPECT_NEAR(frequency.Get(), std::sqrt(20 * 20000.0), 1e-9);

    EkValueStepDouble grid(0, 0.25, 0, 1);
    grid.SetText(u"0.3");
    EXPECT_EQ(grid.Get(), 0.25);
    // 0.375 is halfway between 0.25 and 0.5 and goes up, while 0.3 above went to the nearer 0.25.
    grid.SetText(u"0.375");
    EXPECT_EQ(grid.Get(), 0.5);
}

TEST(EkValue, PositionsOfWholeNumbersAreRounded) {
    EkValueNumber<int32_t> value(7, 0, 100);
    // Halves go up: 0.004 is 0.4 and becomes 0, 0.005 is 0.5 and becomes 1, 0.155 is 15.5 and
    // becomes 16.
    const std::pair<double, int> positions[] = {{0.5, 50}, {0.004, 0}, {0.005, 1}, {0.155, 16}, {1.5, 100}};
    for (const auto& [position, result] : positions) {
        value.SetNormalized(position);
        EXPECT_EQ(value.Get(), result) << position;
    }
    // Both ends count, so 0 to 100 has 101 steps.
    EXPECT_EQ(value.GetStepCount(), 101);
    value.SetStep(42);
    EXPECT_EQ(value.Get(), 42);
    EXPECT_EQ(value.GetStep(), 42);
    EXPECT_EQ(value.FormatStep(17), u"17");
}

// Beyond the end a position is still another one than the present.
TEST(EkValue, PositionsAndDefaultsBeyondTheRangeCountAsChanges) {
    const EkString texts[] = {u"Off", u"Low", u"High"};
    EkValueNumber<double> real(150.0, 0, 100);
    EkValueNumber<int32_t> integer(100, 0, 100);
    EkValueList list(2, texts);
    // All three stand at their end before the loop; the 150 was clamped to 100.
    for (EkValue* value :
         {static_cast<EkValue*>(&real), static_cast<EkValue*>(&integer), static_cast<EkValue*>(&list)}) {
        // The position asked for, 1.5, differs from the present 1, so this counts as a change
        // although the number stays. Asking for 1 exactly does not, nor does a step beyond the
        // end.
        EXPECT_TRUE(value->SetNormalized(1.5));
        EXPECT_FALSE(value->SetNormalized(1));
        EXPECT_FALSE(value->Increment(1, 0));
        EXPECT_EQ(value->GetNormalized(), 1);
    }
    // The default is kept as given and clamped only when applied, so 150 differs from the present
    // 100. Once the maximum is 200, it is reached in full.
    EXPECT_TRUE(real.SetDefault()); // 150
    real.maximum = 200;
    real.SetDefault();
    EXPECT_EQ(real.Get(), 150);
}

TEST(EkValue, FormatsShowAndRead) {
    EkValueNumber<double> gain(0, -24, 24);
    gain.format = u"{+0.2} dB";
    EXPECT_TRUE(gain.SetText(u" +3.00 dB"));
    EXPECT_EQ(gain.Get(), 3);
    EXPECT_EQ(gain.GetText(), u"+3.00 dB");
    EXPECT_FALSE(gain.SetText(u""));
    EXPECT_EQ(gain.Get(), 3);

    EkValueNumber<int32_t> transposition(7, -24, 24);
    transposition.format = u"{0;+} semitones";
    EXPECT_EQ(transposition.GetText(), u"+7 semitones");
    // Its own text, unit and sign included, reads back as 7, which is no change.
    EXPECT_FALSE(transposition.SetText(transposition.GetText()));
    EXPECT_EQ(transposition.Get(), 7);
}

TEST(EkValue, ScalesBendTheTravelOnly) {
    double variable = 0.25;
    EkValueScaleSqr square(std::make_unique<EkValueNumber<double>>(&variable, 0, 1));
    // The position is the square root of the number behind it, so 0.25 stands at 0.5.
    EXPECT_EQ(square.GetNormalized(), 0.5);
    // Ten steps are a hundredth of the travel, from 0.5 to 0.51, and the variable gets the square
    // of that.
    square.Step(10);
    EXPECT_DOUBLE_EQ(variable, 0.51 * 0.51);
    // Formats the number for another position without moving there.
    EXPECT_EQ(square.FormatFrom01(0.5), u"0.2500");
    // Text names the number itself and is not bent. 0.0625 is 0.5 to the fourth power, hence the
    // position 0.5 on the next scale.
    square.SetText(u"0.0625");
    EXPECT_EQ(variable, 0.0625);
    EkValueScalePower<4> fourth(std::make_unique<EkValueNumber<double>>(&variable, 0, 1));
    EXPECT_EQ(fourth.GetNormalized(), 0.5);
}

TEST(EkValue, ListsAreStoredByText) {
    const EkString texts[] = {u"Off", u"Low", u"High"};
    // An index beyond the end becomes the last one.
    EkValueList value(7, texts);
    EXPECT_EQ(value.Get(), 2);
    // Case does not matter, and an unknown text is refused and leaves the choice alone.
    EXPECT_TRUE(value.SetText(u"low"));
    EXPECT_FALSE(value.SetText(u"Medium"));
    EXPECT_EQ(value.Get(), 1);
    EkXMLItem item(u"state");
    value.Store(item);
    const EkString reordered[] = {u"Low", u"High", u"Off"};
    EkValueList later(2, reordered);
    // "Low" was stored from index 1 and is found at index 0 of the new order; a stored index would
    // have given "High".
    later.Load(item);
    EXPECT_EQ(later.Get(), 0);

    const EkString withEmpty[] = {u"All", u""};
    EkValueList emptyText(0, withEmpty);
    EXPECT_TRUE(emptyText.SetText(u""));
    EXPECT_EQ(emptyText.Get(), 1);

    // A list without entries has no place to go to, so it stays at position 0 and refuses every
    // change tried here.
    EkValueList nothing(3, std::span<const EkString>());
    EXPECT_EQ(nothing.GetText(), u"");
    EXPECT_EQ(nothing.GetNormalized(), 0);
    EXPECT_FALSE(nothing.SetNormalized(1));
}

TEST(EkValue, DefinitionsDeclareValues) {
    // The first text is what a value shows when created, the second after SetDefault. With value
    // but no default, the value serves as both, as for Percents; a default out of range is
    // clamped, 99 to 20.
    const struct {
        const char* definition;
        const char *text, *defaultText;
    } cases[] = {
        {"<value type='double' min='0' max='1' format='{0;.1} s'/>", "0.0 s", "0.0 s"},
        {"<value type='Percents' value='0.5'/>", "50.0%", "50.0%"},
        {"<value type='frequency' default='100' value='2000'/>", "2000 Hz", "100 Hz"},
        {"<value type='int' min='10' max='20' default='99'/>", "20", "20"},
        {"<value type='stdcolor' value='instance'/>", "text", "text"},
        {"<value type='stdfont' default='small' value='bold'/>", "bold", "small"},
    };
    for (const auto& [definition, text, defaultText] : cases) {
        const auto value = CreateValue(Definition(definition));
        // Ends the test here, as a null pointer would be dereferenced next.
        ASSERT_TRUE(value) << definition;
        EXPECT_EQ(value->GetText().ToUTF8(), text) << definition;
        value->SetDefault();
        EXPECT_EQ(value->GetText().ToUTF8(), defaultText) << definition;
    }
    EXPECT_EQ(CreateValue(Definition("<value type='colour'/>")), nullptr);

    // The steps stay those of the usual 0 to 100, and the id names the attribute.
    const auto value = CreateValue(Definition("<value type='double' id='Gain' min='0' max='10'/>"));
    // One step is 0.1 even on this shorter range, where a thousandth of the width would be 0.01.
    value->Increment(1, 0);
    EXPECT_EQ(value->GetText(), u"0.1000");
    EkXMLItem item(u"state");
    value->Store(item);
    // Stored is the plain number, not the shown text with its four decimals.
    EXPECT_EQ(item.GetAttributeOrDefault(u"Gain"), u"0.1");
}
