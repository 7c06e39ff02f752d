/*
 * Turns keys, characters, mouse and clipboard into changes of one string and of three indices into
 * its UTF-16 units: cursor, anchor and selection end. OnSystemEvent sorts the events; OnKeyDown
 * moves or deletes, and OnCharacter lets a character through to Enter. Enter and DeleteBeside call
 * Replace, which carries the indices along, then place the cursor, drop the selection, scroll and
 * post the change. The cursor has to be set before the selection is cleared or extended, because
 * both take their place from it. Setters that the program calls post no change, so the user's
 * paths post it themselves.
 */
#include "controls/EkEdit.h"

#include "controls/EkButton.h"
#include "controls/EkScrollBar.h"
#include "controls/StoreTypeHelp.h"
#include "controls/dialogs/Dialogs.h"
#include "controls/lists/EkMenu.h"
#include "gui/EkClipboard.h"
#include "gui/EkLayoutSide.h"
#include "gui/ReadAttributes.h"

// The text, and what the user does with it. EditLines.cpp lays it out and paints it.

using Event = EkSystemEvent;

namespace {

// The mask keeps the upper six bits, which tell the halves of a pair apart. U+1F600 is stored as
// D83D DE00: D83D gives D800, a first half, and DE00 gives DC00, a second one.
bool IsFirstHalf(char16_t unit) { return (unit & 0xFC00) == 0xD800; }
bool IsSecondHalf(char16_t unit) { return (unit & 0xFC00) == 0xDC00; }
// The start and the end of the text never count as inside, which also keeps both reads within the
// text. In an "a" followed by a pair, position 2 is inside, 1 and 3 are not.
bool IsInsideCharacter(std::u16string_view text, int position) {
    return position > 0 && position < int(text.size()) && IsFirstHalf(text[size_t(position) - 1]) &&
           IsSecondHalf(text[size_t(position)]);
}

// Key codes of letters are those of the capitals, so small letters are left out here and
// IsWordCharacter tests them itself.
bool IsLetterOrDigit(uint32_t key) { return (key >= 'A' && key <= 'Z') || (key >= '0' && key <= '9'); }

} // namespace

bool EkEdit::IsWordCharacter(char16_t character) {
    const char16_t base = FoldAccent(character);
    return IsLetterOrDigit(base) || (base >= u'a' && base <= u'z');
}

// The text is set directly, not by Replace. Both scroll bars exist from here on, hidden, so the
// other methods can use them without a test for null; the keyboard button may be missing.
EkEdit::EkEdit(EkControl* parent, EkString id, EkString initialText, bool withKeyboardButton)
    : EkControl(parent, std::move(id)), text(std::move(initialText)) {
    SetControlType(EkControlType::Edit);
    hoverHighlight = true;
    layoutRatio.y = 0;
    ApplyDefaultSize();

    const auto addBar = [&](EkString name, EkScrollBar::Orientation orientation, EkLayout* layout) {
        auto* const bar = new EkScrollBar(this, std::move(name), orientation);
        bar->SetVisible(false);
        bar->enableSaveState = false;
        bar->OnChange.AddHandler(*this, &EkEdit::OnScroll);
        layout->AddControl(*bar);
        return bar;
    };
    verticalBar = addBar(u"VScrollBar", EkScrollBar::Vertical, new EkLayoutRight(this));
    horizontalBar = addBar(u"HScrollBar", EkScrollBar::Horizontal, new EkLayoutBottom(this));
    if (withKeyboardButton) AddKeyboardButton();
}

// ---- Text ----

EkString EkEdit::GetDisplayText() const {
    // One password character stands for each UTF-16 unit, so an index into the shown text is also
    // one into the real text. A character of two units shows as two.
    if (!IsHidden()) return text;
    EkString hidden;
    hidden.AppendRepeated(passwordCharacter, text.GetLength());
    return hidden;
}

// Setting "gain" over "Gain" therefore changes nothing, not even the selection. Where the exact
// spelling matters, as in CopyStateTo and LoadState, Replace is called instead.
void EkEdit::SetText(const EkString& newText) {
    if (CompareTextNoCase(text, newText) == 0) return;
    Replace(0, text.GetLength(), newText);
    ClearSelection();
}

