#pragma once

#include "controls/dialogs/Dialogs.h"

#include <array>
#include <chrono>
#include <mutex>
#include <optional>

class EkProgressBar;
class EkThread;

struct EkProgressOptions {
    DialogText info = EkString(); // what is being done
    EkString caption{};           // empty: "Wait please..."
    double minimum = 0, maximum = 1;
    bool hasCancel = true;
    int stageCount = 1; // up to 4: stage 1 is what happens inside one step of stage 0
};

// Shows how far long work is, and lets the user stop it. It blocks the owner's window; nobody waits for it.
//
//     EkProgressWindow::RunAside({.info = Translate(u"Connecting...")}, *this, [address](EkProgressWindow&
//     progress) {
//         EkHTTPStream http([&] { progress.ThrowIfCancelled(); });
//         ...
//         progress.SetProgress(0.5);
//     }, *this, [this](const EkException* failure) {...});
class EkProgressWindow final : public EkWindow {
  public:
    // Null when all is done. Comes always, unless the target has died: also when the user has cancelled or
    // the owner's window is gone.
    using Done = std::function<void(const EkException* failure)>;
    static constexpr int32_t Cancelled = 3; // the code of that failure

    // Calls `step` every 100 ms, where windows may be used, until it returns false.
    using Step = std::function<bool(EkProgressWindow& progress)>;
    static void RunSteps(EkProgressOptions options, EkControl& owner, Step step, EkEventTarget& target,
                         Done done);
    // Calls `work` once, on a thread of its own. It may use files and the network, and of `progress` what
    // stands below: no control, and no lock that others hold while they wait for this window.
    using Work = std::function<void(EkProgressWindow& progress)>;
    static void RunAside(EkProgressOptions options, EkControl& owner, Work work, EkEventTarget& target,
                         Done done);

    // ---- For the work, on any thread ----
    // These only leave a record, which the window shows later. They throw when the user has cancelled.

    // Within the range; later stages start anew.
    void SetProgress(double value, int stage = 0);
    void AddProgress(double amount, int stage = 0);
    void SetStageText(const EkString& text, int stage = 0);
    void ThrowIfCancelled() const;

    EkProgressWindow(EkControl& owner, const EkProgressOptions& options);
    ~EkProgressWindow() override;
    void OnTimer() override;
    int GetPlasticFlags() override { return 0; } // as large as its texts

    // For so much of the work done in so many seconds.
    static EkString GetStatistics(double fraction, int64_t elapsed);

  private:
    static constexpr int stageLimit = 4;
    using Clock = std::chrono::steady_clock;

    // What the work has reported.
    struct Record {
        std::array<double, stageLimit> values{};
        std::array<std::optional<EkString>, stageLimit> texts; // until they are shown
        Clock::time_point start = Clock::now();
        bool isCancelled = false, isFinished = false;
        std::optional<EkException> failure;
    };
    class Worker;

    static void Open(std::unique_ptr<EkProgressWindow> window, EkControl& owner, EkEventTarget& target,
                     Done done);
    void Finish(std::optional<EkException> failure);
    void StopWork();
    void UpdateBars();
    void OnCancelClick();

    const double minimum, maximum;
    const int stageCount;
    std::array<EkStatic*, stageLimit> infos{};
    std::array<EkProgressBar*, stageLimit> bars{};
    EkStatic* statistics = nullptr;
    Step step;
    std::unique_ptr<EkThread> thread;

    mutable std::mutex mutex; // guards the record; the last of all locks
    Record record;
};
