/*
 * Runs chains of second-order filter sections over stereo frames, with left and right side by side
 * in one register. RunSections splits a chain of any length into passes of up to four sections,
 * while RunSectionsTogether picks a kernel for two short chains from a table. The kernels copy
 * coefficients and states into local variables, work through the frames and write the states back
 * at the end. LoadFrames and StoreFrames convert between float channels and these double frames.
 */
#include "dsp/SectionKernels.h"

#include <immintrin.h>

namespace {

// The sections of one chain, held in registers for a whole pass.
// y: output, also the next section's input. first, second: what earlier samples add to this and the next y.
template <int count> class Sections {
  public:
    // Loads the states with aligned instructions, so first and second of each state must lie on
    // 16-byte boundaries.
    Sections(const EkAudioFilters::Filter* sections, EkIIRFilter* states) : states(states) {
        for (int i = 0; i < count; ++i) {
            b0[i] = _mm_set1_pd(sections[i].b0);
            b1[i] = _mm_set1_pd(sections[i].b1);
            b2[i] = _mm_set1_pd(sections[i].b2);
            negA1[i] = _mm_set1_pd(sections[i].negA1);
            negA2[i] = _mm_set1_pd(sections[i].negA2);
            first[i] = _mm_load_pd(states[i].first);
            second[i] = _mm_load_pd(states[i].second);
        }
    }
    // Only here do the states get back to memory, so until then the caller's copy is out of date.
    // Copying is forbidden because each copy would write them again.
    ~Sections() {
        for (int i = 0; i < count; ++i) {
            _mm_store_pd(states[i].first, first[i]);
            _mm_store_pd(states[i].second, second[i]);
        }
    }
    Sections(const Sections&) = delete;
    Sections& operator=(const Sections&) = delete;

    // Takes one frame through all sections, each output becoming the next input. The feedback
    // coefficients are already negated and so are added.
    __m128d operator()(__m128d x) {
        for (int i = 0; i < count; ++i) {
            const __m128d y = b0[i] * x + first[i];
            // Has to come before the next line, as it needs the second that the previous sample
            // left. With b0 = 0.5, negA1 = 0.5 and the rest 0, an input of 1 gives y = 0.5 and
            // first = 0.25, which is the next output if silence follows.
            first[i] = (b1[i] * x + second[i]) + negA1[i] * y;
            second[i] = b2[i] * x + negA2[i] * y;
            x = y;
        }
        return x;
    }

  private:
    EkIIRFilter* states;
    __m128d b0[count], b1[count], b2[count], negA1[count], negA2[count], first[count], second[count];
};

// The alignment of StereoFrame allows the aligned access, which starts at left and takes in right
// behind it.
__m128d Load(const StereoFrame* frame) { return _mm_load_pd(&frame->left); }
void Store(StereoFrame* frame, __m128d value) { _mm_store_pd(&frame->left, value); }

template <int count>
void Run(const EkAudioFilters::Filter* sections, EkIIRFilter* states, StereoFrame* frames, int frameCount) {
    Sections<count> run(sections, states);
    for (int i = 0; i < frameCount; ++i) Store(frames + i, run(Load(frames + i)));
}

template <int firstCount, int secondCount>
void RunTogether(const SectionChain& first, const SectionChain& second, int frameCount) {
    Sections<firstCount> runFirst(first.sections, first.states);
    Sections<secondCount> runSecond(second.sections, second.states);
    for (int i = 0; i < frameCount; ++i) {
        // Both inputs are read before either output is written, so one chain may overwrite the
        // frames that the other reads.
        const __m128d a = Load(first.input + i), b = Load(second.input + i);
        Store(first.output + i, runFirst(a));
        Store(second.output + i, runSecond(b));
    }
}

// The same with registers for a frame of each chain, as far as the second one goes.
template <int firstCount, int secondCount>
[[gnu::target("avx")]] void RunWide(const SectionChain& first, const SectionChain& second, int frameCount) {
    __m256d b0[secondCount], b1[secondCount], b2[secondCount], negA1[secondCount], negA2[secondCount],
        next[secondCount], afterNext[secondCount];
    for (int i = 0; i < secondCount; ++i) {
        const EkAudioFilters::Filter &a = first.sections[i], &b = second.sections[i];
        // The arguments run from the highest element down: the first chain gets the lower half,
        // the second chain the upper.
        b0[i] = _mm256_set_pd(b.b0, b.b0, a.b0, a.b0);
        b1[i] = _mm256_set_pd(b.b1, b.b1, a.b1, a.b1);
        b2[i] = _mm256_set_pd(b.b2, b.b2, a.b2, a.b2);
        negA1[i] = _mm256_set_pd(b.negA1, b.negA1, a.negA1, a.negA1);
        negA2[i] = _mm256_set_pd(b.negA2, b.negA2, a.negA2, a.negA2);
        next[i] = _mm256_loadu2_m128d(second.states[i].first, first.states[i].first);
        afterNext[i] = _mm256_loadu2_m128d(second.states[i].second, first.states[i].second);
    }
    // What the first chain has beyond the second goes on in narrow registers. With chains of equal
    // length it has no sections and returns its input unchanged.
    Sections<firstCount - secondCount> rest(first.sections + secondCount, first.states + secondCount);
    for (int frame = 0; frame < frameCount; ++frame) {
        __m256d x = _mm256_loadu2_m128d(&second.input[frame].left, &first.input[frame].left);
        for (int i = 0; i < secondCount; ++i) {
            const __m256d y = b0[i] * x + next[i];
            next[i] = (b1[i] * x + afterNext[i]) + negA1[i] * y;
            afterNext[i] = b2[i] * x + negA2[i] * y;
            x = y;
        }
        Store(first.output + frame, rest(_mm256_castpd256_pd128(x)));
        // The upper half is finished here, since the second chain has no sections beyond the
        // shared ones.
        Store(second.output + frame, _mm256_extractf128_pd(x, 1));
    }
    // Saves the states of the shared sections only; those of the rest are saved by its destructor.
    for (int i = 0; i < secondCount; ++i) {
        _mm256_storeu2_m128d(second.states[i].first, first.states[i].first, next[i]);
        _mm256_storeu2_m128d(second.states[i].second, first.states[i].second, afterNext[i]);
    }
}

} // namespace

