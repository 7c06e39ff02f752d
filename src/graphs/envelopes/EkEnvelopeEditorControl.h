#pragma once

#include "graphs/EkGraphEditor.h"
#include "graphs/envelopes/EkEnvelopeGraph.h"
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

// Lets the user edit an envelope in a window. `take` gets it after each change, and the old one if the window
// is closed with anything but OK.
void OpenEnvelopeEditor(const EkString& caption, const EkEnvelope& envelope, EkControl& owner,
                        EkEventTarget& target, std::function<void(const EkEnvelope&)> take);
