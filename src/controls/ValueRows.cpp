/*
 * Makes the control for one parameter, gives it its label and returns it, with the panel as its
 * parent. AddValueControl handles knobs and hands other kinds to AddValueRow, where all that isn't
 * a button becomes a tracker.
 */
#include "controls/ValueRows.h"

#include "controls/EkKnob.h"
#include "controls/EkTracker.h"
#include "controls/EkValueButton.h"
#include "gui/EkLayoutGrid.h"

EkControlValue& AddValueRow(EkControl& panel, ValueRow kind, EkContentDataRef label, EkString id,
                            EkEditedValue value) {
    EkControlValue* control;
    if (kind == ValueRow::Button)
        control = new EkValueButton(&panel, std::move(id), std::move(value));
    else
        control = new EkTracker(&panel, std::move(id), std::move(value));
    panel.AddLabel(std::move(label), *control);
    return *control;
}

EkControlValue& AddValueControl(EkControl& panel, ValueRow kind, EkContentDataRef label, EkString id,
                                EkEditedValue value) {
    if (kind != ValueRow::Knob)
        return AddValueRow(panel, kind, std::move(label), std::move(id), std::move(value));
    auto* const knob = new EkKnob(&panel, std::move(id), std::move(value));
    knob->SetLabelContent(std::move(label));
    // Only the very last layout counts. If the panel has none, or one of another kind was added
    // since, a new grid begins.
    auto* grid = panel.layouts.empty() ? nullptr : dynamic_cast<EkLayoutGrid*>(panel.layouts.back().get());
    if (!grid) grid = new EkLayoutGrid(&panel, 2);
    grid->AddControl(*knob);
    knob->columnSpan = 2;
    // The knob covers two cells but was added as one control, so the second cell is passed over
    // and the next row starts in the first column.
    grid->SkipCells(1);
    return *knob;
}
