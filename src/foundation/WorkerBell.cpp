#include "foundation/WorkerBell.h"

#include "foundation/Lasting.h"

#include <ctime>

WorkerBell& WorkerBell::Get() { return Lasting<WorkerBell>(); }

bool WorkerBell::Await(int milliseconds, bool rests) {
    timespec end;
    clock_gettime(CLOCK_MONOTONIC, &end);
    end.tv_nsec += milliseconds % 1000 * 1'000'000L;
    end.tv_sec += milliseconds / 1000 + end.tv_nsec / 1'000'000'000;
    end.tv_nsec %= 1'000'000'000;
    isResting = rests;
    isAwaited = true;
    // Who rang just before saw nobody wait. A signal to spare, from who rang just after, ends the next wait.
    if (!hasRung) sem_clockwait(&wakeUp, CLOCK_MONOTONIC, &end);
    isAwaited = isResting = false;
    return hasRung.exchange(false);
}
