/*
 * Builds a page beside the full editor with a selector of sounds, the meters and a knob or button
 * for each named macro, and switches between the two pages. The shared flag
 * plugin.editActivePreset decides which one is seen: it is changed first, then ShowFace brings the
 * window in line with it. Create sets the pointers to the controls, so the other methods have
 * nothing to work on before it. The macros are built anew whenever the simple page comes up, while
 * a moved parameter only refreshes the button that belongs to it.
 */
#include "editor/SimpleFace.h"

#include "controls/EkButton.h"
#include "controls/EkKnob.h"
#include "controls/EkSelector.h"
#include "controls/dialogs/Dialogs.h"
#include "editor/MacroControls.h"
#include "foundation/Translate.h"
#include "gui/EkCaptionButton.h"
#include "gui/EkLayoutSide.h"
#include "gui/EkLayoutSwitch.h"
#include "gui/EkWindow.h"
#include "io/EkMLParser.h"
#include "values/EkValueNumber.h"

#include <cmath>

using Plugin = EkHarvonelAudioEffectPlugin;

// The member meters is declared before the member plugin and so is built first. Its callback
// refers to the plug-in through the constructor's argument and does not need the member.
SimpleFace::SimpleFace(Plugin& plugin, ParameterBindings& bindings)
    : meters({.bars = 8, .valueButton = true},
             [&plugin](int source, MeterSink* sink) { plugin.SetMeter(source, sink); }),
      plugin(plugin),
      bindings(bindings) {}

EkControl& SimpleFace::Create(EkControl& editor, const EkString& help) {
    // Stays null when there are no entries. IsShown is then false, ShowFace and Actualise return
    // at once, and the caller builds the full editor right in the given control.
    pages = nullptr;
    if (plugin.activePresets.entries.empty()) return editor;
    pages = new EkLayoutSwitch(&editor);
    simple = new EkContainer(&editor, u"ActivePresets");
    full = new EkContainer(&editor, u"ActivePresetsEditor");
    pages->AddControl(*simple);
    pages->AddControl(*full);
    auto edit = std::make_unique<EkCaptionButton>(EkString(u"EditButton"),
                                                  EkContentDataRef::ConstructText(Translate(u"Edit")),
                                                  &plugin.editActivePreset);
    edit->description = help;
    edit->OnClick.AddHandler(*this, &SimpleFace::ShowFace);
    editor.AddCaptionButton(std::move(edit));

    new EkLayoutOccupyBorder(simple, {10, 10}, {10, 10});
    auto* const left = new EkContainer(simple, u"Sounds");
    (new EkLayoutLeft(simple))->AddControl(*left);
    auto* const column = new EkLayoutVertical(left);
    auto* const toFull = new EkButton(left, u"Edit", Translate(u"Edit"));
    toFull->layoutRatio.y = 0;
    toFull->enableSaveState = false;
    // ShowFace only reads the flag, so it has to be set before the call.
    toFull->OnClick.AddHandler(*this, [this] {
        StoreShared(plugin.editActivePreset, true);
        ShowFace();
    });
    column->AddControl(*toFull);
    selector = new EkSelector(left, u"Selector");
    selector->vertical = true;
    selector->enableSaveState = false;
    for (const ActivePresets::Entry& entry : plugin.activePresets.entries) {
        EkContentDataRef name;
        // The name goes into markup, so it is escaped; otherwise a "<" in it would be read as the
        // start of a tag.
        name->LoadSTMLText(u"<center>" + EscapeMarkup(entry.name));
        selector->AddItem(name);
    }
    // The selector works right on plugin.activePreset, which is why LoadActivePreset needs no
    // argument. A failure while loading is reported at the selector.
    selector->BindSelected(&plugin.activePreset);
    selector->OnChange.AddHandler(
        *this, [this] { ReportFailures(*selector, [this] { plugin.LoadActivePreset(); }); });
    column->AddControl(*selector);

    CreateMeters(*simple);
    editors = new EkContainer(simple, u"Editors");
    // The list on the left and the meters on the right take their sides; the macros get the room
    // between them.
    simple->SetClientControl(editors);
    RebuildMultiParameterPanel();
    // The flag lives in the plug-in and may already ask for the full editor when the window opens.
    // OnFaceChange is not posted here, only by ShowFace.
    pages->ShowOnly(IsShown() ? simple : full, false);
    return *full;
}

