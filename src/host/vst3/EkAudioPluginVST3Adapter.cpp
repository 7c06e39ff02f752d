/*
 * Translates between the host's VST 3 calls and a HostBridge that runs the plug-in. A block goes
 * one way through process: parameter changes, then events, then sound, and at the end the notes
 * that the plug-in made. Values that the host sets through the controller side wait in keptValues
 * until a block brings them, or until GiveKeptValues hands them over before a save or a start.
 * Edits made in the plug-in go back through the component handler, which is fetched under a lock
 * because the worker thread uses it as well.
 */
#include "host/vst3/EkAudioPluginVST3Adapter.h"

#include "host/vst3/EditorView.h"
#include "host/vst3/Enter.h"
#include "io/EkMemoryStream.h"
#include "io/EkXMLItem.h"

#include <pluginterfaces/base/ibstream.h>
#include <pluginterfaces/vst/ivstevents.h>
#include <pluginterfaces/vst/ivstmidicontrollers.h>
#include <pluginterfaces/vst/ivstparameterchanges.h>
#include <pluginterfaces/vst/ivstprocesscontext.h>

#include <cmath>
#include <cstring>
#include <thread>

using namespace Steinberg;
using namespace Steinberg::Vst;

namespace {

// EndOfIDs is one past the last controller's id, so the difference is the number of controllers.
constexpr int32 midiChannels = 16, controllerCount = HostBridge::EndOfIDs - HostBridge::FirstControllerID;

// A String128 has room for 128 units, the last of them for the closing zero: a text of 200 units
// keeps its first 127.
void CopyText(std::u16string_view text, String128 target) {
    const size_t count = std::min(text.size(), std::size_t(127));
    std::copy_n(text.data(), count, target);
    target[count] = 0;
}

// The direction is a plain integer from the host and later an index into arrangements, which has
// two entries.
bool IsDirection(BusDirection direction) { return direction == kInput || direction == kOutput; }

} // namespace

// The bridge takes over the plug-in and the editor, and plugin refers to what it holds. keptValues
// gets one slot for each index the host can see, so the plug-in must not gain parameters
// afterwards.
EkAudioPluginVST3Adapter::EkAudioPluginVST3Adapter(std::unique_ptr<EkAudioPlugin> made,
                                                   std::unique_ptr<EditorHolder> editor,
                                                   FUnknown* hostContext)
    : bridge(*this, GuiInstance::Callers::EditorThread, u"VST3", std::move(made), std::move(editor)),
      plugin(bridge.GetPlugin()),
      // Some hosts never ask for more than a plug-in begins with.
      arrangements{plugin.HasSurroundBuses() ? SpeakerArr::k71Cine : SpeakerArr::kStereo, arrangements[0]},
      keptValues(size_t(getParameterCount())),
      hostContext(hostContext) {}

tresult EkAudioPluginVST3Adapter::queryInterface(const TUID id, void** object) {
    if (!object) return kInvalidArgument;
    *object = nullptr;
    const auto offer = [&](auto* interface) {
        using Interface = std::remove_pointer_t<decltype(interface)>;
        // The first match wins. Each base has its own address within the object, so the pointer
        // has to come from the cast to the very interface that was asked for.
        if (!*object && FUnknownPrivate::iidEqual(id, Interface::iid)) *object = interface;
    };
    offer(static_cast<IComponent*>(this));
    offer(static_cast<IAudioProcessor*>(this));
    offer(static_cast<IEditController*>(this));
    offer(static_cast<IMidiMapping*>(this));
    offer(static_cast<IProcessContextRequirements*>(this));
    // IPluginBase and FUnknown are bases of more than one interface here, so a direct cast would
    // be ambiguous. Going through IComponent also gives the same FUnknown pointer each time, by
    // which hosts tell whether two interfaces belong to one object.
    offer(static_cast<IPluginBase*>(static_cast<IComponent*>(this)));
    offer(static_cast<FUnknown*>(static_cast<IComponent*>(this)));
    if (!*object) return kNoInterface;
    addRef();
    return kResultOk;
}

