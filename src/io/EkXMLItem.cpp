/*
 * Keeps XML elements as a tree in memory, with look-up, editing, copying and walking. Each item
 * owns its sub-items, which point back to it through parent, so whatever moves sub-items must set
 * both sides. HasAttribute and HasSubItem remember a plain pointer for the getter that follows,
 * and changes that could leave it dangling reset it. The iterator walks one list of sub-items, the
 * tree walker everything below an item; neither owns what it visits.
 */
#include "io/EkXMLItem.h"

#include "foundation/EkException.h"
#include "foundation/EkFormatter.h"
#include "foundation/Translate.h"

#include <algorithm>
#include <charconv>

namespace {

bool SameName(std::u16string_view a, std::u16string_view b) { return CompareTextNoCase(a, b) == 0; }

// to_chars writes a point as decimal separator in every locale. The longest text is a float near
// 3.4e38 in fixed form: a sign, 39 digits, the point and 6 decimals make 47 characters.
template <class... Format> EkString NumberText(Format... format) {
    char text[64];
    const auto result = std::to_chars(text, std::end(text), format...);
    return EkString::FromUTF8({text, size_t(result.ptr - text)});
}

} // namespace

// Neither item's parent changes, only that of the sub-items. Both items forget their look-ups,
// because the pointers referred to contents that have now changed owner.
void EkXMLItem::TakeContents(EkXMLItem& other) noexcept {
    name = std::move(other.name);
    text = std::move(other.text);
    attributes = std::move(other.attributes);
    items = std::move(other.items);
    for (auto& item : items) item->parent = this;
    foundAttribute = other.foundAttribute = nullptr;
    foundItem = other.foundItem = nullptr;
}

EkXMLItem& EkXMLItem::operator=(EkXMLItem&& other) noexcept {
    // In two steps, because the other may be part of this one.
    EkXMLItem contents(std::move(other));
    // The old sub-items are destroyed in here, perhaps the other among them; its contents are
    // already in the local item.
    TakeContents(contents);
    return *this;
}

// Builds the whole copy aside, calling itself through CopyItemsFrom for each level. An exception
// on the way leaves this item as it was.
EkXMLItem& EkXMLItem::Copy(const EkXMLItem& other) {
    EkXMLItem copy(other.name);
    copy.text = other.text;
    copy.attributes = other.attributes;
    copy.CopyItemsFrom(other);
    return *this = std::move(copy);
}

void EkXMLItem::ClearContents() {
    text.Clear();
    attributes.Clear();
    foundAttribute = nullptr;
    ClearItems();
}

void EkXMLItem::AppendText(EkString more) {
    if (text.IsEmpty()) {
        text = std::move(more);
        return;
    }
    text += u' ';
    text += more.View();
}

const EkString& EkXMLItem::GetRequiredAttribute(std::u16string_view attribute) const {
    if (const EkString* value = FindAttribute(attribute)) return *value;
    throw EkException(FormatText(Translate(u"Could not find required attribute ({0})."), attribute));
}

bool EkXMLItem::HasAttribute(std::u16string_view attribute) {
    // A failed look-up also overwrites the pointer, so GetAttribute then throws instead of
    // returning an earlier find.
    foundAttribute = FindAttribute(attribute);
    return foundAttribute != nullptr;
}

const EkString& EkXMLItem::GetAttribute() const {
    if (foundAttribute) return *foundAttribute;
    throw EkException(Translate(
        u"There is no attribute in the cache. Previous call to HasAttribute probably did not succeed."));
}

void EkXMLItem::SetAttribute(std::u16string_view attribute, EkString value) {
    attributes.Set(attribute, std::move(value));
    // Adding an attribute may move the stored ones, which would leave the remembered pointer
    // dangling.
    foundAttribute = nullptr;
}

void EkXMLItem::SetAttributes(EkAttributeList list) {
    attributes = std::move(list);
    foundAttribute = nullptr;
}

void EkXMLItem::SetAttributeInteger(std::u16string_view attribute, int64_t value) {
    SetAttribute(attribute, EkString::FromInteger(value));
}

void EkXMLItem::SetAttributeUInt64(std::u16string_view attribute, uint64_t value) {
    SetAttribute(attribute, UnsignedToText(value));
}

void EkXMLItem::SetAttributeReal(std::u16string_view attribute, double value) {
    // Rounding to 12 digits writes 0.1 + 0.2 as "0.3", so the text need not give back exactly the
    // same double.
    SetAttribute(attribute, NumberText(value, std::chars_format::general, 12));
}

void EkXMLItem::SetAttributeFloat(std::u16string_view attribute, float value) {
    // Small values vanish: 0.0000001 becomes "0.000000" and loads as 0.
    SetAttribute(attribute, NumberText(value, std::chars_format::fixed, 6));
}

void EkXMLItem::RemoveAttribute(std::u16string_view attribute) {
    attributes.Remove(attribute);
    foundAttribute = nullptr;
}

EkXMLItem* EkXMLItem::FindSubItem(std::u16string_view item) const {
    for (const auto& candidate : items)
        if (SameName(candidate->name, item)) return candidate.get();
    return nullptr;
}

EkXMLItem* EkXMLItem::FindSubItemWithAttribute(std::u16string_view item, std::u16string_view attribute,
                                               std::u16string_view value) const {
    for (const auto& candidate : items) {
        if (!SameName(candidate->name, item)) continue;
        const EkString* const found = candidate->FindAttribute(attribute);
        // The value, too, is compared without case.
        if (found && SameName(*found, value)) return candidate.get();
    }
    return nullptr;
}

