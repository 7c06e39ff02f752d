/*
 * Joins band engines and a master into one plug-in. The constructor creates the engines, defines
 * the records of the plug-in itself and sets the first bands; AddBandParameters then puts
 * everything into the host's list. After that, changes of parameters leave marks from which a
 * later block derives what depends on them. While bands are linked, an edit of one engine's
 * parameter is repeated for the same record in the other bands in use.
 */
#include "effect/EkAudioEffectPluginToAudioPluginMultiBandAdapter.h"

#include "plugin/AutomationAdapter.h"
#include "values/EkUnit.h"

#include <cmath>

using MultiBand = EkAudioEffectPluginToAudioPluginMultiBandAdapter;

namespace {

EkString Numbered(std::u16string_view name, int index) {
    return EkString(name) + EkString::FromInteger(index + 1);
}

// The engine goes with its owner.
template <class Engine>
Engine* Create(std::unique_ptr<EkAudioEffectPluginHost>& owner, const EkString& name) {
    auto made = std::make_unique<Engine>();
    // Taken before the owner gets the engine, as the move empties the pointer.
    Engine* const engine = made.get();
    owner = std::make_unique<EkAudioEffectPluginHost>(std::move(made), name);
    return engine;
}

} // namespace

MultiBand::EkAudioEffectPluginToAudioPluginMultiBandAdapter(EkPluginSurroundings surroundings)
    : EkAudioEffectPluginToAudioPluginAdapter(std::move(surroundings)) {
    constexpr double highestGain = 24; // dB
    const auto defineGain = [](EkPluginParameter& record, const EkString& text) {
        DefineRealParameter(record, text, {}, {}, -highestGain, highestGain, 0, u"{+0.2} dB")
            .Set(EkPluginParameter::Randomisable, false);
    };
    defineGain(inputGain, u"Input gain");
    defineGain(outputGain, u"Output gain");
    defineGain(temporaryGain, u"Temporary gain");
    for (int i = 0; i < MaximumBands; ++i) {
        defineGain(bands[i].gain, Numbered(u"Band gain ", i));
        DefineRealParameter(bands[i].panorama, Numbered(u"Band panorama ", i), {}, {}, -1, 1, 0, {},
                            &EkUnits::Pan)
            .Set(EkPluginParameter::Randomisable, false);
    }
    for (int i = 0; i < MaximumBands - 1; ++i)
        DefineRealParameter(limits[i], Numbered(u"Band limit ", i), {}, {}, LimiterBands::LowestLimit,
                            LimiterBands::HighestLimit, LimiterBands::LowestLimit, {},
                            &EkUnits::Log10Frequency);

    name = u"Brantel";
    master = Create<EkLimiterAudioEffectPlugin>(masterModule, u"Saturation");
    for (Band& band : bands) band.engine = Create<EkDynamicsAudioEffectPlugin>(band.module, name);
    wantsTransport = masterModule->GetInfo().flags & EkPluginInfo::WantsTransport;
    // The audio thread only posts its wish; the filters are designed here, under the settings
    // lock.
    onLinearPhaseWanted.AddHandler(*this, [this] {
        EkSynchronizerGuard settings(settingsLock);
        DesignLinearPhase();
    });

    LimiterBands usual;
    // Without the key there are 3 bands. The number is clamped while it still has 64 bits, so a
    // huge one ends at MaximumBands instead of wrapping.
    usual.Reset(int(std::clamp<int64_t>(
        TextToInteger(LoadGlobalConfiguration().GetAttributeOrDefault(u"DefaultBandCount", u"3")), 1,
        MaximumBands)));
    SetBands(usual);
    // The middle band, counted from 0: 3 bands give 1, a single one gives 0.
    selectedBand = usual.count / 2;
}

// Handlers use members of this class, so they have to go before those do; the base destructor
// would come too late.
MultiBand::~EkAudioEffectPluginToAudioPluginMultiBandAdapter() { Unbind(); }

