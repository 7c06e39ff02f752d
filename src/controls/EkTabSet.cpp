/*
 * Shows a row of tabs and makes the page of the selected one visible while hiding the others. The
 * tabs either share the width or keep their own and scroll, with two buttons at the ends.
 * Painting, hit testing and scrolling all get their places from GetTabRect, which takes the scroll
 * offset into account. Actualise brings pages, scrolling and buttons in line with the selected
 * number, and runs after each change to the tabs, the selection or the layout. Showing and hiding
 * pages can run other code, so several methods check that the control still exists before they go
 * on.
 */
#include "controls/EkTabSet.h"

#include "controls/EkButton.h"
#include "controls/StoreTypeHelp.h"
#include "controls/lists/EkMenu.h"
#include "gui/ControlLook.h"
#include "gui/EkLayoutSide.h"
#include "gui/EkStyle.h"
#include "gui/ReadAttributes.h"

using Event = EkSystemEvent;

EkTabSet::EkTabSet(EkControl* parent, EkString id, bool fitAll)
    : EkControl(parent, std::move(id)), fitAll(fitAll) {
    SetControlType(EkControlType::TabSet);
    layoutRatio.y = 0;
    hoverHighlight = true;
    ApplyDefaultSize();
    const auto addButton = [&](EkString name, EkStdIcon icon, EkLayout* layout, void (EkTabSet::*scroll)()) {
        auto* const button =
            new EkRepeaterButton(this, std::move(name), EkContentDataRef::ConstructImage(icon));
        button->tabStop = false;
        // Hidden until the first tab is added, and then shown just if the row scrolls.
        button->SetVisible(false);
        button->OnClick.AddHandler(*this, scroll);
        layout->AddControl(*button);
        return button;
    };
    leftButton = addButton(u"Down", EkStdIcon::Left, new EkLayoutLeft(this), &EkTabSet::ScrollLeft);
    rightButton = addButton(u"Up", EkStdIcon::Right, new EkLayoutRight(this), &EkTabSet::ScrollRight);
}

EkTabSet::Tab& EkTabSet::AddTab(EkContentDataRef content, EkControl* page, int width) {
    // Without a width the content is measured once, here. GetTabRect keeps using that width if the
    // content changes later.
    if (width <= 0) {
        ControlMeasurer measurer(*this);
        width = content->ComputeSize(measurer.GetDrawer()).x;
    }
    auto tab = std::make_unique<Tab>();
    tab->page = page;
    tab->content = std::move(content);
    tab->width = width;
    // Each tab has its own allocation, so the returned reference stays good when more tabs are
    // added.
    Tab& added = *tabs.Add(std::move(tab));
    ShowScrollButtons();
    // Hides the new page unless its tab is the selected one, as the first tab is by default.
    Actualise();
    return added;
}

// ---- Selection ----

// The owner may have changed the number.
int EkTabSet::GetSelected() const { return std::clamp(selected.Get(), 0, std::max(tabs.GetCount() - 1, 0)); }

void EkTabSet::SetSelected(int index, bool notify) {
    index = std::clamp(index, 0, std::max(tabs.GetCount() - 1, 0));
    // Compares with the stored number, so one out of range is corrected even if the limited one is
    // the same.
    if (index == selected.Get()) return;
    // Becomes null if the control is deleted while its pages change; no member may be touched
    // after that.
    const EkControlPointer self(*this);
    // Has to be set before Actualise, which reads the selection to find the page.
    selected.Set(index);
    Actualise();
    if (!self) return;
    Refresh();
    if (notify) PostChangeEvent();
}

// A number out of range stays in the owner's variable; GetSelected limits it at each reading.
void EkTabSet::BindSelected(EkValueBinding<int> binding) {
    selected = binding;
    Actualise();
}