EkXMLItem& EkXMLItem::GetRequiredSubItem(std::u16string_view item) const {
    if (EkXMLItem* found = FindSubItem(item)) return *found;
    throw EkException(FormatText(Translate(u"Could not find required subitem ({0})."), item));
}

EkXMLItem& EkXMLItem::GetOrAddSubItem(std::u16string_view item) {
    EkXMLItem* const found = FindSubItem(item);
    return found ? *found : AppendSubItem(item);
}

bool EkXMLItem::HasSubItem(std::u16string_view item) {
    foundItem = FindSubItem(item);
    return foundItem != nullptr;
}

EkXMLItem& EkXMLItem::GetSubItem() const {
    if (foundItem) return *foundItem;
    throw EkException(Translate(
        u"There is no subitem in the cache. Previous call to HasSubItem probably did not succeed."));
}

EkXMLItem& EkXMLItem::AppendSubItem(std::u16string_view item) {
    return AppendSubItem(std::make_unique<EkXMLItem>(EkString(item)));
}

EkXMLItem& EkXMLItem::AppendSubItem(std::unique_ptr<EkXMLItem> item) {
    item->parent = this;
    // foundItem may stay: a growing vector moves the owning pointers, not the items they point to.
    return *items.emplace_back(std::move(item));
}

void EkXMLItem::CopyItemsFrom(const EkXMLItem& other) {
    // All copies first: this item may be part of what it copies.
    Items copies;
    // When the other is this item, two sub-items become four. Appending inside this loop would
    // grow the very vector it walks.
    for (const auto& item : other.items) copies.emplace_back(std::make_unique<EkXMLItem>())->Copy(*item);
    for (auto& copy : copies) AppendSubItem(std::move(copy));
}

void EkXMLItem::RemoveSubItems(std::u16string_view item) {
    foundItem = nullptr;
    std::erase_if(items, [&](const auto& candidate) { return SameName(candidate->name, item); });
}

void EkXMLItem::ClearItems() {
    foundItem = nullptr;
    items.clear();
}

std::unique_ptr<EkXMLItem> EkXMLItem::Detach() {
    if (!parent) return nullptr;
    Items& siblings = parent->items;
    const auto place =
        std::find_if(siblings.begin(), siblings.end(), [&](const auto& item) { return item.get() == this; });
    // Ownership must leave the vector before the erase, which would otherwise destroy this item
    // while its method runs. When the caller drops the result, as Delete does, the item is gone on
    // return.
    std::unique_ptr<EkXMLItem> self = std::move(*place);
    siblings.erase(place);
    parent->foundItem = nullptr;
    parent = nullptr;
    return self;
}

void EkXMLItemIterator::Begin(const EkXMLItem& owner, std::u16string_view itemName) {
    item = &owner;
    current = nullptr;
    name = EkString(itemName);
    next = 0;
}

template <class Matches> EkXMLItem* EkXMLItemIterator::Advance(Matches&& matches) {
    current = nullptr;
    // next is an index, so sub-items appended during the walk are visited as well. Removing the
    // current one moves its followers up, and the walk would skip the first of them.
    while (item && !current && next < item->GetItems().size()) {
        EkXMLItem* const candidate = item->GetItems()[next++].get();
        if (matches(candidate->GetName())) current = candidate;
    }
    return current;
}

EkXMLItem* EkXMLItemIterator::Next() {
    return Advance([&](std::u16string_view other) { return SameName(other, name); });
}

EkXMLItem* EkXMLItemIterator::NextPrefixed() {
    // substr stops at the end of a shorter name, so "Item12" matches the prefix "Item" and "It"
    // does not.
    return Advance(
        [&](std::u16string_view other) { return SameName(other.substr(0, size_t(name.GetLength())), name); });
}

namespace {

EkXMLItem& Initialized(EkXMLItem* item) {
    if (item) return *item;
    throw EkException(Translate(u"XML item iterator has not been initialized."));
}

} // namespace

EkXMLItem& EkXMLItemIterator::GetItem() const { return Initialized(current); }
EkXMLItem& EkTreeWalker::GetItem() const { return Initialized(current); }

void EkTreeWalker::Start(EkXMLItem& start) {
    levels.clear();
    current = &start;
}

EkXMLItem* EkTreeWalker::Next() {
    // levels is the path from the start down to the parent of the current item, each with the
    // index of its next sub-item. For a root with A, which holds A1, and B, the calls give A, A1,
    // B and null: after A1 its own level and that of A are popped, and the root goes on at index
    // 1. The start itself is not returned.
    if (current) levels.push_back({current, 0});
    current = nullptr;
    while (!current && !levels.empty()) {
        Level& level = levels.back();
        if (level.next < level.item->GetItems().size())
            current = level.item->GetItems()[level.next++].get();
        else
            levels.pop_back();
    }
    return current;
}

void EkTreeWalker::DeleteCurrent() {
    EkXMLItem& item = GetItem();
    if (levels.empty()) return; // where the walk started
    // The followers move up by one: after removing index 0, next goes from 1 back to 0, where the
    // follower now is. Clearing current keeps Next from descending into the deleted item.
    --levels.back().next;
    current = nullptr;
    item.Delete();
}
