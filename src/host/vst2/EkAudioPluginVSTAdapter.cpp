/*
 * Presents a plug-in to a VST 2 host as an AEffect record, whose function pointers find the
 * adapter again through the record's object field. Audio calls go to Process, which gathers the
 * host's time and channels, runs the bridge and then sends the MIDI output. Other requests come as
 * opcodes: closing is handled first, then DispatchEditor has its turn, and Dispatch takes what
 * that leaves. In the other direction, parameter edits, latency and editor sizes are reported to
 * the host through Call. The adapter lives until the host sends effClose.
 */
#include "host/vst2/EkAudioPluginVSTAdapter.h"

#include "host/CreateProductPlugin.h"

#include <cstddef>

namespace {

// The header does not know these numbers.
constexpr int hostIOChanged = 13, editKeyDown = 59, editKeyUp = 60;

constexpr int longestParameterText = 24;

// At most so many bytes and a zero; no character is cut in two.
void CopyText(const EkString& text, void* target, size_t longest) {
    const std::string bytes = text.ToUTF8();
    // If the first byte left out continues a character, the cut moves back to that character's
    // start. With 40 bytes, a limit of 31 and a two-byte character at 30, only bytes 0 to 29 are
    // copied.
    size_t count = std::min(bytes.size(), longest);
    while (count < bytes.size() && (bytes[count] & 0xC0) == 0x80) --count;
    std::copy_n(bytes.data(), count, static_cast<char*>(target));
    // The zero comes on top of the limit, so the target needs room for one byte more than longest.
    static_cast<char*>(target)[count] = 0;
}

// Hosts before version 2.3 know no buses but stereo ones.
std::unique_ptr<EkAudioPlugin> FitToHost(std::unique_ptr<EkAudioPlugin> plugin, int version) {
    constexpr int withBuses = 2300;
    if (version >= withBuses || plugin->inputChannelNames.empty()) return plugin;
    const int inputs = plugin->inputChannelNames.GetCount();
    // Two buses of 8 channels have 16 names, of which 16 / 8 * 2 = 4 stay. This needs the old
    // channelsPerBus, so that is overwritten last.
    plugin->inputChannelNames.Truncate(inputs / plugin->channelsPerBus * 2);
    plugin->outputChannelNames.Truncate(2);
    plugin->channelsPerBus = 2;
    return plugin;
}

} // namespace

