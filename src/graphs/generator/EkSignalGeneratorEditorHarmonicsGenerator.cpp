/*
 * Builds a window whose controls edit the generator's settings in place, and shows what comes of
 * them. A change of a row, the position mark, the seed or the file goes through Regenerate, which
 * has the generator compute anew and hands the result to ShowAnalysis for the log and the period
 * image. ShowRecording is the other path: it shows a recording with its analysis but doesn't call
 * the generator's AnalyseCustomSample. Actualise compares the recording remembered in shown with
 * the generator's, and so notices one that came from elsewhere.
 */
#include "graphs/generator/EkSignalGeneratorEditorHarmonicsGenerator.h"

#include "controls/DialogButtons.h"
#include "controls/EkEdit.h"
#include "dsp/GeneratorHarmonics.h"
#include "foundation/RandomState.h"
#include "foundation/SharedValue.h"
#include "foundation/Translate.h"
#include "graphs/generator/EkSignalGeneratorEditor.h"
#include "gui/EkPanel.h"
#include "values/EkUnitValues.h"

using Window = EkSignalGeneratorEditorHarmonicsGenerator;
using Settings = EkSignalGeneratorSettings;

// A percentage of the settings. They are edited in place.
struct Window::Row {
    EkString id, caption;
    // A pointer to member, so that the tables below can be constants and AddRows can apply them to
    // the settings of the editor's generator.
    double Settings::*number;
    double minimum, defaultValue;
    EkString help;
};

