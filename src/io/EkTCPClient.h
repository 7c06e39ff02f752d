#pragma once

#include "foundation/EkStream.h"

#include <chrono>
#include <functional>
#include <memory>

// Called about ten times a second while something travels through the network. It may throw to give up.
using EkNetworkCallback = std::function<void()>;

// Bytes over a socket. Whoever is silent for half a minute counts as gone.
class EkSocketStream : public EkStream {
  public:
    explicit EkSocketStream(EkNetworkCallback callback = {}) : callback(std::move(callback)) {}
    ~EkSocketStream() override { Close(); }
    EkSocketStream(const EkSocketStream&) = delete;
    EkSocketStream& operator=(const EkSocketStream&) = delete;

    void Close();
    bool IsOpen() override { return handle >= 0; }
    void Write(const void* bytes, int64_t count) override;
    // Fewer bytes than asked when the connection ended, -1 when nothing came.
    int64_t Read(void* buffer, int64_t count) override;

  protected:
    using Clock = std::chrono::steady_clock;

    // Calls back when it is time again.
    void Tick();
    // False when the socket was not ready for these poll events in time.
    bool Await(short events, std::chrono::seconds longest);
    // Whether the connection ended by a failure or by silence, not by the other side's will.
    bool WasInterrupted() const { return interrupted; }

    int handle = -1;

  private:
    bool Receive();

    EkNetworkCallback callback;
    Clock::time_point nextCall{};
    std::unique_ptr<char[]> received;
    int64_t position = 0, filled = 0;
    bool interrupted = false;
};

// Connects to a server, by its name or IPv4 address.
class EkTCPClient : public EkSocketStream {
  public:
    using EkSocketStream::EkSocketStream;

    // A connection that is there is closed before.
    void Connect(const EkString& host, uint16_t port);

  private:
    uint32_t Resolve(const EkString& host);
};