// Out-of-range arguments are clamped, the length against what is left after the start, so INT_MAX
// means the rest of the text. The new text must not be a view into this one, as the deletion comes
// before the insertion reads it.
void EkEdit::Replace(int start, int length, std::u16string_view newText) {
    start = std::clamp(start, 0, text.GetLength());
    int end = start + std::clamp(length, 0, text.GetLength() - start);
    // Widens the range to whole characters, so that no half of a pair stays behind.
    if (IsInsideCharacter(text, start)) --start;
    if (IsInsideCharacter(text, end)) ++end;
    text.Delete(start, end - start);
    text.Insert(start, newText);

    const int newEnd = start + int(newText.size());
    // Positions behind the replaced part shift by the difference in length, those within it go
    // back to the new end at most. Replacing 3 units at 2 by one gives end 5 and newEnd 3:
    // position 7 becomes 5, 4 becomes 3, and 1 stays. A selectionEnd of -1 stays too. A cursor
    // where text is inserted remains before it, which is why Enter moves it afterwards.
    for (int* const position : {&cursor, &anchor, &selectionEnd})
        if (*position > end)
            *position += newEnd - end;
        else if (*position > newEnd)
            *position = newEnd;
    // The lines hold indices into the text, which the change has made stale.
    WrapLines();
    Invalidate();
}

// ---- Settings ----

void EkEdit::SetMultiLine(bool isMultiLine) {
    if (multiLine == isMultiLine) return;
    multiLine = isMultiLine;
    // The scroll position counts characters in one line but pixels in several, so the old value
    // means nothing in the other mode.
    scrollX = firstLine = 0;
    lines.clear();
    ShowScrollBars();
}

void EkEdit::SetWrapLines(bool wraps) {
    if (wrapLines == wraps) return;
    wrapLines = wraps;
    ShowScrollBars();
}

void EkEdit::SetReadOnly(bool isReadOnly) {
    readOnly = isReadOnly;
    if (keyboardButton) keyboardButton->SetVisible(!readOnly);
}

void EkEdit::SetCenterText(bool isCentered) {
    centerText = isCentered;
    Invalidate();
}

// A negative limit counts as 0. If the limit falls inside a pair, the whole pair goes: "ab" and a
// pair, cut to 3, leaves 2 units.
void EkEdit::SetMaxLength(int length) {
    maximalLength = std::max(length, 0);
    if (text.GetLength() > maximalLength) Replace(maximalLength, INT_MAX, {});
}

void EkEdit::SetPasswordCharacter(char16_t character) {
    constexpr char16_t blackCircle = u'\u25CF', bullet = u'\u2022'; // Roboto has only the second
    passwordCharacter = character == blackCircle ? bullet : character;
    Invalidate();
}

void EkEdit::SetHintText(EkString hint) {
    hintText = std::move(hint);
    Invalidate();
}

// Works in both directions: into the edit of the keyboard window and back again. Read-only is not
// copied.
void EkEdit::CopyStateTo(EkEdit& other) const {
    other.SetFont(GetFont());
    other.filter = filter;
    other.rows = rows;
    other.clipboardAllowed = clipboardAllowed;
    other.minimalClientSize = minimalClientSize;
    other.SetPasswordCharacter(passwordCharacter);
    other.SetHintText(hintText);
    other.SetCenterText(centerText);
    other.SetWrapLines(wrapLines);
    other.SetMultiLine(multiLine);
    other.SetMaxLength(maximalLength);
    // Comes after the length limit, which may have cut the old text of the other edit, and before
    // cursor and selection, which are clamped to the text they find. Replace also carries over a
    // change in case alone.
    other.Replace(0, other.text.GetLength(), text);
    other.SetCursor(cursor);
    other.SetSelection(anchor, selectionEnd);
}

// ---- Cursor and selection ----

void EkEdit::SetCursor(int position) {
    // A position inside a pair moves to before it. The selection stays as it is; MoveCursor is the
    // one that keeps both in step.
    position = std::clamp(position, 0, text.GetLength());
    if (IsInsideCharacter(text, position)) --position;
    if (position == cursor) return;
    cursor = position;
    Invalidate();
}

