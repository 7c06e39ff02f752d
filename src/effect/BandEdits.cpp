/*
 * Changes the bands from the editor, the host and stored settings. An edit of the layout runs
 * through EditSplit: it copies the present values under settingsLock, lets a callback change the
 * copy and hands it to TakeBands, which puts it in place under processingLock. EditBand does the
 * same for one band without touching the filters. Where both locks are needed, settingsLock comes
 * first. Mute, solo and expansion are shared flags outside this path, and EndExpansion keeps them
 * consistent.
 */
#include "effect/EkAudioEffectPluginToAudioPluginMultiBandAdapter.h"

#include "effect/StoreParameters.h"
#include "foundation/RandomState.h"
#include "foundation/Rounding.h"
#include "io/EkStoreContext.h"
#include "plugin/AutomationAdapter.h"
#include "plugin/PresetSource.h"

#include <numeric>

using MultiBand = EkAudioEffectPluginToAudioPluginMultiBandAdapter;

// Counts the muted bands: of four, three must be muted and this one not. A single band is never
// solo.
bool MultiBand::IsSolo(int band) const {
    const int count = GetBandCount();
    int muted = 0;
    for (int i = 0; i < count; ++i) muted += LoadShared(bands[i].muted);
    return count > 1 && muted == count - 1 && !LoadShared(bands[band].muted);
}

// Reads value by value without a lock; the callers here hold settingsLock, so that no other edit
// comes in between.
BandSettings MultiBand::GetBand(int index) const {
    const Band& band = bands[index];
    BandSettings settings;
    settings.gain = band.gain.GetValue();
    settings.panorama = band.panorama.GetValue();
    settings.muted = LoadShared(band.muted);
    settings.bypassed = LoadShared(band.bypassed);
    for (size_t i = 0; i < settings.parameters.size(); ++i)
        settings.parameters[i] = band.engine->records[i].GetValue();
    settings.engine = band.engine->GetSettings();
    return settings;
}

// Takes no lock itself: EditBand and TakeBands hold processingLock around it, or processing could
// see half of the new values.
void MultiBand::SetBand(int index, const BandSettings& settings) {
    Band& band = bands[index];
    band.gain.SetValue(settings.gain);
    band.panorama.SetValue(settings.panorama);
    StoreShared(band.muted, settings.muted);
    StoreShared(band.bypassed, settings.bypassed);
    for (size_t i = 0; i < settings.parameters.size(); ++i)
        band.engine->records[i].SetValue(settings.parameters[i]);
    band.engine->SetSettings(settings.engine);
}

// Copies all MaximumBands, also those beyond the count. SetBands writes all of them back, so an
// edit leaves unused bands as they were.
LimiterBands MultiBand::GetBands() const {
    LimiterBands values;
    values.count = bandCount;
    for (int i = 0; i < MaximumBands - 1; ++i) values.limits[size_t(i)] = limits[i].GetValue();
    for (int i = 0; i < MaximumBands; ++i) values.bands[size_t(i)] = GetBand(i);
    return values;
}

void MultiBand::SetBands(const LimiterBands& values) {
    StoreShared(bandCount, values.count);
    // After a change of layout the number may mean another band or none, so the expansion ends.
    // The mute flags come from `values`.
    StoreShared(expandedBand, -1);
    for (int i = 0; i < MaximumBands - 1; ++i) limits[i].SetValue(values.limits[size_t(i)]);
    for (int i = 0; i < MaximumBands; ++i) SetBand(i, values.bands[size_t(i)]);
    Mark(BalanceMark);
    SkipInterpolation();
}

// The caller holds settingsLock. Filters of linear phase are built before processingLock is taken,
// because that takes long. What `filters` holds after the exchange is destroyed on return, again
// outside that lock.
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
        ExchangeLinearPhase(filters);
        // Filters of linear phase were already built from these limits, so only the recursive ones
        // have to be told.
        if (!IsLinearPhase()) Mark(LimitsMark);
        if (more) more();
    }
    // The interruption lasts until the end of the method, so the latency is fitted while it is
    // still in force.
    if (interruption) FitLatency();
}

// `edit` works on copies only. If it throws, as StoreLayout does for a bad count, TakeBands isn't
// reached and the bands stay as they were. It runs under settingsLock but without processingLock,
// so it may take the latter itself as long as it releases it before returning.
void MultiBand::EditSplit(const std::function<void(CrossoverSettings&, LimiterBands&)>& edit) {
    {
        EkSynchronizerGuard settings(settingsLock);
        CrossoverSettings kind = crossover;
        LimiterBands values = GetBands();
        edit(kind, values);
        TakeBands(kind, values);
    }
    // Latency and editor are dealt with after settingsLock is released.
    FitLatency();
    UpdateLatency();
    NeedUpdateEditor(EditorChange::State);
}

// For edits that can change values of parameters: the host gets all of them afterwards, as an
// insertion or deletion can shift every band.
void MultiBand::EditBands(const std::function<void(LimiterBands&)>& edit) {
    EditSplit([&](CrossoverSettings&, LimiterBands& values) { edit(values); });
    SendAllParametersToHost();
}

