/*
 * Puts a row of buttons into a container, one for each macro of the plug-in, with a slider and a
 * switch inside, and runs their learn menu and editor windows. CreateMultiParameterButtons builds
 * them; until then the refresh methods skip the empty rows. What is shown is read from
 * plugin.macros again at each refresh, and learning, finishing and reordering change the macros
 * under the settings lock before a refresh is started. Changed handles a single parameter,
 * Actualise everything at once.
 */
#include "editor/MacroControls.h"

#include "controls/EkButton.h"
#include "controls/EkTracker.h"
#include "controls/lists/EkMenu.h"
#include "editor/ParameterBindings.h"
#include "editor/windows/MultiParameterEditor.h"
#include "foundation/Translate.h"
#include "gui/EkLayoutSide.h"
#include "gui/EkLayoutSwitch.h"
#include "gui/EkPanel.h"

namespace {

// From FirstPlace on, the number carries the target place: 23 means place 3, which the menu shows
// as Multiparameter 4. Other commands have to stay below 20.
enum Command { Learn, ClearAndLearn, AttachController = 10, FirstPlace = 20 };

bool IsSwitch(EkMultiParameterMode mode) {
    return mode == EkMultiParameterMode::Switch || mode == EkMultiParameterMode::Trigger;
}

EkContentDataRef MakeEnableIcon(uint8_t alpha) {
    EkContentDataRef content = EkContentDataRef::ConstructImage(EkStdIcon::Enable);
    content->imageAlpha = alpha;
    return content;
}

} // namespace

void MacroControls::CreateMultiParameterButtons(EkControl& container, ParameterBindings& bindings) {
    auto* const row = new EkLayoutTop(&container);
    for (int i = 0; i < Plugin::MacroCount; ++i) AddButton(container, *row, i, bindings);
    ActualiseMultiParameterButtons();
}

void MacroControls::AddButton(EkControl& container, EkLayout& row, int index, ParameterBindings& bindings) {
    Row& made = rows[index];
    EkMultiParameter& macro = plugin.macros[index];
    // Kept so that Changed can match a parameter number to its macro without a search.
    made.parameter = plugin.FindParameter(macro.value);

    auto* const button = new EkButton(&container, u"multiparam" + EkString::FromInteger(index));
    made.button = button;
    // All these buttons carry the same help text, so just the first one goes into the
    // documentation.
    button->inHelpDocumentation = index == 0;
    button->SetHelp(
        Translate(u"<name>Multiparameter button</name> displays settings of the multiparameter. <p>The right "
                  u"mouse button or "
                  u"the pencil button opens the learn menu. <reference>Learn</reference> starts recording, "
                  u"<reference>Clear & learn</reference> first removes all linked parameters. Every "
                  u"parameter that you touch "
                  u"then is linked, together with the range in which you have moved it. Click on the button "
                  u"to end learning."));
    button->OnClick.AddHandler(*this, [this, index] { OpenMultiParameterEditor(index); });
    button->OnRightClick.AddHandler(*this, [this, index, button] { ShowLearnMenu(index, *button); });
    row.AddControl(*button);

    auto* const pencil = new EkButton(button, u"Menu", EkContentDataRef::ConstructImage(EkStdIcon::Pencil));
    pencil->SetButtonBackground(false);
    pencil->inHelpDocumentation = index == 0;
    pencil->SetHelp(Translate(u"<name><img icon=Pencil> button</name> shows <reference>smart "
                              u"learn</reference> menu. A click with the right "
                              u"mouse button on the multiparameter does the same. <p>In smart learn mode the "
                              u"multiparameter does not work, "
                              u"but records your actions: when you change a parameter, it is linked and the "
                              u"interval that you set is "
                              u"recorded. Move a frequency slider from 1 Hz to 10 Hz for example, and the "
                              u"multiparameter will control that "
                              u"frequency between 1 Hz and 10 Hz. <p>You can also reorder multiparameters, "
                              u"which is useful for active "
                              u"presets. Links between multiparameters are not preserved by that."));
    for (auto* const click : {&pencil->OnClick, &pencil->OnRightClick})
        click->AddHandler(*this, [this, index, pencil] { ShowLearnMenu(index, *pencil); });
    (new EkLayoutRight(button))->AddControl(*pencil);

    auto* const editors = new EkContainer(button, u"Editors");
    (new EkLayoutBottom(button))->AddControl(*editors);
    auto* const pages = new EkLayoutSwitch(editors);
    auto value = std::make_unique<EkValueNumber<double>>(&macro.value.real, 0, 1, macro.value.unit);
    // Taken before the move below empties the pointer; ActualiseMultiParameterButtons needs it to
    // set the default value.
    made.value = value.get();
    auto* const slider = new EkTracker(editors, u"value", std::move(value));
    made.slider = slider;
    slider->layoutRatio.y = 100;
    bindings.Bind(*slider, macro.value);
    pages->AddControl(*slider);

    auto* const switchButton = new EkButton(editors, u"switch", MakeEnableIcon(127));
    made.switchButton = switchButton;
    switchButton->SetSwitchedContent(MakeEnableIcon(255));
    switchButton->enableSaveState = false;
    switchButton->switchable = true;
    // The button shows a copy, not the parameter itself, so isOn has to be worked out anew in
    // UpdateMultiParameterControls when the value changes.
    switchButton->SetSwitchedBinding(&made.isOn);
    // The refresh after Toggle puts isOn back to false for a trigger, so that its button does not
    // stay lit.
    switchButton->OnClick.AddHandler(*this, [this, index] {
        Toggle(plugin, plugin.macros[index]);
        UpdateMultiParameterControls(index);
    });
    pages->AddControl(*switchButton);
}