void EkEdit::SetSelection(int start, int end) {
    // An end of -1 passes the clamp and means that nothing is selected; the start has no such
    // value. The cursor does not move.
    anchor = std::clamp(start, 0, text.GetLength());
    selectionEnd = std::clamp(end, -1, text.GetLength());
    Invalidate();
}

// The anchor moves to the cursor, so that a later ExtendSelectionToCursor selects from here.
void EkEdit::ClearSelection() {
    if (selectionEnd >= 0) Invalidate();
    selectionEnd = -1;
    anchor = cursor;
}

// The anchor stays where ClearSelection left it, so a selection made with Shift grows and shrinks
// around that point.
void EkEdit::ExtendSelectionToCursor() {
    if (selectionEnd != cursor) Invalidate();
    selectionEnd = cursor;
}

void EkEdit::SelectAll() {
    SetCursor(text.GetLength());
    SetSelection(0, cursor);
}

// Needs a selection, which callers test first: a selectionEnd of -1 would come out as the first
// index. With anchor 5 and end 2 in a text of 8, first is 2 and last is min(5 - 1, 7) = 4, three
// units in all.
EkEdit::Range EkEdit::GetSelectionRange() const {
    const int last = text.GetLength() - 1;
    return {std::min({anchor, selectionEnd, last}), std::min(std::max(anchor, selectionEnd) - 1, last)};
}

void EkEdit::DeleteSelection() {
    if (!HasSelection()) return;
    // Taken before Replace, which moves anchor and end. No change is posted here; DeleteBeside and
    // CutToClipboard do that.
    const Range range = GetSelectionRange();
    Replace(range.first, range.GetLength(), {});
    SetCursor(range.first);
    ClearSelection();
}

// The direction is 1 or -1. A step that would land inside a pair goes one further: from 1 in an
// "a" followed by a pair, 2 is inside, so the result is 3. At the ends of the text the position
// itself comes back.
int EkEdit::GetNeighbour(int position, int direction) const {
    const int next = std::clamp(position + direction, 0, text.GetLength());
    return IsInsideCharacter(text, next) ? next + direction : next;
}

void EkEdit::MoveCursor(int position, bool select) {
    SetCursor(position);
    select ? ExtendSelectionToCursor() : ClearSelection();
    ScrollCursorIntoView();
}

void EkEdit::Step(int direction, bool select) {
    // Without Shift an arrow leaves a selection at the side it points to instead of stepping on
    // from the cursor. With 2 to 5 selected, Left goes to 2 and Right to 5.
    int next = GetNeighbour(cursor, direction);
    if (HasSelection() && !select)
        next = direction < 0 ? std::min(anchor, selectionEnd) : std::max(anchor, selectionEnd);
    MoveCursor(next, select);
}

void EkEdit::SelectWordAt(int position) {
    // The cursor stays where the click was while the selection spreads to both sides. With no word
    // character beside it, start and end are equal, which HasSelection counts as no selection.
    SetCursor(position);
    int start = cursor, end = cursor;
    while (start > 0 && IsWordCharacter(text[start - 1])) --start;
    while (end < text.GetLength() && IsWordCharacter(text[end])) ++end;
    SetSelection(start, end);
    ScrollCursorIntoView();
}

// ---- Editing ----

void EkEdit::Enter(std::u16string_view typed) {
    const bool replaces = HasSelection();
    // Without a selection the range ends before it begins and has length 0, so Replace just
    // inserts.
    const Range range = replaces ? GetSelectionRange() : Range{cursor, cursor - 1};
    // The selection gives its room back. With a limit of 10, a text of 9 and 3 of them selected,
    // 10 - (9 - 3) = 4 units fit, and of six typed ones the first four go in.
    const int room = maximalLength - (text.GetLength() - range.GetLength());
    int count = std::min(int(typed.size()), room);
    // The cut must not leave the first half of a pair without its second.
    if (IsInsideCharacter(typed, count)) --count;
    // When nothing fits or nothing came, the selection stays too, so pasting an empty text deletes
    // nothing.
    if (count <= 0) return;
    Replace(range.first, range.GetLength(), typed.substr(0, size_t(count)));
    SetCursor(range.first + count);
    ClearSelection();
    ScrollCursorIntoView();
    PostChangeEvent();
}

