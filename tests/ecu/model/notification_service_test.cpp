/*
 * Tests which receivers a change of ECU data reaches, in what order, and what happens when
 * receivers or the service vanish during a dispatch. Receivers append letters to the shared
 * `calls`. `callsFor` collects the receivers for some changed ranges, dispatches to them and hands
 * the letters over, so one string shows who was called, how often and in which order.
 */
#include "ecu/model/notification_service.h"

#include <gtest/gtest.h>

#include "ecu/model/table.h"
#include "ecu/model/test_definition.h"

using namespace quorcom;

namespace {

class Notifications : public testing::Test, protected TestDefinition {
  protected:
    /// Creates a receiver that adds its letter to `calls`, and then calls `more`.
    std::unique_ptr<NotificationReceiver> receiver(
        char letter, const DataRef& range, std::function<void()> more = [] {}) {
        auto made = std::make_unique<NotificationReceiver>([=, this] {
            calls += letter;
            more();
        });
        made->setService(service.get());
        made->watchRange(range);
        return made;
    }
    std::string callsFor(const std::vector<DataRef>& changes) {
        service->dispatch(service->collect(changes));
        return std::exchange(calls, {});
    }

    std::unique_ptr<NotificationService> service = std::make_unique<NotificationService>();
    std::string calls;
};

} // namespace

TEST_F(Notifications, ReachEachWatcherOnce) {
    const auto first = receiver('a', {0x1000, 4}), second = receiver('b', {0x1002, 4});
    first->watchRange({0x2000, 1});
    // The first ranges end at 0x1003 and 0x1005. All three changes touch the first receiver, yet
    // it is called once.
    EXPECT_EQ(callsFor({{0x2000}, {0x1003}, {0x1000, 2}}), "ab");
    EXPECT_EQ(callsFor({{0x1004}}), "b");
    EXPECT_EQ(callsFor({{0x1000, 1, 1}, {0x1006}, {0x1001, 0}}), "");
    first->unregister();
    EXPECT_EQ(callsFor({{0, 0x10000}}), "b");
    first->watchRange({0x1000, 1});
    EXPECT_EQ(callsFor({{0x2000}}) + callsFor({{0x1000}}), "a");
}

TEST_F(Notifications, KeepTheirTurnUntilOtherBytesAreWatched) {
    const auto first = receiver('a', {0x1000, 4}), second = receiver('b', {0x1000, 4});
    // Doubled and empty ranges add no bytes, so the receiver keeps its place before the second
    // one. The other bytes watched below put it behind: 0x1003 gives "ba".
    first->watchOnly({{0x1000, 4}, {0x1000, 0}, {0x1000, 4}});
    EXPECT_EQ(callsFor({{0x1000}}), "ab");
    first->watchOnly({{0x2000}, {0x1003}});
    EXPECT_EQ(callsFor({{0x1000}}) + callsFor({{0x2000}}) + callsFor({{0x1003}}), "baba");
    first->watchOnly({});
    EXPECT_EQ(callsFor({{0, 0x10000}}), "b");
}

TEST_F(Notifications, FollowDependenciesBehindUserScalarsAndInCircles) {
    Option &gain = addOption(TaggedNumber::UInt8), &unrelated = addOption(TaggedNumber::UInt8);
    addUserScalar("Scalar", 1).setSettings({.scale = {.constant = 1, .optionIndex = 0}});
    gain.setUserScalarIndex(0);
    Table& table = qin.add<Table>("Table", DataRef{0x2000, 2});
    // The axis refers to its own table, and the option to the scalar that depends on it, so
    // tracing dependencies has to end in spite of both circles.
    table.axis().setSettings(
        {.axisFlags = Axis::tableMode, .size = 8, .tableOrParameterIndex = 0, .userScalarIndex = 0});
    const auto watcher = receiver('a', {});
    watcher->watch(table);
    EXPECT_EQ(callsFor({{0x200F}}), "a");
    EXPECT_EQ(callsFor({gain.storage().dataRef}), "a");
    EXPECT_EQ(callsFor({unrelated.storage().dataRef, {0x2010}}), "");
}

TEST_F(Notifications, SkipWhoIsGoneMeanwhile) {
    std::unique_ptr<NotificationReceiver> first, second, third, fourth;
    first = receiver('a', {0x10}, [&] { service->dispatch(service->collect(std::vector<DataRef>{{0x20}})); });
    // Runs inside the nested dispatch of the first receiver, destroys its own receiver during the
    // call, and removes the third before its turn. The outer dispatch must then skip both.
    second = receiver('b', {0x20}, [&] {
        second.reset();
        third.reset();
    });
    third = receiver('c', {0x10, 0x20});
    fourth = receiver('d', {0x10}, [&] { service.reset(); });
    const auto last = receiver('e', {0x10});
    EXPECT_EQ(callsFor({{0x10}, {0x20}}), "abd");
}
