/*
 * Builds the settings dialog panel by panel from what the plug-in holds, and passes changes back
 * to it through callbacks as the user makes them. The constructor runs the Create methods in turn;
 * these make their check boxes with AddBox, for independent switches, or AddChoice, for the boxes
 * of one group. The slope and the default band count live in members because their controls write
 * into them by address. SurroundWindow, opened from the channel mode panel, edits its own copy of
 * the channel switches and hands over the whole copy after each change.
 */
#include "editor/windows/SettingsWindow.h"

#include "controls/EkButton.h"
#include "controls/EkSelector.h"
#include "controls/EkTracker.h"
#include "controls/dialogs/Dialogs.h"
#include "editor/PluginPresets.h"
#include "foundation/EkFormatter.h"
#include "gui/EkControlContent.h"
#include "gui/EkLayoutGrid.h"
#include "gui/EkLayoutSide.h"
#include "gui/EkPanel.h"
#include "gui/EkWindows.h"
#include "io/MakerServer.h"
#include "plugin/ChannelMode.h"
#include "values/EkValueList.h"
#include "values/EkValueNumber.h"

namespace {

// Attribute in the global configuration, not in that of the plug-in: CreateGeneral both reads and
// writes it there.
constexpr std::u16string_view bandCountKey = u"DefaultBandCount";

// How often parameters that move are looked at.
constexpr struct {
    EkString name, text;
    // Goes to SetSmoothingBlock as it is. CreateProtection marks a level only if GetSmoothingBlock
    // returns exactly this number, so with a value between two levels no box is marked.
    int32_t frames;
} protectionLevels[] = {
    {u"Minimal protection", u"Minimal quality, minimal CPU hit.", 2048},
    {u"Normal protection", u"Normal quality, average CPU hit, usually good enough.", 256},
    {u"High protection", u"High quality, higher CPU hit.", 32},
    {u"Very high protection", u"Very high quality, very high CPU hit, artifacts very rare.", 8},
    {u"Extreme protection",
     u"Maximum quality, extreme CPU hit, artifacts caused only by digital audio limitations.", 1},
};

// The position in this list is the numeric value of EkCrossoverType. CreateCrossover casts the
// type to an index and back, so the order here must follow the enumeration.
constexpr EkString slopeNames[] = {u"12dB/oct", u"24dB/oct", u"48dB/oct",
                                   u"72dB/oct", u"96dB/oct", u"120dB/oct"};

} // namespace

SettingsWindow::SettingsWindow(EkControl& owner, EkHarvonelAudioEffectPlugin& plugin, PluginPresets& presets)
    : EkWindow(&owner, u"Settings", Translate(u"Settings"), true), plugin(plugin), presets(presets) {
    saveSubcontrolState = false; // it shows what is, not what was
    auto* const grid = new EkLayoutGrid(this, 2);
    // Callers pass the caption untranslated, since it is translated here. The panel joins the grid
    // before it is filled, so the order of the calls below is the order of the panels.
    const auto add = [&](EkString id, const EkString& caption, void (SettingsWindow::*fill)(EkControl&)) {
        auto* const panel = new EkPanel(this, std::move(id));
        panel->SetCaption(Translate(caption), EkCaptionType::Normal);
        grid->AddControl(*panel);
        (this->*fill)(*panel);
    };
    add(u"general", u"General settings", &SettingsWindow::CreateGeneral);
    add(u"Crossover", u"Crossover", &SettingsWindow::CreateCrossover);
    add(u"Channel", u"Channel mode", &SettingsWindow::CreateChannelModes);
    add(u"Modulator", u"Automation protection", &SettingsWindow::CreateProtection);
}

