#include "io/EkXMLItem.h"
#include "support/TestModule.h"

#include <gtest/gtest.h>

namespace {

intptr_t TestInterface(EkPlugin* instance, int32_t command, EkServiceArguments* arguments) {
    return RunPluginInterface<TestModule>(instance, command, arguments);
}

} // namespace

TEST(Module, IsDrivenThroughItsInterfaceFunctionAlone) {
    EkPlugin* instance = nullptr;
    const auto call = [&](int command, EkServiceArguments&& arguments) {
        return TestInterface(instance, command, &arguments);
    };
    instance = reinterpret_cast<EkPlugin*>(call(EkPlugin::AttachHostCommand, {}));
    ASSERT_TRUE(instance);
    auto* const info = reinterpret_cast<EkPluginInfo*>(call(EkPlugin::GetInfoCommand, {}));
    ASSERT_EQ(info->parameters.size(), TestModule::recordCount);
    call(EkPlugin::InitializeCommand, {});
    info->parameters[TestModule::Inverted].SetValue(1);
    const double rate = 48000;
    call(EkAudioEffectPlugin::SetFormatCommand, EkServiceArguments(1, &rate));
    float samples[4] = {1, 2, 3, 4};
    float* channel = samples;
    call(EkAudioEffectPlugin::ProcessCommand, EkServiceArguments(nullptr, &channel, &channel, 4));
    EXPECT_EQ(samples[3], -4);
    for (const int unknown : {8, 9, 10, 16, 17, 18, 19}) EXPECT_EQ(call(unknown, {}), -1) << unknown;
    call(EkPlugin::DestroyCommand, {});
}