void EkEdit::InsertChar(char16_t character) { Enter({&character, 1}); }

void EkEdit::DeleteBeside(int direction) {
    if (HasSelection()) {
        DeleteSelection();
    } else {
        // A pair goes in one stroke, since GetNeighbour steps over both units. At the end of the
        // text that the direction points to, other equals cursor and Replace deletes nothing.
        const int other = GetNeighbour(cursor, direction), start = std::min(cursor, other);
        Replace(start, std::abs(other - cursor), {});
        SetCursor(start);
        ClearSelection();
    }
    ScrollCursorIntoView();
    PostChangeEvent();
}

bool EkEdit::CopyToClipboard() {
    // Nothing to copy counts as success, and so does a hidden text, which stays out of the
    // clipboard. CutToClipboard relies on this and goes on to delete.
    if (!HasSelection() || IsHidden()) return true;
    const Range range = GetSelectionRange();
    return ReportFailures(*this, [&] { SetClipboardText(text.Substring(range.first, range.GetLength())); });
}

void EkEdit::PasteFromClipboard() {
    EkString pasted;
    if (!ReportFailures(*this, [&] { pasted = GetClipboardText(); })) return;
    // Comes first, so that the next steps meet one unit for a line end, not two.
    pasted.ReplaceNoCase(u"\r\n", u"\n");
    multiLine ? pasted.RemoveControlCharacters() : pasted.ControlsToSpaces();
    // Filtering before Enter counts the length means that refused characters use up no room.
    pasted.FilterCharacters(*filter);
    Enter(pasted);
}

void EkEdit::CutToClipboard() {
    // If copying fails the text stays, or it would be lost. Where the clipboard isn't allowed,
    // cutting just deletes.
    if (clipboardAllowed && !CopyToClipboard()) return;
    DeleteSelection();
    PostChangeEvent();
}

void EkEdit::OpenContextMenu() {
    enum Choice { Copy, Paste, Cut, Clear };
    auto menu = std::make_unique<EkMenu>();
    const auto add = [&](const EkString& name, EkStdIcon icon, Choice choice, bool isEnabled) {
        menu->AddItem(Translate(name), choice, icon).enabled = isEnabled;
    };
    add(u"Copy", EkStdIcon::ClipboardCopy, Copy, HasSelection() && clipboardAllowed && !IsHidden());
    add(u"Paste", EkStdIcon::ClipboardPaste, Paste, !readOnly && clipboardAllowed);
    // Needs no clipboard, since CutToClipboard deletes without it too.
    add(u"Cut", EkStdIcon::Delete, Cut, !readOnly && HasSelection());
    add(u"Clear", EkStdIcon::Cancel, Clear, !readOnly && !text.IsEmpty());
    OpenMenu(std::move(menu), *this, *this, [this](int choice) {
        if (choice == Copy) CopyToClipboard();
        if (choice == Paste) PasteFromClipboard();
        if (choice == Cut) CutToClipboard();
        if (choice != Clear) return;
        SetText({});
        // SetText posts nothing, but this change is the user's.
        PostChangeEvent();
    });
}

// ---- Events ----

// What the keyboard sends for one key arrives as key and character; both belong to the edit.
bool EkEdit::IsOwnKey(const Event& event) const {
    // Keys that belong to the edit go no further, on press and release alike, even when they do
    // nothing here; the others go on to EkControl.
    switch (event.key) {
    case EkKey::Back:
    case EkKey::Delete:
    case EkKey::Space:
        return !readOnly;
    case EkKey::Home:
    case EkKey::End:
    case EkKey::Left:
    case EkKey::Right:
        return true;
    case EkKey::Up:
    case EkKey::Down:
    case EkKey::PageUp:
    case EkKey::PageDown:
        return multiLine;
    case EkKey::Return:
        // A single line takes Return if OnReturn wants it; otherwise the key goes on to EkControl.
        return !readOnly && (multiLine || OnReturn.WantsEvent({}));
    case EkKey::Tab:
        return !readOnly && event.modifiers & Event::Ctrl;
    case 'A':
    case 'C':
        // A read-only edit still takes Ctrl+A and Ctrl+C, but not V.
        return !readOnly || event.modifiers & Event::Ctrl;
    default:
        return !readOnly && IsLetterOrDigit(event.key);
    }
}

