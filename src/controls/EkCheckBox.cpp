/*
 * Keeps a state of 0, 1 or 2 behind a binding and changes it on clicks, Enter, XML or calls of the
 * owner. Store is the one place that writes to the binding. SetCheck adds the repaint and the
 * group's part to it, and Toggle adds the change event, so only user-like actions are announced.
 * In a group, SetCheck passes on to Select, which writes to the boxes through Store and so does
 * not come back to SetCheck.
 */
#include "controls/EkCheckBox.h"

#include "foundation/EkFormatter.h"
#include "gui/EkStyle.h"
#include "gui/ReadAttributes.h"

using Event = EkSystemEvent;

EkCheckBox::EkCheckBox(EkControl* parent, EkString id, EkContentDataRef content,
                       EkValueBinding<uint8_t> state)
    : EkControlContent(parent, std::move(id), std::move(content)), state(state) {
    // In this body `state` is the parameter and `this->state` the member that Store writes to. A
    // variable that holds 7 is set to 2 here, before the default is taken from it.
    Store(std::min<int>(state.Get(), 2));
    defaultState = this->state.Get();
    SetControlType(EkControlType::CheckBox);
    hoverHighlight = true;
    layoutRatio.y = 0;
    ApplyDefaultSize();
}

EkCheckBox::EkCheckBox(EkControl* parent, EkString id, const EkString& text, EkValueBinding<uint8_t> state)
    : EkCheckBox(parent, std::move(id),
                 EkContentDataRef::ConstructText(text, EkDrawer::TextMiddle | EkDrawer::SingleLine), state) {}

EkCheckBox::EkCheckBox(EkControl* parent, EkString id, const EkString& text, bool* state)
    : EkCheckBox(parent, std::move(id), text) {
    // The box starts on a state of its own and is then bound. The pointer is read below, so it
    // must not be null here.
    Bind(state);
    defaultState = *state;
}

EkCheckBox::~EkCheckBox() = default;

// Writes only a value that differs, after cutting it to the range: 2 becomes 1 where a bool is
// bound.
void EkCheckBox::Store(int newState) {
    newState = std::clamp(newState, 0, holdsBool ? 1 : 2);
    if (newState != state.Get()) state.Set(uint8_t(newState));
}

void EkCheckBox::SetCheck(State newState) {
    const int old = state.Get();
    Store(int(newState));
    // Compared after Store, since the clamp may have left the old value: grayed on a bound bool
    // that is already 1 changes nothing.
    if (old == state.Get()) return;
    Invalidate();
    // Select puts this box on whatever was stored above. Switching off the box that is on
    // therefore ends with it on again.
    if (group) group->Select(*this);
}

void EkCheckBox::Bind(EkValueBinding<uint8_t> binding) {
    state = binding;
    holdsBool = false;
    Store(state.Get());
    Invalidate();
}

void EkCheckBox::Bind(bool* binding) {
    Bind(reinterpret_cast<uint8_t*>(binding));
    // Set last, because the other Bind clears it.
    holdsBool = binding != nullptr;
}

void EkCheckBox::Toggle() {
    const int now = int(GetState());
    // With three states 0, 1, 2 follow each other and 2 leads back to 0; otherwise 0 gives 1, and
    // both 1 and 2 give 0. The event below is posted even if the state stayed as it was.
    SetCheck(State(threeState ? (now + 1) % 3 : now == 0));
    PostChangeEvent();
}

void EkCheckBox::SetStateImage(State shownState, const EkBitmap* image, uint8_t alpha) {
    marks[int(shownState)] = {image, alpha};
    Invalidate();
}

// ---- Look ----

PaintedValues EkCheckBox::GetPaintedValues() const {
    const Mark& mark = marks[int(GetState())];
    PaintedValues values;
    values.check = GetState();
    values.isRadio = group != nullptr;
    values.ownMark = mark.image;
    values.ownMarkAlpha = mark.alpha;
    return values;
}

EkPoint EkCheckBox::GetContentSize() {
    const EkPoint size = EkControlContent::GetContentSize();
    const int mark = GetStyle().GetStdSize(EkStdSize::CheckBoxIconSize);
    return {size.x + mark, std::max(size.y, mark)};
}

