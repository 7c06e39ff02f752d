#pragma once

#include "foundation/EkString.h"
#include "plugin/EkPluginParameter.h"

// Parameters by number, each with a position of 0..1. The plug-in shows all of them as the one list that the
// host knows; each of its adapters serves a few of them, numbered from 0.
//
// Setting and reading a position may happen on any thread. It takes no lock, unless the parameter is
// temporary or belongs to a model.
class EkAudioPluginAutomation {
  public:
    // Whether a change tells those who depend on it, or whether the caller takes care of that.
    enum class Notify { Dependents, Nobody };

    virtual ~EkAudioPluginAutomation() = default;

    virtual int GetParameterCount() const = 0;
    // Derives everything that the sound needs from the parameters.
    virtual void UpdateFromParameters() {}
    virtual void SetParameter(int index, double position, Notify notify = Notify::Dependents) = 0;
    virtual void SetParameterIfChanged(int index, double position, Notify notify = Notify::Dependents) = 0;
    virtual double GetParameter(int index) const = 0;

    virtual EkString GetParameterName(int index) const = 0;
    // The full name, which projects store.
    virtual EkString GetParameterID(int index) const { return GetParameterName(index); }
    // The parameter with this full name, also as older versions wrote it. -1 when there is none.
    virtual int FindParameterByName(std::u16string_view /*id*/) const { return -1; }
    // The same, or else the one with the most similar name. The second argument gets the present name when
    // that is another one.
    virtual int FindParameterByOldName(std::u16string_view /*id*/, EkString* /*currentID*/ = nullptr) const {
        return -1;
    }
    virtual EkString GetParameterNamePrefix(int /*index*/) const { return {}; }
    virtual EkString GetParameterUnitsName(int /*index*/) const { return {}; }

    virtual EkString GetParameterValueName(int index) const = 0;
    virtual EkString GetParameterValueNameFrom01(int index, double position) const = 0;
    virtual double ParseParameterValueName(int index, std::u16string_view text) const = 0;

    // False for what is out of use at present.
    virtual bool CanParameterBeAutomated(int /*index*/) const { return true; }
    virtual EkPluginParameter::Type GetParameterType(int index) const = 0;
    // As hosts were always told: without the curve, and 0.5 for switches. The record knows the true default.
    virtual double GetParameterDefaultValue(int index) const = 0;

    // Parameters that the plug-in ramps when the host changes them.
    virtual bool IsParameterInterpolated(int /*index*/) const { return false; }
    // While a ramp runs, the sound is made with this position; the parameter keeps what the host set.
    virtual void SetParameterInterpolation(int /*index*/, bool /*running*/, double /*position*/) {}
};

// Whether a stored full name still leads to a parameter that is in use. Otherwise it becomes that of the
// first one.
bool ResolveParameterReference(EkString& id, const EkAudioPluginAutomation& parameters);
