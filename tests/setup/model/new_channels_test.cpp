/*
 * Checks how channels are added to a setup. Adding one creates a named output item and, for most
 * kinds, a sensor item that the output refers to through RID_SENSOR, all as a single undo step.
 * CAN sources go under the equipment of their port instead. The tests also cover refused calls,
 * the search for free names, and which channel is found when two share a name.
 */
#include "setup/model/new_channels.h"

#include <functional>

#include <gtest/gtest.h>

#include "framework/base/exception.h"
#include "setup/model/open_setup.h"
#include "setup/model/setup_group.h"
#include "setup/model/setup_undo_scope.h"
#include "setup/model/unique_name.h"
#include "support/thrown_message.h"

using quor::RCPtr;

namespace {

class NewChannelsTest : public testing::Test, protected OpenSetup {
  protected:
    // Has an undo scope of its own, so undoing a channel that was added later leaves the gradient
    // in place.
    RCPtr<SetupItem> addColourGradient() const {
        const SetupUndoScope scope(*setup, "Add gradient");
        const RCPtr<SetupItem> gradient = info->appendItem(TID_COLOUR_GRADIENT);
        gradient->setUtf8(VID_NAME, "Heat");
        return gradient;
    }
};

} // namespace

TEST_F(NewChannelsTest, EveryKindHasItsSensor) {
    constexpr struct {
        ChannelKind kind;
        // Zero stands for a kind that gets no sensor.
        uint16_t sensorTid;
        uint16_t outputType;
    } kinds[] = {
        {ChannelKind::Numeric, 0, 1},
        {ChannelKind::Text, TID_BIT_STRING, 2},
        {ChannelKind::Scalar, TID_SCALAR, 1},
        {ChannelKind::FunctionTable, TID_FUNCTION, 1},
        {ChannelKind::Logic, TID_ALARM, 1},
        {ChannelKind::Notification, TID_ERROR_STRING, 2},
        {ChannelKind::BitmapSelector, TID_BITMAP_SEL, 2},
        {ChannelKind::ColourGradient, TID_COLOUR_GRADIENT, 1},
        {ChannelKind::Filter, TID_RATE_FILTER, 1},
        {ChannelKind::Stopwatch, TID_STOPWATCH, 1},
        {ChannelKind::PerformanceTimer, TID_PERFORMANCE_TIMER, 1},
        {ChannelKind::OnChange, TID_ON_CHANGE, 1},
        {ChannelKind::UnitsConversion, TID_SCALAR, 1},
        {ChannelKind::PduControl, TID_PDU_CONTROL, 1},
    };
    // Needed before the loop, as a ColourGradient channel uses an existing gradient and is refused
    // when there is none.
    const RCPtr<SetupItem> gradient = addColourGradient();
    for (const auto& expected : kinds) {
        const quor::String name = "Channel " + quor::toString(static_cast<uint32_t>(expected.kind));
        const RCPtr<SetupItem> channel = addChannel(*setup, expected.kind, name);
        SCOPED_TRACE(name.toUtf8());
        EXPECT_EQ(channel->getString(VID_NAME), name);
        EXPECT_EQ(channel->getValueTP<uint16_t>(VID_OUTPUT_TYPE), expected.outputType);
        const RCPtr<SetupItem> sensor = channel->getReference(RID_SENSOR);
        EXPECT_EQ(sensor ? sensor->getTid() : 0, expected.sensorTid);
        // A single undo must take back the channel, so each round starts with no output items.
        history.undo();
        EXPECT_EQ(info->itemCount(TID_OUTPUT), 0u) << "one undo step";
    }
    const RCPtr<SetupItem> notification = addChannel(*setup, ChannelKind::Notification, "Warning");
    // A notification has one group under the channel and another under its sensor.
    EXPECT_EQ(notification->itemCount(TID_GROUP), 1u);
    EXPECT_EQ(notification->getReference(RID_SENSOR)->itemCount(TID_GROUP), 1u);
    const RCPtr<SetupItem> logic = addChannel(*setup, ChannelKind::Logic, "Limit");
    EXPECT_EQ(logic->getReference(RID_SENSOR)->itemCount(TID_GROUP), 1u);
    const RCPtr<SetupItem> conversion = addChannel(*setup, ChannelKind::UnitsConversion, "Units");
    // Scalar and UnitsConversion look the same in the table above, with the same sensor type and
    // output type, so this value is checked as well.
    EXPECT_EQ(conversion->getValueTP<uint8_t>(VID_NJ_MOD_TYPE), 156);
    const RCPtr<SetupItem> coloured = addAutoChannel(*setup, ChannelKind::ColourGradient, "Colour");
    // The gradient added at the start is used, not a new one.
    EXPECT_EQ(coloured->getReference(RID_SENSOR), gradient);
    EXPECT_TRUE(coloured->getBool(VID_AUTO, false));
}

