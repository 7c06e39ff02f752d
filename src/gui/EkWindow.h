#pragma once

#include "gui/EkControl.h"

// A window of its own. It is sized and laid out when it is first shown.
class EkWindow : public EkControl {
  public:
    EkWindow(EkControl* owner, EkString id, const EkString& caption, bool application = false)
        : EkControl(nullptr, std::move(id)) {
        CreateTopLevelWindow(owner, caption, application);
    }
};

// Room between others.
class EkSpacer : public EkControl {
  public:
    EkSpacer(EkControl* parent, EkString id, EkPoint size) : EkControl(parent, std::move(id)) {
        SetControlType(EkControlType::Empty);
        minimalClientSize = size;
        layoutRatio = {};
    }
};
