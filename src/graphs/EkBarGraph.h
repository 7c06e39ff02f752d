#pragma once

#include "graphs/EkGraph.h"

#include <span>

// A row of bars that the user draws with the mouse; the right button sets them back to the base. The numbers
// belong to the owner and may change at any time.
//
//     bars.Bind(settings.stepValues, settings.stepItemCount);
class EkBarGraph : public EkGraph {
  public:
    // At most `count` of the values are in use.
    void Bind(std::span<float> newValues, const int32_t& newCount);

    double minimum = 0, maximum = 1;
    double base = 0; // where bars start

    // Each bar that is touched gets the present type as well, unless that is negative.
    std::span<uint8_t> types;
    int32_t currentType = -1;

    EkEvent<EkOnItemParams<int>> OnBarChange; // the index

    void Paint(const EkGraphEditor& editor, EkDrawer& drawer) override;
    bool OnSystemEvent(EkGraphEditor& editor, const EkSystemEvent& event) override;

  private:
    struct Layout {
        int count = 0;              // 0: nothing can be shown or hit
        double left = 0, width = 0; // of the first bar, in pixels; it may lie outside
    };
    Layout GetLayout(const EkGraphEditor& editor) const;
    void SetBarAt(const EkGraphEditor& editor, EkPoint point, bool toBase);

    std::span<float> values;
    const int32_t* count = nullptr;
    bool resets = false; // what the present drag does
};
