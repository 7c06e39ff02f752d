/*
 * Lays out zoomers, tabs, splitters and scrollers in a window and works them with a simulated
 * mouse. Add gives a control its minimal size and puts it into the window's vertical layout, and
 * Show then lets the layout place everything. Positions are therefore read from the controls only
 * after Show, and drags are computed from them. The fixture is itself the event target for click
 * handlers and unbinds itself when it is destroyed.
 */
#include "controls/EkButton.h"
#include "controls/EkScrollBar.h"
#include "controls/EkScroller.h"
#include "controls/EkSplitter.h"
#include "controls/EkTabSet.h"
#include "controls/EkZoomer.h"
#include "gui/EkLayoutSide.h"
#include "gui/EkLayoutSwitch.h"
#include "gui/EkStyle.h"
#include "io/EkXMLItem.h"
#include "support/StubWindowSystem.h"

#include <gtest/gtest.h>

namespace {

class ScrollingTest : public testing::Test, public EkEventTarget {
  protected:
    // Add uses the window's last layout, so there must be one before the first control comes.
    ScrollingTest() { new EkLayoutVertical(&window); }
    ~ScrollingTest() override { Unbind(); }

    template <class Control> Control& Add(Control* control, EkPoint size) {
        control->minimalClientSize = size;
        window.layouts.back()->AddControl(*control);
        return *control;
    }
    void Show() {
        window.ShowModeless(nullptr);
        EkWindows::Get().Pump();
    }
    void Drag(EkPoint from, EkPoint by) {
        user.MoveTo(from);
        user.Press(WindowInput::Left);
        user.MoveTo(from + by);
        user.Release(WindowInput::Left);
        // Time passes after the release, so one click is over before the next begins.
        user.Pass(1000);
    }
    void Click(EkPoint at) { Drag(at, {}); }

    struct Closer {
        ~Closer() { EkWindows::Get().Close(); }
    };
    StubWindowSystem& user = StubWindowSystem::Open();
    const Closer closer; // after the window is gone
    EkWindow window{nullptr, {}, {}};
};

} // namespace

TEST_F(ScrollingTest, ZoomersShowWhatTheirThumbStandsFor) {
    double start = 0, end = 0;
    EkZoomer& zoomer = Add(
        new EkZoomer(&window, u"zoomer", EkZoomer::Horizontal, 20, 120, EkZoomer::AllButtons, 10), {300, 12});
    zoomer.boundStart = &start;
    zoomer.boundEnd = &end;
    Show();
    zoomer.ZoomInAt(20);
    // One step cuts a fifth off the length, 100 to 80, and the point given, 20, stays where it is.
    EXPECT_DOUBLE_EQ(start, 20);
    EXPECT_DOUBLE_EQ(end, 100);
    zoomer.ZoomOut();
    zoomer.ZoomOut();
    EXPECT_DOUBLE_EQ(start, 20);
    // Two steps out are more than the one step in, but the range stops at its limits.
    EXPECT_DOUBLE_EQ(end, 120);
    for (int i = 0; i < 20; ++i) zoomer.ZoomIn();
    // Twenty cuts of a fifth would leave about 1.2 of 100, so the smallest length, 10, holds.
    EXPECT_DOUBLE_EQ(end - start, 10);

    // Dragged from the start to the middle.
    zoomer.SetRange(20, 120, 20, 10);
    EkScrollBar& bar = *zoomer.GetScrollBar();
    const PaintedValues thumb = bar.GetPaintedValues();
    // Both ends belong to the thumb, hence the + 1. `middle` is the left edge of a centred thumb:
    // one of 30 pixels on a bar of 300 would start at 135.
    const int length = bar.GetShownSize().x, middle = (length - (thumb.thumbEnd - thumb.thumbStart + 1)) / 2;
    Drag(bar.GetScreenPosition() + EkPoint{thumb.thumbStart + 2, 2}, {middle - thumb.thumbStart, 0});
    // The middle of 20 to 120 is 70. The tolerance is what one pixel of the bar stands for.
    EXPECT_NEAR((start + end) / 2, 70, 100.0 / length);
}

