#pragma once

#include "editor/EkEditor.h"
#include "editor/EkPluginParameters.h"
#include "effect/EkAudioEffectPluginToAudioPluginAdapter.h"

class EkPresetManager;

// The editor of any effect of the maker: a caption row with presets, bypass and panic above the parameters of
// one module. Derived editors keep the caption row and put what they like below it.
class PluginEditor : public EkEditor {
  public:
    // What the plug-in is made of, as far as its editor shows it. All of it outlives the editor.
    struct Parts {
        EkPluginHost* module = nullptr;     // whose parameters it shows
        EkPresetManager* presets = nullptr; // null: no preset buttons
    };
    PluginEditor(EkAudioEffectPluginToAudioPluginAdapter& plugin, EkString id, Parts parts);

    void CreateContents() override;
    void Changed(EditorChange what, int index) override;

  protected:
    // Gives the control in which the rest of the editor is built.
    virtual EkControl& CreateTopBar();
    EkCaptionButton& AddSwitch(EkString id, EkContentDataRef content, bool* state, const EkString& help);
    EkCaptionButton& AddButton(EkString id, EkContentDataRef content, const EkString& help);
    EkString GetDocumentation(std::u16string_view id) const {
        return plugin.surroundings.LoadDocumentation(id);
    }
    EkEditorMode GetMode() const { return plugin.GetEditorMode(); }

    EkAudioEffectPluginToAudioPluginAdapter& plugin;
    const Parts parts;
    ParameterBindings bindings;

  private:
    EkCaptionButton& Add(std::unique_ptr<EkCaptionButton> button, const EkString& help);

    bool bypassed = false; // what the button shows
    EkControlPointerTo<EkPluginParameters> parameters;
};
