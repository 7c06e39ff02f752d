/*
 * Builds the editor's main menu from a constant table and runs the entry that the user picks.
 * ShowMainMenu turns the rows into items, and the number of the picked item goes to Commands::Run.
 * A Commands object is a short-lived pair of references, so functions that are called later
 * capture the editor and make a new one instead of keeping `this`. Requests to the server are
 * split in two: one function does the work beside a progress window, the other gets its failure,
 * or null, and talks to the user.
 */
#include "editor/MainMenu.h"

#include "controls/dialogs/EkNoteWindow.h"
#include "controls/dialogs/EkProgressWindow.h"
#include "controls/lists/EkMenu.h"
#include "editor/EkCustomEditor.h"
#include "editor/PluginPresets.h"
#include "editor/windows/SettingsWindow.h"
#include "editor/windows/StyleWindow.h"
#include "foundation/EkFormatter.h"
#include "io/EkFile.h"
#include "io/MakerServer.h"
#include "io/URLEncoding.h"
#include "styles/EkTexturedStyle.h"

namespace {

// These numbers travel through the menu items and come back to Run, so each must be unique and
// none negative, because ShowMainMenu draws negative ones as separators.
enum Command {
    MidiSettings = 0,
    Style,
    Home = 10,
    ContactSupport,
    MailSupport,
    Tutorials,
    SubmitPreset,
    CheckForUpdates,
    Settings = 20,
    SetDefaultSize,
    SetDefaultSettings,
    ResetSizeAndStyle,
    // Has to stay the highest number, as Run takes everything from here up for a mode. A mode with
    // the value 2 goes into the menu as 30 + 2 = 32 and comes back as 32 - 30 = 2.
    FirstEditorMode = 30, // Sliders, Knobs, Buttons
};

// What must be configured for an entry to work. Without it the entry is still listed, but
// disabled.
enum class Needs { Nothing, Server, Mail };

// The order of the rows is the order in the menu. Texts stand here untranslated, since the table
// is made at compile time; ShowMainMenu translates them whenever it builds the menu. The row with
// FirstEditorMode alone has no texts, because it only marks the place where the items for the
// modes go.
constexpr struct Entry {
    int command; // -1: a separator
    EkString title{}, text{};
    EkStdIcon icon{};
    Needs needs = Needs::Nothing;
} entries[] = {
    {Settings, u"Settings",
     u"Displays plugin processing settings defining mostly audio quality and performance.",
     EkStdIcon::Process},
    {MidiSettings, u"MIDI settings", u"Displays a setup for external MIDI controllers.", EkStdIcon::Process},
    {Style, u"Style", u"Shows a style configuration, which defines appearance and size of the plugin.",
     EkStdIcon::Eye},
    {-1},
    {SetDefaultSize, u"Set default editor size",
     u"Sets current size of the GUI as default for all new instances of this plugin.", EkStdIcon::Process},
    {ResetSizeAndStyle, u"Reset default editor size and style",
     u"Reverts to original style and default size of the GUI.", EkStdIcon::Process},
    {SetDefaultSettings, u"Set default settings",
     u"Sets current settings as defaults which will be used everytime the plugin is open.",
     EkStdIcon::Process},
    {-1},
    {FirstEditorMode},
    {-1},
    {CheckForUpdates, u"Check for updates", u"Checks Harvonel server for potential updates.",
     EkStdIcon::Process, Needs::Server},
    {Home, u"Home", u"Opens Harvonel home page.", EkStdIcon::WWW, Needs::Server},
    {Tutorials, u"Audio tutorials", u"Opens Harvonel audio processing tutorials page.", EkStdIcon::WWW,
     Needs::Server},
    {ContactSupport, u"Contact support", u"Lets you write a message to Harvonel.", EkStdIcon::Pencil,
     Needs::Server},
    {MailSupport, u"Mail support", u"Opens a mail to the support of Harvonel in your mail client.",
     EkStdIcon::Mail, Needs::Mail},
    {SubmitPreset, u"Submit preset", u"Sends current settings to Harvonel, as a preset for other users.",
     EkStdIcon::Mail, Needs::Server},
};

// Tells whether an address is configured, not whether anybody answers there; that shows when the
// command runs. Whatever is neither Nothing nor Server is tested as Mail, so a new kind of need
// has to be added here too.
bool Has(Needs needs) {
    const MakerServer& server = GetMakerServer();
    return needs == Needs::Nothing || !(needs == Needs::Server ? server.host : server.supportMail).IsEmpty();
}

// The version is compared with the server's reply character by character, so it must be written
// just as the server writes it. The update page serves both the check and the way to the download,
// told apart by `cmd`.
constexpr std::u16string_view product = u"Brantel", version = u"7.10", updatePage = u"/updatecheck.php";

// The commands, each with the editor as the owner of what it opens.
class Commands {
  public:
    // Keeps references only, so it must not outlive the editor, but is cheap enough to be made
    // anew in each callback.
    explicit Commands(EkCustomEditor& editor) : editor(editor), plugin(editor.GetLimiter()) {}

