/*
 * Confirms that a run asking for de_DE.UTF-8 really got decimal commas, and skips itself under
 * other settings.
 */
#include <clocale>
#include <cstdlib>
#include <string_view>

#include <gtest/gtest.h>

TEST(Locale, IsTheOneThatTheTestsAskFor) {
    const char* wanted = std::getenv("LC_ALL");
    if (!wanted || std::string_view(wanted) != "de_DE.UTF-8") GTEST_SKIP() << "No decimal commas asked for";
    EXPECT_STREQ(std::localeconv()->decimal_point, ",");
}
