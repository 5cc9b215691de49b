/*
 * Tests how typed members and variants are kept in the values of a store item. A VidProperty holds
 * a member of its own: load() and store() carry it from and to the item, set() does both for a new
 * value and tells whether it wrote, and exchange() connects the item with an archive. getVariant()
 * and setVariant() do without a member and choose the stored form by the vid. The tests therefore
 * often read the item directly, to see the bytes and not the member.
 */
#include "setup/store/vid_property.h"

#include <algorithm>
#include <limits>

#include <gtest/gtest.h>

#include "framework/serial/xml/archive_xml_doc.h"
#include "setup/store/ids.h"
#include "setup/store/session.h"
#include "setup/store/setup_item_adaptor.h"
#include "setup/store/variant_value.h"

namespace {

enum class Direction : uint8_t { Up, Down };

// Both suites use this fixture under two aliases, which give the tests their suite names. `item`
// is appended to the session and must be declared after it.
class ItemValues : public testing::Test {
  protected:
    Velmora5::Session session;
    SetupItemAdaptor item = Velmora5::appendItem(session.root(), TID_GAUGE);
};

using VidPropertyTest = ItemValues;
using VariantValue = ItemValues;

} // namespace

TEST_F(VidPropertyTest, ComparesWhatIsWantedAndWritesWhatIsAllowed) {
    // The member is signed, the stored value unsigned. The function limits what is written to 100,
    // and 30 stands in while the item has no value.
    VidProperty<VID_SIZEX, int16_t, uint16_t> width(
        30, [](int16_t wanted) { return std::min<int16_t>(wanted, 100); });
    width.load(item);
    EXPECT_EQ(width.value(), 30);
    EXPECT_TRUE(width.set(item, 150));
    EXPECT_EQ(item.getValueTP<uint16_t>(VID_SIZEX), 100);
    // Puts 150 into the item past the limit. Asking for 150 then writes nothing, because the
    // wanted value is compared before it is limited; otherwise the item would be set back to 100.
    item.insertValueT<uint16_t>(VID_SIZEX, 150);
    EXPECT_FALSE(width.set(item, 150));
    EXPECT_EQ(width.value(), 150);
    // Changes the member alone; the item follows with store(). As 16 unsigned bits, -5 is 65536 -
    // 5 = 65531, or 0xFFFB.
    width.assign(-5);
    EXPECT_TRUE(width.store(item));
    EXPECT_FALSE(width.store(item));
    EXPECT_EQ(item.getValueTP<uint16_t>(VID_SIZEX), 0xFFFB);
}

TEST_F(VidPropertyTest, WritesOnlyChanges) {
    VidProperty<VID_BOOL, bool> flag;
    // A byte other than 0 or 1 counts as true, so setting true leaves the 5 alone.
    item.insertValueT<uint8_t>(VID_BOOL, 5);
    EXPECT_FALSE(flag.set(item, true));
    EXPECT_TRUE(flag.set(item, false));
    VidProperty<VID_MAX, double> maximum;
    const double nan = std::numeric_limits<double>::quiet_NaN();
    EXPECT_TRUE(maximum.set(item, nan));
    // NaN is not equal to itself, so it is written again although nothing changed.
    EXPECT_TRUE(maximum.set(item, nan));
    VidProperty<VID_VARSTR, quor::String> message;
    // A missing value differs from an empty text: the first call has to create it.
    EXPECT_TRUE(message.set(item, ""));
    EXPECT_FALSE(message.set(item, ""));
    VidProperty<VID_TEXT_RGB, quor::ColourRgba, uint32_t> colour;
    EXPECT_TRUE(colour.set(item, {1, 2, 3}));
    EXPECT_FALSE(colour.set(item, {1, 2, 3}));
    // The first component goes into the lowest byte, the third into the highest one used.
    EXPECT_EQ(item.getValueTP<uint32_t>(VID_TEXT_RGB), 0x030201u);
}

