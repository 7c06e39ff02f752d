/*
 * Turns the settings of a six-band equaliser into chains of filter sections, and carries those
 * settings to and from documents. Design empties the chains it is given, then fills them for one
 * of three cases: a listening band-pass, one band alone, or all enabled bands with the two cuts.
 * Frequencies are kept as log10 and widths on a scale of 0..1; they become Hz and quality just
 * before a section is set up. Loading a band ends in clamping, and the fixed section arrays rely
 * on those ranges.
 */
#include "dsp/EkEqualizerBase.h"

#include "foundation/Rounding.h"

#include <algorithm>
#include <cmath>

namespace {

// Types that lift or lower: these have a gain and harmonics.
bool HasGain(EkFilterType type) { return type <= EkFilterType::HighShelf; }

// Appends one section. The caller keeps to the room of 17: a clamped point needs at most 1 + 16
// sections with harmonics, or 10 at the highest order.
void Add(EqualizerFilters::Band& band, EkFilterType type, double gain, double frequency, double sampleRate,
         double quality) {
    band.sections[band.sectionCount++].SetParameters(type, gain, frequency, sampleRate, quality);
}

// A type with gain becomes a row of sections, the first at the band's own frequency, the rest at
// its harmonics. With 12 dB and a depth of 0.5 they get 12, 6, 3 dB and so on; a negative depth
// flips the sign at each step.
void DesignBand(EqualizerFilters::Band& band, const BandPoint& point, double sampleRate) {
    const double frequency = std::pow(10, point.x);
    if (!HasGain(point.type)) {
        for (int i = 0; i <= point.order; ++i)
            Add(band, point.type, 0, frequency, sampleRate, point.GetQuality());
        return;
    }
    const bool octaves = point.semitones == 12;
    const double ratio = std::pow(2, point.semitones / 12);
    double gain = point.y, quality = point.GetQuality(), place = frequency;
    for (int i = 0;; ++i) {
        // A harmonic that is switched off adds no section, yet gain, place and quality still move
        // on, so the later ones keep their values.
        if (i == 0 || point.harmonics[i - 1]) Add(band, point.type, gain, place, sampleRate, quality);
        if (i == point.maximalCount) return;
        gain *= point.depth;
        if (point.linear) {
            // Counted from the base, not from the last place: 100 Hz gives 200, 300, 400 Hz. Other
            // intervals bend the row: 24 semitones make a ratio of 4 and an exponent of 3, hence
            // 800 and 2700 Hz.
            place = frequency * (octaves ? i + 2 : std::pow(i + 2, ratio - 1));
            // A tenth of the way left to 20, so harmonics narrow without passing that limit:
            // 0.707, 2.636, 4.373.
            quality += (20 - quality) * 0.1;
        } else
            place *= octaves ? 2 : ratio;
        // No later harmonic could count again: the gain cannot grow with a depth within -1..1, and
        // the places only rise. A depth of 0 ends here after the first section.
        if (std::abs(gain) < 0.001 || place >= sampleRate / 2) return;
    }
}

// What the band adds to the sound, or what it lets through.
void DesignSolo(EqualizerFilters::Band& band, const BandPoint& point, double sampleRate) {
    const double frequency = std::pow(10, point.x);
    if (!HasGain(point.type) && point.type != EkFilterType::Notch) {
        for (int i = 0; i <= point.order; ++i)
            Add(band, point.type, 0, frequency, sampleRate, point.GetQuality());
        return;
    }
    // The peak is raised to 1 + the linear gain, so that taking away the dry sound below leaves
    // just the gain. At 0 dB that is 1 + 1, or 6.02 dB, and the band is heard at its own level
    // instead of vanishing.
    const double gain = std::abs(20 * std::log10(std::pow(10, point.y / 20) + 1));
    Add(band, point.type, gain, frequency, sampleRate, point.GetQuality());
    // Subtracts 1 from the transfer function: the numerator b becomes b - a, and negA1 and negA2
    // already hold -a. This needs the section just added to be the first, which holds because
    // Design has emptied the band.
    EkAudioFilters::Filter& section = band.sections[0];
    section.b0 -= 1;
    section.b1 += section.negA1;
    section.b2 += section.negA2;
}

} // namespace

