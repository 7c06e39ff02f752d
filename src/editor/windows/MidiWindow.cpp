/*
 * Shows and edits how the plug-in reacts to MIDI: slots for controllers, slots for notes and a
 * trigger that switches presets. Each kind of slot has a list and a settings area, which is filled
 * anew for the selected slot, with controls that work directly on the plug-in's data. The learn
 * flags belong to the window and are summed up in plugin.midiLearns; while one is on, MidiHeard or
 * NoteHeard writes what was heard into the slots concerned. AttachMIDIController works without the
 * window and finds or takes a slot for a parameter.
 */
#include "editor/windows/MidiWindow.h"

#include "controls/DialogButtons.h"
#include "controls/EkCheckBox.h"
#include "controls/EkSwitcher.h"
#include "controls/EkTracker.h"
#include "editor/windows/ParameterSelector.h"
#include "foundation/EkException.h"
#include "foundation/Translate.h"
#include "gui/EkCaptionButton.h"
#include "gui/EkLayoutGrid.h"
#include "gui/EkLayoutSide.h"
#include "presets/EkPresetManager.h"
#include "values/EkUnitValues.h"
#include "values/EkValueList.h"

namespace {

using Plugin = EkHarvonelAudioEffectPlugin;

// By the standard; most numbers have no name.
constexpr struct {
    // Used as an index into the 128 numbers by MakeSourceNames, so it has to stay within 0 to 127.
    int number;
    std::u16string_view name;
} controllerNames[] = {{0, u"Bank select"},
                       {1, u"Modulation wheel"},
                       {2, u"Breath controller"},
                       {4, u"Foot controller"},
                       {5, u"Portamento time"},
                       {6, u"Data entry MSB"},
                       {7, u"Main volume"},
                       {8, u"Balance"},
                       {10, u"Pan"},
                       {12, u"Effect control 1"},
                       {13, u"Effect control 2"},
                       {16, u"General purpose 1"},
                       {17, u"General purpose 2"},
                       {18, u"General purpose 3"},
                       {19, u"General purpose 4"},
                       {64, u"Damper pedal"},
                       {65, u"Portamento"},
                       {66, u"Sostenuto"},
                       {67, u"Soft pedal"},
                       {68, u"Legato footswitch"},
                       {69, u"Hold 2"},
                       {70, u"Sound variation"},
                       {71, u"Timbre/harmonic content"},
                       {72, u"Release time"},
                       {73, u"Attack time"},
                       {74, u"Brightness"},
                       {80, u"General purpose 5"},
                       {81, u"General purpose 6"},
                       {82, u"General purpose 7"},
                       {83, u"General purpose 8"},
                       {84, u"Portamento control"},
                       {91, u"Effects 1 depth"},
                       {92, u"Effects 2 depth"},
                       {93, u"Effects 3 depth"},
                       {94, u"Effects 4 depth"},
                       {95, u"Effects 5 depth"},
                       {96, u"Data increment"},
                       {97, u"Data decrement"},
                       {121, u"Reset controllers"},
                       {122, u"Local control"},
                       {123, u"All notes off"},
                       {124, u"Omni off"},
                       {125, u"Omni on"},
                       {126, u"Mono on"},
                       {127, u"Poly on"}};

// The index of an entry has to match its number: 0 to 127 are the controllers, and the four other
// messages follow at 128 to 131. Entry 7 reads "7 - Main volume", while entry 3, which has no
// name, is just "3".
std::vector<EkString> MakeSourceNames() {
    std::vector<EkString> names;
    for (int i = 0; i < 128; ++i) names.push_back(EkString::FromInteger(i));
    for (const auto& [number, name] : controllerNames)
        names[size_t(number)] += EkString(u" - ") + EkString(name);
    // Appended after the numbers so as not to shift them. These names are translated, unlike those
    // of the controllers.
    for (const EkString& message : {EkString(u"Aftertouch"), EkString(u"Pitch-bend"),
                                    EkString(u"Velocity (on & off)"), EkString(u"Velocity (on)")})
        names.push_back(Translate(message));
    return names;
}

// With "All" in front, channel n sits at index n, and the 0 that TakeSlot gives to a new slot
// falls on "All".
std::vector<EkString> MakeChannelNames() {
    std::vector<EkString> names = {EkString(u"All")};
    for (int i = 1; i <= 16; ++i) names.push_back(EkString::FromInteger(i));
    return names;
}

// In the parent's grid, behind its label.
void AddRow(EkControl& parent, EkControl& control, const EkString& label, const EkString& help) {
    parent.AddLabel(EkContentDataRef::ConstructText(Translate(label)), control);
    control.SetHelp(Translate(help));
    // What the control shows is kept by the plug-in, so the window needn't save it as well.
    control.enableSaveState = false;
}

// AddRow translates the label and the help, so callers pass the plain English text.
void AddSwitcher(EkControl& parent, EkString id, const EkString& label, std::unique_ptr<EkValue> value,
                 const EkString& help) {
    AddRow(parent, *new EkSwitcher(&parent, std::move(id), std::move(value)), label, help);
}

void AddChannel(EkControl& parent, int32_t& channel) {
    AddSwitcher(parent, u"Channel", u"Channel", std::make_unique<EkValueList>(&channel, MakeChannelNames()),
                u"<name>Channel</name> defines controller MIDI channel.");
}

// Used for controller slots and for the preset trigger, so both offer the same 132 sources.
void AddSource(EkControl& parent, int32_t& controller) {
    AddSwitcher(parent, u"Controller", u"Controller",
                std::make_unique<EkValueList>(&controller, MakeSourceNames()),
                u"<name>Controller</name> defines source controller.");
}

EkPanel& AddPanel(EkControl& parent, EkString id, const EkString& caption) {
    auto* const panel = new EkPanel(&parent, std::move(id));
    panel->SetCaption(Translate(caption), EkCaptionType::Small);
    (new EkLayoutTop(&parent))->AddControl(*panel);
    return *panel;
}

// For values that were changed other than through their controls, as by MidiHeard. It calls the
// direct children only.
void ActualiseChildren(EkControl& parent) {
    for (EkControl* const child : parent.GetChildren()) child->Actualise();
}

// A slot that already has the parameter wins, even if it is disabled, so that attaching twice
// doesn't use up two slots: with the parameter in slot 5 and slot 2 free, the result is 5.
// Otherwise the first disabled slot is taken, and with none left it throws. The names are read
// here, so the caller must hold settingsLock.
int FindSlot(MIDIControllers& slots, const EkString& name) {
    for (int i = 0; i < MIDIControllers::Count; ++i)
        if (CompareTextNoCase(slots.controllers[i].parameterName, name) == 0) return i;
    for (int i = 0; i < MIDIControllers::Count; ++i)
        if (slots.controllers[i].enabled.GetValue() == 0) return i;
    throw EkException(Translate(u"Sorry, all controllers are already in use."));
}

} // namespace

