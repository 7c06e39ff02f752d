/*
 * Shows a store as a tree of folders beside the list of presets in the selected one, and lets the
 * user change both. Everything shown refers to elements of `document`, the window's own copy: tree
 * nodes hold references and `listed` holds pointers. Commands therefore turn a selection into a
 * PresetPlace before they ask anything, since a reload can replace the copy while the question is
 * open. Changes go to the store through the manager, and the window then either reads the store
 * again or closes.
 */
#include "presets/PresetWindow.h"

#include "controls/DialogButtons.h"
#include "controls/EkSplitter.h"
#include "controls/dialogs/Dialogs.h"
#include "controls/files/EkFileDialog.h"
#include "gui/ControlLook.h"
#include "presets/EkPresetManager.h"

// Mirrors the folder and, through the child constructors, those below it; presets get no node. The
// element must outlive the node.
PresetFolder::PresetFolder(EkXMLItem& element) : element(element) {
    for (const auto& item : element.GetItems())
        if (IsPresetFolder(*item)) Add(std::make_unique<PresetFolder>(*item));
}

PresetFolder* PresetFolder::Find(const EkXMLItem& folder) {
    // By address, so the folder must come from the same document as the tree.
    if (&folder == &element) return this;
    for (const auto& child : GetChildren())
        if (PresetFolder* const found = static_cast<PresetFolder&>(*child).Find(folder)) return found;
    return nullptr;
}

EkString PresetFolder::GetText() const {
    return GetParent() ? element.GetAttributeOrDefault(u"Name") : EkString();
}

EkContentDataRef PresetFolder::GetContent() const {
    EkContentDataRef content = EkContentDataRef::ConstructText(
        GetParent() ? GetText() : Translate(u"Default"), EkDrawer::TextMiddle | EkDrawer::SingleLine);
    if (!GetParent()) content->font = int(EkStdFont::Italic);
    return content;
}

PresetWindow::PresetWindow(EkPresetManager& manager, EkControl& owner, EkXMLItem store)
    : EkWindow(&owner, manager.name + u"presets", Translate(u"Presets")),
      manager(manager),
      document(std::move(store)) {
    SetHelp(Translate(u"<name>Preset management window</name> provides management for your presets."));
    const EkCloseButtonBar closeBar(*this);
    auto* const splitter = new EkSplitter(this, u"splitter");
    splitter->SetCellCount({2, 1});
    SetClientControl(splitter);

    tree = new EkTreeControlT<PresetFolder>(splitter, u"tree");
    tree->SetCaption(Translate(u"Folders"), EkCaptionType::Small);
    tree->SetHelp(
        Translate(u"<name>Folders tree</name> lets you organize your presets into any number of "
                  u"folders. Use the buttons in the bottom to create, rename or delete subfolders."));
    tree->SetRootItem(std::make_unique<PresetFolder>(document));
    // The handler uses the list and buttons made further down, so the selection must not change
    // before they exist.
    tree->OnSelectionChange.AddHandler(*this, &PresetWindow::Actualise);
    auto* row = new EkLayoutBottom(tree);
    AddButton(*row, *tree, u"add", u"Add", EkStdIcon::Add, &PresetWindow::AddFolder);
    renameFolder =
        AddButton(*row, *tree, u"rename", u"Rename", EkStdIcon::Process, &PresetWindow::RenameFolder);
    deleteFolder =
        AddButton(*row, *tree, u"delete", u"Delete", EkStdIcon::Delete, &PresetWindow::DeleteFolder);
    AddButton(*row, *tree, u"export", u"Export", EkStdIcon::Save, &PresetWindow::ExportFolder);
    AddButton(*row, *tree, u"import", u"Import", EkStdIcon::Load, &PresetWindow::ImportFolder);

    list = new EkListBox(splitter, u"listbox");
    list->SetCaption(Translate(u"Presets"), EkCaptionType::Small);
    list->SetHelp(Translate(u"<name>Presets list</name> contains all presets available in selected folder. "
                            u"<control>Double-click</control> or a preset or use <control>Load</control> "
                            u"button to load a preset. "
                            u"Use buttons in the bottom of the list to perform additional changes."));
    list->emptyText = Translate(u"No presets here yet. \"Add\" keeps the present settings.");
    list->SetItemHeight(0);
    list->SetComputeColumnCount(true);
    list->minimalClientSize = {150, 300};
    list->OnDoubleClick.AddHandler(*this, &PresetWindow::LoadPreset);
    list->OnEnterKey.AddHandler(*this, &PresetWindow::LoadPreset);
    row = new EkLayoutBottom(list);
    loadPreset = AddButton(*row, *list, u"load", u"Load", EkStdIcon::Load, &PresetWindow::LoadPreset);
    AddButton(*row, *list, u"add", u"Add", EkStdIcon::Add, &PresetWindow::AddPreset);
    replacePreset =
        AddButton(*row, *list, u"replace", u"Replace", EkStdIcon::Process, &PresetWindow::ReplacePreset);
    deletePreset =
        AddButton(*row, *list, u"delete", u"Delete", EkStdIcon::Delete, &PresetWindow::DeletePreset);

    splitter->SetCellControl({0, 0}, tree);
    splitter->SetCellControl({1, 0}, list);
    list->SetFocus();
    // Comes last, as it fills the list and sets the state of the buttons.
    ShowCurrentPreset();
}

