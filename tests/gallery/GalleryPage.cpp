/*
 * Keeps the list of all gallery pages, turns a page into a window and clicks its way through
 * windows as a user would. Pages add themselves when they are constructed. MakeWindow yields the
 * first window, and for a page with clicks OpenByClicks goes on from there to the window that is
 * to be shown.
 */
#include "GalleryPage.h"

#include "foundation/EkException.h"
#include "gui/EkCaptionButton.h"
#include "io/EkXMLItem.h"

#include <algorithm>

namespace {

std::vector<const GalleryPage*>& GetPages() {
    // Made on first use, because the pages are static objects of several source files, whose order
    // of construction is not fixed.
    static std::vector<const GalleryPage*> pages;
    return pages;
}

void Add(const GalleryPage* added) {
    std::vector<const GalleryPage*>& pages = GetPages();
    // Inserts before the first greater name, which keeps the list sorted: "files" goes between
    // "dialogs" and "panels". Equal names stay in the order they came.
    pages.insert(
        std::ranges::find_if(pages, [&](const GalleryPage* page) { return page->name > added->name; }),
        added);
}

// Goes depth first and tests a child before its own children, but never parent itself. With
// onlyVisible a hidden child takes its whole branch out of the search.
EkControl* Search(EkControl& parent, std::u16string_view id, bool onlyVisible = false) {
    for (EkControl* const child : parent.GetChildren()) {
        if (onlyVisible && !child->IsVisible()) continue;
        if (child->GetId() == id) return child;
        if (EkControl* const found = Search(*child, id, onlyVisible)) return found;
    }
    return nullptr;
}

// Tries the control's own caption buttons, then those of its visible children, and stops at the
// first hit. Search cannot find these buttons, as they are not children.
bool ClickCaption(EkControl& control, std::u16string_view id) {
    for (const auto& button : control.captionButtons)
        if (button->GetId() == id) return button->OnClick.Post({&control, button.get()}), true;
    return std::ranges::any_of(control.GetChildren(), [&](EkControl* child) {
        return child->IsVisible() && ClickCaption(*child, id);
    });
}

} // namespace

GalleryPage::GalleryPage(std::string_view name, std::string_view definition, Fill fill)
    : name(name), definition(definition), fill(fill) {
    Add(this);
}
GalleryPage::GalleryPage(std::string_view name, Make make) : name(name), make(make) { Add(this); }
GalleryPage::GalleryPage(std::string_view name, std::string_view page, std::initializer_list<Click> clicks)
    : name(name), definition(page), clicks(clicks) {
    Add(this);
}

const std::vector<const GalleryPage*>& GalleryPage::GetAll() { return GetPages(); }

std::shared_ptr<EkWindow> GalleryPage::MakeWindow() const {
    if (make) return make();
    // Here definition holds no markup but the name of the page to start from.
    if (IsOpenedByClicks())
        return (*std::ranges::find(GetAll(), definition, &GalleryPage::name))->MakeWindow();
    auto window = std::make_shared<EkWindow>(nullptr, EkString(), EkString::FromUTF8(name));
    EkXMLItem element;
    element.LoadFromText(definition);
    window->LoadFromXML(element);
    if (fill) fill(*window);
    return window;
}

EkWindow& GalleryPage::OpenByClicks(EkWindow& first, StubWindowSystem& user) const {
    EkWindow* window = &first;
    user.Pass(1000); // presses right after a window has gone are ignored
    for (const Click& click : clicks) {
        if (!ClickCaption(*window, click.id)) {
            const EkControl* const found = Search(*window, click.id, true);
            if (!found) throw EkException(u"nothing to click on: " + EkString(click.id));
            const EkControl& control = *found;
            const EkPoint size = control.GetShownSize();
            // Aims at the middle of the control: a window at 100, 50 with a control of 80 by 30 at
            // 10, 20 gives 150, 85.
            user.MoveTo(window->position + control.windowPosition + EkPoint{size.x / 2, size.y / 2});
            user.Press(click.button);
            user.Release(click.button);
        }
        // Lets time pass so that a click can take effect. The last visible window then receives
        // the next click, or the present one if none is visible.
        for (int i = 0; i < 3; ++i) user.Pass(20);
        for (EkWindow* const opened : EkWindows::Get().GetWindows())
            if (opened->IsWindowVisible()) window = opened;
    }
    return *window;
}

// Finds hidden controls too, and throws where Search would return null.
EkControl& FindControl(EkControl& parent, std::u16string_view id) {
    if (EkControl* const found = Search(parent, id)) return *found;
    throw EkException(EkString(u"no control ") + EkString(id));
}
