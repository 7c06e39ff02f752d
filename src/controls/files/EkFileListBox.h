#pragma once

#include "controls/files/FolderPicture.h"
#include "controls/lists/EkListBoxT.h"
#include "io/EkFile.h"

class EkLayout;

struct EkFileListBoxItem : RowState {
    EkString GetText() const { return name; }
    EkContentDataRef GetContent() const { return MakeFileContent(shownName, isFolder, picture); }

    EkString name, shownName;
    bool isFolder = false;
    FolderPicture picture;
};

// The extension, when all filters together have just one; else empty.
EkString GetSingleExtension(const EkFileFilters& filters);

// What lies in a folder. Names lose their extension where a filter lets only one through.
class EkFileListBox : public EkListBoxT<EkFileListBoxItem> {
  public:
    explicit EkFileListBox(EkControl* parent, EkString id = {}, bool showFolders = false,
                           bool withPictures = true);

    const EkString& GetFolder() const { return folder; }
    // Throws for a folder that can't be listed; what was found until then stays.
    void SetFolder(const EkString& path, const EkFileFilters& newFilters = {});
    void ClearFolder();

    EkString GetSelectedPath();        // of a file or folder; empty without rows
    EkString GetSelectedName();        // of a file; else empty
    EkString GetSelectedDisplayName(); // as it is shown
    void SelectOnly(int index, bool notify = false);

    // What the buttons do. Each asks first.
    void RenameCurrentEntry();
    void DeleteCurrentEntry();
    // Without a layout they get one of their own below the list.
    void AddButtons(EkLayout* layout = nullptr, bool flat = false);

  private:
    void Append(EkString name, bool isFolder);
    EkString GetShownName(const EkString& name, bool isFolder) const;
    void SortItems();
    void UpdateButtons();
    // The row of a path that somebody was asked about; -1 when it is no longer there.
    int FindPath(const EkString& path) const;

    const bool showFolders;
    EkString folder;
    EkFileFilters filters;
    EkList<EkControl*> buttons; // for the selected row
};
