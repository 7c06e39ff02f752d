/*
 * Declares a window that edits the settings of the generator editor it is given and keeps a list
 * of its envelope controls. Each list entry pairs a control with the settings fields it stands
 * for, so that one piece of code can serve several envelopes.
 */
#pragma once

#include "graphs/generator/EkSignalGeneratorEditor.h"
#include "gui/EkWindow.h"
#include "values/EkValueNumber.h"

class EkEnvelopeEditorControl;
class EkTracker;

// More of a generator's shape: a sample mixed in, transformations, and added harmonics. Everything is heard
// at once.
class EkSignalGeneratorEditorAdvanced : public EkWindow {
  public:
    // Belongs to the editor.
    explicit EkSignalGeneratorEditorAdvanced(EkSignalGeneratorEditor& editor);
    void Actualise() override;

  private:
    using Settings = EkSignalGeneratorSettings;
    EkControl& AddPanel(EkControl& parent, EkString id, const EkString& caption, const EkString& help);
    EkTracker& AddTracker(EkControl& panel, EkString id, std::unique_ptr<EkValueNumber<double>> value,
                          double& number);
    void AddShape(EkControl& panel);
    void AddHarmonics(EkControl& panel);
    void AddEnvelope(EkLayout& row, EkString id, const EkString& caption, const EkString& help,
                     EkEnvelope Settings::*envelope, bool Settings::*isEnabled);
    void ShowSettings();
    void OnLoadCustomSample();

    EkSignalGeneratorEditor& editor;
    EkControl* samplePanel = nullptr;
    // The fields are pointers to members, not addresses: an entry names a field of Settings
    // without being tied to one object, and has to be applied to a settings object at each use.
    struct Curve {
        EkEnvelopeEditorControl* control;
        EkEnvelope Settings::*envelope;
        bool Settings::*isEnabled;
    };
    std::vector<Curve> curves;
};
