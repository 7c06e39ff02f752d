/*
 * Gathers written bytes into blocks, has the derived class transform them and passes the result to
 * the target; reading takes the same path backwards. The block modification acts around each
 * transform: its Prepare step may change the block or send it on untransformed, its After step
 * sees the result. Write and Read throw until SetBlockSizes has given the buffers a size. Chained
 * blocks depend on those before them, so they must be read in the order in which they were
 * written.
 */
#include "io/EkBufferingStream.h"

#include "foundation/Translate.h"

#include <algorithm>
#include <cstring>
#include <utility>

#include <unistd.h>

namespace {

void Mix(std::span<uint8_t> bytes, const std::vector<uint8_t>& with) {
    for (size_t i = 0; i < std::min(bytes.size(), with.size()); ++i) bytes[i] ^= with[i];
}

void Copy(std::span<const uint8_t> from, std::vector<uint8_t>& to) {
    std::copy_n(from.begin(), std::min(from.size(), to.size()), to.begin());
}

} // namespace

bool EkBufferingStream::BlockModificationProcessor::PrepareEncrypt(Block plain, int count) {
    std::fill(plain.begin() + count, plain.end(), uint8_t(0));
    return true;
}

bool EkBufferingStream::BlockModificationProcessor::PrepareDecrypt(Block cipher, int count) {
    if (count < int(cipher.size())) ThrowReadError();
    return true;
}

void EkBufferingStream::CBCBlockModification::Init(int plainSize, int cipherSize) {
    chain.assign(size_t(std::min(plainSize, cipherSize)), 0);
    saved = chain;
}

bool EkBufferingStream::CBCBlockModification::PrepareEncrypt(Block plain, int count) {
    if (count < int(plain.size())) {
        // saved still holds the plain bytes of the block before. Mixing twice with the same bytes
        // restores the data, so PrepareDecrypt does exactly the same.
        Mix(plain.first(size_t(count)), saved);
        return false;
    }
    Copy(plain, saved);
    Mix(plain, chain);
    return true;
}

void EkBufferingStream::CBCBlockModification::AfterEncrypt(Block cipher) { Copy(cipher, chain); }

bool EkBufferingStream::CBCBlockModification::PrepareDecrypt(Block cipher, int count) {
    if (count < int(cipher.size())) {
        Mix(cipher.first(size_t(count)), saved);
        return false;
    }
    // The cipher block before this one is still needed in chain by AfterDecrypt, so this one waits
    // in saved.
    Copy(cipher, saved);
    return true;
}

void EkBufferingStream::CBCBlockModification::AfterDecrypt(Block plain) {
    Mix(plain, chain);
    // Now chain holds this cipher block for the next one, and saved is free for the plain bytes
    // that a short last block needs.
    chain.swap(saved);
    Copy(plain, saved);
}

void EkBufferingStream::SetBlockSizes(int plainSize, int cipherSize) {
    plain.assign(size_t(std::max(plainSize, 0)), 0);
    cipher.assign(size_t(std::max(cipherSize, 0)), 0);
    fill = 0;
    ready = {};
    modification->Init(int(plain.size()), int(cipher.size()));
}

void EkBufferingStream::SetBlockModification(std::unique_ptr<BlockModificationProcessor> other) {
    modification = other ? std::move(other) : std::make_unique<BlockModificationProcessor>();
    // The sizes may still be 0 here. SetBlockSizes calls Init again, so the two setters may come
    // in either order.
    modification->Init(int(plain.size()), int(cipher.size()));
}

void EkBufferingStream::ThrowNotInitialized() {
    throw EkException(Translate(u"Buffering stream has not been initialized."), EkException::NotInitialized);
}

void EkBufferingStream::WriteBlock(int count) {
    // Cleared first, so that Close does not write a block again whose writing has thrown.
    fill = 0;
    if (!modification->PrepareEncrypt(plain, count)) return target.Write(plain.data(), count);
    EncryptBlock(plain, cipher);
    modification->AfterEncrypt(cipher);
    target.Write(cipher.data(), int64_t(cipher.size()));
}

void EkBufferingStream::Write(const void* bytes, int64_t count) {
    if (plain.empty()) ThrowNotInitialized();
    const auto* source = static_cast<const uint8_t*>(bytes);
    while (count > 0) {
        // With blocks of 8, a fill of 5 and 10 new bytes, a piece of 3 completes the block and the
        // other 7 wait for more data or for Close.
        const int piece = int(std::min(count, int64_t(plain.size()) - fill));
        std::copy_n(source, piece, plain.begin() + fill);
        fill += piece;
        source += piece;
        count -= piece;
        if (fill == int(plain.size())) WriteBlock(fill);
    }
}

void EkBufferingStream::Close() {
    if (fill > 0) WriteBlock(fill);
    ready = {};
}

bool EkBufferingStream::ReadBlock() {
    const int64_t count = target.Read(cipher.data(), int64_t(cipher.size()));
    if (count <= 0) return false;
    if (modification->PrepareDecrypt(cipher, int(count))) {
        DecryptBlock(cipher, plain);
        modification->AfterDecrypt(plain);
        // ready only points into plain or cipher, so it must be used up before the next ReadBlock
        // overwrites them.
        ready = plain;
    } else
        ready = std::span(cipher).first(size_t(count));
    return true;
}

int64_t EkBufferingStream::Read(void* buffer, int64_t count) {
    if (plain.empty()) ThrowNotInitialized();
    auto* bytes = static_cast<uint8_t*>(buffer);
    int64_t done = 0;
    while (done < count && (!ready.empty() || ReadBlock())) {
        const int64_t piece = std::min(count - done, int64_t(ready.size()));
        std::copy_n(ready.begin(), piece, bytes + done);
        ready = ready.subspan(size_t(piece));
        done += piece;
    }
    return done;
}

void EkCryptoStream::SetKeyLength(int) { ThrowNotImplemented(u"set crypto key length"); }
void EkCryptoStream::SetKeyText(std::u16string_view) {
    ThrowNotImplemented(u"set crypto-stream key in text form");
}

void FillWithKeyMaterial(std::span<uint8_t> bytes) {
    while (!bytes.empty()) {
        // getentropy refuses more than 256 bytes at a time: 600 are filled as 256, 256 and 88.
        const std::span<uint8_t> piece = bytes.first(std::min<size_t>(bytes.size(), 256));
        if (getentropy(piece.data(), piece.size()) != 0)
            throw EkException(u"The system gave no random numbers.");
        bytes = bytes.subspan(piece.size());
    }
}
