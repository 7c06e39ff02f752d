/*
 * Turns mouse, wheel and key events into changes of one value or, when a maximum is given, of the
 * two ends of an interval. A press starts an absolute drag, where the value goes to the pointer,
 * or a relative one for finer control, and the matching release ends it. A press that counts as
 * text entry starts no absolute drag, so its release finds none running and can open the editor.
 * The drag state and the values are kept by the base class, and events not handled here go on to
 * it.
 */
#include "controls/EkTracker.h"

#include "controls/StoreTypeHelp.h"
#include "gui/EkStyle.h"
#include "gui/EkWindows.h"

using Event = EkSystemEvent;

EkTracker::EkTracker(EkControl* parent, EkString id, EkEditedValue value, EkEditedValue maximum)
    : EkControlValue(parent, std::move(id), std::move(value), std::move(maximum)) {
    SetControlType(EkControlType::Tracker);
    hoverHighlight = true;
    ApplyDefaultSize();
}

PaintedValues EkTracker::GetPaintedValues() const {
    PaintedValues values = EkControlValue::GetPaintedValues();
    values.hasValueButton = showsValueButton;
    return values;
}

bool EkTracker::IsInTextArea(EkPoint point) {
    return GetStyle().GetTrackerValueButtonRect(*this).Contains(point);
}

// The style converts the pointer's x into a normalized value, so moving the mouse up or down has
// no effect in an absolute drag.
void EkTracker::FollowMouse(const Event& event, bool ofMaximum) {
    SetNormalizedValue(GetStyle().GetTrackerValueAt(*this, GetPoint(event).x), ofMaximum);
}

// Leaves a running drag alone, so a second button can't take it over. Otherwise the value jumps to
// the pointer on the press itself, without waiting for a move.
void EkTracker::StartAtMouse(const Event& event, bool ofMaximum) {
    if (IsDragging() || IsTextEntry(GetPoint(event), event.modifiers)) return;
    StartDrag(DragKind::Absolute, event, ofMaximum);
    FollowMouse(event, ofMaximum);
}

bool EkTracker::OnSystemEvent(const Event& event) {
    const bool hasMaximum = GetMaximumValue() != nullptr;
    // Alt chooses the upper end only if there is one. With a single value it is ignored and
    // `ofMaximum` stays false.
    const bool ofMaximum = hasMaximum && event.modifiers & Event::Alt, fine = event.modifiers & Event::Ctrl;
    switch (event.type) {
    case Event::LeftButtonDown:
    case Event::LeftDoubleClick:
        // With Ctrl the drag is relative and starts anywhere, even over the text area, as
        // StartAtMouse with its check is bypassed.
        fine ? StartDrag(DragKind::Relative, event, ofMaximum) : StartAtMouse(event, ofMaximum);
        return true;
    case Event::MiddleButtonDown:
        StartDrag(DragKind::Relative, event, ofMaximum);
        return true;
    case Event::RightButtonDown:
        // Ctrl comes first and drags the lower end unless Alt is held. Without Ctrl, an interval
        // drags its upper end whatever Alt says, and a single value is reset, except where the
        // press counts as text entry.
        if (fine)
            StartDrag(DragKind::Relative, event, ofMaximum);
        else if (hasMaximum)
            StartAtMouse(event, true);
        else if (!IsTextEntry(GetPoint(event), event.modifiers))
            ResetToDefault();
        return true;
    case Event::LeftButtonUp:
    case Event::MiddleButtonUp:
    case Event::RightButtonUp: {
        const bool isRight = event.type == Event::RightButtonUp;
        // Ending a drag takes precedence, so a drag released over the text area doesn't open the
        // editor. While another button's drag goes on, this release does nothing. The right button
        // edits the upper end and therefore needs a maximum; the left one edits the value or lower
        // end.
        if (EndsDrag(event))
            EndDrag();
        else if (!IsDragging() && event.type != Event::MiddleButtonUp && (hasMaximum || !isRight) &&
                 IsTextEntry(GetPoint(event), event.modifiers))
            EnterValue(isRight);
        return true;
    }
    case Event::MouseWheel:
        // Each wheel step counts as four value steps: two wheel steps up move the value by 8.
        StepValue(4 * event.GetWheelSteps(), ofMaximum);
        return true;
    default:
        return OnValueKey(event, ofMaximum) || EkControlValue::OnSystemEvent(event);
    }
}

EkStdCursor EkTracker::GetCursorAt(EkPoint point, const EkCursor*& custom) {
    // The kind of drag is checked before the place, so the cursor stays the same while a drag
    // passes over the text area.
    if (GetDragKind() == DragKind::Relative) return EkStdCursor::Hollow;
    if (GetDragKind() == DragKind::Absolute) return EkStdCursor::Arrow;
    if (IsTextEntry(point, EkWindows::Get().GetInputState())) return EkStdCursor::Link;
    return EkControlValue::GetCursorAt(point, custom);
}

void EkTracker::StoreHelp(EkXMLItem& element) const {
    EkControlValue::StoreHelp(element);
    const EkString description = u"Tracker (also known an slider) is an alternative to common knob control. "
                                 u"It is small, yet it can be "
                                 u"set very precisely, and it shows the value as text.";
    // A single value uses the shared list of uses. An interval needs its own, since there the
    // right button moves the upper end instead of resetting.
    if (!GetMaximumValue()) {
        StoreTypeHelp(element, u"Tracker", description, {});
        return StoreValueUses(element);
    }
    StoreTypeHelp(element, u"Interval tracker", description, {});
    const auto add = [&](const EkString& use, bool isPossible = true) {
        if (isPossible) element.AppendSubItem(u"controlitem").SetText(Translate(use));
    };
    add(u"<control>Click/drag using left mouse button</control> to change the bottom limit.");
    add(u"<control>Shift + left mouse button</control> lets you edit the bottom value as text.",
        textEntryAllowed);
    add(u"<control>Click/drag using right mouse button</control> to change the top limit.");
    add(u"<control>Shift + right mouse button</control> lets you edit the top value as text.",
        textEntryAllowed);
    add(u"<control>Mouse wheel</control>, <control>arrow keys</control> and vertical drag using "
        u"<control>middle mouse button</control> or using <control>left mouse button while holding "
        u"Ctrl</control> modifies the bottom limit more accurately.");
    add(u"<control>Esc or Backspace keys</control> restore the original value when hit during dragging.");
    add(u"<control>Home key</control> configures minimal possible value, conversely <control>End "
        u"key</control> "
        u"setups maximal one to the bottom limit. Hold <control>Alt key</control> to apply remarked tasks to "
        u"the top limit.");
}
