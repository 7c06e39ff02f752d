#include "effect/EkAudioEffectPluginToAudioPluginMultiBandAdapter.h"

#include "foundation/RandomState.h"
#include "foundation/Rounding.h"
#include "io/EkStoreContext.h"
#include "plugin/AutomationAdapter.h"
#include "plugin/PresetSource.h"

using MultiBand = EkAudioEffectPluginToAudioPluginMultiBandAdapter;

bool MultiBand::IsSolo(int band) const {
    const int count = GetBandCount();
    int muted = 0;
    for (int i = 0; i < count; ++i) muted += LoadShared(bands[i].muted);
    return count > 1 && muted == count - 1 && !LoadShared(bands[band].muted);
}

LimiterBands MultiBand::GetBands() const {
    LimiterBands values;
    values.count = bandCount;
    for (int i = 0; i < MaximumBands - 1; ++i) values.limits[size_t(i)] = limits[i].GetValue();
    for (int i = 0; i < MaximumBands; ++i) {
        const Band& band = bands[i];
        BandSettings& settings = values.bands[size_t(i)];
        settings.gain = band.gain.GetValue();
        settings.panorama = band.panorama.GetValue();
        settings.muted = LoadShared(band.muted);
        settings.bypassed = LoadShared(band.bypassed);
        for (size_t k = 0; k < settings.parameters.size(); ++k)
            settings.parameters[k] = band.engine->records[k].GetValue();
        settings.engine = band.engine->GetSettings();
    }
    return values;
}

void MultiBand::SetBands(const LimiterBands& values) {
    StoreShared(bandCount, values.count);
    StoreShared(expandedBand, -1);
    for (int i = 0; i < MaximumBands - 1; ++i) limits[i].SetValue(values.limits[size_t(i)]);
    for (int i = 0; i < MaximumBands; ++i) {
        Band& band = bands[i];
        const BandSettings& settings = values.bands[size_t(i)];
        band.gain.SetValue(settings.gain);
        band.panorama.SetValue(settings.panorama);
        StoreShared(band.muted, settings.muted);
        StoreShared(band.bypassed, settings.bypassed);
        for (size_t k = 0; k < settings.parameters.size(); ++k)
            band.engine->records[k].SetValue(settings.parameters[k]);
        band.engine->SetSettings(settings.engine);
    }
    Mark(BalanceMark);
    SkipInterpolation();
}

void MultiBand::TakeBands(const CrossoverSettings& kind, const LimiterBands& values,
                          const std::function<void()>& more) {
    auto filters = CreateLinearPhase(GetSplitSettings(kind, values.count, values.limits.data()));
    // The other kind of filters starts with nothing.
    std::optional<InterruptionScope> interruption;
    if (kind.linearPhase != crossover.linearPhase) interruption.emplace(*this);
    {
        EkSynchronizerGuard processing(processingLock);
        crossover = kind;
        SetBands(values);
        split.Exchange(filters);
        if (!split.IsLinearPhase()) Mark(LimitsMark);
        if (more) more();
    }
    if (interruption) FitLatency();
}

void MultiBand::EditSplit(const std::function<void(CrossoverSettings&, LimiterBands&)>& edit) {
    {
        EkSynchronizerGuard settings(settingsLock);
        CrossoverSettings kind = crossover;
        LimiterBands values = GetBands();
        edit(kind, values);
        TakeBands(kind, values);
    }
    FitLatency();
    UpdateLatency();
    NeedUpdateEditor(EditorChange::State);
}

void MultiBand::EditBands(const std::function<void(LimiterBands&)>& edit) {
    EditSplit([&](CrossoverSettings&, LimiterBands& values) { edit(values); });
    SendAllParametersToHost();
}

void MultiBand::SetCrossover(const CrossoverSettings& settings) {
    EditSplit([&](CrossoverSettings& kind, LimiterBands&) { kind = settings; });
}

void MultiBand::SetBandCount(int count) {
    EditBands([&](LimiterBands& values) {
        values.Reset(count);
        selectedBand = values.count / 2;
    });
}