EkButton* PresetWindow::AddButton(EkLayout& row, EkControl& parent, EkString id, const EkString& text,
                                  EkStdIcon icon, Command command) {
    auto* const button =
        new EkButton(&parent, std::move(id), EkContentDataRef::ConstructTextImage(Translate(text), icon));
    button->tabStop = false;
    button->OnClick.AddHandler(*this, command);
    row.AddControl(*button);
    return button;
}

// ---- What is shown ----

PresetFolder& PresetWindow::GetFolder() const {
    PresetFolder* const selected = tree->GetSelectedItem();
    // Without a selection commands work on the root, so they have a folder in any case as long as
    // the tree has a root.
    return selected ? *selected : *tree->GetRootItem();
}

const EkXMLItem* PresetWindow::GetPreset() const {
    const int row = list->GetCurrentItem();
    // Rows are looked up in `listed`, not among the folder's items, as the owner may leave presets
    // out of the list.
    return list->IsValidIndex(row) ? listed[size_t(row)] : nullptr;
}

void PresetWindow::Actualise() {
    EkWindow::Actualise();
    // The row is kept by its number, not by its preset, so it may stand for another preset after
    // the rebuilding.
    const int row = list->GetCurrentItem();
    list->Clear();
    listed.clear();
    ControlMeasurer measurer(*list);
    int widest = 0;
    for (const auto& item : GetFolder().element.GetItems()) {
        if (!IsPreset(*item)) continue;
        const auto content = manager.GetOwner().GetPresetContent(*item, *list);
        if (!content) continue;
        widest = std::max(widest, (*content)->ComputeSize(measurer.GetDrawer()).x);
        // Both grow together, so that a row's number is its place in `listed`.
        list->AddItem(std::make_unique<EkListBoxItem>(*content));
        listed.push_back(item.get());
    }
    constexpr int space = 10;
    list->SetColumnWidth(widest + space);
    list->SetCurrentItem(row);

    const bool isRoot = !GetFolder().GetParent();
    renameFolder->SetEnabled(!isRoot);
    deleteFolder->SetEnabled(!isRoot);
    // A filled list may still have no current row; the commands check that themselves.
    for (EkButton* const button : {loadPreset, replacePreset, deletePreset})
        button->SetEnabled(!listed.empty());
}

void PresetWindow::SelectFolder(const EkXMLItem* element) {
    PresetFolder& root = *tree->GetRootItem();
    PresetFolder* const found = element ? root.Find(*element) : nullptr;
    // An element that is null or no longer in the tree leads to the root.
    PresetFolder& folder = found ? *found : root;
    tree->OpenAncestors(folder);
    tree->SetSelectedItem(&folder);
    tree->ScrollToItem(&folder);
    // Called here as well, so the list is refreshed even if the same folder stays selected.
    Actualise();
}

