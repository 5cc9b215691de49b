/*
 * Tests the tree of nodes that stands over the store: edits, undo, order, copies, searches,
 * removal, walks and titles. The random test relies on two independent checks after each step:
 * mirrorsStore compares the nodes with the store itself, and EventCopy compares them with a
 * picture that it has built from events alone. A node that falls out of step fails the first, a
 * missing event the second. Elsewhere a SetupUndoScope gathers the edits of a test into one step
 * of `history`.
 */
#include <functional>
#include <map>
#include <random>

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "framework/base/exception.h"
#include "setup/model/open_setup.h"
#include "setup/model/setup_group.h"
#include "setup/model/setup_item_walker.h"
#include "setup/model/setup_pages.h"
#include "setup/model/setup_undo_scope.h"
#include "setup/store/setup_item_adaptor.h"

using quor::RCPtr;
using testing::ElementsAre;
using testing::EndsWith;

namespace {

/// True if the nodes below an item match the items in its store, in the same order.
testing::AssertionResult mirrorsStore(const RCPtr<SetupItem>& item) {
    // Types without items aren't listed here, so a group that was made but never filled is not
    // looked at.
    for (const uint16_t tid : item->getTypeList()) {
        const RCPtr<SetupGroup> group = item->findGroup(tid);
        if (!group || group->count() != VM5_getItemCount(item->storeItem(), tid))
            return testing::AssertionFailure() << "other items of TID " << tid;
        for (uint32_t index = 0; index < group->count(); ++index) {
            const RCPtr<SetupItem> child = group->itemAt(index);
            // Compares the handles and not the contents, so two equal items in the wrong order are
            // noticed.
            if (child->storeItem() != Velmora5::getItemAt(item->storeItem(), tid, index))
                return testing::AssertionFailure() << "another item at " << tid << ":" << index;
            if (const auto below = mirrorsStore(child); !below) return below;
        }
    }
    return testing::AssertionSuccess();
}

/// A copy of the setup that is updated only from events.
class EventCopy final : public SetupNodeListener {
  public:
    // The only time that the whole tree is read; from then on the picture changes through
    // onNodeEvent.
    explicit EventCopy(const RCPtr<SetupItem>& root) { learn(root); }

    void onNodeEvent(const SetupNodeEvent& event) override {
        // An event concerns either an item or a group. For an item only the hash of its own values
        // is renewed, as its children are reported through their groups.
        if (const RCPtr<SetupItem> item = event.getItem())
            values[item] = VM5_getValuesHash(item->storeItem());
        const RCPtr<SetupGroup> group = event.getGroup();
        if (!group) return;
        children[group] = group->items();
        // An inserted item may bring a whole tree along, for instance after an undo, and the nodes
        // below it send no events of their own. So everything below the group is learned again.
        if (event.has(SetupNodeEvent::Inserted))
            for (const RCPtr<SetupItem>& child : group->items()) learn(child);
    }

    bool knows(const RCPtr<SetupItem>& item) const {
        // An item that no event has told of makes `at` throw, which fails the test as well.
        if (values.at(item) != VM5_getValuesHash(item->storeItem())) return false;
        for (uint32_t index = 0; index < item->groupCount(); ++index) {
            const RCPtr<SetupGroup> group = item->groupAt(index);
            const auto known = children.find(group);
            // A group that was never told of is fine while it is empty, because making a group
            // writes nothing and sends no event.
            if (known == children.end() ? group->count() > 0 : known->second != group->items()) return false;
            for (const RCPtr<SetupItem>& child : group->items())
                if (!knows(child)) return false;
        }
        return true;
    }

  private:
    void learn(const RCPtr<SetupItem>& item) {
        values[item] = VM5_getValuesHash(item->storeItem());
        for (uint32_t index = 0; index < item->groupCount(); ++index) {
            children[item->groupAt(index)] = item->groupAt(index)->items();
            for (const RCPtr<SetupItem>& child : item->groupAt(index)->items()) learn(child);
        }
    }

