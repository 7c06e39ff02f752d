/*
 * Draws each band as a numbered circle with handles for width and dynamic gain, and turns mouse
 * input into edits. Find decides what lies under the mouse, and clicks, wheel and cursor build on
 * its answer. A left press on a part goes to Grab, which remembers it in `dragged`; from then on
 * mouse events go to Drag, until OnDragEnd releases the band. Band values are read from the owner
 * as a copy and changed through its EditBand, whereas dynamic gains are written to dynamicGains
 * directly.
 */
#include "graphs/equalizer/EkPullPointGraph.h"

#include "foundation/EkFormatter.h"
#include "foundation/Rounding.h"
#include "graphs/equalizer/EkEqualizerEditor.h"

using Event = EkSystemEvent;
using Model = EkEqualizerBase;

namespace {

constexpr int barLength = 50; // pixels
constexpr double fineStep = 0.0005, coarseStep = 0.005;

// Of the handles, which grow with the numbers in them.
int GetRadius(const EkGraphEditor& editor) { return std::max(editor.ScaleX(5), 5); }

EkPoint GetPixel(const GraphView& view, const BandPoint& band) {
    return {ToInteger(RoundHalfUp(view.ToPixelX(band.x))), ToInteger(RoundHalfUp(view.ToPixelY(band.y)))};
}

// The hues of the first four bands are 0, 31, 63 and 95. The value alternates between 120 and 60,
// which sets neighbours further apart.
EkColor GetPointColor(int band) {
    EkColor color = 0xFF000000;
    color.SetHSV(band * 32 - (band > 0), 100, band % 2 ? 60 : 120);
    return color;
}

// 0..1 of what the handles can reach.
double GetDynamicShare(double gain) { return (gain + 24) / 48; }

} // namespace

EkGraph::Range EkPullPointGraph::GetRange() const {
    return {Model::LowestX, Model::HighestX, -Model::HighestGain, Model::HighestGain};
}

// ---- Painting ----

void EkPullPointGraph::Paint(const EkGraphEditor& editor, EkDrawer& drawer) {
    const EkClipScope clip(drawer, editor.GetGraphArea());
    const GraphView view = editor.GetView(*this);
    const Model model = owner.GetModel();
    const int radius = GetRadius(editor);
    // From last to first, so that lower numbers lie on top where points overlap; Find prefers them
    // too among enabled bands.
    for (int i = Model::BandCount - 1; i >= 0; --i) {
        const BandPoint& band = model.bands[i];
        const auto uses = GetFilterTypeUses(band.type);
        const EkPoint place = GetPixel(view, band);
        const int opacity = band.enabled ? drawer.GetStateAlpha() : drawer.GetStateAlpha() * 51 / 256;
        const EkColor color = GetPointColor(i).WithAlpha(opacity * 221 / 256);
        if (band.enabled && uses.quality) {
            // With a radius of 5 and q = 0.5 the bar ends 5 + 10 + 20 = 35 pixels from the centre.
            // At q = 1 it ends barLength past the circle, which is as far as Find looks.
            const int width = int(RoundHalfUp(radius + 10 + 40 * band.q));
            drawer.FillRectangle({place.x - width + 1, place.y - 1, place.x - radius, place.y + 1}, color);
            drawer.FillRectangle({place.x + radius, place.y - 1, place.x + width - 1, place.y + 1}, color);
            for (const int x : {place.x - width, place.x + width})
                drawer.FillRectangle({x - 1, place.y - 3, x + 1, place.y + 3}, color);
        }
        if (band.enabled && uses.gain && hasDynamicGain) {
            // Both bars share 20 pixels: at 0 dB each gets 10, at 12 dB the share is 0.75 and the
            // upper gets 15, the lower 5.
            const double share = GetDynamicShare(dynamicGains[i]);
            const int up = radius + int(20 * share), down = radius + int(20 * (1 - share));
            drawer.FillRectangle({place.x - 1, place.y - up, place.x + 1, place.y - radius}, color);
            drawer.FillRectangle({place.x - 1, place.y + radius, place.x + 1, place.y + down}, color);
            for (const int y : {place.y - up, place.y + down})
                drawer.FillRectangle({place.x - 3, y - 1, place.x + 3, y + 1}, color);
        }
        drawer.FillCircle(place, radius, color);
        const int room = 4 * radius; // the text stays in the middle, however high it is
        drawer.AlignedTextOut(drawer.GetFont(int(EkStdFont::Small)),
                              {place.x - room, place.y - room, place.x + room, place.y + room},
                              EkString::FromInteger(i + 1),
                              EkDrawer::TextCentered | EkDrawer::TextMiddle | EkDrawer::SingleLine,
                              EkColor::FromRGB(255, 255, 255, opacity));
    }
}

