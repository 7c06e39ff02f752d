/*
 * Measures the gain for a while behind a progress window, then applies it; a gain that is already
 * known is applied at once, without a window.
 */
#include "editor/RunAGCMeasurement.h"

#include "controls/dialogs/EkProgressWindow.h"
#include "effect/EkAudioEffectPluginToAudioPluginAdapter.h"
#include "gui/EkWindows.h"

void RunAGCMeasurement(EkAudioEffectPluginToAudioPluginAdapter& plugin, EkControl& owner) {
    const auto apply = [&plugin] { plugin.ApplyGainCorrection(plugin.GetMeasuredGain()); };
    if (plugin.HasGainCompensation()) return apply();

    constexpr int stepCount = 40; // of 100 ms
    plugin.MeasureGain(true);
    EkWindows::Get().ForceCursor(EkStdCursor::Wait);
    EkProgressWindow::RunSteps(
        {.info = Translate(u"Computing optimal output gain using AGC"),
         .maximum = stepCount,
         .hasCancel = false},
        owner,
        [step = 0](EkProgressWindow& progress) mutable {
            // Counts from 1 to 40. The 40th call returns false and ends the run, after about 40 *
            // 100 ms.
            progress.SetProgress(++step);
            return step < stepCount;
        },
        // Also when the host closes the editor meanwhile.
        plugin,
        [&plugin, apply](const EkException* failure) {
            // Reads the gain while measuring is still on. After a failure the gain stays, but
            // measuring and cursor are reset.
            if (!failure) apply();
            plugin.MeasureGain(false);
            EkWindows::Get().ResetHover();
        });
}
