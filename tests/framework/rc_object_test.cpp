/*
 * Exercises the counting pointer with both base classes by letting objects write their own end
 * into a log. The log shows that beforeDelete runs ahead of the destructor and that each runs
 * once.
 */
#include "framework/base/rc_object.h"

#include <string>
#include <unordered_set>

#include <gtest/gtest.h>

using quor::RCPtr;

namespace {

template <class Base>
class Logged : public Base {
  public:
    explicit Logged(std::string& log) : log(log) {}
    ~Logged() override {
        // Holding the dying object again raises its count and drops it back to zero, which must
        // not start a second deletion.
        RCPtr<Logged>(this).reset();
        log += "deleted ";
    }

  protected:
    void beforeDelete() override {
        RCPtr<Logged>(this).reset();
        log += "last ";
    }

  private:
    std::string& log;
};

template <class Base>
class RCPtrTo : public testing::Test {};

using Bases = testing::Types<quor::RCObject, quor::LocalRCObject>;
TYPED_TEST_SUITE(RCPtrTo, Bases);

} // namespace

TYPED_TEST(RCPtrTo, DeletesTheObjectOnceWithItsLastHolder) {
    std::string log;
    auto* object = new Logged<TypeParam>(log);
    RCPtr<Logged<TypeParam>> first = object;
    RCPtr<TypeParam> second = first;
    RCPtr<Logged<TypeParam>> third = object;
    // Three holders become two: the old reference of first is released and third is left empty.
    first = std::move(third);
    // as_const selects copy assignment, here from the pointer to itself, which must not release
    // the object.
    first = std::as_const(first);
    EXPECT_EQ(first, object);
    EXPECT_FALSE(third);
    first.reset();
    EXPECT_EQ(log, "");
    second = nullptr;
    EXPECT_EQ(log, "last deleted ");
}

TYPED_TEST(RCPtrTo, CountsACopiedObjectForItself) {
    std::string log;
    const RCPtr<Logged<TypeParam>> original = new Logged<TypeParam>(log);
    // The copy needs a count of its own; with the original's count taken over, reset would not
    // delete it.
    RCPtr<Logged<TypeParam>> copy = new Logged<TypeParam>(*original);
    log.clear();
    copy.reset();
    EXPECT_EQ(log, "last deleted ");
}

TEST(RCPtr, IsAKeyByTheObjectItself) {
    std::string log;
    const RCPtr<quor::RCObject> first = new Logged<quor::RCObject>(log);
    const RCPtr<quor::RCObject> second = new Logged<quor::RCObject>(log);
    const std::unordered_set<RCPtr<quor::RCObject>> keys{first, second, first, nullptr};
    EXPECT_EQ(keys.size(), 3u);
    EXPECT_TRUE(keys.contains(nullptr));
}
