#include "EmbeddedEditor.h"

#include <future>

// What ./dev run shows.
TEST(Player, ShowsTheEditorUntilTheUserClosesIt) {
    const XServer server(XServer::Openbox);
    FILE* const player =
        popen(("timeout 200 " BUILD_FOLDER "/player " + module + " >/dev/null").c_str(), "r");
    const std::string window =
        XServer::Ask("printf %s $(timeout 100 xdotool search --sync --onlyvisible --name '^Brantel$')");
    EXPECT_NE(XServer::Ask("xwininfo -tree -id " + window).find("306x130"), std::string::npos);
    // The window manager may still be busy with the new window.
    auto result = std::async(std::launch::async, [player] { return pclose(player); });
    while (result.wait_for(200ms) != std::future_status::ready) XServer::Do("key alt+F4");
    EXPECT_EQ(result.get(), 0);
}