void PresetWindow::ShowCurrentPreset() {
    const auto presets = CollectPresetElements(document);
    const int index = manager.GetPresetIndex();
    // Nothing is current, or the store has shrunk since: the folder stays as selected.
    if (index < 0 || size_t(index) >= presets.size()) return Actualise();
    // The folder must be selected first, as that fills `listed`. With 3 presets at the root and 2
    // in its one folder, index 4 is the second there and gives row 1.
    SelectFolder(presets[size_t(index)]->GetParent());
    list->SetCurrentItem(int(std::ranges::find(listed, presets[size_t(index)]) - listed.begin()));
}

// The list's state means the presets of the folder that the tree's selects. Above both stands the preset that
// is current.
void PresetWindow::LoadState(const EkXMLItem& element) {
    // Kept out of the general loading, because its rows depend on the folder that the tree selects
    // only then.
    list->enableSaveState = false;
    EkWindow::LoadState(element);
    list->enableSaveState = true;
    Actualise();
    // The list's state follows now that its rows are there. The ids are those given in the
    // constructor.
    if (const EkXMLItem* const splitter = element.FindSubItem(u"splitter"))
        if (const EkXMLItem* const rows = splitter->FindSubItem(u"listbox")) list->LoadState(*rows);
    ShowCurrentPreset();
}

void PresetWindow::Reload(const PresetPlace& folder) {
    ReportFailures(*this, [&] {
        // Read before anything is taken down: if it fails, the window keeps what it shows.
        EkXMLItem store = manager.store.Read(), openFolders;
        tree->StoreState(openFolders);
        // Nodes and pointers go before `document` is replaced, as they lead into its elements. The
        // open folders have to be stored before the nodes go.
        tree->SetRootItem(nullptr);
        listed.clear();
        document = std::move(store);
        tree->SetRootItem(std::make_unique<PresetFolder>(document));
        tree->LoadState(openFolders);
        SelectFolder(folder.Find(document));
    });
}

// `change` works on the store's tree, not on `document`, and may set `folder` to what is to be
// shown afterwards. The reload comes even after a failure, so the window then shows what the store
// holds.
template <class Work> void PresetWindow::Edit(PresetPlace folder, Work&& change) {
    ReportFailures(*this, [&] {
        manager.EditStore(*this, [&](EkXMLItem& root) {
            change(root, folder);
            return true;
        });
    });
    Reload(folder);
}

// ---- Presets ----

void PresetWindow::LoadPreset() {
    if (const EkXMLItem* const preset = GetPreset())
        ReportFailures(*this, [&] { manager.LoadPreset(PresetPlace(*preset)); });
}

void PresetWindow::AddPreset() {
    const PresetPlace folder = GetFolderPlace();
    manager.AskNewPresetName(list->GetItemCount(), *this, *this, [this, folder](const EkString& name) {
        // Stays open after a failure, so that the user can try again.
        if (ReportFailures(*this, [&] { manager.AddPreset(*this, folder, name); })) CloseWindow(2);
    });
}

void PresetWindow::ReplacePreset() {
    const EkXMLItem* const preset = GetPreset();
    if (!preset) return;
    ShowQuestionMessage(Translate(u"Are you sure you want to replace selected preset?"), *this, true, {},
                        *this, [this, place = PresetPlace(*preset)] {
                            if (ReportFailures(*this, [&] { manager.ReplacePreset(*this, place); }))
                                CloseWindow(2);
                        });
}

void PresetWindow::DeletePreset() {
    const EkXMLItem* const preset = GetPreset();
    if (!preset) return;
    ShowQuestionMessage(Translate(u"Are you sure you want to delete selected preset?"), *this, true, {},
                        *this, [this, place = PresetPlace(*preset)] {
                            // GetIn throws when the preset has changed or gone since the question,
                            // and nothing is deleted then.
                            Edit(GetFolderPlace(),
                                 [&](EkXMLItem& root, PresetPlace&) { place.GetIn(root).Delete(); });
                        });
}

