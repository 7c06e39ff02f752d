#include "AudioWatch.h"

#include <cerrno>
#include <cstdio>
#include <cstring>
#include <ctime>

#include <dlfcn.h>
#include <execinfo.h>
#include <pthread.h>

#include <algorithm>
#include <atomic>
#include <iterator>
#include <utility>

namespace {

struct Note {
    const char* call;
    void* stack[32];
    int frames;
    long times;
    double longest; // ms
};
// Equal calls share a note. The memory is fixed: noting a call must not make another one.
Note notes[256];
size_t noteCount = 0;
long surplus = 0; // calls that found no room
std::atomic_flag notesBusy;

[[gnu::tls_model("initial-exec")]] thread_local bool watching = false;

// Sanitizers leave these without use.
[[maybe_unused]] double GetMilliseconds() {
    timespec now;
    clock_gettime(CLOCK_MONOTONIC, &now);
    return double(now.tv_sec) * 1e3 + double(now.tv_nsec) * 1e-6;
}

[[maybe_unused]] void Add(const char* call, double waited = 0) {
    watching = false; // walking the stack takes a lock
    Note fresh{call, {}, 0, 1, waited};
    fresh.frames = backtrace(fresh.stack, int(std::size(fresh.stack)));
    while (notesBusy.test_and_set()) {
    }
    Note* const same = std::find_if(notes, notes + noteCount, [&](const Note& note) {
        return note.call == call && std::equal(fresh.stack, std::end(fresh.stack), note.stack);
    });
    if (same != notes + noteCount) {
        ++same->times;
        same->longest = std::max(same->longest, waited);
    } else if (noteCount < std::size(notes)) {
        notes[noteCount++] = fresh;
    } else {
        ++surplus;
    }
    notesBusy.clear();
    watching = true;
}

// The system's own function. Of the condition variables there are two kinds; a look-up without a version
// gives the outdated one.
[[maybe_unused]] void* Find(const char* name) {
    const bool before = std::exchange(watching, false);
    void* found = dlvsym(RTLD_NEXT, name, "GLIBC_2.3.2");
    if (!found) found = dlsym(RTLD_NEXT, name);
    watching = before;
    return found;
}

} // namespace

namespace watch {

Scope::Scope() {
    static const int prepared = [] {
        void* frame; // the first walk loads a library
        return backtrace(&frame, 1);
    }();
    watching = prepared > 0;
}

Scope::~Scope() { watching = false; }

// "+offset function at file:line", and the functions that it was inlined into.
static std::string GetPlace(const char* file, const void* offset) {
    char command[1024], line[512];
    std::snprintf(command, sizeof command, "addr2line -Cfspi -e '%s' %p", file, offset);
    std::snprintf(line, sizeof line, "+%p ", offset);
    std::string place = line;
    FILE* const output = popen(command, "r");
    while (output && std::fgets(line, sizeof line, output)) place += line;
    if (output) pclose(output);
    return place;
}

std::vector<Finding> TakeFindings(const std::string& module) {
    std::vector<Finding> findings;
    for (const Note& note : std::vector<Note>(notes, notes + noteCount)) {
        Finding finding{note.call, {}, note.times, note.longest};
        for (int i = 1; i < note.frames; ++i) {
            // An address to return to lies behind the call.
            const char* const address = static_cast<char*>(note.stack[i]) - 1;
            Dl_info file{};
            if (!dladdr(address, &file) || !std::strstr(file.dli_fname, module.c_str())) continue;
            const auto offset = reinterpret_cast<void*>(address - static_cast<char*>(file.dli_fbase));
            finding.stack += GetPlace(file.dli_fname, offset);
        }
        const auto same = std::find_if(findings.begin(), findings.end(), [&](const Finding& each) {
            return each.call == finding.call && each.stack == finding.stack;
        });
        if (same == findings.end()) {
            findings.push_back(finding);
        } else {
            same->times += finding.times;
            same->longest = std::max(same->longest, finding.longest);
        }
    }
    if (surplus > 0) findings.push_back({"further calls", {}, surplus});
    noteCount = 0;
    surplus = 0;
    return findings;
}

} // namespace watch

