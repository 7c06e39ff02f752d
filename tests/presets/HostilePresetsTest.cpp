/*
 * Feeds damaged preset documents to the three ways by which they come in: the store's own file, an
 * imported folder and the reply of the exchange server. Each round damages a good document anew
 * and makes its calls through a HostileTrial, whose Try tells whether they went through. A refusal
 * is accepted; what counts is that the presets the user had are still there and that a failed
 * change leaves the file as it was. A thread on a local port plays the server, and the exchange is
 * pointed at it for as long as that object lives.
 */
#include "io/EkFile.h"
#include "io/EkMemoryStream.h"
#include "io/Hexadecimal.h"
#include "io/MakerServer.h"
#include "presets/EkPresetManager.h"
#include "presets/PresetElements.h"
#include "presets/PresetExchange.h"
#include "support/Folders.h"
#include "support/HostileTrial.h"
#include "support/Mutations.h"
#include "support/StubWindowSystem.h"

#include <arpa/inet.h>
#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

#include <mutex>
#include <thread>

namespace {

struct Word : PresetOwner {
    void SavePreset(EkXMLItem& preset) override { preset.SetAttribute(u"word", word); }
    void LoadPreset(EkXMLItem& preset) override { word = preset.GetRequiredAttribute(u"word"); }
    EkString word;
};

// Gives each caller the same reply, whatever it says.
class ReplyingServer {
  public:
    // The port is left at 0, so the system picks a free one and getsockname tells which. The
    // thread starts last, when the socket listens and the other members are ready.
    ReplyingServer() : listener(socket(AF_INET, SOCK_STREAM, 0)) {
        sockaddr_in address{};
        address.sin_family = AF_INET;
        address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        socklen_t size = sizeof address;
        EXPECT_EQ(bind(listener, reinterpret_cast<sockaddr*>(&address), size), 0);
        listen(listener, 16);
        getsockname(listener, reinterpret_cast<sockaddr*>(&address), &size);
        GetMakerServer().host = u"127.0.0.1:" + EkString::FromInteger(ntohs(address.sin_port));
        thread = std::thread([this] { Serve(); });
    }
    // shutdown makes the waiting accept fail, which ends Serve. The listener is closed only after
    // the join, since its number could otherwise be given to another file while the thread still
    // uses it.
    ~ReplyingServer() {
        GetMakerServer().host.Clear();
        shutdown(listener, SHUT_RDWR);
        thread.join();
        close(listener);
    }
    void SetReply(std::string newReply) {
        const std::scoped_lock lock(mutex);
        reply = std::move(newReply);
    }

  private:
    // Serves one caller at a time until accept fails. The request is read to its end first,
    // because closing a connection with unread bytes can reset it and lose the reply. Closing is
    // also what tells the caller that the reply is over, as the test's header gives no length.
    void Serve() {
        for (int caller; (caller = accept(listener, nullptr, nullptr)) >= 0; close(caller)) {
            std::string request;
            char piece[4096];
            // Whole once the blank line has come and, if a length is given, that many bytes after
            // it. The digits begin 16 characters after the start of the field. With the blank line
            // at 100 and a length of 20, 100 + 4 + 20 = 124 bytes are needed.
            const auto isWhole = [&] {
                const size_t length = request.find("Content-Length: "), body = request.find("\r\n\r\n");
                return body != request.npos &&
                       (length == request.npos ||
                        request.size() >= body + 4 + std::stoul(request.substr(length + 16)));
            };
            for (ssize_t count; !isWhole() && (count = recv(caller, piece, sizeof piece, 0)) > 0;)
                request.append(piece, size_t(count));
            const std::scoped_lock lock(mutex);
            // Without MSG_NOSIGNAL, a caller that has already gone would end the whole test
            // program with SIGPIPE. The lock is held so that SetReply can't change the text while
            // it is being sent.
            send(caller, reply.data(), reply.size(), MSG_NOSIGNAL);
        }
    }

