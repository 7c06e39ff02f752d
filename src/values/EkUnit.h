#pragma once

#include "foundation/EkString.h"
#include "foundation/EkVector2DT.h"

#include <optional>

// How a quantity is shown and read. Values with units and parameter records share these; a parameter whose
// text depends on others brings its own.
class EkUnit {
  public:
    virtual EkString ToText(double value) const = 0;
    // Nothing for a text that stands for no value.
    virtual std::optional<double> FromText(std::u16string_view text) const = 0;

  protected:
    ~EkUnit() = default;
};

// Reading takes the leading number and ignores what follows, except for the words that a shown text needs to
// give its value back: "50% left", "12.0 kHz", "silence".
namespace EkUnits {
extern const EkUnit &Percents,        // 1 is "100.0%"
    &Gain,                            // linear, 1 is "0.00 dB"
    &SquareRootGain,                  // the square root of a linear gain
    &Frequency,                       // Hz
    &Log10Frequency,                  // decimal logarithm of Hz
    &Pan,                             // -1 left to 1 right
    &Degrees,                         // 1 is a full turn
    &TimeMs,                          // seconds, shown in milliseconds
    &TimeMsOrPeak, &TimeMsOrDisabled, // the same with a word in place of no time
    &Ratio,                           // of a compressor: 4 is "4.00 : 1", 0 is "1 : 2.00", 20 is "Infinity"
    &MIDINote,                        // 60 is "C5"
    &SignalGeneratorShape;            // 0 to 15, between whole numbers two shapes are mixed
} // namespace EkUnits

EkString PercentsToText(double fraction);
EkString VolumeToText(double gain);
// Without the unit.
EkString VolumeToNumberText(double gain);
EkString FrequencyToText(double frequency, std::u16string_view separator = u" ");
EkString Log10FrequencyToText(double logarithm, std::u16string_view separator = u" ");
// "A4 (+3 cents)"; empty for what is no frequency.
EkString FrequencyToNoteText(double frequency);
EkString PanToText(double position);
EkString DegreesToText(double turn);
EkString TimeToMsText(double seconds);
// Numbered one octave above the names of frequencies: 69 is "A5".
EkString MIDINoteToText(int note);
EkString SignalGeneratorShapeToText(double position);

EkString PointToText(EkPoint point);
// "640,480" or "640;480"; a missing number is 0.
EkPoint TextToPoint(std::u16string_view text);
EkPointF TextToRealPoint(std::u16string_view text);
