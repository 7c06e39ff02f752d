/*
 * Shows and edits one of the plug-in's macros: its name, mode and switch time, and the links to
 * the parameters it moves. The macro holds the truth, while controls such as the mode and the
 * range work on the copies settings and link. An edit therefore has to reach the macro before
 * ShowLink, RebuildContents or UpdateModeControls read the copies anew. Edit changes the macro
 * under the plug-in's settings lock; EditAndRebuild also informs the host and rebuilds the list
 * when the links themselves change. Changed takes the opposite way and brings moved parameters
 * into the controls.
 */
#include "editor/windows/MultiParameterEditor.h"

#include "controls/EkButton.h"
#include "controls/EkCheckBox.h"
#include "controls/EkEdit.h"
#include "controls/EkSwitcher.h"
#include "controls/EkTracker.h"
#include "controls/ValueRows.h"
#include "controls/dialogs/Dialogs.h"
#include "editor/windows/ParameterSelector.h"
#include "graphs/envelopes/EkEnvelopeEditorControl.h"
#include "gui/EkCaptionButton.h"
#include "gui/EkClipboard.h"
#include "gui/EkLayoutGrid.h"
#include "gui/EkLayoutSide.h"
#include "gui/EkLayoutSwitch.h"
#include "gui/EkPanel.h"
#include "io/EkStoreContext.h"
#include "values/EkValueList.h"
#include "values/EkValueNumber.h"
#include "values/EkValueScalePower.h"

namespace {

using Mapping = EkMultiParameter::Mapping;

// The macro prefix ends with a space because a number follows it in the parameters' names.
constexpr std::u16string_view clipboardRoot = u"MultiParameter", macroPrefix = u"MultiParameter ";

uint32_t GetClipboardFormat() { return RegisterNamedClipboardFormat(u"HarvonelMultiParameter"); }

EkContentDataRef Text(const EkString& text) { return EkContentDataRef::ConstructText(text); }

// Only a match at the very beginning counts, whatever its case; the prefix further on in a name
// makes no macro.
bool IsMacro(const EkString& parameterName) { return parameterName.FindNoCase(macroPrefix) == 0; }

// Whose texts a link's values have. Macros could ask each other for ever, so theirs are percents.
int FindTextParameter(const EkAudioPluginAutomation& parameters, const EkString& name) {
    // The result is -1 for a link without a parameter and for one that moves a macro.
    return name.IsEmpty() || IsMacro(name) ? -1 : parameters.FindParameterByOldName(name);
}

} // namespace

// The index counts from 0 and the texts from 1, so index 0 opens "MultiParameterEditor1". It also
// picks the macro, so it has to be a valid index into plugin.macros.
MultiParameterEditor::MultiParameterEditor(EkControl& owner, Plugin& plugin, int index)
    : EkWindow(&owner, u"MultiParameterEditor" + EkString::FromInteger(index + 1),
               Translate(u"Multiparameter") + u" " + EkString::FromInteger(index + 1), true),
      plugin(plugin),
      index(index),
      macro(plugin.macros[index]),
      settings(macro.GetSettings()) {
    saveSubcontrolState = false; // it shows the project's settings
    minimalClientSize.x = 700;
    SetHelp(plugin.surroundings.LoadDocumentation(u"FMultiParameter"));
    const auto addCaption = [&](EkString id, EkStdIcon icon, void (MultiParameterEditor::*click)()) {
        auto button =
            std::make_unique<EkCaptionButton>(std::move(id), EkContentDataRef::ConstructImage(icon));
        button->OnClick.AddHandler(*this, click);
        AddCaptionButton(std::move(button));
    };
    addCaption(u"Copy", EkStdIcon::ClipboardCopy, &MultiParameterEditor::OnCopy);
    addCaption(u"Paste", EkStdIcon::ClipboardPaste, &MultiParameterEditor::OnPaste);

    auto* const global = new EkContainer(this, u"global");
    (new EkLayoutTop(this))->AddControl(*global);
    CreateSettings(*global);
    new EkLayoutOccupyBorder(global, {0, 4});
    auto* const panel = new EkPanel(this, u"MultiParamParameters");
    panel->SetCaption(Translate(u"Parameters"), EkCaptionType::Normal);
    SetClientControl(panel);
    CreateLinks(*panel);
    // These two fill and enable controls from the settings and from the links, so both groups have
    // to exist by now.
    RebuildContents();
    UpdateModeControls();
}