EkString EkPullPointGraph::GetHint(const EkGraphEditor& editor) const {
    // `dragged` names a band only during a drag, so its index may be used only after this check.
    if (!editor.IsDragging(*this)) return {};
    const BandPoint band = owner.GetModel().bands[dragged.band];
    if (dragged.part == Part::Point) return editor.FormatPointValue({band.x, band.y});
    if (dragged.part == Part::Width) return FormatText(u"Q\n{0;.2}", band.GetQuality());
    return FormatText(Translate(u"Dynamic gain\n{+0.2} dB"), dynamicGains[dragged.band]);
}

// ---- What lies where ----

EkPullPointGraph::Place EkPullPointGraph::Find(const EkGraphEditor& editor, EkPoint point) const {
    if (!editor.GetGraphArea().Contains(point)) return {};
    const GraphView view = editor.GetView(*this);
    const Model model = owner.GetModel();
    const int radius = GetRadius(editor);
    Place found, disabled;
    // Each call looks for one part, and the first call with a hit decides: circles, then width
    // bars, then gain bars. Among enabled bands the lowest number wins.
    const auto look = [&](Part part, auto isHit) {
        for (int i = 0; i < Model::BandCount && found.band < 0; ++i) {
            const BandPoint& band = model.bands[i];
            const EkPoint way = point - GetPixel(view, band);
            // The last value marks the handle to the left of or above the point, for which Drag
            // has to turn the direction round.
            const Place place{part, i,
                              part == Part::Width ? way.x < 0 : part == Part::DynamicGain && way.y < 0};
            if (isHit(band, way)) (band.enabled ? found : disabled) = place;
        }
        // A disabled circle counts only where no enabled one lies, yet it comes before the bars of
        // other bands, so a double click can still switch it on.
        if (found.band < 0 && part == Part::Point) found = disabled;
    };
    look(Part::Point, [=](const BandPoint&, EkPoint way) {
        return std::abs(way.x) <= radius && std::abs(way.y) <= radius;
    });
    look(Part::Width, [=](const BandPoint& band, EkPoint way) {
        // The full possible length counts, not just the painted bar, so a narrow width is as easy
        // to grasp as a large one.
        return band.enabled && GetFilterTypeUses(band.type).quality && std::abs(way.y) <= radius &&
               std::abs(way.x) <= radius + barLength;
    });
    look(Part::DynamicGain, [=, this](const BandPoint& band, EkPoint way) {
        return hasDynamicGain && band.enabled && GetFilterTypeUses(band.type).gain &&
               std::abs(way.x) <= radius && std::abs(way.y) <= radius + barLength;
    });
    return found;
}

std::optional<EkStdCursor> EkPullPointGraph::GetCursorAt(const EkGraphEditor& editor, EkPoint point) const {
    // The mouse may have left the part it grabbed, so `dragged` decides here and not Find.
    if (editor.IsDragging(*this))
        return dragged.part == Part::Point ? EkStdCursor::Move : EkStdCursor::Hollow;
    switch (Find(editor, point).part) {
    case Part::Point:
        return EkStdCursor::Move;
    case Part::Width:
        return EkStdCursor::ArrowLeftRight;
    case Part::DynamicGain:
        return EkStdCursor::ArrowUpDown;
    default:
        return {};
    }
}