void MacroControls::ActualiseMultiParameterButtons() {
    for (int i = 0; i < Plugin::MacroCount; ++i) {
        if (!rows[i].button) continue;
        const bool learns = plugin.macros[i].IsLearning();
        const MacroSettings settings = plugin.macros[i].GetSettings();
        // REC while learning, then the macro's name, then a number counted from 1: index 0 without
        // a name gives Multiparameter 1.
        EkString text = learns ? EkString(u"REC") : settings.name;
        if (text.IsEmpty()) text = Translate(u"Multiparameter") + u" " + EkString::FromInteger(i + 1);
        EkContentDataRef caption = EkContentDataRef::ConstructText(text);
        if (learns) caption->font = int(EkStdFont::Bold);
        rows[i].button->SetContent(caption);

        // Both controls exist for each macro and the mode decides which of them is seen, so a
        // change of mode needs no rebuilding.
        const bool isSwitch = IsSwitch(settings.mode);
        rows[i].value->defaultValue = settings.defaultValue;
        rows[i].slider->SetVisible(!isSwitch);
        rows[i].switchButton->SetVisible(isSwitch);
        UpdateMultiParameterControls(i);
    }
}

void MacroControls::UpdateMultiParameterControls(int index) {
    Row& row = rows[index];
    if (!row.button) return;
    row.isOn = IsOn(plugin.macros[index]);
    row.switchButton->Invalidate();
    row.slider->Actualise();
}

void MacroControls::Changed(int parameter) {
    // Just the visible switches are refreshed here, since their isOn is a copy; the sliders are
    // tied to the parameter through the bindings.
    for (int i = 0; i < Plugin::MacroCount; ++i)
        if (rows[i].parameter == parameter && rows[i].switchButton && rows[i].switchButton->IsVisible())
            UpdateMultiParameterControls(i);
    // Open windows hear of all parameters, not just of the macros' own values.
    for (int i = 0; i < Plugin::MacroCount; ++i)
        if (auto* const window = GetWindow(i)) window->Changed(parameter);
}

void MacroControls::Actualise() {
    ActualiseMultiParameterButtons();
    for (int i = 0; i < Plugin::MacroCount; ++i)
        if (auto* const window = GetWindow(i)) window->Reload();
}

MultiParameterEditor* MacroControls::GetWindow(int index) const {
    // The cast is unchecked: windows may hold nothing but what OpenMultiParameterEditor puts
    // there.
    return static_cast<MultiParameterEditor*>(windows[index].Get());
}

void MacroControls::Close() {
    for (int i = 0; i < Plugin::MacroCount; ++i) {
        // Ends a recording, too, or the macro would go on learning after the windows are gone.
        FinishLearning(i);
        if (windows[i]) windows[i]->Close();
    }
}

// ---- What the buttons do ----