// ---- What the macro is ----

void MultiParameterEditor::CreateSettings(EkControl& area) {
    // Spans are counted in these four columns. The two buttons without labels take two each, which
    // makes one full row.
    auto* const grid = new EkLayoutGrid(&area, 4);
    const auto add = [&](EkControl& control, const EkString& label, const EkString& help, int span = 1) {
        control.enableSaveState = false;
        control.SetHelp(Translate(help));
        if (label.IsEmpty())
            grid->AddControl(control);
        else
            area.AddLabel(Text(Translate(label)), control);
        if (span > 1) grid->SetColumnSpan(control, span, true);
    };
    // One handler serves both text fields and writes both in a single Edit, whichever has changed.
    // It reads group as well as name, so it must not run before both fields have been made.
    const auto onTexts = [this] {
        settings.name = name->GetText();
        settings.group = group->GetText();
        Edit([this](MacroSettings& edited) {
            edited.name = settings.name;
            edited.group = settings.group;
        });
    };
    name = new EkEdit(&area, u"Name", settings.name);
    name->OnChange.AddHandler(*this, onTexts);
    add(*name, u"Name",
        u"<name>Name</name> specifies name of the parameter, which is shown on the multiparameter button. "
        u"<p>With a name "
        u"the multiparameter is also a parameter of the active presets. When the name begins with '*', it is "
        u"hidden "
        u"there, which is useful for internal multiparameters.");
    group = new EkEdit(&area, u"Group", settings.group);
    group->OnChange.AddHandler(*this, onTexts);
    add(*group, u"Group",
        u"<name>Group</name> can be used to put some multiparameters into the same group, which results in "
        u"placing "
        u"them in the same panel on the active preset editor.");

    // The switcher writes straight into settings.mode. That is only the copy, so the handler still
    // has to pass the change on to the macro.
    mode =
        new EkSwitcher(&area, u"Mode", std::make_unique<EkValueEnum<EkMultiParameterMode>>(&settings.mode));
    mode->OnChange.AddHandler(*this, [this] {
        // This has to come first: UpdateModeControls reads settings from the macro again and would
        // otherwise bring back the former mode.
        TakeSetting(&MacroSettings::mode);
        UpdateModeControls();
    });
    add(*mode, u"Mode",
        u"<name>Mode</name> controls the behaviour of the multiparameter. <p><value>Normal</value> works "
        u"like a "
        u"slider. <p><value>Switch</value> replaces the slider by a button with two states: when it is "
        u"pressed, the "
        u"value moves from 0% to 100% over the switch time, and back when it is released. "
        u"<p><value>Trigger</value> "
        u"has a button with one state: the value goes to 100% and back by itself. <p><value>Banks</value> "
        u"keeps a "
        u"value of each parameter in each bank and moves between them.");
    valueMode = new EkSwitcher(&area, u"ValueMode",
                               std::make_unique<EkValueEnum<EkMultiParameterValueMode>>(&settings.valueMode));
    valueMode->OnChange.AddHandler(*this, [this] { TakeSetting(&MacroSettings::valueMode); });
    add(*valueMode, u"Value mode",
        u"<name>Value mode</name> controls units displayed on the multiparameter. <value>Percents</value> "
        u"shows 0% to "
        u"100%. <value>By first parameter</value> shows the current value of the first linked parameter, "
        u"which is "
        u"useful for a gain for example.");

    // Unlike the mode, this number belongs to a parameter of the macro itself and not to the copy
    // in settings. That is why it is tied through bindings, which Changed also notifies, and not
    // through TakeSetting.
    auto time = std::make_unique<EkValueNumber<double>>(&macro.switchTime.real, 0, 60, &EkUnits::TimeMs);
    time->defaultValue = macro.switchTime.defaultValue;
    time->increment = 0.001;
    time->maximumIncrement = 0.01;
    switchTime = new EkTracker(&area, u"SwitchTime", std::make_unique<EkValueScalePower<2>>(std::move(time)));
    add(*switchTime, u"Switch time",
        u"<name>Switch time</name> defines time needed to switch from the minimum value to the maximum one, "
        u"or "
        u"conversely. It is used only in <value>switch</value> and <value>trigger</value> modes.",
        3);
    bindings.Bind(*switchTime, macro.switchTime);

    auto* const setDefault = new EkButton(&area, u"SetDefault", Translate(u"Set current value as defaut"));
    // The value is read from the settings that are being edited. The copy in this window may be
    // behind, since a move of the macro's value does not refresh it.
    setDefault->OnClick.AddHandler(
        *this, [this] { Edit([](MacroSettings& edited) { edited.defaultValue = edited.value; }); });
    add(*setDefault, {},
        u"<name>Set current value as defaut</name> stores current value as default one for the "
        u"multiparameter.",
        2);
    auto* const information =
        new EkButton(&area, u"Info", Translate(u"Edit information about the multiparameter"));
    information->OnClick.AddHandler(*this, &MultiParameterEditor::OnEditInfo);
    add(*information, {}, {}, 2);
}

