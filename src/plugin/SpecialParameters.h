#pragma once

#include "dsp/EkEnvelope.h"
#include "plugin/AutomationAdapter.h"

#include <variant>

// A model of a module, such as a signal generator, as host parameters. A store waits for the module's
// parameter lock, which sound holds; on the audio thread that is no waiting.
class ParameterSpecialBase : public EkAudioPlugin::AutomationAdapter {
  public:
    explicit ParameterSpecialBase(EkPlugin& module) : module(module) {}

    void SetParameter(int index, double position, Notify notify = Notify::Dependents) final;
    double GetParameter(int index) const final;
    EkString GetParameterValueName(int index) const final;
    EkString GetParameterValueNameFrom01(int index, double position) const final;
    double ParseParameterValueName(int index, std::u16string_view text) const final;
    EkPluginParameter::Type GetParameterType(int) const final { return EkPluginParameter::Real; }
    double GetParameterDefaultValue(int) const final { return 0.5; }
    bool IsParameterInterpolated(int) const override { return true; }
    void SetParameterInterpolation(int index, bool, double position) final { SetParameter(index, position); }
    void Randomize(double amount) final;

  protected:
    // The range, curve and text of a parameter; its own value is of no account.
    virtual const EkPluginParameter& GetScale(int index) const = 0;
    // With the parameter lock. Nothing for what the model doesn't have at present.
    virtual std::optional<double> Read(int index) const = 0;
    virtual void Write(int index, double value) = 0;
    // Draws new values; false when the dice have no say in this model.
    virtual bool Draw(double /*amount*/) { return false; }
    // The model has changed.
    virtual void Update() {}

  private:
    template <class Change> void ChangeModel(Change&& change);

    EkPlugin& module;
};

// A model whose parameters are numbers in fixed places.
class ParameterNumbers final : public ParameterSpecialBase {
  public:
    struct Number {
        EkString name;
        const EkPluginParameter& scale;
        std::variant<double*, float*, uint8_t*> place;
    };

    using ParameterSpecialBase::ParameterSpecialBase;

    void Add(Number number) {
        numbers.push_back(std::move(number));
        count = int(numbers.size());
    }
    EkString GetParameterName(int index) const override { return numbers[size_t(index)].name; }
    bool IsParameterInterpolated(int) const override { return interpolated; }
    // Which of the parameters is the number at this place; -1: none.
    int FindNumber(const void* place) const;

    bool interpolated = true;
    std::function<void()> update;
    std::function<void(double amount)> draw; // may be null
    std::function<void()> updateModel;       // may be null
    // The first numbers, and the dice, are what others are computed from, which comes before `updateModel`.
    int sourceCount = 0;
    std::function<void()> compute;
    double reserved = 0.5; // for a parameter that stands for nothing

  private:
    const EkPluginParameter& GetScale(int index) const override { return numbers[size_t(index)].scale; }
    std::optional<double> Read(int index) const override;
    void Write(int index, double value) override;
    bool Draw(double amount) override {
        if (draw) draw(amount);
        sourcesChanged = true;
        return draw != nullptr;
    }
    void Update() override { update(); }
    void UpdateModel() override {
        if (sourcesChanged.exchange(false) && compute) compute();
        if (updateModel) updateModel();
    }

    std::vector<Number> numbers;
    std::atomic<bool> sourcesChanged{false};
};

// The first five points of an envelope: x, y, curvature and smoothness of each.
class ParameterEnvelope final : public ParameterSpecialBase {
  public:
    ParameterEnvelope(EkPlugin& module, EkEnvelope& envelope)
        : ParameterSpecialBase(module), envelope(envelope) {
        count = 20;
    }
    const EkEnvelope& GetEnvelope() const { return envelope; }
    EkString GetParameterName(int index) const override;

  private:
    const EkPluginParameter& GetScale(int index) const override;
    std::optional<double> Read(int index) const override;
    void Write(int index, double value) override;

    EkEnvelope& envelope;
};

// The host parameters of a module's model, in their order in the host's list.
std::vector<std::shared_ptr<EkAudioPlugin::AutomationAdapter>>
CreateSpecialAdapters(EkPlugin& module, const EkPluginSpecialParameter& special);
