#pragma once

#include <xmmintrin.h>

// While one of these lives, numbers too small for the processor's fast path count as zero on this thread.
// A filter that rings out into silence otherwise becomes a hundred times slower. Whoever runs sound opens
// one: the plug-in's audio entry, tests and benchmarks; filters and envelopes rely on it.
class FlushDenormals {
  public:
    FlushDenormals() : before(_mm_getcsr()) { _mm_setcsr(before | flushToZero | denormalsAreZero); }
    ~FlushDenormals() { _mm_setcsr(before); }
    FlushDenormals(const FlushDenormals&) = delete;
    FlushDenormals& operator=(const FlushDenormals&) = delete;

  private:
    static constexpr unsigned flushToZero = 0x8000, denormalsAreZero = 0x0040;
    unsigned before;
};
