/*
 * Opens windows that normally belong to an editor, without a user who clicks there. Each page
 * calls Make, which creates a set of models and editors, lets a function construct the window from
 * them and returns a pointer that keeps the whole set alive.
 */
#include "GalleryPage.h"
#include "graphs/envelopes/EkEnvelopeEditorControl.h"
#include "graphs/envelopes/EkEnvelopeGraphMenu.h"
#include "graphs/envelopes/EkStepSequencerEditor.h"
#include "graphs/equalizer/EkBandWindow.h"
#include "graphs/equalizer/EkEqualizerEditor.h"
#include "graphs/generator/EkSignalGeneratorEditorAdvanced.h"
#include "graphs/generator/EkSignalGeneratorEditorHarmonicsGenerator.h"
#include "host/EkModule.h"
#include "host/ModuleHandle.h"

// The windows that the editors of generators, envelopes and equalisers open.

namespace {

// The order of the members matters. They are initialised from top to bottom, so the automation
// finds its equalizer and the editors find their window and models. They are destroyed in reverse:
// the opened window goes first, then the window with the editors, and the models they work on go
// last.
struct Models {
    EkSignalGenerator generator;
    EkEqualizerProcessor equalizer;
    EkEqualizerAutomation automation{equalizer};
    EkWindow window{nullptr, {}, u"Models"};
    EkSignalGeneratorEditor& shapes = *new EkSignalGeneratorEditor(&window, u"shapes", &generator);
    EkEqualizerEditor& bands = *new EkEqualizerEditor(&window, u"bands", equalizer, automation,
                                                      ModuleHandle::GetModule().GetSurroundings().resources);
    EkEnvelopeEditorControl& curve = *new EkEnvelopeEditorControl(&window, u"curve");
    std::unique_ptr<EkWindow> opened;
};

// The returned pointer points to the opened window but shares ownership of the Models. Everything
// the window refers to lives until the last copy of that pointer is gone.
template <class Open> std::shared_ptr<EkWindow> Make(Open open) {
    const auto models = std::make_shared<Models>();
    // Done before the window is opened, because the page "window-points" builds its menu from this
    // curve.
    models->curve.SetEnvelope(models->generator.settings.envelope);
    models->opened = open(*models);
    return {models, models->opened.get()};
}

// The functions capture nothing, so they convert to the plain function pointer that GalleryPage
// takes. Models and windows are created when such a function is called, not when this array is
// initialised.
const GalleryPage pages[] = {
    {"window-shape",
     [] {
         return Make([](Models& of) { return std::make_unique<EkSignalGeneratorEditorAdvanced>(of.shapes); });
     }},
    {"window-harmonics",
     [] {
         return Make([](Models& of) {
             // A voice, or nearly so.
             auto sound = std::make_shared<EkAudioSampleBuffer>();
             sound->sampleRate = 48000;
             sound->Allocate(1, 48000);
             // A tone of about 153 Hz whose phase is bent by one of twice that frequency, which
             // adds overtones. It swells from 0 to almost 1 within a second. The product with i is
             // a double before the division, so nothing is lost to integer arithmetic.
             for (int i = 0; i < 48000; ++i)
                 sound->channels[0][size_t(i)] = float(std::sin(i * 0.02 + std::sin(i * 0.04)) * i / 48000);
             // The recording has to be in the generator before the window is made from the editor
             // of that generator.
             of.generator.SetRecording(sound, u"voice.wav");
             return std::make_unique<EkSignalGeneratorEditorHarmonicsGenerator>(of.shapes, ValueRow::Tracker);
         });
     }},
    {"window-steps",
     [] {
         return Make(
             [](Models& of) { return std::make_unique<EkStepSequencerEditor>(&of.shapes, of.generator); });
     }},
    {"window-envelope",
     [] {
         return Make([](Models& of) {
             return std::make_unique<EkEnvelopeEditor>(of.window, EkString(), EkString(u"Edit signal shape"),
                                                       of.generator.settings.envelope);
         });
     }},
    {"window-points",
     [] {
         return Make([](Models& of) {
             // The editor of the graph is dereferenced here, so the graph must already belong to
             // one.
             return std::make_unique<EkEnvelopeGraphMenu>(*of.curve.graph.GetEditor(), of.curve.graph,
                                                          EkEnvelopeGraph::Points{0, 1, 2, 3}, EkPoint());
         });
     }},
    {"window-band",
     [] {
         return Make(
             [](Models& of) { return std::make_unique<EkBandWindow>(of.bands, 3, ValueRow::Tracker); });
     }},
};

} // namespace
