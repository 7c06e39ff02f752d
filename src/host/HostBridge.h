#pragma once

#include "foundation/EkSharedBuffer.h"
#include "foundation/GuiDoor.h"
#include "foundation/WorkerBell.h"
#include "host/EventRing.h"
#include "host/HostEditor.h"
#include "host/ModuleHandle.h"
#include "plugin/EkAudioPlugin.h"

#include <memory>
#include <optional>
#include <span>

// The place in the song as a host tells it, in quarter notes. Empty: the host does not know.
struct HostTime {
    std::optional<double> songPosition, barStart, tempo; // the last in quarter notes per minute
    int32_t timeSignatureNumerator = 0, timeSignatureDenominator = 0;
    std::optional<double> cycleStart = {}, cycleEnd = {};
    bool playing = false;
};

// The channels of one block, as the plug-in takes them: eight slots for each of its buses. Always a copy of
// the host's list of pointers, since hosts go on using theirs.
class HostChannels {
  public:
    explicit HostChannels(int buses)
        : buses(std::min(buses, EkAudioPlugin::slotCount / EkAudioPlugin::busStride)) {
        std::fill_n(slots, this->buses * EkAudioPlugin::busStride, nullptr);
    }
    // Buses that are not set are silent.
    void SetBus(int bus, float* const* channels, int count) {
        if (bus < buses && channels)
            std::copy_n(channels, std::clamp(count, 0, EkAudioPlugin::busStride),
                        slots + bus * EkAudioPlugin::busStride);
    }
    float* const* Get() const { return slots; }

  private:
    const int buses;
    float* slots[EkAudioPlugin::slotCount];
};

// What a host has to say to the plug-in as music.
struct MidiInput {
    enum Kind : uint8_t { Message, NoteOn, NoteOff, Controller } kind = Message;
    uint8_t bytes[3] = {}; // a message; channel and note; or channel and the number of a controller
    int32_t frame = 0;     // of the block that comes next
    double value = 0;      // 0..1: velocity, or position of the controller
    uint32_t block = 0;    // filled in by the bridge
};

// A message of the plug-in for the host.
struct MidiOutput {
    int32_t frame = 0; // of the block that was just played
    uint8_t bytes[3] = {};
};

// One instance between its host and the plug-in object. What the plug-in formats have in common happens here,
// once; their adapters only translate types.
//
// The plug-in's own calls may come from any thread. They leave marks here, and the host hears of them later,
// with nothing of ours held (GuiDoor.h says when and on which thread).
class HostBridge final : private EkAudioPluginAdapter {
  public:
    // Beside the plug-in's own parameters, which are numbered from 0.
    enum ParameterID : int32_t {
        BypassID = 0x7FFF,
        FirstControllerID = 10000, // 128 MIDI controllers, then:
        PressureID = FirstControllerID + 128,
        PitchBendID,
        EndOfIDs,
    };

    // The host as its format reaches it. It may end the instance during any of these calls.
    class Host {
      public:
        // Between EditBegun and EditEnded the user holds the parameter's control; otherwise it is a single
        // change.
        virtual void ParameterEdited(int32_t id, double position, bool isHeld) = 0;
        virtual void EditBegun(int32_t /*id*/) {}
        virtual void EditEnded(int32_t /*id*/) {}
        virtual void LatencyChanged() = 0;
        // In pixels. False when the host's window keeps its size.
        virtual bool ResizeEditor(EkPoint /*size*/) { return false; }

      protected:
        ~Host() = default;
    };

    HostBridge(Host& host, GuiInstance::Callers callers, const EkString& interfaceName,
               std::unique_ptr<EkAudioPlugin> plugin, std::unique_ptr<EditorHolder> editor = nullptr);
    ~HostBridge();

    EkAudioPlugin& GetPlugin() const { return *plugin; }
    HostEditor& GetEditor() { return *editor; }
    GuiInstance& GetGuiInstance() { return gui; }
    // For a loop of the host that makes the calls: readable when some wait.
    int OpenCallDescriptor();

    // --- Set-up.

    // Rates up to 100 Hz are none.
    void SetSampleRate(double rate);
    // Before sound runs. Afterwards most hosts read the latency by themselves; the others have to be told.
    enum class Latency { Read, Told };
    void Start(Latency latency);
    void Stop() {
        running = false;
        plugin->Rest();
    }

    // --- Parameters. No lock, any thread. An unknown id reads as 0 and is not set.

    void SetParameter(int32_t id, double position) noexcept;
    double GetParameter(int32_t id) const;
    EkString GetText(int32_t id, double position) const;
    // Empty for a text that says nothing.
    std::optional<double> ParseText(int32_t id, std::u16string_view text) const;

    // --- Sound, on the audio thread.

    void Receive(MidiInput event) noexcept;
    // Without `time` the song stands where it stood.
    void Process(const HostTime* time, const HostChannels& inputs, const HostChannels& outputs, int frames,
                 bool replacing) noexcept;
    // False when there is nothing more to send.
    bool TakeMidiOutput(MidiOutput& message) noexcept { return midiOutput.Take(message); }

    // --- State: the same bytes in every format.

    EkSharedBuffer SaveState();
    // False when the bytes are no state of this plug-in; nothing has changed then.
    bool LoadState(std::span<const uint8_t> state);

    // --- For the module's worker, which holds the gate.

    void Tick();
    // Hands what waits for the host to `Afterwards`.
    void LeaveHostCalls();

  private:
    struct Calls;

    void SendAutomation(int32_t index, double position) noexcept override;
    void BeginEdit(int32_t index) noexcept override;
    void EndEdit(int32_t index) noexcept override;
    void SendBypassAutomation(bool bypassed) noexcept override;
    void GenerateMIDIEvent(int32_t frame, const uint8_t* message) noexcept override;
    void ReportLatency() noexcept override;
    bool ChangeEditorSize(EkPoint size) noexcept override;

    // Editors hear at once, others from the worker.
    void NewsForHost() noexcept;
    // The host is at work, and no editor ticks the plug-in.
    void StirWorker() noexcept {
        bell.Stir([this] { return !plugin->IsEditorOpen() || GuiDoor::IsQuiet(); });
    }
    bool IsTelling() const noexcept;
    void HostKnowsAll();
    void TakeTime(const HostTime& time);
    void PlayMidi(const MidiInput& event);
    bool IsPluginParameter(int32_t id) const { return id >= 0 && id < plugin->GetParameterCount(); }

    const ModuleHandle module; // goes last
    WorkerBell& bell = WorkerBell::Get();
    std::atomic<int> callDescriptor{-1}; // an eventfd, if anybody wants it
    const std::unique_ptr<EkAudioPlugin> plugin;
    const std::shared_ptr<Calls> calls;
    GuiInstance gui;
    std::unique_ptr<HostEditor> editor;
    std::atomic<bool> running{false};
    double sampleRate = 0;

    std::atomic<uint32_t> block{0}; // counts them
    double lastSongPosition = 0;    // of the last block that played
    EventRing<MidiInput> midiInput;
    EventRing<MidiOutput> midiOutput;
};
