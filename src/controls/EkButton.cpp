/*
 * Turns mouse and Enter events into clicks, and keeps the state of buttons that switch.
 * OnSystemEvent and OnWindowEvent call Press and Release, which keep one flag for the mouse and
 * one for the key. These call the hooks OnHeld and OnReleased, and one of the hooks calls Click: a
 * plain button clicks when it is let go, a repeating one while it is held. Click switches, tells
 * the listeners and closes the window, in this order. The switched state is in a binding or, for a
 * group, in a number that its buttons share.
 */
#include "controls/EkButton.h"

#include "foundation/EkFormatter.h"
#include "foundation/Translate.h"
#include "graphics/EkDrawer.h"
#include "gui/EkStyle.h"
#include "gui/EkWindow.h"
#include "gui/ReadAttributes.h"

using Event = EkSystemEvent;

EkButton::EkButton(EkControl* parent, EkString id, EkContentDataRef content)
    : EkControlContent(parent, std::move(id), std::move(content)) {
    SetControlType(EkControlType::Button);
    hoverHighlight = postsOwnClicks = true;
    // The content went straight to the base constructor, so it is prepared here.
    EkButton::PrepareContent(EkControlContent::GetContentPointer());
    ApplyDefaultSize();
}

EkButton::EkButton(EkControl* parent, EkString id, const EkString& text)
    : EkButton(parent, std::move(id),
               EkContentDataRef::ConstructText(text, EkDrawer::TextMiddle | EkDrawer::SingleLine)) {}

EkButton::EkButton(EkControl* parent, EkString id, Kind kind) : EkButton(parent, std::move(id)) {
    // Indexed by Kind, so the rows have to stay in the order of that enum. The texts are
    // translated when a button is made, not in the table. Process has no result, so it doesn't
    // close the window.
    static constexpr struct {
        const char16_t* text;
        EkStdIcon icon;
        EkModalValue result;
    } kinds[] = {{u"Ok", EkStdIcon::OK, EkModalValue::Ok},
                 {u"Cancel", EkStdIcon::Cancel, EkModalValue::Cancel},
                 {u"Close", EkStdIcon::Cancel, EkModalValue::Cancel},
                 {u"Yes", EkStdIcon::OK, EkModalValue::Yes},
                 {u"No", EkStdIcon::Cancel, EkModalValue::No},
                 {u"Process", EkStdIcon::Process, EkModalValue::None}};
    const auto& [text, icon, result] = kinds[kind];
    ReplaceContent(EkContentDataRef::ConstructTextImage(Translate(EkString(text)), icon));
    modalValue = result;
}

void EkButton::PrepareContent(EkContentDataRef& newContent) {
    // The content may be shared with others, so the alignment is changed in a copy of its own.
    newContent.MakeUnique().alignment = EkAlignment::Center;
}

EkContentDataRef EkButton::GetContent() {
    return hasSwitchedContent && IsSwitched() ? switchedContent : EkControlContent::GetContent();
}

// ---- Switches ----

void EkButton::SetSwitched(bool isOn) {
    if (isOn == IsSwitched()) return;
    if (!group) {
        switched.Set(isOn);
        return Invalidate();
    }
    // In a group, a button that is on can't be switched off by itself unless it is unswitchable;
    // usually another one has to take over the number.
    if (!isOn && !unswitchable) return;
    StoreShared(*group, isOn ? switchedValue : unswitchedValue);
    // The other buttons depend on the same number and have to be painted again too.
    InvalidateGroup();
}

void EkButton::SetSwitchedBinding(EkValueBinding<bool> binding) {
    switched = binding;
    Invalidate();
}

void EkButton::SetSwitchedContent(EkContentDataRef content) {
    switchedContent = std::move(content);
    PrepareContent(switchedContent);
    hasSwitchedContent = true;
    Invalidate();
}

void EkButton::ClearSwitchedContent() {
    hasSwitchedContent = false;
    Invalidate();
}

// Keeps only the pointer, so the number has to outlive the button or be replaced before it goes.
// Null takes the button out of its group.
void EkButton::SetSwitchGroup(int32_t* number) {
    group = number;
    Invalidate();
}

void EkButton::SetSwitchedValue(int value) {
    switchedValue = value;
    Invalidate();
}

