/*
 * Drives linked plug-in parameters from one macro value, and learns which ones to link by watching
 * them move. Edit and Load hand the old and the wanted settings to Replace, which writes the
 * changed records, builds a Program aside and swaps it in under the processing lock. Apply then
 * takes its links from that Program. For a switch or trigger, IsSwitching has to be asked first,
 * since it notices a changed value and starts the travel that Advance carries on.
 */
#include "effect/EkMultiParameter.h"

#include "dsp/EkEnvelopeComputer.h"
#include "plugin/ApplyRangeMode.h"

#include <cmath>

struct EkMultiParameter::Program {
    struct Link {
        int parameter;
        const Mapping* mapping; // null: the settings' own numbers
        MacroLinkSettings settings;
        EkEnvelopeComputer shape;

        double Map(double position);
    };
    EkMultiParameterMode mode = EkMultiParameterMode::Normal;
    int bankCount = 0;
    std::vector<Link> links; // only those that move something

    bool Travels() const {
        return mode == EkMultiParameterMode::Switch || mode == EkMultiParameterMode::Trigger;
    }
};

EkMultiParameter::EkMultiParameter(EkAudioPluginAutomation& parameters, EkSynchronizer& processing, int index)
    : parameters(parameters),
      processing(processing),
      prefix(EkString(u"MultiParameter ") + EkString::FromInteger(index + 1) + u" - "),
      stored(std::make_shared<const MacroSettings>()),
      program(std::make_unique<Program>()) {
    // Where the host's list has them.
    constexpr int32_t tag = 30, laterTag = 71;
    DefineRealParameter(value, u"Value", {}, {}, 0, 1, 0.5, {}, &unit)
        .Set(EkPluginParameter::Randomisable, false)
        .tag = tag;
    DefineRealParameter(switchTime, u"Switch time", {}, {}, 0, 60, 1, {}, &EkUnits::TimeMs).tag = tag;
    switchTime.curve = EkPluginParameter::Square;
    for (size_t i = 0; i < HostLinks; ++i) {
        const EkString start =
            i == 0 ? EkString() : EkString(u"Parameter ") + EkString::FromInteger(int(i) + 1) + u" ";
        const auto define = [&](EkPluginParameter& record, const EkString& name, double usual) {
            DefineRealParameter(record, start + name, {}, {}, 0, 1, usual, {}, &EkUnits::Percents).tag =
                i == 0 ? tag : laterTag;
        };
        define(mappings[i].value, u"Value", 0.5);
        define(mappings[i].maxValue, u"MaxValue", 0.5);
        define(mappings[i].range, u"Range", 1);
    }
}

// Stands here because unique_ptr can only destroy a Program where the type is complete, and the
// header merely declares it.
EkMultiParameter::~EkMultiParameter() = default;

// The lock covers the copying of the pointer alone. Whoever has the copy may read on without it,
// as a later Replace exchanges the pointer and leaves the old settings untouched.
std::shared_ptr<const MacroSettings> EkMultiParameter::GetStored() const {
    std::lock_guard guard(storedLock);
    return stored;
}

MacroSettings EkMultiParameter::GetSettings() const {
    MacroSettings settings = *GetStored();
    settings.value = value.GetValue();
    settings.switchTime = switchTime.GetValue();
    for (size_t i = 0; i < HostLinks; ++i) settings.GetPositions(i) = mappings[i].Get();
    return settings;
}

void EkMultiParameter::Edit(const std::function<void(MacroSettings&)>& edit) {
    MacroSettings before = GetSettings(), wanted = before;
    edit(wanted);
    const bool isOther = wanted.mode != before.mode;
    Replace(std::move(before), std::move(wanted));
    if (isOther) Settle(*GetStored());
}

void EkMultiParameter::Load(const MacroSettings& settings) {
    Replace(GetSettings(), settings);
    StoreShared(learning, false);
    Settle(settings);
}

// A switch stands where its value says.
void EkMultiParameter::Settle(const MacroSettings& settings) {
    EkSynchronizerGuard guard(processing);
    moving = false;
    // Gives 0 or 1: a switch loaded with 0.7 stands at 1, a trigger rests at 0 whatever its value.
    // loadedValue makes IsSwitching ignore this value until it changes, so that loading starts no
    // travel.
    place = settings.mode != EkMultiParameterMode::Trigger && settings.value >= 0.5;
    loadedValue = settings.value;
}

