/*
 * Draws a small picture from a text of shapes separated by semicolons. Draw splits the text, Path
 * turns each shape's commands into cubic curves, and Rasteriser has FreeType turn those into
 * coverage, one byte per pixel. The coverages are then blended in the order of the text, above a
 * halo or outline if one is wanted. At the end the colours are divided by their alpha and spread
 * into the transparent pixels.
 */
#include "PathPicture.h"

#include "foundation/EkException.h"
#include "foundation/EkList.h"
#include "graphics/EkFont.h"

#include <cmath>
#include <cstdlib>

#include <ft2build.h>
#include FT_OUTLINE_H
#include FT_STROKER_H

namespace {

using Coverage = std::vector<uint8_t>;

// Owns the FreeType handle. Rasteriser only copies it, so this object has to live longer.
struct Library {
    Library() {
        if (FT_Init_FreeType(&library)) throw EkException(u"FreeType doesn't start.");
    }
    ~Library() { FT_Done_FreeType(library); }
    FT_Library library = nullptr;
};

struct Line {
    // Their number is therefore 1 + 3n, which Fill and Stroke rely on when they tell curve points
    // from control points.
    std::vector<FT_Vector> points; // the first one, then three for each curve or side
    // Matters to Stroke, which puts round caps on open ends; filling closes each line anyway.
    bool isClosed = false;
};

class Path {
  public:
    // Reads everything at once, so the text may be a temporary: nothing follows next after
    // construction.
    Path(const std::string& text, int height) : next(text.c_str()), height(height) { Read(); }

    std::vector<Line> lines;

  private:
    // strtod skips blanks before a number and stops where it ends, so "3-4" reads as 3 and then
    // -4. A comma isn't skipped and throws.
    double Number() {
        char* end = nullptr;
        const double value = std::strtod(next, &end);
        if (end == next) throw EkException(EkString(u"A number is missing: ") + EkString::FromUTF8(next));
        next = end;
        return value;
    }
    // Pixels downwards become 1/64 upwards.
    FT_Vector Point(double x, double y) const {
        // With a height of 16, y = 4 becomes (16 - 4) * 64 = 768.
        return {FT_Pos(std::lround(x * 64)), FT_Pos(std::lround((height - y) * 64))};
    }
    void MoveTo(double newX, double newY) {
        x = newX, y = newY;
        // The other commands append to the last line, so a path has to begin with M, O or R.
        lines.push_back({{Point(x, y)}});
    }
    // A side is a curve whose control points lie on its ends, which keeps three points for every
    // piece.
    void LineTo(double newX, double newY) { CurveTo(x, y, newX, newY, newX, newY); }
    void CurveTo(double x1, double y1, double x2, double y2, double newX, double newY) {
        for (const FT_Vector& point : {Point(x1, y1), Point(x2, y2), Point(newX, newY)})
            lines.back().points.push_back(point);
        x = newX, y = newY;
    }
    void Rounded(double left, double top, double width, double tall, double radius) {
        // The distance of a control point from the corner, for a cubic close to a quarter circle:
        // with radius 10 it lies 4.48 from the corner and 5.52 from the arc's end.
        const double right = left + width, bottom = top + tall, pull = radius * 0.44772;
        MoveTo(left + radius, top);
        LineTo(right - radius, top);
        CurveTo(right - pull, top, right, top + pull, right, top + radius);
        LineTo(right, bottom - radius);
        CurveTo(right, bottom - pull, right - pull, bottom, right - radius, bottom);
        LineTo(left + radius, bottom);
        CurveTo(left + pull, bottom, left, bottom - pull, left, bottom - radius);
        LineTo(left, top + radius);
        CurveTo(left, top + pull, left + pull, top, left + radius, top);
        lines.back().isClosed = true;
    }

