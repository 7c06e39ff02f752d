/*
 * Holds a copy of an envelope and edits it by point index or by pixel. An edit alters the points
 * and ends in Changed, which rebuilds the computed curve and the grid and then notifies the owner
 * or leaves the notice pending. A curve set from outside takes another path: it raises the
 * revision and posts OnReplaced but not OnChange, so an owner can return what it has just received
 * without starting a loop. Pixels become values through the editor's view, so strokes and searches
 * first ask whether that view is usable.
 */
#include "graphs/envelopes/EkEnvelopeGraph.h"

#include "foundation/RandomState.h"
#include "foundation/Rounding.h"
#include "graphs/EkGraphEditor.h"
#include "gui/ControlLook.h"
#include "io/EkStoreContext.h"

using Point = EkEnvelopePoint;

EkEnvelopeGraph::EkEnvelopeGraph() { Rebuild(); }

// The computer works from what it built out of the envelope, so this must follow a change of the
// points before values are asked of it again.
void EkEnvelopeGraph::Rebuild() {
    computer.BuildItems(envelope);
    for (const auto& [axis, units] : {std::pair(&gridX, envelope.gridUnitsX), {&gridY, envelope.gridUnitsY}})
        if (GetGrid(axis == &gridY)) axis->FillMarks(1, units, 1);
    if (GetEditor()) GetEditor()->UpdateView();
}

EkAxisRenderer* EkEnvelopeGraph::GetGrid(bool vertical) {
    const int units = vertical ? envelope.gridUnitsY : envelope.gridUnitsX;
    // Fewer than 3 or more than 100 units give no grid, and Rebuild then leaves the marks of that
    // axis alone.
    return units < 3 || units > 100 ? nullptr : vertical ? &gridY : &gridX;
}

GraphView EkEnvelopeGraph::GetView() const { return GetEditor() ? GetEditor()->GetView(*this) : GraphView(); }

void EkEnvelopeGraph::SetEnvelope(const EkEnvelope& newEnvelope) {
    EkEnvelope present = envelope, next = newEnvelope;
    present.DeselectAll();
    next.DeselectAll();
    // Set even if the curve turns out to be the same: from the first call on, the owner keeps the
    // curve, and StoreState and LoadState do nothing.
    isOwn = false;
    if (present == next) return;
    // The drag ends while its index still belongs to the old points.
    EndDrag();
    envelope = newEnvelope;
    MarkReplaced();
    Rebuild();
}

void EkEnvelopeGraph::MarkReplaced() {
    ++revision;
    OnReplaced.Post({this});
}

void EkEnvelopeGraph::Changed() {
    Rebuild();
    if (notifiesAtOnce)
        OnChange.Post({this});
    else
        changePending = true;
}

// ---- Editing by index ----

EkEnvelopeGraph::Points EkEnvelopeGraph::ChangeAndFollow(const Points& points,
                                                         const std::function<void()>& change) {
    constexpr uint8_t followed = 0x80; // means nothing to anybody else
    // Indexes lose their meaning once points are sorted or removed, so a spare flag travels with
    // each point instead. If point 1 is moved past point 2, {1} comes back as {2}; a point that
    // vanished is missing from the result. The change must leave this flag alone.
    for (const int index : points) envelope.points[size_t(index)].flags |= followed;
    change();
    envelope.Normalize();
    Points found;
    for (int i = 0; i < envelope.points.GetCount(); ++i) {
        Point& point = envelope.points[size_t(i)];
        if (point.Has(followed)) found.push_back(i);
        point.flags &= uint8_t(~followed);
    }
    return found;
}

EkEnvelopeGraph::Points EkEnvelopeGraph::GetSelectedPoints() const {
    const bool all = envelope.CountSelected() == 0;
    Points points;
    for (int i = 0; i < envelope.points.GetCount(); ++i)
        if (all || envelope.points[size_t(i)].Has(Point::Selected)) points.push_back(i);
    return points;
}

EkEnvelopeGraph::Points EkEnvelopeGraph::EditPoints(const Points& points,
                                                    const std::function<void(Point&)>& change) {
    Points found = ChangeAndFollow(points, [&] {
        // All changes are made under the old indexes; sorting waits until the last one is done.
        for (const int index : points) change(envelope.points[size_t(index)]);
    });
    Changed();
    return found;
}

