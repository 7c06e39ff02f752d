#include "plugin/ModelScales.h"

#include "dsp/GeneratorShapes.h"
#include "foundation/Lasting.h"
#include "values/EkUnit.h"

#include <algorithm>

namespace {

// Steps are stored by the number of their curve, and typed so.
const struct StepCurveUnit final : EkUnit {
    static constexpr int last = 37; // as documents count them; it is the same as the one before
    EkString ToText(double curve) const override {
        return GetStepCurveName(std::clamp(int(curve), 0, stepCurveCount - 1));
    }
    std::optional<double> FromText(std::u16string_view text) const override {
        return double(TextToInteger(text));
    }
} stepCurveUnit;

} // namespace

ModelScales::ModelScales() {
    DefineRealParameter(share, {}, {}, {}, 0, 1, 0, {}, &EkUnits::Percents);
    DefineRealParameter(balance, {}, {}, {}, -1, 1, 0, {}, &EkUnits::Percents);
    DefineRealParameter(time, {}, {}, {}, 0, 10, 0, {}, &EkUnits::TimeMs).curve =
        EkPluginParameter::FourthPower;
    DefineRealParameter(shape, {}, {}, {}, 0, baseShapeCount - 1, 0, {}, &EkUnits::SignalGeneratorShape);
    DefineIntegerParameter(step, {}, {}, {}, 0, StepCurveUnit::last, 0).unit = &stepCurveUnit;
    DefineRealParameter(plain, {}, {}, {}, 0, 1, 0);
}

const ModelScales& ModelScales::Get() { return Lasting<ModelScales>(); }
