/*
 * Works on the element tree that a preset store holds: it collects and filters presets, packs and
 * unpacks them, merges two trees and finds an element again in a later reading of the store. Tags
 * are compared without regard to case, and collecting goes through folders but not into presets.
 * Numbers rest on a single order, which callers rely on when they turn a number back into an
 * element. Pointers handed out lead into the given tree and end with it.
 */
#include "presets/PresetElements.h"

#include "foundation/EkException.h"
#include "foundation/Translate.h"
#include "io/EkMLParser.h"
#include "io/EkMemoryStream.h"

#include <algorithm>
#include <unordered_map>
#include <unordered_set>

namespace {

constexpr EkString presetTag = u"preset", folderTag = u"Directory", exchangeKey = u"ExchangeIndex";

bool Is(const EkXMLItem& element, const EkString& tag) {
    return CompareTextNoCase(element.GetName(), tag) == 0;
}

// Calls for each sub-item with this tag.
template <class Call> void ForEach(const EkXMLItem& folder, const EkString& tag, Call&& call) {
    for (EkXMLItemIterator items(folder, tag); EkXMLItem* const item = items.Next();) call(*item);
}

// By which a merge knows presets and folders: only the case of A-Z doesn't matter.
std::u16string GetKey(const EkString& name) { return std::u16string(name.ToLowerCase().View()); }

void Collect(const EkXMLItem& folder, std::vector<EkXMLItem*>& presets) {
    ForEach(folder, presetTag, [&](EkXMLItem& preset) { presets.push_back(&preset); });
    ForEach(folder, folderTag, [&](EkXMLItem& inner) { Collect(inner, presets); });
}

// The exchange may mark a preset at any time.
bool HaveSameAttributes(const EkXMLItem& a, const EkXMLItem& b) {
    const auto isKept = [](const EkXMLItem& element, const EkXMLItem& other) {
        return std::all_of(element.GetAttributes().begin(), element.GetAttributes().end(),
                           [&](const EkAttribute& attribute) {
                               if (CompareTextNoCase(attribute.name, exchangeKey) == 0) return true;
                               const EkString* const value = other.FindAttribute(attribute.name);
                               return value && *value == attribute.value;
                           });
    };
    // Checked both ways, since one side alone would miss an attribute that the other has in
    // addition. The exchange index passes in either direction, present or not.
    return isKept(a, b) && isKept(b, a);
}

// Folders are alike by name alone, whatever they hold; anything else needs equal text, attributes
// and sub-items in the same order.
bool AreAlike(const EkXMLItem& a, const EkXMLItem& b) {
    if (!Is(a, b.GetName())) return false;
    if (Is(a, folderTag)) return a.GetAttributeOrDefault(u"Name") == b.GetAttributeOrDefault(u"Name");
    return a.GetText() == b.GetText() && HaveSameAttributes(a, b) &&
           std::equal(a.GetItems().begin(), a.GetItems().end(), b.GetItems().begin(), b.GetItems().end(),
                      [](const auto& one, const auto& other) { return AreAlike(*one, *other); });
}

} // namespace

bool IsPreset(const EkXMLItem& element) { return Is(element, presetTag); }
bool IsPresetFolder(const EkXMLItem& element) { return Is(element, folderTag); }

std::vector<EkXMLItem*> CollectPresetElements(const EkXMLItem& folder) {
    std::vector<EkXMLItem*> presets;
    Collect(folder, presets);
    return presets;
}

int GetPresetNumber(const EkXMLItem& root, const EkXMLItem& preset) {
    const auto presets = CollectPresetElements(root);
    // Compared by address, so an equal copy from another tree gives -1.
    const auto found = std::ranges::find(presets, &preset);
    return found == presets.end() ? -1 : int(found - presets.begin());
}

int KeepPresets(EkXMLItem& folder, const std::function<bool(const EkXMLItem&)>& isWanted) {
    int kept = 0;
    // The index moves on only past a kept item, as a deletion brings the next one to the same
    // position. Elements that are neither preset nor folder go too.
    for (size_t i = 0; i < folder.GetItems().size();) {
        EkXMLItem& item = *folder.GetItems()[i];
        const int inside =
            IsPresetFolder(item) ? KeepPresets(item, isWanted) : IsPreset(item) && isWanted(item);
        kept += inside;
        if (inside > 0)
            ++i;
        else
            item.Delete();
    }
    return kept;
}

EkXMLItem ReadPresetContent(const EkXMLItem& preset) {
    EkXMLItem content;
    if (preset.FindAttribute(u"compressed")) {
        EkMemoryStream bytes;
        preset.GetBinaryValue(bytes, false);
        if (!content.LoadCompressedOrPlain(bytes, EkStateLimits)) EkMLParser::Fail();
    } else {
        content.Copy(preset);
    }
    return content;
}

