/*
 * Builds the window for the finer settings of a signal generator: the custom sample, the shape,
 * added harmonics and two transformation curves. The trackers are bound to the generator's own
 * numbers and watched by the editor, which updates the generator, reports their edits and shows
 * them anew. The curves are whole envelopes and go back through the editor's Edit, while their
 * switches are flipped in place and followed by Changed. ShowSettings carries the settings the
 * other way, into the curves and the enabled state of the panels.
 */
#include "graphs/generator/EkSignalGeneratorEditorAdvanced.h"

#include "controls/DialogButtons.h"
#include "controls/EkTracker.h"
#include "controls/dialogs/Dialogs.h"
#include "foundation/Translate.h"
#include "graphs/envelopes/EkEnvelopeEditorControl.h"
#include "graphs/generator/LoadRecording.h"
#include "gui/EkCaptionButton.h"
#include "gui/EkLayoutGrid.h"
#include "gui/EkPanel.h"
#include "values/EkUnitValues.h"

using Window = EkSignalGeneratorEditorAdvanced;

namespace {
// Takes the text as it is: captions are translated by the callers, and the numbers of harmonics
// need no translation.
EkContentDataRef MakeText(const EkString& text) {
    return EkContentDataRef::ConstructText(text, EkDrawer::TextMiddle | EkDrawer::SingleLine);
}
} // namespace

Window::EkSignalGeneratorEditorAdvanced(EkSignalGeneratorEditor& editor)
    : EkWindow(&editor, u"AdvancedShapeEditor", Translate(u"Advanced settings")), editor(editor) {
    saveSubcontrolState = false;
    minimalClientSize.x = 300;
    const EkOkCancelButtons buttons(*this, false);

    auto* const container = new EkContainer(this, u"Container");
    (new EkLayoutTop(this))->AddControl(*container);
    samplePanel =
        &AddPanel(*container, u"CustomSample", u"Custom sample",
                  u"<name>Custom sample panel</name> contains paramters of the custom sample you can load "
                  u"and mix with the other sources.");
    auto load = std::make_unique<EkCaptionButton>(EkString(u"Load"), MakeText(Translate(u"Load sample")));
    load->OnClick.AddHandler(*this, &Window::OnLoadCustomSample);
    samplePanel->AddCaptionButton(std::move(load));
    // A reference into the live settings, not a copy: the tracker writes through this address, and
    // the editor reports the same one.
    double& depth = editor.GetGenerator().settings.customSampleDepth;
    samplePanel->AddLabel(
        MakeText(Translate(u"Depth")),
        AddTracker(*samplePanel, u"Depth", std::make_unique<EkValuePercents>(&depth), depth));

    AddShape(AddPanel(*container, u"Shape", u"Shape",
                      u"<name>Shape panel</name> contains paramters modifying shape of the signal."));
    AddHarmonics(
        AddPanel(*container, u"Harmonics", u"Harmonics",
                 u"<name>Harmonics panel</name> lets you add separate harmonics of the original signal."));

    auto* const row = new EkLayoutHorizontal(this);
    AddEnvelope(*row, u"Transform", u"Shape transformation",
                u"<name>Shape transformation graph</name> lets you perform arbitrary modification on the "
                u"graph shape. Y "
                u"axis represents position in the source signal attached to position in the target signal.",
                &Settings::transform, &Settings::transformEnable);
    AddEnvelope(
        *row, u"AmplitudeTransform", u"Amplitude transformation",
        u"<name>Amplitude transformation graph</name> lets you perform arbitrary modification on the graph "
        u"amplitude. X axis represents original values, Y axis defines resulting values.",
        &Settings::amplitudeTransform, &Settings::amplitudeTransformEnable);
    // Comes last, as it needs the sample panel and the list of curves that the calls above have
    // filled.
    ShowSettings();
}

// Leaves the trackers out, since they are watched by the editor and its own Actualise reaches
// them.
void Window::Actualise() {
    ShowSettings();
    Refresh();
}

void Window::ShowSettings() {
    // A copy, so that the curves and their switches all come from one state of the settings.
    const Settings settings = editor.GetGenerator().GetSettings();
    samplePanel->childrenEnabled = settings.customSampleEnabled;
    for (const auto& [control, envelope, isEnabled] : curves) {
        control->SetEnvelope(settings.*envelope);
        control->childrenEnabled = settings.*isEnabled; // its button stays usable while the graph isn't
    }
}

EkControl& Window::AddPanel(EkControl& parent, EkString id, const EkString& caption, const EkString& help) {
    auto* const panel = new EkPanel(&parent, std::move(id));
    panel->SetCaption(Translate(caption), EkCaptionType::Normal);
    panel->SetHelp(Translate(help));
    (new EkLayoutTop(&parent))->AddControl(*panel);
    return *panel;
}

