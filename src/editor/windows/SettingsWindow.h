#pragma once

#include "controls/EkCheckBox.h"
#include "effect/EkHarvonelAudioEffectPlugin.h"
#include "gui/EkWindow.h"

class PluginPresets;

// What concerns sound quality and all instances. Everything takes effect at once.
class SettingsWindow final : public EkWindow {
  public:
    SettingsWindow(EkControl& owner, EkHarvonelAudioEffectPlugin& plugin, PluginPresets& presets);

  private:
    struct Choice;
    void CreateGeneral(EkControl& panel);
    void CreateCrossover(EkControl& panel);
    void CreateChannelModes(EkControl& panel);
    void CreateProtection(EkControl& panel);
    EkCheckBox& AddBox(EkControl& panel, EkString id, const EkString& title, const EkString& text, bool isOn,
                       std::function<void(bool isOn)> change);
    // One of several boxes, which stand below each other.
    void AddChoice(EkControl& panel, EkCheckBoxGroup& group, EkString id, const EkString& title,
                   const EkString& text, bool isOn, std::function<void()> choose);

    EkHarvonelAudioEffectPlugin& plugin;
    PluginPresets& presets;
    EkCheckBoxGroup crossoverKinds, channelModes, protections;
    int32_t defaultBandCount = LimiterBands::UsualCount, slope = 0;
    bool holdsBandCount = false; // the mouse does
};

// Which channels a surround instance limits.
class SurroundWindow final : public EkWindow {
  public:
    SurroundWindow(EkControl& owner, EkHarvonelAudioEffectPlugin& plugin);

  private:
    EkAudioPlugin::SurroundChannels channels;
};
