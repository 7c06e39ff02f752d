#pragma once

#include "foundation/EkEventProcessor.h"
#include "foundation/EkList.h"
#include "foundation/EkLock.h"
#include "foundation/EkObject.h"
#include "foundation/EkString.h"

#include <algorithm>
#include <cstring>
#include <functional>
#include <memory>
#include <type_traits>

// Objects tell each other what happened through typed events.
//
//     EkEvent<EkOnClickParams> OnClick;                    // a member of the sender
//     button.OnClick.AddHandler(*this, &Window::OnSave);   // Window derives from EkEventTarget
//     OnClick.Fire({this, x, y});                          // now, on this thread
//     OnClick.Post({this, x, y});                          // from any thread; delivered on the GUI thread
//     OnClick.PostFromAudio({this, x, y});                 // the same for audio threads: never waits
//
// Handlers run in the order in which they were added, with no lock held. They may destroy the event, their
// own target or any other, add and remove handlers, and drain the posted events again.

// The parameters of the system's events. All begin with the sender; `processor` is set by the delivery: null
// when the event was fired at once.
struct EkOnNotifyParams {
    EkObject* sender = nullptr;
    EkEventProcessor* processor = nullptr;
};

template <class Item> struct EkOnItemParams {
    EkObject* sender = nullptr;
    Item item{};
    EkEventProcessor* processor = nullptr;
};

// In window coordinates.
struct EkOnClickParams {
    EkObject* sender = nullptr;
    int x = 0, y = 0;
    EkEventProcessor* processor = nullptr;
};

struct EkOnStringParams {
    EkObject* sender = nullptr;
    EkString text;
    EkEventProcessor* processor = nullptr;
};

// What audio code has to tell, such as a MIDI channel and controller.
struct EkOnNumbersParams {
    EkObject* sender = nullptr;
    double numbers[4] = {};
    EkEventProcessor* processor = nullptr;
};

struct EkOnKeyboardShortcutParams {
    EkObject* sender = nullptr;
    int32_t key = 0;
    uint8_t modifiers = 0; // of the system event: bits 0-2 mouse buttons, 4 Ctrl, 5 Alt, 6 Shift
    uint8_t kind = 0;
    int x = 0, y = 0;
    intptr_t data[2] = {}; // of the shortcut that matched
    EkEventProcessor* processor = nullptr;
};

// What a handler may carry besides its target. `Accept` says whether it wants these parameters, and may add
// to them.
struct EkHandlerNoAdditionals {
    template <class Parameters> bool Accept(Parameters&) const { return true; }
};

struct EkKeyboardShortcut {
    int32_t key = 0;
    uint8_t modifiers = 0;
    bool subset = false; // further modifiers may be held
    uint8_t kind = 0;
    intptr_t data[2] = {};

    bool Accept(EkOnKeyboardShortcutParams& parameters) const {
        const int held = parameters.modifiers & 0xF8;
        if (parameters.kind != kind || parameters.key != key) return false;
        if ((subset ? held & modifiers : held) != modifiers) return false;
        std::copy(std::begin(data), std::end(data), parameters.data);
        return true;
    }
};

// Whoever handles events. Destroying it removes its handlers everywhere.
//
// A class whose handlers may run on another thread than the one that destroys it calls Unbind first in its
// own destructor: Unbind also waits for a handler that another thread is running. Hold no lock then.
class EkEventTarget : public EkObject {
  public:
    EkEventTarget() = default;
    EkEventTarget(const EkEventTarget&) = delete;
    EkEventTarget& operator=(const EkEventTarget&) = delete;
    ~EkEventTarget() override { Unbind(); }

    void Unbind();

  private:
    friend class EkEventState;
    EkList<EkEventState*> events; // those that call this target, each once; under the event lock
};

// The part of an event that its posts and deliveries share; it outlives the event as long as they need it.
class EkEventState {
  public:
    enum class Timing { Fired, Posted };

    void Hold() { holders.fetch_add(1, std::memory_order_relaxed); }
    void Drop() {
        if (holders.fetch_sub(1, std::memory_order_acq_rel) == 1) delete this;
    }

    // Calls all handlers; false when there were none. Those that are added meanwhile are called too when the
    // event was fired, but not when it was posted.
    bool Deliver(void* parameters, Timing timing);
    virtual void DeliverAudioRecord(const void* parameters, EkEventProcessor& processor) = 0;

