#pragma once

#include "editor/ParameterBindings.h"
#include "effect/EkHarvonelAudioEffectPlugin.h"
#include "graphs/meters/EkPeakMeter.h"

class EkLayoutSwitch;
class EkSelector;

// The face of the editor for ready-made sounds: a list of them, meters, and the macros that have a name.
// "Edit" leads to the full editor and back. Only where the maker has shipped such sounds.
class SimpleFace final : public EkEventTarget {
  public:
    SimpleFace(EkHarvonelAudioEffectPlugin& plugin, ParameterBindings& bindings);

    // Gives the area for the full editor: that of the window when there is no simple face.
    EkControl& Create(EkControl& editor, const EkString& help);
    // Whether it is seen in place of the full editor.
    bool IsShown() const { return pages && !LoadShared(plugin.editActivePreset); }
    // After settings were loaded, and after one of the host's parameters has moved.
    void Actualise();
    void Changed(int parameter);

    EkPeakMeter meters;
    EkEvent<EkOnNotifyParams> OnFaceChange;

  private:
    void CreateMeters(EkControl& face);
    void RebuildMultiParameterPanel();
    void AddMacro(EkControl& row, int index, const MacroSettings& macro);
    void AddSwitch(EkControl& cell, int index, const MacroSettings& macro);
    void ShowFace();

    EkHarvonelAudioEffectPlugin& plugin;
    ParameterBindings& bindings;
    EkLayoutSwitch* pages = nullptr;
    EkControl *simple = nullptr, *full = nullptr, *editors = nullptr;
    EkSelector* selector = nullptr;
    // The buttons of macros.
    struct Switch {
        EkControlPointer button;
        bool isOn = false;
    } switches[EkHarvonelAudioEffectPlugin::MacroCount];
};