// Makes a slot ready for the parameter and returns its index. A slot that had this parameter
// before keeps its channel, source and range and is just enabled again; one taken over loses its
// old settings.
static int TakeSlot(Plugin& plugin, const EkString& parameterName) {
    MIDIControllers& slots = plugin.midiControllers;
    const EkSynchronizerGuard lock(plugin.settingsLock);
    // Comes before the first change, so when no slot is left the exception leaves the settings as
    // they were.
    const int index = FindSlot(slots, parameterName);
    // While the controllers as a whole are off, single slots may still be marked as enabled. These
    // are cleared before the whole is switched on, or old assignments would start to act along
    // with the new one.
    if (!LoadShared(slots.enabled)) {
        for (EkMIDIController& slot : slots.controllers) slot.enabled.SetValue(0);
        StoreShared(slots.enabled, true);
    }
    EkMIDIController& slot = slots.controllers[index];
    // The slot held another parameter or none, so it starts afresh: the interval from 0 to 1, not
    // inverted, moved by controller 1, the modulation wheel.
    if (CompareTextNoCase(slot.parameterName, parameterName) != 0) {
        slots.SetParameter(slot, parameterName);
        slot.value.SetValue(0);
        slot.maxValue.SetValue(1);
        slot.invert.SetValue(0);
        StoreShared(slot.channel, 0);
        StoreShared(slot.controller, 1);
        StoreShared(slot.rangeMode, EkRangeMode::Interval);
    }
    // Has to follow the loop above, which may have disabled this very slot, and the defaults, so
    // that a slot taken over is complete before it is enabled.
    slot.enabled.SetValue(1);
    return index;
}

