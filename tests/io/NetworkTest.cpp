/*
 * Runs the HTTP client against a small Python server that lives as long as the test suite. The
 * server prints its port, from which the fixture makes the host that Page and Raw put in front of
 * their paths. Outcome performs one GET and folds body, refusal and exception message into one
 * string, so that whole tables of replies can be compared. The last test sends notes and presets
 * to the same server and reads back what arrived.
 */
#include "foundation/EkException.h"
#include "io/EkXMLItem.h"
#include "io/Hexadecimal.h"
#include "io/MakerServer.h"
#include "support/Texts.h"

#include <gtest/gtest.h>

#include <cstdio>
#include <span>
#include <string>
#include <string_view>

namespace {

class Network : public testing::Test {
  protected:
    static void SetUpTestSuite() {
        // With exec, Python takes the place of the shell that popen starts, so the pipe and pclose
        // deal with the server directly.
        server = popen("exec python3 '" PROJECT_FOLDER "/tests/io/server.py'", "r");
        int port = 0;
        // Waits until the port is printed, so no test connects before the server knows its own
        // port.
        ASSERT_TRUE(server && std::fscanf(server, "%d", &port) == 1);
        host = u"127.0.0.1:" + EkString::FromInteger(port);
    }
    static void TearDownTestSuite() { pclose(server); }

    // A page that answers with exactly these bytes.
    static EkNetworkAddress Raw(std::string_view reply) {
        // As hexadecimal digits, line ends and other awkward bytes of the reply survive in a path.
        // The folder in front is what relative redirects start from.
        return Page(u"/folder/raw=" +
                    BytesToHex({reinterpret_cast<const uint8_t*>(reply.data()), reply.size()}));
    }
    static EkNetworkAddress Page(std::u16string_view path) { return EkParseAddress(host + path); }

    static inline FILE* server = nullptr;
    static inline EkString host;
};

EkString operator+(const char16_t* a, const EkString& b) { return EkString(std::u16string_view(a)) + b; }

// The reply's body, or "not accepted", or the message of what was thrown.
EkString Outcome(const EkNetworkAddress& address, int redirects = 1) {
    try {
        EkHTTPStream http;
        http.OpenGet(address);
        return http.Perform(redirects) ? http.ReadAllAsText(false) : EkString(u"not accepted");
    } catch (const EkException& failure) {
        return failure.GetMessage();
    }
}

// Holds the separators of form data, a literal "%20" that must not be decoded, a line break, and
// characters below and above U+00FF.
constexpr EkString awkwardText = u"a&b=c+d %20\n\u00E9 \u20AC\nend";

} // namespace

TEST_F(Network, AddressesFallIntoParts) {
    const struct {
        EkString text, host, path;
        int port;
    } cases[] = {
        {u"http://example.org:8080/a/b.php", u"example.org", u"/a/b.php", 8080},
        {u"HTTP://example.org", u"example.org", u"/", 80},
        {u"example.org:0/x", u"example.org", u"/x", 80},
        {u"example.org/x?to=https://other.org/", u"example.org", u"/x?to=https://other.org/", 80},
        {u"example.org?x", u"example.org", u"/?x", 80},
    };
    for (const auto& [text, host, path, port] : cases) {
        const EkNetworkAddress address = EkParseAddress(text);
        EXPECT_EQ(address.host, host);
        EXPECT_EQ(address.path, path);
        EXPECT_EQ(address.port, port);
    }
    EXPECT_THROW(EkParseAddress(u"https://example.org/"), EkException);
}

TEST_F(Network, ParametersArrive) {
    EkHTTPStream http;
    http.OpenGet(Page(u"/a b"), {{u"cmd", u"check"}, {u"product", u"Two words"}});
    EXPECT_TRUE(http.Perform(0));
    // The body is the request line that the server received, without a line end: 49 characters, as
    // compared below.
    EXPECT_EQ(http.GetSize(), 49);
    EXPECT_EQ(http.ReadRequiredLine(), u"GET /a%20b?cmd=check&product=Two%20words HTTP/1.0");
    // The same stream is opened again for a second request.
    http.OpenPost(Page(u"/form"), {{u"email", u""}, {u"text", awkwardText}});
    EXPECT_TRUE(http.Perform(0));
    EXPECT_EQ(http.ReadAllAsText(false), awkwardText);
}

TEST_F(Network, RepliesAreCheckedAsTheyAreRead) {
    const struct {
        std::string reply;
        EkString outcome;
    } cases[] = {
        {"HTTP/1.1 200 OK\r\nCONTENT-LENGTH : 4\r\n\r\nbody, and more", u"body"},
        {"HTTP/1.0 200 OK\n\nuntil the end", u"until the end"},
        {"HTTP/1.0 200 OK\r\nContent-Length: 9\r\n\r\ncut", u"Could not read required data from stream."},
        {"HTTP/1.0 404 Not Found\r\n\r\n", u"not accepted"},
        {"", u"Invalid HTTP reply header."},
        {"SSH-2.0\r\n", u"Invalid HTTP reply header line."},
        {"HTTP/1.0 200 OK\r\nno colon\r\n\r\n", u"EkHTTPStream invalid HTTP reply header line."},
        {"HTTP/1.0 200 OK\r\nServer: x\r\n", u"EkHTTPStream reading HTTP reply header."},
        {"HTTP/1.0 200 OK\r\nX: " + std::string(20000, 'x'), u"EkHTTPStream reading HTTP reply header."},
        {"HTTP/1.0 302 Found\r\n\r\n", u"Requested HTTP header not found."},
    };
    // Only the start of the reply is shown on failure, because one of them has a header line of
    // 20000 characters.
    for (const auto& [reply, outcome] : cases) EXPECT_EQ(Outcome(Raw(reply)), outcome) << reply.substr(0, 80);
}

