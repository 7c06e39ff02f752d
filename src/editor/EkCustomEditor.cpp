/*
 * Assembles the plug-in's main editor and keeps it up to date. CreateContents builds the top bar,
 * meters, gains, band graph, master and band panels, macro row and right column, in an order that
 * matters because later steps use pointers stored by earlier ones. Most controls edit the
 * limiter's records in place and are registered in bindings. Changes made elsewhere arrive through
 * Changed, which refreshes the parts concerned, while OnTimer moves the meters. OnOpened and
 * OnClosed attach and detach the meters, so that a hidden editor doesn't listen to the audio.
 */
#include "editor/EkCustomEditor.h"

#include "controls/EkButton.h"
#include "controls/EkSwitcher.h"
#include "controls/dialogs/Dialogs.h"
#include "controls/lists/EkMenu.h"
#include "editor/CreateParameterControl.h"
#include "editor/MainMenu.h"
#include "editor/PanelCommands.h"
#include "editor/PluginPresets.h"
#include "editor/windows/DetectorWindow.h"
#include "editor/windows/MidiWindow.h"
#include "editor/windows/SettingsWindow.h"
#include "foundation/Translate.h"
#include "graphs/EkGraphEditor.h"
#include "gui/EkCaptionButton.h"
#include "gui/EkControlContent.h"
#include "gui/EkLayoutGrid.h"
#include "gui/EkLayoutSide.h"
#include "gui/EkLayoutSwitch.h"
#include "gui/EkWindows.h"
#include "plugin/ChannelMode.h"
#include "values/EkValueList.h"

using Plugin = EkHarvonelAudioEffectPlugin;

// The editor keeps references to the plug-in and the presets, and the meters' callback captures
// the plug-in too, so both have to outlive it. Handlers on simpleFace and bands are attached once
// here, because those members survive a rebuild of the contents.
EkCustomEditor::EkCustomEditor(Plugin& plugin, PluginPresets& presets)
    : PluginEditor(plugin, u"Brantel", {nullptr, &presets.GetPlugin()}),
      limiter(plugin),
      presets(presets),
      bands(plugin),
      meters({.bars = 2}, [&plugin](int source, MeterSink* sink) { plugin.SetMeter(source, sink); }),
      macros(plugin, *this),
      simpleFace(plugin, bindings) {
    simpleFace.OnFaceChange.AddHandler(*this, &EkCustomEditor::AttachMeters);
    bands.OnSelectionChange.AddHandler(*this, &EkCustomEditor::ShowSelectedBand);
    // Index counts from 0 and the name from 1, so index 0 attaches "Multiparameter 1". The slot
    // that comes back goes to ShowMidiSettings, which opens the MIDI window and starts learning
    // for it. A failure on the way is reported to the user.
    macros.attachController = [this](int index) {
        ReportFailures(*this, [&] {
            ShowMidiSettings(AttachMIDIController(limiter, EkString(u"Multiparameter ") +
                                                               EkString::FromInteger(index + 1)));
        });
    };
}

void EkCustomEditor::CreateContents() {
    EkControl& area = CreateTopBar();
    CreateCaption();

    auto* const panels = new EkContainer(&area, u"PluginParametersContainer");
    (new EkLayoutBottom(&area))->AddControl(*panels);
    auto* const top = new EkContainer(&area, u"top");
    area.SetClientControl(top);

    CreateMeters(*top);
    auto* const gains = new EkContainer(top, u"UserControls");
    (new EkLayoutBottom(top))->AddControl(*gains);
    CreateGains(*gains);
    bands.Rebuild();
    top->SetClientControl(&bands.CreateEditor(*top));
    CreatePanels(*panels);
    // Every build of the contents selects the first band again. ShowSelectedBand needs the panels,
    // so both lines come after CreatePanels.
    StoreShared(limiter.selectedBand, 0);
    ShowSelectedBand();

    auto* const macroRow = new EkContainer(&area, u"MultiParameters");
    macros.CreateMultiParameterButtons(*macroRow, bindings);
    (new EkLayoutBottom(&area))->AddControl(*macroRow);
    area.layouts.Move(area.layouts.GetCount() - 1, 0); // below the panels
    CreateColumn();
}

