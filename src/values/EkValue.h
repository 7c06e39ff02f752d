#pragma once

#include "foundation/EkCharFilter.h"
#include "foundation/EkString.h"

class EkXMLItem;

// Something that is kept as one attribute of an element.
class EkStorable {
  public:
    EkStorable() = default;
    virtual ~EkStorable() = default;
    EkStorable(const EkStorable&) = delete;
    EkStorable& operator=(const EkStorable&) = delete;

    // The text as it is stored, which needs no unit.
    virtual EkString GetValueString() const = 0;
    virtual void SetValueString(std::u16string_view text) = 0;
    virtual bool SetDefault() = 0;
    virtual void Store(EkXMLItem& item) const;
    // Without the attribute the value returns to its default.
    virtual void Load(const EkXMLItem& item);

    EkString name = u"value"; // of the attribute
};

// A quantity that the user sees and changes: it has a range, steps and a default, shows itself as text and
// reads itself back, and lies at a position from 0 to 1 (sliders, knobs) or on one of a number of steps
// (selectors).
//
// A value is stored once for each change and always within its range, because the variable behind it may be
// read by other threads at any time. Operations that change the value return whether it changed; SetDefault
// and SetNormalized also return true when only its range kept the value where it was.
class EkValue : public EkStorable {
  public:
    // Reads the range, default, steps and format that a control definition gives.
    virtual void LoadDefinition(const EkXMLItem& definition);
    // What an edit field lets the user type.
    virtual const EkCharFilter::Interface& GetCharFilter() const = 0;

    virtual EkString GetText() const = 0;
    // False also when the text stands for no value.
    virtual bool SetText(std::u16string_view text) = 0;
    // The text of the value at a position; the value stays.
    virtual EkString FormatFrom01(double position) const = 0;

    // Brings the value into its range, after that was changed.
    virtual void Clamp() = 0;
    // One key: the fine step doubled `acceleration` times.
    virtual bool Increment(int direction, int acceleration) = 0;
    // The wheel.
    virtual bool Step(int count) = 0;

    virtual double GetNormalized() const = 0;
    virtual bool SetNormalized(double position) = 0;

    // 0 when there are no steps.
    virtual int GetStepCount() const { return 0; }
    virtual EkString FormatStep(int step) const { return FormatFrom01(StepToPosition(step)); }
    virtual bool SetStep(int step) { return SetNormalized(StepToPosition(step)); }
    int GetStep() const;

  private:
    double StepToPosition(int step) const;
};
