#include "host/HostBridge.h"

#include "io/EkMemoryStream.h"
#include "io/EkStoreContext.h"

#include <sys/eventfd.h>
#include <unistd.h>

#include <cmath>
#include <limits>
#include <thread>
#include <vector>

// What the host has still to hear: the newest position of each parameter that was edited, whether the user
// holds it, and whether the latency is another one. It outlives the instance when the host ends that inside
// such a call.
struct HostBridge::Calls {
    struct Edit {
        std::atomic<double> position{0};
        std::atomic<bool> waits{false}; // the position
        std::atomic<bool> isHeld{false};
        std::atomic<bool> wasHeld{false}; // since the host heard of it the last time
        bool isTold = false;              // the host knows that it is held
        // What the host believes it to be. Not-a-number once it has read another value than it was told.
        std::atomic<double> known{std::numeric_limits<double>::quiet_NaN()};

        bool IsKnown(double value) const {
            constexpr double same = 1e-7; // hosts pass floats
            return std::fabs(known - value) <= same;
        }
        void Read(double value) {
            if (!IsKnown(value)) known = std::numeric_limits<double>::quiet_NaN();
        }
    };

    Calls(Host& host, int parameters) : host(host), edits(size_t(parameters) + 1) {}

    // Null for what is never edited here.
    Edit* Find(int32_t id) {
        const size_t parameters = edits.size() - 1;
        if (id == BypassID) return &edits[parameters];
        return size_t(id) < parameters ? &edits[size_t(id)] : nullptr;
    }

    void LeaveEdit(size_t index, double position) {
        if (index >= edits.size()) return;
        edits[index].position = position;
        edits[index].waits = true;
        editsWait = true;
    }

    void Hold(size_t index, bool on) {
        edits[index].isHeld = on;
        if (on) edits[index].wasHeld = true;
        editsWait = true;
    }

    // Begin, value and end of an edit, as far as they are there. False when the host has ended the instance.
    bool Tell(size_t index) {
        Edit& edit = edits[index];
        const int32_t id = index + 1 < edits.size() ? int32_t(index) : BypassID;
        // In this order, since another thread may be leaving more.
        const bool staysHeld = edit.isHeld, waits = edit.waits.exchange(false);
        const bool wasHeld = edit.wasHeld.exchange(false) || staysHeld;
        if (wasHeld && !edit.isTold) {
            edit.isTold = true;
            host.EditBegun(id);
            if (ended) return false;
        }
        const double position = edit.position;
        if (waits && !edit.IsKnown(position)) {
            edit.known = position;
            host.ParameterEdited(id, position, edit.isTold);
            if (ended) return false;
        }
        if (edit.isTold && !staysHeld) {
            edit.isTold = false;
            host.EditEnded(id);
        }
        return !ended;
    }

    void Make() {
        handedOver = false; // marks left from here on need a call of their own
        teller = std::this_thread::get_id();
        const struct End {
            Calls& calls;
            ~End() { calls.teller = std::thread::id(); }
        } end{*this};
        if (editsWait.exchange(false))
            for (size_t i = 0; i < edits.size(); ++i)
                if (!Tell(i)) return;
        if (latencyWaits.exchange(false)) host.LatencyChanged();
    }

    Host& host;
    std::vector<Edit> edits; // the last one is the bypass
    std::atomic<bool> editsWait{false}, latencyWaits{false}, handedOver{false};
    std::atomic<std::thread::id> teller; // who is calling the host at the moment
    bool ended = false;                  // written by the teller's own thread, or while nobody calls
};

// Hosts read all parameters of a new instance, and again after they have loaded a state.
void HostBridge::HostKnowsAll() {
    for (int i = 0; i < plugin->GetParameterCount(); ++i)
        calls->edits[size_t(i)].known = plugin->GetParameter(i);
    calls->edits.back().known = plugin->IsBypassed();
}

namespace {

constexpr double largestMidiValue = 127;

bool IsNumber(const std::optional<double>& value) { return value && std::isfinite(*value); }

// Bars begin at whole beats of the time signature.
double RoundBarStart(double barStart, int denominator) {
    const double beats = std::max(denominator / 4, 1); // in a quarter note
    return std::floor(beats * barStart + 0.5) / beats;
}

} // namespace

HostBridge::HostBridge(Host& host, GuiInstance::Callers callers, const EkString& interfaceName,
                       std::unique_ptr<EkAudioPlugin> owned, std::unique_ptr<EditorHolder> window)
    : plugin(std::move(owned)),
      calls(std::make_shared<Calls>(host, plugin->GetParameterCount())),
      gui(callers),
      editor(std::make_unique<HostEditor>(*plugin, gui, std::move(window),
                                          [&host](EkPoint size) { return host.ResizeEditor(size); })) {
    plugin->hostInterfaceName = interfaceName;
    // Hosts ask for the latency before they name a rate. Nobody hears of this one.
    plugin->InitProcessing();
    HostKnowsAll();
    plugin->hostAdapter = this;
    module.Add(*this);
}

