/*
 * Checks which sensor item a channel refers to after its sensor type is changed, or after its
 * sensor is shared, copied, pasted or taken from the library. Changing the type swaps the sensor
 * behind RID_SENSOR and remembers the former one, while sharing another sensor discards it. Most
 * expectations therefore compare item identity and not just the type. An edit of a shared sensor
 * has to go through unshareSensor first, which decides whether a copy is needed.
 */
#include "setup/channels/channel_sensors.h"

#include <gtest/gtest.h>

#include "framework/base/exception.h"
#include "setup/channels/channel_links.h"
#include "setup/channels/channel_setup.h"
#include "setup/model/item_references.h"
#include "setup/sensors/sensor_items.h"

using quor::RCPtr;

namespace {

class ChannelSensorsTest : public testing::Test, protected ChannelSetup {
  protected:
    RCPtr<SetupItem> addChannel(ChannelKind kind, const char* name) { return add(kind, name).item(); }
    RCPtr<SetupItem> sensorOf(const RCPtr<SetupItem>& item) { return item->getReference(RID_SENSOR); }
    void write(const RCPtr<SetupItem>& item, uint16_t vid, double value) {
        const SetupUndoScope scope(*setup, "Write");
        item->insertValueT<double>(vid, value);
    }

    const RCPtr<SetupItem> oil = addChannel(ChannelKind::Scalar, "Oil");
};

} // namespace

// Going back to a type returns the same item with its edits, not a new one. VID_OUTPUT_TYPE of the
// channel follows the type: 2 with the bit strings, 1 again with the scalar.
TEST_F(ChannelSensorsTest, AFormerSensorComesBack) {
    const RCPtr<SetupItem> scalar = sensorOf(oil);
    write(scalar, VID_MULTIPLIER, 7);
    const RCPtr<SetupItem> table = changeSensorType(*oil, TID_FUNCTION);
    EXPECT_EQ(table->getTid(), TID_FUNCTION);
    EXPECT_EQ(changeSensorType(*oil, TID_BIT_STRING)->getTid(), TID_BIT_STRING);
    EXPECT_EQ(oil->getInteger(VID_OUTPUT_TYPE), 2u);
    EXPECT_EQ(changeSensorType(*oil, TID_SCALAR), scalar);
    EXPECT_EQ(oil->getInteger(VID_OUTPUT_TYPE), 1u);
    EXPECT_EQ(changeSensorType(*oil, TID_FUNCTION), table);
    EXPECT_FALSE(isSensorShared(*oil)) << "A sensor that is only remembered is used by nobody";

    // Choosing the type that the channel already has must not add an undo step.
    const unsigned steps = history.position();
    changeSensorType(*oil, TID_FUNCTION);
    EXPECT_EQ(history.position(), steps);
}

// Freeze channels refer to one common item, and unshareSensor hands out that item instead of a
// copy. Removing one of the channels must therefore leave the sensor to the other.
TEST_F(ChannelSensorsTest, ChannelsOfSomeKindsShareOneSensor) {
    const RCPtr<SetupItem> first = changeSensorType(*oil, TID_FREEZE);
    const RCPtr<SetupItem> fuel = addChannel(ChannelKind::Scalar, "Fuel");
    EXPECT_EQ(changeSensorType(*fuel, TID_FREEZE), first);
    EXPECT_EQ(unshareSensor(*fuel), first);
    removeChannelItem(*fuel);
    EXPECT_EQ(sensorOf(oil), first);
    EXPECT_THROW(changeSensorType(*oil, TID_AUDIO_CONTROL), quor::Exception);
}

TEST_F(ChannelSensorsTest, ASharedSensorIsCopiedBeforeAnEdit) {
    const RCPtr<SetupItem> fuel = addChannel(ChannelKind::Scalar, "Fuel");
    const RCPtr<SetupItem> shared = sensorOf(oil);
    const RCPtr<SetupItem> former = sensorOf(fuel);
    // The sensor that Fuel had before is deleted here, so its item becomes invalid, although the
    // pointer still holds it.
    setSharedSensor(*fuel, *shared);
    EXPECT_EQ(sensorOf(fuel), shared);
    EXPECT_FALSE(former->isValid());
    EXPECT_TRUE(isSensorShared(*oil));

    // The copy goes to Fuel alone and is named after it. Oil keeps the original, and as nobody
    // else uses that any longer, both channels now own their sensors.
    const RCPtr<SetupItem> copy = unshareSensor(*fuel);
    EXPECT_NE(copy, shared);
    EXPECT_EQ(copy->getString(VID_NAME), "Fuel.1");
    EXPECT_EQ(sensorOf(oil), shared);
    EXPECT_TRUE(ownsSensor(*fuel));
    EXPECT_TRUE(ownsSensor(*oil));
}