    // Entries of removed nodes stay in the maps. They are never asked for, since `knows` starts
    // from the living tree.
    std::map<RCPtr<SetupItem>, uint64_t> values;
    std::map<RCPtr<SetupGroup>, std::vector<RCPtr<SetupItem>>> children;
};

class SetupNodesTest : public testing::Test, protected OpenSetup {
  protected:
    /// Appends channels with these names.
    std::vector<RCPtr<SetupItem>> addChannels(const std::vector<std::string>& names) {
        const SetupUndoScope scope(*setup, "Add channels");
        for (const std::string& name : names) info->appendItem(TID_OUTPUT)->setUtf8(VID_NAME, name);
        // Returns all channels of the info item in their order, so the indexes match the names
        // only if there were none before.
        return info->getGroup(TID_OUTPUT)->items();
    }
    std::vector<std::string> channelNames() const {
        std::vector<std::string> names;
        for (const RCPtr<SetupItem>& channel : info->getGroup(TID_OUTPUT)->items())
            names.push_back(channel->getUtf8String(VID_NAME));
        return names;
    }
};

} // namespace

TEST_F(SetupNodesTest, RandomEditsStayKnownThroughUndoAndRedo) {
    EventCopy copy(setup->getRoot());
    setup->getRoot()->addListener(&copy);
    // The fixed seed gives the same random numbers in each run, so a failure can be repeated.
    std::mt19937 random(19);
    const auto below = [&](size_t count) { return static_cast<uint32_t>(random() % count); };
    const auto anyItem = [&] {
        RCPtr<SetupItem> item = info;
        // Goes one level deeper with a chance of three in four, and stops early at an item without
        // groups or at an empty group. It starts at the info item, so the root itself is never
        // edited.
        while (below(4) && item->groupCount()) {
            const RCPtr<SetupGroup> group = item->groupAt(below(item->groupCount()));
            if (!group->count()) break;
            item = group->itemAt(below(group->count()));
        }
        return item;
    };
    const uint16_t tids[] = {TID_OUTPUT, TID_GROUP, TID_REFERENCE};
    // The indexes are drawn without a look at the count, so edits that have nothing to act on are
    // tried too.
    const std::function<void()> edits[] = {
        [&] { anyItem()->appendItem(tids[below(3)])->insertValueT<uint16_t>(VID_IDNUM, below(100)); },
        [&] { anyItem()->insertItem(tids[below(3)], below(4)); },
        [&] { anyItem()->setUtf8(VID_NAME, std::to_string(below(5))); },
        [&] { anyItem()->setReference(1 + below(3), anyItem()); },
        [&] { anyItem()->deleteValue(VID_NAME); },
        [&] { anyItem()->moveTo(below(4)); },
        [&] { anyItem()->removeItemAt(tids[below(3)], below(4)); },
        [&] { anyItem()->deleteItems(tids[below(3)]); },
        [&] {
            const RCPtr<SetupItem> source = anyItem();
            // The info item is left out, since the copy would go below the item that is being
            // copied.
            if (source != info) info->appendCopyOf(*source);
        },
    };
    std::vector<uint64_t> hashes{VM5_getTreeHash(setup->getRoot()->storeItem())};
    for (int step = 0; step < 300; ++step) {
        const unsigned before = history.position();
        {
            const SetupUndoScope scope(*setup, "Edit");
            for (int edit = 0; edit < 3; ++edit) {
                // Caught inside the step, so the edits before and after the failed one still
                // belong to it and have to be mirrored.
                try {
                    edits[below(std::size(edits))]();
                } catch (const quor::Exception&) { // the referenced item has no name
                }
            }
        }
        if (history.position() > before) hashes.push_back(VM5_getTreeHash(setup->getRoot()->storeItem()));
        // An ASSERT, because each later step would fail as well; the number tells which step was
        // the first.
        ASSERT_TRUE(mirrorsStore(setup->getRoot())) << step;
        ASSERT_TRUE(copy.knows(setup->getRoot())) << step;
    }
    // Makes sure that the random edits have left something to compare.
    ASSERT_GT(info->itemCount(TID_OUTPUT), 0u);
    // Jumps over many steps at once, back and forth. The last position is read when the list is
    // made, before the first move, so it means the newest step.
    for (const unsigned position : {100u, 0u, 200u, 150u, history.position()}) {
        history.moveTo(position);
        ASSERT_TRUE(mirrorsStore(setup->getRoot())) << position;
        ASSERT_TRUE(copy.knows(setup->getRoot())) << position;
        // Whether the setup is modified follows from the position: back at 0 it counts as
        // unchanged, however many steps can be redone.
        EXPECT_EQ(setup->isModified(), position != 0);
    }
    // The copy is destroyed before the setup, so it must not stay registered.
    setup->getRoot()->removeListener(&copy);
}

