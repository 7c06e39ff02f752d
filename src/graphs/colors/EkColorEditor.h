#pragma once

#include "controls/EkCheckBox.h"
#include "graphs/colors/BoundColor.h"
#include "graphs/colors/EkColorEditorField.h"
#include "gui/EkPanel.h"
#include "presets/EkPresetManager.h"
#include "values/EkValueNumber.h"

class EkEdit;
class EkTracker;

// Everything with which a colour can be chosen: sliders, a field, a palette, its digits, the clipboard and
// presets. Posts OnChange.
class EkColorEditor : public EkPanel, public PresetOwner {
  public:
    explicit EkColorEditor(EkControl* parent, EkString id = {}, BoundColor color = {});

    EkColor GetColor() const { return color.Get(); }
    // Posts nothing.
    void SetColor(EkColor newColor);
    void BindColor(BoundColor newColor);

    void LoadFromXML(const EkXMLItem& element) override;
    EkPoint GetContentSize() override { return {ScaleX(32), ScaleY(32)}; }
    void Paint(EkDrawer& drawer) override;
    void Actualise() override;
    bool StoreState(EkXMLItem& element) override;
    void LoadState(const EkXMLItem& element) override;

    void SavePreset(EkXMLItem& preset) override;
    void LoadPreset(EkXMLItem& preset) override;
    bool HasPresetNames() const override { return false; }
    std::optional<EkContentDataRef> GetPresetContent(const EkXMLItem& preset,
                                                     const EkControl& list) const override;

  private:
    void AddPalette();
    void AddSliders();
    // The colour came from outside, so that hue, saturation and value follow it; or they were changed.
    void TakeColor(EkColor newColor);
    void TakeHSV();
    void Show(EkColor newColor);
    void OnText();
    void OnCopy();
    void OnPaste();

    BoundColor color;
    int32_t channels[4] = {}; // red, green, blue, alpha
    // Kept beside the colour: not every step of them makes another one.
    ColorHSV hsv;

    EkColorEditorField* field = nullptr;
    EkCheckBoxGroup modes; // of the field
    EkEdit* digits = nullptr;
    bool isTyping = false;
    EkList<EkTracker*> trackers;
    EkPresetManager presets{*this, u"ekcolor"};
};
