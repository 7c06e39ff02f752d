#pragma once

#include "foundation/EkSharedBuffer.h"

#include <cstdint>
#include <string_view>

// The clipboard that all programs on a display share, as bytes.
class SystemClipboard {
  public:
    // Text, as UTF-8 without a closing zero.
    static constexpr std::string_view text = "UTF8_STRING";

    virtual ~SystemClipboard() = default;

    virtual uint32_t GetFormat(std::string_view name) = 0;
    // In place of all that is there.
    virtual void Put(uint32_t format, EkSharedBuffer bytes) = 0;
    // Empty when there is nothing in this format.
    virtual EkSharedBuffer Get(uint32_t format) = 0;
    // While a window of ours has the keyboard, what others copy is fetched at once.
    virtual void SetFocused(bool /*focused*/) {}

    // For the helper thread, which answers other programs: a host may pump no more when they want to paste.
    // Readable when there is something to do; -1: never.
    virtual int GetDescriptor() { return -1; }
    virtual void Serve() {}
};
