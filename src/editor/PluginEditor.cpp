/*
 * Builds the content and the caption buttons of the plug-in's window and keeps them up to date.
 * CreateContents starts with CreateTopBar, which clears the old bindings and picks the default
 * mode, and only then makes the parameters that bind anew. Later changes arrive in Changed, which
 * passes them to the bindings, the parameters or the bypass switch.
 */
#include "editor/PluginEditor.h"

#include "foundation/Translate.h"
#include "gui/EkCaptionButton.h"
#include "gui/EkLayoutSide.h"
#include "gui/EkWindows.h"
#include "presets/EkPresetManager.h"

PluginEditor::PluginEditor(EkAudioEffectPluginToAudioPluginAdapter& plugin, EkString id, Parts parts)
    : EkEditor(plugin, std::move(id)), plugin(plugin), parts(parts), bindings(plugin) {
    // The host's window has buttons for all else.
    SetCaptionFlags(HelpButton);
}

void PluginEditor::CreateContents() {
    EkControl& area = CreateTopBar();
    (new EkLayoutTop(&area))->AddControl(*new EkContainer(&area, u"UserControls"));
    auto* const container = new EkContainer(&area, u"PluginParametersContainer");
    area.SetClientControl(container);
    parameters = new EkPluginParameters(container, u"MainPluginParameters", bindings, GetMode());
    container->SetClientControl(parameters);
    // Without a module the parameters are still created, but are given no plug-in to show.
    if (parts.module) parameters->SetPlugin(*parts.module);
}

EkControl& PluginEditor::CreateTopBar() {
    // Must come before any control is made: later it would also drop the bindings of the new ones.
    bindings.Clear();
    // Sliders take the most height. With them, the last rows would lie below a small screen.
    const bool isLow = EkWindows::Get().GetWorkArea(this).GetSize().y < GetStyle().ScaleY(840);
    // If the style scales 840 to 1260, a work area 1040 high gets knobs and one of 1260 or more
    // gets sliders.
    plugin.defaultEditorMode = isLow ? EkEditorMode::Knobs : EkEditorMode::Sliders;
    SetCaption(plugin.name, EkCaptionType::Normal);
    if (parts.presets) parts.presets->AddPresetButtons(*this).description = GetDocumentation(u"FPresets");
    // The switch below works on this member through a pointer, so it needs the present state
    // before the button is made.
    bypassed = plugin.IsBypassed();
    AddSwitch(u"Bypass", EkContentDataRef::ConstructText(Translate(u"Bypass")), &bypassed, {})
        .OnClick.AddHandler(*this, [this] {
            // By now the switch has put its new state into `bypassed`. The host is told only if
            // there is an adapter.
            plugin.SetBypass(bypassed);
            if (plugin.hostAdapter) plugin.hostAdapter->SendBypassAutomation(bypassed);
        });
    AddButton(
        u"Panic", EkContentDataRef::ConstructText(u"!"),
        Translate(
            u"<name>! button</name> resets the plugin state. You can use it to force to plugin to "
            u"rereport latency to the host and to avoid any audio problems."
            u"<p>After you have changed the look-ahead of another plug-in, which reports it as latency, a "
            u"click brings the track back in time."
            u"<p>When a plug-in with a fault sends extreme values, filters may blow up and playback may "
            u"stop. A click resets them, and the sound is back."))
        .OnClick.AddHandler(*this, [this] {
            // Latency is reported last, so the host gets the value that holds after processing was
            // set up again.
            plugin.InitProcessing();
            plugin.SkipInterpolation();
            // Also when it is what the host should know already.
            if (plugin.hostAdapter) plugin.hostAdapter->ReportLatency();
        });
    return *this;
}

// The reference is taken before the move, which empties `button` but leaves the object where it
// is. It lasts as long as the window keeps the button.
EkCaptionButton& PluginEditor::Add(std::unique_ptr<EkCaptionButton> button, const EkString& help) {
    EkCaptionButton& added = *button;
    added.description = help;
    AddCaptionButton(std::move(button));
    return added;
}

// The pointer is what makes the button a switch. What it points to must live as long as the button
// does, as a member of the editor does.
EkCaptionButton& PluginEditor::AddSwitch(EkString id, EkContentDataRef content, bool* state,
                                         const EkString& help) {
    return Add(std::make_unique<EkCaptionButton>(std::move(id), std::move(content), state), help);
}

EkCaptionButton& PluginEditor::AddButton(EkString id, EkContentDataRef content, const EkString& help) {
    return Add(std::make_unique<EkCaptionButton>(std::move(id), std::move(content)), help);
}

// Only a change of a parameter uses the index. A change of processing alters nothing that is shown
// here.
void PluginEditor::Changed(EditorChange what, int index) {
    switch (what) {
    case EditorChange::Parameter:
        return bindings.Changed(index);
    case EditorChange::State:
        bindings.ActualiseAll();
        // Null until CreateContents has run, and a change may come before that.
        if (parameters) parameters->Actualise();
        return;
    case EditorChange::Bypass:
        // Only copies the state and doesn't call SetBypass, so a change that came from the host
        // isn't sent back to it.
        bypassed = plugin.IsBypassed();
        return Refresh(); // the style shows the caption's buttons
    case EditorChange::Processing:
        return;
    }
}