EkControl& EkCustomEditor::CreateTopBar() {
    PluginEditor::CreateTopBar();
    // What simpleFace returns is the area that CreateContents fills with the full set of controls.
    return simpleFace.Create(*this, GetDocumentation(u"FActivePresets"));
}

void EkCustomEditor::CreateCaption() {
    EkContentDataRef title;
    title->LoadSTMLText(u"<p singleline=1>Brantel <normal>(7.10)");
    SetCaptionContent(title);
    SetHelp(GetDocumentation(u"Brantel"));
    // The text is a placeholder that ShowChannelMode replaces a few lines down. That call has to
    // come after channelMode is set.
    channelMode = &AddButton(u"ChannelMode", EkContentDataRef::ConstructText(u"AAA"),
                             GetDocumentation(u"FChannelMode"));
    channelMode->minimalSize = {36, 0};
    channelMode->OnClick.AddHandler(*this, &EkCustomEditor::ShowChannelModeMenu);
    ShowChannelMode();
    EkCaptionButton& settings =
        AddButton(u"settings", EkContentDataRef::ConstructText(Translate(u"Settings")),
                  GetDocumentation(u"FPluginSettings"));
    settings.gapBefore = true;
    settings.OnClick.AddHandler(*this, [this] { ShowMainMenu(*this); });
}

void EkCustomEditor::ShowChannelModeMenu() {
    auto menu = std::make_unique<EkMenu>();
    // Counts through the modes from 0 up to and including Surround, so Surround has to stay the
    // last value of the enumeration.
    for (int i = 0; i <= int(EkChannelMode::Surround); ++i) {
        const ChannelMode& mode = ChannelMode::Get(EkChannelMode(i));
        // The item's number is the mode itself and comes back in the callback below. Surround is
        // listed even without surround buses, but disabled.
        menu->AddItem(std::make_unique<EkMenuItem>(mode.name, Translate(mode.help), std::nullopt, i))
            .enabled = i != int(EkChannelMode::Surround) || limiter.HasSurroundBuses();
    }
    OpenMenu(std::move(menu), *this, *this, [this](int mode) {
        // A negative number stands for no choice and leaves the mode alone.
        if (mode >= 0) limiter.SetChannelMode(EkChannelMode(mode));
    });
}

void EkCustomEditor::ShowSettings() {
    // An earlier settings window is closed first, so there is one at a time.
    if (settingsWindow) settingsWindow->Close();
    settingsWindow = &OpenDialog(
        std::make_unique<SettingsWindow>(*this, limiter, presets), *this, *this, [](SettingsWindow*, int) {},
        false);
}

void EkCustomEditor::ShowMidiSettings(int slot) {
    if (midiWindow) midiWindow->Close();
    midiWindow = &OpenDialog(
        std::make_unique<MidiWindow>(*this, limiter, presets.GetControllers()), *this, *this,
        [](MidiWindow*, int) {}, false);
    // A caller without a particular slot passes a negative one and gets the window without
    // learning.
    if (slot >= 0) midiWindow->Learn(slot);
}

void EkCustomEditor::MidiHeard(int channel, int number) {
    if (midiWindow) midiWindow->MidiHeard(channel, number);
}

void EkCustomEditor::NoteHeard(int channel, int note) {
    if (midiWindow) midiWindow->NoteHeard(channel, note);
}

void EkCustomEditor::ShowChannelMode() {
    // The format is shared with code that may be replacing it, so the mode is read under the
    // settings lock.
    const EkSynchronizerGuard guard(limiter.settingsLock);
    channelMode->content =
        EkContentDataRef::ConstructText(ChannelMode::Get(limiter.GetFormat().mode).shortName);
}

// ---- Meters ----

