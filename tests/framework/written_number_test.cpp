/*
 * Checks which texts writtenNumber reads as a number, with a point or a comma before the fraction,
 * and which it refuses.
 */
#include "framework/base/written_number.h"

#include <gtest/gtest.h>

namespace {

TEST(WrittenNumbers, HaveAPointOrACommaBeforeTheFraction) {
    const std::pair<const char*, double> numbers[] = {
        {"99.5", 99.5},         {"99,5", 99.5},     {" -0,125\t", -0.125}, {",25", 0.25}, {"12.000", 12},
        {"1234,567", 1234.567}, {"1,2500", 1.25},   {"1,5e3", 1500},       {"+7", 7},     {"12.", 12},
        {"0,000", 0},           {"-.5E-3", -0.0005}};
    for (const auto& [text, number] : numbers) EXPECT_EQ(quor::writtenNumber(text), number) << text;
    // "12,000" could mean 12 or 12 thousand, so it is refused. "1234,567" and "0,000" can't be
    // grouped thousands and are read.
    for (const char* text :
         {"12,000", "-1,125", "+999,999", "1,250.5", "1.250,5", "1,2,3", "1.2.3", "12 000", "5k",  "5 bar",
          "1/100",  "1:30",   "",         "-",       ".",       "+-5",   "1e",    "1e999",  "nan", "inf"})
        EXPECT_FALSE(quor::writtenNumber(text)) << text;
}

} // namespace