Window::EkSignalGeneratorEditorHarmonicsGenerator(EkSignalGeneratorEditor& editor, ValueRow kind)
    : EkWindow(&editor, u"EkSignalGeneratorHarmonicsGenerator", Translate(u"Harmonics generator")),
      editor(editor) {
    saveSubcontrolState = false;
    SetHelp(Translate(
        u"<name>Harmonics generator</name> is a powerful tool, that can generate various harmonics-based "
        u"timbres and even analyze a sample file and extract harmonics from it."));
    const EkCloseButtonBar buttons(*this);

    // Captions and help stay untranslated in these tables, as AddRows passes them through
    // Translate when the window is built. The two numbers of a row are its minimum and its
    // default; the maximum is 1 for all rows and is set in AddRows.
    static constexpr Row generatorRows[] = {
        {u"Harmonicity", u"Harmonicity", &Settings::harmonicity, -1, 0.5,
         u"<name>Harmonicity</name> controls the ratio between natural harmonics and those, which sound "
         u"disharmonically (despite the title \"harmonics\"). Octaves are the most natural ones, the 3rd and "
         u"5th "
         u"harmonics less so, and higher ones ring. 100% allows only octaves, 0% all frequencies, and values "
         u"below 0% "
         u"prefer disharmonic ones."},
        {u"Slope", u"Slope", &Settings::slope, -1, -0.5,
         u"<name>Slope</name> defines the amount of higher harmonics compared to lower ones. At 0% all have "
         u"the same "
         u"level, below 0% the sound is darker, above 0% brighter."},
        {u"Fullness", u"Fullness", &Settings::fullness, 0, 0.5,
         u"<name>Fullness</name> controls the number of generated harmonics. Near 0% there are few and the "
         u"sound is "
         u"clear, with higher values it is richer."},
        {u"FundamentalMinimum", u"Fundamental minimum", &Settings::fundamentalMinimum, 0, 0.75,
         u"<name>Fundamental minimum</name> controls the minimum level of the fundamental (1st harmonic). "
         u"Most sounds "
         u"have the fundamental very strong as it carries the pitch."}};
    static constexpr Row sampleRows[] = {{u"SampleRatio", u"Sample ratio", &Settings::sampleRatio, 0, 1,
                                          u"<name>Sample ratio</name> controls the ratio between the "
                                          u"harmonics generator and the sample analyzer. When "
                                          u"this is 0% the sample analyzer is disabled. When this is 100% "
                                          u"the harmonics generator is disabled."}};
    static constexpr Row postProcessorRows[] = {
        {u"Sharpen", u"Sharpen", &Settings::sharpen, -1, 0,
         u"<name>Sharpen</name> is a sort of soft compression/expanding unit. Values below 0% increase the "
         u"level of "
         u"silent harmonics, while values above 0% increase their level."},
        {u"Noise", u"Noise", &Settings::noise, 0, 0,
         u"<name>Noise</name> defines amount of noise added to the timbre. Noise can make the results dirty "
         u"providing "
         u"much richer timbres."},
        {u"Clean", u"Clean", &Settings::clean, 0, 0,
         u"<name>Clean</name> controls the threshold of a gate. It basically attenuates or removes harmonics "
         u"below "
         u"this level making the output cleaner."},
        {u"Compress", u"Compress", &Settings::compress, 0, 0,
         u"<name>Compress</name> smallers dynamic range of the harmonics by increasing levels of the silent "
         u"ones, but "
         u"keeping levels of the loud ones."},
        {u"Harmonize", u"Harmonize", &Settings::harmonize, 0, 0,
         u"<name>Harmonize</name> creates additional higher harmonics from existing ones. It turns rich "
         u"disharmonic "
         u"timbres into similarly rich harmonic ones."}};

    auto* const top = new EkLayoutTop(this);
    EkControl& generatorPanel = AddPanel(
        u"Generator", u"Generator",
        u"<name>Generator panel</name> contains parameters of the harmonics generator. Only the Random seed "
        u"button changes the structure of the harmonics completely, the others tweak the result.");
    top->AddControl(generatorPanel);
    AddRows(generatorPanel, generatorRows, kind);
    auto* const seed = new EkButton(&generatorPanel, u"NewSeed", Translate(u"Random seed"));
    seed->SetHelp(
        Translate(u"<name>Random seed button</name> generates a new series of harmonics. Pressing this "
                  u"button will create a whole new timbre."));
    seed->OnClick.AddHandler(*this, &Window::OnNewSeed);
    (new EkLayoutTop(&generatorPanel))->AddControl(*seed);

    EkControl& postProcessor = AddPanel(
        u"PostProcessor", u"Post-processor",
        u"<name>Post-processor panel</name> contains parameters of the harmonics post-processor. Generator "
        u"and "
        u"analyzer create the harmonics, mixed by Sample ratio, then the post-processor transforms them.");
    top->AddControl(postProcessor);
    AddRows(postProcessor, postProcessorRows, kind);

    EkControl& analyzer = AddPanel(
        u"SampleAnalyzer", u"Sample analyzer",
        u"<name>Sample analyzer panel</name> contains paramters of the sample analyzer. Without a sample the "
        u"analyzer is off. Only the path of the sample file is stored with the settings, so that it works on "
        u"the same computer only; the generated harmonics stay until the settings change.");
    // The two panels above are stacked by the top layout, and the analyzer becomes the client
    // control of the window. It is filled last, since AddAnalyzer ends by showing the present
    // recording.
    SetClientControl(&analyzer);
    AddRows(analyzer, sampleRows, kind);
    AddAnalyzer(analyzer);
}

// Members are destroyed before the base class. Graph controls left to the base would for a while
// refer to an axis, images and a position mark that are already gone, so they are deleted here,
// while those still exist.
Window::~EkSignalGeneratorEditorHarmonicsGenerator() {
    // These show what belongs to this object.
    delete sampleGraph;
    delete periodGraph;
}

// ---- Building ----

EkControl& Window::AddPanel(EkString id, const EkString& caption, const EkString& help) {
    auto* const panel = new EkPanel(this, std::move(id));
    panel->SetCaption(Translate(caption), EkCaptionType::Normal);
    panel->SetHelp(Translate(help));
    return *panel;
}

