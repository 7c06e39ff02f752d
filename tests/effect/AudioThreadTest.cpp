#include "LimiterHost.h"
#include "io/EkStoreContext.h"
#include "support/Allocations.h"

#include <gtest/gtest.h>
#include <linux/filter.h>
#include <linux/seccomp.h>
#include <signal.h>
#include <sys/prctl.h>
#include <sys/syscall.h>

#include <cstddef>
#include <optional>
#include <thread>

namespace {

std::atomic<int> systemCalls{0};

// From now on the calling thread gets nothing from the system but its end: whatever it asks for is counted,
// and not done. So waiting for a lock, files, sockets and memory all show.
void CountSystemCalls() {
    systemCalls = 0;
    struct sigaction action {};
    action.sa_handler = [](int) { ++systemCalls; };
    sigaction(SIGSYS, &action, nullptr);
    sock_filter filter[] = {
        BPF_STMT(BPF_LD | BPF_W | BPF_ABS, offsetof(seccomp_data, nr)),
        BPF_JUMP(BPF_JMP | BPF_JEQ | BPF_K, SYS_exit, 2, 0),
        BPF_JUMP(BPF_JMP | BPF_JEQ | BPF_K, SYS_rt_sigreturn, 1, 0),
        BPF_STMT(BPF_RET | BPF_K, SECCOMP_RET_TRAP),
        BPF_STMT(BPF_RET | BPF_K, SECCOMP_RET_ALLOW),
    };
    const sock_fprog program{std::size(filter), filter};
    ASSERT_EQ(prctl(PR_SET_NO_NEW_PRIVS, 1, 0, 0, 0), 0);
    ASSERT_EQ(prctl(PR_SET_SECCOMP, SECCOMP_MODE_FILTER, &program), 0);
}

} // namespace

TEST(AudioThread, NeitherWaitsNorAllocatesWhileTheStateIsSaved) {
#if defined(__SANITIZE_ADDRESS__) || defined(__SANITIZE_THREAD__)
    GTEST_SKIP() << "sanitizers ask the system themselves";
#endif
    LimiterHost host(48000, 64);
    auto& plugin = host.plugin;
    std::atomic<bool> plays{false}, stop{false};
    std::thread saving([&] {
        while (!plays) std::this_thread::yield();
        while (!stop) {
            EkXMLItem document;
            plugin.Store(EkStoreContext::Saving(document));
        }
    });
    int calls = -1;
    long allocations = -1;
    std::thread audio([&] {
        const LimiterHost::Sound noise = MakeNoise(64, 0.9f);
        LimiterHost::Sound sound = noise;
        std::mt19937 random(5);
        // Held all the time, so that whoever wants a lock of the sound is still waiting in the end. Letting
        // go then takes a system call.
        std::optional<EkAudioPlugin::BlockScope> whole(plugin);
        host.Run(sound);
        CountSystemCalls();
        plays = true;
        const long before = CountAllocations();
        for (int block = 0; block < 20'000; ++block) {
            std::copy(noise.begin(), noise.end(), sound.begin());
            const uint8_t controller[] = {0xB0, uint8_t(random() % 120), uint8_t(random() % 128)};
            const uint8_t note[] = {uint8_t(block % 2 ? 0x90 : 0x80), 60, 100};
            plugin.ProcessMIDIEvent(block % 64, controller);
            plugin.ProcessMIDIEvent(block % 64, note);
            plugin.SetParameter(int(random() % 394), double(random() % 1001) / 1000);
            host.Run(sound);
        }
        whole.reset();
        allocations = CountAllocations() - before;
        calls = systemCalls;
    });
    audio.join();
    stop = true;
    saving.join();
    EXPECT_EQ(calls, 0);
    EXPECT_EQ(allocations, 0);
}
