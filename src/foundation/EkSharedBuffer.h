#pragma once

#include <atomic>
#include <cstddef>
#include <cstdint>
#include <span>
#include <utility>
#include <vector>

// A counted block of bytes: handles share it, and whoever wants to write makes it unique first.
// A handle may also borrow memory that the caller names and keeps alive; it is copied before the first write.
class EkSharedBuffer {
  public:
    EkSharedBuffer() = default;
    explicit EkSharedBuffer(std::vector<uint8_t> bytes) : block(new Block{.bytes = std::move(bytes)}) {}
    static EkSharedBuffer Borrow(std::span<const uint8_t> memory) {
        EkSharedBuffer buffer;
        buffer.part = memory;
        return buffer;
    }
    // Some of the bytes. It holds the whole block.
    EkSharedBuffer GetPart(size_t offset, size_t size) const {
        EkSharedBuffer buffer(*this);
        buffer.part = GetBytes().subspan(offset, size);
        buffer.isPart = true;
        return buffer;
    }
    EkSharedBuffer(const EkSharedBuffer& other) : block(other.block), part(other.part), isPart(other.isPart) {
        if (block) block->holders.fetch_add(1, std::memory_order_relaxed);
    }
    EkSharedBuffer(EkSharedBuffer&& other) noexcept { swap(other); }
    EkSharedBuffer& operator=(EkSharedBuffer other) noexcept {
        swap(other);
        return *this;
    }
    ~EkSharedBuffer() {
        if (block && block->holders.fetch_sub(1, std::memory_order_acq_rel) == 1) delete block;
    }

    const uint8_t* GetData() const { return GetBytes().data(); }
    size_t GetSize() const { return GetBytes().size(); }
    std::span<const uint8_t> GetBytes() const { return block && !isPart ? block->bytes : part; }

    // The bytes as this handle's own, to be changed and resized until the handle is copied.
    std::vector<uint8_t>& MakeUnique() {
        if (!block || isPart || block->holders.load(std::memory_order_acquire) > 1) {
            const std::span<const uint8_t> bytes = GetBytes();
            *this = EkSharedBuffer(std::vector<uint8_t>(bytes.begin(), bytes.end()));
        }
        return block->bytes;
    }

  private:
    struct Block {
        std::atomic<int> holders{1};
        std::vector<uint8_t> bytes;
    };

    void swap(EkSharedBuffer& other) noexcept {
        std::swap(block, other.block);
        std::swap(part, other.part);
        std::swap(isPart, other.isPart);
    }

    Block* block = nullptr;
    std::span<const uint8_t> part; // of the block if `isPart`, else borrowed
    bool isPart = false;
};
