#pragma once

#include <cstddef>
#include <new>

// The one object of this type: made on first use and never destroyed, because hosts call `exit` while threads
// of the plug-in still run. Whoever ends the module empties it.
template <class Object> Object& Lasting() {
    alignas(Object) static std::byte storage[sizeof(Object)];
    static Object* const object = new (storage) Object;
    return *object;
}