// ---- Folders ----

void PresetWindow::AddFolder() {
    AskForText(Translate(u"Enter name of the new folder"), Translate(u"New folder "), *this, {}, *this,
               [this, place = GetFolderPlace()](const EkString& name) {
                   Edit(place, [&](EkXMLItem& root, PresetPlace& shown) {
                       EkXMLItem& added = place.GetIn(root).AppendSubItem(u"Directory");
                       added.SetAttribute(u"Name", name);
                       // Made after the name is set, since a folder is found by its name.
                       shown = PresetPlace(added);
                   });
               });
}

void PresetWindow::RenameFolder() {
    AskForText(Translate(u"Enter new name of the folder"), GetFolder().GetText(), *this, {}, *this,
               [this, place = GetFolderPlace()](const EkString& name) {
                   Edit(place, [&](EkXMLItem& root, PresetPlace& shown) {
                       EkXMLItem& folder = place.GetIn(root);
                       folder.SetAttribute(u"Name", name);
                       // The old place would no longer find the folder, and Reload would show the
                       // root.
                       shown = PresetPlace(folder);
                   });
               });
}

void PresetWindow::DeleteFolder() {
    const PresetFolder& folder = GetFolder();
    if (!folder.GetParent()) return;
    // The parent's place is noted along with the question: it is what the window shows once the
    // folder is gone.
    ShowQuestionMessage(
        Translate(u"Are you sure you want to delete selected folder including all presets and subfolders?"),
        *this, true, {}, *this,
        [this, place = GetFolderPlace(), parent = PresetPlace(*folder.element.GetParent())] {
            Edit(parent, [&](EkXMLItem& root, PresetPlace&) { place.GetIn(root).Delete(); });
        });
}

static std::unique_ptr<EkFileDialog> MakeFileDialog(bool saves, const EkString& title) {
    return std::make_unique<EkFileDialog>(EkString(u"ExportPresets"), saves, title,
                                          EkFileFilters{{Translate(u"Preset directories"), {u"ekpresets"}}});
}

void PresetWindow::ExportFolder() {
    OpenDialog(MakeFileDialog(true, Translate(u"Export preset directory")), *this, *this,
               [this, place = GetFolderPlace()](EkFileDialog* dialog, int result) {
                   if (result != 1) return;
                   ReportFailures(*this, [&] {
                       // Read anew, so the file gets the present store and not what the window
                       // shows. From the root, all of it is written.
                       EkXMLItem store = manager.store.Read();
                       place.GetIn(store).SaveToFile(dialog->GetFilePath());
                   });
               });
}

void PresetWindow::ImportFolder() {
    OpenDialog(MakeFileDialog(false, Translate(u"Import preset directory")), *this, *this,
               [this, place = GetFolderPlace()](EkFileDialog* dialog, int result) {
                   if (result != 1) return;
                   const auto imported = std::make_shared<EkXMLItem>();
                   // Loaded before the question: a damaged file is reported while the folder is
                   // still untouched.
                   if (!ReportFailures(*this, [&] { imported->LoadFromFile(dialog->GetFilePath()); })) return;
                   ShowQuestionMessage(
                       Translate(u"This function will replace remove all presets in selected directory and "
                                 u"replace them with presets loaded from the file. Are you sure you want to "
                                 u"continue?"),
                       *this, true, {}, *this, [this, place, imported] {
                           Edit(PresetPlace(), [&](EkXMLItem& root, PresetPlace&) {
                               EkXMLItem& folder = place.GetIn(root);
                               // Sub-folders go as well. Only the items come from the file, so the
                               // folder keeps its own name.
                               folder.ClearItems();
                               folder.CopyItemsFrom(*imported);
                           });
                       });
               });
}
