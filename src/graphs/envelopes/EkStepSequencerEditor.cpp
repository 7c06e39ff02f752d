/*
 * Edits a row of steps in a window, either in a copy of its own or directly in a generator's
 * settings. The private constructor binds `count`, `values` and `types` to one of the two, so the
 * remaining code need not care which it is. The public constructors then set the range of the
 * graph and call ShowSteps, which derives the axes from it. Changes of many steps at once go
 * through Replace, which reports the places that differ and then posts a single change event.
 */
#include "graphs/envelopes/EkStepSequencerEditor.h"

#include "controls/DialogButtons.h"
#include "controls/EkTracker.h"
#include "foundation/RandomState.h"
#include "foundation/Rounding.h"
#include "foundation/Translate.h"
#include "gui/EkCaptionButton.h"
#include "gui/EkLayoutGrid.h"
#include "gui/EkPanel.h"
#include "io/EkStoreContext.h"
#include "values/EkValueNumber.h"

namespace {

constexpr int maximumSteps = EkSignalGeneratorSettings::maximumSteps;

// A curve from the lower edge on.
void DrawTypeIcon(EkBitmap& icon, int type, EkColor color) {
    constexpr int size = 32;
    // The division comes first, so the curve is read at even distances: one of 256 entries at
    // every 8th. It needs at least 32 entries, or the index would stay 0.
    const EkStepCurve& curve = GetStepCurve(type);
    icon.Create(size, size);
    EkDrawer drawer(icon);
    std::vector<EkPointF> line;
    for (int x = 0; x < size; ++x) {
        // The value is clamped to 0..1 and reversed, since rows count downwards: 1 lands on row 0
        // and 0 on row 31.
        const double y = (size - 1) * (1 - ClampNumber(curve[curve.size() / size * size_t(x)], 0, 1));
        // The area below the curve gets about 39% of the colour's alpha: 255 becomes 256 * 100 >>
        // 8 = 100.
        drawer.FillRectangle({x, int(y), x, size - 1}, color.WithAlpha((color.alpha + 1) * 100 >> 8),
                             EkColorOp::Overlay);
        line.push_back({double(x), y});
    }
    drawer.DrawLineStrip(line, color, EkColorOp::Overlay);
}

// Where nobody has used it yet, eight alike.
EkStepSequence GetUsable(EkStepSequence sequence, double base) {
    // A count of 0 marks an unused sequence. All places are filled and not just the first eight,
    // so that steps added later start at the base too.
    if (sequence.count >= 1) return sequence;
    sequence.count = 8;
    sequence.values.fill(float(base));
    return sequence;
}

} // namespace

EkStepSequencerEditor::EkStepSequencerEditor(EkControl* owner, const EkStepSequence& sequence,
                                             const EkGraph::Range& range, double base)
    : EkStepSequencerEditor(owner, u"EnvelopeStepSequencerEditor", GetUsable(sequence, base), nullptr) {
    // The delegated constructor has run without a range, so it is set here, before ShowSteps reads
    // it for the value axis.
    graph.minimum = range.minY;
    graph.maximum = range.maxY;
    graph.base = base;
    ShowSteps();
}

// `graph.settings` makes the graph paint shapes in place of bars, and `graph.types` gives it the
// place of each step's shape. The sequence passed on is empty and stays unused.
EkStepSequencerEditor::EkStepSequencerEditor(EkControl* owner, EkSignalGenerator& generator)
    : EkStepSequencerEditor(owner, u"StepSequencerEditor", {}, &generator) {
    auto& settings = generator.settings;
    graph.settings = &settings;
    graph.minimum = -1;
    graph.types = types;
    AddTypes();
    ShowSteps();
}