void SimpleFace::CreateMeters(EkControl& face) {
    auto* const panel = new EkContainer(&face, u"Meters");
    panel->layoutRatio.x = 0;
    panel->SetHelp(
        Translate(
            u"<name>Meters panel</name> contains a powerful metering system for up to 8 surround channels. "
            u"The "
            u"meter always shows actual channels being processed, thus in M/S mode, it shows mono and stereo "
            u"channels. Each of the meters contains a box with maximum value. Click on the box to reset the "
            u"value. <p><value>In</value> shows an input peak meter. <p><value>Out</value> shows an output "
            u"peak "
            u"meter. It is recommended to keep the output below 0dB.") +
        Translate(u"<p><value>LU</value> meter shows loudness according to ITU-R BS.1770-1 and EBU 3341 "
                  u"specifications, "
                  u"particularly EBU-18. Units are LU, which essentially equal decibells. Use loudness meter "
                  u"to compare "
                  u"loudness between multiple audio materials."));
    new EkLayoutOccupyBorder(panel, {}, {0, 4});
    (new EkLayoutRight(&face))->AddControl(*panel);
    auto* const row = new EkLayoutHorizontal(panel);
    const auto addSpace = [&] { row->AddControl(*new EkSpacer(panel, u"Spacer", {2, 2})); };
    // This scale and the gain reduction meter beside it both go down to -20; change them together,
    // or the marks no longer fit the bar.
    row->AddControl(meters.AddAxisdBLogarithmic(panel, false, false, -20, 0, 5));
    row->AddControl(
        meters.AddGainReductionMeterLogarithmic(panel, u"R", Plugin::GainMeter, -20, EkStdColor::Blue));
    addSpace();
    row->AddControl(meters.AddAxisdB(panel));
    row->AddControl(meters.AddPeakMeter(panel, u"In", Plugin::InputMeter));
    addSpace();
    row->AddControl(meters.AddPeakMeter(panel, u"Out", Plugin::OutputMeter));
    addSpace();
    row->AddControl(meters.AddAxisdBLogarithmic(panel, false, false, -36, 18, 6));
    // Takes its signal from the same source as the "Out" meter.
    row->AddControl(meters.AddLoudnessMeter(panel, u"LU", Plugin::OutputMeter));
}

// Shows the page that the flag asks for. It is also called when the page stays the same, as after
// Actualise, and posts OnFaceChange then, too.
void SimpleFace::ShowFace() {
    if (!pages) return;
    const EkControlPointer page = IsShown() ? simple : full;
    // Macros may have been renamed, regrouped or given another mode in the full editor, so the
    // panel is made anew. This comes before the minimal size is computed, which has to count the
    // new controls.
    if (IsShown()) RebuildMultiParameterPanel();
    pages->ShowOnly(page, false);
    editors->GetRoot().RecomputeMinimalSize();
    OnFaceChange.Post({this});
}

// Loaded settings can bring another sound, other macros and another flag, so the selector is
// refreshed first and ShowFace does the rest.
void SimpleFace::Actualise() {
    if (!pages) return;
    selector->Actualise();
    ShowFace();
}

// ---- Macros ----

void SimpleFace::RebuildMultiParameterPanel() {
    // Held until the method returns, over the deletion and the whole rebuilding.
    const EkLayoutStateGuard guard(*editors);
    editors->DeleteChildren();
    editors->ClearLayouts();
    std::vector<std::pair<int, MacroSettings>> named;
    for (int i = 0; i < Plugin::MacroCount; ++i) {
        MacroSettings macro = plugin.macros[i].GetSettings();
        // Macros without a name, or with one that starts with "*", get no control. The test for an
        // empty name must come first, since the next one reads its first character. The slot
        // number goes along with the copy because sorting loses it, and AddMacro needs it to reach
        // plugin.macros.
        if (!macro.name.IsEmpty() && macro.name[0] != '*') named.emplace_back(i, std::move(macro));
    }
    // Brings the macros of a group together, those without a group first. The sort is stable, so
    // macros of one group keep the order of their slots.
    std::ranges::stable_sort(named, [](const auto& a, const auto& b) {
        return CompareTextNoCase(a.second.group, b.second.group) < 0;
    });
    if (named.empty()) {
        EkContentDataRef text;
        text->LoadSTMLText(
            Translate(u"<l1>No editor available</l1><p>There are no named multiparameters, therefore "
                      u"there are no controls here.<p>Switch to the edit mode to define some."));
        text->alignment = EkAlignment::Center;
        auto* const none = new EkStatic(editors, u"NoEditor", text, true);
        none->autoDetectMinimalSize = false; // breaks its lines in the room that there is
        editors->SetClientControl(none);
        return;
    }
    // Makes the panel about as wide as it is high: 5 macros give ceil(2.24) = 3, so without groups
    // there are rows of 3 and 2. All groups share this length, however few macros they have.
    const int rowLength = int(std::ceil(std::sqrt(double(named.size()))));
    auto* const column = new EkLayoutVertical(editors);
    EkControl *parent = editors, *row = nullptr;
    EkLayout* rows = column;
    EkString group;
    // Starts as if a row were full, so the first macro opens one: with a length of 3, ++inRow
    // gives 4, which is more than 3.
    int inRow = rowLength;
    for (const auto& [index, macro] : named) {
        // Must compare in the same way as the sort above, or a group could fall apart into several
        // panels. Macros without a group equal the empty text at the start, so they get no panel
        // and their rows go right into the column.
        if (CompareTextNoCase(macro.group, group) != 0) {
            if (row) column->AddControl(*new EkSpacer(editors, u"spacer", {8, 8}));
            parent = new EkPanel(editors, macro.group);
            parent->SetCaption(macro.group, EkCaptionType::Small);
            column->AddControl(*parent);
            rows = new EkLayoutVertical(parent);
            group = macro.group;
            // A new group never continues the row of the one before.
            inRow = rowLength;
        }
        if (++inRow > rowLength) {
            row = new EkContainer(parent, {});
            rows->AddControl(*row);
            new EkLayoutHorizontal(row);
            inRow = 1;
        }
        AddMacro(*row, index, macro);
    }
}

