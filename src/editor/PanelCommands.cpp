/*
 * Puts copy, paste and reset buttons into a panel's caption, for one band or the master. All three
 * pass the settings through an XML item: copy fills it from the plug-in, paste takes it from the
 * clipboard, reset fills it from fresh defaults, and the last two load it with StoreBand. The
 * click handlers hold the plug-in by reference, so it must outlive the panel.
 */
#include "editor/PanelCommands.h"

#include "controls/dialogs/Dialogs.h"
#include "editor/AskUnlessConfirmed.h"
#include "gui/EkCaptionButton.h"
#include "gui/EkClipboard.h"
#include "gui/EkControl.h"

namespace {

using Plugin = EkHarvonelAudioEffectPlugin;

// Whole plug-ins share the clipboard format with single panels; what it holds tells them apart.
constexpr std::u16string_view panelRoot = u"Settings";

// Copy and paste both get the format here, so they can't come to differ in its name.
uint32_t GetFormat() { return RegisterNamedClipboardFormat(u"EkAudioPluginSettings"); }

void Paste(Plugin& plugin, int band) {
    EkXMLItem settings;
    PasteXmlFromClipboard(GetFormat(), settings);
    // Checked before StoreBand, so settings of the wrong kind leave the band as it was. The
    // exception is reported by the paste button's handler.
    if (settings.GetName() != panelRoot)
        throw EkException(Translate(u"The clipboard holds settings of a whole plug-in, not of one band."));
    plugin.StoreBand(band, EkStoreContext::Loading(settings));
}

// Default values are not listed anywhere here: a newly made object saves its own, and they are
// loaded as if pasted. Band -1 takes them from a temporary plug-in, 0 and up from a new
// BandSettings.
void Reset(Plugin& plugin, int band) {
    EkXMLItem settings{EkString(panelRoot)};
    if (band < 0)
        EkLimiterAudioEffectPlugin().SaveSettings(settings);
    else
        BandSettings().StoreEngine(EkStoreContext::Saving(settings));
    plugin.StoreBand(band, EkStoreContext::Loading(settings));
}

} // namespace

void AddPanelCommands(Plugin& plugin, EkControl& panel, int band) {
    const auto add = [&](EkString id, EkContentDataRef content, const EkString& help,
                         std::function<void()> click) {
        auto button = std::make_unique<EkCaptionButton>(std::move(id), std::move(content));
        button->description = help;
        button->OnClick.AddHandler(panel, std::move(click));
        panel.AddCaptionButton(std::move(button));
    };
    add(u"copy", EkContentDataRef::ConstructImage(EkStdIcon::ClipboardCopy),
        Translate(
            u"<name><img icon=clipboardcopy> button</name> copies settings of selected band or master into "
            u"system clipboard, so you can paste it somewhere."),
        [&plugin, band] {
            // The item must bear this root name, or Paste would refuse it.
            EkXMLItem settings{EkString(panelRoot)};
            plugin.StoreBand(band, EkStoreContext::Saving(settings));
            CopyXmlToClipboard(GetFormat(), settings);
        });
    add(u"paste", EkContentDataRef::ConstructImage(EkStdIcon::ClipboardPaste),
        Translate(
            u"<name><img icon=clipboardpaste> button</name> pastes settings of selected band or master from "
            u"system clipboard."),
        [&plugin, &panel, band] { ReportFailures(panel, [&] { Paste(plugin, band); }); });
    add(u"reset", EkContentDataRef::ConstructText(Translate(u"Reset")),
        Translate(u"<name>Reset button</name> loads default settings to selected band or master."),
        [&plugin, &panel, band] {
            // The answer may come after this handler has returned, so the inner function has its
            // own copy of the band's number.
            AskUnlessConfirmed(plugin, Translate(u"Are you sure you want to reset the band settings?"), panel,
                               panel, [&plugin, band] { Reset(plugin, band); });
        });
}