// The initialisers depend on the order of the members: `own` must exist before the references to
// it, and the saved copies are taken through those references. Without a generator `types` is an
// empty span, so loops over it do nothing.
EkStepSequencerEditor::EkStepSequencerEditor(EkControl* owner, EkString id, const EkStepSequence& sequence,
                                             EkSignalGenerator* generator)
    : EkWindow(owner, std::move(id), Translate(u"Step sequencer")),
      own(sequence),
      generator(generator),
      count(generator ? generator->settings.stepItemCount : own.count),
      values(generator ? generator->settings.stepValues : own.values),
      types(generator ? std::span<uint8_t>(generator->settings.stepTypes) : std::span<uint8_t>()),
      savedCount(LoadShared(count)),
      savedValues(values.begin(), values.end()),
      savedTypes(types.begin(), types.end()) {
    saveSubcontrolState = false;                 // the steps are the owner's
    minimalClientSize.x = generator ? 560 : 450; // for the caption with its buttons
    // The tracker works on `count` itself, within 2 and maximumSteps, so Changed has nothing to
    // copy and merely shows and reports the new number.
    countTracker =
        new EkTracker(this, u"Count", std::make_unique<EkValueNumber<int32_t>>(&count, 2, maximumSteps));
    countTracker->OnChange.AddHandler(*this, &EkStepSequencerEditor::Changed);
    AddLabel(EkContentDataRef::ConstructText(Translate(u"Number of steps"),
                                             EkDrawer::TextMiddle | EkDrawer::SingleLine),
             *countTracker);

    graph.Bind(values, count);
    // Reports the address of the value, and also that of the type when a shape is chosen, as the
    // mouse then draws both. The general change event comes last.
    graph.OnBarChange.AddHandler(*this, [this](EkOnItemParams<int>& step) {
        OnNumberChange.Post({this, &values[size_t(step.item)]});
        if (graph.currentType >= 0 && !types.empty()) OnNumberChange.Post({this, &types[size_t(step.item)]});
        PostChangeEvent();
    });
    graph.OnEdit.AddEvent(OnEdit);
    editor = new EkGraphEditor(this, u"graph");
    editor->minimalClientSize = {300, 200};
    editor->SetZoomable(false, false);
    editor->AddGraph(graph);
    SetClientControl(editor);
    const EkOkCancelButtons buttons(*this);
    // The base is a setting of the generator; a plain sequence gets a fixed one from its
    // constructor.
    if (generator) {
        auto lowest = std::make_unique<EkCaptionButton>(
            EkString(u"StepBaseLowest"),
            EkContentDataRef::ConstructText(Translate(u"Base on 0%"), EkDrawer::TextMiddle),
            &generator->settings.stepBaseLowest);
        lowest->OnClick.AddHandler(*this, &EkStepSequencerEditor::Changed);
        AddCaptionButton(std::move(lowest));
    }
    presets.AddRandomButton(*this);
    presets.AddPresetButtons(*this);
}

EkStepSequencerEditor::~EkStepSequencerEditor() { delete editor; } // before the axes that it shows

// A click chooses what the mouse draws with, a second one nothing again.
void EkStepSequencerEditor::AddTypes() {
    auto* const panel = new EkContainer(this, u"Types");
    (new EkLayoutLeft(this))->AddControl(*panel);
    EkLayout* layout = new EkLayoutTop(panel);
    // Sized once before the loop, because the buttons keep the addresses of the bitmaps and
    // growing the vector would move them.
    typeIcons.resize(stepCurveCount);
    for (int type = 0; type < stepCurveCount; ++type) {
        EkBitmap& icon = typeIcons[size_t(type)];
        DrawTypeIcon(icon, type, GetStateColor(EkStdColor::Shape));
        auto* const button = new EkButton(panel, u"Type" + EkString::FromInteger(type),
                                          EkContentDataRef::ConstructImage(&icon));
        button->switchable = button->unswitchable = true;
        // The buttons share graph.currentType: the pressed one puts its number there, and a value
        // below 0 means that no shape is drawn.
        button->SetSwitchGroup(&graph.currentType);
        button->SetSwitchedValue(type);
        layout->AddControl(*button);
        // Type 0 has the first row to itself; those after it go into a grid of four columns.
        if (type == 0) layout = new EkLayoutGrid(panel, 4);
    }
    auto* const row = new EkLayoutTop(this);
    const auto addButton = [&](EkString id, const EkString& text, void (EkStepSequencerEditor::*click)()) {
        auto* const button = new EkButton(this, std::move(id), Translate(text));
        button->OnClick.AddHandler(*this, click);
        row->AddControl(*button);
    };
    addButton(u"RandomValues", u"Random values", &EkStepSequencerEditor::RandomizeValues);
    addButton(u"RandomShapes", u"Random shapes", &EkStepSequencerEditor::RandomizeTypes);
}

