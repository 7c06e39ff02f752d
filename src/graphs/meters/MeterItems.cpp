/*
 * Builds the controls of a meter and works out what its bars show. Measure feeds peaks or
 * reductions into levels, which rise at once and fall slowly, and in some meters into holds, which
 * stand for a while. UpdateDisplay later turns these into ranges on a square root or dB scale and
 * refreshes the text. Clicks and menus go back to the owning group, which may be gone by then.
 */
#include "graphs/meters/MeterItems.h"

#include "controls/EkButton.h"
#include "controls/lists/EkMenu.h"
#include "foundation/Rounding.h"
#include "gui/EkControlContent.h"
#include "gui/EkLayoutSide.h"
#include "gui/EkWindows.h"
#include "values/EkUnit.h"

using Item = EkPeakMeter::Item;

namespace {
constexpr double fallTime = 0.3, holdTime = 2; // seconds
constexpr int textInMiddle = EkDrawer::TextMiddle | EkDrawer::SingleLine;
// A negative value would have no real root and give NaN.
double Root(double value) { return std::sqrt(std::max(value, 0.0)); }
} // namespace

// ---- All meters ----

Item::Item(EkPeakMeter& owner, EkControl* parent, const EkString& caption, int source, int barCount)
    : EkContainer(parent, caption), source(source), shownChannels(barCount), owner(&owner) {
    useParentHelp = true;
    layoutRatio.x = 0;
    if (!caption.IsEmpty()) {
        auto* const name = new EkStatic(
            this, u"name", EkContentDataRef::ConstructText(caption, EkDrawer::TextCentered | textInMiddle),
            true);
        name->SetFont(EkStdFont::Bold);
        name->useParentHelp = name->exactMinimalSize = true;
        (new EkLayoutTop(this))->AddControl(*name);
    }
    if (owner.settings.valueButton) {
        valueButton = new EkButton(this, u"Content", EkContentDataRef::ConstructText(u" ", textInMiddle));
        valueButton->SetControlType(EkControlType::NoBackground);
        valueButton->minimalClientSize = {46, 16}; // "silence" in small letters
        valueButton->SetFont(EkStdFont::Small);
        valueButton->layoutRatio = {100, 0};
        valueButton->useParentHelp = valueButton->exactMinimalSize = true;
        valueButton->OnClick.AddHandler(*this, &Item::OnValueClick);
        valueButton->OnRightClick.AddHandler(*this, [this] { ShowMenu(*valueButton); });
        (new EkLayoutBottom(this))->AddControl(*valueButton);
    }
    auto* const row = new EkLayoutHorizontal(this);
    // Makes the full number of bars once. ShowChannels then only shows or hides them, so a change
    // of channels needs no new controls.
    for (int i = 0; i < barCount; ++i) {
        auto* const bar = new EkBarMeter(this, u"Channel" + EkString::FromInteger(i));
        bar->useParentHelp = bar->exactMinimalSize = true;
        bar->OnRightClick.AddHandler(*this, [this, bar] { ShowMenu(*bar); });
        row->AddControl(*bar);
        bars.Add(bar);
    }
}

void Item::ShowChannels(int count) {
    // A meter with fewer bars than channels keeps to its bars; the loudness meter stays at one.
    shownChannels = std::min(count, bars.GetCount());
    for (int i = 0; i < bars.GetCount(); ++i) bars[size_t(i)]->SetVisible(i < shownChannels);
    ComputeMinimalSize();
}

void Item::UpdateDisplay() {
    for (EkBarMeter* const bar : bars) bar->Update();
    if (!valueButton) return;
    const EkString text = GetValueText();
    // This runs at each tick, but the button gets new content only when its text differs.
    if (text == shownText) return;
    shownText = text;
    valueButton->SetContent(EkContentDataRef::ConstructText(text, textInMiddle));
}

// Not even silence is quite 0: what keeps filters from slow numbers adds a trace.
EkString Item::GetValueText() const { return VolumeToNumberText(maximum < 1e-10 ? 0 : maximum); }

