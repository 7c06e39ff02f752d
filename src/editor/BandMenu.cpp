/*
 * Builds the menu for the band under the mouse and carries out what is chosen from it. ShowMenu
 * hands the band and the place of the click to a callback, because the choice comes later, and
 * Execute first brings the graph up to date and checks the band again. Commands that discard
 * settings of all bands go through a question, whose action rebuilds the graph itself. The others
 * rebuild at the end of Execute or within ClickLabel.
 */
#include "editor/AskUnlessConfirmed.h"
#include "editor/BandGraph.h"

#include "controls/lists/EkMenu.h"
#include "foundation/EkFormatter.h"
#include "graphs/EkGraphEditor.h"
#include "gui/EkClipboard.h"

// The menu of the band graph.

namespace {

enum Command {
    InsertBefore,
    InsertAfter,
    Delete,
    Copy = 5,
    Paste,
    Solo = 10,
    Mute,
    Bypass,
    EditPanorama = 19,
    ResetGain,
    ResetAllGains,
    ResetPanorama,
    ResetAllPanoramas,
    // The number of bands is counted on from here: 32 stands for three bands. Other commands must
    // keep out of this range.
    DefaultBands = 30, // and up to 35
    Expand = 100,
};

std::optional<EkStdIcon> GetCheck(bool isOn) { return isOn ? EkStdIcon::CheckBoxOn : EkStdIcon::CheckBoxOff; }

// Copying and pasting must use the same name, or neither finds what the other left.
uint32_t GetClipboardFormat() { return RegisterNamedClipboardFormat(u"EkMultiBandBandSettings"); }

} // namespace

void BandGraph::ShowMenu(EkPoint at) {
    const EkGraphEditor& editor = *GetEditor();
    const int index = GetIntervalAt(editor, at.x);
    // Beside the bands there is no menu.
    if (index < 0 || index >= plugin.GetBandCount()) return;
    const Plugin::Band& band = plugin.bands[index];
    const int count = plugin.GetBandCount();
    auto menu = std::make_unique<EkMenu>();
    const auto add = [&](const EkString& text, int value, std::optional<EkStdIcon> icon,
                         bool enabled = true) {
        menu->AddItem(Translate(text), value, icon).enabled = enabled;
    };
    // The limits on the number of bands are kept by disabling items: no insertion when all bands
    // are in use, and no deletion of the only one.
    add(u"Insert band (before)", InsertBefore, EkStdIcon::Plus, count < Plugin::MaximumBands);
    add(u"Insert band (after)", InsertAfter, EkStdIcon::Plus, count < Plugin::MaximumBands);
    add(u"Delete band", Delete, EkStdIcon::Minus, count > 1);
    menu->AddSeparator();
    add(u"Copy bands", Copy, EkStdIcon::ClipboardCopy);
    add(u"Paste bands", Paste, EkStdIcon::ClipboardPaste);
    menu->AddSeparator();
    add(plugin.IsSolo(index) ? EkString(u"Unsolo band") : EkString(u"Solo band"), Solo, EkStdIcon::Play);
    add(LoadShared(band.muted) ? EkString(u"Unmute band") : EkString(u"Mute band"), Mute, EkStdIcon::Pause);
    add(LoadShared(band.bypassed) ? EkString(u"Unbypass band") : EkString(u"Bypass band"), Bypass,
        EkStdIcon::Process);
    menu->AddSeparator();
    add(u"Reset input gain", ResetGain, EkStdIcon::Process);
    add(u"Reset input gain of all bands", ResetAllGains, EkStdIcon::Process);
    menu->AddSeparator();
    add(u"Edit input panorama", EditPanorama, GetCheck(LoadShared(plugin.editPanorama)));
    add(u"Reset input panorama", ResetPanorama, EkStdIcon::Process);
    add(u"Reset input panorama of all bands", ResetAllPanoramas, EkStdIcon::Process);
    menu->AddSeparator();
    add(u"Expand band", Expand, GetCheck(plugin.expandedBand == index));
    menu->AddSeparator();
    for (int i = 1; i <= Plugin::MaximumBands; ++i)
        add(FormatText(Translate(u"Default {0} bands"), i), DefaultBands + i - 1, EkStdIcon::Process);

    // The place is worked out now and copied, as the mouse will have moved on to the menu by the
    // time of the choice.
    OpenMenu(std::move(menu), *GetEditor(), *this,
             [this, index, place = editor.GetView(*this).ToValue(at).x](int command) {
                 Execute(command, index, place);
             });
}

