/*
 * Pins down when and in what order events reach their handlers. Fire calls them at once, whereas
 * Post and PostFromAudio leave the parameters with a processor until ProcessAll runs. The tests
 * then destroy, add and nest handlers during a delivery, chain events, and post and deliver from
 * several threads. Most record what arrived in a vector, so a wrong order shows as well as a
 * missing call.
 */
#include "foundation/EkEvent.h"

#include <gtest/gtest.h>

#include "support/Allocations.h"

#include <array>
#include <atomic>
#include <memory>
#include <thread>
#include <vector>

namespace {

// Holds a reference to the test's vector, so several listeners can write to one record, and the
// vector must outlive them.
struct Listener : EkEventTarget {
    explicit Listener(std::vector<int>& heard) : heard(heard) {}
    void OnItem(const EkOnItemParams<int>& parameters) { heard.push_back(parameters.item); }
    std::vector<int>& heard;
};

using Numbers = std::vector<int>;

} // namespace

TEST(EkEvent, PostsArriveInOrderWithTheirOwnParameters) {
    Numbers heard;
    Listener listener(heard);
    EkEvent<EkOnItemParams<int>> a, b;
    EkEventProcessor processor;
    // Without a handler a post is refused and nothing is queued.
    EXPECT_FALSE(a.Post({nullptr, 1}, processor));
    EXPECT_FALSE(processor.HasPosts());
    a.AddHandler(listener, &Listener::OnItem);
    // The minus sign marks what came through b, so the result shows that posts of two events keep
    // their common order in one processor.
    b.AddHandler(listener, [&](EkOnItemParams<int>& p) { heard.push_back(-p.item); });
    a.Post({nullptr, 1}, processor);
    b.Post({nullptr, 2}, processor);
    a.Post({nullptr, 3}, processor);
    a.Post({nullptr, 4}, processor);
    // Takes back only the post carrying 4; the earlier 1 and 3 from the same event stay.
    a.CancelPosted(4, processor);
    EXPECT_TRUE(processor.HasPosts());
    processor.ProcessAll();
    EXPECT_EQ(heard, (Numbers{1, -2, 3}));
    a.Post({nullptr, 5}, processor);
    // Without arguments it withdraws what the event has waiting, so the 5 never arrives and the
    // count stays at 3.
    a.CancelPosted();
    processor.ProcessAll();
    EXPECT_EQ(heard.size(), 3u);
    EXPECT_TRUE(a.Fire({nullptr, 6}));
    EXPECT_EQ(heard.back(), 6);
}

TEST(EkEvent, HandlersMayDestroyWhateverTheyLike) {
    Numbers heard;
    EkEventProcessor processor;
    for (const bool posted : {false, true}) {
        const auto deliver = [&](EkEvent<EkOnItemParams<int>>& event) {
            // ProcessAll runs in both cases. After a Fire it finds nothing to do, and after a
            // handler has destroyed the event only the processor is used.
            posted ? event.Post({nullptr, 1}, processor) : event.Fire({nullptr, 1});
            processor.ProcessAll();
        };
        heard.clear();
        auto event = std::make_unique<EkEvent<EkOnItemParams<int>>>();
        auto first = std::make_unique<Listener>(heard), second = std::make_unique<Listener>(heard);
        // The handler destroys its own target while it runs. Delivery must still go on to the
        // second target, giving 10 and then 1.
        event->AddHandler(*first, [&] {
            heard.push_back(10);
            first.reset();
        });
        event->AddHandler(*second, &Listener::OnItem);
        deliver(*event);
        EXPECT_EQ(heard, (Numbers{10, 1}));

        first = std::make_unique<Listener>(heard);
        event->AddHandler(*first, &Listener::OnItem);
        event->AddHandler(*second, [&] { first.reset(); });
        // Removing and adding again puts the first target behind the second, so its call is still
        // outstanding when it is destroyed.
        event->RemoveTarget(*first);
        event->AddHandler(*first, &Listener::OnItem);
        heard.clear();
        deliver(*event); // the second target's handlers come first and destroy the other target
        EXPECT_EQ(heard, (Numbers{1}));

        // By now the second target has OnItem, the reset of `first`, which is already empty, this
        // handler and another OnItem. The event dies before the last one, so 1 is heard once and
        // not twice.
        event->AddHandler(*second, [&] { event.reset(); });
        event->AddHandler(*second, &Listener::OnItem);
        heard.clear();
        deliver(*event);
        EXPECT_EQ(heard, (Numbers{1}));
    }
}

