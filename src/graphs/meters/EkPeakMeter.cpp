/*
 * Runs a group of meters from the sound to the display. Attach puts one counter into the sound of
 * each source in use. At each tick Update empties the counters into readings, hands each meter the
 * readings of its two sources and lets it redraw. After half a second without sound, and for the
 * time spent detached, made-up silence takes the place of readings, so that levels go on falling.
 * The meters belong to their parent controls and can vanish before the group, so their pointers
 * are tested before use.
 */
#include "graphs/meters/EkPeakMeter.h"

#include "controls/EkAxisRenderer.h"
#include "controls/EkStaticAxis.h"
#include "controls/lists/EkMenu.h"
#include "foundation/Rounding.h"
#include "foundation/Translate.h"
#include "graphs/meters/MeterItems.h"
#include "gui/ControlLook.h"
#include "gui/EkControlContent.h"
#include "gui/EkLayoutSide.h"

#include <chrono>

namespace {

// Stands beside meters: has the rows of their captions and values, so that what is between them is as high as
// the bars.
class AxisColumn final : public EkContainer {
  public:
    AxisColumn(EkControl* parent, bool narrow, bool hasValueRow,
               std::unique_ptr<EkAxisRendererList> axis = {}, bool side = false, bool ticks = false)
        : EkContainer(parent), renderer(std::move(axis)) {
        useParentHelp = true;
        layoutRatio.x = 0;
        const auto add = [this](EkString id, const EkString& text) {
            auto* const row = new EkStatic(
                this, std::move(id),
                EkContentDataRef::ConstructText(text, EkDrawer::TextMiddle | EkDrawer::SingleLine));
            row->useParentHelp = true;
            return row;
        };
        EkStatic* const name = add(u"name", {});
        name->minimalClientSize.x = narrow ? 21 : 32;
        // As high as a caption.
        name->SetContent(EkContentDataRef::ConstructText(u" ", EkDrawer::TextMiddle | EkDrawer::SingleLine));
        name->SetFont(EkStdFont::Bold);
        (new EkLayoutTop(this))->AddControl(*name);
        // The row has the small font and the 16 pixels of the value button in Item. If they
        // differed, scale and bars would no longer line up.
        if (hasValueRow) {
            EkStatic* const value = add(u"Content", u" ");
            value->SetFont(EkStdFont::Small);
            value->layoutRatio = {};
            value->minimalClientSize.y = 16;
            (new EkLayoutBottom(this))->AddControl(*value);
        }
        // Without a renderer the middle stays empty and `scale` null, which GetContentSize tests
        // for.
        if (!renderer) return;
        scale = new EkStaticAxis(this, u"dB", renderer.get());
        scale->hasTicks = ticks;
        scale->isBehind = side;
        scale->useParentHelp = true;
        SetClientControl(scale);
    }

    // Wide enough for its captions.
    EkPoint GetContentSize() override {
        if (!scale) return {};
        ControlMeasurer measurer(*scale);
        int width = 0;
        // The widest caption decides. No height is asked for.
        for (const auto& mark : renderer->GetMarks())
            width = std::max(width, mark->caption->ComputeSize(measurer.GetDrawer()).x);
        return {width, 0};
    }

  private:
    const std::unique_ptr<EkAxisRendererList> renderer;
    EkStaticAxis* scale = nullptr;
};

// Empties the counter: a call gets only what came since the one before. So a source is read once
// per tick, and its meters share the reading.
MeterReading Take(MeterCounter& counter) {
    MeterReading reading;
    for (int c = 0; c < MeterCounter::MaximumChannels; ++c) {
        reading.peaks[c] = counter.TakePeak(c);
        reading.gains[c] = counter.TakeGain(c);
        // Nothing comes of channels that have long been silent.
        if (reading.peaks[c].frames == 0) reading.peaks[c] = {0, reading.peaks[0].frames};
        // A gain that nobody reported counts as 1, no reduction, for as long as channel 0 was
        // measured. If that has 480 frames and channel 1 none, channel 1 becomes {1, 480}. If
        // channel 0 has none either, 0 frames remain, and the meters skip the entry.
        if (reading.gains[c].frames == 0) reading.gains[c] = {1, reading.gains[0].frames};
    }
    for (MeterCounter::Hop hop; counter.TakeHop(hop);) reading.hops.push_back(hop);
    return reading;
}

// Judges by channel 0 alone. The hops for loudness are not looked at.
bool IsEmpty(const MeterReading& reading) {
    return reading.peaks[0].frames == 0 && reading.gains[0].frames == 0;
}

// Makes what a counter would give after `seconds` of silence: peaks of 0 and gains of 1. At 44100
// Hz, 0.5 s become 22050 frames and 50 hops without energy. Negative time counts as none.
MeterReading MakeSilence(double seconds, double sampleRate) {
    MeterReading reading;
    // Tells LoudnessMeter to keep this pause out of the integrated loudness.
    reading.isMadeUp = true;
    const int frames = ToInteger(std::max(seconds, 0.0) * sampleRate);
    for (auto& peak : reading.peaks) peak = {0, frames};
    for (auto& gain : reading.gains) gain = {1, frames};
    // More than the longest window has no effect.
    reading.hops.resize(size_t(ClampNumber(seconds, 0, 4) * MeterCounter::HopsPerSecond));
    return reading;
}

} // namespace

