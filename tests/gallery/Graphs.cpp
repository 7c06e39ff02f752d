/*
 * Builds the pages for graphs, meters, colours, envelopes, signal generators and the equalizer. A
 * definition gives the window and, on some pages, controls with ids; the fill function then finds
 * those controls or creates further ones and connects them to models with fixed numbers. Models
 * that a graph or control is bound to by address are function statics, so they outlive the fill
 * function, and filling a second window works on the same objects. Sounds and curves come from
 * formulas without a clock or random numbers, so the input is the same in each run.
 */
#include "GalleryPage.h"
#include "controls/EkAxisRenderer.h"
#include "controls/EkButton.h"
#include "graphs/EkAreasGraph.h"
#include "graphs/EkAudioImageGraph.h"
#include "graphs/EkBarGraph.h"
#include "graphs/EkGraphEditor.h"
#include "graphs/EkGraphIntervals.h"
#include "graphs/EkLineGraph.h"
#include "graphs/LevelGraph.h"
#include "graphs/colors/EkColorBox.h"
#include "graphs/envelopes/EkEnvelopeEditorControl.h"
#include "graphs/equalizer/EkEqualizerEditor.h"
#include "graphs/generator/EkSignalGeneratorEditor.h"
#include "graphs/generator/EkSignalGeneratorViewer.h"
#include "graphs/meters/EkPeakMeter.h"
#include "gui/EkLayoutSide.h"
#include "host/EkModule.h"
#include "host/ModuleHandle.h"
#include "plugin/EkPlugin.h"
#include "values/EkUnitValues.h"

#include <cmath>

// Six bands between crossovers, as the plug-in shows them.
static const GalleryPage
    bands("bands", R"(
<window><grapheditor id="bands" minclientsizex="600" minclientsizey="200"/></window>)",
          [](EkWindow& window) {
              // Five limits separate six gains, so the first array needs one entry fewer than the
              // second. The limits are base-10 logarithms of the frequency: 2.0 is 100 Hz, 2.5
              // about 316 Hz and 4.0 is 10000 Hz. Both arrays are static because the values made
              // below get pointers to their elements.
              static double limits[] = {2.0, 2.5, 3.0, 3.5, 4.0}, gains[] = {0, 6, -3, 0, 12, -6};
              static EkAxisRendererFrequencyLog frequencies(std::log10(20), std::log10(20000));
              static EkAxisRendererVolumedBValues levels(-24, 24, 12);
              static EkGraphIntervals graph;
              // Find casts to a reference, so a control of another type throws std::bad_cast
              // instead of giving a null pointer.
              auto& editor = Find<EkGraphEditor>(window, u"bands");
              editor.SetZoomable(false, false);
              // The axis counts in log10 of the frequency as the limits do, from about 1.30 to
              // 4.30. With plain frequencies here, the limits would not fit the scale.
              editor.SetAxis(EkGraphEditor::BottomAxis, {std::log10(20), std::log10(20000), &frequencies,
                                                         EkGraphEditor::FormatLogFrequency});
              // The same range as that of the gains below, so a gain of 12 stands at (12 + 24) /
              // 48, three quarters of the height.
              editor.SetAxis(EkGraphEditor::LeftAxis, {-24, 24, &levels, EkGraphEditor::FormatDecibels});

              std::vector<EkGraphIntervals::Interval> intervals;
              for (double& gain : gains) {
                  // The reference holds until the vector grows again, so it must not be kept
                  // beyond this pass of the loop.
                  auto& interval = intervals.emplace_back();
                  interval.value = std::make_unique<EkValueNumber<double>>(&gain, -24, 24);
                  for (const EkStdIcon icon : {EkStdIcon::Eye, EkStdIcon::Enable})
                      interval.labels.push_back(
                          {EkContentDataRef::ConstructImage(icon), EkContentDataRef::ConstructImage(icon)});
              }
              std::vector<std::unique_ptr<EkValue>> boundaries;
              for (double& limit : limits)
                  boundaries.push_back(std::make_unique<EkValueFrequencyLog>(&limit));
              static int32_t selection = 1;
              // The selection is static like the graph that is bound to it, since both are in use
              // after this function has returned.
              graph.BindSelection(selection);
              graph.baseValue = 0.5;
              // Intervals and boundaries own their values through unique pointers and can't be
              // copied, hence the moves. Neither vector may be used after this line.
              graph.SetIntervals(std::move(intervals), std::move(boundaries));
              editor.AddGraph(graph);
          });

