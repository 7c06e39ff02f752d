#include "GalleryPage.h"

#include "foundation/EkException.h"
#include "io/EkXMLItem.h"

#include <algorithm>

namespace {

std::vector<const GalleryPage*>& GetPages() {
    static std::vector<const GalleryPage*> pages;
    return pages;
}

void Add(const GalleryPage* added) {
    std::vector<const GalleryPage*>& pages = GetPages();
    pages.insert(
        std::ranges::find_if(pages, [&](const GalleryPage* page) { return page->name > added->name; }),
        added);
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
    Add(this);
}
GalleryPage::GalleryPage(std::string_view name, Make make) : name(name), make(make) { Add(this); }

const std::vector<const GalleryPage*>& GalleryPage::GetAll() { return GetPages(); }

std::shared_ptr<EkWindow> GalleryPage::MakeWindow() const {
    if (make) return make();
    auto window = std::make_shared<EkWindow>(nullptr, EkString(), EkString::FromUTF8(name));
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
