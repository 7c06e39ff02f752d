#pragma once

#include "foundation/EkEvent.h"
#include "graphics/EkDrawer.h"
#include "graphs/GraphView.h"
#include "gui/EkSystemEvent.h"

#include <optional>

class EkAxisRenderer;
class EkGraphEditor;
class EkOverlayPainter;
class EkXMLItem;

// A curve, a row of bars or anything else that an EkGraphEditor shows and lets the user change. It is no
// control: several lie in one editor, the first on top. Its owner may destroy it before or after the editor.
//
// Positions are pixels of the editor, also those of events. Where `editor.GetView(*this)` isn't usable, the
// editor neither paints a graph nor asks it anything.
class EkGraph : public EkEventTarget {
  public:
    struct Range {
        double minX = 0, maxX = 1, minY = 0, maxY = 1;
        friend bool operator==(const Range&, const Range&) = default;
    };

    EkGraph() = default;
    ~EkGraph() override;

    bool enabled = true; // takes events
    bool visible = true;
    bool onTop = false;   // above all graphs that aren't
    bool overlay = false; // above the editor's other children; repainted alone. Set it before it is added

    EkStdColor colorIndex = EkStdColor::Shape;
    EkColor ownColor;  // in place of that one unless its alpha is 0
    float opacity = 1; // of either
    // Never quite transparent.
    EkColor GetColor(const EkDrawer& drawer) const;

    virtual Range GetRange() const { return {}; }
    // Changes nothing: the editor may paint any part, at any time.
    virtual void Paint(const EkGraphEditor& /*editor*/, EkDrawer& /*drawer*/) {}
    // Shown beside the mouse, which is at `editor.GetMouse()`.
    virtual EkString GetHint(const EkGraphEditor& /*editor*/) const { return {}; }
    // True when it took the event. After BeginDrag all moves of the mouse come here first.
    virtual bool OnSystemEvent(EkGraphEditor& /*editor*/, const EkSystemEvent& /*event*/) { return false; }
    virtual void OnDragEnd(EkGraphEditor& /*editor*/) {}
    virtual std::optional<EkStdCursor> GetCursorAt(const EkGraphEditor& /*editor*/, EkPoint /*point*/) const {
        return {};
    }
    // In place of the editor's own marks: an axis of the graph, to which its points snap.
    virtual EkAxisRenderer* GetGrid(bool /*vertical*/) { return nullptr; }
    // Size, zoom or range have changed.
    virtual void OnViewChanged(EkGraphEditor& /*editor*/) {}
    // Adds paragraphs on how it is used.
    virtual void StoreHelp(EkXMLItem& /*element*/) const {}
    // Of the window's file, which all instances share: never what an owner has handed in.
    virtual bool StoreState(EkXMLItem& /*element*/) const { return false; }
    virtual void LoadState(const EkXMLItem& /*element*/) {}

    // The user begins (true) and ends to drag something; what changes is told in between. Turns of the wheel
    // come without.
    EkEvent<EkOnItemParams<bool>> OnEdit;

    // Null until it is added to one.
    EkGraphEditor* GetEditor() const { return editor; }
    void Invalidate();

  protected:
    // Before the graph shows other data: ends a drag.
    void EndDrag();
    static void AddHelp(EkXMLItem& element, const EkString& paragraph); // translates it

  private:
    friend class EkGraphEditor;

    EkGraphEditor* editor = nullptr;
    EkOverlayPainter* painter = nullptr; // of an overlay; a child of the editor
};
