#pragma once

#include "controls/lists/EkListBox.h"
#include "editor/ParameterBindings.h"
#include "editor/ParameterUnit.h"
#include "effect/EkHarvonelAudioEffectPlugin.h"
#include "gui/EkWindow.h"

class EkButton;
class EkCheckBox;
class EkColorBox;
class EkControlValue;
class EkEdit;
class EkEnvelopeEditorControl;
class EkLayoutSwitch;
class EkScroller;
class EkTracker;

// Defines one macro: what it is called, how it behaves, and the parameters that it moves. Each change takes
// effect at once; OnChange then tells the editor, whose buttons show some of it.
//
// Controls edit the copies below, from which each change goes to the macro by itself: the host may have moved
// the other numbers meanwhile.
class MultiParameterEditor final : public EkWindow {
  public:
    MultiParameterEditor(EkControl& owner, EkHarvonelAudioEffectPlugin& plugin, int index);

    // Somebody else has changed the macro: all of it, or one of the host's parameters.
    void Reload();
    void Changed(int parameter);

  private:
    using Plugin = EkHarvonelAudioEffectPlugin;
    static constexpr int MaximumBanks = MacroLinkSettings::MaximumBanks;
    using Change = std::function<void(MacroSettings&)>;
    struct BankColumn {
        EkControl *column, *values;
        EkColorBox* number;
    };

    // Building it.
    void CreateSettings(EkControl& area);
    void CreateLinks(EkControl& panel);
    void CreateNormalPage(EkControl& page);
    void CreateBankPage(EkControl& page);
    EkButton& AddButton(EkControl& parent, EkLayout& layout, EkString id, EkContentDataRef content,
                        const EkString& help, std::function<void()> click);
    void AddBankColumn(EkControl& row, EkLayout& layout, int bank);

    // Showing it.
    void RebuildContents();
    void CreateBankValues();
    void ShowLink();
    void UpdateModeControls();
    void ShowBankPosition();

    // Changing it.
    void Edit(const Change& change);
    void EditAndRebuild(const Change& change);
    template <class Field> void TakeSetting(Field MacroSettings::*field) {
        Edit([&](MacroSettings& edited) { edited.*field = settings.*field; });
    }
    template <class Owner, class Field> void TakeFromLink(Field Owner::*field) {
        Edit([&](MacroSettings& edited) {
            if (size_t(selected) < edited.links.size()) edited.links[size_t(selected)].*field = link.*field;
        });
    }
    EkPluginParameter* GetHostRecord(EkPluginParameter EkMultiParameter::Mapping::*record);
    void AddLinkValue(EkControl& page, EkControlValue*& control, const EkString& label, EkString id,
                      double& position, double MacroLinkPositions::*field,
                      EkPluginParameter EkMultiParameter::Mapping::*record, const EkUnit& unit,
                      const EkString& help);
    void AddLink();
    void DeleteLink();
    void OnParameterChosen();
    void Choose(int present, std::function<void(const EkString& name)> done);
    void OnEditInfo();
    void OnCopy();
    void OnPaste();

    // Banks.
    void GoToBank(int bank);
    void RandomizeBank(int bank);
    void ShowBankMenu(int bank);
    // `rearrange` gets the positions of all links in a bank, for each bank.
    using Banks = std::vector<std::vector<float>>;
    void RearrangeBanks(const std::function<void(Banks& banks)>& rearrange);
    void SortBanks(bool rising);
    void RunAutoGain();

    Plugin& plugin;
    const int index;
    EkMultiParameter& macro;
    ParameterBindings bindings{plugin};
    MacroSettings settings; // as last read; its own fields are edited in place
    int selected = 0;       // of the links
    MacroLinkSettings link; // the selected one
    int linkParameter = -1; // whose texts its values have
    ParameterUnit linkUnit{plugin, [this] { return linkParameter; }};
    std::vector<std::unique_ptr<ParameterUnit>> bankUnits; // of the links
    Banks bankValues;                                      // by link, then bank

    EkEdit *name = nullptr, *group = nullptr;
    EkControl *mode = nullptr, *valueMode = nullptr, *rangeMode = nullptr, *switchTime = nullptr;
    EkStringListBox* list = nullptr;
    EkButton* parameter = nullptr;
    EkLayoutSwitch* pages = nullptr;
    EkControl *normalPage = nullptr, *bankPage = nullptr;
    EkControlValue *value = nullptr, *maximalValue = nullptr, *depth = nullptr;
    EkCheckBox *invert = nullptr, *useFirstRange = nullptr, *interpolate = nullptr;
    EkEnvelopeEditorControl* shape = nullptr;
    EkControl* bankCount = nullptr;
    EkScroller* scroller = nullptr;
    BankColumn banks[MaximumBanks] = {};
};