uint32 EkAudioPluginVST3Adapter::release() {
    // Kept in a local, as the members are gone once the object has deleted itself.
    const uint32 left = --references;
    if (left == 0) Guarded("EkAudioPluginVST3Adapter::~EkAudioPluginVST3Adapter", [this] { delete this; });
    return left;
}

tresult EkAudioPluginVST3Adapter::initialize(FUnknown*) {
    // A second call must not start another host loop or put the sample rate back.
    if (initialized) return kResultOk;
    return Enter("EkAudioPluginVST3Adapter::initialize", [&] {
        // Something to work with until the host calls setupProcessing with its own rate.
        constexpr double usualRate = 44100;
        plugin.SetChannelCounts(2, 2);
        bridge.SetSampleRate(usualRate);
        hostLoop = HostLoopCalls::Start(hostContext, bridge);
        initialized = true;
        return true;
    });
}

tresult EkAudioPluginVST3Adapter::terminate() {
    initialized = false;
    // The loop calls into the bridge, so it is stopped before its reference is dropped. Then go
    // the other references to the host, the context and the handler.
    if (hostLoop) hostLoop->Stop();
    hostLoop = nullptr;
    hostContext = nullptr;
    setComponentHandler(nullptr);
    // The host may hold the view for longer. It keeps its own reference to the adapter, so here it
    // just has to give the editor back.
    if (editorView) Guarded("EkAudioPluginVST3Adapter::terminate", [this] { editorView->Leave(); });
    return kResultOk;
}

tresult EkAudioPluginVST3Adapter::setState(IBStream* stream) {
    if (!stream) return kInvalidArgument;
    return Enter("EkAudioPluginVST3Adapter::setState", [&] {
        EkMemoryStream state;
        uint8_t part[4096];
        int32 count = 0;
        // The length of the stream is not known beforehand, so it is read in parts until a read
        // fails or brings nothing.
        while (stream->read(part, sizeof part, &count) == kResultOk && count > 0) {
            state.Write(part, count);
            // Checked after each part, so that an endless stream ends at most one part beyond the
            // limit instead of filling the memory.
            if (state.GetSize() > EkStateLimits.bytes) return false;
        }
        if (!bridge.LoadState(state.GetBytes())) return false;
        // Values kept from before belong to the old state and would otherwise overwrite the one
        // just loaded. After a failed load they stay.
        keptValues.Clear();
        return true;
    });
}

// The next block brings them, also when the host has just stopped and saves at once. Only then none comes.
void EkAudioPluginVST3Adapter::GiveKeptValues() {
    using namespace std::chrono_literals;
    // The number of sleeps of 1 ms each, so the real wait can be somewhat longer. It ends early
    // when a block has taken the values or the plug-in is idle.
    constexpr int longestWait = 150; // ms; the plug-in knows earlier that it is idle
    for (int wait = 0; wait < longestWait && keptValues.HasAny() && !plugin.IsIdle(); ++wait)
        std::this_thread::sleep_for(1ms);
    // Blocks are still running, so setting parameters from this thread would get in their way.
    // What is still kept is left for them.
    if (!plugin.IsIdle()) return;
    // keptValues counts by index and the bridge by id, hence GetID.
    for (int i = 0; i < getParameterCount(); ++i)
        if (const auto value = keptValues.Get(size_t(i))) bridge.SetParameter(GetID(i), *value);
}

tresult EkAudioPluginVST3Adapter::getState(IBStream* stream) {
    if (!stream) return kInvalidArgument;
    return Enter("EkAudioPluginVST3Adapter::getState", [&] {
        // Without this the saved state would lack what the host has set since the last block.
        GiveKeptValues();
        const EkSharedBuffer state = bridge.SaveState();
        const auto size = int32(state.GetSize());
        int32 written = 0;
        // A short write counts as a failure, as the state would be cut off.
        return stream->write(const_cast<uint8_t*>(state.GetData()), size, &written) == kResultOk &&
               written == size;
    });
}

// The component is its own controller.
tresult EkAudioPluginVST3Adapter::getControllerClassId(TUID) { return kResultFalse; }

