/*
 * Builds the column's controls, keeps them in step with the plug-in, and starts the output gain
 * measurement. Oversampling and gain compensation are edited in members of the editor, upsampling
 * and gainCompensation, and handlers pass them on to the limiter. The slot list instead works
 * directly on the limiter's requestedSlot. ActualiseColumn goes the other way and reads the
 * limiter's state back into those members, so CreateColumn must have run before it.
 */
#include "editor/EkCustomEditor.h"

#include "controls/EkButton.h"
#include "controls/EkSelector.h"
#include "controls/EkSwitcher.h"
#include "editor/PluginPresets.h"
#include "editor/RunAGCMeasurement.h"
#include "editor/windows/MorphWindow.h"
#include "foundation/Translate.h"
#include "gui/EkClipboard.h"
#include "gui/EkLayoutSide.h"
#include "gui/EkSystemEvent.h"
#include "gui/EkWindows.h"
#include "values/EkValueList.h"
#include "values/EkValueNumber.h"

// The column at the right edge of the editor: gain compensation, the slots A to H, and oversampling.

namespace {

constexpr EkString slotNames[] = {u"A", u"B", u"C", u"D", u"E", u"F", u"G", u"H"};
constexpr std::u16string_view settingsRoot = u"EkAudioPluginSettings";

uint32_t GetFormat() { return RegisterNamedClipboardFormat(EkString(settingsRoot)); }

} // namespace

