/*
 * Checks pointers that read null once their object is gone, and the counted kind that also deletes
 * it. Both rest on a guard word that outlives the object while pointers still refer to it. The
 * tests cover copies, a full counter, threads racing with the object's death and owners whose
 * object was deleted by hand.
 */
#include "framework/base/guarded_object.h"

#include <memory>
#include <thread>
#include <vector>

#include <gtest/gtest.h>

using quor::GuardedPtr;
using quor::RefCountedGuardedPtr;

namespace {

class Target : public quor::GuardedObject {
  public:
    // Opens the guard word to the tests, which read the count and set it close to its limit.
    GuardWord& word() const { return *guardWord(); }
    int value = 7;
};

class Shared : public quor::RefCountedGuardedObject {
  public:
    explicit Shared(int& deaths) : deaths(deaths) {}
    ~Shared() override {
        ++deaths;
        // Taking and dropping an owner during destruction must not delete the object again; deaths
        // would then count twice.
        RefCountedGuardedPtr<Shared>(this).reset();
    }

  private:
    int& deaths;
};

} // namespace

TEST(GuardedPtr, ReadsNullOnceTheObjectIsGone) {
    auto target = std::make_unique<Target>();
    GuardedPtr<Target> first = target.get();
    // The conversion to a const base shares the guard, so this pointer must expire together with
    // the others.
    const GuardedPtr<const quor::GuardedObject> second = first;
    GuardedPtr<Target> moved = std::move(first);
    EXPECT_EQ(moved->value, 7);
    EXPECT_EQ(second, target.get());
    EXPECT_FALSE(first);
    target.reset();
    EXPECT_FALSE(moved);
    EXPECT_EQ(second, nullptr);
    EXPECT_EQ(GuardedPtr<Target>(moved), nullptr);
}

TEST(GuardedPtr, DoesNotFollowACopyOfTheObject) {
    auto target = std::make_unique<Target>();
    const GuardedPtr<Target> pointer = target.get();
    // Neither copying nor assigning an object may carry its guard along. The pointer expires with
    // the original although the copy lives on.
    Target copy = *target;
    copy = *target;
    target.reset();
    EXPECT_FALSE(pointer);
    EXPECT_EQ(GuardedPtr<Target>(&copy), &copy);
}

TEST(GuardedPtr, CountsAsManyAsTheWordHolds) {
    Target target;
    const GuardedPtr<Target> first = &target;
    // The top bit marks a living object and the rest counts pointers, so this value leaves room
    // for exactly one more.
    target.word() = 0xfffffffe;
    {
        const GuardedPtr<Target> last = first;
        EXPECT_THROW(GuardedPtr<Target>{first}, quor::EBadGuardedPtr);
        EXPECT_THROW(GuardedPtr<Target>{&target}, quor::EBadGuardedPtr);
        EXPECT_EQ(last, &target);
    }
    // The refused pointers must have left no trace in the count.
    EXPECT_EQ(target.word(), 0xfffffffe);
    // Restores the true state, one pointer to a living object, so that the destructors count down
    // correctly.
    target.word() = 0x80000001;
}

TEST(GuardedPtr, IsTakenAndDroppedOnAnyThreadWhileTheObjectDies) {
    for (int round = 0; round < 200; ++round) {
        auto target = std::make_unique<Target>();
        std::vector<GuardedPtr<Target>> first(4);
        std::vector<std::thread> threads;
        // Four threads ask for the first pointer at once and must agree on one guard word, which
        // then reads 0x80000000 + 4.
        for (auto& pointer : first) threads.emplace_back([&] { pointer = target.get(); });
        for (auto& thread : threads) thread.join();
        EXPECT_EQ(target->word(), 0x80000004);

        threads.clear();
        for (auto& pointer : first) {
            threads.emplace_back([pointer = std::move(pointer)] {
                for (int copies = 0; copies < 100; ++copies) GuardedPtr<Target>{pointer}.get();
            });
        }
        // The object dies while the threads still copy their pointers. They never dereference the
        // result, since it may turn null at any moment.
        target.reset();
        for (auto& thread : threads) thread.join();
    }
}

TEST(RefCountedGuardedPtr, DeletesTheObjectWithItsLastOwner) {
    int deaths = 0;
    RefCountedGuardedPtr<Shared> owner = new Shared(deaths);
    const GuardedPtr<Shared> watcher = owner;
    RefCountedGuardedPtr<quor::RefCountedGuardedObject> second = owner;
    // The temporary copy keeps the object alive while the assignment drops the old reference.
    owner = RefCountedGuardedPtr<Shared>(owner);
    owner.reset();
    EXPECT_EQ(deaths, 0);
    EXPECT_TRUE(watcher);
    second = nullptr;
    EXPECT_EQ(deaths, 1);
    EXPECT_FALSE(watcher);
}

TEST(RefCountedGuardedPtr, LeavesAnObjectAloneThatItsOwnerDestroyed) {
    int deaths = 0;
    auto* object = new Shared(deaths);
    RefCountedGuardedPtr<Shared> owner = new Shared(deaths);
    {
        const RefCountedGuardedPtr<Shared> holder = object;
        // Drops the only owner of the second object, which is the first death. Deleting the other
        // by hand is the second, and the expired owners must add none.
        owner = holder;
        EXPECT_EQ(deaths, 1);
        delete object;
        EXPECT_FALSE(holder);
        EXPECT_EQ(holder, owner);
    }
    owner.reset();
    EXPECT_EQ(deaths, 2);
}
