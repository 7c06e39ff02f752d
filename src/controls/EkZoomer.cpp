/*
 * Keeps a visible part, from `position` to `position + page`, inside a range and shows it by a
 * scroll bar and zoom buttons. Setters, buttons, the scroll bar and loading all change the fields
 * first and then call UpdateRange. That one place limits the values, updates the children, writes
 * the bound ends and, if asked, notifies. The fields are the truth in real numbers; the bar holds
 * only a rounded integer copy.
 */
#include "controls/EkZoomer.h"

#include "controls/EkButton.h"
#include "controls/EkScrollBar.h"
#include "controls/StoreTypeHelp.h"
#include "gui/EkLayoutSide.h"
#include "gui/ReadAttributes.h"

#include <cmath>

namespace {

// The scroll bar has these positions for the whole range.
constexpr int barLength = 0x3FFFFFFF;

} // namespace

// Creates no children, as the orientation isn't known yet; LoadFromXML adds them. Until then the
// pointers to the bar and buttons are null, which UpdateRange allows for.
EkZoomer::EkZoomer(EkControl* parent, EkString id) : EkControl(parent, std::move(id)) {
    tabStop = false;
    ApplyDefaultSize();
}

EkZoomer::EkZoomer(EkControl* parent, EkString id, Orientation orientation, double minimum, double maximum,
                   int buttons, double minimalPage)
    : EkControl(parent, std::move(id)),
      minimum(minimum),
      maximum(maximum),
      minimalPage(minimalPage),
      position(minimum),
      page(maximum - minimum) {
    SetControlType(EkControlType::Empty);
    tabStop = false;
    ApplyDefaultSize();
    AddChildren(orientation, buttons);
    UpdateRange(false);
}

void EkZoomer::AddChildren(Orientation orientation, int buttons) {
    const bool isHorizontal = orientation == Horizontal;
    layoutRatio = isHorizontal ? EkPoint{100, 0} : EkPoint{0, 100};
    scrollBar =
        new EkScrollBar(this, u"ScrollBar", isHorizontal ? EkScrollBar::Horizontal : EkScrollBar::Vertical);
    // StoreState saves the exact position itself.
    scrollBar->enableSaveState = false;
    scrollBar->OnChange.AddHandler(*this, &EkZoomer::OnScroll);
    SetClientControl(scrollBar);

    // Gives null for a button that isn't in the mask, so the button pointers must be checked
    // before use.
    const auto addButton = [&](Buttons which, EkString name, EkStdIcon icon, void (EkZoomer::*zoom)(bool)) {
        if (!(buttons & which)) return static_cast<EkButton*>(nullptr);
        auto* const button = new EkButton(this, std::move(name), EkContentDataRef::ConstructImage(icon));
        button->SetControlType(EkControlType::NoBackground);
        button->tabStop = false;
        // `zoom` is captured by value because the handler outlives this call. A click is the
        // user's doing, so it notifies.
        button->OnClick.AddHandler(*this, [this, zoom] { (this->*zoom)(true); });
        auto* const layout =
            new EkLayoutSide(this, isHorizontal ? EkLayoutSide::Right : EkLayoutSide::Bottom);
        layout->AddControl(*button);
        return button;
    };
    zoomDefaultButton =
        addButton(ZoomDefaultButton, u"ZoomDefault", EkStdIcon::ZoomDefault, &EkZoomer::ZoomDefault);
    zoomOutButton = addButton(ZoomOutButton, u"ZoomOut", EkStdIcon::ZoomOut, &EkZoomer::ZoomOut);
    zoomInButton = addButton(ZoomInButton, u"ZoomIn", EkStdIcon::ZoomIn, &EkZoomer::ZoomIn);
}

// Takes all four values before limiting them, so none is cut to fit an old range.
void EkZoomer::SetRange(double newMinimum, double newMaximum, double newPosition, double newPage,
                        bool notify) {
    minimum = newMinimum;
    maximum = newMaximum;
    position = newPosition;
    page = newPage;
    UpdateRange(notify);
}

void EkZoomer::SetPosition(double newPosition, bool notify) {
    if (newPosition == position) return;
    position = newPosition;
    UpdateRange(notify);
}

void EkZoomer::SetPageSize(double newPage, bool notify) {
    if (newPage == page) return;
    page = newPage;
    UpdateRange(notify);
}

void EkZoomer::SetMinimalPage(double newPage) {
    minimalPage = newPage;
    UpdateRange(false);
}

void EkZoomer::ZoomIn(bool notify) { ZoomInAt(position + page * 0.5, notify); }
void EkZoomer::ZoomOut(bool notify) { ZoomOutAt(position + page * 0.5, notify); }