double BandPoint::QualityFromWidth(double width) { return 20 - std::pow(width, 0.25) * 19.95; }

// The inverse of QualityFromWidth. The base is negative or 0, and the even power drops the sign:
// 10 gives (-10 / 19.95)^4 = 0.063.
double BandPoint::WidthFromQuality(double quality) {
    return std::pow((ClampNumber(quality, 0.05, 20) - 20) / 19.95, 4);
}

BandPoint::BandPoint() { std::fill(std::begin(harmonics), std::end(harmonics), true); }

void BandPoint::ResetSettings() {
    BandPoint fresh;
    fresh.x = x;
    fresh.y = y;
    fresh.enabled = enabled;
    *this = fresh;
}

void BandPoint::Clamp() {
    using Equalizer = EkEqualizerBase;
    x = ClampNumber(x, Equalizer::LowestX, Equalizer::HighestX);
    y = ClampNumber(y, -Equalizer::HighestGain, Equalizer::HighestGain);
    q = ClampNumber(q, 0, 1);
    if (type < EkFilterType::Peak || type > EkFilterType::Notch) type = EkFilterType::Peak;
    order = std::clamp(order, 0, 9);
    depth = ClampNumber(depth, -1, 1);
    maximalCount = std::clamp(maximalCount, 1, MaximumHarmonics);
    semitones = ClampNumber(semitones, 1, 48);
}

void BandPoint::Store(const EkStoreContext& context) {
    using enum EkStoreContext::Omission;
    context.Real(u"x", x, x);
    context.Real(u"y", y, y);
    context.Flag(u"enabled", enabled, true, OmitDefault);
    // Documents hold the quality, memory the width, so both ways convert. A missing value reads as
    // 0, which is clamped to 0.05 and so becomes the full width of 1.
    if (context.saving)
        context.element.SetAttributeFloat(u"q", float(GetQuality()));
    else {
        double quality = 0;
        context.Real(u"q", quality, 0);
        q = WidthFromQuality(quality);
    }
    context.Name(u"type", type, type);
    context.Integer(u"Order", order, 0, OmitDefault);
    context.Real(u"Harmonics.Depth", depth, 0, OmitDefault);
    context.Integer(u"Harmonics.MaxCount", maximalCount, MaximumHarmonics, OmitDefault);
    context.Real(u"Harmonics.Semitones", semitones, 12, OmitDefault);
    context.Flag(u"Harmonics.Linear", linear, false, OmitDefault);
    context.Flag(u"L", left, true, OmitDefault);
    context.Flag(u"R", right, true, OmitDefault);

    if (context.saving || context.element.FindSubItem(u"Harmonics")) {
        const EkStoreContext item = context.Item(u"Harmonics");
        for (int i = 0; i < MaximumHarmonics; ++i) {
            const EkString name = u"Item" + EkString::FromInteger(i);
            // Some documents have an element for each.
            EkXMLItem* const old = item.saving ? nullptr : item.element.FindSubItem(name);
            if (old)
                EkStoreContext::Loading(*old).Flag(u"value", harmonics[i], true);
            else
                item.Flag(name, harmonics[i], true, OmitDefault);
        }
    }
    if (!context.saving) Clamp();
}

void EkEqualizerBase::ResetBands() {
    for (int i = 0; i < BandCount; ++i) {
        bands[i] = {};
        // Even steps in log frequency, with a gap left at both ends: the first band lies at about
        // 54 Hz, the fourth at about 1036 Hz.
        bands[i].x = LowestX + (HighestX - LowestX) * (i + 1) / (BandCount + 1);
        bands[i].enabled = i == 3;
    }
    bands[0].type = EkFilterType::LowShelf;
    bands[BandCount - 1].type = EkFilterType::HighShelf;
}