// Hidden pages go first: what they held of the focus comes to what is shown.
void EkTabSet::Actualise() {
    // Changing a page's visibility may lead back here, for example through Arrange. The inner call
    // does nothing, and the outer one finishes the work.
    if (isActualising || tabs.empty()) return;
    isActualising = true;
    const EkControlPointer self(*this);
    const EkControlPointer page = tabs[size_t(GetSelected())]->page;
    // Collected before anything is hidden, since hiding may change the tabs or delete pages;
    // deleted ones are then skipped. A page that several tabs share isn't hidden if the selected
    // tab has it.
    EkList<EkControlPointer> others;
    for (const auto& tab : tabs)
        if (tab->page && tab->page != page.Get()) others.Add(tab->page);
    for (const EkControlPointer& other : others)
        if (other) other->SetVisible(false);
    if (page) page->SetVisible(true);
    // The flag is a member, so it can't be reset if the control is gone.
    if (!self) return;
    isActualising = false;
    ScrollToTab(GetSelected());
    // ScrollToTab updates the buttons just when it moved the row, but a new tab or size matters to
    // them as well.
    UpdateScrollButtons();
    Invalidate();
}

void EkTabSet::SetFitAllButtons(bool fits) {
    if (fitAll == fits) return;
    fitAll = fits;
    ShowScrollButtons();
    Actualise();
}

// ---- Places ----

EkTabSet::Edges EkTabSet::GetEdges() {
    EkStyle& style = GetStyle();
    const int left = style.GetStdSize(EkStdSize::TabSetLeftSize);
    const int right = style.GetStdSize(EkStdSize::TabSetRightSize);
    // The step is what a tab adds to the row beyond its content. With borders of 10 and 10 and an
    // overlap of 6 it is 14.
    return {left, right, left + right - style.GetStdSize(EkStdSize::TabSetOverlapSize)};
}

EkRect EkTabSet::GetTabRect(int index) {
    const EkRect area = areaRect;
    if (tabs.empty()) return area;
    const auto [left, right, step] = GetEdges();
    const int count = tabs.GetCount(), start = area.x1 + index * step;
    if (fitAll && equalWidths) {
        // The room for contents after all borders and overlaps. In an area from 0 to 299 with 3
        // tabs, borders of 10 and a step of 14, it is 299 - 48 = 251. The tabs then cover 0 to
        // 103, 97 to 201 and 195 to 299. Multiplying before dividing makes the last one end
        // exactly at the area's edge.
        const int free = area.x2 - (step * (count - 1) + area.x1 + right + left);
        return {start + index * free / count, area.y1, start + (index + 1) * free / count + left + right,
                area.y2};
    }
    // What is left is shared out, or the row is scrolled.
    int spare = 0, before = 0;
    if (fitAll) {
        spare = area.x2 - area.x1 - count + 1;
        for (const auto& tab : tabs) spare -= step + tab->width;
    }
    // Ends just when it reaches the index, so that must be between 0 and the count less one.
    for (int i = 0;; ++i) {
        // Each tab gets an equal part of what is still left, so remainders go to the later ones:
        // 10 for 3 tabs gives 3, 3 and 4. If the contents need more than there is, the spare is
        // negative and narrows them in the same way.
        const int more = fitAll ? spare / (count - i) : 0;
        const int width = tabs[size_t(i)]->width + more;
        spare -= more;
        if (i == index) {
            // The scroll offset counts just in a scrolling row. It may be left over from before a
            // change to fitting, and does no harm there.
            const int at = start + before - (fitAll ? 0 : scrolled);
            return {at, area.y1, at + width + left + right - (fitAll ? 0 : 1), area.y2};
        }
        before += width;
    }
}

EkRect EkTabSet::GetTabContentRect(const EkRect& tab) {
    const Edges edges = GetEdges();
    return {tab.x1 + edges.left, tab.y1, tab.x2 - edges.right, tab.y2};
}

// Where two tabs overlap, the left one is found. Tabs scrolled out of the area are found too, so
// callers that care test areaRect first.
int EkTabSet::GetTabAt(EkPoint point) {
    for (int i = 0; i < tabs.GetCount(); ++i)
        if (GetTabRect(i).Contains(point)) return i;
    return -1;
}