    const int listener;
    std::mutex mutex;
    std::string reply;
    std::thread thread;
};

struct HostilePresets : testing::Test {
    // Packs only the second item, folder F, so that the document to be damaged holds both packed
    // and plain presets.
    HostilePresets() {
        EkFile::CreatePath(EkFile::GetDirectoryPart(path));
        EkXMLItem store;
        store.LoadFromText(good);
        CompressPresets(*store.GetItems()[1]);
        good = store.WriteToText();
    }
    ~HostilePresets() override {
        for (const EkString& file : {path, path + u".damaged"})
            if (EkFile::Exists(file)) EkFile::Delete(file);
    }
    // After the manager and its window.
    static void TearDownTestSuite() { EkWindows::Get().Close(); }

    std::string Damage(int number) {
        return number % 2 ? mutations.DamageBytes(good) : mutations.DamageDocument(good);
    }
    static std::string GetNames(const EkXMLItem& store) {
        std::string names;
        for (const EkXMLItem* const preset : CollectPresetElements(store))
            names += preset->GetAttributeOrDefault(u"name").ToUTF8() + "\n";
        return names;
    }

    // The order of these members matters: the window system opens before the manager, the manager
    // needs the owner, and the path is read from the manager.
    StubWindowSystem& user = StubWindowSystem::Open();
    Word owner;
    EkPresetManager manager{owner, u"Hostile"};
    const EkString path = manager.store.GetPath();
    std::string good =
        "<x ExchangeIndex=\"5\" LastOnlineExchange=\"2024-03-04 10:11:12\"><preset name=\"one\" word=\"1\"/>"
        "<Directory Name=\"F\"><preset name=\"two\" word=\"2\"/><preset name=\"three\" word=\"3\"/>"
        "<Directory Name=\"G\"><preset name=\"four\" word=\"4\" ExchangeIndex=\"3\"/></Directory></Directory>"
        "<Directory Name=\"Randomizer\"><preset name=\"a\" word=\"a\"><inner v=\"1\"/></preset>"
        "<preset name=\"b\" word=\"b\"><inner v=\"2\"/></preset></Directory></x>";
    Mutations mutations{1};
};

} // namespace

// Whatever stands in the store: it can be used, and saving another preset loses nothing of it.
TEST_F(HostilePresets, Stores) {
    EkWindow editor(nullptr, {}, u"Editor");
    editor.Show();
    HostileTrial trial;
    for (int i = 0; i < GetMutationCount(30); ++i) {
        const std::string damaged = Damage(i);
        WriteFile(path.ToUTF8(), damaged);
        std::string names;
        // Read before the other calls, so the count compared at the end also shows that loading,
        // stepping, mixing and the window added or lost nothing.
        const bool isTaken = trial.Try([&] { names = GetNames(manager.store.Read()); });
        // The good document holds six presets, so index 6 is one past its end.
        trial.Try([&] { manager.LoadPresetByIndex(i % 7); });
        trial.Try([&] { manager.Randomize(); });
        trial.Try([&] { IsPresetExchangeDue(manager.store, 7); });
        trial.Try([&] {
            manager.Step(1);
            manager.SmartRandom();
            manager.ShowPresetWindow(editor);
            user.Pass(10);
            // Only the editor stays for the next round; the other windows would pile up.
            for (const auto& window : EkWindows::Get().GetWindows())
                if (window != &editor) window->CloseWindow(0);
            user.Pass(10);
        });
        const auto save = [](EkXMLItem& root) {
            root.AppendSubItem(u"preset").SetAttribute(u"name", u"new");
            return true;
        };
        EkString kept;
        // When even saving fails, the file must still be what it was, byte for byte.
        if (!trial.Try([&] { kept = manager.store.Edit(save); })) {
            EXPECT_EQ(ReadFile(path.ToUTF8()), damaged) << "number " << i;
            continue;
        }
        const std::string now = GetNames(manager.store.Read());
        if (isTaken) {
            // Lines: control characters, which documents can't hold, vanish from names.
            EXPECT_EQ(std::ranges::count(now, '\n'), std::ranges::count(names, '\n') + 1) << "number " << i;
        } else {
            // Saving has begun a new store here, and Edit returned the path under which the
            // unreadable one was kept.
            EXPECT_EQ(ReadFile(kept.ToUTF8()), damaged) << "number " << i;
            EkFile::Delete(kept);
        }
    }
}

