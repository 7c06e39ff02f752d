/*
 * Lets the user change an EkControlValue by choosing a step or by typing. ShowValueMenu formats
 * the steps once and opens a plain menu or, for many steps in named runs, a window with columns of
 * buttons; both lead to ChooseStep with the index of a step. EnterValue opens a text dialog for
 * the value or its maximum and gives an accepted text to EnterText. The answers arrive later
 * through callbacks, when the value may have changed.
 */
#include "controls/EkButton.h"
#include "controls/EkControlValue.h"
#include "controls/dialogs/EkEditTextDialog.h"
#include "controls/lists/EkMenu.h"
#include "controls/lists/EkWindowMenu.h"
#include "gui/EkLayoutSide.h"

// How a value is chosen or typed.

namespace {

// A button's result is this plus its step: step 3 closes the window with 103, and the callback
// takes the 100 off again. A smaller result becomes a negative step, which ChooseStep ignores.
constexpr int firstResult = 100; // beyond those of other buttons

// The word that steps of a group begin with, such as "Band". Empty for numbers and symbols.
EkString GetGroup(const EkString& text) {
    // Letters are those of ASCII. "Band 1" gives "Band", "Off" has no space and stays whole, and
    // "3 dB" gives an empty group.
    const bool isLetter =
        !text.IsEmpty() && ((text[0] >= 'A' && text[0] <= 'Z') || (text[0] >= 'a' && text[0] <= 'z'));
    return isLetter ? EkString(text.View().substr(0, text.View().find(u' '))) : EkString();
}

// Both vectors have one entry for a step, in the same order, so that an index is also the number
// of the step.
struct Steps {
    explicit Steps(const EkValue& value) {
        for (int i = 0; i < value.GetStepCount(); ++i) {
            texts.push_back(value.FormatStep(i));
            groups.push_back(GetGroup(texts.back()));
        }
    }

    // Two empty groups are equal here, which is why ContinuesGroup asks for a name first.
    bool HaveSameGroup(size_t a, size_t b) const { return CompareTextNoCase(groups[a], groups[b]) == 0; }
    // Looks at the step before, so i must be at least 1.
    bool ContinuesGroup(size_t i) const { return !groups[i].IsEmpty() && HaveSameGroup(i, i - 1); }
    // There are many, and five in a row belong together.
    bool AreGrouped() const {
        constexpr size_t many = 20, together = 5;
        // Length of the run that ends at the current step. "Band 1" to "Band 5" count it from 1 to
        // 5, which is enough; a step with another first word sets it back to 1. With fewer than 20
        // steps the loop doesn't start.
        size_t inGroup = 1;
        for (size_t i = 1; texts.size() >= many && i < texts.size(); ++i)
            if ((inGroup = ContinuesGroup(i) ? inGroup + 1 : 1) == together) return true;
        return false;
    }

    std::vector<EkString> texts, groups;
};

// Each group is a column; what stands alone shares one.
void AddColumns(EkWindow& window, const Steps& steps) {
    EkLayout* column = new EkLayoutLeft(&window);
    bool isGroup = true;
    for (size_t i = 0; i < steps.texts.size(); ++i) {
        if (i > 0 && steps.ContinuesGroup(i)) {
            isGroup = true;
        } else if (i > 0 && (isGroup || (i + 1 < steps.texts.size() && steps.HaveSameGroup(i, i + 1)))) {
            // A column begins after a run has ended or where the next step has the same group, so
            // that a run starts at the top. Off, Band 1, Band 2, Max, Custom become three columns:
            // Off, then both bands, then Max and Custom.
            column = new EkLayoutLeft(&window);
            isGroup = false;
        }
        auto* const button = new EkButton(&window, EkString::FromInteger(int64_t(i)), steps.texts[i]);
        button->modalValue = EkModalValue(firstResult + int(i));
        column->AddControl(*button);
    }
}

} // namespace

void EkControlValue::ChooseStep(int step) {
    // The menu may have been open for a while, so the steps are checked again. Results that belong
    // to no step end here too.
    if (!HasSteps() || step < 0 || step >= value->GetStepCount()) return;
    value->SetStep(step);
    OnChanged();
    Refresh();
}

void EkControlValue::ShowValueMenu() {
    if (!HasSteps() || !menuAllowed) return;
    const Steps steps(*value);
    if (!steps.AreGrouped()) {
        auto menu = std::make_unique<EkMenu>();
        // The distance to the first text is the step's index. This needs the reference: a copy
        // would have an address outside the vector.
        for (const EkString& text : steps.texts) menu->AddItem(text, int(&text - steps.texts.data()));
        menu->GetList().SetCurrentItem(value->GetStep());
        return OpenMenu(std::move(menu), *this, *this, [this](int step) { ChooseStep(step); });
    }
    auto window = std::make_unique<EkWindowMenu>(this, GetId() + u"Menu");
    AddColumns(*window, steps);
    PlaceMenu(*window, GetMenuPlace(*this));
    OpenDialog(std::move(window), *this, *this,
               [this](EkWindowMenu*, int result) { ChooseStep(result - firstResult); });
}

void EkControlValue::EnterValue(bool ofMaximum) {
    const EkValue* const entered = Choose(ofMaximum);
    if (!entered) return;
    // At most one entry is open for this control, so the old one goes before the new one takes its
    // place in the member.
    if (entry) entry->Close(); // nobody hears its answer any more
    const EkString prompt =
        Translate(ofMaximum ? EkString(u"Enter new maximum value") : EkString(u"Enter new value"));
    // The false at the end stands where AskForText passes its blocks option: the window stays
    // usable meanwhile, which is how a second call can find an entry still open.
    entry = OpenDialog(
        std::make_unique<EkEditTextDialog>(*this, prompt, entered->GetText(),
                                           TextEntryOptions{.filter = &entered->GetCharFilter()}),
        *this, *this,
        [this, ofMaximum](EkEditTextDialog* dialog, int result) {
            // Any end but Ok leaves the value as it was. The captured flag sends the text to the
            // same value, or maximum, that the dialog was opened for.
            if (dialog && result == int(EkModalValue::Ok)) EnterText(dialog->GetText(), ofMaximum);
        },
        false);
}
