#pragma once

#include "controls/lists/EkListBoxT.h"

// A row that shows any content.
struct EkListBoxItem : RowState {
    explicit EkListBoxItem(EkContentDataRef content = {}) : content(std::move(content)) {}

    EkString GetText() const { return content->GetText(); }
    EkContentDataRef GetContent() const { return content; }

    EkContentDataRef content;
    EkTypedReference data; // of whoever made the row
};

// A row that is a text.
struct EkStringListBoxItem : RowState {
    explicit EkStringListBoxItem(EkString text) : text(std::move(text)) {}

    EkString GetText() const { return text; }
    EkContentDataRef GetContent() const {
        return EkContentDataRef::ConstructText(text, EkDrawer::TextMiddle | EkDrawer::SingleLine);
    }

    EkString text;
    EkTypedReference data;
};

using EkStringListBox = EkListBoxT<EkStringListBoxItem>;

// The list of definitions in XML:
//
//     <listbox itemchecks="1" selected="1"><item text="Peaks" check="1"/><item text="Curves"/></listbox>
class EkListBox : public EkListBoxT<EkListBoxItem> {
  public:
    explicit EkListBox(EkControl* parent, EkString id = {}) : EkListBoxT(parent, std::move(id)) {}

    void LoadFromXML(const EkXMLItem& element) override;
};
