/*
 * Sends the present settings, with the details that the user enters, to the maker as an XML
 * document. The dialog hands the details to submit, which builds the document and starts the
 * sending behind a progress window; the last callback tells the outcome.
 */
#include "controls/dialogs/EkNoteWindow.h"
#include "controls/dialogs/EkProgressWindow.h"
#include "editor/PluginPresets.h"
#include "foundation/EkDateTime.h"
#include "io/MakerServer.h"

static std::shared_ptr<const EkXMLItem> MakeSubmission(EkHarvonelAudioEffectPlugin& plugin,
                                                       const PresetAuthor& author) {
    const auto document = std::make_shared<EkXMLItem>(EkString(u"TESTINGPRESET"));
    EkXMLItem& preset = document->AppendSubItem(u"preset");
    plugin.SaveSettings(preset);
    preset.SetAttribute(u"name", u"TEST " + author.name);
    EkXMLItem& element = document->AppendSubItem(u"AUTHOR");
    const EkAttribute attributes[] = {
        {u"Name", author.name}, {u"Email", author.email}, {u"WWW", author.website}};
    // Fields left empty get no attribute, while the notes are written in any case.
    for (const auto& [key, value] : attributes)
        if (!value.IsEmpty()) element.SetAttribute(key, value);
    element.SetText(author.notes);
    return document;
}

void PluginPresets::SubmitPreset(EkControl& control) {
    const EkControlPointer owner(control);
    const auto submit = [this, owner](const PresetAuthor& author) {
        // Built before the sending starts, so later changes of the settings do not get into it.
        const auto document = MakeSubmission(plugin, author);
        const EkString subject = (plugin.name + u" (preset)").ToUpperCase(),
                       file = plugin.name + u"presets" + EkDateTime::NowLocal().ToText() + u".xml";
        // The task copies what it uses, since author is only a reference to a temporary of the
        // dialog's handler.
        EkProgressWindow::RunAside(
            {.info = Translate(u"Submitting preset")}, *owner,
            [=](EkProgressWindow& progress) {
                // A cancel gets out of the sending as an exception from this callback.
                SendPreset(subject, *document, file, author, [&] { progress.ThrowIfCancelled(); });
            },
            *this,
            [owner](const EkException* failure) {
                // The editor may have been closed meanwhile; then nobody is told.
                if (!owner) return;
                if (failure) return ShowErrorMessage(failure->GetMessage(), *owner);
                ShowInformationMessage(Translate(u"Your preset has successfully been submitted."), *owner);
            });
    };
    OpenDialog(std::make_unique<EkNoteWindowWithAttachement>(control, EkString(u"SendPreset")), control,
               *this, [owner, submit](EkNoteWindowWithAttachement* form, int result) {
                   // Any result but 1 sends nothing.
                   if (result != 1 || !owner) return;
                   ReportFailures(*owner, [&] {
                       submit({form->GetNameText(), form->GetEmailText(), form->GetWebsiteText(),
                               form->GetNotesText()});
                   });
               });
}
