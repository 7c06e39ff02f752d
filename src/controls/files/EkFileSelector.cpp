#include "controls/files/EkFileSelector.h"

#include "controls/EkSplitter.h"
#include "foundation/Translate.h"
#include "io/EkXMLItem.h"

EkFileSelector::EkFileSelector(EkControl* parent, EkString id, const EkString& rootPath,
                               EkFileFilters filters, int flags)
    : EkPanel(parent, std::move(id), false), filters(std::move(filters)) {
    try {
        EkFile::CreatePath(rootPath);
    } catch (const EkException&) { // it will be shown as a folder that can't be read
    }
    EkSplitter* const splitter = flags & WithoutTree ? nullptr : new EkSplitter(this, u"splitter");
    EkControl* const holder = splitter ? static_cast<EkControl*>(splitter) : this;
    tree = new EkDirectoryTreeControl(holder, u"DirectoryTree", rootPath, flags & FolderPictures);
    const bool hasOneType = !GetSingleExtension(this->filters).IsEmpty();
    const bool withPictures = flags & FilePictures && !(flags & PicturesForSeveralTypes && hasOneType);
    fileList = new EkFileListBox(holder, u"FileList", false, withPictures);
    if (flags & WithCaptions) {
        tree->SetCaption(Translate(u"Directory tree"), EkCaptionType::Small);
        fileList->SetCaption(Translate(u"Available files"), EkCaptionType::Small);
    }
    tree->useParentHelp = fileList->useParentHelp = true;
    SetMinVisibleRows(4);
    fileList->minimalClientSize.x = 200; // the buttons below the tree would leave no room for names

    tree->OnSelectionChange.AddHandler(*this, [this] {
        UpdateFileList();
        OnDirectoryChange.Post({this});
        PostChangeEvent();
    });
    fileList->OnSelectionChange.AddHandler(*this, &EkFileSelector::PostChangeEvent);
    fileList->emptyText = Translate(u"No files");
    fileList->OnClick.AddHandler(*this, [this] { OnFileClick.Post({this}); });
    fileList->OnDoubleClick.AddHandler(*this, &EkFileSelector::OnFileDoubleClick);
    if (flags & FolderButtons) tree->AddButtons();
    if (flags & FileButtons) fileList->AddButtons();

    if (splitter) {
        splitter->useParentHelp = true;
        splitter->SetCellCount({2, 1});
        splitter->SetCellControl({0, 0}, tree);
        splitter->SetCellControl({1, 0}, fileList);
        SetClientControl(splitter);
    } else {
        tree->SetVisible(false);
        SetClientControl(fileList);
    }
}

void EkFileSelector::SetMinVisibleRows(int rows) {
    tree->minimalVisibleRows = fileList->minimalVisibleRows = rows;
}

void EkFileSelector::UpdateFileList(const EkString& nameToSelect) {
    const EkString folder = GetCurrentFolder();
    bool isReadable = folder.IsEmpty() || EkFile::IsAccessibleDirectory(folder);
    try {
        if (isReadable) fileList->SetFolder(folder, filters);
    } catch (const EkException&) {
        isReadable = false;
    }
    if (!isReadable) fileList->ClearFolder();
    fileList->SetEnabled(isReadable);
    if (!nameToSelect.IsEmpty()) SelectFile(nameToSelect);
}

void EkFileSelector::SelectFile(const EkString& name) {
    fileList->SelectOnly(fileList->FindItemByText(name));
}

void EkFileSelector::SelectDirectory(const EkString& relativePath, const EkString& nameToSelect) {
    tree->SelectPath(relativePath);
    UpdateFileList(nameToSelect);
}

void EkFileSelector::SetFilters(EkFileFilters newFilters) {
    const EkString selected = GetSelectedFileName();
    filters = std::move(newFilters);
    UpdateFileList(selected);
}

void EkFileSelector::OnFileDoubleClick() {
    const EkFileListBoxItem* const item = fileList->GetSelectedItem();
    if (!item) return;
    if (item->isFolder)
        SelectDirectory(CombinePath(GetCurrentRelativePath(), item->name));
    else
        OnFileChosen.Post({this});
}

// The folder first: only then are there files that could be selected.
void EkFileSelector::LoadState(const EkXMLItem& element) {
    fileList->enableSaveState = false;
    EkPanel::LoadState(element);
    fileList->enableSaveState = true;
    UpdateFileList();
    tree->enableSaveState = false;
    EkPanel::LoadState(element);
    tree->enableSaveState = true;
}

void EkFileSelector::StoreHelp(EkXMLItem& element) const {
    EkPanel::StoreHelp(element);
    element.SetAttribute(u"controlname", Translate(u"File selector"));
    element.SetAttribute(
        u"control",
        Translate(
            u"File selector contains a directory tree you use to move across the file system. In many cases "
            u"the range is limited to a subtree to maintain better organisation. Next to the tree you can "
            u"see "
            u"list of files present in selected directory. There is a splitter between both of them you can "
            u"use to change size of both of the lists."));
}
