/*
 * Edits one signal generator on two pages, one for a mixed shape and one for harmonics, of which
 * the mode in the settings shows one. The controls are bound to the addresses of the settings' own
 * numbers; Watch turns their events into Tell, which updates the generator, posts the change event
 * and then names the number in OnModelEdit. Changes that are no single number go through Edit
 * under the generator's lock and end in Changed, without OnModelEdit. In the other direction,
 * Actualise brings controls and open windows in line with settings that were changed elsewhere.
 */
#include "graphs/generator/EkSignalGeneratorEditor.h"

#include "controls/EkButton.h"
#include "controls/EkTracker.h"
#include "controls/StoreTypeHelp.h"
#include "controls/lists/EkMenu.h"
#include "dsp/GeneratorHarmonics.h"
#include "foundation/EkFormatter.h"
#include "foundation/Rounding.h"
#include "graphs/envelopes/EkEnvelopeEditorControl.h"
#include "graphs/envelopes/EkStepSequencerEditor.h"
#include "graphs/generator/EkSignalGeneratorEditorAdvanced.h"
#include "graphs/generator/EkSignalGeneratorEditorHarmonicsGenerator.h"
#include "graphs/generator/EkSignalGeneratorViewer.h"
#include "gui/EkLayoutGrid.h"
#include "gui/EkLayoutSide.h"
#include "gui/EkLayoutSwitch.h"
#include "gui/EkPanel.h"
#include "gui/EkWindows.h"
#include "values/EkUnitValues.h"

using Settings = EkSignalGeneratorSettings;

namespace {

constexpr int maskSize = 32;

// A wave, or bars that become lower.
EkAlphaMask MakeModeImage(EkSignalGeneratorMode mode) {
    EkAlphaMask mask(maskSize, maskSize);
    constexpr int middle = maskSize / 2;
    for (int x = 2; x < maskSize - 2; ++x) {
        const bool isWave = mode == EkSignalGeneratorMode::Normal;
        // A wave value of 1 reaches row 4 and 0 stays on the middle row 16. The bars start three
        // rows lower every four columns: columns 4 to 6 begin at row 7, columns 8 to 10 at row 10,
        // and the fourth column of each group stays empty as a gap.
        const int top = isWave ? int(middle - 12 * GetBaseShape(5)[size_t(x * periodLength / maskSize)])
                               : 4 + 3 * (x / 4);
        const int bottom = isWave ? middle : maskSize - 3;
        for (int y = std::min(top, bottom); y <= std::max(top, bottom) && (isWave || x % 4 < 3); ++y)
            mask.GetRow(y)[x] = 255;
    }
    mask.BuildSpans();
    return mask;
}

// Translates by itself, so callers hand over the untranslated text.
EkContentDataRef MakeText(const EkString& text) {
    return EkContentDataRef::ConstructText(Translate(text), EkDrawer::TextMiddle | EkDrawer::SingleLine);
}

} // namespace

// The order of the members counts here: generator may refer to own, ownPresets is built on
// generator, and presets may refer into ownPresets. A generator or preset manager that is passed
// in is kept by reference and has to outlive the editor. Rows of buttons are always laid out wide,
// whatever the caller asked for.
EkSignalGeneratorEditor::EkSignalGeneratorEditor(EkControl* parent, EkString id, EkSignalGenerator* given,
                                                 EkPresetManager* givenPresets, ValueRow kind, bool wide)
    : EkControl(parent, std::move(id)),
      generator(given ? *given : own),
      ownPresets(givenPresets ? nullptr : std::make_unique<EkSignalGeneratorPresets>(generator)),
      presets(givenPresets ? *givenPresets : ownPresets->manager),
      kind(kind),
      wide(wide || kind == ValueRow::Button) {
    tabStop = false;
    saveSubcontrolState = false; // the settings hold it all
    presets.AddRandomButton(*this);
    presets.AddPresetButtons(*this);
    // A preset can replace all settings at once, so the controls are shown anew first, and then a
    // single edit with a null number stands for everything.
    presets.OnPresetLoaded.AddHandler(*this, [this] {
        ActualiseAndRefresh();
        Tell({});
    });
    AddModeButtons();
    // Has to exist before the pages, as both add themselves to it.
    pageLayout = new EkLayoutSwitch(this);
    AddNormalPage();
    AddHarmonicsPage();
    // These two use the mode buttons, the pages and the harmonic editors without checking for
    // null, so they come after all of them are built.
    ShowHarmonicNumbers();
    ShowMode();
}