// Hosts hand the controller what the component holds. It is here already, and counts from now on.
tresult EkAudioPluginVST3Adapter::setComponentState(IBStream* stream) {
    if (!stream) return kInvalidArgument;
    // The stream is not read. A value kept from earlier would hide the component's own in
    // getParamNormalized.
    keptValues.Clear();
    return kResultOk;
}

tresult EkAudioPluginVST3Adapter::setIoMode(IoMode) { return kNotImplemented; }
tresult EkAudioPluginVST3Adapter::getRoutingInfo(RoutingInfo&, RoutingInfo&) { return kNotImplemented; }

// --- Buses

int EkAudioPluginVST3Adapter::GetAudioBusCount(BusDirection direction) const {
    // A plug-in with more than two input buses shows none at all: 2 stay 2, but 3 become 0. This
    // also keeps the input index within inputActive. Output buses are not limited.
    const int count = direction == kInput ? plugin.GetInputBusCount() : plugin.GetOutputBusCount();
    return direction == kInput && count > 2 ? 0 : count;
}

int32 EkAudioPluginVST3Adapter::getBusCount(MediaType type, BusDirection direction) {
    if (!IsDirection(direction)) return 0;
    if (type == kAudio) return GetAudioBusCount(direction);
    // The flags serve as counts: one event bus or none.
    if (type == kEvent) return direction == kInput ? plugin.receivesMIDI : plugin.sendsMIDI;
    return 0;
}

tresult EkAudioPluginVST3Adapter::getBusInfo(MediaType type, BusDirection direction, int32 index,
                                             BusInfo& info) {
    const int32 count = getBusCount(type, direction);
    // Unknown types and directions have a count of 0, so this turns them away too, before
    // arrangements is indexed.
    if (index < 0 || index >= count) return kInvalidArgument;
    // The first audio input is the main one, the second the side chain. The side chain is not
    // active by default, which agrees with the initial inputActive.
    const bool sideChain = type == kAudio && direction == kInput && index > 0;
    info = {};
    info.mediaType = type;
    info.direction = direction;
    info.busType = sideChain ? kAux : kMain;
    info.flags = sideChain ? 0 : uint32(BusInfo::kDefaultActive);
    if (type == kEvent) {
        info.channelCount = midiChannels;
        CopyText(direction == kInput ? u"Midi In" : u"Midi Out", info.name);
        return kResultOk;
    }
    info.channelCount = SpeakerArr::getChannelCount(arrangements[direction]);
    EkString name(sideChain ? u"Sidechain" : direction == kInput ? u"Stereo In" : u"Stereo Out");
    // Numbers are for several outputs only: three are called Stereo Out 1 to Stereo Out 3, a
    // single one just Stereo Out.
    if (direction == kOutput && count > 1) name += EkString(u" ") + EkString::FromInteger(index + 1);
    CopyText(name, info.name);
    return kResultOk;
}

tresult EkAudioPluginVST3Adapter::activateBus(MediaType type, BusDirection direction, int32 index,
                                              TBool state) {
    if (index < 0 || index >= getBusCount(type, direction)) return kInvalidArgument;
    // Only audio inputs remember their state, for process to look at. For other buses the call
    // succeeds without effect.
    if (type == kAudio && direction == kInput) inputActive[index] = state != 0;
    return kResultOk;
}

tresult EkAudioPluginVST3Adapter::getBusArrangement(BusDirection direction, int32 index,
                                                    SpeakerArrangement& arrangement) {
    if (index < 0 || index >= getBusCount(kAudio, direction)) return kInvalidArgument;
    arrangement = arrangements[direction];
    return kResultOk;
}

tresult EkAudioPluginVST3Adapter::setBusArrangements(SpeakerArrangement* inputs, int32 inputCount,
                                                     SpeakerArrangement* outputs, int32 outputCount) {
    // All buses of a direction are alike. What the plug-in cannot do as a whole changes nothing.
    const auto fits = [&](const SpeakerArrangement* wanted, int32 count, BusDirection direction) {
        // The count is checked before wanted[0] is read, and it has to be the plug-in's own number
        // of buses, not fewer.
        if (!wanted || count < 1 || count != GetAudioBusCount(direction)) return false;
        const int32 channels = SpeakerArr::getChannelCount(wanted[0]);
        return channels >= 1 && channels <= plugin.channelsPerBus &&
               std::all_of(wanted, wanted + count, [&](auto each) { return each == wanted[0]; });
    };
    if (!fits(inputs, inputCount, kInput) || !fits(outputs, outputCount, kOutput)) return kResultFalse;
    return Enter("EkAudioPluginVST3Adapter::setBusArrangements", [&] {
        // The plug-in comes first: should it throw, arrangements still tells the host the old
        // layout.
        plugin.SetChannelCounts(SpeakerArr::getChannelCount(inputs[0]),
                                SpeakerArr::getChannelCount(outputs[0]));
        arrangements[kInput] = inputs[0];
        arrangements[kOutput] = outputs[0];
        return true;
    });
}

