#include "controls/EkTracker.h"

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

void EkTracker::FollowMouse(const Event& event, bool ofMaximum) {
    SetNormalizedValue(GetStyle().GetTrackerValueAt(*this, GetPoint(event).x), ofMaximum);
}

void EkTracker::StartAtMouse(const Event& event, bool ofMaximum) {
    if (IsDragging() || IsTextEntry(GetPoint(event), event.modifiers)) return;
    StartDrag(DragKind::Absolute, event, ofMaximum);
    FollowMouse(event, ofMaximum);
}

bool EkTracker::OnSystemEvent(const Event& event) {
    const bool hasMaximum = GetMaximumValue() != nullptr;
    const bool ofMaximum = hasMaximum && event.modifiers & Event::Alt, fine = event.modifiers & Event::Ctrl;
    switch (event.type) {
    case Event::LeftButtonDown:
    case Event::LeftDoubleClick:
        fine ? StartDrag(DragKind::Relative, event, ofMaximum) : StartAtMouse(event, ofMaximum);
        return true;
    case Event::MiddleButtonDown:
        StartDrag(DragKind::Relative, event, ofMaximum);
        return true;
    case Event::RightButtonDown:
        if (fine)
            StartDrag(DragKind::Relative, event, ofMaximum);
        else if (hasMaximum)
            StartAtMouse(event, true);
        else if (!IsTextEntry(GetPoint(event), event.modifiers))
            ResetToDefault();
        return true;
    case Event::LeftButtonUp:
    case Event::MiddleButtonUp:
    case Event::RightButtonUp:
        if (EndsDrag(event)) EndDrag();
        return true;
    case Event::MouseWheel:
        StepValue(4 * event.GetWheelSteps(), ofMaximum);
        return true;
    default:
        return OnValueKey(event, ofMaximum) || EkControlValue::OnSystemEvent(event);
    }
}

EkStdCursor EkTracker::GetCursorAt(EkPoint point, const EkCursor*& custom) {
    if (GetDragKind() == DragKind::Relative) return EkStdCursor::Hollow;
    if (GetDragKind() == DragKind::Absolute) return EkStdCursor::Arrow;
    if (IsTextEntry(point, EkWindows::Get().GetInputState())) return EkStdCursor::Link;
    return EkControlValue::GetCursorAt(point, custom);
}
