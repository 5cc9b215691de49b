/*
 * Exercises the helpers that read and write a setup's pages: its name and version, monitor gauges,
 * the sensor supply item, serial restrictions and the default setup. Most tests edit the setup
 * that the fixture inherits from OpenSetup and read the result back through its items. Several
 * helpers need a page item to hold their data, so tests call them before a page exists and again
 * afterwards. Without one, setters store nothing and the creating functions return null.
 */
#include "setup/model/setup_pages.h"

#include <gtest/gtest.h>

#include "framework/base/exception.h"
#include "setup/model/new_channels.h"
#include "setup/model/open_setup.h"
#include "setup/model/serial_restriction.h"
#include "setup/model/setup_group.h"
#include "setup/model/setup_undo_scope.h"

using quor::RCPtr;

namespace {

class SetupPagesTest : public testing::Test, protected OpenSetup {
  protected:
    // Adds the page in an undo scope of its own, which closes on return. The page is therefore a
    // finished step before the caller reads the history position.
    RCPtr<SetupItem> addPage(uint16_t number) const {
        const SetupUndoScope scope(*setup, "Add page");
        RCPtr<SetupItem> page = info->appendItem(TID_SCREEN_PAGES);
        page->insertValueT<uint16_t>(VID_IDNUM, number);
        return page;
    }
};

} // namespace

TEST_F(SetupPagesTest, NameAndVersionStandOnTheFirstPage) {
    setSetupName(*setup, "Rain");
    EXPECT_EQ(getSetupName(*setup).toUtf8(), "Undefined");
    EXPECT_EQ(getSetupVersionText(*setup).toUtf8(), "Unknown version");

    const RCPtr<SetupItem> page = addPage(PAGE_ALL_SCREENS);
    const unsigned position = history.position();
    setSetupName(*setup, "Rain");
    // Storing the same name again adds no step, which is why the position grows by one and not by
    // two.
    setSetupName(*setup, "Rain");
    EXPECT_EQ(getSetupName(*setup).toUtf8(), "Rain");
    EXPECT_EQ(history.position(), position + 1);
    EXPECT_EQ(getSetupVersionText(*setup).toUtf8(), "0R000");
    const SetupUndoScope scope(*setup, "Version");
    page->insertValueT<uint32_t>(VID_SETUP_VER_MAJOR, 3);
    page->insertValueT<uint32_t>(VID_SETUP_VER_MINOR,
                                 0x4200FC07); // the bits between letter and number are ignored
    // The major number gives 3, the top byte 0x42 is the ASCII letter B, and the low bits give 7,
    // padded to three digits.
    EXPECT_EQ(getSetupVersionText(*setup).toUtf8(), "3B007");
}