    // Modes are handled before the switch, as they have no cases of their own. A number that is
    // unknown does nothing. Exceptions pass through to the ReportFailures around the call in
    // ShowMainMenu.
    void Run(int command) {
        if (command >= FirstEditorMode) return SetMode(EkEditorMode(command - FirstEditorMode));
        switch (command) {
        case Settings:
            return editor.ShowSettings();
        case MidiSettings:
            return editor.ShowMidiSettings();
        case Style:
            return EditStyle();
        case SetDefaultSize:
            plugin.SetDefaultSizeToCurrent();
            // Reached only when the call above has not thrown, so success is not announced after a
            // failure.
            return Inform(u"Default editor size has successfuly been set.");
        case SetDefaultSettings:
            plugin.SetDefaultSettingsToCurrent();
            return Inform(u"Default settings have successfuly been set.");
        case ResetSizeAndStyle:
            return AskForReset();
        case Home:
            return EkFile::ExecuteWWW(GetMakerServer().GetAddress(u"/plugins/product.php") + u"?id=" +
                                      product);
        case Tutorials:
            return EkFile::ExecuteWWW(GetMakerServer().GetAddress(u"/audiotutorials/"));
        case CheckForUpdates:
            return AskServer();
        case ContactSupport:
            // The first form starts empty; Send uses the same function to bring back a text. The
            // returned form isn't needed here.
            WriteNote({}, {});
            return;
        case MailSupport:
            return WriteMail();
        case SubmitPreset:
            return editor.GetPresets().SubmitPreset(editor);
        default:
            return;
        }
    }

  private:
    // Translates by itself, so callers hand over the original text, not a translated one.
    void Inform(const EkString& text) { ShowInformationMessage(Translate(text), editor); }

    // The mode is set before the editor is built anew, so that the new one can already follow it.
    // Nothing here touches the editor after that.
    void SetMode(EkEditorMode mode) {
        plugin.SetEditorMode(mode);
        plugin.RecreateEditor();
    }

    // Saving and resetting share this path, so a reset deletes the very file that EditStyle
    // writes.
    EkString GetStylePath() const { return CombinePath(plugin.surroundings.dataFolder, u"Style.cfg"); }

    // All instances show it at once, and from then on.
    void EditStyle() {
        // The callback holds the editor and not `this`, because the Commands object is a temporary
        // that may be gone when the window closes.
        ShowStyleWindow(editor, editor, [&editor = editor](bool isChanged) {
            if (!isChanged) return;
            ReportFailures(editor, [&] {
                EkXMLItem configuration(u"StyleConfiguration");
                // A style of another class makes this cast throw std::bad_cast before anything is
                // written to the file.
                dynamic_cast<EkTexturedStyle&>(editor.GetStyle()).StoreConfiguration(configuration);
                configuration.SaveToFile(Commands(editor).GetStylePath());
            });
            editor.GetLimiter().ChangeEditorSize(editor.GetShownSize());
        });
    }