HostBridge::~HostBridge() {
    gui.End();
    GuiDoor door(GuiDoor::Wait);
    module.Remove(*this);
    calls->ended = true;
    editor.reset();
    plugin->hostAdapter = nullptr;
    if (callDescriptor >= 0) close(callDescriptor);
}

int HostBridge::OpenCallDescriptor() {
    if (callDescriptor < 0) callDescriptor = eventfd(0, EFD_CLOEXEC | EFD_NONBLOCK);
    return callDescriptor;
}

void HostBridge::SetSampleRate(double rate) {
    constexpr double lowest = 100;
    if (!(rate > lowest) || rate == sampleRate) return;
    sampleRate = rate;
    plugin->SetSampleRate(rate);
    plugin->InitProcessing();
}

void HostBridge::Start(Latency latency) {
    // Some hosts stop and start the plug-in inside the call that tells them of a new latency.
    if (!IsTelling()) plugin->InitProcessing();
    if (latency == Latency::Read) calls->latencyWaits = false;
    running = true;
    StirWorker();
}

bool HostBridge::IsTelling() const noexcept {
    return calls->teller.load(std::memory_order_relaxed) == std::this_thread::get_id();
}

void HostBridge::SetParameter(int32_t id, double position) noexcept {
    // The host repeats what it is being told. What it plays on other threads meanwhile counts.
    if (IsTelling() || std::isnan(position)) return;
    StirWorker();
    position = std::clamp(position, 0.0, 1.0);
    if (Calls::Edit* const edit = calls->Find(id)) edit->known = position;
    if (id == BypassID)
        plugin->SetBypass(position > 0.5);
    else if (id >= FirstControllerID && id < EndOfIDs)
        Receive({MidiInput::Controller, {0, uint8_t(id - FirstControllerID)}, 0, position});
    else if (IsPluginParameter(id))
        plugin->SetParameterIfChanged(id, position);
}

double HostBridge::GetParameter(int32_t id) const {
    const double position = id == BypassID          ? plugin->IsBypassed()
                            : IsPluginParameter(id) ? plugin->GetParameter(id)
                                                    : 0;
    if (Calls::Edit* const edit = calls->Find(id)) edit->Read(position);
    return position;
}

EkString HostBridge::GetText(int32_t id, double position) const {
    if (id == BypassID) return EkString(position > 0.5 ? u"On" : u"Off");
    if (id >= FirstControllerID && id < EndOfIDs)
        return EkString::FromInteger(std::lround(position * largestMidiValue));
    return IsPluginParameter(id) ? plugin->GetParameterValueNameFrom01(id, position) : EkString();
}

std::optional<double> HostBridge::ParseText(int32_t id, std::u16string_view text) const {
    if (id == BypassID) {
        for (const double position : {0.0, 1.0})
            if (CompareTextNoCase(text, GetText(id, position)) == 0) return position;
        return {};
    }
    if (id >= FirstControllerID && id < EndOfIDs) {
        int used = 0;
        const int64_t value = TextToInteger(text, 10, &used);
        if (used == 0) return {};
        return double(std::clamp<int64_t>(value, 0, int64_t(largestMidiValue))) / largestMidiValue;
    }
    if (!IsPluginParameter(id)) return {};
    return plugin->ParseParameterValueName(id, text);
}

void HostBridge::Receive(MidiInput event) noexcept {
    event.block = block.load(std::memory_order_relaxed);
    midiInput.Add(event);
}

void HostBridge::Process(const HostTime* time, const HostChannels& inputs, const HostChannels& outputs,
                         int frames, bool replacing) noexcept {
    StirWorker();
    EkAudioPlugin::BlockScope scope(*plugin);
    // Otherwise it is being set up anew: the music waits for the next block.
    if (scope)
        Guarded("HostBridge::Process", [&] {
            if (time && plugin->wantsTransport) TakeTime(*time);
            for (MidiInput event; midiInput.Take(event);) PlayMidi(event);
        });
    plugin->ProcessAudio(scope, inputs.Get(), outputs.Get(), frames, replacing);
    block.fetch_add(1, std::memory_order_relaxed);
}

