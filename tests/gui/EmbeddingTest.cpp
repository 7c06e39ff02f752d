/*
 * Puts real editor windows into host windows of an X server, once without a window manager and
 * once with Openbox, and drives them with simulated mouse and keys. The editor reacts only while
 * EkWindows is pumped, so the tests take turns: XServer::Do acts, Pump or Becomes lets the editor
 * answer, and HostWindow reports the screen, the pointer or the keys that came through.
 * Editor::Open embeds before it shows, and Close hides before it leaves the host.
 */
#include "foundation/GuiDoor.h"
#include "gui/EkWindow.h"
#include "gui/EkWindows.h"
#include "support/Becomes.h"
#include "support/XServer.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <thread>

namespace {

// An editor as a host sees it: one coloured control in a window.
class Editor {
  public:
    Editor() : window(nullptr, u"editor", u"") {
        window.SetCaptionType(EkCaptionType::None);
        window.minimalClientSize = {298, 198};
        blue->position = {9, 19};
        blue->size = {50, 40};
    }
    void Open(uint32_t host) {
        window.EmbedInSystemWindow(host);
        window.Show();
    }
    void Close() {
        window.Hide();
        window.EmbedInSystemWindow(0);
    }

  private:
    struct ColouredControl : EkControl {
        using EkControl::EkControl;
        void Paint(EkDrawer& drawer) override {
            drawer.FillRectangle({0, 0, 999, 999}, 0xFF3060C0, EkColorOp::Copy);
        }
    };

  public:
    // Has to stay before blue, whose initializer takes the address of the window.
    EkWindow window;
    EkControl* const blue = new ColouredControl(&window, u"blue");
};

// Waits about 10 ms a round, so 100 by default. It serves where there is no condition to wait for,
// as when something must stay unchanged; Becomes waits for a condition instead.
void Pump(int times = 10) {
    for (int i = 0; i < times; ++i) {
        EkWindows::Get().Pump();
        SleepMilliseconds(10);
    }
}

bool Becomes(const std::function<bool()>& condition) {
    return ::Becomes(condition, [] { EkWindows::Get().Pump(); });
}

int CountDescriptors() {
    // A descriptor that the listing itself opens is in each count, so comparing two counts is not
    // disturbed by it.
    const std::filesystem::directory_iterator descriptors("/proc/self/fd");
    return int(std::distance(begin(descriptors), end(descriptors)));
}

// All windows of the server, as numbers.
long CountWindows() { return std::stol(XServer::Ask("xwininfo -root -tree | grep -c 0x")); }

// As a member, server runs before Open is called in the constructor body and until after Close in
// the destructor body.
class Embedding : public testing::TestWithParam<XServer::WindowManager> {
  protected:
    Embedding() : server(GetParam()) { EXPECT_TRUE(EkWindows::Get().Open()); }
    ~Embedding() override { EkWindows::Get().Close(); }
    XServer server;
};

INSTANTIATE_TEST_SUITE_P(Managers, Embedding, testing::Values(XServer::None, XServer::Openbox),
                         [](const auto& info) { return info.param == XServer::None ? "Alone" : "Openbox"; });

} // namespace

TEST_P(Embedding, AnEditorMovesFromHostToHost) {
    Editor editor;
    // With the host at 100,50 and a border of 1, blue at 9,19 begins at pixel 110,70. The editor
    // measures 298 + 2 by 198 + 2, so its last pixel is 399,249, and the next one belongs to the
    // host.
    const auto expectPicture = [&](HostWindow& host) {
        EXPECT_TRUE(Becomes([&] { return host.GetScreen(110, 70, 1, 1).front() == 0x3060C0u; }));
        EXPECT_EQ(host.GetScreen(399, 249, 1, 1).front(), 0x606060u); // the last pixel
        EXPECT_EQ(host.GetScreen(400, 250, 1, 1).front(), 0xD0D0D0u);
    };
    {
        HostWindow host(100, 50, 400, 300);
        editor.Open(host.GetId());
        expectPicture(host);
        host.Destroy(); // without closing the editor
        Pump();
    }
    HostWindow other(100, 50, 400, 300);
    editor.Open(other.GetId());
    expectPicture(other);
    editor.Close();

    // Counted after the editor has been open once, so that whatever stays open from the first use
    // on is already in the numbers.
    const int descriptors = CountDescriptors();
    const long windows = CountWindows();
    for (int i = 0; i < 40; ++i) {
        const HostWindow host(100, 50, 400, 300);
        editor.Open(host.GetId());
        Pump(1);
        // In even rounds the host goes while the editor is still inside, in odd rounds the editor
        // leaves first.
        if (i % 2) editor.Close();
    }
    editor.Close();
    Pump();
    EXPECT_EQ(CountDescriptors(), descriptors);
    EXPECT_TRUE(Becomes([&] { return CountWindows() <= windows; }));
}

