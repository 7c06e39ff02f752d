#include "foundation/EkEvent.h"

#include <gtest/gtest.h>

#include <memory>
#include <thread>
#include <vector>

namespace {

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
    EXPECT_FALSE(a.Post({nullptr, 1}, processor));
    EXPECT_FALSE(processor.HasPosts());
    a.AddHandler(listener, &Listener::OnItem);
    b.AddHandler(listener, [&](EkOnItemParams<int>& p) { heard.push_back(-p.item); });
    a.Post({nullptr, 1}, processor);
    b.Post({nullptr, 2}, processor);
    a.Post({nullptr, 3}, processor);
    a.Post({nullptr, 4}, processor);
    a.CancelPosted(4, processor);
    EXPECT_TRUE(processor.HasPosts());
    processor.ProcessAll();
    EXPECT_EQ(heard, (Numbers{1, -2, 3}));
    a.Post({nullptr, 5}, processor);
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
            posted ? event.Post({nullptr, 1}, processor) : event.Fire({nullptr, 1});
            processor.ProcessAll();
        };
        heard.clear();
        auto event = std::make_unique<EkEvent<EkOnItemParams<int>>>();
        auto first = std::make_unique<Listener>(heard), second = std::make_unique<Listener>(heard);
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
        event->RemoveTarget(*first);
        event->AddHandler(*first, &Listener::OnItem);
        heard.clear();
        deliver(*event); // the second target's handlers come first and destroy the other target
        EXPECT_EQ(heard, (Numbers{1}));

        event->AddHandler(*second, [&] { event.reset(); });
        event->AddHandler(*second, &Listener::OnItem);
        heard.clear();
        deliver(*event);
        EXPECT_EQ(heard, (Numbers{1}));
    }
}
