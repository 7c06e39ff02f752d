/*
 * Gives a plug-in the host objects it reads from and writes to, loads a module and drives one
 * instance of its effect. Module opens the library and fetches the factory, from which Instance
 * makes its component. An instance is then used in this order: SetChannels, Start, any number of
 * Process calls, Stop. Between blocks the caller fills the instance's changes and events, and
 * Process hands them over together with the musical time and then empties them.
 */
#include "Vst3Host.h"

#include <dlfcn.h>

#include <algorithm>
#include <cstring>
#include <iterator>
#include <stdexcept>

namespace vst3 {

tresult Stream::read(void* buffer, int32 count, int32* done) {
    // Gives what is left when more is asked: with 10 bytes, position 8 and count 4 it copies 2. At
    // the end it gives 0 bytes and still kResultOk, so callers must look at done.
    const size_t piece = std::min({size_t(std::max(count, 0)), bytes.size() - position, largestPiece});
    std::copy_n(bytes.data() + position, piece, static_cast<uint8_t*>(buffer));
    position += piece;
    if (done) *done = int32(piece);
    return kResultOk;
}

tresult Stream::write(void* buffer, int32 count, int32* done) {
    const size_t piece = size_t(std::max(count, 0));
    // Overwrites in place and grows only past the end: 4 bytes at position 8 of 10 make the size
    // 12.
    bytes.resize(std::max(bytes.size(), position + piece));
    std::copy_n(static_cast<const uint8_t*>(buffer), piece, bytes.data() + position);
    position += piece;
    if (done) *done = int32(piece);
    return kResultOk;
}

tresult Stream::seek(int64 offset, int32 mode, int64* result) {
    const int64 from = mode == kIBSeekCur ? int64(position) : mode == kIBSeekEnd ? int64(bytes.size()) : 0;
    // The place just behind the last byte is allowed, so position never passes the size and read's
    // subtraction can't wrap around.
    if (from + offset < 0 || from + offset > int64(bytes.size())) return kInvalidArgument;
    position = size_t(from + offset);
    if (result) *result = int64(position);
    return kResultOk;
}

tresult Stream::tell(int64* place) {
    *place = int64(position);
    return kResultOk;
}

tresult ParameterQueue::getPoint(int32 index, int32& offset, ParamValue& value) {
    if (index < 0 || index >= getPointCount()) return kInvalidArgument;
    offset = points[size_t(index)].offset;
    value = points[size_t(index)].value;
    return kResultOk;
}

tresult ParameterQueue::addPoint(int32 offset, ParamValue value, int32& index) {
    index = getPointCount();
    points.push_back({offset, value});
    return kResultOk;
}

IParamValueQueue* ParameterChanges::getParameterData(int32 index) {
    return index >= 0 && index < getParameterCount() ? &queues[size_t(index)] : nullptr;
}

IParamValueQueue* ParameterChanges::addParameterData(const ParamID& id, int32& index) {
    index = getParameterCount();
    return &queues.emplace_back(id);
}

void ParameterChanges::Add(ParamID id, ParamValue value, int32 offset) {
    // Two changes of one parameter share a queue as two points. They keep the order of the calls;
    // nothing sorts them by offset.
    auto queue = std::find_if(queues.begin(), queues.end(), [&](const auto& each) { return each.id == id; });
    ParameterQueue& target = queue == queues.end() ? queues.emplace_back(id) : *queue;
    target.points.push_back({offset, value});
}

tresult EventList::getEvent(int32 index, Event& event) {
    if (index < 0 || index >= getEventCount()) return kInvalidArgument;
    event = events[size_t(index)];
    return kResultOk;
}

tresult EventList::addEvent(Event& event) {
    events.push_back(event);
    return kResultOk;
}

// RTLD_NOW makes an unresolved symbol fail here instead of in the middle of playing.
Module::Module(const std::string& path) : library(dlopen(path.c_str(), RTLD_NOW | RTLD_LOCAL), dlclose) {
    if (!library) throw std::runtime_error(dlerror());
    const auto find = [&](const char* name) {
        void* const found = dlsym(library.get(), name);
        if (!found) throw std::runtime_error(path + " has no " + name);
        return found;
    };
    // Looked up before the module is entered, because the destructor calls it without checking.
    find("ModuleExit");
    const auto enter = reinterpret_cast<bool (*)(void*)>(find("ModuleEntry"));
    const auto getFactory = reinterpret_cast<IPluginFactory* (*)()>(find("GetPluginFactory"));
    if (!enter(library.get())) throw std::runtime_error(path + " refuses to start");
    factory = getFactory();
    if (!factory) throw std::runtime_error(path + " has no factory");
}

Module::~Module() {
    // The factory's code lives in the library, so it goes first, then ModuleExit; the library
    // member closes the file after this body.
    factory->release();
    reinterpret_cast<bool (*)()>(dlsym(library.get(), "ModuleExit"))();
}

IPtr<IComponent> Module::CreateComponent() const {
    for (int32 i = 0; i < factory->countClasses(); ++i) {
        PClassInfo info;
        IComponent* made = nullptr;
        if (factory->getClassInfo(i, &info) != kResultOk ||
            std::strcmp(info.category, kVstAudioEffectClass) != 0)
            continue;
        const tresult result =
            factory->createInstance(info.cid, IComponent::iid.toTUID(), reinterpret_cast<void**>(&made));
        // A class that can't be made is passed over for the next one. owned takes over the
        // reference that createInstance gave, without adding another.
        if (result == kResultOk && made) return owned(made);
    }
    throw std::runtime_error("the module makes no effect");
}

Instance::Instance(const Module& module) : component(module.CreateComponent()) {
    if (component->initialize(nullptr) != kResultOk) throw std::runtime_error("the plug-in does not start");
    // These assignments query the component for the other interfaces, so one object has to provide
    // all three.
    processor = component;
    controller = component;
    if (!processor || !controller) throw std::runtime_error("the plug-in lacks an interface");
    controller->setComponentHandler(&handler);
    for (const BusDirection direction : {kInput, kOutput}) component->activateBus(kAudio, direction, 0, true);
    BusInfo bus;
    if (component->getBusInfo(kAudio, kOutput, 0, bus) == kResultOk) channels = bus.channelCount;
}

Instance::~Instance() {
    Stop();
    controller->setComponentHandler(nullptr);
    component->terminate();
}

bool Instance::SetChannels(int count) {
    using namespace SpeakerArr;
    // The channel count less one is the index: 1 gives kMono, 6 gives k51, 8 gives k71Cine.
    constexpr SpeakerArrangement known[] = {kMono, kStereo, k30Cine, k40Music, k50, k51, k61Cine, k71Cine};
    if (count < 1 || count > int(std::size(known))) return false;
    SpeakerArrangement input = known[count - 1], output = input;
    if (processor->setBusArrangements(&input, 1, &output, 1) != kResultOk) return false;
    channels = count;
    return true;
}

void Instance::Start(double rate, int longestBlock, int32 mode) {
    // VST 3 takes a new setup only while the component is inactive, so a running instance stops
    // first.
    Stop();
    ProcessSetup setup{mode, kSample32, longestBlock, rate};
    if (processor->setupProcessing(setup) != kResultOk || component->setActive(true) != kResultOk)
        throw std::runtime_error("the plug-in refuses to play");
    processor->setProcessing(true);
    active = true;
    time = {};
    time.sampleRate = rate;
    time.tempo = 120;
    time.timeSigNumerator = time.timeSigDenominator = 4;
    time.state = ProcessContext::kPlaying | ProcessContext::kTempoValid | ProcessContext::kTimeSigValid |
                 ProcessContext::kProjectTimeMusicValid | ProcessContext::kBarPositionValid;
}

void Instance::Stop() {
    // Lets Start and the destructor call this whether or not the instance plays.
    if (!active) return;
    processor->setProcessing(false);
    component->setActive(false);
    active = false;
}

void Instance::Process(const float* const* inputs, float* const* outputs, int frames) {
    AudioBusBuffers input, output;
    input.numChannels = output.numChannels = channels;
    input.channelBuffers32 = const_cast<float**>(inputs);
    output.channelBuffers32 = const_cast<float**>(outputs);
    ProcessData data;
    data.numSamples = frames;
    data.numInputs = data.numOutputs = 1;
    data.inputs = &input;
    data.outputs = &output;
    data.inputParameterChanges = &changes;
    data.inputEvents = &events;
    data.processContext = &time;
    processor->process(data);
    // Whatever stayed here would be played again with the next block.
    changes.queues.clear();
    events.events.clear();
    time.projectTimeSamples += frames;
    // In quarter notes: 48000 samples at 48000 Hz and tempo 120 are 2. Counted after processing,
    // so that each block sees the time of its first frame.
    time.projectTimeMusic = double(time.projectTimeSamples) / time.sampleRate * time.tempo / 60;
    // The start of the current bar of four quarters: 5.5 becomes 4.
    time.barPositionMusic = double(int64(time.projectTimeMusic / 4)) * 4;
}

} // namespace vst3
