/*
 * Turns a parameter record into the control that edits it. CreateParameterControl fills in a
 * missing id or label from the record, lets MakeControl pick a control by record type and editor
 * mode, and adds the help text. Number records pass through MakeNumber, which builds a value
 * object around the record's own field, and usually through MakeNumberControl, which puts that
 * value in a knob, a button or a tracker. Number and on/off controls hold pointers into the
 * record, so the record has to outlive them.
 */
#include "editor/CreateParameterControl.h"

#include "controls/EkButton.h"
#include "controls/EkCheckBox.h"
#include "controls/EkEdit.h"
#include "controls/EkKnob.h"
#include "controls/EkSelector.h"
#include "controls/EkSwitcher.h"
#include "controls/EkTracker.h"
#include "controls/EkValueButton.h"
#include "foundation/EkFormatter.h"
#include "foundation/Translate.h"
#include "values/EkValueList.h"
#include "values/EkValueNumber.h"
#include "values/EkValueScalePower.h"

namespace {

// The text of the record, which may have a unit of its own.
template <class Number> std::unique_ptr<EkValue> MakeNumber(EkPluginParameter& record, Number& place) {
    // The value object points at place, the record's own field, so an edit needs no copying back.
    auto value = std::make_unique<EkValueNumber<Number>>(&place, Number(record.minimum),
                                                         Number(record.maximum), record.unit);
    value->defaultValue = Number(record.defaultValue);
    if (!record.format.IsEmpty()) value->format = record.format;
    if constexpr (std::is_floating_point_v<Number>) {
        // Steps scale with the range: from -24 to 24 the range is 48, which gives an increment of
        // 0.024 and a maximum of 0.24. Integers keep the steps EkValueNumber starts with.
        const double range = record.maximum - record.minimum;
        value->increment = 0.0005 * range;
        value->maximumIncrement = 0.005 * range;
    }
    // The power scale takes ownership of the plain value and wraps it; limits, default and format
    // stay on the inner one. Any other curve returns the plain value as it is.
    switch (record.curve) {
    case EkPluginParameter::Square:
        return std::make_unique<EkValueScalePower<2>>(std::move(value));
    case EkPluginParameter::FourthPower:
        return std::make_unique<EkValueScalePower<4>>(std::move(value));
    default:
        return value;
    }
}

ParameterControl MakeNumberControl(EkControl& parent, EkEditorMode mode, const EkString& id,
                                   const EkString& label, std::unique_ptr<EkValue> value) {
    switch (mode) {
    case EkEditorMode::Knobs: {
        // The knob gets the label as its own content, hence the false for needsLabel. The other
        // two modes leave it true, and the caller has to place a label.
        auto* const knob = new EkKnob(&parent, id, std::move(value));
        knob->SetLabelContent(EkContentDataRef::ConstructText(label));
        return {knob, false};
    }
    case EkEditorMode::Buttons:
        return {new EkValueButton(&parent, id, std::move(value))};
    default:
        return {new EkTracker(&parent, id, std::move(value))};
    }
}

ParameterControl MakeControl(EkPluginParameter& record, EkControl& parent, EkEditorMode mode,
                             const EkString& id, const EkString& label) {
    // OtherControl swaps the usual control for another: an integer gets a switcher whatever the
    // mode, an enumeration a selector instead of a switcher, and a Bool a switchable button
    // instead of a check box.
    const bool isOther = record.Has(EkPluginParameter::OtherControl);
    switch (record.type) {
    case EkPluginParameter::Real:
        return MakeNumberControl(parent, mode, id, label, MakeNumber(record, record.real));
    case EkPluginParameter::Integer:
        if (isOther) return {new EkSwitcher(&parent, id, MakeNumber(record, record.integer))};
        return MakeNumberControl(parent, mode, id, label, MakeNumber(record, record.integer));
    case EkPluginParameter::Enumeration: {
        auto value = std::make_unique<EkValueList>(&record.integer, record.names);
        value->defaultIndex = int(record.defaultValue);
        if (!isOther) return {new EkSwitcher(&parent, id, std::move(value))};
        auto* const selector = new EkSelector(&parent, id, std::move(value));
        selector->gradientSelection = true;
        selector->minimalClientSize.y = 24;
        return {selector};
    }
    case EkPluginParameter::Bool:
        if (isOther) {
            auto* const button = new EkButton(&parent, id, label);
            button->switchable = true;
            button->SetSwitchedBinding(&record.on);
            return {button, false};
        }
        return {new EkCheckBox(&parent, id, label, &record.on), false};
    case EkPluginParameter::Text:
        return {new EkEdit(&parent, id, record.text)};
    default:
        return {};
    }
}

} // namespace

ParameterControl CreateParameterControl(EkPluginParameter& record, EkControl& parent, EkEditorMode mode,
                                        EkString id, EkString label) {
    if (id.IsEmpty()) id = record.id;
    if (label.IsEmpty()) label = Translate(record.name);
    const ParameterControl made = MakeControl(record, parent, mode, id, label);
    // The control is null for record types that MakeControl has no case for.
    if (made.control) made.control->SetHelp(GetParameterHelp(record));
    return made;
}

EkString GetParameterHelp(const EkPluginParameter& record) {
    if (record.help.IsEmpty()) return {};
    const EkString help = Translate(record.help);
    // Enumeration, Bool and text records end here with the plain help; only numbers get the range
    // line.
    if (record.type != EkPluginParameter::Real && record.type != EkPluginParameter::Integer) return help;
    return help + FormatText(u"<p><range>Range: {0} to {1}, default {2}</range>",
                             record.FormatValue(record.minimum), record.FormatValue(record.maximum),
                             record.FormatValue(record.defaultValue));
}
