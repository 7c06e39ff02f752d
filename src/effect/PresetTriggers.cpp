/*
 * Finds steps by comparing each new value with the one before it, so a value that stays beyond its
 * threshold steps only once.
 */
#include "effect/PresetTriggers.h"

#include "effect/ControllerSettings.h"

namespace {

constexpr double low = 1.0 / 3, high = 2.0 / 3;

} // namespace

PresetTriggers::PresetTriggers() {
    constexpr int32_t tag = 0x49; // behind the controllers
    const auto define = [](EkPluginParameter& record, const EkString& name) {
        DefineRealParameter(record, name, {}, {}, 0, 1, 0).Set(EkPluginParameter::Randomisable, false).tag =
            tag;
    };
    define(previous.parameter, u"Preset trigger - previous");
    define(next.parameter, u"Preset trigger - next");
}

int PresetTriggers::Trigger::TakeRise() {
    const double before = last;
    last = parameter.GetValue();
    return before < high && last >= high;
}

// Sets last together with the value, so that the next TakeRise sees no rise in it.
void PresetTriggers::SetPositions(double back, double forward) {
    previous.parameter.SetValue(previous.last = back);
    next.parameter.SetValue(next.last = forward);
}

bool PresetTriggers::Hears(int messageChannel, int number) const {
    const int wanted = LoadShared(channel);
    return LoadShared(enabled) && (wanted == 0 || wanted == messageChannel) &&
           LoadShared(controller) == number;
}

// From the initial 0.5, a value of 0.2 gives -1, a following 0.1 gives 0, and a jump to 0.9 gives
// 1. Messages that are not heard leave last alone.
int PresetTriggers::OnMessage(int messageChannel, int number, double value) {
    if (!Hears(messageChannel, number)) return 0;
    const double before = last;
    last = value;
    if (before >= low && value < low) return -1;
    return before < high && value >= high;
}

// VelocityOn hears only notes that begin, Velocity also those that end.
int PresetTriggers::OnNote(int messageChannel, bool on) const {
    return Hears(messageChannel, ControllerSettings::Velocity) ||
           (on && Hears(messageChannel, ControllerSettings::VelocityOn));
}
