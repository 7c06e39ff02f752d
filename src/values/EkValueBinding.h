#pragma once

#include "foundation/SharedValue.h"

#include <cstdint>
#include <type_traits>

// Connects a value to the variable that it edits, or holds the number itself. A knob may edit what the audio
// thread reads, without a lock.
template <class Number> class EkValueBinding {
  public:
    template <class Any>
    requires std::is_arithmetic_v<Any> EkValueBinding(Any number) : own(Number(number)) {}
    // Null: holds a zero itself. The variable outlives the binding.
    EkValueBinding(Number* variable) : variable(variable) {}
    // Enumerations are edited by their numbers.
    template <class Enumeration>
    requires std::is_enum_v<Enumeration> && std::is_same_v<std::underlying_type_t<Enumeration>, Number>
    EkValueBinding(Enumeration* variable) : variable(reinterpret_cast<Number*>(variable)) {}

    Number Get() const { return LoadShared(variable ? *variable : own); }
    void Set(Number number) { StoreShared(variable ? *variable : own, number); }

  private:
    Number* variable = nullptr;
    Number own = 0;
};