// The host is told after TakeSlot has returned and so released settingsLock. If no slot is free,
// the exception passes through to the caller and nothing is sent.
int AttachMIDIController(Plugin& plugin, const EkString& parameterName) {
    const int index = TakeSlot(plugin, parameterName);
    plugin.SendAllParametersToHost();
    return index;
}

MidiWindow::MidiWindow(EkControl& owner, Plugin& plugin, EkPresetManager& presets)
    : EkWindow(&owner, u"MIDISettings", Translate(u"MIDI settings")),
      plugin(plugin),
      bindings(plugin),
      controllerUnit(
          plugin,
          [this] {
              // Looked up at each call, so the unit follows both the selection and a newly chosen
              // parameter. Here this-> is needed, as plain plugin would mean the constructor's
              // argument, which the lambda doesn't capture.
              return LoadShared(
                  this->plugin.midiControllers.controllers[controllers.GetSelected()].parameterIndex);
          }),
      noteUnit(plugin, [this] {
          return LoadShared(this->plugin.midiControllers.notes[notes.GetSelected()].parameterIndex);
      }) {
    saveSubcontrolState = false;
    minimalClientSize.x = 600;
    SetHelp(Translate(
        u"<name>MIDI settings</name> window lets you configure, how the plugin reacts to various MIDI "
        u"messages. You can use MIDI controllers and MIDI notes, and a controller can switch between "
        u"presets, which is useful for realtime performances."));
    presets.AddPresetButtons(*this);
    // A preset can change any of the settings shown here, so all of them are read again.
    presets.OnPresetLoaded.AddHandler(*this, [this] { ActualiseAll(); });
    // Others may still hold it for a while.
    OnClose.AddHandler(*this, &MidiWindow::EndLearning);
    MIDIControllers& slots = plugin.midiControllers;
    // The panel has to be there before CreateView, which puts the list and the settings into it.
    controllers.panel = &AddFeature(u"Controllers", u"Controllers", &slots.enabled,
                                    u"<name>Controllers panel</name> contains settings of MIDI controllers.");
    CreateView(controllers, u"Controllers", slots.controllers, &MidiWindow::FillController);
    notes.panel =
        &AddFeature(u"Notes", u"Notes", &slots.notesEnabled,
                    u"<name>Notes panel</name> contains settings of MIDI note controllers, thus if you want "
                    u"to control parameters using MIDI keys.");
    CreateView(notes, u"NoteControllers", slots.notes, &MidiWindow::FillNote);
    // Must come before ActualiseFeatures, which uses the trigger's panel along with the two
    // others.
    CreateTrigger();
    EkOkCancelButtons(*this, false);
    ActualiseFeatures();
}

// isOn is the plug-in's own flag and is handed to the caption button, so it has to outlive the
// panel. After a click, ActualiseFeatures reads the flag back and enables or disables the
// contents.
EkPanel& MidiWindow::AddFeature(EkString id, const EkString& caption, bool* isOn, const EkString& help) {
    auto* const panel = new EkPanel(this, std::move(id));
    panel->SetCaption(Translate(caption), EkCaptionType::Normal);
    panel->SetHelp(Translate(help));
    (new EkLayoutTop(this))->AddControl(*panel);
    auto enable = std::make_unique<EkCaptionButton>(
        EkString(u"Enable"), EkContentDataRef::ConstructText(Translate(u"Enable")), isOn);
    enable->OnClick.AddHandler(*this, &MidiWindow::ActualiseFeatures);
    panel->AddCaptionButton(std::move(enable));
    return *panel;
}

// Goes by the flags in the plug-in and not by the clicked button, so it also serves after a preset
// was loaded or learning was started from outside.
void MidiWindow::ActualiseFeatures() {
    const auto set = [](EkPanel& panel, bool isOn) {
        panel.childrenEnabled = isOn;
        panel.Refresh();
    };
    set(*controllers.panel, LoadShared(plugin.midiControllers.enabled));
    set(*notes.panel, LoadShared(plugin.midiControllers.notesEnabled));
    set(*trigger, LoadShared(plugin.presetTriggers.enabled));
}

