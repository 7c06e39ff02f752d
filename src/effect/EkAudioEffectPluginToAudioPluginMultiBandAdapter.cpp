#include "effect/EkAudioEffectPluginToAudioPluginMultiBandAdapter.h"

#include "plugin/AutomationAdapter.h"
#include "plugin/values/EkUnit.h"

#include <cmath>

namespace {

// In Hz, for 2 to 6 bands.
constexpr double usualLimits[][5] = {
    {1000}, {200, 2000}, {200, 1000, 5000}, {100, 500, 2000, 8000}, {100, 300, 1000, 3000, 8000}};

constexpr double highestGain = 24; // dB

EkString Numbered(std::u16string_view name, int index) {
    return EkString(name) + EkString::FromInteger(index + 1);
}

template <class Engine> std::unique_ptr<EkAudioEffectPluginHost> CreateEngine(const EkString& name) {
    std::unique_ptr<EkAudioEffectPluginHost> host;
    if (EkPluginSystem::CreatePlugin(RunPluginInterface<Engine>, name, host) != 0)
        throw EkException(u"Error creating plugin.");
    return host;
}

} // namespace

EkAudioEffectPluginToAudioPluginMultiBandAdapter::EkAudioEffectPluginToAudioPluginMultiBandAdapter(
    EkPluginSurroundings surroundings)
    : EkAudioEffectPluginToAudioPluginAdapter(std::move(surroundings)) {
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
        DefineRealParameter(limits[i], Numbered(u"Band limit ", i), {}, {}, 1.3010299956639813,
                            4.301029995663981, 0, {}, &EkUnits::Log10Frequency);

    name = u"Brantel";
    masterHost = CreateEngine<EkLimiterAudioEffectPlugin>(u"Saturation");
    master = static_cast<EkLimiterAudioEffectPlugin*>(masterHost->GetInstance());
    effectBlockSize = masterHost->GetInfo().maximumBlock;
    for (Band& band : bands) {
        band.host = CreateEngine<EkDynamicsAudioEffectPlugin>(name);
        band.engine = static_cast<EkDynamicsAudioEffectPlugin*>(band.host->GetInstance());
        effectBlockSize = std::min(effectBlockSize, band.host->GetInfo().maximumBlock);
    }
    wantsTransport = masterHost->GetInfo().flags & EkPluginInfo::WantsTransport;

    for (int i = 0; i < bandCount - 1; ++i) limits[i].SetValue(std::log10(usualLimits[bandCount - 2][i]));
    onLinearPhaseWanted.AddHandler(*this,
                                   &EkAudioEffectPluginToAudioPluginMultiBandAdapter::DesignLinearPhase);
}

EkAudioEffectPluginToAudioPluginMultiBandAdapter::~EkAudioEffectPluginToAudioPluginMultiBandAdapter() {
    Unbind();
}

void EkAudioEffectPluginToAudioPluginMultiBandAdapter::AddBandParameters() {
    for (auto* record : {&inputGain, &outputGain, &temporaryGain}) AddParameter(*record);
    for (Band& band : bands) AddParameter(band.gain);
    for (EkPluginParameter& limit : limits)
        AddParameter(limit, [this] { marks.fetch_or(LimitsMark, std::memory_order_release); });
    CreateAutomationAdapters(*this, *master, effectContext, {});
    for (int i = 0; i < MaximumBands; ++i)
        CreateAutomationAdapters(*this, *bands[i].engine, effectContext, Numbered(u"Band ", i));
    AddControllerParameters();
    for (Band& band : bands) AddParameter(band.panorama);
    RenumberAutomationAdapters();
}

void EkAudioEffectPluginToAudioPluginMultiBandAdapter::SetParameter(int index, double position,
                                                                    Notify notify) {
    EkAudioPlugin::SetParameter(index, position, notify);
    MarkBalance();
}

void EkAudioEffectPluginToAudioPluginMultiBandAdapter::UpdateFromParameters() {
    master->UpdateFromParameters();
    for (int i = 0; i < GetBandCount(); ++i) bands[i].engine->UpdateFromParameters();
}

bool EkAudioEffectPluginToAudioPluginMultiBandAdapter::ApplyGainCompensation(double factor) {
    outputGain.SetValue(outputGain.GetValue() + 20 * std::log10(factor));
    return true;
}