// The plug-in is fitted to the host before the bridge gets it, so the bridge and the channel
// counts in the record start from the same buses.
EkAudioPluginVSTAdapter::EkAudioPluginVSTAdapter(audioMasterCallback host, int version,
                                                 std::unique_ptr<EkAudioPlugin> made,
                                                 std::unique_ptr<EditorHolder> editor)
    : host(host),
      bridge(*this, GuiInstance::Callers::AnyThread, u"VST", FitToHost(std::move(made), version),
             std::move(editor)),
      plugin(bridge.GetPlugin()) {
    constexpr int withMono = 100;
    const int inputs = plugin.inputChannelNames.GetCount();
    record.magic = kEffectMagic;
    record.object = this;
    record.uniqueID = identifier;
    record.version = 1;
    record.numParams = plugin.GetParameterCount();
    // For such old hosts a plug-in with no input or one is shown with 2.
    record.numInputs = version < withMono ? std::max(inputs, 2) : inputs;
    record.numOutputs = plugin.outputChannelNames.GetCount();
    record.flags = effFlagsCanReplacing | effFlagsProgramChunks;
    // Only a plug-in that takes MIDI and has no audio input is shown as an instrument; an effect
    // played by MIDI is not.
    if (plugin.receivesMIDI && inputs == 0) record.flags |= effFlagsIsSynth;
    if (bridge.GetEditor().Exists()) record.flags |= effFlagsHasEditor;
    ShowLatency();

    // The doors through which the host enters.
    static constexpr auto find = [](AEffect* effect) -> EkAudioPluginVSTAdapter& {
        return *static_cast<EkAudioPluginVSTAdapter*>(effect->object);
    };
    record.dispatcher = [](AEffect* effect, int opcode, int index, t_fstPtrInt value, void* const pointer,
                           float number) {
        return Guarded("EkAudioPluginVSTAdapter::Dispatch", t_fstPtrInt(0), [&]() -> t_fstPtrInt {
            EkAudioPluginVSTAdapter& adapter = find(effect);
            // Closing returns straight away, since the adapter is gone and ShowLatency would write
            // into its record.
            if (opcode == effClose) {
                delete &adapter;
                return 1;
            }
            // Editor calls skip ShowLatency as well: when their door closes the host may be called
            // and may end the instance, so the adapter must not be touched afterwards.
            if (const auto result = adapter.DispatchEditor(opcode, index, value, pointer)) return *result;
            const t_fstPtrInt result = adapter.Dispatch(opcode, index, value, pointer, number);
            // The call may have changed the latency, so the record is brought up to date before
            // the host goes on.
            adapter.ShowLatency();
            return result;
        });
    };
    record.setParameter = [](AEffect* effect, int index, float value) {
        if (index < effect->numParams) find(effect).bridge.SetParameter(index, value);
    };
    record.getParameter = [](AEffect* effect, int index) {
        return index < effect->numParams ? float(find(effect).bridge.GetParameter(index)) : 0;
    };
    record.processReplacing = [](AEffect* effect, float** inputs, float** outputs, int frames) {
        find(effect).Process(inputs, outputs, frames, true);
    };
    // In VST 2 this older call adds to what the outputs hold instead of overwriting it, hence the
    // false.
    record.process = [](AEffect* effect, float** inputs, float** outputs, int frames) {
        find(effect).Process(inputs, outputs, frames, false);
    };
}

void EkAudioPluginVSTAdapter::Process(float** inputs, float** outputs, int frames, bool replacing) {
    constexpr int wantedTime = 16071; // transport, cycle, position, tempo, bars and time signature
    HostTime time;
    // Stays null when the plug-in wants no transport or the host has no time to give; the bridge
    // then gets a null time.
    const VstTimeInfo* info = nullptr;
    if (plugin.wantsTransport)
        info = reinterpret_cast<const VstTimeInfo*>(Call(audioMasterGetTime, 0, wantedTime));
    if (info) {
        time = {info->ppqPos,
                info->barStartPos,
                info->tempo,
                info->timeSigNumerator,
                info->timeSigDenominator,
                info->cycleStartPos,
                info->cycleEndPos,
                (info->flags & kVstTransportPlaying) != 0};
    }
    const int channels = plugin.channelsPerBus;
    const int inputBuses = plugin.GetInputBusCount(), outputBuses = plugin.GetOutputBusCount();
    HostChannels from(inputBuses), to(outputBuses);
    // The host passes one flat array of channel pointers, bus after bus: with 2 channels per bus,
    // bus 1 starts at inputs + 2. Without an array the buses stay unset.
    for (int bus = 0; inputs && bus < inputBuses; ++bus) from.SetBus(bus, inputs + bus * channels, channels);
    for (int bus = 0; outputs && bus < outputBuses; ++bus) to.SetBus(bus, outputs + bus * channels, channels);
    bridge.Process(info ? &time : nullptr, from, to, frames, replacing);
    // Comes after the bridge has run, so the events that processing made reach the host within the
    // same call.
    SendEvents();
}

