/*
 * Makes gallery pages of the real editor and of the windows that belong to it. Each page gets a
 * fresh Instance with a plug-in, its presets and an editor of its own, so that pages do not
 * influence one another through them. The makers return a pointer to one window that at the same
 * time keeps the whole Instance alive. They differ in whether that window is the editor itself, a
 * dialog constructed directly or one that the editor has opened.
 */
#include "GalleryPage.h"
#include "editor/EkCustomEditor.h"
#include "editor/PluginPresets.h"
#include "editor/windows/DetectorWindow.h"
#include "editor/windows/MidiWindow.h"
#include "editor/windows/MorphWindow.h"
#include "editor/windows/MultiParameterEditor.h"
#include "editor/windows/SettingsWindow.h"
#include "editor/windows/StyleWindow.h"
#include "gui/EkWindows.h"
#include "host/EkModule.h"
#include "host/ModuleHandle.h"
#include "presets/PresetElements.h"

// The plug-in's editor in its three modes, and the windows that it opens.

namespace {

// A plug-in that nobody plays.
struct Instance {
    explicit Instance(EkEditorMode mode) {
        plugin.InitProcessing();
        plugin.SetEditorMode(mode);
        Build();
    }
    // Runs a second time for MakeSimpleFace. The flag is cleared so that the minimal size is
    // worked out anew for the contents just created, before the layout and the usual size are
    // asked for.
    void Build() {
        editor.CreateContents();
        editor.GetWindow().minimalSizeComputed = false;
        editor.PrepareWindowLayout();
        editor.ChangeSize(editor.GetUsualSize());
    }

    // The order of these members matters. presets and editor are constructed from plugin, and
    // destruction goes the other way round: an opened dialog goes first, then the editor it refers
    // to, and the plug-in last.
    EkHarvonelAudioEffectPlugin plugin{ModuleHandle::GetModule().GetSurroundings()};
    PluginPresets presets{plugin};
    EkCustomEditor editor{plugin, presets};
    std::unique_ptr<EkWindow> opened; // by the editor
};

template <EkEditorMode Mode> std::shared_ptr<EkWindow> MakeEditor() {
    const auto instance = std::make_shared<Instance>(Mode);
    // Shares ownership of the Instance but points at its editor, so the last copy to go destroys
    // plug-in, presets and editor together.
    return {instance, &instance->editor};
}

template <class Open> std::shared_ptr<EkWindow> MakeDialog(Open open) {
    const auto instance = std::make_shared<Instance>(EkEditorMode::Knobs);
    // Has to be stored in the instance: the pointer returned below owns the Instance and not the
    // window it points to.
    instance->opened = open(*instance);
    return {instance, instance->opened.get()};
}

// What opens over the editor without a click.
template <class Open> std::shared_ptr<EkWindow> MakeOpened(Open open) {
    const auto instance = std::make_shared<Instance>(EkEditorMode::Knobs);
    instance->editor.Show();
    open(*instance);
    EkWindows::Get().Pump();
    // Takes the last window of the list for the one just opened. The editor must therefore be
    // shown before open is called.
    return {instance, EkWindows::Get().GetWindows().back()};
}

// Fills presets and macros into an instance whose editor has already been built by the
// constructor, then builds the contents once more so that they are made from the new data.
std::shared_ptr<EkWindow> MakeSimpleFace() {
    const auto instance = std::make_shared<Instance>(EkEditorMode::Knobs);
    Instance& of = *instance;
    for (const char16_t* const name : {u"Mastering", u"Drums", u"Vocal", u"Bass", u"Broadcast"})
        of.plugin.activePresets.entries.Add({EkString(name), EkString()});
    int index = 0;
    for (const char16_t* const name : {u"Loudness", u"Punch", u"Air"}) {
        MacroSettings macro;
        macro.name = EkString(name);
        // Just the third macro, Air, gets a group. The index is raised in the line below, after
        // this test, so the macros land in places 0 to 2.
        if (index == 2) macro.group = u"Colour";
        of.plugin.macros[index++].Load(macro);
    }
    of.editor.DeleteChildren();
    // Caption buttons are kept in a list apart from the children, so both have to be emptied
    // before the contents are created again.
    of.editor.ClearCaptionButtons();
    of.Build();
    return {instance, &of.editor};
}

// The pages enter themselves in the gallery's list by address, so they need to stay where they
// are. Their order here is free, as that list is sorted by name.
const GalleryPage pages[] = {
    {"editor-simple", MakeSimpleFace},
    {"window-help",
     [] { return MakeOpened([](Instance& of) { of.editor.ShowHelp(of.editor, HelpRequest::Button); }); }},
    {"window-presetsfilled",
     [] {
         return MakeOpened([](Instance& of) {
             // The last name contains markup characters, which lets the page show how the window
             // treats them in a name.
             for (const char16_t* const name : {u"Loud drums", u"Soft master", u"Voice <b>&</b> strings"})
                 of.presets.GetPlugin().AddPreset(of.editor, PresetPlace(), EkString(name));
             of.presets.GetPlugin().ShowPresetWindow(of.editor);
         });
     }},
    {"window-banks",
     [] {
         return MakeDialog([](Instance& of) {
             MacroSettings macro;
             macro.mode = EkMultiParameterMode::Banks;
             macro.name = u"Loudness";
             macro.links[0].parameterName = u"Band 1 - Advanced - Release";
             // Loaded before the window is made, and into macro 0, the one that the window below
             // is told to edit.
             of.plugin.macros[0].Load(macro);
             return std::make_unique<MultiParameterEditor>(of.editor, of.plugin, 0);
         });
     }},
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
