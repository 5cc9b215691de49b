/*
 * Checks each rate code by reading number and unit back from its text and comparing the period
 * worked out from them with the one the code gives.
 */
#include "setup/model/rate_code.h"

#include <cstdlib>

#include <gtest/gtest.h>

TEST(RateCodeTest, TextsTellThePeriods) {
    for (uint8_t code = 0; code < rateCodeCount; ++code) {
        const std::string text = rateText(code).toUtf8();
        char* unit = nullptr;
        const long number = std::strtol(text.c_str(), &unit, 10);
        const std::string_view name = unit;
        // For example, 50Hz gives 1000 / 50 = 20 ms. Any unit other than kHz, Hz and s is taken as
        // minutes.
        const long periodMs = name == "kHz"  ? 1 / number
                              : name == "Hz" ? 1000 / number
                              : name == "s"  ? 1000 * number
                                             : 60000 * number;
        EXPECT_EQ(ratePeriodMs(code), periodMs) << text;
    }
    // Codes without a rate give a dash and a period of 0.
    EXPECT_EQ(rateText(17).toUtf8(), "-");
    EXPECT_EQ(ratePeriodMs(255), 0u);
}
