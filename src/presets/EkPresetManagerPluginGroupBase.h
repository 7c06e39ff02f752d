#pragma once

#include "plugin/EkPlugin.h"
#include "presets/EkPresetManager.h"

// Presets of one group of a module's parameters: the records from `first` up to the next group. The parameter
// panel shows their buttons, since the first record leads to them.
class EkPresetManagerPluginGroupBase final : PresetOwner {
  public:
    EkPresetManagerPluginGroupBase(EkPlugin& plugin, int first, EkPluginParameter& record, EkString name)
        : manager(*this, std::move(name)), plugin(plugin), first(first) {
        record.presets = &manager;
    }

    EkPresetManager manager;

  private:
    void SavePreset(EkXMLItem& preset) override { plugin.SaveParameterGroup(first, preset); }
    void LoadPreset(EkXMLItem& preset) override { plugin.LoadParameterGroup(first, preset); }

    EkPlugin& plugin;
    const int first;
};