// Members are destroyed after this body but before the base class's destructor runs. The graph
// editors refer to harmonicGraphs and harmonicNumbers, so they go while those still exist.
EkSignalGeneratorEditor::~EkSignalGeneratorEditor() {
    // These show what belongs to this object.
    for (EkGraphEditor* const editor : harmonicEditors) delete editor;
}

// ---- Building ----

void EkSignalGeneratorEditor::AddModeButtons() {
    auto* const column = new EkLayoutLeft(this);
    const auto add = [&](EkContentData::Image image, const EkString& help) {
        auto* const button =
            new EkButton(this, u"ModeNormal", EkContentDataRef::ConstructImage(std::move(image)));
        button->SetHelp(Translate(help));
        column->AddControl(*button);
        return button;
    };
    const auto addMode = [&](EkSignalGeneratorMode mode, const EkString& help) {
        // The button gets a pointer to the mask, which is why the mask is kept in a member and not
        // in a local variable.
        EkAlphaMask& image = modeImages[int(mode)] = MakeModeImage(mode);
        EkButton* const button = add(&image, help);
        button->OnClick.AddHandler(*this, [this, mode] { SetMode(mode); });
        modeButtons[int(mode)] = button;
    };
    addMode(
        EkSignalGeneratorMode::Normal,
        u"<name>Shape button</name> lets you edit shape of the oscillator. This is especially advantageous "
        u"for "
        u"low-frequency oscillators, where the shape matters despite it doesn't have any physical meaning.");
    convertButton = add(
        EkStdIcon::Down,
        u"<name><img icon=down> button</name> converts current shape into harmonic-based representation. "
        u"Note "
        u"that since the number of harmonics is limited, the result will not perfectly resemble the original "
        u"shape.");
    convertButton->OnClick.AddHandler(*this, &EkSignalGeneratorEditor::OnConvertToHarmonics);
    addMode(EkSignalGeneratorMode::Harmonics,
            u"<name>Harmonics button</name> lets you edit levels and phases of individual harmonics. This is "
            u"especially advantageous for high-frequency oscillators, hence sound generators.");
}

// The value is already bound to the number; the number is passed again because its address
// identifies it in OnModelEdit. With an `edit` function the row ends in a button that calls it.
EkControlValue& EkSignalGeneratorEditor::AddRow(EkControl& panel, EkLayoutGrid& grid, const EkString& label,
                                                EkString id, std::unique_ptr<EkValueNumber<double>> value,
                                                double& number, std::function<void()> edit) {
    EkControlValue& row = AddValueRow(panel, kind, MakeText(label), std::move(id), std::move(value));
    Watch(row, &number);
    if (edit) {
        auto* const button = new EkButton(&panel, u"edit", Translate(u"Edit"));
        button->layoutRatio.x = 0;
        button->OnClick.AddHandler(*this, std::move(edit));
        grid.AddControl(*button);
    } else if (!wide) {
        // Without a button the value takes over the button's cell as well. The grid has to pass
        // over that covered cell, or the next row would start one column too early.
        row.columnSpan = 2;
        grid.SkipCells(1);
    }
    return row;
}