TEST_F(NewChannelsTest, SomeKindsShareOneSensor) {
    const auto sensorOfNew = [&](uint16_t tid, const char* name) {
        return addChannelWithTID(*setup, tid, name)->getReference(RID_SENSOR);
    };
    // Both stopwatch channels refer to one and the same sensor item, while each scalar channel
    // gets its own. Changing or removing a shared sensor therefore concerns several channels.
    EXPECT_EQ(sensorOfNew(TID_STOPWATCH, "Lap"), sensorOfNew(TID_STOPWATCH, "Pit"));
    EXPECT_NE(sensorOfNew(TID_SCALAR, "Oil"), sensorOfNew(TID_SCALAR, "Water"));
}

TEST_F(NewChannelsTest, SourcesStandWhereTheyAreReceived) {
    {
        const SetupUndoScope scope(*setup, "Add ports");
        // The order matters: the external equipment becomes port 0 and the engine management port
        // 1.
        setup->getRoot()->appendItem(EQUIP_EXTERNAL);
        setup->getRoot()->appendItem(EQUIP_EMS);
    }
    const RCPtr<SetupItem> first = addChannel(*setup, ChannelKind::CanSource1, "Rpm");
    EXPECT_EQ(first->getParent()->getTid(), EQUIP_EXTERNAL);
    EXPECT_EQ(first->getValueTP<uint16_t>(VID_CAN_OUTPUT), 0);
    EXPECT_EQ(addCanSource(*setup, "Speed", 1)->getParent()->getTid(), EQUIP_EMS);
    // A plain source is not bound to a port and goes straight under the info item.
    EXPECT_EQ(addChannel(*setup, ChannelKind::Source, "Battery")->getParent(), info);
}

TEST_F(NewChannelsTest, WhatCannotBeAddedIsRefused) {
    addChannel(*setup, ChannelKind::Scalar, "Oil");
    // Kinds 0 and 24 are not handled at all. Kind 5 is a CAN source, which fails here because this
    // setup has no equipment to put it under.
    const struct {
        std::function<void()> add;
        const char* message;
    } refusals[] = {
        {[&] { addChannel(*setup, ChannelKind::Text, "Oil"); }, "Duplicate channel name: Oil"},
        {[&] { addChannel(*setup, ChannelKind(0), "a"); }, "SetupModel::addChannel: Unhandled channel type"},
        {[&] { addChannel(*setup, ChannelKind(24), "a"); }, "SetupModel::addChannel: Unhandled channel type"},
        {[&] { addChannel(*setup, ChannelKind(5), "a"); },
         "addCanSource: Invalid source external equipment index"},
        {[&] { addChannelWithTID(*setup, TID_GAUGE, "a"); },
         "SetupModel::addChannelWithTID: Invalid sensor type"},
        {[&] { addChannel(*setup, ChannelKind::ColourGradient, "a"); },
         "Default colour gradient sensor not found"},
    };
    // One of the refused calls has already added its output item when it throws, hence the count
    // of two with Oil.
    for (const auto& refusal : refusals) EXPECT_EQ(messageThrownBy(refusal.add), refusal.message);
    // Undo also removes what a failed call left behind.
    EXPECT_EQ(info->itemCount(TID_OUTPUT), 2u);
    history.undo();
    EXPECT_EQ(info->itemCount(TID_OUTPUT), 1u);
}

