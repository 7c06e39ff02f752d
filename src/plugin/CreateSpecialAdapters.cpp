/*
 * Makes host parameters that work directly on the numbers inside a model, such as a generator or
 * an ADSR. CreateSpecialAdapters picks the method by the type of the model, and a Factory collects
 * the blocks that this method adds. The update functions are set first, since AddBlock copies them
 * into each new block. The finished list is moved out of the factory, which therefore serves for a
 * single model. The blocks hold addresses within the model, so the model has to outlive them.
 */
#include "dsp/GeneratorHarmonics.h"
#include "foundation/RandomState.h"
#include "foundation/Rounding.h"
#include "plugin/EkADSR.h"
#include "plugin/ModelScales.h"
#include "plugin/SpecialParameters.h"

#include <cmath>

namespace {

// Indexes count from 0 but the names from 1, so index 0 gives "Value 1".
EkString Numbered(std::u16string_view name, int index) {
    return EkString(name) + EkString::FromInteger(index + 1);
}

using Adapters = std::vector<std::shared_ptr<EkAudioPlugin::AutomationAdapter>>;

// Builds the blocks of one model.
class Factory {
  public:
    Factory(EkPlugin& module, const EkPluginSpecialParameter& special) : module(module), special(special) {}

    Adapters MakeGenerator(EkSignalGenerator& generator, bool harmonics) {
        EkSignalGeneratorSettings& model = generator.settings;
        const ModelScales& scales = ModelScales::Get();
        // Both functions refer to the generator itself, and they must be set before the first
        // AddBlock; a block made earlier would have empty ones.
        update = [&generator] { generator.MarkChanged(); };
        updateModel = [&generator] { generator.UpdateIfChanged(); };
        generator.lock = module.parameterLock;

        ParameterNumbers& shape = AddBlock({}, special.tag);
        shape.Add({u"Shape", scales.shape, &model.shapePosition});
        shape.Add({u"Custom morph", scales.share, &model.envelopeDepth});
        shape.Add({u"Step sequencer", scales.share, &model.stepDepth});
        shape.Add({u"Smoothness", scales.share, &model.smoothness});
        shape.draw = [&model](double amount) { DrawShape(model, amount); };

        // Behind what older versions had.
        const int32_t tag = std::max(special.tag, 78);
        // Two blocks are filled side by side, so that all values come before all shapes in the
        // list. In a single block they would alternate. Each possible step gets its two
        // parameters, however many the sequencer uses at the moment.
        ParameterNumbers& steps = AddBlock(u"Step sequencer", tag);
        ParameterNumbers& types = AddBlock(u"Step sequencer", tag);
        for (int i = 0; i < model.maximumSteps; ++i) {
            steps.Add({Numbered(u"Value ", i), scales.balance, &model.stepValues[size_t(i)]});
            types.Add({Numbered(u"Shape ", i), scales.step, &model.stepTypes[size_t(i)]});
        }
        ParameterNumbers& transformations = AddBlock(u"Transformations", tag);
        transformations.Add({u"Phase", scales.balance, &model.phase});
        transformations.Add({u"Skew", scales.balance, &model.skew});
        transformations.Add({u"Full skew", scales.balance, &model.fullSkew});
        transformations.Add({u"Halve", scales.balance, &model.halve});
        // Here one block holds both kinds, so level and phase of a harmonic stand next to each
        // other: Level 1, Phase 1, Level 2 and so on.
        ParameterNumbers& added = AddBlock(u"Shape harmonics", tag);
        for (int i = 0; i < model.shapeHarmonicCount; ++i) {
            added.Add({Numbered(u"Level ", i), scales.balance, &model.harmonicAmounts[size_t(i)]});
            added.Add({Numbered(u"Phase ", i), scales.share, &model.harmonicPhases[size_t(i)]});
        }
        // A member is not moved by a plain return, so without std::move the whole list would be
        // copied.
        if (!harmonics) return std::move(adapters);

        ParameterNumbers& all = AddBlock({}, tag);
        all.Add({u"Generator - Harmonicity", scales.balance, &model.harmonicity});
        all.Add({u"Generator - Slope", scales.balance, &model.slope});
        all.Add({u"Generator - Fullness", scales.share, &model.fullness});
        all.Add({u"Generator - Fundamental minimum", scales.share, &model.fundamentalMinimum});
        all.Add({u"Generator - Sample ratio", scales.share, &model.sampleRatio});
        all.Add({u"Post-processor - Sharpen", scales.balance, &model.sharpen});
        all.Add({u"Post-processor - Noise", scales.share, &model.noise});
        all.Add({u"Post-processor - Clean", scales.share, &model.clean});
        all.Add({u"Post-processor - Compress", scales.share, &model.compress});
        all.Add({u"Post-processor - Harmonize", scales.share, &model.harmonize});
        // Taken at this point, the count covers the generator and post-processor settings but not
        // the harmonics below. A new setting of that kind belongs above this line.
        all.sourceCount = all.count;
        all.compute = [&generator] { generator.AnalyseCustomSample(); };
        constexpr int shown = 64;
        // The first 64 harmonics become parameters, so magnitudes and phases need at least that
        // many entries. Changing the number changes how many parameters the host sees.
        for (int i = 0; i < shown; ++i) {
            all.Add({Numbered(u"Harmonics - Level ", i), scales.share, &model.magnitudes[size_t(i)]});
            all.Add({Numbered(u"Harmonics - Phase ", i), scales.share, &model.phases[size_t(i)]});
        }
        all.draw = [&model](double amount) { model.Randomize(amount); };
        return std::move(adapters);
    }