    void Read() {
        for (char command = 0;;) {
            while (*next == ' ') ++next;
            if (!*next) return;
            // Without a new letter the last command holds: "L3 4 5 6" draws two sides. Only
            // capitals are known, and all coordinates are absolute.
            if (std::isalpha(uint8_t(*next))) command = *next++;
            double n[6];
            const auto numbers = [&](int count) {
                for (int i = 0; i < count; ++i) n[i] = Number();
            };
            switch (command) {
            case 'M':
                numbers(2);
                MoveTo(n[0], n[1]);
                break;
            case 'L':
                numbers(2);
                LineTo(n[0], n[1]);
                break;
            case 'H':
                LineTo(Number(), y);
                break;
            case 'V':
                LineTo(x, Number());
                break;
            case 'C':
                numbers(6);
                CurveTo(n[0], n[1], n[2], n[3], n[4], n[5]);
                break;
            case 'Z':
                // The pen stays where it is and doesn't return to the line's start.
                lines.back().isClosed = true;
                break;
            case 'O':
                numbers(3);
                // Centre and radius become a square with fully rounded corners: 8 8 3 starts at 5
                // 5 and is 6 wide and tall.
                Rounded(n[0] - n[2], n[1] - n[2], 2 * n[2], 2 * n[2], n[2]);
                break;
            case 'R':
                numbers(5);
                Rounded(n[0], n[1], n[2], n[3], n[4]);
                break;
            default:
                // One step back, so that the message includes the letter just taken.
                throw EkException(EkString(u"No path has this command: ") + EkString::FromUTF8(next - 1));
            }
        }
    }

    const char* next;
    const int height;
    double x = 0, y = 0;
};

class Rasteriser {
  public:
    Rasteriser(FT_Library library, EkPoint size) : library(library), size(size) {}

    // All lines form one outline under FreeType's nonzero rule, so an inner line cuts a hole only
    // when it runs the opposite way.
    Coverage Fill(const std::vector<Line>& lines) const {
        std::vector<FT_Vector> points;
        std::vector<char> tags;
        std::vector<short> ends;
        for (const Line& line : lines) {
            for (size_t i = 0; i < line.points.size(); ++i) {
                points.push_back(line.points[i]);
                // Points 0, 3, 6 and so on lie on the curve; the two between them are its control
                // points.
                tags.push_back(i % 3 == 0 ? FT_CURVE_TAG_ON : FT_CURVE_TAG_CUBIC);
            }
            // FreeType wants the index of each contour's last point: lines of 4 and 7 points give
            // 3 and 10.
            ends.push_back(short(points.size() - 1));
        }
        FT_Outline outline{short(ends.size()), short(points.size()), points.data(),
                           tags.data(),        ends.data(),          0};
        return Render(outline);
    }

    // Each line by itself: where two cross, opposite directions would leave a hole.
    Coverage Stroke(const std::vector<Line>& lines, double width) const {
        Coverage all(GetCount());
        FT_Stroker stroker;
        FT_Stroker_New(library, &stroker);
        // The stroker takes the radius in 1/64 pixel, hence 32 instead of 64: a width of 1.5 gives
        // 48, which is 0.75 pixels to each side.
        FT_Stroker_Set(stroker, FT_Fixed(std::lround(width * 32)), FT_STROKER_LINECAP_ROUND,
                       FT_STROKER_LINEJOIN_ROUND, 0);
        for (const Line& line : lines) {
            // Forgets the line before, which would otherwise be counted and exported again.
            FT_Stroker_Rewind(stroker);
            // A copy, because FreeType's functions take pointers to points that aren't const.
            std::vector<FT_Vector> points = line.points;
            FT_Stroker_BeginSubPath(stroker, &points[0], !line.isClosed);
            for (size_t i = 1; i + 2 < points.size(); i += 3)
                FT_Stroker_CubicTo(stroker, &points[i], &points[i + 1], &points[i + 2]);
            FT_Stroker_EndSubPath(stroker);
            FT_UInt pointCount = 0, contourCount = 0;
            FT_Stroker_GetCounts(stroker, &pointCount, &contourCount);
            FT_Outline outline;
            FT_Outline_New(library, pointCount, FT_Int(contourCount), &outline);
            // Export appends behind the points already counted, so the counts go back to zero
            // while the allocated room stays.
            outline.n_points = outline.n_contours = 0;
            FT_Stroker_Export(stroker, &outline);
            const Coverage one = Render(outline);
            FT_Outline_Done(library, &outline);
            // The greater value, not the sum, so that crossings look no denser than the lines: 200
            // and 100 stay 200.
            for (size_t i = 0; i < all.size(); ++i) all[i] = std::max(all[i], one[i]);
        }
        FT_Stroker_Done(stroker);
        return all;
    }