void EkStepSequencerEditor::ShowSteps() {
    // Read once, so that the division and the loop agree on the number, and at least 1, so that
    // the division is valid. Four steps give marks at 0, 0.25, 0.5, 0.75 and 1, labelled 0 to 4.
    const int steps = std::max(LoadShared(count), 1);
    stepAxis.Clear();
    for (int i = 0; i <= steps; ++i) stepAxis.AddMark(double(i) / steps, EkString::FromInteger(i));
    editor->SetAxis(EkGraphEditor::BottomAxis, {0, double(steps), &stepAxis});

    double lowest = graph.minimum;
    if (generator) {
        // Moves the base of the bars and the lower end of the axis together: based on the lowest,
        // bars rise from -1 and the axis starts at 0%; otherwise they start at 0 and the axis at
        // -100%. The stored values stay the same.
        const bool fromLowest = LoadShared(generator->settings.stepBaseLowest);
        graph.base = fromLowest ? -1 : 0;
        lowest = fromLowest ? 0 : -1;
    }
    // Rounded because a product such as 0.29 * 100 comes out just below 29 and a plain cast would
    // cut it to 28.
    valueAxis.FillMarks(int(RoundHalfUp(lowest * 100)), int(RoundHalfUp(graph.maximum * 100)), 20);
    editor->SetAxis(EkGraphEditor::LeftAxis, {lowest, graph.maximum, &valueAxis});
    countTracker->Actualise();
}

void EkStepSequencerEditor::Actualise() {
    ShowSteps();
    EkWindow::Actualise();
}

void EkStepSequencerEditor::Changed() {
    ShowSteps();
    PostChangeEvent();
}

// Runs `change` between a copy of the old steps and a comparison with it. Places that kept their
// content are not reported, and the window is refreshed once at the end, however many have
// changed.
void EkStepSequencerEditor::Replace(const std::function<void()>& change) {
    const std::vector<float> oldValues(values.begin(), values.end());
    const std::vector<uint8_t> oldTypes(types.begin(), types.end());
    change();
    for (size_t i = 0; i < values.size(); ++i)
        if (values[i] != oldValues[i]) OnNumberChange.Post({this, &values[i]});
    for (size_t i = 0; i < types.size(); ++i)
        if (types[i] != oldTypes[i]) OnNumberChange.Post({this, &types[i]});
    Changed();
}

void EkStepSequencerEditor::RestoreSteps() {
    // Going through Replace tells listeners about the restored places just as about an edit.
    Replace([this] {
        StoreShared(count, savedCount);
        for (size_t i = 0; i < values.size(); ++i) StoreShared(values[i], savedValues[i]);
        for (size_t i = 0; i < types.size(); ++i) StoreShared(types[i], savedTypes[i]);
    });
}

void EkStepSequencerEditor::RandomizeValues() {
    const int steps = std::min(LoadShared(count), maximumSteps);
    Replace([&] {
        // Centres the draw around 0: 16383 gives 0, 0 gives about -0.99994 and 32767 gives 1.
        // Steps beyond the count keep their values.
        for (int i = 0; i < steps; ++i)
            StoreShared(values[size_t(i)], float(int(DrawRandomBits()) - 16383) / 16384);
    });
}