void MultiParameterEditor::OnEditInfo() {
    // The present information is the text to start from. The answer arrives in the callback, which
    // updates the copy first and then hands over that one field.
    AskForText(EkString(), settings.information, *this,
               {.caption = Translate(u"Specify multiparameter information"), .isMultiLine = true}, *this,
               [this](const EkString& text) {
                   settings.information = text;
                   TakeSetting(&MacroSettings::information);
               });
}

// ---- What it moves ----

EkButton& MultiParameterEditor::AddButton(EkControl& parent, EkLayout& layout, EkString id,
                                          EkContentDataRef content, const EkString& help,
                                          std::function<void()> click) {
    auto* const button = new EkButton(&parent, std::move(id), std::move(content));
    button->SetHelp(Translate(help));
    button->OnClick.AddHandler(*this, std::move(click));
    layout.AddControl(*button);
    return *button;
}

// Builds the list of links on the left, and beside it the button for the target parameter above
// two pages, one for banks and one for the other modes. Everything on the right concerns the
// selected link.
void MultiParameterEditor::CreateLinks(EkControl& panel) {
    panel.minimalClientSize.x = 150;
    list = new EkStringListBox(&panel, u"List");
    list->itemChecks = true;
    // The rows are made from the macro in RebuildContents.
    list->savesItems = false;
    list->minimalClientSize.x = 250;
    (new EkLayoutLeft(&panel))->AddControl(*list);
    list->OnSelectionChange.AddHandler(*this, [this] {
        // Without a current row the first link counts as selected, so selected does not become
        // negative here.
        selected = std::max(list->GetCurrentItem(), 0);
        ShowLink();
    });
    // Acts on selected, just as the parameter button does, and so relies on the selection handler
    // having stored the row.
    list->OnDoubleClick.AddHandler(*this, &MultiParameterEditor::OnParameterChosen);
    // The row whose check was clicked need not be the selected one. Its own index is therefore
    // looked up, and the macro is edited directly instead of through link.
    list->OnItemCheck.AddHandler(*this, [this](EkOnItemParams<EkStringListBoxItem*>& checked) {
        const int row = list->GetIndex(checked.item);
        if (row < 0) return;
        const bool isOn = checked.item->check != EkCheckBoxState::Off;
        // Rows and links share their order. Should the two ever differ in number, at() throws
        // instead of writing past the end.
        Edit([&](MacroSettings& edited) { edited.links.at(size_t(row)).enabled = isOn; });
    });
    auto* const tools = new EkLayoutTop(list);
    AddButton(*list, *tools, u"add", EkContentDataRef::ConstructImage(EkStdIcon::Add),
              u"<name><img icon=add> button</name> adds a parameter to the list of controlled parameters. "
              u"You can do "
              u"the same by learning: click on the multiparameter button with the right mouse button.",
              [this] { AddLink(); });
    AddButton(
        *list, *tools, u"delete", EkContentDataRef::ConstructImage(EkStdIcon::Delete),
        u"<name><img icon=delete> button</name> deletes the selected parameter from the list of controlled "
        u"parameters.",
        [this] { DeleteLink(); });

    new EkLayoutGrid(&panel, 2);
    parameter = new EkButton(&panel, u"Parameter");
    parameter->SetHelp(
        Translate(u"<name>Parameter</name> defines target parameter being controlled. The set contains "
                  u"all automatable parameters."));
    parameter->OnClick.AddHandler(*this, &MultiParameterEditor::OnParameterChosen);
    panel.AddLabel(Text(Translate(u"Parameter")), *parameter);

    // Both pages are built once and kept; UpdateModeControls decides which of them is visible.
    pages = new EkLayoutSwitch(&panel);
    normalPage = new EkContainer(&panel, u"Normal");
    pages->AddControl(*normalPage);
    CreateNormalPage(*normalPage);
    bankPage = new EkContainer(&panel, u"Bank");
    pages->AddControl(*bankPage);
    CreateBankPage(*bankPage);
}