int CompressPresets(EkXMLItem& root) {
    int count = 0;
    EkTreeWalker walker(root);
    while (EkXMLItem* const item = walker.Next()) {
        if (!Is(*item, presetTag)) continue;
        const EkString* const known = item->FindAttribute(u"name");
        // What was packed before this stays packed in the tree, though the result of 0 doesn't
        // tell of it.
        if (!known) return 0;
        if (item->FindAttribute(u"compressed")) continue;

        EkMemoryStream packed;
        item->SaveCompressed(packed);
        // The exchange looks for its index without unpacking.
        std::vector<EkAttribute> kept{{u"name", *known}, {u"compressed", u"1"}};
        if (const EkString* const index = item->FindAttribute(exchangeKey))
            kept.push_back({exchangeKey, *index});
        // Only now may the element be emptied: `packed` holds its whole plain form, and `kept` has
        // copies of the values that `known` and `index` point to.
        item->ClearItems();
        item->SetAttributes(EkAttributeList(std::move(kept)));
        item->SetBinaryValue(packed.GetBytes(), false);
        ++count;
    }
    return count;
}

int MergePresetTrees(EkXMLItem& target, const EkXMLItem& source, int exchangeIndex) {
    int added = 0;
    // Filled from the target alone: two source presets that share a new name both come over.
    std::unordered_set<std::u16string> names;
    ForEach(target, presetTag, [&](const EkXMLItem& preset) {
        if (const EkString* const name = preset.FindAttribute(u"name")) names.insert(GetKey(*name));
    });
    ForEach(source, presetTag, [&](const EkXMLItem& preset) {
        const EkString* const name = preset.FindAttribute(u"name");
        if (!name || names.contains(GetKey(*name))) return;
        // The index is set after Copy, which brings the preset's own attributes along.
        target.AppendSubItem(presetTag).Copy(preset).SetAttributeInteger(exchangeKey, exchangeIndex);
        ++added;
    });

    std::unordered_map<std::u16string, EkXMLItem*> folders;
    ForEach(target, folderTag, [&](EkXMLItem& folder) {
        // Of folders with the same key the first one receives the presets.
        folders.try_emplace(GetKey(folder.GetAttributeOrDefault(u"Name")), &folder);
    });
    ForEach(source, folderTag, [&](const EkXMLItem& folder) {
        const EkString name = folder.GetAttributeOrDefault(u"Name");
        const auto known = folders.find(GetKey(name));
        EkXMLItem* into = known == folders.end() ? nullptr : known->second;
        if (!into) {
            into = &target.AppendSubItem(folderTag);
            into->SetAttributes(folder.GetAttributes());
            // Gives the folder a name attribute even where the source has none.
            into->SetAttribute(u"Name", name);
        }
        added += MergePresetTrees(*into, folder, exchangeIndex);
    });
    return added;
}

int MarkPresetsForExchange(EkXMLItem& folder, bool all, const EkString& exchangeIndex) {
    int marked = 0;
    for (EkXMLItem* const preset : CollectPresetElements(folder)) {
        if (!all && preset->FindAttribute(exchangeKey)) continue;
        preset->SetAttribute(exchangeKey, exchangeIndex);
        ++marked;
    }
    return marked;
}

// Climbs from the element to the root, which has no parent and thus adds no step: the place of the
// root is empty, like a default one. Steps keep copies, so the place outlives the document it was
// made from.
PresetPlace::PresetPlace(const EkXMLItem& element) {
    for (const EkXMLItem* item = &element; const EkXMLItem* const parent = item->GetParent(); item = parent) {
        const auto likeness = std::make_shared<EkXMLItem>(item->GetName());
        if (Is(*item, folderTag))
            likeness->SetAttributes(item->GetAttributes());
        else
            likeness->Copy(*item);
        Step step{likeness};
        for (const auto& other : parent->GetItems()) {
            if (other.get() == item) break;
            // Counts equal siblings in front of it: the third of three equal presets gets 2.
            step.number += AreAlike(*other, *item);
        }
        steps.insert(steps.begin(), step);
    }
}

EkXMLItem* PresetPlace::Find(EkXMLItem& root) const {
    EkXMLItem* found = &root;
    for (const Step& step : steps) {
        const EkXMLItem* const folder = found;
        found = nullptr;
        int number = step.number;
        // The number falls only at equal ones. With 1, the first of them brings it to 0 and the
        // second is taken; after that it is negative and nothing else matches.
        for (const auto& item : folder->GetItems())
            if (AreAlike(*item, *step.likeness) && number-- == 0) found = item.get();
        if (!found) break;
    }
    return found;
}

EkXMLItem& PresetPlace::GetIn(EkXMLItem& root) const {
    if (EkXMLItem* const found = Find(root)) return *found;
    throw EkException(
        Translate(u"This is no longer there: it has been changed or deleted by another program."));
}