TEST_F(VidPropertyTest, ArchivesHoldWhatTheItemHolds) {
    VidProperty<VID_DIRECTION, Direction> direction(Direction::Up);
    VidProperty<VID_VARSTR, quor::String> message;
    VidProperty<VID_MAX, double> maximum(10);
    direction.set(item, Direction::Down);
    message.set(item, "Öl");
    // Serves storing and loading, so both use the same element names.
    const auto exchange = [&](quor::Archive& archive, SetupItemAdaptor& with) {
        direction.exchange(archive, with, "direction");
        message.exchange(archive, with, "message");
        maximum.exchange(archive, with, "maximum");
    };
    quor::ArchiveXmlDoc stored(quor::ArchiveMode::Store);
    exchange(stored, item);
    const std::string xml = stored.toStdString();
    EXPECT_NE(xml.find("<direction>1</direction>"), xml.npos) << xml;
    // The item never got a maximum. The default of 10 stays out of the archive, or loading would
    // turn it into a stored value.
    EXPECT_EQ(xml.find("maximum"), xml.npos) << xml;

    SetupItemAdaptor other = Velmora5::appendItem(session.root(), TID_GAUGE);
    // The archive has no maximum, so loading must leave this 20 alone. The other two members still
    // hold the values to be loaded, and the item must get them nevertheless.
    maximum.set(other, 20);
    quor::ArchiveXmlDoc loaded(quor::ArchiveMode::Load);
    loaded.parseBytes(xml);
    exchange(loaded, other);
    EXPECT_EQ(other.getValueTP<Direction>(VID_DIRECTION), Direction::Down);
    EXPECT_EQ(other.getString(VID_VARSTR), "Öl");
    EXPECT_EQ(other.getValueTP<double>(VID_MAX), 20);
}

TEST_F(VariantValue, TakesTheFormOfItsVid) {
    // What is read may differ from what was written, because the vid decides the form. VID_AUTO
    // keeps one byte, so "300" becomes 300 - 256 = 44. The 3'000'000'000 is beyond a signed 32-bit
    // number and has to come back unsigned. The data contain a zero, which must not end them.
    const struct {
        uint16_t vid;
        quor::Variant written, read;
    } cases[] = {
        {1113, 5, true},
        {VID_AUTO, "300", 44},
        {VID_IDNUM, "300", 300},
        {VID_TYPE, 3'000'000'000u, 3'000'000'000u},
        {VID_BITMASK_64, ~0ull, ~0ull},
        {VID_MAX, "2.5", 2.5},
        {VID_CREATE_DATE, 1, 1.0},
        {VID_NAME, 2.5, "2.5"},
        {VID_FIN_FILE, "a.fin", "a.fin"},
        {VID_VERSION, "1.02", "1.02"},
        {VID_RECADDR, 0x123456, 0x123456u},
        {VID_DATA, std::vector<char>{1, 0, 2}, std::vector<char>{1, 0, 2}},
    };
    for (const auto& each : cases) {
        EXPECT_TRUE(getVariant(item, each.vid).isEmpty()) << each.vid;
        EXPECT_TRUE(setVariant(item, each.vid, each.written)) << each.vid;
        const quor::Variant read = getVariant(item, each.vid);
        EXPECT_EQ(read, each.read) << each.vid;
        // Compares the type as well, so that the test doesn't depend on whether variants of
        // different types can be equal.
        EXPECT_EQ(read.type(), each.read.type()) << each.vid;
        // A null variant deletes the value instead of storing an empty one.
        EXPECT_TRUE(setVariant(item, each.vid, quor::Variant::null()));
        EXPECT_FALSE(item.hasValue(each.vid)) << each.vid;
    }
    // A number for a data value and a vid without a known form are refused with false; a text that
    // is not a number throws.
    EXPECT_FALSE(setVariant(item, VID_DATA, 5));
    EXPECT_FALSE(setVariant(item, 1300, 5));
    EXPECT_THROW(setVariant(item, VID_AUTO, "red"), quor::Exception);
}
