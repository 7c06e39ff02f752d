#include "controls/files/EkFileListBox.h"

#include "controls/EkButton.h"
#include "controls/dialogs/Dialogs.h"
#include "foundation/EkFormatter.h"
#include "gui/EkLayoutSide.h"
#include "gui/EkStyle.h"

EkString GetSingleExtension(const EkFileFilters& filters) {
    const EkString* only = nullptr;
    for (const EkFileFilter& filter : filters)
        for (const EkString& extension : filter.extensions) {
            if (only) return {};
            only = &extension;
        }
    return only ? *only : EkString();
}

EkFileListBox::EkFileListBox(EkControl* parent, EkString id, bool showFolders, bool withPictures)
    : EkListBoxT(parent, std::move(id)), showFolders(showFolders) {
    constexpr int leastHeight = 18; // of rows with pictures
    if (withPictures)
        SetItemHeight(std::max(GetStyle().GetStdSize(EkStdSize::ListBoxItemHeight), leastHeight));
}

void EkFileListBox::ClearFolder() {
    folder = {};
    Clear();
    UpdateButtons();
}

void EkFileListBox::UpdateButtons() {
    for (EkControl* const button : buttons) button->SetEnabled(GetItemCount() > 0);
}

void EkFileListBox::SetFolder(const EkString& path, const EkFileFilters& newFilters) {
    folder = path;
    filters = newFilters;
    Clear();
    const auto list = [&](bool folders) {
        EkStringList names;
        EkDirectoryEnumerator entries(path, folders, !folders, filters.empty() ? nullptr : &filters);
        for (EkDirectoryEnumerator::Entry entry; entries.Next(entry);) Append(std::move(entry.name), folders);
    };
    if (showFolders) {
        list(true);
        const FolderPicture above = FindFolderPictureUpwards(path);
        for (int i = 0; i < GetItemCount(); ++i)
            GetItem(i)->picture = FindFolderPicture(CombinePath(path, GetItem(i)->name), above);
    }
    list(false);
    SortItems();
    UpdateButtons();
}

void EkFileListBox::Append(EkString name, bool isFolder) {
    auto item = std::make_unique<EkFileListBoxItem>();
    item->shownName = GetShownName(name, isFolder);
    item->name = std::move(name);
    item->isFolder = isFolder;
    AddItem(std::move(item));
}

EkString EkFileListBox::GetShownName(const EkString& name, bool isFolder) const {
    return isFolder || GetSingleExtension(filters).IsEmpty() ? name : EkFile::RemoveExtensionPart(name);
}

void EkFileListBox::SortItems() {
    Sort([](const EkFileListBoxItem& a, const EkFileListBoxItem& b) {
        if (a.isFolder != b.isFolder) return b.isFolder;
        return CompareTextNoCase(a.shownName, b.shownName) < 0;
    });
}

EkString EkFileListBox::GetSelectedPath() {
    const EkFileListBoxItem* const item = GetSelectedItem();
    return item ? CombinePath(folder, item->name) : EkString();
}

EkString EkFileListBox::GetSelectedName() {
    const EkFileListBoxItem* const item = GetSelectedItem();
    return item && !item->isFolder ? item->name : EkString();
}

EkString EkFileListBox::GetSelectedDisplayName() {
    const EkFileListBoxItem* const item = GetSelectedItem();
    return item ? item->shownName : EkString();
}

void EkFileListBox::SelectOnly(int index, bool notify) {
    if (!multiSelection) return SetCurrentItem(index, notify);
    if (!IsValidIndex(index)) return;
    SetCurrentItem(index);
    SelectAll(false);
    SetItemSelected(index, true, notify);
}

int EkFileListBox::FindPath(const EkString& path) const {
    for (int i = 0; i < GetItemCount(); ++i)
        if (CombinePath(folder, GetItem(i)->name) == path) return i;
    return -1;
}

void EkFileListBox::AddButtons(EkLayout* layout, bool flat) {
    EkLayout& row = layout ? *layout : *new EkLayoutBottom(this);
    const auto add = [&](const EkString& buttonId, const EkString& text, void (EkFileListBox::*onClick)()) {
        auto* const button = new EkButton(this, buttonId, Translate(text));
        button->SetButtonBackground(!flat);
        button->OnClick.AddHandler(*this, onClick);
        row.AddControl(*button);
        buttons.Add(button);
    };
    add(u"rename", u"Rename", &EkFileListBox::RenameCurrentEntry);
    add(u"delete", u"Delete", &EkFileListBox::DeleteCurrentEntry);
    UpdateButtons();
}

// Much can happen before an answer comes, so the row is found again by its path.
void EkFileListBox::RenameCurrentEntry() {
    const EkFileListBoxItem* const item = GetSelectedItem();
    if (!item) return;
    const EkString path = GetSelectedPath(), old = item->shownName;
    const EkString question =
        item->isFolder ? Translate(u"Rename directory \"{0}\" to") : Translate(u"Rename file \"{0}\" to");
    const EkString extension = item->isFolder ? EkString() : GetSingleExtension(filters);
    AskForText(FormatText(question, old), old, *this, {}, *this, [this, path, extension](EkString name) {
        name.Trim();
        if (name.IsEmpty()) return;
        if (!extension.IsEmpty()) name += u"." + extension;
        const EkString renamed = CombinePath(EkFile::GetDirectoryPart(path), name);
        if (!ReportFailures(*this, [&] { EkFile::Rename(path, renamed); })) return;
        EkFileListBoxItem* const row = GetItem(FindPath(path));
        if (!row) return;
        row->name = name;
        row->shownName = GetShownName(name, row->isFolder);
        SortItems();
        SelectOnly(GetIndex(row));
    });
}

void EkFileListBox::DeleteCurrentEntry() {
    const EkFileListBoxItem* const item = GetSelectedItem();
    if (!item) return;
    const EkString path = GetSelectedPath();
    const bool isFolder = item->isFolder;
    const EkString question =
        isFolder ? Translate(u"Are you sure you want to delete directory \"{0}\" and all subdirectories?")
                 : Translate(u"Are you sure you want to delete file \"{0}\"?");
    ShowQuestionMessage(FormatText(question, item->name), *this, false, {}, *this, [this, path, isFolder] {
        const bool isDeleted = ReportFailures(
            *this, [&] { isFolder ? EkFile::DeleteDirectoryTree(path) : EkFile::Delete(path); });
        if (isDeleted) RemoveItem(FindPath(path));
        UpdateButtons();
    });
}
