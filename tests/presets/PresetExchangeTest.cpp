/*
 * Runs the online preset exchange against a local server, a script started once for these tests,
 * and checks what is sent, what is added and how presets are marked afterwards. Write fills the
 * store, Marks lists its presets with their ExchangeIndex, and Sent asks the server what it was
 * last given. The exchange reports its steps to a callback, through which one test saves in the
 * middle and another cancels. The last test lets the preset window start the exchange instead.
 */
#include "presets/PresetExchange.h"

#include "controls/lists/EkListBox.h"
#include "foundation/EkException.h"
#include "io/EkFile.h"
#include "io/EkHTTPStream.h"
#include "io/MakerServer.h"
#include "presets/EkPresetManager.h"
#include "presets/PresetElements.h"
#include "presets/PresetStore.h"
#include "support/Becomes.h"
#include "support/StubWindowSystem.h"

#include <gtest/gtest.h>

#include <cstdio>

namespace {

struct PresetExchange : testing::Test {
    static void SetUpTestSuite() {
        // exec puts the script in the place of the shell, so pclose waits for the server itself.
        // Reading the port blocks until the script has printed it.
        server = popen("exec python3 '" PROJECT_FOLDER "/tests/presets/server.py'", "r");
        int port = 0;
        ASSERT_TRUE(server && std::fscanf(server, "%d", &port) == 1);
        GetMakerServer().host = u"127.0.0.1:" + EkString::FromInteger(port);
    }
    static void TearDownTestSuite() {
        GetMakerServer().host.Clear();
        pclose(server);
    }
    ~PresetExchange() override {
        if (EkFile::Exists(store.GetPath())) EkFile::Delete(store.GetPath());
    }

    void Write(std::string_view document) {
        store.Edit([&](EkXMLItem& root) { return root.LoadFromText(document); });
    }
    // "name=index" of each preset.
    std::string Marks() {
        std::string marks;
        const EkXMLItem document = store.Read();
        for (const EkXMLItem* const preset : CollectPresetElements(document))
            marks += preset->GetAttributeOrDefault(u"name").ToUTF8() + "=" +
                     preset->GetAttributeOrDefault(u"ExchangeIndex").ToUTF8() + " ";
        return marks;
    }
    // Folders are walked like presets, so their names appear too.
    static std::string Sent() {
        EkHTTPStream http;
        http.OpenGet(EkParseAddress(GetMakerServer().host));
        http.Perform(0);
        EkXMLItem document;
        document.LoadFromText(http.ReadAllAsText(false).ToUTF8());
        std::string names;
        for (EkTreeWalker walker(document); const EkXMLItem* const item = walker.Next();)
            names += (item->GetAttributeOrDefault(u"name")).ToUTF8() + " ";
        return names;
    }

    static inline FILE* server = nullptr;
    const PresetStore store{u"Exchanged"};
};

} // namespace

TEST_F(PresetExchange, GivesWhatIsNewAndTakesWhatIsMissing) {
    // Of these only "mine" and "deep" are to be sent. "old" has an index already, "my preset" and
    // "Preset 1" are held back, and folders with nothing to send don't go either.
    Write("<x ExchangeIndex=\"5\"><preset name=\"mine\" word=\"m\"/><preset name=\"my preset\"/>"
          "<Directory Name=\"Secret\"><preset name=\"Preset 1\"/></Directory><Directory Name=\"Empty\"/>"
          "<Directory Name=\"F\"><preset name=\"deep\"/><preset name=\"old\" "
          "ExchangeIndex=\"2\"/></Directory></x>");
    // The callback may hear of step 1 repeatedly; the flag lets it save only once.
    bool isSaved = false;
    const std::optional<int> added = RunOnlinePresetExchange(store, u"Brantel", [&](int step) {
        // While the server thinks, another program saves a preset.
        if (step == 1 && !std::exchange(isSaved, true))
            store.Edit([](EkXMLItem& root) {
                root.AppendSubItem(u"preset").SetAttribute(u"name", u"late");
                return true;
            });
    });
    EXPECT_EQ(added, 2); // "one" was received before, "mine" is there
    EXPECT_EQ(Sent(), "mine F deep ");
    // Presets that were there at the start are marked 0, even those held back, while "old" keeps
    // its 2 and the new ones get 9. "late" survives, so the result is merged into the store as it
    // is by then, and it stays unmarked because it was not part of this exchange.
    const std::string marks = "mine=0 my preset=0 late= Preset 1=0 deep=0 old=2 two=9 three=9 ";
    EXPECT_EQ(Marks(), marks);
    EXPECT_FALSE(IsPresetExchangeDue(store, 7));

    // The next one brings nothing again, not even folders that the user has deleted.
    store.Edit([](EkXMLItem& root) {
        // Index 7 is "three", which goes with its folder. Index 2 is "late", marked here so that
        // nothing is left to send.
        CollectPresetElements(root)[7]->GetParent()->Delete();
        CollectPresetElements(root)[2]->SetAttribute(u"ExchangeIndex", u"0");
        return true;
    });
    const EkXMLItem before = store.Read();
    EXPECT_EQ(RunOnlinePresetExchange(store, u"Brantel"), 0);
    EXPECT_EQ(store.Read().GetItems().size(), before.GetItems().size());
    EXPECT_EQ(Sent(), "mine F deep ");
}

TEST_F(PresetExchange, CanBeCancelledWhileTheServerIsSilent) {
    Write("<x><preset name=\"mine\"/></x>");
    EXPECT_TRUE(IsPresetExchangeDue(store, 7));
    // The exception from the fifth call doesn't leave the exchange but becomes an empty result.
    // The preset stays unmarked, yet the attempt counts, so no new exchange is due.
    int calls = 0;
    EXPECT_EQ(RunOnlinePresetExchange(store, u"Silent",
                                      [&](int) {
                                          if (++calls == 5) throw EkException(u"Cancelled");
                                      }),
              std::nullopt);
    EXPECT_EQ(Marks(), "mine= ");
    EXPECT_FALSE(IsPresetExchangeDue(store, 7));
}

TEST_F(PresetExchange, ComesToTheWindowThatIsOpened) {
    struct : PresetOwner {
        void SavePreset(EkXMLItem&) override {}
        void LoadPreset(EkXMLItem&) override {}
    } owner;
    StubWindowSystem& user = StubWindowSystem::Open();
    {
        // The manager and the editor end with this block, before the window system is closed.
        EkWindow editor(nullptr, {}, u"Editor");
        editor.Show();
        EkPresetManager manager(owner, u"Exchanged");
        manager.wantsExchange = [] { return true; };
        manager.ShowPresetWindow(editor);
        const auto windows = [] { return EkWindows::Get().GetWindows(); };
        EXPECT_EQ(windows().size(), 3u) << "the window, and how far the exchange is";
        // Taken while all three are open: the editor comes first, then the preset window. The
        // third closes when the exchange is done.
        EkWindow& window = *windows()[1];
        EXPECT_TRUE(Becomes([&] { return windows().size() == 2; }, [&] { user.Pass(100); }));
        EkControl* list = window.clientControl->GetChildren()[1];
        // The store began empty, so both presets came from the server, and the open window has
        // taken them into its list.
        EXPECT_EQ(dynamic_cast<EkListBox&>(*list).GetItemCount(), 2); // "one" and "mine"
    }
    EkWindows::Get().Close();
}
