#pragma once

#include "foundation/EkList.h"
#include "foundation/EkLock.h"
#include "plugin/EkPluginParameter.h"
#include "plugin/EkServiceArguments.h"

#include <atomic>

class EkXMLItem;

// A model of a module that is no single number, such as a signal generator.
struct EkPluginSpecialParameter {
    enum Type : int32_t { Generator, HarmonicsGenerator, ADSR, Envelope, EnvelopeGraph, Adapter };

    Type type = Generator;
    EkString name, group, section;
    void* model = nullptr; // EkSignalGenerator, EkADSR, EkEnvelope or an AutomationAdapter
    PresetSource* presets = nullptr;
    int32_t tag = 0;
    int32_t randomDivisor = 1; // randomising changes it once in so many times
};

// What a module publishes of itself. The host side reads and writes the records in place.
struct EkPluginInfo {
    enum Flag : uint32_t {
        WantsTransport = 1 << 6,         // tempo and song position
        HasTemporaryParameters = 1 << 7, // the second pair of lists below counts
        PublishesGains = 1 << 9,
        // How the parameter panel is divided.
        OwnContainer = 1 << 2,
        SplitLayout = 1 << 3,
        DockedRight = 1 << 4,
        LeftColumn = 1 << 5,
    };

    uint32_t flags = 1 << 1 | LeftColumn;
    std::span<EkPluginParameter> parameters;
    std::span<EkPluginSpecialParameter> specialParameters;
    EkList<EkPluginParameter*> temporaryParameters;
    EkList<EkPluginSpecialParameter*> temporarySpecialParameters;
    int32_t maximumBlock = std::numeric_limits<int32_t>::max(); // frames of one Process call
    double gains[8] = {1, 1, 1, 1, 1, 1, 1, 1};                 // the module's own gains, for each channel
    double levels[8] = {-1, -1, -1, -1, -1, -1, -1, -1};        // that its detector has heard; -1: none
};

// An effect module: an engine with parameters that lives behind one interface function and is driven by
// numbered commands, or by its operations directly.
class EkPlugin : public EkObject {
  public:
    enum Command : int32_t {
        AttachHostCommand = 0, // host, its EkServiceFunction -> the module
        DestroyCommand = 1,
        GetInfoCommand = 2, // -> EkPluginInfo*
        InitializeCommand = 3,
        ParameterChangedCommand = 4, // index
        AttachPanelCommand = 5,      // panel
        DetachPanelCommand = 6,      // panel
        GetInstanceCommand = 7,      // -> the module
        SaveSettingsCommand = 11,    // EkXMLItem*
        LoadSettingsCommand = 12,    // EkXMLItem*
        HostCommand13 = 13,
        QueryValueCommand = 14, // pointer -> the answer
        RandomizeCommand = 15,  // double*
        HostCommand20 = 20,     // two values
    };

    EkPlugin() = default;

    // The answer to a command, -1 for one that is not known.
    virtual intptr_t Dispatch(int32_t command, EkServiceArguments& arguments);
    virtual EkPlugin* AttachHost(void* host, EkServiceFunction callback);
    virtual void Initialize() {}

    // Told of every change, on whichever thread makes it, audio included: leave a mark, no more.
    virtual void OnParameterChange(int /*index*/) {}
    // Derives everything that the sound needs from the parameters.
    virtual void UpdateFromParameters() {}
    virtual void ResetParameterSmoothing();

    virtual void OnPanelAttached(void* /*panel*/) {}
    virtual void OnPanelDetached(void* /*panel*/) {}

    // All records as attributes of the element, then StoreSettings. Loading takes the parameter lock.
    virtual void SaveSettings(EkXMLItem& element);
    virtual void LoadSettings(EkXMLItem& element);
    // What the module stores besides its records.
    virtual void StoreSettings(const EkStoreContext& /*context*/) {}
    virtual void OnSettingsLoaded() {}
    // The records from this one up to the next group.
    virtual void SaveParameterGroup(int first, EkXMLItem& element);
    virtual void LoadParameterGroup(int first, EkXMLItem& element);

    // The caller holds the plug-in's locks. An amount of 1 draws everything afresh.
    virtual void GenerateRandomSettings(double amount);
    virtual void RandomizeSpecialParameters();
    virtual void RandomizeParameterPresets();