TEST_F(ScrollingTest, TabsShowOnePageWhichAloneIsClicked) {
    auto& tabs = Add(new EkTabSet(&window, u"tabs", true), {300, 20});
    auto& pages = Add(new EkContainer(&window, u"pages"), {300, 100});
    new EkLayoutSwitch(&pages);
    std::string clicked;
    for (const char* const name : {"a", "b", "c"}) {
        auto* const page = new EkButton(&pages, EkString::FromUTF8(name), EkString::FromUTF8(name));
        // Each page fills the container, so a click at the same place hits whichever page is
        // shown.
        page->layoutRatio = {100, 100};
        page->OnClick.AddHandler(*this, [&clicked, name] { clicked += name; });
        pages.layouts.back()->AddControl(*page);
        tabs.AddTab(EkContentDataRef::ConstructText(EkString::FromUTF8(name), 0), page);
    }
    Show();
    Click(pages.GetScreenPosition() + EkPoint{50, 50});
    Click(tabs.GetScreenPosition() + tabs.GetTabRect(2).GetPosition() + EkPoint{10, 5});
    Click(pages.GetScreenPosition() + EkPoint{50, 50});
    // One letter for each click on a page: the hidden pages stay silent, and the click on the tab
    // adds nothing.
    EXPECT_EQ(clicked, "ac");
    tabs.SetSelected(-5);
    EXPECT_EQ(tabs.GetSelected(), 0);

    // The owner's number may be anything.
    int number = 77;
    tabs.BindSelected(&number);
    // 77 is beyond the three tabs and becomes the last one, 2, just as -5 became 0 above.
    EXPECT_EQ(tabs.GetSelected(), 2);
    Click(pages.GetScreenPosition() + EkPoint{50, 50});
    EXPECT_EQ(clicked, "acc");
}

TEST_F(ScrollingTest, SplittersKeepTheirSumAndTheirProportions) {
    auto& splitter = Add(new EkSplitter(&window, u"splitter"), {306, 100});
    splitter.SetCellCount({2, 1});
    EkPanel* panes[2];
    for (int i = 0; i < 2; ++i) {
        panes[i] = new EkPanel(&splitter);
        panes[i]->minimalClientSize = {20, 20};
        splitter.SetCellControl({i, 0}, panes[i]);
    }
    Show();
    const int bar = splitter.GetStyle().GetStdSize(EkStdSize::VerticalSplitterSize);
    const int left = panes[0]->size.x, right = panes[1]->size.x;
    // An odd number of pixels can't be halved, so one may be left over.
    EXPECT_NEAR(left, right, 1);
    // The middle of the bar, which lies just left of the second pane.
    const EkPoint grip = panes[1]->GetScreenPosition() + EkPoint{-bar / 2, 20};
    Drag(grip, {50, 0});
    EXPECT_EQ(panes[0]->size.x, left + 50);
    // With a bar of 6 pixels, for example, 306 leaves 150 for each pane, and the drag makes 200
    // and 100 of them.
    EXPECT_EQ(panes[1]->size.x, right - 50);
    EXPECT_EQ(panes[1]->GetScreenPosition().x, panes[0]->GetScreenPosition().x + left + 50 + bar);

    const double proportion = double(panes[0]->size.x) / panes[1]->size.x;
    window.SetSizeAndNotify({window.size.x * 2, window.size.y});
    EXPECT_NEAR(double(panes[0]->size.x) / panes[1]->size.x, proportion, 0.02);
    EkXMLItem state;
    splitter.StoreState(state);
    EXPECT_TRUE(state.FindAttribute(u"row0") && state.FindAttribute(u"columns1"));
    Drag(panes[1]->GetScreenPosition() + EkPoint{-bar / 2, 20}, {-5000, 0});
    // Pulled far past the edge, the left pane keeps its minimal width. The proportion is now quite
    // another, so that loading has something to bring back.
    EXPECT_GE(panes[0]->size.x, 20);
    splitter.LoadState(state);
    splitter.Refresh();
    EXPECT_NEAR(double(panes[0]->size.x) / panes[1]->size.x, proportion, 0.02);
}

TEST_F(ScrollingTest, ScrollersReachAllOfTheirContents) {
    auto& scroller = Add(new EkScroller(&window, u"scroller"), {100, 100});
    scroller.GetContainer()->minimalClientSize = {60, 300};
    Show();
    EXPECT_FALSE(scroller.GetHorizontalBar()->IsEnabled());
    // The contents need only 60 pixels but are widened to the visible width, which leaves nothing
    // to scroll sideways.
    EXPECT_EQ(scroller.GetContainer()->size.x, scroller.clientRect.GetWidth());
    user.MoveTo(scroller.GetScreenPosition() + EkPoint{20, 20});
    user.Wheel(-240);
    user.Pass(10);
    // Contents move up as the view goes down: a wheel turn of -240 is 32 pixels here.
    EXPECT_EQ(scroller.GetContainer()->GetScreenPosition().y,
              scroller.GetScreenPosition().y + scroller.clientRect.y1 - 32);
}
