#include "framework/base/string_stream.h"

#include <iomanip>

#include <gtest/gtest.h>

TEST(StringStream, AppendsAtOnce) {
    quor::String text("x=");
    quor::StringStream stream(text);
    stream << 42;
    EXPECT_EQ(text, "x=42");
    stream << std::setw(5) << std::setfill(L'0') << 42 << L' ' << 1234567.5 << std::flush;
    EXPECT_EQ(text, "x=4200042 1.23457e+06");
    EXPECT_TRUE(stream.good());
}
