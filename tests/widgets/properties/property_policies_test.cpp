/*
 * Checks how the property policies turn values into text and back, including rounding, limits,
 * unknown labels and unreadable input. Most cases go through entered, which binds a property to a
 * local variable, sets a text and returns what the variable holds then. Formatting is tested on
 * the policies directly. The policies differ in how they treat bad input: some keep the old value,
 * some take a fallback, and others throw.
 */
#include <cmath>

#include <gtest/gtest.h>

#include "framework/base/numbers.h"
#include "framework/serial/xml/archive_xml.h"
#include "widgets/properties/bool_policies.h"
#include "widgets/properties/choice_policies.h"
#include "widgets/properties/colour_property_policy.h"
#include "widgets/properties/integer_policies.h"
#include "widgets/properties/real_property_policy.h"

using quor::BoundedIntPolicy;
using quor::ColourRgba;
using quor::RealPropertyPolicy;
using quor::String;
using quor::UnsignedIntPolicy;
using quor::YesNoDefault;

namespace {

template <class T, class Policy>
auto propertyOf(T& variable, const Policy& policy) {
    // The accessor refers to the caller's variable, so the variable has to outlive the property.
    return quor::makeAccessorProperty(quor::variableAccessor(variable),
                                      std::make_shared<const quor::PropertyDescription>("name", "Name"),
                                      policy);
}

/// Returns the value that a property has after a text was entered.
template <class T, class Policy>
T entered(const char* text, const Policy& policy, T before = {}) {
    // The parameter is a copy that serves as the variable. The property is a temporary and is gone
    // before the copy is returned, so a test sees just what was written.
    propertyOf(before, policy)->setStringValue(text);
    return before;
}

RealPropertyPolicy realPolicy(int minimumDecimals, int decimals, bool allowsEmpty = false) {
    RealPropertyPolicy policy;
    policy.minimumDecimals = minimumDecimals;
    policy.decimals = decimals;
    policy.allowsEmpty = allowsEmpty;
    return policy;
}

} // namespace

TEST(PropertyPolicies, ShowRealNumbersWithTheirDecimals) {
    // A bound of -1 is no bound: 2 is shown as "2" with {-1, 3} but as "2.0" with {1, 3}. The
    // value is rounded to the upper bound first and loses trailing zeros down to the lower one:
    // with {2, 4}, 2.00001 becomes 2.0000 and then "2.00". Zeros before the decimal point stay, as
    // in "120".
    const struct {
        int minimum;
        int most;
        double value;
        const char* text;
    } cases[] = {
        {-1, -1, 123456.789, "123456.789"},
        {-1, -1, 1e-7, "1e-07"},
        {-1, 3, 2.5, "2.5"},
        {-1, 3, 2, "2"},
        {-1, 0, 120, "120"},
        {1, 3, 2, "2.0"},
        {1, 3, 2.12345, "2.123"},
        {2, 4, 1.23456, "1.2346"},
        {2, 4, 1.5, "1.50"},
        {2, 4, 2.3, "2.30"},
        {2, 4, 2.00001, "2.00"},
        {3, -1, 1.5, "1.500"},
    };
    for (const auto& [minimum, most, value, text] : cases)
        EXPECT_EQ(text, realPolicy(minimum, most).toText(value)) << minimum << " to " << most;
    EXPECT_EQ("", realPolicy(-1, -1, true).toText(NAN));

    // The count isn't simply the number of written digits: 3.00000001 counts as 0 places, and
    // 0.12345678901 as 15, the same as a third.
    const std::pair<double, int> places[] = {{0, 0},      {NAN, 0},        {0.1, 1},     {2.3, 1},
                                             {-2.125, 3}, {3.00000001, 0}, {1. / 3, 15}, {0.12345678901, 15}};
    for (const auto& [value, count] : places) EXPECT_EQ(count, quor::countDecimalPlaces(value)) << value;
}

TEST(PropertyPolicies, ReadRealNumbers) {
    // Halves are rounded away from zero, so -2.5 becomes -3 and 2.125 becomes 2.13. A number at
    // the start of the text is enough, as in "12abc". Without one, the 7 from before stays, unless
    // the policy allows an empty text, which then gives NaN.
    const struct {
        const char* text;
        int decimals;
        double value;
    } cases[] = {{"2.5", 0, 3},     {"-2.5", 0, -3}, {"-0.5", 0, -1},       {"2.125", 2, 2.13},
                 {"12abc", -1, 12}, {"abc", -1, 7},  {"INF", -1, INFINITY}, {"", -1, 7}};
    for (const auto& [text, decimals, value] : cases)
        EXPECT_EQ(value, entered(text, realPolicy(-1, decimals), 7.)) << text;
    EXPECT_TRUE(std::isnan(entered("", realPolicy(-1, -1, true), 7.)));
}

