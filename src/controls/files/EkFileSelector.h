#pragma once

#include "controls/files/EkDirectoryTreeControl.h"
#include "controls/files/EkFileListBox.h"
#include "gui/EkPanel.h"

// A tree of folders beside the files of the selected one.
class EkFileSelector : public EkPanel {
  public:
    enum Flags : uint16_t {
        WithCaptions = 0x01,
        FolderButtons = 0x02, // to create, rename and delete
        FileButtons = 0x04,
        FolderPictures = 0x10,
        FilePictures = 0x20,
        PicturesForSeveralTypes = 0x40, // no file has one where a single extension is shown
        WithoutTree = 0x80,
        Standard = 0x76,
    };
    // Makes the folder when it is missing. The empty path is the place above all drives.
    explicit EkFileSelector(EkControl* parent, EkString id = {}, const EkString& rootPath = {},
                            EkFileFilters filters = {}, int flags = Standard);

    EkDirectoryTreeControl& GetTree() const { return *tree; }
    EkFileListBox& GetFileList() const { return *fileList; }
    EkString GetCurrentFolder() { return tree->GetSelectedPath(); }
    EkString GetRootPath() const { return tree->GetRootPath(); }
    EkString GetCurrentRelativePath() { return tree->GetSelectedRelativePath(); } // to the root
    EkString GetSelectedFileName() { return fileList->GetSelectedName(); }
    void SetMinVisibleRows(int rows);

    // Lists the selected folder again. One that can't be read gives an empty, disabled list.
    void UpdateFileList(const EkString& nameToSelect = {});
    void SelectFile(const EkString& name);
    void SelectDirectory(const EkString& relativePath, const EkString& nameToSelect = {});
    void SetFilters(EkFileFilters newFilters);

    // OnChange comes with each of the first, and when another file is selected.
    EkEvent<EkOnNotifyParams> OnDirectoryChange, OnFileClick;
    EkEvent<EkOnNotifyParams> OnFileChosen; // by a double click

    void LoadState(const EkXMLItem& element) override;
    void StoreHelp(EkXMLItem& element) const override;
    bool HasTypeHelp() const override { return true; }

  private:
    void OnFileDoubleClick();

    EkFileFilters filters;
    EkDirectoryTreeControl* tree;
    EkFileListBox* fileList;
};