void EkCustomEditor::CreateMeters(EkControl& top) {
    auto* const panel = new EkContainer(&top, u"Meters");
    panel->SetHelp(
        Translate(
            u"<name>Meter display</name> contains peak meters for each band. The whole bar is the level that "
            u"comes in, its blue part is what the limiter takes away. The meters <reference>In</reference> "
            u"and "
            u"<reference>Out</reference> show the whole signal before and after.") +
        u" Meter named <reference>R</reference> shows the master gain reduction. Meter named "
        u"<reference>S</reference> shows the saturation reduction, the highest reduced peak. Note that the "
        u"saturation may distort the sound even if no reduction as actually performed. Only output gain "
        u"affects "
        u"this meter.");
    panel->layoutRatio.x = 0;
    new EkLayoutOccupyBorder(panel, {}, {0, 4});
    (new EkLayoutRight(&top))->AddControl(*panel);
    auto* const row = new EkLayoutHorizontal(panel);
    row->AddControl(meters.AddAxisdB(panel));
    auto* const room = new EkContainer(panel, u"Bands");
    room->layoutRatio.x = 0;
    row->AddControl(*room);
    // As much as six bands need: the window stays as wide when one is inserted.
    room->minimalClientSize.x = 150;
    auto* const bandRow = new EkLayoutHorizontal(room);
    // Meters for the largest possible number of bands are made once; ShowBandMeters then shows
    // only those in use. Labels count from 1, while the meter sources run on from FirstBandMeter.
    for (int i = 0; i < Plugin::MaximumBands; ++i) {
        bandMeters[i] =
            &meters.AddIRPeakMeter(room, EkString::FromInteger(i + 1), Plugin::FirstBandMeter + i);
        bandMeters[i]->layoutRatio.x = 1;
        bandRow->AddControl(*bandMeters[i]);
    }
    // An empty neighbour that takes up the rest of the width when there are few bands.
    besideBandMeters = new EkContainer(room, u"rest");
    bandRow->AddControl(*besideBandMeters);
    row->AddControl(*new EkSpacer(panel, u"spacer", {4, 0}));
    for (EkControl* const meter :
         {&meters.AddPeakMeter(panel, u"In", Plugin::InputMeter),
          &meters.AddPeakMeter(panel, u"Out", Plugin::OutputMeter),
          &meters.AddGainReductionMeter(panel, u"R", Plugin::GainMeter, EkStdColor::Blue),
          &meters.AddGainReductionMeter(panel, u"S", Plugin::SaturationMeter, EkStdColor::Red)}) {
        meter->minimalClientSize.x = 28;
        row->AddControl(*meter);
    }
    row->AddControl(meters.AddAxisdB(panel, true));
    // Comes last because it ends in ShowBandMeters, which uses the band meters and the filler made
    // above.
    SetMeterFormat();
}

// The bands in use share the room, but one or two don't take all of it.
void EkCustomEditor::ShowBandMeters() {
    constexpr int fewest = 3;
    const int count = limiter.GetBandCount();
    for (int i = 0; i < Plugin::MaximumBands; ++i) bandMeters[i]->SetVisible(i < count);
    // Each band meter has ratio 1 and the filler takes what is missing to three. With one band the
    // filler gets 2 and the meter a third of the room; with two it gets 1; from three on it is
    // hidden and the meters fill everything.
    besideBandMeters->layoutRatio.x = std::max(fewest - count, 0);
    besideBandMeters->SetVisible(count < fewest);
}

void EkCustomEditor::SetMeterFormat() {
    EkAudioPlugin::Format format;
    {
        const EkSynchronizerGuard guard(limiter.settingsLock); // the host may be loading a state
        format = limiter.GetFormat();
    }
    // Both groups are set, not just the attached one, so switching faces needs no new format. A
    // channel count of 0 is raised to 1.
    for (EkPeakMeter* const group : {&meters, &simpleFace.meters})
        group->SetFormat(format.engineRate, std::max(format.engineChannels, 1));
    ShowBandMeters();
}

void EkCustomEditor::AttachMeters() {
    // A source has one listener.
    EkPeakMeter& hidden = simpleFace.IsShown() ? meters : simpleFace.meters;
    // Detaching comes before attaching, as both groups listen to the same sources. With the window
    // hidden nothing is attached; OnOpened calls this again.
    hidden.Detach();
    if (IsWindowVisible()) (&hidden == &meters ? simpleFace.meters : meters).Attach();
}

