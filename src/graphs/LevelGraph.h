#pragma once

#include "graphs/EkGraph.h"

struct EkPluginInfo;

// The levels that an engine's detector follows, as upright lines over its transfer curve: one for each
// channel, or one where channels are linked. Call Invalidate after PublishGains.
class LevelGraph final : public EkGraph {
  public:
    // Of the engine, which outlives the graph.
    explicit LevelGraph(const EkPluginInfo& info) : info(info) {}
    void Paint(const EkGraphEditor& editor, EkDrawer& drawer) override;

  private:
    const EkPluginInfo& info;
};