// Sharing normally deletes the former sensor. Here the former and the new one are the same item,
// which has to survive.
TEST_F(ChannelSensorsTest, AChannelKeepsTheSensorThatItShallShareWithItself) {
    const RCPtr<SetupItem> sensor = sensorOf(oil);
    setSharedSensor(*oil, *sensor);
    EXPECT_TRUE(sensor->isValid());
    EXPECT_EQ(sensorOf(oil), sensor);
}

// The contents of the table are copied, here both pairs with the output of 55, but the name is
// made from the receiving channel.
TEST_F(ChannelSensorsTest, APastedSensorKeepsItsOwnName) {
    const RCPtr<SetupItem> table = changeSensorType(*addChannel(ChannelKind::Scalar, "Fuel"), TID_FUNCTION);
    write(table->itemAt(TID_FT_IOPAIR, 1), VID_FTO_DOUBLE, 55);
    pasteSensor(*oil, *table);
    const RCPtr<SetupItem> pasted = sensorOf(oil);
    EXPECT_EQ(pasted->getString(VID_NAME), "Oil.1");
    EXPECT_EQ(pasted->itemCount(TID_FT_IOPAIR), 2u);
    EXPECT_EQ(pasted->itemAt(TID_FT_IOPAIR, 1)->getValueOr<double>(VID_FTO_DOUBLE, 0), 55);
}

// The channel gets a copy of the library entry as its own descendant, and takes over the units of
// the entry. The copy keeps the name of the entry and counts as shared even with a single user, so
// its units can't be set through the channel.
TEST_F(ChannelSensorsTest, SensorsOfTheLibraryStandBelowTheirChannel) {
    const RCPtr<SetupItem> scalar = sensorOf(oil);
    const RCPtr<SetupItem> entry = addItem(TID_FUNCTION, "Bosch NTC");
    {
        const SetupUndoScope scope(*setup, "Write");
        entry->setUtf8(VID_UNITS, "temperature:C");
    }
    setSensorFromLibrary(*oil, *entry);
    const RCPtr<SetupItem> copy = sensorOf(oil);
    EXPECT_TRUE(copy->isDescendantOf(*oil));
    EXPECT_EQ(copy->getString(VID_NAME), "Bosch NTC");
    EXPECT_EQ(oil->getString(VID_UNITS), "temperature:C");
    EXPECT_TRUE(isSensorShared(*oil));
    EXPECT_THROW(setSensorUnits(*oil, {"F", "temperature"}), quor::Exception);

    // The library copy is remembered like other former sensors: the scalar comes back first, then
    // the same copy.
    EXPECT_EQ(changeSensorType(*oil, TID_SCALAR), scalar);
    EXPECT_FALSE(isSensorFromLibrary(*oil));
    EXPECT_EQ(changeSensorType(*oil, TID_SENSOR_LIBRARY), copy);

    const RCPtr<SetupItem> fuel = addChannel(ChannelKind::FunctionTable, "Fuel");
    // Fuel has never had a library sensor to return to, so it gets a scalar, although the library
    // has an entry. Changing to a scalar after that gives a sensor with the channel's own name.
    EXPECT_EQ(changeSensorType(*fuel, TID_SENSOR_LIBRARY)->getTid(), TID_SCALAR);
    EXPECT_EQ(changeSensorType(*fuel, TID_SCALAR)->getString(VID_NAME), "Fuel.1");
}

// The companion is a second item that belongs to the same unified channel, so the model still has
// one row. It exists just as long as the sensor type is on-change. The three spaces at the end of
// its name are part of it.
TEST_F(ChannelSensorsTest, AnOnChangeChannelHasItsRevertCompanion) {
    changeSensorType(*oil, TID_ON_CHANGE);
    const RCPtr<SetupItem> companion = getXref(*oil, RID_REVERT_COMPANION);
    ASSERT_TRUE(companion);
    EXPECT_EQ(companion->getString(VID_NAME), "Oil_OnChangeRevert   ");
    EXPECT_EQ(unifiedChannelOfItem(companion), unifiedChannelOfItem(oil));
    EXPECT_EQ(channels.rowCount(), 1);
    changeSensorType(*oil, TID_SCALAR);
    EXPECT_FALSE(companion->isValid());
    EXPECT_FALSE(getXref(*oil, RID_REVERT_COMPANION));
}