// Empties the bridge's MIDI output in batches: 300 messages go out as 128, 128 and 44. After a
// full batch another round is needed to learn whether more waits; if it finds nothing, the host
// isn't called again.
void EkAudioPluginVSTAdapter::SendEvents() {
    constexpr int most = 128; // in one call
    // Stands in for VstEvents, which declares too few pointers for a batch. The host reads it as
    // that type, so the pointers must start at the same offset, which the assertion checks.
    struct {
        int count = 0;
        t_fstPtrInt reserved = 0;
        VstEvent* events[most];
    } list;
    static_assert(offsetof(VstEvents, events) == offsetof(decltype(list), events));
    VstMidiEvent events[most];
    MidiOutput message;
    do {
        // The count is tested first: a message taken from the bridge without room for it would be
        // lost.
        for (list.count = 0; list.count < most && bridge.TakeMidiOutput(message); ++list.count) {
            VstMidiEvent& event = events[list.count] = {};
            event.type = kVstMidiType;
            event.byteSize = sizeof event;
            event.deltaFrames = message.frame;
            std::copy_n(message.bytes, 3, event.midiData);
            list.events[list.count] = reinterpret_cast<VstEvent*>(&event);
        }
        if (list.count) Call(audioMasterProcessEvents, 0, 0, &list);
    } while (list.count == most);
}

void EkAudioPluginVSTAdapter::ReceiveEvents(const VstEvents& list) {
    for (int i = 0; i < list.numEvents; ++i) {
        // Empty entries and other kinds of events are passed over; the type must be known before
        // the cast below.
        if (!list.events[i] || list.events[i]->type != kVstMidiType) continue;
        const auto& event = reinterpret_cast<const VstMidiEvent&>(*list.events[i]);
        MidiInput input;
        std::copy_n(event.midiData, 3, input.bytes);
        // An offset before the block, such as -5, counts as its first frame.
        input.frame = std::max(event.deltaFrames, 0);
        bridge.Receive(input);
    }
}

void EkAudioPluginVSTAdapter::Resume() {
    constexpr int offline = 4;
    if (plugin.receivesMIDI) Call(audioMasterWantMidi, 0, 1);
    // The block size is the one that effSetBlockSize stored. The plug-in gets it, and whether the
    // host renders offline, before the bridge starts.
    plugin.SetBlockSetup(blockSize, Call(audioMasterGetCurrentProcessLevel) == offline);
    bridge.Start(HostBridge::Latency::Told);
}

// The calls for the begin and the end of an edit make some hosts crash.
void EkAudioPluginVSTAdapter::ParameterEdited(int32_t id, double position, bool) {
    // The host knows just the parameters counted in the record, so edits of higher ids aren't
    // reported.
    if (id < record.numParams) Call(audioMasterAutomate, id, 0, nullptr, float(position));
}

// Hosts read it whenever they like, while the worker may be writing.
void EkAudioPluginVSTAdapter::ShowLatency() {
    // Relaxed order is enough, as the number stands alone and no other data is handed over with
    // it.
    std::atomic_ref(record.initialDelay).store(plugin.GetTotalLatency(), std::memory_order_relaxed);
}

void EkAudioPluginVSTAdapter::LatencyChanged() {
    // Written before the host is told, so that a host which reads the record during the call finds
    // the new value.
    ShowLatency();
    Call(hostIOChanged);
}

bool EkAudioPluginVSTAdapter::ResizeEditor(EkPoint size) {
    return Call(audioMasterSizeWindow, size.x, size.y) != 0;
}

// An empty result means that the opcode isn't the editor's, and Dispatch goes on with it. A 0 is a
// full answer and ends the call.
std::optional<t_fstPtrInt> EkAudioPluginVSTAdapter::DispatchEditor(int opcode, int index, t_fstPtrInt value,
                                                                   void* pointer) {
    HostEditor& editor = bridge.GetEditor();
    switch (opcode) {
    case effEditGetRect: {
        const GuiDoor door = editor.OpenDoor(); // the host isn't called before the rectangle is written
        const std::optional<EkPoint> size = editor.GetSize();
        if (!pointer || !size) return 0;
        // The host gets a pointer to this rectangle and reads it after the return, so it is a
        // member and not a local variable.
        editorRect.right = int16_t(size->x);
        editorRect.bottom = int16_t(size->y);
        *static_cast<ERect**>(pointer) = &editorRect;
        return 1;
    }
    case effEditOpen:
        return editor.Open(reinterpret_cast<uintptr_t>(pointer));
    case effEditClose:
        editor.Close();
        return 0;
    case effEditIdle:
        editor.Idle();
        return 0;
    case editKeyDown:
    case editKeyUp:
        // For keys the host puts the character into index and the virtual key into value. A result
        // of 1 says that a control took the stroke.
        return editor.OnKey(opcode == editKeyDown, int(value), char16_t(index));
    default:
        return {};
    }
}

