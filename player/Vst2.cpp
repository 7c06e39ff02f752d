/*
 * Drives a VST 2.4 plug-in from a shared library behind the Plugin interface. Requests go through
 * the dispatcher function of the plug-in's record, wrapped by Call and Text, while parameter
 * values and audio have functions of their own. In the other direction the plug-in calls
 * AnswerPlugin, which finds the object through the record's user field. Start has to come before
 * Process, as it sets rate and block size and switches the plug-in on.
 */
#include "Plugin.h"

#include <dlfcn.h>
#include <pluginterfaces/fst/fst.h>

#include <algorithm>
#include <array>
#include <atomic>
#include <cstring>
#include <stdexcept>

namespace {

using Entry = AEffect* (*)(audioMasterCallback);

class Vst2Plugin final : public Plugin {
  public:
    // If a check throws, the destructor does not run, but the library member is already built and
    // closes the library.
    explicit Vst2Plugin(const std::string& path)
        : library(dlopen(path.c_str(), RTLD_NOW | RTLD_LOCAL), dlclose) {
        if (!library) throw std::runtime_error(dlerror());
        void* entry = dlsym(library.get(), "VSTPluginMain");
        if (!entry) entry = dlsym(library.get(), "main");
        if (!entry) throw std::runtime_error(path + " has no VST 2.4 entry");
        effect = reinterpret_cast<Entry>(entry)(AnswerPlugin);
        if (!effect || effect->magic != kEffectMagic) throw std::runtime_error(path + " made no plug-in");
        // Must precede effOpen, during which the plug-in may already ask for the rate or the time;
        // until then AnswerPlugin gives defaults.
        effect->user = this;
        Call(effOpen);
    }

    // The plug-in is switched off and closed while its code is still loaded; the library member
    // goes afterwards.
    ~Vst2Plugin() override {
        Stop();
        Call(effClose);
    }

    std::string GetName() override { return Text(effGetEffectName); }
    int GetInputCount() override { return effect->numInputs; }
    int GetOutputCount() override { return effect->numOutputs; }
    // The pins stay, those beyond the track's channels are silent.
    bool SetChannels(int count) override {
        if (count > std::min(effect->numInputs, effect->numOutputs)) return false;
        VstSpeakerArrangement arrangement{};
        constexpr int stereo = 1, others = -2; // without names
        arrangement.type = count == 1 ? 0 : count == 2 ? stereo : others;
        arrangement.numChannels = count;
        // The same arrangement serves for the inputs, passed as value, and for the outputs, passed
        // as pointer. The answer is not looked at, so false from this method means too few pins.
        Call(effSetSpeakerArrangement, 0, reinterpret_cast<t_fstPtrInt>(&arrangement), &arrangement);
        return true;
    }
    int GetParameterCount() override { return effect->numParams; }
    std::string GetParameterName(int index) override { return Text(effGetParamName, index); }
    std::string GetParameterText(int index) override { return Text(effGetParamDisplay, index); }
    double GetParameter(int index) override { return effect->getParameter(effect, index); }
    void SetParameter(int index, double value) override { effect->setParameter(effect, index, float(value)); }

    // Rate and block size change while the plug-in is off, so a running one is stopped first.
    void Start(double newRate, int longestBlock) override {
        Stop();
        rate = newRate;
        block = longestBlock;
        Call(effSetSampleRate, 0, 0, nullptr, float(rate));
        Call(effSetBlockSize, 0, block);
        Call(effMainsChanged, 0, 1);
        running = true;
    }
    void Stop() override {
        if (running) Call(effMainsChanged, 0, 0);
        running = false;
    }
    void SendMidi(uint8_t status, uint8_t first, uint8_t second) override {
        VstMidiEvent event{};
        event.type = kVstMidiType;
        event.byteSize = sizeof event;
        std::copy_n(std::array{status, first, second}.data(), 3, event.midiData);
        // Laid out like the event list of the format: a count, a reserved field and then pointers,
        // of which one is filled in.
        struct {
            int count = 1;
            t_fstPtrInt reserved = 0;
            void* events[2] = {};
        } list;
        list.events[0] = &event;
        Call(effProcessEvents, 0, 0, &list);
    }
    void Process(const float* const* inputs, float* const* outputs, int frames) override {
        effect->processReplacing(effect, const_cast<float**>(inputs), const_cast<float**>(outputs), frames);
        // Counted after the block, so a plug-in that asks for the time while processing gets the
        // position of the block's first frame.
        time.samplePos += frames;
    }
    int GetLatency() override {
        return std::atomic_ref(effect->initialDelay);
    } // the plug-in may be writing it

