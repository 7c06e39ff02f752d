/*
 * Puts an envelope graph into an editor with axes and presets, and offers the same as a dialog.
 * Changes of the user travel from the graph through OnChange to the callback while the dialog is
 * still open. To undo them, the dialog holds the earlier envelope in shared memory and hands it
 * back when it ends without OK.
 */
#include "graphs/envelopes/EkEnvelopeEditorControl.h"

#include "controls/DialogButtons.h"
#include "foundation/Rounding.h"
#include "gui/EkCaptionButton.h"
#include "gui/EkWindow.h"

EkEnvelopeEditorControl::EkEnvelopeEditorControl(EkControl* parent, EkString id)
    : EkControl(parent, std::move(id)) {
    editor = new EkGraphEditor(this, u"Graph");
    editor->SetControlType(EkControlType::NoBackground);
    editor->minimalClientSize = {300, 200};
    SetClientControl(editor);
    graph.OnChange.AddHandler(*this, [this] { SendChangeEvent(); });
    editor->AddGraph(graph);
    presets.AddPresetButtons(*this);
    ApplyDefaultSize();
    ClearEnvelope();
}

void EkEnvelopeEditorControl::SetEnvelope(const EkEnvelope& envelope) {
    const EkGraph::Range before = graph.GetRange();
    graph.SetEnvelope(envelope);
    SetEnabled(true);
    const auto setAxis = [&](EkGraphEditor::AxisSide side, EkAxisRendererPercents& axis, double low,
                             double high) {
        // The axes are labelled in percent: a range of 0 to 1 gives marks from 0 to 100 in steps
        // of 20.
        axis.FillMarks(int(RoundHalfUp(low * 100)), int(RoundHalfUp(high * 100)), 20);
        editor->SetAxis(side, {low, high, &axis});
    };
    const EkGraph::Range now = graph.GetRange();
    // The axes are set again only for another range. Asking for the renderer lets the first call
    // through, even if its range equals the one the graph started with.
    if (now == before && editor->GetAxis(EkGraphEditor::LeftAxis).renderer) return;
    setAxis(EkGraphEditor::BottomAxis, axisX, now.minX, now.maxX);
    setAxis(EkGraphEditor::LeftAxis, axisY, now.minY, now.maxY);
}

void EkEnvelopeEditorControl::ClearEnvelope() {
    SetEnvelope({});
    // This has to come second, since SetEnvelope enables the control.
    SetEnabled(false);
}

EkEnvelopeEditor::EkEnvelopeEditor(EkControl& owner, EkString id, const EkString& caption,
                                   const EkEnvelope& envelope)
    : EkWindow(&owner, std::move(id), caption),
      control(*new EkEnvelopeEditorControl(this, u"graph")),
      before(std::make_shared<EkEnvelope>(envelope)) {
    saveSubcontrolState = false;
    control.SetEnvelope(envelope);
    minimalClientSize.x = 420; // for the caption with its buttons
    captionButtons = std::move(control.captionButtons); // the control has no caption here
    SetClientControl(&control);
    const EkOkCancelButtons buttons(*this);
}

void EkEnvelopeEditor::SetEnvelope(const EkEnvelope& envelope) {
    const int revision = control.graph.GetRevision();
    control.SetEnvelope(envelope);
    // An owner that passes back what the user has just drawn causes no new revision. Without this
    // test that echo would overwrite the old envelope, and Cancel would restore the user's own
    // edit.
    if (control.graph.GetRevision() != revision) *before = envelope;
}

EkEnvelopeEditor& EkEnvelopeEditor::Open(EkString id, const EkString& caption, const EkEnvelope& envelope,
                                         EkControl& owner, EkEventTarget& target, Take take) {
    auto made = std::make_unique<EkEnvelopeEditor>(owner, std::move(id), caption, envelope);
    // Fetched before the window is moved away. The handler shares the envelope rather than copying
    // it, so it sees what SetEnvelope stores later.
    const auto before = made->before;
    EkEnvelopeEditor& window =
        OpenDialog(std::move(made), owner, target, [take, before](EkEnvelopeEditor*, int result) {
            if (result != 1) take(*before);
        });
    window.control.OnChange.AddHandler(target, [take, &window] { take(window.control.GetEnvelope()); });
    return window;
}
