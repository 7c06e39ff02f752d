#include "graphs/equalizer/EkEqualizerEditor.h"

#include "graphs/equalizer/EkBandWindow.h"
#include "io/EkResourceSet.h"
#include "values/EkUnit.h"

EkEqualizerEditor::EkEqualizerEditor(EkControl* parent, EkString id, EkEqualizerProcessor& equalizer,
                                     EkEqualizerAutomation& automation, const EkResourceSet* resources,
                                     ValueRow kind)
    : EkGraphEditor(parent, std::move(id)), equalizer(equalizer), automation(automation), kind(kind) {
    static constexpr std::u16string_view names[typeCount] = {u"eqpeak",     u"eqlowshelf", u"eqhighshelf",
                                                             u"eqlowpass",  u"eqhighpass", u"eqlowpass",
                                                             u"eqhighpass", u"eqbandpass", u"eqnotch"};
    for (int i = 0; i < typeCount; ++i)
        if (resources && resources->HasResource(names[i]))
            typePictures[i].LoadFromResource(resources->GetResource(names[i]));

    using Model = EkEqualizerBase;
    SetAxis(BottomAxis, {Model::LowestX, Model::HighestX, &frequencies, FormatLogFrequency});
    SetAxis(LeftAxis, {-Model::HighestGain, Model::HighestGain, &levels, FormatDecibels});
    if (const EkEqualizerBase model = GetModel(); model.areas) {
        EkXMLItem copy;
        areas.Store({false, copy.Copy(*model.areas)});
    }
    for (EkGraph* const graph : std::initializer_list<EkGraph*>{&bands, &listening, &response, &areas})
        AddGraph(*graph);
}

EkEqualizerEditor::~EkEqualizerEditor() { EndDrag(); } // or one band would be heard for ever

double EkEqualizerEditor::GetSampleRate() const {
    const EkAudioPlugin* const plugin = automation.GetOwner();
    return plugin ? plugin->GetFormat().engineRate : 44100;
}

void EkEqualizerEditor::ShowBandWindow(int band) {
    window = std::make_unique<EkBandWindow>(*this, band, kind);
    window->ShowModeless(this);
}

void EkEqualizerEditor::EditBand(int band, const std::function<void(BandPoint&)>& change) {
    {
        const EkSynchronizerGuard guard(equalizer.lock);
        BandPoint& edited = equalizer.bands[band];
        change(edited);
        edited.Clamp();
        equalizer.UpdateFilters();
    }
    automation.PublishChangedValues(band, 0, EkEqualizerAutomation::KindCount - 1);
    Actualise();
    PostChangeEvent();
}

void EkEqualizerEditor::HoldParameters(int band, std::initializer_list<Parameter> parameters, bool isHeld) {
    EkAudioPlugin* const plugin = automation.GetOwner();
    if (!plugin) return;
    for (const Parameter parameter : parameters) {
        const int index = automation.GetFirstIndex() + band * EkEqualizerAutomation::KindCount + parameter;
        isHeld ? plugin->BeginEdit(index) : plugin->EndEdit(index);
    }
}

void EkEqualizerEditor::Actualise() {
    if (window) window->Actualise();
    EkGraphEditor::Actualise();
}
