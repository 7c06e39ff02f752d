#pragma once

#include "foundation/EkLock.h"
#include "graphs/EkGraph.h"
#include "values/EkUnitValues.h"

#include <memory>

class EkStoreContext;

// Named ranges of frequencies as boxes in rows, such as those of instruments. Settings keep them.
class EkAreasGraph : public EkGraph {
  public:
    struct Area {
        EkString name = u"Undefined";
        // Decimal logarithms of Hz.
        EkValueFrequencyLog minimum{0.0}, maximum{0.0};
        EkColor color = EkColor::FromRGB(255, 0, 0, 100);
        int32_t row = 0, height = 1; // in rows
        int32_t enabled = 3;         // 0: off

        void Store(const EkStoreContext& context);
    };

    // Saving adds the areas to those that the element has; loading replaces all that are here. Any thread.
    void Store(const EkStoreContext& context);
    void Paint(const EkGraphEditor& editor, EkDrawer& drawer) override;

    EkList<std::unique_ptr<Area>> areas; // under the lock
    int32_t rowHeight = 20;              // pixels, before the style scales it
    bool fromTop = false, invertRows = false;
    bool maximizeRows = true; // they fill the whole height
    double alpha = 0.5;
    EkLock lock;
};