TEST_F(SetupPagesTest, AChannelHasOneMonitorGauge) {
    const RCPtr<SetupItem> oil = addChannel(*setup, ChannelKind::Numeric, "Oil");
    EXPECT_FALSE(addMonitorChannel(oil)) << "there is no page for it";
    const RCPtr<SetupItem> page = addPage(PAGE_ALL_SCREENS);

    const RCPtr<SetupItem> gauge = addMonitorChannel(oil);
    ASSERT_TRUE(gauge);
    EXPECT_EQ(gauge->getParent(), page);
    EXPECT_EQ(gauge->getValueTP<uint16_t>(VID_GAUGE), GAUGE_HIDDEN);
    EXPECT_EQ(gauge->getUtf8String(VID_NAME), "Oil");
    EXPECT_EQ(gauge->getReference(RID_CHANNEL), oil);
    EXPECT_FALSE(gauge->hasValue(VID_AUTO));
    EXPECT_FALSE(addMonitorChannel(oil));
    EXPECT_EQ(findMonitorGauge(*oil), gauge);

    const SetupUndoScope scope(*setup, "Edit");
    const RCPtr<SetupItem> namesake = info->appendItem(TID_OUTPUT);
    EXPECT_FALSE(addMonitorChannel(namesake)) << "it has no name";
    namesake->setUtf8(VID_NAME, "Oil");
    // A different item with the same name gets no gauge either, even with the second argument set.
    EXPECT_FALSE(addMonitorChannel(namesake, true));

    const RCPtr<SetupItem> water = addChannel(*setup, ChannelKind::Numeric, "Water");
    setMonitorChannel(*gauge, water);
    EXPECT_EQ(gauge->getUtf8String(VID_NAME), "Water");
    EXPECT_EQ(findMonitorGauge(*water), gauge);
    EXPECT_FALSE(findMonitorGauge(*oil));

    // The list is taken before the removal, and its pointers keep the gauge object alive, so
    // isValid() can still be asked after the gauge has left the setup.
    const std::vector<RCPtr<SetupItem>> gauges = gauge->getGroup()->items();
    EXPECT_FALSE(removeDanglingGauges(gauges, GAUGE_HIDDEN, RID_CHANNEL));
    water->remove();
    // The channel is gone by now, but the gauge survives because neither the gauge number nor the
    // reference asked for here is the one it uses.
    EXPECT_FALSE(removeDanglingGauges(gauges, GAUGE_EVENT, RID_INPUT));
    EXPECT_TRUE(removeDanglingGauges(gauges, GAUGE_HIDDEN, RID_CHANNEL));
    EXPECT_FALSE(gauge->isValid());
}

TEST_F(SetupPagesTest, OnlySomeDisplaysSupplySensors) {
    addPage(PAGE_ALL_SCREENS);
    EXPECT_THROW(ensureSensorSupplyItem(*setup), quor::Exception);

    OpenSetup other(DISPLAY_JW6);
    const SetupUndoScope scope(*other.setup, "Edit");
    EXPECT_FALSE(ensureSensorSupplyItem(*other.setup)) << "there is no page for it";
    other.info->appendItem(TID_SCREEN_PAGES)->insertValueT<uint16_t>(VID_IDNUM, PAGE_ALL_SCREENS);
    const RCPtr<SetupItem> supply = ensureSensorSupplyItem(*other.setup);
    ASSERT_TRUE(supply);
    EXPECT_EQ(supply->getUtf8String(VID_NAME), "JW6X_SETUP_GAUGE");
    EXPECT_EQ(supply->getValueTP<uint8_t>(VID_JW6_SS1_ENABLE), 0);
    EXPECT_EQ(ensureSensorSupplyItem(*other.setup), supply);
}

TEST_F(SetupPagesTest, ASetupKeepsTheDisplaysThatItIsFor) {
    const SetupUndoScope scope(*setup, "Edit");
    // Each list replaces the one before, so growing, shrinking and emptying are covered. An array
    // item exists just for two or more serials: {7, 8, 9} needs one, and {5} must remove it again.
    // 4000000000 exceeds the signed 32-bit maximum of 2147483647 and must come back unchanged.
    for (const std::vector<uint32_t>& serials :
         {std::vector<uint32_t>{}, {4000000000}, {7, 8, 9}, {1, 2}, {5}, {}}) {
        storeSerialRestriction(info.get(), serials);
        EXPECT_EQ(serialNumbers(*setup), serials);
        EXPECT_EQ(info->itemCount(TID_ARRAY), serials.size() > 1 ? 1u : 0u);
    }
}

TEST_F(SetupPagesTest, TheDefaultSetupCannotBeEdited) {
    const std::shared_ptr<::Setup> standard = setup->getDefaultSetup();
    EXPECT_EQ(setup->getDefaultSetup(), standard);
    EXPECT_EQ(standard->getDisplayType().id, setup->getDisplayType().id);
    EXPECT_THROW(setNotes(*standard, "a"), quor::EditingNotAllowedError);
    // The refused edit must not leave an update open on the shared default setup.
    EXPECT_FALSE(standard->isInserting());
}
