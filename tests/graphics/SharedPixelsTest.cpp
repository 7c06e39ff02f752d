/*
 * Checks bitmaps whose pixels lie in shared memory: a second mapping must see what is drawn,
 * descriptors must not pile up, and plain memory must step in when no descriptor can be had. The
 * tests read or change the descriptor table and its limit, which belong to the whole process.
 */
#include "graphics/EkBitmap.h"

#include <gtest/gtest.h>

#include <fcntl.h>
#include <sys/mman.h>
#include <sys/resource.h>
#include <unistd.h>

#include <cstring>
#include <filesystem>

namespace {
// The iterator's own descriptor is counted too, but equally before and after.
int CountDescriptors() {
    return int(std::distance(std::filesystem::directory_iterator("/proc/self/fd"), {}));
}
} // namespace

// What the X server does with the descriptor that it is given.
TEST(SharedPixels, AreSeenThroughTheirDescriptor) {
    EkBitmap bitmap;
    bitmap.CreateShared(30, 20);
    ASSERT_NE(bitmap.GetSharedPixels(), nullptr);
    // The descriptor now belongs to the test, which has to close it.
    const int descriptor = bitmap.GetSharedPixels()->TakeDescriptor();
    EXPECT_EQ(bitmap.GetSharedPixels()->TakeDescriptor(), -1);
    const void* seen = mmap(nullptr, 30 * 20 * 4, PROT_READ, MAP_SHARED, descriptor, 0);
    ASSERT_NE(seen, MAP_FAILED);
    // Nobody can take the memory away from under the other side.
    EXPECT_NE(ftruncate(descriptor, 0), 0);
    // A mapping outlives its descriptor.
    close(descriptor);
    bitmap.FillRectangle({3, 1, 3, 1}, 0xFF102030);
    uint32_t pixel;
    // Row 1, column 3, with no padding between rows.
    std::memcpy(&pixel, static_cast<const char*>(seen) + (30 + 3) * 4, 4);
    EXPECT_EQ(pixel, 0xFF102030);
    munmap(const_cast<void*>(seen), 30 * 20 * 4);
}

TEST(SharedPixels, LeaveNoDescriptorOpen) {
    const int before = CountDescriptors();
    for (int i = 0; i < 200; ++i) {
        EkBitmap bitmap;
        bitmap.CreateShared(100 + i, 50);
        ASSERT_NE(bitmap.GetSharedPixels(), nullptr);
        const EkBitmap copy = bitmap;
        EXPECT_EQ(copy.GetSharedPixels(), nullptr);
        EkBitmap moved = std::move(bitmap);
        EXPECT_NE(moved.GetSharedPixels(), nullptr);
    }
    EXPECT_EQ(CountDescriptors(), before);
}

TEST(SharedPixels, PlainMemoryServesWhereThereAreNone) {
    rlimit limit;
    getrlimit(RLIMIT_NOFILE, &limit);
    // The hard limit stays, so the soft one can be raised again afterwards.
    const rlimit none = {0, limit.rlim_max};
    setrlimit(RLIMIT_NOFILE, &none);
    EkBitmap bitmap;
    bitmap.CreateShared(30, 20);
    setrlimit(RLIMIT_NOFILE, &limit);
    EXPECT_EQ(bitmap.GetSharedPixels(), nullptr);
    bitmap.Fill(0xFFFFFFFF);
    EXPECT_EQ(bitmap.GetPixel({29, 19}), EkColor(0xFFFFFFFF));
}
