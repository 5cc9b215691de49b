/*
 * Tests which texts and names items show, how they are found by them, and as which class a visitor
 * receives them. The name test changes calibration bytes below an option and expects both the
 * shown name and the lookup to follow at once.
 */
#include "ecu/model/qin_item.h"

#include <typeinfo>

#include <gtest/gtest.h>

#include "ecu/model/description.h"
#include "ecu/model/region.h"
#include "ecu/model/test_definition.h"

using namespace quorcom;

namespace {

class QinItems : public testing::Test, protected TestDefinition {};

} // namespace

TEST_F(QinItems, JoinTheirDescriptionWithASharedOne) {
    // Without `append` the shared text replaces the item's own. An empty part adds no line break.
    // If one part is marked as HTML, the plain one is escaped and its line breaks become tags.
    const struct {
        const char *own, *shared;
        bool append;
        const char* shown;
    } cases[] = {
        {"y", "x", false, "x"},
        {"", "x", true, "x"},
        {"y", "", true, "y"},
        {"y", "x", true, "y\nx"},
        {"a<\nb", "<!--html--><b>x</b>", true, "<!--html--><p>a&lt;<br/>b</p>\n<b>x</b>"},
        {"<!--html-->y", "<!--html-->x", true, "<!--html-->y\nx"},
        {"<!--html-->y", "a&\nb", true, "<!--html-->y<br>\na&amp;<br/>b"},
    };
    Option& item = qin.add<Option>();
    for (const auto& each : cases) {
        item.description = each.own;
        // From the second round on, the shared description of the round before has lost its owner
        // `shared`, and must no longer be shown.
        EXPECT_EQ(item.text(TextKind::Description, nullptr), each.own) << "no shared description is left";
        const auto shared = std::make_shared<Description>(Description{each.shared, each.append});
        item.setDescriptionSource(shared);
        EXPECT_EQ(item.text(TextKind::Description, nullptr), each.shown);
    }
}

TEST_F(QinItems, AreCalledAndFoundAsTheirOptionSays) {
    Option &choice = addOption(TaggedNumber::UInt8), &item = qin.add<Option>("Input 1");
    enumerate(choice, {{"-", 0}, {"Oil", 1}});
    item.setDynamicNameOption(choice.index());
    EXPECT_EQ(item.displayName(nullptr), "Input 1");
    EXPECT_EQ(qin.find<Option>("oil"), nullptr);
    calibration.put(0x1000, {1});
    EXPECT_EQ(item.displayName(nullptr), "Oil");
    EXPECT_EQ(qin.find<Option>("oil"), &item);
    EXPECT_EQ(qin.find<Option>("oil", {.caseSensitive = true}), nullptr);
    Option& second = qin.add<Option>("Input 2");
    second.setDynamicNameOption(choice.index());
    EXPECT_EQ(qin.find<Option>("Oil"), &item) << "the first item called Oil";
    calibration.put(0x1000, {0});
    EXPECT_EQ(qin.find<Option>("oil"), nullptr);
    EXPECT_EQ(qin.find<Option>("input 2"), &second);
    calibration.put(0x1000, {1});
    // The second item is now shown as "Oil" too, but its own name still leads to it.
    EXPECT_EQ(qin.find<Option>("input 2"), &second);
    qin.dynamicNames = false;
    EXPECT_EQ(item.displayName(nullptr), "Input 1");
    EXPECT_EQ(qin.find<Option>("oil"), nullptr);
}

TEST_F(QinItems, AreVisitedAsTheNearestClassThatIsKnown) {
    // Takes objects and items, but no particular class. An Option arrives as an object and a
    // Region as an item, while a visitor without targets ends in `std::bad_cast`.
    struct Sorter : quor::Visitor, quor::VTarget<EcuObject>, quor::VTarget<QinItem> {
        void visit(EcuObject& object) override { seen += "object " + object.typeName(); }
        void visit(QinItem& item) override { seen += ", item " + item.typeName(); }
        String seen;
    } sorter;
    qin.add<Option>().accept(sorter);
    qin.add<Region>().accept(sorter);
    EXPECT_EQ(sorter.seen, "object Option, item class quorcom::Region");
    quor::Visitor stranger;
    EXPECT_THROW(qin.add<Option>().accept(stranger), std::bad_cast);
}