TEST(PropertyPolicies, HoldWholeNumbersInTheirRange) {
    const BoundedIntPolicy percent(0, 100);
    // The limits have to be applied before the value is narrowed: 300 cut to an unsigned char
    // would be 44, which lies in the range, and -1 as an unsigned would be huge and end at 100
    // instead of 0. An empty text gives 0 here and doesn't keep the 7.
    const std::pair<const char*, int> cases[] = {
        {"250", 100}, {"300", 100}, {"-1", 0}, {"0x20", 32}, {"b101", 5}, {"", 0}, {"99999999999", 100}};
    for (const auto& [text, value] : cases) {
        EXPECT_EQ(value, entered<unsigned char>(text, percent, 7)) << text;
        EXPECT_EQ(value, entered<unsigned>(text, percent, 7)) << text;
    }
    EXPECT_EQ(-10, entered<short>("-20", BoundedIntPolicy(-10, 10)));
    EXPECT_EQ(255, entered<unsigned char>("300", BoundedIntPolicy(0, 1000))) << "the type's own limit";

    unsigned char value = 7;
    const auto property = propertyOf(value, percent);
    // Unlike a real number, a text without digits is an error here, and it leaves the variable
    // untouched.
    EXPECT_THROW(property->setStringValue("many"), quor::BadStringConversion);
    EXPECT_EQ(7, value);
    // A variant passes through the same limits as a text.
    property->setVariant(300);
    EXPECT_EQ(100, value);
    EXPECT_EQ(quor::Variant::Type::Int, property->getVariant().type());
}

TEST(PropertyPolicies, WriteUnsignedNumbersInTheirBase) {
    // Binary and hexadecimal texts are padded to the width of the type: 31 has four digits as an
    // unsigned short and eight as an unsigned. Octal has no prefix, so "10" is read as 8 because
    // of the policy's base.
    const struct {
        int base;
        unsigned short value;
        const char* text;
    } cases[] = {{2, 5, "0b0000000000000101"}, {8, 8, "10"}, {10, 65535, "65535"}, {16, 31, "0x001F"}};
    for (const auto& [base, value, text] : cases) {
        const UnsignedIntPolicy policy(base);
        EXPECT_EQ(text, policy.toText(value));
        EXPECT_EQ(value, entered<unsigned short>(text, policy)) << text;
    }
    EXPECT_EQ("0x0000001F", UnsignedIntPolicy(16).toText(31u));
    // Too large a number stops at the type's limit; cut to 16 bits, 70000 would be 4464.
    EXPECT_EQ(65535, entered<unsigned short>("70000", UnsignedIntPolicy()));
    EXPECT_EQ(4294967295, entered<unsigned>("5000000000", UnsignedIntPolicy()));
}

TEST(PropertyPolicies, FindChoicesByTheirWholeLabel) {
    // Labels and values may repeat, and the first match counts: "Big" gives 1 rather than 2, and 1
    // is shown as "Big" rather than "Also 1". The 4 is the fallback for an unknown label. Case
    // matters, so "big" gives 4.
    const quor::ChoicePolicy<unsigned short> choices({{"Little", 0}, {"Big", 1}, {"Big", 2}, {"Also 1", 1}},
                                                     4);
    EXPECT_EQ(1, entered<unsigned short>("Big", choices));
    EXPECT_EQ(4, entered<unsigned short>("big", choices));
    EXPECT_EQ("Big", choices.toText(1));
    EXPECT_EQ("", choices.toText(4));

    const quor::EnumPolicy<YesNoDefault> answers;
    EXPECT_EQ(YesNoDefault::Yes, entered("Yes", answers, YesNoDefault::No));
    EXPECT_EQ(YesNoDefault::Default, entered("yes", answers, YesNoDefault::No));
    // A number from a variant is taken as it is, even if no enumerator has that value.
    EXPECT_EQ(YesNoDefault(7), answers.fromVariant(7));

    const quor::StringMapPolicy formats({{"%d", "Whole"}, {"%f", "Real"}});
    EXPECT_EQ("%f", entered<String>("Real", formats));
    // An unknown label clears the old format instead of keeping it.
    EXPECT_EQ("", entered<String>("real", formats, "%d"));
    EXPECT_EQ("Whole", formats.toText("%d"));
}

TEST(PropertyPolicies, ReadTruthValues) {
    for (const char* const text : {"yes", "1", "42", "true"})
        EXPECT_TRUE(entered(text, quor::BoolPropertyPolicy(), false)) << text;
    bool value = true;
    EXPECT_THROW(propertyOf(value, quor::BoolPropertyPolicy())->setStringValue("maybe"),
                 quor::BadStringConversion);
    EXPECT_TRUE(value);
    const quor::YesNoPolicy answer;
    EXPECT_FALSE(entered("No", answer, true));
    EXPECT_EQ("Yes", answer.toText(true));
}

TEST(PropertyPolicies, LoadColoursOfAllTimes) {
    // With eight digits, the first two are the alpha value: 80 is 128. Six digits mean opaque,
    // whereas three decimal numbers leave the alpha value as it was, here the 99 that the variable
    // starts with.
    const struct {
        const char* stored;
        ColourRgba colour;
    } cases[] = {{"#010203", {1, 2, 3, 255}},
                 {"#80010203", {1, 2, 3, 128}},
                 {"1, 2, 3", {1, 2, 3, 99}},
                 {"1, 2, 3, 4", {1, 2, 3, 4}}};
    const auto loaded = [](const char* stored) {
        quor::ArchiveXml archive(quor::ArchiveMode::Load);
        archive.fromString(String("<value>") + stored + "</value>");
        ColourRgba value{9, 9, 9, 99};
        propertyOf(value, quor::ColourPropertyPolicy())->serialize(archive);
        return value;
    };
    for (const auto& [stored, colour] : cases) EXPECT_EQ(loaded(stored), colour) << stored;
    for (const char* const stored : {"1, 2", "#12"}) EXPECT_THROW(loaded(stored), quor::Exception) << stored;
}
