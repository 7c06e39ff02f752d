/*
 * Coordinates the audio thread, the host and the editor around the actual processing. Most setters
 * of the format go through Request, which ignores settings that change nothing and otherwise stops
 * the blocks, takes all three locks and runs InitProcessing. Changes that the editor should show
 * are just marked where they happen. Tick collects the marks, fits the latency and brings models
 * up to date. The locks are taken in one order, reinitialisation, settings, processing, and new
 * code has to keep to it.
 */
#include "plugin/EkAudioPlugin.h"

#include "foundation/EkThread.h"
#include "io/EkStoreContext.h"
#include "plugin/AutomationAdapter.h"

using namespace std::chrono_literals;

// The audio thread never waits for a set-up: it tries the first lock. A set-up holds all three, so the second
// one is soon free for whoever has the first.
EkAudioPlugin::BlockScope::BlockScope(EkAudioPlugin& owner) noexcept
    : plugin(owner.reinitialisationLock.Acquire(0) == 0 ? &owner : nullptr) {
    if (plugin) plugin->processingLock.Acquire();
}

// A block that did not get the first lock holds neither of them, so there is nothing to give back.
EkAudioPlugin::BlockScope::~BlockScope() {
    if (!plugin) return;
    plugin->processingLock.Release();
    plugin->reinitialisationLock.Release();
}

EkAudioPlugin::InterruptionScope::InterruptionScope(EkAudioPlugin& owner) : plugin(owner) {
    // The gate is closed before the wait starts. The wait ends when it is shut, when no block has
    // come for a while, or when this very thread is the player, which would otherwise wait for
    // itself.
    plugin.gate.Close();
    // Hosts that do all on one thread play nothing meanwhile.
    const auto isPlaying = [&] { return !plugin.IsIdle() && plugin.player != std::this_thread::get_id(); };
    while (!plugin.gate.IsShut() && isPlaying()) SleepMilliseconds(1);
}

// The blocks are interrupted before any lock is taken. Scopes may nest, and the counter, changed
// while the locks are held, tells how deep.
EkAudioPlugin::ReinitialisationScope::ReinitialisationScope(EkAudioPlugin& owner)
    : plugin(owner), interruption(owner) {
    plugin.reinitialisationLock.Acquire();
    plugin.settingsLock.Acquire();
    plugin.processingLock.Acquire();
    ++plugin.reinitialisations;
}

EkAudioPlugin::ReinitialisationScope::~ReinitialisationScope() {
    // The counter is read while the locks still protect it. Blocks may come again once the locks
    // are free, and the editor and the host hear of it once for the whole nest, not for each
    // scope.
    const bool outermost = --plugin.reinitialisations == 0;
    plugin.processingLock.Release();
    plugin.settingsLock.Release();
    plugin.reinitialisationLock.Release();
    interruption.reset();
    if (!outermost) return;
    plugin.NeedUpdateEditor(EditorChange::Processing);
    plugin.UpdateLatency();
}

EkString EkAudioPlugin::GetNameWithoutBlanks() const {
    EkString text = name;
    text.RemoveBlanks();
    return text;
}

void EkAudioPlugin::SetSampleRate(double rate) {
    // Written this way the test also refuses a rate that is not a number. The rate is just noted
    // in requested; no set-up starts here, unlike in the setters that use Request.
    if (!(rate > 0 && rate <= highestRate)) return;
    EkSynchronizerGuard guard(settingsLock);
    requested.hostRate = rate;
}

void EkAudioPlugin::SetBlockSetup(int longestBlock, bool offline) {
    EkSynchronizerGuard guard(settingsLock);
    requested.longestBlock = std::clamp(longestBlock, 1, largestBlock);
    requested.offline = offline;
}

// The change runs twice, first on a copy to see whether it makes a difference and then on the real
// request, so it must have no side effects. Running it again, and not storing the copy, keeps what
// another thread has set in between. The settings lock is given up before the scope, which takes
// the reinitialisation lock first; holding it could leave two threads waiting for each other.
template <class Change> void EkAudioPlugin::Request(Change&& change) {
    {
        EkSynchronizerGuard guard(settingsLock);
        Format wanted = requested;
        change(wanted);
        if (wanted == requested) return;
    }
    ReinitialisationScope scope(*this);
    change(requested);
    InitProcessing();
}

void EkAudioPlugin::SetChannelCounts(int inputs, int outputs) {
    Request([&](Format& wanted) {
        wanted.requestedInputs = inputs;
        wanted.requestedOutputs = outputs;
    });
}

