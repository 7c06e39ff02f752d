/*
 * Sets up controls that serve to group others: passive, without a tab stop and in their default
 * size.
 */
#pragma once

#include "gui/EkControl.h"

// Holds other controls.
class EkPanel : public EkControl {
  public:
    explicit EkPanel(EkControl* parent, EkString id = {}, bool bordered = true)
        : EkControl(parent, std::move(id)) {
        // EkRenderer paints nothing for Empty; the next painted ancestor shows through.
        SetControlType(bordered ? EkControlType::Panel : EkControlType::Empty);
        passive = true;
        tabStop = false;
        ApplyDefaultSize();
    }
};

// A panel that nobody sees.
class EkContainer : public EkPanel {
  public:
    explicit EkContainer(EkControl* parent, EkString id = {}) : EkPanel(parent, std::move(id), false) {
        helpGroup = true;
    }
};
