/*
 * Checks how a logger's setup is created, extended and finished. create() fills the file and the
 * channel list for a type of equipment, addChannel() puts further inputs where that type keeps
 * them, and finish() sorts the XCP channels into request groups. The tests compare the lists with
 * the file beneath them, because both have to describe the same channels.
 */
#include "logdata/logger/logger_setup_stu.h"

#include "ecu/calibration/test_calibration.h"
#include "logdata/stf/log_store.h"
#include "logdata/stf/setup_writer.h"

using namespace qtr;
using namespace quorcom;

TEST(LoggerSetupStu, BeginsWithTheInputsOfItsLogger) {
    LoggerSetupStu setup;
    int changes = 0;
    setup.changed.connect([&] { ++changes; });
    setup.create(EQUIP_XQ2);
    EXPECT_EQ(changes, 1);
    EXPECT_EQ(setup.channels.rowCount(), 38);
    EXPECT_EQ(setup.file().sources.size(), 38);
    EXPECT_TRUE(setup.findChannel("Serial 28") && !setup.findChannel("Serial 29"));
    EXPECT_EQ(SetupItemAdaptor(setup.file().logItem()).itemCount(TID_SOURCE), 38);
    EXPECT_EQ(setup.options().buses[1].timing0, 0x45);
    // Creating again replaces the earlier setup, so its 38 inputs are gone. The type that is
    // stored can differ from the requested one, as here.
    setup.create(EQUIP_FZ10);
    EXPECT_EQ(setup.file().loggerType, EQUIP_JW24);
    EXPECT_EQ(setup.channels.rowCount(), 0);
}

TEST(LoggerSetupStu, AddsInputsWhereTheirLoggerLooksForThem) {
    for (const uint16_t type : {EQUIP_XQ2, EQUIP_XQ99, EQUIP_JW24, EQUIP_FZ10}) {
        LoggerSetupStu setup;
        setup.create(type);
        const auto added = std::make_shared<LogChannelInfo>();
        added->name = "New";
        setup.addChannel(added);
        // Copying into an empty file shows that the new input was stored where a reader of this
        // logger type finds it, not just in the list in memory.
        stf::File again;
        stf::copySetup(setup.file(), again);
        EXPECT_EQ(again.sources.back()->info->name, "New") << type;
    }
}

TEST(LoggerSetupStu, KeepsRequestsThatAnEcuCantAnswerOutOfItsLists) {
    LoggerSetupStu setup;
    setup.create(EQUIP_XQ3);
    const auto add = [&](const char* name, int32_t master) {
        const auto channel = std::make_shared<LogChannelInfo>();
        channel->name = name;
        channel->input = {.canId = 0x100, .canBus = 1, .request = {.canId = master}, .isXcp = true};
        setup.addChannel(channel);
        return channel;
    };
    // Both requests go to bus 1 but name different masters, 0x700 and 0x701. The channel added
    // first keeps its place, and the other one gets a message instead of a group.
    const auto first = add("First", 0x700), second = add("Second", 0x701);
    setup.finish();
    EXPECT_EQ(setup.xcpGroups.list(1, XcpKind::Xcp).groups.rowCount(), 1);
    EXPECT_TRUE(first->message.empty());
    EXPECT_EQ(second->message, "XCP: Multiple master CAN IDs not supported");
    // Finishing twice must not enter First into its group a second time.
    setup.finish();
    EXPECT_EQ(setup.xcpGroups.list(1, XcpKind::Xcp).groups.rows()[0]->channels.rowCount(), 1);
}

TEST(LoggerSetupStu, FeedsTheChannelsOfAnEcuFromItsLogCodes) {
    TestCalibration ecu;
    Option& code = ecu.qin->add<Option>("Log Code 1");
    code.setStorage({.dataRef = {0, 4}});
    code.setComCode(true);
    ecu.qin->add<Parameter>("Speed").setStorage({.dataRef = {0x100, 2}});
    ecu.addRegion("Codes", {0, 4});
    ecu.start();
    // The log code refers to 8 bytes from 0x100, which include the 2 bytes of Speed. This is what
    // ties the channel to the ECU's source.
    ecu.set("Log Code 1", {DataRef{0x100, 8}.toComCode().to32(), quor::TaggedNumber::ComCode32});

    LoggerSetupStu setup;
    setup.create(EQUIP_ECU_LOGGER, ecu.calibration.get(), ecu.qin.get());
    ASSERT_EQ(setup.file().sources.size(), 1);
    ASSERT_EQ(setup.file().outputs.size(), 1);
    EXPECT_EQ(setup.file().outputs[0]->upstream(), setup.file().sources[0].get());
    EXPECT_EQ(setup.findChannel("Speed")->source()->name, "ECU Slow 1");
    ASSERT_EQ(setup.sensors.rowCount(), 1);
    EXPECT_EQ(setup.sensors.getText(setup.sensors.index(0, 0)), "Speed");
    // Without a calibration, this type can't be created. The exception must come before the old
    // setup is given up.
    EXPECT_THROW(setup.create(EQUIP_ECU_LOGGER), quor::InternalException);
    EXPECT_TRUE(setup.findChannel("Speed")) << "the setup stays";

    // A weak pointer doesn't keep the channel alive, so it shows whether lists or sources still
    // hold on to it after the next create().
    const std::weak_ptr<LogChannelInfo> speed = setup.findChannel("Speed");
    setup.create(EQUIP_JW24);
    EXPECT_TRUE(speed.expired()) << "the old channel stays in memory";
}