EkPoint EkTabSet::GetContentSize() {
    if (tabs.empty()) return {};
    ControlMeasurer measurer(*this);
    const EkDrawer& drawer = measurer.GetDrawer();
    EkList<EkPoint> sizes;
    int height = 0, widest = 0, sum = 0;
    for (const auto& tab : tabs) height = std::max(height, sizes.Add(tab->content->ComputeSize(drawer)).y);
    for (size_t i = 0; i < tabs.size(); ++i) {
        int width = sizes[i].x;
        // The height is there anyway.
        if (sizes[i].y < height && tabs[i]->content->CanWrap())
            width = std::min(width, tabs[i]->content->ComputeWidthForHeight(drawer, height));
        // The height is that of the tallest content. Lower content that can wrap may use this
        // height to become narrower.
        widest = std::max(widest, width);
        sum += width;
    }
    const auto [left, right, step] = GetEdges();
    const int count = tabs.GetCount(), overlaps = (left + right - step) * (count - 1);
    // A scrolling row just needs room for its widest tab.
    if (!fitAll) return {widest + left + right, height};
    // Contents of 40, 50 and 60 with borders of 20 in all and an overlap of 6 need 60 + 150 - 12 =
    // 198, or 60 + 180 - 12 = 228 with equal widths.
    return {count * (left + right) + (equalWidths ? count * widest : sum) - overlaps, height};
}

void EkTabSet::Arrange() {
    EkControl::Arrange();
    // The area may have changed, and with it whether the selected tab is in sight.
    Actualise();
}

// ---- Scrolling ----

void EkTabSet::ScrollToTab(int index) {
    const int before = scrolled;
    if (tabs.GetCount() <= 1) {
        scrolled = 0;
    } else if (!fitAll && index >= 0 && index < tabs.GetCount()) {
        const EkRect area = areaRect;
        // First takes back scrolling that leaves a gap after the last tab, as when the control
        // grew. If the last tab ends at 270 and the area at 299, an offset of 100 becomes 71. The
        // rectangle below has to be taken after this, as it depends on the offset.
        scrolled = std::max(scrolled - std::max(area.x2 - GetTabRect(tabs.GetCount() - 1).x2, 0), 0);
        const EkRect tab = GetTabRect(index);
        if (tab.x1 < area.x1 || tab.x2 > area.x2) {
            // A tab sticking out on the right moves in until its right edge shows: one from 280 to
            // 340 in an area up to 299 scrolls by 41. One that starts too far left, or is too
            // wide, is lined up at its left edge.
            const bool fits = tab.GetWidth() < area.GetWidth() && tab.x1 >= area.x1;
            scrolled = std::max(scrolled + (fits ? tab.x2 - area.x2 : tab.x1 - area.x1), 0);
        }
    }
    if (scrolled == before) return;
    Invalidate();
    UpdateScrollButtons();
}

void EkTabSet::ScrollLeft() {
    // Goes to the tab before the one at the left edge. If none is found there, the max gives tab
    // 0.
    if (scrolled > 0) ScrollToTab(std::max(GetTabAt({areaRect.x1, areaRect.y1}) - 1, 0));
}

void EkTabSet::ScrollRight() {
    ScrollToTab(std::clamp(GetTabAt({areaRect.x2, areaRect.y2}) + 1, 0, std::max(tabs.GetCount() - 1, 0)));
}

void EkTabSet::ShowScrollButtons() {
    for (EkRepeaterButton* const button : {leftButton, rightButton})
        button->SetVisible(!fitAll && !tabs.empty());
}

void EkTabSet::UpdateScrollButtons() {
    const Edges edges = GetEdges();
    // Both probes lie one border inside the area. If tab 0 reaches in with just its right border,
    // tab 1 is found and the left button stays enabled. The right end works the same way with the
    // last tab.
    const int last = GetTabAt({areaRect.x2 - edges.left, areaRect.y2});
    leftButton->SetEnabled(GetTabAt({areaRect.x1 + edges.right, areaRect.y1}) > 0);
    rightButton->SetEnabled(last >= 0 && last < tabs.GetCount() - 1);
}

// ---- Painting ----

void EkTabSet::Paint(EkDrawer& drawer) {
    if (tabs.empty()) return;
    if (GetControlType() != EkControlType::TabSet) {
        const EkColor shape = drawer.GetStateColor(int(EkStdColor::Shape));
        // A tab set of another control type gets a faint strip instead of the style's tabs. With
        // alpha 255 the opacity is 30.
        drawer.FillRectangle(drawer.GetClipRect(), shape.WithAlpha(uint8_t(30 * (shape.alpha + 1) >> 8)));
    }
    // The selected one lies over its neighbours.
    const int current = GetSelected();
    for (int i = 0; i < tabs.GetCount(); ++i)
        if (i != current) PaintTab(drawer, i);
    PaintTab(drawer, current);
}