// Puts the list on the left and the settings into the rest, then calls fill once itself, since no
// selection has changed yet and the settings would stay empty. fill needs view.settings, so it
// can't come earlier. Taking the array by reference with its size lets the compiler refuse any
// that doesn't have exactly count slots.
template <class Slot> void MidiWindow::CreateView(SlotView& view, EkString listId, Slot (&slots)[count],
                                                  void (MidiWindow::*fill)()) {
    view.list = new MIDISlotList(view.panel, std::move(listId), plugin, slots);
    view.list->minimalClientSize.y = 150;
    (new EkLayoutLeft(view.panel))->AddControl(*view.list);
    view.settings = new EkContainer(view.panel, u"Settings");
    view.panel->SetClientControl(view.settings);
    view.list->OnSelectionChange.AddHandler(*this, fill);
    (this->*fill)();
}

// Both references outlive the button: view is a member of the window and slot an element of the
// plug-in's array. The chosen parameter therefore goes to the slot the button was made for.
template <class Slot> void MidiWindow::AddParameterButton(SlotView& view, Slot& slot) {
    EkString name;
    {
        // The name is copied under the lock, as TakeSlot and others change it under the same one,
        // and the controls are made after its release.
        const EkSynchronizerGuard lock(plugin.settingsLock);
        name = slot.parameterName;
    }
    view.parameter = new EkButton(view.settings, u"Parameter", name.IsEmpty() ? Translate(u"None") : name);
    view.parameter->SetHelp(
        Translate(u"<name>Parameter button</name> lets you choose the parameter being controlled. "
                  u"The set contains all automatable parameters."));
    view.parameter->OnClick.AddHandler(*this, [this, &view, &slot] {
        ShowParameterSelector(plugin, LoadShared(slot.parameterIndex), *this, *this,
                              [this, &view, &slot](int index) {
                                  const EkString chosen = plugin.GetParameterID(index);
                                  {
                                      // Held just for the change itself; the button and the lists
                                      // are updated without it.
                                      const EkSynchronizerGuard lock(plugin.settingsLock);
                                      plugin.midiControllers.SetParameter(slot, chosen);
                                  }
                                  view.parameter->SetContent(EkContentDataRef::ConstructText(chosen));
                                  Update();
                                  ActualiseAndRefresh();
                              });
    });
    (new EkLayoutTop(view.settings))->AddControl(*view.parameter);
}

// The button works on the flag behind learns, which is a member of the window, and the click
// handler then passes the new sum of all flags to the plug-in.
void MidiWindow::AddLearnButton(EkPanel& panel, bool* learns) {
    auto learn = std::make_unique<EkCaptionButton>(
        EkString(u"Learn"), EkContentDataRef::ConstructText(Translate(u"Learn")), learns);
    learn->description = Translate(u"<name>Learn</name> enables or disables MIDI learn.");
    learn->OnClick.AddHandler(*this, &MidiWindow::UpdateLearning);
    panel.AddCaptionButton(std::move(learn));
}

EkPanel& MidiWindow::AddMidiPanel(EkControl& parent, bool* learns) {
    EkPanel& panel = AddPanel(parent, u"MIDI", u"MIDI");
    AddLearnButton(panel, learns);
    new EkLayoutGrid(&panel, 4);
    return panel;
}

