/*
 * Adds a menu of ready texts to an edit that can still be typed in freely. Menu values are indices
 * into `items`, so both change together in SetItems.
 */
#pragma once

#include "controls/EkEdit.h"
#include "controls/lists/EkMenu.h"

// An edit with texts to choose from.
class EkComboEdit : public EkEdit {
  public:
    explicit EkComboEdit(EkControl* parent, EkString id = {}, EkString text = {});

    void SetItems(const EkStringList& texts);

    void LoadFromXML(const EkXMLItem& element) override;
    bool OnSystemEvent(const EkSystemEvent& event) override;
    void StoreHelp(EkXMLItem& element) const override;

  private:
    void OpenItems();

    EkStringList items;
    EkMenu menu;
};