// Makes a switch that stands for itself. The mark is set before the handler is attached, so
// building the window can't run `change`. Title and text must come translated.
EkCheckBox& SettingsWindow::AddBox(EkControl& panel, EkString id, const EkString& title, const EkString& text,
                                   bool isOn, std::function<void(bool)> change) {
    auto* const box = new EkCheckBoxWithInfo(&panel, std::move(id), title, text);
    box->SetCheck(isOn);
    box->OnChange.AddHandler(*this, [this, box, change = std::move(change)] {
        const bool wanted = box->IsChecked();
        // When `change` throws, the failure is reported and the mark goes back, so that the box
        // keeps showing what is really in force. `wanted` is read beforehand because both the
        // change and the way back depend on it.
        if (!ReportFailures(*this, [&] { change(wanted); }) && box) box->SetCheck(!wanted);
    });
    (new EkLayoutTop(&panel))->AddControl(*box);
    return *box;
}

void SettingsWindow::CreateGeneral(EkControl& panel) {
    const bool exchanges =
        TextToInteger(plugin.LoadPluginConfiguration().GetAttributeOrDefault(PluginPresets::exchangeSwitch)) != 0;
    EkCheckBox& exchange =
        AddBox(panel, u"enableonlinepresetexchange", Translate(u"Enable online preset exchange"),
               Translate(u"This feature shares your presets and receives presets from other users."),
               exchanges, [this](bool isOn) {
                   plugin.EditPluginConfiguration([&](EkXMLItem& configuration) {
                       configuration.SetAttributeInteger(PluginPresets::exchangeSwitch, isOn);
                   });
               });
    auto* const now = new EkButton(&panel, u"onlinepresetexchangenow", u"Exchange now!");
    now->layoutRatio.x = 0;
    now->OnClick.AddHandler(*this, [this] { presets.GetPlugin().ExchangePresets(*this); });
    // The last layout is the row that AddBox has just made for the exchange box, so the button
    // lands in that row. Another AddBox between the two would move it to the wrong one.
    panel.layouts.back()->AddControl(*now);
    if (GetMakerServer().host.IsEmpty()) { // nobody to exchange with
        exchange.SetEnabled(false);
        now->SetEnabled(false);
    }
    AddBox(panel, u"showconfirmations", Translate(u"Show confirmations for destructive actions"),
           Translate(u"Should a confirmation window be shown when reseting settings etc.?"),
           plugin.GetConfirmationEnabled(), [this](bool isOn) { plugin.SetConfirmationEnabled(isOn); });
    AddBox(panel, u"hqupsampling", Translate(u"High-quality upsampling"),
           Translate(u"Provides maximum quality when upsampling, but requires more CPU and induces latency."),
           plugin.GetFormat().linearPhase, [this](bool isOn) { plugin.SetLinearPhaseUpsampling(isOn); });
    AddBox(panel, u"TabletMode", Translate(u"Tablet mode"),
           Translate(u"Enables better support for tablets at the expense of worse support for mouse."),
           EkWindows::Get().tabletMode, [this](bool isOn) {
               // Saving comes first: if it throws, the running mode keeps its old value and AddBox
               // takes the mark back, so that file, mode and box still agree.
               plugin.SaveTabletMode(isOn);
               EkWindows::Get().tabletMode = isOn;
           });
    AddBox(
        panel, u"SurroundActivated", Translate(u"Activate surround"),
        Translate(u"You may disable surround for some older hosts, which do not support surround compliant "
                  u"plugins."),
        plugin.GetSurround(), [this](bool isOn) {
            // If this throws, the message below is skipped, and nobody is asked to restart for a
            // change that wasn't made.
            plugin.SetSurround(isOn);
            ShowInformationMessage(
                Translate(u"Please restart your host for the settings to take effect. You may "
                          u"also need to make your host rescan the plugins."),
                *this);
        });

    // Without a stored attribute the count is 3. The tracker's value works on this member by
    // address, which is why it isn't a local variable.
    defaultBandCount =
        int32_t(TextToInteger(plugin.LoadGlobalConfiguration().GetAttributeOrDefault(bandCountKey, u"3")));
    auto value = std::make_unique<EkValueNumber<int32_t>>(&defaultBandCount, 1, LimiterBands::Maximum);
    // The configuration may hold a number outside of 1 to LimiterBands::Maximum, so it is brought
    // into the range before the tracker shows it.
    value->Clamp();
    new EkLayoutGrid(&panel, 2);
    auto* const tracker = new EkTracker(&panel, u"DefaultBands", std::move(value));
    panel.AddLabel(EkContentDataRef::ConstructText(Translate(u"Default bands")), *tracker);
    // Each time it writes a file: once for a whole drag.
    const auto save = [this] {
        // During a drag the member already follows the tracker, but nothing is written until the
        // mouse lets go.
        if (holdsBandCount) return;
        ReportFailures(*this, [&] {
            plugin.EditGlobalConfiguration([&](EkXMLItem& configuration) {
                configuration.SetAttributeInteger(bandCountKey, defaultBandCount);
            });
        });
    };
    tracker->OnChange.AddHandler(*this, save);
    // In a drag from 3 to 6, `edit.item` is true at the start, so this save and those of OnChange
    // return at once. At the end it is false, and this save writes 6. The flag must be set before
    // the call, or the last value would be held back. Changes made without a drag are written by
    // OnChange alone.
    tracker->OnEdit.AddHandler(*this, [this, save](EkOnItemParams<bool>& edit) {
        holdsBandCount = edit.item;
        save();
    });
}