    // Commands whose meaning is up to the module.
    virtual void OnHostCommand13() {}
    virtual intptr_t QueryHostValue(void* /*value*/) { return -1; }
    virtual intptr_t OnHostCommand20(intptr_t /*first*/, intptr_t /*second*/) { return -1; }

    // A change of the parameters waits for the next block; whoever finds the mark takes it and recomputes.
    void MarkChanged() { changed.store(true, std::memory_order_release); }
    void ApplyPendingChanges() {
        if (changed.load(std::memory_order_relaxed) && changed.exchange(false)) UpdateFromParameters();
    }

    // Sent to whoever attached; -1 when nobody did.
    intptr_t CallHost(int32_t command, EkServiceArguments& arguments) {
        return CallService(hostCallback, host, command, arguments);
    }

    EkPluginInfo info;
    // Guards what is no single number. The plug-in around the module hands its processing lock in.
    EkSynchronizer* parameterLock = &ownLock;

  private:
    void StoreRecords(const EkStoreContext& settings);
    std::span<EkPluginParameter> GetGroup(int first) const;

    EkServiceFunction hostCallback = nullptr;
    void* host = nullptr;
    std::atomic<bool> changed{false};
    EkLock ownLock;
};

// An effect module that processes sound.
class EkAudioEffectPlugin : public EkPlugin {
  public:
    enum AudioCommand : int32_t {
        SetFormatCommand = 100, // channels, double* sample rate
        ProcessCommand = 101,   // unused, inputs, outputs, frames
        CanProcessCommand = 102,
        GetLatencyCommand = 103,
        AudioCommand104 = 104, // value
        QueryOptionCommand = 105,
        ProcessUpdateCommand = 106,
        AudioCommand107 = 107,
    };

    intptr_t Dispatch(int32_t command, EkServiceArguments& arguments) override;

    // Allocates what the format needs. Overrides call this one first.
    virtual void SetProcessingFormat(int channels, double rate) {
        channelCount = channels;
        sampleRate = rate;
    }
    // The same, and everything derived from it.
    void ApplyProcessingFormat(int channels, double rate);
    // All but the first so many of these channels rest from now on, and later go on where they stood.
    void SetSoundingChannels(int count) { channelCount = count; }

    // One block on the audio thread. Outputs may be the inputs.
    virtual void Process(const float* const* inputs, float* const* outputs, int frames) = 0;
    // Brings gains and levels in `info` up to date with the last block. The process command does so; whoever
    // calls Process directly does it when somebody looks, since working them out takes a while.
    virtual void PublishGains() {}
    // Displays and what changes slowly, on the thread of the editor.
    virtual void ProcessUpdate() {}
    virtual bool CanProcess() const { return true; }
    virtual int GetLatency() const { return 0; } // samples
    virtual int GetTail() const { return 0; }    // samples of tail
    // Up to the module.
    virtual void OnAudioCommand104(intptr_t /*value*/) {}
    virtual void OnAudioCommand107() {}

  protected:
    // The linear gain of a level parameter over a block, times a factor: start + step * frame. False when it
    // stands still.
    static bool GetGainRamp(EkPluginParameter& parameter, int frames, double factor, double& start,
                            double& step);
    void ApplyGain(EkPluginParameter& parameter, float* const* channels, int frames, double factor = 1);

    int channelCount = 0;  // that sound
    double sampleRate = 0; // 0 until there is a format
};

// The body of a module's interface function: a null instance first makes a new module. A command that fails
// gives -1, or null where a pointer is the answer.
template <class Module>
intptr_t RunPluginInterface(EkPlugin* instance, int32_t command, EkServiceArguments* arguments) {
    const bool givesPointer = command == EkPlugin::AttachHostCommand || command == EkPlugin::GetInfoCommand ||
                              command == EkPlugin::GetInstanceCommand;
    return Guarded("RunPluginInterface", intptr_t(givesPointer ? 0 : -1), [&] {
        if (!instance) instance = new Module;
        if (command == EkPlugin::GetInstanceCommand) return reinterpret_cast<intptr_t>(instance);
        EkServiceArguments none;
        return instance->Dispatch(command, arguments ? *arguments : none);
    });
}
using EkPluginInterfaceFunction = intptr_t (*)(EkPlugin* instance, int32_t command,
                                               EkServiceArguments* arguments);
