/*
 * Fills the table of memory functions with malloc, realloc and free, and turns a failed allocation
 * into an exception.
 */
#include "foundation/EkMemoryServices.h"

#include "foundation/EkException.h"
#include "foundation/Translate.h"

#include <cstdlib>

namespace {

void* Checked(void* block) {
    if (!block) throw EkException(Translate(u"Out of memory."));
    return block;
}

// malloc(0) may return null, which Checked would take for exhausted memory.
void* DefaultAllocate(size_t size) { return Checked(std::malloc(size > 0 ? size : 1)); }

void DefaultFree(void* block) {
    if (!block) throw EkException(u"NULL cannot be released.");
    std::free(block);
}

// Size 0 frees the block and answers null, without an exception.
void* DefaultReallocate(void* block, size_t size) {
    if (size > 0) return Checked(std::realloc(block, size));
    std::free(block);
    return nullptr;
}

void DoNothing() {}

} // namespace

constinit const EkMemoryServices memoryServices{
    DefaultAllocate, DefaultFree, DefaultReallocate, {DoNothing, DoNothing}};