void MultiBand::InsertBand(int band, double limit, bool before) {
    EditBands([&](LimiterBands& values) { selectedBand = values.Insert(band, limit, before); });
}

void MultiBand::DeleteBand(int band) {
    EditBands([&](LimiterBands& values) {
        values.Delete(band);
        selectedBand = std::min(selectedBand, values.count - 1);
    });
}

// The later the band, the fewer letters its keys have: "BandMute", "andMute"...
static void StoreLayout(const EkStoreContext& context, LimiterBands& values) {
    context.Integer(u"BandCount", values.count, values.count);
    if (values.count < 1 || values.count > LimiterBands::Maximum)
        throw EkException(u"Invalid number of bands.");
    const auto key = [](std::u16string_view word, size_t band) { return word.substr(band); };
    for (size_t i = 0; i + 1 < size_t(values.count); ++i) {
        context.Real(key(u"BandLimit", i), values.limits[i], values.limits[i]);
        values.limits[i] =
            ClampNumber(values.limits[i], LimiterBands::LowestLimit, LimiterBands::HighestLimit);
    }
    for (size_t i = 0; i < size_t(values.count); ++i) {
        BandSettings& band = values.bands[i];
        context.Flag(key(u"BandMute", i), band.muted, band.muted);
        context.Flag(key(u"BandBypass", i), band.bypassed, band.bypassed);
    }
}

void MultiBand::WriteBandLayout(EkXMLItem& element) {
    EkSynchronizerGuard settings(settingsLock);
    LimiterBands values = GetBands();
    StoreLayout({true, element}, values);
}

void MultiBand::ReadBandLayout(EkXMLItem& element) {
    EditBands([&](LimiterBands& values) {
        StoreLayout({false, element}, values);
        selectedBand = std::min(selectedBand, values.count - 1);
    });
}

void MultiBand::SetBandSolo(int band, bool on) {
    for (int i = 0; i < GetBandCount(); ++i) StoreShared(bands[i].muted, on && i != band);
}

void MultiBand::ExpandBand(int band) {
    const bool expands = expandedBand != band;
    StoreShared(expandedBand, expands ? band : -1);
    SetBandSolo(band, expands);
}

void MultiBand::OnCrossoverEdited(int limit) {
    limitAdapters[limit]->SendAllAutomation();
    OnGlobalChange();
}

void MultiBand::OnBandGainEdited(int band) {
    gainAdapters[band]->SendAllAutomation();
    panoramaAdapters[band]->SendAllAutomation();
}

void MultiBand::ResetBandGainOrPanorama(int band) {
    (editPanorama ? bands[band].panorama : bands[band].gain).SetValue(0);
    (editPanorama ? panoramaAdapters : gainAdapters)[band]->SendAllAutomation();
}

void MultiBand::GenerateRandomSettings(double amount) {
    EditBands([&](LimiterBands& values) {
        {
            EkSynchronizerGuard processing(processingLock);
            for (const auto& adapter : GetAutomationAdapters()) adapter->Randomize(amount);
            master->MarkChanged();
        }
        values = GetBands();
        std::sort(values.limits.begin(), values.limits.begin() + values.count - 1);
        for (BandSettings& band : values.bands) band.gain = band.panorama = 0;
    });
}

void MultiBand::GenerateRandomSettingsSmart() {
    int mixed[MaximumBands] = {};
    for (int i = 0; i < GetBandCount(); ++i)
        if (bands[i].presets) mixed[i] = bands[i].presets->SmartRandom();

    EditBands([&](LimiterBands& values) {
        EkSynchronizerGuard processing(processingLock);
        for (int i = 0; i < values.count; ++i) {
            EkDynamicsAudioEffectPlugin& engine = *bands[i].engine;
            // The more presets went into a mixture, the more often it stays as it is.
            if (mixed[i] > 1 && DrawRandomBits() % uint32_t(mixed[i]) != 0) {
                engine.RandomizeSpecialParameters();
                engine.RandomizeParameterPresets();
            } else {
                engine.GenerateRandomSettings(1);
            }
        }
        values = GetBands();
    });
}