EkEnvelopeGraph::Points EkEnvelopeGraph::Distribute(const Points& points) {
    const int count = int(points.size());
    // The two ends stay where they are, so without a point between them there is nothing to do and
    // no change is posted.
    if (count < 3) return points;
    Points found = ChangeAndFollow(points, [&] {
        const double first = envelope.points[size_t(points.front())].x;
        // Five points from 0 to 1 get a step of 0.25, and the inner three go to 0.25, 0.5 and
        // 0.75.
        const double step = (envelope.points[size_t(points.back())].x - first) / (count - 1);
        for (int i = 1; i < count - 1; ++i) envelope.points[size_t(points[size_t(i)])].x = first + step * i;
        envelope.SortPoints(); // others may lie between them
    });
    Changed();
    return found;
}

EkEnvelopeGraph::Points EkEnvelopeGraph::Randomize(const Points& points) {
    return EditPoints(points, [this](Point& point) {
        constexpr double amount = 0.1; // of the range
        // With a height of 2 and drawn bits of 8191 the shift is 2 * 0.1 * -8192 / 16384 = -0.1.
        point.y += (envelope.maxY - envelope.minY) * amount * (int(DrawRandomBits()) - 16383) / 16384;
    });
}

void EkEnvelopeGraph::DeletePoints(const Points& points) {
    const int before = envelope.points.GetCount();
    // From the back, so that a removal doesn't shift the indexes still to come; this relies on
    // their ascending order. If the minimum is reached on the way, the points further left
    // survive.
    for (auto index = points.rbegin(); index != points.rend(); ++index) {
        if (envelope.points.GetCount() <= minimumPointCount) break;
        if (!envelope.points[size_t(*index)].Has(Point::FixedX | Point::FixedY))
            envelope.points.RemoveAt(*index);
    }
    if (envelope.points.GetCount() != before) Changed();
}

void EkEnvelopeGraph::SetSteps(const EkStepSequence& steps) {
    // No index of a drag can outlive the points that are cleared here.
    EndDrag();
    envelope.points.clear();
    for (int i = 0; i < steps.count; ++i) {
        Point& point = envelope.points.emplace_back();
        // Four steps over 0 to 1 start at 0, 0.25, 0.5 and 0.75: the last one starts a step's
        // width before the end. With a count of 0 the loop, and so the division, is never reached.
        point.x = envelope.minX + i * (envelope.maxX - envelope.minX) / steps.count;
        point.y = steps.values[size_t(i)];
        point.type = EkEnvelopePointType::Stairs;
    }
    envelope.Normalize();
    Changed();
}

void EkEnvelopeGraph::EditOptions(const std::function<void(EkEnvelope&)>& change) {
    change(envelope);
    // The units of the grid may be among the changes, and Changed also fills its marks again.
    Changed();
}

// ---- Editing by place ----

double EkEnvelopeGraph::PositionToValueX(int pixel, bool snap) const {
    const double value = GetView().ToValueX(pixel), range = envelope.maxX - envelope.minX;
    // SnapX works on fractions of the range. With a range of 20 to 40, the value 26 goes in as
    // 0.3; if 0.25 comes back, the result is 25. Snapping needs an editor, so callers check the
    // view first.
    return snap ? envelope.minX + GetEditor()->SnapX((value - envelope.minX) / range) * range : value;
}

double EkEnvelopeGraph::PositionToValueY(int pixel, bool snap) const {
    const double value = GetView().ToValueY(pixel), range = envelope.maxY - envelope.minY;
    return snap ? envelope.minY + GetEditor()->SnapY((value - envelope.minY) / range) * range : value;
}

