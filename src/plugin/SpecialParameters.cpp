/*
 * Carries host parameter changes into a module's model and reads them back. Positions of 0..1 pass
 * through the parameter's scale, and Read and Write of the derived class see the model's own
 * values, under the module's parameter lock. Each change goes through ChangeModel, which updates
 * the model and marks it as lagging.
 */
#include "plugin/SpecialParameters.h"

#include "foundation/SharedValue.h"

#include <cmath>

template <class Change> void ParameterSpecialBase::ChangeModel(Change&& change) {
    {
        EkSynchronizerGuard guard(module.parameterLock);
        // When nothing was changed, neither the module nor the editor hears of it.
        if (!change()) return;
        Update();
        modelLags.store(true, std::memory_order_release);
        module.OnParameterChange(-1);
    }
    // The editor is told after the lock has been released, so its owner doesn't hold up sound
    // here.
    if (GetOwner()) GetOwner()->NeedUpdateEditor(*this);
}

void ParameterSpecialBase::SetParameter(int index, double position, Notify) {
    if (std::isnan(position)) return;
    ChangeModel([&] {
        // Asked under the same lock as the Write, so the parameter cannot vanish in between.
        const bool exists = Read(index).has_value();
        if (exists) Write(index, GetScale(index).FromPosition(position));
        return exists;
    });
}

void ParameterSpecialBase::Randomize(double amount) {
    ChangeModel([&] { return Draw(amount); });
}

double ParameterSpecialBase::GetParameter(int index) const {
    EkSynchronizerGuard guard(module.parameterLock);
    const std::optional<double> value = Read(index);
    return value ? GetScale(index).ToPosition(*value) : 0;
}

EkString ParameterSpecialBase::GetParameterValueName(int index) const {
    EkSynchronizerGuard guard(module.parameterLock);
    const std::optional<double> value = Read(index);
    return value ? GetScale(index).FormatValue(*value) : EkString();
}

EkString ParameterSpecialBase::GetParameterValueNameFrom01(int index, double position) const {
    const EkPluginParameter& scale = GetScale(index);
    return scale.FormatValue(scale.FromPosition(position));
}

double ParameterSpecialBase::ParseParameterValueName(int index, std::u16string_view text) const {
    const EkPluginParameter& scale = GetScale(index);
    // Text that cannot be parsed counts as the scale's minimum.
    return scale.ToPosition(scale.ParseValue(text).value_or(scale.minimum));
}

std::optional<double> ParameterNumbers::Read(int index) const {
    return std::visit([](const auto* place) { return double(LoadShared(*place)); },
                      numbers[size_t(index)].place);
}

int ParameterNumbers::FindNumber(const void* place) const {
    const auto isThere = [place](const Number& number) {
        return std::visit([place](const void* own) { return own == place; }, number.place);
    };
    const auto found = std::find_if(numbers.begin(), numbers.end(), isThere);
    return found == numbers.end() ? -1 : int(found - numbers.begin());
}

void ParameterNumbers::Write(int index, double value) {
    // Converts to the type of the variable; for uint8_t the fraction is dropped, so 2.7 is stored
    // as 2.
    std::visit([&](auto* place) { StoreShared(*place, std::remove_pointer_t<decltype(place)>(value)); },
               numbers[size_t(index)].place);
    // With a sourceCount of 3, indices 0 to 2 set the flag; UpdateModel clears it and computes the
    // dependent numbers once, however many writes there were.
    if (index < sourceCount) sourcesChanged = true;
}