TEST_F(HostilePresets, ImportedFolders) {
    const TemporaryFolder folder;
    const std::string file = (folder.path() / "folder.ekpresets").string();
    HostileTrial trial;
    for (int i = 0; i < GetMutationCount(30); ++i) {
        WriteFile(path.ToUTF8(), good);
        WriteFile(file, Damage(i));
        // The file is parsed before the edit begins, so an unreadable one doesn't get as far as
        // the store. Should the copying fail, folder F has been emptied only in memory.
        const bool isTaken = trial.Try([&] {
            EkXMLItem imported;
            imported.LoadFromFile(EkFile::FromNative(file));
            manager.store.Edit([&](EkXMLItem& root) {
                EkXMLItem& into = *root.GetItems()[1];
                into.ClearItems();
                into.CopyItemsFrom(imported);
                return true;
            });
        });
        EXPECT_TRUE(isTaken || ReadFile(path.ToUTF8()) == good) << "number " << i;
        // "one" stands outside the replaced folder, so it must come first whether or not the
        // import was taken.
        EXPECT_EQ(GetNames(manager.store.Read()).substr(0, 4), "one\n") << "number " << i;
        trial.Try([&] { manager.LoadPresetByIndex(i % 7); });
    }
}

TEST_F(HostilePresets, RepliesOfTheServer) {
    ReplyingServer server;
    EkXMLItem offer;
    offer.LoadFromText(good);
    EkMemoryStream packed;
    offer.SaveCompressed(packed);
    const std::string header = "HTTP/1.1 200 OK\r\nContent-Type: text/html\r\n\r\n",
                      reply = header + BytesToHex(packed.GetBytes()).ToUTF8();
    // The server offers a preset "two" in folder F as well, with another word. The word "mine"
    // shows that the user's own has not been replaced.
    const std::string own =
        "<x><preset name=\"mine\" ExchangeIndex=\"0\"/><Directory Name=\"F\"><preset name=\"two\" "
        "word=\"mine\" ExchangeIndex=\"0\"/></Directory></x>";
    HostileTrial trial;
    for (int i = 0; i < GetMutationCount(30); ++i) {
        WriteFile(path.ToUTF8(), own);
        // Each third reply is damaged as sent, with its header and hex digits. The others are
        // damaged before they are turned into hex, so that the digits decode and the damage
        // reaches the parser behind them.
        if (i % 3 == 0) {
            server.SetReply(mutations.DamageBytes(reply));
        } else {
            const std::string document = Damage(i);
            EkMemoryStream bytes;
            bytes.Write(document.data(), int64_t(document.size()));
            server.SetReply(header + BytesToHex(bytes.GetBytes()).ToUTF8());
        }
        trial.Try([&] { RunOnlinePresetExchange(manager.store, u"Hostile"); });
        const EkXMLItem store = manager.store.Read();
        const auto presets = CollectPresetElements(store);
        EXPECT_EQ(presets[0]->GetAttributeOrDefault(u"name"), u"mine") << "number " << i;
        const EkXMLItem* const two = store.FindSubItem(u"Directory")->FindSubItem(u"preset");
        EXPECT_EQ(ReadPresetContent(*two).GetAttributeOrDefault(u"word"), u"mine") << "number " << i;
    }
    // If all replies were refused, the checks above would say nothing about merging.
    EXPECT_GT(trial.taken, 0);
}
