#pragma once

#include "controls/lists/EkTreeControlT.h"
#include "foundation/Ownership.h"

// An item that shows any content.
class EkTreeControlItem : public TreeItem {
  public:
    explicit EkTreeControlItem(EkContentDataRef content) : content(std::move(content)) {}
    explicit EkTreeControlItem(const EkString& text = {});

    EkString GetText() const override { return content->GetText(); }
    EkContentDataRef GetContent() const override { return content; }

    EkContentDataRef content;
    EkTypedReference data; // of whoever made the item
};

// The tree of definitions in XML:
//
//     <treecontrol showroot="0"><item><item text="Factory"><item text="Bass"/></item></item></treecontrol>
class EkTreeControl : public EkTreeControlT<EkTreeControlItem> {
  public:
    explicit EkTreeControl(EkControl* parent, EkString id = {}) : EkTreeControlT(parent, std::move(id)) {}

    void LoadFromXML(const EkXMLItem& element) override;
};
