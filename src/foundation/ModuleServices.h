#pragma once

#include <cstddef>

// The functions that this module hands to others of the maker that it loads, so that memory given across the
// border is freed where it came from. Nothing inside allocates through them.
struct EkMemoryServices {
    void* (*allocate)(size_t size);
    void (*free)(void* block);
    void* (*reallocate)(void* block, size_t size);
    void (*spare[2])();
};
extern const EkMemoryServices memoryServices;

// Drops what the foundation keeps for all instances: posted events and the translations. The last step of the
// module's end, when all its threads have been joined.
void EmptyFoundation();