// Throws away the controls of the former slot and builds those of the selected one. This also
// replaces controllers.parameter and controllers.source, so neither pointer may be kept across a
// call.
void MidiWindow::FillController() {
    EkLayoutStateGuard guard(*this);
    controllers.settings->DeleteChildren();
    controllers.settings->ClearLayouts();
    const int index = controllers.GetSelected();
    EkMIDIController& slot = plugin.midiControllers.controllers[index];
    AddParameterButton(controllers, slot);

    // Learning is kept for each slot, so the button gets the flag of this index, and a slot goes
    // on learning when another one is selected.
    EkPanel& midi = AddMidiPanel(*controllers.settings, &controllers.learns[index]);
    AddChannel(midi, slot.channel);
    AddSource(midi, slot.controller);
    controllers.source = &midi;

    EkPanel& values = AddPanel(*controllers.settings, u"Values", u"Values");
    // These values are plug-in parameters, unlike the channel and the source, so each control is
    // also bound to its record.
    const auto add = [&](EkPluginParameter& record, EkString id, const EkString& label, const EkUnit& unit,
                         const EkString& help) {
        auto* const tracker = new EkTracker(
            &values, std::move(id), std::make_unique<EkValueNumber<double>>(&record.real, 0, 1, &unit));
        AddRow(values, *tracker, label, help);
        bindings.Bind(*tracker, record);
    };
    add(slot.value, u"Value", u"Value", controllerUnit,
        u"<name>Value</name> defines center value (or minimum in case <reference>interval mode</reference> "
        u"is used).");
    add(slot.maxValue, u"MaxValue", u"Max value", controllerUnit,
        u"<name>Max value</name> defines maximum value in case <reference>interval mode</reference> is "
        u"used.");
    // The depth is a share of the range, hence percents, while the two values above are shown in
    // the unit of the controlled parameter.
    add(slot.range, u"Depth", u"Depth", EkUnits::Percents,
        u"<name>Depth</name> defines the value range, size of the interval from which the values are used.");
    // The value class edits an int32_t, so the cast relies on the range mode being stored with 32
    // bits. A smaller underlying type would let it write past the field.
    AddSwitcher(
        values, u"Range mode", u"Range mode",
        std::make_unique<EkValueEnum<EkRangeMode>>(reinterpret_cast<int32_t*>(&slot.rangeMode)),
        u"<name>Range mode</name> defines how the parameter range is deduced."
        u"<p><value>Up and down</value>: values go above and below the selected value, its centre. Near the "
        u"ends the interval is compressed: value 10% with depth 100% gives 0% to 20%."
        u"<p><value>Full range</value>: never compressed, so the value may stop being the centre. Value 10% "
        u"with depth 50% gives 0% to 50%, value 50% gives 25% to 75%."
        u"<p><value>Up only</value>, <value>Down only</value>: from the value in one direction. Value 10% "
        u"with "
        u"depth 50% gives 10% to 60%."
        u"<p><value>Interval</value>: from the value to the maximum value.");
    auto* const invert = new EkCheckBox(&values, u"Invert", Translate(u"Invert"), &slot.invert.on);
    invert->SetHelp(
        Translate(u"<name>Invert</name> checkbox inverts the controller shape, so minimum becomes maximum "
                  u"etc."));
    bindings.Bind(*invert, slot.invert);
    (new EkLayoutTop(&values))->AddControl(*invert);
    // Called here and not left to the end of the scope, so that the layout is restored before the
    // minimal size is worked out from the new controls.
    guard.Restore();
    RecomputeMinimalSize();
}

// Follows the same steps as FillController, but a note slot has a note from 0 to 127 in place of a
// source, and a mode in place of depth, range mode and inversion. Here too notes.parameter and
// notes.source are replaced.
void MidiWindow::FillNote() {
    EkLayoutStateGuard guard(*this);
    notes.settings->DeleteChildren();
    notes.settings->ClearLayouts();
    const int index = notes.GetSelected();
    EkNoteController& slot = plugin.midiControllers.notes[index];
    AddParameterButton(notes, slot);

    EkPanel& midi = AddMidiPanel(*notes.settings, &notes.learns[index]);
    AddChannel(midi, slot.channel);
    AddSwitcher(midi, u"Note", u"Note",
                std::make_unique<EkValueNumber<int32_t>>(&slot.note, 0, 127, &EkUnits::MIDINote),
                u"<name>Note</name> defines controller's target MIDI note. It is used only in On/off mode.");
    notes.source = &midi;

    EkPanel& values = AddPanel(*notes.settings, u"Values", u"Values");
    // The cast has the same condition as the one for the range mode: the enumeration must be
    // stored as a 32-bit integer.
    AddSwitcher(
        values, u"Mode", u"Mode",
        std::make_unique<EkValueEnum<EkNoteControllerMode>>(reinterpret_cast<int32_t*>(&slot.mode)),
        u"<name>Mode</name> controls how the controller works. <value>Logarithmic</value> suits frequencies "
        u"of "
        u"oscillators. <value>On/Off</value> reacts to a single note and serves as a trigger. "
        u"<value>Switch</value> only recognises that a note is pressed. With <value>all octaves</value> the "
        u"octave doesn't matter, so any C can switch something on and off.");
    const auto add = [&](EkPluginParameter& record, EkString id, const EkString& label,
                         const EkString& help) {
        auto* const tracker = new EkTracker(
            &values, std::move(id), std::make_unique<EkValueNumber<double>>(&record.real, 0, 1, &noteUnit));
        AddRow(values, *tracker, label, help);
        bindings.Bind(*tracker, record);
    };
    add(slot.value, u"MinValue", u"Min value",
        u"<name>Min value</name> defines minimum value for the target parameter.");
    add(slot.maxValue, u"MaxValue", u"Max value",
        u"<name>Max value</name> defines maximum value for the target parameter.");
    guard.Restore();
    RecomputeMinimalSize();
}

