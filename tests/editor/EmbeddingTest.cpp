#include "Plugin.h"
#include "support/XServer.h"

#include <gtest/gtest.h>

#include <chrono>
#include <thread>

using namespace std::chrono_literals;

TEST(EmbeddedEditor, First) {
    const std::string module = BUILD_FOLDER "/smalleditor.so";
    XServer server;
    for (auto load : {LoadVst2, LoadVst3}) {
        HostWindow host(100, 50, 400, 300);
        const auto plugin = load(module);
        EXPECT_TRUE(plugin->HasEditor());
        const Plugin::Size size = plugin->GetEditorSize();
        printf("%d x %d\n", size.width, size.height);
        EXPECT_TRUE(plugin->OpenEditor(host.GetId()));
        for (int i = 0; i < 20; ++i) {
            plugin->RunEditor();
            std::this_thread::sleep_for(20ms);
        }
        system("import -window root /tmp/embedding/first.png");
        system("xwininfo -root -tree");
    }
}
