#pragma once

#include "foundation/EkStream.h"

#include <memory>

struct z_stream_s;

// Deflates what is written to it into another stream, or inflates what is read from it out of one.
// A writer ends with Finish; until then its target holds no complete data.
class EkZLibStream : public EkStream {
  public:
    enum class Direction { Inflate, Deflate };

    EkZLibStream();
    // Levels go from 1, stored, to 100, smallest.
    EkZLibStream(EkStream& target, Direction direction, int level = 100);
    ~EkZLibStream() override;
    EkZLibStream(const EkZLibStream&) = delete;
    EkZLibStream& operator=(const EkZLibStream&) = delete;

    void Open(EkStream& target, Direction direction, int level = 100);
    void Finish();
    // Throws when Finish is missing.
    void Close();

    EkStream& GetSubstream() override { return *target; }
    void Write(const void* bytes, int64_t count) override;
    int64_t Read(void* buffer, int64_t count) override;
    // Uncompressed bytes so far.
    int64_t GetPosition() override { return total; }
    void Flush() override { target->Flush(); }
    // Only after a read that came short: the data end with their checksum, not with their last byte.
    bool IsEnd() override { return atEnd; }

  private:
    void Deflate(int mode);
    void Release();

    EkStream* target = nullptr;
    std::unique_ptr<z_stream_s> state; // null after Finish
    std::unique_ptr<uint8_t[]> buffer; // compressed bytes
    int64_t total = 0;
    bool deflating = false, atEnd = false;
};
