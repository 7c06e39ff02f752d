#pragma once

#include "foundation/EkLock.h"
#include "foundation/EkThread.h"
#include "gui/EkControl.h"
#include "gui/SystemClipboard.h"

#include <atomic>

// Lets other threads, also audio threads, ask for a repaint of a control. A member of that control.
class EkControlInvalidator : public EkEventTarget {
  public:
    // Without an owner it does nothing.
    explicit EkControlInvalidator(EkControl* owner);
    ~EkControlInvalidator() override;

    // A mark only. However often it is set, the control is painted once within about 50 ms.
    void InvalidateAll() { isMarked.store(true, std::memory_order_relaxed); }
    bool IsActive() const { return owner; }

  private:
    friend class EkControlInvalidatorThread;
    virtual void Process();
    void OnInvalidateHandler();

    EkControl* const owner;
    std::atomic<bool> isMarked{false}, isPosted{false};
    EkEvent<EkOnNotifyParams> repaint;
};

// Does what can't wait for a host: while any window is shown, it posts repaints for marked controls. It also
// answers other programs that want to paste. Without either it sleeps.
class EkControlInvalidatorThread final : public EkThread {
  public:
    EkControlInvalidatorThread() : EkThread("window helper") {}
    ~EkControlInvalidatorThread() override { Stop(); }

    void SetActive(bool active);
    // Until it is stopped.
    void ServeClipboard(SystemClipboard& served);
    void Stop();

    void Add(EkControlInvalidator& invalidator);
    void Remove(EkControlInvalidator& invalidator);

  private:
    int Run() override;
    virtual void StartOrWake();
    void Wake();
    void Wait(int milliseconds);

    std::atomic<bool> isActive{false};
    std::atomic<SystemClipboard*> clipboard{nullptr};
    int wakeUp = -1; // an eventfd, until Stop
    EkLock invalidatorsLock;
    EkList<EkControlInvalidator*> invalidators;
};
