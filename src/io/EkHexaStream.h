#pragma once

#include "foundation/EkStream.h"

// Writes bytes to another stream as hexadecimal digits and reads them back. Positions count bytes.
class EkHexaStream : public EkStream {
  public:
    explicit EkHexaStream(EkStream& target) : target(target) {}

    void Write(const void* bytes, int64_t count) override;
    int64_t Read(void* buffer, int64_t count) override;
    void Seek(int64_t offset, Origin origin = Origin::Begin) override { target.Seek(offset * 2, origin); }
    int64_t GetPosition() override { return target.GetPosition() / 2; }
    void Flush() override { target.Flush(); }
    bool IsEnd() override { return target.IsEnd(); }
    int64_t GetSize() override { return target.GetSize() / 2; }

  private:
    EkStream& target;
};
