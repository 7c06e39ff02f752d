/*
 * Drives a VST 3 plug-in behind the Plugin interface. The controller answers for parameters and
 * the editor, the component for the state, and the instance passes audio on. SetParameter and
 * SendMidi add to the instance's lists of changes and events, and Start plays a silent block so
 * that earlier settings arrive before the sound does. The editor is a view that is kept from the
 * first call that needs it until CloseEditor, with RunEditor serving its timers and descriptors.
 */
#include "Plugin.h"
#include "Vst3Frame.h"
#include "Vst3Host.h"

#include <algorithm>

namespace {

using namespace vst3;

class Vst3Plugin final : public Plugin {
  public:
    explicit Vst3Plugin(const std::string& path) : module(path), instance(module) {
        // The host's list begins with what the user may automate.
        for (int32 i = 0; i < instance.controller->getParameterCount(); ++i) {
            ParameterInfo info{};
            instance.controller->getParameterInfo(i, info);
            // A host index counts within this list, not within the plug-in's own: if the first of
            // three parameters cannot be automated, index 0 is the second.
            if (info.flags & ParameterInfo::kCanAutomate) parameters.push_back(info);
        }
        // Turns the plug-in's ID back into the host's index; edits of parameters outside the list
        // are dropped.
        instance.handler.onEdit = [this](ParamID id, ParamValue value) {
            const auto edited = std::ranges::find(parameters, id, &ParameterInfo::id);
            if (onEdit && edited != parameters.end()) onEdit(int(edited - parameters.begin()), value);
        };
        frame.onResize = [this](Size size) { return onEditorResize && onEditorResize(size); };
    }
    // Detaching the view calls into the plug-in and needs the frame, so it is done before the
    // members go.
    ~Vst3Plugin() override { CloseEditor(); }

    std::string GetName() override {
        PClassInfo info;
        module.GetFactory().getClassInfo(0, &info);
        return info.name;
    }
    int GetInputCount() override { return instance.GetChannels(); }
    int GetOutputCount() override { return instance.GetChannels(); }
    bool SetChannels(int count) override { return instance.SetChannels(count); }

    int GetParameterCount() override { return int(parameters.size()); }
    std::string GetParameterName(int index) override { return ToText(parameters[size_t(index)].title); }
    std::string GetParameterText(int index) override {
        String128 text{};
        instance.controller->getParamStringByValue(GetID(index), GetParameter(index), text);
        return ToText(text);
    }
    double GetParameter(int index) override { return instance.controller->getParamNormalized(GetID(index)); }
    // The controller takes the value for GetParameter and the editor, while instance.changes
    // carries it to the processing side.
    void SetParameter(int index, double value) override {
        instance.controller->setParamNormalized(GetID(index), value);
        instance.changes.Add(GetID(index), value);
    }

    void Start(double rate, int longestBlock) override {
        instance.Start(rate, longestBlock);
        // What was set before travels with the first block, which hosts play before the sound comes.
        const std::vector<float> silence(size_t(longestBlock), 0.f);
        std::vector<std::vector<float>> played(size_t(instance.GetChannels()), silence);
        // The inputs share one silent buffer, but the outputs need one each. What is played is
        // thrown away.
        const std::vector<const float*> inputs(played.size(), silence.data());
        std::vector<float*> outputs;
        for (auto& channel : played) outputs.push_back(channel.data());
        instance.Process(inputs.data(), outputs.data(), longestBlock);
    }
    void Stop() override { instance.Stop(); }
    void SendMidi(uint8_t status, uint8_t first, uint8_t second) override {
        const int kind = status >> 4;
        const auto channel = int16(status & 15);
        if (kind == 0x8 || kind == 0x9) {
            Event event{};
            // In MIDI a note-on with velocity 0 is a note-off.
            if (kind == 0x9 && second > 0) {
                event.type = Event::kNoteOnEvent;
                event.noteOn = {channel, first, 0, second / 127.f, 0, -1};
            } else {
                event.type = Event::kNoteOffEvent;
                event.noteOff = {channel, first, second / 127.f, -1, 0};
            }
            instance.events.addEvent(event);
        }
        // Everything else arrives as parameters.
        const auto send = [&](int controller, double value) {
            ParamID id;
            const FUnknownPtr<IMidiMapping> mapping(instance.controller);
            // Without a mapping, or without a parameter for this controller, the message is
            // dropped. id has a value only after success.
            if (mapping &&
                mapping->getMidiControllerAssignment(0, channel, CtrlNumber(controller), id) == kResultOk)
                instance.changes.Add(id, value);
        };
        if (kind == 0xB) send(first, second / 127.0);
        if (kind == 0xD) send(kAfterTouch, first / 127.0);
        // Two halves of 7 bits, the low one first: 0 and 64 make 8192, about the middle of the
        // range up to 16383.
        if (kind == 0xE) send(kPitchBend, (first + second * 128) / 16383.0);
    }
    void Process(const float* const* inputs, float* const* outputs, int frames) override {
        instance.Process(inputs, outputs, frames);
    }
    int GetLatency() override { return int(instance.processor->getLatencySamples()); }

    std::vector<uint8_t> SaveState() override {
        Stream stream;
        instance.component->getState(&stream);
        return stream.bytes;
    }
    bool LoadState(const std::vector<uint8_t>& state) override {
        Stream stream(state);
        return instance.component->setState(&stream) == kResultOk;
    }

    // Makes a view just to see whether there is one; owned releases it again.
    bool HasEditor() override { return owned(instance.controller->createView(ViewType::kEditor)) != nullptr; }
    Size GetEditorSize() override {
        if (!MakeView()) return {};
        ViewRect rect;
        return view->getSize(&rect) == kResultOk ? Size{rect.getWidth(), rect.getHeight()} : Size();
    }
    bool OpenEditor(uintptr_t window) override {
        return MakeView() &&
               view->attached(reinterpret_cast<void*>(window), kPlatformTypeX11EmbedWindowID) == kResultOk;
    }
    // The view leaves its window and frame before it is released. Without a view nothing happens,
    // so the destructor may call this after the user has.
    void CloseEditor() override {
        if (!view) return;
        view->removed();
        view->setFrame(nullptr);
        view = nullptr;
    }
    void RunEditor() override { frame.loop.Turn(); }
    bool PressKey(int key, char16_t character) override {
        if (!view) return false;
        const bool taken = view->onKeyDown(character, int16(key), 0) == kResultTrue;
        return view->onKeyUp(character, int16(key), 0) == kResultTrue || taken;
    }

  private:
    // Reuses the view, so that GetEditorSize and OpenEditor deal with the same one. The frame is
    // set before attached is called, since a plug-in may look for the run loop there.
    bool MakeView() {
        if (!view) view = owned(instance.controller->createView(ViewType::kEditor));
        return view && view->isPlatformTypeSupported(kPlatformTypeX11EmbedWindowID) == kResultTrue &&
               view->setFrame(&frame) == kResultOk;
    }
    ParamID GetID(int index) const { return parameters[size_t(index)].id; }
    // Parameter texts are plain ASCII.
    static std::string ToText(const TChar* text) {
        std::string result;
        for (; *text; ++text) result += *text < 128 ? char(*text) : '?';
        return result;
    }

    // Members are destroyed in reverse order: the view before the frame, and the instance before
    // the module whose code it runs.
    Module module;
    Instance instance;
    std::vector<ParameterInfo> parameters;
    Frame frame;
    IPtr<IPlugView> view;
};

} // namespace

std::unique_ptr<Plugin> LoadVst3(const std::string& path) { return std::make_unique<Vst3Plugin>(path); }
