/*
 * Checks the equalizer editor against the formula of its filter, then with the mouse and with its
 * band windows. The fixture switches on a single band, index 2 at 1000 Hz and 12 dB, so that the
 * curve and the places to grab are known. Edits go from the editor to a processor and its
 * automation, which are members here, and the tests read them back through GetModel.
 */
#include "graphs/equalizer/EkEqualizerEditor.h"

#include "GraphTest.h"
#include "controls/EkButton.h"
#include "controls/EkTracker.h"
#include "gui/ControlLook.h"

#include <complex>
#include <numbers>

namespace {

struct EqualizerTest : GraphTest {
    EqualizerTest() {
        window.SetClientControl(&bands);
        bands.SetZoomable(false, false);
        // Band positions are logarithms, so an x of 3 means 1000 Hz.
        for (int i = 0; i < EkEqualizerBase::BandCount; ++i)
            bands.EditBand(i, [i](BandPoint& band) {
                band.enabled = i == 2;
                if (i != 2) return;
                band.x = 3;
                band.y = 12;
            });
        Show({700, 400});
    }
    // The window belongs to the base class and outlives the members below. Left to it, the editor
    // would be deleted after its equalizer and automation.
    ~EqualizerTest() override { window.DeleteChildren(); } // before what they show

    // Turns a frequency and a gain into parts of the view, which spans three decades and -24 to 24
    // dB: 12 dB gives (12 + 24) / 48 = 0.75.
    EkPointF GetPlace(double frequency, double gain) const {
        return {(std::log10(frequency) - EkEqualizerBase::LowestX) / 3, (gain + 24) / 48};
    }
    EkPoint GetPixel(EkPointF place) const {
        const EkPointF pixel = bands.GetView().ToPixel(place);
        return {int(std::lround(pixel.x)), int(std::lround(pixel.y))};
    }
    void MoveTo(EkPointF place) { user.MoveTo(window.position + bands.windowPosition + GetPixel(place)); }

    EkEqualizerProcessor equalizer;
    EkEqualizerAutomation automation{equalizer};
    EkEqualizerEditor& bands = *new EkEqualizerEditor(&window, u"equalizer", equalizer, automation, nullptr);
};

} // namespace

// The peaking filter of the well-known cookbook.
TEST_F(EqualizerTest, TheCurveIsThatOfTheFormula) {
    EkBitmap picture(700, 400);
    ControlLook look(bands);
    EkDrawer drawer(picture, &look);
    EqShapeGraph curve(bands);
    bands.AddGraph(curve);
    curve.Paint(bands, drawer);
    const double sampleRate = 44100, w0 = 2 * std::numbers::pi * 1000 / sampleRate;
    // The formula takes the square root of the linear gain, hence 40 and not 20: a is about 2 for
    // 12 dB. The quality is half the root of 2.
    const double a = std::pow(10, 12 / 40.0), alpha = std::sin(w0) / (2 * std::numbers::sqrt2 / 2);
    const GraphView view = bands.GetView(curve);
    for (int x = view.area.x1 + 1; x < view.area.x2; ++x) {
        const double frequency = std::pow(10, view.ToValueX(x));
        const auto z = std::polar(1.0, -2 * std::numbers::pi * frequency / sampleRate);
        const double c = -2 * std::cos(w0);
        // z stands for a delay of one sample, and both polynomials are nested to save its square.
        // The magnitude of their quotient is the linear gain.
        const double gain = std::abs((1 + alpha * a + z * (c + z * (1 - alpha * a))) /
                                     (1 + alpha / a + z * (c + z * (1 - alpha / a))));
        const int y = int(std::lround(view.ToPixelY(20 * std::log10(gain))));
        // Within a pixel, sideways or upwards.
        int highest = 400, lowest = 0;
        for (int column = x - 1; column <= x + 1; ++column) {
            // Finds the topmost painted pixel of the column. It stops at the last row, so an empty
            // column counts as 399 and does not read outside the picture.
            int row = 0;
            while (row < 399 && !picture.GetPixel({column, row}).GetValue()) ++row;
            highest = std::min(highest, row);
            lowest = std::max(lowest, row);
        }
        ASSERT_GE(y, highest - 1) << frequency;
        ASSERT_LE(y, lowest + 1) << frequency;
    }
}

TEST_F(EqualizerTest, BandsArePulledAndRevived) {
    MoveTo(GetPlace(1000, 12));
    user.Press(WindowInput::Left);
    MoveTo(GetPlace(2000, -6));
    Release();
    BandPoint band = bands.GetModel().bands[2];
    EXPECT_NEAR(std::pow(10, band.x), 2000, 20);
    EXPECT_NEAR(band.y, -6, 0.1);

    user.Pass(1000);
    // No enabled band is near, so the double click switches on one that was off: one enabled band
    // becomes two.
    MoveTo(GetPlace(100, 10));
    user.Press(WindowInput::Left);
    user.Release(WindowInput::Left);
    user.Press(WindowInput::Left);
    Release();
    int enabled = 0;
    for (const BandPoint& each : bands.GetModel().bands) enabled += each.enabled;
    EXPECT_EQ(enabled, 2);
}

TEST_F(EqualizerTest, ListeningEndsWithTheEditor) {
    user.modifiers = EkSystemEvent::Shift;
    MoveTo(GetPlace(300, -24));
    user.Press(WindowInput::Left);
    EXPECT_TRUE(bands.GetModel().listening);
    EXPECT_NEAR(bands.GetModel().listeningFrequency, 300, 3);
    // The button is still down, so it is the destructor that has to end the listening. The check
    // reads the processor because bands refers to nothing from here on.
    delete &bands;
    EXPECT_FALSE(equalizer.listening);
}

TEST_F(EqualizerTest, EachWindowEditsItsOwnBand) {
    const BandPoint third = bands.GetModel().bands[2];
    bands.ShowBandWindow(0);
    user.Pass(10);
    EkWindow& settings = *EkWindows::Get().GetWindows().back();
    EXPECT_EQ(settings.GetCaption(), u"Band 1 settings");
    if (const char* const folder = std::getenv("SHOW_WINDOWS")) {
        EkBitmap picture;
        EkWindows::Get().CopyWindowBitmap(settings, picture);
        picture.SavePNGFile(EkString::FromUTF8(std::string(folder) + "/band.png"));
    }
    // The window of band 0 was opened first and its band now has another type and order. None of
    // this may get into band 2 when its own window opens.
    bands.EditBand(0, [](BandPoint& band) {
        band.type = EkFilterType::HighPass6;
        band.order = 2;
    });
    bands.ShowBandWindow(2);
    user.Pass(10);
    const BandPoint now = bands.GetModel().bands[2];
    EXPECT_EQ(now.x, third.x);
    EXPECT_EQ(now.type, third.type);
}
