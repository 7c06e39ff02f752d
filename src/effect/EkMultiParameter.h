#pragma once

#include "effect/MacroSettings.h"
#include "foundation/EkLock.h"
#include "plugin/EkAudioPluginAutomation.h"
#include "values/EkUnit.h"

#include <functional>
#include <memory>
#include <mutex>

// A macro: one value that moves any number of parameters. It knows no more of the plug-in than its list of
// parameters and the lock that sound holds.
//
// A link is edited as a part of the settings. What sound needs of them is made aside and then exchanged.
class EkMultiParameter {
  public:
    EkMultiParameter(EkAudioPluginAutomation& parameters, EkSynchronizer& processing, int index);
    ~EkMultiParameter();

    // What the host automates: the value, and how the first links map it.
    static constexpr size_t HostLinks = MacroSettings::HostLinks;
    struct Mapping {
        EkPluginParameter value, maxValue, range;
        MacroLinkPositions Get() const { return {value.GetValue(), maxValue.GetValue(), range.GetValue()}; }
    };
    EkPluginParameter value, switchTime;
    Mapping mappings[HostLinks];

    // --- The settings, with the present numbers of the parameters above. Whoever changes them holds the
    // plug-in's lock for settings; reading takes none.

    MacroSettings GetSettings() const;
    void Edit(const std::function<void(MacroSettings&)>& edit);
    // As a document has them. No parameter moves by that.
    void Load(const MacroSettings& settings);
    // After the list of parameters has changed: finds them again. Links whose parameter is gone go too.
    void RemoveInvalidLinks();
    // Every link keeps the present position of its parameter as its value in this bank.
    void StoreBank(int bank);

    // While it learns it moves nothing, and every parameter that is moved becomes a link, with the way that
    // it made. Settings lock.
    enum class Learning { AddLinks, ReplaceLinks };
    void StartLearning(Learning kind);
    bool IsLearning() const { return LoadShared(learning); }
    void Learn(int parameter, double position);
    void FinishLearning();

    // --- Processing lock.

    // A switch or trigger travels. Also takes a change of the value that sets it off.
    bool IsSwitching();
    void Advance(int frames, double sampleRate);
    // Moves the linked parameters to where the value wants them.
    void Apply();

  private:
    // What the first link makes of the macro's value, for texts.
    class FirstLink;
    // What sound needs of the settings.
    struct Program;
    // The value as the user reads and types it.
    struct ValueUnit final : EkUnit {
        explicit ValueUnit(const EkMultiParameter& macro) : macro(macro) {}
        EkString ToText(double value) const override;
        std::optional<double> FromText(std::u16string_view text) const override;
        const EkMultiParameter& macro;
    };
    // How far a link's parameter moved while learning.
    struct LearnedWay {
        double low = -1, high = -1; // -1: not at all
        bool isLeftOver = false;    // of the links that were cleared; goes when it does not move
    };

    std::shared_ptr<const MacroSettings> GetStored() const;
    void Replace(MacroSettings before, MacroSettings wanted);
    void Settle(const MacroSettings& settings);
    template <class Choice> void KeepLinks(MacroSettings& settings, Choice&& isKept);
    void Toggle(double wanted);

    EkAudioPluginAutomation& parameters;
    EkSynchronizer& processing;
    const EkString prefix; // of the names of its own parameters
    const ValueUnit unit{*this};

    std::shared_ptr<const MacroSettings> stored; // never changed in place
    mutable std::mutex storedLock;               // held to copy the pointer
    bool learning = false;
    std::vector<LearnedWay> ways; // one for each link while it learns

    std::unique_ptr<Program> program;
    bool applying = false;
    bool moving = false;
    double place = 0, direction = 1; // of a switch: 0..1, and up or down
    double loadedValue = -1;         // sets nothing off until it is moved; -1: it was
};
