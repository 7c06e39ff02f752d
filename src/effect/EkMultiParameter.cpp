#include "effect/EkMultiParameter.h"

#include "plugin/values/EkUnit.h"

EkMultiParameter::EkMultiParameter() {
    // Where the host's list has them.
    constexpr int32_t tag = 30, laterTag = 71;
    DefineRealParameter(value, u"Value", {}, {}, 0, 1, 0.5, {}, &EkUnits::Percents)
        .Set(EkPluginParameter::Randomisable, false)
        .tag = tag;
    DefineRealParameter(switchTime, u"Switch time", {}, {}, 0, 60, 1, {}, &EkUnits::TimeMs).tag = tag;
    switchTime.curve = EkPluginParameter::Square;
    for (int i = 0; i < HostLinks; ++i) {
        const EkString prefix =
            i == 0 ? EkString() : EkString(u"Parameter ") + EkString::FromInteger(i + 1) + u" ";
        const auto define = [&](EkPluginParameter& record, const EkString& name, double usual) {
            DefineRealParameter(record, prefix + name, {}, {}, 0, 1, usual, {}, &EkUnits::Percents).tag =
                i == 0 ? tag : laterTag;
        };
        define(mappings[i].value, u"Value", 0.5);
        define(mappings[i].maxValue, u"MaxValue", 0.5);
        define(mappings[i].range, u"Range", 1);
    }
}
