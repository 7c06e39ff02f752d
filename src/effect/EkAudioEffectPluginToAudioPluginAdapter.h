#pragma once

#include "effect/EkMIDIController.h"
#include "effect/EkMultiParameter.h"
#include "effect/PresetTriggers.h"
#include "foundation/EkEvent.h"
#include "plugin/EkAudioPlugin.h"
#include "plugin/EkPluginHost.h"

#include <thread>

// What every effect of the maker has around it: MIDI and macros that move its parameters, and presets. A
// derived class that adds handlers calls Unbind in its destructor.
class EkAudioEffectPluginToAudioPluginAdapter : public EkAudioPlugin, public EkEventTarget {
  public:
    static constexpr int MacroCount = 4;

    MIDIControllers midiControllers{*this};
    EkMultiParameter macros[MacroCount] = {{*this, processingLock, 0},
                                           {*this, processingLock, 1},
                                           {*this, processingLock, 2},
                                           {*this, processingLock, 3}};
    PresetTriggers presetTriggers;
    bool midiLearns = false; // the editor wants to hear which messages come

    // The longest part of a block while a macro moves, in frames of the host: shorter ones follow automation
    // more closely.
    static constexpr int32_t LongestSmoothingBlock = 2048;
    int32_t GetSmoothingBlock() const { return LoadShared(smoothingBlockSize); }
    void SetSmoothingBlock(int32_t frames) {
        StoreShared(smoothingBlockSize, std::clamp<int32_t>(frames, 1, LongestSmoothingBlock));
    }

    void SendAutomation(int index, double position) override;
    void BeginEdit(int index) override;
    // Those macros that the user has named.
    void GenerateRandomSettingsForMultiParameters(double amount);

    void ProcessNote(const EkNoteEvent& event) override;
    void ProcessAftertouch(int time, double position, int channel, int note, double value) override;
    void ProcessPitchBend(int time, double position, int channel, double value) override;
    bool ProcessMIDIController(int time, double position, int channel, int controller, double value) override;

  protected:
    explicit EkAudioEffectPluginToAudioPluginAdapter(EkPluginSurroundings surroundings);

    void PrepareBlock(int frames) override;
    void PrepareForProcessingOnce(int frames) override;
    // Overrides call it first.
    void ApplyPendingChanges() override;
    // At the end of each part of a block: where macros that travel stand for the next one.
    void AdvanceMacros(int frames);
    // Before the state is read: the next block moves what moved macros move. Only when none comes, this does.
    void FinishMacros();
    // Settings lock. Parameters that macros move stay where they are.
    void LoadMacros(const std::array<MacroSettings, MacroCount>& settings);

    // Makes parameters of an engine's records and listens to what else it has to say. The adapter of each
    // lasting record, null for those without one.
    std::vector<AutomationAdapter*> AddModule(EkPluginHost& module, const EkString& groupPrefix);
    // Makes a host parameter of a record that belongs to the plug-in itself. `onChange` is called on any
    // thread, so it leaves a mark, no more.
    AutomationAdapter& AddParameter(EkPluginParameter& record, std::function<void()> onChange = {},
                                    const EkString& groupPrefix = {});
    // Those of this class.
    void AddControllerParameters();
    // Gives the plug-in so many input buses and one output bus, all of them stereo or, when the user has
    // switched surround on, of eight channels. All but the first bus are side chains.
    void CreateChannelNames(int buses);

    // The longest part of a block that all modules take.
    int effectBlockSize = std::numeric_limits<int>::max();

  private:
    void HearMessage(int channel, int number, double value);
    void StepPreset(int direction);
    void MarkMacro(int index);
    void Learn(int parameter, double position);
    bool IsMacroLearning() const;
    // The modules have other temporary parameters: takes these, and whatever moves parameters finds its own
    // by their names again.
    void ActualiseParameterLinks();
    void UpdateEffectBlockSize();

    struct Module {
        EkPluginHost* owner;
        EkString groupPrefix;
    };
    std::vector<Module> modules;
    int32_t smoothingBlockSize = 32;
    bool hasTemporaryParameters = false;        // any of them, once
    std::atomic<uint32_t> movedMacros{0};       // bit n: macro n has still to move its parameters
    std::atomic<std::thread::id> macrosThread;  // that moves them now
    AutomationAdapter* macroValues[MacroCount]; // in the host's list

    // From the audio thread.
    EkEvent<EkOnNumbersParams> onPresetStep, onMoveByMIDI, onMIDIHeard, onNoteHeard;
};
