/*
 * Times 10000 calls of SetParameter on a plug-in with one real parameter and an empty Process,
 * beside 10000 relaxed stores into an atomic, and marks more than ten times their duration.
 */
#include "Benchmark.h"
#include "plugin/AutomationAdapter.h"

#include <atomic>

namespace {

struct OneParameter : EkAudioPlugin {
    OneParameter() {
        DefineRealParameter(record, u"Gain", u"gain", u"", -24, 24, 0);
        // Takes the address of `record`, which is declared before `module` and so outlives it.
        module.info.parameters = {&record, 1};
        CreateAutomationAdapters(*this, module, {});
        RenumberAutomationAdapters();
    }
    void Process(const float* const*, float* const*, int) override {}

    EkPluginParameter record;
    EkPlugin module;
};

// A host may set hundreds of parameters for each block.
const Benchmark setParameter("plugin.SetParameter", [] {
    OneParameter plugin;
    std::atomic<double> bare{0};
    constexpr int times = 10000;
    Compare(
        "in atomic stores", 10,
        [&] {
            for (int i = 0; i < times; ++i) plugin.SetParameter(0, double(i) / times);
        },
        [&] {
            for (int i = 0; i < times; ++i) bare.store(double(i) / times, std::memory_order_relaxed);
        });
});

} // namespace
