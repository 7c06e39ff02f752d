#pragma once

#include "dsp/EkEqualizerBase.h"
#include "foundation/EkLock.h"
#include "foundation/Handover.h"

// An equaliser that sounds. Its filters are designed aside and taken by the audio thread at its next block.
class EkEqualizerProcessor : public EkEqualizerBase {
  public:
    // Held by whoever changes the model, or reads it while others may change it. Never by the audio thread.
    EkLock lock;

    void SetProcessingFormat(double sampleRate);
    void SetModel(const EkEqualizerBase& model);
    // After every change of the model.
    void UpdateFilters();

    // What the filters remember of two channels.
    struct State {
        EkIIRFilter bands[BandCount][1 + BandPoint::MaximumHarmonics];
        EkHighOrderFilter::States highPass, lowPass;
    };
    // On the audio thread: takes new filters. Then come all channels of the block, in place.
    void BeginBlock() { current = &filters.Take(); }
    void Process(State& state, float* const channels[2], int frames) const;

  private:
    double sampleRate = 44100;
    Handover<EqualizerFilters> filters;
    const EqualizerFilters* current = &filters.Take();
};
