#include "framework/base/signal.h"

#include <functional>
#include <memory>
#include <optional>
#include <stdexcept>
#include <string>
#include <vector>

#include <gtest/gtest.h>

using quor::Signal;
using quor::SignalBlocker;
using quor::SignalConnection;

namespace {

class Receiver : public quor::GuardedObject {
  public:
    explicit Receiver(std::string& log, std::string name = "r") : log(log), name(std::move(name)) {}

    void none() { log += name; }
    int number(int value) const noexcept {
        log += std::to_string(value);
        return value;
    }
    void text(const std::string& value) { log += value; }
    void both(int value, std::string text) { log += std::to_string(value) + text; }

  private:
    std::string& log;
    const std::string name;
};

class Derived : public Receiver {
  public:
    using Receiver::Receiver;
};

class Signals : public testing::Test {
  protected:
    /// Returns a slot that adds its name to the log, and then calls `react`.
    auto named(char name, std::function<void()> react = {}) {
        return [this, name, react] {
            log += name;
            if (react) react();
        };
    }
    std::string emit(const Signal<>& emitted) {
        log.clear();
        emitted.emit();
        return log;
    }

    std::string log;
    Signal<> signal;
};

} // namespace

TEST_F(Signals, KnowWhetherAnybodyListens) {
    EXPECT_FALSE(signal.hasSlots());
    std::optional<Receiver> receiver(log);
    signal.connect(&*receiver, &Receiver::none);
    EXPECT_TRUE(signal.hasSlots());
    receiver.reset();
    EXPECT_FALSE(signal.hasSlots());
}

TEST_F(Signals, CallMembersWithAsManyArgumentsAsTheyTake) {
    const Signal<long long, const std::string&> changed;
    Derived receiver(log);
    changed.connect(&receiver, &Derived::none);
    changed.connect(&receiver, &Derived::number);
    changed.connect(&receiver, &Derived::both);
    changed.connect(&receiver, [&](short value) { log += "l" + std::to_string(value); });
    changed.connect([&](auto value, auto&) { log += "g" + std::to_string(value); });
    changed.connect(&receiver, &Derived::none);
    changed.emit((1LL << 32) + 5, "x");
    EXPECT_EQ(log, "r55xl5g4294967301r");
}

TEST_F(Signals, GiveEachSlotTheValueThatWasEmitted) {
    const Signal<std::vector<int>, bool&> chosen;
    bool isTaken = false;
    chosen.connect([&](std::vector<int> rows, bool& taken) {
        rows.clear();
        taken = true;
    });
    chosen.connect([&](const std::vector<int>& rows) { log = std::to_string(rows.size()); });
    chosen.emit({1, 2, 3}, isTaken);
    EXPECT_TRUE(isTaken);
    EXPECT_EQ(log, "3");
}

TEST_F(Signals, SkipReceiversThatAreGone) {
    std::optional<Receiver> first(std::in_place, log, "a"), second(std::in_place, log, "b"),
        third(std::in_place, log, "c");
    signal.connect(&*first, &Receiver::none);
    const auto kept = signal.connect(&*second, [&] {
        log += "b";
        third.reset();
    });
    signal.connect(&*third, &Receiver::none);
    signal.connect(named('d'));
    first.reset();
    EXPECT_EQ(emit(signal), "bd");
    second.reset();
    EXPECT_TRUE(kept.isConnected());
    EXPECT_EQ(emit(signal), "d");
    EXPECT_FALSE(kept.isConnected());
}

TEST_F(Signals, DisconnectByConnectionAndByReceiver) {
    Receiver receiver(log), other(log, "o");
    signal.connect(&receiver, &Receiver::none);
    signal.connect(&other, &Receiver::none);
    signal.connect(&receiver, &Receiver::none);
    auto kept = signal.connect(named('k'));
    signal.disconnect(&receiver);
    EXPECT_EQ(emit(signal), "ok");
    kept.disconnect();
    kept.disconnect();
    EXPECT_EQ(emit(signal), "o");
    {
        const Signal<> shortLived;
        kept = shortLived.connect(named('x'));
    }
    kept.disconnect();
    EXPECT_FALSE(kept.isConnected());
}

TEST_F(Signals, LetSlotsConnectAndDisconnectWhileEmitting) {
    SignalConnection self, next;
    auto held = std::make_shared<std::string>("held");
    const std::weak_ptr<std::string> watched = held;
    self = signal.connect([&, held = std::move(held)] {
        self.disconnect();
        next.disconnect();
        signal.connect(named('n', [&] { signal.connect(named('l')); }));
        log += *held; // a slot isn't destroyed before it returns
    });
    next = signal.connect(named('x'));
    EXPECT_EQ(emit(signal), "heldn");
    EXPECT_TRUE(watched.expired());
    EXPECT_EQ(emit(signal), "nll");
}

TEST_F(Signals, MayBeEmittedBySlots) {
    std::optional<Receiver> receiver(std::in_place, log);
    int depth = 0;
    signal.connect(named('a', [&] {
        if (++depth > 2) return;
        receiver.reset();
        signal.emit();
        log += '.';
    }));
    signal.connect(&*receiver, &Receiver::none);
    signal.connect(named('b'));
    EXPECT_EQ(emit(signal), "aaab.b.b");
}

TEST_F(Signals, MayBeDestroyedBySlots) {
    auto owned = std::make_unique<Signal<>>();
    owned->connect(named('a', [&] {
        if (log.size() < 3) {
            owned->emit();
        } else {
            owned.reset();
        }
    }));
    owned->connect(named('x'));
    EXPECT_EQ(emit(*owned), "aaa");
}

TEST_F(Signals, SurviveWhatASlotHoldsUsingThemAsItGoes) {
    const auto farewell = [&](char name) {
        return std::shared_ptr<void>(nullptr, [this, name](void*) {
            log += name;
            signal.connect(named('n'));
            signal.disconnect(nullptr);
        });
    };
    auto first = signal.connect([held = farewell('1')] {});
    auto second = signal.connect([held = farewell('2')] {});
    first.disconnect();
    signal.connect([&] { second.disconnect(); });
    EXPECT_EQ(log, "1");
    EXPECT_EQ(emit(signal), "n2");
    EXPECT_EQ(emit(signal), "nn");
}

TEST_F(Signals, StayUsableAfterASlotThrows) {
    const auto thrower = signal.connect(named('a', [] { throw std::runtime_error("slot"); }));
    signal.connect(named('b'));
    EXPECT_THROW(emit(signal), std::runtime_error);
    EXPECT_EQ(log, "a");
    thrower.disconnect();
    EXPECT_EQ(emit(signal), "b");
}

TEST_F(Signals, AreSilentWhileBlocked) {
    signal.connect(named('a'));
    std::optional<SignalBlocker> first(signal), second(signal);
    first.reset();
    EXPECT_EQ(emit(signal), "");
    second.reset();
    EXPECT_EQ(emit(signal), "a");
    auto owned = std::make_unique<Signal<>>();
    const SignalBlocker survivor(*owned);
    owned.reset();
}

TEST_F(Signals, ShareTheirSlotsWithTheirCopies) {
    Receiver receiver(log);
    signal.connect(&receiver, &Receiver::none);
    const SignalBlocker blocker(signal);
    const Signal<> copy = signal;
    signal.disconnect(&receiver);
    EXPECT_EQ(emit(copy), "r");
}
