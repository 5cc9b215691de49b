/*
 * Checks a set of properties as a list and as a tree, and how it deals with its document and the
 * objects behind it. Values are added with a policy and a description; the list keeps the order of
 * adding, while the tree puts them below headings for their categories. refresh() makes the set
 * read its values and conditions again, and handles to properties may outlive the set, which marks
 * them as expired.
 */
#include "widgets/properties/properties.h"

#include <gtest/gtest.h>

#include "widgets/properties/integer_policies.h"
#include "widgets/properties/test_document.h"

using quor::BoundedIntPolicy;
using quor::ModelIndex;
using quor::String;
using quor::ValueRole;

namespace {

// The label is the name in capitals, so "b" in "design" reads "B" below "DESIGN".
auto infoOf(const char* name, const char* category) {
    return std::make_shared<const PropInfo>(quor::PropertyDescription(name, String(name).upper()),
                                            PropCategory{String(category).upper(), category, ""});
}

// The properties refer to the values and the document, which stand before them so that they are
// destroyed later.
struct Example {
    TestDocument document;
    short values[3] = {10, 20, 30};
    Properties properties{&document};

    Example() {
        const char* const places[][2] = {{"b", "design"}, {"a", "layout"}, {"c", "design"}};
        for (int row = 0; row < 3; ++row)
            properties.addAccessorProperty(quor::variableAccessor(values[row]), BoundedIntPolicy(0, 100),
                                           infoOf(places[row][0], places[row][1]));
    }
};

} // namespace

TEST(Properties, StandInTheirOrderAndBelowTheirHeadings) {
    Example example;
    const auto& list = example.properties.list();
    ASSERT_EQ(3, list.rowCount());
    // The count is 1 although both column 0 with the label and column 1 with the value can be
    // read.
    EXPECT_EQ(1, list.columnCount());
    EXPECT_EQ("A", list.getText(ModelIndex(1, 0)));
    EXPECT_EQ("20", list.getText(ModelIndex(1, 1)));
    EXPECT_EQ("", list.getText(ModelIndex(1, 0), ValueRole::Description));

    const auto& tree = example.properties.tree();
    String texts;
    // Headings come in the order in which their categories first appear. The values were added as
    // b, a, c, so c moves up to b below "DESIGN", and "LAYOUT" follows with a.
    for (const auto* node = tree.root()->next(); node; node = node->next())
        texts += node->value->getLabel() + " ";
    EXPECT_EQ("DESIGN B C LAYOUT A ", texts);
}

TEST(Properties, EditTheirDocumentAndExpireWithTheSet) {
    auto example = std::make_unique<Example>();
    const quor::RCPtr<quor::Property> first = example->properties.list().rows().front().property;
    first->setStringValue("300");
    // The policy ends at 100, and the name of the undo step tells the value that was kept, not the
    // 300 that was entered.
    EXPECT_EQ(100, example->values[0]);
    EXPECT_EQ(std::vector<String>{"Set B to 100"}, example->document.steps);

    int changes = 0;
    first->changed.connect([&] { ++changes; });
    example->properties.refresh();
    EXPECT_EQ(1, changes);
    // Destroys the set while the handle is still held; the property stays usable enough to say
    // that it has expired.
    example.reset();
    EXPECT_TRUE(first->isExpired());
}

TEST(Properties, EvaluateEachConditionAFewTimesWhenAllAreReadAgain) {
    TestDocument document;
    Properties properties(&document);
    short values[100] = {};
    int evaluations = 0;
    for (short& value : values)
        properties
            .addAccessorProperty(quor::variableAccessor(value), BoundedIntPolicy(0, 9), infoOf("a", "b"))
            ->setEnabledWhen([&] { return ++evaluations > 0 && values[0] > 0; });
    values[0] = 1;
    // Set to zero before the tree is first asked for, so evaluations caused by that count towards
    // the limit too.
    evaluations = 0;
    int changes = 0;
    properties.tree().changed.connect([&] { ++changes; });
    properties.refresh();
    // Three evaluations for each of the 100 properties. Reading all conditions again for each
    // property would take 100 * 100 = 10000.
    EXPECT_LE(evaluations, 300);
    // The tree reports the whole refresh once, not once for each property.
    EXPECT_EQ(1, changes);
    EXPECT_TRUE(properties.list().rows().back().property->isEnabled());
}

TEST(Properties, AreShownWithoutAValueOnceTheirObjectIsGone) {
    class Lamp : public quor::GuardedObject {
      public:
        short getLevel() const { return 7; }
    };
    auto lamp = std::make_unique<Lamp>();
    Properties properties;
    const auto level = properties.addAccessorProperty(quor::objectAccessor(lamp.get(), &Lamp::getLevel),
                                                      BoundedIntPolicy(0, 9), infoOf("level", "lamp"));
    // The condition uses the lamp itself, so it must not be called after lamp.reset(), when the
    // pointer is null.
    level->setEnabledWhen([&lamp] { return lamp->getLevel() > 0; });
    const auto& tree = properties.tree();
    // Column 1 of the first row below the first heading, which is where the tree has the level's
    // value.
    const auto text = [&] { return tree.getText(tree.index(0, 1, tree.index(0, 0))); };
    EXPECT_EQ("7", text());
    lamp.reset();
    properties.refresh();
    properties.tree().updateStates();
    EXPECT_EQ("", text());
    EXPECT_EQ("", properties.list().getText(ModelIndex(0, 1)));
    // The row can still be asked for its state, though it has no value.
    EXPECT_NE(0, tree.getFlags(tree.index(0, 1, tree.index(0, 0))));
}

TEST(Properties, AreNotWrittenWithoutADocument) {
    short value = 1;
    Properties properties;
    const auto property = properties.addAccessorProperty(quor::variableAccessor(value),
                                                         BoundedIntPolicy(0, 9), infoOf("a", "b"));
    // A write needs a document. Without one it throws before the value is touched, while reading
    // works as usual.
    EXPECT_THROW(property->setStringValue("2"), quor::InternalException);
    EXPECT_EQ(1, value);
}
