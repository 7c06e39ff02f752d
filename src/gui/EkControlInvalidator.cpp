#include "gui/EkControlInvalidator.h"

#include "foundation/Lasting.h"
#include "gui/EkWindows.h"

namespace {

struct Invalidators {
    EkLock lock;
    EkList<EkControlInvalidator*> list;
};

Invalidators& GetInvalidators() { return Lasting<Invalidators>(); }

} // namespace

EkControlInvalidator::EkControlInvalidator(EkControl* owner) : owner(owner) {
    repaint.AddHandler(*this, &EkControlInvalidator::OnInvalidateHandler);
    EkSynchronizerGuard guard(GetInvalidators().lock);
    GetInvalidators().list.Add(this);
}

EkControlInvalidator::~EkControlInvalidator() {
    EkSynchronizerGuard guard(GetInvalidators().lock);
    std::erase(GetInvalidators().list, this);
}

// On the helper thread. The owner lives as long as this one stands in the list.
void EkControlInvalidator::Process() {
    if (!owner || !isMarked || !owner->IsWindowVisible() || isPosted.exchange(true)) return;
    repaint.Post({owner});
}

void EkControlInvalidator::OnInvalidateHandler() {
    isPosted = false;
    if (isMarked.exchange(false)) owner->Invalidate();
}

void EkControlInvalidatorThread::SetActive(bool active) {
    if (isActive.exchange(active) == active) return;
    if (active && !IsRunning()) Start();
    Wake();
}

int EkControlInvalidatorThread::Run() {
    constexpr int wakePeriod = 10, repaintPeriod = 50; // ms
    for (int time = 0; Sleep(isActive ? wakePeriod : -1); time += wakePeriod) {
        if (!isActive) continue;
        if (time >= repaintPeriod) {
            time = 0;
            EkSynchronizerGuard guard(GetInvalidators().lock);
            for (EkControlInvalidator* const invalidator : GetInvalidators().list) invalidator->Process();
        }
        if (EkEventProcessor::GetGlobal().HasPosts()) EkWindows::Get().GetSystem()->Wake();
    }
    return 0;
}