void EkSignalGeneratorEditor::AddNormalPage() {
    Settings& settings = generator.settings;
    auto* const page = new EkContainer(this, u"ModeNormal");
    pages[0] = page;
    pageLayout->AddControl(*page);
    auto* const panel = new EkContainer(page, u"Trackers");
    (new EkLayoutTop(page))->AddControl(*panel);

    auto* const advanced = new EkButton(panel, u"Advanced", Translate(u"Advanced"));
    advanced->OnClick.AddHandler(*this, [this] {
        // The new window is built before the assignment destroys an earlier one. The old window's
        // trackers may thus still be in `watched` while the new ones are added, and a later call
        // of Watch sweeps them out.
        advancedWindow = std::make_unique<EkSignalGeneratorEditorAdvanced>(*this);
        advancedWindow->ShowModeless(this);
    });
    (new EkLayoutRight(panel))->AddControl(*advanced);

    auto* const grid = new EkLayoutGrid(panel, wide ? 5 : 3);
    // Whole positions are the base shapes themselves, as the menu stores a shape's number here,
    // and positions between them mix neighbours. The default 5 is thus base shape 5, and 5.25 lies
    // a quarter of the way to shape 6 in steps of 0.01.
    std::unique_ptr<EkValueNumber<double>> shape =
        std::make_unique<EkValueSignalGeneratorShape>(&settings.shapePosition);
    shape->increment = 0.01;
    shape->maximumIncrement = 0.1;
    shape->defaultValue = 5;
    const auto share = [](double& number) {
        std::unique_ptr<EkValueNumber<double>> value = std::make_unique<EkValuePercents>(&number);
        value->defaultValue = 0;
        return value;
    };
    const auto addSteps = [&] {
        AddRow(*panel, *grid, u"Step sequencer", u"StepDepth", share(settings.stepDepth), settings.stepDepth,
               [this] { OpenStepSequencer(); });
    };
    const auto addSmoothness = [&] {
        AddRow(*panel, *grid, u"Smoothness", u"Smoothness", share(settings.smoothness), settings.smoothness);
    };
    AddRow(*panel, *grid, u"Main shape", u"Shape", std::move(shape), settings.shapePosition);
    AddRow(*panel, *grid, u"Custom shape", u"EnvelopeDepth", share(settings.envelopeDepth),
           settings.envelopeDepth, [this] { EditSignalShape(); });
    // The order makes the rows fit the grid. Counting label, value and button as a cell each, the
    // wide grid of 5 columns takes a row without a button and one with it (2 + 3), twice. The
    // narrow grid of 3 columns takes one setting per row, so there the order is free.
    wide ? addSmoothness() : addSteps();
    wide ? addSteps() : addSmoothness();

    viewer = new EkSignalGeneratorViewer(page, u"Viewer", generator);
    viewer->BindPhase(&settings.phase);
    // The same three states that Watch sends, wired by hand for the phase, which the viewer edits
    // in place.
    viewer->OnChange.AddHandler(*this, [this] { Tell({&generator.settings.phase}); });
    viewer->OnEdit.AddHandler(*this, [this](EkOnItemParams<bool>& edit) {
        Tell({&generator.settings.phase, edit.item ? GeneratorEdit::Begins : GeneratorEdit::Ends});
    });
    viewer->OnRightClick.AddHandler(*this, &EkSignalGeneratorEditor::ShowSignalTypeMenu);
    page->SetClientControl(viewer);
}

