/*
 * Saves and loads the limiter's whole state with the same functions, the context deciding the
 * direction. LimiterState::Store handles what all presets share, then lets LimiterSettings::Store
 * put the present preset into the same element, and last goes through the other slots, each with
 * an element of its own. Loading starts from defaults, because slots and spare bands that a
 * document lacks are not touched. Gains, limits and similar numbers are clamped right after they
 * are read.
 */
#include "effect/LimiterState.h"

#include "effect/StoreParameters.h"
#include "foundation/Rounding.h"
#include "io/EkMLParser.h"
#include "io/EkStoreContext.h"

using enum EkStoreContext::Omission;

namespace {

constexpr double highestGain = 24; // dB

EkString Numbered(std::u16string_view name, int index) {
    return EkString(name) + EkString::FromInteger(index);
}

// Of an item that not every document has.
bool IsStored(const EkStoreContext& context, const EkString& item, bool isWorthSaving) {
    // Saving asks the data and loading asks the document, so isWorthSaving has no effect while
    // loading.
    return context.saving ? isWorthSaving : context.element.FindSubItem(item) != nullptr;
}

bool HasBands(const EkXMLItem& element) { return element.FindSubItem(u"band0"); }

// A plug-in without bands has the parameters of its only engine in the element itself.
bool HasSettings(const EkXMLItem& element) {
    const EkAttributeList& keys = element.GetAttributes();
    return HasBands(element) || std::any_of(keys.begin(), keys.end(), [](const EkAttribute& key) {
               return key.name.FindNoCase(u"parameter") == 0;
           });
}

// Nothing that an earlier save left in a reused element mixes with what is written now.
EkStoreContext Afresh(const EkStoreContext& context, std::u16string_view item) {
    if (context.saving) context.element.RemoveSubItems(item);
    return context.Item(item);
}

void StoreGain(const EkStoreContext& context, const EkString& key, double& gain,
               EkStoreContext::Omission omission) {
    // The clamp follows the call so that it catches a loaded number: 30 dB becomes 24.
    context.Real(key, gain, 0, omission);
    gain = ClampNumber(gain, -highestGain, highestGain);
}

// Some documents have an element for each switch.
void StoreSwitch(const EkStoreContext& context, const EkString& key, bool& on) {
    EkXMLItem* const item = context.saving ? nullptr : context.element.FindSubItem(key);
    if (item)
        EkStoreContext::Loading(*item).Flag(u"value", on, false);
    else
        context.Flag(key, on, false);
}

void StoreBands(const EkStoreContext& context, LimiterBands& all) {
    // No band0 while loading means a document with a single engine: the count is forced to 1
    // whatever BandCount says, and band 0 reads from the element itself.
    const bool isSingle = !context.saving && !HasBands(context.element);
    context.Integer(u"BandCount", all.count, all.count);
    all.count = isSingle ? 1 : std::clamp(all.count, 1, LimiterBands::Maximum);
    const LimiterBands::Limits usualLimits = LimiterBands::GetUsualLimits(LimiterBands::UsualCount);
    const BandSettings usual;
    // Goes past the count so that bands out of use survive saving. Their gain, panorama, limit and
    // parameters are written only where they differ from the defaults, and their engine is not
    // written.
    for (int i = 0; i < LimiterBands::Maximum; ++i) {
        BandSettings& band = all.bands[size_t(i)];
        const bool isInUse = i < all.count;
        const EkStoreContext::Omission omission = isInUse ? Always : OmitDefault;
        StoreSwitch(context, Numbered(u"Mute", i), band.muted);
        StoreSwitch(context, Numbered(u"Bypass", i), band.bypassed);
        StoreGain(context, Numbered(u"Gain", i), band.gain, omission);
        context.Real(Numbered(u"Pan", i), band.panorama, 0, omission);
        band.panorama = ClampNumber(band.panorama, -1, 1);
        if (i > 0) { // the limit below
            const size_t below = size_t(i) - 1;
            // Band i has Limit i - 1 below it, so band 2 uses Limit1. The usual limits are those
            // of 3 bands whatever the count; from band 3 on they are the lowest limit.
            context.Real(Numbered(u"Limit", i - 1), all.limits[below], usualLimits[below], omission);
            all.limits[below] =
                ClampNumber(all.limits[below], LimiterBands::LowestLimit, LimiterBands::HighestLimit);
        }

        const EkString key = Numbered(u"band", i);
        if (context.saving) context.element.RemoveSubItems(key);
        if (isInUse)
            band.StoreEngine(isSingle ? context : context.Item(key));
        else if (IsStored(context, key, band.parameters != usual.parameters))
            StoreParameters(context.Item(key), EkDynamicsAudioEffectPlugin::GetNewRecords(), band.parameters);
    }
}

// Slots that are not in use have elements of other names.
template <class Slots, class InUse>
void StoreSlots(const EkStoreContext& items, std::u16string_view name, Slots& slots, InUse&& isInUse) {
    const typename Slots::value_type usual;
    for (size_t i = 0; i < slots.size(); ++i) {
        const EkString key = Numbered(name, int(i)), spareKey = EkString(u"Unused") + key;
        // An enabled first controller is saved as Controller0, a disabled but changed one as
        // UnusedController0, and an untouched one not at all. Loading takes whichever element is
        // there; with neither, the slot stays as it is, so it has to hold defaults beforehand.
        if (IsStored(items, key, isInUse(slots[i])))
            slots[i].Store(items.Item(key));
        else if (IsStored(items, spareKey, slots[i] != usual))
            slots[i].Store(items.Item(spareKey));
    }
}

// Only the mode "Surround" has its channels stored: a 1 for each that is limited.
void StoreSurround(const EkStoreContext& context, EkChannelMode& mode, std::array<bool, 8>& channels) {
    constexpr EkString key = u"SurroundChannelsEnable", olderKey = u"EnableSurroundProcessing";
    if (context.saving) {
        // Both go first because the return below writes nothing in other modes, and an attribute
        // left from an earlier save would then be read again.
        context.element.RemoveAttribute(key);
        context.element.RemoveAttribute(olderKey);
    } else if (const EkString* const older = context.element.FindAttribute(olderKey)) {
        mode = TextToInteger(*older) != 0 ? EkChannelMode::Surround : EkChannelMode::LeftRight;
    }
    if (mode != EkChannelMode::Surround) return;
    EkString text;
    for (const bool on : channels) text += on ? u"1" : u"0";
    context.Text(key, text);
    // A shorter text leaves the rest alone: 110 sets the first two channels, clears the third and
    // does not touch the other five. Any character but 0 counts as on.
    for (size_t i = 0; i < channels.size() && int(i) < text.GetLength() && !context.saving; ++i)
        channels[i] = text[int(i)] != u'0';
}

} // namespace

