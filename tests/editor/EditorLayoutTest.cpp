/*
 * Builds the whole editor and its secondary windows for every listed mode and scale, on a stub
 * window system, and looks for layout faults. Check walks down the tree of controls and adds a
 * line of text for each fault, so that one run lists them all instead of stopping at the first.
 * The window system and the style have to be there before the plug-in and its editor are made, and
 * are closed after those are gone.
 */
#include "editor/EkCustomEditor.h"

#include "editor/PluginPresets.h"
#include "editor/windows/DetectorWindow.h"
#include "editor/windows/MidiWindow.h"
#include "editor/windows/MorphWindow.h"
#include "editor/windows/MultiParameterEditor.h"
#include "editor/windows/SettingsWindow.h"
#include "gui/EkWindows.h"
#include "io/EkFile.h"
#include "io/EkResourceSet.h"
#include "io/EkXMLItem.h"
#include "styles/EkTexturedStyle.h"
#include "support/Folders.h"
#include "support/StubWindowSystem.h"

#include <gtest/gtest.h>

// Whatever the mode and the size of the editor: all that it and its windows show has its place.

namespace {

const EkResourceSet& GetBundle() {
    // Loaded at the first call and kept until the program ends, since the styles and plug-ins of
    // all rounds are given its address.
    static const std::unique_ptr<EkResourceSet> bundle = [] {
        auto loaded = std::make_unique<EkResourceSet>();
        loaded->LoadFromFile(EkFile::FromNative(BUILD_FOLDER "/resources.ekrf"));
        return loaded;
    }();
    return *bundle;
}

std::unique_ptr<EkTexturedStyle> MakeStyle(double scale) {
    auto style = std::make_unique<EkTexturedStyle>(StyleSources{&GetBundle(), {}, {}});
    EkXMLItem configuration(u"StyleConfiguration");
    configuration.SetAttributeReal(u"ResizeX", scale);
    configuration.SetAttributeReal(u"ResizeY", scale);
    style->LoadConfiguration(configuration);
    return style;
}

std::string Describe(const EkControl& control) {
    const EkRect rect = control.GetWindowRect();
    return control.GetIdPath().ToUTF8() + " (" + std::to_string(rect.x1) + "," + std::to_string(rect.y1) +
           " " + std::to_string(rect.GetWidth()) + "x" + std::to_string(rect.GetHeight()) + ")";
}

// Rectangles of children are relative to their parent, so its size is the limit and the recursion
// needs no offsets. A hidden child is skipped together with all that is in it.
void Check(EkControl& parent, std::vector<std::string>& faults) {
    const EkPoint room = parent.GetShownSize();
    std::vector<EkControl*> shown;
    for (EkControl* const child : parent.GetChildren()) {
        if (!child->IsVisible()) continue;
        const EkRect rect = child->GetWindowRect();
        // x2 and y2 are the last pixels inside: in a parent 100 wide, a child may reach x2 = 99,
        // and 100 is a fault.
        if (rect.x1 < 0 || rect.y1 < 0 || rect.x2 >= room.x || rect.y2 >= room.y)
            faults.push_back("leaves its parent: " + Describe(*child) + " in " + Describe(parent));
        // Compared with earlier siblings alone, so that an overlapping pair is reported once.
        for (EkControl* const other : shown)
            if (!rect.Intersection(other->GetWindowRect()).IsEmpty())
                faults.push_back("covers " + Describe(*other) + ": " + Describe(*child));
        EkStyle& style = child->GetStyle();
        const EkPoint content = child->GetContentSize(), caption = style.GetMinimalControlSize(*child);
        // The width has to hold the larger of the content and the style's minimum; the height goes
        // by the content alone.
        const EkPoint needed = style.ComputeControlSize(*child, {std::max(content.x, caption.x), content.y});
        if (needed.x > rect.GetWidth() || needed.y > rect.GetHeight())
            faults.push_back("cuts its content: " + Describe(*child) + ", needs " + std::to_string(needed.x) +
                             "x" + std::to_string(needed.y));
        shown.push_back(child);
        Check(*child, faults);
    }
}

// Takes a temporary, which lives until the end of the caller's statement. Each window is therefore
// gone before the next one is made.
void CheckWindow(EkWindow&& window, std::vector<std::string>& faults) {
    window.Show();
    Check(window, faults);
}

} // namespace

TEST(EditorLayout, EverythingHasItsPlace) {
    for (const EkEditorMode mode : {EkEditorMode::Sliders, EkEditorMode::Knobs, EkEditorMode::Buttons})
        for (const double scale : {0.8, 1.0, 1.5, 2.0}) {
            StubWindowSystem::Open();
            EkWindows::Get().SetStyle(MakeStyle(scale));
            {
                // Declared first in this block and so destroyed last: the plug-in is given paths
                // in this folder. The block itself ends before the window system closes.
                const TemporaryFolder folder;
                const EkString path = EkFile::FromNative(folder.path().string());
                EkHarvonelAudioEffectPlugin plugin({path, path, &GetBundle()});
                plugin.InitProcessing();
                plugin.SetEditorMode(mode);
                PluginPresets presets(plugin);
                EkCustomEditor editor(plugin, presets);
                editor.CreateContents();
                editor.PrepareWindowLayout();
                editor.Show();
                std::vector<std::string> faults;
                Check(editor, faults);
                for (const auto kind : {EkMultiParameterMode::Normal, EkMultiParameterMode::Banks}) {
                    // The window for macro 0 is made after the settings are loaded, once for each
                    // mode, with a long parameter name in the first link to take up room.
                    MacroSettings macro;
                    macro.mode = kind;
                    macro.links[0].parameterName = u"Band 1 - Advanced - Release";
                    plugin.macros[0].Load(macro);
                    CheckWindow(MultiParameterEditor(editor, plugin, 0), faults);
                }
                CheckWindow(SettingsWindow(editor, plugin, presets), faults);
                CheckWindow(SurroundWindow(editor, plugin), faults);
                CheckWindow(MidiWindow(editor, plugin, presets.GetControllers()), faults);
                CheckWindow(DetectorWindow(editor, plugin, 0), faults);
                CheckWindow(MorphWindow(editor, plugin), faults);
                std::string all;
                for (const std::string& fault : faults) all += "\n" + fault;
                EXPECT_TRUE(faults.empty()) << GetEnumName(mode).ToUTF8() << " " << scale << all;
                // The limit in pixels holds for the unscaled editor in one mode; larger scales may
                // exceed it.
                if (scale == 1 && mode == EkEditorMode::Knobs) {
                    EXPECT_LE(editor.GetShownSize().x, 850) << "for small screens";
                    EXPECT_LE(editor.GetShownSize().y, 620);
                }
            }
            EkWindows::Get().Close();
        }
}