void EkSignalGeneratorEditor::AddHarmonicsPage() {
    Settings& settings = generator.settings;
    auto* const page = new EkContainer(this, u"ModeHarmonics");
    pages[1] = page;
    pageLayout->AddControl(*page);

    auto number =
        std::make_unique<EkValueNumber<int32_t>>(&settings.harmonicCount, 1, Settings::maximumHarmonics);
    number->defaultValue = 32;
    auto* const count = new EkTracker(page, u"Count", std::move(number));
    page->AddLabel(MakeText(u"Count"), *count);
    // The axes are renumbered before the edit is told, so that handlers find the graphs' scale in
    // step with the new count.
    Watch(*count, &settings.harmonicCount, [this] { ShowHarmonicNumbers(); });

    auto* const generate =
        new EkButton(page, u"Generator", EkContentDataRef::ConstructImage(EkStdIcon::Process));
    generate->minimalClientSize.x = 32;
    generate->SetHelp(
        Translate(u"<name><img icon=process> button</name> shows a powerful harmonics generator, which "
                  u"can create unlimited number of various timbres and even analyze a sample and "
                  u"extract harmonics from it."));
    generate->OnClick.AddHandler(*this, [this] {
        harmonicsWindow = std::make_unique<EkSignalGeneratorEditorHarmonicsGenerator>(*this, kind);
        harmonicsWindow->ShowModeless(this);
        harmonicsWindow->LoadMissingSample();
    });
    auto* const random = new EkButton(page, u"Random", Translate(u"Randomize"));
    random->SetHelp(
        Translate(u"<name>Randomize button</name> selects random parameters for the harmonics generator, "
                  u"so you can use it to instantly get a random sound character. Hold "
                  u"<control>Ctrl</control> to modify the existing settings slightly instead of changing "
                  u"them completely."));
    random->OnClick.AddHandler(*this, &EkSignalGeneratorEditor::OnRandomize);
    auto* const buttons = new EkLayoutLeft(page);
    buttons->AddControl(*generate);
    buttons->AddControl(*random);

    auto* const column = new EkLayoutVertical(page);
    static constexpr EkString names[] = {u"Magnitudes", u"Phases"};
    static constexpr EkString helps[] = {
        u"<name>Magnitudes graph</name> contains levels of the individual harmonics.",
        u"<name>Phases graph</name> contains phases of the individual harmonics."};
    std::array<float, Settings::maximumHarmonics>* const values[] = {&settings.magnitudes, &settings.phases};
    for (int i = 0; i < 2; ++i) {
        EkBarGraph& graph = harmonicGraphs[i];
        graph.Bind(*values[i], settings.harmonicCount);
        // The capture refers to the array in the settings and not to the local list of pointers,
        // so it stays valid after this function returns. A change of bar 2 in the second graph
        // reports the address of phases[2].
        graph.OnBarChange.AddHandler(*this, [this, &numbers = *values[i]](EkOnItemParams<int>& bar) {
            Tell({&numbers[size_t(bar.item)]});
        });
        // Begin and end carry no number, since several bars can change in between; each of those
        // reports itself through OnBarChange.
        graph.OnEdit.AddHandler(*this, [this](EkOnItemParams<bool>& edit) {
            Tell({nullptr, edit.item ? GeneratorEdit::Begins : GeneratorEdit::Ends});
        });
        auto* const editor = new EkGraphEditor(page, names[i]);
        editor->SetControlType(EkControlType::NoBackground);
        editor->SetHelp(Translate(helps[i]));
        editor->AddGraph(graph, true);
        column->AddControl(*editor);
        harmonicEditors[i] = editor;
    }
}

// ---- Changes ----

void EkSignalGeneratorEditor::Edit(const std::function<void(Settings&)>& change) {
    {
        // The guard covers the change alone and is released before Changed, so that neither the
        // update nor the handlers of the change event run inside it.
        const EkSynchronizerGuard guard(generator.lock);
        change(generator.settings);
    }
    Changed();
}

// Update comes first, as handlers of the change event may rely on a generator that is up to date.
// Needs the viewer, so it can't be called before the normal page is built.
void EkSignalGeneratorEditor::Changed() {
    generator.Update();
    viewer->Invalidate();
    PostChangeEvent();
}

// Begins and Ends are only passed on, while Changes also updates the generator. OnModelEdit is
// posted last, so its handlers see the result of the change. A null number means that no single
// setting can be named.
void EkSignalGeneratorEditor::Tell(const GeneratorEdit& edit) {
    if (edit.state == GeneratorEdit::Changes) Changed();
    OnModelEdit.Post({this, edit});
}

