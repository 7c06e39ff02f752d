#pragma once

#include "effect/EkHarvonelAudioEffectPlugin.h"
#include "graphs/envelopes/EkEnvelopeEditorControl.h"
#include "gui/EkWindow.h"

// What a band's detector hears, and how it follows. Everything takes effect at once.
class DetectorWindow final : public EkWindow {
  public:
    DetectorWindow(EkControl& owner, EkHarvonelAudioEffectPlugin& plugin, int band);

  private:
    void Apply();
    void UpdateShapeGraphs();

    EkHarvonelAudioEffectPlugin& plugin;
    const int band;
    DynamicsSettings settings; // what the window shows
    EkEnvelopeEditorControl *attack = nullptr, *release = nullptr;
};
