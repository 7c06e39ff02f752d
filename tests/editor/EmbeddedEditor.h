#pragma once

#include "Plugin.h"
#include "support/Becomes.h"
#include "support/XServer.h"

#include <gtest/gtest.h>

#include <dlfcn.h>

#include <algorithm>
#include <chrono>
#include <functional>
#include <thread>

using namespace std::chrono_literals;

// See there for what its three fields show.
inline const std::string module = BUILD_FOLDER "/smalleditor.so";

inline constexpr uint32_t barBlue = 0x3060C0, barDark = 0x102030, tallerBrown = 0xC06030, hostGrey = 0xD0D0D0;
inline constexpr Plugin::Size usualSize{306, 130};

// Hosts in both formats, with the user in front of a screen of their own.
class EmbeddedEditor : public testing::Test {
  protected:
    ~EmbeddedEditor() override {
        const auto count = reinterpret_cast<int (*)()>(dlsym(library, "CountCaughtExceptions"));
        EXPECT_EQ(count(), 0);
        dlclose(library);
    }

    // Runs the host's loop until it has happened.
    static bool Becomes(const std::vector<Plugin*>& plugins, const std::function<bool()>& condition) {
        return ::Becomes(condition, [&] {
            for (Plugin* const plugin : plugins) plugin->RunEditor();
        });
    }
    static void Run(Plugin& plugin, int turns = 10) {
        for (; turns > 0; --turns) {
            plugin.RunEditor();
            std::this_thread::sleep_for(20ms);
        }
    }

    XServer server;
    void* const library = dlopen(module.c_str(), RTLD_NOW | RTLD_LOCAL);
};

// A host's window with what the editor shows in it.
struct Window : HostWindow {
    explicit Window(int y) : HostWindow(100, y, 400, 250), y(y) {}
    uint32_t GetColor(int left, int top) { return GetScreen(100 + left, y + top, 1, 1).front(); }
    // The bar is blue up to here.
    double GetBar() {
        const std::vector<uint32_t> row = GetScreen(101, y + 65, 304, 1);
        return double(std::ranges::count(row, barBlue)) / double(row.size());
    }
    void Press(int left, int top) const {
        XServer::Do("mousemove " + std::to_string(100 + left) + " " + std::to_string(y + top) + " click 1");
    }
    const int y;
};
