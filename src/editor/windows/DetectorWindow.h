#pragma once

#include "effect/EkHarvonelAudioEffectPlugin.h"
#include "graphs/envelopes/EkEnvelopeEditorControl.h"
#include "gui/EkWindow.h"

// What a band's detector hears, and how it follows. Everything takes effect at once, and only what the user
// has edited: the host may load a project meanwhile.
class DetectorWindow final : public EkWindow {
  public:
    DetectorWindow(EkControl& owner, EkHarvonelAudioEffectPlugin& plugin, int band);

    // Somebody else has changed the band.
    void Reload();

  private:
    void Edit(const std::function<void(DynamicsSettings&)>& change);
    void UpdateShapeGraphs();

    EkHarvonelAudioEffectPlugin& plugin;
    const int band;
    DynamicsSettings settings; // what the window shows
    EkEnvelopeEditorControl *attack = nullptr, *release = nullptr;
};
