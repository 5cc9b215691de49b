/*
 * Checks the texts that stand for values, and that entering such a text gives the same raw number
 * again. `expectText` makes the round trip for one object, and most of the cases use it. The other
 * tests cover texts that can't be written, names of pins and of communication codes, strings and
 * enumerations. Most calls pass no calibration, so values go to the one set in the definition.
 */
#include "ecu/model/value_text.h"

#include <gtest/gtest.h>

#include "ecu/model/com_code_resolver.h"
#include "ecu/model/data_stream.h"
#include "ecu/model/parameter.h"
#include "ecu/model/test_definition.h"
#include "setup/sensors/bit_string_table.h"

using namespace quorcom;
using enum TaggedNumber::Tag;

namespace {

class ValueTexts : public testing::Test, protected TestDefinition {
  protected:
    /// Checks that the raw number is shown as this text, and that the text gives the raw number.
    static void expectText(const ComType& object, const TaggedNumber& raw, const char* text) {
        ASSERT_TRUE(object.writeRaw(raw, {}, 0, nullptr));
        EXPECT_EQ(object.readText({}, nullptr).value, text);
        EXPECT_EQ(
            object.physicalToText(object.readPhysical({}, nullptr).value, {}, automaticDecimals, nullptr),
            text);
        // Overwrites the number with a different one, so that the check below can't pass on what
        // was there before.
        object.writeRaw(raw == 0 ? 0xFF : 0, {}, 0, nullptr);
        EXPECT_TRUE(object.writeText(text, {}, 0, nullptr)) << text;
        EXPECT_EQ(object.readRaw({}, nullptr).value, raw) << text;
    }
    Option& inBase(TaggedNumber::Tag type, DisplayBase base) {
        Option& option = addOption(type);
        option.displayBase = base;
        return option;
    }
};

// Serves as calibration and as its own table of output pins; other kinds of pins have no table.
// Pin -4 is written as "O-4", and reading drops the first letter before it parses the number.
class PinCalibration : public MemoryCalibration, PinTable {
  public:
    using MemoryCalibration::MemoryCalibration;

    const PinTable* pinTable(PinKind kind) const override {
        return kind == PinKind::OutputPin ? this : nullptr;
    }
    String valueText(int value) const override { return "O" + quor::toString(value); }
    int valueFromText(const String& text) const override { return std::stoi(text.toUtf8().substr(1)); }
};

} // namespace

TEST_F(ValueTexts, LeadBackToTheirNumbers) {
    expectText(addOption(Int16), -300, "-300");
    // A double can't hold this number exactly, so the text has to come from the integer.
    expectText(addOption(UInt64), UINT64_MAX - 1, "18446744073709551614");
    expectText(addOption(Int64), INT64_MIN + 1, "-9223372036854775807");
    expectText(inBase(UInt16, DisplayBase::Hexadecimal), 0x12, "0x0012");
    expectText(inBase(Int8, DisplayBase::Hexadecimal), -2, "0xFE");
    expectText(inBase(UInt8, DisplayBase::Binary), 5, "0b00000101");
    // A floating-point number shows its bits in this base, not its value.
    expectText(inBase(Float, DisplayBase::Hexadecimal), 2.0F, "0x40000000");
    expectText(addOption(UInt8, {.scale = 0.125, .fraction = true}), 6, "0.75");
    expectText(addOption(Bool), 1, "ON");
    // A mask of a single bit is enough for ON and OFF; the option needs no Bool type.
    expectText(addOption(UInt8, {}, 0x10), 0x10, "ON");
    expectText(addOption(UInt8, {}, 0x10), 0, "OFF");
    expectText(addOption(Int8, {}, 0x80), -128, "ON");
    // A negative scale swaps the two texts, so the cleared bit reads ON.
    expectText(addOption(UInt8, {.scale = -1.0}, 0x10), 0, "ON");
    expectText(addOption(UInt8, {.scale = -1.0}, 0x10), 0x10, "OFF");

    Option& scaled = addOption(UInt8);
    scaled.setFormatText("#.##");
    expectText(scaled, 3, "3.00");
    UserScalar& scalar = addUserScalar("Half", 0.5);
    // The scalar takes over the value but, having no format yet, still uses that of the option.
    // Its own format wins once it is set, and an enumeration goes before both.
    scaled.setUserScalarIndex(0);
    expectText(scaled, 3, "1.50");
    scalar.setFormatText("#.#");
    expectText(scaled, 3, "1.5");
    enumerate(scaled, {{"One", 1}, {"Three", 3}, {"Seven", 7}});
    expectText(scaled, 3, "Three");
    EXPECT_EQ(scaled.widestText(0, nullptr), "Three");
}

TEST_F(ValueTexts, ThatMeanNothingAreNotWritten) {
    const Option &number = addOption(UInt8, {.scale = 2.0}),
                 &reciprocal = addOption(UInt8, {.reciprocal = true});
    EXPECT_FALSE(number.writeText("much", {}, 0, nullptr));
    // An empty text is neither ON nor OFF.
    EXPECT_FALSE(addOption(Bool).writeText("", {}, 0, nullptr));
    EXPECT_FALSE(reciprocal.writeText("0", {}, 0, nullptr));
    EXPECT_EQ(reciprocal.rawToText(0, {}, 0, nullptr), "Error");
    EXPECT_EQ(inBase(UInt8, DisplayBase(3)).rawToText(0, {}, 0, nullptr), "Error");
    // A hexadecimal text is the raw number itself, so the scale of 2 doesn't apply. 0x100 below is
    // more than a byte holds and ends at 255.
    EXPECT_EQ(number.textToRaw("0x1F", {}, nullptr), 31);
    number.writeText("0x100", {}, 0, nullptr);
    EXPECT_EQ(number.readRaw({}, nullptr).value, 255);
    EXPECT_EQ(addOption(Int8).widestText(0, nullptr), "-128");
}