void MultiParameterEditor::CreateNormalPage(EkControl& page) {
    page.minimalClientSize.x = 450; // three knobs with their texts
    // The controls of this page keep pointers to fields of link. Selecting another row therefore
    // assigns new contents to the same object, and link must not be replaced by another one.
    rangeMode =
        new EkSwitcher(&page, u"RangeMode", std::make_unique<EkValueEnum<EkRangeMode>>(&link.rangeMode));
    rangeMode->SetHelp(
        Translate(u"<name>Range mode</name> defines how the parameter range is deduced. <p><value>Up and "
                  u"down</value> uses the "
                  u"value as the centre of the interval, which is compressed if needed. With value 10% and "
                  u"range 100% it is 0% "
                  u"to 20%. <p><value>Full range</value> keeps the size of the interval, so the value may "
                  u"not be its centre. "
                  u"With value 10% and range 50% it is 0% to 50%, with value 50% it is 25% to 75%. "
                  u"<p><value>Up only</value> "
                  u"and <value>Down only</value> go from the value in one direction. With value 10% and "
                  u"range 50% up only gives "
                  u"10% to 60%. <p><value>Interval</value> goes between the value and the maximal value."));
    rangeMode->OnChange.AddHandler(*this, [this] {
        // The macro has to know the new mode before ShowLink, which reads link back from it and
        // then enables either the maximal value or the depth.
        TakeFromLink(&MacroLinkSettings::rangeMode);
        ShowLink();
    });
    page.AddLabel(Text(Translate(u"Range mode")), *rangeMode);

    if (plugin.GetEditorMode() != EkEditorMode::Sliders) new EkLayoutGrid(&page, 6);
    AddLinkValue(page, value, u"Value", u"Value", link.value, &MacroLinkPositions::value, &Mapping::value,
                 linkUnit, u"<name>Value</name> defines center value of the modulation.");
    AddLinkValue(
        page, maximalValue, u"Maximal value", u"MaxValue", link.maxValue, &MacroLinkPositions::maxValue,
        &Mapping::maxValue, linkUnit,
        u"<name>Maximal value</name> defines limit when <reference>interval mode</reference> is being used.");
    AddLinkValue(
        page, depth, u"Depth", u"Depth", link.range, &MacroLinkPositions::range, &Mapping::range,
        EkUnits::Percents,
        u"<name>Depth</name> defines modulation range, size of the interval from which the values are used. "
        u"Higher depth causes higher modulation and more audible effect.");

    auto* const boxes = new EkLayoutTop(&page);
    const auto addBox = [&](EkString id, const EkString& text, bool* state, const EkString& help) {
        auto* const box = new EkCheckBox(&page, std::move(id), Translate(text), state);
        box->SetHelp(Translate(help));
        boxes->AddControl(*box);
        return box;
    };
    invert =
        addBox(u"Invert", u"Invert", &link.invert,
               u"<name>Invert</name> checkbox inverts the modulator shape, so minimum becomes maximum etc.");
    // No other control depends on this box, so ShowLink is not needed, unlike for the next one,
    // which decides whether the range can be edited.
    invert->OnChange.AddHandler(*this, [this] { TakeFromLink(&MacroLinkSettings::invert); });
    useFirstRange =
        addBox(u"UseFirstRange", u"Use first parameter's range", &link.useFirstRange,
               u"<name>Use first parameter's range</name> makes the parameter use the same range as the "
               u"first parameter "
               u"in the list. This is useful to control the range of several parameters at once.");
    useFirstRange->OnChange.AddHandler(*this, [this] {
        TakeFromLink(&MacroLinkSettings::useFirstRange);
        ShowLink();
    });

    shape = new EkEnvelopeEditorControl(&page, u"Shape");
    shape->SetControlType(EkControlType::Panel);
    shape->SetCaption(Translate(u"Shape"), EkCaptionType::Small);
    shape->SetHelp(Translate(u"<name>Shape graph</name> lets you tweak the shape of the curve used to "
                             u"control selected parameter. X axis "
                             u"shows the original values, Y axis defines the results. Note that this takes "
                             u"some CPU, therefore you have to "
                             u"enable it using the <img icon=enable> button in the caption."));
    shape->OnChange.AddHandler(*this, [this] {
        // The graph edits an envelope of its own, so the result is first brought into link, from
        // where the field is taken.
        link.shape = shape->GetEnvelope();
        TakeFromLink(&MacroLinkSettings::shape);
    });
    auto enable = std::make_unique<EkCaptionButton>(
        EkString(u"ShapeEnabled"), EkContentDataRef::ConstructImage(EkStdIcon::Enable), &link.shapeEnabled);
    enable->OnClick.AddHandler(*this, [this] {
        TakeFromLink(&MacroLinkSettings::shapeEnabled);
        ShowLink();
    });
    shape->AddCaptionButton(std::move(enable));
    (new EkLayoutVertical(&page))->AddControl(*shape);
}