// Only numbers that were edited are written: the host may have moved the others meanwhile.
void EkMultiParameter::Replace(MacroSettings before, MacroSettings wanted) {
    const auto write = [](EkPluginParameter& record, double old, double number) {
        if (number != old) record.SetValue(number);
    };
    write(value, before.value, wanted.value);
    write(switchTime, before.switchTime, wanted.switchTime);
    value.defaultValue = wanted.defaultValue;
    for (size_t i = 0; i < HostLinks; ++i) {
        const MacroLinkPositions &old = before.GetPositions(i), &edited = wanted.GetPositions(i);
        write(mappings[i].value, old.value, edited.value);
        write(mappings[i].maxValue, old.maxValue, edited.maxValue);
        write(mappings[i].range, old.range, edited.range);
    }

    auto fresh = std::make_unique<Program>();
    fresh->mode = wanted.mode;
    fresh->bankCount = wanted.bankCount;
    for (size_t i = 0; i < wanted.links.size(); ++i) {
        const MacroLinkSettings& link = wanted.links[i];
        const int parameter = !link.enabled || link.parameterName.IsEmpty()
                                  ? -1
                                  : parameters.FindParameterByOldName(link.parameterName);
        if (parameter < 0) continue;
        // With useFirstRange the link follows mapping 0 and the first link's range mode, even when
        // the first link itself is left out of the program. Otherwise, from index HostLinks on,
        // there is no record to follow and mapping is null.
        const size_t numbers = link.useFirstRange ? 0 : i;
        fresh->links.push_back({parameter, numbers < HostLinks ? &mappings[numbers] : nullptr, link,
                                EkEnvelopeComputer(link.shape)});
        fresh->links.back().settings.rangeMode = wanted.links[numbers].rangeMode;
    }

    const auto next = std::make_shared<const MacroSettings>(std::move(wanted));
    {
        std::lock_guard guard(storedLock);
        stored = next;
    }
    // The building is done by now, so sound waits just for a swap. The old Program ends up in
    // fresh, which was declared before the guard and is therefore destroyed after the lock is
    // released.
    EkSynchronizerGuard guard(processing);
    program.swap(fresh);
}

// One link stays in any case; when it is of no use it is switched off.
template <class Choice> void EkMultiParameter::KeepLinks(MacroSettings& settings, Choice&& isKept) {
    ways.resize(settings.links.size());
    size_t kept = 0;
    for (size_t i = 0; i < settings.links.size(); ++i) {
        if (!isKept(settings.links[i], ways[i])) continue;
        settings.links[kept] = settings.links[i];
        ways[kept++] = ways[i];
    }
    if (kept == 0) {
        settings.links[0] = settings.links.back();
        settings.links[0].enabled = false;
        ways[0] = ways.back();
        kept = 1;
    }
    settings.links.resize(kept);
    ways.resize(kept);
}

void EkMultiParameter::RemoveInvalidLinks() {
    Edit([&](MacroSettings& settings) {
        KeepLinks(settings, [&](MacroLinkSettings& link, const LearnedWay&) {
            return link.parameterName.IsEmpty() || ResolveParameterReference(link.parameterName, parameters);
        });
    });
}

void EkMultiParameter::StoreBank(int bank) {
    Edit([&](MacroSettings& settings) {
        for (MacroLinkSettings& link : settings.links)
            link.banks.at(size_t(bank)) =
                float(parameters.GetParameter(parameters.FindParameterByOldName(link.parameterName)));
    });
}

void EkMultiParameter::StartLearning(Learning kind) {
    const bool replaces = kind == Learning::ReplaceLinks;
    if (replaces) Edit([](MacroSettings& settings) { settings.links.resize(1); });
    // With ReplaceLinks the one link that resize kept is marked as left over, and FinishLearning
    // drops it unless it was moved.
    ways.assign(GetStored()->links.size(), {-1, -1, replaces});
    StoreShared(learning, true);
}

void EkMultiParameter::Learn(int parameter, double position) {
    const EkString name = parameters.GetParameterID(parameter);
    // The macro's own parameters start with the prefix and must not become links. The closing dash
    // keeps number 1 apart from number 10.
    if (!IsLearning() || name.IsEmpty() || name.FindNoCase(prefix) == 0) return;
    Edit([&](MacroSettings& settings) {
        ways.resize(settings.links.size());
        size_t i = 0;
        while (i < settings.links.size() && settings.links[i].parameterName != name) ++i;
        if (i == settings.links.size()) {
            if (i == MacroSettings::MaximumLinks) return;
            settings.links.emplace_back().parameterName = name;
            ways.emplace_back();
        }
        LearnedWay& way = ways[i];
        const bool isFirst = way.low < 0;
        // A first touch at 0.3 gives low = high = 0.3 and no range yet. A move to 0.7 then gives
        // value 0.3, maxValue 0.7 and range 0.4, and one back to 0.2 widens that to 0.2, 0.7 and
        // 0.5.
        way.low = isFirst ? position : std::min(way.low, position);
        way.high = std::max(way.high, position);
        if (way.low == way.high) return;
        MacroLinkSettings& link = settings.links[i];
        link.rangeMode = EkRangeMode::Interval;
        link.value = way.low;
        link.maxValue = way.high;
        link.range = way.high - way.low;
    });
}

