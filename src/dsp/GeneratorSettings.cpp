/*
 * Saves and loads the generator's settings with the same functions, where the context's `saving`
 * flag gives the direction. Store works on a copy, hands it to StoreHarmonics or StoreShape
 * depending on the mode, and when loading limits the copy and takes it over at the end. The
 * helpers differ in what a missing value means: StoreSmall reads 0, while StoreKept leaves what is
 * there. Counts are clamped before they size a span or a block of bytes.
 */
#include "dsp/EkSignalGenerator.h"
#include "io/EkStoreContext.h"

#include <cmath>

// How the settings of a signal generator are kept in documents.

namespace {

// Missing when it is 0, or next to nothing.
void StoreSmall(const EkStoreContext& context, std::u16string_view key, double& value) {
    // A separate variable, so that saving doesn't round the caller's value to 0.
    double kept = context.saving && std::abs(value) < 1e-50 ? 0 : value;
    context.Real(key, kept, 0, EkStoreContext::OmitDefault);
    if (!context.saving) value = kept;
}

// What is missing stays.
void StoreKept(const EkStoreContext& context, std::u16string_view key, double& value) {
    context.Real(key, value, value);
}

void StoreEnvelope(const EkStoreContext& context, std::u16string_view name, EkEnvelope& envelope) {
    // Clears what an earlier save left in the item. When loading, a missing item leaves the
    // envelope as it is.
    if (context.saving) context.element.GetOrAddSubItem(name).ClearItems();
    if (EkXMLItem* const item = context.element.FindSubItem(name)) envelope.Store({context.saving, *item});
}

template <class Values> void StoreSamples(const EkStoreContext& context, Values& values, size_t count) {
    // The floats are stored as their raw bytes, four for each, so `values` must already hold
    // `count` elements in both directions.
    if (context.saving)
        context.element.SetBinaryValue(
            {reinterpret_cast<const uint8_t*>(values.data()), count * sizeof(float)}, true);
    else
        context.element.GetBinaryValueInto({reinterpret_cast<uint8_t*>(values.data()), count * sizeof(float)},
                                           true);
}

void StoreShape(const EkStoreContext& context, EkSignalGeneratorSettings& s) {
    StoreKept(context, u"value", s.shapePosition);
    StoreKept(context, u"Smoothness", s.smoothness);
    context.Real(u"EnvelopeDepth", s.envelopeDepth, 0);
    StoreEnvelope(context, u"Envelope", s.envelope);

    if (EkXMLItem* const old = context.saving ? context.element.FindSubItem(u"Step") : nullptr) {
        old->ClearItems();
        old->SetAttributes({}); // it may have had more steps
    }
    // A document without this item keeps the current steps.
    if (context.saving || context.element.FindSubItem(u"Step")) {
        const EkStoreContext step = context.Item(u"Step");
        step.Integer(u"StepItemCount", s.stepItemCount, s.stepItemCount);
        // The count may come from a document, and the spans below must not reach past the arrays.
        s.stepItemCount = std::clamp(s.stepItemCount, 0, s.maximumSteps);
        StoreKept(step, u"StepDepth", s.stepDepth);
        step.Flag(u"StepBaseLowest", s.stepBaseLowest, true, EkStoreContext::OmitDefault);
        step.Numbers(u"Item", std::span(s.stepValues).first(size_t(s.stepItemCount)));
        step.Bytes(u"Types", std::span(s.stepTypes).first(size_t(s.stepItemCount)));
    }

    // The item's presence is the switch itself: saving removes it first and writes it again only
    // if the sample is enabled, and loading enables the sample if it is found.
    if (context.saving) context.element.RemoveSubItems(u"CustomSample");
    if (context.saving ? s.customSampleEnabled : context.element.FindSubItem(u"CustomSample") != nullptr) {
        const EkStoreContext sample = context.Item(u"CustomSample");
        StoreKept(sample, u"Depth", s.customSampleDepth);
        // StoreSamples reads or writes this many floats directly, whatever size the sample had.
        s.customSample.resize(periodLength);
        StoreSamples(sample, s.customSample, periodLength);
        s.customSampleEnabled = true;
    } else {
        s.customSampleEnabled = false;
        s.customSampleDepth = 0;
    }

    const EkStoreContext operations = context.Item(u"Operations");
    StoreSmall(operations, u"Phase", s.phase);
    StoreSmall(operations, u"Skew", s.skew);
    StoreSmall(operations, u"FullSkew", s.fullSkew);
    StoreSmall(operations, u"Halve", s.halve);
    for (size_t i = 0; i < s.harmonicAmounts.size(); ++i) {
        // Numbering starts at 2, the first harmonic above the fundamental, so index 0 is kept as
        // Harmonic2 and HarmonicPhase2.
        const EkString number = EkString::FromInteger(int64_t(i + 2));
        StoreSmall(operations, EkString(u"Harmonic") + number, s.harmonicAmounts[i]);
        StoreSmall(operations, EkString(u"HarmonicPhase") + number, s.harmonicPhases[i]);
    }
    operations.Flag(u"TransformEnable", s.transformEnable, false, EkStoreContext::OmitDefault);
    operations.Flag(u"AmplitudeTransformEnable", s.amplitudeTransformEnable, false,
                    EkStoreContext::OmitDefault);
    StoreEnvelope(operations, u"Transform", s.transform);
    StoreEnvelope(operations, u"AmplitudeTransform", s.amplitudeTransform);
}

void StoreHarmonics(const EkStoreContext& context, EkSignalGeneratorSettings& s) {
    context.Integer(u"Count", s.harmonicCount, s.harmonicCount);
    // Has to happen before the count is used for the bytes and spans below.
    s.harmonicCount = std::clamp(s.harmonicCount, 0, s.maximumHarmonics);
    const auto count = size_t(s.harmonicCount);
    // Saving always writes the binary form. Loading also accepts documents without it, which list
    // the magnitudes as X and the phases as Y.
    if (context.saving || context.element.FindSubItem(u"Magnitudes")) {
        StoreSamples(context.Item(u"Magnitudes"), s.magnitudes, count);
        StoreSamples(context.Item(u"Phases"), s.phases, count);
    } else {
        context.Numbers(u"X", std::span(s.magnitudes).first(count));
        context.Numbers(u"Y", std::span(s.phases).first(count));
    }
    StoreKept(context, u"Harmonicity", s.harmonicity);
    StoreKept(context, u"Slope", s.slope);
    StoreKept(context, u"Fullness", s.fullness);
    StoreKept(context, u"FundamentalMinimum", s.fundamentalMinimum);
    // The seed passes through a signed number, so one of 2^64 - 1 is written as -1; the cast back
    // wraps it to the same seed. A missing seed stays.
    if (context.saving)
        context.element.SetAttributeInteger(u"Seed", int64_t(s.seed));
    else if (const EkString* const seed = context.element.FindAttribute(u"Seed"))
        s.seed = uint64_t(TextToInteger(*seed));
    StoreKept(context, u"SampleRatio", s.sampleRatio);
    StoreKept(context, u"SamplePosition", s.samplePosition);
    context.Text(u"SampleFilePath", s.sampleFilePath, s.sampleFilePath);
    StoreSmall(context, u"PostProcess.Sharpen", s.sharpen);
    StoreSmall(context, u"PostProcess.Noise", s.noise);
    StoreSmall(context, u"PostProcess.Clean", s.clean);
    StoreSmall(context, u"PostProcess.Compress", s.compress);
    StoreSmall(context, u"PostProcess.Harmonize", s.harmonize);
}

} // namespace

void EkSignalGeneratorSettings::Store(const EkStoreContext& context) {
    // If loading throws halfway, the settings are still the old ones. Saving needs the copy too,
    // since the functions above clamp counts and reset the depth of a disabled sample.
    EkSignalGeneratorSettings copy = *this;
    if (context.saving) {
        context.element.SetAttribute(u"Mode", GetEnumName(mode));
    } else {
        const EkString name = context.element.GetAttributeOrDefault(u"Mode");
        // Any name other than that of Harmonics means Normal.
        copy.mode = name == GetEnumName(EkSignalGeneratorMode::Harmonics) ? EkSignalGeneratorMode::Harmonics
                                                                          : EkSignalGeneratorMode::Normal;
    }
    // Only the part for the chosen mode is stored; when loading, the settings of the other one
    // keep their values.
    if (copy.mode == EkSignalGeneratorMode::Harmonics)
        StoreHarmonics(context.Item(u"Harmonics"), copy);
    else
        StoreShape(context, copy);
    context.Integer(u"CurrentPresetIndex", copy.currentPresetIndex, currentPresetIndex);
    if (context.saving) return;
    // Loaded numbers can be anything, so they are limited before they replace the current
    // settings.
    copy.Limit();
    *this = std::move(copy);
}
