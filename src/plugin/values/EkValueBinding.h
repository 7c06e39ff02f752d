#pragma once

#include <atomic>
#include <cstdint>
#include <type_traits>

// Connects a value to the variable that it edits, or holds the number itself. Variables are read and written
// whole, so a knob may edit what the audio thread reads without a lock.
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

    Number Get() const { return Reference().load(std::memory_order_relaxed); }
    void Set(Number number) { Reference().store(number, std::memory_order_relaxed); }

  private:
    std::atomic_ref<Number> Reference() const { return std::atomic_ref(variable ? *variable : own); }

    Number* variable = nullptr;
    mutable Number own = 0;
};
