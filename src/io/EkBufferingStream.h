#pragma once

#include "foundation/EkStream.h"

#include <memory>
#include <span>
#include <vector>

// Turns bytes into blocks for a transform and back: what is written goes on to the target as cipher blocks,
// what is read comes from there. A stream object either writes or reads. Whoever writes calls Close at the
// end; without it the last, incomplete block is lost.
class EkBufferingStream : public EkStream {
  public:
    using Block = std::span<uint8_t>;

    // How blocks are chained and what becomes of an incomplete last one. As it is here, blocks are
    // independent, and the last one is filled with zeros.
    class BlockModificationProcessor {
      public:
        virtual ~BlockModificationProcessor() = default;
        virtual void Init(int /*plainSize*/, int /*cipherSize*/) {}
        // Before a block is transformed, with how many of its bytes there are. False: these bytes go on
        // as they are now, without a transform.
        virtual bool PrepareEncrypt(Block plain, int count);
        virtual bool PrepareDecrypt(Block cipher, int count);
        virtual void AfterEncrypt(Block /*cipher*/) {}
        virtual void AfterDecrypt(Block /*plain*/) {}
    };

    // Each block is mixed with the cipher block before it. The last one is only mixed with the plain block
    // before it: cipher and plain data have the same length.
    class CBCBlockModification : public BlockModificationProcessor {
      public:
        void Init(int plainSize, int cipherSize) override;
        bool PrepareEncrypt(Block plain, int count) override;
        bool PrepareDecrypt(Block cipher, int count) override;
        void AfterEncrypt(Block cipher) override;
        void AfterDecrypt(Block plain) override;

      private:
        std::vector<uint8_t> chain, saved;
    };

    void Write(const void* bytes, int64_t count) override;
    int64_t Read(void* buffer, int64_t count) override;
    virtual void Close();

    // Null: the plain one.
    void SetBlockModification(std::unique_ptr<BlockModificationProcessor> modification);

  protected:
    explicit EkBufferingStream(EkStream& target) : target(target) {}

    [[noreturn]] static void ThrowNotInitialized();
    void SetBlockSizes(int plainSize, int cipherSize);
    virtual void EncryptBlock(std::span<const uint8_t> plain, Block cipher) = 0;
    virtual void DecryptBlock(std::span<const uint8_t> cipher, Block plain) = 0;

  private:
    void WriteBlock(int count);
    bool ReadBlock();

    EkStream& target;
    std::unique_ptr<BlockModificationProcessor> modification = std::make_unique<BlockModificationProcessor>();
    std::vector<uint8_t> plain, cipher;
    int fill = 0;                   // writing: how much of the plain block there is
    std::span<const uint8_t> ready; // reading: what of the last block was not asked for yet
};

// A buffering stream with a key, which has to be there before data pass.
class EkCryptoStream : public EkBufferingStream {
  public:
    virtual void SetKeyLength(int bits);
    virtual void GenerateKey(bool randomExponent = false) = 0;
    // The flag picks the private half of a key pair.
    virtual void WriteKey(EkStream& stream, bool privateKey = false) const = 0;
    virtual void ReadKey(EkStream& stream, bool privateKey = false) = 0;
    virtual void SetKeyText(std::u16string_view text);

  protected:
    using EkBufferingStream::EkBufferingStream;
};

// Random bytes that nobody can guess.
void FillWithKeyMaterial(std::span<uint8_t> bytes);
