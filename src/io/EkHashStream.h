#pragma once

#include "foundation/EkStream.h"

#include <array>
#include <span>

// Computes a digest of the bytes written to it:
//
//     EkMD5Stream hash;
//     hash.WriteString(text);
//     hash.Finish();
//     const EkString digits = hash.GetDigestHex();
//
// MD5 and RIPEMD-160 differ in how they mix a block into their words.
class EkHashStream : public EkStream {
  public:
    void Write(const void* bytes, int64_t count) override;
    // Begins a new message.
    void Reset();
    // Ends the message. Once, before the digest is read.
    void Finish();

    void WriteDigest(EkStream& target) const;
    int GetDigestSize() const { return wordCount * 4; }
    // In upper case.
    EkString GetDigestHex() const;

  protected:
    using State = std::array<uint32_t, 5>;

    explicit EkHashStream(int wordCount) : wordCount(wordCount) { Reset(); }
    virtual void TransformBlock(const std::array<uint32_t, 16>& block, State& state) const = 0;

  private:
    void Compress(const uint8_t* bytes);

    int wordCount;
    State state;
    std::array<uint8_t, 64> waiting;
    uint64_t length; // bytes
};

class EkMD5Stream : public EkHashStream {
  public:
    EkMD5Stream() : EkHashStream(4) {}

  protected:
    void TransformBlock(const std::array<uint32_t, 16>& block, State& state) const override;
};

class EkRIPEMDStream : public EkHashStream {
  public:
    EkRIPEMDStream() : EkHashStream(5) {}

  protected:
    void TransformBlock(const std::array<uint32_t, 16>& block, State& state) const override;
};