bool EkAudioPluginVSTAdapter::GetPin(const EkList<EkString>& channels, int index,
                                     VstPinProperties& pin) const {
    enum { Active = 1, Stereo = 2, UseSpeaker = 4 };
    enum { Mono = 0, StereoPair = 1, EightChannels = 25 };
    if (index < 0 || index >= channels.GetCount()) return false;
    CopyText(channels[size_t(index)], pin.label, sizeof pin.label - 1);
    const int count = plugin.channelsPerBus;
    // One channel per bus gives flags 1 and Mono, two give 1 | 2 = 3 and StereoPair; other counts
    // give 1 | 4 = 5 and EightChannels.
    pin.flags = Active | (count == 1 ? 0 : count == 2 ? Stereo : UseSpeaker);
    pin.arrangementType = count == 1 ? Mono : count == 2 ? StereoPair : EightChannels;
    return true;
}

bool EkAudioPluginVSTAdapter::SetArrangement(const VstSpeakerArrangement* input,
                                             const VstSpeakerArrangement* output) {
    const auto fits = [](const VstSpeakerArrangement* wanted, const EkList<EkString>& channels) {
        return !wanted || (wanted->numChannels >= 0 && wanted->numChannels <= channels.GetCount());
    };
    // Both sides are tested before anything is set, so a refused arrangement leaves the plug-in as
    // it was. A side that the host leaves out passes.
    if (!fits(input, plugin.inputChannelNames) || !fits(output, plugin.outputChannelNames)) return false;
    const int most = plugin.channelsPerBus;
    // Counts are cut to a single bus: 4 inputs with 2 channels per bus become 2. A missing input
    // arrangement is passed on as -1, unless the plug-in has no input bus, which makes it 0.
    int inputs = input ? std::min(input->numChannels, most) : -1;
    if (plugin.GetInputBusCount() == 0) inputs = 0;
    plugin.SetChannelCounts(inputs, output ? std::clamp(output->numChannels, 1, most) : 1);
    return true;
}

// Answers 1 for yes, -1 for no and 0 for not known. The MIDI abilities are accepted in each
// spelling of the list, after "receive" or "send".
int EkAudioPluginVSTAdapter::CanDo(std::string_view what) const {
    for (const std::string_view text : {"VstEvents", "VstEvent", "VstMidiEvents", "VstMidiEvent"}) {
        if (what.starts_with("receive") && what.substr(7) == text) return plugin.receivesMIDI ? 1 : -1;
        if (what.starts_with("send") && what.substr(4) == text) return plugin.sendsMIDI ? 1 : -1;
    }
    // "receiveVstTimeInfo" also begins with "receive", but matches no MIDI name above and so gets
    // here.
    for (const std::string_view text : {"plugAsChannelInsert", "canMono", "plugAsSend", "receiveVstTimeInfo"})
        if (what == text) return 1;
    return what == "bypass" ? -1 : 0;
}

