#pragma once

#include "effect/EkHarvonelAudioEffectPlugin.h"
#include "presets/EkPresetManager.h"

#include <array>

// All presets of one instance: of the whole plug-in, its MIDI slots, each band and the master. Whoever makes
// an instance makes them with it, since the host and MIDI load presets without an editor, too.
class PluginPresets final : public EkEventTarget {
  public:
    explicit PluginPresets(EkHarvonelAudioEffectPlugin& plugin);
    // With the gate held.
    ~PluginPresets() override;

    EkPresetManager& GetPlugin() { return whole.manager; }
    EkPresetManager& GetControllers() { return controllers.manager; }
    // -1: of the master.
    EkPresetManager& GetBand(int band) { return bands[size_t(band + 1)]->manager; }

    // Plays each preset of the plug-in for some seconds and gives it the output gain with which it is as loud
    // as its input. Without sound they stay as they are.
    void ProcessPresets(EkControl& control);
    // Asks for the user's details, then sends the present settings to the maker.
    void SubmitPreset(EkControl& control);

    // In the plug-in configuration: whether presets are exchanged with the maker's server.
    static constexpr std::u16string_view exchangeSwitch = u"OnlinePresetExchange";
    // Puts that switch there, off, for those who look for it.
    void OfferExchange() const;

  private:
    struct Whole final : PresetOwner {
        explicit Whole(EkHarvonelAudioEffectPlugin& plugin);
        void SavePreset(EkXMLItem& preset) override { plugin.SaveSettings(preset); }
        void LoadPreset(EkXMLItem& preset) override { plugin.LoadSettings(preset); }

        EkHarvonelAudioEffectPlugin& plugin;
        EkPresetManager manager;
    };
    struct Controllers final : PresetOwner {
        explicit Controllers(EkHarvonelAudioEffectPlugin& plugin);
        void SavePreset(EkXMLItem& preset) override;
        void LoadPreset(EkXMLItem& preset) override;

        EkHarvonelAudioEffectPlugin& plugin;
        EkPresetManager manager;
    };
    struct Band final : PresetOwner {
        Band(EkHarvonelAudioEffectPlugin& plugin, int band);
        void SavePreset(EkXMLItem& preset) override {
            plugin.StoreBand(band, EkStoreContext::Saving(preset));
        }
        void LoadPreset(EkXMLItem& preset) override {
            plugin.StoreBand(band, EkStoreContext::Loading(preset));
        }

        EkHarvonelAudioEffectPlugin& plugin;
        const int band; // -1: the master
        EkPresetManager manager;
    };

    EkHarvonelAudioEffectPlugin& plugin;
    Whole whole;
    Controllers controllers;
    std::array<std::unique_ptr<Band>, EkHarvonelAudioEffectPlugin::MaximumBands + 1> bands;
};
