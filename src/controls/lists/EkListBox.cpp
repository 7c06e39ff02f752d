/*
 * Fills the list from XML: each "item" gives a row its content and state, and "selected" picks the
 * current row.
 */
#include "controls/lists/EkListBox.h"

#include "gui/ReadAttributes.h"

void EkListBox::LoadFromXML(const EkXMLItem& element) {
    EkListBoxT::LoadFromXML(element);
    for (EkXMLItemIterator items(element, u"item"); const EkXMLItem* const item = items.Next();) {
        auto row = std::make_unique<EkListBoxItem>(
            EkContentDataRef::ConstructText({}, EkDrawer::TextMiddle | EkDrawer::SingleLine));
        row->content->alignment = EkAlignment::Left;
        row->content.LoadFromXML(*item);
        row->LoadFromXML(*item);
        AddItem(std::move(row));
    }
    int selected = -1;
    ReadInteger(element, u"selected", selected);
    // Needs the rows to be there already; -1 stands for no row.
    SetCurrentItem(selected);
}
