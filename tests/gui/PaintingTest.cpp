/*
 * Checks when controls are painted, and which pixels of the window change. Painter counts its
 * calls of Paint, the bitmap of the stub window holds the pixels, and shownTimes and shown tell
 * what has been sent to the screen. Invalidate only notes that something is due; the work happens
 * in user.Pass, so several requests before it can end in one repaint.
 */
#include "gui/EkControlInvalidator.h"
#include "gui/EkRenderer.h"
#include "gui/EkWindow.h"
#include "support/Becomes.h"
#include "support/HostileTrial.h"
#include "support/StubWindowSystem.h"

#include <gtest/gtest.h>

#include <random>
#include <thread>

namespace {

struct Painter : EkControl {
    Painter(EkControl* parent, const EkRect& place) : EkControl(parent) {
        position = place.GetPosition();
        size = place.GetSize();
    }
    // The fill is half transparent and leaves a rim of two pixels, so what lies beneath shows in
    // the result. Painting over old pixels instead of a fresh background would give other colours.
    void Paint(EkDrawer& drawer) override {
        ++paints;
        const int width = drawer.GetWidth(), height = drawer.GetHeight();
        drawer.FillRectangle({2, 2, width - 3, height - 3}, color);
        drawer.SetLineStart({0, 0});
        drawer.DrawLine({double(width), double(height)}, 0xFFFFFFFF);
    }
    EkColor color = 0x803060C0;
    int paints = 0;
};

struct PaintingTest : testing::Test {
    PaintingTest() { window.SetCaptionType(EkCaptionType::None); }
    static void TearDownTestSuite() { EkWindows::Get().Close(); }

    EkBitmap& GetPicture() { return window.GetWindow().system->bitmap; }

    StubWindowSystem& user = StubWindowSystem::Open();
    EkWindow window{nullptr, u"window", u""};
};

// Releases what the renderer holds for a control and for everything below it, so that the next
// painting starts from nothing.
void DropPictures(EkControl& control) {
    EkRenderer::ReleaseControl(control);
    for (EkControl* const child : control.GetChildren()) DropPictures(*child);
}

} // namespace

TEST_F(PaintingTest, TouchesOnlyWhatHasChanged) {
    // With a border of one pixel on each side the bitmap has 1000 by 700 pixels.
    window.minimalClientSize = {998, 698};
    auto* const panel = new Painter(&window, {100, 100, 599, 599});
    auto* const child = new Painter(panel, {30, 40, 49, 59});
    window.Show();
    user.Pass(20);
    EXPECT_EQ(user.shownTimes, 1);
    user.Pass(20);
    EXPECT_EQ(user.shownTimes, 1);

    // The marker colour shows what gets touched. Only the 20 by 20 pixels of the child may lose
    // it, which leaves 700,000 - 400 = 699,600.
    GetPicture().Fill(0x12345678);
    panel->paints = 0;
    child->Invalidate();
    child->Invalidate();
    user.Pass(20);
    const auto pixels = GetPicture().GetPixels();
    EXPECT_EQ(std::ranges::count(pixels, EkColor(0x12345678)), 1000 * 700 - 20 * 20);
    // The panel lies under the changed pixels, yet it isn't asked to paint again.
    EXPECT_EQ(panel->paints, 0);
    ASSERT_EQ(user.shown.GetRectangles().size(), 1u);
    EXPECT_EQ(user.shown.GetRectangles()[0], child->visibleRect.Moved(child->windowPosition));
    EXPECT_EQ(user.shownTimes, 2);

    // While the last pixels are on their way, they don't change.
    user.isBusy = true;
    child->Invalidate();
    user.Pass(20);
    EXPECT_EQ(user.shownTimes, 2);
    // The request made meanwhile isn't lost; it is served by the next pass.
    user.isBusy = false;
    user.Pass(20);
    EXPECT_EQ(user.shownTimes, 3);
}

