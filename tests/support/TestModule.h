/*
 * Provides an effect whose output can be predicted exactly, and a plug-in that wraps it. The
 * plug-in passes format, latency, pending changes and sound on to its module and stores the
 * module's settings before its own. In the module the sound goes through one ring buffer per
 * channel, all sharing one write position, and then through the gain. Counters show tests how
 * often something was called.
 */
#pragma once

#include "io/EkStoreContext.h"
#include "plugin/AutomationAdapter.h"
#include "plugin/EkPluginHost.h"
#include "values/EkUnit.h"

#include <vector>

// The smallest effect module: a gain behind a pure delay, with one record of each type.
class TestModule : public EkAudioEffectPlugin {
  public:
    // These index the records; recordCount has to stay last, as it is the size of the array.
    enum Index { Gain, DelayFrames, Shape, Inverted, Extra, Color, Title, recordCount };
    static constexpr EkString shapeNames[] = {u"Linear", u"Squared", u"Logarithmic"};

    TestModule() {
        DefineRealParameter(records[Gain], u"Gain", u"gain", u"", -24, 24, 0, u"{+0.2} dB")
            .Set(EkPluginParameter::FullUpdate, false)
            .Set(EkPluginParameter::OutputGain);
        DefineIntegerParameter(records[DelayFrames], u"Delay", u"delay", u"", 0, 4096, 0);
        DefineEnumerationParameter(records[Shape], u"Shape", u"shape", u"", shapeNames, 1);
        DefineBoolParameter(records[Inverted], u"Inverted", u"inverted", u"", false);
        DefineGroupParameter(records[Extra], u"Extra", u"extra", u"", false, &extra);
        DefineRealParameter(records[Color], u"Color", u"color", u"", 0, 1, 0.5, u"", &EkUnits::Percents);
        DefineTextParameter(records[Title], u"Title", u"title", u"");
        info.parameters = records;
    }

    void SetProcessingFormat(int channels, double rate) override {
        EkAudioEffectPlugin::SetProcessingFormat(channels, rate);
        // One place more than the longest delay: the current sample is written before the delayed
        // one is read, so with 4096 places a delay of 4096 would return the sample just written.
        // Assigning also clears the old sound.
        history.assign(size_t(channels), std::vector<float>(4096 + 1));
        position = 0;
    }

    void UpdateFromParameters() override { ++updates; }

    // The delay that the parameter asks for, and the one that the sound has.
    int GetLatency() const override { return int(records[DelayFrames].GetValue()); }
    // Process goes by this value alone, so a changed parameter doesn't move the sound until
    // somebody passes the new delay on.
    void SetLatency(int frames) { latency = frames; }

    void Process(const float* const* inputs, float* const* outputs, int frames) override {
        ++blocks;
        const size_t size = 4096 + 1;
        for (int c = 0; c < channelCount; ++c) {
            std::vector<float>& ring = history[size_t(c)];
            for (int i = 0; i < frames; ++i) {
                const size_t now = (position + size_t(i)) % size;
                // Written before the output, so input and output may be the same buffer.
                ring[now] = inputs[c][i];
                // The size is added so that the unsigned difference can't fall below zero. With
                // now = 10 and a latency of 4096 this reads place 11, the oldest.
                outputs[c][i] = ring[(now + size - size_t(latency)) % size];
            }
        }
        // Moved on only after all channels, which must start from the same place.
        position = (position + size_t(frames)) % size;
        // Inversion is a factor of -1 on top of the gain.
        ApplyGain(records[Gain], outputs, frames, records[Inverted].EffectiveValue() ? -1 : 1);
    }

    EkPluginParameter records[recordCount];
    bool extra = false;
    int updates = 0, blocks = 0;

  private:
    std::vector<std::vector<float>> history;
    size_t position = 0;
    int latency = 0;
};

// An adapter of the module's own, for a model that has an editor.
struct ModelAdapter final : ParameterMainBase {
    explicit ModelAdapter(EkPluginParameter& record)
        : ParameterMainBase(DefineRealParameter(record, u"Model", u"", u"", 0, 1, 0)) {}
    // Changes are ignored; what counts is how often an editor was attached.
    void OnChange(Notify) override {}
    void AttachEditor() override { ++attached; }
    int attached = 0;
};

// A plug-in around one test module, as a host gets it.
class TestPlugin : public EkAudioPlugin {
  public:
    explicit TestPlugin(int buses = 1, int channels = 2, EkPluginSurroundings surroundings = {})
        : EkAudioPlugin(std::move(surroundings)) {
        name = u"Test plug-in";
        channelsPerBus = channels;
        // Each bus has its own inputs, but there is one set of outputs: 2 buses of 2 channels make
        // 4 inputs and 2 outputs.
        for (int i = 0; i < buses * channels; ++i) inputChannelNames.Add(u"In");
        for (int i = 0; i < channels; ++i) outputChannelNames.Add(u"Out");
        CreateAutomationAdapters(*this, module, {});
        RenumberAutomationAdapters();
    }

    void UpdateFromParameters() override { module.UpdateFromParameters(); }

    void Store(const EkStoreContext& context) override {
        if (context.saving) {
            // The lock is held only while the module's settings are written and is released before
            // the base class stores its part.
            EkSynchronizerGuard guard(settingsLock);
            module.SaveSettings(context.element);
        } else {
            ReinitialisationScope scope(*this);
            module.LoadSettings(context.element);
            // Still within the scope, so that processing is set up with the loaded settings before
            // the scope ends.
            InitProcessing();
        }
        EkAudioPlugin::Store(context);
    }

    TestModule module;

  protected:
    void InitProcessing_LockedPart() override {
        // The module gets the engine's channels and rate from the format.
        module.ApplyProcessingFormat(GetFormat().engineChannels, GetFormat().engineRate);
    }
    int GetLatency() const override { return module.GetLatency(); }
    void SetLatency(int samples) override { module.SetLatency(samples); }
    void ApplyPendingChanges() override { module.ApplyPendingChanges(); }
    void Process(const float* const* inputs, float* const* outputs, int frames) override {
        module.Process(inputs, outputs, frames);
    }
};
