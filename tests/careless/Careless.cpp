// A module that does on the audio thread what no plug-in may do there. The watch is proven on it.

#include <fcntl.h>
#include <unistd.h>

#include <memory>
#include <mutex>

extern "C" {

[[gnu::visibility("default")]] std::mutex carelessLock;

[[gnu::visibility("default")]] void AskForMemory() { *std::make_unique<volatile int>() = 1; }
[[gnu::visibility("default")]] void WaitForLock() { std::lock_guard guard(carelessLock); }
[[gnu::visibility("default")]] void TouchFile() { close(open("/dev/null", O_RDONLY)); }
}