#if !defined(__SANITIZE_ADDRESS__) && !defined(__SANITIZE_THREAD__)
// What stands here and is visible takes the place of the system's functions, in all modules.
#pragma GCC visibility push(default)

// Memory comes from functions that need no look-up, since a look-up may want memory.
extern "C" {
void* __libc_malloc(size_t size);
void* __libc_calloc(size_t count, size_t size);
void* __libc_realloc(void* memory, size_t size);
void* __libc_memalign(size_t alignment, size_t size);
void __libc_free(void* memory);

void* malloc(size_t size) {
    if (watching) Add("malloc");
    return __libc_malloc(size);
}
void* calloc(size_t count, size_t size) {
    if (watching) Add("calloc");
    return __libc_calloc(count, size);
}
void* realloc(void* memory, size_t size) {
    if (watching) Add("realloc");
    return __libc_realloc(memory, size);
}
void* aligned_alloc(size_t alignment, size_t size) {
    if (watching) Add("aligned_alloc");
    return __libc_memalign(alignment, size);
}
int posix_memalign(void** memory, size_t alignment, size_t size) {
    if (watching) Add("posix_memalign");
    *memory = __libc_memalign(alignment, size);
    return *memory ? 0 : ENOMEM;
}
void free(void* memory) {
    if (watching && memory) Add("free");
    __libc_free(memory);
}

// Only a lock that another thread holds makes this one wait.
int pthread_mutex_lock(pthread_mutex_t* mutex) noexcept {
    static const auto real = reinterpret_cast<int (*)(pthread_mutex_t*)>(Find("pthread_mutex_lock"));
    if (!watching) return real(mutex);
    const int tried = pthread_mutex_trylock(mutex);
    if (tried != EBUSY) return tried;
    const double start = GetMilliseconds();
    const int result = real(mutex);
    Add("pthread_mutex_lock", GetMilliseconds() - start);
    return result;
}
}

// All others are noted and passed on, whatever they take: up to seven whole numbers or pointers.
#define WATCH(name)                                                                                          \
    extern "C" long Watched_##name(long, long, long, long, long, long, long) asm(#name);                     \
    long Watched_##name(long a, long b, long c, long d, long e, long f, long g) {                            \
        static const auto real = reinterpret_cast<decltype(&Watched_##name)>(Find(#name));                   \
        if (watching) Add(#name);                                                                            \
        return real(a, b, c, d, e, f, g);                                                                    \
    }
// clang-format off
WATCH(pthread_cond_wait) WATCH(pthread_cond_timedwait) WATCH(pthread_cond_clockwait)
WATCH(pthread_mutex_timedlock) WATCH(pthread_mutex_clocklock) WATCH(pthread_rwlock_rdlock)
WATCH(pthread_rwlock_wrlock) WATCH(pthread_create) WATCH(pthread_join) WATCH(sem_wait) WATCH(sem_timedwait)
WATCH(nanosleep) WATCH(clock_nanosleep) WATCH(usleep) WATCH(sleep) WATCH(sched_yield)
WATCH(poll) WATCH(ppoll) WATCH(select) WATCH(epoll_wait) WATCH(syscall)
WATCH(open) WATCH(open64) WATCH(openat) WATCH(openat64) WATCH(fopen) WATCH(fopen64) WATCH(opendir)
WATCH(close) WATCH(fclose) WATCH(read) WATCH(pread) WATCH(pread64) WATCH(write) WATCH(pwrite) WATCH(pwrite64)
WATCH(readv) WATCH(writev) WATCH(fread) WATCH(fwrite) WATCH(fflush) WATCH(fsync) WATCH(ioctl)
WATCH(stat) WATCH(stat64) WATCH(lstat) WATCH(access) WATCH(rename) WATCH(unlink) WATCH(mkdir)
WATCH(mmap) WATCH(mmap64) WATCH(munmap) WATCH(dlopen)
WATCH(socket) WATCH(connect) WATCH(send) WATCH(sendto) WATCH(sendmsg)
WATCH(recv) WATCH(recvfrom) WATCH(recvmsg)
// clang-format on
#pragma GCC visibility pop
#endif
