/*
 * Checks how a region stores its check value and how sets and maps of address ranges behave. The
 * region test writes through the calibration of a `TestDefinition` and reads the bytes back in two
 * byte orders. The set test uses fixed ranges, while the map test compares its queries with a
 * plain search over the same ranges.
 */
#include "ecu/model/region.h"

#include <random>

#include <gtest/gtest.h>

#include "ecu/model/address_ranges.h"
#include "ecu/model/test_definition.h"

using namespace quorcom;

TEST(Regions, KeepTheirCheckValueInTheirByteOrder) {
    TestDefinition test;
    Region& region = test.qin.add<Region>();
    region.set(0x1000, {0x8000}, {}, "Main", 0);
    region.endRef = {0x8FFE, 2};
    // Nothing has been written at 0x8FFE yet, so the calibration has no data there and the number
    // is empty.
    EXPECT_EQ(region.readCheckValue(nullptr).tag, TaggedNumber::None);
    EXPECT_TRUE(region.writeCheckValue(0xABCD, 0, nullptr));
    EXPECT_EQ(test.calibration.get(0x8FFE, 2), (std::vector<uint8_t>{0xAB, 0xCD}));
    // Only the reading changes: AB CD stay in memory and now give 0xCDAB.
    region.endianMode = quor::ByteOrder::Little;
    EXPECT_EQ(region.readCheckValue(nullptr), 0xCDAB);
    region.endRef.size = 17;
    EXPECT_THROW(region.readCheckValue(nullptr), std::domain_error);
}

TEST(Regions, OfARangeSetJoinWhereTheyTouch) {
    AddressRangeSet set;
    // 0x100 + 0x10 ends at 0x110, where the first range starts, so the two become one of 0x14
    // bytes. Extension 1 stays apart, and empty ranges vanish.
    set.insertAll(std::vector<DataRef>{{0x110, 4}, {0x100, 4, 1}, {0x100, 0x10}, {0x104, 2}, {0x300, 0}, {}});
    EXPECT_EQ(set.ranges(), (std::vector<DataRef>{{0x100, 0x14}, {0x100, 4, 1}}));
    const std::pair<DataRef, bool> cases[] = {{{0xFF, 1}, false},     {{0xFF, 2}, true},
                                              {{0x113, 1}, true},     {{0x114, 1}, false},
                                              {{0x108, 1, 1}, false}, {{0, 0x1000}, true}};
    for (const auto& [range, overlaps] : cases) EXPECT_EQ(set.overlaps(range), overlaps) << range.address;
}

TEST(Regions, OfARangeMapAreFoundHoweverManyOverlap) {
    std::minstd_rand random;
    AddressRangeMap map;
    std::vector<DataRef> added;
    const auto anyRange = [&] {
        return DataRef{uint32_t(random() % 300), uint32_t(random() % 40), uint16_t(random() % 2)};
    };
    for (uint64_t identifier = 0; identifier < 100; ++identifier)
        map.add(added.emplace_back(anyRange()), identifier);
    // An emptied entry keeps its place, so places still equal identifiers and the search below
    // skips it.
    for (uint64_t identifier = 0; identifier < 100; identifier += 3)
        map.remove(std::exchange(added[identifier], {}), identifier);
    for (int round = 0; round < 1000; ++round) {
        const DataRef range = anyRange();
        std::vector<uint64_t> expected;
        for (uint64_t identifier = 0; identifier < added.size(); ++identifier)
            if (!range.isEmpty() && !added[identifier].isEmpty() && added[identifier].overlaps(range))
                expected.push_back(identifier);
        ASSERT_EQ(map.query(range), expected) << range.address << '+' << range.size;
    }
    // A map that stored each pair of overlapping ranges would take gigabytes.
    for (uint32_t size = 1; size <= 30'000; ++size) map.add({0x10000, size}, 1000 + size);
    // Offset 29,998 lies only in the ranges of 29,999 and 30,000 bytes.
    EXPECT_EQ(map.query({0x10000 + 29'998, 1}), (std::vector<uint64_t>{30'999, 31'000}));
}