// Links whose parameter was touched but not moved go again, and so does the empty one of a new macro.
void EkMultiParameter::FinishLearning() {
    if (!IsLearning()) return;
    Edit([&](MacroSettings& settings) {
        KeepLinks(settings, [](MacroLinkSettings& link, const LearnedWay& way) {
            const bool touched = way.low >= 0, moved = way.high > way.low;
            if (link.parameterName.IsEmpty() || (!moved && way.isLeftOver)) return false;
            if (touched && !moved && link.value == link.maxValue) return false;
            link.enabled |= touched;
            return true;
        });
    });
    // Comes last because Apply does nothing while learning: sound moves the parameters again only
    // with the final links in place.
    StoreShared(learning, false);
}

double EkMultiParameter::Program::Link::Map(double position) {
    if (settings.shapeEnabled) position = shape.GetValue(position);
    const auto number = [&](EkPluginParameter Mapping::*record, double own) {
        return mapping ? (mapping->*record).EffectiveValue() : own;
    };
    // ApplyRangeMode gets -1..1, so a position of 0.25 goes in as -0.5. Mapped records are read at
    // each call, so their automation works without a new Program.
    return ApplyRangeMode(2 * position - 1, number(&Mapping::value, settings.value),
                          number(&Mapping::maxValue, settings.maxValue),
                          number(&Mapping::range, settings.range), settings.rangeMode, settings.invert);
}

void EkMultiParameter::Apply() {
    // Macros may move each other, but none comes back to itself.
    if (applying || IsLearning()) return;
    applying = true;
    const double position = program->Travels() ? place : value.EffectiveValue();
    const bool banks = program->mode == EkMultiParameterMode::Banks;
    for (Program::Link& link : program->links)
        parameters.SetParameter(link.parameter,
                                banks ? link.settings.GetBankValue((program->bankCount - 1) * position)
                                      : link.Map(position));
    applying = false;
}

bool EkMultiParameter::IsSwitching() {
    if (!program->Travels() || IsLearning()) return false;
    const double wanted = value.GetValue();
    if (wanted == loadedValue) return false;
    loadedValue = -1;
    const bool isHigh = wanted >= 0.5, goesHigh = moving ? direction > 0 : place >= 0.5;
    // A trigger starts on a high value, and Toggle sets that back to 0, so it fires once. A switch
    // at 0 that sees 0.8 starts upwards; its value then becomes 1 and agrees with the direction,
    // so nothing toggles again.
    if (program->mode == EkMultiParameterMode::Trigger ? isHigh : isHigh != goesHigh) Toggle(wanted);
    return moving;
}

// Towards the side that the value asks for. The value then stands at that end; that of a trigger falls back.
void EkMultiParameter::Toggle(double wanted) {
    // Turned back halfway, a switch reverses from where it is. A trigger on its way up carries on,
    // and one on its way down goes up again.
    const bool isSwitch = program->mode == EkMultiParameterMode::Switch;
    if (!moving)
        direction = place < 0.5 ? 1 : -1;
    else if (isSwitch || direction < 0)
        direction = -direction;
    moving = true;
    // Not over a value that the host sets at this moment.
    ReplaceShared(value.real, wanted, isSwitch && direction > 0);
}

void EkMultiParameter::Advance(int frames, double sampleRate) {
    const double seconds = switchTime.EffectiveValue();
    // With 1 s at 48000 Hz, 480 frames move place by 0.01; a time of 0 makes it a whole step. An
    // end has to be passed, not just reached, so that step lands on 1 and the next call stops the
    // switch or turns the trigger round.
    place += direction * (seconds > 0 ? frames / (seconds * sampleRate) : 1);
    if (place < 0) {
        place = 0;
        moving = false;
    } else if (place > 1) {
        place = 1;
        if (program->mode == EkMultiParameterMode::Trigger)
            direction = -direction;
        else
            moving = false;
    }
    Apply();
}
