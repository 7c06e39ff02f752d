#pragma once

#include "foundation/EkString.h"

#include <map>

// Translations of the texts that users see, told apart by a context where equal texts mean different things.
// Both are found without regard to case and accents.
class EkTranslationDictionary {
  public:
    void Add(const EkString& text, const EkString& context, const EkString& translation);
    // The text itself when there is no translation.
    EkString Find(const EkString& text, const EkString& context = {}) const;

  private:
    std::map<EkString, std::map<EkString, EkString, EkTextLess>, EkTextLess> translations;
};

// What the installed dictionary says, or the text itself. Every text that users see passes here, before
// anything is put into it.
EkString Translate(const EkString& text, const EkString& context = {});
// The caller keeps the dictionary alive until another one or null is installed, while nobody translates.
void InstallTranslations(const EkTranslationDictionary* dictionary);
