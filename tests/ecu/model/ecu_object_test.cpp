/*
 * Checks what options and arrays have in common as objects in ECU memory: byte order, writing
 * within limits, element addresses, stepping, overlap, profiles and their stored records. The
 * tests set up storage on a definition, then compare values read through the object with bytes in
 * the fixture's calibration. Going through both sides shows that layout, limits and masks act
 * alike for reading and writing. The record test needs no memory and instead writes an object to
 * an archive and reads it back for each version.
 */
#include "ecu/model/ecu_object.h"

#include <gtest/gtest.h>

#include "ecu/archive/qin_archive.h"
#include "ecu/model/array_object.h"
#include "ecu/model/region.h"
#include "ecu/model/test_definition.h"
#include "framework/serial/archive/archive_errors.h"

using namespace quorcom;
using enum TaggedNumber::Tag;
using quor::ByteOrder;

namespace {

using Bytes = std::vector<uint8_t>;

class EcuObjects : public testing::Test, protected TestDefinition {};

} // namespace

TEST_F(EcuObjects, TakeTheirByteOrderFromThemselvesTheirRegionOrTheDefinition) {
    Option& option = addOption(UInt32);
    calibration.put(0x1000, {1, 2, 3, 4});
    // Neither option nor region sets an order yet, so the definition's applies, with the highest
    // byte first.
    EXPECT_EQ(option.readRaw({}, nullptr).value, 0x01020304);
    Region& region = qin.add<Region>();
    region.regionSize = 0x100;
    region.startRef = {0x1000};
    // The end is inclusive: 0x1000 to 0x10FF are the 0x100 bytes of regionSize.
    region.endRef = {0x10FF};
    region.endianMode = ByteOrder::Little;
    qin.setCalibration(&calibration);
    EXPECT_TRUE(option.isInRegion(nullptr));
    EXPECT_EQ(option.readRaw({}, nullptr).value, 0x04030201);

    // Swapping within pairs turns 1 2 3 4 into 2 1 4 3, which is then read in little or big order.
    // With three bytes the last one has no partner and stays in place: 2 1 3.
    const struct {
        uint32_t size;
        ByteOrder order;
        int value;
    } cases[] = {
        {4, ByteOrder::LittleOfSwappedPairs, 0x03040102}, {4, ByteOrder::BigOfSwappedPairs, 0x02010403},
        {1, ByteOrder::LittleOfSwappedPairs, 1},          {1, ByteOrder::BigOfSwappedPairs, 1},
        {3, ByteOrder::LittleOfSwappedPairs, 0x030102},   {3, ByteOrder::BigOfSwappedPairs, 0x020103}};
    for (const auto& each : cases) {
        option.setStorage({.dataRef = {0x1000, each.size}, .endianMode = each.order});
        EXPECT_EQ(option.readRaw({}, nullptr).value, each.value);
        EXPECT_TRUE(option.writeRaw(each.value, {}, keepState, nullptr));
        // Writing back the value just read must restore the same bytes, which shows that both
        // directions use the same order.
        EXPECT_EQ(calibration.get(0x1000, 4), (Bytes{1, 2, 3, 4}));
    }
}

TEST_F(EcuObjects, WriteOnlyWhatTheyCanHoldAndMay) {
    Option& option = addOption(UInt64);
    const auto write = [&](TaggedNumber raw) { return option.writeRaw(raw, {}, keepState, nullptr); };
    // 2^64 is one more than a UInt64 can hold and is limited to the largest value, just as -1
    // below becomes 0. An absent number or NaN is refused and leaves the memory alone.
    EXPECT_TRUE(write(0x1p64));
    EXPECT_EQ(calibration.get(0x1000, 8), Bytes(8, 0xFF));
    EXPECT_FALSE(write({}));
    EXPECT_FALSE(write(TaggedNumber::quietNaN()));
    EXPECT_EQ(calibration.get(0x1000, 8), Bytes(8, 0xFF));
    EXPECT_TRUE(write(-1));
    EXPECT_EQ(calibration.get(0x1000, 8), Bytes(8, 0));

    // The validator may replace the number as well as refuse it: 4 is stored as 8, and 10 is not
    // stored.
    calibration.setValidator([](const TaggedNumber& raw, auto&, auto&) {
        return raw > 9 ? std::nullopt : std::optional(raw * 2.0);
    });
    EXPECT_TRUE(write(4));
    EXPECT_FALSE(write(10));
    EXPECT_EQ(option.readRaw({}, nullptr).value, 8);
    qin.setCalibration(nullptr);
    EXPECT_FALSE(write(1));
    EXPECT_EQ(option.readRaw({}, nullptr).state, noDataState);
}