// Scales the distance from `value` to the start by the same factor as the page, so `value` keeps
// its relative place. From position 0 and page 1, zooming at 0.25 with factor 0.8 gives position
// 0.05 and page 0.8: 0.25 is still a quarter of the way in.
void EkZoomer::ZoomInAt(double value, bool notify) {
    position = value - (value - position) * zoomFactor;
    page *= zoomFactor;
    UpdateRange(notify);
}

// The reverse of ZoomInAt. Near an end of the range UpdateRange may then shift the part, and
// `value` moves with it.
void EkZoomer::ZoomOutAt(double value, bool notify) {
    position = value - (value - position) / zoomFactor;
    page /= zoomFactor;
    UpdateRange(notify);
}

void EkZoomer::ZoomDefault(bool notify) {
    position = minimum;
    page = maximum - minimum;
    UpdateRange(notify);
}

// Half of the change in length goes to each side. In a range from 0 to 1, position 0.2 and page
// 0.6 become 0.4 and 0.2 for a fraction of 0.2, both centred on 0.5.
void EkZoomer::SetZoom(double fraction, bool notify) {
    const double newPage = (maximum - minimum) * fraction;
    position += (page - newPage) * 0.5;
    page = newPage;
    UpdateRange(notify);
}

void EkZoomer::UpdateRange(bool notify) {
    const double range = maximum - minimum;
    // The page has to be limited first, because the last possible position depends on it.
    page = std::max(std::min(range, page), minimalPage);
    position = std::max(std::min(position, maximum - page), minimum);
    if (scrollBar) {
        // An empty range would divide by zero.
        const double scale = std::abs(range) < 1e-50 ? 1 : 1 / range;
        // Converts a length to bar positions by its share of the range: 2.5 of 10 becomes a
        // quarter of `barLength`. Clamping keeps the result within the integer range.
        const auto toBar = [&](double length) {
            return int(std::clamp(length * scale, 0.0, 1.0) * barLength);
        };
        // The page is at least one position long, even if its share rounds down to 0.
        scrollBar->SetRange(0, barLength, toBar(position - minimum), std::max(toBar(page), 1));
        scrollBar->step = toBar(stepFraction * page);
    }
    if (zoomInButton) zoomInButton->SetEnabled(page > minimalPage);
    for (EkButton* const button : {zoomOutButton, zoomDefaultButton})
        if (button) button->SetEnabled(range > page);
    // Written even without `notify`, and before the event is posted, so that handlers find the new
    // ends.
    if (boundStart) *boundStart = position;
    if (boundEnd) *boundEnd = position + page;
    if (!notify) return;
    PostChangeEvent();
    if (attachedControl) attachedControl->Invalidate();
}

// The reverse of `toBar`, for the position only: a quarter of `barLength` in a range from 0 to 10
// gives about 2.5. The page stays as it is, so scrolling doesn't change the zoom.
void EkZoomer::OnScroll() {
    position = minimum + double(scrollBar->GetPosition()) / barLength * (maximum - minimum);
    UpdateRange(true);
}

void EkZoomer::LoadFromXML(const EkXMLItem& element) {
    EkControl::LoadFromXML(element);
    int vertical = 1;
    ReadInteger(element, u"vertical", vertical);
    ReadReal(element, u"mmin", minimum);
    ReadReal(element, u"mmax", maximum);
    ReadReal(element, u"minpagesize", minimalPage);
    ReadReal(element, u"pagesize", page);
    ReadReal(element, u"position", position);
    // A zoomer that already has its children keeps their orientation and buttons, whatever the
    // element says. New ones must exist before UpdateRange, which gives them their state.
    if (!scrollBar) AddChildren(vertical ? Vertical : Horizontal, AllButtons);
    UpdateRange(false);
}

bool EkZoomer::StoreState(EkXMLItem& element) {
    EkControl::StoreState(element);
    element.SetAttributeReal(u"mmin", minimum);
    element.SetAttributeReal(u"mmax", maximum);
    element.SetAttributeReal(u"pos", position);
    element.SetAttributeReal(u"pagesize", page);
    return true;
}

void EkZoomer::LoadState(const EkXMLItem& element) {
    EkControl::LoadState(element);
    // Starts from the current values and hands all four to SetRange together, without notifying.
    // Setting them singly could limit the stored position by the old range.
    double least = minimum, most = maximum, start = position, length = page;
    ReadReal(element, u"mmin", least);
    ReadReal(element, u"mmax", most);
    ReadReal(element, u"pos", start);
    ReadReal(element, u"pagesize", length);
    SetRange(least, most, start, length);
}

void EkZoomer::StoreHelp(EkXMLItem& element) const {
    EkControl::StoreHelp(element);
    StoreTypeHelp(
        element, u"Zoomer", u"Zoomer provides a simple way to zoom and move in an enlargeable view. ",
        {u"<control>Plus (+) button</control> zooms-in.", u"<control>Minus (-) button</control> zooms-out.",
         u"<control>Slash (/) button</control> zooms to default ratio, which typically means full "
         u"zoom-out."});
}