    // All these numbers feed the one envelope that Update builds, so the block gets that as its
    // update function and has no deferred updateModel.
    Adapters MakeADSR(EkADSR& model) {
        const ModelScales& scales = ModelScales::Get();
        update = [&model] { model.Update(); };
        ParameterNumbers& block = AddBlock({}, special.tag);
        block.interpolated = false;
        block.Add({u"Delay", scales.time, &model.delay});
        block.Add({u"Attack", scales.time, &model.attack});
        block.Add({u"Hold", scales.time, &model.hold});
        block.Add({u"Decay", scales.time, &model.decay});
        block.Add({u"Release", scales.time, &model.release});
        block.Add({u"Sustain", scales.share, &model.sustain});
        block.Add({u"Smoothing", scales.share, &model.smoothing});
        block.Add({u"Attack shape", scales.balance, &model.attackShape});
        block.Add({u"Decay shape", scales.balance, &model.decayShape});
        block.Add({u"Release shape", scales.balance, &model.releaseShape});
        // This one lies in the block and not in the model, so setting it reaches no stage of the
        // envelope. It still takes a place in the list, and without it the parameters behind would
        // move up by one.
        block.Add({u"Reserved", scales.plain, &block.reserved});
        // The amount is ignored: the numbers are drawn anew even when a small change was asked
        // for.
        block.draw = [&model](double) { DrawADSR(model); };
        return std::move(adapters);
    }

    Adapters MakeEnvelope(EkEnvelope& model) {
        Place(std::make_shared<ParameterEnvelope>(module, model), {}, special.tag);
        return std::move(adapters);
    }

    // The module keeps its own adapter.
    Adapters TakeAdapter(EkAudioPlugin::AutomationAdapter& adapter) {
        adapter.namePrefix = GetPrefix();
        adapter.tag = special.tag;
        // A shared pointer that shares ownership with nothing: it tests as not null like any other
        // but never deletes the adapter. The module has to keep the adapter alive for as long as
        // somebody uses this pointer.
        return {{std::shared_ptr<void>(), &adapter}};
    }

  private:
    EkString GetPrefix() const { return JoinWithDash(special.section, special.group); }

    void Place(std::shared_ptr<EkAudioPlugin::AutomationAdapter> adapter, const EkString& part, int32_t tag) {
        adapter->namePrefix = JoinWithDash(JoinWithDash(GetPrefix(), special.name), part);
        adapter->tag = tag;
        adapters.push_back(std::move(adapter));
    }

    // The returned reference stays valid while more blocks are added, because the list holds
    // pointers and the block itself does not move when the list grows.
    ParameterNumbers& AddBlock(const EkString& part, int32_t tag) {
        const auto block = std::make_shared<ParameterNumbers>(module);
        block->update = update;
        block->updateModel = updateModel;
        Place(block, part, tag);
        return *block;
    }

    static void DrawShape(EkSignalGeneratorSettings& model, double amount) {
        // Gives a step of at most amount to either side: amount 0.3 and a draw of 0.75 make 0.15.
        const auto move = [&] { return 2 * amount * (DrawRandomFraction() - 0.5); };
        // The position runs from 0 to 15 and is moved on a scale of 0 to 1. With a step of 0.15,
        // 7.5 becomes 0.5, then 0.65, then 9.75.
        model.shapePosition = 15 * ClampNumber(model.shapePosition / 15 + move(), 0, 1);
        DrawRandomBits();
        model.envelopeDepth = DrawRandomFraction();
        // A small change moves the depth by at most a quarter of amount. In a full draw the high
        // power keeps it close to 0 as a rule: 0.5 gives about 0.000001 and even 0.9 no more than
        // 0.12.
        model.stepDepth = amount < 1 ? model.stepDepth + move() * 0.25 : std::pow(DrawRandomFraction(), 20);
    }

    // Squaring the draws favours short times: a draw of 0.5 gives an attack of 0.025 seconds and a
    // release of 2.5. The delay is not drawn and keeps its value.
    static void DrawADSR(EkADSR& model) {
        const auto drawSquare = [] { return std::pow(DrawRandomFraction(), 2); };
        model.attack = 0.1 * drawSquare();
        model.hold = 0.01 * drawSquare();
        model.decay = 0.1 * drawSquare();
        model.release = 10 * drawSquare();
        model.sustain = DrawRandomFraction();
        model.smoothing = drawSquare();
        for (double* shape : {&model.attackShape, &model.decayShape, &model.releaseShape}) {
            // The size is drawn first, mostly a gentle bend, and then one random bit decides its
            // direction.
            const double bend = drawSquare();
            *shape = DrawRandomBits() & 1 ? -bend : bend;
        }
    }

    EkPlugin& module;
    const EkPluginSpecialParameter& special;
    std::function<void()> update, updateModel;
    Adapters adapters;
};

} // namespace

// The type alone tells what class the model pointer is cast to, and nothing checks this at run
// time, so the two must agree. A type that is not listed gives an empty list.
Adapters CreateSpecialAdapters(EkPlugin& module, const EkPluginSpecialParameter& special) {
    Factory factory(module, special);
    switch (special.type) {
    case EkPluginSpecialParameter::Generator:
    case EkPluginSpecialParameter::HarmonicsGenerator:
        return factory.MakeGenerator(*static_cast<EkSignalGenerator*>(special.model),
                                     special.type == EkPluginSpecialParameter::HarmonicsGenerator);
    case EkPluginSpecialParameter::ADSR:
        return factory.MakeADSR(*static_cast<EkADSR*>(special.model));
    case EkPluginSpecialParameter::Envelope:
    case EkPluginSpecialParameter::EnvelopeGraph:
        return factory.MakeEnvelope(*static_cast<EkEnvelope*>(special.model));
    case EkPluginSpecialParameter::Adapter:
        return factory.TakeAdapter(*static_cast<EkAudioPlugin::AutomationAdapter*>(special.model));
    }
    return {};
}
