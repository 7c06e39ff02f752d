#pragma once

#include <cstddef>
#include <memory>

// The system gives memory page by page as it is written, which can take longer than painting it. This gets
// the pages of a large picture together.
void TakePages(void* memory, size_t size);

// Memory that another process can map by its descriptor: the X server shows window bitmaps out of it.
class SharedPixels {
  public:
    // Null when the system has no memory or no descriptor left; plain memory serves as well then.
    static std::unique_ptr<SharedPixels> Create(size_t size);
    ~SharedPixels();
    SharedPixels(const SharedPixels&) = delete;
    SharedPixels& operator=(const SharedPixels&) = delete;

    // Starts as zeros.
    void* GetAddress() const { return address; }
    size_t GetSize() const { return size; }
    // Belongs to this object: hand out a duplicate, or take it.
    int GetDescriptor() const { return descriptor; }
    // From now on the caller closes it; the memory stays. -1 when it was taken before.
    int TakeDescriptor();

  private:
    SharedPixels(void* address, size_t size, int descriptor)
        : address(address), size(size), descriptor(descriptor) {}

    void* address;
    size_t size;
    int descriptor;
};