// On a tall screen the graph gets more than it needs.
EkPoint EkCustomEditor::GetUsualSize() {
    // Adds a scaled 90 to the minimal height but stops at four fifths of the work area. If the
    // scale is 1 and the minimum 600, a height of 1080 gives 690, while a height of 800 gives 640.
    // The width stays at its minimum.
    const int screen = EkWindows::Get().GetWorkArea(this).GetHeight();
    return {minimalSize.x, std::min(minimalSize.y + ScaleY(90), screen * 4 / 5)};
}

// ---- Gains, slope and mode ----

void EkCustomEditor::CreateGains(EkControl& area) {
    area.minimalClientSize.x = 380;
    const EkEditorMode mode = GetMode();
    const bool knobs = mode == EkEditorMode::Knobs;
    // In knob mode a row holds input gain (2), output gain (1) and Auto (1), and the next one temp
    // gain (2) and slope (2). In the other modes a label takes one column, so each gain fills a
    // row: 1 + 3, or 1 + 2 + 1 with Auto. Changing a span means checking both sums.
    auto* const grid = new EkLayoutGrid(&area, 4);
    const auto add = [&](EkPluginParameter& record, EkString id, const EkString& label, int span,
                         const EkString& help) {
        const ParameterControl made = CreateParameterControl(record, area, mode, std::move(id), label);
        // Labelled controls are placed through AddLabel together with their label; a knob carries
        // its own and goes into the grid directly. These records are numbers, so a control is
        // expected here and not tested for null.
        if (made.needsLabel)
            area.AddLabel(EkContentDataRef::ConstructText(label), *made.control)
                .SetFont(&record == &limiter.inputGain ? EkStdFont::Bold : EkStdFont::Normal);
        else
            grid->AddControl(*made.control);
        if (span > 1) grid->SetColumnSpan(*made.control, span, true);
        // Replaces the help that CreateParameterControl took from the record, including its range
        // line.
        if (!help.IsEmpty()) made.control->SetHelp(help);
        // Registers the control under its record, so that later changes from outside can reach it,
        // as with ActualiseAll in OnOpened.
        bindings.Bind(*made.control, record);
        return made.control;
    };
    const int whole = knobs ? 2 : 3; // columns besides a label's

    add(limiter.inputGain, u"InputGain.Editor", Translate(u"Input gain"), whole,
        Translate(u"<name>Input gain</name> defines power modification applied on the incoming signal, "
                  u"before it is "
                  u"split into bands."));
    EkControl* const output = add(
        limiter.outputGain, u"OutputGain.Editor", Translate(u"Output gain"), whole - 1,
        u"<name>Output gain</name> defines gain applied on the output signal, right after it is summed from "
        u"the "
        u"bands, before the signal is passed into the saturator. By increasing this value you can get more "
        u"saturation, hence the sound will be louder and still won't get above the 0dB limit.");
    output->SetFont(EkStdFont::Bold);
    auto* const automatic = new EkButton(&area, u"Auto", Translate(u"Auto"));
    automatic->layoutRatio.x = 0;
    automatic->SetHelp(Translate(u"<name>Auto button</name> uses AGC (automatic gain compensation) processor "
                                 u"to calculate ideal output gain to "
                                 u"make the output audio level equal to the input level. You can turn AGC "
                                 u"off again afterwards. While it is "
                                 u"off, the button enables it for a moment. Play a \"universal\" signal such "
                                 u"as white noise; the result won't "
                                 u"fit every case, for example tremolo."));
    automatic->OnClick.AddHandler(*this, &EkCustomEditor::SetOutputGain);
    grid->AddControl(*automatic);
    add(limiter.temporaryGain, u"TempGain.Editor", Translate(u"Temp gain"), whole,
        Translate(u"<name>Temp gain</name> defines temporary power modification applied on the input signal "
                  u"and then "
                  u"reversed on the output. You get the same with an input gain of some value and an output "
                  u"gain of "
                  u"its negative."));
    add(limiter.slope, knobs ? EkString(u"LimiterSlope.Editor") : EkString(u"LimiterSlope"),
        Translate(u"Slope"), whole,
        Translate(
            u"<name>Slope</name> defines balance between band thresholds therefore it basically defines "
            u"resulting sound character. Negative value provides more energy for bass frequencies, which is "
            u"often desirable."));

    auto* const modeSwitcher = new EkSwitcher(
        &area, u"LimiterMode",
        std::make_unique<EkValueEnum<EkLimiterMode>>(reinterpret_cast<int32_t*>(&limiter.mode)));
    limiterMode = modeSwitcher;
    modeSwitcher->enableSaveState = false;
    modeSwitcher->SetHelp(GetDocumentation(u"BrantelMode"));
    // The switcher has already written the new mode into the limiter, so the handler only
    // announces it. The mode isn't in bindings, which is why limiterMode is kept and refreshed in
    // Changed.
    modeSwitcher->OnChange.AddHandler(*this, [this] { limiter.OnGlobalChange(); });
    area.AddLabel(EkContentDataRef::ConstructText(Translate(u"Mode")), *modeSwitcher);
    grid->SetColumnSpan(*modeSwitcher, 3, true);
}