TEST(EkEvent, HandlersAddedMeanwhileAreCalledOnlyWhenFired) {
    Numbers heard;
    Listener listener(heard);
    EkEventProcessor processor;
    EkEvent<EkOnItemParams<int>> event;
    // The posted 1 runs only this handler, which adds an OnItem that stays silent. When 2 is
    // fired, that OnItem hears it, and so does the one added during the firing: two entries.
    event.AddHandler(listener, [&] { event.AddHandler(listener, &Listener::OnItem); });
    event.Post({nullptr, 1}, processor);
    processor.ProcessAll();
    EXPECT_TRUE(heard.empty());
    event.Fire({nullptr, 2});
    EXPECT_EQ(heard, (Numbers{2, 2}));
}

// As a modal loop does that a handler runs.
TEST(EkEvent, HandlersMayDeliverTheNextPosts) {
    Numbers heard;
    Listener listener(heard);
    EkEventProcessor processor;
    EkEvent<EkOnItemParams<int>> event;
    event.AddHandler(listener, [&](EkOnItemParams<int>& parameters) {
        if (parameters.item == 1) {
            // The nested call delivers 2 and 3 while the handler for 1 is still running. The 4
            // posted afterwards waits for the outer ProcessAll, hence 2, 3, 1, 4.
            processor.ProcessAll();
            event.Post({nullptr, 4}, processor);
        }
        // The parameters must still hold this handler's own item after the nested deliveries.
        heard.push_back(parameters.item);
    });
    for (int i = 1; i <= 3; ++i) event.Post({nullptr, i}, processor);
    processor.ProcessAll();
    EXPECT_EQ(heard, (Numbers{2, 3, 1, 4}));
}

TEST(EkEvent, ChainsKeepTheTiming) {
    Numbers heard;
    EkEventProcessor processor;
    EkEvent<EkOnItemParams<int>> source;
    Listener listener(heard);
    {
        EkEvent<EkOnItemParams<int>> next;
        next.AddHandler(listener, &Listener::OnItem);
        // The link must not delay or hasten anything: a fired event is passed on at once, a posted
        // one when it is processed. Once `next` is destroyed the source has nobody left to reach,
        // and Fire returns false.
        source.AddEvent(next);
        source.Fire({nullptr, 1});
        EXPECT_EQ(heard, (Numbers{1}));
        source.Post({nullptr, 2}, processor);
        EXPECT_EQ(heard, (Numbers{1}));
        processor.ProcessAll();
        EXPECT_EQ(heard, (Numbers{1, 2}));
    }
    EXPECT_FALSE(source.Fire({nullptr, 3}));
}

TEST(EkEvent, AnEventWithAnItemMayPassOnThatItHappened) {
    EkEvent<EkOnItemParams<int>> chosen;
    EkEvent<EkOnNotifyParams> changed;
    EkEventTarget target;
    struct Sender : EkObject {
    } sender;
    const EkObject* heard = nullptr;
    changed.AddHandler(target, [&](EkOnNotifyParams& notice) { heard = notice.sender; });
    // The two parameter types differ. The sender is carried over, while the item 7 has no place in
    // the notice.
    chosen.AddEvent(changed);
    chosen.Fire({&sender, 7});
    EXPECT_EQ(heard, &sender);
}

TEST(EkEvent, ShortcutsMatchKeyAndModifiers) {
    constexpr uint8_t control = 0x10, shift = 0x40, leftButton = 1;
    Numbers heard;
    Listener listener(heard);
    EkEvent<EkOnKeyboardShortcutParams, EkKeyboardShortcut> shortcuts;
    const auto listen = [&](EkOnKeyboardShortcutParams& p) { heard.push_back(int(p.data[0])); };
    // Without `subset` an additional shift prevents the match, but a held mouse button does not.
    // The first Fire therefore reaches both handlers and the second only the one with `subset`.
    // Each handler gets back the data it was registered with.
    shortcuts.AddHandler(listener, listen, {.key = 'Z', .modifiers = control, .data = {1}});
    shortcuts.AddHandler(listener, listen, {.key = 'Z', .modifiers = control, .subset = true, .data = {2}});
    shortcuts.Fire({.key = 'Z', .modifiers = control | leftButton});
    shortcuts.Fire({.key = 'Z', .modifiers = control | shift});
    EXPECT_EQ(heard, (Numbers{1, 2, 2}));
    // Control is missing, so neither handler matches and the post is refused.
    EXPECT_FALSE(shortcuts.Post({.key = 'Z'}));
}

