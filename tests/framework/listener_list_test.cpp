/*
 * Checks the order in which listeners are called and what happens when they change the list, call
 * it again or destroy it in the middle of a call. Each listener adds its letter to a log and may
 * then run a reaction.
 */
#include "framework/base/listener_list.h"

#include <functional>
#include <memory>
#include <string>

#include <gtest/gtest.h>

using quor::ListenerList;
using quor::ListenerOrder;

namespace {

struct Listener {
    void changed(std::string& log) {
        log += name;
        // Calls a copy, because assigning to react would otherwise destroy the function that is
        // running.
        if (const auto reaction = react) reaction(); // it may replace itself
    }

    char name;
    std::function<void()> react = {};
};

class Listeners : public testing::Test {
  protected:
    template <class List>
    std::string call(List& list) {
        std::string log;
        list.call(&Listener::changed, log);
        return log;
    }

    Listener a{'a'}, b{'b'}, c{'c'};
    ListenerList<Listener> list;
};

} // namespace

TEST_F(Listeners, AreCalledInTheListsOrder) {
    ListenerList<Listener, ListenerOrder::NewestFirst> newestFirst;
    for (auto* listener : {&a, &b, &a, &c}) {
        list.add(listener);
        newestFirst.add(listener);
    }
    EXPECT_EQ(call(list), "abac");
    EXPECT_EQ(call(newestFirst), "caba");
    // Removes both entries of a, which was added twice.
    list.remove(&a);
    EXPECT_EQ(call(list), "bc");
    EXPECT_FALSE(list.contains(&a));
}

TEST_F(Listeners, MayLeaveAndComeWhileTheyAreCalled) {
    list.add(&a);
    list.add(&b);
    // The nested call still meets a and b. After it the outer call skips the removed b but reaches
    // c, which was added behind it: "ac".
    a.react = [&] {
        a.react = nullptr;
        EXPECT_EQ(call(list), "ab");
        list.remove(&a);
        list.remove(&b);
        list.add(&c);
    };
    EXPECT_EQ(call(list), "ac");
    EXPECT_EQ(call(list), "c");

    ListenerList<Listener, ListenerOrder::NewestFirst> newestFirst;
    newestFirst.add(&a);
    newestFirst.add(&b);
    // With the newest first, c lands ahead of the point the call has reached, so it has to wait
    // for the next one.
    b.react = [&] {
        newestFirst.remove(&b);
        newestFirst.add(&c);
    };
    EXPECT_EQ(call(newestFirst), "ba");
    EXPECT_EQ(call(newestFirst), "ca");
}

TEST_F(Listeners, MayDestroyTheList) {
    auto owned = std::make_unique<ListenerList<Listener>>();
    owned->add(&a);
    owned->add(&b);
    // The inner call destroys the list while the outer one is still running. Both must stop
    // without touching it, so b is never called.
    a.react = [&] {
        a.react = [&] { owned.reset(); };
        EXPECT_EQ(call(*owned), "a");
    };
    EXPECT_EQ(call(*owned), "a");
}
