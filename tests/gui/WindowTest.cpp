/*
 * Shows one blue control in a window on the stub and reads the copied picture at the control's
 * corners.
 */
#include "gui/EkWindow.h"
#include "support/StubWindowSystem.h"

#include <gtest/gtest.h>

namespace {

class ColouredControl : public EkControl {
  public:
    using EkControl::EkControl;
    void Paint(EkDrawer& drawer) override {
        // Far larger than the control, so its edges come from clipping.
        drawer.FillRectangle({0, 0, 999, 999}, 0xFF3060C0, EkColorOp::Copy);
    }
};

} // namespace

TEST(Window, ShowsItsControls) {
    StubWindowSystem& user = StubWindowSystem::Open();
    EkWindow window(nullptr, u"window", u"");
    window.SetCaptionType(EkCaptionType::None);
    window.minimalClientSize = {300, 200};
    auto* const control = new ColouredControl(&window, u"blue");
    control->position = {10, 20};
    control->size = {50, 40};
    window.Show();
    user.Pass(20);
    EkBitmap picture;
    EkWindows::Get().CopyWindowBitmap(window, picture);
    // 300 plus a border pixel on each side. The control thus covers 11 to 60 across and 21 to 60
    // down.
    EXPECT_EQ(picture.GetWidth(), 302);
    EXPECT_EQ(picture.GetPixel({11, 21}), 0xFF3060C0);
    EXPECT_EQ(picture.GetPixel({60, 60}), 0xFF3060C0);
    EXPECT_NE(picture.GetPixel({61, 60}), 0xFF3060C0);
    EXPECT_EQ(GetCaughtExceptionCount(), 0);
}
