#pragma once

#include "editor/BandGraph.h"
#include "editor/MacroControls.h"
#include "editor/PluginEditor.h"
#include "editor/SimpleFace.h"
#include "graphs/meters/EkPeakMeter.h"

class DetectorWindow;
class EkSelector;
class MidiWindow;
class EkLayoutSwitch;
class PluginPresets;

// The main window of the product:
//
//     caption row
//     top:    band graph, gains below it | meters                  | column: AGC, slots, copy, upsampling
//     panels: the selected band, then the master                   |
//     macros                                                       |
//
// What becomes higher is the graph and the meters.
class EkCustomEditor final : public PluginEditor {
  public:
    EkCustomEditor(EkHarvonelAudioEffectPlugin& plugin, PluginPresets& presets);

    EkHarvonelAudioEffectPlugin& GetLimiter() const { return limiter; }
    PluginPresets& GetPresets() const { return presets; }
    // Each replaces the one that is open.
    void ShowSettings();
    // With a slot for controllers it begins to learn.
    void ShowMidiSettings(int slot = -1);

    void CreateContents() override;
    EkPoint GetUsualSize() override;
    void Changed(EditorChange what, int index) override;
    void MidiHeard(int channel, int number) override;
    void NoteHeard(int channel, int note) override;
    void OnTimer() override;
    void OnOpened() override;
    void OnClosed() override;

  private:
    EkControl& CreateTopBar() override;
    void CreateCaption();
    void CreateColumn();
    void ActualiseColumn();
    // So that the output is as loud as the input.
    void SetOutputGain();
    void CreateMeters(EkControl& top);
    void CreateGains(EkControl& area);
    void CreatePanels(EkControl& container);
    void ActualiseMaster();
    void ShowSelectedBand();
    void ShowChannelMode();
    void ShowChannelModeMenu();
    void SetMeterFormat();
    void ShowBandMeters();
    // Those of the face that is seen.
    void AttachMeters();

    EkHarvonelAudioEffectPlugin& limiter;
    PluginPresets& presets;
    BandGraph bands;
    EkPeakMeter meters;
    MacroControls macros;
    SimpleFace simpleFace;
    EkCaptionButton* channelMode = nullptr;
    EkLayoutSwitch* bandPages = nullptr;
    EkPluginParameters* bandPanels[EkHarvonelAudioEffectPlugin::MaximumBands] = {};
    EkPluginParameters* masterPanel = nullptr;
    EkControl* bandMeters[EkHarvonelAudioEffectPlugin::MaximumBands] = {};
    EkControl* besideBandMeters = nullptr;
    EkControl* limiterMode = nullptr;
    // The column.
    int32_t upsampling = 1;
    bool gainCompensation = false;
    EkWindowPointer settingsWindow;
    EkControlPointerTo<MidiWindow> midiWindow;
    EkControlPointerTo<DetectorWindow> detectorWindow;
    EkControl* upsamplingSwitcher = nullptr;
    EkSelector* slots = nullptr;
    bool outOfDate = false; // something has changed while it was hidden
};