void SimpleFace::AddMacro(EkControl& row, int index, const MacroSettings& macro) {
    EkPluginParameter& value = plugin.macros[index].value;
    auto* const cell = new EkContainer(&row, macro.name);
    // Relies on the caller having just given the row its horizontal layout.
    row.layouts.back()->AddControl(*cell);
    if (macro.mode == EkMultiParameterMode::Switch || macro.mode == EkMultiParameterMode::Trigger)
        return AddSwitch(*cell, index, macro);
    auto* const inner = new EkContainer(cell, macro.name);
    inner->layoutRatio = {};
    inner->layoutPlacement = uint8_t(EkAlignment::Center);
    cell->SetClientControl(inner);
    auto* const column = new EkLayoutVertical(inner);
    constexpr int inMiddle = EkDrawer::TextCentered | EkDrawer::TextMiddle | EkDrawer::SingleLine;
    auto* const label =
        new EkStatic(inner, u"Label", EkContentDataRef::ConstructText(macro.name, inMiddle), true);
    label->layoutRatio.y = 0;
    column->AddControl(*label);
    // The knob works right on the parameter's value, from 0 to 1.
    auto number = std::make_unique<EkValueNumber<double>>(&value.real, 0, 1, value.unit);
    number->defaultValue = macro.defaultValue;
    auto* const knob = new EkRotator(inner, macro.name, std::move(number));
    knob->layoutPlacement = uint8_t(EkAlignment::Center);
    knob->SetHelp(EscapeMarkup(macro.information));
    // Knobs go through the editor's shared bindings. Switches are not bound there; Changed keeps
    // them up to date.
    bindings.Bind(*knob, value);
    column->AddControl(*knob);
}

void SimpleFace::AddSwitch(EkControl& cell, int index, const MacroSettings& macro) {
    auto* const button = new EkButton(&cell, macro.name, macro.name);
    EkContentDataRef switched = EkContentDataRef::ConstructText(macro.name);
    switched->textAlpha = 127;
    button->SetSwitchedContent(switched);
    button->switchable = true;
    // Stored by the macro's slot, not by its place on the face, so that Changed finds it. The
    // button is bound to this isOn, which lies in the SimpleFace itself and outlives a rebuilt
    // panel.
    switches[index] = {*button, MacroControls::IsOn(plugin.macros[index])};
    button->SetSwitchedBinding(&switches[index].isOn);
    button->enableSaveState = false;
    button->layoutRatio = {};
    button->layoutPlacement = uint8_t(EkAlignment::Center);
    button->minimalClientSize = {120, 80};
    button->SetHelp(EscapeMarkup(macro.information));
    button->OnClick.AddHandler(*this, [this, index] {
        EkMultiParameter& edited = plugin.macros[index];
        MacroControls::Toggle(plugin, edited);
        // Takes isOn from the macro again, so the button shows what the macro holds after the
        // toggle.
        Changed(plugin.FindParameter(edited.value));
    });
    cell.SetClientControl(button);
}

void SimpleFace::Changed(int parameter) {
    for (int i = 0; i < Plugin::MacroCount; ++i) {
        auto& [button, isOn] = switches[i];
        // The button is empty for macros that have a knob or no control at all, and for all of
        // them without a simple face; then nothing happens.
        if (button && plugin.FindParameter(plugin.macros[i].value) == parameter) {
            isOn = MacroControls::IsOn(plugin.macros[i]);
            button->Invalidate();
        }
    }
}
