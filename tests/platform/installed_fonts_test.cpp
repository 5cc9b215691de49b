/*
 * Checks the lookup of font files by family, weight and slant, and the naming of a substitute for
 * families that aren't installed.
 */
#include "platform/installed_fonts.h"

#include <gtest/gtest.h>

using platform::findFont;

TEST(InstalledFonts, FindsTheFileOfAFamily) {
    const auto normal = findFont("sans-serif", 400, false);
    ASSERT_TRUE(normal);
    EXPECT_EQ(normal->path.front(), '/');

    const auto bold = findFont("dejavu sans", 700, false);
    ASSERT_TRUE(bold) << "the tests need the DejaVu fonts";
    EXPECT_TRUE(bold->path.ends_with("DejaVuSans-Bold.ttf")) << bold->path;

    EXPECT_FALSE(findFont("No Such Family", 400, false)) << "another family is no answer";
}

TEST(InstalledFonts, TellWhatStandsForAFamilyUnlessItsLettersAreAsWide) {
    using platform::findStandIn;
    // An empty name means that there is no substitute worth telling of.
    EXPECT_EQ(findStandIn("Arial"), "") << "Liberation Sans is as wide";
    EXPECT_EQ(findStandIn("dejavu sans"), "");
    EXPECT_EQ(findStandIn("monospace"), "");
    // The second round must give the same answer as the first, and `value()` throws if no font is
    // found.
    for (int time = 0; time < 2; ++time)
        EXPECT_EQ(findFont(findStandIn("No Such Family"), 400, false).value().path,
                  platform::findSimilarFont("No Such Family", 400, false).value().path);
}
