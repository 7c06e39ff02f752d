/*
 * Draws a square whose corners stand for the slots A to D and lets the user drag a handle in it to
 * mix their settings into the plug-in. The handle's position is kept in place as shares from 0 to
 * 1; painting, hit tests and the cursor work out pixels from it. A drag changes place at once, but
 * the mixing waits for a posted event, so that many moves share one mix. ShowMorphWindow then
 * keeps the mixed settings or puts back those from before.
 */
#include "editor/windows/MorphWindow.h"

#include "controls/DialogButtons.h"
#include "controls/dialogs/Dialogs.h"
#include "foundation/EkFormatter.h"
#include "graphics/EkDrawer.h"

#include <cmath>

namespace {

constexpr int margin = 8, boxSize = 16, radius = 8; // pixels
constexpr int firstOwnSlot = 4;                     // E: A to D are what is mixed

// Scales the opacity and leaves the colour itself alone. An alpha of 255 with a share of 80 gives
// 256 * 80 >> 8 = 80, an alpha of 127 gives 40.
EkColor Fade(EkColor color, int share) {
    color.alpha = uint8_t((color.alpha + 1) * share >> 8);
    return color;
}

} // namespace

MorphWindow::MorphWindow(EkControl& owner, EkHarvonelAudioEffectPlugin& plugin)
    : EkWindow(&owner, u"ABCDEditor", Translate(u"ABCD morphing"), true),
      plugin(plugin),
      before(std::make_shared<const LimiterSettings>(plugin.GetSettings())),
      morph(plugin) {
    EkOkCancelButtons buttons(*this);
    // The handle starts at the corner of the current slot: C is slot 2, so it gets x = 0 and y =
    // 1, the lower left. For slots from E on it stays in the middle.
    if (const int slot = plugin.GetCurrentSlot(); slot < firstOwnSlot)
        place = {double(slot % 2), double(slot / 2)};
    minimalClientSize = {300, 300};
    onMoved.AddHandler(*this, [this] {
        // Cleared before the mixing, so that a move from here on posts a new event.
        isMixing = false;
        this->plugin.SetSettings(morph.Mix(place.x, place.y));
    });
}

EkPoint MorphWindow::GetSpan() const {
    // An area from 0 to 299 leaves 299 - 16 + 1 = 284 pixels. The lower bound of 1 keeps
    // MoveHandle from dividing by zero in a tiny window.
    return {std::max(clientRect.x2 - clientRect.x1 - 2 * margin + 1, 1),
            std::max(clientRect.y2 - clientRect.y1 - 2 * margin + 1, 1)};
}

EkPoint MorphWindow::GetHandle() const {
    const EkPoint span = GetSpan();
    return {clientRect.x1 + margin + int(span.x * place.x), clientRect.y1 + margin + int(span.y * place.y)};
}

// Tests a square of 17 by 17 pixels around the centre, a little more than the circle that is
// drawn.
bool MorphWindow::IsOnHandle(EkPoint point) const {
    const EkPoint way = point - GetHandle();
    return std::abs(way.x) <= radius && std::abs(way.y) <= radius;
}

void MorphWindow::Paint(EkDrawer& drawer) {
    const EkRect& area = clientRect;
    const EkColor blue = GetStateColor(EkStdColor::Blue), shape = GetStateColor(EkStdColor::Shape);
    const EkPoint center{(area.x1 + area.x2) / 2, (area.y1 + area.y2) / 2};
    const auto line = [&](EkPoint from, EkPoint to) {
        drawer.MoveTo(from);
        drawer.LineTo(to, Fade(blue, 80));
    };
    line({area.x1, area.y1}, {area.x2, area.y2});
    line({area.x1, area.y2}, {area.x2, area.y1});
    line({center.x, area.y1}, {center.x, area.y2});
    line({area.x1, center.y}, {area.x2, center.y});
    drawer.FillCircle(center, 3, blue);
    // In the order of the slots, left to right and then down, to match how the constructor derives
    // place.
    const EkPoint corners[] = {{area.x1, area.y1},
                               {area.x2 - boxSize, area.y1},
                               {area.x1, area.y2 - boxSize},
                               {area.x2 - boxSize, area.y2 - boxSize}};
    for (int i = 0; i < 4; ++i) {
        const EkRect box = EkRect::FromSize(corners[i].x, corners[i].y, boxSize + 1, boxSize + 1);
        drawer.FillRectangle(box, blue);
        drawer.AlignedTextOut(GetStyleFont(), box, EkString::FromCharacter(char16_t(u'A' + i)),
                              EkDrawer::TextCentered | EkDrawer::TextMiddle | EkDrawer::SingleLine,
                              0xFF000000);
    }
    const EkPoint handle = GetHandle();
    drawer.FillCircle(handle, radius, Fade(shape, 60));
    drawer.Circle(handle, radius, shape);
    drawer.FillCircle(handle, 2, shape);
}