// How often this process has written anything, also to the X server.
long CountWrites() {
    std::ifstream statistics("/proc/self/io");
    std::string name;
    // The file holds pairs of a name and a number, and syscw counts the write calls of the
    // process.
    for (long count; statistics >> name >> count;)
        if (name == "syscw:") return count;
    return -1;
}

TEST_P(Embedding, TheScreenShowsTheBitmapAndNothingMoreIsSent) {
    HostWindow host(100, 50, 400, 300);
    Editor editor;
    editor.Open(host.GetId());
    Pump();
    // A new size for the control, a partial repaint and a new size for the window come before the
    // comparison, so a region that was not sent shows up as a difference.
    editor.blue->size = {70, 90};
    editor.blue->Refresh();
    Pump(3);
    editor.blue->InvalidateRect({5, 5, 10, 10});
    editor.window.SetSizeAndNotify({320, 240});
    EXPECT_TRUE(Becomes([&] {
        const EkBitmap& bitmap = editor.window.GetWindow().system->bitmap;
        const std::vector<uint32_t> screen = host.GetScreen(100, 50, 320, 240);
        return std::ranges::equal(bitmap.GetPixels(), screen, [](EkColor ours, uint32_t shown) {
            // Alpha becomes 255 on both sides, so that only the colours are compared.
            return ours.WithAlpha(255) == (shown | 0xFF000000);
        });
    }));

    // Lets pending work run out first. The 1000 rounds without any change must then make fewer
    // than 20 writes together.
    Pump();
    const long writes = CountWrites();
    for (int i = 0; i < 1000; ++i) EkWindows::Get().Pump();
    EXPECT_LT(CountWrites() - writes, 20); // which sanitizers make
}

TEST_P(Embedding, ADialogStandsWhereItIsPutAboveTheHost) {
    HostWindow host(100, 50, 500, 400);
    Editor editor;
    editor.Open(host.GetId());
    EkWindow dialog(&editor.window, u"dialog", u"Dialog");
    dialog.minimalClientSize = {198, 78};
    dialog.GetWindow().moveToScreenCenter = false;
    dialog.SetWindowPosition({200, 150});
    dialog.ShowModeless(&editor.window);
    Pump(20);
    // Raises the host, which could cover the dialog. Keeping a dialog above its owner is the work
    // of a window manager, so the picture is looked at only under Openbox.
    XServer::Do("windowraise " + std::to_string(host.GetId()));
    Pump();
    if (GetParam() == XServer::Openbox) {
        const std::string id =
            std::to_string(EkWindows::Get().GetSystem()->GetWindowHandle(*dialog.GetWindow().system));
        // With extents of 0 the manager adds no frame, and the pixels at the corner are the
        // dialog's own.
        EXPECT_TRUE(Becomes([&] {
            return XServer::Ask("xprop -id " + id + " -notype _NET_FRAME_EXTENTS") ==
                   "_NET_FRAME_EXTENTS = 0, 0, 0, 0\n";
        }));
        // Its border and its caption.
        EXPECT_TRUE(Becomes([&] {
            return host.GetScreen(200, 150, 1, 1).front() == 0x606060u &&
                   host.GetScreen(201, 151, 1, 1).front() == 0x555555u;
        }));
    }
}

