/*
 * Describes the limiter's own parameters: names, help texts, ranges, defaults, units and flags.
 * The constructor of LimiterRecords fills them in, and GetNewRecords hands out a reference to the
 * records, not a copy. New LimiterSettings take their starting values from here, so a default
 * changed here changes those too.
 */
#include "effect/EkLimiterAudioEffectPlugin.h"
#include "foundation/EkEnumerations.h"
#include "foundation/Lasting.h"
#include "values/EkUnit.h"

namespace {

// The position in this list is the value of the Mode parameter, so 0 is Soft 1 and 4 is Clip 1.
// Reordering would give existing values another name.
constexpr EkString shapeNames[] = {u"Soft 1", u"Soft 2", u"Soft 3", u"Soft 4",
                                   u"Clip 1", u"Clip 2", u"Clip 3"};

struct LimiterRecords {
    EkLimiterAudioEffectPlugin::Records records;
    LimiterRecords();
};

} // namespace

const EkLimiterAudioEffectPlugin::Records& EkLimiterAudioEffectPlugin::GetNewRecords() {
    return Lasting<LimiterRecords>().records;
}

LimiterRecords::LimiterRecords() {
    using enum EkLimiterAudioEffectPlugin::Parameter;
    using Flag = EkPluginParameter::Flag;
    auto& ceiling =
        DefineRealParameter(records[Ceiling], u"Ceiling", u"OutputGain",
                            u"<name>Ceiling</name> defines gain applied on the output after the saturation, "
                            u"hence this is the maximal level the output can reach.",
                            -24, 0, 0, u"{+0.2} dB")
            .Set(Flag::FullUpdate | Flag::Randomisable, false)
            .Set(Flag::OutputGain);
    // Columns are set for each editor mode apart; other modes keep what the record has.
    ceiling.columns[int(EkEditorMode::Knobs)] = 4;
    ceiling.columns[int(EkEditorMode::Buttons)] = 3;
    DefineRealParameter(records[DryWet], u"Dry/wet", u"depth",
                        u"<name>Dry/wet</name> defines ratio between dry and wet signals. 100% means fully "
                        u"processed, 0% means no processing at all.",
                        0, 1, 0.2, {}, &EkUnits::Percents)
        .Set(Flag::BoldLabel)
        .Set(Flag::FullUpdate, false);
    // Unlike ceiling, dry/wet and even harmonics, this one does not clear FullUpdate.
    DefineRealParameter(records[Threshold], u"Threshold", u"threshold",
                        u"<name>Threshold</name> determines minimal signal level, when the effect starts to "
                        u"apply. By lowering the threshold you increase loudness and also distortion.",
                        0, 1, 0, {}, &EkUnits::SquareRootGain)
        .Set(Flag::BoldLabel);
    // The range goes to 5, which reads as 500%, since the unit counts 1 as 100%; the default of
    // 0.5 is 50%.
    DefineRealParameter(
        records[EvenHarmonics], u"Even harmonics", u"evenharmonics",
        u"<name>Even harmonics</name> determines amount of even harmonics added to the signal "
        u"in addition to the main saturation. Amount of the harmonics is dependent on the "
        u"saturation signal, unlike the full harmonic control in "
        u"<reference>harmonics</reference> panel, which is completely independent on actual "
        u"saturation processing.",
        0, 5, 0.5, {}, &EkUnits::Percents)
        .Set(Flag::FullUpdate, false);
    DefineEnumerationParameter(records[Mode], u"Mode", u"mode", u"<name>Mode</name> defines limiting shape. ",
                               shapeNames, 0)
        .columns[int(EkEditorMode::Knobs)] = 1;
}