void HostBridge::TakeTime(const HostTime& time) {
    EkMIDIState& state = *plugin;
    if (IsNumber(time.songPosition)) state.songPosition = *time.songPosition;
    if (IsNumber(time.tempo) && *time.tempo > 0) state.tempo = *time.tempo;
    if (time.timeSignatureNumerator > 0 && time.timeSignatureDenominator > 0) {
        state.timeSignatureNumerator = time.timeSignatureNumerator;
        state.timeSignatureDenominator = time.timeSignatureDenominator;
    }
    if (IsNumber(time.barStart))
        state.barStart = RoundBarStart(*time.barStart, time.timeSignatureDenominator);
    const bool cycle =
        IsNumber(time.cycleStart) && IsNumber(time.cycleEnd) && *time.cycleEnd > *time.cycleStart;
    state.cycleStart = cycle ? *time.cycleStart : -1;
    state.cycleEnd = cycle ? *time.cycleEnd : -1;

    // The block of a jump leaves `transportPlaying` as it was.
    constexpr double farthest = 2; // quarter notes between two blocks
    const bool before = state.transportPlaying;
    state.transportJumped = time.playing && std::fabs(lastSongPosition - state.songPosition) > farthest;
    if (!state.transportJumped) state.transportPlaying = time.playing;
    if (time.playing) lastSongPosition = state.songPosition;
    state.transportPlayingChanged = state.transportPlaying != before;
}

void HostBridge::PlayMidi(const MidiInput& event) {
    // Events that had to wait come at the start of the block.
    const int32_t frame = event.block == block ? event.frame : 0;
    const int32_t channel = event.bytes[0], number = event.bytes[1];
    const double start = plugin->songPosition;
    switch (event.kind) {
    case MidiInput::Message:
        plugin->ProcessMIDIEvent(frame, event.bytes);
        break;
    case MidiInput::NoteOn:
    case MidiInput::NoteOff: {
        const double position =
            plugin->wantsTransport ? start + frame * plugin->tempo / (plugin->midiRate * 60) : 0;
        plugin->ProcessNotePerform(
            {frame, position, channel, number, event.value, event.kind == MidiInput::NoteOn});
        break;
    }
    case MidiInput::Controller:
        if (number == PitchBendID - FirstControllerID)
            plugin->ProcessPitchBend(0, start, channel, event.value * 2 - 1);
        else
            plugin->ProcessMIDIController(0, start, channel, number, event.value);
        break;
    }
}

EkSharedBuffer HostBridge::SaveState() {
    EkXMLItem settings(u"settings");
    plugin->Store(EkStoreContext::Saving(settings));
    EkMemoryStream stream;
    settings.SaveCompressed(stream);
    return stream.GetBuffer();
}

bool HostBridge::LoadState(std::span<const uint8_t> state) {
    try {
        EkXMLItem settings;
        EkMemoryStream stream(state);
        if (!settings.LoadCompressedOrPlain(stream, EkStateLimits) ||
            CompareTextNoCase(settings.GetName(), u"settings") != 0)
            return false;
        plugin->Store(EkStoreContext::Loading(settings));
        HostKnowsAll();
        StirWorker();
        return true;
    } catch (const EkException&) {
        return false; // damaged, or of another plug-in
    }
}

void HostBridge::Tick() {
    if (editor->IsServed()) return; // it does the same
    plugin->Tick();
    editor->FollowHost();
}

void HostBridge::LeaveHostCalls() {
    // While no sound runs the host does not need the latency; it asks when it starts.
    const bool waits = calls->editsWait || (calls->latencyWaits && running);
    if (!waits || calls->handedOver.exchange(true)) return;
    Afterwards(gui, [calls = calls] { calls->Make(); });
    if (callDescriptor >= 0) eventfd_write(callDescriptor, 1);
}

void HostBridge::NewsForHost() noexcept {
    if (GuiDoor::IsHeld())
        Guarded("HostBridge::LeaveHostCalls", [this] { LeaveHostCalls(); });
    else
        bell.Ring();
}

void HostBridge::SendAutomation(int32_t index, double position) noexcept {
    if (!IsPluginParameter(index)) return;
    calls->LeaveEdit(size_t(index), position);
    NewsForHost();
}

void HostBridge::BeginEdit(int32_t index) noexcept {
    if (!IsPluginParameter(index)) return;
    calls->Hold(size_t(index), true);
    NewsForHost();
}

void HostBridge::EndEdit(int32_t index) noexcept {
    if (!IsPluginParameter(index)) return;
    calls->Hold(size_t(index), false);
    NewsForHost();
}

void HostBridge::SendBypassAutomation(bool bypassed) noexcept {
    calls->LeaveEdit(calls->edits.size() - 1, bypassed);
    NewsForHost();
}

void HostBridge::ReportLatency() noexcept {
    calls->latencyWaits = true;
    NewsForHost();
}

bool HostBridge::ChangeEditorSize(EkPoint) noexcept {
    return Guarded("HostBridge::ChangeEditorSize", false, [this] { return editor->AskForSize(); });
}

void HostBridge::GenerateMIDIEvent(int32_t frame, const uint8_t* message) noexcept {
    midiOutput.Add({frame, {message[0], message[1], message[2]}});
}
