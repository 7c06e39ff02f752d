#pragma once

#include "foundation/EkSharedBuffer.h"
#include "foundation/EkStream.h"

#include <span>
#include <string_view>

// Bytes in memory as a stream. Its buffer is shared without copying, also with memory of others (Attach);
// whoever writes first gets a copy of its own.
class EkMemoryStream : public EkStream {
  public:
    EkMemoryStream() = default;
    // Reads these bytes in place; they must outlive the stream.
    explicit EkMemoryStream(std::span<const uint8_t> memory) { Attach(memory); }
    explicit EkMemoryStream(std::string_view memory)
        : EkMemoryStream({reinterpret_cast<const uint8_t*>(memory.data()), memory.size()}) {}

    void Write(const void* bytes, int64_t count) override;
    int64_t Read(void* target, int64_t count) override;
    // Unlike other streams it hands a zero byte out as part of the line.
    Line ReadLine(char* target, int size) override;
    // Stays within the data.
    void Seek(int64_t offset, Origin origin = Origin::Begin) override;
    int64_t GetPosition() override { return position; }
    void Flush() override {}
    bool IsEnd() override { return position >= GetLength(); }
    int64_t GetSize() override { return GetLength(); }

    // Everything written, whatever the position is.
    const EkSharedBuffer& GetBuffer() const { return buffer; }
    std::span<const uint8_t> GetBytes() const { return buffer.GetBytes(); }
    // The byte at the position.
    const uint8_t* GetCurrentPointer() const { return buffer.GetData() + position; }

    void SetBuffer(EkSharedBuffer shared);
    void Attach(std::span<const uint8_t> memory) { SetBuffer(EkSharedBuffer::Borrow(memory)); }
    void Clear() { SetBuffer({}); }
    // Writes the bytes that a text of hexadecimal digits stands for; an odd last digit is ignored.
    void LoadHex(std::u16string_view digits);

  private:
    int64_t GetLength() const { return int64_t(buffer.GetSize()); }

    EkSharedBuffer buffer;
    int64_t position = 0;
};
