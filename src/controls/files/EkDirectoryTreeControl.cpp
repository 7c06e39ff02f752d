#include "controls/files/EkDirectoryTreeControl.h"

#include "controls/EkButton.h"
#include "controls/dialogs/Dialogs.h"
#include "controls/lists/EkMenu.h"
#include "foundation/EkFormatter.h"
#include "gui/EkLayoutSide.h"
#include "gui/EkStyle.h"
#include "io/EkFile.h"
#include "io/EkXMLItem.h"

using Folder = EkDirectoryTreeDynamic;

// ---- A folder ----

Folder::EkDirectoryTreeDynamic(EkString name, bool withPictures)
    : name(std::move(name)), withPictures(withPictures) {
    isOpen = false;
}

EkString Folder::GetPath() const {
    return GetParent() ? CombinePath(static_cast<const Folder*>(GetParent())->GetPath(), name) : name;
}

EkString Folder::GetRelativePath() const {
    return GetParent() ? CombinePath(static_cast<const Folder*>(GetParent())->GetRelativePath(), name)
                       : EkString();
}

EkContentDataRef Folder::GetContent() const {
    if (!GetParent()) {
        const EkContentDataRef root =
            EkContentDataRef::ConstructText(Translate(u"Root"), EkDrawer::TextMiddle | EkDrawer::SingleLine);
        root->font = int(EkStdFont::Italic);
        return root;
    }
    const EkContentDataRef content = MakeFileContent(name, withPictures, picture);
    content->font = font;
    return content;
}

// A folder that can't be read seems to have some, until it is opened.
bool Folder::HasChildren() {
    if (isListed) return !GetChildren().empty();
    if (leaf == Leaf::Unknown) {
        leaf = Leaf::No;
        try {
            EkDirectoryEnumerator::Entry entry;
            if (!EkDirectoryEnumerator(GetPath(), true, false).Next(entry)) leaf = Leaf::Yes;
        } catch (const EkException&) {
        }
    }
    return leaf == Leaf::No;
}

void Folder::OnOpen() {
    if (std::exchange(isListed, true)) return;
    const EkString path = GetPath();
    if (!GetParent() && withPictures) picture = FindFolderPictureUpwards(path);
    EkStringList names;
    try {
        EkDirectoryEnumerator folders(path, true, false);
        for (EkDirectoryEnumerator::Entry entry; folders.Next(entry);) names.Add(entry.name);
    } catch (const EkException&) { // shows what there is so far
    }
    names.Sort();
    for (const EkString& child : names) Add(std::make_unique<Folder>(child, withPictures)).LoadSettings();
}

void Folder::OnClose() {
    isListed = false;
    leaf = Leaf::Unknown;
    ClearChildren();
}

void Folder::LoadSettings() {
    if (!withPictures) return;
    const EkString path = GetPath(), settings = CombinePath(path, u".dirsettings");
    picture = FindFolderPicture(path, static_cast<const Folder*>(GetParent())->picture);
    if (!EkFile::Exists(settings)) return;
    try {
        EkXMLItem document;
        document.LoadFromFile(settings, EkStateLimits);
        if (const EkString* const wanted = document.FindAttribute(u"font"))
            font = int(ParseEnum<EkStdFont>(*wanted));
    } catch (const EkException&) { // a damaged file changes nothing
    }
}

// ---- The tree ----

EkDirectoryTreeControl::EkDirectoryTreeControl(EkControl* parent, EkString id, const EkString& rootPath,
                                               bool withPictures)
    : EkTreeControlT(parent, std::move(id)), withPictures(withPictures) {
    constexpr int leastHeight = 18; // of rows with pictures
    if (withPictures) SetItemHeight(std::max(GetStyle().GetStdSize(EkStdSize::TreeItemHeight), leastHeight));
    SetRootPath(rootPath);
}

void EkDirectoryTreeControl::SetRootPath(const EkString& path, bool notify) {
    auto folder = std::make_unique<Folder>(path, withPictures);
    folder->isOpen = true;
    folder->OnOpen();
    SetRootItem(std::move(folder));
    if (!notify) return;
    PostChangeEvent();
    OnSelectionChange.Post({this});
}

EkString EkDirectoryTreeControl::GetSelectedPath() {
    const Folder* const selected = GetSelectedItem();
    return selected ? selected->GetPath() : GetRootPath();
}

EkString EkDirectoryTreeControl::GetSelectedRelativePath() {
    const Folder* const selected = GetSelectedItem();
    return selected ? selected->GetRelativePath() : EkString();
}

Folder* EkDirectoryTreeControl::FindItemByPath(const EkString& relativePath, bool deepest) {
    TreeItem* item = GetRootItem();
    EkString path = relativePath;
    // Drives are found by the longest beginning: "/media/stick/Songs" lies on "/media/stick", not on "/".
    if (GetRootPath().IsEmpty() && !path.IsEmpty()) {
        if (path[0] != u'/') path.Insert(0, u"/");
        EkString drive;
        for (const auto& child : item->GetChildren()) {
            const EkString name = child->GetText(), start = name == u"/" ? name : name + u"/";
            if ((path + u"/").View().starts_with(start) && name.GetLength() > drive.GetLength()) drive = name;
        }
        item = FindChildByText(*item, drive);
        if (!item) return deepest ? GetRootItem() : nullptr;
        path = path.Substring(drive.GetLength());
    }
    EkStringList parts;
    path.Split(u'/', parts);
    for (const EkString& part : parts) {
        item->OnOpen(); // to list it
        TreeItem* const child = FindChildByText(*item, part);
        if (!child && !deepest) return nullptr;
        if (!child) break;
        item = child;
    }
    return static_cast<Folder*>(item);
}

