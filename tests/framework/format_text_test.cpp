/*
 * Checks that formatText takes widths from its arguments, as printf does, and returns even 5000
 * characters uncut.
 */
#include "framework/base/format_text.h"

#include <gtest/gtest.h>

TEST(FormatText, FitsTheTextExactly) {
    EXPECT_EQ(quor::formatText("%s%0*d.%0*d", "-", 3, 7, 2, 5), "-007.05");
    EXPECT_EQ(quor::formatText("%s%02d-%02d-%02d", " ", 1, 1, 9), " 01-01-09");
    EXPECT_EQ(quor::formatText("%s", ""), "");
    const std::string longText(5000, 'x');
    EXPECT_EQ(quor::formatText("%s", longText.c_str()), longText);
}
