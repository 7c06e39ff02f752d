/*
 * Builds two forms for the user to fill in, a note with an e-mail address and the details that go
 * with a preset, from the same helpers. The order of construction decides the arrangement, since
 * layouts share out the room one after another and labelled fields go into the grid made before
 * them. The getters read the edits directly, so whoever opened the form must take the texts while
 * it exists. Sending is left to the caller.
 */
#include "controls/dialogs/EkNoteWindow.h"

#include "controls/DialogButtons.h"
#include "controls/EkEdit.h"
#include "gui/EkLayoutGrid.h"
#include "gui/EkLayoutSide.h"
#include "gui/EkLayoutSwitch.h"

namespace {

// Label and field fill one row of a grid with two columns, so the form needs its EkLayoutGrid
// before the first call.
EkEdit* AddField(EkWindow& form, const EkString& id, const EkString& label, const EkString& hint = {}) {
    auto* const field = new EkEdit(&form, id);
    // Saving is switched off field by field, so an edit made without this helper, such as the note
    // itself, must do the same.
    field->enableSaveState = false;
    field->SetHintText(hint);
    form.AddLabel(EkContentDataRef::ConstructText(label, EkDrawer::TextMiddle | EkDrawer::SingleLine),
                  *field);
    return field;
}

// A text above the fields, which chooses its own proportions.
void AddInformation(EkWindow& form, EkContentDataRef content, float proportions) {
    auto* const info = new EkStaticMultiLine(&form, u"info", {});
    info->SetContent(std::move(content));
    info->plasticAdaptSize = true;
    info->aspectFactor = proportions;
    info->minimalClientSize.x = 300;
    (new EkLayoutTop(&form))->AddControl(*info);
}

} // namespace

EkNoteWindow::EkNoteWindow(EkControl& owner, EkString id, const EkString& caption,
                           std::optional<EkContentDataRef> information)
    : EkWindow(&owner, std::move(id), caption.IsEmpty() ? Translate(u"Enter your note") : caption) {
    // Comes before the grid so that the text gets its place at the top first. Without information
    // there is no control and no gap.
    if (information) AddInformation(*this, std::move(*information), 2);
    // The pointer isn't kept: the layout is tied to the window by its constructor, and AddField
    // reaches it through the form.
    new EkLayoutGrid(this, 2);
    email = AddField(*this, u"email", Translate(u"E-mail"));
    text = new EkEdit(this, u"text");
    text->SetMultiLine(true);
    text->enableSaveState = false;
    text->minimalClientSize = {300, 300};
    // The note takes the room that the other parts leave, so it grows with the window.
    SetClientControl(text);
    // This object ends with the constructor; what it adds to the window stays.
    const EkOkCancelButtons buttons(*this);
}

const EkString& EkNoteWindow::GetEmailText() const { return email->GetText(); }
void EkNoteWindow::SetEmailText(const EkString& address) { email->SetText(address); }
void EkNoteWindow::SetNoteText(const EkString& note) { text->SetText(note); }
const EkString& EkNoteWindow::GetNoteText() const { return text->GetText(); }

EkNoteWindowWithAttachement::EkNoteWindowWithAttachement(EkControl& owner, EkString id,
                                                         const EkString& caption)
    : EkWindow(&owner, std::move(id), caption.IsEmpty() ? Translate(u"Submit preset") : caption) {
    AddInformation(
        *this,
        EkContentDataRef::ConstructText(
            Translate(
                u"If you click Ok, current settings will be sent to Harvonel. We can then make it public "
                u"in the next version or even create a template from it. You can specify info about you, "
                u"which may be seen by all users of the preset. Creators of good presets may be also "
                u"awarded by software for free."),
            EkDrawer::TextMiddle | EkDrawer::TextJustified),
        1);
    // Here the buttons are made before the border and the grid, so the border surrounds the fields
    // alone.
    const EkOkCancelButtons buttons(*this);
    new EkLayoutOccupyBorder(this, {0, 8}, {0, 8});
    new EkLayoutGrid(this, 2);
    const EkString hint = Translate(u"Not required");
    name = AddField(*this, u"name", Translate(u"Name"), hint);
    // The one field without the hint "Not required". Its text isn't checked here, so the caller
    // may get an empty one.
    email = AddField(*this, u"email", Translate(u"E-mail"));
    website = AddField(*this, u"www", Translate(u"Website"), hint);
    notes = AddField(*this, u"note", Translate(u"Notes"), hint);
    name->SetFocus();
}

const EkString& EkNoteWindowWithAttachement::GetNameText() const { return name->GetText(); }
const EkString& EkNoteWindowWithAttachement::GetEmailText() const { return email->GetText(); }
const EkString& EkNoteWindowWithAttachement::GetWebsiteText() const { return website->GetText(); }
const EkString& EkNoteWindowWithAttachement::GetNotesText() const { return notes->GetText(); }
