#pragma once

#include "dsp/EkAGCProcessor.h"
#include "dsp/FlushDenormals.h"
#include "foundation/EkEnumerations.h"
#include "foundation/EkLock.h"
#include "foundation/EkVector2DT.h"
#include "plugin/EditorLink.h"
#include "plugin/EkAudioPluginAdapter.h"
#include "plugin/EkAudioPluginAutomation.h"
#include "plugin/EkMIDIProcessor.h"
#include "plugin/LatencyDelay.h"
#include "plugin/ParameterNames.h"
#include "plugin/PresetSource.h"
#include "plugin/SoundGate.h"

#include <algorithm>
#include <array>
#include <atomic>
#include <chrono>
#include <functional>
#include <limits>
#include <memory>
#include <mutex>
#include <optional>
#include <thread>
#include <vector>

class EkResourceSet;
class EkStoreContext;
class EkXMLItem;

// What a plug-in finds around itself. Whoever makes it hands this in: the module, or a test with folders of
// its own. Without folders nothing is kept between sessions.
struct EkPluginSurroundings {
    EkString dataFolder;  // of this product
    EkString makerFolder; // shared by all plug-ins of the maker
    const EkResourceSet* resources = nullptr;
    EkString documentationFolder = {}; // of the help texts

    // A help text: the user's own, or the one that comes with the plug-in. Empty when there is neither.
    EkString LoadDocumentation(std::u16string_view id) const;
};

// The plug-in as a host drives it: one list of parameters, one entry for sound, one state. Derived classes
// put the effect in. It runs without host adapter, editor and presets: these pointers may all be null.
//
// Sound goes in blocks through ProcessAudio:
//
//     host input -> copy -> gain measured -> up -> channel mode -> sub-blocks -> mode back -> down -> gain
//        |                                                                                            |
//        +-> delay of the latency ------------------------------------------------- (bypassed) -> host output
class EkAudioPlugin : public EkMIDIProcessor, public EkAudioPluginAutomation {
  public:
    class AutomationAdapter;

    explicit EkAudioPlugin(EkPluginSurroundings surroundings = {});
    ~EkAudioPlugin() override;
    EkAudioPlugin(const EkAudioPlugin&) = delete;
    EkAudioPlugin& operator=(const EkAudioPlugin&) = delete;

    // Always taken in this order.
    EkLock reinitialisationLock;   // A: the whole set-up changes; blocks are dropped meanwhile
    EkLock settingsLock;           // C: editor and settings; enough for saving
    mutable EkLock processingLock; // B: held for the length of a block

    // Around everything that the host does for one block: its MIDI events and ProcessAudio. False while the
    // plug-in is set up anew. Numbers too small for the processor's fast path count as zero until it ends.
    class BlockScope {
      public:
        explicit BlockScope(EkAudioPlugin& plugin) noexcept;
        ~BlockScope();
        BlockScope(const BlockScope&) = delete;
        BlockScope& operator=(const BlockScope&) = delete;
        explicit operator bool() const { return plugin != nullptr; }

      private:
        EkAudioPlugin* plugin;
        FlushDenormals flush;
    };

    // Around whatever interrupts the sound: that fades out before, and in again after. Waits for the audio
    // thread, so it comes before the locks of that.
    class InterruptionScope {
      public:
        explicit InterruptionScope(EkAudioPlugin& plugin);
        ~InterruptionScope() { plugin.gate.Open(); }
        InterruptionScope(const InterruptionScope&) = delete;
        InterruptionScope& operator=(const InterruptionScope&) = delete;

      private:
        EkAudioPlugin& plugin;
    };

    // Around every change of the whole set-up: holds all three locks. Nests; when the outermost one has let
    // go of them, the host hears of a new latency and the editor of the new set-up.
    class ReinitialisationScope {
      public:
        explicit ReinitialisationScope(EkAudioPlugin& plugin);
        ~ReinitialisationScope();
        ReinitialisationScope(const ReinitialisationScope&) = delete;
        ReinitialisationScope& operator=(const ReinitialisationScope&) = delete;