    std::vector<uint8_t> SaveState() override {
        void* data = nullptr;
        const auto size = Call(effGetChunk, 0, 0, &data);
        const auto* bytes = static_cast<const uint8_t*>(data);
        // The memory belongs to the plug-in, so it is copied at once. Null or a size of 0 or less
        // gives an empty state.
        return data && size > 0 ? std::vector<uint8_t>(bytes, bytes + size) : std::vector<uint8_t>();
    }
    bool LoadState(const std::vector<uint8_t>& state) override {
        return Call(effSetChunk, 0, t_fstPtrInt(state.size()), const_cast<uint8_t*>(state.data())) != 0;
    }

    bool HasEditor() override { return effect->flags & effFlagsHasEditor; }
    Size GetEditorSize() override {
        ERect* rect = nullptr;
        if (!Call(effEditGetRect, 0, 0, &rect) || !rect) return {};
        return {rect->right - rect->left, rect->bottom - rect->top};
    }
    bool OpenEditor(uintptr_t window) override {
        return Call(effEditOpen, 0, 0, reinterpret_cast<void*>(window)) != 0;
    }
    void CloseEditor() override { Call(effEditClose); }
    void RunEditor() override { Call(effEditIdle); }
    bool PressKey(int key, char16_t character) override {
        constexpr int keyDown = 59, keyUp = 60; // unknown to the header
        const bool taken = Call(keyDown, character, key) != 0;
        // The key-up call stands first so that it is made even if key-down was taken.
        return Call(keyUp, character, key) != 0 || taken;
    }

  private:
    t_fstPtrInt Call(int opcode, int index = 0, t_fstPtrInt value = 0, void* pointer = nullptr,
                     float number = 0) {
        return effect->dispatcher(effect, opcode, index, value, pointer, number);
    }
    std::string Text(int opcode, int index = 0) {
        // Zeroed, so a plug-in that writes nothing gives an empty text.
        char text[256] = {};
        Call(opcode, index, 0, text);
        return text;
    }

    // What plug-ins ask of a host. Before the record is known, only the version can be asked for.
    static t_fstPtrInt AnswerPlugin(AEffect* effect, int opcode, int index, t_fstPtrInt value,
                                    void* const pointer, float number) {
        auto* self = effect ? static_cast<Vst2Plugin*>(effect->user) : nullptr;
        switch (opcode) {
        case audioMasterVersion:
            return 2400;
        case audioMasterGetVendorString:
        case audioMasterGetProductString:
            std::strcpy(static_cast<char*>(pointer), "player");
            return 1;
        case audioMasterGetSampleRate:
            return self ? t_fstPtrInt(self->rate) : 48000;
        case audioMasterGetBlockSize:
            return self ? self->block : 512;
        case audioMasterGetCurrentProcessLevel:
            return 2; // the audio thread
        case audioMasterGetTime:
            if (!self) return 0;
            self->time.sampleRate = self->rate;
            self->time.tempo = 120;
            // 120 beats a minute are 2 a second: frame 144000 at 48000 Hz is 3 s or beat 6, and
            // with 4 beats to a bar this bar began at beat 4.
            self->time.ppqPos = self->time.samplePos / self->rate * 2;
            self->time.barStartPos = double(int64_t(self->time.ppqPos / 4)) * 4;
            self->time.timeSigNumerator = self->time.timeSigDenominator = 4;
            self->time.flags =
                kVstTransportPlaying | kVstTempoValid | kVstPpqPosValid | kVstBarsValid | kVstTimeSigValid;
            // Points into the object, so the record outlives this call; the next request
            // overwrites it.
            return reinterpret_cast<t_fstPtrInt>(&self->time);
        case audioMasterAutomate:
            if (self && self->onEdit) self->onEdit(index, number);
            return 0;
        case audioMasterSizeWindow:
            // The width comes in index and the height in value. Without a listener the answer is
            // 0, a refusal.
            return self && self->onEditorResize && self->onEditorResize({index, int(value)});
        default:
            return 0;
        }
    }

    std::unique_ptr<void, int (*)(void*)> library;
    AEffect* effect = nullptr;
    VstTimeInfo time{};
    double rate = 48000;
    int block = 512;
    // Keeps Stop from switching off a plug-in that is not on, as Start and the destructor call it
    // regardless.
    bool running = false;
};

} // namespace

std::unique_ptr<Plugin> LoadVst2(const std::string& path) { return std::make_unique<Vst2Plugin>(path); }
