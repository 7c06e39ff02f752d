#pragma once

#include "dsp/EkSignalGenerator.h"
#include "presets/EkPresetManager.h"

// The presets of a signal generator. Belongs to whoever owns that, since random settings draw on them, too.
class EkSignalGeneratorPresets final : PresetOwner {
  public:
    explicit EkSignalGeneratorPresets(EkSignalGenerator& generator) : generator(generator) {}

  private:
    void SavePreset(EkXMLItem& preset) override { generator.StoreSettings(preset); }
    void LoadPreset(EkXMLItem& preset) override { generator.LoadSettings(preset); }

    EkSignalGenerator& generator;

  public:
    EkPresetManager manager{*this, u"EkSignalGenerator", &generator.settings.currentPresetIndex};
};