void EkEqualizerBase::Store(const EkStoreContext& context) {
    using enum EkStoreContext::Omission;
    EkXMLItem& graph = context.element.GetOrAddSubItem(u"Graph");
    EkXMLItem& marks = context.element.GetOrAddSubItem(u"Areas");
    if (context.saving) {
        graph.ClearItems();
        for (BandPoint& band : bands) band.Store(EkStoreContext::Saving(graph.AppendSubItem(u"point")));
        if (areas)
            marks.Copy(*areas);
        else
            marks.SetAttributeInteger(u"MaximizeRows", 1);
    } else {
        // Bands that the document lacks stay off.
        ResetBands();
        for (BandPoint& band : bands) band.enabled = false;
        EkXMLItemIterator points(graph, u"point");
        // Points are matched to bands by order, and those beyond the sixth are ignored. A point
        // without an enabled flag switches its band on, since that is the default.
        for (BandPoint& band : bands)
            if (EkXMLItem* const point = points.Next()) band.Store(EkStoreContext::Loading(*point));
        // A new element replaces the old one, which copies of this model may still share.
        const auto copy = std::make_shared<EkXMLItem>();
        copy->Copy(marks);
        areas = copy;
    }
    context.Flag(u"AutoListenEnabled", autoListen, false, OmitDefault);
    context.Real(u"HighPassF", highPass, LowestX, OmitDefault);
    context.Name(u"HighPassType", highPassSlope, highPassSlope);
    context.Real(u"LowPassF", lowPass, HighestX, OmitDefault);
    context.Name(u"LowPassType", lowPassSlope, lowPassSlope);
    highPass = ClampNumber(highPass, LowestX, HighestX);
    lowPass = ClampNumber(lowPass, LowestX, HighestX);
}

void EkEqualizerBase::Design(EqualizerFilters& filters, double sampleRate) const {
    // The filters may still hold an earlier design, and the early returns below leave most chains
    // untouched.
    for (EqualizerFilters::Band& band : filters.bands) band.sectionCount = 0;
    filters.highPass.sectionCount = filters.lowPass.sectionCount = 0;
    if (listening) {
        Add(filters.bands[0], EkFilterType::BandPass, 0, listeningFrequency, sampleRate,
            BandPoint::QualityFromWidth(listeningWidth));
        return;
    }
    if (autoListen && selectedBand >= 0) {
        const int solo = std::min(selectedBand, BandCount - 1);
        // A selected band that is off leaves all chains empty, so the sound passes unchanged.
        if (bands[solo].enabled) DesignSolo(filters.bands[solo], bands[solo], sampleRate);
        return;
    }
    for (int i = 0; i < BandCount; ++i)
        if (bands[i].enabled) DesignBand(filters.bands[i], bands[i], sampleRate);
    const double lowest = std::pow(10, highPass), highest = std::pow(10, lowPass);
    // The margin of 1 Hz keeps a cut at its end position off, even if the power does not come out
    // at exactly 20 or 20000.
    if (lowest >= 21) filters.highPass.SetHighPass(lowest, sampleRate, highPassSlope);
    if (highest <= 19999) filters.lowPass.SetLowPass(highest, sampleRate, lowPassSlope);
}

// Sections run in series, so their magnitudes multiply and turn into dB once at the end. Without
// sections the product stays 1, which is 0 dB.
double EqualizerFilters::GetResponse(double frequency) const {
    double response = 1;
    const auto multiply = [&](const EkAudioFilters::Filter* sections, int count) {
        for (int i = 0; i < count; ++i) response *= std::abs(sections[i].GetResponse(frequency));
    };
    for (const Band& band : bands) multiply(band.sections, band.sectionCount);
    multiply(highPass.sections, highPass.sectionCount);
    multiply(lowPass.sections, lowPass.sectionCount);
    return 20 * std::log10(response);
}
