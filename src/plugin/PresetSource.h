#pragma once

// Where presets come from, seen by the sound side. May be missing: then there are none.
class PresetSource {
  public:
    // Loads the preset before (-1) or after (+1) the current one. On the thread that drains the events.
    virtual void Step(int direction) = 0;
    // Loads a mixture of presets and says how many went into it; 0 when there was nothing to mix.
    virtual int SmartRandom() = 0;

  protected:
    ~PresetSource() = default;
};