static const GalleryPage envelopes("envelopes", "<window/>", [](EkWindow& window) {
    EkEnvelope envelope;
    envelope.AddPointPair(0, 1);
    envelope.gridUnitsX = 8;
    using enum EkEnvelopePointType;
    // The five points get x = 0.1, 0.27, 0.44, 0.61 and 0.78, one for each type in the list. A
    // longer list needs a smaller step: a seventh point would already be beyond 1.
    double x = 0.1;
    for (const auto type : {Mode1, Free1, Stairs, Smooth1, Sines}) {
        EkEnvelopePoint point;
        point.x = x;
        // Spreads the heights over 0 to 1 without a table: x = 0.1 gives 0.37, and x = 0.44 gives
        // 1.628, of which 0.628 is left.
        point.y = std::fmod(x * 3.7, 1);
        point.type = type;
        point.curvature = 0.4;
        point.smoothingLeft = point.smoothingRight = 0.3;
        x += 0.17;
        // Each point goes before the last one, so the end of the envelope stays where it is and
        // the new points follow one another in rising x. This needs a point in the envelope
        // beforehand, which is why the pair is added first: with a count of 0 the index would be
        // -1.
        envelope.points.Insert(envelope.points.GetCount() - 1, point);
    }
    auto* const control = new EkEnvelopeEditorControl(&window, u"shape");
    control->SetCaption(u"Shape", EkCaptionType::Normal);
    control->SetEnvelope(envelope);
    window.SetClientControl(control);
});

// All kinds of meters, of a sound that never changes.
static const GalleryPage meters("meters", "<window/>", [](EkWindow& window) {
    // The sources serve as indexes into the sinks. SourceCount has to stay last, since it gives
    // the array its size.
    enum { Sound, Gain, Output, SourceCount };
    static MeterSink* sinks[SourceCount];
    // Being static, the sinks need no capture here. Both groups of meters share this array, so a
    // later call for a source replaces the sink that an earlier one has stored.
    const auto attach = [](int source, MeterSink* sink) { sinks[source] = sink; };
    static EkPeakMeter large({.bars = 8, .valueButton = true}, attach), small({.bars = 2}, attach);
    auto* const row = new EkLayoutHorizontal(&window);
    // One height for everything in the row, so that the scales can be compared with the meters
    // next to them.
    const auto add = [&](EkControl& control) {
        control.minimalClientSize.y = 250;
        row->AddControl(control);
    };
    add(large.AddAxisdB(&window));
    add(large.AddPeakMeter(&window, u"In", Sound));
    add(large.AddGainReductionMeter(&window, u"G", Gain, EkStdColor::Blue));
    add(large.AddGainReductionMeterLogarithmic(&window, u"R", Gain, -20, EkStdColor::Red));
    add(large.AddAxisdBLogarithmic(&window, true, false, -20, 0));
    add(large.AddLoudnessMeter(&window, u"LU", Sound));
    add(large.AddAxisdBLogarithmic(&window, true, false, -36, 18, 6));
    add(small.AddAxisdB(&window));
    add(small.AddIRPeakMeter(&window, u"1", Sound));
    add(small.AddIOPeakMeter(&window, u"2", Sound, Output));
    add(small.AddPeakMeter(&window, u"Out", Output));
    add(small.AddAxisdB(&window, true));
    // Static because the bar is given the address of this range below and is still shown after
    // this function has returned.
    static EkBarMeter::Range range({{EkStdColor::Shape, 0.5}, EkStdColor::Red});
    range.Set(0.2, 0.8);
    auto* const bar = new EkBarMeter(&window, u"bar", EkBarMeter::TextButton::Below);
    bar->textButton->SetContent(EkContentDataRef::ConstructText(u"Text", EkDrawer::SingleLine));
    bar->pitch = 4;
    bar->ranges = {&range};
    add(*bar);

    // The groups take turns because they share the sinks: one attaches, is fed, updates and
    // detaches before the other one attaches.
    for (EkPeakMeter* const group : {&large, &small}) {
        group->SetFormat(48000, 2);
        group->Attach();
        // Four seconds at the 48000 samples per second set above.
        std::vector<float> loud(48000 * 4), quiet(loud.size());
        for (size_t i = 0; i < loud.size(); ++i) {
            // A sine of about 993 Hz (0.13 * 48000 / 2π) with a peak of 0.9. The second channel
            // has 0.3 of it, a peak of 0.27 or some 10 dB less, so the two channels can be told
            // apart.
            loud[i] = float(std::sin(double(i) * 0.13)) * 0.9f;
            quiet[i] = loud[i] * 0.3f;
        }
        for (MeterSink* const sink : sinks) {
            // A slot is null until attach has been called for its source, and not every group has
            // a meter for every source.
            if (!sink) continue;
            const float* const channels[] = {loud.data(), quiet.data()};
            // The output gets a quarter of the samples, 192000 / 4 = 48000 or one second, and
            // other sinks get all four seconds. Each call passes two channels, as many as
            // SetFormat has announced.
            sink->Samples(channels, 2, int(loud.size()) / (sink == sinks[Output] ? 4 : 1));
            // Gains go to each sink, whatever its source is. The two channels differ here as well,
            // with 0.5 and 0.9.
            sink->Gain(0, 0.5, 48000);
            sink->Gain(1, 0.9, 48000);
        }
        // Must come after the sound and gains have been delivered and before Detach, so that the
        // meters show what they have just received.
        group->Update();
        group->Detach();
    }
});