void EkCustomEditor::CreateColumn() {
    auto* const column = new EkContainer(this, u"container");
    auto* const edge = new EkLayoutRight(this);
    edge->AddControl(*column);
    layouts.Move(layouts.GetCount() - 1, 0); // before those of the bands

    // The switcher edits this copy, not the format itself. The change reaches the plug-in only
    // through SetUpsampling in the handler below.
    upsampling = limiter.GetFormat().factor;
    auto factors = std::make_unique<EkValueNumber<int32_t>>(&upsampling, 1, EkAudioPlugin::maximumFactor);
    factors->format = u"{0}x";
    factors->defaultValue = 1;
    auto* const factor = new EkSwitcher(column, u"upsampling", std::move(factors));
    factor->SetControlType(EkControlType::Button);
    factor->SetButtonsVisible(false);
    factor->minimalClientSize.y = 24;
    factor->SetHelp(GetDocumentation(u"FUpsampling"));
    factor->OnChange.AddHandler(*this, [this] { limiter.SetUpsampling(upsampling); });
    factor->enableSaveState = false;
    upsamplingSwitcher = factor;
    (new EkLayoutBottom(column))->AddControl(*factor);

    auto* const list = new EkLayoutVertical(column);
    // Makes one button of the column and returns it, so that the caller can attach its click
    // handler or make it switchable. The order of these calls is the order in the list.
    const auto add = [&](EkString id, EkContentDataRef content, const EkString& help) -> EkButton& {
        auto* const button = new EkButton(column, std::move(id), std::move(content));
        button->minimalClientSize.y = 24;
        button->layoutRatio.y = 0;
        button->enableSaveState = false;
        button->SetHelp(help);
        list->AddControl(*button);
        return *button;
    };
    const auto text = [](const EkString& words) { return EkContentDataRef::ConstructText(words); };
    const auto icon = [](EkStdIcon which) { return EkContentDataRef::ConstructImage(which); };

    EkButton& compensation = add(u"AGC", text(u"AGC"), GetDocumentation(u"FAGC"));
    gainCompensation = limiter.HasGainCompensation();
    compensation.switchable = true;
    compensation.SetSwitchedBinding(&gainCompensation);
    // The binding above lets the button switch gainCompensation, so the handler only has to hand
    // the member's value to the limiter.
    compensation.OnClick.AddHandler(*this, [this] { limiter.SetGainCompensation(gainCompensation); });

    add(u"SetAGC", text(Translate(u"Set")),
        Translate(
            u"<name>Set button</name> uses AGC (automatic gain compensation) processor to calculate ideal "
            u"output "
            u"gain to make the output audio loudness equal to the input level. You can turn AGC off again "
            u"afterwards. While it is off, the button enables it for a moment. Play a \"universal\" signal "
            u"such "
            u"as white noise; the result won't fit every case, for example tremolo."))
        .OnClick.AddHandler(*this, &EkCustomEditor::SetOutputGain);

    // Starts from the slot in use, since the selector reads its selection from requestedSlot as
    // soon as it exists.
    limiter.requestedSlot = limiter.GetCurrentSlot();
    slots =
        new EkSelector(column, u"presets", std::make_unique<EkValueList>(&limiter.requestedSlot, slotNames));
    slots->vertical = true;
    slots->SetFont(EkStdFont::Bold);
    slots->enableSaveState = false;
    slots->BindSelected(&limiter.requestedSlot);
    slots->SetHelp(GetDocumentation(u"FAHPresets"));
    // No index is passed: the selector has already written the choice to requestedSlot, and the
    // limiter picks it up from there.
    slots->OnChange.AddHandler(*this, [this] { limiter.TakeRequestedSlot(); });
    list->AddControl(*slots);

    // The handler goes through the slot list rather than straight to the limiter, so the list's
    // selection moves along with the sound.
    add(u"AH", text(u"A/B"),
        Translate(u"<name>A/B button</name> switches between this and previous preset. You can do the same "
                  u"thing by "
                  u"clicking on particular preset, but this makes it easier letting you close your eyes and "
                  u"listen, "
                  u"hence avoiding prejudice."))
        .OnClick.AddHandler(*this, [this] { slots->SetSelected(limiter.GetOtherSlot(), true); });

    add(u"Morph", icon(EkStdIcon::Arrow), GetDocumentation(u"FAHMorphing")).OnClick.AddHandler(*this, [this] {
        ShowMorphWindow(limiter, *this);
    });

    add(u"copy", icon(EkStdIcon::ClipboardCopy),
        Translate(u"<name><img icon=clipboardcopy> button</name> copies current settings to clipboard. Other "
                  u"presets "
                  u"and upsampling settings are not copied."))
        .OnClick.AddHandler(*this, [this] {
            // The root's name is also the name of the clipboard format, and pasting compares it
            // before anything is loaded.
            EkXMLItem settings{EkString(settingsRoot)};
            limiter.SaveSettings(settings);
            CopyXmlToClipboard(GetFormat(), settings);
        });
    add(u"paste", icon(EkStdIcon::ClipboardPaste),
        Translate(u"<name><img icon=clipboardpaste> button</name> pastes settings from clipboard into "
                  u"current preset."))
        .OnClick.AddHandler(*this, [this] {
            // An exception from reading the clipboard or from loading ends here without a message.
            // Settings with another root name are skipped without an exception.
            try { // something else on the clipboard changes nothing
                EkXMLItem settings;
                PasteXmlFromClipboard(GetFormat(), settings);
                // One band's settings come in the same format.
                if (settings.GetName() == settingsRoot) limiter.LoadSettings(settings);
            } catch (const EkException&) {
            }
        });
}

// What others may have changed meanwhile.
void EkCustomEditor::ActualiseColumn() {
    slots->Actualise(); // it shows what was asked for, or a click that is still on its way would be lost
    {
        // Both values are read under one lock, so they belong to the same state. The lock is
        // released before the controls are touched.
        const EkSynchronizerGuard guard(limiter.settingsLock);
        upsampling = limiter.GetFormat().factor;
        gainCompensation = limiter.HasGainCompensation();
    }
    upsamplingSwitcher->Actualise();
    // The parent of slots is the column. Its children are all repainted because the AGC button
    // shows gainCompensation through its binding and has no Actualise call of its own here.
    for (EkControl* const child : slots->GetParent()->GetChildren()) child->Invalidate();
}

void EkCustomEditor::SetOutputGain() {
    using Event = EkSystemEvent;
    // The comparison needs all three keys together: Ctrl and Alt without Shift still start the
    // measurement.
    constexpr uint8_t all = Event::Ctrl | Event::Alt | Event::Shift;
    if ((EkWindows::Get().GetInputState() & all) == all)
        presets.ProcessPresets(*this); // for those who make the ready-made sounds
    else
        RunAGCMeasurement(limiter, *this);
}
