#include "controls/dialogs/EkProgressWindow.h"
#include "editor/PluginPresets.h"
#include "presets/PresetElements.h"

namespace {

// Plays one preset after the other while its gain is measured.
class GainRun {
  public:
    GainRun(EkHarvonelAudioEffectPlugin& plugin, EkPresetManager& presets, EkControl& control)
        : plugin(plugin), presets(presets), control(control), before(plugin.GetSettings()) {
        presets.store.Edit([](EkXMLItem&) { return false; }); // packed ones stay as they are
        const EkXMLItem store = presets.store.Read();
        for (const EkXMLItem* const preset : CollectPresetElements(store)) places.emplace_back(*preset);
        plugin.MeasureGain(true, window);
    }
    ~GainRun() {
        plugin.MeasureGain(false);
        plugin.SetSettings(before);
    }

    int GetCount() const { return int(places.size()); }
    int GetDone() const { return int(next); }

    // Every tenth of a second. False after the last one.
    bool Step() {
        if (tenths > 0 && --tenths == 0) Finish();
        while (tenths == 0 && next < places.size()) Start();
        return tenths > 0;
    }

  private:
    static constexpr double window = 3; // seconds that are measured
    static constexpr int duration = 50; // tenths of a second for each preset

    void Start() {
        try {
            presets.LoadPreset(places[next]);
            tenths = duration;
        } catch (const EkException&) {
            ++next; // damaged, or deleted since
        }
    }
    void Finish() {
        const double gain = plugin.GetMeasuredGain();
        // Silence says nothing about the gain, nor does a host that has stopped.
        if (gain != 1 && !plugin.IsIdle() && control) {
            plugin.ApplyGainCorrection(gain);
            presets.ReplacePreset(*control, places[next]);
        }
        ++next;
    }

    EkHarvonelAudioEffectPlugin& plugin;
    EkPresetManager& presets;
    const EkControlPointer control;
    const LimiterSettings before;
    std::vector<PresetPlace> places; // others may change the store meanwhile
    size_t next = 0;
    int tenths = 0; // that the present one still plays
};

} // namespace

void PluginPresets::ProcessPresets(EkControl& control) {
    std::shared_ptr<GainRun> run;
    if (!ReportFailures(control, [&] { run = std::make_shared<GainRun>(plugin, GetPlugin(), control); }))
        return;
    const auto failure = std::make_shared<std::optional<EkException>>();
    EkProgressWindow::RunSteps(
        {.info = Translate(u"Processing presets"), .maximum = std::max(run->GetCount(), 1) * 1.0}, control,
        [run, failure](EkProgressWindow& progress) {
            progress.SetProgress(run->GetDone());
            try {
                return run->Step();
            } catch (const EkException& exception) {
                *failure = exception;
                return false;
            }
        },
        *this,
        [run, failure, owner = EkControlPointer(control)](const EkException*) mutable {
            run.reset();
            if (*failure && owner) ShowErrorMessage((*failure)->GetMessage(), *owner);
        });
}