// Turns table entries into controls. Each value object gets the address of the number within the
// generator's settings, so that an edit writes there directly and nothing has to be copied back.
void Window::AddRows(EkControl& panel, std::span<const Row> rows, ValueRow kind) {
    for (const Row& row : rows) {
        double& number = editor.GetGenerator().settings.*row.number;
        // Only the lower bound differs between rows: with -1 a row runs from -1 to 1, as for
        // Slope, with 0 it runs from 0 to 1, as for Noise.
        auto value = std::make_unique<EkValuePercents>(&number, row.minimum, 1);
        value->defaultValue = row.defaultValue;
        const auto label = EkContentDataRef::ConstructText(Translate(row.caption),
                                                           EkDrawer::TextMiddle | EkDrawer::SingleLine);
        EkControlValue& control = AddValueControl(panel, kind, label, row.id, std::move(value));
        control.SetHelp(Translate(row.help));
        // The row passes only Regenerate as its reaction. The handlers of the seed, the file and
        // the position mark call editor.Changed themselves, as they don't go through Watch.
        editor.Watch(control, &number, [this] { Regenerate(); });
    }
}

void Window::AddAnalyzer(EkControl& panel) {
    auto* const file = new EkButton(&panel, u"File", Translate(u"Load file"));
    file->SetHelp(Translate(u"<name>Load file button</name> lets you select a sample file to analyzer."));
    file->OnClick.AddHandler(*this, &Window::OnLoadFile);
    (new EkLayoutTop(&panel))->AddControl(*file);
    // The log has to exist before ShowRecording is called at the end of this method, because
    // ShowAnalysis writes to it without a test for null.
    log = new EkMultiLineEdit(&panel, u"Log");
    log->SetReadOnly(true);
    log->SetControlType(EkControlType::Panel);
    log->minimalClientSize.y = 50;
    log->layoutRatio.y = 0;
    (new EkLayoutBottom(&panel))->AddControl(*log);

    auto* const row = new EkLayoutHorizontal(&panel);
    sampleGraph = &AddGraphEditor(panel, *row, u"Sample", u"Sample",
                                  u"<name>Sample graph</name> shows the analyzed sample and contains a "
                                  u"position mark which shows the position in "
                                  u"the sample which is analyzed and the harmonics are extracted from. You "
                                  u"can drag this vertical line to "
                                  u"specify this position.");
    // The mark is bound to the position within the settings, so it has already been written when
    // OnChange arrives and Regenerate can analyse at the new place.
    positionMark.Bind(&editor.GetGenerator().settings.samplePosition);
    positionMark.OnChange.AddHandler(*this, [this] {
        Regenerate();
        editor.Changed();
    });
    sampleGraph->AddGraph(positionMark);
    sampleGraph->AddGraph(sampleImage);
    periodGraph =
        &AddGraphEditor(panel, *row, u"SamplePeriod", u"Period",
                        u"<name>Period graph</name> shows the image of one period of the analyzed signal.");
    periodGraph->AddGraph(periodImage);
    // A recording may have been loaded before this window was built. It is shown here at once,
    // without Regenerate, so that merely opening the window doesn't ask the generator for new
    // harmonics.
    ShowRecording(editor.GetGenerator().GetRecording());
}

EkGraphEditor& Window::AddGraphEditor(EkControl& panel, EkLayout& row, EkString id, const EkString& caption,
                                      const EkString& help) {
    auto* const graphs = new EkGraphEditor(&panel, std::move(id));
    graphs->SetCaption(Translate(caption), EkCaptionType::Small);
    graphs->SetHelp(Translate(help));
    graphs->minimalClientSize = {250, 150};
    // Samples from -1 to 1 fill the height. Both graphs refer to the same axis object, a member of
    // this window, which therefore has to outlive them.
    graphs->SetAxis(EkGraphEditor::LeftAxis, {-1, 1, &axis});
    row.AddControl(*graphs);
    return *graphs;
}