    // In the middle of the picture.
    Coverage Write(const EkString& text) const {
        EkFont font;
        font.LoadShipped(EkFont::Shipped::Medium);
        font.SetSize(11);
        EkRect ink;
        int pen = 0;
        // Used by both passes: the first collects the inked area, the second draws with the shift
        // that follows from it. The pen must advance alike in both.
        const auto place = [&](const EkGlyph& glyph) {
            return EkRect::FromSize(pen + glyph.left, glyph.top, glyph.mask->GetWidth(),
                                    glyph.mask->GetHeight());
        };
        for (const char16_t character : std::u16string_view(text)) {
            const EkGlyph& glyph = font.GetGlyph(character);
            // A glyph without a mask, as for a blank, only moves the pen.
            if (glyph.mask) ink = ink.Union(place(glyph));
            pen += glyph.advance;
        }
        // Centres the ink and not the advance widths: ink that starts at 1 and is 20 wide moves by
        // 5 in a picture 32 wide, leaving 6 on either side.
        const EkPoint shift{(size.x - ink.GetWidth()) / 2 - ink.x1, (size.y - ink.GetHeight()) / 2 - ink.y1};
        Coverage all(GetCount());
        pen = 0;
        for (const char16_t character : std::u16string_view(text)) {
            const EkGlyph& glyph = font.GetGlyph(character);
            if (glyph.mask) {
                const EkRect area = place(glyph).Moved(shift);
                // Text larger than the picture is cut off at the edges.
                for (int y = std::max(area.y1, 0); y <= std::min(area.y2, size.y - 1); ++y)
                    for (int x = std::max(area.x1, 0); x <= std::min(area.x2, size.x - 1); ++x)
                        all[size_t(y * size.x + x)] = glyph.mask->GetRow(y - area.y1)[x - area.x1];
            }
            pen += glyph.advance;
        }
        return all;
    }

  private:
    size_t GetCount() const { return size_t(size.x) * size_t(size.y); }
    Coverage Render(FT_Outline& outline) const {
        Coverage pixels(GetCount());
        FT_Bitmap bitmap{};
        bitmap.rows = unsigned(size.y);
        bitmap.width = unsigned(size.x);
        // Positive, which to FreeType means that the top row comes first, as in the finished
        // picture.
        bitmap.pitch = size.x;
        bitmap.buffer = pixels.data();
        bitmap.num_grays = 256;
        bitmap.pixel_mode = FT_PIXEL_MODE_GRAY;
        if (FT_Outline_Get_Bitmap(library, &outline, &bitmap)) throw EkException(u"A path can't be drawn.");
        return pixels;
    }

    FT_Library library;
    EkPoint size;
};

struct Pixel {
    double red = 0, green = 0, blue = 0, alpha = 0; // 0..1, colours times alpha
};

void Blend(std::vector<Pixel>& picture, const Coverage& coverage, EkColor color) {
    for (size_t i = 0; i < picture.size(); ++i) {
        // Coverage scales the colour's own alpha: full coverage with alpha 153 gives 0.6. The rest
        // of what lies below shows through.
        const double alpha = coverage[i] / 255. * color.alpha / 255, rest = 1 - alpha;
        Pixel& pixel = picture[i];
        pixel = {pixel.red * rest + color.red / 255. * alpha, pixel.green * rest + color.green / 255. * alpha,
                 pixel.blue * rest + color.blue / 255. * alpha, pixel.alpha * rest + alpha};
    }
}

// Transparent pixels take the colour of their neighbours, or stretching would draw dark fringes.
void SpreadColors(EkBitmap& picture) {
    const EkRect area = picture.GetArea();
    std::vector<bool> isKnown;
    for (const EkColor pixel : picture.GetPixels()) isKnown.push_back(pixel.alpha > 0);
    // Each pass colours one more ring around the known pixels, until nothing changes. In a wholly
    // transparent picture no pixel finds a neighbour and the first pass is the last.
    for (bool isChanged = true; isChanged;) {
        isChanged = false;
        // New pixels go into a copy, or those coloured in this pass would already count for their
        // neighbours and the result would depend on the direction of the scan.
        std::vector<bool> now = isKnown;
        for (int y = 0; y <= area.y2; ++y)
            for (int x = 0; x <= area.x2; ++x) {
                const auto at = [&](int column, int row) {
                    return size_t(row * picture.GetWidth() + column);
                };
                if (isKnown[at(x, y)]) continue;
                int count = 0, red = 0, green = 0, blue = 0;
                for (int row = std::max(y - 1, 0); row <= std::min(y + 1, area.y2); ++row)
                    for (int column = std::max(x - 1, 0); column <= std::min(x + 1, area.x2); ++column) {
                        if (!isKnown[at(column, row)]) continue;
                        const EkColor near = picture.GetRow(row)[column];
                        ++count, red += near.red, green += near.green, blue += near.blue;
                    }
                if (!count) continue;
                // Alpha stays 0, so the picture itself looks the same.
                picture.GetRow(y)[x] = EkColor::FromRGB(red / count, green / count, blue / count, 0);
                now[at(x, y)] = isChanged = true;
            }
        isKnown = now;
    }
}

} // namespace

