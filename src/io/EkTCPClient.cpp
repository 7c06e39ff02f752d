/*
 * Sends and receives bytes over a non-blocking IPv4 socket while a callback keeps being served.
 * Connect closes what was open, resolves the host and waits for the new socket; Write sends in
 * pieces, and Read takes its bytes from a buffer that Receive refills. They wait in Await, which
 * polls in short steps and runs Tick between them, so an exception from the callback leaves
 * through whichever method is waiting.
 */
#include "io/EkTCPClient.h"

#include "foundation/EkFormatter.h"

#include <algorithm>
#include <cerrno>
#include <cstring>

#include <arpa/inet.h>
#include <netdb.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

using namespace std::chrono_literals;

namespace {

// connectTime applies to the look-up and to the connection separately, so Connect may wait about
// 20 seconds before it gives up.
constexpr auto connectTime = 10s, silenceTime = 30s;
constexpr auto callInterval = 100ms;
constexpr int64_t receiveSize = 16384;

[[noreturn]] void ThrowNetworkError(EkString text) {
    throw EkException(std::move(text), EkException::Network);
}

// A look-up that threads of the system's own library do. Nothing of this module is needed until it ends, so a
// host may unload it meanwhile.
struct LookUp {
    std::string name;
    addrinfo wanted{};
    gaicb request{};

    explicit LookUp(std::string host) : name(std::move(host)) {
        wanted.ai_family = AF_INET;
        wanted.ai_socktype = SOCK_STREAM;
        // The request points at name and wanted, so the object must stay at one address while the
        // library works on it.
        request.ar_name = name.c_str();
        request.ar_request = &wanted;
    }
    ~LookUp() {
        if (request.ar_result) freeaddrinfo(request.ar_result);
    }

    struct Release {
        void operator()(LookUp* lookUp) const {
            // One that can't be stopped keeps its memory: the library will still write there.
            gaicb* const request = &lookUp->request;
            if (gai_error(request) != EAI_INPROGRESS || gai_cancel(request) != EAI_NOTCANCELED) delete lookUp;
        }
    };
};

} // namespace

void EkSocketStream::Close() {
    if (handle >= 0) close(handle);
    handle = -1;
    position = filled = 0;
    interrupted = false;
}

void EkSocketStream::Tick() {
    if (!callback || Clock::now() < nextCall) return;
    callback();
    // Counted from the end of the callback, so that a slow one still leaves 100 ms for the
    // transfer.
    nextCall = Clock::now() + callInterval;
}

bool EkSocketStream::Await(short events, std::chrono::seconds longest) {
    const Clock::time_point end = Clock::now() + longest;
    for (;;) {
        Tick();
        pollfd state{handle, events, 0};
        const int ready = poll(&state, 1, int(std::chrono::milliseconds(callInterval).count()));
        // poll also reports errors and hang-ups this way, so true does not mean success: the next
        // call on the socket tells what happened.
        if (ready > 0) return true;
        if ((ready < 0 && errno != EINTR) || Clock::now() >= end) return false;
    }
}

void EkSocketStream::Write(const void* bytes, int64_t count) {
    if (handle < 0) ThrowNetworkError(Translate(u"Could not write to socket stream."));
    const auto* const source = static_cast<const char*>(bytes);
    int64_t done = 0;
    while (done < count) {
        // The time limit starts anew for every piece, so a long transfer may take more than 30
        // seconds. A timeout counts as 0 sent, which fails without a look at errno. MSG_NOSIGNAL
        // makes a broken connection an error code where SIGPIPE could end the process.
        const ssize_t sent =
            Await(POLLOUT, silenceTime) ? send(handle, source + done, size_t(count - done), MSG_NOSIGNAL) : 0;
        if (sent > 0)
            done += sent;
        else if (sent == 0 || (errno != EAGAIN && errno != EINTR))
            ThrowNetworkError(done == 0 ? Translate(u"All data were not sent before target disconnected.")
                                        : Translate(u"Not all data have been sent."));
    }
}