TEST_P(Embedding, AMenuClosesAtAPressElsewhere) {
    HostWindow host(100, 50, 500, 400);
    Editor editor;
    editor.Open(host.GetId());
    Pump();
    EkWindow menu(&editor.window, u"menu", u"");
    menu.SetCaptionType(EkCaptionType::None);
    menu.minimalClientSize = {98, 158};
    menu.GetWindow().moveToScreenCenter = false;
    menu.GetWindow().menuWindow = menu.GetWindow().closeOnFocusLoss = true;
    menu.SetWindowPosition({300, 150});
    menu.ShowModeless(&editor.window);
    Pump();
    EXPECT_TRUE(menu.IsWindowVisible());
    // The menu covers 300 to 399 across and 150 to 309 down, so this press is inside and must not
    // close it.
    XServer::Do("mousemove 350 200 click 1");
    Pump();
    EXPECT_TRUE(menu.IsWindowVisible());
    // Outside the menu but still in the host, which reaches to 599,449. The move alone must change
    // nothing; only the press closes the menu.
    XServer::Do("mousemove 550 420");
    Pump();
    EXPECT_TRUE(menu.IsWindowVisible());
    XServer::Do("click 1");
    EXPECT_TRUE(Becomes([&] { return !menu.IsWindowVisible(); }));
}

namespace {

struct KeyCounter : EkControl {
    using EkControl::EkControl;
    bool OnSystemEvent(const EkSystemEvent& event) override {
        if (event.type == EkSystemEvent::KeyDown) downs.push_back(event.key);
        if (event.type == EkSystemEvent::KeyUp) ++ups;
        if (event.type == EkSystemEvent::Character) text += event.character;
        // Claims the keys except for the space, which it refuses both as a key and as a character,
        // so that the host gets it.
        return event.IsKey() && event.key != EkKey::Space && event.character != u' ';
    }
    std::vector<uint32_t> downs;
    int ups = 0;
    std::u16string text;
};

} // namespace

TEST_P(Embedding, KeysReachTheFocusedControlOrTheHost) {
    HostWindow host(100, 50, 500, 400);
    Editor editor;
    KeyCounter keys(&editor.window, u"keys");
    keys.position = {100, 100};
    keys.size = {50, 50};
    editor.Open(host.GetId());
    Pump();
    // On the screen keys begins at 201,151, so the click lands in it and gives it the focus.
    XServer::Do("mousemove 220 170 click 1");
    EXPECT_TRUE(Becomes([&] { return keys.HasFocus(); }));
    Pump();
    host.TakeKeys();

    // Held, a key repeats, but is let go only once.
    XServer::Do("keydown Return");
    // An X server normally reports a held key as pairs of release and press. The control must see
    // the presses but not those releases.
    EXPECT_TRUE(Becomes([&] { return keys.downs.size() > 5; }));
    EXPECT_EQ(keys.ups, 0);
    XServer::Do("keyup Return");
    EXPECT_TRUE(Becomes([&] { return keys.ups > 0; }));
    Pump();
    EXPECT_EQ(keys.ups, 1);
    EXPECT_EQ(host.TakeKeys(), std::vector<int>());

    // What no control wants is the host's.
    XServer::Do("key space");
    // Collected over several rounds, because press and release may arrive apart. The host notes
    // one as the negative of the other.
    std::vector<int> passedOn;
    EXPECT_TRUE(Becomes([&] {
        for (const int key : host.TakeKeys()) passedOn.push_back(key);
        return passedOn.size() == 2;
    }));
    EXPECT_EQ(passedOn.front(), -passedOn.back());

    // Letters count as the Latin ones on their keys, and dead keys wait for the next.
    keys.downs.clear();
    keys.text.clear();
    XServer::Ask("setxkbmap ru; sleep 0.1");
    Pump();
    XServer::Do("key Cyrillic_es");
    EXPECT_TRUE(Becomes([&] { return keys.text == u"с"; }));
    XServer::Ask("setxkbmap fr; sleep 0.1");
    Pump();
    XServer::Do("key ampersand key a key dead_circumflex key e");
    EXPECT_TRUE(Becomes([&] { return keys.text == u"с&aê"; }));
    // The codes follow the place of a key: the Cyrillic letter lies on C, and the French ampersand
    // on 1. The circumflex counts as a key at once, but gives no text until the e completes it.
    EXPECT_EQ(keys.downs, (std::vector<uint32_t>{'C', '1', 'A', EkKey::OpenBracket, 'E'}));
}

