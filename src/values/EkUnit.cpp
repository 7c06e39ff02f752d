/*
 * Converts numbers to the text shown for them and back, for gains, frequencies, times, notes and
 * other quantities. Each unit at the end pairs one function that shows with one that reads, and
 * the references in EkUnits hand them out as the common base EkUnit. The readers take the text as
 * typed and look for words such as "left" or "kHz" without regard to case. A reader that can't
 * give a number returns an empty optional.
 */
#include "values/EkUnit.h"

#include "foundation/EkEnumNameTable.h"
#include "foundation/EkList.h"
#include "foundation/Rounding.h"

#include <algorithm>
#include <cmath>

namespace {

// So small that it only catches zero itself in practice. Doubles near 20 lie about 3.6e-15 apart,
// so a ratio has to be exactly InfiniteRatio to count as infinite.
constexpr double Nothing = 1e-50;
constexpr double NoTime = 0.00001; // seconds
constexpr double InfiniteRatio = 20;

constexpr EkString noteNames[] = {u"C",  u"C#", u"D",  u"D#", u"E",  u"F",
                                  u"F#", u"G",  u"G#", u"A",  u"A#", u"B"};
constexpr EkString shapeNames[] = {u"Exponencial",  u"Triangle",
                                   u"Sine power 8", u"Sine power 4",
                                   u"Sine square",  u"Sine",
                                   u"Harmonics",    u"More harmonics",
                                   u"Disharmonics", u"Sine square root",
                                   u"Sine 4-root",  u"Rectangle",
                                   u"Saw",          u"Full saw",
                                   u"Noise",        u"Mess"};
constexpr EkEnumNameTable shapes(shapeNames, -1, -1);

bool Contains(std::u16string_view text, std::u16string_view word) {
    return EkString(text).FindNoCase(word) >= 0;
}

EkString Rounded(double value) { return EkString::FromInteger(ToInteger<int64_t>(RoundHalfUp(value))); }

EkString TimeOrWord(double seconds, EkString word) {
    return seconds <= NoTime ? word : TimeToMsText(seconds);
}

// Below 1 : 1 a compressor expands, and the value goes on downwards.
EkString RatioToText(double ratio) {
    if (std::fabs(ratio - InfiniteRatio) < Nothing) return u"Infinity";
    // Below 1 the distance from 1 moves to the other side: 0.5 is shown with 2 - 0.5 = 1.5 after
    // the colon, and ReadRatio undoes it with 2 - 1.5.
    return ratio >= 1 ? EkString::FromReal(ratio, 2) + u" : 1" : u"1 : " + EkString::FromReal(2 - ratio, 2);
}

std::optional<double> ReadRatio(std::u16string_view text) {
    constexpr std::u16string_view expands = u"1 : ";
    if (Contains(text, u"infinity")) return InfiniteRatio;
    if (text.starts_with(expands)) return 2 - TextToReal(text.substr(expands.size()));
    return TextToReal(text);
}

std::optional<double> ReadPercents(std::u16string_view text) { return TextToReal(text) / 100; }
std::optional<double> ReadTime(std::u16string_view text) { return TextToReal(text) / 1000; }
std::optional<double> ReadDegrees(std::u16string_view text) { return TextToReal(text) / 360; }

std::optional<double> ReadGain(std::u16string_view text) {
    // Silence needs its own case, since no finite number of decibels gives a gain of 0. 20 dB give
    // 10.
    return Contains(text, u"silence") ? 0 : std::pow(10, TextToReal(text) / 20);
}

std::optional<double> ReadFrequency(std::u16string_view text) {
    return TextToReal(text) * (Contains(text, u"kHz") ? 1000 : 1);
}

std::optional<double> ReadLog10Frequency(std::u16string_view text) {
    // ReadFrequency returns a number for every text, so it can be dereferenced at once. Zero and
    // below have no logarithm and give no value.
    const double frequency = *ReadFrequency(text);
    if (frequency <= 0) return {};
    return std::log10(frequency);
}

std::optional<double> ReadPan(std::u16string_view text) {
    const bool left = Contains(text, u"left"), right = Contains(text, u"right");
    double position = TextToReal(text) / 100;
    // The word alone means that side entirely.
    if ((left || right) &&
        std::none_of(text.begin(), text.end(), [](char16_t c) { return c >= u'0' && c <= u'9'; }))
        position = 1;
    // The word sets the side even if the number has a sign: "30% left" and "-30% left" both give
    // -0.3. Without "left" the sign of the number stays.
    return left ? -std::fabs(position) : position;
}

std::optional<double> ReadNote(std::u16string_view text) {
    // The octave follows the name: "C#4" gives 4 * 12 + 1 = 49. Going up from 0 instead, "C" would
    // match first and leave "#4" as the octave. A text without a note name is read as the note
    // number.
    for (int note = 11; note >= 0; --note) { // "C#" before "C"
        const std::u16string_view name = noteNames[note];
        if (CompareTextNoCase(text.substr(0, name.size()), name) == 0)
            return double(TextToInteger(text.substr(name.size()))) * 12 + note;
    }
    return TextToReal(text);
}

// "Sine", "75% Sine, 25% Harmonics" or the position itself.
std::optional<double> ReadShape(std::u16string_view text) {
    EkList<EkString> parts;
    EkString(text).Split(u',', parts);
    double position = 0;
    for (const EkString& part : parts) {
        // Without a percent sign the index is -1, so the name starts at 0 and the part counts in
        // full.
        const int percent = part.FindChar(u'%');
        EkString name = part.Substring(percent + 1);
        name.Trim();
        const int shape = shapes.Find(name);
        // One unknown name drops what was summed up so far, and the whole text is read as a
        // number.
        if (shape < 0) return TextToReal(text);
        // The position is the weighted mean of the shape numbers: 75% of Sine (5) and 25% of
        // Harmonics (6) give 3.75 + 1.5 = 5.25.
        position += shape * (percent < 0 ? 1 : TextToReal(part) / 100);
    }
    return position;
}

template <class Number>
EkVector2DT<Number> ReadPoint(std::u16string_view text, Number (*read)(std::u16string_view)) {
    size_t separator = text.find(u',');
    // A semicolon counts only if there is no comma at all. A single number becomes the first
    // coordinate, with 0 as the second.
    if (separator == text.npos) separator = text.find(u';');
    if (separator == text.npos) return {read(text), 0};
    return {read(text.substr(0, separator)), read(text.substr(separator + 1))};
}

} // namespace

