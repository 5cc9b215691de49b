/*
 * Merges the property sets and trees of several objects and compares the outcome by the order of
 * its names. An Object builds a set from "category/name" texts, with accessors that write into its
 * own fields. The merger takes the sets with add, and fill puts the outcome into an empty
 * Properties or PropertyModel. An edit of a merged property then shows in the fields of the
 * objects behind it.
 */
#include "widgets/properties/property_merger.h"

#include <gtest/gtest.h>

#include "widgets/properties/integer_policies.h"
#include "widgets/properties/string_policies.h"
#include "widgets/properties/test_document.h"

using quor::PropertyDescription;
using quor::PropertyModel;
using quor::RCPtr;
using quor::String;

namespace {

TestDocument document;

/// An object with a property for each "category/name": a text if the name has a capital letter, or else a
/// number.
class Object {
  public:
    explicit Object(std::initializer_list<const char*> places) {
        for (const String place : places) {
            // The split is at the first slash, so "design/gauge/name" gives the category "design"
            // and the name "gauge/name".
            const String name = place.AfterFirst('/');
            const String category = place.BeforeFirst('/');
            const auto info = std::make_shared<const PropInfo>(
                PropertyDescription(name, name, "",
                                    name == "single" ? PropertyDescription::singleItemOnly : 0),
                PropCategory{category, category, ""});
            // The type depends on the name alone: "data/min" is a number and "data/Min" a text, so
            // the two stay apart in a merge.
            if (name != name.lower()) {
                set.addAccessorProperty(quor::variableAccessor(text), quor::StringPropertyPolicy(), info);
            } else {
                set.addAccessorProperty(quor::variableAccessor(number), quor::BoundedIntPolicy(0, 99), info);
            }
        }
    }

    short number = 0;
    String text;
    Properties set{&document};
};

// Follows next() from the root until it returns null; a heading comes right before what it holds,
// as in "scale: offset factor ".
String textOf(const PropertyModel& tree) {
    String text;
    for (const auto* node = tree.root()->next(); node; node = node->next())
        text += node->value->getName() + (node->value->isCategory() ? ": " : " ");
    return text;
}

} // namespace

TEST(PropertyMerger, KeepsWhatItsRuleSays) {
    using Rule = PropertyMerger::Rule;
    // Both objects have "layout/left", "design/gauge/name" and "data/start", but in a different
    // order, and the outcome follows the set that was added first. "design/single" is missing even
    // under keepAll, because its description has singleItemOnly and two sets are merged.
    const Object gauge{"design/gauge/name", "layout/left", "design/single", "data/start", "data/min"};
    const Object other{"layout/left", "design/gauge/name", "data/end", "data/Min", "data/start"};
    const struct {
        Rule rule;
        const char* merged;
    } cases[] = {
        {Rule::keepAll, "design/gauge/name layout/left data/start data/min data/end data/Min "},
        {Rule::keepShared, "design/gauge/name layout/left data/start "},
        {Rule::dropExcluded, "data/start data/min data/end data/Min "},
    };
    for (const auto& [rule, expected] : cases) {
        PropertyMerger merger(rule);
        merger.add(gauge.set);
        merger.add(other.set);
        Properties merged;
        merger.fill(merged);
        EXPECT_EQ(expected, textOf(merged));
    }
}

TEST(PropertyMerger, EditsTheWholeSelectionAndNotOnlyWhatIsLeftOfIt) {
    Object first{"data/start"};
    // Declared outside the block because it has to outlive the second object and the merger, and
    // must still reach the first object afterwards.
    Properties merged;
    {
        Object second{"data/start"};
        PropertyMerger merger(PropertyMerger::Rule::keepShared);
        merger.add(first.set);
        merger.add(second.set);
        merger.fill(merged);
        merged.list().rows().front().property->setStringValue("7");
        EXPECT_EQ(7, first.number);
        EXPECT_EQ(7, second.number);
    }
    merged.list().rows().front().property->setStringValue("8");
    EXPECT_EQ(8, first.number);
}

TEST(PropertyMerger, MergesTrees) {
    const Object first{"signal/name", "signal/value", "scale/offset"};
    const Object second{"can/id", "scale/offset", "scale/factor", "signal/Value"};
    short number = 0;
    PropertyModel withTop;
    const auto top = withTop.addProperty(quor::makeAccessorProperty(
        quor::variableAccessor(number), std::make_shared<const PropertyDescription>("top", "Top"),
        quor::BoundedIntPolicy(0, 9)));

    PropertyMerger merger(PropertyMerger::Rule::keepAll);
    merger.add(first.set.tree());
    merger.add(second.set.tree());
    merger.add(withTop);
    PropertyModel merged;
    merger.fill(merged);
    // The heading "signal" takes in the children of both trees, and "top" comes first although its
    // tree was added last.
    EXPECT_EQ("top signal: name value Value scale: offset factor can: id ", textOf(merged));
    EXPECT_EQ(top, merged.findProperty("top")) << "nobody else has it";
    EXPECT_TRUE(merged.findProperty("offset")->isMulti());
}

TEST(PropertyMerger, LeavesOutOneNameForTwoTypes) {
    short number = 0;
    String text;
    // One description serves a number and a text, so the type is what keeps the two from being
    // merged. Neither of them is kept, not even under keepAll.
    const auto description = std::make_shared<const PropertyDescription>("value", "Value");
    PropertyModel first;
    PropertyModel second;
    first.addProperty(quor::makeAccessorProperty(quor::variableAccessor(number), description,
                                                 quor::BoundedIntPolicy(0, 9)));
    second.addProperty(
        quor::makeAccessorProperty(quor::variableAccessor(text), description, quor::StringPropertyPolicy()));
    PropertyMerger merger(PropertyMerger::Rule::keepAll);
    merger.add(first);
    merger.add(second);
    PropertyModel merged;
    merger.fill(merged);
    EXPECT_EQ(0, merged.rowCount());
}
