/*
 * Puts preset buttons into a control's caption and carries out what their clicks start: the preset
 * window, a menu, a step to a neighbouring preset or random settings. Menu and window read the
 * store afresh when they open, and the menu gives way to the window when the store is damaged or
 * has no file yet. Questions and menus answer through callbacks, which check that the control
 * still exists before they use it.
 */
#include "controls/dialogs/Dialogs.h"
#include "controls/lists/EkMenu.h"
#include "gui/EkCaptionButton.h"
#include "gui/EkWindows.h"
#include "io/EkFile.h"
#include "presets/EkPresetManager.h"
#include "presets/PresetWindow.h"

// What the user sees of a manager outside its window.

namespace {

// Adds a button to the caption. Its clicks run in the place of the manager's user, who hears of failures.
template <class Call> EkCaptionButton& AddButton(EkPresetManager& manager, EkControl& control,
                                                 const EkString& id, EkContentDataRef content,
                                                 const EkString& help, Call onClick) {
    auto button = std::make_unique<EkCaptionButton>(id, std::move(content));
    // Taken before the move: the control owns the button afterwards, and the caller still sets its
    // gap through this reference.
    EkCaptionButton& added = *button;
    added.description = help;
    added.OnClick.AddHandler(manager, [&control, onClick](EkOnItemParams<EkCaptionButton*>&) {
        ReportFailures(control, onClick);
    });
    control.AddCaptionButton(std::move(button));
    return added;
}

// Asks until the text isn't empty, so `ok` gets a real name. The proposal stands in the first
// question only; a repeated one starts blank.
void AskForPresetName(const EkString& proposal, EkControl& control, EkEventTarget& target,
                      const std::function<void(const EkString&)>& ok) {
    AskForText(Translate(u"Enter name of the new preset"), proposal, control, {}, target,
               [owner = EkControlPointer(control), &target, ok](const EkString& text) {
                   if (!text.IsEmpty()) return ok(text);
                   if (owner) AskForPresetName({}, *owner, target, ok);
               });
}

} // namespace

EkCaptionButton& EkPresetManager::AddPresetButtons(EkControl& control, bool full, bool menu) {
    EkCaptionButton& first = AddButton(
        *this, control, u"presetbutton",
        full ? EkContentDataRef::ConstructTextImage(Translate(u"Presets"), EkStdIcon::Process)
             : EkContentDataRef::ConstructImage(EkStdIcon::Process),
        Translate(u"<name>Presets button</name> displays a window where you can load and manage available "
                  u"presets. Hold <control>Ctrl</control> to load a random preset instead."),
        [this, &control, menu] {
            // With a menu, Ctrl isn't looked at; otherwise its state at the moment of the click
            // decides.
            if (menu)
                ShowPresetMenu(control);
            else if (EkWindows::Get().GetInputState() & EkSystemEvent::Ctrl)
                LoadRandomPreset();
            else
                ShowPresetWindow(control);
        });
    EkCaptionButton* last = &first;
    if (full) {
        AddButton(*this, control, u"presetprevious", EkContentDataRef::ConstructImage(EkStdIcon::Left),
                  Translate(u"<name><img icon=left> button</name> loads previous preset."),
                  [this] { LoadPresetByOffset(-1); });
        last = &AddButton(*this, control, u"presetnext", EkContentDataRef::ConstructImage(EkStdIcon::Right),
                          Translate(u"<name><img icon=right> button</name> loads next preset."),
                          [this] { LoadPresetByOffset(1); });
    }
    // The gap belongs to the button added last: the one for the next preset when `full`, else the
    // main one.
    last->gapBefore = true;
    return first;
}

void EkPresetManager::AddRandomButton(EkControl& control) {
    AddButton(*this, control, u"Random",
              EkContentDataRef::ConstructText(Translate(u"Random"), EkDrawer::TextMiddle),
              Translate(u"<name>Random button</name> generates random settings using existing presets."),
              [this] { Randomize(); })
        .gapBefore = true;
}

