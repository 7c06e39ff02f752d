/*
 * Runs long work behind a window with progress bars, in steps from the window's timer or on a
 * thread of its own, and then tells the caller how it ended. The work writes its values, texts and
 * outcome into a record guarded by a mutex. The timer copies them into the controls every 100
 * milliseconds and closes the window once the record says finished, so the thread itself touches
 * no control. Cancelling sets a flag that the work meets as an exception at its next report. The
 * thread must have ended before the window's members go, which StopWork sees to.
 */
#include "controls/dialogs/EkProgressWindow.h"

#include "controls/EkButton.h"
#include "controls/EkPanelGradient.h"
#include "controls/EkProgressBar.h"
#include "foundation/EkDateTime.h"
#include "foundation/EkFormatter.h"
#include "foundation/EkThread.h"
#include "gui/EkLayoutSide.h"
#include "gui/EkLayoutSwitch.h"
#include "gui/EkPanel.h"

namespace {

// The code tells the caller whether the user cancelled or the work broke off for another reason,
// since the words are the same.
EkException MakeCancellation(int32_t code = EkProgressWindow::Cancelled) {
    return EkException(Translate(u"Processing has been cancelled."), code);
}

// Why the work failed, if it did.
std::optional<EkException> Try(const std::function<void()>& work) {
    // The returned value is the one way for the outcome to reach the window, so no exception may
    // pass. An empty result means success.
    try {
        work();
        return {};
    } catch (const EkException& failure) {
        return failure;
    } catch (...) {
        ReportGuarded("EkProgressWindow");
        // An unknown exception has nothing to hand on, so it is reported and replaced by a general
        // failure. The caller then still learns that the work didn't succeed.
        return MakeCancellation(EkException::General);
    }
}

} // namespace

class EkProgressWindow::Worker final : public EkThread {
  public:
    Worker(EkProgressWindow& window, Work work)
        : EkThread("Harvonel work"), window(window), work(std::move(work)) {}
    // Stopping can't be left to the base class: by the time its destructor runs, the work that Run
    // may still be using has been destroyed.
    ~Worker() override { Stop(); }

  private:
    int Run() override {
        // Finish is reached whether the work succeeds, fails or is cancelled. Without it the timer
        // would wait for an end that doesn't come.
        window.Finish(Try([&] { work(window); }));
        return 0;
    }

    EkProgressWindow& window;
    const Work work;
};

// A maximum below the minimum is raised to it, as clamping needs an ordered range. The count of
// stages is kept between 1 and stageLimit because it indexes arrays of that size.
EkProgressWindow::EkProgressWindow(EkControl& owner, const EkProgressOptions& options)
    : EkWindow(&owner, {}, options.caption.IsEmpty() ? Translate(u"Wait please...") : options.caption),
      minimum(options.minimum),
      maximum(std::max(options.minimum, options.maximum)),
      stageCount(std::clamp(options.stageCount, 1, stageLimit)) {
    record.values.fill(minimum);
    WindowData& window = GetWindow();
    window.autoSaveState = false;
    // Escape would close the window without the question that the Cancel button asks.
    window.closeOnEscape = false;
    window.captionMovesWindow = false; // there is none: any place does
    SetCaptionType(EkCaptionType::None);

    auto* const head = new EkPanelGradientBlack(
        this, u"gradient",
        EkContentDataRef::ConstructText(GetCaption(), EkDrawer::TextMiddle | EkDrawer::SingleLine), true);
    head->SetFont(EkStdFont::Large3);
    (new EkLayoutTop(this))->AddControl(*head);
    new EkLayoutOccupyBorder(this, {8, 8}, {8, 8});

    auto* const cancel = new EkButton(
        this, u"cancel", EkContentDataRef::ConstructTextImage(Translate(u"Cancel"), EkStdIcon::Cancel));
    cancel->OnClick.AddHandler(*this, &EkProgressWindow::OnCancelClick);
    cancel->SetVisible(options.hasCancel);
    (new EkLayoutBottom(this))->AddControl(*cancel);

    auto* const container = new EkContainer(this, u"StatisticsContainer");
    (new EkLayoutBottom(this))->AddControl(*container);
    (new EkLayoutLeft(container))
        ->AddControl(
            *new EkStatic(container, u"image", EkContentDataRef::ConstructImage(EkStdBitmap::Notice)));
    statistics =
        new EkStatic(container, u"Statistics",
                     EkContentDataRef::ConstructText(GetStatistics(0, 0), EkDrawer::TextMiddle), true);
    statistics->minimalClientSize.x = 250;
    (new EkLayoutHorizontal(container))->AddControl(*statistics);

    auto* const stages = new EkLayoutVertical(this);
    for (int i = 0; i < stageCount; ++i) {
        // Stage 0 is the outermost and stands on top; it alone starts with a text. The others stay
        // empty until SetStageText is called for them.
        infos[size_t(i)] = new EkStatic(this, u"info", i == 0 ? options.info.content : EkContentDataRef());
        infos[size_t(i)]->layoutRatio = {100, 100};
        infos[size_t(i)]->layoutBorder = {10, 10};
        infos[size_t(i)]->minimalClientSize.y = 40;
        bars[size_t(i)] = new EkProgressBar(this, u"progress", minimum, maximum);
        bars[size_t(i)]->layoutBorder = {3, 3};
        stages->AddControl(*infos[size_t(i)]);
        stages->AddControl(*bars[size_t(i)]);
    }
}

