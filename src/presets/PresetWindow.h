#pragma once

#include "controls/lists/EkListBox.h"
#include "controls/lists/EkTreeControlT.h"
#include "gui/EkWindow.h"
#include "presets/PresetElements.h"

class EkButton;
class EkPresetManager;

// A folder of the store, and those inside it.
class PresetFolder final : public TreeItem {
  public:
    explicit PresetFolder(EkXMLItem& element);

    EkXMLItem& element;
    // Itself or one inside; null when the element belongs to none of them.
    PresetFolder* Find(const EkXMLItem& folder);

    EkString GetText() const override;
    EkContentDataRef GetContent() const override;
};

// Folders beside the presets of the selected one, with buttons for all that can be done to them.
//
// It shows a copy of the store. Whatever the user does is done to the store as others have left it meanwhile;
// then that is shown.
class PresetWindow final : public EkWindow {
  public:
    PresetWindow(EkPresetManager& manager, EkControl& owner, EkXMLItem store);

    void Reload() { Reload(GetFolderPlace()); }
    // Fills the list of presets.
    void Actualise() override;
    void LoadState(const EkXMLItem& element) override;

  private:
    using Command = void (PresetWindow::*)();
    EkButton* AddButton(EkLayout& row, EkControl& parent, EkString id, const EkString& text, EkStdIcon icon,
                        Command command);

    PresetFolder& GetFolder() const;
    PresetPlace GetFolderPlace() const { return PresetPlace(GetFolder().element); }
    const EkXMLItem* GetPreset() const; // null: none is selected
    void SelectFolder(const EkXMLItem* element);
    void ShowCurrentPreset();
    void Reload(const PresetPlace& folder);
    // Lets `change` work on the store, then shows `folder` of it, which `change` may exchange.
    template <class Work> void Edit(PresetPlace folder, Work&& change);

    void LoadPreset();
    void AddPreset();
    void ReplacePreset();
    void DeletePreset();
    void AddFolder();
    void RenameFolder();
    void DeleteFolder();
    void ExportFolder();
    void ImportFolder();

    EkPresetManager& manager;
    EkXMLItem document;
    std::vector<EkXMLItem*> listed; // one for each row
    EkTreeControlT<PresetFolder>* tree;
    EkListBox* list;
    EkButton *renameFolder, *deleteFolder, *loadPreset, *replacePreset, *deletePreset;
};