// Runs only when the buffer is used up, since it drops what is in there. A recv of 0 is the
// orderly end by the other side and leaves interrupted false; silence and errors set it.
bool EkSocketStream::Receive() {
    if (!received) received = std::make_unique<char[]>(receiveSize);
    position = filled = 0;
    while (Await(POLLIN, silenceTime)) {
        const ssize_t count = recv(handle, received.get(), receiveSize, 0);
        filled = std::max<ssize_t>(count, 0);
        if (count >= 0) return count > 0;
        if (errno != EAGAIN && errno != EINTR) break;
    }
    interrupted = true;
    return false;
}

int64_t EkSocketStream::Read(void* buffer, int64_t count) {
    if (handle < 0) ThrowNetworkError(Translate(u"The network socket stream has not been initialized."));
    if (count <= 0) return 0;
    int64_t done = 0;
    while (done < count && (position < filled || Receive())) {
        const int64_t piece = std::min(count - done, filled - position);
        std::memcpy(static_cast<char*>(buffer) + done, received.get() + position, size_t(piece));
        position += piece;
        done += piece;
    }
    // If the other side closes after 17000 bytes, a Read of 20000 gives 17000 and the next one -1.
    return done > 0 ? done : -1;
}

// The first address in network byte order.
uint32_t EkTCPClient::Resolve(const EkString& host) {
    std::unique_ptr<LookUp, LookUp::Release> lookUp(new LookUp(host.ToUTF8()));
    if (in_addr address; inet_pton(AF_INET, lookUp->name.c_str(), &address) == 1) return address.s_addr;

    gaicb* requests[] = {&lookUp->request};
    if (!host.IsEmpty() && getaddrinfo_a(GAI_NOWAIT, requests, 1, nullptr) == 0) {
        const Clock::time_point end = Clock::now() + connectTime;
        const timespec interval{0, std::chrono::nanoseconds(callInterval).count()};
        // gai_suspend returns after 100 ms at the latest, so Tick gets its turn. If the callback
        // throws, Release still disposes of the look-up.
        while (gai_error(&lookUp->request) == EAI_INPROGRESS && Clock::now() < end) {
            Tick();
            gai_suspend(requests, 1, &interval);
        }
        if (gai_error(&lookUp->request) == 0)
            return reinterpret_cast<const sockaddr_in*>(lookUp->request.ar_result->ai_addr)->sin_addr.s_addr;
    }
    ThrowNetworkError(FormatText(Translate(u"Could not resolve network name \"{0}\"."), host));
}

void EkTCPClient::Connect(const EkString& host, uint16_t port) {
    // Comes first so that a failed look-up leaves the stream closed and not on the old server.
    Close();
    sockaddr_in server{};
    server.sin_family = AF_INET;
    server.sin_port = htons(port);
    server.sin_addr.s_addr = Resolve(host);

    handle = socket(AF_INET, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0);
    if (handle < 0) ThrowNetworkError(Translate(u"Could not create TCP socket."));
    // A non-blocking connect usually gives EINPROGRESS. Once the socket is writable, SO_ERROR
    // replaces failure by the outcome: 0 for a connection, otherwise a code such as ECONNREFUSED.
    int failure = connect(handle, reinterpret_cast<const sockaddr*>(&server), sizeof server) ? errno : 0;
    if (failure == EINPROGRESS || failure == EINTR) {
        socklen_t size = sizeof failure;
        if (!Await(POLLOUT, connectTime) || getsockopt(handle, SOL_SOCKET, SO_ERROR, &failure, &size) != 0)
            failure = ETIMEDOUT;
    }
    if (failure == 0) return;
    Close();
    char address[INET_ADDRSTRLEN];
    inet_ntop(AF_INET, &server.sin_addr, address, sizeof address);
    ThrowNetworkError(FormatText(
        Translate(u"Could not connect to a TCP server (host {0}, port {1}, code {2})."), address, port, -1));
}