EkString PercentsToText(double fraction) {
    return EkString::FromReal(fraction * 100, std::fabs(fraction) < 0.01 ? 2 : 1) + u"%";
}

EkString VolumeToNumberText(double gain) {
    if (std::fabs(gain) < Nothing) return u"silence";
    // The sign of the gain is lost here, as a logarithm needs a positive number: 0.5 and -0.5 both
    // give about -6.02.
    const double decibels = 20 * std::log10(std::fabs(gain));
    return EkString::FromReal(decibels, std::fabs(decibels) < 10 ? 2 : 1);
}

EkString VolumeToText(double gain) {
    const EkString number = VolumeToNumberText(gain);
    return std::fabs(gain) < Nothing ? number : number + u" dB";
}

EkString FrequencyToText(double frequency, std::u16string_view separator) {
    // The size picks the number of digits, while the number itself keeps its sign. The limit of
    // 10000 appears twice and must stay the same in both places, or a number divided by 1000 would
    // be followed by "Hz".
    const double size = std::fabs(frequency);
    EkString text = size < 0.00001 ? EkString(u"0")
                    : size < 1     ? EkString::FromReal(frequency, 4)
                    : size < 10    ? EkString::FromReal(frequency, 2)
                    : size < 100   ? EkString::FromReal(frequency, 1)
                    : size < 10000 ? Rounded(frequency)
                                   : EkString::FromReal(frequency / 1000, 1);
    text += separator;
    text += size < 10000 ? u"Hz" : u"kHz";
    return text;
}

EkString Log10FrequencyToText(double logarithm, std::u16string_view separator) {
    return FrequencyToText(std::pow(10, logarithm), separator);
}

EkString FrequencyToNoteText(double frequency) {
    // Half tones above the C of octave -100, so that no note is negative.
    const double position = 12 * std::log2(frequency / 440) + 69 + 1188;
    // 440 Hz gives 69 + 1188 = 1257, which is 104 * 12 + 9 and so "A4 (0 cents)".
    const double note = RoundHalfUp(position);
    // Written as a negation so that NaN, from a negative frequency, fails too. The upper limit
    // keeps the conversion to int in range.
    if (!(note >= 0 && note < 1e6)) return {};
    const double cents = RoundHalfUp((position - note) * 100);
    return noteNames[int(note) % 12] + EkString::FromInteger(int(note) / 12 - 100) +
           (cents > 0 ? u" (+" : u" (") + EkString::FromInteger(int(cents)) + u" cents)";
}

EkString PanToText(double position) {
    if (std::fabs(position) < Nothing) return u"center";
    // Cut, but a percent that lost its last digits on the way through a host stays what it was.
    return EkString::FromInteger(ToInteger(std::fabs(position) * 100 + 0.0001)) +
           (position < 0 ? u"% left" : u"% right");
}