// Needed as well as the call in Open, because the window can be deleted without its callback, for
// instance when the target has died.
EkProgressWindow::~EkProgressWindow() { StopWork(); }

// The thread wants no lock that others hold meanwhile, and gives up at its next report.
void EkProgressWindow::StopWork() {
    {
        // The lock ends with this block, before the thread is awaited. The worker takes the same
        // mutex in its reports and in Finish, so waiting with the lock held would leave both
        // stuck.
        std::lock_guard lock(mutex);
        record.isCancelled = true;
    }
    thread.reset();
    // Lets go of what the step has captured and keeps a late timer from running it again.
    step = nullptr;
}

// ---- Running ----

void EkProgressWindow::RunSteps(EkProgressOptions options, EkControl& owner, Step step, EkEventTarget& target,
                                Done done) {
    auto window = std::make_unique<EkProgressWindow>(owner, options);
    // The step will run in OnTimer, so it may use controls, but the window reacts to the user only
    // between two calls. Keep each call short.
    window->step = std::move(step);
    Open(std::move(window), owner, target, std::move(done));
}

void EkProgressWindow::RunAside(EkProgressOptions options, EkControl& owner, Work work, EkEventTarget& target,
                                Done done) {
    auto window = std::make_unique<EkProgressWindow>(owner, options);
    window->thread = std::make_unique<Worker>(*window, std::move(work));
    // The work may be over before the window is even shown. That does no harm: the outcome waits
    // in the record until the first timer event.
    window->thread->Start();
    Open(std::move(window), owner, target, std::move(done));
}

void EkProgressWindow::Open(std::unique_ptr<EkProgressWindow> window, EkControl& owner, EkEventTarget& target,
                            Done done) {
    constexpr int milliseconds = 100;
    EkProgressWindow& shown =
        OpenDialog(std::move(window), owner, target, [done = std::move(done)](EkProgressWindow* self, int) {
            // Cancellation is assumed until the record shows a real end. A window that is gone, or
            // closed too early, is therefore reported as cancelled.
            std::optional<EkException> failure = MakeCancellation();
            if (self) {
                self->StopWork();
                // The worker has ended by now, so the record can be read without the lock. If the
                // work got to its end, that counts, even when Cancel was confirmed in the last
                // moment.
                if (self->record.isFinished) failure = std::move(self->record.failure);
            }
            // Null means success. The exception is a local variable, so the pointer is good only
            // during this call.
            done(failure ? &*failure : nullptr);
        });
    shown.SetTimer(milliseconds);
}

void EkProgressWindow::Finish(std::optional<EkException> failure) {
    std::lock_guard lock(mutex);
    record.isFinished = true;
    record.failure = std::move(failure);
}

void EkProgressWindow::OnTimer() {
    // Becomes null if the step deletes the window. It has to be tested before any member is used
    // again.
    const EkControlPointer self(*this);
    // It may delete this window, or come here again.
    if (Step running = std::exchange(step, nullptr)) {
        // Stays false when the step throws or the work has been cancelled, so both of these lead
        // to Finish below.
        bool goesOn = false;
        std::optional<EkException> failure = Try([&] {
            ThrowIfCancelled();
            goesOn = running(*this);
        });
        // Nothing of the window is left here, not even the place to put the step back.
        if (!self) return;
        // Only now does the step return to its member. While it ran the member was empty, so a
        // nested timer event updated the bars and nothing else. If the step returned false,
        // failure is empty and Finish records a success.
        if (goesOn)
            step = std::move(running);
        else
            Finish(std::move(failure));
    }
    // Comes before closing, so that the last values and texts are still shown.
    UpdateBars();
    bool isFinished;
    {
        std::lock_guard lock(mutex);
        isFinished = record.isFinished;
    }
    // The flag was copied so that the lock is released by now: the window's callback takes it
    // again in StopWork.
    if (isFinished) CloseWindow(int(EkModalValue::Ok));
}

