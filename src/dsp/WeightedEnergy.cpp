/*
 * Measures the energy of two channels behind a shelf and a high-pass, with each piece cut into 4
 * or 8 equal parts that pass the filters at once, one part per lane. The constructor runs the
 * filters on test signals to learn how samples and remembered values turn into the state one part
 * later. Run uses those tables to find where each part starts, filters all parts together and
 * keeps the last lane's state. Pieces must therefore reach Add in order, each with
 * GetPieceLength() frames per channel.
 */
#include "dsp/WeightedEnergy.h"

#include "dsp/VectorMath.h"

#include <algorithm>

namespace {
using Float8 [[gnu::vector_size(32)]] = float;
}

// Both filters in a row, on plain numbers or on registers. In this form floats are exact enough at any rate.
// near, far: what the shelf adds to this sample, and to those after it.
// first, second: the same of the high-pass, which is two of first order.
template <class Number> struct WeightedEnergy::Filters {
    Number values[4] = {};

    [[gnu::always_inline]] void Take(const Coefficients& c, const Number& input, Number& energy) {
        auto& [near, far, first, second] = values;
        const Number shelved = input + near, once = shelved + first, twice = once + second;
        // `far` holds the sum of two delays, hence the 1 taken off in ownNear and ownFar. `next`
        // needs the old `far`, and `far` the old `near`, so these three lines can't trade places.
        const Number next = far + c.inputNear * input;
        far += c.ownFar * near + c.inputFar * input;
        near = c.ownNear * near + next;
        first -= c.slow * once;
        second -= c.slow * twice;
        energy += twice * twice;
    }
};

// RunWide is compiled for both instruction sets, so a processor that lacks either must not get an
// object with `wide` set.
const bool WeightedEnergy::isWide = __builtin_cpu_supports("avx2") && __builtin_cpu_supports("fma");

// Rounds to a multiple of 8 whatever the number of lanes: 100 frames give 104 / 8 = 13, so 8 parts
// of 13 or 4 parts of 26, both 104 frames.
WeightedEnergy::WeightedEnergy(const KWeighting& weighting, int frames, bool wide)
    : parts(wide ? 8 : 4),
      partLength((std::clamp(frames, ShortestPiece, LongestPiece) + 4) / 8 * (8 / parts)) {
    const auto& [shelf, highPass] = weighting.GetStages();
    // The filters run as if their first coefficients were 1. Energy is a square, so what was left
    // out comes back squared.
    gain = std::pow(shelf.b0 * highPass.b0, 2);
    const double near = shelf.b1 / shelf.b0 + shelf.negA1, far = shelf.b2 / shelf.b0 + shelf.negA2;
    coefficients = {float(shelf.negA1 - 1), float(shelf.negA1 + shelf.negA2 - 1), float(near),
                    float(near + far), float(1 - highPass.negA1 / 2)};

    double ignored = 0;
    Filters<double> ring;
    // A lone 1 followed by zeros: right after it the values are what the last sample of a part
    // leaves, one zero later what the sample before it leaves. So the table fills backwards.
    ring.Take(coefficients, 1, ignored);
    for (int i = partLength - 1; i >= 0; --i) {
        for (int v = 0; v < 4; ++v) ofSamples[v][i] = float(ring.values[v]);
        ring.Take(coefficients, 0, ignored);
    }
    // Row `from` is what a remembered 1 in that place becomes over a part of silence.
    for (int from = 0; from < 4; ++from) {
        Filters<double> rest;
        rest.values[from] = 1;
        for (int i = 0; i < partLength; ++i) rest.Take(coefficients, 0, ignored);
        std::copy_n(rest.values, 4, ofValues[from]);
    }
}

template <class Lanes> [[gnu::always_inline]] inline void
WeightedEnergy::Run(State states[2], const float* const channels[2], double energies[2]) const {
    constexpr int lanes = sizeof(Lanes) / sizeof(float);
    Filters<Lanes> filters[2];
    for (int c = 0; c < 2; ++c) {
        Float4 state = _mm_load_ps(states[c].values);
        for (int part = 0;; ++part) {
            for (int v = 0; v < 4; ++v) filters[c].values[v][part] = state[v];
            if (part + 1 == lanes) break;
            // Behind the part the factors are 0.
            Lanes products[4] = {};
            // With 13 samples and 8 lanes the second step also reads 3 samples of the next part.
            // There is one, as the last part has left the loop above.
            for (int i = 0; i < partLength; i += lanes) {
                Lanes sound, factors;
                std::memcpy(&sound, channels[c] + part * partLength + i, sizeof sound);
                for (int v = 0; v < 4; ++v) {
                    std::memcpy(&factors, ofSamples[v] + i, sizeof factors);
                    products[v] += factors * sound;
                }
            }
            __m128 sums[4];
            for (int v = 0; v < 4; ++v) {
                Float4 halves[lanes / 4];
                std::memcpy(halves, &products[v], sizeof halves);
                sums[v] = lanes == 8 ? halves[0] + halves[lanes / 8] : halves[0];
            }
            _MM_TRANSPOSE4_PS(sums[0], sums[1], sums[2], sums[3]);
            Float4 next = (sums[0] + sums[1]) + (sums[2] + sums[3]);
            for (int v = 0; v < 4; ++v) next += _mm_load_ps(ofValues[v]) * state[v];
            state = next;
        }
    }

    const Coefficients c = coefficients;
    const size_t n = size_t(partLength);
    Lanes sums[2] = {};
    for (size_t i = 0; i < n; ++i)
        for (int channel = 0; channel < 2; ++channel) {
            const float* const x = channels[channel] + i;
            Lanes input;
            if constexpr (lanes == 8)
                input = Lanes{x[0], x[n], x[2 * n], x[3 * n], x[4 * n], x[5 * n], x[6 * n], x[7 * n]};
            else
                input = Lanes{x[0], x[n], x[2 * n], x[3 * n]};
            filters[channel].Take(c, input, sums[channel]);
        }

    for (int channel = 0; channel < 2; ++channel) {
        for (int v = 0; v < 4; ++v) states[channel].values[v] = filters[channel].values[v][lanes - 1];
        double sum = 0;
        for (int lane = 0; lane < lanes; ++lane) sum += sums[channel][lane];
        energies[channel] += gain * sum;
    }
}

// Run and Take are forced inline so that they are compiled for the instruction sets named here.
[[gnu::target("avx2,fma")]] void WeightedEnergy::RunWide(State states[2], const float* const channels[2],
                                                         double energies[2]) const {
    Run<Float8>(states, channels, energies);
}

void WeightedEnergy::Add(State states[2], const float* const channels[2], double energies[2]) const {
    if (parts == 8)
        RunWide(states, channels, energies);
    else
        Run<Float4>(states, channels, energies);
}
