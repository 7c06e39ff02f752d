/*
 * Turns marks that other threads set into repaints. The helper thread looks at the marked
 * invalidators about every 50 ms and posts an event for each whose window is visible; the handler
 * then takes the mark and invalidates the owner. The same thread serves the clipboard, and sleeps
 * in poll when neither needs it.
 */
#include "gui/EkControlInvalidator.h"

#include "gui/EkWindows.h"

#include <poll.h>
#include <sys/eventfd.h>
#include <unistd.h>

EkControlInvalidator::EkControlInvalidator(EkControl* owner) : owner(owner) {
    // The handler must be in place before Add, since the helper may post at once.
    repaint.AddHandler(*this, &EkControlInvalidator::OnInvalidateHandler);
    EkWindows::Get().helper.Add(*this);
}

EkControlInvalidator::~EkControlInvalidator() { EkWindows::Get().helper.Remove(*this); }

// On the helper thread. The owner lives as long as this one stands in the list.
void EkControlInvalidator::Process() {
    // The exchange comes last, so isPosted is set only when an event really follows. While the
    // window is hidden the mark stays for later.
    if (!owner || !isMarked || !owner->IsWindowVisible() || isPosted.exchange(true)) return;
    repaint.Post({owner});
}

void EkControlInvalidator::OnInvalidateHandler() {
    // Cleared before the mark is taken, so that a mark set after the next line can be posted
    // again.
    isPosted = false;
    if (isMarked.exchange(false)) owner->Invalidate();
}

void EkControlInvalidatorThread::Add(EkControlInvalidator& invalidator) {
    {
        EkSynchronizerGuard guard(invalidatorsLock);
        invalidators.Add(&invalidator);
    }
    if (isActive) StartOrWake();
}

void EkControlInvalidatorThread::Remove(EkControlInvalidator& invalidator) {
    // Run holds this lock for its whole round, so once this returns the helper no longer uses the
    // invalidator.
    EkSynchronizerGuard guard(invalidatorsLock);
    std::erase(invalidators, &invalidator);
}

void EkControlInvalidatorThread::SetActive(bool active) {
    if (isActive.exchange(active) == active) return;
    if (active)
        StartOrWake();
    else
        Wake();
}

void EkControlInvalidatorThread::ServeClipboard(SystemClipboard& served) {
    clipboard = &served;
    StartOrWake();
}

void EkControlInvalidatorThread::StartOrWake() {
    // Made before the thread starts, because Run polls it first. It doesn't block, so Wait can
    // read it even when poll timed out.
    if (wakeUp < 0) wakeUp = eventfd(0, EFD_CLOEXEC | EFD_NONBLOCK);
    if (!IsRunning()) Start();
    Wake();
}

void EkControlInvalidatorThread::Stop() {
    // Requested before the wake-up, so that the loop sees it when poll returns.
    RequestStop();
    Wake();
    EkThread::Stop();
    if (wakeUp >= 0) close(std::exchange(wakeUp, -1));
    clipboard = nullptr;
    isActive = false;
}

void EkControlInvalidatorThread::Wake() { eventfd_write(wakeUp, 1); }

void EkControlInvalidatorThread::Wait(int milliseconds) {
    SystemClipboard* const served = clipboard;
    // poll skips a negative descriptor and leaves its revents 0, so Serve is not called on null.
    pollfd sources[] = {{wakeUp, POLLIN, 0}, {served ? served->GetDescriptor() : -1, POLLIN, 0}};
    poll(sources, std::size(sources), milliseconds);
    eventfd_t count;
    eventfd_read(wakeUp, &count);
    if (sources[1].revents) served->Serve();
}

int EkControlInvalidatorThread::Run() {
    constexpr int period = 50; // ms
    for (bool isNeeded = false; !IsStopRequested();) {
        Wait(isNeeded ? period : -1);
        EkSynchronizerGuard guard(invalidatorsLock);
        isNeeded = isActive && !invalidators.empty();
        for (EkControlInvalidator* const invalidator : invalidators) invalidator->Process();
    }
    return 0;
}
