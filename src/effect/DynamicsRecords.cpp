/*
 * Defines the parameters of the dynamics engine: label, help, range, default and place in the
 * editor. The constructor of DynamicsRecords fills the whole table, and GetNewRecords hands out a
 * constant reference to it. The define functions return the new record, so what goes beyond their
 * arguments is set on the result.
 */
#include "effect/EkDynamicsAudioEffectPlugin.h"
#include "foundation/Lasting.h"
#include "values/EkUnit.h"

namespace {

// The position of a name is the value of the parameter, so the order matters: Mode starts with 1,
// Squared, and Character with 0, Crisp.
constexpr EkString modeNames[] = {u"Linear", u"Squared", u"Logarithmic"};
constexpr EkString characterNames[] = {u"Crisp", u"Clean"};

// Gives Lasting a type whose default constructor does all the definitions.
struct DynamicsRecords {
    EkDynamicsAudioEffectPlugin::Records records;
    DynamicsRecords();
};

} // namespace

const EkDynamicsAudioEffectPlugin::Records& EkDynamicsAudioEffectPlugin::GetNewRecords() {
    return Lasting<DynamicsRecords>().records;
}

DynamicsRecords::DynamicsRecords() {
    using enum EkDynamicsAudioEffectPlugin::Parameter;
    using Flag = EkPluginParameter::Flag;
    // Indices into `columns` and `moves`, which have an entry for each kind of editor.
    constexpr int knobs = int(EkEditorMode::Knobs), buttons = int(EkEditorMode::Buttons);
    // These two stand behind all that older versions had.
    constexpr int32_t laterTag = 6;

    // Kept as a reference because two entries are set below; a chained assignment as further down
    // reaches only one.
    auto& threshold =
        DefineRealParameter(records[Threshold], u"Threshold", u"threshold",
                            u"<name>Threshold</name> determines relative threshold of the band. Increase the "
                            u"value to limit the band less and vice versa. Note that the processor performs "
                            u"additional processing and the real threshold value may be different.",
                            -12, 12, 0, u"{+0.2} dB")
            .Set(Flag::BoldLabel);
    threshold.columns[knobs] = threshold.columns[buttons] = 3;
    // The second Set takes a flag away: random settings leave this gain alone, which could
    // otherwise make the sound up to 24 dB louder.
    DefineRealParameter(records[OutputGain], u"Output gain", u"outputgain",
                        u"<name>Output gain</name> defines gain applied on the output signal. If you set "
                        u"ratio to 1:1 and custom shape is disabled, then the plug-in works simply as a fast "
                        u"gain processor.",
                        -24, 24, 0, u"{+0.2} dB")
        .Set(Flag::BoldLabel | Flag::OutputGain)
        .Set(Flag::Randomisable, false);
    // Shares are kept as 0..1 and shown as percents, so the default is 100%. The short name isn't
    // derived from the label, here or for Look-ahead and Mode.
    DefineRealParameter(records[KneeSize], u"Knee size", u"kneesize1",
                        u"<name>Knee size</name> defines size of the knee.", 0, 1, 1, {}, &EkUnits::Percents);
    auto& advanced = DefineGroupParameter(
        records[Advanced], u"Advanced", {},
        u"<name>Advanced panel</name> contains more advanced parameters defining how the plug-in determines "
        u"level of the source signal, dynamic shape transformation etc.",
        false);
    advanced.columns[knobs] = 4;
    advanced.columns[buttons] = 3;
    // Kept in seconds and shown in milliseconds: up to 100 ms. The fourth power gives short times
    // more room: half way stands for 0.1 * 0.5^4 = 0.00625, about 6 ms instead of 50.
    DefineRealParameter(
        records[Attack], u"Attack", u"attack",
        u"<name>Attack</name> defines how quickly can the processor increase the measured input level. "
        u"Short times catch every peak. Longer ones let the shortest peaks pass and keep more punch; "
        u"<reference>Look-ahead</reference> lets them start early enough.",
        0, 0.1, 0, {}, &EkUnits::TimeMs)
        .curve = EkPluginParameter::FourthPower;
    // Unlike the attack, it can't be zero: the lowest value, which is also the default, is 1 ms.
    DefineRealParameter(
        records[Release], u"Release", u"release",
        u"<name>Release</name> defines how quickly can the processor decrease the measured input level. "
        u"Short times make the sound louder, but may distort low tones. Longer ones are cleaner, but may "
        u"pump. About 10ms is good for limiting.",
        0.001, 0.5, 0.001, {}, &EkUnits::TimeMs)
        .curve = EkPluginParameter::FourthPower;
    // A multiple of the attack time: with an attack of 10 ms, 1 means 10 ms and the maximum of 4
    // means 40 ms. With an attack of zero there is nothing to look ahead, whatever the value.
    DefineRealParameter(
        records[LookAhead], u"Look-ahead", u"LookAheadRatio",
        u"<name>Look-ahead</name> defines how far the limiter looks ahead of the incoming signal. In "
        u"practice this means delaying the actual signal. In compressors this parameter is usually defined "
        u"in milliseconds, here however we specify it as a multiply of attack time, hence 100% means the "
        u"same value as attack time.",
        0, 4, 1, {}, &EkUnits::Percents)
        .tag = laterTag;
    // Only the columns for knobs are set; those for buttons keep what the define function gives
    // them.
    DefineEnumerationParameter(
        records[Mode], u"Mode", u"shapemode",
        u"<name>Mode</name> affects the processing shape. The plug-in features special non-linear transfer "
        u"shapes which affect the way the signal is processed. They differ within the knee: "
        u"<value>Linear</value> limits most there, <value>Logarithmic</value> least.",
        modeNames, 1)
        .columns[knobs] = 2;
    DefineEnumerationParameter(
        records[Character], u"Character", u"character",
        u"<name>Character</name> defines sound character. <value>Crisp</value> provides more sharp results "
        u"with some amount of saturation. <value>Clean</value> usually provides more transparent results.",
        characterNames, 0)
        .tag = laterTag;
    // The default of zero adds no saturation to the band. The move applies to the editor with
    // knobs alone.
    DefineRealParameter(
        records[Saturation], u"Saturation", u"saturation",
        u"<name>Saturation</name> defines amount of band saturation. Note that there is still a global "
        u"saturator performed on the master channel.",
        0, 1, 0, {}, &EkUnits::Percents)
        .moves[knobs] = -2;
}
