/*
 * Runs the preset exchange beside a progress window and brings its outcome back to the user. The
 * timed start, made when the preset window opens, stays silent unless presets came; the one on
 * request reports success and failure. Both go through one routine, where a shared result carries
 * the count from the work to the closing callback.
 */
#include "controls/dialogs/EkProgressWindow.h"
#include "foundation/EkFormatter.h"
#include "io/MakerServer.h"
#include "presets/EkPresetManager.h"
#include "presets/PresetExchange.h"
#include "presets/PresetWindow.h"

// The exchange with the maker's server as the user sees it.

void EkPresetManager::RunExchange(EkControl& control, EkEventTarget& target,
                                  std::function<void(int, const EkException*)> done) {
    struct Result {
        std::optional<int> added;
        bool isCancelled = false;
    };
    const auto result = std::make_shared<Result>();
    // The work gets copies of the store and the name, so it doesn't read the manager while it
    // runs.
    const auto work = [store = store, id = name, result](EkProgressWindow& progress) {
        bool isConnected = false;
        result->added = RunOnlinePresetExchange(store, id, [&](int step) {
            progress.SetProgress(step);
            if (step > 0 && !std::exchange(isConnected, true))
                progress.SetStageText(Translate(u"Performing online preset exchange"));
        });
        // Reached only when nothing was thrown: no count then means cancelled, while a failure
        // leaves both fields as they were and goes to `done`.
        result->isCancelled = !result->added;
    };
    EkProgressWindow::RunAside(
        {.info = Translate(u"Searching for internet connection for online preset exchange"), .maximum = 5},
        control, work, target, [result, done = std::move(done)](const EkException* failure) {
            if (result->isCancelled) return;
            done(result->added.value_or(0), result->added ? nullptr : failure);
        });
}

void EkPresetManager::ExchangeWhenDue() {
    constexpr int days = 7;
    try {
        if (!wantsExchange || !wantsExchange() || GetMakerServer().host.IsEmpty() ||
            !IsPresetExchangeDue(store, days))
            return;
    } catch (const EkException&) {
        return; // a damaged store, or one whose last exchange has no date
    }
    RunExchange(*window, *window, [this](int added, const EkException*) {
        if (added > 0) window->Reload();
    });
}

void EkPresetManager::ExchangePresets(EkControl& control) {
    // The control may be closed before the exchange ends, so it is held by a pointer that can
    // tell.
    RunExchange(control, *this, [owner = EkControlPointer(control)](int added, const EkException* failure) {
        if (!owner) return;
        if (failure) return ShowErrorMessage(failure->GetMessage(), *owner);
        ShowInformationMessage(
            added == 0
                ? Translate(u"There are no new presets available. Note that presets are managed by our "
                            u"administrators and this is done usually once a week.")
                : FormatText(Translate(u"{0} presets have been added."), added),
            *owner);
    });
}