void Item::OnValueClick() {
    // A plain click clears the whole group. With Ctrl, or when the group is gone, only this meter
    // is cleared.
    if (owner && !(EkWindows::Get().GetInputState() & EkSystemEvent::Ctrl)) return owner->ResetMaxima();
    ResetMaximum();
    UpdateDisplay();
}

void Item::ShowMenu(EkControl& clicked) {
    auto menu = std::make_unique<EkMenu>();
    if (owner) owner->AddChannels(*menu);
    // Nothing to choose: the owner is gone or already shows all its channels. Then no empty menu
    // opens.
    if (menu->GetList().GetItemCount() == 0) return;
    OpenMenu(std::move(menu), clicked, *this, [this](int first) {
        // The owner is tested again, as it may have gone while the menu was open.
        if (owner && first >= 0) owner->firstChannel = first;
    });
}

// ---- Levels ----

void MeterLevel::Add(double value, double frames, double sampleRate) {
    // Never quite 0: the lowest cell stays lit.
    constexpr double least = 1e-15;
    const double time = fallTime * sampleRate;
    // A louder value takes over at once. Otherwise the square falls to 37 % in 0.3 s, which is
    // 13230 frames at 44100 Hz, and the amplitude to 61 %. Going by frames makes the fall
    // independent of how often it is called. At a rate of 0 the old level is dropped instead of
    // dividing by 0.
    square = std::max({value * value, time > 0 ? square * std::exp(-frames / time) : 0, least});
}

void MeterHold::Add(double newValue, double frames, double sampleRate) {
    elapsed += frames;
    // A higher value is taken at once, a lower one only after 2 s, and then in one step. An equal
    // value does not start the time again.
    if (newValue <= value && elapsed < holdTime * sampleRate) return;
    value = newValue;
    elapsed = 0;
}

EkPeakMeter::PeakMeter::PeakMeter(EkPeakMeter& owner, EkControl* parent, const EkString& caption, int source)
    : PeakMeter(owner, parent, caption, source,
                EkBarMeter::Range({{EkStdColor::Shape, 0.9}, EkStdColor::Red})) {}

EkPeakMeter::PeakMeter::PeakMeter(EkPeakMeter& owner, EkControl* parent, const EkString& caption, int source,
                                  const EkBarMeter::Range& look)
    : Item(owner, parent, caption, source, owner.settings.bars) {
    for (int i = 0; i < bars.GetCount(); ++i) {
        Channel& channel = channels[size_t(i)];
        channel.levelRange = channel.holdRange = look;
        // The bars keep pointers into `channels`, so its elements must not move. The hold comes
        // last and so lies on top.
        bars[size_t(i)]->ranges = {&channel.levelRange, &channel.holdRange};
    }
}

void EkPeakMeter::PeakMeter::Add(Channel& channel, double value, int frames) {
    // No frames means that nothing was measured, which is not the same as a peak of 0.
    if (frames == 0) return;
    channel.level.Add(value, frames, GetSampleRate());
    channel.hold.Add(value, frames, GetSampleRate());
    maximum = std::max(maximum, value);
}

void EkPeakMeter::PeakMeter::Measure(const MeterReading& reading, const MeterReading&) {
    for (int i = 0; i < shownChannels; ++i) {
        // Bar 0 shows the first channel chosen in the menu. SetFormat keeps that choice within the
        // channels there are.
        const auto& [peak, frames] = reading.peaks[GetFirstChannel() + i];
        Add(channels[size_t(i)], peak, frames);
    }
}

void EkPeakMeter::PeakMeter::UpdateDisplay() {
    for (Channel& channel : channels) {
        // The root gives quiet sound more room: an amplitude of 0.25 fills half the bar.
        channel.levelRange.Set(0, std::sqrt(channel.level.GetAmplitude()));
        const double held = std::sqrt(channel.hold.value);
        channel.holdRange.Set(held, held);
    }
    Item::UpdateDisplay();
}

void EkPeakMeter::PeakMeter::Reset() {
    for (Channel& channel : channels) channel.level = {}, channel.hold = {};
    maximum = 0;
}

// ---- Reduction ----