TEST_F(EcuObjects, SetTheBitOfAMaskedTruthValue) {
    const Option& option = addOption(Bool, {}, 0x04);
    calibration.put(0x1000, {0xA3});
    EXPECT_TRUE(option.writePhysical(1.0, {}, keepState, nullptr));
    // Only bit 2 changes: 0xA3 gains 0x04 and becomes 0xA7, and the next write takes it away
    // again.
    EXPECT_EQ(calibration.get(0x1000, 1), Bytes{0xA7});
    EXPECT_TRUE(option.writePhysical(0.0, {}, keepState, nullptr));
    EXPECT_EQ(calibration.get(0x1000, 1), Bytes{0xA3});
}

TEST_F(EcuObjects, HaveNoValueWithoutDataOnlyInDefinitionsFromA2l) {
    Option& option = addOption(UInt8, {.offset = -40.0});
    // Nothing has been put at the address, so raw counts as 0 and the offset gives -40. In a
    // definition from A2L there is no value instead, unless the option is excluded.
    EXPECT_EQ(option.readPhysical({}, nullptr).value, -40);
    qin.fromA2l = true;
    EXPECT_EQ(option.readPhysical({}, nullptr).value.tag, None);
    EXPECT_TRUE(option.readText({}, nullptr).value.empty());
    option.flags.excluded = true;
    EXPECT_EQ(option.readPhysical({}, nullptr).value, -40);
}

TEST_F(EcuObjects, FindTheirElements) {
    ArrayObject map(qin, {0x100, 2}, {4, 5});
    const auto addressOf = [&](const Dimensions& position) {
        return map.dataReference(position, nullptr).address;
    };
    // The last index varies fastest: 1 * 5 + 2 is element 7, of two bytes.
    EXPECT_EQ(addressOf({1, 2}), 0x100U + 7 * 2);
    map.setStorage({.dataRef = {0x100, 2}, .elementPadding = 1, .indexMode = IndexMode::FirstVariesFastest});
    // Now the first index varies fastest, so the element is 2 * 4 + 1, and the padding makes each
    // element three bytes apart.
    EXPECT_EQ(addressOf({1, 2}), 0x100U + 9 * 3);
    // An address in the middle of an element also finds that element's position.
    EXPECT_EQ(map.addressToPosition(0x100 + 9 * 3 + 1, nullptr), (Dimensions{1, 2}));
    EXPECT_TRUE(map.addressToPosition(0xFF, nullptr).empty());
    // 20 elements at 3 bytes are 60, less the padding after the last one.
    EXPECT_EQ(map.dataSize(nullptr), 59U);
    EXPECT_THROW(addressOf({1}), quor::Exception);

    // A position of the right rank but outside the shape has no address, so writes fail and reads
    // give no value. A position of the wrong rank throws instead.
    EXPECT_EQ(addressOf({4, 0}), DataRef::noAddress);
    EXPECT_FALSE(map.writeRaw(1, {4, 0}, keepState, nullptr));
    EXPECT_EQ(map.readPhysical({0, 5}, nullptr).value.tag, None);
    EXPECT_TRUE(calibration.memory.empty());

    map.axes[0].allocated = map.axes[1].allocated = 8;
    map.setStorage({.dataRef = {0x100, 2}, .hasStaticLayout = true});
    // A static layout counts with the allocated size, not the current one: 1 * 8 + 2 is element
    // 10.
    EXPECT_EQ(addressOf({1, 2}), 0x100U + 10 * 2);
    map.setDataRef({0xFFFFFFF0, 2});
    EXPECT_EQ(addressOf({1, 2}), DataRef::noAddress) << "addresses don't wrap around";
}

TEST_F(EcuObjects, StepWithinTheirBits) {
    // A step counts in units of the mask's lowest bit and stops at the ends of the field: 0x10
    // plus two steps under 0x70 is 0x30. A signed field has its sign in the mask's highest bit, so
    // 0x0FFF spans -2048 to 2047. The Double moves by 2 per step at 200.
    const struct {
        TaggedNumber::Tag type;
        uint64_t mask;
        TaggedNumber raw;
        int steps;
        TaggedNumber stepped;
    } cases[] = {{UInt8, 0, 250, 10, 255},         {Int8, 0, -120, -10, -128},
                 {UInt8, 0x70, 0x10, 2, 0x30},     {UInt8, 0x70, 0x10, -2, 0},
                 {UInt8, 0x70, 0x60, 9, 0x70},     {Int16, 0x0FFF, 0, -1, -1},
                 {Int16, 0x0FFF, 0, -5000, -2048}, {Int16, 0x0FFF, 0, 5000, 2047},
                 {UInt8, 0x08, 0, 1, 8},           {UInt8, 0x08, 8, -3, 0},
                 {Int8, 0x80, 0, 1, -128},         {UInt64, 3ULL << 62, 0, 5, 3ULL << 62},
                 {Double, 0, 200.0, 2, 204.0}};
    for (const auto& each : cases)
        EXPECT_EQ(addOption(each.type, {}, each.mask).stepRaw(each.raw, each.steps, {}, nullptr),
                  each.stepped);
}