void EkButton::SetUnswitchedValue(int value) {
    unswitchedValue = value;
    Invalidate();
}

// Buttons belong together if they point to the same number, wherever they are below the root. The
// lambda gets itself as an argument because it can't name itself.
void EkButton::InvalidateGroup() {
    const auto search = [&](const auto& self, const EkControl& control) -> void {
        for (EkControl* const child : control.GetChildren()) {
            const auto* const button = dynamic_cast<EkButton*>(child);
            if (button && button->group == group) child->Invalidate();
            self(self, *child);
        }
    };
    search(search, GetRoot());
}

// ---- Clicks ----

void EkButton::Click(EkPoint point) {
    // Switched first, so that listeners find the new state. The change event is posted even if a
    // group kept the button on.
    if (switchable) {
        SetSwitched(!IsSwitched());
        PostChangeEvent();
    }
    OnClick.Post({this, point.x, point.y});
    if (modalValue != EkModalValue::None) GetRoot().CloseWindow(int(modalValue));
}

void EkButton::OnReleased(EkPoint point, bool clicks) {
    if (clicks) Click(point);
}

// `pressed` is the flag of the mouse or of the key. If one already holds the button, the other
// doesn't call OnHeld again.
void EkButton::Press(bool& pressed, EkPoint point) {
    const bool wasHeld = IsHeld();
    pressed = true;
    Invalidate();
    if (!wasHeld) OnHeld(point);
}

void EkButton::Release(bool& pressed, EkPoint point, bool clicks) {
    // A release without a press here is ignored, for instance when the mouse button went down
    // elsewhere. If mouse and key both hold the button, only the later release counts, and its
    // `clicks` decides.
    if (!std::exchange(pressed, false)) return;
    Invalidate();
    if (!IsHeld()) OnReleased(point, clicks);
}

bool EkButton::OnEnterKey(const Event& event) {
    if (event.key != EkKey::Return || (event.type != Event::KeyDown && event.type != Event::KeyUp))
        return false;
    if (event.type == Event::KeyUp) {
        // Enter may have gone down before this button got its events; such a release isn't taken.
        if (!pressedByKey) return false;
        Release(pressedByKey, event.position, true);
    } else if (!pressedByKey) // it repeats while it is held
        Press(pressedByKey, event.position);
    return true;
}

bool EkButton::OnSystemEvent(const Event& event) {
    switch (event.type) {
    case Event::LeftButtonDown:
    case Event::LeftDoubleClick: // two quick clicks are two clicks
        Press(pressedByMouse, event.position);
        return true;
    case Event::LeftButtonUp:
        // Letting go outside the button takes the press back without a click.
        Release(pressedByMouse, event.position, HitTest(event.position));
        return true;
    case Event::MouseLeave:
    case Event::Hidden:
        // The mouse going away or the button being hidden ends both kinds of press without a
        // click; losing the focus ends only that of the key. The base class gets these events as
        // well.
        Release(pressedByMouse, event.position, false);
        [[fallthrough]];
    case Event::FocusLost:
        Release(pressedByKey, event.position, false);
        break;
    default:
        if (OnEnterKey(event)) return true;
    }
    return EkControlContent::OnSystemEvent(event);
}

// The default button answers to Enter wherever the focus is.
bool EkButton::OnWindowEvent(const Event& event) {
    return (IsShown() && IsEnabledInTree() && OnEnterKey(event)) || EkControlContent::OnWindowEvent(event);
}

// ---- Look ----

uint8_t EkButton::GetDrawState() const {
    // The pressed bit of the base class is replaced, so a button that is switched on looks held
    // down.
    const int state = EkControlContent::GetDrawState() & ~DrawerStyle::Pressed;
    return uint8_t(state | (IsHeld() || IsSwitched() ? DrawerStyle::Pressed : 0));
}