// ---- Changes ----

void Window::ShowRecording(const Recording& recording) {
    // Remembered first of all, so that the next Actualise finds the same pointer in the generator
    // and doesn't analyse the recording again.
    shown = recording;
    sampleImage.SetImage(recording);
    // The analysis is computed from the settings and the recording just for display. Without a
    // recording there is nothing to analyse, and the pointer must not be passed on.
    if (recording) ShowAnalysis(ComputeHarmonics(editor.GetGenerator().GetSettings(), recording.get()));
}

// Call this after the settings or the recording have been changed, since the generator computes
// from what it holds at that moment. The editor is redrawn, but editor.Changed is left to the
// callers.
void Window::Regenerate() {
    ShowAnalysis(editor.GetGenerator().AnalyseCustomSample());
    editor.Invalidate();
}

// Takes the harmonics by value, so that the samples of the period can be moved into the image's
// buffer instead of being copied. After that harmonics.period must not be read any more.
void Window::ShowAnalysis(EkGeneratorHarmonics harmonics) {
    log->SetText(harmonics.text);
    // An analysis without a period leaves the former image in place; only the text is replaced
    // then.
    if (!harmonics.period.empty()) {
        // The image takes a whole audio buffer, so the period is wrapped as a recording of one
        // channel with the sample rate of the analysis. A new buffer is made each time, and the
        // one shown before isn't altered.
        auto period = std::make_shared<EkAudioSampleBuffer>();
        period->sampleRate = harmonics.sampleRate;
        period->channels.push_back(std::move(harmonics.period));
        periodImage.SetImage(period);
    }
}

void Window::Actualise() {
    // Another one's settings take the recording along.
    if (const Recording present = editor.GetGenerator().GetRecording(); present != shown)
        ShowRecording(present);
    // Both graphs are brought up to date after a new recording may have been set above, so that
    // they don't show the former one.
    for (EkGraphEditor* const graphs : {sampleGraph, periodGraph}) graphs->Actualise();
    EkWindow::Actualise();
}

void Window::OnNewSeed() {
    // The seed is stored before Regenerate, which would otherwise compute once more from the old
    // one.
    StoreShared(editor.GetGenerator().settings.seed, DrawRandomSeed());
    Regenerate();
    editor.Changed();
}

void Window::OnLoadFile() {
    AskForRecording(Translate(u"Analyse audio file"), *this, *this,
                    [this](const Recording& recording, const EkString& path) {
                        // The order matters: the generator must hold the recording before
                        // Regenerate analyses it, and ShowRecording sets shown, so that Actualise
                        // doesn't take it for a foreign one. If the user cancels or loading fails,
                        // none of this runs and the former recording stays.
                        editor.GetGenerator().SetRecording(recording, path);
                        ShowRecording(recording);
                        Regenerate();
                        editor.Changed();
                    });
}

// Loads the file named in the settings if the generator has no recording yet. With a recording
// present or an empty path it does nothing, so it can be called repeatedly.
void Window::LoadMissingSample() {
    EkSignalGenerator& generator = editor.GetGenerator();
    const EkString path = generator.GetSettings().sampleFilePath;
    if (generator.GetRecording() || path.IsEmpty()) return;
    // The false keeps a failure from being shown. Loading ends later, so the generator is asked
    // for again inside the callback and its path is compared with the loaded one: if the settings
    // name b.wav by the time a.wav is ready, a.wav is dropped.
    LoadRecording(path, false, *this, *this, [this](const Recording& recording, const EkString& loaded) {
        EkSignalGenerator& present = editor.GetGenerator();
        if (!(present.GetSettings().sampleFilePath == loaded)) return; // other settings came meanwhile
        // Neither Regenerate nor editor.Changed follows, since the path is the one the settings
        // already had and the harmonics are to stay as they are.
        present.SetRecording(recording, loaded);
        ShowRecording(recording);
    });
}
