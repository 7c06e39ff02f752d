/*
 * Builds an on-screen keyboard from buttons and sends what they stand for to a target edit as
 * ordinary events, so that the edit applies its own filter, length limit and selection. The
 * filter's classes decide which groups of keys there are. Character buttons lead to
 * OnCharacterKey, which first chooses the case, the others to OnSpecialKey; without a target both
 * do nothing. EkEdit opens the keyboard in two ways: ShowKeyboard works on a copy of the edit and
 * takes its state back at the end, CreateKeyboard types straight into the edit.
 */
#include "controls/EkKeyboardControl.h"

#include "controls/EkButton.h"
#include "controls/EkCheckBox.h"
#include "foundation/Translate.h"
#include "gui/ControlMarks.h"
#include "gui/EkLayoutSide.h"
#include "gui/EkLayoutSwitch.h"
#include "gui/EkPanel.h"
#include "gui/EkWindows.h"

using Event = EkSystemEvent;

namespace {

EkContentDataRef MakeText(const EkString& text) {
    return EkContentDataRef::ConstructText(text, EkDrawer::TextMiddle | EkDrawer::SingleLine);
}

void AddSpace(EkControl& parent) {
    constexpr EkPoint size{8, 8};
    // Goes into the layout that the parent got last, so the parent must have one already.
    parent.layouts.back()->AddControl(*new EkSpacer(&parent, u"spacer", size));
}

} // namespace

EkKeyboardControl::EkKeyboardControl(EkControl* parent, EkString id, const EkCharFilter::Interface& filter,
                                     bool withTabAndEnter)
    : EkControl(parent, std::move(id)), filter(filter) {
    SetControlType(EkControlType::Empty);
    // Neither the keyboard nor its buttons are tab stops, so Tab passes them by.
    tabStop = false;
    passive = true;
    saveSubcontrolState = false;
    // Must exist before the first group or space, as both add themselves to the last layout.
    new EkLayoutHorizontal(this);

    // These bits must agree with those that GetClasses returns. With Digits alone, 2, there are
    // neither letters nor symbols, and the numbers get a least width of their own.
    enum Classes { Letters = 1, Digits = 2, Signs = 4, HexaLetters = 8, Symbols = 16 };
    const int classes = filter.GetClasses();
    if (classes & (Letters | HexaLetters)) {
        AddLetters();
        AddSpace(*this);
    }
    if (classes & Digits) {
        constexpr int ratio = 3, widthWithoutLetters = 150;
        EkControl& numbers = AddGroup(u"Numbers", ratio);
        for (const EkString& row : {EkString(u"789"), EkString(u"456"), EkString(u"123"), EkString(u".0-")})
            AddRow(numbers, row);
        if (!(classes & (Letters | HexaLetters))) numbers.minimalClientSize.x = widthWithoutLetters;
    }
    AddSpace(*this);
    AddSpecialKeys(withTabAndEnter);
    // The symbols need all three classes, 2 + 4 + 16 = 22. Digits and Signs alone give 6 under
    // this mask, so the keyboard ends here.
    if ((classes & (Digits | Signs | Symbols)) != (Digits | Signs | Symbols)) return;
    AddSpace(*this);
    EkControl& symbols = AddGroup(u"SpecChar", 0);
    for (const EkString& row :
         {EkString(u"+-/*="), EkString(u".,!?:"), EkString(u"`@#$%"), EkString(u"<>()~")})
        AddRow(symbols, row);
}

// The group gets a vertical layout at once, because AddRow and the callers add to its last one.
// The group itself joins the keyboard's horizontal layout.
EkControl& EkKeyboardControl::AddGroup(EkString id, int ratio) {
    auto* const group = new EkContainer(this, std::move(id));
    group->layoutRatio.x = ratio;
    new EkLayoutVertical(group);
    layouts.back()->AddControl(*group);
    return *group;
}

