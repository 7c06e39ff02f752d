/*
 * Fills the window of the tryout plugin. CreateContents lets the base class build its part first,
 * since the graph, the band panels and the row with shape and response all go into the control
 * "UserControls" that must be found there. The three editors work on the models of the effect
 * directly, while the band panels go through the equalizer editor. News from the plugin comes in
 * through Changed, which refreshes whichever of the three editors exist. CreateProductEditor wraps
 * it all in a factory for the holder.
 */
#include "controls/EkButton.h"
#include "controls/ValueRows.h"
#include "editor/ConnectModels.h"
#include "editor/EditorHolder.h"
#include "editor/PluginEditor.h"
#include "graphs/equalizer/EkClipboardManager.h"
#include "graphs/equalizer/EkEqualizerEditor.h"
#include "gui/EkCaptionButton.h"
#include "gui/EkLayoutGrid.h"
#include "gui/EkLayoutSide.h"
#include "gui/EkPanel.h"
#include "host/CreateProductPlugin.h"
#include "tryout/TryoutPlugin.h"
#include "values/EkUnitValues.h"

namespace {

EkContentDataRef MakeText(const EkString& text) {
    return EkContentDataRef::ConstructText(text, EkDrawer::TextMiddle | EkDrawer::SingleLine);
}

// The editor of any effect, with those of the models above its parameters.
class TryoutEditor final : public PluginEditor {
  public:
    explicit TryoutEditor(TryoutPlugin& plugin)
        : PluginEditor(plugin, u"tryout", {&plugin.GetEffectHost()}),
          tryout(plugin),
          effect(plugin.GetEffect()) {}

    void CreateContents() override {
        PluginEditor::CreateContents();
        // Randomize asks for an update of the editor itself, so the handler refreshes nothing.
        AddButton(u"Random", MakeText(u"Random"), {}).OnClick.AddHandler(*this, [this] {
            tryout.Randomize();
        });
        EkControl& area = *FindUserControls(*this);
        equalizer = new EkEqualizerEditor(&area, u"Equalizer", effect.equalizer, effect.equalizerAutomation,
                                          plugin.surroundings.resources);
        equalizer->minimalClientSize = {500, 200};
        (new EkLayoutTop(&area))->AddControl(*equalizer);
        // The panels bind their knobs and buttons to the graph, so it has to be created before
        // them.
        AddBands(area);

        EkControl& row = AddRow(area);
        shape = new EkSignalGeneratorEditor(&row, u"Shape", &effect.shape, &effect.shapePresets.manager);
        shape->SetCaption(u"Tremolo", EkCaptionType::Small);
        shape->minimalClientSize = {400, 250};
        response = new EkEnvelopeEditorControl(&row, u"Response");
        response->SetCaption(u"Response", EkCaptionType::Small);
        ShowResponse();
        auto* const layout = new EkLayoutHorizontal(&row);
        layout->AddControl(*shape);
        layout->AddControl(*response);
        ConnectGenerator(*shape, plugin);
        ConnectEnvelope(*response, effect.response, effect, plugin);
    }

    void Changed(EditorChange what, int index) override {
        PluginEditor::Changed(what, index);
        // These pointers are empty until CreateContents has set them, so a change reported before
        // that must pass them by.
        if (equalizer) equalizer->Actualise();
        if (shape) shape->Actualise();
        if (response) ShowResponse();
    }

  private:
    // Searches depth first and looks at a child before its descendants, so the first match in that
    // order wins. The result is null if there is none; CreateContents dereferences it at once and
    // so relies on the base class having made the control.
    static EkControl* FindUserControls(EkControl& parent) {
        for (EkControl* const child : parent.GetChildren()) {
            if (child->GetId() == u"UserControls") return child;
            if (EkControl* const found = FindUserControls(*child)) return found;
        }
        return nullptr;
    }

    static EkControl& AddRow(EkControl& area) {
        auto* const row = new EkContainer(&area);
        (new EkLayoutTop(&area))->AddControl(*row);
        return *row;
    }

