/*
 * Turns mouse, wheel and key input into changes of a value, and sets a label and the value's text
 * beside a dial. A press starts a relative drag unless it falls where the value can be typed;
 * there it is the release that opens the entry. The knob leaves a square at its left for the dial
 * and splits the rest into two text lines, choosing the label's font anew whenever the label is
 * measured or painted.
 */
#include "controls/EkKnob.h"

#include "controls/StoreTypeHelp.h"
#include "gui/ControlLook.h"
#include "gui/EkWindows.h"

using Event = EkSystemEvent;

EkRotator::EkRotator(EkControl* parent, EkString id, EkEditedValue value)
    : EkControlValue(parent, std::move(id), std::move(value)) {
    SetControlType(EkControlType::Rotator);
    layoutRatio.x = 0;
    ApplyDefaultSize();
}

bool EkRotator::OnSystemEvent(const Event& event) {
    switch (event.type) {
    case Event::LeftButtonDown:
    case Event::LeftDoubleClick:
        if (!IsTextEntry(GetPoint(event), event.modifiers)) StartDrag(DragKind::Relative, event);
        return true;
    case Event::RightButtonDown:
        ResetToDefault();
        return true;
    case Event::LeftButtonUp:
        if (EndsDrag(event))
            EndDrag();
        else if (!IsDragging() && IsTextEntry(GetPoint(event), event.modifiers))
            EnterValue();
        return true;
    case Event::MouseWheel:
        StepValue(event.GetWheelSteps());
        return true;
    default:
        return OnValueKey(event) || EkControlValue::OnSystemEvent(event);
    }
}

EkStdCursor EkRotator::GetCursorAt(EkPoint point, const EkCursor*&) {
    // The same test as for a press, with the current input state in place of the event's
    // modifiers, so the cursor tells what a press would do.
    if (IsDragging()) return EkStdCursor::Hollow;
    return IsTextEntry(point, EkWindows::Get().GetInputState()) ? EkStdCursor::Link
                                                                : EkStdCursor::ArrowUpDown;
}

void EkRotator::StoreHelp(EkXMLItem& element) const {
    EkControlValue::StoreHelp(element);
    StoreTypeHelp(element, u"Knob", u"Knob is an alternative to trackers, which simulates physical knobs.",
                  {});
    StoreValueUses(element);
}

namespace {

// Both texts begin at the dial, or in a wide cell they would seem to belong to the next one.
constexpr int besideDial = EkDrawer::SingleLine | EkDrawer::TextMiddle;

} // namespace

EkKnob::EkKnob(EkControl* parent, EkString id, EkEditedValue value)
    : EkRotator(parent, std::move(id), std::move(value)) {
    SetControlType(EkControlType::Knob);
    layoutRatio.x = 100;
    ApplyDefaultSize();
}

void EkKnob::SetLabelContent(EkContentDataRef content) {
    label = std::move(content);
    // Layout and font are changed on a copy of the label's own, so other users of the same content
    // keep theirs.
    EkContentData& own = label.MakeUnique();
    own.textLayout = besideDial;
    hasOwnFont = own.font >= 0;
    Invalidate();
}

void EkKnob::Actualise() {
    EkRotator::Actualise();
    EkControlContent::GetContentPointer().MakeUnique().textLayout = besideDial;
}

const EkContentData& EkKnob::GetLabel() {
    // Decided at each call, because the knob's font may have changed since the last one.
    if (!hasOwnFont) label.MakeUnique().font = GetFont() == EkStdFont::Normal ? int(EkStdFont::Bold) : -1;
    return *label;
}

// The two lines are equally high.
EkPoint EkKnob::GetContentSize() {
    ControlMeasurer measurer(*this);
    const EkPoint text = EkRotator::GetContentSize(), above = GetLabel().ComputeSize(measurer.GetDrawer());
    return {std::max(text.x, above.x), 2 * std::max(text.y, above.y)};
}

void EkKnob::Paint(EkDrawer& drawer) {
    // Edges are inclusive: rows 0 to 27 become 0 to 13 and 14 to 27.
    EkRect upper = GetContentRect(), lower = upper;
    upper.y2 = (upper.y1 + upper.y2) / 2;
    lower.y1 = upper.y2 + 1;
    GetLabel().Draw(drawer, upper);
    GetContent()->Draw(drawer, lower);
}

// The dial is as wide as the control is high: in a knob 30 high, the text begins at x = 31.
bool EkKnob::IsInTextArea(EkPoint point) { return point.x > GetShownSize().y && areaRect.Contains(point); }
