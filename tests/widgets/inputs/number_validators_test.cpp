/*
 * Checks which texts the number validators accept, repair or refuse. taken() validates, asks
 * fixup() if needed and validates again; the tables list what comes out, with an empty string for
 * a refusal. A whole number out of range is repaired to the nearest limit, while text that isn't a
 * number in the validator's base is refused.
 */
#include "widgets/inputs/number_validators.h"

#include <gtest/gtest.h>

namespace {

using quor::RCPtr;
using quor::String;

/// Returns what an edit makes of a typed text. Empty if it restores the last value.
String taken(const qwx::Validator& validator, const char* text) {
    // An acceptable text is left as typed, which is why "+7" keeps its sign.
    const String read =
        validator.validate(text) == qwx::ValidationState::Acceptable ? String(text) : validator.fixup(text);
    return validator.validate(read) == qwx::ValidationState::Acceptable ? read : String();
}

TEST(NumberValidators, TakeWholeNumbersOfTheirRange) {
    const RCPtr<qwx::IntValidator> any(new qwx::IntValidator), some(new qwx::IntValidator);
    const RCPtr<qwx::UIntValidator> large(new qwx::UIntValidator), octal(new qwx::UIntValidator(8)),
        byte(new qwx::UIntValidator(16));
    some->setRange(-10, 99);
    byte->setRange(0, 255);
    // Pads repaired texts: "F" becomes "0F". 1FF is 511 and above 255, so it becomes "FF".
    byte->setMinimumDigits(2);
    // The limits also hold for numbers too long for 64 bits: the long row of nines becomes 99.
    // Octal 19 is refused because of its 9.
    const struct {
        const qwx::Validator& validator;
        const char* text;
        const char* taken;
    } cases[] = {{*any, "+7", "+7"},
                 {*any, " 150\t", "150"},
                 {*any, "-9223372036854775809", "-9223372036854775808"},
                 {*any, "12.5", ""},
                 {*any, "7,5", ""},
                 {*any, "12,000", ""},
                 {*any, "12 000", ""},
                 {*any, "1e3", ""},
                 {*any, "5k", ""},
                 {*any, "-", ""},
                 {*any, "", ""},
                 {*some, "100", "99"},
                 {*some, "-11", "-10"},
                 {*some, "99999999999999999999", "99"},
                 {*large, "18446744073709551615", "18446744073709551615"},
                 {*large, "18446744073709551616", "18446744073709551615"},
                 {*large, "-3", "0"},
                 {*octal, "17", "17"},
                 {*octal, "19", ""},
                 {*byte, "0x1F", "0x1F"},
                 {*byte, "F", "0F"},
                 {*byte, "1FF", "FF"},
                 {*byte, "0x", ""},
                 {*byte, "1G", ""}};
    for (const auto& [validator, text, expected] : cases) EXPECT_EQ(taken(validator, text), expected) << text;
}

TEST(NumberValidators, TakeFractions) {
    const RCPtr<qwx::DoubleValidator> any(new qwx::DoubleValidator);
    for (const auto& [text, expected] :
         {std::pair("99,5", "99.5"), {"1e5", "1e5"}, {"12,000", ""}, {"1/100", ""}})
        EXPECT_EQ(taken(*any, text), expected) << text;
    // Asked directly, since taken() returns an empty string both for a refusal and for an accepted
    // empty text.
    EXPECT_EQ(any->validate(""), qwx::ValidationState::Intermediate);
    any->setAllowEmpty(true);
    EXPECT_EQ(any->validate(""), qwx::ValidationState::Acceptable);
}

} // namespace
