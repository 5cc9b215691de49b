/*
 * Checks how numbers, texts, colours, identifiers and raw bytes are written to an item and read
 * back. It also covers wrong sizes, missing values and an item that has been removed. The
 * parameterised tests expect the same results from a bare handle and from a node, and each run
 * starts with a new session and an item without values, so the order of the tests doesn't matter.
 */
#include "setup/store/value_interface.h"

#include <limits>
#include <stdexcept>

#include <gtest/gtest.h>

#include "framework/base/exception.h"
#include "plain_node.h"
#include "setup/store/ids.h"
#include "setup/store/session.h"
#include "setup/store/setup_item_adaptor.h"

namespace {

// Returns the text of the exception, so a test can check which function refused the call;
// "nothing" means that the action returned normally. Exceptions that don't derive from
// std::exception pass through.
std::string thrownBy(const std::function<void()>& action) {
    try {
        action();
    } catch (const std::exception& exception) {
        return exception.what();
    }
    return "nothing";
}

/// Runs each test on a store's item, directly and through a node as in an open setup.
class ValueInterfaceTest : public testing::TestWithParam<bool> {
  protected:
    // Each member is initialised from the one before it, so their order must stay.
    Velmora5::Session session;
    Velmora5::ItemHandle stored = Velmora5::appendItem(session.root(), TID_OUTPUT);
    SetupItemAdaptor item = GetParam() ? SetupItemAdaptor(new PlainNode(stored)) : SetupItemAdaptor(stored);
};

// The parameter false gives the suffix BareStore, true gives OpenSetup.
INSTANTIATE_TEST_SUITE_P(BothForms, ValueInterfaceTest, testing::Bool(),
                         [](const auto& info) { return info.param ? "OpenSetup" : "BareStore"; });

} // namespace

TEST_P(ValueInterfaceTest, NumbersReadBackInTheSizeOfTheirValue) {
    EXPECT_EQ(item.getValueTP<uint16_t>(VID_IDNUM), std::nullopt);
    EXPECT_TRUE(item.insertValueT<uint8_t>(VID_AUTO, 200));
    EXPECT_TRUE(item.insertValueT<uint16_t>(VID_IDNUM, 0xABCD));
    EXPECT_TRUE(item.insertValueT<int32_t>(VID_TYPE, -5));
    EXPECT_TRUE(item.insertValueT<double>(VID_MAX, 0.1));
    // All 64 bits are set, so a pass through a narrower type would show.
    EXPECT_TRUE(item.insertValueT<uint64_t>(VID_BITMASK_64, ~0ull));
    EXPECT_EQ(item.getValueTP<uint8_t>(VID_AUTO), 200);
    EXPECT_EQ(item.getValueTP<uint16_t>(VID_IDNUM), 0xABCD);
    EXPECT_EQ(item.getValueTP<int32_t>(VID_TYPE), -5);
    EXPECT_EQ(item.getValueTP<double>(VID_MAX), 0.1);
    EXPECT_EQ(item.getValueTP<uint64_t>(VID_BITMASK_64), ~0ull);
}

TEST_P(ValueInterfaceTest, AnotherSizeThanTheValuesIsRefused) {
    const std::string read = "ValueInterface::getValueTP: incorrect sizeof";
    EXPECT_EQ(thrownBy([&] { item.getValueTP<uint32_t>(VID_IDNUM); }), read);
    // changeValueT() reads the old value first, so the message names the reading function.
    EXPECT_EQ(thrownBy([&] { item.changeValueT<uint8_t>(VID_IDNUM, 1); }), read);
    EXPECT_EQ(thrownBy([&] { item.insertValueT<uint8_t>(VID_TYPE, 1); }),
              "ValueInterface::insertValueT: incorrect sizeof");
    for (const auto& access : {std::function<void()>([&] { item.getValueTP<uint32_t>(VID_VERSION); }),
                               std::function<void()>([&] { item.getValueTP<uint64_t>(VID_VERSION); })})
        EXPECT_EQ(thrownBy(access), read);
    // The refusals depend on the VID's size, not on a stored value: the item had none, and none
    // was written.
    EXPECT_TRUE(item.getValueList().empty());
}