// ---- Mouse ----

bool EkPullPointGraph::OnSystemEvent(EkGraphEditor& editor, const Event& event) {
    if (!event.IsMouse()) return false;
    const EkPoint point = editor.GetPoint(event);
    // Ahead of the switch, so that no click or wheel step starts something else in the middle of a
    // drag.
    if (editor.IsDragging(*this)) {
        Drag(editor, point, event.modifiers);
        return true;
    }
    const Place place = Find(editor, point);
    switch (event.type) {
    case Event::LeftButtonDown:
        if (place.part != Part::None) Grab(editor, place, point);
        return place.part != Part::None;
    case Event::RightButtonDown:
        // Stored even when nothing was hit, so a press on an empty place can't pair with a release
        // on a band.
        rightPressed = place;
        return place.part != Part::None;
    case Event::RightButtonUp:
        if (place.part == Part::None || !(place == rightPressed)) return false;
        place.part == Part::Point ? owner.ShowBandWindow(place.band) : Reset(place);
        return true;
    case Event::LeftDoubleClick:
        return OnDoubleClick(editor, point);
    case Event::MouseWheel: {
        const Model model = owner.GetModel();
        if (place.part != Part::Point || !GetFilterTypeUses(model.bands[place.band].type).quality)
            return false;
        const double step = event.modifiers & Event::Ctrl ? fineStep : 0.025;
        owner.EditBand(place.band, [&](BandPoint& band) { band.q += event.GetWheelSteps() * step; });
        return true;
    }
    default:
        return false;
    }
}

void EkPullPointGraph::Reset(const Place& place) {
    // The dynamic gain isn't among the band's settings. EditBand is called even so, with a change
    // that leaves the band alone, for the redraw and the change event it brings.
    if (place.part == Part::DynamicGain) dynamicGains[place.band] = 0;
    owner.EditBand(place.band, [&](BandPoint& band) {
        if (place.part == Part::Width) band.q = BandPoint().q;
    });
}

bool EkPullPointGraph::OnDoubleClick(EkGraphEditor& editor, EkPoint point) {
    const Place place = Find(editor, point);
    if (place.part == Part::None) return ReviveBand(editor, point);
    if (place.part == Part::Point)
        owner.EditBand(place.band, [](BandPoint& band) { band.enabled = !band.enabled; });
    else
        Reset(place);
    return true;
}

bool EkPullPointGraph::ReviveBand(EkGraphEditor& editor, EkPoint point) {
    if (!editor.GetGraphArea().Contains(point)) return false;
    const EkPointF value = editor.GetView(*this).ToValue(point);
    const Model model = owner.GetModel();
    int nearest = -1;
    double distance = 0;
    // Looks for the disabled band closest to the click. Squared distances in axis units are enough
    // for comparing, and at equal distance the lower number stays. If all bands are on, `nearest`
    // remains -1 and the click isn't taken.
    for (int i = 0; i < Model::BandCount; ++i) {
        const BandPoint& band = model.bands[i];
        const double own = std::pow(band.x - value.x, 2) + std::pow(band.y - value.y, 2);
        if (band.enabled || (nearest >= 0 && own >= distance)) continue;
        nearest = i;
        distance = own;
    }
    if (nearest < 0) return false;
    owner.EditBand(nearest, [&](BandPoint& band) {
        // Comes first, so that the reset can't undo the values set after it.
        band.ResetSettings();
        band.enabled = true;
        band.x = value.x;
        band.y = value.y;
    });
    // The button is still down from the second click, so the new point can be dragged at once.
    Grab(editor, {Part::Point, nearest}, point);
    return true;
}

