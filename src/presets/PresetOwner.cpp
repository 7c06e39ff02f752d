/*
 * Shows a preset by its name on a single line, "Unnamed preset" for an empty one, and leaves out
 * presets without the attribute.
 */
#include "presets/PresetOwner.h"

std::optional<EkContentDataRef> PresetOwner::GetPresetContent(const EkXMLItem& preset,
                                                              const EkControl&) const {
    const EkString* const name = preset.FindAttribute(u"name");
    if (!name) return {};
    return EkContentDataRef::ConstructText(name->IsEmpty() ? u"Unnamed preset" : *name,
                                           EkDrawer::TextMiddle | EkDrawer::SingleLine);
}
