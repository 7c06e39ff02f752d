/*
 * Runs the sound through an equalizer and then a tremolo, and wraps this effect as the one module
 * of a plugin. The effect declares its parameters and models in its constructor and stores the
 * models under three items of their own. The plugin creates the effect within a host, passes
 * blocks and pending changes on to it, and then moves its macros. Replacing settings, by loading
 * or at random, happens within a ReinitialisationScope.
 */
#include "tryout/TryoutPlugin.h"

#include "host/CreateProductPlugin.h"
#include "host/EkModule.h"
#include "host/ModuleHandle.h"
#include "values/EkUnit.h"

#include <cmath>

TryoutEffect::TryoutEffect() {
    DefineGroupParameter(records[Tremolo], u"Tremolo", u"tremolo",
                         u"<name>Tremolo</name> moves the level up and down in the shape below.", false,
                         &hasTremolo);
    DefineRealParameter(records[Depth], u"Depth", u"depth", u"<name>Depth</name> is how far the level falls.",
                        0, 1, 0, {}, &EkUnits::Percents);
    DefineRealParameter(records[Rate], u"Rate", u"rate",
                        u"<name>Rate</name> is how often it does so each second.", 0.1, 20, 4, u"{0.2} Hz");
    records[Tremolo].presets = &tremoloPresets.manager;
    info.parameters = records;
    models[0] = {EkPluginSpecialParameter::Adapter, u"Equalizer", {}, {}, &equalizerAutomation};
    models[1] = {
        EkPluginSpecialParameter::HarmonicsGenerator, u"Tremolo", {}, {}, &shape, &shapePresets.manager};
    models[2] = {EkPluginSpecialParameter::Envelope, u"Response", {}, {}, &response};
    response.AddPointPair(0, 1);
    responseComputer.Reserve(100);
    // Builds the table of the curve from the response, so the points and the reserved space have
    // to come before it.
    UpdateFromParameters();
    info.specialParameters = models;
}

void TryoutEffect::SetProcessingFormat(int channels, double rate) {
    EkAudioEffectPlugin::SetProcessingFormat(channels, rate);
    equalizer.SetProcessingFormat(rate);
    // What the filters remember belongs to the old format. The phase may stay, as it counts
    // periods and not samples.
    state = {};
}

void TryoutEffect::Process(const float* const* inputs, float* const* outputs, int frames) {
    float* channels[2] = {};
    for (int c = 0; c < channelCount; ++c) {
        // The host may pass the same buffer for input and output. After this copy all work is done
        // in place on the outputs.
        if (outputs[c] != inputs[c]) std::copy_n(inputs[c], frames, outputs[c]);
        // The equalizer gets two channels at most, and with mono the second pointer stays null.
        // Further channels skip it but still get the tremolo.
        if (c < 2) channels[c] = outputs[c];
    }
    equalizer.BeginBlock();
    equalizer.Process(state, channels, frames);
    // The phase stands still while the tremolo is off, and goes on from there afterwards.
    if (!hasTremolo) return;
    const EkWaveTable& wave = shape.TakeWave();
    // The step is in periods for each frame: 4 Hz at a rate of 48000 gives 1/12000. Both numbers
    // hold for the whole block.
    const double step = records[Rate].EffectiveValue() / sampleRate, depth = records[Depth].EffectiveValue();
    // The wave is moved from -1..1 to 0..1 and bent by the curve into a level; depth then blends
    // between 1 and that level. A level of 0.2 at a depth of 0.5 gives 1 - 0.5 * 0.8 = 0.6, and a
    // depth of 0 leaves the sound as it is.
    for (int i = 0; i < frames; ++i, phase += step)
        for (int c = 0; c < channelCount; ++c)
            outputs[c][i] *=
                float(1 - depth * (1 - responseComputer.GetValue((wave.GetValue(phase) + 1) / 2)));
    // Drops whole periods, 3.25 becoming 0.25, so that the phase keeps its precision however long
    // it runs.
    phase -= std::floor(phase);
}

void TryoutEffect::StoreSettings(const EkStoreContext& context) {
    const EkStoreContext bands = context.Item(u"Equalizer"), generator = context.Item(u"Tremolo"),
                         curve = context.Item(u"Response");
    if (context.saving) {
        const EkSynchronizerGuard guard(equalizer.lock);
        equalizer.Store(bands);
        shape.StoreSettings(generator.element);
        response.Store(curve);
    } else {
        // The bands are read into a model apart and handed over together, so the processor is not
        // given a half-read set.
        EkEqualizerBase model;
        model.Store(bands);
        shape.LoadSettings(generator.element);
        equalizer.SetModel(model);
        // Settings without points for the curve leave the present one in place.
        if (curve.element.FindSubItem(u"Point")) response.Store(curve);
    }
}

namespace {

std::unique_ptr<EkAudioEffectPluginHost> MakeHost() {
    std::unique_ptr<EkAudioEffectPluginHost> host;
    EkPluginSystem::CreatePlugin(&RunPluginInterface<TryoutEffect>, u"Tryout", host);
    return host;
}

} // namespace

// The host is declared before the reference to its effect, so it exists when the reference is
// taken. The cast holds because MakeHost creates a TryoutEffect.
TryoutPlugin::TryoutPlugin(EkPluginSurroundings surroundings)
    : EkAudioEffectPluginToAudioPluginAdapter(std::move(surroundings)),
      effectHost(MakeHost()),
      effect(static_cast<TryoutEffect&>(effectHost->GetEffect())) {
    name = u"Tryout";
    AddModule(*effectHost, {});
    AddControllerParameters();
    RenumberAutomationAdapters();
}

void TryoutPlugin::Randomize() {
    {
        // The scope ends before the editor and the host are told, so both hear of finished
        // settings.
        const ReinitialisationScope scope(*this);
        effect.GenerateRandomSettings(1);
    }
    NeedUpdateEditor(EditorChange::State);
    SendAllParametersToHost();
}

void TryoutPlugin::Store(const EkStoreContext& context) {
    if (context.saving) {
        EkSynchronizerGuard guard(settingsLock);
        effect.SaveSettings(context.element);
    } else {
        ReinitialisationScope scope(*this);
        effect.LoadSettings(context.element);
        // Still within the scope, so that processing is set up for the loaded settings before it
        // ends.
        InitProcessing();
    }
    EkAudioPlugin::Store(context);
}

void TryoutPlugin::InitProcessing_LockedPart() {
    effect.ApplyProcessingFormat(GetFormat().engineChannels, GetFormat().engineRate);
}

void TryoutPlugin::ApplyPendingChanges() {
    EkAudioEffectPluginToAudioPluginAdapter::ApplyPendingChanges();
    effect.ApplyPendingChanges();
}

void TryoutPlugin::Process(const float* const* inputs, float* const* outputs, int frames) {
    effect.Process(inputs, outputs, frames);
    AdvanceMacros(frames);
}

std::unique_ptr<EkAudioPlugin> CreateProductPlugin() {
    return std::make_unique<TryoutPlugin>(ModuleHandle::GetModule().GetSurroundings());
}
