/*
 * Wraps FFTW for real sound and for stereo frames. Plans are kept in one table by size and kind,
 * made at first request and then shared by all transforms that ask for the same. The constructors
 * fetch them under a lock; running one needs no lock, as it works on the caller's buffers and
 * leaves the plan unchanged.
 */
#include "dsp/EkFFT.h"

#include "foundation/Lasting.h"

#include <fftw3.h>

#include <map>
#include <mutex>

// Both directions of one transform.
struct TransformPlans {
    fftwf_plan forward, inverse;

    // The buffers serve planning alone and are gone afterwards. They fix what later calls must
    // match: the same alignment, and input and output in separate memory. Their size in complex
    // values is enough for both kinds.
    TransformPlans(int size, bool stereo) {
        TransformSpectrum first(static_cast<size_t>(size)), second(first.size());
        const auto samples = reinterpret_cast<float*>(first.data());
        const auto frames = reinterpret_cast<fftwf_complex*>(first.data()),
                   bins = reinterpret_cast<fftwf_complex*>(second.data());
        forward = stereo ? fftwf_plan_dft_1d(size, frames, bins, FFTW_FORWARD, FFTW_ESTIMATE)
                         : fftwf_plan_dft_r2c_1d(size, samples, bins, FFTW_ESTIMATE);
        inverse = stereo ? fftwf_plan_dft_1d(size, bins, frames, FFTW_BACKWARD, FFTW_ESTIMATE)
                         : fftwf_plan_dft_c2r_1d(size, bins, samples, FFTW_ESTIMATE);
    }
    ~TransformPlans() {
        fftwf_destroy_plan(forward);
        fftwf_destroy_plan(inverse);
    }
    // A copy would destroy the same plans twice.
    TransformPlans(const TransformPlans&) = delete;
    TransformPlans& operator=(const TransformPlans&) = delete;
};

namespace {

// FFTW may plan on one thread at a time only; running a plan is safe everywhere.
std::mutex planning;

// Sound may still run while the process ends.
using AllPlans = std::map<std::pair<int, bool>, TransformPlans>;
AllPlans& GetAllPlans() { return Lasting<AllPlans>(); }

const TransformPlans* GetPlans(int size, bool stereo) {
    const std::scoped_lock lock(planning);
    // Builds the plans in place, and only for a new key. Entries of a map stay where they are when
    // others are added, so the pointer lasts until ReleasePlans.
    return &GetAllPlans().try_emplace({size, stereo}, size, stereo).first->second;
}

// Plans leave their input as it was, but for the inverse one of real sound.
fftwf_complex* ToFFTW(const std::complex<float>* values) {
    // std::complex has the layout of two floats, as fftwf_complex does. The const goes because
    // FFTW's functions take plain pointers.
    return reinterpret_cast<fftwf_complex*>(const_cast<std::complex<float>*>(values));
}

} // namespace

EkFFT::EkFFT(int size) : size(size), plans(GetPlans(size, false)) {}

void EkFFT::ReleasePlans() {
    const std::scoped_lock lock(planning);
    // Plans must be destroyed before the cleanup, which leaves existing ones undefined. Pointers
    // held by transforms dangle from here on.
    GetAllPlans().clear();
    fftwf_cleanup();
}

void EkFFT::Forward(const float* samples, std::complex<float>* spectrum) const {
    fftwf_execute_dft_r2c(plans->forward, const_cast<float*>(samples), ToFFTW(spectrum));
}

void EkFFT::Inverse(std::complex<float>* spectrum, float* samples) const {
    fftwf_execute_dft_c2r(plans->inverse, ToFFTW(spectrum), samples);
}

EkStereoFFT::EkStereoFFT(int size) : size(size), plans(GetPlans(size, true)) {}

void EkStereoFFT::Forward(const std::complex<float>* frames, std::complex<float>* spectrum) const {
    fftwf_execute_dft(plans->forward, ToFFTW(frames), ToFFTW(spectrum));
}

void EkStereoFFT::Inverse(const std::complex<float>* spectrum, std::complex<float>* frames) const {
    fftwf_execute_dft(plans->inverse, ToFFTW(spectrum), ToFFTW(frames));
}
