#pragma once

#include "graphs/EkGraphEditor.h"

// Paints one graph above the other children of its editor. The mouse doesn't notice it.
class EkOverlayPainter final : public EkControl {
  public:
    EkOverlayPainter(EkGraphEditor& editor, EkGraph& graph)
        : EkControl(&editor), editor(editor), graph(graph) {
        SetControlType(EkControlType::NoBackground);
        focusable = tabStop = enableSaveState = false;
        passive = overlayControl = true;
    }
    void Paint(EkDrawer& drawer) override {
        if (!graph.visible || !editor.GetView(graph).IsUsable()) return;
        EkDrawer view(drawer, {-position.x, -position.y}, position.x + size.x, position.y + size.y);
        graph.Paint(editor, view);
    }

  private:
    const EkGraphEditor& editor;
    EkGraph& graph;
};
