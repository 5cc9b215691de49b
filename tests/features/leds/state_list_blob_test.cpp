/*
 * Checks that the states of one item can be saved to a single binary value and merged into another
 * item, where states and references with matching numbers are reused. The helpers fill source and
 * target, saveStatesToBlob makes the value, and mergeStatesFromBlob applies it. The tests then
 * compare names, item identity and the number of writes. A value that is refused must leave the
 * target as it was.
 */
#include "features/leds/state_list_blob.h"

#include <gtest/gtest.h>

#include "setup/store/ids.h"
#include "setup/store/plain_node.h"
#include "setup/store/session.h"
#include "setup/store/setup_item_adaptor.h"
#include "setup/store/velmora_error.h"

using Velmora5::ItemHandle;

namespace {

/// Two items with states. The second one is accessed like an item of an open setup.
class StateListBlob : public testing::Test {
  protected:
    Velmora5::Session session;
    SetupItemAdaptor source = Velmora5::appendItem(session.root(), TID_LED_RULE);
    SetupItemAdaptor target = new PlainNode(Velmora5::appendItem(session.root(), TID_LED_RULE));

    // Number 0 leaves VID_IDNUM out, which gives a state without a number.
    static SetupItemAdaptor addState(SetupItemAdaptor& item, uint16_t number, const char* name) {
        SetupItemAdaptor state = item.appendItem(TID_STATE);
        if (number) state.insertValueT<uint16_t>(VID_IDNUM, number);
        state.setUtf8(VID_NAME, name);
        return state;
    }

    static SetupItemAdaptor addReference(SetupItemAdaptor& state, uint16_t number, const char* name) {
        SetupItemAdaptor reference = state.appendItem(TID_REFERENCE);
        reference.insertValueT<uint16_t>(VID_RID, number);
        reference.setUtf8(VID_NAME, name);
        return reference;
    }

    std::string names(const SetupItemAdaptor& item, uint16_t tid) const {
        std::string all;
        for (const SetupItemAdaptor child : item.childRange(tid)) all += child.getUtf8String(VID_NAME) + " ";
        return all;
    }
};

} // namespace

TEST_F(StateListBlob, MergesByNumberAndKeepsWhatIsThere) {
    SetupItemAdaptor on = addState(source, 1, "on");
    addReference(on, RID_INPUT, "rpm");
    addReference(on, RID_SENSOR, "new");
    addState(source, 3, "flash");

    addState(target, 2, "gone");
    SetupItemAdaptor kept = addState(target, 1, "old");
    kept.insertValueT<double>(VID_MAX, 1);
    const ItemHandle input = addReference(kept, RID_INPUT, "speed").storeItem();
    addReference(kept, RID_PAGE_SELECT, "gone");

    // State 1 is in both lists, so it stays the same item and moves to the front. State 2 is
    // dropped and state 3 is added, which turns "gone old" into "on flash".
    mergeStatesFromBlob(target, saveStatesToBlob(source));
    EXPECT_EQ(names(target, TID_STATE), "on flash ");
    EXPECT_EQ(target.getItem(TID_STATE, 0).storeItem(), kept.storeItem());
    // VID_MAX was set in the target alone, so the merge has to remove it from the kept state.
    EXPECT_FALSE(kept.hasValue(VID_MAX));
    EXPECT_EQ(names(kept, TID_REFERENCE), "rpm new ");
    EXPECT_EQ(kept.getItem(TID_REFERENCE, 0).storeItem(), input);
}

TEST_F(StateListBlob, PuttingBackTheSameStatesWritesNothing) {
    for (const char* name : {"first", "second"}) { // neither has a number
        SetupItemAdaptor state = addState(target, 0, name);
        addReference(state, RID_INPUT, name);
        state.insertData(std::string_view("data"));
    }
    const quor::Variant blob = saveStatesToBlob(target);
    // The counter is reset after the states are built, so it counts the merge alone.
    PlainNode::writes = 0;
    mergeStatesFromBlob(target, blob);
    EXPECT_EQ(PlainNode::writes, 0);
    EXPECT_EQ(names(target, TID_STATE), "first second ");
}

TEST_F(StateListBlob, OnlyAnEmptyVariantEmptiesTheList) {
    addState(target, 1, "on");
    std::vector<char> damaged = *saveStatesToBlob(target).bytes();
    damaged.resize(damaged.size() / 2);
    EXPECT_THROW(mergeStatesFromBlob(target, damaged), VelmoraError);
    EXPECT_THROW(mergeStatesFromBlob(target, std::vector<char>()), VelmoraError);
    EXPECT_THROW(mergeStatesFromBlob(target, 5), quor::VariantTypeException);
    // The three refused values threw before the list was touched.
    EXPECT_EQ(names(target, TID_STATE), "on ");
    mergeStatesFromBlob(target, {});
    EXPECT_EQ(names(target, TID_STATE), "");
    // Even a list without states is saved as 25 bytes, so a value of zero bytes counts as damaged
    // and not as an empty list.
    EXPECT_EQ(saveStatesToBlob(target).bytes()->size(), 25u);
}
