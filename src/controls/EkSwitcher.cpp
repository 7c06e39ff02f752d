/*
 * Steps through the values of an edited value by arrow buttons, mouse wheel or keys, and offers
 * them in a menu if they can be listed. The buttons and the Up and Down keys meet in Increment,
 * which reports a change just when the value really moved. The wheel and the menu go through the
 * base class instead.
 */
#include "controls/EkSwitcher.h"

#include "controls/EkButton.h"
#include "controls/StoreTypeHelp.h"
#include "gui/EkLayoutSide.h"

using Event = EkSystemEvent;

EkSwitcher::EkSwitcher(EkControl* parent, EkString id, EkEditedValue value)
    : EkControlValue(parent, std::move(id), std::move(value)),
      up(AddArrow(u"Up", EkStdIcon::Right, 1)),
      down(AddArrow(u"Down", EkStdIcon::Left, -1)) {
    SetControlType(EkControlType::Switcher);
    ApplyDefaultSize();
}

// Called while the members are being initialised, so it must not use up or down; the base class is
// complete by then.
EkRepeaterButton& EkSwitcher::AddArrow(EkString id, EkStdIcon icon, int direction) {
    auto* const arrow = new EkRepeaterButton(this, std::move(id), EkContentDataRef::ConstructImage(icon));
    arrow->SetButtonBackground(false);
    arrow->useParentHelp = true;
    arrow->tabStop = false; // the switcher has the keys for both
    arrow->OnClick.AddHandler(*this, [this, direction] { Increment(direction); });
    (new EkLayoutRight(this))->AddControl(*arrow);
    return *arrow;
}

void EkSwitcher::SetButtonsVisible(bool isVisible) {
    up.SetVisible(isVisible);
    down.SetVisible(isVisible);
}

void EkSwitcher::Increment(int direction) {
    // No value, or one that refuses the step, for example at its end, means no change is reported.
    if (GetValue() && GetValue()->Increment(direction, 0)) OnChanged();
}

bool EkSwitcher::OnSystemEvent(const Event& event) {
    const bool isArrow = event.key == EkKey::Up || event.key == EkKey::Down;
    switch (event.type) {
    case Event::LeftButtonDown:
    case Event::LeftDoubleClick:
        // The press is used up here; the menu waits for the release.
        return true;
    case Event::LeftButtonUp:
        // Releasing outside the area doesn't open the menu. Without steps there is nothing to
        // list.
        if (!HasSteps() || !areaRect.Contains(GetPoint(event))) break;
        ShowValueMenu();
        return true;
    case Event::MouseWheel:
        StepValue(event.GetWheelSteps());
        return true;
    case Event::KeyDown:
    case Event::KeyUp:
        // Return is taken just when it can open the menu, and is otherwise left to the base class.
        if (!isArrow && (event.key != EkKey::Return || !HasSteps())) break;
        // The press did the work. Its release is used up too, so nobody else acts on it.
        if (event.type == Event::KeyUp) return true;
        isArrow ? Increment(event.key == EkKey::Up ? 1 : -1) : ShowValueMenu();
        return true;
    default:
        break;
    }
    return EkControlValue::OnSystemEvent(event);
}

EkStdCursor EkSwitcher::GetCursorAt(EkPoint point, const EkCursor*& custom) {
    return HasSteps() ? EkStdCursor::Link : EkControlValue::GetCursorAt(point, custom);
}

void EkSwitcher::StoreHelp(EkXMLItem& element) const {
    EkControlValue::StoreHelp(element);
    StoreTypeHelp(
        element, u"Switcher",
        u"Switcher is an alternative to tracker or knob controls, but it has only a limited set of "
        u"values.",
        {u"<control>Left mouse button</control> shows a menu with list of all possible values. This "
         u"function might be unavailable in certain cases when the number of possible values is too "
         u"high.",
         u"<control>Up</control> and <control>down</control> arrow keys, <control>buttons</control> "
         u"in the control and <control>mouse-wheel</control> increase or decrease the value."});
}
