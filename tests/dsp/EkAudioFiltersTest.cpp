/*
 * Compares filters with theory and with a simple reference. Coefficients from SetParameters are
 * judged by their frequency response and by where their poles lie, and FilterChannels runs over
 * many block lengths beside the plain difference equation. The high-order filter is judged by its
 * level at the corner and its fall per octave. The last test shows that denormal numbers become
 * zero inside a scope and come back after it.
 */
#include "dsp/EkAudioFilters.h"

#include "dsp/FlushDenormals.h"
#include "foundation/EkException.h"

#include <gtest/gtest.h>

#include <cmath>
#include <random>

using EkAudioFilters::Filter;

namespace {
// A response of exactly 0 gives minus infinity, which still passes the comparison for the notch.
double Decibels(std::complex<double> response) { return 20 * std::log10(std::abs(response)); }
} // namespace

TEST(EkAudioFilters, LevelsAreThoseOfTheTextbook) {
    struct Case {
        EkFilterType type;
        double gain, q, at, expected; // dB, -, Hz, dB
    };
    // A Q of sqrt(0.5) is the Butterworth case, 3.01 dB down at the corner; a shelf has half its
    // decibels there. off marks a level too low to state as a number.
    const double butterworth = std::sqrt(0.5), off = -1000;
    for (const Case& test :
         {Case{EkFilterType::Peak, 6, 1, 1000, 6}, Case{EkFilterType::Peak, 6, 1, 1, 0},
          Case{EkFilterType::LowShelf, 6, butterworth, 1000, 3},
          Case{EkFilterType::LowShelf, 6, butterworth, 1, 6},
          Case{EkFilterType::HighShelf, 6, butterworth, 1000, 3},
          Case{EkFilterType::HighShelf, 6, butterworth, 1, 0},
          Case{EkFilterType::LowPass, 0, butterworth, 1000, -3.01},
          Case{EkFilterType::LowPass, 0, butterworth, 1, 0},
          Case{EkFilterType::HighPass, 0, butterworth, 1000, -3.01},
          Case{EkFilterType::HighPass, 0, butterworth, 23999, 0}, Case{EkFilterType::BandPass, 0, 5, 1000, 0},
          Case{EkFilterType::Notch, 0, 5, 1000, off}, Case{EkFilterType::Notch, 0, 5, 1, 0},
          Case{EkFilterType::AllPass, 0, 5, 700, 0}, Case{EkFilterType::AllPass6, 0, 5, 700, 0},
          Case{EkFilterType::LowPass6, 0, 1, 0.01, 0}, Case{EkFilterType::LowPass6, 0, 1, 1000, -3},
          Case{EkFilterType::HighPass6, 0, 1, 1000, -3}, Case{EkFilterType::HighPass6, 0, 1, 23999, 0}}) {
        Filter filter;
        filter.SetParameters(test.type, test.gain, 1000, 48000, test.q);
        const double level = Decibels(filter.GetResponse(test.at));
        const bool firstOrder = test.type == EkFilterType::LowPass6 || test.type == EkFilterType::HighPass6;
        if (test.expected == off) {
            EXPECT_LT(level, -200);
        } else {
            EXPECT_NEAR(level, test.expected, firstOrder ? 0.3 : 0.005)
                << int(test.type) << " at " << test.at;
        }
    }
}

TEST(EkAudioFilters, RefusesUnknownTypes) {
    Filter filter;
    EXPECT_THROW(filter.SetParameters(EkFilterType(11), 0, 1000, 48000, 1), EkException);
}

// A crossover at 20 kHz on a host that runs at 32 kHz, a Q of 0 out of a damaged document.
TEST(EkAudioFilters, AnyValuesGiveAFilterThatDiesAway) {
    for (int type = 0; type <= int(EkFilterType::AllPass6); ++type) {
        // 16000 Hz is half the sample rate, so the list goes below, onto and beyond both ends of
        // the usable range.
        for (const double frequency : {-5.0, 0.0, 20.0, 15999.0, 16000.0, 20000.0, 1e9, double(NAN)}) {
            for (const double q : {-1.0, 0.0, 0.7, 1e9, double(NAN)}) {
                Filter filter;
                filter.SetParameters(EkFilterType(type), 6, frequency, 32000, q);
                // Both poles lie inside the unit circle.
                EXPECT_LT(-filter.negA2, 1);
                // negA1 and negA2 are the negated a1 and a2, so this reads |a1| < 1 + a2, which
                // with a2 < 1 bounds the stable region. NaN coefficients fail too, as no such
                // comparison with NaN is true.
                EXPECT_LT(std::fabs(filter.negA1), 1 - filter.negA2)
                    << "type " << type << ", " << frequency << " Hz, Q " << q;
            }
        }
    }
}

