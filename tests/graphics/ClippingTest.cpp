/*
 * Checks that clipping changes only where an operation draws, never what it draws. An Order holds
 * random arguments for all operations of the table. Each operation then draws the same order twice
 * over the same noise: once as a whole, and once tile by tile through a moving clip rectangle.
 * Both pictures must be equal to the last bit. A separate test covers how a clip rectangle is cut
 * to the picture.
 */
#include "graphics/EkAlphaMask.h"
#include "graphics/EkBitmap.h"

#include <gtest/gtest.h>

#include <functional>
#include <random>

namespace {

using Random = std::mt19937;

// Alpha is random too, so blending meets translucent targets and sources. A width or height of 0
// is allowed and gives an empty bitmap.
EkBitmap MakeNoise(Random& random, int width, int height) {
    EkBitmap bitmap(width, height);
    for (EkColor& pixel : bitmap.GetPixels()) pixel = uint32_t(random());
    return bitmap;
}

// Everything that an operation may be asked for. Most of it lies near the picture, some of it far outside.
struct Order {
    EkRect area, part;
    EkPoint origin, from, to;
    EkPointF preciseFrom, preciseTo;
    std::vector<EkPoint> points;
    int radius, opacity;
    EkColor color, otherColor;
    EkColorOp op;
    EkBitmap picture;
    EkAlphaMask mask;

    explicit Order(Random& random) {
        // Three orders in four keep to -30 to 89, around a picture of 61 x 47. The others reach
        // from -4970 to 5029.
        const int reach = random() % 4 == 0 ? 5000 : 60;
        const auto coordinate = [&] {
            // One coordinate in a hundred may be any int at all, which brings overflow in sums and
            // differences within reach.
            if (random() % 100 == 0) return int(random());
            return int(random() % uint32_t(2 * reach)) - reach + 30;
        };
        const auto point = [&] { return EkPoint{coordinate(), coordinate()}; };
        const auto precise = [&] {
            return EkPointF{coordinate() + double(random() % 1000) / 1000, coordinate() + 0.3};
        };
        const auto rectangle = [&] {
            const EkPoint a = point(), b = point();
            // One rectangle in eight keeps its corners unsorted, so right may lie before left and
            // bottom above top.
            return random() % 8 == 0 ? EkRect{a.x, a.y, b.x, b.y}
                                     : EkRect{std::min(a.x, b.x), std::min(a.y, b.y), std::max(a.x, b.x),
                                              std::max(a.y, b.y)};
        };
        // All values come from one generator in this order. Another call in between changes every
        // order that follows, and with it the round number of a known failure.
        area = rectangle();
        part = rectangle();
        // Mostly the source part starts at -10 to 19 and is 0 to 29 wide and high, so it often
        // overlaps a picture of up to 39 x 39 and may hang over its edges or be empty.
        if (random() % 4) {
            origin = {int(random() % 30) - 10, int(random() % 30) - 10};
            part = EkRect::FromSize(origin.x, origin.y, int(random() % 30), int(random() % 30));
        }
        from = point();
        to = point();
        preciseFrom = precise();
        // One line in four is almost vertical: over its whole height x moves by just 0.01, which
        // makes the slope extreme.
        preciseTo = random() % 4 ? precise() : EkPointF{preciseFrom.x + 0.01, precise().y};
        // 0 to 11 points, so polygons without an area occur as well.
        for (uint32_t count = random() % 12; count > 0; --count) points.push_back(point());
        radius = int(random() % uint32_t(reach));
        // Half of the orders are fully opaque, the rest spread over 0 to 255.
        opacity = random() % 2 ? 255 : int(random() % 256);
        color = uint32_t(random());
        otherColor = uint32_t(random());
        op = EkColorOp(random() % 17);
        picture = MakeNoise(random, int(random() % 40), int(random() % 40));
        mask = EkAlphaMask(int(random() % 40), int(random() % 40));
        // About half of the mask is zero, so there are gaps between the covered pixels.
        for (int y = 0; y < mask.GetHeight(); ++y)
            for (int x = 0; x < mask.GetWidth(); ++x)
                mask.GetRow(y)[x] = random() % 2 ? uint8_t(random()) : 0;
        // Spans are built for every other mask on average, so that drawing is tried with and
        // without them.
        if (random() % 2) mask.BuildSpans();
    }
};

using Operation = void (*)(EkBitmap&, const Order&);
// The lambdas capture nothing, so they convert to plain function pointers. Each uses the fields it
// needs and ignores the rest. The name appears in failure messages.
const struct {
    const char* name;
    Operation draw;
} operations[] = {
    {"BitBlt", [](EkBitmap& b, const Order& o) { b.BitBlt(o.area, o.picture, o.origin, o.opacity, o.op); }},
    {"CopyWithOpacity",
     [](EkBitmap& b, const Order& o) { b.CopyWithOpacity(o.area, o.picture, o.origin, o.opacity); }},
    {"PatBlt", [](EkBitmap& b, const Order& o) { b.PatBlt(o.area, o.picture, o.part, o.opacity, o.op); }},
    {"StretchBlt",
     [](EkBitmap& b, const Order& o) { b.StretchBlt(o.area, o.picture, o.part, o.opacity, o.op); }},
    {"StretchWhole",
     [](EkBitmap& b, const Order& o) {
         b.StretchBlt(o.area, o.picture, o.picture.GetArea(), o.opacity, o.op);
     }},
    {"StretchBltH",
     [](EkBitmap& b, const Order& o) { b.StretchBltH(o.area, o.picture, o.part, o.opacity, o.op); }},
    {"StretchBltV",
     [](EkBitmap& b, const Order& o) { b.StretchBltV(o.area, o.picture, o.part, o.opacity, o.op); }},
    {"DrawAlphaMask",
     [](EkBitmap& b, const Order& o) { b.DrawAlphaMask(o.area, o.mask, o.origin, o.color, o.op); }},
    {"FillRectangle", [](EkBitmap& b, const Order& o) { b.FillRectangle(o.area, o.color, o.op); }},
    {"Rectangle", [](EkBitmap& b, const Order& o) { b.Rectangle(o.area, o.color, o.op); }},
    {"ModulateHorizontalSpan",
     [](EkBitmap& b, const Order& o) { b.ModulateHorizontalSpan(o.from.x, o.from.y, o.to.x, o.color, 9); }},
    {"ModulateVerticalSpan",
     [](EkBitmap& b, const Order& o) { b.ModulateVerticalSpan(o.from.x, o.from.y, o.to.y, o.color, 9); }},
    {"RoundRectangle",
     [](EkBitmap& b, const Order& o) { b.RoundRectangle(o.area, o.radius, o.color, o.op); }},
    {"FillRoundRectangle",
     [](EkBitmap& b, const Order& o) { b.FillRoundRectangle(o.area, o.radius, o.color, o.op); }},
    {"Circle", [](EkBitmap& b, const Order& o) { b.Circle(o.from, o.radius, o.color, o.op); }},
    {"FillCircle", [](EkBitmap& b, const Order& o) { b.FillCircle(o.from, o.radius, o.color, o.op); }},
    {"FillPolygon", [](EkBitmap& b, const Order& o) { b.FillPolygon(o.points, o.color, o.op); }},
    {"PolyLine", [](EkBitmap& b, const Order& o) { b.PolyLine(o.points, o.color, o.op); }},
    {"DrawDottedLine",
     [](EkBitmap& b, const Order& o) { b.DrawDottedLine(o.from, o.to, o.color, o.otherColor); }},
    {"DrawLine",
     [](EkBitmap& b, const Order& o) {
         // The start must be set on every call, because one order is drawn many times on the same
         // bitmap.
         b.SetLineStart(o.preciseFrom);
         b.DrawLine(o.preciseTo, o.color, o.op);
     }},
    {"ChangeContrast", [](EkBitmap& b, const Order& o) { b.ChangeContrast(o.radius * 9, o.opacity); }},
};

} // namespace

