/*
 * Draws each detector level within the view as a translucent line over the full height of the
 * graph area.
 */
#include "graphs/LevelGraph.h"

#include "graphs/EkGraphEditor.h"
#include "plugin/EkPlugin.h"

void LevelGraph::Paint(const EkGraphEditor& editor, EkDrawer& drawer) {
    const GraphView view = editor.GetView(*this);
    EkColor color = GetColor(drawer);
    color.alpha = uint8_t((color.alpha + 1) * 100 >> 8);
    double shown = -1;
    for (const double level : info.levels) {
        // Compares with the last level drawn only, so equal levels merge when they follow each
        // other.
        if (level == shown || level < view.x1 || level > view.x2)
            continue; // linked channels are all the same
        shown = level;
        const int x = int(view.ToPixelX(level));
        drawer.FillRectangle({x, view.area.y1, x, view.area.y2}, color);
    }
}