// Goes straight to EditSplit: the bands keep their values, so there is nothing to send to the
// host.
void MultiBand::SetCrossover(const CrossoverSettings& settings) {
    EditSplit([&](CrossoverSettings& kind, LimiterBands&) { kind = settings; });
}

// Selects the middle band: number 2 for four bands as well as for five.
void MultiBand::SetBandCount(int count) {
    EditBands([&](LimiterBands& values) {
        values.Reset(count);
        selectedBand = values.count / 2;
    });
}

void MultiBand::InsertBand(int band, double limit, bool before) {
    EditBands([&](LimiterBands& values) { selectedBand = values.Insert(band, limit, before); });
}

// The selection is only kept in range: with the last of four bands selected, 3 becomes 2. A
// smaller number stays, even when it now means the next band.
void MultiBand::DeleteBand(int band) {
    EditBands([&](LimiterBands& values) {
        values.Delete(band);
        selectedBand = std::min(selectedBand, values.count - 1);
    });
}

// The later the band, the fewer letters its keys have: "BandMute", "andMute"...
static void StoreLayout(const EkStoreContext& context, LimiterBands& values) {
    // The count has to come first and be checked at once, since the loops below index the arrays
    // with it.
    context.Integer(u"BandCount", values.count, values.count);
    if (values.count < 1 || values.count > LimiterBands::Maximum)
        throw EkException(u"Invalid number of bands.");
    const auto key = [](std::u16string_view word, size_t band) { return word.substr(band); };
    for (size_t i = 0; i + 1 < size_t(values.count); ++i) {
        context.Real(key(u"BandLimit", i), values.limits[i], values.limits[i]);
        // One limit fewer than bands. A loaded limit is brought into the range before it can reach
        // the filters.
        values.limits[i] =
            ClampNumber(values.limits[i], LimiterBands::LowestLimit, LimiterBands::HighestLimit);
    }
    for (size_t i = 0; i < size_t(values.count); ++i) {
        BandSettings& band = values.bands[i];
        context.Flag(key(u"BandMute", i), band.muted, band.muted);
        context.Flag(key(u"BandBypass", i), band.bypassed, band.bypassed);
    }
}

// StoreLayout gets a copy that is dropped afterwards, so saving changes no band.
void MultiBand::WriteBandLayout(EkXMLItem& element) {
    EkSynchronizerGuard settings(settingsLock);
    LimiterBands values = GetBands();
    StoreLayout(EkStoreContext::Saving(element), values);
}

// Values that StoreLayout doesn't handle, such as gains, keep their present state, as EditBands
// starts from a copy of it. The selection is adapted only once the layout has been read without an
// exception.
void MultiBand::ReadBandLayout(EkXMLItem& element) {
    EditBands([&](LimiterBands& values) {
        StoreLayout(EkStoreContext::Loading(element), values);
        selectedBand = std::min(selectedBand, values.count - 1);
    });
}

// A band stays expanded only while all others are muted. With band 1 of three expanded, unmuting
// band 2 ends it; muting band 1 itself doesn't.
void MultiBand::EndExpansion() {
    for (int i = 0; i < GetBandCount(); ++i)
        if (i != LoadShared(expandedBand) && !LoadShared(bands[i].muted)) StoreShared(expandedBand, -1);
}

void MultiBand::SetBandMuted(int band, bool on) {
    StoreShared(bands[band].muted, on);
    EndExpansion();
}

void MultiBand::SetBandSolo(int band, bool on) {
    // An expansion moves along to the new solo band. Otherwise EndExpansion would find that band
    // unmuted beside the expanded one and end it.
    if (on && LoadShared(expandedBand) >= 0) StoreShared(expandedBand, band);
    for (int i = 0; i < GetBandCount(); ++i) StoreShared(bands[i].muted, on && i != band);
    EndExpansion();
}

// A toggle: the second call for the same band unmutes all. The number must be stored before
// SetBandSolo, which ends with EndExpansion and would otherwise judge by the old one.
void MultiBand::ExpandBand(int band) {
    const bool expands = LoadShared(expandedBand) != band;
    StoreShared(expandedBand, expands ? band : -1);
    SetBandSolo(band, expands);
}