// After any changes the window looks as if all of it had been painted at once.
TEST_F(PaintingTest, PartsMakeTheWhole) {
    // The fixed seed makes each run take the same steps, so a failing round can be repeated.
    std::mt19937 random(5);
    const auto pick = [&](int count) { return int(random() % unsigned(count)); };
    // For 120 by 80 the left edge falls between -5 and 114 and the width between 5 and 124, so
    // controls often stick out of their parents. No side is shorter than 5, which keeps `pick`
    // from dividing by zero when such a size comes back in.
    const auto anywhere = [&](EkPoint size) {
        return EkRect::FromSize(pick(size.x) - 5, pick(size.y) - 5, 5 + pick(size.x), 5 + pick(size.y));
    };
    window.minimalClientSize = {300, 200};
    std::vector<EkControl*> all{&window};
    std::vector<Painter*> painters;
    // The parent can be any control made before, so the tree gets several levels deep.
    const auto add = [&](EkControl& parent) {
        auto* const control = new Painter(&parent, anywhere({120, 80}));
        const EkControlType types[] = {EkControlType::Empty, EkControlType::NoBackground,
                                       EkControlType::Panel, EkControlType::Button};
        control->SetControlType(types[pick(4)]);
        all.push_back(control);
        painters.push_back(control);
    };
    for (int i = 0; i < 25; ++i) add(*all[size_t(pick(int(all.size())))]);
    window.Show();
    user.Pass(20);

    for (int round = 0; round < 300; ++round) {
        // One to four changes come together before the window is painted.
        for (int i = pick(4); i >= 0; --i) {
            Painter& control = *painters[size_t(pick(int(painters.size())))];
            switch (pick(6)) {
            case 0:
                control.color = uint32_t(random());
                control.Invalidate();
                break;
            case 1:
                control.InvalidateRect(anywhere(control.size));
                break;
            case 2:
                control.SetVisible(!control.IsVisible());
                break;
            case 3:
                control.SetEnabled(!control.IsEnabled());
                break;
            case 4:
                control.SetSize(anywhere({120, 80}).GetSize());
                break;
            case 5:
                control.GetParent()->Invalidate();
                break;
            }
        }
        user.Pass(20);
        const EkBitmap inParts = GetPicture();
        // Now the same state is painted from scratch, as the picture to compare with.
        DropPictures(window);
        window.Invalidate();
        user.Pass(20);
        ASSERT_TRUE(std::ranges::equal(inParts.GetPixels(), GetPicture().GetPixels())) << "round " << round;
    }
}

TEST_F(PaintingTest, OneControlThatFailsLeavesTheOthers) {
    struct Failing : EkControl {
        using EkControl::EkControl;
        // The exception must be caught around this one control, or the next one would stay
        // unpainted.
        void Paint(EkDrawer&) override { throw EkException(u"no picture"); }
    };
    auto* const failing = new Failing(&window);
    failing->size = {50, 50};
    auto* const next = new Painter(&window, {60, 0, 99, 39});
    window.Show();
    user.Pass(20);
    EXPECT_EQ(next->paints, 1);
    EXPECT_EQ(TakeCaughtExceptionCount(), 1);
}

TEST_F(PaintingTest, OtherThreadsAskForRepaints) {
    auto* const meter = new Painter(&window, {0, 0, 49, 49});
    EkControlInvalidator invalidator(meter);
    window.Show();
    user.Pass(20);
    meter->paints = 0;
    // Joined at once: all 1000 requests have been made when this returns.
    const auto ask = [&] {
        std::thread([&] {
            for (int i = 0; i < 1000; ++i) invalidator.InvalidateAll();
        }).join();
    };
    // The filter returns false for each post, so it counts what is waiting and removes nothing.
    const auto countPosts = [] {
        int count = 0;
        EkEventProcessor::GetGlobal().Remove([&](EkPost&) {
            ++count;
            return false;
        });
        return count;
    };
    // A host that doesn't pump for a while finds one request in the end.
    for (int i = 0; i < 5; ++i) {
        ask();
        EXPECT_TRUE(Becomes([&] { return countPosts() > 0; }, [] {}));
        // Leaves time for further posts to turn up. There must still be one, even after 5000
        // requests.
        SleepMilliseconds(60);
        EXPECT_EQ(countPosts(), 1);
    }
    EXPECT_TRUE(Becomes([&] { return meter->paints > 0; }, [&] { user.Pass(10); }));
    // A late second post would show up here as another paint.
    SleepMilliseconds(120);
    user.Pass(10);
    EXPECT_EQ(meter->paints, 1);

    // Nobody paints what nobody sees, nor does it wait.
    window.Hide();
    ask();
    SleepMilliseconds(120);
    EXPECT_EQ(countPosts(), 0);
}

// Damaged definitions ask for such.
TEST_F(PaintingTest, EndlessControlsHavePixelsOnlyWhereTheyAreSeen) {
    user.monitors = {{0, 0, 799, 599}};
    HostileTrial trial;
    EXPECT_TRUE(trial.Try([&] {
        window.minimalClientSize = {30'000, 30'000};
        // The child starts at 20,000 in a panel that starts at -20,000, so it appears at 0, 0 of
        // the window. The panel alone has 900 million pixels, about 3.6 GB at four bytes each, of
        // which the monitor shows at most 800 by 600.
        auto* const panel = new Painter(&window, {-20'000, -20'000, 9'999, 9'999});
        auto* const child = new Painter(panel, {20'000, 20'000, 20'099, 20'099});
        window.Show();
        user.Pass(20);
        EXPECT_EQ(child->paints, 1);
    }));
}