void EkStepSequencerEditor::RandomizeTypes() {
    // For a plain sequence types.size() is 0, so no type is drawn.
    const int steps = std::min(LoadShared(count), int(types.size()));
    Replace([&] {
        // The remainder keeps the number within the existing curves.
        for (int i = 0; i < steps; ++i)
            StoreShared(types[size_t(i)], uint8_t(DrawRandomWord() % stepCurveCount));
    });
}

// ---- Presets ----

void EkStepSequencerEditor::SavePreset(EkXMLItem& preset) {
    const EkStoreContext context(true, preset);
    context.Integer(u"Count", count, count);
    context.Numbers(u"Item", values);
    // Stores as many types as there are steps. The clamp keeps first() within the span, where a
    // larger number would be undefined behaviour.
    if (generator) context.Bytes(u"Types", types.first(size_t(std::clamp(count, 0, maximumSteps))));
}

void EkStepSequencerEditor::LoadPreset(EkXMLItem& preset) {
    const EkStoreContext context(false, preset);
    // Everything is read into local copies first, so the steps in use change in one go inside
    // Replace. The present count serves as the default.
    int32_t newCount = LoadShared(count);
    std::array<float, maximumSteps> newValues{};
    std::array<uint8_t, maximumSteps> newTypes{};
    context.Integer(u"Count", newCount, newCount);
    context.Numbers(u"Item", newValues);
    context.Bytes(u"Types", newTypes);
    Replace([&] {
        // What a preset holds need not fit this window: a count of 1 becomes 2, values are clamped
        // to the range of the graph, and types wrap around to an existing curve. Without a
        // generator the types are read but not stored.
        StoreShared(count, std::clamp(newCount, 2, maximumSteps));
        for (size_t i = 0; i < values.size(); ++i)
            StoreShared(values[i], float(ClampNumber(newValues[i], graph.minimum, graph.maximum)));
        for (size_t i = 0; i < types.size(); ++i)
            StoreShared(types[i], uint8_t(newTypes[i] % stepCurveCount));
    });
}

// ---- Painting ----

void EkStepSequencerEditor::StepGraph::Paint(const EkGraphEditor& editor, EkDrawer& drawer) {
    // Without a generator's settings the steps have no shapes, and the plain bars do.
    if (!settings) return EkBarGraph::Paint(editor, drawer);
    // Renders one whole period and looks pixels up in it, so the picture shows what RenderSteps
    // makes of the settings, shapes included.
    std::vector<float> period(periodLength);
    RenderSteps(*settings, period.data(), 1);
    const GraphView view = editor.GetView({0, periodLength, -1, 1});
    const EkClipScope clip(drawer, editor.GetGraphArea());
    const EkRect &area = editor.GetGraphArea(), seen = drawer.GetClipRect();
    const EkColor color = GetColor(drawer);
    const int bottom = int(view.ToPixelY(base));
    std::vector<EkPointF> line;
    // One point beyond what is seen on both sides, so that parts fit together.
    for (int x = std::max(area.x1, seen.x1 - 1); x <= std::min(area.x2, seen.x2 + 1); ++x) {
        // The loop may reach the right edge, which maps to periodLength, one past the last sample;
        // the clamp keeps the index valid.
        const int place = std::clamp(int(view.ToValueX(x)), 0, periodLength - 1);
        const double y = view.ToPixelY(ClampNumber(period[size_t(place)], -1, 1));
        // Fills between the curve and the base. The curve can lie on either side of it, so the
        // smaller row is taken as the top.
        drawer.FillRectangle({x, std::min(int(y), bottom), x, std::max(int(y), bottom)},
                             color.WithAlpha((color.alpha + 1) * 100 >> 8));
        line.push_back({double(x), y});
    }
    drawer.DrawLineStrip(line, color);
}