void EkEnvelopeGraph::InsertPointAt(EkPoint place, int direction) {
    const GraphView view = GetView();
    if (!view.IsUsable()) return;
    auto& points = envelope.points;
    if (points.GetCount() >= maximumPointCount) return EndDrag();
    Point point;
    point.x = PositionToValueX(place.x, envelope.snapToGridX);
    point.y = PositionToValueY(place.y, envelope.snapToGridY);
    // The new point goes behind those with the same x. Its model is the point to its left, or the
    // first one if it lands in front of all.
    int index = 0;
    while (index < points.GetCount() && points[size_t(index)].x <= point.x) ++index;
    if (!points.empty()) { // it looks like its neighbour
        const Point& model = points[size_t(std::max(index - 1, 0))];
        constexpr int copied = Point::LockSides | Point::Proportional;
        point.type = model.type;
        point.smoothingType = model.smoothingType;
        point.flags = model.flags & copied;
    }
    points.Insert(index, point);
    // Normalizing may move or drop the new point, so it is followed with an empty change to learn
    // which index the drag now holds.
    const Points found = ChangeAndFollow({index}, [] {});
    dragIndex = found.empty() ? -1 : found[0];

    // How far a point lies below the line between two others, in pixels.
    const auto measure = [](EkPointF from, EkPointF middle, EkPointF to) {
        // From (0, 0) to (10, 10) with a middle of (5, 3) this is 5 - 3 = 2. If both ends share an
        // x the result is not finite, no comparison with it holds, and the point stays.
        return from.y + (middle.x - from.x) / (to.x - from.x) * (to.y - from.y) - middle.y;
    };
    const auto pixel = [&](int i) {
        const Point& at = points[size_t(i)];
        return view.ToPixel({at.x, at.y});
    };
    const EkPointF here{double(place.x), double(place.y)};
    if (direction == 0) strokeStart = place.x;
    const int i = dragIndex;
    // The direction is the previous x minus the present one, so it is negative while the mouse
    // moves right and the new point ends the stroke on that side. The point before it goes if it
    // lies within half a pixel of the line from its own predecessor to the mouse. That predecessor
    // must not lie before the stroke's start, so older points are not used as an anchor.
    if (direction < 0 && i > 1 && pixel(i - 2).x > strokeStart - 0.5 &&
        std::fabs(measure(pixel(i - 2), pixel(i - 1), here)) < 0.5) {
        points.RemoveAt(i - 1);
        // The dragged point has moved down by one. Removing its right neighbour below needs no
        // such step.
        --dragIndex;
    } else if (direction > 0 && i >= 0 && i < points.GetCount() - 2 && pixel(i + 2).x < strokeStart + 0.5 &&
               std::fabs(measure(here, pixel(i + 1), pixel(i + 2))) < 0.5) {
        points.RemoveAt(i + 1);
    }
    Changed();
}

// Pixels that the mouse has passed since the last place, with three more in its direction.
std::pair<int, int> EkEnvelopeGraph::GetStroke(int x, int previousX, int resting) const {
    constexpr int width = 3;
    // The previous place is not counted again: from 10 to 20 gives 11 to 23, from 20 to 10 gives 7
    // to 19. A mouse at rest on 10 gives 7 to 13 when drawing and 10 to 13 when erasing.
    if (previousX < x) return {previousX + 1, x + width};
    if (previousX > x) return {x - width, previousX - 1};
    return {x - resting, x + width};
}

void EkEnvelopeGraph::DrawStroke(EkPoint place, int previousX) {
    const GraphView view = GetView();
    if (!view.IsUsable()) return;
    auto [low, high] = GetStroke(place.x, previousX, 3);
    if (envelope.snapToGridX) {
        // With a grid, the span reaches to the snapped places of its ends, and one pixel further
        // because positions are cut to whole pixels.
        low = int(view.ToPixelX(PositionToValueX(low, true))) - 1;
        high = int(view.ToPixelX(PositionToValueX(high, true))) + 1;
    }
    low = std::max(low, int(RoundHalfUp(view.ToPixelX(envelope.minX))));
    high = std::min(high, int(RoundHalfUp(view.ToPixelX(envelope.maxX))));

    const double y = PositionToValueY(place.y, envelope.snapToGridY);
    bool hit = false;
    // The predicate also edits. Free points under the stroke are removed unless x snaps; those
    // that stay take the stroke's height, if theirs isn't fixed, and count as hit. A point with a
    // fixed height counts too, so no second one is put beside it.
    std::erase_if(envelope.points, [&](Point& point) {
        const int x = int(view.ToPixelX(point.x));
        if (x < low || x > high) return false;
        const bool isFree = !point.Has(Point::FixedX | Point::FixedY | Point::Locked);
        if (isFree && !envelope.snapToGridX) return true;
        if (!point.Has(Point::FixedY)) point.y = y;
        hit = true;
        return false;
    });
    envelope.Normalize();
    envelope.points.RemoveDuplicates();
    // InsertPointAt calls Changed itself, so either way the stroke makes one change.
    if (!hit && envelope.points.GetCount() < maximumPointCount)
        InsertPointAt(place, previousX - place.x);
    else
        Changed();
}

void EkEnvelopeGraph::EraseStroke(EkPoint place, int previousX) {
    const GraphView view = GetView();
    if (!view.IsUsable()) return;
    const auto [low, high] = GetStroke(place.x, previousX, 0);
    // With 5 points and a minimum of 2, three may go, the leftmost first. The countdown stands
    // last in the condition below, so points that are spared for another reason don't use it up.
    int removable = std::max(envelope.points.GetCount() - minimumPointCount, 0);
    const size_t removed = std::erase_if(envelope.points, [&](const Point& point) {
        const int x = int(view.ToPixelX(point.x));
        return x >= low && x <= high && !point.Has(Point::FixedX | Point::FixedY | Point::Locked) &&
               removable-- > 0;
    });
    if (removed == 0) return;
    envelope.Normalize();
    Changed();
}

