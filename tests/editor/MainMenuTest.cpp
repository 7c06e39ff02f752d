/*
 * Chooses commands from the main menu that talk to a server, and plays that server on this
 * machine. A thread answers the requests with prepared replies while the test waits for the dialog
 * that tells the outcome. The program finds the server through the host name that the fake one
 * sets and clears again, so one must exist before a command is chosen.
 */
#include "LimiterEditor.h"
#include "controls/EkEdit.h"
#include "io/MakerServer.h"

#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

#include <thread>

namespace {

// Answers one request after another with what it is given, and keeps what was asked.
class Server {
  public:
    explicit Server(std::vector<std::string> replies) {
        // Port 0 lets the system pick a free one, and getsockname then tells which it was.
        sockaddr_in address{
            .sin_family = AF_INET, .sin_port = 0, .sin_addr = {htonl(INADDR_LOOPBACK)}, .sin_zero = {}};
        socklen_t size = sizeof address;
        // These calls return 0 when they succeed, so the chain stops at the first that fails.
        if (bind(listener, reinterpret_cast<sockaddr*>(&address), size) || listen(listener, 4) ||
            getsockname(listener, reinterpret_cast<sockaddr*>(&address), &size))
            throw EkException(u"No server.");
        // The socket listens already, so a request that comes before the thread accepts it just
        // waits in the queue.
        GetMakerServer().host = u"127.0.0.1:" + EkString::FromInteger(ntohs(address.sin_port));
        thread = std::thread([this, replies = std::move(replies)] {
            for (const std::string& reply : replies) {
                const int client = accept(listener, nullptr, nullptr);
                // Reached when the server is ended before all its replies were asked for.
                if (client < 0) return;
                Answer(client, reply);
                close(client);
            }
        });
    }
    ~Server() {
        // Wakes a thread that still waits in accept, without which join would never return. The
        // socket is closed after that, so that the thread can't use a number that has been given
        // away.
        shutdown(listener, SHUT_RDWR);
        thread.join();
        close(listener);
        GetMakerServer().host.Clear();
    }
    std::vector<std::string> requests; // after it has ended, or when the reply has arrived

  private:
    void Answer(int client, const std::string& reply) {
        std::string request;
        char bytes[4096];
        const auto isWhole = [&] {
            const size_t head = request.find("\r\n\r\n"), length = request.find("Content-Length: ");
            if (head == request.npos) return false;
            // Without a length the request ends with its head. Otherwise the body is counted from
            // behind the blank line, 4 bytes long: with a head of 100 bytes and a length of 20 it
            // takes 124. The 16 skips the name of the header.
            return length == request.npos ||
                   request.size() - head - 4 >= size_t(std::atoi(request.c_str() + length + 16));
        };
        while (!isWhole()) {
            const ssize_t count = read(client, bytes, sizeof bytes);
            if (count <= 0) break;
            request.append(bytes, size_t(count));
        }
        // Kept before the reply is written, so a test that has seen the reply finds the request
        // here.
        requests.push_back(request);
        if (write(client, reply.data(), reply.size()) < 0) return;
        // Tells the client that nothing more comes. An empty reply is thus a connection that ends
        // without a word.
        shutdown(client, SHUT_WR);
    }

    const int listener = socket(AF_INET, SOCK_STREAM, 0);
    std::thread thread;
};

std::string MakeReply(const std::string& body, const std::string& status = "200 OK") {
    return "HTTP/1.0 " + status + "\r\nContent-Length: " + std::to_string(body.size()) + "\r\n\r\n" + body;
}

struct MainMenuTest : LimiterEditor {
    // Values of menu items, not rows.
    static constexpr int contactSupport = 11, checkForUpdates = 15;

    void Choose(int command) {
        ClickCaption(*editor, u"settings");
        user.Pass(10);
        ChooseValue(command);
    }
    // What the dialog says that comes after the work is done.
    EkString GetMessage() {
        // The answer comes from another thread in real time, so the stub's clock alone won't bring
        // it. After 1000 rounds of at least 5 ms the result is an empty text, which fails the
        // comparison.
        for (int i = 0; i < 1000; ++i) {
            user.Pass(100);
            if (auto* const info = Find<EkControlContent>(GetTopWindow(), u"Info"))
                if (Find(GetTopWindow(), u"Button0")) return info->GetContent()->GetText();
            std::this_thread::sleep_for(std::chrono::milliseconds(5));
        }
        return {};
    }
    void CloseTop() {
        GetTopWindow().Close();
        user.Pass(10);
    }
};

} // namespace

// The version in use counts 7.10 as nothing new and 7.20 as newer. The OK may be in small letters,
// tags in a version are shown as they came, and 10000 digits are cut to 32. An OK without a
// version is a failure, but a page without OK means no update.
TEST_F(MainMenuTest, UnderstandsTheUpdateServer) {
    const EkString none = u"No new updates have been found.",
                   failed = u"Couldn't connect to Harvonel server. Please check your internet "
                            u"connection.";
    const auto offer = [](std::u16string_view name) {
        return u"There is a newer version " + EkString(name) +
               u" available. Would you like to proceed to the download page?";
    };
    const std::pair<std::string, EkString> cases[] = {
        {MakeReply("OK\n7.10\n"), none},
        {MakeReply("ok\r\n7.20\r\n"), offer(u"7.20")},
        {MakeReply("OK\n<b>7.20</b>\n"), offer(u"<b>7.20</b>")},
        {MakeReply("OK\n" + std::string(10000, '7') + "\n"), offer(std::u16string(32, u'7'))},
        {MakeReply("OK\n7.20\n", "500 Internal Server Error"), failed},
        {MakeReply("<html>Hello</html>\n"), none},
        {MakeReply("OK\n"), failed},
        {"", failed},
    };
    for (const auto& [reply, message] : cases) {
        // Each case has its own server, which is gone before the next one sets the host again.
        Server server({reply});
        Choose(checkForUpdates);
        // One reply has over 10000 characters, so just its beginning is printed.
        EXPECT_EQ(GetMessage(), message) << reply.substr(0, 100);
        CloseTop();
    }
}

TEST_F(MainMenuTest, ANoteThatDidNotArriveIsStillThere) {
    // A body with text is shown as the reason for a refusal, an empty one means success.
    Server server({MakeReply("Full"), MakeReply("")});
    Choose(contactSupport);
    // Accents, a line break and signs that mean something in markup or in an encoded form have to
    // survive the way back into the field.
    const EkString note = u"Ça marche? <b> & 50%\nž", address = u"somebody@somewhere";
    Get<EkEdit>(GetTopWindow(), u"text").SetText(note);
    Get<EkEdit>(GetTopWindow(), u"email").SetText(address);
    GetTopWindow().CloseWindow(1);
    EXPECT_EQ(GetMessage(), u"Full");
    CloseTop();
    // The refusal leads back to the form, which must hold both entries again.
    ASSERT_TRUE(Find(GetTopWindow(), u"text"));
    EXPECT_EQ(Get<EkEdit>(GetTopWindow(), u"text").GetText(), note);
    EXPECT_EQ(Get<EkEdit>(GetTopWindow(), u"email").GetText(), address);
    GetTopWindow().CloseWindow(1);
    EXPECT_EQ(GetMessage(), u"Your note has successfully been posted.");
    ASSERT_EQ(server.requests.size(), 2u);
    // Nothing was lost or encoded twice in between, so the second attempt sends the same bytes.
    EXPECT_EQ(server.requests[0], server.requests[1]);
}
