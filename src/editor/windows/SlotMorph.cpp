#include "editor/windows/SlotMorph.h"

SlotMorph::SlotMorph(EkHarvonelAudioEffectPlugin& plugin) {
    const int count = scratch.GetParameterCount();
    positions.resize(size_t(count));
    for (int i = 0; i < count; ++i) {
        const EkString name = scratch.GetParameterID(i);
        (std::u16string_view(name).starts_with(u"MultiParameter ") ? ofMacros : others).push_back(i);
    }
    for (size_t slot = 0; slot < slotCount; ++slot) {
        scratch.SetSettings(*plugin.GetSlot(int(slot)));
        for (int i = 0; i < count; ++i) positions[size_t(i)][slot] = scratch.GetParameter(i);
    }
    // Whatever is no parameter, such as the number of bands, stays as it is.
    scratch.SetSettings(plugin.GetSettings());
}

LimiterSettings SlotMorph::Mix(double x, double y) {
    const auto set = [&](const std::vector<int>& parameters) {
        for (const int i : parameters) {
            const auto& [a, b, c, d] = positions[size_t(i)];
            scratch.SetParameter(i, ((1 - y) * a + y * c) * (1 - x) + x * ((1 - y) * b + y * d));
        }
    };
    // Macros move others, so these get their own values after them.
    set(ofMacros);
    scratch.GetSettings();
    set(others);
    return scratch.GetSettings();
}