    // Nothing is reset before the user agrees: all the work is in the callback, which has its own
    // ReportFailures, since it may run long after the one around the menu command has ended.
    void AskForReset() {
        ShowQuestionMessage(
            Translate(u"Are you sure you want to reset the default editor size and style?"), editor, false,
            {}, editor, [&editor = editor, &plugin = plugin] {
                ReportFailures(editor, [&] {
                    plugin.ResetDefaultSize();
                    const EkString style = Commands(editor).GetStylePath();
                    // Without a stored style there is nothing to delete, and the reset still
                    // counts as done.
                    if (EkFile::Exists(style)) EkFile::Delete(style);
                    // Inside the guarded block, so that it appears only when both steps have
                    // succeeded.
                    ShowInformationMessage(
                        Translate(u"Default editor size and style has successfuly been reverted to original "
                                  u"settings. "
                                  u"Please restart your host for the changes to take effect."),
                        editor);
                });
            });
    }

    void AskServer() {
        // Shared by both functions below, as AskServer may return before they run. The first fills
        // it and the second reads it, which relies on the second being called after the first has
        // ended. It stays empty when there is no other version.
        const auto found = std::make_shared<std::optional<EkString>>();
        // Cancelling works by exception: the callback given to FindNewerVersion throws out of the
        // request, and the second function gets that as a failure with the code Cancelled.
        EkProgressWindow::RunAside(
            {.info = Translate(u"Checks Harvonel server for potential updates.")}, editor,
            [found](EkProgressWindow& progress) {
                *found = FindNewerVersion([&progress] { progress.ThrowIfCancelled(); });
            },
            editor,
            [&editor = editor, found](const EkException* failure) {
                // The user has cancelled and knows it, so no message follows.
                if (failure && failure->GetCode() == EkProgressWindow::Cancelled) return;
                // Has to be tested before `found`, which is also empty after a failure and would
                // then read as "no updates".
                if (failure)
                    return ShowErrorMessage(
                        Translate(u"Couldn't connect to Harvonel server. Please check your "
                                  u"internet connection."),
                        editor);
                // One star reaches the optional and asks whether it holds a version; the two stars
                // further down take the text out of it.
                if (!*found)
                    return ShowInformationMessage(Translate(u"No new updates have been found."), editor);
                ShowQuestionMessage(
                    FormatText(Translate(u"There is a newer version {0} available. Would you like to "
                                         u"proceed to the download page?"),
                               **found),
                    editor, true, {}, editor, [&editor] {
                        // Runs when the question is answered, outside any earlier guard, so a
                        // browser that can't be opened is reported from here.
                        ReportFailures(editor, [] {
                            EkFile::ExecuteWWW(GetMakerServer().GetAddress(updatePage) +
                                               u"?cmd=redirect&product=" + EkURLEncodeValue(product));
                        });
                    });
            });
    }

    // What the user has typed comes back when it could not be sent.
    EkNoteWindow& WriteNote(const EkString& text, const EkString& email) {
        EkContentDataRef information;
        information->SetText(
            Translate(u"You can use this form to contact Harvonel directly. You can present your "
                      u"notes, opinions, ideas, bugs or just anything you want our people to know. "
                      u"This way we would like to improve our software as much as possible!"));
        information->image = EkStdBitmap::Notice;
        auto form = std::make_unique<EkNoteWindow>(editor, EkString(u"note"), EkString(), information);
        // Empty for a new note, and the user's own words after a failed or cancelled Send.
        form->SetNoteText(text);
        form->SetEmailText(email);
        return OpenDialog(std::move(form), editor, editor,
                          [&editor = editor](EkNoteWindow* written, int result) {
                              // Only the result 1 sends. With any other the form closes and the
                              // text is dropped.
                              if (result == 1)
                                  Commands(editor).Send(written->GetNoteText(), written->GetEmailText());
                          });
    }

