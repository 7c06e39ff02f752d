#pragma once

#include <functional>
#include <memory>

// The gate of the module, and the calls to the host that are made outside of it.
//
// Windows, controls and the delivery of posted events belong to whoever holds the gate: one re-entrant lock
// for all instances, because a host may run one editor on its main thread and another on a thread of its own.
// It is the first in the order of locks. Code that holds a later one (re-initialisation, settings,
// processing, a window's) opens no door: it leaves a mark that the editor's tick reads.
//
// Every call of the host on an editor opens a door that names its instance:
//
//     open, close, size, keys    GuiDoor door(instance);
//     idle, run loop             GuiDoor door(instance, GuiDoor::Try);  if (!door) return;
//     the module's worker        GuiDoor door(GuiDoor::Try);            if (!door) come back later;
//
// Nothing calls the host from inside: it may wait there for its other thread, which waits for the gate. Leave
// the call with Afterwards. An instance's calls are made one at a time, in order, with nothing of ours held:
//
//     the instance                                    the call is made
//     has an open editor                              when its present or next door ends, on that thread
//     has none, or its VST 2.4 host has opened no     by the module's worker; only a call that belongs to the
//       door for half a second                          editor's thread, such as a resize, goes on waiting
//     has none, and a loop of the host serves it      on that loop
//     ends                                            not at all
//
// The host may end the instance during a call, so look afterwards whether it still lives.

// The gate itself. Modules that share windows share it, too.
struct GuiGate;
GuiGate& GetGuiGate();
// Null: the module's own again. Only while nobody uses either.
void SetGuiGate(GuiGate* other);

// One plug-in instance as the gate sees it. A member of what stands for the instance towards its host.
class GuiInstance {
  public:
    // Who may call the host while the editor is open: EditorThread only (VST 3), or AnyThread, so that the
    // worker helps out when the host has stopped idling (VST 2.4).
    enum class Callers { AnyThread, EditorThread };

    explicit GuiInstance(Callers callers);
    ~GuiInstance() { End(); }
    GuiInstance(const GuiInstance&) = delete;
    GuiInstance& operator=(const GuiInstance&) = delete;

    void SetEditorOpen(bool open);
    // A loop of the host calls MakeHostCallsOf for this instance from now on, and the worker doesn't.
    void SetServedByHost(bool served);
    // No more calls to the host from now on; waits for one that another thread is making. The first step of
    // the instance's end, before it takes the gate or any lock.
    void End();

    struct State;

  private:
    friend class GuiDoor;
    friend void Afterwards(GuiInstance&, std::function<void()>, Callers);
    friend void MakeHostCallsOf(GuiInstance&);
    const std::shared_ptr<State> state;
};

// Leaves a call to the host. From any thread but an audio thread, with any lock held. A call for EditorThread
// is never made by the worker.
void Afterwards(GuiInstance& instance, std::function<void()> call,
                GuiInstance::Callers callers = GuiInstance::Callers::AnyThread);

// The worker's part: makes the calls that no door will make. With no door open and no lock held.
void MakeWaitingHostCalls();
// The host's own loop. The instance may have ended afterwards.
void MakeHostCallsOf(GuiInstance& instance);

class GuiDoor {
  public:
    enum Waiting { Wait, Try };

    explicit GuiDoor(GuiInstance& instance, Waiting waiting = Wait);
    // For the module itself: names no instance, and is no sign that the host is alive.
    explicit GuiDoor(Waiting waiting);
    // The outermost door of a thread lets the gate go, then makes the calls that wait for its instance.
    ~GuiDoor();
    GuiDoor(const GuiDoor&) = delete;
    GuiDoor& operator=(const GuiDoor&) = delete;

    // False when it only tried and another thread holds the gate.
    explicit operator bool() const { return open; }

    // Whether this thread holds the gate: the question in place of "is this the GUI thread?".
    static bool IsHeld();
    // Whether no host has opened a door for half a second: then the worker delivers the posted events.
    static bool IsQuiet();

  private:
    friend class GuiPause;
    const std::shared_ptr<GuiInstance::State> instance;
    bool open;
};

// Lets go of the gate, all levels of it, while a modal loop waits, and first makes the waiting host calls.
// Another thread may enter meanwhile: hold no other lock. Without effect on a thread that does not hold the
// gate.
//
//     while (IsOpen()) {
//         { GuiPause pause; WaitForInput(); }
//         Pump();
//     }
class GuiPause {
  public:
    GuiPause();
    ~GuiPause();
    GuiPause(const GuiPause&) = delete;
    GuiPause& operator=(const GuiPause&) = delete;

  private:
    int levels = 0;
};
