#pragma once

#include "controls/files/EkFileSelector.h"
#include "gui/EkWindow.h"

class EkButton;
class EkContainer;
class EkEdit;

// Asks for a file to load, which exists, or for a name to save to:
//
//     OpenDialog(std::make_unique<EkFileDialog>(EkString(u"ExportDialog"), true, Translate(u"Export"),
//                                               EkFileFilters{{Translate(u"Presets"), {u"xml"}}}),
//                *this, *this, [](EkFileDialog* dialog, int result) {
//                    if (result == 1) Export(dialog->GetFilePath());
//                });
//
// It starts where the user closed it the last time with OK; the id names the file that keeps this.
class EkFileDialog : public EkWindow {
  public:
    // `flags` are those of EkFileSelector. The empty root path is the place above all drives.
    EkFileDialog(EkString id, bool saves, const EkString& title, EkFileFilters filters = {},
                 const EkString& rootPath = {}, int flags = EkFileSelector::Standard);

    // The extension is added where the filter has just one.
    EkString GetFilePath();
    EkString GetFileName();

    // Says more than what was kept of the last time: a folder below the root path, and a file in it.
    void GoToFolder(const EkString& relativePath) { GoToFolder(relativePath, true); }
    void SetFileName(const EkString& name) { SetFileName(name, true); }
    EkContainer& GetCustomArea() const { return *custom; } // for the caller's own controls
    EkFileSelector& GetSelector() const { return *selector; }

    bool StoreState(EkXMLItem& element) override;
    void LoadState(const EkXMLItem& element) override;

  private:
    bool CheckFolder(const EkString& relativePath); // says so when it can't be read
    void GoToFolder(const EkString& relativePath, bool keep);
    void SetFileName(const EkString& name, bool keep);
    EkString GetExtension() const;
    EkString GetFilterText(int index) const;
    void UpdatePath();
    void ShowFileName(const EkString& name);
    void ApplyFilter(int index);
    void ShowFilterMenu();
    void OnOk();
    void Finish();

    const bool saves;
    const EkFileFilters filters;
    const EkString firstRoot; // the user may have gone above or elsewhere
    int filter = 0;
    bool isFolderGiven = false, isNameGiven = false;

    EkEvent<EkOnNotifyParams>
        folderMissing; // posted: the message lies above the dialog, which may be opening

    EkEdit* path;
    EkFileSelector* selector;
    EkEdit* fileName = nullptr; // only to save
    EkButton* filterButton = nullptr;
    EkContainer* custom;
};