// ---- Bands and master ----

void EkCustomEditor::CreatePanels(EkControl& container) {
    // The button works directly on the flag behind state, so that flag must outlive the panel. The
    // reference is taken before the button is moved into the panel, as the pointer is empty
    // afterwards.
    const auto addCaptionSwitch = [](EkControl& panel, EkString id, EkContentDataRef content, bool* state,
                                     const EkString& help) -> EkCaptionButton& {
        auto button = std::make_unique<EkCaptionButton>(std::move(id), std::move(content), state);
        button->description = help;
        EkCaptionButton& added = *button;
        panel.AddCaptionButton(std::move(button));
        return added;
    };

    const EkString& masterName = limiter.masterModule->GetName();
    masterPanel = new EkPluginParameters(&container, u"MasterPluginParameters", bindings, GetMode(), true);
    masterPanel->SetPlugin(*limiter.masterModule);
    masterPanel->SetCaption(masterName, EkCaptionType::Normal);
    masterPanel->SetHelp(
        u"<name>" + masterName +
        u"  panel</name> contains parameters of the master effect performed after the bands are "
        u"processed and the signal is mixed back together.");
    // Index -1 stands for the master here and in GetBand below; bands use 0 and up.
    AddPanelCommands(limiter, *masterPanel, -1);
    presets.GetBand(-1).AddPresetButtons(*masterPanel);
    addCaptionSwitch(*masterPanel, u"Enable", EkContentDataRef::ConstructImage(EkStdIcon::Enable),
                     &limiter.masterEnabled,
                     Translate(u"<name><img icon=enable> button</name> enables or disables the effect."))
        .OnClick.AddHandler(*this, &EkCustomEditor::ActualiseMaster);
    // Set directly, because ActualiseMaster refreshes the panel only when the value differs from
    // the one it holds.
    masterPanel->childrenEnabled = limiter.masterEnabled;
    (new EkLayoutBottom(&container))->AddControl(*masterPanel);

    bandPages = new EkLayoutSwitch(&container);
    for (int i = 0; i < Plugin::MaximumBands; ++i) {
        const EkString number = EkString::FromInteger(i + 1);
        // Every band gets its panel now, in use or not, and bandPages shows one at a time.
        // Inserting a band therefore creates no panels. Index 0 becomes "BandParameters1".
        auto* const panel = bandPanels[i] =
            new EkPluginParameters(&container, u"BandParameters" + number, bindings, GetMode(), true);
        panel->SetPlugin(*limiter.bands[i].module);
        panel->SetCaption(Translate(u"Band") + u" " + number, EkCaptionType::Normal);
        panel->SetHelp(
            Translate(u"<name>Band panel</name> contains parameters of particular band. You can select a "
                      u"band using the selector above.") +
            Translate(u" Processing is performed on separate bands first and the master is processed "
                      u"afterwards."));
        AddPanelCommands(limiter, *panel, i);
        // The module's settings that are no parameters.
        auto detector = std::make_unique<EkCaptionButton>(
            EkString(u"Settings"), EkContentDataRef::ConstructText(Translate(u"Settings")));
        // The index is captured by value, since the click comes long after the loop has ended.
        detector->OnClick.AddHandler(*this, [this, i] {
            detectorWindow = &OpenDialog(std::make_unique<DetectorWindow>(*this, limiter, i), *this, *this,
                                         [](DetectorWindow*, int) {});
        });
        // The button sits on the caption of the Advanced group inside the panel, not on the
        // panel's own, so SetPlugin has to come before this lookup.
        panel->GetControl(limiter.bands[i].engine->records[EkDynamicsAudioEffectPlugin::Advanced])
            ->AddCaptionButton(std::move(detector));
        presets.GetBand(i).AddPresetButtons(*panel);
        // All band panels share the limiter's one link flag, so switching it on one panel switches
        // it for all.
        addCaptionSwitch(
            *panel, u"link", EkContentDataRef::ConstructText(u"Link"), &limiter.link,
            Translate(u"<name>Link button</name> enables parameter linking between bands. Every change "
                      u"performed with this enabled changes all bands."));
        bandPages->AddControl(*panel);
    }
}

