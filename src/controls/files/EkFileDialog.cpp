#include "controls/files/EkFileDialog.h"

#include "controls/EkButton.h"
#include "controls/EkEdit.h"
#include "controls/dialogs/Dialogs.h"
#include "controls/lists/EkMenu.h"
#include "foundation/EkFormatter.h"
#include "gui/EkLayoutSide.h"
#include "gui/EkWindows.h"
#include "gui/ReadAttributes.h"

namespace {

// A third of the screen.
EkPoint GetFirstSize() {
    const EkRect area = EkWindows::Get().GetWorkArea(nullptr);
    return {area.GetWidth() / 3, area.GetHeight() / 3};
}

} // namespace

EkFileDialog::EkFileDialog(EkString id, bool saves, const EkString& title, EkFileFilters allFilters,
                           const EkString& rootPath, int flags)
    : EkWindow(nullptr, std::move(id), title, false, {}, GetFirstSize()),
      saves(saves),
      filters(std::move(allFilters)),
      firstRoot(rootPath) {
    saveSubcontrolState = false; // see StoreState
    GetWindow().saveStateOnResult = true;
    SetHelp(Translate(u"<p><name>File selection window</name> serves to select a file to save data to or "
                      u"load from. You can see a "
                      u"file selector in the middle of the window. File selector contains a directory tree "
                      u"you use to move across "
                      u"the file system. In many cases the range is limited to a subtree to maintain better "
                      u"organisation. Next to "
                      u"the tree you can see list of files present in selected directory. There is a "
                      u"splitter between both of them "
                      u"you can use to change size of both of the lists.</p>"));

    path = new EkEdit(this, u"path", {}, true);
    EkControl& pathLabel = AddLabel(
        EkContentDataRef::ConstructText(Translate(u"Path"), EkDrawer::TextMiddle | EkDrawer::SingleLine),
        *path);
    path->layoutBorder.y = 4;
    path->OnReturn.AddHandler(*this, [this] { GoToFolder(path->GetText(), false); });
    path->SetHelp(Translate(
        u"<name>Path</name> contains current path. Write a different one and press enter to get into it."));
    if (flags & EkFileSelector::WithoutTree) {
        path->SetVisible(false);
        pathLabel.SetVisible(false);
    }

    selector = new EkFileSelector(this, u"fileselector", rootPath, filters, flags);
    selector->SetMinVisibleRows(16);
    SetClientControl(selector);
    selector->OnDirectoryChange.AddHandler(*this, &EkFileDialog::UpdatePath);
    selector->OnFileClick.AddHandler(*this, [this] {
        if (const EkString name = selector->GetSelectedFileName(); !name.IsEmpty()) ShowFileName(name);
    });
    selector->OnFileChosen.AddHandler(*this, [this] {
        ShowFileName(selector->GetSelectedFileName());
        Finish();
    });

    folderMissing.AddHandler(
        *this, [this] { ShowErrorMessage(Translate(u"Sorry, this directory is not accessible."), *this); });

    EkLayout& buttons = *new EkLayoutBottom(this);
    auto* const ok = new EkButton(this, u"ok", EkButton::Ok);
    ok->modalValue = EkModalValue::None; // not before the choice has been looked at
    ok->SetDefaultControl();
    ok->OnClick.AddHandler(*this, &EkFileDialog::OnOk);
    auto* const cancel = new EkButton(this, u"cancel", EkButton::Cancel);
    buttons.AddControl(*ok);
    buttons.AddControl(*cancel);
    custom = new EkContainer(this, u"custom");
    (new EkLayoutBottom(this))->AddControl(*custom);
    if (!filters.empty()) {
        filterButton = new EkButton(this, u"filter", Translate(u"Filter"));
        filterButton->SetEnabled(filters.size() > 1);
        filterButton->OnClick.AddHandler(*this, &EkFileDialog::ShowFilterMenu);
        filterButton->SetHelp(Translate(
            u"<name>Filter button</name> changes current filter, which modifies files shown in the file "
            u"list. It may also define resulting file extension."));
        (new EkLayoutBottom(this))->AddControl(*filterButton);
    }
    if (saves) {
        EkLayout& row = *new EkLayoutBottom(this);
        row.AddControl(
            *new EkStatic(this, u"filenamelabel",
                          EkContentDataRef::ConstructText(Translate(u"Filename"),
                                                          EkDrawer::TextMiddle | EkDrawer::SingleLine)));
        fileName = new EkEdit(this, u"filename", {}, true);
        fileName->layoutBorder = {4, 4};
        fileName->SetHelp(Translate(u"<name>Filename</name> contains current filename to save data to. It is "
                                    u"modified automatically when you "
                                    u"select an existing file or you can modify it manually."));
        row.AddControl(*fileName);
    }

    // Whoever never chose a folder finds the file among his documents, not in the folder that the host runs
    // in.
    if (rootPath.IsEmpty()) selector->GetTree().SelectPath(EkFile::GetSystemPath(EkFile::UserDocuments));
    if (filterButton)
        ApplyFilter(0);
    else
        selector->UpdateFileList();
    UpdatePath();
    saves ? fileName->SetFocus() : selector->GetFileList().SetFocus();
}

// ---- Path, name and filter ----