LimiterSettings::LimiterSettings() {
    const auto& records = EkLimiterAudioEffectPlugin::GetNewRecords();
    for (size_t i = 0; i < records.size(); ++i) master[i] = records[i].GetValue();
}

void LimiterSettings::Store(const EkStoreContext& context) {
    if (!context.saving) {
        // With neither band0 nor a parameter attribute the element holds no settings.
        if (!HasSettings(context.element)) EkMLParser::Fail();
        *this = {};
    }
    context.Real(u"LimiterSlope", slope, slope);
    slope = ClampNumber(slope, -12, 12);
    context.Name(u"LimiterMode", mode, EkLimiterMode::Manual);

    context.Name(u"CrossoverMode", crossover.type, EkCrossoverType::Slope24);
    context.Flag(u"LinearPhaseCrossover", crossover.linearPhase, false);
    context.Flag(u"LinearPhaseCrossoverFixedQ", crossover.fixedQ, false);
    context.Flag(u"DryWetAffectsInputGain", dryWetAffectsInputGain, false); // unlike a new plug-in
    context.Flag(u"DryWetAffectsInputPan", dryWetAffectsInputPan, true, OmitDefault);
    context.Flag(u"Link", link, false);
    context.Flag(u"EditBandPanorama", editPanorama, false, OmitDefault);
    StoreGain(context, u"InputGain", inputGain, OmitDefault);
    StoreGain(context, u"OutputGain", outputGain, OmitDefault);
    StoreGain(context, u"TempGain", temporaryGain, OmitDefault);
    context.Flag(u"MasterEnabled", masterEnabled, true, OmitDefault);
    context.Integer(u"CurrentPresetIndex", preset, 0);

    StoreParameters(Afresh(context, u"master"), EkLimiterAudioEffectPlugin::GetNewRecords(), master);
    StoreBands(context, bands);
    StoreControllers(context, controllers, noteControllers);
    StoreSlots(Afresh(context, u"MultiParameters"), u"MultiParameter", macros,
               [](const MacroSettings& macro) { return macro.IsInUse(); });

    // Documents without this element come from the full editor.
    const bool isFull = !context.saving && !context.element.FindSubItem(u"ActivePreset");
    const EkStoreContext active = context.Item(u"ActivePreset");
    active.Flag(u"Edit", editActivePreset, isFull, OmitDefault);
    active.Integer(u"CurrentActivePreset", activePreset, 0, OmitDefault);
}