TEST_F(SetupNodesTest, GroupsKeepTheOrderThatTheyAreGiven) {
    const auto channels = addChannels({"a", "b", "c", "d"});
    const SetupUndoScope scope(*setup, "Order");
    // The number is the place that the item has afterwards: "a" leaves 0, the others close up, and
    // it ends at 2.
    EXPECT_TRUE(channels[0]->moveTo(2));
    EXPECT_THAT(channelNames(), ElementsAre("b", "c", "a", "d"));
    // With four items 3 is the last place, so 4 is refused and nothing moves.
    EXPECT_FALSE(channels[0]->moveTo(4));
    info->insertItem(TID_OUTPUT, 1)->setUtf8(VID_NAME, "e");
    EXPECT_THAT(channelNames(), ElementsAre("b", "e", "c", "a", "d"));

    channels[0]->insertValueT<uint16_t>(VID_IDNUM, 0x8000);
    channels[2]->insertValueT<uint16_t>(VID_IDNUM, 0x7FFF);
    channels[3]->insertValueT<uint16_t>(VID_IDNUM, 1);
    // Items without a number count as 0xFFFF. So d (1), c (0x7FFF) and a (0x8000) come first, and
    // b and e follow in the order they had. That a comes after c shows that the numbers are
    // compared without a sign.
    info->getGroup(TID_OUTPUT)->sortByNumber(VID_IDNUM, 0xFFFF);
    EXPECT_THAT(channelNames(), ElementsAre("d", "c", "a", "b", "e"));
    EXPECT_TRUE(mirrorsStore(info));

    // Shortening drops items from the end. The second call finds the size already right and
    // returns false.
    EXPECT_TRUE(info->getGroup(TID_OUTPUT)->resize(2));
    EXPECT_THAT(channelNames(), ElementsAre("d", "c"));
    EXPECT_FALSE(info->getGroup(TID_OUTPUT)->resize(2));
}

TEST_F(SetupNodesTest, AllItemsOfAKindAreDeletedInOneStep) {
    addChannels({"a", "b", "c"});
    info->deleteItems(TID_OUTPUT);
    // Adding the channels was step 1. The deletion is step 2 without a scope around it, however
    // many items it takes away.
    EXPECT_EQ(history.position(), 2u);
    EXPECT_EQ(history.getText(quor::ModelIndex(2, 0)), "Delete item blocks (107)");
    history.undo();
    EXPECT_THAT(channelNames(), ElementsAre("a", "b", "c"));
}

TEST_F(SetupNodesTest, GroupsAreListedByTidAndMadeWithoutAWrite) {
    const RCPtr<SetupItem> item = info->appendItem(TID_OUTPUT);
    const uint64_t before = setup->getChangeCount();
    // findGroup only looks, while getGroup makes the group if there is none.
    EXPECT_FALSE(item->findGroup(TID_OUTPUT));
    // Asks in another order than the one expected below, so the list must be sorted by TID and not
    // by the time of making.
    for (const uint16_t tid : {TID_XREF, TID_GROUP, TID_OUTPUT}) item->getGroup(tid);
    EXPECT_EQ(item->groupAt(0)->getTid(), TID_OUTPUT);
    EXPECT_EQ(item->groupAt(1)->getTid(), TID_GROUP);
    EXPECT_EQ(item->groupAt(2)->getTid(), TID_XREF);
    // An empty group exists only as a node: it appears neither in the list of types nor in the
    // count of changes.
    EXPECT_TRUE(item->getTypeList().empty());
    EXPECT_EQ(setup->getChangeCount(), before);
}