// ---- What the work reports ----

void EkProgressWindow::ThrowIfCancelled() const {
    std::lock_guard lock(mutex);
    // The exception unwinds the work from within its own reports. Work that catches it has to let
    // it pass, or it goes on until the next report.
    if (record.isCancelled) throw MakeCancellation();
}

void EkProgressWindow::SetProgress(double value, int stage) {
    // Takes the lock itself, so it has to come before the lock below.
    ThrowIfCancelled();
    std::lock_guard lock(mutex);
    value = std::clamp(value, minimum, maximum);
    // A stage out of range is moved to the nearest one instead of reaching outside the array.
    const size_t index = size_t(std::clamp(stage, 0, stageCount - 1));
    // Repeating a value changes nothing, so the stages below keep theirs.
    if (record.values[index] == value) return;
    // Going back to the minimum, in whichever stage, restarts the clock for the statistics.
    if (value == minimum) record.start = Clock::now();
    record.values[index] = value;
    // A step of an outer stage starts the inner ones over: with a minimum of 0, the values 2, 60,
    // 30 become 3, 0, 0 after SetProgress(3, 0).
    std::fill(record.values.begin() + ptrdiff_t(index) + 1, record.values.end(), minimum);
}

void EkProgressWindow::AddProgress(double amount, int stage) {
    double value;
    {
        std::lock_guard lock(mutex);
        // Read under a lock of its own, which is released before SetProgress locks again. Another
        // thread could report in between, so reports should come from one thread.
        value = record.values[size_t(std::clamp(stage, 0, stageCount - 1))];
    }
    SetProgress(value + amount, stage);
}

void EkProgressWindow::SetStageText(const EkString& text, int stage) {
    ThrowIfCancelled();
    std::lock_guard lock(mutex);
    // Waits for the next timer event. Of several texts set before it, the last one is shown.
    record.texts[size_t(std::clamp(stage, 0, stageCount - 1))] = text;
}

// ---- What the window shows ----

EkString EkProgressWindow::GetStatistics(double fraction, int64_t elapsed) {
    EkString estimated, remaining;
    constexpr double leastFraction = 1e-8;
    if (fraction > leastFraction) {
        // The whole time follows from the part that is done: 30 seconds at a fraction of 0.25 give
        // 120 in all and 90 remaining. Near zero both stay empty, which also avoids dividing by
        // zero.
        const int64_t seconds = int64_t(double(elapsed) / fraction);
        estimated = DurationToText(seconds);
        remaining = DurationToText(seconds - elapsed);
    }
    return FormatText(Translate(u"Elapsed: {0}\nEstimated: {1}\nRemaining: {2}"), DurationToText(elapsed),
                      estimated, remaining);
}

void EkProgressWindow::UpdateBars() {
    std::array<double, stageLimit> values;
    std::array<std::optional<EkString>, stageLimit> texts;
    int64_t elapsed;
    {
        std::lock_guard lock(mutex);
        values = record.values;
        // Takes the texts out, so each is put into its control once; an entry without a text
        // leaves the control as it is. The controls are updated after the lock is released, so the
        // worker needn't wait for them.
        texts = std::exchange(record.texts, {});
        elapsed = std::chrono::duration_cast<std::chrono::seconds>(Clock::now() - record.start).count();
    }
    double fraction = 0; // of what the stage below is one unit of
    // From the innermost stage outwards, as each bar adds the part done by the one below. With a
    // range from 0 to 10, an inner 5 is half, so an outer 3 shows as 3.5 and passes on 0.35.
    for (int i = stageCount - 1; i >= 0; --i) {
        bars[size_t(i)]->SetValue(fraction + values[size_t(i)]);
        fraction = bars[size_t(i)]->GetProgress();
        if (texts[size_t(i)]) infos[size_t(i)]->SetContent(DialogText(*texts[size_t(i)]).content);
    }
    const EkString text = GetStatistics(fraction, elapsed);
    // The timer comes ten times a second but the text changes less often, so an equal one isn't
    // set again.
    if (statistics->GetContent()->GetText() != text)
        statistics->SetContent(EkContentDataRef::ConstructText(text, EkDrawer::TextMiddle));
}

void EkProgressWindow::OnCancelClick() {
    // A worker goes on while the question is open and may finish first. This window is the target,
    // so a late answer doesn't reach a window that is gone.
    ShowQuestionMessage(Translate(u"Are you sure you want to cancel the operation?"), *this, false, {}, *this,
                        [this] {
                            // The worker reads the flag on its own thread, hence the lock.
                            std::lock_guard lock(mutex);
                            record.isCancelled = true;
                        });
}
