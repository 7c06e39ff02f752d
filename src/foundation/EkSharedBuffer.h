#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <span>
#include <vector>

// A counted block of bytes: handles share it, and whoever wants to write makes it unique first.
// A block may also borrow memory that the caller names and keeps alive; it is copied before the first write.
class EkSharedBuffer {
  public:
    EkSharedBuffer() = default;
    explicit EkSharedBuffer(std::vector<uint8_t> bytes);
    static EkSharedBuffer Borrow(std::span<const uint8_t> memory);

    const uint8_t* GetData() const { return bytes.data(); }
    size_t GetSize() const { return bytes.size(); }
    std::span<const uint8_t> GetBytes() const { return bytes; }

    // The bytes as this handle's own, which it may change and resize. Refresh() follows a resize.
    std::vector<uint8_t>& MakeUnique();
    void Refresh() { bytes = *owner; }
    void Resize(size_t size);

  private:
    std::shared_ptr<std::vector<uint8_t>> owner; // null: borrowed or empty
    std::span<const uint8_t> bytes;
};
