#pragma once

#include "editor/ParameterBindings.h"
#include "gui/EkPanel.h"
#include "gui/EkWindow.h"
#include "plugin/EkPluginHost.h"

// The panel of an effect module. Its rows and groups are laid out as the module's records say, in the way of
// the editor mode.
class EkPluginParameters : public EkPanel {
  public:
    // One with a border can have a caption. With `groupsCollapse` every group can be collapsed. One that
    // scrolls may be smaller than its rows, unless the module wants to be seen as a whole.
    EkPluginParameters(EkControl* parent, EkString id, ParameterBindings& bindings, EkEditorMode mode,
                       bool bordered = false, bool groupsCollapse = false, bool scrolls = false);

    // The module outlives the panel. `isAdvanced`: what only the window "Advanced settings" shows.
    void SetPlugin(EkPluginHost& host, bool isAdvanced = false);

    // Where a record's control lies, for editors that add something of their own; null for those without one.
    EkControl* GetControl(const EkPluginParameter& record) const;
    // What a module with a divided panel keeps free; null without one.
    EkControl* GetUserContainer() const { return userContainer; }
    EkControl* GetRightContainer() const { return rightContainer; }

    // Groups follow their switches and rows what the module lets the user change.
    void Actualise() override;

  private:
    class Builder;
    struct SwitchedGroup {
        EkControl* group;
        const bool* isOn;
    };
    void ShowAdvanced(EkPluginHost& host);

    ParameterBindings& bindings;
    const EkEditorMode mode;
    const bool groupsCollapse, scrolls;
    EkControl *userContainer = nullptr, *rightContainer = nullptr;
    std::vector<std::pair<const EkPluginParameter*, EkControl*>> rows;
    std::vector<SwitchedGroup> switchedGroups;
    EkControlPointerTo<EkPluginParameters> advanced; // in a window of its own, once it was opened
};
