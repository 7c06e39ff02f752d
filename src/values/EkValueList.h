#pragma once

#include "foundation/EkEnumerations.h"
#include "foundation/Rounding.h"
#include "values/EkValue.h"
#include "values/EkValueBinding.h"

#include <vector>

// The choice of one of several texts. It is stored as the text, so it survives when the order changes.
class EkValueList : public EkValue {
  public:
    // Keeps the texts. A text that is none of them is refused.
    EkValueList(EkValueBinding<int32_t> binding, std::span<const EkString> texts);
    // The names outlive the value. For an unknown one the table says what it means.
    EkValueList(EkValueBinding<int32_t> binding, const EkEnumNameTable& names);

    int Get() const { return binding.Get(); }
    // Limits the index first. True when the value changed.
    bool Set(int64_t index);

    EkString GetValueString() const override { return GetText(); }
    void SetValueString(std::u16string_view text) override { SetText(text); }
    bool SetDefault() override { return Move(defaultIndex); }
    void LoadDefinition(const EkXMLItem& definition) override;
    const EkCharFilter::Interface& GetCharFilter() const override { return EkCharFilter::AllFilter; }
    EkString GetText() const override { return FormatStep(Get()); }
    bool SetText(std::u16string_view text) override;
    EkString FormatFrom01(double position) const override { return FormatStep(FromPosition(position)); }
    void Clamp() override { Set(Get()); }
    // One further, however fast the key repeats.
    bool Increment(int direction, int) override { return Step(direction); }
    bool Step(int count) override { return Set(int64_t(Get()) + count); }
    double GetNormalized() const override;
    bool SetNormalized(double position) override;
    int GetStepCount() const override { return names.GetCount(); }
    EkString FormatStep(int step) const override { return names.GetName(step); }
    bool SetStep(int step) override { return Set(step); }

    int defaultIndex = 0;

  private:
    // The same, but true whenever another index was asked for.
    bool Move(int index);
    int FromPosition(double position) const { return ToInteger(position * (GetStepCount() - 1) + 0.5); }

    EkValueBinding<int32_t> binding;
    const std::vector<EkString> texts; // empty when the names are someone else's
    const EkEnumNameTable names;
};

template <class Enumeration> class EkValueEnum final : public EkValueList {
  public:
    explicit EkValueEnum(EkValueBinding<int32_t> binding) : EkValueList(binding, NamesOf(Enumeration())) {}
};