bool EkEnvelopeGraph::DeletePointAt(EkPoint place) {
    if (envelope.points.GetCount() <= minimumPointCount) return false;
    const int index = FindPointAt(place);
    if (index < 0 || envelope.points[size_t(index)].Has(Point::FixedX | Point::FixedY | Point::Locked))
        return false;
    envelope.points.RemoveAt(index);
    envelope.Normalize();
    Changed();
    return true;
}

// ---- What lies where ----

int EkEnvelopeGraph::FindPointAt(EkPoint place) const {
    constexpr int reach = 5;
    const GraphView view = GetView();
    // The first match wins, so of two overlapping points the one with the lower index is found.
    for (int i = 0; view.IsUsable() && i < envelope.points.GetCount(); ++i) {
        const Point& point = envelope.points[size_t(i)];
        if (std::abs(int(view.ToPixelX(point.x)) - place.x) <= reach &&
            std::abs(int(view.ToPixelY(point.y)) - place.y) <= reach)
            return i;
    }
    return -1;
}

EkPointF EkEnvelopeGraph::GetCurveHandle(int segment) const {
    const Point &from = envelope.points[size_t(segment)], &to = envelope.points[size_t(segment) + 1];
    // Curvature slides the handle between the two points: -1 is the first, 0 the middle, 1 the
    // second. With heights 2 and 6 and a curvature of 0.5 it is (0.5 * 2 + 1.5 * 6) / 2 = 5.
    if (!(Point::GetProperties(from.type) & Point::HandleOnCurve))
        return {((1 - from.curvatureX) * from.x + (1 + from.curvatureX) * to.x) / 2,
                ((1 - from.curvature) * from.y + (1 + from.curvature) * to.y) / 2};
    // A segment this steep has no single value at its x, so the handle sits at half its height.
    if (to.x - from.x < 0.00001) return {from.x, (from.y + to.y) / 2};
    const double middle = (from.x + to.x) / 2;
    // A copy is asked, which leaves the graph's own computer untouched in this const method.
    return {middle, EkEnvelopeComputer(computer).GetValue(middle)};
}

int EkEnvelopeGraph::FindHandleAt(EkPoint place) const {
    constexpr int reach = 4;
    const GraphView view = GetView();
    for (int i = 0; view.IsUsable() && i + 1 < envelope.points.GetCount(); ++i) {
        const int properties = Point::GetProperties(envelope.points[size_t(i)].type);
        if (!(properties & (Point::UsesCurvature | Point::UsesCurvatureX))) continue;
        const EkPointF handle = view.ToPixel(GetCurveHandle(i));
        if (std::abs(int(handle.x) - place.x) <= reach && std::abs(int(handle.y) - place.y) <= reach)
            return i;
    }
    return -1;
}

int EkEnvelopeGraph::FindCurveAt(EkPoint place) const {
    const GraphView view = GetView();
    if (!view.IsUsable()) return -1;
    const double x = view.ToValueX(place.x);
    const int segment = envelope.FindSegment(x);
    if (segment < 0 || segment + 1 >= envelope.points.GetCount()) return -1;
    const double y = view.ToPixelY(EkEnvelopeComputer(computer).GetValue(x));
    // Only the vertical distance counts, measured at the mouse's own x. Where the curve is steep,
    // the mouse must therefore be closer to it sideways.
    return std::abs(int(y) - place.y) <= 2 ? segment : -1;
}

// From handle to handle, on the height of the point; never narrower than the mouse can grab.
EkRect EkEnvelopeGraph::GetSmoothingBar(const GraphView& view, int index) const {
    constexpr int least = 8;
    const Point& point = envelope.points[size_t(index)];
    const auto [left, right] = envelope.GetSmoothingRange(index);
    const int x = int(RoundHalfUp(view.ToPixelX(point.x))), y = int(RoundHalfUp(view.ToPixelY(point.y)));
    // A point at pixel 100 with smoothing from 97 to 130 gets a bar from 92 to 130: the short side
    // is stretched to 8 pixels, the long one is kept.
    return {std::min(int(view.ToPixelX(left)), x - least), y, std::max(int(view.ToPixelX(right)), x + least),
            y};
}