// The handlers outlive this call and therefore keep copies of `number` and `before`. The number is
// never read here; its address just tells handlers of OnModelEdit which setting is meant. The
// control also joins `watched`, so Actualise shows it anew, even if it belongs to one of the
// windows.
void EkSignalGeneratorEditor::Watch(EkControlValue& control, const void* number,
                                    std::function<void()> before) {
    std::erase(watched, nullptr); // of windows that are closed
    watched.push_back(control);
    control.OnEdit.AddHandler(*this, [=, this](EkOnItemParams<bool>& edit) {
        Tell({number, edit.item ? GeneratorEdit::Begins : GeneratorEdit::Ends});
    });
    control.OnChange.AddHandler(*this, [=, this] {
        if (before) before();
        Tell({number});
    });
}

// For settings that were changed by something other than their controls. It has no Tell or Changed
// of its own, so a caller whose change others should hear of adds that, as OnSignalTypeChosen does
// and LoadState doesn't. Windows that aren't open are null and are passed over.
void EkSignalGeneratorEditor::Actualise() {
    generator.Update();
    for (const auto& control : watched)
        if (control) control->Actualise();
    if (shapeWindow) shapeWindow->SetEnvelope(generator.settings.envelope);
    for (EkWindow* const window :
         std::initializer_list<EkWindow*>{stepsWindow.get(), advancedWindow.get(), harmonicsWindow.get()})
        if (window) window->Actualise();
    ShowHarmonicNumbers();
    ShowMode();
    EkControl::Actualise();
}

// The mode is no number that OnModelEdit could name, so it takes the way through Edit.
void EkSignalGeneratorEditor::SetMode(EkSignalGeneratorMode mode) {
    Edit([mode](Settings& settings) { settings.mode = mode; });
    ShowMode();
}

// The mode serves as an index into the buttons and pages, which holds only while its values are 0
// for the shape and 1 for the harmonics. Converting makes sense only from a shape, hence only in
// mode 0.
void EkSignalGeneratorEditor::ShowMode() {
    const int mode = int(generator.settings.mode);
    for (int i = 0; i < 2; ++i) modeButtons[i]->SetSwitched(i == mode);
    convertButton->SetEnabled(mode == 0);
    // The other page is 1 - mode. The layout is left alone if the right page is already the only
    // visible one, since Actualise comes by here each time.
    if (!pages[mode]->IsVisible() || pages[1 - mode]->IsVisible())
        pageLayout->ShowOnly(pages[mode], arranged);
}

void EkSignalGeneratorEditor::ShowHarmonicNumbers() {
    // At least 1, because the count divides below. A count of 32 gives 33 marks from 0 to 32, with
    // number 8 at 0.25 of the axis. Both graphs share this one list, which is cleared first so
    // that marks of an earlier count don't remain.
    const int count = std::clamp(LoadShared(generator.settings.harmonicCount), 1, Settings::maximumHarmonics);
    harmonicNumbers.Clear();
    for (int i = 0; i <= count; ++i) harmonicNumbers.AddMark(double(i) / count, EkString::FromInteger(i));
    for (EkGraphEditor* const editor : harmonicEditors)
        editor->SetAxis(EkGraphEditor::BottomAxis, {0, double(count), &harmonicNumbers});
}

void EkSignalGeneratorEditor::OnConvertToHarmonics() {
    // The local variable keeps the wave alive while SetCustomSample works from the bare pointer to
    // its values. Afterwards the count and the mode are read from the settings again, and the null
    // number says that any of them may be different.
    const EkWaveTable wave = generator.GetWave();
    generator.SetCustomSample(wave.values.data());
    ShowHarmonicNumbers();
    ShowMode();
    Tell({});
}