// There is one trigger and not a list of slots, so its controls are made once and afterwards just
// actualised, where the settings of the slots are built anew.
void MidiWindow::CreateTrigger() {
    trigger = &AddFeature(
        u"PresetSwitchTrigger", u"Preset switch trigger", &plugin.presetTriggers.enabled,
        u"<name>Preset switch trigger panel</name> lets you select a MIDI controller, which will "
        u"switch presets. It acts like the arrows beside the main preset button: a value that falls "
        u"below 33% loads the previous preset, one that rises above 66% the next one.");
    AddLearnButton(*trigger, &triggerLearns);
    AddChannel(*trigger, plugin.presetTriggers.channel);
    AddSource(*trigger, plugin.presetTriggers.controller);
}

// One flag is enough, wherever it is, because the plug-in has a single switch for all learning.
bool MidiWindow::IsLearning() const {
    return triggerLearns || std::ranges::count(controllers.learns, true) > 0 ||
           std::ranges::count(notes.learns, true) > 0;
}

// Needed after each change of a learn flag, since plugin.midiLearns is a sum of them that doesn't
// follow by itself.
void MidiWindow::UpdateLearning() { StoreShared(plugin.midiLearns, IsLearning()); }

void MidiWindow::EndLearning() {
    if (!IsLearning()) return; // the window that has replaced this one may do so
    std::ranges::fill(controllers.learns, false);
    std::ranges::fill(notes.learns, false);
    triggerLearns = false;
    // By now all flags are cleared, so this stores false. Called before the clearing, it would
    // keep the plug-in learning.
    UpdateLearning();
}

// Starts learning for a controller slot from outside the window's own buttons; slot is an index
// below count. The flag is set before FillController, so that the new Learn button already finds
// it on.
void MidiWindow::Learn(int slot) {
    controllers.learns[slot] = true;
    // FillController builds the settings of the selected slot, so the selection has to change
    // first.
    controllers.list->SetCurrentItem(slot);
    Update();
    FillController();
    // TakeSlot may have switched the controllers on while the window was open, so the panel's
    // state is read again.
    ActualiseFeatures();
    UpdateLearning();
}

// Gives the channel and number to each slot that learns, not just to the selected one: if slots 0
// and 3 learn and number 74 arrives on channel 2, both get it. The flags stay on, so a later
// message replaces this one until learning is switched off.
void MidiWindow::MidiHeard(int channel, int number) {
    bool hasLearnt = false;
    for (int i = 0; i < count; ++i) {
        if (!controllers.learns[i]) continue;
        EkMIDIController& slot = plugin.midiControllers.controllers[i];
        StoreShared(slot.channel, channel);
        StoreShared(slot.controller, number);
        hasLearnt = true;
    }
    // The trigger learns on its own flag, so one message can set it and some slots together.
    if (triggerLearns) {
        StoreShared(plugin.presetTriggers.channel, channel);
        StoreShared(plugin.presetTriggers.controller, number);
        ActualiseChildren(*trigger);
    }
    // This panel belongs to the selected slot. A slot that learnt without being selected shows its
    // new source when FillController next builds its settings.
    if (hasLearnt) ActualiseChildren(*controllers.source);
}

// The same for notes: channel and note go to each learning note slot. The trigger has no part in
// it, as it is driven by a controller.
void MidiWindow::NoteHeard(int channel, int note) {
    bool hasLearnt = false;
    for (int i = 0; i < count; ++i) {
        if (!notes.learns[i]) continue;
        StoreShared(plugin.midiControllers.notes[i].channel, channel);
        StoreShared(plugin.midiControllers.notes[i].note, note);
        hasLearnt = true;
    }
    if (hasLearnt) ActualiseChildren(*notes.source);
}

// Brings just the two lists up to date; the settings beside them are left to the caller.
void MidiWindow::Update() {
    controllers.list->Update();
    notes.list->Update();
}

// The settings are rebuilt and not just actualised, because the parameter button gets its text
// when it is made and wouldn't follow a changed name. The lists come first, then the settings, and
// the panels are enabled or disabled once their new contents exist.
void MidiWindow::ActualiseAll() {
    Update();
    FillController();
    FillNote();
    ActualiseChildren(*trigger);
    ActualiseFeatures();
}
