#pragma once

#include "io/EkXMLItem.h"

#include <functional>

// A store of presets is a tree of elements: folders ("Directory" with a "Name") that hold presets ("preset",
// most with a "name") and folders. A preset is plain, as its owner wrote it, or packed: then it has the
// attribute "compressed", and its text is the plain element.

bool IsPreset(const EkXMLItem& element);
bool IsPresetFolder(const EkXMLItem& element);

// The order that numbers presets: those of a folder come before those of its sub-folders.
std::vector<EkXMLItem*> CollectPresetElements(const EkXMLItem& folder);
// -1 for an element that isn't among them.
int GetPresetNumber(const EkXMLItem& root, const EkXMLItem& preset);

// Removes all but the presets that `isWanted`, and the folders that hold them. Returns how many those are.
int KeepPresets(EkXMLItem& folder, const std::function<bool(const EkXMLItem& preset)>& isWanted);

// The plain form. Throws for damaged data.
EkXMLItem ReadPresetContent(const EkXMLItem& preset);
// Packs what is plain below the element, up to the first preset without a name. 0 if it stopped there,
// otherwise how many it has packed.
int CompressPresets(EkXMLItem& root);

// Copies what the target lacks: presets are told by their names, folder by folder. Those without a name stay
// behind. What is new gets the exchange index. Returns how many presets those are.
int MergePresetTrees(EkXMLItem& target, const EkXMLItem& source, int exchangeIndex);
// Gives presets this exchange index: all of them, or those that have none. Returns how many.
int MarkPresetsForExchange(EkXMLItem& folder, bool all, const EkString& exchangeIndex);

// Where a folder or preset stands, for finding it again in a store that others may have changed since: a
// folder by the names down to it, a preset by what it holds.
class PresetPlace {
  public:
    PresetPlace() = default; // the store itself
    explicit PresetPlace(const EkXMLItem& element);
    // Null when it is gone.
    EkXMLItem* Find(EkXMLItem& root) const;
    // Throws then.
    EkXMLItem& GetIn(EkXMLItem& root) const;

  private:
    struct Step {
        std::shared_ptr<const EkXMLItem> likeness; // of a folder without its contents
        int number = 0;                            // among equal ones
    };
    std::vector<Step> steps; // from the root
};
