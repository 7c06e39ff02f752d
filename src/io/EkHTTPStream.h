#pragma once

#include "io/EkAttributeList.h"
#include "io/EkTCPClient.h"

#include <optional>
#include <string>

// Where a request goes.
struct EkNetworkAddress {
    EkString host, path;
    uint16_t port = 80;
};
// "http://host:port/path", of which only the host is needed. Any other service than HTTP throws "Service
// "https" is not implemented.": nothing leaves in clear that was meant to be encrypted.
EkNetworkAddress EkParseAddress(std::u16string_view text);

// One HTTP request. After Perform the stream itself is the reply's body:
//
//     EkHTTPStream http;
//     http.OpenGet(EkParseAddress(u"example.org/check.php"), {{u"cmd", u"check"}});
//     if (http.Perform(1)) version = http.ReadRequiredLine();
//
// A body that ends before its announced length throws when it is read.
class EkHTTPStream : public EkTCPClient {
  public:
    using Parameters = std::vector<EkAttribute>;

    using EkTCPClient::EkTCPClient;

    // Bytes of a reply. Reading beyond them throws.
    static constexpr int64_t shortReply = 65536;
    int64_t longestBody = 128 << 20;

    // Both connect. Names are plain words.
    void OpenGet(const EkNetworkAddress& address, const Parameters& parameters = {});
    void OpenPost(const EkNetworkAddress& address, const Parameters& parameters);
    // Sends the request and reads the header of the reply. False when the server did not accept it.
    // A form follows redirects on the same host only.
    bool Perform(int redirects);

    int GetStatus() const { return status; }
    // What the server says beside the status.
    const EkString& GetStatusText() const { return statusText; }
    // Throws when there is none.
    const EkString& GetHeader(std::u16string_view name) const;

    int64_t Read(void* buffer, int64_t count) override;
    // As announced; not every reply has a length.
    int64_t GetSize() override { return length ? *length : EkTCPClient::GetSize(); }

  private:
    void Open(const EkNetworkAddress& newAddress, bool isForm);
    void SendRequest();
    void ReadHeader();
    bool ReadHeaderLine(EkString& line);

    EkNetworkAddress address;
    EkString query;
    std::string form;
    bool isForm = false;

    int status = -1;
    EkString statusText;
    EkAttributeList headers;
    int headerSize = 0;
    std::optional<int64_t> length;
    int64_t bodyPosition = 0;
};