      private:
        EkAudioPlugin& plugin;
        std::optional<InterruptionScope> interruption;
    };

    // What the plug-in is.
    EkString name, vendor = u"Harvonel";
    EkList<EkString> inputChannelNames, outputChannelNames; // main bus first, then side chains
    int channelsPerBus = 2;                                 // 2, or 8 for surround
    bool receivesMIDI = false, sendsMIDI = false;
    bool wantsTransport = true;
    EkString GetNameWithoutBlanks() const;
    const EkPluginSurroundings surroundings;

    // Who is around. Set before the first block and before the editor is asked for.
    EkAudioPluginAdapter* hostAdapter = nullptr;
    EkString hostInterfaceName; // "VST" or "VST3"
    EditorLink* editorLink = nullptr;
    PresetSource* presetSource = nullptr;

    // --- Set-up. InitProcessing drops the blocks that come meanwhile.

    static constexpr int maximumFactor = 16, largestBlock = 1 << 16;
    static constexpr double highestRate = 1e6; // Hz
    using SurroundChannels = std::array<bool, 8>;

    // These two take effect with the next InitProcessing, which the host's side calls.
    void SetSampleRate(double rate);
    // The longest block that the host will send (longer ones run in pieces), and whether it renders offline.
    void SetBlockSetup(int longestBlock, bool offline);
    void InitProcessing();
    // The host sends no more blocks until it has called InitProcessing again.
    void Rest() { lastBlock = 0; }

    // These call it when they change something.
    void SetChannelCounts(int inputs, int outputs); // of the host's main buses
    void SetUpsampling(int factor);
    void SetLinearPhaseUpsampling(bool on);
    void SetChannelMode(EkChannelMode mode);
    void SetSurroundChannels(const SurroundChannels& channels);
    // Makes the output as loud as the input.
    void SetGainCompensation(bool on);
    bool HasGainCompensation() const { return requested.gainCompensation; }
    // The same for a while, for GetMeasuredGain: whatever the user has chosen, which is what is saved. Both
    // sounds are measured over the last so many seconds.
    void MeasureGain(bool on, double window = EkAGCProcessor::usualWindow);

    // How sound runs since the last InitProcessing.
    struct Format {
        double hostRate = 44100, engineRate = 44100; // Hz; the second is the first times the factor
        int factor = 1;                              // of oversampling
        bool linearPhase = true;                     // the filters of oversampling
        int longestBlock = 1024;                     // frames at the host's rate
        bool offline = false;
        EkChannelMode mode = EkChannelMode::LeftRight;
        SurroundChannels surroundChannels = {true, true, true, true, true, true, true, true};
        bool gainCompensation = false, gainMeasured = false; // by the user, and by MeasureGain
        double gainWindow = EkAGCProcessor::usualWindow;     // seconds
        int requestedInputs = -1, requestedOutputs = -1;     // by the host; -1: it did not say
        int inputBuses = 0, outputBuses = 0;
        int hostChannels = 0;   // of each bus that are read and written
        int engineChannels = 0; // of each bus that the effect processes; the others pass by, just as late

        bool operator==(const Format&) const = default;
    };
    const Format& GetFormat() const { return format; }
    // Of the oversampling filters, in samples at the engine's rate.
    int GetFilterLatency() const { return filterLatency; }

    // Whether this instance offers the mode "Surround". The setting may have changed since it was made.
    bool HasSurroundBuses() const { return channelsPerBus > 2; }
    virtual int GetInputBusCount() const { return inputChannelNames.GetCount() / channelsPerBus; }
    virtual int GetOutputBusCount() const { return outputChannelNames.GetCount() / channelsPerBus; }

    // --- Latency.

    // What the host is told, in its samples. Any thread.
    int GetTotalLatency() const { return totalLatency; }
    int GetTailSamples() const; // -1: it never ends
    // When the effect asks for another latency than it has: fits all delays while sound runs on. The caller
    // then calls UpdateLatency with no lock held. False when there was nothing to do.
    bool FitLatency();
    // Tells the host, when it was told something else before.
    void UpdateLatency();

