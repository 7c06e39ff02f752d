/*
 * Moves settings between a store callback and an XML document, which goes to or comes from the
 * clipboard or a file. Caption buttons start the four actions, and the first part of its context
 * tells the callback whether to fill the document or to read it. OnChange is posted only after
 * settings have been taken over, so listeners hear nothing of a copy, a save or a failed load.
 */
#include "graphs/equalizer/EkClipboardManager.h"

#include "controls/dialogs/Dialogs.h"
#include "controls/files/EkFileDialog.h"
#include "foundation/EkFormatter.h"
#include "gui/EkCaptionButton.h"
#include "gui/EkClipboard.h"

// The buttons are handed to owner, which the load and save handlers keep by reference so that
// their dialogs and messages can open over it.
void EkClipboardManager::AddCaptionButtons(EkControl& owner, bool forClipboard, bool forFiles) {
    const auto add = [&](EkString id, EkStdIcon icon, std::function<void()> click) {
        auto button =
            std::make_unique<EkCaptionButton>(std::move(id), EkContentDataRef::ConstructImage(icon));
        button->OnClick.AddHandler(*this, std::move(click));
        owner.AddCaptionButton(std::move(button));
    };
    if (forClipboard) {
        add(u"copy", EkStdIcon::ClipboardCopy, [this] { Copy(); });
        add(u"paste", EkStdIcon::ClipboardPaste, [this] { Paste(); });
    }
    if (forFiles) {
        add(u"load", EkStdIcon::Load, [this, &owner] { Load(owner); });
        add(u"save", EkStdIcon::Save, [this, &owner] { Save(owner); });
    }
}

void EkClipboardManager::Copy() {
    EkXMLItem document(format.name);
    store({true, document});
    CopyXmlToClipboard(RegisterNamedClipboardFormat(format.name), document);
}

// Copy registers the same name, so programs that share format.name find each other's data.
void EkClipboardManager::Paste() {
    EkXMLItem document;
    try {
        PasteXmlFromClipboard(RegisterNamedClipboardFormat(format.name), document);
    } catch (const EkException&) { // something else is there
        return;
    }
    store({false, document});
    OnChange.Post({this});
}

void EkClipboardManager::Load(EkControl& owner) {
    const EkFileFilters filters{{Translate(format.description), {format.extension}}};
    // Load and Save use one id, "EqBandio" for the band format. A missing dialog or a result other
    // than 1 ends the handler with the settings as they were.
    OpenDialog(std::make_unique<EkFileDialog>(format.name + u"io", false, Translate(u"Load"), filters), owner,
               *this, [this, &owner](EkFileDialog* dialog, int result) {
                   if (!dialog || result != 1) return;
                   const EkString path = dialog->GetFilePath();
                   EkXMLItem document;
                   try {
                       document.LoadFromFile(path);
                       store({false, document});
                   } catch (const EkException&) {
                       return ShowErrorMessage(FormatText(Translate(u"Error loading file \"{0}\"."), path),
                                               owner);
                   }
                   OnChange.Post({this});
               });
}

void EkClipboardManager::Save(EkControl& owner) {
    const EkFileFilters filters{{Translate(format.description), {format.extension}}};
    OpenDialog(std::make_unique<EkFileDialog>(format.name + u"io", true, Translate(u"Save"), filters), owner,
               *this, [this, &owner](EkFileDialog* dialog, int result) {
                   if (!dialog || result != 1) return;
                   const EkString path = dialog->GetFilePath();
                   EkXMLItem document(format.name);
                   // Storing is inside the try too, so what it throws ends in the same message as
                   // a failed write.
                   try {
                       store({true, document});
                       document.SaveToFile(path);
                   } catch (const EkException&) {
                       ShowErrorMessage(FormatText(Translate(u"Error saving file \"{0}\"."), path), owner);
                   }
               });
}
