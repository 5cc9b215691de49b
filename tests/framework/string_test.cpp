#include "framework/base/string.h"

#include <gtest/gtest.h>

using quor::String;

TEST(String, FillsPlaceholdersByRank) {
    const struct {
        String message;
        const char* expected;
    } cases[] = {
        {String("Value %0 of %1").arg(5).arg(10), "Value 5 of 10"},
        {String("%1 %0").arg("a").arg("b"), "b a"},
        {String("%1 %3").arg("a").arg("b"), "a b"},
        {String("%0 %0").arg("x"), "x x"},
        {String("%0 %1").arg("x"), "x 1"},
        {String("100%% done %0").arg(3), "100% done 3"},
        {String("50%x %0").arg(3), "50x 0"},
        {String("%{10}").arg("only"), "only"},
        {String("%0").arg("100 %0 °C"), "100 %0 °C"},
    };
    for (const auto& each : cases) EXPECT_EQ(each.message.toUtf8(), each.expected);
}

TEST(String, FitsNumbersToTheirField) {
    EXPECT_EQ(quor::formatInteger(255, 0, 16), "FF");
    EXPECT_EQ(quor::formatInteger(-1, 0, 16), "FFFFFFFF");
    EXPECT_EQ(quor::formatInteger(5, 3, 10, '0'), "005");
    EXPECT_EQ(quor::formatInteger(5, -3, 10, '.'), "5..");
    EXPECT_EQ(quor::formatInteger(12345, 3), "123");
    EXPECT_EQ(quor::formatInteger(5, 0, 7), "???5");
}
