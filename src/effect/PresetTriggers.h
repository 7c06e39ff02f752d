#pragma once

#include "plugin/EkPluginParameter.h"

// Two host parameters and a MIDI controller that step through the presets. A step is -1 or 1, 0 for none.
class PresetTriggers {
  public:
    PresetTriggers();

    // --- Under the processing lock.

    // Whether a parameter has risen since the last block.
    int TakeStepBack() { return -previous.TakeRise(); }
    int TakeStepForward() { return next.TakeRise(); }
    // Channels are 1..16, values 0..1.
    int OnMessage(int channel, int number, double value);
    int OnNote(int channel, bool on) const;
    // Sets both parameters, without a step.
    void SetPositions(double back, double forward);

    struct Trigger {
        EkPluginParameter parameter;
        double last = 0;
        int TakeRise();
    };
    Trigger previous, next;

    // The controller: below a third of its way it steps back, above two thirds forward.
    bool enabled = false;
    int32_t controller = 0, channel = 0; // 0..131; 1..16, 0: any

  private:
    bool Hears(int messageChannel, int number) const;

    double last = 0.5;
};
