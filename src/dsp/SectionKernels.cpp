#include "dsp/SectionKernels.h"

#include <emmintrin.h>

namespace {

// The sections of one chain, held in registers for a whole pass.
// y: output, also the next section's input. first, second: what earlier samples add to this and the next y.
template <int count> class Sections {
  public:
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
    ~Sections() {
        for (int i = 0; i < count; ++i) {
            _mm_store_pd(states[i].first, first[i]);
            _mm_store_pd(states[i].second, second[i]);
        }
    }
    Sections(const Sections&) = delete;
    Sections& operator=(const Sections&) = delete;

    __m128d operator()(__m128d x) {
        for (int i = 0; i < count; ++i) {
            const __m128d y = b0[i] * x + first[i];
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
        const __m128d a = Load(first.input + i), b = Load(second.input + i);
        Store(first.output + i, runFirst(a));
        Store(second.output + i, runSecond(b));
    }
}

} // namespace

void LoadFrames(StereoFrame* frames, const float* left, const float* right, int count) {
    if (!right) right = left;
    for (int i = 0; i < count; ++i) frames[i] = {left[i], right[i]};
}

void StoreFrames(const StereoFrame* frames, float* left, float* right, int count) {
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
        const int passesLeft = (sectionCount + mostPerPass - 1) / mostPerPass;
        const int now = (sectionCount + passesLeft - 1) / passesLeft;
        passes[now - 1](sections, states, frames, count);
        sections += now;
        states += now;
        sectionCount -= now;
    }
}

void RunSectionsTogether(const SectionChain& first, const SectionChain& second, int count) {
    static constexpr decltype(&RunTogether<1, 1>) passes[4][2] = {{RunTogether<1, 1>, RunTogether<1, 2>},
                                                                  {RunTogether<2, 1>, RunTogether<2, 2>},
                                                                  {RunTogether<3, 1>, RunTogether<3, 2>},
                                                                  {RunTogether<4, 1>, RunTogether<4, 2>}};
    passes[first.sectionCount - 1][second.sectionCount - 1](first, second, count);
}
