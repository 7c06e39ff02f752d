/*
 * Wraps another value, which it owns, and changes only the link between knob position and
 * normalized value: a position going in is raised to the power, and the root is taken on the way
 * out. Every other call goes straight to the value inside, which holds the whole state.
 */
#pragma once

#include "values/EkValue.h"

#include <algorithm>
#include <cmath>
#include <memory>

// Bends the travel of a knob: the value lies at position^power of its range. All else is up to the value
// inside.
template <int power> class EkValueScalePower final : public EkValue {
  public:
    explicit EkValueScalePower(std::unique_ptr<EkValue> inner) : inner(std::move(inner)) {}

    EkString GetValueString() const override { return inner->GetValueString(); }
    void SetValueString(std::u16string_view text) override { inner->SetValueString(text); }
    bool SetDefault() override { return inner->SetDefault(); }
    void Store(EkXMLItem& item) const override { inner->Store(item); }
    void Load(const EkXMLItem& item) override { inner->Load(item); }
    void LoadDefinition(const EkXMLItem& definition) override { inner->LoadDefinition(definition); }
    const EkCharFilter::Interface& GetCharFilter() const override { return inner->GetCharFilter(); }
    EkString GetText() const override { return inner->GetText(); }
    bool SetText(std::u16string_view text) override { return inner->SetText(text); }
    void Clamp() override { inner->Clamp(); }
    bool Increment(int direction, int acceleration) override {
        return inner->Increment(direction, acceleration);
    }
    int GetStepCount() const override { return inner->GetStepCount(); }
    EkString FormatStep(int step) const override { return inner->FormatStep(step); }
    bool SetStep(int step) override { return inner->SetStep(step); }

    EkString FormatFrom01(double position) const override {
        return inner->FormatFrom01(std::pow(position, power));
    }
    // The root undoes the power of SetNormalized: with power 2, position 0.5 is passed inside as
    // 0.25 and read back as 0.5.
    double GetNormalized() const override { return std::pow(inner->GetNormalized(), 1.0 / power); }
    bool SetNormalized(double position) override {
        // Negative positions become 0 first, as an even power would turn -0.5 into +0.25.
        return inner->SetNormalized(std::pow(std::max(position, 0.0), power));
    }
    bool Step(int count) override {
        // Counts in thousandths of the knob's travel, not of the inner range: with power 2, one
        // step from 0.5 leads to 0.501, which is 0.251001 inside.
        return SetNormalized(std::clamp(GetNormalized() + count * 0.001, 0.0, 1.0));
    }

  private:
    const std::unique_ptr<EkValue> inner;
};

using EkValueScaleSqr = EkValueScalePower<2>;
