#pragma once

#include "host/HostBridge.h"

#include <pluginterfaces/fst/fst.h>

// A VST 2.4 effect: a record that the host calls, with one plug-in object behind it. The host ends it with
// effClose.
class EkAudioPluginVSTAdapter final : private HostBridge::Host {
  public:
    static constexpr int identifier = CCONST('H', 'v', 'B', 'r'); // projects store it

    // `version` is what the host says of itself.
    EkAudioPluginVSTAdapter(audioMasterCallback host, int version, std::unique_ptr<EkAudioPlugin> plugin,
                            std::unique_ptr<EditorHolder> editor = nullptr);

    AEffect* GetRecord() { return &record; }

  private:
    // Hosts see this much of the record; the header stops short of its end.
    struct Record : AEffect {
        char reserved[56];
    };

    t_fstPtrInt Dispatch(int opcode, int index, t_fstPtrInt value, void* pointer, float number);
    // Nothing for other calls. The host may have ended the instance when it returns.
    std::optional<t_fstPtrInt> DispatchEditor(int opcode, int index, t_fstPtrInt value, void* pointer);
    void Process(float** inputs, float** outputs, int frames, bool replacing);
    void Resume();
    void ReceiveEvents(const VstEvents& events);
    void SendEvents();
    bool GetPin(const EkList<EkString>& channels, int index, VstPinProperties& pin) const;
    bool SetArrangement(const VstSpeakerArrangement* input, const VstSpeakerArrangement* output);
    int CanDo(std::string_view what) const;

    t_fstPtrInt Call(int opcode, int index = 0, t_fstPtrInt value = 0, void* pointer = nullptr,
                     float number = 0) {
        return host(&record, opcode, index, value, pointer, number);
    }
    void ShowLatency();
    void ParameterEdited(int32_t id, double position, bool isHeld) override;
    void LatencyChanged() override;
    bool ResizeEditor(EkPoint size) override;

    const audioMasterCallback host;
    HostBridge bridge;
    EkAudioPlugin& plugin;
    Record record{};
    int blockSize = 1024;
    EkSharedBuffer chunk; // the host reads it until it asks for the next one
    ERect editorRect{};   // likewise
};

// Null when the host or the plug-in does not work.
AEffect* CreateVstPlugin(audioMasterCallback host);
