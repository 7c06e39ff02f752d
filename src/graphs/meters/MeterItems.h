#pragma once

#include "dsp/EkAudioIntegratedLoudnessComputer.h"
#include "graphs/meters/EkPeakMeter.h"

#include <array>

class EkButton;

// What came from a source since the last update.
struct MeterReading {
    MeterCounter::Extreme peaks[MeterCounter::MaximumChannels], gains[MeterCounter::MaximumChannels];
    std::vector<MeterCounter::Hop> hops;
    bool isMadeUp = false; // silence, since the host sends nothing
};

// One meter: a caption, a bar for each channel, and below them its value if the group shows values.
class EkPeakMeter::Item : public EkContainer {
  public:
    Item(EkPeakMeter& owner, EkControl* parent, const EkString& caption, int source, int barCount);

    const int source;
    virtual bool MeasuresLoudness() const { return false; }
    virtual bool MeasuresPlain() const { return false; }
    // Of another source, for meters that compare two.
    virtual int GetSecondSource() const { return source; }

    virtual void Measure(const MeterReading& reading, const MeterReading& second) = 0;
    virtual void UpdateDisplay();
    virtual void Reset() = 0;
    virtual void ResetMaximum() { maximum = 0; }
    virtual void ShowMenu(EkControl& clicked);
    void ShowChannels(int count);

  protected:
    virtual EkString GetValueText() const;

    int GetFirstChannel() const { return owner ? owner->firstChannel : 0; }
    double GetSampleRate() const { return owner ? owner->sampleRate : 0; }

    double maximum = 0; // since the user has cleared it
    int shownChannels;
    EkList<EkBarMeter*> bars;

  private:
    friend class EkPeakMeter;
    void OnValueClick();

    EkPeakMeter* owner; // null once it is gone
    EkButton* valueButton = nullptr;
    EkString shownText;
};

// Falls by 4.3 dB in 0.3 s.
struct MeterLevel {
    void Add(double value, double frames, double sampleRate);
    double GetAmplitude() const { return std::sqrt(square); }
    double square = 0;
};

// Keeps a peak for 2 s, then drops to the present one.
struct MeterHold {
    void Add(double value, double frames, double sampleRate);
    double value = 0, elapsed = 0; // frames
};

class EkPeakMeter::PeakMeter : public Item {
  public:
    PeakMeter(EkPeakMeter& owner, EkControl* parent, const EkString& caption, int source);
    void Measure(const MeterReading& reading, const MeterReading& second) override;
    void UpdateDisplay() override;
    void Reset() override;

  protected:
    struct Channel {
        MeterLevel level;
        MeterHold hold;
        EkBarMeter::Range levelRange, holdRange;
    };
    PeakMeter(EkPeakMeter& owner, EkControl* parent, const EkString& caption, int source,
              const EkBarMeter::Range& look);
    void Add(Channel& channel, double value, int frames);
    std::array<Channel, MeterCounter::MaximumChannels> channels;
};

class EkPeakMeter::GainReductionMeter final : public PeakMeter {
  public:
    // `lowest` in dB is the end of a logarithmic scale, 0: the square root.
    GainReductionMeter(EkPeakMeter& owner, EkControl* parent, const EkString& caption, int source,
                       double lowest, EkStdColor color);
    void Measure(const MeterReading& reading, const MeterReading& second) override;
    void UpdateDisplay() override;

  protected:
    EkString GetValueText() const override;

  private:
    double GetPlace(double gain) const;
    const double lowest;
};

// Levels with a part in blue: what a gain takes away from them, or what an output lacks.
class EkPeakMeter::DifferenceMeter final : public Item {
  public:
    enum Kind { InputAndReduction, InputAndOutput };
    DifferenceMeter(EkPeakMeter& owner, EkControl* parent, const EkString& caption, Kind kind, int source,
                    int outputSource);
    int GetSecondSource() const override { return outputSource; }
    void Measure(const MeterReading& reading, const MeterReading& second) override;
    void UpdateDisplay() override;
    void Reset() override;

  private:
    struct Channel {
        MeterLevel input, second;
        EkBarMeter::Range range{{EkStdColor::Shape, EkStdColor::Blue}};
    };
    const Kind kind;
    const int outputSource;
    std::array<Channel, MeterCounter::MaximumChannels> channels;
};

// Loudness after ITU-R BS.1770, in units above -23 LUFS.
class EkPeakMeter::LoudnessMeter final : public Item {
  public:
    LoudnessMeter(EkPeakMeter& owner, EkControl* parent, const EkString& caption, int source,
                  bool switchable);
    bool MeasuresLoudness() const override { return true; }
    bool MeasuresPlain() const override { return !weights; }
    void Measure(const MeterReading& reading, const MeterReading& second) override;
    void UpdateDisplay() override;
    void Reset() override;
    void ResetMaximum() override;
    void ShowMenu(EkControl& clicked) override;
    void Choose(int value); // in the menu
    double GetLoudness() const;

  protected:
    EkString GetValueText() const override;

  private:
    enum Mode { Momentary, ShortTerm, Integrated };
    double GetMean(int hopCount) const;
    double GetPower() const;

    const bool switchable;
    Mode mode = ShortTerm;
    bool weights = true;
    std::array<double, 3 * MeterCounter::HopsPerSecond> hops{}; // a ring of the last 3 s
    size_t hopCount = 0;
    double loudest = 0;

    // Gets ten hops at once, while it is selected.
    EkAudioIntegratedLoudnessComputer integrated;
    double collected = 0;
    int collectedHops = 0;

    EkBarMeter::Range valueRange, maximumRange;
};
