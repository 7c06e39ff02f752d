#pragma once

#include "foundation/EkObject.h"

#include <cstdint>

// The arguments of every command that effect modules and their hosts send each other.
class EkServiceArguments {
  public:
    // An owned value is an EkObject that goes with this record.
    enum Kind : int32_t { Empty, Borrowed, Owned };
    struct Slot {
        int32_t kind = Empty;
        intptr_t value = 0; // a number or a pointer; real numbers travel as the address of a double
    };

    EkServiceArguments() = default;
    EkServiceArguments(const EkServiceArguments&) = delete;
    EkServiceArguments& operator=(const EkServiceArguments&) = delete;
    ~EkServiceArguments() { Clear(); }

    // Borrowed numbers and pointers, the rest null.
    template <class First, class... Others> explicit EkServiceArguments(First first, Others... others)
        : slots{{Borrowed, ToValue(first)}, {Borrowed, 0}, {Borrowed, 0}, {Borrowed, 0}} {
        int slot = 0;
        ((slots[++slot].value = ToValue(others)), ...);
        static_assert(sizeof...(others) < 4);
    }

    void Clear() {
        for (int i = 3; i >= 0; --i) {
            if (slots[i].kind == Owned) delete Pointer<EkObject>(i);
            slots[i].kind = Empty;
        }
    }

    template <class Target> Target* Pointer(int slot) const {
        return reinterpret_cast<Target*>(slots[slot].value);
    }

    Slot slots[4];

  private:
    static intptr_t ToValue(const void* pointer) { return reinterpret_cast<intptr_t>(pointer); }
    template <class Result, class... Parameters> static intptr_t ToValue(Result (*function)(Parameters...)) {
        return reinterpret_cast<intptr_t>(function);
    }
    static intptr_t ToValue(intptr_t number) { return number; }
    static intptr_t ToValue(int number) { return number; }
    static intptr_t ToValue(decltype(nullptr)) { return 0; }
};

// How a command reaches a module or its host. Numbers, counts and pointers come back the same way.
using EkServiceFunction = intptr_t (*)(void* receiver, int32_t command, EkServiceArguments* arguments);

// -1 when there is nobody to call.
inline intptr_t CallService(EkServiceFunction function, void* receiver, int32_t command,
                            EkServiceArguments& arguments) {
    return function ? function(receiver, command, &arguments) : -1;
}