TEST_F(EcuObjects, KnowWhoSharesTheirBits) {
    Option &low = addOption(UInt16, {}, 0x0F), &high = addOption(UInt16, {}, 0xF0), &whole = addOption(UInt8);
    high.setDataRef({0x1000, 2});
    whole.setDataRef({0x1001, 1});
    EXPECT_TRUE(low.sharesMemory(high));
    EXPECT_FALSE(low.overlaps(high));
    // With the high byte first, the mask 0x0F lies in the second byte, at 0x1001, where the other
    // option is.
    EXPECT_TRUE(low.overlaps(whole));
    EXPECT_FALSE(low.overlaps(low));
    EXPECT_EQ(low.objectsAtSameAddress(), std::vector<const EcuObject*>{&high});
    whole.setDataRef({0x1001, 1, 1});
    EXPECT_FALSE(low.overlaps(whole));
}

TEST_F(EcuObjects, AreShownByAChoiceOfProfiles) {
    Option& option = addOption(UInt8);
    const auto isIn = [&](std::vector<int> choice) { return option.isInProfiles(choice); };
    EXPECT_TRUE(isIn({}) && isIn({withoutProfile}) && isIn({anyProfile}));
    EXPECT_FALSE(isIn({skippedProfile}) || isIn({2}));
    option.profiles = {2};
    // One common profile is enough; the 5 that the option lacks does no harm.
    EXPECT_TRUE(isIn({5, 2}) && isIn({anyProfile}));
    EXPECT_FALSE(isIn({withoutProfile}));
}

TEST_F(EcuObjects, ReadTheirRecordsBackInEveryVersion) {
    Option& option = addOption(UInt16);
    option.setStorage({.dataRef = {0x1234, 2},
                       .isSigned = true,
                       .endianMode = ByteOrder::Little,
                       .bitShift = -3,
                       .elementPadding = 6});
    option.setName("Öl");
    option.setOldNames({"Oil"});
    option.setAttribute("k", "v");
    option.setDynamicNameOption(4);
    option.flags = {.readOnly = true, .hidden = true, .discrete = true};
    option.longIdentifier = "long";
    option.description = "text";
    option.categories = {3};
    option.defaultValues = {1, 2};
    option.viewRange = {-5, {}};
    using enum QinVersion;
    for (QinVersion version = V2_00; version != Unknown; version = nextQinVersion(version)) {
        SCOPED_TRACE(*qinVersionName(version));
        QinArchive written(version);
        int warnings = 0;
        written.warnings.connect([&] { ++warnings; });
        // The qualified call bypasses any override in Option, so only the part of the record that
        // EcuObject writes is tested.
        option.EcuObject::serialize(written);
        // Before V3_32 the bit shift and the long identifier are lost, as the checks below show,
        // and two warnings are expected. Older versions lose further properties without more
        // warnings.
        EXPECT_EQ(warnings, version < V3_32 ? 2 : 0);

        const std::string bytes(written.contents());
        QinArchive archive(bytes, version);
        Option read;
        read.EcuObject::serialize(archive);
        EXPECT_EQ(archive.position(), bytes.size());
        EXPECT_EQ(read.name(), "Öl");
        EXPECT_EQ(read.oldName(0), "Oil");
        EXPECT_EQ(read.attribute("k"), "v");
        EXPECT_EQ(read.rawType(nullptr), Int16);
        EXPECT_EQ(read.storage().dataRef, option.storage().dataRef);
        EXPECT_EQ(read.defaultValues, option.defaultValues);
        EXPECT_EQ(read.viewRange.minimum, -5);
        EXPECT_EQ(read.viewRange.maximum.tag, None);
        EXPECT_EQ(read.validRange.minimum.tag, None);
        EXPECT_FALSE(read.isWritable(nullptr));
        EXPECT_EQ(read.categoryCount(), version >= V3_22 ? 1U : 0U);
        EXPECT_EQ(read.description.empty(), version < V3_23);
        EXPECT_EQ(read.isHidden(), version >= V3_27);
        EXPECT_EQ(read.dynamicNameOption(), version >= V3_28 ? 4 : -1);
        EXPECT_EQ(read.storage().bitShift, version >= V3_32 ? -3 : 0);
        EXPECT_EQ(read.longIdentifier.empty(), version < V3_32);

        // Each of these lengths is short of the full record, so reading must throw and not return
        // a partly filled object.
        for (size_t length = 0; length < bytes.size(); length += 3) {
            QinArchive cut(bytes.substr(0, length), version);
            EXPECT_THROW(Option().EcuObject::serialize(cut), quor::ArchiveReadFailException);
        }
    }
}
