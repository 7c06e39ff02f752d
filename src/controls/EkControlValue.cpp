/*
 * Shows and edits one value, or a range of two when there is a maximum. Steps, positions, keys and
 * typed text change an EkValue and then go through OnChanged, which refreshes the text and posts
 * the change. A drag is bracketed by two posted OnEdit events, the beginning from StartDrag and
 * the end from EndDrag. Counting those still on their way lets SettleEdits complete the pair at
 * once when the control is hidden or destroyed.
 */
#include "controls/EkControlValue.h"

#include "controls/StoreTypeHelp.h"
#include "foundation/Rounding.h"
#include "graphics/EkDrawer.h"
#include "gui/EkStyle.h"
#include "gui/EkWindow.h"
#include "io/EkXMLItem.h"
#include "values/CreateValue.h"

using Event = EkSystemEvent;

EkControlValue::EkControlValue(EkControl* parent, EkString id, EkEditedValue value, EkEditedValue maximum)
    : EkControlContent(parent, std::move(id), {}), value(std::move(value)), maximum(std::move(maximum)) {
    layoutRatio.y = 0;
    // The control listens to its own event: `postedEdits` counts what is still to be delivered,
    // and `isEditHeard` tells whether the last one delivered was a beginning.
    OnEdit.AddHandler(*this, [this](EkOnItemParams<bool>& edit) {
        --postedEdits;
        isEditHeard = edit.item;
    });
    EkControlValue::Actualise();
}

EkControlValue::~EkControlValue() {
    if (entry) entry->Close();
    SettleEdits();
}

void EkControlValue::SetValue(EkEditedValue newValue, EkEditedValue newMaximum) {
    // Comes first, since the start position of the drag belongs to the old value. The new value
    // itself is not announced by OnChange.
    EndDrag();
    value = std::move(newValue);
    maximum = std::move(newMaximum);
    Actualise();
}

// ---- Changes ----

void EkControlValue::OnChanged() {
    Actualise();
    PostChangeEvent();
}

void EkControlValue::StepValue(int steps, bool ofMaximum) {
    EkValue* const changed = Choose(ofMaximum);
    if (changed && steps != 0 && changed->Step(steps)) OnChanged();
}

void EkControlValue::SetNormalizedValue(double position, bool ofMaximum) {
    EkValue* const changed = Choose(ofMaximum);
    if (changed && changed->SetNormalized(ClampNumber(position, 0, 1))) OnChanged();
}

void EkControlValue::ResetToDefault() {
    if (!value) return;
    bool isChanged = value->SetDefault();
    // Not a short-circuiting `||`, so the maximum is reset even when the value has already
    // changed.
    if (maximum) isChanged |= maximum->SetDefault();
    if (isChanged) OnChanged();
}

void EkControlValue::CycleStep(int direction) {
    if (!HasSteps()) return;
    const int count = value->GetStepCount();
    // The remainder of a negative number is negative in C++, hence the second one: from step 0 of
    // 5 backwards, -1 + 5 gives 4.
    ChooseStep(((value->GetStep() + direction) % count + count) % count);
}

void EkControlValue::EnterText(std::u16string_view text, bool ofMaximum) {
    if (!Choose(ofMaximum)) return;
    Choose(ofMaximum)->SetText(text);
    // Posted for every entry, also when the text left the value as it was.
    OnChanged();
}

// ---- Look ----

PaintedValues EkControlValue::GetPaintedValues() const {
    PaintedValues values;
    if (!value) return values;
    values.from = maximum ? value->GetNormalized() : 0;
    values.to = maximum ? maximum->GetNormalized() : value->GetNormalized();
    return values;
}

void EkControlValue::Actualise() {
    EkString text;
    if (value && maximum) {
        const double low = value->GetNormalized(), high = maximum->GetNormalized();
        // Keeps the range in order when one end is pulled past the other: 0.7 and 0.4 become 0.4
        // and 0.7. The text is made after the exchange.
        if (high < low) {
            value->SetNormalized(high);
            maximum->SetNormalized(low);
            drag.ofMaximum = !drag.ofMaximum; // the end that the mouse holds is the other one now
        }
        text = value->GetText() + u" .. " + maximum->GetText();
    } else if (value) {
        text = value->GetText();
    }
    EkContentData& content = EkControlContent::GetContentPointer().MakeUnique();
    content.SetText(text);
    content.textLayout = EkDrawer::SingleLine | EkDrawer::TextMiddle | (value ? EkDrawer::TextCentered : 0);
    Invalidate();
}