    // Both functions hold copies of the texts, because the form they came from may be gone while
    // the note is on its way.
    void Send(const EkString& note, const EkString& email) {
        EkProgressWindow::RunAside(
            {.info = Translate(u"Lets you write a message to Harvonel.")}, editor,
            [=](EkProgressWindow& progress) {
                SendNote(EkString(product) + u" (prog)", note, email,
                         [&progress] { progress.ThrowIfCancelled(); });
            },
            editor,
            [&editor = editor, note, email](const EkException* failure) {
                if (!failure)
                    return ShowInformationMessage(Translate(u"Your note has successfully been posted."),
                                                  editor);
                // The form returns first, after a cancel too, so that nothing typed is lost. The
                // error then opens with this new form as its parent, not the editor.
                EkNoteWindow& form = Commands(editor).WriteNote(note, email);
                if (failure->GetCode() != EkProgressWindow::Cancelled)
                    ShowErrorMessage(failure->GetMessage(), form);
            });
    }

    // Catches the failure here to give a hint about the mail client in place of the exception's
    // own message.
    void WriteMail() {
        try {
            EkFile::ExecuteMail(GetMakerServer().supportMail, product);
        } catch (const EkException&) {
            Inform(u"Could not open your mail client. There is probably none configured in your system.");
        }
    }

    EkCustomEditor& editor;
    EkHarvonelAudioEffectPlugin& plugin;
};

} // namespace

// The menu is built anew each time it opens, so the check marks, the language and the disabled
// entries match the present state.
void ShowMainMenu(EkCustomEditor& editor) {
    auto menu = std::make_unique<EkMenu>();
    const EkEditorMode mode = editor.GetLimiter().GetEditorMode();
    for (const Entry& entry : entries) {
        if (entry.command < 0) {
            menu->AddSeparator();
        } else if (entry.command == FirstEditorMode) {
            // One row of the table becomes three items here, of which the one for the present mode
            // is checked.
            for (const EkEditorMode choice :
                 {EkEditorMode::Sliders, EkEditorMode::Knobs, EkEditorMode::Buttons})
                menu->AddItem(std::make_unique<EkMenuItem>(
                    GetEnumName(choice),
                    Translate(u"Changes the editor mode for all instances of the plugin, the change may need "
                              u"restart "
                              u"of your host."),
                    choice == mode ? EkStdIcon::CheckBoxOn : EkStdIcon::CheckBoxOff,
                    FirstEditorMode + int(choice)));
        } else {
            menu->AddItem(std::make_unique<EkMenuItem>(Translate(entry.title), Translate(entry.text),
                                                       entry.icon, entry.command))
                .enabled = Has(entry.needs);
        }
    }
    // The command runs only once an item is picked, and what it throws is reported over the
    // editor.
    OpenMenu(std::move(menu), editor, editor,
             [&editor](int command) { ReportFailures(editor, [&] { Commands(editor).Run(command); }); });
}

// Expects a reply of two lines: "OK", then the version. The callback goes to the stream, and what
// it throws leaves this function, which is how a caller cancels.
std::optional<EkString> FindNewerVersion(const std::function<void()>& callback) {
    EkHTTPStream http(callback);
    http.longestBody = http.shortReply;
    http.OpenGet(EkParseAddress(GetMakerServer().GetAddress(updatePage)),
                 {{u"cmd", u"check"}, {u"product", EkString(product)}});
    // An error page is no answer.
    if (!http.Perform(1) || http.GetStatus() / 100 != 2)
        throw EkException(http.GetStatusText(), EkException::HTTP);
    // A proper reply that doesn't start with OK, in capitals or not, counts as "nothing newer" and
    // not as an error.
    if (CompareTextNoCase(http.ReadRequiredLine(), u"OK") != 0) return {};
    // The text comes from outside and ends up in a question to the user, so it is cut to 32
    // characters.
    const EkString newest = http.ReadRequiredLine().Substring(0, 32);
    // Compared as text, not as numbers: with 7.10 here, a reply of "7.10" gives nothing and "7.11"
    // is returned.
    if (newest == version) return {};
    // An empty line or one with control characters is no version. AskServer shows the same message
    // for this as for a lost connection.
    if (newest.IsEmpty() || std::ranges::any_of(newest, [](char16_t c) { return c < ' ' || c == 127; }))
        throw EkException(u"No version.", EkException::BadData);
    return newest;
}
