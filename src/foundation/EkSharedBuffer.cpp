/*
 * Lets handles share one vector of bytes and copies it before a change; `bytes` is the view
 * through which a handle reads.
 */
#include "foundation/EkSharedBuffer.h"

EkSharedBuffer::EkSharedBuffer(std::vector<uint8_t> contents)
    : owner(std::make_shared<std::vector<uint8_t>>(std::move(contents))), bytes(*owner) {}

EkSharedBuffer EkSharedBuffer::Borrow(std::span<const uint8_t> memory) {
    EkSharedBuffer buffer;
    buffer.bytes = memory;
    return buffer;
}

std::vector<uint8_t>& EkSharedBuffer::MakeUnique() {
    // Borrowed memory has no owner, so it is copied here as well.
    if (!owner || owner.use_count() > 1) {
        owner = std::make_shared<std::vector<uint8_t>>(bytes.begin(), bytes.end());
        bytes = *owner;
    }
    return *owner;
}

void EkSharedBuffer::Resize(size_t size) {
    MakeUnique().resize(size);
    Refresh();
}