// Gives every tracker the default 0, so that a caller can't choose another one, and leaves the
// reporting of edits to the editor. `number` has to be the one that the value is bound to.
EkTracker& Window::AddTracker(EkControl& panel, EkString id, std::unique_ptr<EkValueNumber<double>> value,
                              double& number) {
    value->defaultValue = 0;
    auto* const tracker = new EkTracker(&panel, std::move(id), std::move(value));
    editor.Watch(*tracker, &number);
    return *tracker;
}

void Window::AddShape(EkControl& panel) {
    Settings& settings = editor.GetGenerator().settings;
    const auto add = [&](EkString id, const EkString& caption, std::unique_ptr<EkValueNumber<double>> value,
                         double& number) {
        EkTracker& tracker = AddTracker(panel, std::move(id), std::move(value), number);
        panel.AddLabel(MakeText(Translate(caption)), tracker);
    };
    // Runs to both sides of the default 0, which AddTracker sets.
    const auto balance = [](double& number) { return std::make_unique<EkValuePercents>(&number, -1, 1); };
    add(u"Phase", u"Phase", std::make_unique<EkValueDegreesFrom01>(&settings.phase, -1, 1), settings.phase);
    add(u"Skew", u"Skew", balance(settings.skew), settings.skew);
    add(u"FullSkew", u"Full skew", balance(settings.fullSkew), settings.fullSkew);
    add(u"Halve", u"Halve", balance(settings.halve), settings.halve);
}

// Level and phase of each in a row.
void Window::AddHarmonics(EkControl& panel) {
    Settings& settings = editor.GetGenerator().settings;
    auto* const grid = new EkLayoutGrid(&panel, 3);
    for (int i = 0; i < Settings::shapeHarmonicCount; ++i) {
        // The first entry belongs to the second harmonic, as the signal itself is the first. Index
        // 0 therefore gets the label 2 and the identifiers "2" and "2phase".
        const EkString number = EkString::FromInteger(i + 2);
        EkTracker& level = AddTracker(
            panel, number, std::make_unique<EkValuePercents>(&settings.harmonicAmounts[size_t(i)], -1, 1),
            settings.harmonicAmounts[size_t(i)]);
        panel.AddLabel(MakeText(number), level);
        EkTracker& phase =
            AddTracker(panel, number + u"phase",
                       std::make_unique<EkValueDegreesFrom01>(&settings.harmonicPhases[size_t(i)]),
                       settings.harmonicPhases[size_t(i)]);
        // Counting label, level and phase as a cell each, every harmonic fills one row of the
        // three columns.
        grid->AddControl(phase);
    }
}

// The pointers to members let one function serve both curves: they pick the envelope and its
// switch from whichever settings object is at hand, the copy in ShowSettings or the live one in
// Edit.
void Window::AddEnvelope(EkLayout& row, EkString id, const EkString& caption, const EkString& help,
                         EkEnvelope Settings::*envelope, bool Settings::*isEnabled) {
    auto* const control = new EkEnvelopeEditorControl(this, std::move(id));
    control->SetCaption(Translate(caption), EkCaptionType::Small);
    control->minimalClientSize.x = 380; // for the caption with its buttons
    control->SetHelp(Translate(help));
    curves.push_back({control, envelope, isEnabled});
    // The outer handler copies the control and the member pointer because it outlives this call.
    // The inner one can use references, as Edit runs it before it returns.
    control->OnChange.AddHandler(*this, [=, this] {
        editor.Edit([&](Settings& changed) { changed.*envelope = control->GetEnvelope(); });
    });
    auto button = std::make_unique<EkCaptionButton>(EkString(u"Enabled"),
                                                    EkContentDataRef::ConstructImage(EkStdIcon::Enable),
                                                    &(editor.GetGenerator().settings.*isEnabled));
    // The button holds the address of the flag, so nothing is set here. The graph is first enabled
    // or disabled to match, then the generator is updated.
    button->OnClick.AddHandler(*this, [this] {
        Actualise();
        editor.Changed();
    });
    control->AddCaptionButton(std::move(button));
    row.AddControl(*control);
}

void Window::OnLoadCustomSample() {
    AskForRecording(Translate(u"Load custom sample"), *this, *this,
                    [this](const Recording& recording, const EkString&) {
                        // The guard sits inside the function that may fail, so an exception
                        // releases the lock before the failure is reported. After a failure
                        // nothing is shown anew or told.
                        const bool isLoaded = ReportFailures(*this, [&] {
                            const EkSynchronizerGuard guard(editor.GetGenerator().lock);
                            editor.GetGenerator().LoadCustomSample(*recording);
                        });
                        if (!isLoaded) return;
                        // Reads customSampleEnabled again for the sample panel. Both calls come
                        // after the lock is released.
                        Actualise();
                        editor.Changed();
                    });
}
