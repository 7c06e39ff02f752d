#include "GalleryPage.h"

#include "foundation/EkException.h"
#include "io/EkXMLItem.h"

#include <algorithm>

namespace {

std::vector<const GalleryPage*>& GetPages() {
    static std::vector<const GalleryPage*> pages;
    return pages;
}

EkControl* Search(EkControl& parent, std::u16string_view id) {
    for (EkControl* const child : parent.GetChildren()) {
        if (child->GetId() == id) return child;
        if (EkControl* const found = Search(*child, id)) return found;
    }
    return nullptr;
}

} // namespace

GalleryPage::GalleryPage(std::string_view name, std::string_view definition, Fill fill)
    : name(name), definition(definition), fill(fill) {
    std::vector<const GalleryPage*>& pages = GetPages();
    pages.insert(std::ranges::find_if(pages, [&](const GalleryPage* page) { return page->name > name; }),
                 this);
}

const std::vector<const GalleryPage*>& GalleryPage::GetAll() { return GetPages(); }

std::unique_ptr<EkWindow> GalleryPage::MakeWindow() const {
    auto window = std::make_unique<EkWindow>(nullptr, EkString(), EkString::FromUTF8(name));
    EkXMLItem element;
    element.LoadFromText(definition);
    window->LoadFromXML(element);
    if (fill) fill(*window);
    return window;
}

EkControl& FindControl(EkControl& parent, std::u16string_view id) {
    if (EkControl* const found = Search(parent, id)) return *found;
    throw EkException(EkString(u"no control ") + EkString(id));
}