t_fstPtrInt EkAudioPluginVSTAdapter::Dispatch(int opcode, int index, t_fstPtrInt value, void* pointer,
                                              float number) {
    constexpr size_t effectNameSize = 32, vendorSize = 64;
    const bool isParameter = index >= 0 && index < record.numParams;
    switch (opcode) {
    case effSetSampleRate:
        bridge.SetSampleRate(number);
        return 0;
    case effSetBlockSize:
        // Only stored here; Resume hands it to the plug-in when the host switches processing on.
        blockSize = int(value);
        return 0;
    case effMainsChanged:
        if (value)
            Resume();
        else
            bridge.Stop();
        return 0;
    case effGetChunk: {
        if (!pointer) return 0;
        // Kept in a member because the host gets a bare pointer to the data and reads it after the
        // return. The next effGetChunk replaces it.
        chunk = bridge.SaveState();
        *static_cast<const void**>(pointer) = chunk.GetData();
        return t_fstPtrInt(chunk.GetSize());
    }
    case effSetChunk:
        // A size of 0 or less is refused before the cast, which would turn a negative one into a
        // huge length.
        return pointer && value > 0 &&
               bridge.LoadState({static_cast<const uint8_t*>(pointer), size_t(value)});
    case effProcessEvents:
        if (pointer) ReceiveEvents(*static_cast<const VstEvents*>(pointer));
        return 1;

    case effGetParamLabel:
    case effGetParamDisplay:
    case effGetParamName: {
        if (!pointer) return 0;
        // Stays empty for an index out of range, so the host's buffer still gets a terminated
        // text.
        EkString text;
        if (isParameter) {
            if (opcode == effGetParamLabel) text = plugin.GetParameterUnitsName(index);
            if (opcode == effGetParamDisplay) text = plugin.GetParameterValueName(index);
            if (opcode == effGetParamName) text = plugin.GetParameterID(index);
        }
        CopyText(text, pointer, longestParameterText);
        return 0;
    }
    case effCanBeAutomated:
        return isParameter;

    case effGetInputProperties:
    case effGetOutputProperties:
        return pointer &&
               GetPin(opcode == effGetInputProperties ? plugin.inputChannelNames : plugin.outputChannelNames,
                      index, *static_cast<VstPinProperties*>(pointer));
    case effSetSpeakerArrangement:
        // The input arrangement travels as an address in value, the output arrangement in pointer.
        return SetArrangement(reinterpret_cast<const VstSpeakerArrangement*>(value),
                              static_cast<const VstSpeakerArrangement*>(pointer));
    case effGetSpeakerArrangement:
        // Pins say it all.
        if (value) *reinterpret_cast<void**>(value) = nullptr;
        if (pointer) *static_cast<void**>(pointer) = nullptr;
        return 0;

    case effGetEffectName:
        if (pointer) CopyText(plugin.name, pointer, effectNameSize - 1);
        return pointer != nullptr;
    case effGetProductString:
        if (pointer) CopyText(plugin.name, pointer, vendorSize - 1);
        return pointer != nullptr;
    case effGetVendorString:
        if (pointer) CopyText(plugin.vendor, pointer, vendorSize - 1);
        return pointer != nullptr;
    case effGetProgramName: // there are no programs
    case effGetProgramNameIndexed:
        // With a limit of 0 only the closing zero is written, which makes the name empty.
        if (pointer) CopyText({}, pointer, 0);
        return 0;
    case effGetVendorVersion:
        return 1;
    case effGetVstVersion:
        return kVstVersion;
    case effGetPlugCategory:
        // Goes by the flag set in the constructor, so category and flags agree.
        return record.flags & effFlagsIsSynth ? kPlugCategSynth : kPlugCategUnknown;
    case effIdentify:
        return CCONST('N', 'v', 'E', 'f');
    case effSetTotalSampleToProcess:
        return value;
    case effCanDo:
        return pointer ? CanDo(static_cast<const char*>(pointer)) : 0;
    default:
        return 0;
    }
}

AEffect* CreateVstPlugin(audioMasterCallback host) {
    // The host is asked with a null effect, since none exists yet. An answer of 0 ends the matter
    // before a plug-in is built.
    const auto version = int(host(nullptr, audioMasterVersion, 0, 0, nullptr, 0));
    if (version == 0) return nullptr;
    return Guarded("CreateVstPlugin", static_cast<AEffect*>(nullptr), [&] {
        std::unique_ptr<EkAudioPlugin> plugin = CreateProductPlugin();
        // The editor is made from the plug-in before ownership moves on; moving the pointer leaves
        // the object where it is.
        std::unique_ptr<EditorHolder> editor = CreateProductEditor(*plugin);
        // No owner is kept here: the host holds the record, and its effClose deletes the adapter.
        return (new EkAudioPluginVSTAdapter(host, version, std::move(plugin), std::move(editor)))
            ->GetRecord();
    });
}
