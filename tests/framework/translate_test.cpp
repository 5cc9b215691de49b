/*
 * Checks that texts go through an exchangeable hook and come back unchanged without one.
 */
#include "framework/base/translate.h"

#include <gtest/gtest.h>

using quor::String;
using quor::translate;

TEST(Translate, PassesTextsThroughTheHook) {
    EXPECT_EQ(translate("Lap %1"), "Lap %1");
    // The hook calls translate itself, which must not deadlock or recurse endlessly.
    quor::setTranslationHook(
        [](const String& text) { return text == "Lap %1" ? "Runde %1" + translate("!") : text; });
    EXPECT_EQ(String(translate("Lap %1").arg(3)), "Runde 3!");
    quor::setTranslationHook({});
    EXPECT_EQ(translate("Lap %1"), "Lap %1");
}