TEST_F(Network, RedirectsAreFollowed) {
    const EkAttribute cases[] = {
        {u"/x", u"GET /x HTTP/1.0"},
        {u"x", u"GET /folder/x HTTP/1.0"},
        {u"../a/./b/..?q=http://y#end", u"GET /a/?q=http://y HTTP/1.0"},
        {u"//" + host + u"/\u00FC", u"GET /%C3%BC HTTP/1.0"},
        {u"http://" + host, u"GET / HTTP/1.0"},
        {u"https://" + host, u"Service \"https\" is not implemented."},
    };
    for (const auto& [location, outcome] : cases) {
        const EkNetworkAddress page =
            Raw("HTTP/1.1 302 Found\r\nLocation: " + location.ToUTF8() + "\r\n\r\n");
        EXPECT_EQ(Outcome(page), outcome);
        // With no redirects left the location is not even looked at: the https case gives a plain
        // refusal instead of its exception.
        EXPECT_EQ(Outcome(page, 0), u"not accepted");
    }
}

TEST_F(Network, FormsStayOnTheirHost) {
    // Includes the colon, as in ":8080", so it can be put behind another name.
    const EkString port = host.Substring(host.FindChar(u':'));
    // Both names lead to the same server, so only the comparison of names can tell them apart. On
    // the same host the form is posted again and its text comes back; for the other name nothing
    // is sent on.
    for (const EkString& target : {host, u"localhost" + port}) {
        const bool accepted = target == host;
        EkHTTPStream http;
        http.OpenPost(Raw("HTTP/1.1 302 Found\r\nLocation: http://" + target.ToUTF8() + "/form\r\n\r\n"),
                      {{u"text", awkwardText}});
        EXPECT_EQ(http.Perform(1), accepted);
        EXPECT_EQ(http.ReadAllAsText(false), accepted ? awkwardText : u"");
    }
}

TEST_F(Network, WaitingCanBeCancelled) {
    int calls = 0;
    EkHTTPStream http([&] {
        // The exception passes from the callback through Perform to the caller. A count of exactly
        // 3 shows that waiting ends there and the callback is not called again.
        if (++calls == 3) throw EkException(u"Cancelled");
    });
    http.OpenGet(Page(u"/silent"));
    EXPECT_THROW(http.Perform(0), EkException);
    EXPECT_EQ(calls, 3);
}

TEST_F(Network, ConnectionsFailByException) {
    const EkAttribute cases[] = {
        {u"127.0.0.1:1", u"Could not connect to a TCP server (host 127.0.0.1, port 1, code -1)."},
        {u"", u"Could not resolve network name \"\"."},
    };
    for (const auto& [address, message] : cases) EXPECT_EQ(Outcome(EkParseAddress(address)), message);

    EkHTTPStream http; // the server closes before everything was sent
    // Large enough that the client is still sending when the connection closes. On POSIX, writing
    // then raises a signal that would end the test program unless it is suppressed.
    http.OpenPost(Page(u"/deaf"), {{u"text", EkString(std::u16string(10'000'000, u'x'))}});
    EXPECT_THROW(http.Perform(0), EkException);
}

TEST_F(Network, Submissions) {
    // Has to come before the next line, because the server settings are shared by the whole
    // program and keep what is assigned.
    EXPECT_THROW(SendNote(u"SUBJECT", u"A note", u""), EkException); // no server
    GetMakerServer() = {host, {}, 1000};
    SendNote(u"SUBJECT", awkwardText, u"\u00E9@b.c");
    EXPECT_EQ(Outcome(Page(u"/submission")), u"\u00E9@b.c\n" + awkwardText + u"\nSUBJECT");

    SendPreset(u"SUBJECT", EkXMLItem(u"preset"), u"name.xml", {.name = u"Somebody", .email = u"a@b.c"});
    // The preset has to arrive as the very bytes that WriteToText gives; the server shows them as
    // hexadecimal digits.
    const std::string document = EkXMLItem(u"preset").WriteToText();
    const std::span bytes(reinterpret_cast<const uint8_t*>(document.data()), document.size());
    EXPECT_EQ(Outcome(Page(u"/submission")),
              u"a@b.c\nTESTING PRESET\nName: Somebody\nE-mail: a@b.c\n\nSUBJECT\nname.xml\n" +
                  BytesToHex(bytes));

    // The factor enters the hash sent along, so the server refuses the note and its reply becomes
    // the exception's message.
    GetMakerServer().submissionFactor = 7;
    try {
        SendNote(u"SUBJECT", u"A note", u"");
        FAIL();
    } catch (const EkException& refused) {
        EXPECT_EQ(refused.GetMessage(), u"Wrong hash");
    }
}
