/*
 * Loads, mixes and saves the presets of one owner. Every operation reads the store afresh, so a
 * preset's number holds only for the order found at that moment. The loading functions that change
 * the current preset differ just in how they choose a number and share LoadChosen for the rest.
 * Saving first lets the owner write its settings into a new element, then edits the store, and
 * last makes the saved preset the current one.
 */
#include "presets/EkPresetManager.h"

#include "controls/dialogs/Dialogs.h"
#include "foundation/EkException.h"
#include "foundation/EkFormatter.h"
#include "foundation/RandomState.h"
#include "foundation/SharedValue.h"
#include "presets/PresetElements.h"
#include "presets/PresetWindow.h"

#include <algorithm>
#include <cmath>

// The store takes the member, since the parameter has been moved from by then; `name` must
// therefore stay declared before `store`.
EkPresetManager::EkPresetManager(PresetOwner& owner, EkString name, int32_t* index)
    : name(std::move(name)), store(this->name), owner(owner), index(index ? *index : ownIndex) {}

EkPresetManager::~EkPresetManager() = default;

int EkPresetManager::GetPresetIndex() const { return LoadShared(index); }
void EkPresetManager::SetPresetIndex(int newIndex) { StoreShared(index, newIndex); }

int EkPresetManager::GetPresetCount() const { return int(CollectPresetElements(store.Read()).size()); }

void EkPresetManager::ApplyPreset(const EkXMLItem& preset) {
    EkXMLItem content = ReadPresetContent(preset);
    owner.LoadPreset(content);
    // Not reached when reading or loading throws, so handlers hear only of presets that were
    // loaded.
    OnPresetLoaded.Post({this});
}

template <class Choose> bool EkPresetManager::LoadChosen(Choose&& choose) {
    EkXMLItem document = store.Read();
    // These point into `document`, which has to live until the chosen one is applied.
    const auto presets = CollectPresetElements(document);
    const int chosen = presets.empty() ? -1 : choose(int(presets.size()), document);
    if (chosen < 0 || chosen >= int(presets.size())) return false;
    // Afterwards, since presets of the plug-in hold the number that was current when they were saved.
    struct Number {
        EkPresetManager& manager;
        const int chosen;
        ~Number() { manager.SetPresetIndex(chosen); }
    } const number{*this, chosen};
    // The destructor of `number` runs on an exception too, so the index moves on even then.
    ApplyPreset(*presets[size_t(chosen)]);
    return true;
}

bool EkPresetManager::LoadPresetByIndex(int newIndex) {
    return LoadChosen([&](int, EkXMLItem&) { return newIndex; });
}

bool EkPresetManager::LoadPresetByOffset(int offset) {
    return LoadChosen([&](int count, EkXMLItem&) {
        int64_t wanted = int64_t(GetPresetIndex()) + offset;
        // From preset 0 of 10, a step of -1 gives -1 + 1000 = 999, and 999 % 10 = 9, the last one.
        // What is still negative after a hundred rounds becomes 0.
        if (wanted < 0) wanted += int64_t(count) * 100;
        return int(std::max<int64_t>(wanted, 0) % count);
    });
}

bool EkPresetManager::LoadRandomPreset() {
    // LoadChosen doesn't ask when there are no presets, so the count is never 0 here.
    return LoadChosen([](int count, EkXMLItem&) { return int(DrawRandomWord() % uint32_t(count)); });
}

void EkPresetManager::LoadPreset(const PresetPlace& place) {
    // The place is looked up in the document that LoadChosen has just read, so the number fits its
    // list.
    LoadChosen([&](int, EkXMLItem& root) { return GetPresetNumber(root, place.GetIn(root)); });
}

