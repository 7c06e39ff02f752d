#pragma once

#include "graphs/meters/EkBarMeter.h"
#include "graphs/meters/MeterCounter.h"
#include "gui/EkPanel.h"

#include <functional>
#include <map>
#include <span>

class EkMenu;
struct MeterReading;

// A group of meters that show one plug-in: they share its channels, and a click on the value of one clears
// the highest values of all. It is no control; the meters lie wherever the editor puts them.
//
//     EkPeakMeter meters({.bars = 2}, [&](int source, MeterSink* sink) { plugin.SetMeter(source, sink); });
//     meters.AddPeakMeter(&panel, u"In", Plugin::InputMeter);
//     meters.AddIRPeakMeter(&panel, u"1", Plugin::FirstBandMeter);
//     meters.SetFormat(engineRate, channels);  // also after EditorChange::Processing
//     meters.Attach();                         // when the editor opens
//     meters.Update();                         // at each of its ticks
//     meters.Detach();                         // when it closes
class EkPeakMeter {
  public:
    struct Settings {
        int bars = 8;             // of each meter, at most 8
        bool valueButton = false; // the highest value stands below the bars
    };
    // Puts a sink where the sound of a source passes; null takes it away. Called while no lock is held.
    using AttachSink = std::function<void(int source, MeterSink* sink)>;

    EkPeakMeter(const Settings& settings, AttachSink attach);
    ~EkPeakMeter();
    EkPeakMeter(const EkPeakMeter&) = delete;
    EkPeakMeter& operator=(const EkPeakMeter&) = delete;

    class Item;
    class PeakMeter;
    class GainReductionMeter;
    class DifferenceMeter;
    class LoudnessMeter;
    // Linear levels, on a scale of the square root. They belong to their parents.
    EkControl& AddPeakMeter(EkControl* parent, const EkString& caption, int source);
    // What a gain takes away, from the top down.
    EkControl& AddGainReductionMeter(EkControl* parent, const EkString& caption, int source,
                                     EkStdColor color);
    // The same on a scale in dB, which ends at `lowest`.
    EkControl& AddGainReductionMeterLogarithmic(EkControl* parent, const EkString& caption, int source,
                                                double lowest, EkStdColor color);
    // Levels, and of these in blue what is taken away: by a gain of the same source, or up to another source.
    EkControl& AddIRPeakMeter(EkControl* parent, const EkString& caption, int source);
    EkControl& AddIOPeakMeter(EkControl* parent, const EkString& caption, int inputSource, int outputSource);
    // One bar in LU. A right click on it selects what it measures, if that is `switchable`.
    EkControl& AddLoudnessMeter(EkControl* parent, const EkString& caption, int source,
                                bool switchable = true);

    // Columns beside the meters: as high as their bars, with a scale or empty. With `facesRight` it stands to
    // the left of what it measures.
    EkControl& AddAxis(EkControl* parent, bool narrow = false);
    EkControl& AddAxisdB(EkControl* parent, bool side = false, bool ticks = false);
    // For logarithmic meters and loudness. Step 0: a quarter of it.
    EkControl& AddAxisdBLogarithmic(EkControl* parent, bool side, bool ticks, double lowest, double highest,
                                    int step = 0, bool labelled = false);

    // At which rate the sources play, and how many channels they have.
    void SetFormat(double sampleRate, int channels);
    int GetShownChannelCount() const { return std::min(channelCount, settings.bars); }
    void Attach();
    void Detach();
    // `now` in seconds.
    void Update(double now = GetSeconds());

    void ResetMaxima();
    void Reset();

  private:
    static double GetSeconds();
    void Connect(bool on);
    void Measure(const MeterReading& reading);
    template <class Meter, class... Arguments> EkControl& Add(Arguments&&... arguments);
    void AddChannels(EkMenu& menu) const;

    const Settings settings;
    const AttachSink attach;
    std::vector<EkControlPointerTo<Item>> items;
    std::map<int, std::unique_ptr<MeterCounter>> counters; // by source, while attached
    bool isAttached = false;
    double sampleRate = 44100;
    int channelCount = 2, firstChannel = 0;
    double lastUpdate = 0, lastSound = 0; // seconds
};
