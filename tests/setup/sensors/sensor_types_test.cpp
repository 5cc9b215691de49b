/*
 * Checks the table of sensor types: the lookup by TID and by name, the names of the scaling kinds,
 * and the first values that each type's initialise function gives to a new item. Lookups don't
 * fail for unknown input but return the entry "None" with TID 0, so callers can use the result
 * without a check.
 */
#include "setup/sensors/sensor_types.h"

#include <gtest/gtest.h>

#include "setup/store/ids.h"
#include "setup/store/session.h"

TEST(SensorTypes, AreFoundByTidAndName) {
    EXPECT_EQ(sensorTypeInfo(TID_SCALAR).name, "Scalar");
    EXPECT_EQ(sensorTypeInfo(65000).name, "None");
    // Names are matched with their case, so "scalar" isn't "Scalar".
    EXPECT_EQ(sensorTypeInfoByName("scalar").tid, 0);
    EXPECT_EQ(sensorTypeInfoByName("CDTimer").tid, TID_JW_TIMER_SSR);
    // A second name for the same kind; it can be read, while the table lists the kind once.
    EXPECT_EQ(sensorTypeInfoByName("JWTimer").tid, TID_JW_TIMER_SSR);
    EXPECT_EQ(sensorTypeInfoOf({}).tid, 0);
    // Each kind is found by its own name and TID.
    for (const SensorTypeInfo& type : sensorTypeTable()) {
        // Both lookups must lead back to the same row, which also fails if two rows share a name
        // or a TID.
        EXPECT_EQ(sensorTypeInfoByName(type.name).tid, type.tid);
        EXPECT_EQ(sensorTypeInfo(type.tid).name, type.name);
        EXPECT_NE(scalingKindName(type.scalingKind), "") << type.name;
    }
    EXPECT_EQ(scalingKindName(scalingKindOfSensor(TID_SENSOR_LIBRARY)), "Sensor Library");
    EXPECT_EQ(scalingKindName(scalingKindOfSensor(TID_AUDIO_CONTROL)), "Audio Control");
    EXPECT_EQ(scalingKindName(ScalingKind(255)), "");
}

TEST(SensorTypes, NewSensorsGetTheirFirstValues) {
    Velmora5::Session session;
    const auto makeSensor = [&](uint16_t tid) {
        SetupItemAdaptor sensor = SetupItemAdaptor(session.root()).appendItem(tid);
        // Appending alone gives an empty item of the type; the first values come from this call.
        sensorTypeInfo(tid).initialise(sensor);
        return sensor;
    };
    EXPECT_EQ(makeSensor(TID_SCALAR).getValueTP<double>(VID_MULTIPLIER), 1);

    const SetupItemAdaptor table = makeSensor(TID_FUNCTION);
    ASSERT_EQ(table.itemCount(TID_FT_IOPAIR), 2);
    EXPECT_EQ(table.getItem(TID_FT_IOPAIR, 1).getValueTP<double>(VID_FTO_DOUBLE), 100);

    const SetupItemAdaptor palette = makeSensor(TID_INDEXED_COLOUR_LUT);
    // The 0 has to be stored, because a table without this value counts as interpolating.
    EXPECT_EQ(palette.getValueTP<uint8_t>(VID_INTERPOLATE), 0);
    EXPECT_EQ(palette.getItem(TID_FT_IOPAIR, 1).getValueTP<double>(VID_FTI_DOUBLE), 1);

    const SetupItemAdaptor selector = makeSensor(TID_BITMAP_SEL);
    // Stops the test if the count is wrong, since the lines below access both groups by index.
    ASSERT_EQ(selector.itemCount(TID_GROUP), 2);
    EXPECT_EQ(selector.getItem(TID_GROUP, 1).getValueTP<double>(VID_DOUBLE), 1);
    EXPECT_EQ(selector.getItem(TID_GROUP, 0).getValueTP<double>(VID_OFF_TIME), 0);
}