void EkDirectoryTreeControl::SelectPath(const EkString& relativePath, bool notify) {
    Folder* const item = FindItemByPath(relativePath, true);
    OpenAncestors(*item);
    ScrollToItem(item);
    SetSelectedItem(item, notify);
}

void EkDirectoryTreeControl::SelectFolder(const EkString& path, bool notify) {
    SelectPath(MakeRelativePath(path, GetRootPath()), notify);
}

// ---- Buttons ----

void EkDirectoryTreeControl::OnSelected() {
    const Folder* const selected = GetSelectedItem();
    if (createButton) createButton->SetEnabled(selected && !selected->GetPath().IsEmpty());
    for (const EkControlPointer& button : {renameButton, deleteButton})
        if (button) button->SetEnabled(CanChange(selected));
}

void EkDirectoryTreeControl::AddButtons(EkLayout* layout, bool flat) {
    EkLayout* row = layout ? layout : new EkLayoutBottom(this);
    const auto add = [&](const EkString& buttonId, const EkString& text, auto onClick) {
        auto* const button = new EkButton(this, buttonId, Translate(text));
        button->SetButtonBackground(!flat);
        button->OnClick.AddHandler(*this, onClick);
        row->AddControl(*button);
        return button;
    };
    createButton = add(u"create", u"Create", &EkDirectoryTreeControl::CreateFolder);
    renameButton = add(u"rename", u"Rename", &EkDirectoryTreeControl::RenameFolder);
    deleteButton = add(u"delete", u"Delete", &EkDirectoryTreeControl::DeleteFolder);
    OnSelected();
    if (!GetRootPath().IsEmpty()) return;

    row = new EkLayoutBottom(this);
    const auto addPlace = [&](const EkString& buttonId, const EkString& text,
                              std::optional<EkFile::SystemPath> place) {
        add(buttonId, text,
            [this, place] { SetRootPath(place ? EkFile::GetSystemPath(*place) : EkString(), true); });
    };
    addPlace(u"0", u"Root", {});
    addPlace(u"1", u"Documents", EkFile::UserDocuments);
    addPlace(u"2", u"Home", EkFile::User);
    addPlace(u"3", u"Desktop", EkFile::UserDesktop);
    add(u"Drives", u"Drives", &EkDirectoryTreeControl::ShowDriveMenu);
}

void EkDirectoryTreeControl::ShowDriveMenu() {
    EkStringList drives;
    EkFile::GetDrives(drives);
    auto menu = std::make_unique<EkMenu>();
    for (int i = 0; i < drives.GetCount(); ++i) menu->AddItem(drives[size_t(i)], i, EkStdIcon::Directory);
    OpenMenu(std::move(menu), *this, *this, [this, drives](int drive) {
        if (drive >= 0) SetRootPath(drives[size_t(drive)], true);
    });
}

// Much can happen before an answer comes, so what it is about is found again by its path.
void EkDirectoryTreeControl::Relist(const EkString& folder) {
    Folder* const item = FindItemByPath(MakeRelativePath(folder, GetRootPath()));
    if (!item) return;
    const bool wasOpen = item->isOpen;
    CloseBranch(*item);
    if (wasOpen) {
        item->isOpen = true;
        item->OnOpen();
    }
    Actualise();
}

void EkDirectoryTreeControl::CreateFolder() {
    const EkString folder = GetSelectedPath();
    if (folder.IsEmpty()) return;
    AskForText(Translate(u"Enter new directory name"), {}, *this, {}, *this, [this, folder](EkString name) {
        name.Trim();
        const EkString path = CombinePath(folder, name);
        ReportFailures(*this, [&] { EkFile::CreatePath(path); });
        Relist(folder);
        SelectFolder(path, true);
    });
}

void EkDirectoryTreeControl::RenameFolder() {
    const Folder* const selected = GetSelectedItem();
    if (!CanChange(selected)) return;
    const EkString path = selected->GetPath(), relativePath = selected->GetRelativePath(),
                   old = selected->name;
    AskForText(FormatText(Translate(u"Rename directory \"{0}\" to"), old), old, *this, {}, *this,
               [this, path, relativePath](EkString name) {
                   name.Trim();
                   if (name.IsEmpty()) return;
                   const EkString renamed = CombinePath(EkFile::GetDirectoryPart(path), name);
                   if (!ReportFailures(*this, [&] { EkFile::Rename(path, renamed); })) return;
                   Folder* const item = FindItemByPath(relativePath);
                   if (!item || item->GetPath() != path) return;
                   item->name = name;
                   InvalidateItem(item);
                   // What lies in it has new paths.
                   OnSelectionChange.Post({this});
               });
}

void EkDirectoryTreeControl::DeleteFolder() {
    const Folder* const selected = GetSelectedItem();
    if (!CanChange(selected)) return;
    const EkString path = selected->GetPath(), relativePath = selected->GetRelativePath();
    ShowQuestionMessage(
        FormatText(Translate(u"Are you sure you want to delete directory \"{0}\" and all subdirectories?"),
                   selected->name),
        *this, false, {}, *this, [this, path, relativePath] {
            if (!ReportFailures(*this, [&] { EkFile::DeleteDirectoryTree(path); })) return;
            if (Folder* const item = FindItemByPath(relativePath); item && item->GetPath() == path)
                RemoveItem(*item);
            OnSelectionChange.Post({this});
        });
}
