#pragma once

#include "dsp/EkEqualizerProcessor.h"
#include "graphs/EkGraph.h"

// What an equaliser does to each frequency, in dB.
class EqShapeGraph : public EkGraph {
  public:
    explicit EqShapeGraph(EkEqualizerProcessor& equalizer) : equalizer(equalizer) { enabled = false; }

    double highest = EkEqualizerBase::HighestGain; // dB that are shown, both ways
    bool isThick = false;

    Range GetRange() const override;
    void Paint(const EkGraphEditor& editor, EkDrawer& drawer) override;

  private:
    EkEqualizerProcessor& equalizer;
};