TEST_F(SetupNodesTest, CopiesHoldAllThatTheirOriginalsHold) {
    const SetupUndoScope scope(*setup, "Copy");
    const RCPtr<SetupItem> original = info->appendItem(TID_OUTPUT);
    original->setString(VID_NAME, L"Öl °C");
    // A degree sign in Latin-1. The literal is in two parts because "\xB0C" would be read as a
    // single escape.
    original->setRawString(VID_UNITS,
                           "\xB0"
                           "C");
    // An empty text is still a value, and a copy must not drop it.
    original->setUtf8(VID_FORMAT, "");
    original->insertValueT<double>(VID_MAX, 0.1);
    // More bytes than a 16-bit size could express.
    original->insertData(std::string(100000, 'x'));
    original->appendItem(TID_GROUP)->appendItem(TID_GROUP)->setUtf8(VID_NAME, "deep");

    const RCPtr<SetupItem> copy = info->appendItem(TID_OUTPUT);
    copy->copyFrom(*original);
    EXPECT_TRUE(copy->isEqual(*original));
    EXPECT_TRUE(info->appendCopyOf(*original)->isEqual(*original));

    Velmora5::Session other;
    // Copies into another store, where nothing of the first one can be shared. The adaptor lets a
    // bare item of that store be compared with a node.
    original->copyInto(other.root());
    EXPECT_TRUE(original->isEqual(SetupItemAdaptor(Velmora5::getItemAt(other.root(), TID_OUTPUT, 0))));

    original->setUuid(quor::Uuid::create());
    const RCPtr<SetupItem> second = original->duplicate("Second");
    EXPECT_EQ(second->getString(VID_NAME), "Second");
    EXPECT_FALSE(second->getUuid() == original->getUuid());
    // isTreeEqual holds although the duplicate has its own name and UUID.
    EXPECT_TRUE(second->isTreeEqual(*original));
    // A group takes only items of its own type, so a TID_OUTPUT item can't be copied into
    // TID_GROUP.
    EXPECT_THROW(info->getGroup(TID_GROUP)->appendCopyOf(*original), quor::Exception);
}

TEST_F(SetupNodesTest, ItemsAreFoundByNumbersAndTexts) {
    const auto channels = addChannels({"a", "b"});
    const SetupUndoScope scope(*setup, "Find");
    channels[1]->insertValueT<uint16_t>(VID_IDNUM, 7);
    const RCPtr<SetupItem> deep = channels[0]->appendItem(TID_GROUP);
    deep->setUtf8(VID_NAME, "deep");
    EXPECT_EQ(info->findLocal<uint16_t>(TID_OUTPUT, VID_IDNUM, 7), channels[1]);
    // The type must have the width of the stored value. The number 7 would fit into 8 bits, but
    // the 16-bit value is refused all the same.
    EXPECT_THROW(info->findLocal<uint8_t>(TID_OUTPUT, VID_IDNUM, 7), quor::InternalException);
    EXPECT_EQ(info->findLocalUtf8(TID_OUTPUT, VID_NAME, "b"), channels[1]);
    // The local search looks only at the item's own children, while findUtf8 also finds the group
    // one level deeper.
    EXPECT_FALSE(info->findLocalUtf8(TID_GROUP, VID_NAME, "deep"));
    EXPECT_EQ(info->findUtf8(TID_GROUP, VID_NAME, "deep"), deep);
}

TEST_F(SetupNodesTest, ARemovedItemIsEmptyAndLeadsNowhere) {
    const auto channels = addChannels({"a"});
    const RCPtr<SetupItem> channel = channels[0];
    const SetupUndoScope scope(*setup, "Remove");
    const RCPtr<SetupItem> child = channel->appendItem(TID_GROUP);
    // Fetched while the channel still exists, to see below what becomes of a group whose item is
    // removed.
    const RCPtr<SetupGroup> children = channel->getGroup(TID_GROUP);
    info->removeItemAt(TID_OUTPUT, 0);
    // The child expires along with its parent. Simple reads then give empty results and setUtf8
    // gives false, while copying, comparing or appending throws. A second removal does nothing.
    for (const RCPtr<SetupItem>& item : {channel, child}) {
        EXPECT_FALSE(item->isValid());
        EXPECT_FALSE(item->getParent());
        EXPECT_FALSE(item->getGroup());
        EXPECT_EQ(item->indexInGroup(), -1);
        EXPECT_EQ(item->getUtf8String(VID_NAME), "");
        EXPECT_FALSE(item->setUtf8(VID_NAME, "b"));
        EXPECT_FALSE(item->getReference(1));
        EXPECT_EQ(item->getValueHash(VID_NAME), 0u);
        EXPECT_THROW(item->copyFrom(*info), quor::ObjectExpiredException);
        EXPECT_THROW(info->isEqual(*item), quor::ObjectExpiredException);
        EXPECT_THROW(item->appendItem(TID_GROUP), quor::ObjectExpiredException);
        EXPECT_THROW(item->getSetup(), quor::InternalException);
        EXPECT_TRUE(item->removeIfUnreferenced());
        item->remove();
    }
    // The TID is still known after the removal, unlike the values.
    EXPECT_EQ(channel->getTid(), TID_OUTPUT);
    EXPECT_THROW(children->append(), quor::ObjectExpiredException);
}

