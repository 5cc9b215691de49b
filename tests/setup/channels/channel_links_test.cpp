/*
 * Checks the links between channels and their sources: which links are refused, how chains are
 * followed, and what a removal takes along. Three unconnected channels serve as the starting
 * point, and each test ties them together in its own way. Links made through connect pass the
 * check for circles, while links set directly on the items skip it. The latter are used to build
 * the damaged setups on which the functions still have to come to an end.
 */
#include "setup/channels/channel_links.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "framework/base/exception.h"
#include "setup/channels/channel_setup.h"
#include "setup/channels/input_modifier_chain.h"

using quor::RCPtr;
using testing::ElementsAre;

namespace {

class ChannelLinksTest : public testing::Test, protected ChannelSetup {
  protected:
    RCPtr<SetupItem> addChannel(const char* name) { return add(ChannelKind::Scalar, name).item(); }
    // Throws if the link would close a circle. The number chooses the input, and the first is
    // taken if none is given.
    void connect(const RCPtr<SetupItem>& channel, const RCPtr<SetupItem>& source, uint16_t number = 1) {
        const SetupUndoScope scope(*setup, "Connect");
        setSourceItem(channel, number, source);
    }
    // The CAN value tells this source from a plain one, which the flags treat as predefined.
    RCPtr<SetupItem> addCanItem(const char* name) {
        const RCPtr<SetupItem> item = addItem(TID_SOURCE, name);
        const SetupUndoScope scope(*setup, "Receive");
        item->setInteger(VID_CAN_OUTPUT, 0x100);
        return item;
    }

    const RCPtr<SetupItem> oil = addChannel("Oil");
    const RCPtr<SetupItem> fuel = addChannel("Fuel");
    const RCPtr<SetupItem> air = addChannel("Air");
};

} // namespace

TEST_F(ChannelLinksTest, NoChannelIsComputedFromItself) {
    // Input 3 is used on purpose, as a circle may run through any input. Air reads Fuel and Fuel
    // reads Oil, so Oil may read neither Air nor itself.
    connect(fuel, oil, 3);
    connect(air, fuel);
    EXPECT_THROW(connect(oil, air), quor::Exception);
    EXPECT_THROW(connect(oil, oil), quor::Exception);
    // A refused link leaves the input as empty as it was.
    EXPECT_FALSE(oil->getReference(RID_INPUT));
}

TEST_F(ChannelLinksTest, CirclesInAFileComeToAnEnd) {
    {
        const SetupUndoScope scope(*setup, "Damage");
        // Set directly, because setSourceItem would refuse the second link.
        oil->setReference(RID_INPUT, fuel);
        fuel->setReference(RID_INPUT, oil);
        for (const RCPtr<SetupItem>& item : {oil, fuel}) {
            item->setInteger(VID_AUTO, 1);
            item->setInteger(VID_NJ_MOD_TYPE, 1);
        }
        // Air stands outside the circle but leads into it, so walks that start here never get back
        // to their starting point. Comparing with the start alone would not end them.
        air->setReference(RID_INPUT, oil);
    }
    // The chain finds no source behind the circle, yet the search for the root still has to return
    // some item.
    EXPECT_FALSE(InputModifierChain(air, RID_INPUT).source());
    EXPECT_TRUE(getRootSourceItem(air));
    EXPECT_EQ(oil->getChannel()->baseChannel(), nullptr);
    EXPECT_EQ(air->getChannel()->unifiedChannel()->displayUnits(), quor::units::UnitID());
    // Oil, Fuel and Air, each counted once although the circle leads back to Oil.
    EXPECT_EQ(withDependants(std::vector{oil}).size(), 3u);
    removeChannelItem(*air);
    EXPECT_FALSE(air->isValid());
}

TEST_F(ChannelLinksTest, TransparentChannelsInACircleHaveNoUnits) {
    const SetupUndoScope scope(*setup, "Damage");
    // The same circle without the two extra values, so that it consists of ordinary channels.
    oil->setReference(RID_INPUT, fuel);
    fuel->setReference(RID_INPUT, oil);
    EXPECT_EQ(unifiedChannelOfItem(oil)->displayUnits(), quor::units::UnitID());
}

