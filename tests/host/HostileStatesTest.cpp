/*
 * Feeds damaged states to the built module and accepts two outcomes: the state is refused and the
 * document stays as it was, or it is taken and the sound stays within bounds. A second test feeds
 * broken states to one instance while another one plays, and compares the sound of the latter with
 * an undisturbed run.
 */
#include "BuiltModule.h"
#include "Loop.h"
#include "State.h"
#include "support/Mutations.h"

#include <gtest/gtest.h>

#include <sys/resource.h>
#include <zlib.h>

#include <cmath>

namespace {

// compressBound gives the room for the worst case, compress puts the true length into size, and
// the string is cut to it.
std::string Compress(const std::string& document) {
    std::string state(compressBound(document.size()), 0);
    uLongf size = state.size();
    compress(reinterpret_cast<Bytef*>(state.data()), &size, reinterpret_cast<const Bytef*>(document.data()),
             document.size());
    state.resize(size);
    return state;
}

// Linux counts ru_maxrss in kilobytes. It is a peak and never falls, so a difference shows growth
// even if the memory has been freed since.
long GetPeakMegabytes() {
    rusage usage;
    getrusage(RUSAGE_SELF, &usage);
    return usage.ru_maxrss / 1024;
}

} // namespace

// Refused and unchanged, or taken and still a limiter.
TEST(HostileStates, DoNoHarm) {
    const Sound music = MakeSwells(48000, 2);
    const auto plugin = LoadVst2(builtModule);
    plugin->Start(48000, 64);
    Loop loop(*plugin, music, 64);
    for (int i = 0; i < plugin->GetParameterCount(); ++i) plugin->SetParameter(i, i % 7 / 6.0);
    loop.Play(10);
    const std::string good = GetDocument(*plugin);
    Mutations mutations(1);
    [[maybe_unused]] const long before = GetPeakMegabytes();
    int taken = 0, refused = 0;
    for (int i = 0; i < GetMutationCount(500); ++i) {
        std::string state;
        // A quarter damages the packed bytes and a quarter the text. The other half changes the
        // document. Damage before packing leaves the packing intact, so it gets as far as the
        // reader of the text.
        switch (i % 4) {
        case 0:
            state = mutations.DamageBytes(Compress(good));
            break;
        case 1:
            state = Compress(mutations.DamageBytes(good));
            break;
        default:
            state = Compress(mutations.DamageDocument(good));
        }
        // Read anew each time, because a state taken earlier remains in force and the document is
        // no longer the good one.
        const std::string present = GetDocument(*plugin);
        if (!LoadDocument(*plugin, state)) {
            ++refused;
            ASSERT_EQ(GetDocument(*plugin), present) << "after number " << i;
            continue;
        }
        ++taken;
        for (int block = 0; block < 10; ++block) {
            loop.PlayBlock();
            // The comparison is also false for NaN, so that fails here as well.
            for (const float sample : loop.GetBlock()[0])
                ASSERT_TRUE(std::fabs(sample) < 200) << "number " << i;
        }
    }
    // With too few of either kind, one of the two branches would hardly have been tested.
    EXPECT_GT(taken, 10);
    EXPECT_GT(refused, 10);
#ifndef __SANITIZE_ADDRESS__ // which keeps what is freed
    EXPECT_LT(GetPeakMegabytes() - before, 128);
#endif
}

// What is thrown and caught in one instance never reaches another one of the same process.
TEST(HostileStates, LeaveOtherInstancesAlone) {
    const Sound music = MakeSwells(48000, 1);
    const auto play = [&](bool troubled) {
        const auto plugin = LoadVst2(builtModule), other = LoadVst2(builtModule);
        for (Plugin* each : {plugin.get(), other.get()}) each->Start(48000, 256);
        Loop loop(*plugin, music, 256), otherLoop(*other, music, 256);
        std::vector<float> heard;
        for (int i = 0; i < 200; ++i) {
            if (troubled) {
                // A document cut off inside a tag, refused before each block while both instances
                // are alive.
                EXPECT_FALSE(LoadDocument(*other, "<settings><band0"));
                otherLoop.PlayBlock();
            }
            loop.PlayBlock();
            heard.insert(heard.end(), loop.GetBlock()[0].begin(), loop.GetBlock()[0].end());
        }
        return heard;
    };
    // Compares without tolerance: a single differing sample is a failure.
    EXPECT_EQ(play(true), play(false));
}