void EkControlValue::Arrange() {
    EkControlContent::Arrange();
    Actualise();
}

void EkControlValue::Paint(EkDrawer& drawer) {
    if (valueBarAlpha && value) {
        const EkRect& area = areaRect;
        // An area from 10 to 110 with the value at 0.25 gets a bar from 10 to 35. It is painted
        // before the content, which then lies on top.
        const int width = ToInteger(RoundHalfUp(value->GetNormalized() * (area.x2 - area.x1)));
        const EkColor color = drawer.GetStateColor(int(EkStdColor::Shape));
        // Adding 1 lets a full alpha of 255 leave the bar's own alpha unchanged: 128 * 256 >> 8 is
        // 128.
        drawer.FillRectangle({area.x1, area.y1, std::clamp(area.x1 + width, area.x1, area.x2), area.y2},
                             color.WithAlpha(valueBarAlpha * (color.alpha + 1) >> 8));
    }
    EkControlContent::Paint(drawer);
}

// ---- Dragging ----

void EkControlValue::StartDrag(DragKind kind, const Event& event, bool ofMaximum) {
    // A second button pressed during a drag does not take it over; EndsDrag accepts only the
    // release of the first.
    if (IsDragging() || !Choose(ofMaximum)) return;
    // The lookup relies on the numbering of the event types: those of left, right and middle must
    // leave the remainders 0, 1 and 2.
    static constexpr uint8_t buttons[] = {Event::LeftButton, Event::RightButton, Event::MiddleButton};
    drag = {kind, buttons[event.type % 3], ofMaximum, GetPoint(event), Choose(ofMaximum)->GetNormalized()};
    PostEdit(true);
}

bool EkControlValue::EndsDrag(const Event& event) const {
    constexpr Event::Type releases[] = {Event::LeftButtonUp, Event::RightButtonUp, Event::MiddleButtonUp};
    constexpr uint8_t buttons[] = {Event::LeftButton, Event::RightButton, Event::MiddleButton};
    for (int i = 0; i < 3; ++i)
        if (event.type == releases[i]) return IsDragging() && drag.button == buttons[i];
    return false;
}

void EkControlValue::EndDrag() {
    // Makes repeated calls harmless, so each beginning gets one end.
    if (!IsDragging()) return;
    drag.kind = DragKind::None;
    PostEdit(false);
}

int EkControlValue::GetDragFactor(const Event& event) const {
    constexpr int coarse = 4;
    return event.modifiers & Event::Ctrl || IsMiddleDown() ? 1 : coarse;
}

void EkControlValue::ContinueDrag(const Event& event) {
    if (drag.kind == DragKind::Absolute) return FollowMouse(event, drag.ofMaximum);
    const EkPoint point = GetPoint(event);
    // Upwards is positive. With the start at 100 and the mouse at 97 this makes 12 steps, or 3
    // with Ctrl or the middle button.
    StepValue(GetDragFactor(event) * (drag.start.y - point.y), drag.ofMaximum);
    // The cursor goes back to the start, so the edge of the screen does not stop the drag. Where
    // it can't be moved, the start follows the mouse, and only new movement counts next time.
    if (point != drag.start && !SetCursorPosition(drag.start)) drag.start = point;
}

void EkControlValue::PostEdit(bool begins) {
    ++postedEdits;
    OnEdit.Post({this, begins});
}

// What was posted may never be delivered any more: the owner hears the last value and the end now.
void EkControlValue::SettleEdits() {
    drag.kind = DragKind::None;
    // With nothing on its way and no beginning heard, the owner has nothing left to be told.
    if ((postedEdits == 0 && !isEditHeard) || GetWindow().isEnding) return;
    OnEdit.CancelPosted();
    OnChange.CancelPosted();
    const bool isBegun = std::exchange(isEditHeard, false);
    // The number of OnEdit calls that follow. Fire runs the handler from the constructor too,
    // which counts each one down, so this ends at 0.
    postedEdits = isBegun ? 1 : 2;
    // A handler may delete the control, so this is asked before each further call.
    const EkControlPointer self(*this);
    if (!isBegun) OnEdit.Fire({this, true});
    if (self) OnChange.Fire({this});
    if (self) OnEdit.Fire({this, false});
}

