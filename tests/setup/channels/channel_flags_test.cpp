/*
 * Checks how the flags of a channel follow from its item, its sensor, its name and its input, and
 * how a filter word then selects channels by these flags. The first tests build items by hand, set
 * single values and compare the computed flags as a whole, so an extra flag fails as well as a
 * lacking one. The last test needs no setup and feeds flag combinations straight to the filter.
 */
#include "setup/channels/channel_flags.h"

#include <gtest/gtest.h>

#include "setup/channels/channel_setup.h"

using quor::RCPtr;
using namespace ChannelFlag;

namespace {

class ChannelFlagsTest : public testing::Test, protected ChannelSetup {
  protected:
    // Builds an output around a sensor of the given type. The sensor is stored apart from the
    // output and tied to it by a reference only, which is how its type reaches the flags.
    RCPtr<SetupItem> addOutput(uint16_t sensorTid) {
        const RCPtr<SetupItem> item = addItem(TID_OUTPUT, "Channel");
        const SetupUndoScope scope(*setup, "Connect");
        const RCPtr<SetupItem> sensor = info->appendItem(sensorTid);
        sensor->setUtf8(VID_NAME, "Sensor");
        item->setReference(RID_SENSOR, sensor);
        return item;
    }
    void set(const RCPtr<SetupItem>& item, uint16_t vid) {
        const SetupUndoScope scope(*setup, "Set");
        item->setInteger(vid, 1);
    }
};

} // namespace

TEST_F(ChannelFlagsTest, TheSensorTellsWhatAnOutputIs) {
    // The table lists only what the sensor adds. Output and Numeric are common to all cases and
    // joined in the loop, so an alarm is expected to give Output, Numeric and Alarm.
    const struct {
        uint16_t sensorTid;
        ChannelFlags flags;
    } cases[] = {
        {TID_SCALAR, ValueChannel},
        {TID_ALARM, Alarm},
        {TID_ERROR_STRING, ErrorText},
        {TID_BITMAP_SEL, BitmapSelector},
        {TID_ON_CHANGE, OnChange | ValueChannel},
        {TID_AVERAGE, ValueChannel | Filter},
        {TID_TIMEOUT_SSR, ValueChannel | Filter},
        {TID_STOPWATCH, Timer | Time | Stateful},
        {TID_JW_TIMER_SSR, Timer | Time | Stateful},
        {TID_PERFORMANCE_TIMER, Timer | Time},
        {TID_FREEZE, ValueChannel | Stateful},
        {TID_FUEL, ValueChannel | Stateful},
        {TID_MENU_SSR, ValueChannel | Stateful},
        {TID_ETA_SSR, ValueChannel | Time},
        {TID_CAN_TRANSMIT, CanTransmit},
    };
    for (const auto& each : cases)
        EXPECT_EQ(computeChannelFlags(*addOutput(each.sensorTid)), Output | Numeric | each.flags)
            << each.sensorTid;
}

TEST_F(ChannelFlagsTest, WhatTheProgramKeepsIsNoValueOfTheUser) {
    const RCPtr<SetupItem> scalar = addOutput(TID_SCALAR);
    set(scalar, VID_AUTO);
    // The same scalar without the automatic mark would also be a ValueChannel, as the table above
    // shows.
    EXPECT_EQ(computeChannelFlags(*scalar), Output | Numeric);

    const RCPtr<SetupItem> manager = addOutput(TID_STOPWATCH);
    {
        // The name matters here: together with the predefined mark it makes the stopwatch an
        // internal channel.
        const SetupUndoScope scope(*setup, "Rename");
        manager->setUtf8(VID_NAME, "EVENT MGR");
    }
    set(manager, VID_PREDEFINED);
    // Timer, Time and Stateful, which a stopwatch otherwise has, are gone.
    EXPECT_EQ(computeChannelFlags(*manager), Output | Numeric | Predefined | Internal | Hidden);
}

TEST_F(ChannelFlagsTest, WhatCanBringsIsTold) {
    const RCPtr<SetupItem> source = addItem(TID_SOURCE, "Source");
    // A source without a CAN value counts as predefined. Once the value is set, Can takes the
    // place of Predefined.
    EXPECT_EQ(computeChannelFlags(*source), InputItem | Predefined);
    set(source, VID_EXT_CAN_OUTPUT);
    EXPECT_EQ(computeChannelFlags(*source), InputItem | Can);

    const RCPtr<SetupItem> output = addOutput(TID_SCALAR);
    const SetupUndoScope scope(*setup, "Connect");
    // Can passes from the source to the output that reads it, while InputItem stays with the
    // source.
    output->setReference(RID_INPUT, source);
    EXPECT_EQ(computeChannelFlags(*output), Output | Numeric | ValueChannel | Can);
}

TEST_F(ChannelFlagsTest, OnePartnerDisplayHasNoOnChangeValues) {
    // A second setup for another display. There an on-change channel lacks the ValueChannel flag
    // that the same sensor type has in the table above.
    const ChannelSetup partner(DISPLAY_KLX_JW7);
    const RCPtr<SetupItem> channel =
        partner.channels.master().createChannel(ChannelKind::OnChange, "Gear").item();
    EXPECT_EQ(computeChannelFlags(*channel), Output | Numeric | OnChange);
}

TEST(ChannelFilterWords, AdmitWhatTheyName) {
    // An empty word admits visible outputs only. Inputs and hidden channels must be asked for, and
    // naming Inputs alone shuts the outputs out, so both words are needed to see both. Where
    // several kinds are named, one match is enough: Numeric with Alarm admits an alarm that is not
    // numeric, but no text.
    const struct {
        ChannelFilterWord filter;
        ChannelFlags flags;
        bool passes;
    } cases[] = {
        {0, Output, true},
        {0, InputItem, false},
        {0, Output | Hidden, false},
        {FilterWord::WithHidden, Output | Hidden, true},
        {FilterWord::Inputs, InputItem, true},
        {FilterWord::Inputs, Output, false},
        {FilterWord::Outputs | FilterWord::Inputs, InputItem, true},
        {FilterWord::Outputs | FilterWord::Inputs, Output, true},
        {FilterWord::WithoutPredefined, Output | Predefined, false},
        {FilterWord::ValueChannels, Output, false},
        {FilterWord::ValueChannels, Output | ValueChannel, true},
        {Numeric | Alarm, Output | Alarm, true},
        {Numeric | Alarm, Output | Text, false},
        {0xE0, Output, true},
    };
    for (const auto& each : cases)
        EXPECT_EQ(passesFilter(each.filter, each.flags), each.passes) << each.filter << ' ' << each.flags;
}