// Holding Ctrl randomises with a strength of 0.1 instead of 1. The guard ends before the analysis,
// and the generator is updated once for all numbers together.
void EkSignalGeneratorEditor::OnRandomize() {
    const bool slightly = EkWindows::Get().GetInputState() & EkSystemEvent::Ctrl;
    {
        const EkSynchronizerGuard guard(generator.lock);
        generator.settings.Randomize(slightly ? 0.1 : 1);
    }
    generator.AnalyseCustomSample();
    Changed();
    const Settings& s = generator.settings;
    // Posted directly and not through Tell, which would run Changed again for each of the ten
    // numbers. The harmonics that follow from them aren't reported.
    for (const double* const number :
         {&s.harmonicity, &s.slope, &s.fullness, &s.fundamentalMinimum, &s.sampleRatio, &s.sharpen, &s.noise,
          &s.clean, &s.compress, &s.harmonize})
        OnModelEdit.Post({this, {number}});
    // Changed redraws only the viewer, so the bar graphs are redrawn here.
    for (EkGraphEditor* const editor : harmonicEditors) editor->Invalidate();
}

// ---- What it opens ----

void EkSignalGeneratorEditor::EditSignalShape() {
    // The envelope comes back as a whole and is stored under the lock through Edit, without a
    // number for OnModelEdit. Unlike the other three windows, this one isn't held by a unique_ptr.
    shapeWindow =
        EkEnvelopeEditor::Open(u"signalenvelopeeditor", Translate(u"Edit signal shape"),
                               generator.settings.envelope, *this, *this, [this](const EkEnvelope& envelope) {
                                   Edit([&](Settings& settings) { settings.envelope = envelope; });
                               });
}

void EkSignalGeneratorEditor::OpenStepSequencer() {
    stepsWindow = std::make_unique<EkStepSequencerEditor>(this, generator);
    // The window reports in two parts what Tell does in one: the number here, and the change
    // through OnChange below. Calling Tell here would update the generator a second time.
    stepsWindow->OnNumberChange.AddHandler(*this, [this](EkOnItemParams<const void*>& number) {
        OnModelEdit.Post({this, {number.item}});
    });
    stepsWindow->OnChange.AddHandler(*this, &EkSignalGeneratorEditor::Changed);
    stepsWindow->OnEdit.AddHandler(*this, [this](EkOnItemParams<bool>& edit) {
        Tell({nullptr, edit.item ? GeneratorEdit::Begins : GeneratorEdit::Ends});
    });
    stepsWindow->ShowModeless(this, *this, [this](int result) {
        // Any result other than 1 takes back what was done to the steps, which had been applied to
        // the generator while the window was open.
        if (result != 1 && stepsWindow) stepsWindow->RestoreSteps();
    });
}

void EkSignalGeneratorEditor::ShowSignalTypeMenu() {
    // With a middle of 12, a value of 1 reaches row 0 and -1 reaches row 24, so the wave just
    // fills the height of 25.
    constexpr int width = 54, height = 25, middle = height / 2;
    auto menu = std::make_unique<EkMenu>();
    menu->leastColumns = 2;
    for (int shape = 0; shape < baseShapeCount; ++shape) {
        EkBitmap& picture = shapePictures[size_t(shape)];
        // Each picture is drawn only once, so later menus show it in the colours that applied at
        // the first opening.
        if (picture.IsEmpty()) {
            picture.Create(width, height);
            EkDrawer drawer(picture);
            const EkColor color = GetStateColor(EkStdColor::Shape);
            std::vector<EkPointF> line;
            for (int x = 0; x < width; ++x) {
                // Spreads one period over the width: column 27 of 54 reads the sample at half of
                // the period.
                const float value = GetBaseShape(shape)[size_t(x * periodLength / width)];
                const int y = middle - int(middle * value);
                drawer.FillRectangle({x, std::min(y, middle), x, std::max(y, middle)},
                                     color.WithAlpha(color.alpha / 3), EkColorOp::Overlay);
                line.push_back({double(x), middle - middle * double(value)});
            }
            drawer.DrawLineStrip(line, color, EkColorOp::Overlay);
        }
        menu->AddItem(std::make_unique<EkMenuItem>(SignalGeneratorShapeToText(shape), picture, shape));
    }
    menu->AddSeparator();
    menu->AddSeparator(); // in both columns
    const auto add = [&](const EkString& title, const EkString& text, int value) {
        menu->AddItem(
            std::make_unique<EkMenuItem>(Translate(title), Translate(text), EkStdIcon::Process, value));
    };
    // 100 and 101 share one range of values with the shapes, which count up from 0, so they must
    // stay above the last shape. OnSignalTypeChosen tests them first.
    add(u"Presets", u"Shows preset manager window.", 100);
    add(u"Randomize", u"Generates random settings using presets.", 101);
    OpenMenu(std::move(menu), *viewer, *this, [this](int value) { OnSignalTypeChosen(value); });
}