EkPeakMeter::EkPeakMeter(const Settings& settings, AttachSink attach)
    : settings(settings), attach(std::move(attach)) {}

EkPeakMeter::~EkPeakMeter() {
    // The sinks must leave the sound before the counters are freed with the group. The controls
    // may live longer, and a null owner tells them that it is gone.
    Detach();
    for (const auto& item : items)
        if (item) item->owner = nullptr;
}

// A steady clock does not jump when the system time is set. Whoever passes another `now` to Update
// must take it from this clock, because Attach starts from it.
double EkPeakMeter::GetSeconds() {
    return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count();
}

// ---- Meters ----

template <class Meter, class... Arguments> EkControl& EkPeakMeter::Add(Arguments&&... arguments) {
    auto& item = *new Meter(*this, std::forward<Arguments>(arguments)...);
    items.push_back(item);
    item.ShowChannels(GetShownChannelCount());
    // The new meter may need a counter that does not exist yet. Connecting replaces the other
    // counters too, and what they held since the last tick is dropped.
    if (isAttached) Connect(true);
    return item;
}

EkControl& EkPeakMeter::AddPeakMeter(EkControl* parent, const EkString& caption, int source) {
    return Add<PeakMeter>(parent, caption, source);
}
EkControl& EkPeakMeter::AddGainReductionMeter(EkControl* parent, const EkString& caption, int source,
                                              EkStdColor color) {
    // A lowest value of 0 selects the scale of the square root, a negative one the scale in dB.
    return Add<GainReductionMeter>(parent, caption, source, 0, color);
}
EkControl& EkPeakMeter::AddGainReductionMeterLogarithmic(EkControl* parent, const EkString& caption,
                                                         int source, double lowest, EkStdColor color) {
    return Add<GainReductionMeter>(parent, caption, source, lowest, color);
}
EkControl& EkPeakMeter::AddIRPeakMeter(EkControl* parent, const EkString& caption, int source) {
    return Add<DifferenceMeter>(parent, caption, DifferenceMeter::InputAndReduction, source, source);
}
EkControl& EkPeakMeter::AddIOPeakMeter(EkControl* parent, const EkString& caption, int inputSource,
                                       int outputSource) {
    return Add<DifferenceMeter>(parent, caption, DifferenceMeter::InputAndOutput, inputSource, outputSource);
}
EkControl& EkPeakMeter::AddLoudnessMeter(EkControl* parent, const EkString& caption, int source,
                                         bool switchable) {
    return Add<LoudnessMeter>(parent, caption, source, switchable);
}

EkControl& EkPeakMeter::AddAxis(EkControl* parent, bool narrow) {
    return *new AxisColumn(parent, narrow, settings.valueButton);
}
EkControl& EkPeakMeter::AddAxisdB(EkControl* parent, bool side, bool ticks) {
    return *new AxisColumn(parent, false, settings.valueButton, std::make_unique<EkAxisRendererVolumedB>(0),
                           side, ticks);
}
EkControl& EkPeakMeter::AddAxisdBLogarithmic(EkControl* parent, bool side, bool ticks, double lowest,
                                             double highest, int step, bool labelled) {
    // About four steps to the scale: from -36 to 18 it is 54 / 4 = 13.5, rounded to 14. A range
    // below 2 would round to 0, hence the lower limit of 1.
    if (step <= 0) step = std::max(int(RoundHalfUp((highest - lowest) / 4)), 1);
    return *new AxisColumn(parent, !labelled, settings.valueButton,
                           std::make_unique<EkAxisRendererVolumedBValues>(lowest, highest, step, labelled),
                           side, ticks);
}

