/*
 * Loads and saves the slots that tie MIDI messages to parameters. One method serves both
 * directions, so keys and defaults can't drift apart, and the clamps at its end keep what was
 * loaded within range.
 */
#include "effect/ControllerSettings.h"

#include "foundation/Rounding.h"
#include "io/EkStoreContext.h"

using enum EkStoreContext::Omission;

void ControllerSettings::Store(const EkStoreContext& context) {
    context.Flag(u"Enabled", enabled, false, OmitDefault);
    context.Text(u"ParameterName", parameterName);
    context.Real(u"Value", value, 0, OmitDefault);
    context.Real(u"MaxValue", maxValue, 0, OmitDefault); // unlike a new slot
    context.Real(u"Range", range, 1, OmitDefault);
    context.Integer(u"Channel", channel, 0, OmitDefault);
    context.Integer(u"Controller", controller, 1, OmitDefault);
    // The context works on an integer, so the mode goes through a copy and back.
    int32_t mode = int32_t(rangeMode);
    context.Integer(u"FullRange", mode, int32_t(EkRangeMode::UpOnly));
    rangeMode = EkRangeMode(mode);
    context.Flag(u"Invert", invert, false, OmitDefault);

    value = ClampNumber(value, 0, 1);
    maxValue = ClampNumber(maxValue, 0, 1);
    range = ClampNumber(range, 0, 1);
    channel = std::clamp(channel, 0, 16);
    // The messages behind the controllers count as well: 200 becomes VelocityOn, 131.
    controller = std::clamp<int32_t>(controller, 0, VelocityOn);
}

void NoteControllerSettings::Store(const EkStoreContext& context) {
    context.Flag(u"Enabled", enabled, false, OmitDefault);
    context.Text(u"ParameterName", parameterName);
    context.Name(u"Mode", mode, EkNoteControllerMode::Logarithmic);
    // The old flag wins over Mode. It has to be looked for first: without it the default, false,
    // would turn each slot to Linear.
    if (!context.saving && context.element.FindAttribute(u"Logarithmic")) { // of older versions
        bool logarithmic = false;
        context.Flag(u"Logarithmic", logarithmic, false);
        mode = logarithmic ? EkNoteControllerMode::Logarithmic : EkNoteControllerMode::Linear;
    }
    context.Integer(u"Channel", channel, 0, OmitDefault);
    context.Integer(u"Note", note, 48, OmitDefault);
    context.Real(u"Value", value, 0, OmitDefault);
    context.Real(u"MaxValue", maxValue, 1, OmitDefault);

    value = ClampNumber(value, 0, 1);
    maxValue = ClampNumber(maxValue, 0, 1);
    channel = std::clamp(channel, 0, 16);
    note = std::clamp(note, 0, 127);
}
