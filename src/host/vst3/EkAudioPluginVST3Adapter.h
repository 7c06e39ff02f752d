/*
 * Gives a VST 3 host one reference-counted object for all the interfaces it asks for, from sound
 * to parameters and state. The work is done by a HostBridge, which the object owns and which calls
 * back through HostBridge::Host when a parameter, the latency or the editor's size changes.
 * Controller calls and blocks may come from different threads; keptValues stands between them, and
 * handlerMutex guards the way back to the host. The host calls initialize before use and terminate
 * before its last release.
 */
#pragma once

#include "host/HostBridge.h"
#include "host/vst3/HostLoopCalls.h"
#include "host/vst3/KeptValues.h"

#include <pluginterfaces/vst/ivstaudioprocessor.h>
#include <pluginterfaces/vst/ivsteditcontroller.h>

// Only named, as EditorView.h itself includes this header.
class EditorView;

// A VST 3 component and its controller in one object, with one plug-in object behind it.
class EkAudioPluginVST3Adapter final : public Steinberg::Vst::IComponent,
                                       public Steinberg::Vst::IAudioProcessor,
                                       public Steinberg::Vst::IEditController,
                                       public Steinberg::Vst::IMidiMapping,
                                       public Steinberg::Vst::IProcessContextRequirements,
                                       private HostBridge::Host {
    using tresult = Steinberg::tresult;
    using int32 = Steinberg::int32;
    using uint32 = Steinberg::uint32;
    using ParamID = Steinberg::Vst::ParamID;
    using ParamValue = Steinberg::Vst::ParamValue;
    using Arrangement = Steinberg::Vst::SpeakerArrangement;

  public:
    // The context is what the host offers to all instances; it may be null.
    explicit EkAudioPluginVST3Adapter(std::unique_ptr<EkAudioPlugin> plugin,
                                      std::unique_ptr<EditorHolder> editor = nullptr,
                                      Steinberg::FUnknown* hostContext = nullptr);

    // Not counted: the view holds a reference to the adapter, and one back would keep both alive
    // for good. EditorView::Leave sets it to null before the view is deleted.
    EditorView* editorView = nullptr; // that has the editor

    tresult PLUGIN_API queryInterface(const Steinberg::TUID id, void** object) override;
    // The count starts at 1 for whoever made the object, so addRef is for further holders.
    uint32 PLUGIN_API addRef() override { return ++references; }
    uint32 PLUGIN_API release() override;

    // Component and controller.
    tresult PLUGIN_API initialize(Steinberg::FUnknown* context) override;
    // Lets go of everything that belongs to the host, and takes the editor out of its window. It
    // can be called without initialize.
    tresult PLUGIN_API terminate() override;
    tresult PLUGIN_API setState(Steinberg::IBStream* stream) override;
    // May block for a while, as kept values are waited for. The same goes for setActive when it
    // turns the plug-in on.
    tresult PLUGIN_API getState(Steinberg::IBStream* stream) override;

    tresult PLUGIN_API getControllerClassId(Steinberg::TUID id) override;
    tresult PLUGIN_API setIoMode(Steinberg::Vst::IoMode mode) override;
    int32 PLUGIN_API getBusCount(Steinberg::Vst::MediaType type,
                                 Steinberg::Vst::BusDirection direction) override;
    tresult PLUGIN_API getBusInfo(Steinberg::Vst::MediaType type, Steinberg::Vst::BusDirection direction,
                                  int32 index, Steinberg::Vst::BusInfo& info) override;
    tresult PLUGIN_API getRoutingInfo(Steinberg::Vst::RoutingInfo& input,
                                      Steinberg::Vst::RoutingInfo& output) override;
    tresult PLUGIN_API activateBus(Steinberg::Vst::MediaType type, Steinberg::Vst::BusDirection direction,
                                   int32 index, Steinberg::TBool state) override;
    tresult PLUGIN_API setActive(Steinberg::TBool state) override;

    // Succeeds only if both directions fit; there is no partial change.
    tresult PLUGIN_API setBusArrangements(Arrangement* inputs, int32 inputCount, Arrangement* outputs,
                                          int32 outputCount) override;
    tresult PLUGIN_API getBusArrangement(Steinberg::Vst::BusDirection direction, int32 index,
                                         Arrangement& arrangement) override;
    tresult PLUGIN_API canProcessSampleSize(int32 size) override;
    uint32 PLUGIN_API getLatencySamples() override;
    tresult PLUGIN_API setupProcessing(Steinberg::Vst::ProcessSetup& setup) override;
    tresult PLUGIN_API setProcessing(Steinberg::TBool state) override;
    // Returns kResultOk for each block of 32-bit samples, whatever the plug-in made of it.
    tresult PLUGIN_API process(Steinberg::Vst::ProcessData& data) override;
    uint32 PLUGIN_API getTailSamples() override;
    uint32 PLUGIN_API getProcessContextRequirements() override;

    tresult PLUGIN_API setComponentState(Steinberg::IBStream* stream) override;
    int32 PLUGIN_API getParameterCount() override;
    tresult PLUGIN_API getParameterInfo(int32 index, Steinberg::Vst::ParameterInfo& info) override;
    tresult PLUGIN_API getParamStringByValue(ParamID id, ParamValue value,
                                             Steinberg::Vst::String128 text) override;
    tresult PLUGIN_API getParamValueByString(ParamID id, Steinberg::Vst::TChar* text,
                                             ParamValue& value) override;
    ParamValue PLUGIN_API normalizedParamToPlain(ParamID id, ParamValue value) override;
    ParamValue PLUGIN_API plainParamToNormalized(ParamID id, ParamValue value) override;
    ParamValue PLUGIN_API getParamNormalized(ParamID id) override;
    // The value is read back at once, but reaches the plug-in later.
    tresult PLUGIN_API setParamNormalized(ParamID id, ParamValue value) override;
    tresult PLUGIN_API setComponentHandler(Steinberg::Vst::IComponentHandler* handler) override;
    Steinberg::IPlugView* PLUGIN_API createView(Steinberg::FIDString name) override;
    tresult PLUGIN_API getMidiControllerAssignment(int32 bus, Steinberg::int16 channel,
                                                   Steinberg::Vst::CtrlNumber controller,
                                                   ParamID& id) override;

  private:
    using HandlerReference = Steinberg::IPtr<Steinberg::Vst::IComponentHandler>;

    // The place in the list that the host sees, -1 for an unknown id.
    int GetIndex(ParamID id) const;
    // Does not check the index, which must be from 0 to getParameterCount() - 1.
    ParamID GetID(int index) const;
    int GetAudioBusCount(Steinberg::Vst::BusDirection direction) const;
    // Belongs before bridge.Process, and SendEvents after it, since the plug-in's notes come out
    // of the block.
    void TakeEvents(Steinberg::Vst::IEventList& events);
    void SendEvents(Steinberg::Vst::IEventList& events);
    // Sleeps while it waits, so it must not be called from process.
    void GiveKeptValues();
    HandlerReference GetHandler();
    void ParameterEdited(int32_t id, double position, bool isHeld) override;
    void EditBegun(int32_t id) override;
    void EditEnded(int32_t id) override;
    void LatencyChanged() override;
    bool ResizeEditor(EkPoint size) override;

    std::atomic<uint32> references{1};
    // Declared ahead of plugin, arrangements and keptValues: members are initialised in this
    // order, and each of those needs the ones before it.
    HostBridge bridge;
    EkAudioPlugin& plugin;
    bool initialized = false;
    // Indexed by BusDirection, where kInput is 0 and kOutput 1.
    Arrangement arrangements[2]; // of all input and of all output buses
    // By input bus: the main input is on and the side chain off until the host calls activateBus.
    bool inputActive[2] = {true, false};
    // Its slots go by GetIndex, not by id, because the ids have gaps.
    KeptValues keptValues;

    Steinberg::IPtr<Steinberg::FUnknown> hostContext;
    Steinberg::IPtr<HostLoopCalls> hostLoop; // from initialize to terminate, where there is one

    std::mutex handlerMutex; // the worker calls the handler too
    // Read it through GetHandler and change it through setComponentHandler, which both take the
    // lock. Null while the host has set none.
    HandlerReference handler;
};
