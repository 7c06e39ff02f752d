#pragma once

#include "dsp/EkAudioFilters.h"
#include "io/EkStoreContext.h"

#include <memory>

// One band of the equaliser.
struct BandPoint {
    static constexpr int MaximumHarmonics = 16;

    double x = 0, y = 0; // log10 of the frequency in Hz, dB
    bool enabled = true;
    double q = 0.8746168546108434; // width: 0 = narrow, a quality of 20; 1 = wide, 0.05; here 1 / sqrt 2
    EkFilterType type = EkFilterType::Peak;
    int32_t order = 0; // passes and cuts run order + 1 times
    // Peaks and shelves repeat at further frequencies, each time with so much of the gain before.
    double depth = 0; // -1..1
    int32_t maximalCount = MaximumHarmonics;
    double semitones = 12; // 1..48
    bool harmonics[MaximumHarmonics];
    bool linear = false;            // harmonics at multiples of the frequency
    bool left = true, right = true; // stored only

    BandPoint();
    // All but its place and whether it is on.
    void ResetSettings();
    // Brings every value into its range.
    void Clamp();
    void Store(const EkStoreContext& context);

    double GetQuality() const { return QualityFromWidth(q); }
    static double QualityFromWidth(double width);
    static double WidthFromQuality(double quality);
};

// The finished filters of an equaliser: first the bands, then the cuts at both ends.
struct EqualizerFilters {
    static constexpr int BandCount = 6;

    struct Band {
        EkAudioFilters::Filter sections[1 + BandPoint::MaximumHarmonics];
        int sectionCount = 0;
    };
    Band bands[BandCount];
    EkHighOrderFilter highPass, lowPass; // without sections while off

    // In dB.
    double GetResponse(double frequency) const;
};

// The model of the six-band equaliser: a plain value that documents hold and the graph edits.
class EkEqualizerBase {
  public:
    static constexpr int BandCount = EqualizerFilters::BandCount;
    static constexpr double LowestX = 1.3010299956639813, HighestX = 4.301029995663981; // 20 Hz, 20 kHz
    static constexpr double HighestGain = 24;                                           // dB, both ways

    BandPoint bands[BandCount];
    double highPass = LowestX, lowPass = HighestX; // log10 of Hz; at these values they are off
    EkHighPassSlope highPassSlope = EkHighPassSlope::HP12;
    EkLowPassSlope lowPassSlope = EkLowPassSlope::LP12;
    // Frequency areas marked in the graph, kept as they were read; null while nothing was.
    std::shared_ptr<const EkXMLItem> areas;

    // Hearing one band alone while it is dragged, or a narrow band-pass in place of everything.
    bool autoListen = false;
    int selectedBand = -1;
    bool listening = false;
    double listeningFrequency = 1000, listeningWidth = 0.5; // Hz, a width as of a band

    EkEqualizerBase() { ResetBands(); }
    // The first band a low shelf, the last one a high shelf, only the fourth one on.
    void ResetBands();
    void Store(const EkStoreContext& context);

    void Design(EqualizerFilters& filters, double sampleRate) const;
};
