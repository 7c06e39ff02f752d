#include "GalleryPage.h"
#include "editor/EkCustomEditor.h"
#include "editor/PluginPresets.h"
#include "editor/windows/DetectorWindow.h"
#include "editor/windows/MidiWindow.h"
#include "editor/windows/MorphWindow.h"
#include "editor/windows/MultiParameterEditor.h"
#include "editor/windows/SettingsWindow.h"
#include "editor/windows/StyleWindow.h"
#include "host/EkModule.h"
#include "host/ModuleHandle.h"

// The plug-in's editor in its three modes, and the windows that it opens.

namespace {

// A plug-in that nobody plays.
struct Instance {
    explicit Instance(EkEditorMode mode) {
        plugin.InitProcessing();
        plugin.SetEditorMode(mode);
        editor.CreateContents();
    }

    EkHarvonelAudioEffectPlugin plugin{ModuleHandle::GetModule().GetSurroundings()};
    PluginPresets presets{plugin};
    EkCustomEditor editor{plugin, presets};
    std::unique_ptr<EkWindow> opened; // by the editor
};

template <EkEditorMode Mode> std::shared_ptr<EkWindow> MakeEditor() {
    const auto instance = std::make_shared<Instance>(Mode);
    return {instance, &instance->editor};
}

template <class Open> std::shared_ptr<EkWindow> MakeDialog(Open open) {
    const auto instance = std::make_shared<Instance>(EkEditorMode::Knobs);
    instance->opened = open(*instance);
    return {instance, instance->opened.get()};
}

const GalleryPage pages[] = {
    {"editor-sliders", MakeEditor<EkEditorMode::Sliders>},
    {"editor-knobs", MakeEditor<EkEditorMode::Knobs>},
    {"editor-buttons", MakeEditor<EkEditorMode::Buttons>},
    {"window-settings",
     [] {
         return MakeDialog(
             [](Instance& of) { return std::make_unique<SettingsWindow>(of.editor, of.plugin, of.presets); });
     }},
    {"window-surround",
     [] {
         return MakeDialog(
             [](Instance& of) { return std::make_unique<SurroundWindow>(of.editor, of.plugin); });
     }},
    {"window-midi",
     [] {
         return MakeDialog([](Instance& of) {
             return std::make_unique<MidiWindow>(of.editor, of.plugin, of.presets.GetControllers());
         });
     }},
    {"window-macro",
     [] {
         return MakeDialog(
             [](Instance& of) { return std::make_unique<MultiParameterEditor>(of.editor, of.plugin, 0); });
     }},
    {"window-morph",
     [] {
         return MakeDialog([](Instance& of) { return std::make_unique<MorphWindow>(of.editor, of.plugin); });
     }},
    {"window-detector",
     [] {
         return MakeDialog(
             [](Instance& of) { return std::make_unique<DetectorWindow>(of.editor, of.plugin, 0); });
     }},
};

} // namespace
