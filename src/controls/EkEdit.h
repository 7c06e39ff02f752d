#pragma once

#include "foundation/EkCharFilter.h"
#include "gui/EkWindow.h"

class EkButton;
class EkFont;
class EkKeyboardControl;
class EkScrollBar;

// Text that the user reads and types, in one line or in several. Posts OnChange when the user changes it.
//
//     auto* const name = new EkEdit(&panel, u"name", preset.name);
//     name->SetMaxLength(40);
//     name->OnChange.AddHandler(*this, &Window::OnName);      // reads name->GetText()
//     name->OnReturn.AddHandler(*this, &Window::Finish);
//
// A position lies before the character of that index. It never lies inside a character of two UTF-16 units.
class EkEdit : public EkControl {
  public:
    explicit EkEdit(EkControl* parent, EkString id = {}, EkString text = {}, bool withKeyboardButton = false);

    // ---- Text ----

    const EkString& GetText() const { return text; }
    // Posts nothing. A text that differs only in case and accents counts as the same.
    void SetText(const EkString& newText);
    // All changes of the text end here. Cursor, selection and lines follow. Posts nothing, and knows neither
    // filter nor length limit: those are for what the user types and pastes.
    void Replace(int start, int length, std::u16string_view newText);
    // What is shown: passwords are hidden.
    EkString GetDisplayText() const;

    EkEvent<EkOnNotifyParams> OnReturn; // in one line

    // ---- Settings ----

    void SetMultiLine(bool isMultiLine);
    void SetWrapLines(bool wraps); // of several lines; otherwise they scroll sideways
    void SetReadOnly(bool isReadOnly);
    void SetCenterText(bool isCentered);
    void SetFilter(const EkCharFilter::Interface& newFilter) { filter = &newFilter; }
    const EkCharFilter::Interface& GetFilter() const { return *filter; }
    void SetMaxLength(int length); // cuts a longer text
    // Shown in place of each character of a single line; 0 shows the text.
    void SetPasswordCharacter(char16_t character);
    void SetHintText(EkString hint); // shown while there is no text
    bool IsMultiLine() const { return multiLine; }
    bool IsReadOnly() const { return readOnly; }
    int rows = 1; // that it has room for
    bool clipboardAllowed = true;

    // All of the above but the texts' owners: what the on-screen keyboard's edit has in common with this one.
    void CopyStateTo(EkEdit& other) const;

    // ---- Cursor and selection ----

    int GetCursor() const { return cursor; }
    void SetCursor(int position);
    // The selection reaches from the anchor to the end, in any order.
    void SetSelection(int start, int end);
    void ClearSelection();
    void ExtendSelectionToCursor();
    void SelectAll();
    bool HasSelection() const { return selectionEnd >= 0 && selectionEnd != anchor; }
    struct Range {
        int first, last; // both included
        int GetLength() const { return last - first + 1; }
    };
    Range GetSelectionRange() const;
    void DeleteSelection();

    // Letters and digits, also with accents.
    static bool IsWordCharacter(char16_t character);

    // As the user does it.
    void InsertChar(char16_t character);
    bool CopyToClipboard(); // false when it failed, which the user has been told
    void PasteFromClipboard();
    void CutToClipboard();

    // ---- On-screen keyboard ----

    // In a window of its own, with a copy of this edit.
    void ShowKeyboard();
    // For this edit, as a child of a dialog that places it.
    EkKeyboardControl& CreateKeyboard(EkControl& dialog);

    // Of a point in the control; -1 left of all text.
    int GetCharIndexAt(EkPoint point);

    void LoadFromXML(const EkXMLItem& element) override;
    EkPoint GetContentSize() override;
    int GetPlasticFlags() override { return multiLine ? StretchesX | StretchesY : StretchesX; }
    void Arrange() override;
    void Paint(EkDrawer& drawer) override;
    void OnTimer() override;
    bool OnSystemEvent(const EkSystemEvent& event) override;
    EkStdCursor GetCursorAt(EkPoint, const EkCursor*&) override { return EkStdCursor::IBeam; }
    bool StoreState(EkXMLItem& element) override;
    void LoadState(const EkXMLItem& element) override;
    void StoreHelp(EkXMLItem& element) const override;
    bool HasTypeHelp() const override { return true; }
    // Where the text lies in the control.
    virtual EkRect GetTextRect(const EkRect& content) { return content; }

  private:
    struct Line {
        int start, length; // without the blank or line feed that ends it
    };

    // Lines, and what of them is seen.
    EkRect GetTextRect() { return GetTextRect(areaRect); }
    void WrapLines();
    void ShowScrollBars();
    void UpdateScrollBars();
    void OnScroll();
    void ScrollCursorIntoView();
    int GetCursorLine() const;
    std::u16string_view GetLineText(int line) const;
    void ScrollSingleLine(const EkFont& font, int width, std::u16string_view shown);
    void PaintLine(EkDrawer& drawer, const EkFont& font, EkRect area, std::u16string_view line, int start,
                   bool hasCursor);

    // What the user does.
    bool IsHidden() const { return passwordCharacter && !multiLine; }
    int GetNeighbour(int position, int direction) const;
    void MoveCursor(int position, bool select);
    void MoveToLine(int line, bool select);
    void Step(int direction, bool select);
    void DeleteBeside(int direction);
    // Puts it in place of the selection, as far as it fits.
    void Enter(std::u16string_view typed);
    void SelectWordAt(int position);
    bool OnKeyDown(const EkSystemEvent& event);
    void OnCharacter(char16_t character);
    bool IsOwnKey(const EkSystemEvent& event) const;
    void ShowCaret(bool isShown);
    void OpenContextMenu();
    void AddKeyboardButton();

    EkString text, hintText;
    int cursor = 0, anchor = 0, selectionEnd = -1; // -1: nothing is selected
    int maximalLength = INT_MAX;
    const EkCharFilter::Interface* filter = &EkCharFilter::AllFilter;
    char16_t passwordCharacter = 0;
    bool wrapLines = true, readOnly = false, multiLine = false, centerText = false;
    bool caretShown = false;
    bool isWordChosen = false; // by a double click; a hand that isn't steady doesn't change that

    EkList<Line> lines; // of several
    int scrollX = 0;    // one line: the first character that is seen; several: pixels
    int firstLine = 0, visibleLines = 1, widestLine = 0;
    EkScrollBar *verticalBar, *horizontalBar;
    EkButton* keyboardButton = nullptr;
};

class EkMultiLineEdit : public EkEdit {
  public:
    explicit EkMultiLineEdit(EkControl* parent, EkString id = {}, EkString text = {},
                             bool withKeyboardButton = false)
        : EkEdit(parent, std::move(id), std::move(text), withKeyboardButton) {
        SetMultiLine(true);
        layoutRatio.y = 100;
    }
};