    bool HasHandlers() const { return handlerCount.load(std::memory_order_acquire) > 0; }
    bool WantsEvent(const void* parameters) const;
    void CancelPosted() { cancellations.fetch_add(1, std::memory_order_relaxed); }
    uint32_t GetCancellations() const { return cancellations.load(std::memory_order_relaxed); }
    void RemoveTarget(EkEventTarget& target);
    // The event is gone: no handler is called any more.
    void Die();

    // Bound in place of a target by an event that passes this one on.
    EkEventTarget link;

  protected:
    struct Handler {
        EkEventTarget* target;
        std::function<void(void* parameters)> call;
        uint64_t number = 0; // in the order of adding
    };

    EkEventState() = default;
    virtual ~EkEventState() = default;
    void Add(std::shared_ptr<Handler> handler);
    virtual bool Accept(const Handler& handler, void* parameters) const = 0;
    virtual bool AcceptCopy(const Handler& handler, const void* parameters) const = 0;

  private:
    friend class EkEventTarget;
    class Delivery;

    std::shared_ptr<Handler> FindNext(uint64_t after, uint64_t last, void* parameters) const;

    EkList<std::shared_ptr<Handler>> handlers; // under the event lock
    uint64_t lastNumber = 0;
    std::atomic<int> holders{1}, handlerCount{0};
    std::atomic<uint32_t> cancellations{0};
};

