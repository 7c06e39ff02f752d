/*
 * Shows a container through a window and shifts it by the positions of two scroll bars. A bar's
 * change only asks for a refresh; Arrange reads the positions, gives the bars their ranges and
 * places the container. Actualise has to renew the container's minimal size first, since both the
 * arrangement and the scroller's own size rest on it.
 */
#include "controls/EkScroller.h"

#include "controls/EkScrollBar.h"
#include "gui/EkLayoutCorner.h"
#include "gui/EkStyle.h"
#include "gui/ReadAttributes.h"

EkScroller::EkScroller(EkControl* parent, EkString id, int bars, EkControlType type)
    : EkControl(parent, std::move(id)) {
    SetControlType(type);
    tabStop = false;
    passive = true;
    freeChildrenExtendMinimalSize = false;
    auto* const corner = new EkLayoutCorner(this);
    corner->space = GetStyle().GetStdSize(EkStdSize::ScrollerLayoutSpace);
    // Both bars always exist, and one that isn't wanted is merely hidden, so the other methods
    // needn't test the pointers.
    horizontalBar = AddBar(true, bars & HorizontalBar);
    corner->GetEdge(EkLayoutSide::Bottom).AddControl(*horizontalBar);
    verticalBar = AddBar(false, bars & VerticalBar);
    corner->GetEdge(EkLayoutSide::Right).AddControl(*verticalBar);
    container = new EkContainer(this, u"container");
    ApplyDefaultSize();
}

EkScrollBar* EkScroller::AddBar(bool isHorizontal, bool isShown) {
    constexpr int pixelsOfStep = 16;
    auto* const bar = new EkScrollBar(this, isHorizontal ? EkString(u"hscrollbar") : EkString(u"vscrollbar"),
                                      isHorizontal ? EkScrollBar::Horizontal : EkScrollBar::Vertical);
    bar->step = pixelsOfStep;
    bar->SetVisible(isShown);
    bar->enableSaveState = false;
    bar->OnChange.AddHandler(*this, &EkControl::Refresh);
    return bar;
}

EkPoint EkScroller::GetContentSize() {
    // A direction with a bar asks for no room, since its contents can be scrolled.
    return {horizontalBar->IsVisible() ? 0 : container->minimalSize.x,
            verticalBar->IsVisible() ? 0 : container->minimalSize.y};
}

void EkScroller::Arrange() {
    // The base class goes first, because the visible size is taken from clientRect after it.
    EkControl::Arrange();
    const EkPoint seen = clientRect.GetSize();
    EkPoint size = seen, offset;
    const EkPoint needed = GetNeededSize(seen.x);
    const auto scroll = [&](EkScrollBar& bar, EkLayout::Axis axis) {
        if (!bar.IsVisible()) return;
        // With 300 pixels seen and 500 needed, the container becomes 500 long and the bar gets a
        // page of 300; at position 50 the offset is -50. In a direction without a bar, the
        // container is as large as the window and isn't shifted.
        size.*axis = std::max(needed.*axis, seen.*axis);
        if (seen.*axis < size.*axis)
            bar.SetRange(0, size.*axis, bar.GetPosition(), seen.*axis);
        else
            bar.SetRange(0, 99, 0, 100); // nothing to scroll
        // Read back after SetRange, which may have lowered the position because the contents
        // shrank. It doesn't post, so arranging doesn't trigger another refresh.
        offset.*axis = -bar.GetPosition();
    };
    scroll(*horizontalBar, EkLayout::Horizontal);
    scroll(*verticalBar, EkLayout::Vertical);
    container->position = {};
    container->scrollOffset = offset;
    container->size = size;
}

void EkScroller::Actualise() {
    container->ComputeMinimalSize();
    Refresh();
}

bool EkScroller::OnSystemEvent(const EkSystemEvent& event) {
    // A bar with nothing to scroll is disabled by Arrange, and the wheel then goes to the base
    // class.
    if (event.type == EkSystemEvent::MouseWheel && verticalBar->IsVisible() && verticalBar->IsEnabled())
        return verticalBar->OnSystemEvent(event);
    return EkControl::OnSystemEvent(event);
}

void EkScroller::LoadFromXML(const EkXMLItem& element) {
    EkControl::LoadFromXML(element);
    // The present visibility is the default, so a missing attribute keeps what the constructor was
    // given.
    int horizontal = horizontalBar->IsVisible(), vertical = verticalBar->IsVisible();
    ReadInteger(element, u"hscrollbar", horizontal);
    ReadInteger(element, u"vscrollbar", vertical);
    horizontalBar->SetVisible(horizontal != 0);
    verticalBar->SetVisible(vertical != 0);
}