// Called with true and later with false for the same `dragged`, so that each edit begun at the
// host is also ended. For a dynamic gain the host is told nothing.
void EkPullPointGraph::Hold(bool isHeld) {
    using Automation = EkEqualizerAutomation;
    if (dragged.part == Part::Point)
        owner.HoldParameters(dragged.band, {Automation::Frequency, Automation::Gain}, isHeld);
    if (dragged.part == Part::Width) owner.HoldParameters(dragged.band, {Automation::Quality}, isHeld);
    // While it is held it may be heard alone.
    EkEqualizerProcessor& equalizer = owner.GetEqualizer();
    const EkSynchronizerGuard guard(equalizer.lock);
    // -1 means that no band is held. The processor is shared, so this needs its lock.
    equalizer.selectedBand = isHeld ? dragged.band : -1;
    if (equalizer.autoListen) equalizer.UpdateFilters();
}

void EkPullPointGraph::Grab(EkGraphEditor& editor, const Place& place, EkPoint point) {
    // Has to be set before Hold, which reads it; `last` is where the first Drag measures from.
    dragged = place;
    last = point;
    editor.BeginDrag(*this);
    Hold(true);
}

void EkPullPointGraph::OnDragEnd(EkGraphEditor&) {
    // Hold still needs the band in `dragged` to end its edits, so clearing comes second.
    Hold(false);
    dragged = {};
}

void EkPullPointGraph::Drag(EkGraphEditor& editor, EkPoint point, uint8_t modifiers) {
    const bool fine = modifiers & Event::Ctrl;
    const EkPoint moved = point - last;
    // Putting the cursor back, as done below, can bring an event at `last` itself, which has
    // nothing to change.
    if (moved == EkPoint()) return;
    if (dragged.part == Part::Point) {
        const EkPointF value = editor.GetView(*this).ToValue(point);
        const Range range = GetRange();
        last = point;
        owner.EditBand(dragged.band, [&](BandPoint& band) {
            // Without Ctrl the point follows the mouse exactly. With it, 10 pixels move it by 10 *
            // 0.0005 = 0.5 % of the axis.
            if (!(modifiers & Event::Shift))
                band.x = fine ? band.x + moved.x * fineStep * (range.maxX - range.minX) : value.x;
            // Pixels count downwards and levels upwards, hence the minus.
            if (!(modifiers & Event::Alt))
                band.y = fine ? band.y - moved.y * fineStep * (range.maxY - range.minY) : value.y;
        });
        return;
    }
    // Away from the point means more. The mouse stays, so that the screen doesn't end.
    const double way = dragged.part == Part::Width ? moved.x : moved.y;
    // On the left handle, 10 pixels to the left give -(-10) * 0.005 = 0.05 more.
    const double change = (dragged.isBefore ? -way : way) * (fine ? fineStep : coarseStep);
    if (dragged.part == Part::DynamicGain) {
        double& gain = dynamicGains[dragged.band];
        // Clamped as a share, which keeps the gain within -24 to 24 dB. From 0 dB a change of 0.05
        // gives 48 * 0.55 - 24 = 2.4 dB.
        gain = 48 * ClampNumber(GetDynamicShare(gain) + change, 0, 1) - 24;
    }
    owner.EditBand(dragged.band, [&](BandPoint& band) {
        if (dragged.part == Part::Width) band.q += change;
    });
    // `last` stays if the cursor could be put back there; otherwise the next movement is measured
    // from where the mouse is now, or this one would count twice.
    if (!editor.SetCursorPosition(last)) last = point;
}

void EkPullPointGraph::StoreHelp(EkXMLItem& element) const {
    AddHelp(element,
            u"<control>Left mouse button</control> can be used to drag a <i>point</i> or <i>point width</i>. "
            u"Hold <control>Ctrl</control> for more accuracy, <control>Shift</control> to keep the X "
            u"coordinate, and <control>Alt</control> to keep the Y coordinate.");
    AddHelp(element, u"<control>Left mouse button double-click</control> enables or disables the point.");
    AddHelp(element,
            u"<control>Mouse wheel</control> modifies a <i>point width</i>. Hold <control>Ctrl</control> for "
            u"more accuracy.");
    AddHelp(element, u"<control>Right mouse button</control> can be used to change filter type of a band.");
}
