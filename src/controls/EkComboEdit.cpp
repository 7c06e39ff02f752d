/*
 * Puts a button beside an edit and opens a menu of ready texts from it or from the Up and Down
 * keys. `items` and the menu are filled together by SetItems, and each menu entry carries its
 * index in `items` as its value. A choice comes back as that index, replaces the text and is
 * posted as a change.
 */
#include "controls/EkComboEdit.h"

#include "controls/EkButton.h"
#include "controls/StoreTypeHelp.h"
#include "gui/EkLayoutSide.h"

EkComboEdit::EkComboEdit(EkControl* parent, EkString id, EkString text)
    : EkEdit(parent, std::move(id), std::move(text), true) {
    auto* const button = new EkButton(this, u"Menu", EkContentDataRef::ConstructImage(EkStdIcon::Down));
    // Tab passes over the button; from the keyboard the menu is reached with Up or Down.
    button->tabStop = false;
    button->useParentHelp = true;
    button->OnClick.AddHandler(*this, &EkComboEdit::OpenItems);
    (new EkLayoutRight(this))->AddControl(*button);
}

void EkComboEdit::SetItems(const EkStringList& texts) {
    items = texts;
    menu.Clear();
    for (int i = 0; i < int(items.size()); ++i) menu.AddItem(items[size_t(i)], i);
}

void EkComboEdit::OpenItems() {
    // A text that is not among the items gives their count, 3 for three items, which is the index
    // of none.
    menu.GetList().SetCurrentItem(
        int(std::ranges::find(items, GetText()) - items.begin())); // if there is one
    menu.Open(*this, *this, [this](int value) {
        // The value is checked against the items as they are at the time of the choice, not when
        // the menu opened.
        if (value < 0 || value >= int(items.size())) return;
        SetText(items[size_t(value)]);
        PostChangeEvent();
    });
}

bool EkComboEdit::OnSystemEvent(const EkSystemEvent& event) {
    const bool isKey = event.type == EkSystemEvent::KeyDown || event.type == EkSystemEvent::KeyUp;
    if (!isKey || (event.key != EkKey::Up && event.key != EkKey::Down)) return EkEdit::OnSystemEvent(event);
    // The release is taken as well but does nothing, so the edit sees neither half of the key.
    if (event.type == EkSystemEvent::KeyDown) OpenItems();
    return true;
}

void EkComboEdit::LoadFromXML(const EkXMLItem& element) {
    EkEdit::LoadFromXML(element);
    EkStringList texts;
    if (const EkXMLItem* const items = element.FindSubItem(u"items"))
        for (const auto& item : items->GetItems())
            if (CompareTextNoCase(item->GetName(), u"item") == 0)
                texts.Add(item->GetRequiredAttribute(u"text"));
    // Runs without an `items` element too, and then leaves the list empty.
    SetItems(texts);
}

void EkComboEdit::StoreHelp(EkXMLItem& element) const {
    EkEdit::StoreHelp(element);
    StoreTypeHelp(
        element, u"Combo-edit",
        u"Combo-edit control is editable like normal editor, however you can use button located on the "
        u"right side to show a menu containing predefined values ",
        {u"<control>Up or Down key</control> or a click on the button shows the menu."});
}
