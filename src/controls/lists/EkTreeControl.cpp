/*
 * Builds tree items from nested XML elements. LoadFromXML makes the root from the item element
 * below it, LoadItem descends through the children, and the selection is set once the tree holds
 * its root.
 */
#include "controls/lists/EkTreeControl.h"

#include "gui/ReadAttributes.h"

EkTreeControlItem::EkTreeControlItem(const EkString& text)
    : EkTreeControlItem(EkContentDataRef::ConstructText(text, EkDrawer::TextMiddle | EkDrawer::SingleLine)) {
    content->alignment = EkAlignment::Left;
}

namespace {

// Returns the item that shall be selected: the last one that says so.
TreeItem* LoadItem(EkTreeControlItem& item, const EkXMLItem& element) {
    item.content.LoadFromXML(element);
    item.LoadFromXML(element);
    int open = 1;
    ReadInteger(element, u"open", open);
    item.isOpen = open != 0;
    // The flag is taken off the item and returned instead, so that SetSelectedItem alone marks
    // one; a child's answer replaces that of its parent.
    TreeItem* selected = std::exchange(item.selected, false) ? &item : nullptr;
    for (EkXMLItemIterator items(element, u"item"); const EkXMLItem* const child = items.Next();)
        if (TreeItem* const found = LoadItem(item.Add(std::make_unique<EkTreeControlItem>()), *child))
            selected = found;
    return selected;
}

} // namespace

void EkTreeControl::LoadFromXML(const EkXMLItem& element) {
    EkTreeControlT::LoadFromXML(element);
    auto root = std::make_unique<EkTreeControlItem>();
    const EkXMLItem* const item = element.FindSubItem(u"item");
    TreeItem* const selected = item ? LoadItem(*root, *item) : nullptr;
    SetRootItem(std::move(root));
    if (selected) SetSelectedItem(selected);
}