TEST_F(NewChannelsTest, FreeNamesAreSoughtInTheWholeTree) {
    // The plain name Oil is tried first, then Oil (1), Oil (2) and so on.
    const NamePattern pattern{"Oil (", ")", "Oil"};
    const auto next = [&] { return makeUniqueName(*setup, TID_OUTPUT, pattern).toUtf8(); };
    const SetupUndoScope scope(*setup, "Add channels");
    EXPECT_EQ(next(), "Oil");
    // Takes the plain name although it lies inside a group.
    info->appendItem(TID_GROUP)->appendItem(TID_OUTPUT)->setUtf8(VID_NAME, "Oil");
    info->appendItem(TID_OUTPUT)->setUtf8(VID_NAME, "Oil (2)");
    // Neither this nor the next item takes Oil (1): here the text goes on after the bracket, and
    // the next one is a source, not an output.
    info->appendItem(TID_OUTPUT)->setUtf8(VID_NAME, "Oil (1)x");
    info->appendItem(TID_SOURCE)->setUtf8(VID_NAME, "Oil (1)");
    EXPECT_EQ(next(), "Oil (1)");
    info->appendItem(TID_OUTPUT)->setUtf8(VID_NAME, "Oil (1)");
    // Number 2 was taken above, so the search goes from 1 to 3.
    EXPECT_EQ(next(), "Oil (3)");
    // With no plain name to try, numbering starts at once.
    EXPECT_EQ(makeUniqueName(*setup, 0, {.prefix = "Stage."}).toUtf8(), "Stage.1");

    // The store keeps only the part of a text before a NUL.
    const quor::String zero(std::string("Oil\0", 4));
    // The plain name is cut to Oil, which is taken. The prefix is cut to Oil as well, and with the
    // number 1 and the untouched suffix that gives Oil1).
    EXPECT_EQ(makeUniqueName(*setup, TID_OUTPUT, {zero + "a (", ")", zero + "b"}).toUtf8(), "Oil1)");

    // This letter takes two bytes in UTF-8, so the name is 400 bytes long.
    const quor::String longName(wxString(L'\u00d6', 200));
    for (int copy = 0; copy < 3; ++copy) {
        const quor::String name = makeUniqueName(*setup, TID_OUTPUT, {longName + ".", "", longName});
        const RCPtr<SetupItem> channel = info->appendItem(TID_OUTPUT);
        channel->setString(VID_NAME, name);
        // The first name may be shortened when it is stored. The numbered ones must come back
        // unchanged, or their numbers would be cut off and the names would clash.
        EXPECT_TRUE(copy == 0 || channel->getString(VID_NAME) == name);
    }
    // The different ending lies beyond what is stored, so the name counts as one that exists.
    EXPECT_THROW(addChannel(*setup, ChannelKind::Numeric, longName + "other end"), quor::Exception);
}

TEST_F(NewChannelsTest, TheEngineManagementsChannelsGoFirst) {
    const RCPtr<SetupItem> own = addChannel(*setup, ChannelKind::Numeric, "EVENT MGR");
    EXPECT_EQ(setup->findChannelItem("EVENT MGR"), own);
    const SetupUndoScope scope(*setup, "Edit");
    const RCPtr<SetupItem> engines = setup->getRoot()->appendItem(EQUIP_EMS)->appendItem(TID_OUTPUT);
    engines->setUtf8(VID_NAME, "EVENT MGR");
    // A channel under the engine management equipment wins over one of the same name under the
    // info item, although it was added later. The event manager item remains the setup's own.
    EXPECT_EQ(setup->findChannelItem("EVENT MGR"), engines);
    EXPECT_EQ(setup->getEventManagerItem(), own);
    EXPECT_FALSE(setup->findChannelItem("Oil"));
}