TEST_P(ValueInterfaceTest, AValueOfAnotherSizeGivesTheFallback) {
    item.insertValueT<uint32_t>(VID_TYPE, 0x01010101);
    // The value has four bytes. A read that took just the first two would give 0x0101 instead of
    // the fallback 7, and one that took just the first byte would make the bool below true.
    EXPECT_EQ(item.getValueOr<uint16_t>(VID_TYPE, 7), 7);
    EXPECT_FALSE(item.getBool(VID_TYPE, false));
    EXPECT_EQ(item.getValueOr<uint16_t>(VID_IDNUM, 7), 7);
    item.insertValueT<uint8_t>(VID_BOOL, 0);
    EXPECT_FALSE(item.getBool(VID_BOOL, true));
    // Any byte other than 0 reads as true, not just 1.
    item.insertValueT<uint8_t>(VID_BOOL, 5);
    EXPECT_TRUE(item.getBool(VID_BOOL, false));
}

TEST_P(ValueInterfaceTest, OnlyChangesAreWritten) {
    EXPECT_TRUE(item.changeValueT<uint8_t>(VID_BOOL, 5));
    EXPECT_FALSE(item.changeValueT<uint8_t>(VID_BOOL, 5));
    EXPECT_FALSE(item.changeValueT<bool>(VID_BOOL, true)); // 5 already reads as true
    const double nan = std::numeric_limits<double>::quiet_NaN();
    EXPECT_TRUE(item.changeValueT<double>(VID_MAX, nan));
    // NaN is unequal even to itself, so the stored value never counts as unchanged and is written
    // again.
    EXPECT_TRUE(item.changeValueT<double>(VID_MAX, nan));
    EXPECT_TRUE(item.changeString(VID_NAME, "")); // the item lacks the text, it isn't just empty
    EXPECT_FALSE(item.changeString(VID_NAME, ""));
    EXPECT_TRUE(item.changeString(VID_NAME, "rpm"));
}

TEST_P(ValueInterfaceTest, TextsOfAnyLengthReadBack) {
    EXPECT_EQ(item.findString(VID_COMMENT), std::nullopt);
    EXPECT_EQ(item.getString(VID_COMMENT), "");
    EXPECT_TRUE(item.setString(VID_COMMENT, ""));
    EXPECT_EQ(item.findString(VID_COMMENT), quor::String());
    // 127 and 128 characters make 254 and 256 bytes, just below and above 255; 5000 make 10000.
    for (const size_t length : {1, 127, 128, 5000}) { // each character has two bytes
        std::string text;
        while (text.size() < 2 * length) text += "ü";
        EXPECT_TRUE(item.setUtf8(VID_COMMENT, text));
        EXPECT_EQ(item.getUtf8String(VID_COMMENT), text);
        EXPECT_EQ(item.getString(VID_COMMENT).length(), length);
    }
    EXPECT_TRUE(item.setRawString(VID_COMMENT, "\xFC")); // Windows-1252
    EXPECT_EQ(item.getUtf8String(VID_COMMENT), "ü");
    // The raw text comes back as the one byte that was stored, while the UTF-8 read above converts
    // it to two.
    EXPECT_EQ(item.findRawString(VID_COMMENT), "\xFC");
    EXPECT_TRUE(item.setString(VID_NAME, quor::String(std::string(300, 'x'))));
    // The name is shortened although the call succeeds. The comment took 5000 characters above, so
    // the limit belongs to the VID.
    EXPECT_LT(item.getString(VID_NAME).length(), 256u);
}

TEST_P(ValueInterfaceTest, TheVersionIsNoText) {
    // The item has no version at all; the VID alone leads to the refusal.
    EXPECT_EQ(thrownBy([&] { item.getString(VID_VERSION); }), "getUtf16(VID_VERSION) not allowed");
    EXPECT_EQ(thrownBy([&] { item.getUtf8String(VID_VERSION); }), "getUtf8(VID_VERSION) not allowed");
}