EkEnvelopeGraph::Edge EkEnvelopeGraph::FindEdgeAt(EkPoint place) const {
    constexpr int reach = 5;
    const GraphView view = GetView();
    if (!view.IsUsable() || envelope.points.GetCount() < 2) return {};
    for (int i = 0; i < envelope.points.GetCount(); ++i) {
        const EkRect bar = GetSmoothingBar(view, i);
        // A place exactly on the point's x counts as the right edge.
        if (std::abs(bar.y1 - place.y) <= reach && place.x >= bar.x1 && place.x <= bar.x2)
            return {i, place.x < view.ToPixelX(envelope.points[size_t(i)].x)};
    }
    return {};
}

// ---- Documents ----

bool EkEnvelopeGraph::StoreState(EkXMLItem& element) const {
    if (!isOwn) return false;
    // Store serves both saving and loading, so this const method runs it on a copy.
    EkEnvelope(envelope).Store(EkStoreContext::Saving(element));
    return true;
}

void EkEnvelopeGraph::LoadState(const EkXMLItem& element) {
    if (!isOwn) return;
    EkXMLItem copy;
    envelope.Store(EkStoreContext::Loading(copy.Copy(element)));
    // Indexes from before no longer hold, so the revision rises. OnChange is not posted, since
    // loading a state is no edit of the user.
    MarkReplaced();
    Rebuild();
}

void EkEnvelopeGraph::SavePreset(EkXMLItem& preset) {
    preset.SetAttributeReal(u"minx", envelope.minX);
    preset.SetAttributeReal(u"maxx", envelope.maxX);
    preset.SetAttributeReal(u"miny", envelope.minY);
    preset.SetAttributeReal(u"maxy", envelope.maxY);
    EkEnvelope copy = envelope;
    copy.storesRange = false; // it has just been written, whatever it is
    copy.Store(EkStoreContext::Saving(preset));
}

void EkEnvelopeGraph::LoadPreset(EkXMLItem& preset) {
    EkEnvelope loaded = envelope;
    // The range stays out of the loading, so a preset made for another range is taken into the
    // present one. The envelope's own flag is put back afterwards.
    loaded.storesRange = false;
    loaded.Store(EkStoreContext::Loading(preset));
    loaded.storesRange = envelope.storesRange;
    EndDrag();
    envelope = std::move(loaded);
    MarkReplaced();
    // Choosing a preset is an edit of the user, so OnChange follows as well as OnReplaced.
    Changed();
}

// A picture, for presets of the same range.
std::optional<EkContentDataRef> EkEnvelopeGraph::GetPresetContent(const EkXMLItem& preset,
                                                                  const EkControl& list) const {
    // Numbers have passed through text.
    const auto differs = [&](std::u16string_view key, double value, double range) {
        const EkString* const text = preset.FindAttribute(key);
        // The tolerance grows with the numbers. For a bound of 0 it comes from the range, as 0
        // would otherwise allow no deviation. A preset that lacks the attribute counts as
        // matching.
        return text && std::fabs(TextToReal(*text) - value) > 1e-9 * std::max(std::fabs(value), range);
    };
    const double width = envelope.maxX - envelope.minX, height = envelope.maxY - envelope.minY;
    if (differs(u"minx", envelope.minX, width) || differs(u"maxx", envelope.maxX, width) ||
        differs(u"miny", envelope.minY, height) || differs(u"maxy", envelope.maxY, height))
        return {};

    EkEnvelope shown;
    shown.minX = envelope.minX, shown.maxX = envelope.maxX;
    shown.minY = envelope.minY, shown.maxY = envelope.maxY;
    EkXMLItem copy;
    shown.Store(EkStoreContext::Loading(copy.Copy(preset)));

    constexpr int size = 48;
    const auto picture = std::make_shared<EkBitmap>(list.ScaleX(size), list.ScaleY(size));
    ControlLook look(const_cast<EkControl&>(list));
    EkDrawer drawer(*picture, &look);
    const EkColor frame = drawer.GetStateColor(int(EkStdColor::Blue));
    picture->FillRectangle(picture->GetArea(), frame.WithAlpha(0), EkColorOp::Copy);
    // An opaque frame colour gives (255 + 1) >> 3 = 32, about an eighth of full strength.
    drawer.Rectangle(picture->GetArea(), frame.WithAlpha((frame.alpha + 1) >> 3), EkColorOp::Copy);
    DrawEnvelopeThumbnail(shown, drawer, EkColorOp::Overlay);
    EkContentDataRef content = EkContentDataRef::ConstructImage(picture.get());
    // The content was made from a bare pointer. Sharing ownership here keeps the bitmap alive
    // after this method returns.
    content->keptAlive = picture;
    return content;
}
