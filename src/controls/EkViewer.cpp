/*
 * Shows a text in a vertical scroller, and offers a window that wraps such a viewer. The text is
 * laid out for the width at hand and its height decides how far it scrolls. On request the
 * constructor also derives a minimal size from the text and the screen, once.
 */
#include "controls/EkViewer.h"

#include "controls/DialogButtons.h"
#include "foundation/Translate.h"
#include "gui/ControlLook.h"
#include "gui/EkLayoutSwitch.h"
#include "gui/EkWindows.h"

#include <cmath>

EkViewer::EkViewer(EkControl* parent, EkString id, EkContentDataRef content, bool autosize)
    : EkScroller(parent, std::move(id), VerticalBar, EkControlType::Panel) {
    constexpr EkPoint border{10, 10}, leastWidth{200, 0};
    new EkLayoutOccupyBorder(this, border, border);
    text = new EkStaticMultiLine(GetContainer(), u"static", {});
    text->SetContent(std::move(content));
    GetContainer()->SetClientControl(text);
    GetContainer()->autoDetectMinimalSize = false; // it follows from the width, see GetNeededSize
    minimalClientSize = leastWidth;
    if (autosize) FitToText();
}

// The minimal size chosen by FitToText stays as it was, so a longer text scrolls.
void EkViewer::SetContent(EkContentDataRef content) {
    text->SetContent(std::move(content));
    Refresh();
}

EkPoint EkViewer::GetNeededSize(int width) { return {0, text->GetPlasticExtent(false, width)}; }

// Measures the text unbroken first, then broken at half the screen's width if it is wider. If it
// still exceeds half the height, that largest size is taken; otherwise the area is reshaped to the
// screen's proportions.
void EkViewer::FitToText() {
    ControlMeasurer measurer(*text);
    const EkDrawer& drawer = measurer.GetDrawer();
    const EkContentData& content = *text->GetContent();
    const EkPoint screen = EkWindows::Get().GetWorkArea(&GetRoot()).GetSize();
    // At least 1, as `largest.y` is a divisor below.
    const EkPoint largest{std::max(screen.x / 2, 1), std::max(screen.y / 2, 1)};
    EkPoint fitting = content.ComputeSize(drawer);
    if (fitting.x > largest.x) fitting = {largest.x, content.ComputeHeightForWidth(drawer, largest.x)};
    if (fitting.y > largest.y && fitting.x == largest.x) {
        fitting = largest;
    } else {
        const double pixels = double(fitting.x) * fitting.y;
        // Keeps the area and changes the proportions. With `largest` 960 x 540, a text of 960 x 80
        // has 76800 pixels, which gives a width of 369. A quarter of `largest.x`, here 240, is the
        // least, so short texts don't become a narrow column.
        fitting.x = std::max(int(std::sqrt(pixels * largest.x / largest.y)), largest.x / 4);
        fitting.y = content.ComputeHeightForWidth(drawer, fitting.x);
    }
    // Asked for as sizes that the style scales.
    constexpr int unit = 1000;
    // Rounds up, so that scaling back doesn't lose a pixel and break a line more. At a scale of
    // 1500 per 1000, 334 pixels become 223, not 222, which would give only 333.
    const auto unscale = [](int length, int scaled) { return (length * unit + scaled - 1) / scaled; };
    minimalClientSize = {unscale(fitting.x, std::max(ScaleX(unit), 1)),
                         unscale(fitting.y, std::max(ScaleY(unit), 1))};
}

EkViewerWindow::EkViewerWindow(EkControl* owner, EkContentDataRef content, const EkString& caption,
                               EkString id)
    : EkWindow(owner, std::move(id), caption.IsEmpty() ? Translate(u"Information") : caption) {
    const EkOkCancelButtons buttons(*this, false);
    viewer = new EkViewer(this, u"viewer", std::move(content), true);
    viewer->SetControlType(EkControlType::NoBackground);
    SetClientControl(viewer);
}