void EkTabSet::PaintTab(EkDrawer& drawer, int index) {
    // The body covers the full height of the control, while the content keeps to the tab's own
    // rectangle.
    const EkRect tab = GetTabRect(index), whole{tab.x1, 0, tab.x2, GetShownSize().y - 1};
    // Limited sideways to the area, so scrolled tabs don't paint over what lies beside it.
    const EkRect seen = EkRect{tab.x1, 0, tab.x2, whole.y2}
                            .Intersection({areaRect.x1, 0, areaRect.x2, whole.y2})
                            .Intersection(drawer.GetClipRect());
    if (seen.IsEmpty()) return;
    const EkClipScope clip(drawer, seen);
    const bool isSelected = index == GetSelected();
    if (GetControlType() == EkControlType::TabSet) {
        GetStyle().PaintTab(*this, drawer, whole, isSelected);
    } else if (isSelected) {
        drawer.FillRectangle(whole, drawer.GetStateColor(int(EkStdColor::Shape)));
        inverseBackground = true;
    }
    // Focus and highlight belong to the row as a whole, so they are taken out, and just the
    // hovered tab gets the highlight back.
    uint8_t state = GetDrawState() & uint8_t(~(DrawerStyle::Focused | DrawerStyle::Highlighted));
    if (index == hovered) state |= DrawerStyle::Highlighted;
    DrawTab(drawer, index, GetTabContentRect(tab), state);
    inverseBackground = false;
}

void EkTabSet::DrawTab(EkDrawer& drawer, int index, const EkRect& content, uint8_t state) {
    Tab& tab = *tabs[size_t(index)];
    const uint8_t saved = drawer.GetDrawState();
    drawer.SetDrawState(state);
    tab.content->Draw(drawer, content);
    // Restored, so that the state of one tab doesn't carry over to what is drawn next.
    drawer.SetDrawState(saved);
    const EkBitmap* const icon = tab.check ? drawer.GetIcon(int(EkStdIcon::Enable)) : nullptr;
    if (!icon) return;
    // Remembered for OnPress, which tests the click against the place last painted.
    tab.checkRect = content;
    // The icon keeps to the right half. Content from 0 to 99 with an icon of 16 starts it at 83;
    // content from 0 to 19 starts it at 9, not 3.
    tab.checkRect.x1 = std::max(content.x2 - icon->GetWidth(), (content.x1 + content.x2) / 2);
    constexpr int on = 255, off = 60;
    // An unticked mark is still drawn, but faintly, so the user can see where to click.
    drawer.DrawBitmap(tab.checkRect, *icon, icon->GetArea(), EkDrawer::Right, *tab.check ? on : off);
}

// ---- Events ----

bool EkTabSet::PreviewSystemEvent(EkControl* child, const Event& event) {
    using Shortcut = EkOnKeyboardShortcut;
    // May be null: there may be no tabs, or the selected one may have no page. The keys then take
    // the usual way through the base class.
    EkControl* const page = tabs.empty() ? nullptr : tabs[size_t(GetSelected())]->page.Get();
    // Those of the page work while the row has the focus.
    if (page && event.type == Event::KeyDown)
        return page->OnKeyboardShortcut.PostKeyDown(*page, Shortcut::Preview, event);
    if (page && event.type == Event::KeyUp)
        return page->OnKeyboardShortcut.MatchesKeyUp(Shortcut::Preview, event);
    return EkControl::PreviewSystemEvent(child, event);
}

void EkTabSet::SetHovered(int index) {
    if (hovered == index) return;
    hovered = index;
    Invalidate();
}

void EkTabSet::OnPress(EkPoint point) {
    const int index = areaRect.Contains(point) ? GetTabAt(point) : -1;
    if (index < 0) return;
    Tab& tab = *tabs[size_t(index)];
    // A click on the mark switches it and leaves the selection alone. A click elsewhere on the tab
    // selects it.
    if (!tab.check || !tab.checkRect.Contains(point)) return SetSelected(index, true);
    *tab.check = !*tab.check;
    Invalidate();
    OnCheck.Post({this, index});
}

// Some tabs may be out of sight.
void EkTabSet::OpenContextMenu() {
    auto menu = std::make_unique<EkMenu>();
    // Each item's number is the index of its tab, so the choice below can be passed to SetSelected
    // as it is.
    for (int i = 0; i < tabs.GetCount(); ++i)
        menu->AddItem(std::make_unique<EkMenuItem>(tabs[size_t(i)]->content, i));
    menu->GetList().SetCurrentItem(GetSelected());
    OpenMenu(std::move(menu), *this, *this, [this](int index) {
        if (index >= 0) SetSelected(index, true);
    });
}