    // --- Sound, on the audio thread.

    static constexpr int busStride = 8, slotCount = 128;

    // Channel c of bus b is pointer busStride * b + c. Pointers may be null and may repeat; inputs are only
    // read. Without `replacing` the result is added to the outputs. A block of no frames only takes over
    // changed parameters. While the plug-in is set up anew the result is silence.
    void ProcessAudio(const float* const* inputs, float* const* outputs, int frames,
                      bool replacing) noexcept {
        ProcessAudio(BlockScope(*this), inputs, outputs, frames, replacing);
    }
    // For whoever has the scope already.
    void ProcessAudio(const BlockScope& scope, const float* const* inputs, float* const* outputs, int frames,
                      bool replacing) noexcept;

    void SetBypass(bool on) {
        if (bypassed.exchange(on) != on) NeedUpdateEditor(EditorChange::Bypass);
    }
    bool IsBypassed() const { return bypassed; }

    struct TransportInfo {
        double tempo = 120, songPosition = -1, barStart = -1; // quarter notes; -1 while nothing plays
        int32_t timeSignatureNumerator = -1, timeSignatureDenominator = -1;
    };
    TransportInfo GetTransportInfo() const;

    void SendMIDIEvent(int time, const uint8_t* message) override;

    // The linear gain that the compensation applies at the moment. Any thread.
    double GetMeasuredGain() const { return measuredGain; }
    // Changes the parameter of the output gain by a linear factor. False when there is none.
    virtual bool ApplyGainCorrection(double /*factor*/) { return false; }

    // --- Parameters: the host's list, which is complete before others know the plug-in, and behind it
    // temporary ones. These come and go while sound runs; macros and MIDI move them like all others. Whoever
    // reaches one holds the processing lock meanwhile, so that it cannot go.

    void AddAutomationAdapter(std::shared_ptr<AutomationAdapter> adapter);
    // After adapters were added or removed: sorts them by tag and gives each its place.
    void RenumberAutomationAdapters();
    void DestroyTemporaryAutomationAdapters();
    // Under the settings lock when there may be temporary ones.
    const std::vector<std::shared_ptr<AutomationAdapter>>& GetAutomationAdapters() const { return adapters; }

    int GetParameterCount() const override { return int(hostParameters.size()); }
    void SetParameter(int index, double position, Notify notify = Notify::Dependents) override;
    void SetParameterIfChanged(int index, double position, Notify notify = Notify::Dependents) override;
    double GetParameter(int index) const override;
    EkString GetParameterName(int index) const override;
    EkString GetParameterID(int index) const override;
    EkString GetParameterValueName(int index) const override;
    EkString GetParameterValueNameFrom01(int index, double position) const override;
    double ParseParameterValueName(int index, std::u16string_view text) const override;
    EkString GetParameterUnitsName(int index) const override;
    EkPluginParameter::Type GetParameterType(int index) const override;
    double GetParameterDefaultValue(int index) const override;

    int FindParameterByName(std::u16string_view id) const override {
        return GetParameterNames()->FindOld(id);
    }
    int FindParameterByOldName(std::u16string_view id, EkString* currentID = nullptr) const override;

    virtual void SendAutomation(int index, double position);
    // Around the values that are sent while the user holds a control, so that the host leaves the parameter
    // to him. With the GUI held. What is still open when the editor closes ends by itself.
    virtual void BeginEdit(int index);
    virtual void EndEdit(int index);

    // For controls, which edit records in place. The index in the host's list, which EditorLink::Changed
    // gives, too; -1 for a record that isn't there.
    int FindParameter(const EkPluginParameter& record);
    // After each such edit: its module, the editor and the host hear of it.
    virtual void OnRecordEdited(const EkPluginParameter& record);

    void SendAllParametersToHost();

    // The next block takes over all changes without a ramp.
    void SkipInterpolation() { skipInterpolation = true; }

    // --- State and configuration.

