#pragma once

#include "io/EkStoreContext.h"
#include "plugin/EkPluginParameter.h"

// The values of an engine's parameters, in the order of its records. Those know the keys and ranges; they are
// copies of new ones.
template <class Records, class Values>
void StoreParameters(const EkStoreContext& context, Records records, Values& values) {
    for (size_t i = 0; i < records.size(); ++i) {
        if (context.saving) records[i].SetValue(values[i]);
        records[i].Store(context);
        values[i] = records[i].GetValue();
    }
}
