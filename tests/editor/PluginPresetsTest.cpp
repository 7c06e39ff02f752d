/*
 * Tests presets in two situations: a band's preset is applied while another thread saves the whole
 * state, and a preset is submitted to a local server, fetched again and loaded into a second
 * plug-in. Both compare settings as XML text, so a difference in any stored value shows.
 */
#include "editor/PluginPresets.h"

#include "../effect/LimiterHost.h"
#include "controls/EkEdit.h"
#include "gui/EkWindow.h"
#include "io/EkHTTPStream.h"
#include "io/EkMemoryStream.h"
#include "io/EkStoreContext.h"
#include "io/Hexadecimal.h"
#include "io/MakerServer.h"
#include "support/Becomes.h"
#include "support/StubWindowSystem.h"

#include <gtest/gtest.h>

#include <cstdio>
#include <thread>

static EkXMLItem SaveState(EkAudioPlugin& plugin) {
    EkXMLItem state(u"settings");
    plugin.Store(EkStoreContext::Saving(state));
    return state;
}

TEST(PluginPresets, OfABandChangeNothingElseWhileTheHostSaves) {
    LimiterHost host;
    PluginPresets presets{host.plugin};
    host.plugin.GenerateRandomSettings(1);
    EkXMLItem before = SaveState(host.plugin), preset(u"preset");
    // Taken from the first band and applied to the second, so that the second has something to
    // change.
    host.plugin.StoreBand(0, EkStoreContext::Saving(preset));

    std::atomic<bool> ends = false;
    std::thread saving([&] {
        while (!ends) SaveState(host.plugin);
    });
    for (int i = 0; i < 200; ++i) presets.GetBand(1).ApplyPreset(preset);
    ends = true;
    // The state is read for the comparison once no other thread is saving.
    saving.join();

    EkXMLItem after = SaveState(host.plugin);
    // Detaches the band from the state as well as returning its text. The comparison of whole
    // states below relies on this: it sees what remains without band1.
    const auto takeBand = [](EkXMLItem& state) {
        return state.GetRequiredSubItem(u"band1").Detach()->WriteToText();
    };
    EXPECT_NE(takeBand(after), takeBand(before));
    EXPECT_EQ(after.WriteToText(), before.WriteToText());
}

TEST(PluginPresets, AreSubmittedAsTheyCanBeLoaded) {
    FILE* const server = popen("exec python3 '" PROJECT_FOLDER "/tests/io/server.py'", "r");
    int port = 0;
    // The server prints its port first, so reading it also waits until the server has started.
    ASSERT_EQ(std::fscanf(server, "%d", &port), 1);
    const MakerServer none = GetMakerServer();
    GetMakerServer() = {u"127.0.0.1:" + EkString::FromInteger(port), {}, 1000};

    StubWindowSystem& user = StubWindowSystem::Open();
    const auto windows = [] { return EkWindows::Get().GetWindows(); };
    {
        EkWindow editor(nullptr, {}, u"Editor");
        editor.Show();
        LimiterHost host, other;
        PluginPresets presets{host.plugin};
        host.plugin.GenerateRandomSettings(1);
        presets.SubmitPreset(editor);
        user.Pass(200);
        for (EkControl* const child : windows().back()->GetChildren())
            if (child->GetId() == u"name") dynamic_cast<EkEdit&>(*child).SetText(u"A & B");
        // Closing with 1 confirms the dialog, and the submission begins.
        windows().back()->CloseWindow(1);
        const auto isTold = [&] {
            return windows().size() == 2 && windows().back()->GetCaption() == u"Information";
        };
        // The answer comes over the network at its own time, hence the repeated passes until the
        // message stands beside the editor.
        EXPECT_TRUE(Becomes(isTold, [&] { user.Pass(100); }));

        EkHTTPStream http;
        http.OpenGet(EkParseAddress(GetMakerServer().host + u"/submission"));
        http.Perform(0);
        EkList<EkString> lines;
        http.ReadAllAsText(false).Split(u'\n', lines);
        // The ampersand is there because XML must escape it: it has to arrive unchanged both in
        // this plain line and in the attribute below.
        EXPECT_EQ(lines[1], u"Name: A & B");
        // The last line holds the preset's document as hexadecimal digits.
        const std::vector<uint8_t> bytes = BytesFromHex(lines.back());
        EkMemoryStream stream{std::span(bytes)};
        EkXMLItem document;
        document.Load(stream);
        EkXMLItem& preset = document.GetRequiredSubItem(u"preset");
        EXPECT_EQ(preset.GetAttributeOrDefault(u"name"), u"TEST A & B");
        // Loaded into another plug-in, whose settings must then be stored as the same text.
        other.plugin.LoadSettings(preset);
        EkXMLItem sent(u"preset"), loaded(u"preset");
        host.plugin.SaveSettings(sent);
        other.plugin.SaveSettings(loaded);
        EXPECT_EQ(loaded.WriteToText(), sent.WriteToText());
    }
    EkWindows::Get().Close();
    GetMakerServer() = none;
    pclose(server);
}