void EkKeyboardControl::AddLetters() {
    EkControl& options = AddGroup(u"SpecKeys1", 0);
    options.layouts.back()->AddControl(*new EkContainer(&options, u"Filler"));
    // The first two boxes are bound to the variables that ChooseCase reads. The third has none:
    // with both variables false, letters come out small.
    for (EkCheckBox* const box :
         {new EkCheckBox(&options, u"AutoCapsLock", Translate(u"Auto Caps"), &autoCaps),
          new EkCheckBox(&options, u"CapsLock", Translate(u"Caps Lock"), &capsLock),
          new EkCheckBox(&options, u"NoCapsLock", Translate(u"Disabled"))}) {
        box->tabStop = false;
        options.layouts.back()->AddControl(capsOptions.Add(*box));
    }

    constexpr int ratio = 10;
    EkControl& letters = AddGroup(u"Letters", ratio);
    AddRow(letters, u"QWERTYUIOP");
    // The margins to the left and right indent the lower rows, as on a real keyboard.
    AddRow(letters, u"ASDFGHJKL", 10, 10);
    AddRow(letters, u"ZXCVBNM", 20, 30);
    auto* const spaceBar = new EkContainer(&letters, u"SpacebarContainer");
    letters.layouts.back()->AddControl(*spaceBar);
    new EkLayoutOccupyBorder(spaceBar, {30, 0}, {40, 0});
    // Unlike the keys of a row, the space bar is not checked against the filter here; the edit
    // does that when the character arrives.
    spaceBar->SetClientControl(&AddKey(*spaceBar, u"Spacebar", MakeText({}), u' '));
}

// The characters of the row also serve as its id, and each key has its own character as id.
void EkKeyboardControl::AddRow(EkControl& group, const EkString& keys, int left, int right) {
    auto* const row = new EkContainer(&group, keys);
    group.layouts.back()->AddControl(*row);
    new EkLayoutOccupyBorder(row, {left, 0}, {right, 0});
    auto* const layout = new EkLayoutHorizontal(row);
    for (const char16_t character : keys) {
        const EkString text = EkString::FromCharacter(character);
        EkButton& key = AddKey(*row, text, MakeText(text), character);
        key.SetFont(EkStdFont::Large1);
        // A refused character keeps its key, disabled, so the rows look the same with each filter.
        // The capital is what is tested here; the edit tests the character that is really sent.
        key.SetEnabled(filter.Accepts(character));
        layout->AddControl(key);
    }
}

// The caller has to place the key in a layout. The handler holds the character by value, since it
// runs long after this call.
EkButton& EkKeyboardControl::AddKey(EkControl& parent, EkString id, EkContentDataRef content,
                                    char16_t character) {
    auto* const key = new EkButton(&parent, std::move(id), std::move(content));
    key->tabStop = false;
    key->layoutRatio.y = 100;
    key->OnClick.AddHandler(*this, [this, character] { OnCharacterKey(character); });
    return *key;
}

void EkKeyboardControl::AddSpecialKeys(bool withTabAndEnter) {
    EkControl& group = AddGroup(u"SpecKeys2", 0);
    const auto addKey = [&](const EkString& id, EkContentDataRef content, uint32_t code) {
        auto* const key = new EkButton(&group, id, std::move(content));
        key->tabStop = false;
        key->layoutRatio.y = 100;
        key->OnClick.AddHandler(*this, [this, code] { OnSpecialKey(code); });
        group.layouts.back()->AddControl(*key);
    };
    const auto withMark = [](const EkString& text, EkMark mark) {
        return EkContentDataRef::ConstructTextImage(text, &GetMark(mark));
    };
    addKey(u"BackSpace", withMark(Translate(u"Backspace"), EkMark::Backspace), EkKey::Back);
    addKey(u"Delete", MakeText(Translate(u"Delete")), EkKey::Delete);
    // Without these two keys the edit gets no tabulators or line feeds from this keyboard.
    if (!withTabAndEnter) return;
    addKey(u"Tab", MakeText(Translate(u"Tab")), EkKey::Tab);
    addKey(u"Enter", withMark(Translate(u"Enter"), EkMark::Enter), EkKey::Return);
}

// ---- Keys ----

// The keys show capitals. A sentence begins with one.
char16_t EkKeyboardControl::ChooseCase(char16_t letter) const {
    // Digits and signs have no case and pass unchanged.
    if (letter < u'A' || letter > u'Z') return letter;
    const char16_t small = char16_t(letter + (u'a' - u'A'));
    // Automatic capitals need a text to look at and take precedence over Caps Lock, which counts
    // when they are off or there is no target.
    if (!autoCaps || !target) return capsLock ? letter : small;
    const EkString& text = target->GetText();
    // The search starts where the character will land, which is the start of a selection if there
    // is one, and goes back over blanks and other signs. In "Hi. " with the cursor at 4 it skips
    // the blank and meets the full stop: a capital. In "Hi " it meets the "i": a small letter.
    int i = target->HasSelection() ? target->GetSelectionRange().first : target->GetCursor();
    while (--i >= 0) {
        const char16_t before = text[i];
        if (before == u'!' || before == u'.' || before == u'?') return letter;
        if (EkEdit::IsWordCharacter(before)) return small;
    }
    // Nothing but blanks and signs before it, or no text at all: a sentence begins.
    return letter;
}

