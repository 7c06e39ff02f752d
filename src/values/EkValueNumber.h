#pragma once

#include "values/EkUnit.h"
#include "values/EkValue.h"
#include "values/EkValueBinding.h"

// A number with a range. Made for double, float, int16_t, int32_t and int64_t.
template <class Number> class EkValueNumber : public EkValue {
  public:
    // The value that the binding has becomes the default.
    EkValueNumber(EkValueBinding<Number> binding, Number minimum, Number maximum,
                  const EkUnit* unit = nullptr);

    Number Get() const { return binding.Get(); }
    // Limits the number first. True when the value changed.
    bool Set(Number number);

    EkString GetValueString() const override;
    void SetValueString(std::u16string_view text) override;
    bool SetDefault() override { return Move(defaultValue); }
    void Store(EkXMLItem& item) const override;
    void LoadDefinition(const EkXMLItem& definition) override;
    const EkCharFilter::Interface& GetCharFilter() const override;
    EkString GetText() const override { return Format(Get()); }
    bool SetText(std::u16string_view text) override;
    EkString FormatFrom01(double position) const override { return Format(FromPosition(position)); }
    void Clamp() override { Set(Get()); }
    bool Increment(int direction, int acceleration) override;
    bool Step(int count) override;
    double GetNormalized() const override;
    bool SetNormalized(double position) override;
    int GetStepCount() const override;

    // Anyone may change these; Clamp follows a change of the range.
    Number minimum, maximum;
    Number increment, maximumIncrement; // the fine step, and how far acceleration may take it
    Number defaultValue;
    EkString format = u"{0}";
    const EkUnit* unit; // in place of the format; outlives the value

  protected:
    virtual Number Limit(Number number) const;
    virtual Number FromPosition(double position) const;
    // Smaller ones when the whole range is less than a hundred fine steps.
    void SetIncrements(Number fine, Number coarse);

  private:
    // The same, but true whenever another number was asked for.
    bool Move(Number number);
    EkString Format(Number number) const;

    EkValueBinding<Number> binding;
};
