#include "foundation/EkException.h"

#include "foundation/EkFormatter.h"

#include <atomic>
#include <exception>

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

void ReportGuarded(const char* label) noexcept {
    ++caught;
    if (!reporter.load()) return;
    try {
        try {
            if (std::current_exception()) throw;
        } catch (const EkException& exception) {
            return ReportException(FormatText(u"{0}: {1}", label, exception.GetMessage()));
        } catch (...) {
        }
        ReportException(FormatText(u"SYSTEM EXCEPTION! {0}", label));
    } catch (...) {
        // No memory is left for the report itself.
    }
}