// A control is painted through its dirty rectangle, so each part must look as it does in the whole.
TEST(Clipping, PicturesDrawnInPartsEqualThoseDrawnAtOnce) {
    // The fixed seed repeats the same sequence in each run.
    Random random(7);
    for (const auto& operation : operations) {
        int changed = 0;
        for (int round = 0; round < 400; ++round) {
            const Order order(random);
            const EkBitmap background = MakeNoise(random, 61, 47);
            EkBitmap whole = background, parts = background;
            operation.draw(whole, order);
            // Tiles are 1 to 20 pixels wide and high and don't overlap, so each pixel is drawn
            // once; a second blend would change it. Tiles at the right and bottom may exceed the
            // picture: with 20 columns each, the fourth starts at 60 and has just one left.
            const int across = int(random() % 20) + 1, down = int(random() % 20) + 1;
            for (int y = 0; y < parts.GetHeight(); y += down)
                for (int x = 0; x < parts.GetWidth(); x += across) {
                    parts.SetClipRect(EkRect::FromSize(x, y, across, down));
                    operation.draw(parts, order);
                }
            ASSERT_TRUE(std::ranges::equal(whole.GetPixels(), parts.GetPixels()))
                << operation.name << " in round " << round << " with operator " << int(order.op);
            // Equal pictures prove nothing if both stayed blank, so the rounds that changed the
            // background are counted.
            changed += !std::ranges::equal(whole.GetPixels(), background.GetPixels());
        }
        EXPECT_GT(changed, 50) << operation.name << " hardly draws anything";
    }
}

TEST(Clipping, KeepsRectanglesInsideThePicture) {
    EkBitmap bitmap(100, 50);
    bitmap.SetClipRect({-10, -10, 10000, 10000});
    // Corners are inclusive, hence 99 and 49 for a picture of 100 x 50.
    EXPECT_EQ(bitmap.GetClipRect(), (EkRect{0, 0, 99, 49}));
    bitmap.SetClipRect({200, 0, 300, 20});
    EXPECT_TRUE(bitmap.GetClipRect().IsEmpty());
    // With an empty clip rectangle even a fill of the whole area must write nothing.
    bitmap.FillRectangle(bitmap.GetArea(), 0xFFFFFFFF);
    EXPECT_EQ(bitmap.GetRow(0)[99], EkColor());
}
