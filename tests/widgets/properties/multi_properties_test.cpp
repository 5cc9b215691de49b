/*
 * Checks how MultiProperties merges property sets into one list and tree. The sets belong to small
 * objects on one shared document, and the tests compare the text of what is shown, the signals
 * sent and the numbers written back. A merged property has to follow its sets through refresh(),
 * and a shown one may outlive the set it came from.
 */
#include "widgets/properties/multi_properties.h"

#include <gtest/gtest.h>

#include "widgets/properties/integer_policies.h"
#include "widgets/properties/test_document.h"

using quor::String;

namespace {

TestDocument document;

/// An object with a property for each "category/name".
struct Object {
    explicit Object(std::initializer_list<const char*> places) {
        for (const String place : places) {
            const String category = place.BeforeFirst('/');
            const String name = place.AfterFirst('/');
            const auto info = std::make_shared<const PropInfo>(quor::PropertyDescription(name, name),
                                                               PropCategory{category, category, ""});
            // All properties of one object edit the same number, so a write through one of them
            // changes what the others read.
            set.addAccessorProperty(quor::variableAccessor(number), quor::BoundedIntPolicy(0, 99), info);
        }
    }

    // Stands before the set so that it is destroyed after the properties that refer to it.
    short number = 0;
    Properties set{&document};
};

} // namespace

TEST(MultiProperties, ShowWhatFitsTheSelection) {
    Object page{"page/colour"};
    Object needle{"layout/left", "data/start", "needle/width"};
    Object bar{"layout/left", "data/start", "bar/height"};
    Properties* const objects[] = {&needle.set, &bar.set};
    MultiProperties shown;
    int rebuilds = 0;
    shown.tree().rebuilt.connect([&] { ++rebuilds; });
    shown.showSelection(page.set, {});
    EXPECT_EQ("page/colour ", textOf(shown));
    shown.showSelection(page.set, {objects, 1});
    EXPECT_EQ(textOf(needle.set), textOf(shown));
    EXPECT_FALSE(shown.list().rows().front().property->isMulti());
    // With two objects only what both have is left: layout/left and data/start, but neither width
    // nor height.
    shown.showSelection(page.set, objects);
    EXPECT_EQ("layout/left data/start ", textOf(shown));
    // A group keeps the page's own property and adds those of the objects: data/start appears
    // once, and layout/left is left out.
    shown.showGroup(page.set, objects);
    EXPECT_EQ("page/colour data/start needle/width bar/height ", textOf(shown));
    EXPECT_EQ(4, rebuilds) << "forms read the tree on this signal";
}

TEST(MultiProperties, FollowTheConditionsOfManySetsWithoutTheirTrees) {
    Object needle{"data/start"};
    Object bar{"data/start"};
    Properties* const objects[] = {&needle.set, &bar.set};
    // Only bar has a condition. Its number starts at 0, so the merged property is disabled
    // although needle sets no limit.
    bar.set.list().rows().front().property->setEnabledWhen([&] { return bar.number > 0; });
    MultiProperties shown;
    shown.showSelection(needle.set, objects);
    const quor::RCPtr<quor::Property> merged = shown.list().rows().front().property;
    EXPECT_FALSE(merged->isEnabled());
    bar.number = 1;
    // Assigning the number sends no signal; the refresh makes the merged property see the new
    // state.
    bar.set.refresh();
    EXPECT_TRUE(merged->isEnabled());
    EXPECT_FALSE(needle.set.hasTree() || bar.set.hasTree()) << "trees take the longest to make";
}

TEST(MultiProperties, EditOtherSetsAndFollowThem) {
    MultiProperties shown;
    int changes = 0;
    shown.changed.connect([&] { ++changes; });
    {
        Object needle{"data/start"};
        shown.include(needle.set);
        shown.include(needle.set);
        EXPECT_EQ("data/start ", textOf(shown)) << "what stands there already isn't added again";
        shown.list().rows().front().property->setStringValue("7");
        EXPECT_EQ(7, needle.number);
        EXPECT_LT(0, changes);
        shown.clear();
        // Counting starts anew after clear(), which may send the signal itself.
        changes = 0;
        needle.set.refresh();
        EXPECT_EQ(0, changes) << "it is shown no longer";
        shown.include(needle.set);
    }
    const auto& property = shown.list().rows().front().property;
    EXPECT_TRUE(property->isExpired());
    // The number went with needle at the end of the block, so this write has no target. The test
    // asks only that it ends without an exception.
    property->setStringValue("8");
}
