#pragma once

#include "effect/EkMIDIController.h"
#include "effect/EkMultiParameter.h"
#include "effect/PresetTriggers.h"
#include "plugin/EkAudioPlugin.h"
#include "plugin/EkPlugin.h"

// What every effect of the maker has around it: MIDI and macros that move its parameters, and presets.
class EkAudioEffectPluginToAudioPluginAdapter : public EkAudioPlugin {
  public:
    MIDIControllers midiControllers;
    EkMultiParameter macros[LimiterSettings::MacroCount];
    PresetTriggers presetTriggers;

  protected:
    explicit EkAudioEffectPluginToAudioPluginAdapter(EkPluginSurroundings surroundings);

    void PrepareBlock(int frames) override;

    // Makes a host parameter of a record that belongs to the plug-in itself. `onChange` is called on any
    // thread, so it leaves a mark, no more.
    AutomationAdapter& AddParameter(EkPluginParameter& record, std::function<void()> onChange = {},
                                    const EkString& groupPrefix = {});
    // Those of this class.
    void AddControllerParameters();

    // The longest part of a block that the effect takes, and while a macro moves.
    int effectBlockSize = std::numeric_limits<int>::max();
    int32_t smoothingBlockSize = 32;
    EkEffectContext effectContext;
};
