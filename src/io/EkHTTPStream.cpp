/*
 * Speaks HTTP/1.0 over a TCP connection and offers the body of the reply as a stream. An open call
 * stores the address and the encoded parameters and connects; Perform then sends the request,
 * reads the header and repeats both at the new address while redirects are left. The header yields
 * the announced length, if there is one, by which Read tells a complete body from one cut short.
 * The order is therefore open, Perform, Read.
 */
#include "io/EkHTTPStream.h"

#include "foundation/EkFormatter.h"
#include "io/URLEncoding.h"

#include <algorithm>

namespace {

// For the status line and all fields of one reply together, as headerSize runs on from line to
// line.
constexpr int longestHeader = 65536;

[[noreturn]] void ThrowHTTPError(const EkString& text) {
    throw EkException(Translate(text), EkException::HTTP);
}

bool IsSchemeCharacter(char16_t c) {
    return (c >= u'a' && c <= u'z') || (c >= u'A' && c <= u'Z') || (c >= u'0' && c <= u'9') || c == u'+' ||
           c == u'-' || c == u'.';
}

// How long "scheme:" is at the start of an address; 0 when there is none.
size_t SchemeLength(std::u16string_view text) {
    const size_t colon = text.find(u"://");
    const bool isScheme =
        colon != text.npos && std::all_of(text.begin(), text.begin() + colon, IsSchemeCharacter);
    return isScheme ? colon + 1 : 0;
}

// "a/./b/../c" as "a/c"; the path begins with '/'.
EkString RemoveDots(std::u16string_view path) {
    EkString result;
    while (!path.empty()) {
        // A part keeps its leading '/', hence the search from 1. "/a/./b/../c" grows as "/a",
        // "/a", "/a/b", "/a", "/a/c". A dot part at the very end leaves a '/', so "/a/b/.."
        // becomes "/a/".
        const size_t end = std::min(path.find(u'/', 1), path.size());
        const std::u16string_view part = path.substr(0, end);
        path.remove_prefix(end);
        if (part == u"/..") result = result.Substring(0, std::max(result.FindCharReverse(u'/'), 0));
        if (part != u"/.." && part != u"/.")
            result += part;
        else if (path.empty())
            result += u'/';
    }
    return result;
}

// What a redirect means when it stands in a reply from `from`.
EkNetworkAddress ResolveLocation(const EkNetworkAddress& from, const EkString& location) {
    std::u16string_view text = location;
    text = text.substr(0, text.find(u'#'));
    if (SchemeLength(text) > 0) return EkParseAddress(text);
    if (text.starts_with(u"//")) return EkParseAddress(text.substr(2));

    const std::u16string_view current = from.path.View().substr(0, from.path.View().find(u'?'));
    // The query is set aside, so that dots and slashes in it are not taken for parts of the path.
    const size_t pathEnd = std::min(text.find(u'?'), text.size());
    EkString path(text.substr(0, pathEnd));
    if (path.IsEmpty())
        path = EkString(current);
    else if (path[0] != u'/')
        path = EkString(current.substr(0, current.rfind(u'/') + 1)) + path;
    // From "/a/b?x", the location "../c?y=1" gives "/a/../c", then "/c", and at last "/c?y=1" on
    // the same host and port.
    return {from.host, RemoveDots(path) + text.substr(pathEnd), from.port};
}

} // namespace

EkNetworkAddress EkParseAddress(std::u16string_view text) {
    if (const size_t scheme = SchemeLength(text)) {
        if (CompareTextNoCase(text.substr(0, scheme), u"http:") != 0)
            ThrowNotImplemented(text.substr(0, scheme - 1));
        // The length includes the colon, so two more characters take away the "//".
        text.remove_prefix(scheme + 2);
    }
    const size_t hostEnd = std::min(text.find_first_of(u"/?"), text.size());
    const std::u16string_view host = text.substr(0, hostEnd);
    EkNetworkAddress address;
    address.path = EkString(text.substr(hostEnd));
    // "host" gets the path "/" and "host?x=1" gets "/?x=1": a request line needs a path that
    // begins with '/'.
    if (!address.path.View().starts_with(u'/')) address.path.Insert(0, u"/");
    const size_t colon = std::min(host.find(u':'), host.size());
    address.host = EkString(host.substr(0, colon));
    const int64_t port = colon < host.size() ? TextToInteger(host.substr(colon + 1)) : 0;
    // Zero and numbers out of range leave the default of 80.
    if (port > 0 && port < 65536) address.port = uint16_t(port);
    return address;
}

// Empties what an earlier request left, so that one object can serve several. The status stays -1
// until a reply has been read.
void EkHTTPStream::Open(const EkNetworkAddress& newAddress, bool postsForm) {
    status = -1;
    isForm = postsForm;
    query.Clear();
    form.clear();
    address = newAddress;
    Connect(address.host, address.port);
}

void EkHTTPStream::OpenGet(const EkNetworkAddress& newAddress, const Parameters& parameters) {
    Open(newAddress, false);
    for (const auto& [name, value] : parameters) {
        if (!query.IsEmpty()) query += u'&';
        query += name + u"=" + EkURLEncodeValue(value);
    }
}

