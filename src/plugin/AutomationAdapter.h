#pragma once

#include "plugin/EkAudioPlugin.h"
#include "plugin/EkPlugin.h"

#include <functional>
#include <vector>

// A few consecutive parameters of the host's list, numbered from 0.
class EkAudioPlugin::AutomationAdapter : public EkAudioPluginAutomation {
  public:
    int GetParameterCount() const override { return count; }
    void SetParameterIfChanged(int index, double position, Notify notify = Notify::Dependents) override;
    EkString GetParameterNamePrefix(int) const override { return namePrefix; }

    // The one behind its only parameter; null for models.
    virtual const EkPluginParameter* GetRecord() const { return nullptr; }
    // The record was edited in place: tells whoever SetParameter would have told.
    virtual void OnRecordEdited() {}
    // The model behind it has got an editor: hear what the user does there, once. With the GUI held.
    virtual void AttachEditor() {}
    // After its parameters have changed, at the plug-in's next tick: heavy work that sound can do without
    // until then, such as drawing a generator's period anew.
    virtual void UpdateModel() {}
    virtual bool IsRandomizable() const { return true; }
    virtual void Randomize(double amount);

    // Tell the host, when there is one.
    void SendAutomation(int index) const;
    void SendAutomationValue(int index, double position) const;
    int SendAllAutomation() const;

    int GetFirstIndex() const { return firstIndex; }
    EkAudioPlugin* GetOwner() const { return owner; }

    int count = 1;
    int tag = 0;            // the plug-in's list is sorted by it
    bool temporary = false; // not part of the host's list
    EkString groupPrefix, namePrefix;

  protected:
    std::atomic<bool> modelLags{false}; // UpdateModel is due

  private:
    friend class EkAudioPlugin;
    EkAudioPlugin* owner = nullptr;
    std::atomic<int> firstIndex{0};      // in the plug-in's list
    std::atomic<bool> editorLags{false}; // the editor shows an older value
};

// One parameter record as a host parameter. The two kinds differ in whom they tell of a change.
class ParameterMainBase : public EkAudioPlugin::AutomationAdapter {
  public:
    explicit ParameterMainBase(EkPluginParameter& record, EkString groupName = {});

    void SetParameter(int index, double position, Notify notify = Notify::Dependents) override;
    double GetParameter(int) const override { return record.GetPosition(); }
    EkString GetParameterName(int) const override { return record.name; }
    EkString GetParameterNamePrefix(int) const override;
    EkString GetParameterValueName(int) const override { return record.FormatValue(record.EffectiveValue()); }
    EkString GetParameterValueNameFrom01(int, double position) const override {
        return record.FormatValue(record.FromPosition(position));
    }
    double ParseParameterValueName(int, std::u16string_view text) const override;
    EkPluginParameter::Type GetParameterType(int) const override;
    double GetParameterDefaultValue(int) const override;
    bool IsParameterInterpolated(int) const override;
    void SetParameterInterpolation(int, bool running, double position) override;
    bool IsRandomizable() const override { return record.Has(EkPluginParameter::Randomisable); }
    const EkPluginParameter* GetRecord() const override { return &record; }
    void OnRecordEdited() override;

  protected:
    virtual void OnChange(Notify notify) = 0;

    EkPluginParameter& record;

  private:
    EkString groupName; // of the group switch before the record
};

// A record of an effect module: tells the module.
class ParameterBase final : public ParameterMainBase {
  public:
    ParameterBase(EkPluginParameter& record, EkPlugin& module, int moduleIndex, EkString groupName)
        : ParameterMainBase(record, std::move(groupName)), module(module), moduleIndex(moduleIndex) {}

    void Randomize(double amount) override { record.Randomize(false, amount); }

  private:
    void OnChange(Notify notify) override;

    EkPlugin& module;
    int moduleIndex;
};

// A record of any other owner: calls whoever wants to know, on the thread of the change, audio included, also
// when nobody else is told. So a callback leaves a mark, no more.
class ParameterBaseCustom final : public ParameterMainBase {
  public:
    explicit ParameterBaseCustom(EkPluginParameter& record, std::function<void()> onChange = {})
        : ParameterMainBase(record), callback(std::move(onChange)) {}

  private:
    void OnChange(Notify) override {
        if (callback) callback();
    }

    std::function<void()> callback;
};

// Makes parameters of a module's visible records and models and adds them to the plug-in, which then has to
// number them. The module gets the plug-in's processing lock. Gives the adapter of each lasting record by the
// record's index, null for those without one.
std::vector<EkAudioPlugin::AutomationAdapter*>
CreateAutomationAdapters(EkAudioPlugin& plugin, EkPlugin& module, const EkString& groupPrefix);
// Only what is temporary, after that has changed.
void CreateTemporaryAdapters(EkAudioPlugin& plugin, EkPlugin& module, const EkString& groupPrefix);