EkString EkFileDialog::GetFilePath() { return CombinePath(selector->GetCurrentFolder(), GetFileName()); }

EkString EkFileDialog::GetFileName() {
    if (!fileName) return selector->GetSelectedFileName();
    EkString name = fileName->GetText();
    if (const EkString extension = GetExtension(); !name.IsEmpty() && !extension.IsEmpty())
        name += u"." + extension;
    return name;
}

EkString EkFileDialog::GetExtension() const {
    return filters.empty() ? EkString() : GetSingleExtension({filters[size_t(filter)]});
}

bool EkFileDialog::CheckFolder(const EkString& relativePath) {
    const EkString folder = CombinePath(selector->GetRootPath(), relativePath);
    if (folder.IsEmpty() || EkFile::IsAccessibleDirectory(folder)) return true;
    folderMissing.Post({this});
    return false;
}

void EkFileDialog::GoToFolder(const EkString& relativePath, bool keep) {
    if (!CheckFolder(relativePath)) return;
    selector->SelectDirectory(relativePath);
    UpdatePath();
    isFolderGiven = keep;
}

void EkFileDialog::SetFileName(const EkString& name, bool keep) {
    selector->SelectFile(name);
    ShowFileName(name);
    isNameGiven = keep;
}

// Not SetText: names that differ only in case are two files.
void EkFileDialog::UpdatePath() {
    path->Replace(0, path->GetText().GetLength(), selector->GetCurrentRelativePath());
}

void EkFileDialog::ShowFileName(const EkString& name) {
    if (!fileName) return;
    const EkString extension = GetExtension();
    const bool hasExtension =
        !extension.IsEmpty() && CompareTextNoCase(EkFile::GetExtensionPart(name), extension) == 0;
    fileName->Replace(0, fileName->GetText().GetLength(),
                      hasExtension ? EkFile::RemoveExtension(name) : name);
    fileName->SelectAll();
}

EkString EkFileDialog::GetFilterText(int index) const {
    const EkFileFilter& shown = filters[size_t(index)];
    const EkString extensions = shown.extensions.Join(u";");
    return extensions.IsEmpty() ? shown.description : FormatText(u"{0} ({1})", shown.description, extensions);
}

void EkFileDialog::ApplyFilter(int index) {
    filter = index;
    selector->SetFilters({filters[size_t(index)]});
    filterButton->SetContent(
        EkContentDataRef::ConstructText(GetFilterText(index), EkDrawer::TextMiddle | EkDrawer::SingleLine));
}

void EkFileDialog::ShowFilterMenu() {
    if (filters.size() < 2) return;
    auto menu = std::make_unique<EkMenu>();
    for (int i = 0; i < filters.GetCount(); ++i) menu->AddItem(GetFilterText(i), i);
    OpenMenu(std::move(menu), *filterButton, *this, [this](int index) {
        if (index >= 0) ApplyFilter(index);
    });
}

// ---- The end ----

void EkFileDialog::OnOk() {
    const EkString chosen = GetFilePath();
    const bool isRefused = GetFileName().IsEmpty() || selector->GetCurrentFolder().IsEmpty() ||
                           EkFile::IsDirectory(chosen) || (!saves && !EkFile::Exists(chosen));
    if (isRefused)
        ShowInformationMessage(Translate(u"You have to select a file."), *this);
    else
        Finish();
}

void EkFileDialog::Finish() {
    const EkString chosen = GetFilePath();
    if (!saves || !EkFile::Exists(chosen)) return CloseWindow(1);
    ShowQuestionMessage(FormatText(Translate(u"Are you sure you want to rewrite file \"{0}\"?"), chosen),
                        *this, false, {}, *this, [this] { CloseWindow(1); });
}

// ---- What is kept ----

bool EkFileDialog::StoreState(EkXMLItem& element) {
    EkWindow::StoreState(element);
    selector->StoreState(element.GetOrAddSubItem(u"Selector"));
    custom->StoreState(element.GetOrAddSubItem(u"Custom"));
    if (filters.size() > 1) element.SetAttributeInteger(u"filterindex", filter);
    // The next dialog begins at its first root again, wherever the user has gone from there.
    element.SetAttribute(u"Path", MakeRelativePath(selector->GetCurrentFolder(), firstRoot));
    element.SetAttribute(u"FileName", GetFileName());
    return true;
}

void EkFileDialog::LoadState(const EkXMLItem& element) {
    EkWindow::LoadState(element);
    const EkXMLItem* const kept = element.FindSubItem(u"Selector");
    if (kept && !isFolderGiven && !isNameGiven) selector->LoadState(*kept);
    if (const EkXMLItem* const controls = element.FindSubItem(u"Custom")) custom->LoadState(*controls);
    int index = filter;
    ReadInteger(element, u"filterindex", index);
    if (filters.size() > 1 && index >= 0 && index < filters.GetCount()) ApplyFilter(index);
    if (const EkString* const folder = element.FindAttribute(u"Path"); folder && !isFolderGiven) {
        CheckFolder(*folder);
        selector->SelectDirectory(*folder); // or what is left of the way there
        UpdatePath();
    }
    if (const EkString* const name = element.FindAttribute(u"FileName"); name && !isNameGiven)
        SetFileName(*name, true);
}
