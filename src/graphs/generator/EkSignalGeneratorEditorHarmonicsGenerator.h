#pragma once

#include "controls/EkAxisRenderer.h"
#include "controls/ValueRows.h"
#include "graphs/EkAudioImageGraph.h"
#include "graphs/EkGraphEditor.h"
#include "graphs/EkLineGraph.h"
#include "graphs/generator/LoadRecording.h"
#include "gui/EkWindow.h"

class EkMultiLineEdit;
struct EkGeneratorHarmonics;
class EkSignalGeneratorEditor;

// Computes the harmonics of a generator from a few settings, and from a recording if there is one. Everything
// is heard at once.
class EkSignalGeneratorEditorHarmonicsGenerator : public EkWindow {
  public:
    // Belongs to the editor.
    EkSignalGeneratorEditorHarmonicsGenerator(EkSignalGeneratorEditor& editor, ValueRow kind);
    ~EkSignalGeneratorEditorHarmonicsGenerator() override;

    // The settings name the recording's file alone. Silently, since that may be gone.
    void LoadMissingSample();
    void Actualise() override;

  private:
    struct Row;
    EkControl& AddPanel(EkString id, const EkString& caption, const EkString& help);
    void AddRows(EkControl& panel, std::span<const Row> rows, ValueRow kind);
    void AddAnalyzer(EkControl& panel);
    EkGraphEditor& AddGraphEditor(EkControl& panel, EkLayout& row, EkString id, const EkString& caption,
                                  const EkString& help);
    // With what is known of it; the harmonics stay.
    void ShowRecording(const Recording& recording);
    void ShowAnalysis(EkGeneratorHarmonics harmonics);
    void Regenerate();
    void OnNewSeed();
    void OnLoadFile();

    EkSignalGeneratorEditor& editor;
    EkAxisRendererPercents axis{-100, 100, 50};
    Recording shown;
    EkAudioImageGraph sampleImage, periodImage;
    EkLineGraphVertical positionMark;
    EkGraphEditor *sampleGraph = nullptr, *periodGraph = nullptr;
    EkMultiLineEdit* log = nullptr;
};