TEST_P(ValueInterfaceTest, IdentifiersAreReadInBothForms) {
    const auto uuid = quor::Uuid::fromString("00112233-4455-6677-8899-aabbccddeeff");
    EXPECT_TRUE(item.getUuid().isNil());
    EXPECT_TRUE(item.setUuid(uuid));
    // The hyphens are dropped and the bytes of the first three fields reversed: 00112233 becomes
    // 33221100, 4455 becomes 5544 and 6677 becomes 7766. The last eight bytes keep their order.
    EXPECT_EQ(item.findRawString(VID_UUID_STR), "33221100554477668899aabbccddeeff");
    EXPECT_EQ(item.getUuid(), uuid);
    item.setUtf8(VID_UUID_STR, uuid.toStdString());
    EXPECT_EQ(item.getUuid(), uuid);
}

TEST_P(ValueInterfaceTest, ColoursAreStoredWithoutAlphaAndRedFirst) {
    const quor::ColourRgba red{255, 1, 2, 30};
    // A missing colour gives the fallback, but with alpha 255 instead of its own 30.
    EXPECT_EQ(item.getColour(VID_TEXT_RGB, red), (quor::ColourRgba{255, 1, 2, 255}));
    EXPECT_TRUE(item.setColour(VID_TEXT_RGB, red));
    // Red 255 is the lowest byte, 0xFF, then come green 1 and blue 2, which makes 0x0201FF. The
    // alpha of 30 is lost.
    EXPECT_EQ(item.getValueTP<uint32_t>(VID_TEXT_RGB), 0x0201FFu);
    EXPECT_EQ(item.getColour(VID_TEXT_RGB, {}), (quor::ColourRgba{255, 1, 2, 255}));
}

TEST_P(ValueInterfaceTest, BytesAndDataReadBack) {
    // The length is passed because the first byte is zero and would end the text at once.
    const std::string bytes("\0\1\2\0", 4);
    EXPECT_TRUE(item.setBytes(VID_NAME, bytes));
    EXPECT_EQ(item.getValueSize(VID_NAME), 4u);
    // Setting no bytes removes the value, whereas setValue() with an empty span stores an empty
    // one.
    EXPECT_TRUE(item.setBytes(VID_NAME, {}));
    EXPECT_FALSE(item.hasValue(VID_NAME));
    EXPECT_TRUE(item.insertData(bytes));
    // insertData() also records the number of bytes in a value of its own.
    EXPECT_EQ(item.getValueTP<uint32_t>(VID_DATA_SIZE), 4u);
    const Velmora5::StoredBytes data = item.getBytes(VID_DATA);
    EXPECT_EQ(std::string(data.begin(), data.end()), bytes);
}

TEST_P(ValueInterfaceTest, MissingBytesAreZeros) {
    EXPECT_TRUE(item.setValue(VID_TYPE, std::string_view("\5")));
    // One byte was written to a value of four. The other three read as zeros, so the number is 5.
    EXPECT_EQ(item.getValueTP<uint32_t>(VID_TYPE), 5u);
    const std::string noText = "xyz";
    EXPECT_TRUE(item.setValue(VID_NAME, std::span(noText).first(0)));
    // An empty text, not std::nullopt: the value exists although it has no bytes.
    EXPECT_EQ(item.findString(VID_NAME), quor::String());
}

TEST(SetupItemAdaptor, ARemovedItemHasNoValuesAndTakesNone) {
    Velmora5::Session session;
    // The test and the adaptor share this node, so removing the item through the node leaves the
    // adaptor with a node whose handle is null.
    ItemNode::Pointer node = new PlainNode(Velmora5::appendItem(session.root(), TID_OUTPUT));
    SetupItemAdaptor item = node;
    node->remove();
    // The adaptor converts to true because it still holds its node. From here on, writes report
    // failure and reads give an empty text or the fallback.
    EXPECT_TRUE(item);
    EXPECT_FALSE(item.setString(VID_NAME, "rpm"));
    EXPECT_FALSE(item.insertFile("/"));
    EXPECT_FALSE(item.hasValue(VID_NAME));
    EXPECT_EQ(item.getString(VID_NAME), "");
    EXPECT_EQ(item.getValueOr<uint16_t>(VID_IDNUM, 3), 3);
    EXPECT_EQ(item.itemCount(TID_OUTPUT), 0);
    EXPECT_FALSE(item.getParent());
}