// --- Sound

tresult EkAudioPluginVST3Adapter::canProcessSampleSize(int32 size) {
    return size == kSample32 ? kResultTrue : kResultFalse;
}

tresult EkAudioPluginVST3Adapter::setupProcessing(ProcessSetup& setup) {
    // There is only a path for 32-bit samples, and process checks this again for each block.
    if (canProcessSampleSize(setup.symbolicSampleSize) != kResultTrue) return kResultFalse;
    return Enter("EkAudioPluginVST3Adapter::setupProcessing", [&] {
        plugin.SetBlockSetup(setup.maxSamplesPerBlock, setup.processMode == kOffline);
        // Rounded to whole hertz: 44099.6 becomes 44100.
        bridge.SetSampleRate(std::floor(setup.sampleRate + 0.5));
        return true;
    });
}

tresult EkAudioPluginVST3Adapter::setActive(TBool state) {
    return Enter("EkAudioPluginVST3Adapter::setActive", [&] {
        if (!state) {
            bridge.Stop();
            return true;
        }
        GiveKeptValues(); // the latency may depend on them
        bridge.Start(HostBridge::Latency::Read);
        return true;
    });
}

tresult EkAudioPluginVST3Adapter::setProcessing(TBool) { return kNotImplemented; }

uint32 EkAudioPluginVST3Adapter::getLatencySamples() { return uint32(plugin.GetTotalLatency()); }

uint32 EkAudioPluginVST3Adapter::getTailSamples() {
    const int samples = plugin.GetTailSamples();
    // A negative count means that the sound does not end by itself.
    return samples < 0 ? kInfiniteTail : uint32(samples);
}

uint32 EkAudioPluginVST3Adapter::getProcessContextRequirements() {
    // The flags cover what Translate reads. A new field there needs its flag here too, or the host
    // may leave it out.
    if (!plugin.wantsTransport) return 0;
    return kNeedProjectTimeMusic | kNeedBarPositionMusic | kNeedCycleMusic | kNeedTempo | kNeedTimeSignature |
           kNeedTransportState;
}

namespace {

// What the host does not mark as valid keeps the default of HostTime, so that old or random
// numbers in the context do not reach the plug-in.
HostTime Translate(const ProcessContext& context) {
    HostTime time;
    const auto has = [&](uint32 flag) { return (context.state & flag) != 0; };
    if (has(ProcessContext::kProjectTimeMusicValid)) time.songPosition = context.projectTimeMusic;
    if (has(ProcessContext::kTempoValid)) time.tempo = context.tempo;
    if (has(ProcessContext::kBarPositionValid)) time.barStart = context.barPositionMusic;
    if (has(ProcessContext::kTimeSigValid)) {
        time.timeSignatureNumerator = context.timeSigNumerator;
        time.timeSignatureDenominator = context.timeSigDenominator;
    }
    if (has(ProcessContext::kCycleActive)) {
        time.cycleStart = context.cycleStartMusic;
        time.cycleEnd = context.cycleEndMusic;
    }
    time.playing = has(ProcessContext::kPlaying);
    return time;
}

} // namespace