template <class Parameters, class Additionals = EkHandlerNoAdditionals> class EkEvent {
  public:
    EkEvent() = default;
    EkEvent(const EkEvent&) = delete;
    EkEvent& operator=(const EkEvent&) = delete;
    ~EkEvent() {
        if (State* const old = state.load(std::memory_order_acquire)) {
            old->Die();
            old->Drop();
        }
    }

    // `call` is a member function of the target or any other callable; it takes the parameters or nothing. It
    // lives until the target or this event goes. A target may be bound several times.
    template <class Target, class Call>
    void AddHandler(Target& target, Call call, const Additionals& additionals = {}) {
        static_assert(std::is_base_of_v<EkEventTarget, Target>);
        GetState().Add(&target, additionals, [&target, call = std::move(call)](void* record) {
            [[maybe_unused]] Parameters& parameters = *static_cast<Parameters*>(record);
            if constexpr (std::is_invocable_v<const Call&, Target&, Parameters&>)
                std::invoke(call, target, parameters);
            else if constexpr (std::is_invocable_v<const Call&, Parameters&>)
                std::invoke(call, parameters);
            else if constexpr (std::is_invocable_v<const Call&, Target&>)
                std::invoke(call, target);
            else
                std::invoke(call);
        });
    }

    // Passes everything on to another event: at once when this one was fired, posted when it was posted. An
    // item travels as it is: whoever deletes it cancels the posts of both events.
    void AddEvent(EkEvent& other, const Additionals& additionals = {}) {
        State& next = other.GetState();
        GetState().Add(&next.link, additionals, [&next](void* record) {
            const Parameters& parameters = *static_cast<Parameters*>(record);
            parameters.processor ? Post(next, parameters, *parameters.processor) : Fire(next, parameters);
        });
    }

    // To a plain notification: it gets the sender alone.
    void
    AddEvent(EkEvent<EkOnNotifyParams>& other,
             const Additionals& additionals = {}) requires(!std::is_same_v<Parameters, EkOnNotifyParams>) {
        auto& next = other.GetState();
        GetState().Add(&next.link, additionals, [&next](void* record) {
            const Parameters& parameters = *static_cast<Parameters*>(record);
            const EkOnNotifyParams notice{parameters.sender};
            using Other = EkEvent<EkOnNotifyParams>;
            parameters.processor ? Other::Post(next, notice, *parameters.processor)
                                 : Other::Fire(next, notice);
        });
    }

    void RemoveTarget(EkEventTarget& target) {
        if (State* const known = Find()) known->RemoveTarget(target);
    }

    // False when there was no handler. Takes the event lock for moments: not for audio threads.
    bool Fire(const Parameters& parameters) {
        State* const known = Find();
        return known && Fire(*known, parameters);
    }

    // False when there is no handler, and nothing is queued then.
    bool Post(const Parameters& parameters, EkEventProcessor& processor = EkEventProcessor::GetGlobal()) {
        State* const known = Find();
        return known && Post(*known, parameters, processor);
    }

    // Neither allocates nor waits. False when there is no handler or too much waits already.
    bool PostFromAudio(const Parameters& parameters,
                       EkEventProcessor& processor = EkEventProcessor::GetGlobal()) {
        static_assert(std::is_trivially_copyable_v<Parameters>);
        static_assert(sizeof(Parameters) <= EkEventProcessor::largestAudioRecord);
        State* const known = Find();
        return known && known->HasHandlers() &&
               processor.AddFromAudio(*known, &parameters, sizeof parameters);
    }

    // Whether a handler would be called for these parameters.
    bool WantsEvent(const Parameters& parameters) const {
        State* const known = Find();
        return known && known->WantsEvent(&parameters);
    }

    // What was posted until now is not delivered.
    void CancelPosted() {
        if (State* const known = Find()) known->CancelPosted();
    }
    // Drops the posts that carry this item, which is about to go. Not for posts of audio threads.
    template <class Item>
    void CancelPosted(const Item& item, EkEventProcessor& processor = EkEventProcessor::GetGlobal()) {
        if (State* const known = Find())
            processor.Remove([&](EkPost& post) {
                return &post.event == known && static_cast<Parameters*>(post.GetParameters())->item == item;
            });
    }

  private:
    template <class, class> friend class EkEvent;

    class State final : public EkEventState {
      public:
        void Add(EkEventTarget* target, const Additionals& additionals, std::function<void(void*)> call) {
            auto handler = std::make_shared<Extended>();
            handler->target = target;
            handler->call = std::move(call);
            handler->additionals = additionals;
            EkEventState::Add(std::move(handler));
        }
        void DeliverAudioRecord(const void* record, EkEventProcessor& processor) override {
            if constexpr (std::is_trivially_copyable_v<Parameters>) {
                Parameters parameters;
                std::memcpy(static_cast<void*>(&parameters), record, sizeof parameters);
                parameters.processor = &processor;
                Deliver(&parameters, Timing::Posted);
            }
        }

      private:
        struct Extended : Handler {
            Additionals additionals;
        };
        bool Accept(const Handler& handler, void* parameters) const override {
            return static_cast<const Extended&>(handler).additionals.Accept(
                *static_cast<Parameters*>(parameters));
        }
        bool AcceptCopy(const Handler& handler, const void* parameters) const override {
            Parameters copy = *static_cast<const Parameters*>(parameters);
            return Accept(handler, &copy);
        }
    };

    struct PostOfThis final : EkPost {
        PostOfThis(State& event, const Parameters& parameters) : EkPost(event), parameters(parameters) {}
        void* GetParameters() override { return &parameters; }
        Parameters parameters;
    };

    static bool Fire(State& event, Parameters parameters) {
        if (!event.HasHandlers()) return false;
        parameters.processor = nullptr;
        return event.Deliver(&parameters, EkEventState::Timing::Fired);
    }

    static bool Post(State& event, const Parameters& parameters, EkEventProcessor& processor) {
        // Without additionals every handler wants it.
        if (std::is_empty_v<Additionals> ? !event.HasHandlers() : !event.WantsEvent(&parameters))
            return false;
        auto* const post = new PostOfThis(event, parameters);
        post->parameters.processor = &processor;
        processor.Add(post);
        return true;
    }

    State* Find() const { return state.load(std::memory_order_acquire); }

    // Most events never get a handler, so the state is made for the first one.
    State& GetState() {
        State* known = Find();
        if (known) return *known;
        State* const fresh = new State;
        if (state.compare_exchange_strong(known, fresh, std::memory_order_acq_rel)) return *fresh;
        fresh->Drop();
        return *known;
    }

    std::atomic<State*> state{nullptr};
};

// A list of handlers that is only ever fired.
template <class Parameters, class Additionals = EkHandlerNoAdditionals> using EkCallback =
    EkEvent<Parameters, Additionals>;

// One change event for objects that have nothing else to tell.
class EkNotifier {
  public:
    EkEvent<EkOnNotifyParams> OnChange;
};