// Like AddBox, but the box joins a group and `choose` gets no state: it stands for picking this
// one option. The mark is set before the handler is attached, so showing the present option
// doesn't choose it anew.
void SettingsWindow::AddChoice(EkControl& panel, EkCheckBoxGroup& group, EkString id, const EkString& title,
                               const EkString& text, bool isOn, std::function<void()> choose) {
    auto* const box = new EkCheckBoxWithInfo(&panel, std::move(id), title, text);
    box->SetCheck(isOn);
    group.Add(*box);
    box->OnChange.AddHandler(*this, std::move(choose)); // OnClick leaves out the mark and the keys
    (new EkLayoutTop(&panel))->AddControl(*box);
}

void SettingsWindow::CreateCrossover(EkControl& panel) {
    const CrossoverSettings now = plugin.GetCrossover();
    const auto add = [&](EkString id, const EkString& title, const EkString& text, bool linearPhase,
                         bool hybrid) {
        // `fixedQ` counts only with linear phase. If both flags are true, the hybrid box is marked
        // and the linear-phase box isn't; if `linearPhase` is false, the analog box is marked
        // whatever `fixedQ` says.
        const bool isOn = now.linearPhase == linearPhase && (!linearPhase || now.fixedQ == hybrid);
        AddChoice(panel, crossoverKinds, std::move(id), Translate(title), Translate(text), isOn, [=, this] {
            // Read again at the time of the choice: the slope may have been changed since the
            // window was built, and writing back `now` would undo that.
            CrossoverSettings settings = plugin.GetCrossover();
            settings.linearPhase = linearPhase;
            // The analog choice leaves `fixedQ` as it was, since it has no meaning there.
            if (linearPhase) settings.fixedQ = hybrid;
            plugin.SetCrossover(settings);
        });
    };
    add(u"analogcrossover", u"Analog crossover", u"Minimum phase, fast, provides natural results.", false,
        false);
    auto* const row = new EkLayoutTop(&panel);
    row->AddControl(*new EkSpacer(&panel, u"Spacer", {32, 1}));
    slope = int32_t(now.type);
    auto* const selector =
        new EkSelector(&panel, u"CrossoverMode", std::make_unique<EkValueList>(&slope, slopeNames));
    selector->BindSelected(&slope);
    selector->OnChange.AddHandler(*this, [this] {
        // Only the type is replaced, so the kind that was chosen with the boxes stays.
        CrossoverSettings settings = plugin.GetCrossover();
        settings.type = EkCrossoverType(slope);
        plugin.SetCrossover(settings);
    });
    row->AddControl(*selector);
    add(u"lpcrossover", u"Linear-phase crossover", u"Slow, steep, induces latency.", true, false);
    add(u"hybridcrossover", u"Hybrid crossover",
        u"Slow, steepness similar to analog crossover, induces latency.", true, true);
}

