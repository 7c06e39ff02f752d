#pragma once

#include "gui/EkWindow.h"
#include "presets/EkPresetManager.h"
#include "styles/EkTexturedStyle.h"

// Where the user changes the look of all windows: its four colours, the definition that it comes from and the
// size of controls. Each change shows at once; Cancel takes all of them back.
class StyleWindow final : public EkWindow, PresetOwner {
  public:
    // Designers of definitions load and save them as files.
    enum Kind { ForUsers, ForDesigners };
    StyleWindow(EkControl& owner, EkTexturedStyle& style, Kind kind);

    bool HasChanged() const { return hasChanged; }

  private:
    void CreateColors(EkControl& panel);
    void CreateSizes();
    void CreateList();
    void CreateFileButtons(EkLayout& row);
    void CreateOkCancel(EkLayout& row);

    void SavePreset(EkXMLItem& preset) override;
    void LoadPreset(EkXMLItem& preset) override;
    bool HasPresetNames() const override { return false; }
    std::optional<EkContentDataRef> GetPresetContent(const EkXMLItem& preset,
                                                     const EkControl& list) const override;

    // Once a pump, whatever has come until then: each change lays out all windows.
    void PostApply();
    void Apply();
    void ShowChange();
    void LoadDefinition();
    void SaveDefinition();
    void OnCancel();

    EkTexturedStyle& style;
    const EkTexturedStyle::Look before;
    EkXMLItem savedConfiguration;
    bool hasChanged = false, isApplyPosted = false, isResizing = false;

    std::array<EkColor, 4> colors;
    double scaleX, scaleY;
    EkStringList names; // of definitions
    class StyleList* list = nullptr;
    EkEvent<EkOnNotifyParams> applyRequest;
    EkPresetManager presets{*this, u"ekbasestyleconfiguration"};
};

// Opens it for the look of the owner's window. `done` hears whether anything was changed.
void ShowStyleWindow(EkControl& owner, EkEventTarget& target, std::function<void(bool isChanged)> done,
                     StyleWindow::Kind kind = StyleWindow::ForUsers);