bool EkEdit::OnKeyDown(const Event& event) {
    if (!IsOwnKey(event)) return EkControl::OnSystemEvent(event);
    const bool select = event.modifiers & Event::Shift, ctrl = event.modifiers & Event::Ctrl;
    const int line = GetCursorLine();
    switch (event.key) {
    case EkKey::Back:
        DeleteBeside(-1);
        break;
    case EkKey::Delete:
        DeleteBeside(1);
        break;
    case EkKey::Tab:
        InsertChar(u'\t');
        break;
    case EkKey::Return:
        multiLine ? InsertChar(u'\n') : void(OnReturn.Post({this}));
        break;
    case EkKey::Home:
        MoveCursor(multiLine ? lines[size_t(line)].start : 0, select);
        break;
    case EkKey::End:
        // The length leaves out the blank or line feed that ends the line, so the cursor lands
        // before it.
        MoveCursor(multiLine ? lines[size_t(line)].start + lines[size_t(line)].length : text.GetLength(),
                   select);
        break;
    case EkKey::Left:
        Step(-1, select);
        break;
    case EkKey::Right:
        Step(1, select);
        break;
    case EkKey::Up:
        MoveToLine(line - 1, select);
        break;
    case EkKey::Down:
        MoveToLine(line + 1, select);
        break;
    case EkKey::PageUp:
        if (line > 0) MoveToLine(std::max(line - visibleLines, 0), select);
        break;
    case EkKey::PageDown:
        MoveToLine(std::min(line + visibleLines, lines.GetCount() - 1), select);
        break;
    case 'A':
        if (ctrl) SelectAll();
        break;
    case 'C':
        if (ctrl && clipboardAllowed) CopyToClipboard();
        break;
    case 'V':
        if (ctrl && clipboardAllowed) PasteFromClipboard();
        break;
    default:
        break; // its character follows
    }
    return true;
}

void EkEdit::OnCharacter(char16_t character) {
    constexpr char16_t deleted = 127; // comes with the key
    // Control characters are dropped because OnKeyDown has already dealt with Return, Tab and
    // Backspace, which would otherwise act twice.
    if (readOnly || character < u' ' || character == deleted || !filter->Accepts(character)) return;
    // Characters of two units come one by one.
    const int left = maximalLength - text.GetLength();
    // A first half goes in if there is room for both. With a limit of 10 and a text of 9 it is
    // dropped, and the next line then drops the second half, which finds no first one before the
    // cursor.
    if (IsFirstHalf(character) && left < 2 && !HasSelection()) return;
    if (IsSecondHalf(character) && (cursor == 0 || !IsFirstHalf(text[cursor - 1]))) return;
    InsertChar(character);
}

bool EkEdit::OnSystemEvent(const Event& event) {
    switch (event.type) {
    case Event::LeftButtonDown:
        isWordChosen = false;
        // A plain click sets the anchor, one with Shift extends the selection from the old anchor.
        MoveCursor(GetCharIndexAt(GetPoint(event)), event.modifiers & Event::Shift);
        return true;
    case Event::LeftDoubleClick:
        isWordChosen = true;
        SelectWordAt(GetCharIndexAt(GetPoint(event)));
        return true;
    case Event::MouseMove:
        if (!IsLeftDown() || !(event.modifiers & Event::LeftButton)) break; // a release may get lost
        if (!isWordChosen) MoveCursor(GetCharIndexAt(GetPoint(event)), true);
        return true;
    // The press is taken here, the menu opens on release.
    case Event::RightButtonDown:
        return true;
    case Event::RightButtonUp:
        OpenContextMenu();
        return true;
    case Event::MouseWheel:
        // The bar moves and reports to OnScroll, the same way as when the user drags it.
        if (multiLine) return verticalBar->OnSystemEvent(event);
        break;
    case Event::KeyDown:
        return OnKeyDown(event);
    case Event::KeyUp:
        if (IsOwnKey(event)) return true;
        break;
    case Event::Character:
        OnCharacter(event.character);
        return true;
    case Event::FocusGained:
    case Event::FocusLost:
        // Goes on to EkControl, which has to hear of the focus as well.
        ShowCaret(event.type == Event::FocusGained);
        break;
    default:
        break;
    }
    return EkControl::OnSystemEvent(event);
}