// The host automates the numbers of the first links, so it hears of each edit.
void MultiParameterEditor::AddLinkValue(EkControl& page, EkControlValue*& control, const EkString& label,
                                        EkString id, double& position, double MacroLinkPositions::*field,
                                        EkPluginParameter Mapping::*record, const EkUnit& unit,
                                        const EkString& help) {
    // The position, the field and the record have to name the same quantity: for the depth they
    // are link.range, MacroLinkPositions::range and Mapping::range. The first is what the control
    // edits, the second what is stored in the macro, the third what the host knows. Positions run
    // from 0 to 1, and the unit affects only how they are shown.
    control = &AddValueControl(page, ValueRow(plugin.GetEditorMode()), Text(Translate(label)), std::move(id),
                               std::make_unique<EkValueNumber<double>>(&position, 0, 1, &unit));
    control->SetHelp(Translate(help));
    control->OnChange.AddHandler(*this, [this, field, record] {
        // Stored first, so that the macro already has the number when the plug-in is told of the
        // edit.
        TakeFromLink(field);
        EkPluginParameter* const known = GetHostRecord(record);
        // A link beyond those the host knows has no record of its own, so the macro's value is
        // reported in its place.
        plugin.OnRecordEdited(known ? *known : macro.value);
    });
    // The start and the end of a gesture each look up the record by the selected link, so the
    // selection has to stay the same in between. Links without a record have nothing to announce.
    control->OnEdit.AddHandler(*this, [this, record](const EkOnItemParams<bool>& edit) {
        EkPluginParameter* const known = GetHostRecord(record);
        if (!known) return;
        const int parameter = plugin.FindParameter(*known);
        edit.item ? plugin.BeginEdit(parameter) : plugin.EndEdit(parameter);
    });
}

EkPluginParameter* MultiParameterEditor::GetHostRecord(EkPluginParameter Mapping::*record) {
    // Link and mapping share their index, and only the first HostLinks links have a mapping. The
    // cast turns a negative index into a huge one, which gives null as well.
    return size_t(selected) < EkMultiParameter::HostLinks ? &(macro.mappings[selected].*record) : nullptr;
}

// ---- Showing it ----

void MultiParameterEditor::Reload() {
    // The calls below do not touch the two text fields, so they are set here. This is the full
    // refresh for a macro that was replaced as a whole, as OnPaste does.
    name->SetText(macro.GetSettings().name);
    group->SetText(macro.GetSettings().group);
    RebuildContents();
    UpdateModeControls();
}

void MultiParameterEditor::RebuildContents() {
    EkLayoutStateGuard guard(*this);
    settings = macro.GetSettings();
    const int count = int(settings.links.size());
    // Needs at least one link, as clamp must not get an upper bound below the lower one;
    // DeleteLink keeps the last link for that. If the last of three was selected and deleted,
    // selected is still 2 and becomes 1 here.
    selected = std::clamp(selected, 0, count - 1);
    list->Clear();
    for (const MacroLinkSettings& each : settings.links) {
        auto row = std::make_unique<EkStringListBoxItem>(each.parameterName.IsEmpty() ? Translate(u"None")
                                                                                      : each.parameterName);
        row->check = each.enabled ? EkCheckBoxState::On : EkCheckBoxState::Off;
        list->AddItem(std::move(row));
    }
    list->SetCurrentItem(selected);
    // Banks hold a value for each parameter, so their controls have to follow the new set of
    // links.
    CreateBankValues();
    guard.Restore();
    ShowLink();
}

