#pragma once

#include "plugin/EkPlugin.h"
#include "presets/EkPresetManager.h"

// Presets of one group of a module's parameters: the records from `first` up to the next group. The module
// holds it, and puts the manager where the parameter panel and random settings look for it:
//
//     records[Tremolo].presets = &tremoloPresets.manager;
class EkPresetManagerPluginGroupBase final : PresetOwner {
  public:
    EkPresetManagerPluginGroupBase(EkPlugin& plugin, int first, EkString name)
        : manager(*this, std::move(name)), plugin(plugin), first(first) {}

    EkPresetManager manager;

  private:
    void SavePreset(EkXMLItem& preset) override { plugin.SaveParameterGroup(first, preset); }
    void LoadPreset(EkXMLItem& preset) override { plugin.LoadParameterGroup(first, preset); }

    EkPlugin& plugin;
    const int first;
};