    // The whole state, both ways. Derived classes store their own part and then call this one.
    virtual void Store(const EkStoreContext& context);
    // The state that new instances start with. False when the user has set none.
    void SetDefaultSettingsToCurrent();
    bool LoadDefaultSettings();
    // While no blocks come: takes over the parameters that were set since.
    void ApplyChangesWhenIdle();
    // No block has come for a while.
    bool IsIdle() const;

    // What the user prefers: one document for this product and one for all plug-ins of the maker. Both are
    // read afresh each time, since other instances and hosts change them too. What cannot be read counts as
    // empty; what cannot be written throws.
    EkXMLItem LoadGlobalConfiguration() const;
    EkXMLItem LoadPluginConfiguration() const;
    using ConfigurationChange = std::function<void(EkXMLItem& configuration)>;
    void EditGlobalConfiguration(const ConfigurationChange& change) const;
    void EditPluginConfiguration(const ConfigurationChange& change) const;

    bool GetSurround() const;
    void SetSurround(bool on) const;
    bool GetConfirmationEnabled() const;
    void SetConfirmationEnabled(bool on) const;
    // The present mode when none is stored.
    bool LoadTabletMode(bool present) const;
    void SaveTabletMode(bool on) const;
    EkEditorMode GetEditorMode() const;
    void SetEditorMode(EkEditorMode mode) const;
    // Of the editor, in pixels; 0, 0 when the user has set none.
    EkPoint GetDefaultSize() const;
    void SetDefaultSize(EkPoint size) const;
    void SetDefaultSizeToCurrent() const;
    void ResetDefaultSize() const;
    EkEditorMode defaultEditorMode = EkEditorMode::Sliders;

    // --- Editor. Without a link there is none, and these answer false.

    bool CreateEditor();
    void PrepareEditorHolder();
    // When that throws there is no editor, and CreateEditor may try again.
    bool RecreateEditor();
    void DestroyEditor();
    bool ChangeEditorSize(EkPoint size);
    void SetEditorOpen(bool open);
    bool IsEditorOpen() const { return editorOpen; }

    // Marks what the editor has to show anew at its next tick. Any thread, no lock.
    void NeedUpdateEditor(AutomationAdapter& adapter);
    void NeedUpdateEditor(EditorChange what);

    // Every 50 ms, on the thread that holds the GUI: from the editor's timer, or from the module's worker
    // while there is no editor. Tells the editor what changed, fits a latency that has come to rest, and
    // takes over parameters while no blocks come.
    void Tick();

  protected:
    // What the next InitProcessing takes. Loading a state sets several of them inside one scope.
    Format requested;

    // --- The effect. Called with the locks that each one names.

    // All three: the effect takes the new format and allocates. GetLatency is asked afterwards.
    virtual void InitProcessing_LockedPart() {}
    // The latency that the parameters ask for, in samples at the engine's rate. Any thread.
    virtual int GetLatency() const { return 0; }
    // Processing: from the next block on the effect delays by so much.
    virtual void SetLatency(int /*samples*/) {}
    // Samples of tail at the engine's rate. Any thread.
    virtual int GetTail() const { return -1; }

    // Processing, on the audio thread: before and after each block of the host.
    virtual void PrepareBlock(int /*frames*/) {}
    virtual void PrepareForProcessingOnce(int /*frames*/) {}
    virtual void FinishBlock() {}
    // Processing: takes over what was changed. Before each Process, and from time to time while no blocks
    // come.
    virtual void ApplyPendingChanges() {}
    // One part of a block at the engine's rate. The effect writes all its channels; the inputs are never the
    // outputs. Slots that are not in use read silence.
    virtual void Process(const float* const* inputs, float* const* outputs, int frames) = 0;
    // Before each block: all but the first so many channels of Process have been silent for two seconds. True
    // when the effect leaves them out until the next call; otherwise it gets all.
    virtual bool LetChannelsRest(int sounding) { return sounding == format.engineChannels; }
    // All channels that pass by, because the mode leaves them out. They are already delayed.
    virtual void ProcessOutputChannels(float* const* /*samples*/, int /*count*/, int /*frames*/) {}
    // Where the output is cut off after oversampling; nowhere below 0.
    virtual double GetOutputClipLevel() const { return -1; }