// Each of four threads posts both ways while this one delivers.
TEST(EkEvent, NothingIsLostBetweenThreads) {
    constexpr int threads = 4, posts = 20000;
    struct Counter : EkEventTarget {
        // Two slots for each thread: 0 to 3 count what came by PostFromAudio, 4 to 7 what came by
        // Post. Order is checked within a slot, not between the two ways. Handlers run only on the
        // delivering thread, so plain integers suffice.
        std::array<int, 2 * threads> next{};
        int disorder = 0;
    } counter;
    EkEventProcessor processor;
    EkEvent<EkOnNumbersParams> event;
    event.AddHandler(counter, [&](EkOnNumbersParams& p) {
        int& next = counter.next[size_t(p.numbers[0])];
        counter.disorder += p.numbers[1] != next;
        ++next;
    });
    std::atomic<int> running{threads};
    std::vector<std::thread> posters;
    for (int t = 0; t < threads; ++t)
        posters.emplace_back([&, t] {
            for (int i = 0; i < posts; ++i) {
                const long allocations = CountAllocations();
                // A full queue makes PostFromAudio return false, so the thread tries again until
                // the delivering thread has made room. Neither the refusals nor the success may
                // allocate.
                while (!event.PostFromAudio({.numbers = {double(t), double(i)}}, processor)) {
                }
                EXPECT_EQ(CountAllocations(), allocations);
                event.Post({.numbers = {double(threads + t), double(i)}}, processor);
            }
            // Counts down after the thread's last post. The delivering loop reads `running` before
            // HasPosts, so once it sees 0 no further post can slip in behind the check.
            --running;
        });
    while (running > 0 || processor.HasPosts()) processor.ProcessAll();
    for (std::thread& poster : posters) poster.join();
    EXPECT_EQ(counter.disorder, 0);
    for (const int count : counter.next) EXPECT_EQ(count, posts);
}

TEST(EkEvent, DiesWithWaitingPosts) {
    Numbers heard;
    Listener listener(heard);
    EkEventProcessor processor;
    auto event = std::make_unique<EkEvent<EkOnItemParams<int>>>();
    event->AddHandler(listener, &Listener::OnItem);
    // The queue takes 1024 posts and refuses the next. Destroying the event must then discard
    // these and the ordinary post, leaving the processor empty.
    for (int i = 0; i < 1024; ++i) EXPECT_TRUE(event->PostFromAudio({nullptr, i}, processor));
    EXPECT_FALSE(event->PostFromAudio({nullptr, 0}, processor));
    event->Post({nullptr, 1}, processor);
    event.reset();
    processor.ProcessAll();
    EXPECT_TRUE(heard.empty());
    EXPECT_FALSE(processor.HasPosts());
}

TEST(EkEvent, UnbindWaitsForAHandlerOnAnotherThread) {
    struct Slow : EkEventTarget {
        // Unbind has to run in the most derived destructor. Members are destroyed before the base
        // class, so a handler still running on the other thread would otherwise use `calls` after
        // it was freed.
        ~Slow() override { Unbind(); }
        std::unique_ptr<std::atomic<int>> calls = std::make_unique<std::atomic<int>>(0);
    };
    EkEvent<EkOnNotifyParams> event;
    std::atomic<bool> stop{false};
    std::thread delivering([&] {
        while (!stop) event.Fire({});
    });
    // Each target lives until it has been called at least once, then ends while the other thread
    // keeps firing. Many rounds let that end fall at different moments of a delivery.
    for (int i = 0; i < 300; ++i) {
        Slow target;
        event.AddHandler(target, [&] { ++*target.calls; });
        while (*target.calls == 0) std::this_thread::yield();
    }
    stop = true;
    delivering.join();
}
