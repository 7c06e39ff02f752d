/*
 * Turns recorded samples into a bitmap once per change of view, and painting then just copies it.
 * SetImage and OnViewChanged both lead to RenderAudioImage: the visible fractions of the view
 * become a range of frames and a range of heights, and each channel is overlaid on the bitmap in
 * turn. With more frames than columns, a column shows the lowest and highest sample it covers;
 * otherwise lines join the single samples. Changing the scale or the orientation alone redraws
 * nothing until one of those two calls comes.
 */
#include "graphs/EkAudioImageGraph.h"

#include "foundation/EkException.h"
#include "foundation/Rounding.h"
#include "graphs/EkGraphEditor.h"

using Scale = EkAudioImageGraph::Scale;

namespace {

double ToHeight(Scale scale, double sample) {
    const double magnitude = std::fabs(sample);
    const auto decibels = [&](double range) {
        return std::max(20 * std::log10(std::max(magnitude, 1e-20)) / range + 1, 0.0);
    };
    switch (scale) {
    case Scale::Magnitude:
        return magnitude;
    case Scale::Power:
        return sample * sample;
    case Scale::Decibels90:
        return decibels(90);
    case Scale::Decibels120:
        return decibels(120);
    default:
        return sample;
    }
}

struct Extremes {
    float low, high;
};

// Several at once, since each comparison has to wait for the one before it.
Extremes FindExtremes(const float* samples, int64_t count) {
    // Needs at least one sample, since the first seeds all lanes. That also makes counts below 16
    // work, where lane 0 does everything.
    constexpr int lanes = 16;
    float low[lanes], high[lanes];
    std::fill(low, low + lanes, samples[0]);
    std::fill(high, high + lanes, samples[0]);
    int64_t i = 0;
    for (; i + lanes <= count; i += lanes)
        for (int lane = 0; lane < lanes; ++lane) {
            const float sample = samples[i + lane];
            low[lane] = sample < low[lane] ? sample : low[lane];
            high[lane] = sample > high[lane] ? sample : high[lane];
        }
    for (; i < count; ++i) {
        low[0] = std::min(low[0], samples[i]);
        high[0] = std::max(high[0], samples[i]);
    }
    // Limits the trace to full level, however far the samples exceed it.
    return {std::max(*std::min_element(low, low + lanes), -1.0f),
            std::min(*std::max_element(high, high + lanes), 1.0f)};
}

} // namespace