bool EkTabSet::OnSystemEvent(const Event& event) {
    const EkPoint point = GetPoint(event);
    switch (event.type) {
    case Event::LeftButtonDown:
    case Event::LeftDoubleClick: {
        // Handlers called by OnPress may delete the control, so the hovered tab is set just if it
        // still exists.
        const EkControlPointer self(*this);
        OnPress(point);
        if (self) SetHovered(GetTabAt(point));
        return true;
    }
    case Event::MouseMove:
        SetHovered(areaRect.Contains(point) ? GetTabAt(point) : -1);
        return true;
    case Event::MouseLeave:
        SetHovered(-1);
        break;
    case Event::RightButtonDown:
        // Used up here, as the menu opens on the release.
        return true;
    case Event::RightButtonUp:
        // If all tabs are fitted in, there is no need for the menu.
        if (!fitAll) OpenContextMenu();
        return true;
    case Event::KeyDown:
        if (event.key == EkKey::Left || event.key == EkKey::Right) {
            const int index = GetSelected() + (event.key == EkKey::Left ? -1 : 1);
            // At either end the key does nothing but is still used up.
            if (index >= 0 && index < tabs.GetCount()) SetSelected(index, true);
            return true;
        }
        break;
    case Event::KeyUp:
        if (event.key == EkKey::Left || event.key == EkKey::Right) return true;
        break;
    default:
        break;
    }
    return EkControl::OnSystemEvent(event);
}

EkStdCursor EkTabSet::GetCursorAt(EkPoint point, const EkCursor*& custom) {
    return GetTabAt(point) >= 0 ? EkStdCursor::Link : EkControl::GetCursorAt(point, custom);
}

// ---- Documents ----

void EkTabSet::LoadFromXML(const EkXMLItem& element) {
    EkControl::LoadFromXML(element);
    bool fits = fitAll;
    ReadFlag(element, u"fitallbuttons", fits);
    // Set before the tabs are added, so each one is added to a row of the right kind.
    SetFitAllButtons(fits);
    const EkXMLItem* const items = element.FindSubItem(u"items");
    if (!items) return;
    for (const auto& item : items->GetItems()) {
        // Other elements among the items are skipped.
        if (CompareTextNoCase(item->GetName(), u"item") != 0) continue;
        // These alignments are the starting point that the element's own settings are then read
        // into.
        EkContentDataRef content = EkContentDataRef::ConstructText(
            {}, EkDrawer::TextCentered | EkDrawer::TextMiddle | EkDrawer::SingleLine);
        content.LoadFromXML(*item);
        // 0 makes AddTab measure the content if no size is given.
        int width = 0;
        ReadExtent(*item, u"size", width);
        // Tabs from a document start without a page, so selecting them shows nothing until one is
        // set through the tab.
        AddTab(std::move(content), nullptr, width);
    }
}

bool EkTabSet::StoreState(EkXMLItem& element) {
    EkControl::StoreState(element);
    element.SetAttributeInteger(u"selected", GetSelected());
    return true;
}

void EkTabSet::LoadState(const EkXMLItem& element) {
    EkControl::LoadState(element);
    // Starts from the current selection, which stays if nothing is read into it. The tabs must
    // exist by now, since with none the index would be limited to 0. No change event is posted for
    // a restored state.
    int index = GetSelected();
    ReadInteger(element, u"selected", index);
    SetSelected(index);
}

void EkTabSet::StoreHelp(EkXMLItem& element) const {
    EkControl::StoreHelp(element);
    StoreTypeHelp(element, u"Tab-set",
                  u"Tab-set is typically used whereever there is too much to edit, but not enough space to "
                  u"fit. It can be "
                  u"also used to switch between possible alternatives.",
                  {u"<control>Left mouse button</control> selects a tab.",
                   u"<control>Right mouse button</control> shows a menu containing all of the tabs. This can "
                   u"be useful when "
                   u"there are too many of them and cannot fit in the control.",
                   u"<control>Left and right arrows</control> select neighboring tab.",
                   u"Click on one of the buttons on the border to scroll in the control and show currently "
                   u"invisible tabs."});
}