// Needs no fill function, since ids and colours are all in the definition. The page "window-color"
// clicks on the id "select", so the two have to be renamed together.
static const GalleryPage colors("colors", R"(
<window><vertical><coloreditor id="editor" color="c04020c0"/><colorselectbutton id="select" color="2080e0ff"/></vertical></window>)");

static const GalleryPage otherGraphs(
    "othergraphs", R"(
<window><vertical>
 <grapheditor id="bars" minclientsizex="500" minclientsizey="120"/>
 <grapheditor id="areas" minclientsizex="500" minclientsizey="120"/>
 <grapheditor id="waveform" minclientsizex="500" minclientsizey="120"/>
 <grapheditor id="levels" minclientsizex="500" minclientsizey="120"/>
 <vector2deditor value="3,-4"/>
</vertical></window>)",
    [](EkWindow& window) {
        static float values[16];
        static int32_t count = 16;
        // Sixteen steps of 0.8 radians, from 0 to 12, are nearly two periods of a sine, so there
        // are bars in both directions.
        for (int i = 0; i < count; ++i) values[i] = std::sin(float(i) * 0.8f);
        static EkBarGraph bars;
        // The sine goes down to almost -1, so the range of the bars has to begin there and not at
        // zero.
        bars.minimum = -1;
        bars.Bind(values, count);
        Find<EkGraphEditor>(window, u"bars").AddGraph(bars);

        // A logarithm again: 3 means 1000 Hz, on the same scale as the areas that share the editor
        // with this line.
        static double frequency = 3;
        static EkLineGraphVerticalLogFrequency line;
        line.Bind(&frequency);
        line.colorIndex = EkStdColor::Red;
        line.overlay = true;
        static EkAreasGraph areas;
        // Takes limits in Hz and stores their logarithms: 40 to 400 becomes about 1.60 to 2.60.
        // The row keeps overlapping areas apart, as Bass and Voice share the frequencies from 100
        // to 400.
        const auto addArea = [&](const EkString& name, double low, double high, int row, EkColor color) {
            auto& area = *areas.areas.Add(std::make_unique<EkAreasGraph::Area>());
            area.name = name;
            area.minimum.Set(std::log10(low));
            area.maximum.Set(std::log10(high));
            area.row = row;
            area.color = color;
        };
        // The graph is static and keeps its areas between calls. Without this, filling a second
        // window would add the three areas once more.
        areas.areas.clear();
        addArea(u"Bass", 40, 400, 0, 0xFF4060FF);
        addArea(u"Voice", 100, 1100, 1, 0xFFFFA020);
        addArea(u"Cymbals", 300, 16000, 2, 0xFF206020);
        auto& editor = Find<EkGraphEditor>(window, u"areas");
        editor.AddGraph(line);
        editor.AddGraph(areas);

        auto sound = std::make_shared<EkAudioSampleBuffer>();
        // Has to come before the loop, which writes to both channels up to index 47999.
        sound->Allocate(2, 48000);
        for (size_t i = 0; i < 48000; ++i) {
            // Runs from 0 to just below 1. The first channel fades, from a factor of 0.9 to 0.9 *
            // exp(-5), about 0.006, while the second one swells from silence to 0.5, so the two
            // halves of the picture look different.
            const float t = float(i) / 48000;
            sound->channels[0][i] = std::sin(t * 700) * std::exp(-t * 5) * 0.9f;
            sound->channels[1][i] = std::sin(t * 90) * t * 0.5f;
        }
        static EkAudioImageGraph waveform;
        waveform.SetImage(sound);
        Find<EkGraphEditor>(window, u"waveform").AddGraph(waveform);

        // A loud and a quiet channel, over the curve of their limiter.
        static EkPluginInfo engine;
        engine.levels[0] = 0.8;
        engine.levels[1] = 0.3;
        static LevelGraph levels(engine);
        static EkEnvelope curve;
        curve.AddPointPair(0, 1);
        static EkEnvelopeGraph curveGraph;
        curveGraph.SetEnvelope(curve);
        Find<EkGraphEditor>(window, u"levels").AddGraph(curveGraph);
        Find<EkGraphEditor>(window, u"levels").AddGraph(levels);

        static EkSignalGenerator generator;
        auto* const viewer = new EkSignalGeneratorViewer(&window, u"viewer", generator);
        // Passes a pointer into the settings of the generator, which is static for that reason.
        viewer->BindPhase(&generator.settings.phase);
        // The viewer and the box are not in the definition but are added to the first layout of
        // the window. The definition must therefore have a layout, or front() would have nothing
        // to return.
        window.layouts.front()->AddControl(*viewer);
        auto* const box = new EkColorBox(
            &window, u"box", EkContentDataRef::ConstructText(u"Colour box", EkDrawer::TextMiddle));
        box->ownColor = 0xFF205080;
        box->radius = 5;
        window.layouts.front()->AddControl(*box);
    });

