#include "foundation/Translate.h"
#include "gui/EkCaptionButton.h"
#include "gui/EkWindows.h"
#include "presets/EkPresetManager.h"

using ClickParams = EkOnItemParams<EkCaptionButton*>;

namespace {

// Adds a button to the caption, with the manager as the target of its clicks.
template <class Call> EkCaptionButton& AddButton(EkPresetManager& manager, EkControl& control,
                                                 const EkString& id, EkContentDataRef content,
                                                 const EkString& help, Call onClick) {
    auto button = std::make_unique<EkCaptionButton>(id, std::move(content));
    EkCaptionButton& added = *button;
    added.description = help;
    added.OnClick.AddHandler(manager, std::move(onClick));
    control.AddCaptionButton(std::move(button));
    return added;
}

} // namespace

EkCaptionButton& EkPresetManager::AddPresetButtons(EkControl& control, bool full, bool menu) {
    (void)menu;
    EkCaptionButton& first = AddButton(
        *this, control, u"presetbutton",
        full ? EkContentDataRef::ConstructTextImage(Translate(u"Presets"), EkStdIcon::Process)
             : EkContentDataRef::ConstructImage(EkStdIcon::Process),
        Translate(u"<name>Presets button</name> displays a window where you can load and manage available "
                  u"presets. Hold <control>Ctrl</control> to load a random preset instead."),
        [this](ClickParams&) { LoadRandomPreset(); });
    EkCaptionButton* last = &first;
    if (full) {
        AddButton(*this, control, u"presetprevious", EkContentDataRef::ConstructImage(EkStdIcon::Left),
                  Translate(u"<name><img icon=left> button</name> loads previous preset."),
                  [this](ClickParams&) { LoadPresetByOffset(-1); });
        last = &AddButton(*this, control, u"presetnext", EkContentDataRef::ConstructImage(EkStdIcon::Right),
                          Translate(u"<name><img icon=right> button</name> loads next preset."),
                          [this](ClickParams&) { LoadPresetByOffset(1); });
    }
    last->gapBefore = true;
    return first;
}

void EkPresetManager::AddRandomButton(EkControl& control) {
    AddButton(*this, control, u"Random",
              EkContentDataRef::ConstructText(Translate(u"Random"), EkDrawer::TextMiddle),
              Translate(u"<name>Random button</name> generates random settings using existing presets."),
              [this](ClickParams&) { Randomize(); })
        .gapBefore = true;
}