void EkAudioPluginVST3Adapter::TakeEvents(IEventList& events) {
    for (int32 i = 0; i < events.getEventCount(); ++i) {
        Event event{};
        // An event that cannot be read is passed over, and those after it still count.
        if (events.getEvent(i, event) != kResultOk) continue;
        // An offset before the block, such as -5, counts as its first frame.
        const int32 frame = std::max(event.sampleOffset, 0);
        const auto note = [&](MidiInput::Kind kind, int channel, int pitch, double velocity) {
            // This has to come before the casts to uint8_t: a pitch of 300 would turn into 44 and
            // sound as another note.
            if (channel < 0 || channel >= midiChannels || pitch < 0 || pitch > 127) return;
            bridge.Receive({kind, {uint8_t(channel), uint8_t(pitch)}, frame, velocity});
        };
        if (event.type == Event::kNoteOnEvent)
            note(MidiInput::NoteOn, event.noteOn.channel, event.noteOn.pitch, event.noteOn.velocity);
        if (event.type == Event::kNoteOffEvent)
            note(MidiInput::NoteOff, event.noteOff.channel, event.noteOff.pitch, event.noteOff.velocity);
        // Raw data is cut to three bytes, so of a longer message only its beginning arrives.
        if (event.type == Event::kDataEvent && event.data.bytes) {
            MidiInput input;
            input.frame = frame;
            std::copy_n(event.data.bytes, std::min<uint32>(event.data.size, 3), input.bytes);
            bridge.Receive(input);
        }
    }
}

// Only notes: the format has no other events for them.
void EkAudioPluginVST3Adapter::SendEvents(IEventList& events) {
    // Goes on until the bridge has no more. Messages that are not notes are taken as well and
    // dropped, so they do not pile up for the next block.
    for (MidiOutput message; bridge.TakeMidiOutput(message);) {
        const int status = message.bytes[0] & 0xF0;
        if (status != 0x80 && status != 0x90) continue;
        Event event{};
        event.sampleOffset = message.frame;
        // For the bytes 0x93, 60, 127 the status is 0x90, the channel 3, the pitch 60 and the
        // velocity 1.0.
        const auto channel = int16(message.bytes[0] & 0x0F), pitch = int16(message.bytes[1]);
        const float velocity = float(message.bytes[2]) / 127.f;
        if (status == 0x90) {
            // The -1 in both events says that the note has no id, so the host pairs on and off by
            // channel and pitch.
            event.type = Event::kNoteOnEvent;
            event.noteOn = {channel, pitch, 0, velocity, 0, -1};
        } else {
            event.type = Event::kNoteOffEvent;
            event.noteOff = {channel, pitch, velocity, -1, 0};
        }
        events.addEvent(event);
    }
}

tresult EkAudioPluginVST3Adapter::process(ProcessData& data) {
    if (data.symbolicSampleSize != kSample32) return kResultFalse;
    // Comes after the format check, so that a refused block does not begin without reaching
    // EndBlock.
    keptValues.BeginBlock();
    Guarded("EkAudioPluginVST3Adapter::process", [&] {
        // Parameters and events have to be with the bridge before Process, to count for this block
        // and not the next. Hosts may leave out any of these lists, so each is checked for null.
        IParameterChanges* const changes = data.inputParameterChanges;
        for (int32 i = 0; changes && i < changes->getParameterCount(); ++i) {
            IParamValueQueue* const queue = changes->getParameterData(i);
            int32 offset = 0;
            ParamValue value = 0;
            // The last point counts for the whole block.
            if (queue && queue->getPointCount() > 0 &&
                queue->getPoint(queue->getPointCount() - 1, offset, value) == kResultOk)
                bridge.SetParameter(int32_t(queue->getParameterId()), value);
        }
        if (data.inputEvents) TakeEvents(*data.inputEvents);

        // The plug-in's own bus counts decide. Buses that the host passes beyond them are ignored,
        // and those it leaves out stay unset.
        const int inputBuses = GetAudioBusCount(kInput), outputBuses = GetAudioBusCount(kOutput);
        HostChannels inputs(inputBuses), outputs(outputBuses);
        for (int32 bus = 0; data.inputs && bus < std::min(data.numInputs, inputBuses); ++bus)
            if (inputActive[bus])
                inputs.SetBus(bus, data.inputs[bus].channelBuffers32, data.inputs[bus].numChannels);
        for (int32 bus = 0; data.outputs && bus < std::min(data.numOutputs, outputBuses); ++bus) {
            outputs.SetBus(bus, data.outputs[bus].channelBuffers32, data.outputs[bus].numChannels);
            // No channel is declared silent, so the host has to read all the buffers.
            data.outputs[bus].silenceFlags = 0;
        }
        const HostTime time = data.processContext ? Translate(*data.processContext) : HostTime();
        // Without a context the bridge gets a null pointer, which it can tell from a time with
        // nothing but defaults.
        bridge.Process(data.processContext ? &time : nullptr, inputs, outputs, data.numSamples, true);
        if (data.outputEvents) SendEvents(*data.outputEvents);
    });
    keptValues.EndBlock();
    return kResultOk;
}

