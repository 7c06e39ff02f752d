#pragma once

#include "gui/EkContentData.h"
#include "io/EkXMLItem.h"

#include <optional>

class EkControl;

// Something whose settings the user keeps as presets: the plug-in, a band, a colour. An EkPresetManager does
// the rest. Neither function asks the user for anything.
class PresetOwner {
  public:
    // Writes the present settings into an element that is empty but for a name.
    virtual void SavePreset(EkXMLItem& preset) = 0;
    // Throws for what it cannot read, and has changed nothing then.
    virtual void LoadPreset(EkXMLItem& preset) = 0;
    // Whether the user names them. Otherwise lists show a picture of each.
    virtual bool HasPresetNames() const { return true; }
    // What a list shows of one; nothing for those that it leaves out. Here: the name, as plain text.
    virtual std::optional<EkContentDataRef> GetPresetContent(const EkXMLItem& preset,
                                                             const EkControl& list) const;

  protected:
    ~PresetOwner() = default;
};