void EkHTTPStream::OpenPost(const EkNetworkAddress& newAddress, const Parameters& parameters) {
    Open(newAddress, true);
    for (const auto& [name, value] : parameters) {
        if (!form.empty()) form += '&';
        // Kept as UTF-8 bytes, because SendRequest announces form.size() as the Content-Length.
        form += (name + u"=" + EkURLEncodeValue(UTF8AsCharacters(value))).ToUTF8();
    }
}

void EkHTTPStream::SendRequest() {
    EkString path = EkURLEncodePath(UTF8AsCharacters(address.path));
    if (!query.IsEmpty()) path += u"?" + query;
    std::string request =
        isForm ? FormatText(u"POST {0} HTTP/1.0\r\nContent-Type: application/x-www-form-urlencoded\r\n"
                            u"Content-Length: {1}\r\n",
                            path, form.size())
                     .ToUTF8()
               : FormatText(u"GET {0} HTTP/1.0\r\n", path).ToUTF8();
    // With HTTP/1.0 and "Close" the server ends the body by closing the connection, which is how
    // Read finds the end of a reply without a length. The empty line ends the header; for a GET
    // the form added after it is empty.
    request += FormatText(u"Host: {0}:{1}\r\nConnection: Close\r\n\r\n", address.host, address.port).ToUTF8();
    request += form;
    Write(request.data(), int64_t(request.size()));
}

// False when the connection ended, or when the header has become too long.
bool EkHTTPStream::ReadHeaderLine(EkString& line) {
    std::string bytes;
    // Byte by byte, so that nothing of the body is consumed with the header. The base class is
    // called by name because this class's own Read counts body bytes.
    for (char byte; headerSize < longestHeader && EkTCPClient::Read(&byte, 1) == 1; ++headerSize) {
        if (byte == '\n') {
            line = EkString::FromUTF8(bytes);
            return true;
        }
        if (byte != '\r') bytes += byte;
    }
    return false;
}

void EkHTTPStream::ReadHeader() {
    // Runs once per redirect too: the length and the fields of the reply before must not apply to
    // this one.
    headerSize = 0;
    bodyPosition = 0;
    length.reset();
    headers.Clear();

    EkString line;
    if (!ReadHeaderLine(line)) ThrowHTTPError(u"Invalid HTTP reply header.");
    const int blank = line.FindChar(u' ');
    if (blank < 0) ThrowHTTPError(u"Invalid HTTP reply header line.");
    // In "HTTP/1.0 200 OK" the blank is at 8, the status is read from 9 to 11, and the rest is
    // trimmed to "OK".
    status = int(TextToInteger(line.Substring(blank + 1, 3)));
    statusText = line.Substring(blank + 4);
    statusText.Trim();

    while (ReadHeaderLine(line)) {
        if (line.IsEmpty()) return;
        const int colon = line.FindChar(u':');
        if (colon < 0) ThrowHTTPError(u"EkHTTPStream invalid HTTP reply header line.");
        EkString name = line.Substring(0, colon), value = line.Substring(colon + 1);
        name.Trim();
        value.Trim();
        // At most 18 digits, which fit into 64 bits. With any other value the length stays unknown
        // and the body lasts until the connection ends.
        const bool isNumber = !value.IsEmpty() && value.IsDigits() && value.GetLength() < 19;
        if (isNumber && CompareTextNoCase(name, u"Content-length") == 0) length = TextToInteger(value);
        headers.Set(name, std::move(value));
    }
    ThrowHTTPError(u"EkHTTPStream reading HTTP reply header.");
}

bool EkHTTPStream::Perform(int redirects) {
    for (;; --redirects) {
        SendRequest();
        ReadHeader();
        // Perform(1) follows one redirect; a second one ends here with false, and its status and
        // fields can still be read.
        if (redirects < 1 || status / 100 != 3) return status / 100 == 2;
        EkNetworkAddress next = ResolveLocation(address, GetHeader(u"Location"));
        if (isForm && CompareTextNoCase(next.host, address.host) != 0) return false;
        address = std::move(next);
        // The new location carries its own query, so the parameters of OpenGet are not sent again.
        // A form is.
        query.Clear();
        Connect(address.host, address.port);
    }
}

const EkString& EkHTTPStream::GetHeader(std::u16string_view name) const {
    const EkString* const value = headers.Find(name);
    if (!value) ThrowHTTPError(u"Requested HTTP header not found.");
    return *value;
}

int64_t EkHTTPStream::Read(void* buffer, int64_t count) {
    // An unknown length equals no position, so this recognizes the end only of an announced body.
    if (length == bodyPosition || count <= 0) return 0;
    const int64_t wanted =
        std::min(count, std::min(length.value_or(longestBody), longestBody) - bodyPosition);
    // The limit is used up and more is asked for: with longestBody at 65536 and 100000 bytes
    // announced, the first 65536 can be read and the next call throws.
    if (wanted <= 0) ThrowReadError();
    const int64_t done = std::max<int64_t>(EkTCPClient::Read(buffer, wanted), 0);
    // Fewer bytes than wanted mean that the connection has ended. Without a length that is the
    // regular end, unless the reading was interrupted.
    if (done < wanted && (length || WasInterrupted())) ThrowReadError();
    bodyPosition += done;
    return done;
}