void EkCustomEditor::ActualiseMaster() {
    const bool isEnabled = LoadShared(limiter.masterEnabled);
    // The exchange stores the new state and compares it with the old one in a single step, so the
    // panel is refreshed only on a real change. This runs on every state change, mostly without
    // anything to do.
    if (std::exchange(masterPanel->childrenEnabled, isEnabled) != isEnabled) masterPanel->Refresh();
}

void EkCustomEditor::ShowSelectedBand() {
    // The stored selection may point past the last band, for instance after one was removed: with
    // three bands, 5 becomes 2. There has to be at least one band, or the upper limit would lie
    // below the lower one.
    const int selected = std::clamp(int(LoadShared(limiter.selectedBand)), 0, limiter.GetBandCount() - 1);
    // The selection handler is attached in the constructor, before any panels exist, hence the
    // test.
    if (bandPages) bandPages->ShowOnly(bandPanels[selected]);
}

// ---- What happens elsewhere ----

void EkCustomEditor::Changed(EditorChange what, int index) {
    // Only notes that something was missed; the rest of the method runs for a hidden window as
    // well. OnOpened catches up on the bound controls.
    if (!IsWindowVisible()) outOfDate = true;
    PluginEditor::Changed(what, index);
    if (what == EditorChange::Processing) {
        SetMeterFormat();
        ShowChannelMode();
        // ShowChannelMode merely swaps the button's content, so the refresh has to follow it.
        Refresh();
    }
    // A loaded state can alter anything, including the number of bands and values that are no
    // parameters, so each part that keeps its own view is refreshed here.
    if (what == EditorChange::State) {
        ShowSelectedBand();
        ShowBandMeters();
        limiterMode->Actualise();
        ActualiseMaster();
        macros.Actualise();
        simpleFace.Actualise();
    }
    if (what == EditorChange::Parameter) {
        macros.Changed(index);
        simpleFace.Changed(index);
        if (midiWindow) midiWindow->Changed(index);
    }
    // The column shows no parameter records, so a single parameter change skips it and spares the
    // lock and the repainting.
    if (what != EditorChange::Parameter) ActualiseColumn();
    if (what == EditorChange::State && midiWindow) midiWindow->ActualiseAll();
    // Detector settings are no parameters, so an open window learns of new ones only by this
    // reload.
    if (what == EditorChange::State && detectorWindow) detectorWindow->Reload();
    bands.Rebuild();
}

void EkCustomEditor::OnTimer() {
    // After the base class only the meters of the face on show are updated; the other group is
    // detached.
    PluginEditor::OnTimer();
    (simpleFace.IsShown() ? simpleFace.meters : meters).Update();
    if (midiWindow) midiWindow->Update();
}

void EkCustomEditor::OnOpened() {
    // However many changes came while the window was hidden, the bound controls are refreshed
    // once, and the flag is cleared in the same step.
    if (std::exchange(outOfDate, false)) bindings.ActualiseAll();
    SetMeterFormat();
    AttachMeters();
    presets.OfferExchange();
}

void EkCustomEditor::OnClosed() {
    // Both groups are detached, so it doesn't matter which face was showing.
    meters.Detach();
    simpleFace.meters.Detach();
    // Nobody would see that they go on learning.
    macros.Close();
    if (midiWindow) midiWindow->Close();
}