// Offers the runs of neighbouring channels that fit the bars, or nothing if all channels are shown
// already. Four channels on two bars give 1 & 2, 2 & 3 and 3 & 4. The value of an entry is its
// first channel counted from 0, which Item::ShowMenu stores in `firstChannel`.
void EkPeakMeter::AddChannels(EkMenu& menu) const {
    const int shown = GetShownChannelCount();
    for (int first = 0; first + shown <= channelCount && shown < channelCount; ++first) {
        EkString text = Translate(u"Show channels") + u" ";
        for (int i = 1; i <= shown; ++i) {
            if (i > 1) text += u" & ";
            text += EkString::FromInteger(first + i);
        }
        menu.AddItem(text, first, first == firstChannel ? EkStdIcon::CheckBoxOn : EkStdIcon::CheckBoxOff);
    }
}

// ---- Sound ----

void EkPeakMeter::SetFormat(double newSampleRate, int channels) {
    sampleRate = newSampleRate;
    channelCount = std::clamp(channels, 1, MeterCounter::MaximumChannels);
    // Needs the new `channelCount`, which GetShownChannelCount reads. With two bars and
    // `firstChannel` at 6, a change from 8 channels to 4 moves it to 2, so no meter reads past the
    // last channel.
    firstChannel = std::clamp(firstChannel, 0, channelCount - GetShownChannelCount());
    for (const auto& item : items)
        if (item) item->ShowChannels(GetShownChannelCount());
    if (isAttached) Connect(true);
}

void EkPeakMeter::Attach() {
    if (std::exchange(isAttached, true)) return;
    // What was seen last has fallen meanwhile.
    const double now = GetSeconds();
    // `lastUpdate` still holds the last tick here, so this has to come before it is overwritten.
    Measure(MakeSilence(now - lastUpdate, sampleRate));
    // Counting from now gives the first block half a second to arrive before Update turns to
    // silence.
    lastUpdate = lastSound = now;
    Connect(true);
}

void EkPeakMeter::Detach() {
    if (std::exchange(isAttached, false)) Connect(false);
}

// Makes new counters, changes the sinks over and only then frees the old counters. With `on` false
// there are no new ones, so the sources in use get null.
void EkPeakMeter::Connect(bool on) {
    std::map<int, std::unique_ptr<MeterCounter>> fresh;
    for (const auto& item : items) {
        if (!item || !on) continue;
        for (const int source : {item->source, item->GetSecondSource()}) {
            // Meters of one source share a counter, but only one made for loudness keeps hops. So
            // a loudness meter replaces a plain counter made before it, while other meters take
            // what is there. The lookup leaves a null entry for a new source, which the next line
            // fills.
            if (fresh[source] && !item->MeasuresLoudness()) continue;
            fresh[source] = std::make_unique<MeterCounter>(sampleRate, item->MeasuresLoudness());
        }
    }
    for (const auto& [source, counter] : counters)
        if (!fresh.contains(source)) attach(source, nullptr);
    // A source that stays in use goes straight from its old sink to the new one. The old counters
    // must live through these calls, since the sound may still be writing to them.
    for (const auto& [source, counter] : fresh) attach(source, counter.get());
    counters = std::move(fresh); // nobody uses the old ones any more
}

void EkPeakMeter::Measure(const MeterReading& reading) {
    for (const auto& item : items)
        if (item) item->Measure(reading, reading);
}

void EkPeakMeter::Update(double now) {
    constexpr double patience = 0.5; // seconds; a block may be long
    std::map<int, MeterReading> readings;
    for (const auto& [source, counter] : counters) {
        MeterReading& reading = readings[source] = Take(*counter);
        if (!IsEmpty(reading)) lastSound = now;
    }
    // A tick may fall between two long blocks and find nothing. Until the patience ends, the empty
    // readings are passed on and levels stand still instead of flickering. Sound from any one
    // source puts off the silence for the whole group.
    if (now - lastSound > patience) {
        Measure(MakeSilence(now - lastUpdate, sampleRate));
    } else {
        for (const auto& item : items)
            if (item) item->Measure(readings[item->source], readings[item->GetSecondSource()]);
    }
    lastUpdate = now;
    for (const auto& item : items) {
        if (!item) continue;
        item->UpdateDisplay();
        // Plain energy costs the sound extra work, so it is counted only while the meter wants it.
        // This is set at each tick because a new counter starts without it.
        if (const auto found = counters.find(item->source);
            found != counters.end() && item->MeasuresLoudness())
            found->second->measuresPlain = item->MeasuresPlain();
    }
}

void EkPeakMeter::ResetMaxima() {
    for (const auto& item : items) {
        if (!item) continue;
        item->ResetMaximum();
        // Redraws at once, so that a click has its effect before the next tick.
        item->UpdateDisplay();
    }
}

void EkPeakMeter::Reset() {
    for (const auto& item : items) {
        if (!item) continue;
        item->Reset();
        item->UpdateDisplay();
    }
}