void LoadFrames(StereoFrame* frames, const float* left, const float* right, int count) {
    if (!right) right = left;
    for (int i = 0; i < count; ++i) frames[i] = {left[i], right[i]};
}

void StoreFrames(const StereoFrame* frames, float* left, float* right, int count) {
    // The right half of the frames is dropped, as the caller has only one channel.
    if (!right) {
        for (int i = 0; i < count; ++i) left[i] = float(frames[i].left);
        return;
    }
    for (int i = 0; i < count; ++i) {
        left[i] = float(frames[i].left);
        right[i] = float(frames[i].right);
    }
}

void RunSections(const EkAudioFilters::Filter* sections, EkIIRFilter* states, int sectionCount,
                 StereoFrame* frames, int count) {
    constexpr int mostPerPass = 4;
    static constexpr decltype(&Run<1>) passes[mostPerPass] = {Run<1>, Run<2>, Run<3>, Run<4>};
    while (sectionCount > 0) {
        // Shares the sections out evenly over the fewest passes: five go as 3 and 2 instead of 4
        // and 1, nine as 3, 3 and 3. A count of zero leaves the frames untouched.
        const int passesLeft = (sectionCount + mostPerPass - 1) / mostPerPass;
        const int now = (sectionCount + passesLeft - 1) / passesLeft;
        passes[now - 1](sections, states, frames, count);
        sections += now;
        states += now;
        sectionCount -= now;
    }
}

const bool hasWideRegisters = __builtin_cpu_supports("avx");

// The caller may set wide only on a processor with AVX, because RunWide is compiled for it.
void RunSectionsTogether(const SectionChain& first, const SectionChain& second, int count, bool wide) {
    // Indexed by width, then by each chain's section count less one. The entries for one section
    // beside two are null, so the second chain must not be the longer one.
    static constexpr decltype(&RunTogether<1, 1>) passes[][4][2] = {{{RunTogether<1, 1>},
                                                                     {RunTogether<2, 1>, RunTogether<2, 2>},
                                                                     {RunTogether<3, 1>, RunTogether<3, 2>},
                                                                     {RunTogether<4, 1>, RunTogether<4, 2>}},
                                                                    {{RunWide<1, 1>},
                                                                     {RunWide<2, 1>, RunWide<2, 2>},
                                                                     {RunWide<3, 1>, RunWide<3, 2>},
                                                                     {RunWide<4, 1>, RunWide<4, 2>}}};
    passes[wide][first.sectionCount - 1][second.sectionCount - 1](first, second, count);
}