void RenderAudioImage(const EkAudioSampleBuffer& source, EkBitmap& bitmap, const AudioImage& image) {
    if (bitmap.IsEmpty()) throw EkException(u"Bitmap is not initialized.");
    const int64_t frames = image.lastFrame - image.firstFrame + 1;
    // Leaves the bitmap untouched. The negated comparison also rejects NaN.
    if (frames < 1 || image.firstFrame < 0 || image.lastFrame >= source.GetFrameCount() ||
        !(image.high > image.low))
        return;
    const int width = bitmap.GetWidth(), height = bitmap.GetHeight();
    const int columns = image.isVertical ? height : width, rows = image.isVertical ? width : height;
    // From the high end: the top, or the left.
    const auto getRow = [&](double sample) {
        const double row = (image.high - ToHeight(image.scale, sample)) * rows / (image.high - image.low);
        // One row beyond either edge is enough to stay out of sight, and keeps the later
        // conversion to int in range.
        return ClampNumber(row, -1, rows);
    };
    const auto getPoint = [&](double column, double row) {
        return image.isVertical ? EkPointF{row, height - 1 - column} : EkPointF{column, row};
    };

    for (size_t c = 0; c < source.channels.size(); ++c) {
        constexpr int opacity = 240;
        const EkColor color = (source.channels.size() == 1 ? image.singleColor
                               : c % 2 == 0                ? image.evenColor
                                                           : image.oddColor)
                                  .WithAlpha(opacity);
        const float* const samples = source.channels[c].data() + image.firstFrame;
        if (frames > columns) {
            Extremes last = FindExtremes(samples, 1);
            for (int64_t column = 0; column < columns; ++column) {
                // Neighbours share their boundary, so no frame is lost or counted twice: 10 frames
                // in 4 columns give 0-2, 2-5, 5-7 and 7-10, ends excluded. More frames than
                // columns means that none is empty.
                const int64_t start = column * frames / columns, end = (column + 1) * frames / columns;
                Extremes range = FindExtremes(samples + start, end - start);
                const Extremes own = range;
                // They touch, so that the trace has no gaps.
                range.low = std::min(range.low, last.high);
                range.high = std::max(range.high, last.low);
                // Keeps the range before it was widened, or one peak would spread on through the
                // columns after it.
                last = own;
                double from = getRow(range.high), to = getRow(range.low);
                // A range that crosses zero has its lowest height between its ends: -0.5 and 0.5
                // are both 0.5 high. So the bar runs from the larger magnitude down to the low
                // edge.
                if (image.scale != Scale::Linear && range.low < 0 && range.high > 0) {
                    from = getRow(std::max(-range.low, range.high));
                    to = rows - 1;
                }
                const auto [top, bottom] = std::minmax({int(from), int(to)});
                const int x = int(column), y = height - 1 - x;
                bitmap.FillRectangle(image.isVertical ? EkRect{top, y, bottom, y} : EkRect{x, top, x, bottom},
                                     color, EkColorOp::Overlay);
            }
        } else {
            // Puts the first sample on the first column and the last on the last: 5 frames in 9
            // columns are 2 apart. A single frame has no distance and becomes a level line below.
            const double step = frames > 1 ? double(columns - 1) / double(frames - 1) : 0;
            bitmap.SetLineStart(getPoint(0, getRow(samples[0])));
            for (int64_t i = 1; i < frames; ++i)
                bitmap.DrawLine(getPoint(double(i) * step, getRow(samples[i])), color, EkColorOp::Overlay);
            if (frames == 1)
                bitmap.DrawLine(getPoint(columns - 1, getRow(samples[0])), color, EkColorOp::Overlay);
        }
    }
    bitmap.Blur(0.2f);
}

void EkAudioImageGraph::SetImage(std::shared_ptr<const EkAudioSampleBuffer> newSource) {
    source = std::move(newSource);
    if (GetEditor()) OnViewChanged(*GetEditor());
    Invalidate();
}

void EkAudioImageGraph::OnViewChanged(EkGraphEditor& editor) {
    const GraphView view = editor.GetView(*this);
    if (!source || source->GetFrameCount() == 0 || !view.IsUsable()) return picture.Free();
    picture.Create(view.area.GetWidth(), view.area.GetHeight());
    // Rendering blends over what the bitmap holds, so it starts from a plain one.
    picture.Fill(0x00FFFFFF);

    AudioImage image;
    image.scale = scale;
    image.isVertical = isVertical;
    image.evenColor = editor.GetStateColor(EkStdColor::Blue);
    image.oddColor = editor.GetStateColor(EkStdColor::Red);
    image.singleColor = editor.GetStateColor(colorIndex);
    const int64_t frames = source->GetFrameCount();
    const auto getFrame = [&](double place) {
        // The end of the view, 1, would be one past the last frame: of 48000 frames, 0.25 gives
        // 12000 and 1 gives 47999.
        return std::clamp(int64_t(place * double(frames)), int64_t(0), frames - 1);
    };
    image.firstFrame = getFrame(isVertical ? view.y1 : view.x1);
    image.lastFrame = getFrame(isVertical ? view.y2 : view.x2);
    image.low = isVertical ? view.x1 : view.y1;
    image.high = isVertical ? view.x2 : view.y2;
    // The view runs from 0 to 1, but linear samples from -1 to 1: 0.75 becomes 0.5.
    if (scale == Scale::Linear) image.low = 2 * image.low - 1, image.high = 2 * image.high - 1;
    RenderAudioImage(*source, picture, image);
}

void EkAudioImageGraph::Paint(const EkGraphEditor& editor, EkDrawer& drawer) {
    constexpr int opacity = 200;
    const EkRect& area = editor.GetGraphArea();
    if (picture.GetWidth() == area.GetWidth() && picture.GetHeight() == area.GetHeight())
        drawer.BitBlt(area, picture, {}, opacity);
}