static const GalleryPage generators("generators", R"(
<window><vertical>
 <signalgeneratoreditor type="saw"/>
 <signalgeneratoreditor id="harmonics"/>
</vertical></window>)",
                                    [](EkWindow& window) {
                                        auto& editor = Find<EkSignalGeneratorEditor>(window, u"harmonics");
                                        // The definition sets a type for the first editor. This
                                        // one has an id instead, as its mode is set in code.
                                        editor.GetGenerator().settings.mode =
                                            EkSignalGeneratorMode::Harmonics;
                                        // The mode has been written straight to the settings, past
                                        // the editor, so the editor is brought up to date
                                        // afterwards.
                                        editor.Actualise();
                                    });

static const GalleryPage equalizer("equalizer", "<window/>", [](EkWindow& window) {
    static EkEqualizerProcessor model;
    // Refers to the model and so has to be declared after it.
    static EkEqualizerAutomation automation(model);
    for (int i = 0; i < EkEqualizerProcessor::BandCount; ++i) {
        // Band 1 alone is off. It still gets a y of 9, as odd bands do, while even ones get -6, so
        // neighbours go in opposite directions.
        model.bands[i].enabled = i != 1;
        model.bands[i].y = i % 2 ? 9 : -6;
    }
    // The bands have been changed directly, so the filters are updated once the loop is done and
    // before the editor is made from the model.
    model.UpdateFilters();
    auto* const editor = new EkEqualizerEditor(&window, u"eq", model, automation,
                                               ModuleHandle::GetModule().GetSurroundings().resources);
    editor->minimalClientSize = {600, 250};
    window.SetClientControl(editor);
});
