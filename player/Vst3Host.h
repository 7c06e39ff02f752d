/*
 * Declares the objects that a host hands to a plug-in, and the two classes that load a module and
 * run its effect. HostObject supplies the reference counting and interface lookup that the others
 * inherit. Instance owns a handler, the parameter changes, the events and the time, and lends them
 * to the plug-in. A Module has to outlive its instances, since their code lies in its library.
 */
#pragma once

#include <pluginterfaces/base/ibstream.h>
#include <pluginterfaces/vst/ivstaudioprocessor.h>
#include <pluginterfaces/vst/ivsteditcontroller.h>
#include <pluginterfaces/vst/ivstevents.h>
#include <pluginterfaces/vst/ivstmidicontrollers.h>
#include <pluginterfaces/vst/ivstparameterchanges.h>
#include <pluginterfaces/vst/ivstprocesscontext.h>

#include <atomic>
#include <cstdint>
#include <deque>
#include <functional>
#include <memory>
#include <string>
#include <vector>

// What a VST 3 host has to bring along. The objects belong to the host; references are only counted.
namespace vst3 {

using namespace Steinberg;
using namespace Steinberg::Vst;

template <class Interface> class HostObject : public Interface {
  public:
    virtual ~HostObject() = default;
    // Answers to Interface and FUnknown alone; a class that offers more has to override this.
    tresult PLUGIN_API queryInterface(const TUID id, void** object) override {
        const bool known =
            FUnknownPrivate::iidEqual(id, Interface::iid) || FUnknownPrivate::iidEqual(id, FUnknown::iid);
        *object = known ? this : nullptr;
        if (known) addRef();
        return known ? kResultOk : kNoInterface;
    }
    uint32 PLUGIN_API addRef() override { return uint32(++references); }
    uint32 PLUGIN_API release() override { return uint32(--references); }

    // Starts at one for the host itself. Reaching zero deletes nothing, so the object must live
    // longer than the plug-in's use of it. Atomic, since calls may come from several threads.
    std::atomic<int> references{1};
};

class Stream final : public HostObject<IBStream> {
  public:
    Stream() = default;
    explicit Stream(std::vector<uint8_t> contents) : bytes(std::move(contents)) {}

    tresult PLUGIN_API read(void* buffer, int32 count, int32* done) override;
    tresult PLUGIN_API write(void* buffer, int32 count, int32* done) override;
    tresult PLUGIN_API seek(int64 offset, int32 mode, int64* result) override;
    tresult PLUGIN_API tell(int64* place) override;

    std::vector<uint8_t> bytes;
    // Shared by reading and writing: to read back what was written, seek to the start first.
    size_t position = 0;
    // A small value forces short reads, which shows whether a plug-in asks again for the rest.
    size_t largestPiece = SIZE_MAX; // that one read gives
};

class ParameterQueue final : public HostObject<IParamValueQueue> {
  public:
    struct Point {
        // In samples from the start of the block.
        int32 offset;
        ParamValue value;
    };
    explicit ParameterQueue(ParamID id) : id(id) {}

    ParamID PLUGIN_API getParameterId() override { return id; }
    int32 PLUGIN_API getPointCount() override { return int32(points.size()); }
    tresult PLUGIN_API getPoint(int32 index, int32& offset, ParamValue& value) override;
    tresult PLUGIN_API addPoint(int32 offset, ParamValue value, int32& index) override;

    const ParamID id;
    std::vector<Point> points;
};

class ParameterChanges final : public HostObject<IParameterChanges> {
  public:
    int32 PLUGIN_API getParameterCount() override { return int32(queues.size()); }
    IParamValueQueue* PLUGIN_API getParameterData(int32 index) override;
    IParamValueQueue* PLUGIN_API addParameterData(const ParamID& id, int32& index) override;

    void Add(ParamID id, ParamValue value, int32 offset = 0);

    // A deque, because appending leaves the queues where they are: pointers from addParameterData
    // hold until Process clears them. The atomic count also keeps a queue from being copied or
    // moved, as a growing vector would need.
    std::deque<ParameterQueue> queues;
};

class EventList final : public HostObject<IEventList> {
  public:
    int32 PLUGIN_API getEventCount() override { return int32(events.size()); }
    tresult PLUGIN_API getEvent(int32 index, Event& event) override;
    tresult PLUGIN_API addEvent(Event& event) override;

    std::vector<Event> events;
};

// Remembers what the plug-in told.
class Handler : public HostObject<IComponentHandler> {
  public:
    tresult PLUGIN_API beginEdit(ParamID) override { return kResultOk; }
    tresult PLUGIN_API performEdit(ParamID id, ParamValue value) override {
        // Runs within the plug-in's call, on whichever thread that comes from.
        if (onEdit) onEdit(id, value);
        return kResultOk;
    }
    tresult PLUGIN_API endEdit(ParamID) override { return kResultOk; }
    tresult PLUGIN_API restartComponent(int32 flags) override {
        // Counted, so that a watcher notices a second request with the same flags; of the flags
        // only the latest are kept.
        restarts += 1;
        lastFlags = flags;
        return kResultOk;
    }

    std::atomic<int> restarts{0}, lastFlags{0};
    std::function<void(ParamID id, ParamValue value)> onEdit;
};

// The loaded file with its factory.
class Module {
  public:
    // Throws std::runtime_error when the file doesn't load, lacks one of its three entry
    // functions, refuses to start or gives no factory.
    explicit Module(const std::string& path);
    ~Module();
    Module(const Module&) = delete;
    Module& operator=(const Module&) = delete;

    IPluginFactory& GetFactory() const { return *factory; }
    // Of the first class that is an effect. Throws std::runtime_error when there is none.
    IPtr<IComponent> CreateComponent() const;

  private:
    // The deleter is dlclose, which runs after the destructor's body and also when the constructor
    // throws.
    std::unique_ptr<void, int (*)(void*)> library;
    IPluginFactory* factory = nullptr;
};

// One instance of the module's plug-in: component, processor and controller, as hosts set them up.
class Instance {
  public:
    explicit Instance(const Module& module);
    ~Instance();
    Instance(const Instance&) = delete;
    Instance& operator=(const Instance&) = delete;

    // The host's track has so many channels, 1 to 8. False when the plug-in doesn't take them.
    bool SetChannels(int count);
    int GetChannels() const { return channels; }
    // No later block may have more frames than longestBlock. Throws std::runtime_error when the
    // plug-in refuses.
    void Start(double rate, int longestBlock, int32 mode = kRealtime);
    void Stop();
    // All channels each way. Takes the changes along.
    void Process(const float* const* inputs, float* const* outputs, int frames);

    // Declared before the interfaces and so destroyed after them.
    Handler handler;
    IPtr<IComponent> component;
    FUnknownPtr<IAudioProcessor> processor;
    FUnknownPtr<IEditController> controller;
    ParameterChanges changes; // for the next block
    EventList events;         // likewise
    // Start resets it and Process moves it on.
    ProcessContext time{};

  private:
    bool active = false;
    // Holds until the plug-in reports its output bus or accepts another count. Process expects
    // this many pointers each way.
    int channels = 2;
};

} // namespace vst3