// ---- Events ----

bool EkControlValue::OnValueKey(const Event& event, bool ofMaximum) {
    if (event.type != Event::KeyDown && event.type != Event::KeyUp) return false;
    const bool down = event.type == Event::KeyDown;
    switch (event.key) {
    case EkKey::Escape:
    case EkKey::Back:
        if (!IsDragging()) return false;
        // Restores the end that is dragged, whatever `ofMaximum` says. The drag itself goes on.
        if (down) SetNormalizedValue(drag.startPosition, drag.ofMaximum);
        return true;
    case EkKey::End:
    case EkKey::Home:
        // The comparison serves as the position: End gives 1, Home gives 0.
        if (down) SetNormalizedValue(event.key == EkKey::End, ofMaximum);
        return true;
    case EkKey::Left:
    case EkKey::Down:
        if (down) StepValue(-1, ofMaximum);
        return true;
    case EkKey::Right:
    case EkKey::Up:
        if (down) StepValue(1, ofMaximum);
        return true;
    default:
        return false;
    }
}

bool EkControlValue::OnSystemEvent(const Event& event) {
    switch (event.type) {
    case Event::MouseMove:
        if (!IsDragging()) break;
        // The release may have been lost.
        if (event.modifiers & drag.button && IsEnabledInTree())
            ContinueDrag(event);
        else
            EndDrag();
        return true;
    case Event::MouseLeave:
        EndDrag();
        break;
    case Event::Hidden:
        // Not just EndDrag, whose posted event might not arrive any more.
        SettleEdits();
        return true;
    default:
        break;
    }
    return EkControlContent::OnSystemEvent(event);
}

// ---- Definition and state ----

void EkControlValue::LoadFromXML(const EkXMLItem& element) {
    EkControlContent::LoadFromXML(element);
    if (const EkXMLItem* const item = element.FindSubItem(u"value")) value = CreateValue(*item);
    if (const EkXMLItem* const item = element.FindSubItem(u"maxvalue")) maximum = CreateValue(*item);
    Actualise();
}

bool EkControlValue::StoreState(EkXMLItem& element) {
    const bool hasStored = EkControlContent::StoreState(element);
    if (value) value->Store(element);
    // Has an element of its own, because the value writes straight into `element`.
    if (maximum) maximum->Store(element.GetOrAddSubItem(u"MaxValue"));
    return hasStored || value;
}

void EkControlValue::LoadState(const EkXMLItem& element) {
    EkControlContent::LoadState(element);
    if (value) value->Load(element);
    // An empty element stands in when no maximum was stored, so Load runs either way.
    const EkXMLItem none, *const item = element.FindSubItem(u"MaxValue");
    if (maximum) maximum->Load(item ? *item : none);
    Actualise();
    SendCloseEvent();
}

// `typing` is passed untranslated, as `add` translates it like the others.
void EkControlValue::StoreValueUses(EkXMLItem& element, const EkString& typing, bool withEscape) const {
    const auto add = [&](const EkString& use) {
        element.AppendSubItem(u"controlitem").SetText(Translate(use));
    };
    add(u"<control>Click/drag using left mouse button</control> to change the value.");
    add(u"<control>Right mouse button</control> selects default value.");
    add(u"<control>Mouse wheel</control>, <control>arrow keys</control> and vertical drag using "
        u"<control>middle mouse button</control> or using <control>left mouse button while holding "
        u"Ctrl</control> modifies the value more accurately.");
    add(u"<control>Home key</control> configures minimal possible value, conversely <control>end "
        u"key</control> "
        u"setups a maximal one.");
    if (withEscape)
        add(u"<control>Esc or Backspace keys</control> restore the original value when hit during dragging.");
    if (textEntryAllowed) add(typing);
}