void MacroControls::OpenMultiParameterEditor(int index) {
    // While the macro learns, a click means stop, as the help text promises.
    if (plugin.macros[index].IsLearning()) return FinishLearning(index);
    if (windows[index]) windows[index]->Close();
    windows[index] = &OpenDialog(
        std::make_unique<MultiParameterEditor>(editor, plugin, index), editor, *this,
        [](MultiParameterEditor*, int) {}, false);
    // An edit in the window can change name or mode, and with them the caption and the visible
    // control.
    windows[index]->OnChange.AddHandler(*this, &MacroControls::ActualiseMultiParameterButtons);
}

// A trigger is never on, whatever its value; a switch is on from 0.5 upwards.
bool MacroControls::IsOn(const EkMultiParameter& macro) {
    return macro.GetSettings().mode != EkMultiParameterMode::Trigger && macro.value.GetValue() >= 0.5;
}

void MacroControls::Toggle(Plugin& plugin, EkMultiParameter& macro) {
    // A switch at 0.7 counts as on and goes to 0, one at 0.2 goes to 1. A trigger counts as off,
    // so each click sets 1 again.
    macro.value.SetValue(!IsOn(macro));
    plugin.OnRecordEdited(macro.value);
}

void MacroControls::ShowLearnMenu(int index, EkControl& control) {
    if (plugin.macros[index].IsLearning()) return FinishLearning(index);
    auto menu = std::make_unique<EkMenu>();
    const auto add = [&](const EkString& title, const EkString& help, EkStdIcon icon,
                         int command) -> EkMenuItem& {
        return menu->AddItem(std::make_unique<EkMenuItem>(Translate(title), Translate(help), icon, command));
    };
    add(u"Learn", u"Records any parameters including ranges.", EkStdIcon::Pencil, Learn);
    add(u"Clear & Learn", u"Clears current parameters and then records parameters.", EkStdIcon::Pencil,
        ClearAndLearn);
    add(u"Attach MIDI controller", u"Opens MIDI settings, selects a free parameter and activates MIDI learn.",
        EkStdIcon::Process, AttachController);
    menu->AddSeparator();
    // The macro's own place is listed but disabled, so the entries stay in line with the places.
    for (int i = 0; i < Plugin::MacroCount; ++i)
        menu->AddItem(Translate(u"Reorder -> Multiparameter") + u" " + EkString::FromInteger(i + 1),
                      FirstPlace + i, EkStdIcon::Process)
            .enabled = i != index;
    OpenMenu(std::move(menu), control, *this,
             [this, index](int command) { ExecuteMenuCommand(index, command); });
}

void MacroControls::ExecuteMenuCommand(int index, int command) {
    switch (command) {
    case Learn:
        return StartLearning(index, EkMultiParameter::Learning::AddLinks);
    case ClearAndLearn:
        return StartLearning(index, EkMultiParameter::Learning::ReplaceLinks);
    case AttachController:
        return attachController(index);
    default:
        if (command >= FirstPlace) Reorder(index, command - FirstPlace);
    }
}

void MacroControls::StartLearning(int index, EkMultiParameter::Learning kind) {
    if (windows[index]) windows[index]->Close();
    {
        EkSynchronizerGuard guard(plugin.settingsLock);
        plugin.macros[index].StartLearning(kind);
    }
    ActualiseMultiParameterButtons();
}

void MacroControls::FinishLearning(int index) {
    // Close calls this for all macros, also for those that are not learning.
    if (!plugin.macros[index].IsLearning()) return;
    {
        EkSynchronizerGuard guard(plugin.settingsLock);
        plugin.macros[index].FinishLearning();
    }
    ActualiseMultiParameterButtons();
}

void MacroControls::Reorder(int from, int to) {
    {
        EkSynchronizerGuard guard(plugin.settingsLock);
        std::vector<MacroSettings> macros;
        // All settings are copied out first, since Load would overwrite those still to be read.
        for (const EkMultiParameter& macro : plugin.macros) macros.push_back(macro.GetSettings());
        MacroSettings moved = std::move(macros[size_t(from)]);
        macros.erase(macros.begin() + from);
        // The target is the final place, in both directions. With A B C D, from 0 to 2 gives B C D
        // and then B C A D; from 3 to 1 gives A B C and then A D B C.
        macros.insert(macros.begin() + to, std::move(moved));
        for (size_t i = 0; i < macros.size(); ++i) plugin.macros[i].Load(macros[i]);
    }
    // Every macro from one place to the other may have got other settings, so the whole state and
    // all parameters are announced, after the lock is released.
    plugin.NeedUpdateEditor(EditorChange::State);
    plugin.SendAllParametersToHost();
}
