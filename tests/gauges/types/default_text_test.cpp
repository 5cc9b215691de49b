/*
 * Checks the text that getDefaultStringText derives for a gauge from the sensor behind its
 * channel. The fixture holds a gauge in an open setup; connect() appends a channel with a sensor
 * and points the gauge at it. text() asks afresh at every call, so a test can change the setup
 * between two calls and compare.
 */
#include "gauges/types/default_text.h"

#include <gtest/gtest.h>

#include "setup/model/open_setup.h"
#include "setup/model/setup_undo_scope.h"

using quor::RCPtr;

namespace {

class DefaultTextTest : public testing::Test, protected OpenSetup {
  protected:
    RCPtr<SetupItem> gauge = info->appendItem(TID_GAUGE);

    /// Connects the gauge with a channel that has a sensor of this kind.
    RCPtr<SetupItem> connect(uint16_t sensorTid) const {
        const RCPtr<SetupItem> channel = info->appendItem(TID_OUTPUT);
        const RCPtr<SetupItem> sensor = info->appendItem(sensorTid);
        // The count is taken after the append, so while nothing is removed, a further channel or
        // sensor of the same kind gets a higher number and thus a name of its own.
        channel->setString(VID_NAME, "c" + quor::toString(info->itemCount(TID_OUTPUT)));
        sensor->setString(VID_NAME, "s" + quor::toString(info->itemCount(sensorTid)));
        channel->setReference(RID_SENSOR, sensor);
        gauge->setReference(RID_CHANNEL, channel);
        return sensor;
    }
    std::string text() const { return getDefaultStringText(*gauge).toUtf8(); }
};

} // namespace

TEST_F(DefaultTextTest, TheSensorTellsWhatTheTextIs) {
    EXPECT_EQ(text(), "No input");
    const RCPtr<SetupItem> channel = info->appendItem(TID_OUTPUT);
    channel->setUtf8(VID_NAME, "Bare");
    gauge->setReference(RID_CHANNEL, channel);
    EXPECT_EQ(text(), "No sensor");

    constexpr struct {
        uint16_t sensorTid;
        const char* text;
    } sensors[] = {
        {TID_OUTPUT_ERROR_STR, "ErrorStr"},     {TID_COMSTR, "ECUString"},
        {TID_HISTORY_STRING, "History string"}, {TID_TXT_MSG_SSR, "Last Text Message"},
        {TID_BIT_STRING, "Error in Input"},     {TID_ERROR_STRING, "Error in Input"},
        {TID_FLAGS, "Error in Input"},          {TID_SCALAR, "Error in Input"},
    };
    for (const auto& sensor : sensors) {
        connect(sensor.sensorTid);
        EXPECT_EQ(text(), sensor.text) << sensor.sensorTid;
    }

    constexpr const char* statusTexts[] = {"CAN 1 OK",   "CAN 2 OK",        "Serial",
                                           "Log Status", "Ethernet Status", "Unknown Flag"};
    // Without a status number, the same kind of sensor gave "Error in Input" above. Status 5 lies
    // beyond the five named ones and gives the last text.
    const RCPtr<SetupItem> flags = connect(TID_FLAGS);
    for (uint16_t status = 0; status < std::size(statusTexts); ++status) {
        flags->insertValueT<uint16_t>(VID_STATUS_FLAGS, status);
        EXPECT_EQ(text(), statusTexts[status]);
    }
}

TEST_F(DefaultTextTest, TheLongestStateIsShownAndNothingIsWritten) {
    const RCPtr<SetupItem> sensor = connect(TID_BIT_STRING);
    for (const char* const state : {"On", "Pit", "Limit", "Boost"})
        sensor->appendItem(TID_GROUP)->setUtf8(VID_VARSTR, state);
    // A state without a text must not disturb the choice. "Limit" and "Boost" both have five
    // letters, and the earlier one wins.
    sensor->appendItem(TID_GROUP);
    const uint64_t before = setup->getChangeCount();
    EXPECT_EQ(text(), "Limit");
    EXPECT_EQ(setup->getChangeCount(), before);
}

TEST_F(DefaultTextTest, AValueTakesItsRoomInTheText) {
    const RCPtr<SetupItem> sensor = connect(TID_ERROR_STRING);
    sensor->appendItem(TID_GROUP)->setUtf8(VID_VARSTR, "PIT NOW");
    const RCPtr<SetupItem> message = sensor->appendItem(TID_GROUP);
    message->setUtf8(VID_VARSTR, "OIL @");
    EXPECT_EQ(text(), "PIT NOW");
    const RCPtr<SetupItem> links = gauge->getReference(RID_CHANNEL)->appendItem(TID_GROUP);
    links->insertValueT<uint16_t>(VID_IDNUM, 1);
    links->setReference(RID_INPUT, gauge->getReference(RID_CHANNEL));
    message->setUtf8(VID_FORMAT, "###.#");
    // The "@" now takes the room of its format: "OIL @" becomes "OIL 000.0", whose 9 characters
    // beat the 7 of "PIT NOW". Before, its 5 characters lost.
    EXPECT_EQ(text(), "OIL 000.0");
}
