#pragma once

#include "controls/EkAxisRenderer.h"
#include "controls/ValueRows.h"
#include "graphs/EkAreasGraph.h"
#include "graphs/EkGraphEditor.h"
#include "graphs/EkLineGraph.h"
#include "graphs/equalizer/EkAutoListenGraph.h"
#include "graphs/equalizer/EkPullPointGraph.h"
#include "graphs/equalizer/EqShapeGraph.h"
#include "gui/EkControlContent.h"
#include "plugin/EkEqualizerAutomation.h"

class EkBandWindow;
class EkResourceSet;

// The bands of an equaliser in a graph, over its response, with lines for the cuts at both ends. A right
// click on a band opens all its settings.
//
// Everything is changed through EditBand, by whatever part of the editor. When others have changed the
// equaliser, its owner calls Actualise.
class EkEqualizerEditor : public EkGraphEditor {
  public:
    // Both outlive the editor. Pictures of the types come from the resources, if there are some.
    EkEqualizerEditor(EkControl* parent, EkString id, EkEqualizerProcessor& equalizer,
                      EkEqualizerAutomation& automation, const EkResourceSet* resources,
                      ValueRow kind = ValueRow::Tracker);
    ~EkEqualizerEditor() override;

    EkEqualizerProcessor& GetEqualizer() { return equalizer; }
    // As it is now.
    EkEqualizerBase GetModel() const {
        const EkSynchronizerGuard guard(equalizer.lock);
        return equalizer;
    }
    double GetSampleRate() const; // Hz
    void ShowBandWindow(int band);
    static constexpr int typeCount = 9;
    const EkBitmap& GetTypePicture(EkFilterType type) const { return typePictures[int(type)]; }

    using Parameter = EkEqualizerAutomation::Kind;
    // The host hears of those that have changed.
    void EditBand(int band, const std::function<void(BandPoint&)>& change);
    // Around the values that are sent while the user holds something.
    void HoldParameters(int band, std::initializer_list<Parameter> parameters, bool isHeld);
    // For clipboard and files.
    void StoreBand(int band, const EkStoreContext& context);

    // Controls beside the graph: enabled while their band is on and makes use of them, and shown anew when
    // others change it. They edit numbers of GetShownBand, which is a copy, and then call EditBand.
    enum class Use { Band, Gain, Quality };
    void Bind(EkControl& control, int band, Use use);
    // Shows a picture of the band's type.
    void BindIndicator(EkControlContent& control, int band);
    BandPoint& GetShownBand(int band) { return shown.bands[band]; }

    void Actualise() override;

  private:
    void EditModel(const std::function<void(EkEqualizerBase&)>& change);
    void ShowBoundControls();

    EkEqualizerProcessor& equalizer;
    EkEqualizerAutomation& automation;
    const ValueRow kind;
    EkBitmap typePictures[typeCount];

    EkAxisRendererFrequencyLog frequencies{EkEqualizerBase::LowestX, EkEqualizerBase::HighestX};
    EkAxisRendererVolumedBValues levels{-EkEqualizerBase::HighestGain, EkEqualizerBase::HighestGain, 6};
    EkEqualizerBase shown; // to bound controls and lines
    EkPullPointGraph bands{*this};
    EkLineGraphVerticalLogFrequency highPass, lowPass;
    EkAutoListenGraph listening{*this};
    EqShapeGraph response{*this};
    EkAreasGraph areas;
    struct BoundControl {
        EkControlPointer control;
        int band;
        Use use;
    };
    std::vector<BoundControl> boundControls;
    EkControlPointerTo<EkControlContent> indicators[EkEqualizerBase::BandCount];
    std::unique_ptr<EkBandWindow> window;
};
