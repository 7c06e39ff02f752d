#pragma once

#include "foundation/EkString.h"

#include <type_traits>
#include <utility>

// The one failure type, thrown by value. The message is what a user may see.
class EkException {
  public:
    // The high byte is the family: general, data and files, network.
    enum Code : int32_t {
        General = 0,
        NotImplemented = 1, // the class does not offer the operation
        InvalidArgument = 2,
        BadData = 0x100, // reading, writing or seeking failed, or the contents are invalid
        CannotOpen = 0x101,
        NotInitialized = 0x102,
        Network = 0x200,
        HTTP = 0x201,
        Drawing = 0x300,
    };

    explicit EkException(EkString message, int32_t code = General, EkString detail = {})
        : message(std::move(message)), detail(std::move(detail)), code(code) {}

    const EkString& GetMessage() const { return message; }
    const EkString& GetDetail() const { return detail; }
    int32_t GetCode() const { return code; }

  private:
    EkString message, detail;
    int32_t code;
};

// "Service \"{0}\" is not implemented." with what the caller asked for.
[[noreturn]] void ThrowNotImplemented(std::u16string_view service);

// Reports of unexpected exceptions. A plug-in has nobody to tell, so they go nowhere unless a program asks
// for them, as the tests do.
void ReportException(const EkString& text);
void SetExceptionReporter(void (*report)(const EkString& text));
// How many exceptions guards have caught since the last call; tests expect none.
int TakeCaughtExceptionCount();

// The exception that is being handled, and the function that has caught it.
void ReportGuarded(const char* label) noexcept;

// The guard behind every door through which a host, a thread or a window system enters:
// nothing thrown inside leaves it, the door then answers its neutral result.
template <class Call, class Result = std::invoke_result_t<Call>>
Result Guarded(const char* label, std::type_identity_t<Result> neutral, Call&& call) noexcept {
    try {
        return std::forward<Call>(call)();
    } catch (...) {
        ReportGuarded(label);
    }
    return neutral;
}

template <class Call> void Guarded(const char* label, Call&& call) noexcept {
    Guarded(label, false, [&] {
        std::forward<Call>(call)();
        return true;
    });
}