void MultiParameterEditor::ShowLink() {
    // Whatever was changed in settings or link but not yet stored in the macro is lost here.
    // Handlers therefore store first and call this afterwards.
    settings = macro.GetSettings();
    if (size_t(selected) >= settings.links.size()) return;
    link = settings.links[size_t(selected)];
    // Set before the controls are refreshed below, since it decides whose texts the values have.
    linkParameter = FindTextParameter(plugin, link.parameterName);
    parameter->SetContent(Text(link.parameterName.IsEmpty() ? Translate(u"None") : link.parameterName));

    // The first link always has a range of its own, since it is the one others can borrow. With
    // the third link selected and its box ticked, hasRange is false, and the value, the range
    // mode, the maximal value and the depth are all disabled.
    const bool isFirst = selected == 0, hasRange = isFirst || !link.useFirstRange,
               isInterval = link.rangeMode == EkRangeMode::Interval;
    useFirstRange->SetEnabled(!isFirst);
    value->SetEnabled(hasRange);
    rangeMode->SetEnabled(hasRange);
    // At most one of these two is enabled: an interval ends at the maximal value, the other modes
    // use the depth.
    maximalValue->SetEnabled(hasRange && isInterval);
    depth->SetEnabled(hasRange && !isInterval);
    shape->SetEnvelope(link.shape);
    shape->childrenEnabled = link.shapeEnabled;
    // The controls only hold pointers to the copies, so they do not notice the assignments above
    // and have to be told. The last one belongs to the bank page.
    for (EkControl* const control : std::initializer_list<EkControl*>{value, maximalValue, depth, rangeMode,
                                                                      invert, useFirstRange, interpolate})
        control->Actualise();
    list->GetParent()->Refresh();
    ShowBankPosition();
}

void MultiParameterEditor::UpdateModeControls() {
    EkLayoutStateGuard guard(*this);
    // Read again because this also runs after a paste, when the macro may have another mode.
    settings = macro.GetSettings();
    mode->Actualise();
    valueMode->Actualise();
    switchTime->SetEnabled(settings.mode == EkMultiParameterMode::Switch ||
                           settings.mode == EkMultiParameterMode::Trigger);
    const bool hasBanks = settings.mode == EkMultiParameterMode::Banks;
    if (hasBanks) {
        // The bank controls are brought up to date only when they are about to be seen. A switch
        // to Banks passes through here and so gets them anew.
        CreateBankValues();
        bankCount->Actualise();
        ShowBankPosition();
    }
    pages->ShowOnly(hasBanks ? bankPage : normalPage, false);
    guard.Restore();
    Refresh();
}

void MultiParameterEditor::Changed(int parameter) {
    // The switch time is handled here; the rest of the method deals with the parameters that are
    // not bound.
    bindings.Changed(parameter);
    // The macro's own value moves the position between the banks and belongs to none of the three
    // link controls.
    if (parameter == plugin.FindParameter(macro.value)) return ShowBankPosition();
    // Updates one number of link and its control when the moved parameter is its record. Only the
    // selected link is compared, as the others have no controls on show, and the rest of the copy
    // stays as it is.
    const auto show = [&](EkControlValue& control, double& position, EkPluginParameter Mapping::*record) {
        const EkPluginParameter* const known = GetHostRecord(record);
        if (!known || plugin.FindParameter(*known) != parameter) return;
        position = known->GetValue();
        control.Actualise();
    };
    show(*value, link.value, &Mapping::value);
    show(*maximalValue, link.maxValue, &Mapping::maxValue);
    show(*depth, link.range, &Mapping::range);
}

// ---- Changing it ----

void MultiParameterEditor::Edit(const Change& change) {
    {
        // The inner block ends the lock before the change event is posted. The change itself runs
        // with the lock held, so callers ask the user first and pass only the writing.
        const EkSynchronizerGuard guard(plugin.settingsLock);
        macro.Edit(change);
    }
    PostChangeEvent();
}

// Other links mean other numbers of those that the host automates.
void MultiParameterEditor::EditAndRebuild(const Change& change) {
    // The macro comes first, since the later steps depend on its new links. When the first of
    // three links is deleted, the second moves up to index 0, and the host's numbers for that
    // index then belong to another parameter.
    Edit(change);
    plugin.SendAllParametersToHost();
    RebuildContents();
}