TEST_F(ValueTexts, HaveTheDecimalsOfTheirSteps) {
    // The counts keep two significant digits and drop trailing zeros: 0.00390625 is about 0.0039
    // and needs 4, while -0.125 makes do with 2. A step as tiny as 1e-12 gets none.
    const std::pair<double, int> cases[] = {{0.1, 1}, {0.05, 2}, {-0.125, 2},     {0.0125, 3}, {2.5, 1},
                                            {1, 0},   {12.5, 0}, {0.00390625, 4}, {1e-12, 0}};
    for (const auto& [step, decimals] : cases) EXPECT_EQ(decimalsForResolution(step), decimals) << step;
}

TEST_F(ValueTexts, OfPinsComeFromTheCalibration) {
    PinCalibration pins(qin);
    // The texts are asked for without a calibration, so the pin table is found only if the
    // definition uses this one.
    qin.setCalibration(&pins);
    Option& option = addOption(Int8);
    option.setAttribute("out_pin", "1");
    expectText(option, -4, "O-4");
}

TEST_F(ValueTexts, OfCodesNameObjectsAndTheirBytes) {
    // Lies at the address of Speed, but codes name parameters, so it must not appear below.
    qin.add<Option>("Beside", DataRef{0x200, 2});
    const Parameter& speed = qin.add<Parameter>("Speed", DataRef{0x200, 2});
    qin.add<Parameter>("Wide", DataRef{0x100, 4});
    qin.add<Parameter>("High", DataRef{0x4000, 1});
    DataStream& stream = qin.addDataStream();
    stream.setDataRef({0x800, 2});
    stream.setSampleCount(3);
    // The code 0x2200 means two bytes at 0x200, and 0x0100 one byte at 0x100. Part of a parameter
    // is named by its bytes, counted from the least significant: in big-endian order the two bytes
    // at 0x100 are B2 and B3 of Wide. A code that meets no parameter stays a number.
    const auto textOf = [&](uint16_t code) { return stream.rawToText({code, ComCode16}, {}, 0, nullptr); };
    EXPECT_EQ(textOf(0), "Not Set");
    EXPECT_EQ(textOf(0x2200), "Speed");
    EXPECT_EQ(textOf(0x2100), "Wide [B2-B3]");
    EXPECT_EQ(textOf(0x0100), "Wide [MSB]");
    EXPECT_EQ(textOf(0x0102), "Wide [B1]");
    EXPECT_EQ(textOf(0x7F12), "0x7F12");
    qin.byteOrder = quor::ByteOrder::Little;
    EXPECT_EQ(textOf(0x0100), "Wide [LSB]");
    // The set bits of 5 are 0 and 2; bytes that don't adjoin are listed in braces.
    EXPECT_EQ((BytePack{5, 4}.bitRangeText()), "B{0,2}");

    // Names are found whatever their case.
    EXPECT_TRUE(stream.writeText("speed", {2}, 0, nullptr));
    EXPECT_EQ(stream.readText({2}, nullptr).value, "Speed");
    EXPECT_EQ(stream.comCodeTargetFor({2}, nullptr), &speed);
    EXPECT_EQ(stream.collectComCodeReferences(nullptr), (std::vector<DataRef>{{0x200, 2}}));
    // Codes of 16 bits can't hold the address of High, nor the size of Wide.
    EXPECT_FALSE(stream.writeText("High", {0}, 0, nullptr));
    EXPECT_FALSE(stream.writeText("Wide", {0}, 0, nullptr));
    // In this order the ends of a number aren't at its outer addresses, so the byte can't be
    // named.
    qin.byteOrder = quor::ByteOrder::BigOfSwappedPairs;
    EXPECT_THROW(textOf(0x0100), quor::Exception);
}

TEST_F(ValueTexts, OfStringsAreCutBetweenCharacters) {
    EcuString& text = qin.add<EcuString>("Text", DataRef{0x300, 1});
    // The string has no length yet, so there is no room for a character.
    EXPECT_FALSE(text.writeText("A", {}, 0, nullptr));
    text.setLength(4);
    // The last of the four bytes belongs to the string, although its reference has only one.
    EXPECT_EQ(qin.objectsAt({0x303}), std::vector<const EcuObject*>{&text});
    const auto readBack = [&](const char* entered) {
        EXPECT_TRUE(text.writeText(entered, {}, 0, nullptr));
        return text.readText({}, nullptr).value;
    };
    EXPECT_EQ(readBack("AB"), "AB  ");
    // In UTF-8, ä takes two bytes and only one is left, so the text ends before it and is filled
    // with a space.
    EXPECT_EQ(readBack("abcäd"), "abc ");
    // A zero byte ends the text, whatever follows it.
    calibration.put(0x301, {0});
    EXPECT_EQ(text.readText({}, nullptr).value, "a");
    text.setDataRef({0x300, 2});
    // Units of two bytes hold UTF-16. The first emoji takes two of the four units, and the second
    // would need two where one is left.
    EXPECT_EQ(readBack("ä😀😀"), "ä😀 ");
    EXPECT_EQ(calibration.get(0x300, 4), (std::vector<uint8_t>{0, 0xE4, 0xD8, 0x3D}));
}

TEST_F(ValueTexts, OfEnumerationsServeLogs) {
    // The table is sorted by value, although Five was entered first.
    const BitStringTable table = enumerate(addOption(UInt8), {{"Five", 5}, {"One", 1}}).toBitStringTable();
    EXPECT_EQ(table.items[0].string, "One");
    EXPECT_EQ(*table.find(5), "Five");
    EXPECT_EQ(table.find(7), nullptr);
}
