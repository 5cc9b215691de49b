/*
 * Checks that functions are found only while a library is loaded.
 */
#include "platform/shared_library.h"

#include <gtest/gtest.h>

TEST(SharedLibrary, HoldsOneLibraryOrNone) {
    platform::SharedLibrary library;
    EXPECT_EQ(library.function<double(double)>("cos"), nullptr);
    ASSERT_TRUE(library.load("libm.so.6"));
    auto* const cosine = library.function<double(double)>("cos");
    ASSERT_NE(cosine, nullptr);
    EXPECT_EQ(cosine(0), 1);
    EXPECT_EQ(library.function<void()>("no such function"), nullptr);
    // A failed load also lets go of the previous library, so `cosine` mustn't be called from here
    // on.
    EXPECT_FALSE(library.load("no such library"));
    EXPECT_EQ(library.function<double(double)>("cos"), nullptr);
}