void EkAudioPlugin::SetUpsampling(int factor) {
    Request([&](Format& wanted) { wanted.factor = std::clamp(factor, 1, maximumFactor); });
}

void EkAudioPlugin::SetLinearPhaseUpsampling(bool on) {
    Request([&](Format& wanted) { wanted.linearPhase = on; });
}

void EkAudioPlugin::SetChannelMode(EkChannelMode mode) {
    Request([&](Format& wanted) { wanted.mode = mode; });
}

void EkAudioPlugin::SetSurroundChannels(const SurroundChannels& channels) {
    Request([&](Format& wanted) { wanted.surroundChannels = channels; });
}

void EkAudioPlugin::SetGainCompensation(bool on) {
    Request([&](Format& wanted) { wanted.gainCompensation = on; });
}

void EkAudioPlugin::MeasureGain(bool on, double window) {
    Request([&](Format& wanted) {
        wanted.gainMeasured = on;
        // When measuring is off the window goes back to its usual length, so switching off twice
        // with different windows counts as no change and causes no second set-up.
        wanted.gainWindow = on ? window : EkAGCProcessor::usualWindow;
    });
}

EkAudioPlugin::TransportInfo EkAudioPlugin::GetTransportInfo() const {
    if (!transportPlaying) return {tempo};
    return {tempo, songPosition, barStart, timeSignatureNumerator, timeSignatureDenominator};
}

void EkAudioPlugin::SendMIDIEvent(int time, const uint8_t* message) {
    if (hostAdapter) hostAdapter->GenerateMIDIEvent(time, message);
}

void EkAudioPlugin::SendAutomation(int index, double position) {
    if (hostAdapter) hostAdapter->SendAutomation(index, position);
}

// The host gets one begin for each held parameter; a second one for the same index is swallowed.
void EkAudioPlugin::BeginEdit(int index) {
    if (std::find(heldParameters.begin(), heldParameters.end(), index) != heldParameters.end()) return;
    heldParameters.push_back(index);
    if (hostAdapter) hostAdapter->BeginEdit(index);
}

void EkAudioPlugin::EndEdit(int index) {
    // An end without a begin removes nothing and is not passed on, so the host sees matching
    // pairs.
    if (std::erase(heldParameters, index) > 0 && hostAdapter) hostAdapter->EndEdit(index);
}

void EkAudioPlugin::EndAllEdits() {
    while (!heldParameters.empty()) EndEdit(heldParameters.back());
}

void EkAudioPlugin::SetEditorOpen(bool open) {
    editorOpen = open;
    // Whoever was still dragging a control cannot let go of it any more, so the host is told now.
    if (!open) EndAllEdits();
}

int EkAudioPlugin::GetTailSamples() const {
    constexpr int ofOversampling = 16384;
    const int samples = GetTail(), factor = presentFactor;
    // A tail of 96000 at factor 4 gives 24000 plus 16384, so 40384 samples. Zero and negative
    // tails are not divided.
    return (samples > 0 ? samples / factor : samples) + (factor > 1 ? ofOversampling : 0);
}

void EkAudioPlugin::UpdateLatency() {
    const int latency = totalLatency;
    // The exchange stores and compares in one step, so if two threads get here with the same new
    // latency, one of them reports it.
    if (reportedLatency.exchange(latency) != latency && hostAdapter) hostAdapter->ReportLatency();
}

// A latency that moves with a parameter is taken over when it has stood still for a moment, or after a
// second.
bool EkAudioPlugin::HasLatencyRested() {
    const int asked = GetLatency();
    if (asked == engineLatency) return latencyMoves = false;
    const auto now = Clock::now();
    // latencyMoved is the start of the movement, latencyAsked the last change within it. A value
    // that differs at every tick keeps renewing the second time, so the first one limits the wait.
    if (!latencyMoves) latencyMoved = now;
    if (!latencyMoves || asked != askedLatency) latencyAsked = now;
    latencyMoves = true;
    askedLatency = asked;
    return now - latencyAsked >= 100ms || now - latencyMoved >= 1s;
}

bool EkAudioPlugin::IsIdle() const {
    return Clock::now() - Clock::time_point(Clock::duration(lastBlock)) > 100ms;
}

// On a busy machine a block may rest for so long that the plug-in seems idle. Nobody waits for it then: that
// would make it wait in turn.
void EkAudioPlugin::ApplyChangesWhenIdle() {
    // Acquire gives 0 on success. After a failure the loop asks again whether the plug-in is idle,
    // and it leaves without applying anything once blocks are running.
    for (; IsIdle(); SleepMilliseconds(1)) {
        if (processingLock.Acquire(0) != 0) continue;
        EkSynchronizerGuard guard(processingLock);
        processingLock.Release(); // the guard has it now
        return ApplyPendingChanges();
    }
}

