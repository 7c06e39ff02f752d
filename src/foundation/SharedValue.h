#pragma once

#include <atomic>
#include <type_traits>

// Plain members that several threads read and write: a number or a switch of a parameter, which the host, the
// editor and the audio thread reach without a lock. All of them go through these two.

template <class Value> Value LoadShared(const Value& value) {
    static_assert(std::atomic_ref<Value>::is_always_lock_free);
    return std::atomic_ref<Value>(const_cast<Value&>(value)).load(std::memory_order_relaxed);
}

template <class Value> void StoreShared(Value& value, std::type_identity_t<Value> newValue) {
    static_assert(std::atomic_ref<Value>::is_always_lock_free);
    std::atomic_ref<Value>(value).store(newValue, std::memory_order_relaxed);
}

// Unless another thread has changed it from what was expected.
template <class Value>
void ReplaceShared(Value& value, std::type_identity_t<Value> expected, std::type_identity_t<Value> newValue) {
    std::atomic_ref<Value>(value).compare_exchange_strong(expected, newValue, std::memory_order_relaxed);
}
