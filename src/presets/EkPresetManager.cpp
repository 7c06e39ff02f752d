#include "presets/EkPresetManager.h"

#include "foundation/EkException.h"
#include "foundation/RandomState.h"
#include "foundation/SharedValue.h"
#include "presets/PresetElements.h"

#include <algorithm>
#include <cmath>

EkPresetManager::EkPresetManager(PresetOwner& owner, EkString name, int32_t* index)
    : name(std::move(name)), store(this->name), owner(owner), index(index ? *index : ownIndex) {}

EkPresetManager::~EkPresetManager() = default;

int EkPresetManager::GetPresetIndex() const { return LoadShared(index); }
void EkPresetManager::SetPresetIndex(int newIndex) { StoreShared(index, newIndex); }

int EkPresetManager::GetPresetCount() const { return int(CollectPresetElements(store.Read()).size()); }

void EkPresetManager::ApplyPreset(const EkXMLItem& preset) {
    EkXMLItem content = ReadPresetContent(preset);
    owner.LoadPreset(content);
    OnPresetLoaded.Post({this});
}

template <class Choose> bool EkPresetManager::LoadChosen(Choose&& choose) {
    const EkXMLItem document = store.Read();
    const auto presets = CollectPresetElements(document);
    const int chosen = presets.empty() ? -1 : choose(int(presets.size()));
    if (chosen < 0 || chosen >= int(presets.size())) return false;
    // Afterwards, since presets of the plug-in hold the number that was current when they were saved.
    struct Number {
        EkPresetManager& manager;
        const int chosen;
        ~Number() { manager.SetPresetIndex(chosen); }
    } const number{*this, chosen};
    ApplyPreset(*presets[size_t(chosen)]);
    return true;
}

bool EkPresetManager::LoadPresetByIndex(int newIndex) {
    return LoadChosen([&](int) { return newIndex; });
}

bool EkPresetManager::LoadPresetByOffset(int offset) {
    return LoadChosen([&](int count) {
        int64_t wanted = int64_t(GetPresetIndex()) + offset;
        if (wanted < 0) wanted += int64_t(count) * 100;
        return int(std::max<int64_t>(wanted, 0) % count);
    });
}

bool EkPresetManager::LoadRandomPreset() {
    return LoadChosen([](int count) { return int(DrawRandomWord() % uint32_t(count)); });
}

int EkPresetManager::Randomize() {
    const EkXMLItem document = store.Read();
    const auto find = [&](const EkString& folder) {
        return document.FindSubItemWithAttribute(u"Directory", u"Name", folder);
    };
    // Folders by which the user says what to mix. With both of them each has its turn.
    const EkXMLItem* folder = find(u"Randomizer");
    bool mixesMany = false;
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
        presets.erase(chosen);
        return ReadPresetContent(*preset);
    };
    EkXMLItem mixture = draw();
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

EkXMLItem EkPresetManager::MakePreset(const EkString& presetName) const {
    EkXMLItem preset(u"preset");
    owner.SavePreset(preset);
    if (owner.HasPresetNames()) preset.SetAttribute(u"name", presetName);
    return preset;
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
        return 0;
    }
}