TEST_P(Embedding, ControlsChooseThePointer) {
    HostWindow host(100, 50, 400, 300);
    Editor editor;
    struct Pointing : EkControl {
        explicit Pointing(EkControl* parent) : EkControl(parent) {
            cursor.bitmap.Create(16, 8);
            cursor.bitmap.Fill(0x80FF8000);
        }
        EkStdCursor GetCursorAt(EkPoint point, const EkCursor*& custom) override {
            // Left of 20 custom stays as it was and the beam applies; from 20 on the bitmap takes
            // precedence. The pointer leads to a member, so it holds as long as the control lives.
            if (point.x >= 20) custom = &cursor;
            return EkStdCursor::IBeam;
        }
        EkCursor cursor;
    } pointing(&editor.window);
    pointing.position = {100, 100};
    pointing.size = {40, 20};
    editor.Open(host.GetId());
    Pump();
    // The control covers 201 to 240 across. 230 is 29 pixels inside and gets the bitmap, 210 is 9
    // inside and gets the beam, and 260 is outside.
    XServer::Do("mousemove 230 160 click 1");
    // The colours come back multiplied by alpha, in hexadecimal: FF x 80 / FF = 80 for red and 80
    // x 80 / FF = 40 for green.
    const std::vector<uint32_t> picture(16 * 8, 0x80804000);
    EXPECT_TRUE(Becomes([&] { return host.GetPointer() == picture; }));
    XServer::Do("mousemove 210 160");
    EXPECT_TRUE(Becomes([&] { return host.GetPointer() != picture; }));
    const std::vector<uint32_t> beam = host.GetPointer();
    XServer::Do("mousemove 260 160");
    EXPECT_TRUE(Becomes([&] { return host.GetPointer() != beam; }));
}

// A knob moves the pointer back at each move, so that the user never reaches the edge of the screen. The
// moves that are under way meanwhile count as well, and none twice.
TEST_P(Embedding, ADragCountsExactlyWhileThePointerIsMovedBack) {
    HostWindow host(100, 50, 400, 300);
    Editor editor;
    struct Endless : EkControl {
        using EkControl::EkControl;
        bool OnSystemEvent(const EkSystemEvent& event) override {
            if (event.type == EkSystemEvent::LeftButtonDown) start = event.position;
            // A move that ends at start, as the one from putting the pointer back, adds nothing.
            // Any other adds its distance from start, so 60 moves of 5 have to come to 300.
            if (event.type == EkSystemEvent::MouseMove && HoldsCapture() && event.position != start) {
                way += event.position - start;
                // start counts from the window and the call from the control, hence the
                // subtraction.
                SetCursorPosition(start - windowPosition);
            }
            if (event.type == EkSystemEvent::LeftButtonUp) isOver = true;
            return event.IsMouse();
        }
        EkPoint start, way;
        bool isOver = false;
    } knob(&editor.window);
    knob.position = {100, 100};
    knob.size = {40, 40};
    editor.Open(host.GetId());
    Pump();
    for (const int pixels : {300, 700, 250}) {
        knob.way = {};
        knob.isOver = false;
        std::string actions = "mousemove 220 170 mousedown 1";
        for (int moved = 0; moved < pixels; moved += 5) actions += " mousemove_relative 5 0";
        // The user needs a thread, because this one has to pump during the drag. The thread reads
        // actions by reference and must be joined before that string goes. The sleep gives the
        // last moves time to arrive before the release ends the drag.
        std::thread user([&] { XServer::Do(actions + " sleep 0.2 mouseup 1"); });
        EXPECT_TRUE(Becomes([&] { return knob.isOver; }));
        user.join();
        EXPECT_EQ(knob.way, EkPoint(pixels, 0));
    }
}

TEST_P(Embedding, TheHostOutlivesTheServer) {
    Editor editor;
    {
        HostWindow host(100, 50, 500, 400);
        editor.Open(host.GetId());
        Pump();
        // The server goes while the editor is embedded, and the host object is destroyed only
        // after that.
        server.Kill();
        EXPECT_TRUE(Becomes([&] { return !editor.window.IsWindowVisible(); }));
    }
    EXPECT_FALSE(EkWindows::Get().Open());
    XServer another;
    EXPECT_TRUE(EkWindows::Get().Open());
    HostWindow host(100, 50, 500, 400);
    editor.Open(host.GetId());
    EXPECT_TRUE(Becomes([&] { return host.GetScreen(110, 70, 1, 1).front() == 0x3060C0u; }));
    // editor was declared first and is destroyed after the second server, so it leaves its host
    // here, while that server still runs.
    editor.Close();
    EkWindows::Get().Pump();
}