int EkPresetManager::Randomize() {
    const EkXMLItem document = store.Read();
    const auto find = [&](const EkString& folder) {
        return document.FindSubItemWithAttribute(u"Directory", u"Name", folder);
    };
    // Folders by which the user says what to mix. With both of them each has its turn.
    const EkXMLItem* folder = find(u"Randomizer");
    bool mixesMany = false;
    // Without "Randomizer" the other folder is always tried, with it in half of the cases. If
    // neither exists, the whole store is mixed.
    if (!folder || DrawRandomWord() & 1) {
        if (const EkXMLItem* const other = find(u"Randomizer Multi")) {
            folder = other;
            mixesMany = true;
        }
    }
    auto presets = CollectPresetElements(folder ? *folder : document);
    const int count = int(presets.size());
    if (count < 2) return 0;
    const auto draw = [&] {
        const auto chosen = presets.begin() + DrawRandomWord() % presets.size();
        const EkXMLItem* const preset = *chosen;
        // Takes only the pointer out of the list, so no preset is drawn twice.
        presets.erase(chosen);
        return ReadPresetContent(*preset);
    };
    EkXMLItem mixture = draw();
    // Of 30 presets, 3 are added to the first; in a "Randomizer Multi" of 12 it is 6. Either way
    // no more are drawn than there are, even with just two.
    const int more = mixesMany ? std::min(count / 2, 8) : std::clamp(int(std::pow(count, 0.3333)), 1, 5);
    for (int i = 0; i < more; ++i) {
        EkXMLItem other = draw();
        mixture.RandomCrossover(other, true);
    }
    // The plug-in shows its full editor then.
    mixture.GetOrAddSubItem(u"ActivePreset").SetAttributeInteger(u"Edit", 1);
    owner.LoadPreset(mixture);
    OnPresetLoaded.Post({this});
    return mixesMany ? count * count : count;
}

void EkPresetManager::Step(int direction) {
    try {
        LoadPresetByOffset(direction);
    } catch (const EkException&) {
        // Damaged: the next step passes over it.
    }
}

int EkPresetManager::SmartRandom() {
    try {
        return Randomize();
    } catch (const EkException&) {
        // A failure looks to the caller like having nothing to mix. Exceptions of other kinds pass
        // through.
        return 0;
    }
}

// ---- Saving ----

void EkPresetManager::EditStore(EkControl& control, const PresetStore::Change& change) const {
    // Returns the name under which a damaged file was kept, or nothing when all went well.
    const EkString damaged = store.Edit(change);
    if (damaged.IsEmpty()) return;
    ShowErrorMessage(
        FormatText(Translate(u"The file with your presets was damaged and could not be read. It has been "
                             u"kept as \"{0}\"."),
                   damaged),
        control);
}

EkXMLItem EkPresetManager::MakePreset(const EkString& presetName) const {
    EkXMLItem preset(u"preset");
    if (owner.HasPresetNames()) preset.SetAttribute(u"name", presetName);
    owner.SavePreset(preset);
    return preset;
}

void EkPresetManager::AddPreset(EkControl& control, const PresetPlace& folder, const EkString& presetName) {
    EkXMLItem preset = MakePreset(presetName); // others wait while the store is edited
    int number = -1;
    EditStore(control, [&](EkXMLItem& root) {
        EkXMLItem& added = folder.GetIn(root).AppendSubItem(u"preset");
        added = std::move(preset);
        // Counted inside the edit, after appending: in a folder the new preset may come before
        // others and not be the last.
        number = GetPresetNumber(root, added);
        return true;
    });
    SetPresetIndex(number);
}

void EkPresetManager::ReplacePreset(EkControl& control, const PresetPlace& place) {
    EkXMLItem preset = MakePreset({});
    int number = -1;
    EditStore(control, [&](EkXMLItem& root) {
        EkXMLItem& old = place.GetIn(root);
        // Anything else that the old one had would change the new one's settings.
        for (const EkString& kept : {EkString(u"name"), EkString(u"ExchangeIndex")}) {
            // The new element was made with an empty name, so an attribute that the old one lacks
            // has to be removed as well.
            if (const EkString* const value = old.FindAttribute(kept))
                preset.SetAttribute(kept, *value);
            else
                preset.RemoveAttribute(kept);
        }
        // Assigned in place, so `old` still refers to the element in the store, and its number can
        // be looked up.
        old = std::move(preset);
        number = GetPresetNumber(root, old);
        return true;
    });
    SetPresetIndex(number);
}
