#include "host/CreateProductPlugin.h"

#include "editor/EkCustomEditor.h"

// Alone in its file, so that a module of the tests can link one of its own.
std::unique_ptr<EditorHolder> CreateProductEditor(EkAudioPlugin& plugin) {
    auto& limiter = static_cast<EkHarvonelAudioEffectPlugin&>(plugin);
    return std::make_unique<EditorHolder>(
        [&limiter] { return std::make_unique<EkCustomEditor>(limiter, nullptr); });
}