void EkButton::PaintBackground(EkDrawer& drawer) {
    if (GetControlType() != EkControlType::NoBackground) return EkControlContent::PaintBackground(drawer);
    if (withoutHighlight) return;
    const uint8_t state = GetDrawState();
    inverseBackground = state & DrawerStyle::Pressed;
    EkColor color = drawer.GetStateColor(int(highlightColor));
    // Multiplies the alpha of the colour, so calls add up. The + 1 keeps full alpha exact: 30 *
    // 256 >> 8 is 30, and with an alpha of 127 it is 15.
    const auto scale = [&](int opacity) { color = color.WithAlpha(opacity * (color.alpha + 1) >> 8); };
    // Held or switched on gives the inverted colour, nearly opaque. At rest nothing is painted
    // unless faintAtRest is set.
    if (inverseBackground) {
        color = EkColor::FromRGB(255 - color.red, 255 - color.green, 255 - color.blue, color.alpha);
        scale(230);
    } else if (state & DrawerStyle::Highlighted)
        scale(30);
    else if (faintAtRest)
        scale(10);
    else
        return;
    scale(drawer.GetStateAlpha());
    const EkPoint size = GetShownSize();
    drawer.FillRectangle({0, 0, size.x - 1, size.y - 1}, color);
}

// ---- Definition and state ----

void EkButton::LoadFromXML(const EkXMLItem& element) {
    EkControlContent::LoadFromXML(element);
    ReadFlag(element, u"switchable", switchable);
    ReadFlag(element, u"unswitchable", unswitchable);
    ReadInteger(element, u"switchedvalue", switchedValue);
    ReadInteger(element, u"unswitchedvalue", unswitchedValue);
    // Comes after the flags and values above, because SetSwitched uses them. Without the attribute
    // the present state stays.
    int isOn = IsSwitched();
    ReadInteger(element, u"switched", isOn);
    SetSwitched(isOn != 0);
    if (const EkString* const name = element.FindAttribute(u"modalvalue"))
        modalValue = ParseEnum<EkModalValue>(*name);
    if (const EkString* const text = element.FindAttribute(u"showbackground"))
        SetButtonBackground(TextToInteger(*text) != 0);
}

bool EkButton::StoreState(EkXMLItem& element) {
    const bool hasStored = EkControlContent::StoreState(element);
    if (!switchable && !group) return hasStored;
    element.SetAttributeInteger(u"switched", IsSwitched());
    return true;
}

void EkButton::LoadState(const EkXMLItem& element) {
    EkControlContent::LoadState(element);
    if (!switchable && !group) return;
    int isOn = IsSwitched();
    ReadInteger(element, u"switched", isOn);
    // In a group a stored 0 changes nothing unless the button is unswitchable, so it doesn't undo
    // what another button has loaded.
    SetSwitched(isOn != 0);
}

EkButtonWithInfo::EkButtonWithInfo(EkControl* parent, EkString id, const EkString& title,
                                   const EkString& information, std::optional<EkStdIcon> icon)
    : EkButton(parent, std::move(id)) {
    // Without an icon the first cell is empty but keeps its width, so titles line up with those of
    // buttons that have one.
    const EkString image =
        icon ? FormatText(u"<img icon={0} align=center valign=center>", GetEnumName(*icon)) : EkString();
    EkContentData& content = *GetContentPointer();
    content.LoadSTMLText(FormatText(
        u"<tr padding=0 cellspaces=0 height=100%><td valign=center width=MaxStdIconSizeX padding=3>{0}</td>"
        u"<td valign=center autosize=1><p><b>{1}</b><p>{2}</td></tr>",
        image, title, information));
    // The constructor of EkButton has centred the content; this has to come after it.
    content.alignment = EkAlignment::Left;
}

// ---- Repeating ----

void EkRepeaterButton::OnHeld(EkPoint point) {
    // The first click comes at once, and each new press starts again with the long delay.
    delay = firstDelay;
    SetTimer(delay);
    Click(point);
}

// Doesn't click, as OnHeld has done so already; a short press is one click.
void EkRepeaterButton::OnReleased(EkPoint, bool) { KillTimer(); }

void EkRepeaterButton::OnTimer() {
    if (!IsHeld() || !IsEnabledInTree()) return KillTimer();
    // Each wait is a tenth shorter, down to leastDelay: 400 would be followed by 360 and 324.
    delay = std::max(delay * 9 / 10, leastDelay);
    SetTimer(delay);
    // A timer brings no position, so the cursor is asked.
    Click(GetCursorPositionInWindow());
}