    // Editor's thread, every 50 ms while the editor is open.
    virtual void ProcessUpdate() {}
    virtual void OnEditorDestroyed() {}
    // Whoever has a model with an editor listens to that from now on.
    void AttachEditors();

    // The longest parts that a block is cut into; set in PrepareBlock.
    int subBlockLimit = std::numeric_limits<int>::max();
    int smoothingSubBlock = 256; // while parameters ramp

  private:
    struct Blocks;  // the memory that sound runs through
    struct Fitting; // a delay that gets a new latency

    template <class Change> void Request(Change&& change);

    // What the call gives for a parameter's adapter and its index there; `none` when there is no parameter.
    template <class Result, class Call> Result Ask(int index, Result none, Call call) const;
    template <class Result, class Call> Result AskTemporary(int index, Result none, Call call) const;
    std::shared_ptr<const ParameterNames> GetParameterNames() const;
    const float* FindInput(const float* const* inputs, int bus, int channel) const;
    void FindSoundingChannels(const float* const* inputs, int frames);
    void ProcessBlock(const float* const* inputs, float* const* outputs, int frames, bool replacing);
    void ProcessPiece(const float* const* inputs, float* const* outputs, int start, int frames,
                      bool replacing, bool bypass);
    void PerformProcessing(int frames);
    void ProcessInParts(int frames, int length, bool ramps);
    int ToHostLatency(int engineLatency) const;
    bool HasLatencyRested();
    void TakeLatency(int latency, std::vector<Fitting>& fittings);

    // Ramps of the parameters that the host changed: once for each block, true when something ramps; after
    // each part but the last; and at the end.
    bool InterpolationPrepare(int frames);
    void InterpolationProcess(int frames);
    void InterpolationFinish();

    Format format;
    std::atomic<int> presentFactor{1}; // of the format, for other threads
    int filterLatency = 0;
    std::atomic<int> engineLatency{0}, totalLatency{0}, reportedLatency{0}; // samples; the first at its rate
    int reinitialisations = 0;                                              // nested scopes; under their lock
    std::atomic<bool> bypassed{false};
    std::atomic<double> measuredGain{1};
    std::unique_ptr<Blocks> blocks;

    using Clock = std::chrono::steady_clock;
    std::atomic<Clock::rep> lastBlock{0};
    std::atomic<std::thread::id> player; // who played it
    SoundGate gate;
    // What the ticks saw of a latency that has still to be fitted.
    bool latencyMoves = false;
    int askedLatency = 0;
    Clock::time_point latencyMoved, latencyAsked; // since when it moves, and since when it stands still

    struct HostParameter {
        AutomationAdapter* adapter;
        int index; // in the adapter
        bool operator==(const HostParameter&) const = default;
    };
    std::vector<std::shared_ptr<AutomationAdapter>> adapters;
    std::vector<HostParameter> hostParameters;      // read without a lock
    std::vector<HostParameter> temporaryParameters; // numbered on from there; under the processing lock
    std::shared_ptr<const ParameterNames> parameterNames = std::make_shared<ParameterNames>(); // of both
    mutable std::mutex parameterNamesLock; // held to copy or exchange the pointer

    // Positions of a smoothed parameter. Only the audio thread knows them.
    struct Ramp {
        HostParameter parameter;
        double position = 0; // that the sound is made with
        double target = 0;   // that the host had set when the block began
        double step = 0;     // for each frame; 0 when the parameter stands still
    };
    std::vector<Ramp> ramps;
    std::atomic<bool> skipInterpolation{true};

    void EndAllEdits();

    std::atomic<bool> editorOpen{false};
    std::vector<int> heldParameters;        // between BeginEdit and EndEdit
    std::atomic<uint32_t> editorChanges{0}; // bits by EditorChange
};
