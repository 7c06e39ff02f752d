/*
 * What all graphs share: their colour, repainting, and leaving the editor in time.
 */
#include "graphs/EkGraph.h"

#include "foundation/Translate.h"
#include "graphs/EkGraphEditor.h"
#include "graphs/EkOverlayPainter.h"
#include "io/EkXMLItem.h"

EkGraph::~EkGraph() {
    if (!editor) return;
    // Nobody hears what it posts any more.
    if (editor->IsDragging(*this)) OnEdit.Fire({this, false});
    // This may end the drag, but the derived part is already gone, so only the empty OnDragEnd of
    // this class runs.
    editor->RemoveGraph(*this);
}

EkColor EkGraph::GetColor(const EkDrawer& drawer) const {
    const EkColor color = ownColor.alpha ? ownColor : drawer.GetStateColor(int(colorIndex));
    // An alpha of 200 at opacity 0.5 gives 100; opacity 0 still gives 1.
    return color.WithAlpha(std::max(int(std::clamp(float(color.alpha) * opacity, 0.0f, 255.0f)), 1));
}

void EkGraph::Invalidate() {
    if (painter)
        painter->Invalidate();
    else if (editor)
        editor->Invalidate();
    if (editor) editor->UpdateHint(); // what lies under the mouse may have moved
}

void EkGraph::EndDrag() {
    if (editor && editor->IsDragging(*this)) editor->EndDrag();
}

void EkGraph::AddHelp(EkXMLItem& element, const EkString& paragraph) {
    element.AppendSubItem(u"controlitem").SetText(Translate(paragraph));
}
