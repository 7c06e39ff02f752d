/*
 * Keeps the limiter's bands in order while they are reset, split or deleted. Band i ends at
 * limits[i], so Insert and Delete shift both arrays together. Only the first count bands and count
 * - 1 limits are in use.
 */
#include "effect/LimiterBands.h"

#include "effect/StoreParameters.h"

#include <algorithm>
#include <cmath>

BandSettings::BandSettings() {
    const auto& records = EkDynamicsAudioEffectPlugin::GetNewRecords();
    std::transform(records.begin(), records.end(), parameters.begin(),
                   [](const EkPluginParameter& record) { return record.GetValue(); });
}

void BandSettings::StoreEngine(const EkStoreContext& context) {
    StoreParameters(context, EkDynamicsAudioEffectPlugin::GetNewRecords(), parameters);
    engine.Store(context);
}

LimiterBands::Limits LimiterBands::GetUsualLimits(int count) {
    // In Hz, for 2 to 6 bands.
    constexpr double usual[][Maximum - 1] = {
        {1000}, {200, 2000}, {200, 1000, 5000}, {100, 500, 2000, 8000}, {100, 300, 1000, 3000, 8000}};
    Limits limits;
    limits.fill(LowestLimit);
    for (int i = 0; i < count - 1; ++i) limits[size_t(i)] = std::log10(usual[count - 2][i]);
    return limits;
}

void LimiterBands::Reset(int newCount) {
    count = std::clamp(newCount, 1, Maximum);
    std::copy_n(GetUsualLimits(count).begin(), count - 1, limits.begin());
    std::fill_n(bands.begin(), count, BandSettings());
}

int LimiterBands::Insert(int band, double limit, bool before) {
    if (count == Maximum) return band;
    band = std::clamp(band, 0, count - 1);
    std::copy_backward(limits.begin() + band, limits.end() - 1, limits.end());
    std::copy_backward(bands.begin() + band, bands.end() - 1, bands.end());
    limits[size_t(band)] = limit;
    ++count;
    const int added = before ? band : band + 1;
    // The shift left the split band at both band and band + 1. Splitting band 1 behind itself
    // moves limits[1] to limits[2] and resets band 2 to defaults, except for gain and panorama.
    BandSettings& fresh = bands[size_t(added)];
    const BandSettings old = fresh;
    fresh = {};
    fresh.gain = old.gain;
    fresh.panorama = old.panorama;
    return added;
}

void LimiterBands::Delete(int band) {
    if (count == 1) return;
    band = std::clamp(band, 0, count - 1);
    std::copy(bands.begin() + band + 1, bands.end(), bands.begin() + band);
    // The limit above goes with the band. When the last band goes, the lower count alone puts the
    // limit below it out of use. min keeps band 5 within the five limits.
    std::copy(limits.begin() + std::min(band + 1, int(limits.size())), limits.end(),
              limits.begin() + std::min(band, int(limits.size())));
    --count;
}
