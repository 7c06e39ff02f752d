/*
 * Ties the preset managers of one instance to the settings they save and load. Each owner turns
 * its manager's requests into reads or writes of its own part of the plug-in. The constructor
 * hangs the managers into the plug-in, and the destructor clears those pointers before the
 * managers go.
 */
#include "editor/PluginPresets.h"

#include "io/EkStoreContext.h"

PluginPresets::Whole::Whole(EkHarvonelAudioEffectPlugin& plugin)
    : plugin(plugin), manager(*this, plugin.name, &plugin.presetIndex) {
    // The configuration is asked at each call, not once here.
    manager.wantsExchange = [&plugin] {
        return TextToInteger(
                   plugin.LoadPluginConfiguration().GetAttributeOrDefault(exchangeSwitch)) != 0;
    };
}

PluginPresets::Controllers::Controllers(EkHarvonelAudioEffectPlugin& plugin)
    : plugin(plugin), manager(*this, plugin.name + u"Controllers") {}

void PluginPresets::Controllers::SavePreset(EkXMLItem& preset) {
    LimiterSettings settings = plugin.GetSettings();
    StoreControllers(EkStoreContext::Saving(preset), settings.controllers, settings.noteControllers);
}

void PluginPresets::Controllers::LoadPreset(EkXMLItem& preset) {
    LimiterSettings settings;
    StoreControllers(EkStoreContext::Loading(preset), settings.controllers, settings.noteControllers);
    {
        // The lock covers only the exchange of the slots; the host and the editor are told after
        // it is released.
        EkSynchronizerGuard guard(plugin.settingsLock);
        plugin.midiControllers.SetSettings(settings.controllers, settings.noteControllers);
    }
    plugin.SendAllParametersToHost();
    plugin.NeedUpdateEditor(EditorChange::State);
}

// The master's presets mean other parameters.
PluginPresets::Band::Band(EkHarvonelAudioEffectPlugin& plugin, int band)
    : plugin(plugin), band(band), manager(*this, band < 0 ? EkString(u"EkLimiterMaster") : u"EkLimiter") {}

PluginPresets::PluginPresets(EkHarvonelAudioEffectPlugin& plugin)
    : plugin(plugin), whole(plugin), controllers(plugin) {
    // Slot 0 gets band -1, the master, and slot 1 gets band 0, which matches the band + 1 in
    // GetBand.
    for (size_t i = 0; i < bands.size(); ++i) bands[i] = std::make_unique<Band>(plugin, int(i) - 1);
    plugin.presetSource = &whole.manager;
    for (int i = 0; i < plugin.MaximumBands; ++i) plugin.bands[i].presets = &GetBand(i);
}

void PluginPresets::OfferExchange() const {
    // A switch that is already there keeps its value, on or off.
    if (plugin.LoadPluginConfiguration().FindAttribute(exchangeSwitch)) return;
    try {
        plugin.EditPluginConfiguration(
            [](EkXMLItem& configuration) { configuration.SetAttributeInteger(exchangeSwitch, 0); });
    } catch (const EkException&) { // it is off as well where nothing can be written
    }
}

PluginPresets::~PluginPresets() {
    plugin.presetSource = nullptr;
    for (auto& band : plugin.bands) band.presets = nullptr;
}
