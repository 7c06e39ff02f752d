#include "editor/windows/DetectorWindow.h"

#include "controls/DialogButtons.h"
#include "controls/EkCheckBox.h"
#include "controls/EkSwitcher.h"
#include "foundation/Translate.h"
#include "gui/EkLayoutGrid.h"
#include "gui/EkPanel.h"
#include "values/EkValueList.h"

DetectorWindow::DetectorWindow(EkControl& owner, EkHarvonelAudioEffectPlugin& plugin, int band)
    : EkWindow(&owner, u"AdvancedDetectorSettings", Translate(u"Advanced settings")),
      plugin(plugin),
      band(band),
      settings(plugin.bands[band].engine->GetSettings()) {
    saveSubcontrolState = false; // each band has its own
    EkOkCancelButtons(*this, false);
    const auto addPanel = [&](EkString id, const EkString& caption) {
        auto* const panel = new EkPanel(this, std::move(id));
        panel->SetCaption(Translate(caption), EkCaptionType::Normal);
        (new EkLayoutTop(this))->AddControl(*panel);
        return panel;
    };

    EkPanel* const level = addPanel(u"RMS", u"Signal level detector");
    const auto addBox = [&](EkString id, const EkString& title, const EkString& text, bool* state) {
        auto* const box = new EkCheckBoxWithInfo(level, std::move(id), Translate(title), Translate(text));
        box->Bind(state);
        box->OnChange.AddHandler(*this, &DetectorWindow::Apply);
        (new EkLayoutTop(level))->AddControl(*box);
    };
    EkSideChain::Settings& hearing = settings.detector.sideChain;
    addBox(u"DynamicsPsychoAcousticPrefiltering", u"Psycho-acoustic prefiltering",
           u"Enables simulation of human hearing system and makes the processor use an approximated loudness "
           u"as input "
           u"level.",
           &hearing.psychoAcousticPrefilter);
    addBox(u"ThreePhaseFiltering", u"Spectral smoothing",
           u"Enables special pre processing, which can further reduce distortion, especiall with low attack "
           u"values.",
           &hearing.quadratureLevel);

    EkPanel* const follower = addPanel(u"EnvelopeDetector", u"Envelope detector");
    new EkLayoutGrid(follower, 2);
    const auto addShape = [&](EkString id, const EkString& label, EkAttackReleaseMode& shape,
                              const EkString& help) {
        auto* const switcher = new EkSwitcher(
            follower, std::move(id),
            std::make_unique<EkValueEnum<EkAttackReleaseMode>>(reinterpret_cast<int32_t*>(&shape)));
        follower->AddLabel(EkContentDataRef::ConstructText(Translate(label)), *switcher);
        switcher->SetHelp(Translate(help));
        switcher->OnChange.AddHandler(*this, [this] {
            UpdateShapeGraphs();
            Apply();
        });
    };
    addShape(u"AttackMode", u"Attack shape", settings.attackShape,
             u"<name>Attack shape</name> controls the shape of attack stage. Shapes that begin fast catch "
             u"peaks, but "
             u"distort more; slow ones pump more.");
    addShape(u"ReleaseMode", u"Release shape", settings.releaseShape,
             u"<name>Release shape</name> controls the shape of release stage. Shapes that begin fast are "
             u"louder, but "
             u"distort more; slow ones pump more.");
    auto* const row = new EkLayoutTop(follower);
    const auto addCurve = [&](EkString id, const EkString& caption, EkEnvelope& curve) {
        auto* const editor = new EkEnvelopeEditorControl(follower, std::move(id));
        editor->SetCaption(Translate(caption), EkCaptionType::Small);
        editor->minimalClientSize = {200, 200};
        editor->SetEnvelope(curve);
        editor->OnChange.AddHandler(*this, [this, editor, &curve] {
            curve = editor->GetEnvelope();
            Apply();
        });
        row->AddControl(*editor);
        return editor;
    };
    attack = addCurve(u"AttackShape", u"Custom attack shape", settings.detector.attackShape);
    release = addCurve(u"ReleaseShape", u"Custom release shape", settings.detector.releaseShape);
    UpdateShapeGraphs();
}

void DetectorWindow::Apply() {
    plugin.EditBand(band, [this](BandSettings& changed) { changed.engine = settings; });
}

void DetectorWindow::UpdateShapeGraphs() {
    const auto isCustom = [](EkAttackReleaseMode shape) {
        return shape == EkAttackReleaseMode::Custom || shape == EkAttackReleaseMode::CustomLogarithmic;
    };
    attack->SetEnabled(isCustom(settings.attackShape));
    release->SetEnabled(isCustom(settings.releaseShape));
}
