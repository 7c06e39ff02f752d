#pragma once

#include <cstddef>

// What this module hands to others of the maker that it loads, so that memory given across the border is
// freed where it came from. Nothing inside allocates through it.
struct EkMemoryServices {
    void* (*allocate)(size_t size);
    void (*free)(void* block);
    void* (*reallocate)(void* block, size_t size);
    void (*spare[2])();
};
extern const EkMemoryServices memoryServices;
