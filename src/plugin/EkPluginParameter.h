#pragma once

#include "foundation/EkString.h"
#include "foundation/SharedValue.h"

#include <cstdint>
#include <optional>
#include <span>

class EkStoreContext;
class PresetSource;
class EkUnit;

// One parameter of an effect module: what it is, its value, and how it looks in a panel. The host, MIDI, the
// editor and the audio thread set and read it at any time, without a lock.
//
// "Value" is in the parameter's own range, "position" is what hosts and controls use: 0..1 along the curve.
// Numbers, indices and switches are all reached as a double; switches are 0 or 1.
struct EkPluginParameter {
    enum Type : int32_t { None, Real, Integer, Enumeration, Bool, Group, Button, Text };
    // The value is minimum + range * position to the power of 1, 2 or 4.
    enum Curve : int32_t { Linear, Square, FourthPower };

    enum Flag : uint32_t {
        HostVisible = 1 << 0,
        BoldLabel = 1 << 1,
        Hidden = 1 << 2,     // never shown in a panel
        Smoothed = 1 << 3,   // the plug-in ramps a change over the next block
        FullUpdate = 1 << 5, // a change needs the module's UpdateFromParameters
        Randomisable = 1 << 6,
        JoinedSliders = 1 << 7, // a group stands beside the one before it, in each of the editor modes
        Captioned = 1 << 8,     // a group with border and caption
        Enabled = 1 << 10,
        EndsGroup = 1 << 11, // this one and those behind it belong to no group
        Collapsable = 1 << 12,
        WholeNumber = 1 << 14, // randomising rounds the real value
        JoinedKnobs = 1 << 15,
        JoinedButtons = 1 << 16,
        OutputGain = 1 << 17, // in dB; takes the correction of the automatic gain compensation
        InMainPanel = 1 << 18,
        InAdvancedWindow = 1 << 19,
        OtherControl = 1 << 20, // a switcher for an integer, cells for an enumeration, a button for a Bool
        Joined = JoinedSliders | JoinedKnobs | JoinedButtons,
    };

    uint32_t flags = HostVisible | FullUpdate | Randomisable | Captioned | Enabled | InMainPanel;
    Type type = None;
    EkString name, id, help;
    EkString group, section;      // the host sees "section - group - name"
    EkString format;              // "{+0.2} dB"; empty: a plain number
    const EkUnit* unit = nullptr; // shows and reads the value in place of the format
    int32_t tag = 0;              // the host's list is sorted by it

    double minimum = 0, maximum = 1, defaultValue = 0;
    Curve curve = Linear;
    std::span<const EkString> names; // of an enumeration

    // The value, in the member that fits the type. Through LoadShared and StoreShared only.
    double real = 0;
    int32_t integer = 0; // also the index of an enumeration
    bool on = false;
    bool* groupSwitch = nullptr; // a group without one has no value
    EkString text;               // under the locks for settings and processing

    double interpolated = 0;    // counts in place of the value while the plug-in ramps; only audio writes it
    bool interpolating = false; // likewise
    double smoothed = 0;        // where the last ramp of the module ended; under the processing lock

    // What the parameter panel needs to know. The arrays have one entry for each editor mode.
    int32_t columns[3] = {}, moves[3] = {}; // a new grid with so many columns; shown so many places later
    bool captionSwitch = false;             // a Bool that wants to stand in the caption of its group
    PresetSource* presets = nullptr;        // of the model behind this record

    bool Has(Flag flag) const { return flags & flag; }
    EkPluginParameter& Set(uint32_t which, bool state = true) {
        flags = state ? flags | which : flags & ~which;
        return *this;
    }
    bool HasValue() const { return (type >= Real && type <= Bool) || (type == Group && groupSwitch); }

    double GetValue() const { return type == Real ? LoadShared(real) : GetOtherValue(); }
    // Limited to the range; not-a-number changes nothing.
    void SetValue(double value);
    // What the sound is made with: the ramp while one runs.
    double EffectiveValue() const {
        return LoadShared(interpolating) ? LoadShared(interpolated) : GetValue();
    }

    double GetPosition() const { return ToPosition(GetValue()); }
    void SetPosition(double position);
    // Limited to 0..1 and to the range.
    double ToPosition(double value) const;
    double FromPosition(double position) const;

    // The text of any value, "-6.00 dB", and back. Nothing for a text that stands for no value.
    EkString FormatValue(double value) const;
    std::optional<double> ParseValue(std::u16string_view text) const;

    // A new value, moved by at most `amount` of the way, or drawn afresh when that is 1. Only what is
    // randomisable, unless forced.
    void Randomize(bool forced, double amount);

    // The module's own ramp from the last block's value to this one's; value + step * frame. False when it
    // stands still.
    bool TakeRamp(int frames, double& start, double& step);

    // The attribute "parameter" + id. In a group the id loses its trailing digits, so that the parameters of
    // one band load into another.
    void Store(const EkStoreContext& context, bool inGroup = false);

  private:
    double GetOtherValue() const; // of any type but Real
};

EkPluginParameter& DefineRealParameter(EkPluginParameter& parameter, const EkString& name, const EkString& id,
                                       const EkString& help, double minimum, double maximum,
                                       double defaultValue, const EkString& format = {},
                                       const EkUnit* unit = nullptr);
EkPluginParameter& DefineIntegerParameter(EkPluginParameter& parameter, const EkString& name,
                                          const EkString& id, const EkString& help, int32_t minimum,
                                          int32_t maximum, int32_t defaultValue, const EkString& format = {});
// The names live as long as the record.
EkPluginParameter& DefineEnumerationParameter(EkPluginParameter& parameter, const EkString& name,
                                              const EkString& id, const EkString& help,
                                              std::span<const EkString> names, int32_t defaultValue);
EkPluginParameter& DefineBoolParameter(EkPluginParameter& parameter, const EkString& name, const EkString& id,
                                       const EkString& help, bool defaultValue, bool captionSwitch = false);
// The group begins with this record. Its switch, when it has one, keeps the value that it has now as default.
EkPluginParameter& DefineGroupParameter(EkPluginParameter& parameter, const EkString& name,
                                        const EkString& id, const EkString& help, bool joined,
                                        bool* groupSwitch = nullptr);
EkPluginParameter& DefineTextParameter(EkPluginParameter& parameter, const EkString& name, const EkString& id,
                                       const EkString& help);