// Like EditSplit for one band, but no filters are built. `change` runs before processingLock is
// taken, so processing waits only while the values are stored. It may unmute the band, hence
// EndExpansion below.
void MultiBand::EditBand(int band, const std::function<void(BandSettings&)>& change) {
    BandSettings before, values;
    {
        EkSynchronizerGuard settings(settingsLock);
        before = values = GetBand(band);
        change(values);
        EkSynchronizerGuard processing(processingLock);
        SetBand(band, values);
        Mark(BalanceMark);
    }
    EndExpansion();
    FitLatency();
    UpdateLatency();
    // Tells only of what differs: when just the gain went from 0 to -3, neither the panorama nor
    // the parameters are sent. A value may have no adapter.
    const auto tell = [&](AutomationAdapter* adapter, double old, double now) {
        if (!adapter || old == now) return;
        NeedUpdateEditor(*adapter);
        // Not to other bands, which a link would change along.
        EkAudioPlugin::SendAutomation(adapter->GetFirstIndex(), adapter->GetParameter(0));
    };
    tell(gainAdapters[band], before.gain, values.gain);
    tell(panoramaAdapters[band], before.panorama, values.panorama);
    for (size_t i = 0; i < values.parameters.size(); ++i)
        tell(bands[band].parameters[i], before.parameters[i], values.parameters[i]);
}

// A negative number means the master limiter, whose records are handled directly, without
// BandSettings.
void MultiBand::StoreBand(int band, const EkStoreContext& context) {
    const bool isMaster = band < 0;
    if (!isMaster && context.saving) {
        BandSettings present;
        {
            // The lock covers only the copy; writing the element needs none.
            EkSynchronizerGuard settings(settingsLock);
            present = GetBand(band);
        }
        present.StoreEngine(context);
    } else if (!isMaster) {
        BandSettings loaded;
        // Read completely before EditBand starts, so an exception leaves the band alone. Only
        // parameters and engine settings are taken over; gain, panorama, mute and bypass stay.
        loaded.StoreEngine(context);
        EditBand(band, [&](BandSettings& values) {
            values.parameters = loaded.parameters;
            values.engine = loaded.engine;
        });
    } else {
        auto& records = master->records;
        std::array<double, EkLimiterAudioEffectPlugin::ParameterCount> values;
        // Starts from the present values: they are what gets saved, and what loaded ones are
        // compared with.
        for (size_t i = 0; i < values.size(); ++i) values[i] = records[i].GetValue();
        StoreParameters(context, EkLimiterAudioEffectPlugin::GetNewRecords(), values);
        if (context.saving) return;
        for (size_t i = 0; i < values.size(); ++i) {
            // Unchanged records are skipped, so OnRecordEdited runs only for those that really got
            // a new value.
            if (records[i].GetValue() == values[i]) continue;
            records[i].SetValue(values[i]);
            OnRecordEdited(records[i]);
        }
    }
    if (!context.saving) NeedUpdateEditor(EditorChange::State);
}

void MultiBand::OnCrossoverEdited(int limit) {
    limitAdapters[limit]->SendAllAutomation();
    OnGlobalChange();
}

// Only the band is known here, not which of its two values was moved, so both are sent.
void MultiBand::OnBandGainEdited(int band) {
    gainAdapters[band]->SendAllAutomation();
    panoramaAdapters[band]->SendAllAutomation();
}

void MultiBand::ResetBandGainOrPanorama(int band) {
    (editPanorama ? bands[band].panorama : bands[band].gain).SetValue(0);
    (editPanorama ? panoramaAdapters : gainAdapters)[band]->SendAllAutomation();
}

// The adapters change the records themselves, not `values`. These must therefore be read again, or
// TakeBands would put the old ones back. The inner block releases processingLock before TakeBands
// takes it.
void MultiBand::GenerateRandomSettings(double amount) {
    EditBands([&](LimiterBands& values) {
        {
            EkSynchronizerGuard processing(processingLock);
            for (const auto& adapter : GetAutomationAdapters()) adapter->Randomize(amount);
            master->MarkChanged();
        }
        values = GetBands();
        // Each limit was drawn on its own, but they have to rise: with four bands the first three
        // are sorted. A single band has none, and the range is empty.
        std::sort(values.limits.begin(), values.limits.begin() + values.count - 1);
        for (BandSettings& band : values.bands) band.gain = band.panorama = 0;
    });
}

// Presets are mixed before EditBands takes its locks. A band without a preset source keeps 0 in
// `mixed`.
int MultiBand::GenerateRandomSettingsSmart() {
    int mixed[MaximumBands] = {};
    for (int i = 0; i < GetBandCount(); ++i)
        if (bands[i].presets) mixed[i] = bands[i].presets->SmartRandom();

    EditBands([&](LimiterBands& values) {
        EkSynchronizerGuard processing(processingLock);
        for (int i = 0; i < values.count; ++i) {
            EkDynamicsAudioEffectPlugin& engine = *bands[i].engine;
            // The more presets went into a mixture, the more often it stays as it is.
            if (mixed[i] > 1 && DrawRandomBits() % uint32_t(mixed[i]) != 0) {
                // With four presets mixed this happens in about three of four draws. With none or
                // one, the other branch is always taken.
                engine.RandomizeSpecialParameters();
                engine.RandomizeParameterPresets();
            } else {
                engine.GenerateRandomSettings(1);
            }
        }
        // The engines were changed directly, so the copy has to catch up before TakeBands writes
        // it back.
        values = GetBands();
    });
    // Zero when no band had presets to mix.
    return std::accumulate(mixed, std::end(mixed), 0);
}
