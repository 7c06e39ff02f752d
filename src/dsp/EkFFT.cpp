#include "dsp/EkFFT.h"

#include "foundation/Lasting.h"

#include <fftw3.h>

#include <map>
#include <mutex>

struct EkFFT::Plans {
    fftwf_plan forward, inverse;

    explicit Plans(int size) {
        TransformSamples samples(static_cast<size_t>(size));
        TransformSpectrum spectrum(samples.size() / 2 + 1);
        const auto bins = reinterpret_cast<fftwf_complex*>(spectrum.data());
        forward = fftwf_plan_dft_r2c_1d(size, samples.data(), bins, FFTW_ESTIMATE);
        inverse = fftwf_plan_dft_c2r_1d(size, bins, samples.data(), FFTW_ESTIMATE);
    }
    ~Plans() {
        fftwf_destroy_plan(forward);
        fftwf_destroy_plan(inverse);
    }
    Plans(const Plans&) = delete;
    Plans& operator=(const Plans&) = delete;
};

namespace {
// FFTW may plan on one thread at a time only; running a plan is safe everywhere.
std::mutex planning;
} // namespace

// Sound may still run while the process ends.
std::map<int, EkFFT::Plans>& EkFFT::GetPlans() { return Lasting<std::map<int, Plans>>(); }

EkFFT::EkFFT(int size) : size(size) {
    const std::scoped_lock lock(planning);
    plans = &GetPlans().try_emplace(size, size).first->second;
}

void EkFFT::ReleasePlans() {
    const std::scoped_lock lock(planning);
    GetPlans().clear();
    fftwf_cleanup();
}

void EkFFT::Forward(const float* samples, std::complex<float>* spectrum) const {
    // This direction leaves its input as it was.
    fftwf_execute_dft_r2c(plans->forward, const_cast<float*>(samples),
                          reinterpret_cast<fftwf_complex*>(spectrum));
}

void EkFFT::Inverse(std::complex<float>* spectrum, float* samples) const {
    fftwf_execute_dft_c2r(plans->inverse, reinterpret_cast<fftwf_complex*>(spectrum), samples);
}
