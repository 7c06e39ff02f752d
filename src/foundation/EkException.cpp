#include "foundation/EkException.h"

#include <atomic>

namespace {
std::atomic<int> caught{0};
}

void ThrowNotImplemented(std::u16string_view service) {
    EkString message = u"Service \"{0}\" is not implemented.";
    message.ReplaceNoCase(u"{0}", service);
    throw EkException(message, EkException::NotImplemented);
}

void ReportException(const EkString&) {}

int GetCaughtExceptionCount() { return caught; }

void ReportGuarded(const char* label, bool expected) noexcept {
    ++caught;
    if (expected) return;
    try {
        ReportException(EkString(u"SYSTEM EXCEPTION! ") + EkString::FromUTF8(label));
    } catch (...) {
        // No memory is left for the report itself.
    }
}
