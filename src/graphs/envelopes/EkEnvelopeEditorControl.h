#pragma once

#include "graphs/EkGraphEditor.h"
#include "graphs/envelopes/EkEnvelopeGraph.h"
#include "gui/EkWindow.h"
#include "presets/EkPresetManager.h"

// An envelope with its axes and presets. Posts OnChange after each change of the user; its owner then takes
// GetEnvelope(), and calls SetEnvelope when others have changed it.
class EkEnvelopeEditorControl : public EkControl {
    // Before the graph, which its editor still asks for them when it goes.
    EkAxisRendererPercents axisX{0, 100, 20}, axisY{0, 100, 20};

  public:
    explicit EkEnvelopeEditorControl(EkControl* parent, EkString id = {});

    EkEnvelopeGraph graph;
    const EkEnvelope& GetEnvelope() const { return graph.GetEnvelope(); }
    void SetEnvelope(const EkEnvelope& envelope);
    // Shows nothing, and is disabled until it gets one again.
    void ClearEnvelope();

  private:
    EkGraphEditor* editor = nullptr;
    EkPresetManager presets{graph, u"ekenvelope"};
};

// The same as a dialog.
class EkEnvelopeEditor final : public EkWindow {
  public:
    // `take` gets the envelope after each change, and the old one if it is closed with anything but OK.
    using Take = std::function<void(const EkEnvelope& envelope)>;
    static EkEnvelopeEditor& Open(EkString id, const EkString& caption, const EkEnvelope& envelope,
                                  EkControl& owner, EkEventTarget& target, Take take);

    EkEnvelopeEditor(EkControl& owner, EkString id, const EkString& caption, const EkEnvelope& envelope);
    // Others have changed it, which Cancel leaves alone.
    void SetEnvelope(const EkEnvelope& envelope);

  private:
    EkEnvelopeEditorControl& control;
    const std::shared_ptr<EkEnvelope> before; // also for the end of the owner's window
};