// --- Parameters

int EkAudioPluginVST3Adapter::GetIndex(ParamID id) const {
    // The host's list has the plug-in's parameters first, then the bypass, then the controllers.
    // With 10 parameters, id 3 is at 3, BypassID at 10 and FirstControllerID + 7 at 18.
    const int count = plugin.GetParameterCount();
    if (id < ParamID(count)) return int(id);
    if (id == HostBridge::BypassID) return count;
    if (id >= HostBridge::FirstControllerID && id < HostBridge::EndOfIDs)
        return count + 1 + int(id - HostBridge::FirstControllerID);
    return -1;
}

ParamID EkAudioPluginVST3Adapter::GetID(int index) const {
    // Undoes GetIndex: with 10 parameters, index 18 gives FirstControllerID + 18 - 10 - 1, which
    // is FirstControllerID + 7.
    const int count = plugin.GetParameterCount();
    if (index == count) return HostBridge::BypassID;
    return ParamID(index < count ? index : HostBridge::FirstControllerID + index - count - 1);
}

int32 EkAudioPluginVST3Adapter::getParameterCount() {
    // The 1 is the bypass. keptValues is made to this size, so a new kind of entry has to be added
    // here, in GetIndex and in GetID alike.
    return plugin.GetParameterCount() + 1 + controllerCount;
}

tresult EkAudioPluginVST3Adapter::getParameterInfo(int32 index, ParameterInfo& info) {
    if (index < 0 || index >= getParameterCount()) return kInvalidArgument;
    return Enter("EkAudioPluginVST3Adapter::getParameterInfo", [&] {
        info = {};
        info.id = GetID(index);
        const int count = plugin.GetParameterCount();
        if (index < count) {
            CopyText(plugin.GetParameterID(index), info.title);
            // True becomes 1, which VST 3 takes for a switch with two states. 0 means a continuous
            // parameter.
            info.stepCount = plugin.GetParameterType(index) == EkPluginParameter::Bool;
            info.defaultNormalizedValue = float(plugin.GetParameterDefaultValue(index));
            info.flags = ParameterInfo::kCanAutomate;
        } else if (index == count) {
            CopyText(u"Bypass", info.title);
            info.stepCount = 1;
            info.flags = ParameterInfo::kCanAutomate | ParameterInfo::kIsBypass;
        } else {
            // Controllers get no flags, so they are not offered for automation; the host finds
            // them through getMidiControllerAssignment. Titles count from 1: with 10 parameters,
            // index 11 is Controller 1 and has FirstControllerID.
            CopyText(EkString(u"Controller ") + EkString::FromInteger(index - count), info.title);
        }
        return true;
    });
}

tresult EkAudioPluginVST3Adapter::getParamStringByValue(ParamID id, ParamValue value, String128 text) {
    if (GetIndex(id) < 0) return kInvalidArgument;
    return Enter("EkAudioPluginVST3Adapter::getParamStringByValue", [&] {
        CopyText(bridge.GetText(int32_t(id), value), text);
        return true;
    });
}

tresult EkAudioPluginVST3Adapter::getParamValueByString(ParamID id, TChar* text, ParamValue& value) {
    if (GetIndex(id) < 0 || !text) return kInvalidArgument;
    return Enter("EkAudioPluginVST3Adapter::getParamValueByString", [&] {
        const std::optional<double> position = bridge.ParseText(int32_t(id), text);
        // A text that cannot be parsed leaves the host's value as it was.
        if (position) value = *position;
        return position.has_value();
    });
}

