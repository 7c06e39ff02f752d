#pragma once

#include "controls/ValueRows.h"
#include "dsp/EkEqualizerBase.h"
#include "graphs/equalizer/EkClipboardManager.h"
#include "gui/EkWindow.h"
#include "plugin/EkEqualizerAutomation.h"

class EkButton;
class EkCheckBox;
class EkEqualizerEditor;

// All settings of one band. Its controls edit a copy, of which each takes over its own part.
class EkBandWindow : public EkWindow {
  public:
    // Belongs to the editor.
    EkBandWindow(EkEqualizerEditor& editor, int index, ValueRow kind);

    // Others have changed the band.
    void Actualise() override;

  private:
    void AddTypes();
    void AddGeneral(ValueRow kind);
    void AddHarmonics(ValueRow kind);
    EkControl& AddPanel(EkString id, const EkString& caption, const EkString& help);
    using Parameter = EkEqualizerAutomation::Kind;
    // `take` copies what the control has changed.
    EkControlValue& AddRow(EkControl& panel, ValueRow kind, EkString id, const EkString& caption,
                           const EkString& help, EkEditedValue value, std::optional<Parameter> parameter,
                           std::function<void(BandPoint& band)> take);
    void Edit(const std::function<void(BandPoint&)>& change);
    void ShowBand();

    EkEqualizerEditor& editor;
    const int index;
    BandPoint band;
    EkClipboardManager clipboard;
    std::vector<EkButton*> typeButtons;
    std::vector<EkControl*> rows;
    EkControl *quality = nullptr, *gain = nullptr, *order = nullptr;
};
