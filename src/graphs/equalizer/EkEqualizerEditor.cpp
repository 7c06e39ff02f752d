/*
 * Shows an equaliser's bands, cuts and response in one graph and carries edits to the processor.
 * Bound controls and cut lines work on `shown`, a copy; edits reach the real model through
 * EditModel, which locks it, rebuilds the filters, fetches the copy again and posts the change.
 * EditBand adds clamping and tells the automation, and HoldParameters brackets such values for the
 * host while something is held.
 */
#include "graphs/equalizer/EkEqualizerEditor.h"

#include "graphs/equalizer/EkBandWindow.h"
#include "io/EkResourceSet.h"
#include "values/EkUnit.h"

EkEqualizerEditor::EkEqualizerEditor(EkControl* parent, EkString id, EkEqualizerProcessor& equalizer,
                                     EkEqualizerAutomation& automation, const EkResourceSet* resources,
                                     ValueRow kind)
    : EkGraphEditor(parent, std::move(id)), equalizer(equalizer), automation(automation), kind(kind) {
    // In the order of EkFilterType, whose value is the index in GetTypePicture. Entries 3 and 5
    // share a picture, as do 4 and 6. A type without a resource gets none loaded.
    static constexpr std::u16string_view names[typeCount] = {u"eqpeak",     u"eqlowshelf", u"eqhighshelf",
                                                             u"eqlowpass",  u"eqhighpass", u"eqlowpass",
                                                             u"eqhighpass", u"eqbandpass", u"eqnotch"};
    for (int i = 0; i < typeCount; ++i)
        if (resources && resources->HasResource(names[i]))
            typePictures[i].LoadFromResource(resources->GetResource(names[i]));

    using Model = EkEqualizerBase;
    SetAxis(BottomAxis, {Model::LowestX, Model::HighestX, &frequencies, FormatLogFrequency});
    SetAxis(LeftAxis, {-Model::HighestGain, Model::HighestGain, &levels, FormatDecibels});
    shown = GetModel();
    if (shown.areas) {
        EkXMLItem copy;
        areas.Store({false, copy.Copy(*shown.areas)});
    }
    // The line is bound to a number inside `shown`, so `shown` may be assigned to but has to stay
    // at its address. The handler carries just this edge to the model and leaves alone what others
    // have changed there.
    const auto bindLine = [this](EkLineGraphVertical& line, double EkEqualizerBase::*edge) {
        line.Bind(&(shown.*edge));
        line.OnChange.AddHandler(*this, [=, this] {
            EditModel([=, this](EkEqualizerBase& model) { model.*edge = shown.*edge; });
        });
    };
    bindLine(highPass, &EkEqualizerBase::highPass);
    bindLine(lowPass, &EkEqualizerBase::lowPass);
    for (EkGraph* const graph :
         std::initializer_list<EkGraph*>{&bands, &highPass, &lowPass, &listening, &response, &areas})
        AddGraph(*graph);
}

EkEqualizerEditor::~EkEqualizerEditor() { EndDrag(); } // or one band would be heard for ever

double EkEqualizerEditor::GetSampleRate() const {
    const EkAudioPlugin* const plugin = automation.GetOwner();
    return plugin ? plugin->GetFormat().engineRate : 44100;
}

void EkEqualizerEditor::ShowBandWindow(int band) {
    // Replaces an earlier window, so the editor owns one band window at most.
    window = std::make_unique<EkBandWindow>(*this, band, kind);
    window->ShowModeless(this);
}

void EkEqualizerEditor::EditModel(const std::function<void(EkEqualizerBase&)>& change) {
    {
        // The lock covers the change and the filters made from it, so whoever else takes it
        // doesn't find one without the other. It ends before Actualise, whose GetModel locks
        // again.
        const EkSynchronizerGuard guard(equalizer.lock);
        change(equalizer);
        equalizer.UpdateFilters();
    }
    Actualise();
    PostChangeEvent();
}

void EkEqualizerEditor::EditBand(int band, const std::function<void(BandPoint&)>& change) {
    EditModel([&](EkEqualizerBase& model) {
        change(model.bands[band]);
        // Callers may overshoot, as the wheel does when it adds to q; the limits are kept here.
        model.bands[band].Clamp();
    });
    automation.PublishChangedValues(band, 0, EkEqualizerAutomation::KindCount - 1);
}

void EkEqualizerEditor::StoreBand(int band, const EkStoreContext& context) {
    // Loading goes into a copy first, so an exception leaves the band as it was.
    BandPoint copy = GetModel().bands[band];
    copy.Store(context);
    if (!context.saving) EditBand(band, [&](BandPoint& changed) { changed = copy; });
}

void EkEqualizerEditor::HoldParameters(int band, std::initializer_list<Parameter> parameters, bool isHeld) {
    EkAudioPlugin* const plugin = automation.GetOwner();
    if (!plugin) return;
    for (const Parameter parameter : parameters) {
        // Parameters lie band after band: with a first index of 10 and 5 kinds, kind 1 of band 2
        // would be 10 + 2 * 5 + 1 = 21.
        const int index = automation.GetFirstIndex() + band * EkEqualizerAutomation::KindCount + parameter;
        isHeld ? plugin->BeginEdit(index) : plugin->EndEdit(index);
    }
}

void EkEqualizerEditor::Bind(EkControl& control, int band, Use use) {
    boundControls.push_back({control, band, use});
    ShowBoundControls();
}

void EkEqualizerEditor::BindIndicator(EkControlContent& control, int band) {
    indicators[band] = control;
    ShowBoundControls();
}

void EkEqualizerEditor::ShowBoundControls() {
    for (int i = 0; i < EkEqualizerBase::BandCount; ++i)
        if (indicators[i])
            indicators[i]->SetContent(EkContentDataRef::ConstructImage(&GetTypePicture(shown.bands[i].type)));
    for (const auto& [control, index, use] : boundControls) {
        // An entry whose control has gone stays in the list and is skipped.
        if (!control) continue;
        const BandPoint& band = shown.bands[index];
        const auto uses = GetFilterTypeUses(band.type);
        control->SetEnabled(band.enabled &&
                            (use == Use::Band || (use == Use::Gain ? uses.gain : uses.quality)));
        control->Actualise();
    }
}

void EkEqualizerEditor::Actualise() {
    // Comes first, because the bound controls and cut lines read their numbers from `shown`.
    shown = GetModel();
    ShowBoundControls();
    if (window) window->Actualise();
    EkGraphEditor::Actualise();
}