TEST(EkAudioFilters, BlocksAgreeWithAPlainLoop) {
    std::mt19937 random(1);
    std::uniform_real_distribution<double> unit(0, 1);
    // Stands behind the last sample of each block and must survive, so a loop that writes too far
    // is caught.
    constexpr float guard = 1234.5f;
    for (int sections = 1; sections <= EkHighOrderFilter::MaximumSections; ++sections) {
        std::vector<Filter> filters;
        for (int i = 0; i < sections; ++i)
            filters.emplace_back().SetParameters(EkFilterType::Peak, unit(random) * 12 - 6,
                                                 100 + 9000 * unit(random), 48000, 0.5 + unit(random));
        // The filter states and the plain history live on through all lengths, so a block that
        // leaves a wrong state spoils the next one.
        std::vector<EkIIRFilter> states(filters.size());
        std::vector<double> plainLeft(4 * filters.size()), plainRight = plainLeft;
        // The difference equation as it stands in the books: x[n-1], x[n-2], y[n-1], y[n-2] of each section.
        const auto plain = [&](double x, std::vector<double>& past) {
            for (size_t i = 0; i < filters.size(); ++i) {
                double* const p = &past[4 * i];
                const Filter& f = filters[i];
                const double y = f.b0 * x + f.b1 * p[0] + f.b2 * p[1] + f.negA1 * p[2] + f.negA2 * p[3];
                // exchange hands the old value on: x[n-1] becomes x[n-2] while x takes its place.
                // The output y is then the input of the next section.
                p[1] = std::exchange(p[0], x);
                p[3] = std::exchange(p[2], y);
                x = y;
            }
            return x;
        };
        for (const int length : {0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13, 14, 15, 16, 31, 64, 511}) {
            std::vector<float> left(size_t(length + 1), guard), right = left;
            for (int i = 0; i < length; ++i) {
                left[size_t(i)] = float(unit(random) - 0.5);
                right[size_t(i)] = float(unit(random) - 0.5);
            }
            // Filtering works in place, so the input has to be kept for the plain loop.
            const std::vector<float> leftInput = left, rightInput = right;
            float* const channels[] = {left.data(), right.data()};
            FilterChannels(filters.data(), states.data(), sections, channels, channels, length);
            for (size_t i = 0; i < size_t(length); ++i) {
                ASSERT_NEAR(left[i], plain(leftInput[i], plainLeft), 1e-6)
                    << sections << " sections, " << length;
                ASSERT_NEAR(right[i], plain(rightInput[i], plainRight), 1e-6);
            }
            EXPECT_EQ(left.back(), guard);
            EXPECT_EQ(right.back(), guard);
        }
    }
}

TEST(EkHighOrderFilter, SlopesAreThoseOfTheirNames) {
    EkHighOrderFilter filter;
    // Sections in a row multiply their responses, which adds their decibels.
    const auto level = [&](double frequency) {
        double decibels = 0;
        for (int i = 0; i < filter.sectionCount; ++i)
            decibels += Decibels(filter.sections[i].GetResponse(frequency));
        return decibels;
    };
    for (int slope = 0; slope <= 10; ++slope) {
        // Slope 0 is 6 dB per octave, slope n is 12 * n, up to 120 dB. The octaves measured lie
        // two or more away from the corner, where the curve is nearly straight, and the high rate
        // keeps them far from half the sample rate, where it bends.
        const double perOctave = slope == 0 ? 6 : 12 * slope, tolerance = slope == 0 ? 0.4 : 0.25 * slope;
        filter.SetHighPass(400, 192000, EkHighPassSlope(slope));
        EXPECT_NEAR(level(400), -3.01, slope == 0 ? 0.1 : 0.001);
        EXPECT_NEAR(level(100) - level(50), perOctave, tolerance);
        filter.SetLowPass(400, 192000, EkLowPassSlope(slope));
        EXPECT_NEAR(level(400), -3.01, slope == 0 ? 0.1 : 0.001);
        EXPECT_NEAR(level(1600) - level(3200), perOctave, tolerance);
    }
}

TEST(FlushDenormals, LastsAsLongAsItsScope) {
    // volatile keeps the compiler from working out the products beforehand. 2.3e-308 is just above
    // the smallest normal double, about 2.225e-308, so half of it is denormal.
    volatile double smallest = 2.3e-308, half = 0.5, denormal = smallest * half;
    EXPECT_GT(denormal * 2, 0);
    {
        FlushDenormals flush;
        EXPECT_EQ(smallest * half, 0); // neither made
        EXPECT_EQ(denormal * 2, 0);    // nor read
    }
    EXPECT_GT(smallest * half, 0);
}
