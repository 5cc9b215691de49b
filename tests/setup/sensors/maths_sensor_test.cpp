#include "setup/sensors/maths_sensor.h"

#include <gtest/gtest.h>

#include "setup/store/ids.h"
#include "setup/store/session.h"

namespace {

class MathsSensors : public testing::Test {
  protected:
    Velmora5::Session session;
    SetupItemAdaptor sensor = SetupItemAdaptor(session.root()).appendItem(TID_MATHS);
    SetupItemAdaptor channel = SetupItemAdaptor(session.root()).appendItem(TID_CHANNEL);
};

} // namespace

TEST_F(MathsSensors, KeepTheScriptWithItsFormula) {
    EXPECT_TRUE(setMathScript(sensor, "$2 * 3.6 + $1"));
    EXPECT_EQ(sensor.itemCount(TID_GROUP), 7);
    EXPECT_TRUE(setMathScript(sensor, "$2 * 3.6"));
    EXPECT_EQ(sensor.itemCount(TID_GROUP), 3);
    EXPECT_EQ(sensor.getItem(TID_GROUP, 0).getValueTP<int16_t>(VID_OPERATOR), 0);
    EXPECT_FALSE(setMathScript(sensor, "$2 *"));
    EXPECT_EQ(getMathScript(sensor), "$2 * 3.6");
    sensor.deleteValue(VID_MATH_FUNCTION_SRC);
    EXPECT_EQ(getMathScript(sensor), "$1 * 3.6") << "inputs are counted as they come";
}

TEST_F(MathsSensors, NameTheInputsOfAChannel) {
    setMathScript(sensor, "$2 - x");
    channel.setReferenceByText(65, TID_MATHS, VID_NAME, "the sensor itself");
    channel.setReferenceByText(1, TID_CHANNEL, VID_NAME, "Oil");
    channel.setReferenceByText(2, TID_CHANNEL, VID_NAME, "Driver's load");
    EXPECT_EQ(getMathScriptWithInputNames(sensor, channel), "'Driver\\'s load' - 'Oil'");
}
