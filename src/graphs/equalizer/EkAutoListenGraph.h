#pragma once

#include "graphs/EkGraph.h"

class EkEqualizerEditor;

// While the user holds the mouse with Shift, or without it in the mode for that, only what sounds at that
// frequency is heard: the lower the mouse, the narrower.
class EkAutoListenGraph : public EkGraph {
  public:
    explicit EkAutoListenGraph(EkEqualizerEditor& owner) : owner(owner) {}

    EkString GetHint(const EkGraphEditor& editor) const override;
    bool OnSystemEvent(EkGraphEditor& editor, const EkSystemEvent& event) override;
    void OnDragEnd(EkGraphEditor& editor) override;

  private:
    void ListenAt(const EkGraphEditor& editor, EkPoint point);

    EkEqualizerEditor& owner;
};