EkPeakMeter::GainReductionMeter::GainReductionMeter(EkPeakMeter& owner, EkControl* parent,
                                                    const EkString& caption, int source, double lowest,
                                                    EkStdColor color)
    : PeakMeter(owner, parent, caption, source, EkBarMeter::Range({color})), lowest(lowest) {
    // New ranges lie at 0, the bottom, but no reduction belongs at the top. This moves them there
    // before the first tick.
    GainReductionMeter::UpdateDisplay();
}

void EkPeakMeter::GainReductionMeter::Measure(const MeterReading& reading, const MeterReading&) {
    for (int i = 0; i < shownChannels; ++i) {
        const auto& [gain, frames] = reading.gains[GetFirstChannel() + i];
        // Keeps the reduction instead of the gain, so that level and hold can treat it like a
        // peak: a gain of 0.25 becomes 0.75. A gain above 1 counts as no reduction.
        Add(channels[size_t(i)], std::max(1.0 - gain, 0.0), frames);
    }
}

double EkPeakMeter::GainReductionMeter::GetPlace(double gain) const {
    if (lowest >= 0) return Root(gain);
    // With `lowest` at -24, a gain of 0.5 is -6.02 dB and lies at 17.98 / 24 = 0.75. The limit of
    // 1e-20 keeps the logarithm finite for a gain of 0.
    return ClampNumber((20 * std::log10(std::max(gain, 1e-20)) - lowest) / -lowest, 0, 1);
}

void EkPeakMeter::GainReductionMeter::UpdateDisplay() {
    for (Channel& channel : channels) {
        // Reaches from the present gain to the top, so more reduction makes it grow downwards. On
        // the root scale a gain of 0.25 fills the bar from 0.5 to 1.
        channel.levelRange.Set(GetPlace(1 - channel.level.GetAmplitude()), 1);
        const double held = GetPlace(1 - channel.hold.value);
        channel.holdRange.Set(held, held);
    }
    Item::UpdateDisplay();
}

// The highest reduction is turned back into the lowest gain, which is what the text shows.
EkString EkPeakMeter::GainReductionMeter::GetValueText() const { return VolumeToNumberText(1 - maximum); }

// ---- Two at once ----

EkPeakMeter::DifferenceMeter::DifferenceMeter(EkPeakMeter& owner, EkControl* parent, const EkString& caption,
                                              Kind kind, int source, int outputSource)
    : Item(owner, parent, caption, source, owner.settings.bars), kind(kind), outputSource(outputSource) {
    // One range per bar is enough: its first part is what remains, its second what is taken away.
    for (int i = 0; i < bars.GetCount(); ++i) bars[size_t(i)]->ranges = {&channels[size_t(i)].range};
}

void EkPeakMeter::DifferenceMeter::Measure(const MeterReading& reading, const MeterReading& output) {
    for (int i = 0; i < shownChannels; ++i) {
        const int index = GetFirstChannel() + i;
        const auto& [peak, frames] = reading.peaks[index];
        if (frames > 0) channels[size_t(i)].input.Add(peak, frames, GetSampleRate());
        const auto& [value, secondFrames] =
            kind == InputAndOutput ? output.peaks[index] : reading.gains[index];
        // Both values bring their own frames, so one can move on while nothing has come for the
        // other.
        if (secondFrames > 0)
            channels[size_t(i)].second.Add(kind == InputAndOutput ? value : std::max(1.0 - value, 0.0),
                                           secondFrames, GetSampleRate());
    }
}

void EkPeakMeter::DifferenceMeter::UpdateDisplay() {
    for (auto& [input, second, range] : channels) {
        const double level = input.GetAmplitude(), other = second.GetAmplitude();
        // With a level of 0.64 and a reduction of 0.5, the first colour ends at the root of 0.64 *
        // 0.51, about 0.57, and the bar at 0.8. Without reduction the added 0.01 puts that end
        // just past the bar's, so no second colour is left over.
        range.parts[0].end = Root(kind == InputAndOutput ? other : level * (1 - other + 0.01));
        range.Set(0, Root(level));
    }
    Item::UpdateDisplay();
}

void EkPeakMeter::DifferenceMeter::Reset() {
    // Clears only the levels. The ranges follow in UpdateDisplay, which EkPeakMeter::Reset calls
    // next.
    for (Channel& channel : channels) channel.input = channel.second = {};
}