EkString DegreesToText(double turn) {
    if (std::fabs(turn) < Nothing) return u"0\u00b0 (0%)";
    return Rounded(turn * 360) + u"\u00b0 (" + EkString::FromReal(turn * 100, 1) + u"%)";
}

EkString TimeToMsText(double seconds) {
    const double size = std::fabs(seconds);
    const EkString number = size < Nothing  ? EkString(u"0")
                            : size < 0.0001 ? EkString::FromReal(seconds * 1000, 3)
                            : size < 0.001  ? EkString::FromReal(seconds * 1000, 2)
                            : size < 0.01   ? EkString::FromReal(seconds * 1000, 1)
                                            : Rounded(seconds * 1000);
    return number + u" ms";
}

EkString MIDINoteToText(int note) {
    // A negative note would give a negative index into the names. 69 is name 9 in octave 5, "A5",
    // which ReadNote turns back into 69.
    return note < 0 ? EkString() : noteNames[note % 12] + EkString::FromInteger(note / 12);
}

EkString SignalGeneratorShapeToText(double position) {
    // NaN fails both comparisons and becomes 0.
    position = position >= 15 ? 15 : position > 0 ? position : 0;
    // At most 14, so that there is a next name to blend with; 15 is then shape 14 with 100 percent
    // of the last one. 5.25 gives "75% Sine, 25% Harmonics", and 2.999 rounds to 100 percent and
    // shows the next name alone.
    const int shape = std::min(int(position), 14);
    const int percent = int(RoundHalfUp((position - shape) * 100));
    if (percent == 0) return shapeNames[shape];
    if (percent == 100) return shapeNames[shape + 1];
    return EkString::FromInteger(100 - percent) + u"% " + shapeNames[shape] + u", " +
           EkString::FromInteger(percent) + u"% " + shapeNames[shape + 1];
}

EkString PointToText(EkPoint point) {
    return EkString::FromInteger(point.x) + u"," + EkString::FromInteger(point.y);
}

EkPoint TextToPoint(std::u16string_view text) {
    return ReadPoint<int>(text, [](std::u16string_view number) { return int(TextToInteger(number)); });
}

EkPointF TextToRealPoint(std::u16string_view text) { return ReadPoint<double>(text, TextToReal); }

namespace {

// Holds two function pointers, so a new unit needs no class of its own. The constexpr constructor
// is what allows the constinit objects below.
struct Unit final : EkUnit {
    constexpr Unit(EkString (*show)(double), std::optional<double> (*read)(std::u16string_view))
        : show(show), read(read) {}
    EkString ToText(double value) const override { return show(value); }
    std::optional<double> FromText(std::u16string_view text) const override { return read(text); }

    EkString (*show)(double);
    std::optional<double> (*read)(std::u16string_view);
};

// A lambda stands where a function has another signature, such as the separator of
// FrequencyToText, or where the stored number differs. With squareRootGain a stored 0.5 means a
// gain of 0.25, shown as about -12 dB; reading takes the root, which exists because ReadGain never
// gives a negative gain.
constinit const Unit percents(PercentsToText, ReadPercents), gain(VolumeToText, ReadGain),
    squareRootGain([](double root) { return VolumeToText(root * root); },
                   [](std::u16string_view text) { return std::optional(std::sqrt(*ReadGain(text))); }),
    frequency([](double hertz) { return FrequencyToText(hertz); }, ReadFrequency),
    log10Frequency([](double logarithm) { return Log10FrequencyToText(logarithm); }, ReadLog10Frequency),
    pan(PanToText, ReadPan), degrees(DegreesToText, ReadDegrees), timeMs(TimeToMsText, ReadTime),
    timeMsOrPeak([](double seconds) { return TimeOrWord(seconds, u"Peak"); }, ReadTime),
    timeMsOrDisabled([](double seconds) { return TimeOrWord(seconds, u"Disabled"); }, ReadTime),
    ratio(RatioToText, ReadRatio),
    midiNote([](double note) { return MIDINoteToText(ToInteger(note)); }, ReadNote),
    signalGeneratorShape(SignalGeneratorShapeToText, ReadShape);

} // namespace

namespace EkUnits {
// Bound before any code runs, so the initializers of static objects in other sources can already
// use these units.
constinit const EkUnit &Percents = percents, &Gain = gain, &SquareRootGain = squareRootGain,
                       &Frequency = frequency, &Log10Frequency = log10Frequency, &Pan = pan,
                       &Degrees = degrees, &TimeMs = timeMs, &TimeMsOrPeak = timeMsOrPeak,
                       &TimeMsOrDisabled = timeMsOrDisabled, &Ratio = ratio, &MIDINote = midiNote,
                       &SignalGeneratorShape = signalGeneratorShape;
} // namespace EkUnits
