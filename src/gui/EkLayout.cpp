#include "gui/EkLayout.h"

#include "gui/EkStyle.h"
#include "gui/EkWindows.h"
#include "io/EkXMLItem.h"

EkLayout::EkLayout(EkControl* owner) {
    if (owner) owner->layouts.emplace_back(this);
}

EkLayout::~EkLayout() {
    while (!items.empty()) EkLayout::RemoveControl(*items.front());
}

void EkLayout::AppendControl(EkControl& item) {
    item.placedByLayout = true;
    if (defaultBorder.x >= 0) item.layoutBorder.x = defaultBorder.x;
    if (defaultBorder.y >= 0) item.layoutBorder.y = defaultBorder.y;
    item.owningLayout = this;
    items.Add(&item);
}

void EkLayout::RemoveControl(EkControl& item) {
    items.RemoveAt(int(std::find(items.begin(), items.end(), &item) - items.begin()));
    item.placedByLayout = false;
    item.owningLayout = nullptr;
}

void EkLayout::AddControl(EkControl& item) {
    AppendControl(item);
    item.layoutParameter = 0;
}

void EkLayout::InsertControl(int index, EkControl& item) {
    AddControl(item);
    items.Move(items.GetCount() - 1, index);
}

int EkLayout::GetSpacing() const {
    return items.empty() ? 0 : items.front()->GetStyle().GetStdSize(EkStdSize::DefaultLayoutSpace) + space;
}

namespace {

struct CurrentSizes final : EkLayout::SizeComputer {
    int GetWidth(const EkControl& item) const override {
        return (item.plastic ? item.minimalSize.x : item.GetShownSize().x) + 2 * item.layoutBorder.x;
    }
    int GetHeight(const EkControl& item) const override {
        return (item.plastic ? item.minimalSize.y : item.GetShownSize().y) + 2 * item.layoutBorder.y;
    }
};

// What can't stretch needs the size that it has.
struct MinimalSizes final : EkLayout::SizeComputer {
    int GetWidth(const EkControl& item) const override {
        const bool isFixed =
            (item.IsCollapsed() && item.collapsedSize.x) || (item.layoutRatio.x == 0 && !item.plastic);
        return std::max(item.minimalSize.x, isFixed ? item.GetShownSize().x : 0) + 2 * item.layoutBorder.x;
    }
    int GetHeight(const EkControl& item) const override {
        if (item.IsCollapsed()) return 0;
        const bool isFixed = item.layoutRatio.y == 0 && !item.plastic;
        return std::max(item.minimalSize.y, isFixed ? item.size.y : 0) + 2 * item.layoutBorder.y;
    }
};

} // namespace

void EkLayout::MeasureMinimal(EkControl& owner, Needs& needs) { Measure(owner, needs, MinimalSizes()); }
void EkLayout::MeasureCurrent(EkControl& owner, Needs& needs) { Measure(owner, needs, CurrentSizes()); }

void EkLayout::LoadFromXML(EkXMLItem& element) {
    const auto read = [&](std::u16string_view name, int& value) {
        if (const EkString* const text = element.FindAttribute(name)) value = int(TextToInteger(*text));
    };
    read(u"layoutspace", space);
    read(u"deflayoutborderx", defaultBorder.x);
    read(u"deflayoutbordery", defaultBorder.y);
}