EkBitmap PathPicture::Draw(Edge edge) const {
    const Library freetype;
    const Rasteriser rasteriser(freetype.library, size);
    constexpr double haloWidth = 1.8, outlineWidth = 2.4; // both sides together
    const double wider = edge == Edge::Halo ? haloWidth : outlineWidth;
    const auto widened = [&](Coverage&& fill, const Coverage& stroke) {
        for (size_t i = 0; i < fill.size(); ++i) fill[i] = std::max(fill[i], stroke[i]);
        return std::move(fill);
    };

    struct Shape {
        Coverage coverage;
        EkColor color;
    };
    std::vector<Shape> drawn;
    // Gathers the widened shapes of the whole picture, to be drawn once below them all. Drawn
    // shape by shape, an edge would cover the shapes before it.
    Coverage around(size_t(size.x) * size_t(size.y));
    EkColor color = edge == Edge::Outline ? 0xFFFFFFFF : 0xFFE9E6DD;
    EkStringList parts;
    shapes.Split(u';', parts);
    for (const EkString& part : parts) {
        const std::string text = part.ToUTF8();
        if (text.empty()) continue;
        const std::string rest = text.substr(1);
        if (text[0] == '#') {
            // Holds for the parts that follow, up to the next colour.
            color = EkColor::FromText(EkString::FromUTF8(rest));
            continue;
        }
        if (text[0] == 't') {
            // The character after the t is dropped as a separator. Text adds nothing to around and
            // so gets no halo or outline.
            drawn.push_back({rasteriser.Write(EkString::FromUTF8(rest.substr(1))), color});
            continue;
        }
        const size_t blank = rest.find(' ');
        // "s2 M1 1" has width 2, while "s M1 1" with the blank right behind the letter gets 1.5.
        // The path starts at that blank, so there has to be one.
        const double width = text[0] == 'f' ? 0 : blank == 0 ? 1.5 : std::atof(rest.c_str());
        const Path path(rest.substr(blank), size.y);
        // Coverage of the shape grown by half of more on each side: a stroke just gets wider, 1.5
        // and 2.4 making 3.9, while a fill is joined with a stroke along its edge.
        const auto coverage = [&](double more) {
            if (text[0] == 's') return rasteriser.Stroke(path.lines, width + more);
            Coverage fill = rasteriser.Fill(path.lines);
            return more > 0 ? widened(std::move(fill), rasteriser.Stroke(path.lines, more)) : fill;
        };
        drawn.push_back({coverage(0), color});
        if (edge != Edge::None) around = widened(std::move(around), coverage(wider));
    }

    std::vector<Pixel> pixels(around.size());
    if (edge != Edge::None) Blend(pixels, around, edge == Edge::Halo ? 0x99000000 : 0xFF000000);
    for (const Shape& shape : drawn) Blend(pixels, shape.coverage, shape.color);

    EkBitmap picture(size.x, size.y);
    for (size_t i = 0; i < pixels.size(); ++i) {
        const Pixel& pixel = pixels[i];
        const auto level = [&](double value) {
            // Undoes the multiplication by alpha: 0.3 at alpha 0.75 is 0.4, so 102. Without alpha
            // there is nothing to divide by.
            return pixel.alpha > 0 ? int(std::lround(value / pixel.alpha * 255)) : 0;
        };
        const int alpha = int(std::lround(pixel.alpha * 255));
        // An outlined picture has only full or no alpha: 127 becomes 0 and 128 becomes 255.
        picture.GetPixels()[i] = EkColor::FromRGB(level(pixel.red), level(pixel.green), level(pixel.blue),
                                                  edge != Edge::Outline ? alpha
                                                  : alpha < 128         ? 0
                                                                        : 255);
    }
    // Goes by the final alpha, so it has to follow the loop above; pixels that the outline's
    // threshold cleared are coloured anew as well.
    SpreadColors(picture);
    return picture;
}
