#include "editor/ConnectGenerator.h"
#include "editor/EditorHolder.h"
#include "editor/PluginEditor.h"
#include "graphs/equalizer/EkEqualizerEditor.h"
#include "gui/EkLayoutSide.h"
#include "host/CreateProductPlugin.h"
#include "tryout/TryoutPlugin.h"

namespace {

// The editor of any effect, with those of the models above its parameters.
class TryoutEditor final : public PluginEditor {
  public:
    explicit TryoutEditor(TryoutPlugin& plugin)
        : PluginEditor(plugin, u"tryout", {&plugin.GetEffectHost()}), effect(plugin.GetEffect()) {}

    void CreateContents() override {
        PluginEditor::CreateContents();
        EkControl& area = *FindUserControls(*this);
        equalizer = new EkEqualizerEditor(&area, u"Equalizer", effect.equalizer, effect.equalizerAutomation,
                                          plugin.surroundings.resources);
        equalizer->minimalClientSize = {500, 200};
        shape = new EkSignalGeneratorEditor(&area, u"Shape", &effect.shape);
        shape->minimalClientSize.y = 200;
        auto* const column = new EkLayoutTop(&area);
        column->AddControl(*equalizer);
        (new EkLayoutTop(&area))->AddControl(*shape);
        ConnectGenerator(*shape, plugin);
    }

    void Changed(EditorChange what, int index) override {
        PluginEditor::Changed(what, index);
        if (equalizer) equalizer->Actualise();
        if (shape) shape->Actualise();
    }

  private:
    static EkControl* FindUserControls(EkControl& parent) {
        for (EkControl* const child : parent.GetChildren()) {
            if (child->GetId() == u"UserControls") return child;
            if (EkControl* const found = FindUserControls(*child)) return found;
        }
        return nullptr;
    }

    TryoutEffect& effect;
    EkControlPointerTo<EkEqualizerEditor> equalizer;
    EkControlPointerTo<EkSignalGeneratorEditor> shape;
};

} // namespace

std::unique_ptr<EditorHolder> CreateProductEditor(EkAudioPlugin& plugin) {
    auto& tryout = static_cast<TryoutPlugin&>(plugin);
    return std::make_unique<EditorHolder>([&tryout] { return std::make_unique<TryoutEditor>(tryout); });
}