void EkAudioPlugin::NeedUpdateEditor(EditorChange what) {
    // One bit for each kind of change, so repeated marks melt into one until Tick takes them.
    editorChanges.fetch_or(1u << int(what), std::memory_order_release);
}

void EkAudioPlugin::NeedUpdateEditor(AutomationAdapter& adapter) {
    adapter.editorLags.store(true, std::memory_order_release);
}

void EkAudioPlugin::Tick() {
    ApplyChangesWhenIdle();
    bool fitted;
    {
        EkSynchronizerGuard guard(settingsLock); // what the latency depends on may just be set up anew
        // In the middle of a bounce the sound would shift, each time elsewhere.
        const bool isBouncing = format.offline && lastBlock != 0;
        // The order counts: the latency is fitted after it has rested, and neither is asked during
        // a bounce.
        fitted = !isBouncing && HasLatencyRested() && FitLatency();
    }
    if (fitted) UpdateLatency();
    {
        // The cheap read comes first, and the exchange is left for adapters that are marked. The
        // mark is cleared before UpdateModel runs, so a change that arrives meanwhile sets it
        // again for the next tick.
        EkSynchronizerGuard guard(settingsLock);
        for (const auto& adapter : adapters)
            if (adapter->modelLags.load(std::memory_order_relaxed) && adapter->modelLags.exchange(false))
                adapter->UpdateModel();
    }
    if (!editorLink) return;

    // The indexes are gathered under the lock and reported after it is free, so the editor can
    // take its time without holding up a set-up.
    std::vector<int> changed;
    {
        EkSynchronizerGuard guard(settingsLock);
        for (const auto& adapter : adapters)
            if (adapter->editorLags.load(std::memory_order_relaxed) && adapter->editorLags.exchange(false))
                changed.push_back(adapter->firstIndex);
    }
    for (const int index : changed) editorLink->Changed(EditorChange::Parameter, index);
    // Takes and clears all marks at once. A value of 6 has bits 1 and 2 set and reports Processing
    // and State; the loop ends when no higher bit is left.
    const uint32_t others = editorChanges.exchange(0, std::memory_order_acquire);
    for (int what = 0; others >> what; ++what)
        if (others >> what & 1) editorLink->Changed(EditorChange(what), -1);
    if (editorOpen) ProcessUpdate();
}

void EkAudioPlugin::Store(const EkStoreContext& context) {
    if (!context.saving) NeedUpdateEditor(EditorChange::State);
}

// False also when a window exists already, so a second call changes nothing.
bool EkAudioPlugin::CreateEditor() {
    EkSynchronizerGuard guard(settingsLock);
    if (!editorLink || editorLink->IsOpen() || !editorLink->Create()) return false;
    AttachEditors();
    return true;
}

void EkAudioPlugin::AttachEditors() {
    EkSynchronizerGuard guard(settingsLock);
    for (const auto& adapter : adapters) adapter->AttachEditor();
}

void EkAudioPlugin::PrepareEditorHolder() {
    EkSynchronizerGuard guard(settingsLock);
    if (editorLink) editorLink->Prepare(GetDefaultSize());
}

bool EkAudioPlugin::RecreateEditor() {
    EkSynchronizerGuard guard(settingsLock);
    if (!editorLink || !editorLink->IsOpen()) return CreateEditor();
    // Open edits end while the old contents still exist, and OnEditorDestroyed runs before they
    // are replaced.
    EndAllEdits();
    OnEditorDestroyed();
    try {
        if (!editorLink->Rebuild()) return false;
        AttachEditors();
        PrepareEditorHolder();
    } catch (...) {
        // A failure halfway leaves no half-built window behind; the caller still gets the
        // exception.
        editorLink->Destroy();
        throw;
    }
    return true;
}

void EkAudioPlugin::DestroyEditor() {
    EkSynchronizerGuard guard(settingsLock);
    if (!editorLink || !editorLink->IsOpen()) return;
    OnEditorDestroyed();
    editorLink->Destroy();
}

bool EkAudioPlugin::ChangeEditorSize(EkPoint size) {
    // The host is asked first. If it refuses, the editor keeps its size and both still agree.
    if (!hostAdapter || !editorLink || !hostAdapter->ChangeEditorSize(size)) return false;
    editorLink->SetSize(size);
    return true;
}
