#include "graphics/SharedPixels.h"

#include <fcntl.h>
#include <sys/mman.h>
#include <unistd.h>

#include <cstdint>
#include <utility>

void TakePages(void* memory, size_t size) {
    constexpr size_t page = 4096, large = 16 * page;
    constexpr int populate = 23; // MADV_POPULATE_WRITE; older systems refuse it
    if (size < large) return;
    const uintptr_t first = (uintptr_t(memory) + page - 1) / page * page;
    const uintptr_t end = (uintptr_t(memory) + size) / page * page;
    madvise(reinterpret_cast<void*>(first), end - first, populate);
}

std::unique_ptr<SharedPixels> SharedPixels::Create(size_t size) {
    const int descriptor = memfd_create("pixels", MFD_CLOEXEC | MFD_ALLOW_SEALING);
    if (descriptor < 0) return nullptr;
    // Reserved now: memory that runs out at the first write would end the host by a signal.
    // Never shrunk: nor would the X server survive that.
    if (posix_fallocate(descriptor, 0, off_t(size)) == 0 &&
        fcntl(descriptor, F_ADD_SEALS, F_SEAL_SHRINK) == 0) {
        void* address = mmap(nullptr, size, PROT_READ | PROT_WRITE, MAP_SHARED, descriptor, 0);
        if (address != MAP_FAILED) {
            TakePages(address, size);
            return std::unique_ptr<SharedPixels>(new SharedPixels(address, size, descriptor));
        }
    }
    close(descriptor);
    return nullptr;
}

SharedPixels::~SharedPixels() {
    munmap(address, size);
    if (descriptor >= 0) close(descriptor);
}

int SharedPixels::TakeDescriptor() { return std::exchange(descriptor, -1); }