void BandGraph::Execute(int command, int index, double place) {
    // A project may have been loaded since, with other bands.
    Rebuild();
    // The band that was clicked may be gone after the Rebuild above. A negative command does
    // nothing.
    if (command < 0 || index >= plugin.GetBandCount()) return;
    // The action may run long after Execute has returned, so it brings its own Rebuild, and the
    // cases that ask return at once.
    const auto ask = [&](const EkString& question, std::function<void()> action) {
        AskUnlessConfirmed(plugin, question, *GetEditor(), *this, [this, action = std::move(action)] {
            action();
            Rebuild();
        });
    };
    const auto reset = [this](EkPluginParameter Plugin::Band::*record, int first, int last) {
        for (int i = first; i <= last; ++i) {
            (plugin.bands[i].*record).SetValue(0);
            plugin.OnRecordEdited(plugin.bands[i].*record);
        }
        // Once for the whole range, after the last band has its value.
        plugin.OnGlobalChange();
    };
    // Resetting all bands includes those beyond the current number.
    constexpr int last = Plugin::MaximumBands - 1;
    switch (command) {
    case InsertBefore:
    case InsertAfter: {
        // Beside the plot the mouse names a frequency of another band.
        const std::vector<double> edges = GetEdges();
        // For a band from 0.25 to 0.5, a click at 0.7 counts as 0.5. There is one more edge than
        // there are bands, and the Rebuild above has made them fit the current ones.
        place = std::clamp(place, edges[size_t(index)], edges[size_t(index) + 1]);
        constexpr double range = LimiterBands::HighestLimit - LimiterBands::LowestLimit;
        plugin.InsertBand(index, LimiterBands::LowestLimit + place * range, command == InsertBefore);
        break;
    }
    case Delete:
        plugin.DeleteBand(index);
        break;
    case Copy: {
        EkXMLItem settings(u"Settings");
        plugin.WriteBandLayout(settings);
        CopyXmlToClipboard(GetClipboardFormat(), settings);
        break;
    }
    case Paste:
        try { // what is no band layout changes nothing
            EkXMLItem settings(u"Settings");
            PasteXmlFromClipboard(GetClipboardFormat(), settings);
            plugin.ReadBandLayout(settings);
        } catch (const EkException&) {
        }
        break;
    case Solo:
        // ClickLabel does its own Rebuild, so the one at the end is left out.
        return ClickLabel(index, SoloLabel);
    case Mute:
        return ClickLabel(index, MuteLabel);
    case Bypass:
        return ClickLabel(index, BypassLabel);
    case EditPanorama:
        StoreShared(plugin.editPanorama, !plugin.editPanorama);
        break;
    case ResetGain:
        reset(&Plugin::Band::gain, index, index);
        break;
    case ResetPanorama:
        reset(&Plugin::Band::panorama, index, index);
        break;
    case ResetAllGains:
        // `reset` is copied into the action, since a reference to it would outlive this call. It
        // holds nothing but `this`.
        return ask(Translate(u"Are you sure you want to reset gain of all bands?"),
                   [=] { reset(&Plugin::Band::gain, 0, last); });
    case ResetAllPanoramas:
        return ask(Translate(u"Are you sure you want to reset panorama of all bands?"),
                   [=] { reset(&Plugin::Band::panorama, 0, last); });
    case Expand:
        plugin.ExpandBand(index);
        break;
    default: {
        // Undoes the sum made in ShowMenu: 32 - 30 + 1 = 3 bands.
        const int count = command - DefaultBands + 1;
        return ask(
            FormatText(Translate(u"Are you sure you want to clear current band settings and create {0} "
                                 u"default bands?"),
                       count),
            [this, count] { plugin.SetBandCount(count); });
    }
    }
    Rebuild();
}
