#pragma once

#include "foundation/EkEvent.h"
#include "foundation/EkExtensionTable.h"
#include "foundation/SharedValue.h"
#include "gui/EkContentData.h"
#include "gui/EkControlPointer.h"

// A small button in the caption of a control, which owns it. It is no control itself: the style shows it.
class EkCaptionButton : public EkEventTarget {
  public:
    EkCaptionButton(EkString id, EkContentDataRef content) : content(std::move(content)), id(std::move(id)) {}
    // A switch: of its own, or one elsewhere that it shows and changes.
    EkCaptionButton(EkString id, EkContentDataRef content, bool isOn)
        : content(std::move(content)), id(std::move(id)), ownState(isOn), state(&ownState) {}
    EkCaptionButton(EkString id, EkContentDataRef content, bool* state)
        : content(std::move(content)), id(std::move(id)), state(state) {}

    const EkString& GetId() const { return id; }
    bool IsSwitch() const { return state != nullptr; }
    // A window remembers it. What lies elsewhere is not its business.
    bool HasOwnState() const { return state == &ownState; }
    bool IsSwitched() const { return state && LoadShared(*state); }
    void SetSwitched(bool isOn) {
        if (state) StoreShared(*state, isOn);
    }

    EkContentDataRef content;
    std::optional<EkContentDataRef> switchedContent; // while it is on, if that looks different
    EkString description;                            // for help
    EkPoint minimalSize;
    bool shown = true, enabled = true;
    bool gapBefore = false;
    EkEvent<EkOnItemParams<EkCaptionButton*>> OnClick;
    EkControlPointer shownBy; // null while the style shows no caption
    // What others keep with it, each under a tag of its own.
    EkExtensionTable attachments;

  private:
    const EkString id;
    bool ownState = false;
    bool* const state = nullptr;
};