TEST_F(ChannelLinksTest, DependantsStandBehindWhatTheyRead) {
    connect(oil, fuel);
    connect(air, oil);
    connect(air, fuel, 2);
    // The given order does not matter. Air reads both others, directly and through Oil, and still
    // appears once, behind both.
    EXPECT_THAT(withDependants(std::vector{air, fuel, oil}), ElementsAre(fuel, oil, air));
    // Only readers are added. Fuel is what Oil reads, so it stays out.
    EXPECT_THAT(withDependants(std::vector{oil}), ElementsAre(oil, air));
}

TEST_F(ChannelLinksTest, ARemovedChannelTakesWhatOnlyItUsed) {
    const RCPtr<SetupItem> source = addCanItem("Source");
    connect(oil, source);
    connect(fuel, source);
    RCPtr<SetupItem> filter;
    {
        const SetupUndoScope scope(*setup, "Filter");
        filter = InputModifierChain(oil, RID_INPUT).addFilter();
    }
    // The filter belonged to Oil alone and goes with it, while the source stays because Fuel still
    // reads it.
    removeChannelItem(*oil);
    EXPECT_FALSE(filter->isValid());
    EXPECT_TRUE(source->isValid());
    removeChannelItem(*fuel);
    EXPECT_FALSE(source->isValid());
    EXPECT_EQ(info->itemCount(TID_SCALAR), 1u) << "Air's";
    // One undo brings the source back together with Fuel, so both went in a single step.
    history.undo();
    EXPECT_EQ(info->itemCount(TID_SOURCE), 1u);
}

TEST_F(ChannelLinksTest, ASourceOfTheDisplayItselfStaysWithoutReader) {
    const RCPtr<SetupItem> source = addCanItem("Source");
    connect(oil, source);
    {
        const SetupUndoScope scope(*setup, "Predefine");
        // Without this mark the source would go with its last reader, as in the test above.
        source->insertValueT<bool>(VID_PREDEFINED, true);
    }
    removeChannelItem(*oil);
    EXPECT_TRUE(source->isValid());
}

TEST_F(ChannelLinksTest, ThePortIsThatOfTheRootSource) {
    RCPtr<SetupItem> source;
    {
        const SetupUndoScope scope(*setup, "Add ports");
        setup->getRoot()->appendItem(EQUIP_EMS);
        setup->getRoot()->appendItem(EQUIP_EXTERNAL);
        setup->getRoot()->appendItem(EQUIP_EXTERNAL);
        // The source is added after the equipment, for port 2, and the other channels get their
        // port only through it.
        source = addCanSource(*setup, "Rpm", 2);
    }
    connect(oil, source);
    connect(fuel, oil);
    // Found by following Fuel to Oil and on to the source. Air leads to no CAN source and gives
    // -1.
    EXPECT_EQ(getCanPort(fuel), 2);
    EXPECT_EQ(getCanPort(air), -1);
    const SetupUndoScope scope(*setup, "Move");
    source->setInteger(VID_CAN_PORT, 5);
    // The new port shows at once through two links, so the readers keep no stale copy of it.
    EXPECT_EQ(getCanPort(fuel), 5);
}

TEST_F(ChannelLinksTest, AFrozenTimeIsATime) {
    unifiedChannelOfItem(oil)->changeSensorType(TID_FREEZE);
    // A freeze channel has no kind of its own here. It is shown as a time only once it reads one.
    EXPECT_FALSE(isShownAsTime(*oil));
    connect(oil, add(ChannelKind::Stopwatch, "Stopwatch").item());
    EXPECT_TRUE(isShownAsTime(*oil));
}

TEST_F(ChannelLinksTest, UsersGoOverToAnotherChannel) {
    const RCPtr<SetupItem> page = addItem(TID_SCREEN_PAGES, "Race");
    const SetupUndoScope scope(*setup, "Show");
    page->setInteger(VID_IDNUM, 1);
    const RCPtr<SetupItem> gauge = page->appendItem(TID_GAUGE);
    gauge->setReference(RID_INPUT, oil);
    air->setReference(RID_INPUT, oil);
    EXPECT_TRUE(isShownByGauge(*oil));
    // Fuel is a user of Oil and also the channel that takes over. Redirecting this link too would
    // make Fuel read itself, so it must stay, while the gauge and Air move on.
    fuel->setReference(RID_INPUT, oil);
    redirectUsers(*oil, *fuel);
    EXPECT_EQ(gauge->getReference(RID_INPUT), fuel);
    EXPECT_EQ(air->getReference(RID_INPUT), fuel);
    EXPECT_EQ(fuel->getReference(RID_INPUT), oil);
    EXPECT_FALSE(isShownByGauge(*oil));
}