void MorphWindow::MoveHandle(EkPoint to) {
    // With a span of 284 and the area starting at 0, x = 79 gives (79 - 8) / 284 = 0.25. Points
    // outside are clamped to the edge.
    const EkPoint span = GetSpan();
    const auto share = [](int way, int whole) { return std::clamp(double(way) / whole, 0.0, 1.0); };
    place = {share(to.x - clientRect.x1 - margin, span.x), share(to.y - clientRect.y1 - margin, span.y)};
    Invalidate();
    // Posts only if no mix is pending; a pending one reads the latest place anyway.
    if (!std::exchange(isMixing, true)) onMoved.Post({this});
}

bool MorphWindow::OnSystemEvent(const EkSystemEvent& event) {
    const EkPoint point = GetPoint(event);
    switch (event.type) {
    case EkSystemEvent::LeftButtonDown:
    case EkSystemEvent::LeftDoubleClick:
        if (!clientRect.Contains(point)) break;
        // A press beside the handle first brings it there, and the drag goes on from that
        // position.
        if (!IsOnHandle(point)) MoveHandle(point);
        // Keeps the handle from jumping when it is grabbed off its centre.
        grabOffset = point - GetHandle();
        return isDragging = true;
    case EkSystemEvent::MouseMove:
        if (!isDragging) break;
        if (IsLeftDown())
            MoveHandle(point - grabOffset);
        else
            isDragging = false; // it was let go where nobody told us
        return true;
    case EkSystemEvent::LeftButtonUp:
        isDragging = false;
        return true;
    case EkSystemEvent::Hidden:
        isDragging = false;
        break;
    default:
        break;
    }
    return EkWindow::OnSystemEvent(event);
}

EkStdCursor MorphWindow::GetCursorAt(EkPoint point, const EkCursor*& custom) {
    if (isDragging) return EkStdCursor::Hollow;
    return IsOnHandle(point) ? EkStdCursor::Move : EkWindow::GetCursorAt(point, custom);
}

void ShowMorphWindow(EkHarvonelAudioEffectPlugin& plugin, EkControl& owner) {
    const int slot = plugin.GetCurrentSlot();
    OpenDialog(
        std::make_unique<MorphWindow>(owner, plugin), owner, owner,
        [&plugin, &owner, slot](MorphWindow* window, int result) {
            if (!window) return;
            // Anything but 1 undoes the mixing.
            if (result != 1) return plugin.SetSettings(*window->GetBefore());
            // From E on, no source of the mix is overwritten. If the slot has changed meanwhile,
            // the question would name the wrong one.
            if (slot >= firstOwnSlot || plugin.GetCurrentSlot() != slot) return;
            const EkString letter = EkString::FromCharacter(char16_t(u'A' + slot));
            // The callback shares ownership of the earlier settings, so they outlive the window
            // while the question is open.
            ShowQuestionMessage(
                DialogText::FromMarkup(FormatText(
                    Translate(
                        u"Preset {0} is currently selected, which means that the changes you have made "
                        u"using ABCD morphing will replace it. ABCD morphing uses presets A, B, C and D, "
                        u"so the next time you would morph different presets.<p><b>Would you like to "
                        u"select preset E, so that the ABCD settings will be preseved?</b>"),
                    letter)),
                owner, true, {}, owner,
                [&plugin, before = window->GetBefore()] { plugin.MoveToSlot(firstOwnSlot, before); });
        });
}
