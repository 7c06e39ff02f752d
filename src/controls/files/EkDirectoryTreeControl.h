#pragma once

#include "controls/files/FolderPicture.h"
#include "controls/lists/EkTreeControlT.h"

class EkButton;
class EkLayout;

// A folder. What lies in it is listed when it is opened, and forgotten when it is closed.
class EkDirectoryTreeDynamic : public TreeItem {
  public:
    EkDirectoryTreeDynamic(EkString name, bool withPictures);

    EkString GetText() const override { return name; }
    EkContentDataRef GetContent() const override;
    bool HasChildren() override; // only looks for a first folder
    void OnOpen() override;
    void OnClose() override;

    // Below the empty path lie the drives, whose names are whole paths.
    EkString GetPath() const;
    EkString GetRelativePath() const; // to the root of the tree
    bool IsDrive() const { return GetParent() && GetParent()->GetText().IsEmpty(); }

    EkString name; // of the root: its path

  private:
    enum class Leaf : uint8_t { Unknown, Yes, No };
    void LoadSettings();

    bool withPictures, isListed = false;
    Leaf leaf = Leaf::Unknown;
    int font = -1; // EkStdFont, from the file ".dirsettings" in the folder
    FolderPicture picture;
};

// The folders below a path, which the user can also make, rename and delete. The empty path is the place
// above all drives.
//
//     auto* const tree = new EkDirectoryTreeControl(&panel, u"folders", presetFolder);
//     tree->AddButtons();
//     tree->OnSelectionChange.AddHandler(*this, &Window::OnFolder);     // reads tree->GetSelectedPath()
class EkDirectoryTreeControl : public EkTreeControlT<EkDirectoryTreeDynamic> {
  public:
    explicit EkDirectoryTreeControl(EkControl* parent, EkString id = {}, const EkString& rootPath = {},
                                    bool withPictures = true);

    const EkString& GetRootPath() const { return GetRootItem()->name; }
    void SetRootPath(const EkString& path, bool notify = false);
    EkString GetSelectedPath();
    EkString GetSelectedRelativePath();

    // Below the root. `deepest`: as far as it leads; else null for a folder that isn't there.
    EkDirectoryTreeDynamic* FindItemByPath(const EkString& relativePath, bool deepest = false);
    void SelectPath(const EkString& relativePath, bool notify = false);
    void SelectFolder(const EkString& path, bool notify = false);

    // What the buttons do. Each asks first, and does nothing where that makes no sense.
    void CreateFolder();
    void RenameFolder();
    void DeleteFolder();
    void ShowDriveMenu();
    // Without a layout they get one of their own below the tree.
    void AddButtons(EkLayout* layout = nullptr, bool flat = false);

  protected:
    void OnSelected() override;

  private:
    // The root and drives are not the user's to rename or delete here.
    bool CanChange(const EkDirectoryTreeDynamic* item) const {
        return item && item->GetParent() && !item->IsDrive();
    }
    void Relist(const EkString& folder);

    const bool withPictures;
    EkControlPointer createButton, renameButton, deleteButton;
};