// The caret shows as soon as the focus comes; OnTimer then flips it every 200 milliseconds.
void EkEdit::ShowCaret(bool isShown) {
    constexpr int blinking = 200; // milliseconds
    caretShown = isShown;
    Invalidate();
    SetTimer(isShown ? blinking : 0);
}

void EkEdit::OnTimer() {
    caretShown = !caretShown;
    InvalidateRect(areaRect);
}

// ---- Documents ----

void EkEdit::LoadFromXML(const EkXMLItem& element) {
    EkControl::LoadFromXML(element);
    // Each setter gets the present value unless ReadFlag puts another in its place.
    const auto setFlag = [&](std::u16string_view name, bool now, void (EkEdit::*set)(bool)) {
        ReadFlag(element, name, now);
        (this->*set)(now);
    };
    setFlag(u"wraplines", wrapLines, &EkEdit::SetWrapLines);
    setFlag(u"readonly", readOnly, &EkEdit::SetReadOnly);
    setFlag(u"multiline", multiLine, &EkEdit::SetMultiLine);
    setFlag(u"centertext", centerText, &EkEdit::SetCenterText);
    // The order matters: the limit cuts the old text, not the one given here, and cursor and
    // selection follow the text because they are clamped to its length.
    int longest = maximalLength, position = cursor;
    ReadInteger(element, u"maxlength", longest);
    SetMaxLength(longest);
    if (const EkString* const shown = element.FindAttribute(u"showchar"); shown && !shown->IsEmpty())
        SetPasswordCharacter((*shown)[0]);
    if (const EkString* const newText = element.FindAttribute(u"text")) SetText(*newText);
    ReadInteger(element, u"cursorpos", position);
    SetCursor(position);
    if (element.FindAttribute(u"selectionstart") || element.FindAttribute(u"selectionend")) {
        // If just one end is given, the anchor or the cursor serves as the other.
        int start = anchor, end = cursor;
        ReadInteger(element, u"selectionstart", start);
        ReadInteger(element, u"selectionend", end);
        SetSelection(start, end);
    }
    // The names count in any case; one that is neither of the two lets all characters through.
    if (const EkString* const name = element.FindAttribute(u"filter"))
        SetFilter(CompareTextNoCase(*name, u"int") == 0     ? EkCharFilter::IntegerFilter
                  : CompareTextNoCase(*name, u"float") == 0 ? EkCharFilter::FloatFilter
                                                            : EkCharFilter::AllFilter);
}

// Passwords stay out of files.
bool EkEdit::StoreState(EkXMLItem& element) {
    const bool hasStored = EkControl::StoreState(element);
    if (IsHidden()) return hasStored;
    element.SetAttribute(u"text", text);
    return true;
}

void EkEdit::LoadState(const EkXMLItem& element) {
    EkControl::LoadState(element);
    // Replace is used so that a stored text differing in case alone still comes back. A hidden
    // edit ignores a stored text.
    const EkString* const kept = element.FindAttribute(u"text");
    if (kept && !IsHidden()) Replace(0, text.GetLength(), *kept);
    SendCloseEvent();
}

void EkEdit::StoreHelp(EkXMLItem& element) const {
    EkControl::StoreHelp(element);
    StoreTypeHelp(
        element, u"Edit",
        u"Edit control provides standard way to specify any kind of text string. It can have limited "
        u"length or limited set of allowed characters. ",
        {u"<control>Shift+arrows/home/end</control> modifies selection.",
         u"<control>Ctrl+C</control> copies selected text to clipboard.",
         u"<control>Ctrl+V</control> pastes text from clipboard replacing selected text or inserting it "
         u"into current cursor position.",
         u"<control>Ctrl+A</control> selects the whole text.",
         u"<control>Ctrl+Tab</control> inserts a tabulator character. This combination is provided "
         u"because tab key alone moves keyboard focus to the next control."});
}