void LimiterSettings::UpdateNames(const EkAudioPluginAutomation& parameters) {
    const auto update = [&](EkString& name) {
        // The lookup gets a copy of the name, because it may write its result into the same string
        // that it was asked about.
        if (!name.IsEmpty()) parameters.FindParameterByOldName(EkString(name), &name);
    };
    for (ControllerSettings& slot : controllers) update(slot.parameterName);
    for (NoteControllerSettings& slot : noteControllers) update(slot.parameterName);
    for (MacroSettings& macro : macros)
        for (MacroLinkSettings& link : macro.links) update(link.parameterName);
}

void StoreControllers(const EkStoreContext& context, LimiterSettings::Controllers& controllers,
                      LimiterSettings::NoteControllers& noteControllers) {
    const auto isEnabled = [](const auto& slot) { return slot.enabled; };
    StoreSlots(Afresh(context, u"Controllers"), u"Controller", controllers, isEnabled);
    StoreSlots(Afresh(context, u"NoteControllers"), u"NoteController", noteControllers, isEnabled);
}

void LimiterState::Store(const EkStoreContext& context) {
    constexpr int32_t usualSmoothingBlock = 256; // unlike a new plug-in
    if (!context.saving) *this = {};
    context.Integer(u"upsampling", upsampling, 1);
    upsampling = std::clamp(upsampling, 1, 16);
    context.Flag(u"hqupsampling", linearPhaseUpsampling, true);
    context.Flag(u"AGC", gainCompensation, false);
    context.Integer(u"PresetIndex", slot, 0);
    slot = std::clamp(slot, 0, SlotCount - 1);

    context.Integer(u"Version", version, 0x50300);
    context.Name(u"ChannelMode", channelMode, EkChannelMode::LeftRight);
    // Has to follow ChannelMode, since the older attribute overrules the mode read there.
    StoreSurround(context, channelMode, surroundChannels);
    context.Flag(u"ControllersEnabled", controllersEnabled, false, OmitDefault);
    context.Flag(u"NoteControllersEnabled", noteControllersEnabled, false, OmitDefault);
    const EkStoreContext trigger = context.Item(u"PreviousNextPresetController");
    trigger.Flag(u"Enabled", triggerEnabled, false, OmitDefault);
    trigger.Integer(u"Controller", triggerController, 0, OmitDefault);
    triggerController = std::clamp<int32_t>(triggerController, 0, ControllerSettings::VelocityOn);
    trigger.Integer(u"Channel", triggerChannel, 0, OmitDefault);
    triggerChannel = std::clamp(triggerChannel, 0, 16);
    trigger.Real(u"Previous", stepBack, 0, OmitDefault);
    trigger.Real(u"Next", stepForward, 0, OmitDefault);
    stepBack = ClampNumber(stepBack, 0, 1);
    stepForward = ClampNumber(stepForward, 0, 1);
    context.Flag(u"Bypass", bypassed, false, OmitDefault);
    context.Integer(u"MaxLFOBlockSize", smoothingBlock, usualSmoothingBlock, OmitDefault);
    // A block size of 0 or less is replaced by 256, not raised to 1.
    if (smoothingBlock < 1) smoothingBlock = usualSmoothingBlock;

    settings.Store(context);
    // A slot that a document lacks holds the same as the present one.
    if (!context.saving) slots.fill(std::make_shared<const LimiterSettings>(settings));
    for (int i = 0; i < SlotCount; ++i) {
        const EkString key = Numbered(u"Preset", i);
        if (context.saving) {
            context.element.RemoveSubItems(key);
            // The present slot has its old element removed and none written, as its settings are
            // already in the outer element. The copy is needed because slots hold const objects
            // and Store is not const.
            if (i != slot) LimiterSettings(*slots[size_t(i)]).Store(context.Item(key));
        } else if (EkXMLItem* const item = context.element.FindSubItem(key);
                   item && i != slot && HasSettings(*item)) {
            // Elements without settings never get here, since LimiterSettings::Store would call
            // Fail on them; their slot keeps the present settings.
            const auto loaded = std::make_shared<LimiterSettings>();
            loaded->Store(EkStoreContext::Loading(*item));
            slots[size_t(i)] = loaded;
        }
    }
}