void SettingsWindow::CreateChannelModes(EkControl& panel) {
    const bool hasSurround = plugin.HasSurroundBuses();
    // Walks through the modes by number, which needs the enumerators to run without gaps from 0 to
    // Surround, the last one.
    for (int i = 0; i <= int(EkChannelMode::Surround); ++i) {
        const EkChannelMode mode{i};
        const ChannelMode& kind = ChannelMode::Get(mode);
        AddChoice(panel, channelModes, {}, kind.name, Translate(kind.help), plugin.GetFormat().mode == mode,
                  [this, mode] { plugin.SetChannelMode(mode); });
        // The mode is still listed without surround buses, but can't be chosen. AddChoice returns
        // nothing, so its box is fetched as the panel's youngest child; this must come before
        // another control is added to the panel.
        if (mode == EkChannelMode::Surround && !hasSurround)
            panel.GetChildren()[size_t(panel.GetChildren().GetCount() - 1)]->SetEnabled(false);
    }
    if (!hasSurround) return;
    auto* const channels = new EkButton(&panel, u"SurroundSettings", u"Surround settings");
    channels->OnClick.AddHandler(*this, [this] {
        OpenDialog(std::make_unique<SurroundWindow>(*this, plugin), *this, *this,
                   [](SurroundWindow*, int) {});
    });
    (new EkLayoutTop(&panel))->AddControl(*channels);
}

void SettingsWindow::CreateProtection(EkControl& panel) {
    for (const auto& level : protectionLevels)
        AddChoice(panel, protections, {}, level.name, level.text, plugin.GetSmoothingBlock() == level.frames,
                  [this, frames = level.frames] { plugin.SetSmoothingBlock(frames); });
}

// ---- Surround ----

SurroundWindow::SurroundWindow(EkControl& owner, EkHarvonelAudioEffectPlugin& plugin)
    : EkWindow(&owner, u"SurroundSettings", Translate(u"Surround settings"), true),
      channels(plugin.GetFormat().surroundChannels) {
    constexpr EkString layouts[3] = {u"5.1", u"6.1", u"7.1"};
    // By channel; empty where the layout has none.
    constexpr EkString names[8][3] = {
        {u"L", u"L", u"L"},
        {u"R", u"R", u"R"},
        {u"C", u"C", u"C"},
        {u"LFe", u"LFe", u"LFe"},
        {u"L surr", u"L surr", u"L surr"},
        {u"R surr", u"R surr", u"R surr"},
        {{}, u"C surround", u"L center"},
        {{}, {}, u"R center"},
    };
    saveSubcontrolState = false;
    auto* const panel = new EkPanel(this, u"EnabledChannels");
    SetClientControl(panel);
    // Five columns: the check box, the channel's number and one name for each of the three
    // layouts. The heading row skips the cell above the boxes. Each row must fill or skip all five
    // cells, or the rows after it shift.
    auto* const grid = new EkLayoutGrid(panel, 5);
    const auto addText = [&](EkString id, const EkString& text) {
        grid->AddControl(*new EkStatic(panel, std::move(id), EkContentDataRef::ConstructText(text)));
    };
    grid->SkipCells(1);
    addText(u"Number", u"Channel");
    for (const EkString& layout : layouts) addText(layout, layout);
    // `names` has eight rows, so `channels` may not have more entries than that.
    for (size_t i = 0; i < channels.size(); ++i) {
        const EkString number = EkString::FromInteger(int64_t(i + 1));
        // The box writes straight into its entry of `channels`, so the array is already up to date
        // when OnChange passes it on as a whole.
        auto* const box = new EkCheckBox(panel, u"check" + number, EkString(), &channels[i]);
        box->OnChange.AddHandler(*this, [this, &plugin] { plugin.SetSurroundChannels(channels); });
        grid->AddControl(*box);
        addText(u"index" + number, number);
        for (size_t k = 0; k < 3; ++k) {
            if (names[i][k].IsEmpty())
                grid->SkipCells(1);
            else
                addText(EkString::FromInteger(int64_t(51 + 10 * k)) + number, names[i][k]);
        }
    }
}