// Hosts know parameters by their place in the list, so changing the order of these calls would
// turn existing automation to other parameters. Engines of bands that are not in use are added
// too, which keeps the list independent of the band count.
void MultiBand::AddBandParameters() {
    AddParameter(inputGain);
    outputGainAdapter = &AddParameter(outputGain);
    AddParameter(temporaryGain);
    for (int i = 0; i < MaximumBands; ++i) gainAdapters[i] = &AddParameter(bands[i].gain);
    for (int i = 0; i < MaximumBands - 1; ++i)
        limitAdapters[i] = &AddParameter(limits[i], [this] { Mark(LimitsMark); });
    AddModule(*masterModule, {});
    for (int i = 0; i < MaximumBands; ++i)
        bands[i].parameters = AddModule(*bands[i].module, Numbered(u"Band ", i));
    AddControllerParameters();
    for (int i = 0; i < MaximumBands; ++i) panoramaAdapters[i] = &AddParameter(bands[i].panorama);
    RenumberAutomationAdapters();
}

void MultiBand::SetParameter(int index, double position, Notify notify) {
    EkAudioPlugin::SetParameter(index, position, notify);
    // Set whichever parameter it was; the balance is then derived once, however many changes came
    // before.
    Mark(BalanceMark);
}

void MultiBand::OnRecordEdited(const EkPluginParameter& record) {
    EkAudioEffectPluginToAudioPluginAdapter::OnRecordEdited(record);
    Mark(BalanceMark);
}

void MultiBand::UpdateFromParameters() {
    master->UpdateFromParameters();
    for (int i = 0; i < GetBandCount(); ++i) bands[i].engine->UpdateFromParameters();
}

std::pair<int, int> MultiBand::FindBandParameter(int index) const {
    for (int band = 0; band < MaximumBands; ++band) {
        const auto& parameters = bands[band].parameters;
        // Entries are null for records without an adapter. The place in the vector is the record's
        // number, which is the same in each band.
        for (size_t record = 0; record < parameters.size(); ++record)
            if (parameters[record] && parameters[record]->GetFirstIndex() == index)
                return {band, int(record)};
    }
    return {-1, -1};
}

bool MultiBand::IsLinked() const { return LoadShared(link) || (editorLink && editorLink->IsAltHeld()); }

template <class Call> void MultiBand::ForSameInOtherBands(int index, Call&& call) const {
    const auto [edited, record] = FindBandParameter(index);
    // Gains, limits and other parameters outside the engines give -1 and are never linked, nor are
    // those of bands out of use.
    if (edited < 0 || edited >= GetBandCount()) return;
    for (int i = 0; i < GetBandCount(); ++i)
        if (i != edited) call(bands[i].parameters[size_t(record)]->GetFirstIndex());
}

void MultiBand::SendAutomation(int index, double position) {
    EkAudioEffectPluginToAudioPluginAdapter::SendAutomation(index, position);
    if (!IsLinked()) return;
    ForSameInOtherBands(index, [&](int same) {
        SetParameter(same, position, Notify::Dependents);
        // Calls the base version, since this override would pass the edit on again without end.
        EkAudioEffectPluginToAudioPluginAdapter::SendAutomation(same, position);
    });
}

void MultiBand::BeginEdit(int index) {
    EkAudioEffectPluginToAudioPluginAdapter::BeginEdit(index);
    if (IsLinked())
        ForSameInOtherBands(index,
                            [&](int same) { EkAudioEffectPluginToAudioPluginAdapter::BeginEdit(same); });
}

// The key that links may have come up meanwhile.
void MultiBand::EndEdit(int index) {
    EkAudioPlugin::EndEdit(index);
    ForSameInOtherBands(index, [&](int same) { EkAudioPlugin::EndEdit(same); });
}

bool MultiBand::CanParameterBeAutomated(int index) const {
    // Parameters outside the band engines give -1 and so pass. With 3 bands in use, those of band
    // 3 and above are refused.
    return FindBandParameter(index).first < GetBandCount();
}

bool MultiBand::ApplyGainCorrection(double factor) {
    // The factor is linear and must be above 0: 2 adds about 6 dB, 0.5 takes as much away.
    outputGain.SetValue(outputGain.GetValue() + 20 * std::log10(factor));
    // The record was changed directly, so both the editor and the host have to be told.
    NeedUpdateEditor(*outputGainAdapter);
    outputGainAdapter->SendAllAutomation();
    return true;
}
