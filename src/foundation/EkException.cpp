#include "foundation/EkException.h"

#include "foundation/EkFormatter.h"

#include <atomic>

namespace {
std::atomic<int> caught{0};
std::atomic<void (*)(const EkString&)> reporter{nullptr};
} // namespace

void ThrowNotImplemented(std::u16string_view service) {
    throw EkException(FormatText(Translate(u"Service \"{0}\" is not implemented."), service),
                      EkException::NotImplemented);
}

void SetExceptionReporter(void (*report)(const EkString& text)) { reporter = report; }

void ReportException(const EkString& text) {
    if (const auto report = reporter.load()) report(text);
}

int TakeCaughtExceptionCount() { return caught.exchange(0); }

void ReportGuarded(const char* label, bool expected) noexcept {
    ++caught;
    if (expected) return;
    try {
        ReportException(FormatText(u"SYSTEM EXCEPTION! {0}", label));
    } catch (...) {
        // No memory is left for the report itself.
    }
}