// Plain values are positions, too.
ParamValue EkAudioPluginVST3Adapter::normalizedParamToPlain(ParamID, ParamValue value) { return value; }
ParamValue EkAudioPluginVST3Adapter::plainParamToNormalized(ParamID, ParamValue value) { return value; }

ParamValue EkAudioPluginVST3Adapter::getParamNormalized(ParamID id) {
    const int index = GetIndex(id);
    if (index < 0) return 0;
    // A kept value goes first, so that the host reads back what it has just set even though the
    // plug-in does not have it yet.
    const std::optional<double> kept = keptValues.Get(size_t(index));
    return kept ? *kept : bridge.GetParameter(int32_t(id));
}

tresult EkAudioPluginVST3Adapter::setParamNormalized(ParamID id, ParamValue value) {
    const int index = GetIndex(id);
    if (index < 0) return kInvalidArgument;
    // The value does not go to the plug-in from here, as a block may be running. NaN is dropped,
    // because clamp would let it through; 1.7 is kept as 1.
    if (!std::isnan(value)) keptValues.Keep(size_t(index), std::clamp(value, 0.0, 1.0));
    return kResultOk;
}

tresult EkAudioPluginVST3Adapter::getMidiControllerAssignment(int32 bus, int16, CtrlNumber controller,
                                                              ParamID& id) {
    // The channel is not looked at, so all channels share one parameter for a controller.
    // Controller 7 becomes FirstControllerID + 7 and comes back through process as a parameter
    // change.
    if (bus != 0 || controller < 0 || controller >= controllerCount) return kResultFalse;
    id = ParamID(HostBridge::FirstControllerID + controller);
    return kResultOk;
}

// --- The host

tresult EkAudioPluginVST3Adapter::setComponentHandler(IComponentHandler* wanted) {
    // Made before the lock and so destroyed after it: the old handler is released with the mutex
    // free, and may call back in here.
    HandlerReference other(wanted);
    std::lock_guard lock(handlerMutex);
    std::swap(handler, other);
    return kResultOk;
}

EkAudioPluginVST3Adapter::HandlerReference EkAudioPluginVST3Adapter::GetHandler() {
    // The caller gets a reference of its own. It keeps the handler alive during the call, even
    // when the host sets another one meanwhile, and the lock is not held while the host runs.
    std::lock_guard lock(handlerMutex);
    return handler;
}

void EkAudioPluginVST3Adapter::ParameterEdited(int32_t id, double position, bool isHeld) {
    const HandlerReference host = GetHandler();
    if (!host) return;
    // A change that is not held, such as a single click, has no EditBegun and EditEnded around it,
    // so it is sent as a complete edit. From the worker only performEdit goes out.
    const bool isWhole = !isHeld && !ModuleHandle::IsWorker();
    if (isWhole) host->beginEdit(ParamID(id));
    host->performEdit(ParamID(id), position);
    if (isWhole) host->endEdit(ParamID(id));
}

// Not from the worker: some hosts that record automation crash when another thread begins or ends an edit.
void EkAudioPluginVST3Adapter::EditBegun(int32_t id) {
    const HandlerReference host = GetHandler();
    if (host && !ModuleHandle::IsWorker()) host->beginEdit(ParamID(id));
}

void EkAudioPluginVST3Adapter::EditEnded(int32_t id) {
    const HandlerReference host = GetHandler();
    if (host && !ModuleHandle::IsWorker()) host->endEdit(ParamID(id));
}

void EkAudioPluginVST3Adapter::LatencyChanged() {
    // Makes the host ask getLatencySamples again.
    if (const HandlerReference host = GetHandler()) host->restartComponent(kLatencyChanged);
}

// --- Editor

IPlugView* EkAudioPluginVST3Adapter::createView(FIDString name) {
    if (!bridge.GetEditor().Exists() || !name || std::strcmp(name, ViewType::kEditor) != 0) return nullptr;
    // The view begins with one reference, which is the host's. The adapter does not count one.
    return new EditorView(*this, bridge.GetEditor());
}

// False too when no view has the editor, as then there is no window to resize.
bool EkAudioPluginVST3Adapter::ResizeEditor(EkPoint size) { return editorView && editorView->Resize(size); }
