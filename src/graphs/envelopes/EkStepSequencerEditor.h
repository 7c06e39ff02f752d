#pragma once

#include "controls/EkAxisRenderer.h"
#include "dsp/EkSignalGenerator.h"
#include "graphs/EkBarGraph.h"
#include "graphs/EkGraphEditor.h"
#include "graphs/envelopes/EkStepSequence.h"
#include "gui/EkWindow.h"
#include "presets/EkPresetManager.h"

class EkButton;
class EkTracker;

// A window for steps: their number and values as bars, and those of a generator also have a shape each.
// Everything is changed in place, and OnChange posted. Whoever opened it calls RestoreSteps when it was
// closed with anything but OK.
class EkStepSequencerEditor : public EkWindow, public PresetOwner {
  public:
    // Edits a copy; see GetSteps.
    EkStepSequencerEditor(EkControl* owner, const EkStepSequence& sequence, const EkGraph::Range& range,
                          double base);
    // Edits the generator's settings, which its owner then updates.
    EkStepSequencerEditor(EkControl* owner, EkSignalGenerator& generator);
    ~EkStepSequencerEditor() override;

    const EkStepSequence& GetSteps() const { return own; }
    void RestoreSteps();
    // Others have changed the steps.
    void Actualise() override;
    void RandomizeValues();
    void RandomizeTypes();
    EkEvent<EkOnItemParams<const void*>> OnNumberChange; // the place of a value or a type; OnChange follows
    // A drag of bars begins (true) and ends.
    EkEvent<EkOnItemParams<bool>> OnEdit;

    void SavePreset(EkXMLItem& preset) override;
    void LoadPreset(EkXMLItem& preset) override;

  private:
    // Shows the shapes of a generator's steps in place of plain bars.
    class StepGraph final : public EkBarGraph {
      public:
        void Paint(const EkGraphEditor& editor, EkDrawer& drawer) override;
        const EkSignalGeneratorSettings* settings = nullptr;
    };

    EkStepSequencerEditor(EkControl* owner, EkString id, const EkStepSequence& sequence,
                          EkSignalGenerator* generator);
    void AddTypes();
    void ShowSteps();
    void Changed();
    // Several steps at once.
    void Replace(const std::function<void()>& change);

    EkStepSequence own;
    EkSignalGenerator* const generator;
    int32_t& count;
    const std::span<float> values;
    const std::span<uint8_t> types;
    // As they were when the window was opened.
    const int32_t savedCount;
    const std::vector<float> savedValues;
    const std::vector<uint8_t> savedTypes;

    EkAxisRendererList stepAxis;
    EkAxisRendererPercents valueAxis{-100, 100, 20};
    StepGraph graph;
    EkGraphEditor* editor = nullptr;
    EkTracker* countTracker = nullptr;
    std::vector<EkBitmap> typeIcons;
    EkPresetManager presets{*this, u"EkStepSequence"};
};