void EkPresetManager::ShowPresetWindow(EkControl& control) {
    // Stays empty when reading fails, so that the window opens all the same and the message
    // appears above it.
    EkXMLItem document(name + u"presets");
    EkString failure;
    try {
        document = store.Read();
    } catch (const EkException& exception) {
        failure = exception.GetMessage();
    }
    // Presets that other programs have put there are packed, in the file, too.
    if (EkXMLItem packed; CompressPresets(packed.Copy(document)) > 0) {
        try {
            // Edit packs and writes what is plain even though the change returns false. The second
            // read makes the shown elements equal those in the file, by which a PresetPlace finds
            // them.
            store.Edit([](EkXMLItem&) { return false; });
            document = store.Read();
        } catch (const EkException&) {
            // They can be read as they are.
        }
    }
    window = std::make_unique<PresetWindow>(*this, control, std::move(document));
    window->ShowModeless(&control);
    if (!failure.IsEmpty()) ShowErrorMessage(failure, *window);
    ExchangeWhenDue();
}

void EkPresetManager::AskNewPresetName(int count, EkControl& control, EkEventTarget& target,
                                       std::function<void(const EkString&)> ok) {
    // Without names the callback runs at once, before this returns; otherwise it runs after the
    // answer. With a count of 4 the proposal is "Preset 5".
    if (!owner.HasPresetNames()) return ok({});
    AskForPresetName(Translate(u"Preset ") + EkString::FromInteger(count + 1), control, target, ok);
}

void EkPresetManager::SaveNewPreset(EkControl& control) {
    // The count of 0 makes the proposal "Preset 1" each time. The preset goes to the top of the
    // store, outside its folders.
    AskNewPresetName(0, control, *this,
                     [this, owner = EkControlPointer(control)](const EkString& presetName) {
                         if (owner)
                             ReportFailures(*owner, [&] { AddPreset(*owner, PresetPlace(), presetName); });
                     });
}

void EkPresetManager::ShowPresetMenu(EkControl& control) {
    // Shared with the callback below, since `presets` points into it and the menu may outlive this
    // call.
    const auto document = std::make_shared<EkXMLItem>();
    try {
        *document = store.Read();
    } catch (const EkException&) {
        return ShowPresetWindow(control); // which says why
    }
    if (!EkFile::Exists(store.GetPath())) return ShowPresetWindow(control);

    // Presets take the values from 0 up, their positions in `presets`, so the commands lie
    // outside: below 0, or from 100000 on.
    enum Value { Close = -1, Edit = 100000, Add };
    auto menu = std::make_unique<EkMenu>();
    std::vector<const EkXMLItem*> presets;
    for (const auto& item : document->GetItems()) {
        if (!IsPreset(*item)) continue;
        // A preset without content still gets an entry, so value and position stay in step.
        // Presets in folders aren't listed.
        menu->AddItem(std::make_unique<EkMenuItem>(
            owner.GetPresetContent(*item, control).value_or(EkContentDataRef()), int(presets.size())));
        presets.push_back(item.get());
    }
    const EkString more = Translate(u"Shows a preset editor providing additional features.");
    menu->AddItem(std::make_unique<EkMenuItem>(Translate(u"Add"), more, EkStdIcon::Add, Add));
    menu->AddItem(std::make_unique<EkMenuItem>(Translate(u"Edit"), more, EkStdIcon::Process, Edit));
    menu->AddItem(std::make_unique<EkMenuItem>(Translate(u"Close"), Translate(u"Closes this menu."),
                                               EkStdIcon::Close, Close));
    OpenMenu(std::move(menu), control, *this,
             [this, owner = EkControlPointer(control), document, presets](int value) {
                 if (!owner || value < 0) return;
                 if (value == Edit) return ShowPresetWindow(*owner);
                 if (value == Add) return SaveNewPreset(*owner);
                 ReportFailures(*owner, [&] { ApplyPreset(*presets[size_t(value)]); });
             });
}
