#include "foundation/Translate.h"

#include <atomic>

namespace {
std::atomic<const EkTranslationDictionary*> installed{nullptr};
}

void EkTranslationDictionary::Add(const EkString& text, const EkString& context,
                                  const EkString& translation) {
    translations[text][context] = translation;
}

EkString EkTranslationDictionary::Find(const EkString& text, const EkString& context) const {
    const auto contexts = translations.find(text);
    if (contexts == translations.end()) return text;
    const auto found = contexts->second.find(context);
    return found == contexts->second.end() ? text : found->second;
}

EkString Translate(const EkString& text, const EkString& context) {
    const EkTranslationDictionary* const dictionary = installed.load(std::memory_order_acquire);
    return dictionary ? dictionary->Find(text, context) : text;
}

void InstallTranslations(const EkTranslationDictionary* dictionary) {
    installed.store(dictionary, std::memory_order_release);
}