void EkKeyboardControl::OnCharacterKey(char16_t character) {
    if (!target) return;
    // No key event goes with it, because for a letter the edit's OnKeyDown would do nothing
    // without Ctrl.
    target->OnSystemEvent({.type = Event::Character,
                           .position = GetCursorPositionInWindow(),
                           .modifiers = EkWindows::Get().GetInputState(),
                           .character = ChooseCase(character)});
}

void EkKeyboardControl::OnSpecialKey(uint32_t key) {
    // These keys take effect in the edit's OnKeyDown, so no character has to follow. The release
    // is sent as well, as from a real key.
    Event event{.type = Event::KeyDown,
                .position = GetCursorPositionInWindow(),
                .modifiers = EkWindows::Get().GetInputState(),
                .key = key};
    if (key == EkKey::Tab) event.modifiers |= Event::Ctrl; // or the focus moves on
    if (target) target->OnSystemEvent(event);
    event.type = Event::KeyUp;
    if (target) target->OnSystemEvent(event);
}

// ---- In a window of its own ----

namespace {

// Holds a copy of the owner's edit above the keys. The owner stays unchanged while the user types;
// ShowKeyboard brings the result back.
class KeyboardWindow final : public EkWindow {
  public:
    explicit KeyboardWindow(EkEdit& owner) : EkWindow(&owner, {}, Translate(u"Keyboard")) {
        WindowData& data = GetWindow();
        data.moveToScreenCenter = data.autoSaveState = data.captionMovesWindow = false;
        // A click elsewhere takes the focus away and so closes the window.
        data.menuWindow = data.closeOnFocusLoss = true;
        SetCaptionType(EkCaptionType::None);

        // Made without a keyboard button, so no second keyboard can be opened from this one.
        edit = new EkEdit(this, u"Edit");
        owner.CopyStateTo(*edit);
        (new EkLayoutTop(this))->AddControl(*edit);
        auto* const close = new EkButton(this, u"Close", EkButton::Close);
        close->tabStop = false;
        (new EkLayoutBottom(this))->AddControl(*close);
        // Tab and Enter are offered for several lines only, since a single line has no use for a
        // line feed.
        auto* const keys = new EkKeyboardControl(this, u"Keyboard", owner.GetFilter(), owner.IsMultiLine());
        keys->target = edit;
        SetClientControl(keys);
    }

    EkEdit* edit;
};

} // namespace

void EkEdit::AddKeyboardButton() {
    // SetReadOnly hides this button while the edit can't be changed.
    keyboardButton = new EkButton(this, u"Key", EkContentDataRef::ConstructImage(&GetMark(EkMark::Keyboard)));
    keyboardButton->SetControlType(EkControlType::NoBackground);
    keyboardButton->tabStop = false;
    keyboardButton->useParentHelp = true;
    keyboardButton->OnClick.AddHandler(*this, &EkEdit::ShowKeyboard);
    (new EkLayoutRight(this))->AddControl(*keyboardButton);
}

void EkEdit::ShowKeyboard() {
    auto window = std::make_unique<KeyboardWindow>(*this);
    // Must come before the next line, which needs the width that the layout gives.
    window->PrepareWindowLayout();
    // Centres the window over the edit, with both tops at the same height. A window of 600 over an
    // edit of 200 begins (600 - 200) / 2 = 200 to the left of it; a narrower one begins to the
    // right.
    const int overhang = (window->GetShownSize().x - GetShownSize().x) / 2;
    window->SetPositionOnScreen(GetScreenPosition() - EkPoint{overhang, 0});
    OpenDialog(
        std::move(window), *this, *this,
        [this](KeyboardWindow* closed, int) {
            // Without a window there is nothing to take over, and the edit stays as it was.
            if (!closed) return;
            closed->edit->CopyStateTo(*this);
            // CopyStateTo posts nothing, so the owner of the edit hears of the result here, once
            // for all that was typed.
            PostChangeEvent();
        },
        false)
        .edit->SetFocus();
}

// Each key changes this edit at once and posts its own change. The keys are laid out for the
// filter and the number of lines set now; a later SetFilter or SetMultiLine does not rebuild them.
EkKeyboardControl& EkEdit::CreateKeyboard(EkControl& dialog) {
    auto* const keyboard = new EkKeyboardControl(&dialog, u"Keyboard", *filter, multiLine);
    keyboard->target = this;
    return *keyboard;
}
