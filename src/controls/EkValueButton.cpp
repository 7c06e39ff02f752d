/*
 * Handles a compact value control whose left button works in two ways, depending on HasFewSteps. A
 * value with few steps reacts to a click, on release, by going to the next step or showing a menu;
 * others are changed by a relative drag. Dragging with the middle button, resetting with the right
 * one, the wheel and the keys work the same for both.
 */
#include "controls/EkValueButton.h"

#include "controls/StoreTypeHelp.h"
#include "gui/EkWindows.h"

using Event = EkSystemEvent;

EkValueButton::EkValueButton(EkControl* parent, EkString id, EkEditedValue value)
    : EkControlValue(parent, std::move(id), std::move(value)) {
    SetControlType(EkControlType::Edit);
    hoverHighlight = true;
    valueBarAlpha = 50;
    ApplyDefaultSize();
}

bool EkValueButton::OnSystemEvent(const Event& event) {
    switch (event.type) {
    case Event::LeftDoubleClick:
        // Only a value without few steps opens the editor here. Otherwise the double click counts
        // as another press, so quick clicks on a stepped value aren't lost.
        if (!HasFewSteps() && textEntryAllowed) {
            EnterValue();
            return true;
        }
        [[fallthrough]];
    case Event::LeftButtonDown:
        // No drag starts for few steps or text entry, which leaves the release free to act as a
        // click.
        if (!HasFewSteps() && !IsTextEntry(GetPoint(event), event.modifiers))
            StartDrag(DragKind::Relative, event);
        return true;
    case Event::MiddleButtonDown:
        StartDrag(DragKind::Relative, event);
        return true;
    case Event::RightButtonDown:
        ResetToDefault();
        return true;
    case Event::LeftButtonUp:
        // A click counts only if the pointer is still over the control, so moving off before the
        // release cancels it. The release of a drag counts anywhere.
        if (EndsDrag(event))
            EndDrag();
        else if (!IsDragging() && HitTest(event.position)) {
            // Text entry is checked first, so it also works for a value with few steps. Without
            // `clicksStep`, 19 steps show the menu, while 20 are too many and the press has
            // started a drag instead.
            if (IsTextEntry(GetPoint(event), event.modifiers))
                EnterValue();
            else if (HasFewSteps())
                clicksStep ? CycleStep(1) : ShowValueMenu();
        }
        return true;
    case Event::MiddleButtonUp:
        if (EndsDrag(event)) EndDrag();
        return true;
    case Event::MouseWheel:
        StepValue(event.GetWheelSteps());
        return true;
    default:
        return OnValueKey(event) || EkControlValue::OnSystemEvent(event);
    }
}

EkStdCursor EkValueButton::GetCursorAt(EkPoint point, const EkCursor*&) {
    if (IsDragging()) return EkStdCursor::Hollow;
    return HasFewSteps() || IsTextEntry(point, EkWindows::Get().GetInputState()) ? EkStdCursor::Link
                                                                                 : EkStdCursor::ArrowUpDown;
}

void EkValueButton::StoreHelp(EkXMLItem& element) const {
    EkControlValue::StoreHelp(element);
    StoreTypeHelp(
        element, u"Value button",
        u"Value button is an alternative to the tracker and its main advantage is that it is very "
        u"small. It shows the value as text before a bar that stands for its position. It may also "
        u"serve as a clickable item that shows a menu, while mouse wheel and the other actions still "
        u"work.",
        {});
    StoreValueUses(element,
                   u"<control>Shift + left mouse button</control> or <control>double-click using left mouse "
                   u"button</control> lets you edit the value as text.",
                   false);
}
