#pragma once

#include "dsp/EkEqualizerBase.h"
#include "graphs/EkGraph.h"

class EkEqualizerEditor;

// What an equaliser does to each frequency, in dB.
class EqShapeGraph : public EkGraph {
  public:
    explicit EqShapeGraph(const EkEqualizerEditor& owner) : owner(owner) { enabled = false; }

    double highest = EkEqualizerBase::HighestGain; // dB that are shown, both ways
    bool isThick = false;

    Range GetRange() const override;
    void Paint(const EkGraphEditor& editor, EkDrawer& drawer) override;

  private:
    const EkEqualizerEditor& owner;
};
