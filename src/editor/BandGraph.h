#pragma once

#include "controls/EkAxisRenderer.h"
#include "effect/EkHarvonelAudioEffectPlugin.h"
#include "graphics/EkBitmap.h"
#include "graphs/EkGraphIntervals.h"

class EkControl;
class EkGraphEditor;

// The bands between their crossovers, with their input gains or panoramas, and labels that mute them, play
// them alone or bypass them.
class BandGraph final : public EkGraphIntervals {
  public:
    explicit BandGraph(EkHarvonelAudioEffectPlugin& plugin);
    ~BandGraph() override;

    // In the editor's "top" area.
    EkGraphEditor& CreateEditor(EkControl& parent);
    // After bands, mutes or panorama mode have changed, whoever did it.
    void Rebuild();
    void StoreHelp(EkXMLItem& element) const override;
    void OnViewChanged(EkGraphEditor& editor) override;

  private:
    using Plugin = EkHarvonelAudioEffectPlugin;
    // What was shown last: only another one needs other intervals.
    struct Shape {
        int count = 0;
        bool panorama = false;
        std::array<bool, Plugin::MaximumBands> muted{};
        bool operator==(const Shape&) const = default;
    };
    Shape GetShape() const;
    void SetLeftAxis(EkGraphEditor& editor);    // of what is edited
    void LoadPictures(const EkControl& editor); // as large as its style wants them
    enum BandLabel { MuteLabel, SoloLabel, BypassLabel };
    void OnDrag(const EkOnItemParams<bool>& edit);
    void Hold(const EkPluginParameter& record);
    void ClickLabel(int band, int label);
    // At a point of the editor.
    void ShowMenu(EkPoint at);
    // `place`: 0..1 between the lowest and the highest frequency.
    void Execute(int command, int band, double place);

    Plugin& plugin;
    EkBitmap pictures[6]; // of the labels, each off and on
    EkPoint pictureScale; // that they were loaded for, in percents
    Shape shown;
    bool isDragged = false;
    std::vector<int> heldParameters; // of the host, that the drag has moved
    EkAxisRendererFrequencyLog frequencies{LimiterBands::LowestLimit, LimiterBands::HighestLimit};
    EkAxisRendererVolumedBValues levels{-24, 24, 12};
    EkAxisRendererPercents panoramas{-100, 100, 50};
};