    // A list beside the graph: each band with its type, which opens the window, and files of its own.
    void AddBands(EkControl& area) {
        EkControl& row = AddRow(area);
        auto* const layout = new EkLayoutHorizontal(&row);
        // Should the contents be created again, the managers of the earlier panels go, and one for
        // each band remains.
        files.clear();
        for (int i = 0; i < EkEqualizerBase::BandCount; ++i) {
            auto* const panel = new EkPanel(&row, u"Band" + EkString::FromInteger(i + 1));
            panel->SetCaption(u"Band " + EkString::FromInteger(i + 1), EkCaptionType::Small);
            layout->AddControl(*panel);
            // The member list keeps the manager beyond this step of the loop. Its callback holds i
            // by value, so it stores its own band, and reads the pointer to the equalizer only
            // when called.
            files.push_back(std::make_unique<EkClipboardManager>(
                EkClipboardManager::EqualizerBand,
                [this, i](const EkStoreContext& context) { equalizer->StoreBand(i, context); }));
            files.back()->AddCaptionButtons(*panel, false, true);

            auto* const type = new EkButton(panel, u"Type");
            type->minimalClientSize.y = 35;
            type->OnClick.AddHandler(*this, [this, i] { equalizer->ShowBandWindow(i); });
            (new EkLayoutTop(panel))->AddControl(*type);
            equalizer->BindIndicator(*type, i);

            new EkLayoutGrid(panel, 2);
            // The knobs show this point, and the handlers below capture the point itself rather
            // than the local reference. They may run long after the loop, so the equalizer editor
            // must keep it in place as long as the panels live.
            BandPoint& band = equalizer->GetShownBand(i);
            // The pointer to a member chooses the number of the band, so that gain and Q share one
            // handler.
            const auto add = [&](const EkString& name, EkEditedValue value, double BandPoint::*number,
                                 EkEqualizerEditor::Use use) {
                EkControlValue& control =
                    AddValueControl(*panel, ValueRow::Knob, MakeText(name), name, std::move(value));
                control.OnChange.AddHandler(*this, [this, i, number, &band] {
                    // The number is copied out of the shown band before EditBand starts, so that
                    // the edit cannot be affected if the shown band is refreshed meanwhile. With
                    // Gain turned to 3, band.y is 3 by now, and the callback writes 3 to y of the
                    // point it is given.
                    equalizer->EditBand(
                        i, [&, value = band.*number](BandPoint& changed) { changed.*number = value; });
                });
                equalizer->Bind(control, i, use);
            };
            auto gain = std::make_unique<EkValueNumber<double>>(&band.y, -EkEqualizerBase::HighestGain,
                                                                EkEqualizerBase::HighestGain);
            // The sign is shown for a boost too: 3 reads "+3.00 dB".
            gain->format = u"{+0.2} dB";
            add(u"Gain", std::move(gain), &BandPoint::y, EkEqualizerEditor::Use::Gain);
            add(u"Q", std::make_unique<EkValueQ>(band.q), &BandPoint::q, EkEqualizerEditor::Use::Quality);
        }
    }

    void ShowResponse() {
        // Held while the editor takes the curve, against changes made under the same lock.
        const EkSynchronizerGuard guard(effect.parameterLock);
        response->SetEnvelope(effect.response);
    }

    TryoutPlugin& tryout;
    TryoutEffect& effect;
    EkControlPointerTo<EkEqualizerEditor> equalizer;
    EkControlPointerTo<EkSignalGeneratorEditor> shape;
    EkControlPointerTo<EkEnvelopeEditorControl> response;
    std::vector<std::unique_ptr<EkClipboardManager>> files;
};

} // namespace

// The cast holds because CreateProductPlugin of this program makes a TryoutPlugin. The factory
// keeps a reference to it, so the plugin must outlive the holder.
std::unique_ptr<EditorHolder> CreateProductEditor(EkAudioPlugin& plugin) {
    auto& tryout = static_cast<TryoutPlugin&>(plugin);
    return std::make_unique<EditorHolder>([&tryout] { return std::make_unique<TryoutEditor>(tryout); });
}