void MultiParameterEditor::Choose(int present, std::function<void(const EkString& name)> done) {
    // Index 0 gives "MultiParameter 1 ". The space at the end matters: without it, the first macro
    // would also exclude the parameters of the tenth.
    const EkString own = EkString(macroPrefix) + EkString::FromInteger(index + 1) + u" ";
    // The selector deals in indices, but done gets the parameter's ID, because links refer to
    // parameters by name. Other macros are still offered as targets.
    ShowParameterSelector(
        plugin, present, *this, *this,
        [this, done = std::move(done)](int chosen) { done(plugin.GetParameterID(chosen)); },
        // It would move itself.
        [this, own](int offered) { return plugin.GetParameterID(offered).FindNoCase(own) != 0; });
}

// The parameter stays where it is until the macro moves.
static void SetParameter(MacroLinkSettings& link, const EkString& name,
                         const EkAudioPluginAutomation& parameters) {
    // A link that had no parameter is switched on by its first one. A link that already had one
    // keeps its state, so one that was switched off stays off.
    link.enabled |= link.parameterName.IsEmpty();
    link.parameterName = name;
    // For a name that is not found, the link keeps its former value.
    if (const int index = parameters.FindParameterByOldName(name); index >= 0)
        link.value = parameters.GetParameter(index);
}

void MultiParameterEditor::OnParameterChosen() {
    // The present parameter is where the selector starts, or -1 for none.
    const int present = link.parameterName.IsEmpty() ? -1 : plugin.FindParameterByOldName(link.parameterName);
    Choose(present, [this](const EkString& name) {
        EditAndRebuild([&](MacroSettings& edited) {
            // Checked against the macro's own links at the time of the answer, because they may
            // have changed since the selector was opened.
            if (size_t(selected) < edited.links.size())
                SetParameter(edited.links[size_t(selected)], name, plugin);
        });
    });
}

void MultiParameterEditor::AddLink() {
    Choose(-1, [this](const EkString& name) {
        EditAndRebuild([&](MacroSettings& edited) {
            // At the limit the links and the selection stay as they are.
            if (edited.links.size() >= MacroSettings::MaximumLinks) return;
            // A new macro has one without a parameter.
            if (edited.links.size() > 1 || !edited.links[0].parameterName.IsEmpty()) {
                // The new link goes right behind the selected one and becomes selected itself.
                // With one link and selected 0, the minimum of 1 and 1 inserts at the end; with
                // selected 2 of five, it goes to index 3. The bound keeps the position within the
                // list.
                selected = std::min(selected + 1, int(edited.links.size()));
                edited.links.emplace(edited.links.begin() + selected);
            }
            // This fills the link just inserted, or the empty one of a new macro, where selected
            // has not moved.
            SetParameter(edited.links[size_t(selected)], name, plugin);
        });
    });
}

void MultiParameterEditor::DeleteLink() {
    // Here the copy is good enough to tell the user. The change below tests the macro's links
    // again before erasing, and leaves selected alone, so the next link takes the place of the
    // deleted one.
    if (settings.links.size() < 2)
        return ShowInformationMessage(Translate(u"There must be at least one parameter for each modulator."),
                                      *this);
    EditAndRebuild([&](MacroSettings& edited) {
        if (edited.links.size() > 1 && size_t(selected) < edited.links.size())
            edited.links.erase(edited.links.begin() + selected);
    });
}

void MultiParameterEditor::OnCopy() {
    EkXMLItem element{EkString(clipboardRoot)};
    // One Store method serves both directions, and the context decides which; OnPaste calls it for
    // loading. What is copied comes from the macro and not from this window's copy.
    macro.GetSettings().Store(EkStoreContext::Saving(element));
    CopyXmlToClipboard(GetClipboardFormat(), element);
}

void MultiParameterEditor::OnPaste() {
    // Read into a separate object, so that a failure halfway leaves the macro as it was.
    MacroSettings pasted;
    try { // what is no macro changes nothing
        EkXMLItem element;
        PasteXmlFromClipboard(GetClipboardFormat(), element);
        pasted.Store(EkStoreContext::Loading(element));
    } catch (const EkException&) {
        return;
    }
    {
        // Held for the replacement alone. Parsing the clipboard is already done by then, and the
        // host and the controls are informed after the lock has ended.
        const EkSynchronizerGuard guard(plugin.settingsLock);
        macro.Load(pasted);
    }
    // The paste does not go through Edit, so the host, the controls and the change event are seen
    // to here. Reload has to follow Load, as it reads the macro.
    plugin.SendAllParametersToHost();
    Reload();
    PostChangeEvent();
}
