#pragma once

#include "controls/EkAxisRenderer.h"
#include "controls/ValueRows.h"
#include "dsp/EkSignalGenerator.h"
#include "graphics/EkAlphaMask.h"
#include "graphs/EkBarGraph.h"
#include "graphs/EkGraphEditor.h"
#include "graphs/generator/EkSignalGeneratorPresets.h"
#include "values/EkValueNumber.h"

class EkButton;
class EkEnvelopeEditor;
class EkLayoutGrid;
class EkLayoutSwitch;
class EkSignalGeneratorEditorAdvanced;
class EkSignalGeneratorEditorHarmonicsGenerator;
class EkSignalGeneratorViewer;
class EkStepSequencerEditor;

// What the user does to a number of a generator's settings, which hosts see as a parameter.
struct GeneratorEdit {
    enum State { Begins, Changes, Ends };

    const void* number = nullptr; // its place; null: all of them, or whatever changes until the end
    State state = Changes;
};

// Edits the shape of a signal generator in place: mixed from others, drawn, stepped and transformed, or built
// from harmonics. Posts OnChange; the generator is up to date then.
class EkSignalGeneratorEditor : public EkControl {
  public:
    // Without a generator it has its own. The presets are those of the generator's owner, if he has some.
    explicit EkSignalGeneratorEditor(EkControl* parent, EkString id = {},
                                     EkSignalGenerator* generator = nullptr,
                                     EkPresetManager* presets = nullptr, ValueRow kind = ValueRow::Tracker,
                                     bool wide = false);
    ~EkSignalGeneratorEditor() override;

    EkSignalGenerator& GetGenerator() { return generator; }
    EkEvent<EkOnItemParams<GeneratorEdit>> OnModelEdit;

    // ---- For its windows ----

    // Changes what is more than a number, and no parameter.
    void Edit(const std::function<void(EkSignalGeneratorSettings&)>& change);
    // After such a change in place. Harmonics that are computed anew count as that, too: hosts that record
    // them would fight with the numbers behind them.
    void Changed();
    // After a change of numbers in place, which hosts know.
    void Tell(const GeneratorEdit& edit);
    // Does so whenever the control changes its number, after `before`. Shows the control anew when others
    // have changed that.
    void Watch(EkControlValue& control, const void* number, std::function<void()> before = {});

    void LoadFromXML(const EkXMLItem& element) override;
    int GetPlasticFlags() override { return StretchesX | StretchesY; }
    void Actualise() override;
    void StoreHelp(EkXMLItem& element) const override;
    bool HasTypeHelp() const override { return true; }
    bool StoreState(EkXMLItem& element) override;
    void LoadState(const EkXMLItem& element) override;

  private:
    void AddModeButtons();
    void AddNormalPage();
    void AddHarmonicsPage();
    EkControlValue& AddRow(EkControl& panel, EkLayoutGrid& grid, const EkString& label, EkString id,
                           std::unique_ptr<EkValueNumber<double>> value, double& number,
                           std::function<void()> edit = {});
    void ShowMode();
    void SetMode(EkSignalGeneratorMode mode);
    void ShowHarmonicNumbers();
    void ShowSignalTypeMenu();
    void OnSignalTypeChosen(int value);
    void OnConvertToHarmonics();
    void OnRandomize();
    void EditSignalShape();
    void OpenStepSequencer();

    EkSignalGenerator own;
    EkSignalGenerator& generator;
    std::unique_ptr<EkSignalGeneratorPresets> ownPresets;
    EkPresetManager& presets;
    const ValueRow kind;
    const bool wide;

    EkAlphaMask modeImages[2];
    EkButton *modeButtons[2] = {}, *convertButton = nullptr;
    EkControl* pages[2] = {};
    EkLayoutSwitch* pageLayout = nullptr;
    EkSignalGeneratorViewer* viewer = nullptr;
    std::vector<EkControlPointerTo<EkControlValue>> watched; // here and in its windows
    std::array<EkBitmap, baseShapeCount> shapePictures;      // for the menu, from its first use on

    EkAxisRendererList harmonicNumbers;
    EkBarGraph harmonicGraphs[2]; // magnitudes and phases
    EkGraphEditor* harmonicEditors[2] = {};

    EkControlPointerTo<EkEnvelopeEditor> shapeWindow;
    std::unique_ptr<EkStepSequencerEditor> stepsWindow;
    std::unique_ptr<EkSignalGeneratorEditorAdvanced> advancedWindow;
    std::unique_ptr<EkSignalGeneratorEditorHarmonicsGenerator> harmonicsWindow;
};