void EkCheckBox::AddDecorationSize(EkRect& area, EkRect& client) {
    const int mark = GetStyle().GetStdSize(EkStdSize::CheckBoxIconSize);
    area.x1 += mark;
    client.x1 += mark;
}

// ---- Events ----

bool EkCheckBox::OnSystemEvent(const Event& event) {
    switch (event.type) {
    case Event::LeftButtonDown:
    case Event::LeftDoubleClick: // two quick clicks are two clicks
        if (HitTest(event.position)) Toggle();
        return true;
    case Event::KeyDown:
        if (event.key != EkKey::Return) break;
        if (!std::exchange(isEnterHeld, true)) Toggle(); // it repeats while it is held
        return true;
    case Event::KeyUp:
        if (event.key != EkKey::Return) break;
        isEnterHeld = false;
        return true;
    case Event::FocusLost:
        // The release may go to another control; without this the next Enter would be taken for a
        // repeat.
        isEnterHeld = false;
        break;
    default:
        break;
    }
    return EkControlContent::OnSystemEvent(event);
}

// ---- Definition and state ----

void EkCheckBox::LoadFromXML(const EkXMLItem& element) {
    EkControlContent::LoadFromXML(element);
    ReadFlag(element, u"threestate", threeState);
    int newDefault = defaultState, newState = state.Get();
    ReadInteger(element, u"default", newDefault);
    ReadInteger(element, u"check", newState);
    // Clamped while still an int: 257 gives 2, whereas narrowing first would give 1.
    defaultState = uint8_t(std::clamp(newDefault, 0, 2));
    SetCheck(State(std::clamp(newState, 0, 2)));
}

bool EkCheckBox::StoreState(EkXMLItem& element) {
    EkControlContent::StoreState(element);
    element.SetAttributeInteger(u"check", state.Get());
    return true;
}

// Of a group each box is restored by itself, so that the one that was on ends up on.
void EkCheckBox::LoadState(const EkXMLItem& element) {
    EkControlContent::LoadState(element);
    int stored = defaultState;
    ReadInteger(element, u"check", stored);
    stored = std::clamp(stored, 0, 2);
    // If A is on and the stored states are 0 for A and 1 for B, A is left alone and B's SetCheck
    // switches it off through Select.
    if (!group || stored != 0) SetCheck(State(stored));
}

EkCheckBoxWithInfo::EkCheckBoxWithInfo(EkControl* parent, EkString id, const EkString& title,
                                       const EkString& information, EkValueBinding<uint8_t> state)
    : EkCheckBox(parent, std::move(id), EkContentDataRef(), state) {
    EkContentData& content = GetContentPointer().MakeUnique();
    content.LoadSTMLText(FormatText(u"<b>{0}</b><p>{1}", title, information));
    content.alignment = EkAlignment::Left;
}

// ---- Groups ----

EkCheckBoxGroup::~EkCheckBoxGroup() {
    for (EkCheckBox* const box : boxes)
        if (box) box->group = nullptr;
}

EkCheckBox& EkCheckBoxGroup::Add(EkCheckBox& box) {
    boxes.push_back(box);
    box.group = this;
    // The first box that is not off becomes the checked one, and boxes added later are switched
    // off, without an event.
    if (checked)
        box.Store(0);
    else if (box.GetState() != EkCheckBoxState::Off)
        checked = box;
    box.Invalidate();
    return box;
}

void EkCheckBoxGroup::Select(EkCheckBox& selected) {
    checked = selected;
    for (EkCheckBox* const box : boxes) {
        // Skips boxes that are gone and those that are already right, so their variables are not
        // written and they are not repainted.
        if (!box || (box->state.Get() == 1) == (box == &selected)) continue;
        box->Store(box == &selected);
        box->Invalidate();
    }
}

int EkCheckBoxGroup::GetCheckedIndex() const {
    // Without the test of `checked`, an entry whose box is gone would match when none is checked.
    for (size_t i = 0; i < boxes.size(); ++i)
        if (checked && boxes[i].Get() == checked.Get()) return int(i);
    return -1;
}
