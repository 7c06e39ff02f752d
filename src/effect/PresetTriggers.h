#pragma once

#include "plugin/EkPluginParameter.h"

// Two host parameters that step through the presets when they rise.
struct PresetTriggers {
    PresetTriggers() {
        constexpr int32_t tag = 0x49; // behind the controllers
        const auto define = [](EkPluginParameter& record, const EkString& name) {
            DefineRealParameter(record, name, {}, {}, 0, 1, 0)
                .Set(EkPluginParameter::Randomisable, false)
                .tag = tag;
        };
        define(previous, u"Preset trigger - previous");
        define(next, u"Preset trigger - next");
    }

    EkPluginParameter previous, next;
};
