#pragma once

#include "controls/EkCheckBox.h"
#include "controls/EkEdit.h"

// Keys for whoever has only a mouse or a finger. What they would type goes to an edit, whose filter says
// which keys there are.
class EkKeyboardControl : public EkControl {
  public:
    EkKeyboardControl(EkControl* parent, EkString id, const EkCharFilter::Interface& filter,
                      bool withTabAndEnter);

    EkControlPointerTo<EkEdit> target;

  private:
    EkControl& AddGroup(EkString id, int ratio);
    void AddLetters();
    void AddSpecialKeys(bool withTabAndEnter);
    void AddRow(EkControl& group, const EkString& keys, int left = 0, int right = 0);
    EkButton& AddKey(EkControl& parent, EkString id, EkContentDataRef content, char16_t character);
    void OnCharacterKey(char16_t character);
    void OnSpecialKey(uint32_t key);
    char16_t ChooseCase(char16_t letter) const;

    const EkCharFilter::Interface& filter;
    bool autoCaps = true, capsLock = false;
    EkCheckBoxGroup capsOptions;
};
