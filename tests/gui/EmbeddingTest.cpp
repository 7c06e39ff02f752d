#include "foundation/GuiDoor.h"
#include "gui/EkWindow.h"
#include "gui/EkWindows.h"
#include "support/XServer.h"

#include <gtest/gtest.h>

namespace {

// An editor as a host sees it: one coloured control in a window.
class Editor {
  public:
    Editor() : window(nullptr, u"editor", u"") {
        window.SetCaptionType(EkCaptionType::None);
        window.minimalClientSize = {298, 198};
        auto* const control = new ColouredControl(&window, u"blue");
        control->position = {9, 19};
        control->size = {50, 40};
    }
    void Open(uint32_t host) {
        window.EmbedInSystemWindow(host);
        window.Show();
    }
    void Close() {
        window.Hide();
        window.EmbedInSystemWindow(0);
    }

    EkWindow window;

  private:
    struct ColouredControl : EkControl {
        using EkControl::EkControl;
        void Paint(EkDrawer& drawer) override {
            drawer.FillRectangle({0, 0, 999, 999}, 0xFF3060C0, EkColorOp::Copy);
        }
    };
};

void Pump(int times = 10) {
    for (int i = 0; i < times; ++i) {
        EkWindows::Get().Pump();
        SleepMilliseconds(10);
    }
}

} // namespace

TEST(Embedding, AnEditorAppearsInTheHostsWindow) {
    XServer server;
    ASSERT_TRUE(EkWindows::Get().Open());
    {
        HostWindow host(100, 50, 400, 300);
        Editor editor;
        editor.Open(host.GetId());
        Pump();
        EXPECT_EQ(host.GetScreen(110, 70, 1, 1).front(), 0x3060C0u);
        EXPECT_EQ(host.GetScreen(399, 249, 1, 1).front(), 0x606060u);
        EXPECT_EQ(host.GetScreen(400, 250, 1, 1).front(), 0xD0D0D0u);
        editor.Close();
    }
    EkWindows::Get().Close();
    EXPECT_EQ(GetCaughtExceptionCount(), 0);
}
