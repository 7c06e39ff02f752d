#include "host/CreateProductPlugin.h"

#include "editor/EkCustomEditor.h"
#include "editor/PluginPresets.h"

// Alone in its file, so that a module of the tests can link one of its own.
std::unique_ptr<EditorHolder> CreateProductEditor(EkAudioPlugin& plugin) {
    auto& limiter = static_cast<EkHarvonelAudioEffectPlugin&>(plugin);
    // The holder keeps them from now on: the host and MIDI load presets without an editor.
    const auto presets = std::make_shared<PluginPresets>(limiter);
    return std::make_unique<EditorHolder>(
        [&limiter, presets] { return std::make_unique<EkCustomEditor>(limiter, *presets); });
}
