#include "widgets/inputs/number_validators.h"

#include <gtest/gtest.h>

namespace {

using enum qwx::ValidationState;
using qwx::ValidationState;

struct Verdict {
    const char* text;
    ValidationState state;
};

template <class Cases>
void check(const qwx::Validator& validator, const Cases& cases) {
    for (const auto& [text, state] : cases) EXPECT_EQ(validator.validate(text), state) << text;
}

TEST(NumberValidators, JudgeSignedNumbers) {
    const quor::RCPtr<qwx::IntValidator> any(new qwx::IntValidator);
    check(*any, std::vector<Verdict>{{"", Intermediate},
                                     {"-", Intermediate},
                                     {"rpm", Intermediate},
                                     {"+7", Acceptable},
                                     {"-9223372036854775808", Acceptable},
                                     {"9223372036854775808", Intermediate},
                                     {"1.5", Intermediate},
                                     {"1.5.", Intermediate},
                                     {".5", Intermediate},
                                     {"1/8", Intermediate},
                                     {"1,5", Intermediate},
                                     {"1 5", Intermediate}});
    for (const auto& [typed, meant] : {std::pair("12.5", "13"),
                                       {"12.4999", "12"},
                                       {"-0.7", "-1"},
                                       {"7.", "7"},
                                       {".5", "1"},
                                       {".", "."},
                                       {"12,000", "12000"},
                                       {"12 000,6", "12001"},
                                       {"1.5e3", "1.5e3"}})
        EXPECT_EQ(any->fixup(typed), meant);
    any->setRange(10, 99);
    EXPECT_EQ(any->fixup("99.9"), "99");
    check(*any, std::vector<Verdict>{{"5", Intermediate},
                                     {"10", Acceptable},
                                     {"150", Intermediate},
                                     {"-", Intermediate},
                                     {"-20", Intermediate}});
    any->setRange(-99, -10);
    check(*any, std::vector<Verdict>{
                    {"-5", Intermediate}, {"-99", Acceptable}, {"-100", Intermediate}, {"5", Intermediate}});
}

TEST(NumberValidators, JudgeNumbersInTheirBase) {
    const quor::RCPtr<qwx::UIntValidator> byte(new qwx::UIntValidator(16));
    byte->setRange(0, 255);
    byte->setMinimumDigits(2);
    check(*byte, std::vector<Verdict>{{"0x1F", Acceptable},
                                      {"1f", Acceptable},
                                      {"0x", Intermediate},
                                      {"1G", Intermediate},
                                      {"F", Intermediate},
                                      {"1FF", Intermediate},
                                      {"1 F", Invalid},
                                      {"-1", Intermediate}});
    EXPECT_EQ(byte->fixup("F"), "0F");
    EXPECT_EQ(byte->fixup("FF"), "FF");

    const quor::RCPtr<qwx::UIntValidator> octal(new qwx::UIntValidator(8));
    check(*octal, std::vector<Verdict>{{"17", Acceptable}, {"19", Intermediate}});
    const quor::RCPtr<qwx::UIntValidator> large(new qwx::UIntValidator);
    check(*large,
          std::vector<Verdict>{{"18446744073709551615", Acceptable}, {"18446744073709551616", Intermediate}});
}

TEST(NumberValidators, JudgeFractions) {
    const quor::RCPtr<qwx::DoubleValidator> any(new qwx::DoubleValidator);
    check(*any, std::vector<Verdict>{{"", Intermediate},
                                     {"-", Intermediate},
                                     {".", Intermediate},
                                     {"1e", Intermediate},
                                     {"1e999", Intermediate},
                                     {"1e5", Acceptable},
                                     {"12.", Acceptable},
                                     {"-.5E-3", Acceptable},
                                     {"1.2.3", Intermediate},
                                     {"1/100", Intermediate},
                                     {"1.250,", Intermediate},
                                     {"1,5", Intermediate},
                                     {"1 5", Intermediate},
                                     {"nan", Intermediate}});
    any->setAllowEmpty(true);
    any->setRange(20, 50);
    check(*any, std::vector<Verdict>{{"", Acceptable},
                                     {"5", Intermediate},
                                     {"20.5", Acceptable},
                                     {"51", Intermediate},
                                     {"-3", Intermediate}});
}

} // namespace