// Values that are neither a command nor a shape are ignored. For a shape, say 3, the position
// becomes exactly 3 without any mixing; then the tracker is shown anew, and only after that is the
// edit told.
void EkSignalGeneratorEditor::OnSignalTypeChosen(int value) {
    if (value == 100) return presets.ShowPresetWindow(*this);
    if (value == 101) return void(presets.Randomize());
    if (value < 0 || value >= baseShapeCount) return;
    StoreShared(generator.settings.shapePosition, value);
    Actualise();
    Tell({&generator.settings.shapePosition});
}

// ---- Documents ----

void EkSignalGeneratorEditor::LoadFromXML(const EkXMLItem& element) {
    // A missing type leaves the shape as it is, while an unknown one throws after the base class
    // has loaded its part. The name is compared without regard to case, and no edit is told.
    EkControl::LoadFromXML(element);
    const EkString* const type = element.FindAttribute(u"type");
    if (!type) return;
    for (int shape = 0; shape < baseShapeCount; ++shape)
        if (CompareTextNoCase(SignalGeneratorShapeToText(shape), *type) == 0) {
            generator.settings.shapePosition = shape;
            return Actualise();
        }
    throw EkException(FormatText(Translate(u"Invalid caption type identifier to parse ({0})."), *type));
}

bool EkSignalGeneratorEditor::StoreState(EkXMLItem& element) {
    const bool stored = EkControl::StoreState(element);
    // Comparing addresses shows whether the constructor was given a generator.
    if (&generator != &own) return stored; // it belongs to its owner's settings
    generator.StoreSettings(element.GetOrAddSubItem(u"value"));
    return true;
}

void EkSignalGeneratorEditor::LoadState(const EkXMLItem& element) {
    EkControl::LoadState(element);
    EkXMLItem* const value = element.FindSubItem(u"value");
    // The counterpart of StoreState: a generator from outside isn't touched, and a state without
    // the value item keeps the current settings.
    if (!value || &generator != &own) return;
    generator.LoadSettings(*value);
    Actualise();
}

void EkSignalGeneratorEditor::StoreHelp(EkXMLItem& element) const {
    EkControl::StoreHelp(element);
    StoreTypeHelp(element, u"Signal-generator editor",
                  u"Signal-generator is an incredible way to select a custom shape. It has several "
                  u"predefined signal shapes you "
                  u"can select directly by clicking on it and selecting requested shape in menu displayed "
                  u"afterwards. Or you "
                  u"can use the main shape tracker to select a combination of adjacent signals what provides "
                  u"you inexhaustible "
                  u"number of resulting shapes. Then you can use the custom shapes to combine selected "
                  u"signal with anything you "
                  u"can draw using envelopes. You can also combine the results with a fully featured step "
                  u"sequencer. Smoothing "
                  u"may diminish abrupt edges generate from the step sequencer for example. Finally you can "
                  u"use advanced "
                  u"features to perform more complicated transformations, add harmonics and much more.",
                  {});
}
