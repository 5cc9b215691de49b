/*
 * Checks frame limits, bit timing, port identifiers and the list of ports against tables of
 * literal values. The first tests call functions that need no hardware. The last two create ports
 * or list what the system offers, so they assert only what holds with no adapter plugged in.
 * Identifier text links the parts: a port ID writes it, the parser reads it back, and the list is
 * searched with it.
 */
#include "can/ports/can_port_id.h"

#include <gmock/gmock.h>

#include "can/ports/can_port_id_model.h"
#include "can/ports/port_fixtures.h"

using namespace quor;

// The pairs straddle each limit: 0x7FF is the last standard identifier and 0x1FFFFFFF the last
// extended one. FD allows 12 bytes but not 10, because its longer frames have only certain
// lengths.
TEST(CanPortBasics, FramesFitTheirBus) {
    struct Case {
        CanFrame frame;
        bool isValid;
    };
    const Case cases[] = {
        {{.identifier = 0x7FF, .length = 8}, true},
        {{.identifier = 0x800}, false},
        {{.identifier = 0x1FFFFFFF, .isExtended = true, .isRemote = true, .length = 8}, true},
        {{.identifier = 0x20000000, .isExtended = true}, false},
        {{.length = 12}, false},
        {{.isFd = true, .length = 12}, true},
        {{.isFd = true, .length = 10}, false},
        {{.isFd = true, .length = 65}, false},
    };
    for (const auto& [frame, isValid] : cases)
        EXPECT_EQ(frame.isValid(), isValid) << &frame - &cases[0].frame;
    EXPECT_THAT(messageThrownBy([&] { cases[1].frame.validate(); }),
                testing::StartsWith("CAN frame ID 2048 or length 0 is invalid."));
    // The word puts flags above the 29 identifier bits: 0x1FFFFFFF with 0x80000000 for extended
    // and 0x40000000 for remote gives 0xDFFFFFFF.
    EXPECT_EQ(identifierWord(cases[2].frame.id()), 0xDFFFFFFF);
    EXPECT_EQ(canIdOfIdentifierWord(0x98FF0001), CanId::extended(0x18FF0001));
}

// 650,000 lies 150,000 from both 800,000 and 500,000, so the tie goes to the lower rate. One more
// bit per second tips it upwards.
TEST(CanPortBasics, TheNearestRateIsTheLowerOfTwo) {
    constexpr uint64_t rates[] = {1'000'000, 800'000, 500'000, 5'000};
    for (const auto [wanted, rate] : {std::pair{2'000'000, 1'000'000u},
                                      {800'000, 800'000},
                                      {650'000, 500'000},
                                      {650'001, 800'000},
                                      {600'000, 500'000},
                                      {1, 5'000}})
        EXPECT_EQ(nearestBitRate(rates, wanted), rate) << wanted;
}

// Each phase holds prescaler, tseg1, tseg2 and sjw. In the first case 1 + 127 + 32 = 160 ticks of
// the 80 MHz clock give 500,000 bit/s, sampled at 128/160 = 80%. The last case asks for 40% but
// gets 40/80 = 50%.
TEST(CanPortBasics, FdRegistersPreferEqualAndSmallPrescalers) {
    struct Case {
        CanBitTiming wanted;
        CanFdTiming::Phase nominal, data;
    };
    const Case cases[] = {
        {{500'000, 2'000'000, 80, 80}, {1, 127, 32, 32}, {1, 31, 8, 8}},
        {{1'000'000, 1'000'000, 87.5, 87.5}, {4, 17, 2, 2}, {4, 17, 2, 2}},
        {{500'000, 4'000'000, 87.5, 75}, {1, 139, 20, 20}, {1, 14, 5, 5}},
        {{1'000'000, 8'000'000, 80, 75}, {1, 63, 16, 16}, {1, 7, 2, 2}},
        {{1'000'000, 8'000'000, 40, 40}, {1, 39, 40, 40}, {1, 4, 5, 5}},
    };
    for (const auto& [wanted, nominal, data] : cases) {
        const auto found = findCanFdTiming(wanted);
        ASSERT_TRUE(found);
        EXPECT_EQ(found->nominal, nominal) << formatPcanFdBitrate(wanted);
        EXPECT_EQ(found->data, data) << formatPcanFdBitrate(wanted);
    }
    EXPECT_EQ(
        formatPcanFdBitrate(cases[0].wanted),
        "f_clock=80000000, nom_brp=1, nom_tseg1=127, nom_tseg2=32, nom_sjw=32, data_brp=1, data_tseg1=31, "
        "data_tseg2=8, data_sjw=8");
    // A rate that doesn't divide the clock, a zero rate and one above the clock give an empty
    // string, not an approximation.
    for (const CanBitTiming impossible :
         {CanBitTiming{3'000'000, 4'000'000}, {500'000, 0}, {0, 1}, {500'000, 80'000'001}})
        EXPECT_EQ(formatPcanFdBitrate(impossible), "");
}

TEST(CanPortBasics, IdentifiersAreReadBackAndOlderOnesToo) {
    for (const CanPortID& id :
         {CanPortID{"Pit \"wall\" <ü>", PortType::CanOverUdp, 0, "car.local", 4000, 4001},
          CanPortID{"USB", PortType::PCan, 81}, CanPortID()})
        EXPECT_EQ(parseCanPortID(id.identifier()), id) << id.identifier();
    EXPECT_THAT((CanPortID{"A", PortType::Qsb, 3}.identifier()),
                testing::HasSubstr(R"(name="A" type="QSB" dev="3")"));
    // The parser also takes single quotes, a missing name and ndev in place of dev, and maps all
    // three type names to Qsb.
    for (const std::string type : {"QSB", "ZSB", "RUD"})
        EXPECT_EQ(parseCanPortID("<port type='" + type + "' ndev='2'/>"), (CanPortID{"", PortType::Qsb, 2}));
    for (const char* other : {"", "CAN over UDP", "<port", "<other type='PCAN'/>", "<port type='Laser'/>"})
        EXPECT_TRUE(parseCanPortID(other).isNone()) << other;
}

TEST(CanPortBasics, OnlyAdaptersWithDriversHavePorts) {
    for (const PortType type : {PortType::PCan, PortType::KvaserCan, PortType::ShiftecCan}) {
        // A missing adapter shows only on opening. A type without a driver gives a null port, and
        // a device number that doesn't fit throws, both at creation.
        const CanPortPtr port = CanPortID{"", type, 99}.createPort();
        EXPECT_NE(port->open({}), CanStatus::Ok);
        EXPECT_EQ(port->openFailure(), "The adapter is not connected.");
    }
    EXPECT_FALSE((CanPortID{"", PortType::VectorCan, 0}.createPort()));
    EXPECT_THROW((CanPortID{"", PortType::PCan, 300}.createPort()), narrow_cast_error);
}

TEST(CanPortBasics, TheListEndsWithUdpAndFindsPortsWhateverTheyAreCalled) {
    CanPortIDModel model;
    model.refresh();
    EXPECT_EQ(model.rows().back(), (CanPortID{"CAN over UDP", PortType::CanOverUdp, 0}));
    EXPECT_EQ(model.getHeaderText(0), "CAN Port");
    // The name plays no part in the search, but the host does, so "far" finds nothing.
    EXPECT_EQ(model.find(CanPortID{"UDP", PortType::CanOverUdp, 0}.identifier()), model.rows().back());
    EXPECT_TRUE(model.find(CanPortID{"CAN over UDP", PortType::CanOverUdp, 0, "far"}.identifier()).isNone());
    EXPECT_TRUE(model.find("no XML").isNone());
}
