/*
 * Checks how numbers typed by people are read: which separators group digits and which one starts
 * the decimals, when that is doubtful, and how a typed unit is converted into that of the field.
 * Results are compared as digit texts, not as doubles, so trailing zeros and long integers are
 * checked as well. The last test finds the unit in a field's label.
 */
#include "framework/units/typed_number.h"

#include <clocale>

#include <gtest/gtest.h>

#include "framework/base/numbers.h"

using quor::String;
using quor::units::NumberKind;
using quor::units::TypedNumber;

namespace {

/// "-" for a text that isn't read.
String readAs(const char* text, const NumberKind& kind = {}) {
    // The cases hold signs and spaces outside ASCII, so the bytes have to be read as UTF-8
    // whatever the locale is.
    const auto number = TypedNumber::read(String::FromUTF8(text), kind);
    return number ? number->digits : String("-");
}

TEST(TypedNumbers, MayHaveSeparatorsOfAnyKind) {
    // A separator that repeats groups digits, and of two different ones the last starts the
    // decimals. A single comma is decimal where it can't group, as after the 0 of 0,125 or the
    // four digits of 1250,000. A single point is decimal even in 12.000. The last number is 2^53 +
    // 1, which a double would round.
    for (const auto& [typed, meant] : {std::pair("12", "12"),
                                       {" +1.50 ", "1.50"},
                                       {"\u22127", "-7"},
                                       {".5", "0.5"},
                                       {"7.", "7"},
                                       {"1,5", "1.5"},
                                       {"0,125", "0.125"},
                                       {"-,25", "-0.25"},
                                       {"1250,000", "1250.000"},
                                       {"12.000", "12.000"},
                                       {"1,250,000", "1250000"},
                                       {"1.250.000", "1250000"},
                                       {"1,250.5", "1250.5"},
                                       {"1.250,5", "1250.5"},
                                       {"1.250.000,5", "1250000.5"},
                                       {"12 000", "12000"},
                                       {"12\u202F000,125", "12000.125"},
                                       {"1'250'000.5", "1250000.5"},
                                       {"1,5e-3", "1.5e-3"},
                                       {"9007199254740993", "9007199254740993"}})
        EXPECT_EQ(readAs(typed), meant) << typed;
    // Groups need exactly three digits, so 1 5 and 12 0000 are refused rather than joined. A unit
    // is refused too, as the default kind names none.
    for (const char* const typed : {"", "-", ".", ",", "e5", "nan", "1/100", "0x10", "1.2.5", "12,000,5",
                                    "1,25,000", "1,250.000.5", "1 5", "12 0000", "1e", "--1", "5 V"})
        EXPECT_EQ(readAs(typed), "-") << typed;
}

TEST(TypedNumbers, TellWhetherACommaCouldMeanSomethingElse) {
    // With one comma, up to three digits before it and three after, both readings fit, so the
    // locale of the process decides and the number is marked as doubtful.
    const bool hasDecimalCommas = *std::localeconv()->decimal_point == ',';
    const auto number = TypedNumber::read("12,000");
    ASSERT_TRUE(number);
    EXPECT_EQ(number->digits, hasDecimalCommas ? "12.000" : "12000");
    EXPECT_TRUE(number->isDoubtful);
    // Each of these has only one reading, whatever the locale: 1,25 has no full group, and
    // 1,250,000 has two commas.
    for (const char* const typed : {"0,125", "1,25", "1250,000", "1,250,000", "1,250.5"})
        EXPECT_FALSE(TypedNumber::read(typed)->isDoubtful) << typed;
    const auto whole = TypedNumber::read("12,000", {.isWhole = true});
    EXPECT_EQ(whole->digits, "12000") << "nobody gives a whole number decimals";
    EXPECT_FALSE(whole->isDoubtful);
    EXPECT_FALSE(TypedNumber::read("1,125 ms", {.unit = {"ms"}, .isWhole = true})->isDoubtful);
    // 1.125 s are 1125 ms, a whole number in the unit of the field, so here the decimal reading
    // remains possible. In the line above it would leave a fraction of a millisecond.
    EXPECT_TRUE(TypedNumber::read("1,125 s", {.unit = {"ms"}, .isWhole = true})->isDoubtful);
}

TEST(TypedNumbers, AreConvertedIntoTheUnitOfTheirField) {
    // Case is ignored where that is unambiguous, as in BAR, but mw could be mW or MW and is
    // refused. A unit of another quantity, such as V for a pressure, isn't read either.
    const struct {
        const char* unit;
        const char* typed;
        const char* meant;
    } cases[] = {{"bar", "150 kPa", "1.5"},
                 {"bar", "22psi", "1.5168466"},
                 {"bar", "2,5 BAR", "2.5"},
                 {"bar", "150 V", "-"},
                 {"bar", "150 hell", "-"},
                 {"s", "500ms", "0.5"},
                 {"s", "1 min", "60"},
                 {"s", "2 Minutes", "120"},
                 {"\u00B0C", "212 F", "100"},
                 {"rpm", "6.000,5 1/min", "6000.5"},
                 {"km/h", "100 mph", "160.9344"},
                 {"W", "5 mw", "-"}};
    for (const auto& [unit, typed, meant] : cases)
        EXPECT_EQ(readAs(typed, {.unit = {String::FromUTF8(unit)}}), meant) << typed;
    // A difference is converted without the offset: 9 / 1.8 is 5, whereas the temperature 9 F
    // would be about -12.8 C.
    EXPECT_EQ(readAs("9 F", {.unit = {"C", "temperature"}, .isDistance = true}), "5");
    EXPECT_EQ(readAs("5 laps", {.unit = {"laps"}}), "5") << "a unit that only the field knows";
}

TEST(TypedNumbers, KnowTheUnitThatALabelNames) {
    // The bracketed text may be an alias, and the result is the canonical id with its quantity. A
    // word that is no unit gives an empty id.
    for (const auto& [label, unit] : {std::pair("Rate [ms]", "time:ms"),
                                      {"Track Width [m]", "distance:m"},
                                      {"Angle [degrees]", "angle:deg"},
                                      {"Channel [%]", "fraction:%"},
                                      {"Value [optional]", ""},
                                      {"Limit", ""}})
        EXPECT_EQ(quor::units::unitOfLabel(label).toText(), unit) << label;
}

} // namespace