TEST(SetupTest, ItemsOutliveTheirSetupAsEmptyOnes) {
    // Declared outside the block, so that it is the last thing left when the setup and its store
    // are gone.
    RCPtr<SetupItem> item;
    {
        const OpenSetup open;
        item = open.info->appendItem(TID_OUTPUT);
        item->setUtf8(VID_NAME, "a");
    }
    EXPECT_FALSE(item->isValid());
    EXPECT_EQ(item->getUtf8String(VID_NAME), "");
}

TEST_F(SetupNodesTest, WalksVisitItemsBeforeTheirChildren) {
    // The tree is a > b > c and d > an item without a name, where b and the nameless one are of
    // TID_GROUP.
    const auto channels = addChannels({"a", "d"});
    const SetupUndoScope scope(*setup, "Walk");
    const RCPtr<SetupItem> group = channels[0]->appendItem(TID_GROUP);
    group->setUtf8(VID_NAME, "b");
    group->appendItem(TID_OUTPUT)->setUtf8(VID_NAME, "c");
    channels[1]->appendItem(TID_GROUP);
    const auto names = [&](const SetupItemWalker& walker) {
        std::string visited;
        walker.walk(info,
                    [&](const RCPtr<SetupItem>& item) { visited += item->getUtf8String(VID_NAME) + ','; });
        return visited;
    };
    // Only the end is compared, as the info item and whatever a new setup contains come before
    // "a". The last two commas are from d and its nameless child.
    EXPECT_THAT(names({}), EndsWith(",a,b,c,d,,"));
    EXPECT_EQ(names({.vid = VID_NAME}), "a,b,c,d,");
    // The filter decides what is visited, not where the walk goes: c is found although it lies
    // below b, which is left out.
    EXPECT_EQ(names({.tid = TID_OUTPUT}), "a,c,d,");
    EXPECT_EQ(names({.vid = VID_NAME, .maxDepth = 1}), "a,d,");
    // Depth 0 is the starting item alone, whose name is empty; depth 1 adds its children.
    EXPECT_EQ(names({.maxDepth = 0}), ",");
}

TEST_F(SetupNodesTest, ScreensAreCalledByTheirTitles) {
    const SetupUndoScope scope(*setup, "Name");
    const RCPtr<SetupItem> page = info->appendItem(TID_SCREEN_PAGES);
    const std::pair<uint16_t, const char*> unnamed[] = {
        {0, "All Screens"}, {3, "Screen 3"}, {5, "Screen 5"}, {253, "Splash Screen"}, {100, "Item"}};
    // All rows use the same page and overwrite its number. The last one leaves it at 100, on which
    // the title "100: Race" below depends.
    for (const auto& [number, title] : unnamed) {
        page->insertValueT<uint16_t>(VID_IDNUM, number);
        EXPECT_EQ(page->displayName(), title);
    }
    page->setUtf8(VID_NAME, "Race");
    EXPECT_EQ(page->displayName(), "100: Race");
    EXPECT_EQ(info->displayName(), "Item");
}

TEST_F(SetupNodesTest, ASetupKnowsItsEquipmentNotesAndMenu) {
    const SetupUndoScope scope(*setup, "Fill");
    // The TID_OUTPUT item lies beside the equipment, and must not be listed as a logger.
    for (const uint16_t tid : {TID_OUTPUT, EQUIP_XQ99, EQUIP_XQ1}) setup->getRoot()->appendItem(tid);
    EXPECT_THAT(setup->getLoggerTypeList(), ElementsAre(EQUIP_XQ99, EQUIP_XQ1));

    EXPECT_EQ(getNotes(*setup), "");
    setNotes(*setup, "Rain");
    EXPECT_EQ(getNotes(*setup), "Rain");

    EXPECT_FALSE(setup->getMenuChannelItem());
    const RCPtr<SetupItem> menu = info->appendItem(TID_MENU_SSR);
    menu->setUtf8(VID_NAME, "Menu");
    // This gauge refers to the menu as well, but under another reference number, and must not be
    // taken for the menu's channel.
    info->appendItem(TID_GAUGE)->setReference(1, menu);
    const auto channels = addChannels({"a"});
    channels[0]->setReference(RID_SENSOR, menu);
    EXPECT_EQ(setup->getMenuChannelItem(), channels[0]);
}
