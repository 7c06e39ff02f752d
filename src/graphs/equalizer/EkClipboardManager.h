#pragma once

#include "gui/EkControl.h"
#include "io/EkStoreContext.h"

// Copies settings to the clipboard and back, also between programs, and keeps them in files of their own.
class EkClipboardManager : public EkEventTarget {
  public:
    struct Format {
        EkString name;        // of the clipboard format and of the document
        EkString description; // of the files
        EkString extension;
    };
    static constexpr Format EqualizerBand{u"EqBand", u"Equalizer band", u"ekeqb"};
    // `store` serves both directions; what it throws is shown, and has changed nothing.
    using Store = std::function<void(const EkStoreContext& context)>;
    EkClipboardManager(Format format, Store store) : format(std::move(format)), store(std::move(store)) {}

    EkEvent<EkOnNotifyParams> OnChange; // other settings were pasted or loaded
    void AddCaptionButtons(EkControl& owner, bool forClipboard, bool forFiles);

  private:
    void Copy();
    void Paste();
    void Load(EkControl& owner);
    void Save(EkControl& owner);

    const Format format;
    const Store store;
};
