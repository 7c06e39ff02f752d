/*
 * Edits the detector settings of one band while keeping a copy of them for display. Boxes and
 * switchers are bound to fields of that copy, and their handlers carry just the changed field over
 * to the band through Edit. The curve editors hold their own envelopes and hand them over
 * directly. Reload goes the other way: it fetches the band's settings and refreshes all controls.
 */
#include "editor/windows/DetectorWindow.h"

#include "controls/DialogButtons.h"
#include "controls/EkCheckBox.h"
#include "controls/EkSwitcher.h"
#include "foundation/Translate.h"
#include "gui/EkLayoutGrid.h"
#include "gui/EkPanel.h"
#include "values/EkValueList.h"

// The band is an index into plugin.bands, so -1 for the master is not possible here.
DetectorWindow::DetectorWindow(EkControl& owner, EkHarvonelAudioEffectPlugin& plugin, int band)
    : EkWindow(&owner, u"AdvancedDetectorSettings", Translate(u"Advanced settings")),
      plugin(plugin),
      band(band) {
    saveSubcontrolState = false; // each band has its own
    EkOkCancelButtons(*this, false);
    const auto addPanel = [&](EkString id, const EkString& caption) {
        auto* const panel = new EkPanel(this, std::move(id));
        panel->SetCaption(Translate(caption), EkCaptionType::Normal);
        (new EkLayoutTop(this))->AddControl(*panel);
        return panel;
    };

    EkPanel* const level = addPanel(u"RMS", u"Signal level detector");
    const auto addBox = [&](EkString id, const EkString& title, const EkString& text,
                            bool EkSideChain::Settings::*state) {
        auto* const box = new EkCheckBoxWithInfo(level, std::move(id), Translate(title), Translate(text));
        box->Bind(&(settings.detector.sideChain.*state));
        // The handler outlives the constructor, so it captures the pointer to the member by value.
        // By it, it copies one field from settings to the band and leaves the others alone.
        box->OnChange.AddHandler(*this, [this, state] {
            Edit([&](DynamicsSettings& edited) {
                edited.detector.sideChain.*state = settings.detector.sideChain.*state;
            });
        });
        (new EkLayoutTop(level))->AddControl(*box);
    };
    addBox(u"DynamicsPsychoAcousticPrefiltering", u"Psycho-acoustic prefiltering",
           u"Enables simulation of human hearing system and makes the processor use an approximated loudness "
           u"as input "
           u"level.",
           &EkSideChain::Settings::psychoAcousticPrefilter);
    addBox(u"ThreePhaseFiltering", u"Spectral smoothing",
           u"Enables special pre processing, which can further reduce distortion, especiall with low attack "
           u"values.",
           &EkSideChain::Settings::quadratureLevel);

    EkPanel* const follower = addPanel(u"EnvelopeDetector", u"Envelope detector");
    new EkLayoutGrid(follower, 2);
    const auto addShape = [&](EkString id, const EkString& label,
                              EkAttackReleaseMode DynamicsSettings::*shape, const EkString& help) {
        // The switcher accesses the field through an int32_t pointer, so the enumeration has to be
        // 32 bits wide.
        auto* const switcher = new EkSwitcher(follower, std::move(id),
                                              std::make_unique<EkValueEnum<EkAttackReleaseMode>>(
                                                  reinterpret_cast<int32_t*>(&(settings.*shape))));
        follower->AddLabel(EkContentDataRef::ConstructText(Translate(label)), *switcher);
        switcher->SetHelp(Translate(help));
        switcher->OnChange.AddHandler(*this, [this, shape] {
            // The switcher has already written the new shape to settings, from which this decides
            // about the curves.
            UpdateShapeGraphs();
            Edit([&](DynamicsSettings& edited) { edited.*shape = settings.*shape; });
        });
    };
    addShape(u"AttackMode", u"Attack shape", &DynamicsSettings::attackShape,
             u"<name>Attack shape</name> controls the shape of attack stage. Shapes that begin fast catch "
             u"peaks, but "
             u"distort more; slow ones pump more.");
    addShape(u"ReleaseMode", u"Release shape", &DynamicsSettings::releaseShape,
             u"<name>Release shape</name> controls the shape of release stage. Shapes that begin fast are "
             u"louder, but "
             u"distort more; slow ones pump more.");
    auto* const row = new EkLayoutTop(follower);
    using Detector = EkDynamicsProcessorFollower::EkOptions;
    const auto addCurve = [&](EkString id, const EkString& caption, EkEnvelope Detector::*curve) {
        auto* const editor = new EkEnvelopeEditorControl(follower, std::move(id));
        editor->SetCaption(Translate(caption), EkCaptionType::Small);
        editor->minimalClientSize = {200, 200};
        editor->OnChange.AddHandler(*this, [this, editor, curve] {
            // The curve comes from the control, not from settings, which has the curve of the last
            // Reload.
            Edit([&](DynamicsSettings& edited) { edited.detector.*curve = editor->GetEnvelope(); });
        });
        row->AddControl(*editor);
        return editor;
    };
    attack = addCurve(u"AttackShape", u"Custom attack shape", &Detector::attackShape);
    release = addCurve(u"ReleaseShape", u"Custom release shape", &Detector::releaseShape);
    // Has to come last, since it fills the attack and release editors made just above.
    Reload();
}

void DetectorWindow::Reload() {
    {
        // Held only for the copy; the controls are filled after it is released.
        const EkSynchronizerGuard lock(plugin.settingsLock);
        settings = plugin.bands[band].engine->GetSettings();
    }
    // The curve editors are not bound to settings and must be given their envelopes. For the bound
    // controls the refresh at the end is enough.
    attack->SetEnvelope(settings.detector.attackShape);
    release->SetEnvelope(settings.detector.releaseShape);
    UpdateShapeGraphs();
    ActualiseAndRefresh();
}

// The change is applied to the settings that EditBand hands out, not to the window's copy, so an
// outdated copy cannot overwrite other fields.
void DetectorWindow::Edit(const std::function<void(DynamicsSettings&)>& change) {
    plugin.EditBand(band, [&](BandSettings& edited) { change(edited.engine); });
}

// Lets a curve be edited only while its shape is one of the two custom ones. With a custom attack
// and another release shape, only the attack curve is enabled.
void DetectorWindow::UpdateShapeGraphs() {
    const auto isCustom = [](EkAttackReleaseMode shape) {
        return shape == EkAttackReleaseMode::Custom || shape == EkAttackReleaseMode::CustomLogarithmic;
    };
    attack->SetEnabled(isCustom(settings.attackShape));
    release->SetEnabled(isCustom(settings.releaseShape));
}
