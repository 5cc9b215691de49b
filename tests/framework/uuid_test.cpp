/*
 * Checks the texts of a Uuid, what its parsers refuse, and that its order is that of its text.
 */
#include "framework/base/uuid.h"

#include <set>

#include <gtest/gtest.h>

#include "framework/base/exception.h"

using quor::Uuid;

TEST(Uuid, HasThreeTexts) {
    const Uuid uuid = Uuid::fromString("00112233-4455-6677-8899-AABBccddeeff");
    EXPECT_EQ(uuid.toString(), "00112233-4455-6677-8899-aabbccddeeff");
    EXPECT_EQ(uuid.toBracedString(), "{00112233-4455-6677-8899-aabbccddeeff}");
    // The packed form turns each of the first three groups back to front, so 00112233 becomes
    // 33221100 and 4455 becomes 5544.
    EXPECT_EQ(uuid.toPacked(), "33221100554477668899AABBCCDDEEFF");
    EXPECT_EQ(Uuid::fromPacked("33221100554477668899aabbccddeeff"), uuid);
    // fromPacked reads a character that is no hex digit as 0; only a wrong length makes it throw.
    EXPECT_EQ(Uuid::fromPacked("g3221100554477668899aabbccddeefg").toPacked(),
              "03221100554477668899AABBCCDDEEF0");
}

TEST(Uuid, RefusesOtherTexts) {
    // The cases cover wrong lengths, a bad digit, misplaced hyphens, and braces in text of the
    // right length.
    for (const char* text :
         {"", "00112233-4455-6677-8899-aabbccddeef", "00112233-4455-6677-8899-aabbccddeeff0",
          "00112233-4455-6677-8899-aabbccddeefg", "001122334-455-6677-8899-aabbccddeeff",
          "{0112233-4455-6677-8899-aabbccddeef}", "-0112233-4455-6677-8899-aabbccddeeff"}) {
        EXPECT_FALSE(Uuid::tryFromString(text)) << text;
        EXPECT_THROW(Uuid::fromString(text), quor::Exception);
    }
    EXPECT_THROW(Uuid::fromPacked(std::string(31, '0')), quor::Exception);
    EXPECT_THROW(Uuid::fromPacked(std::string(33, '0')), quor::Exception);
}

TEST(Uuid, SortsByItsText) {
    std::set<Uuid> uuids;
    for (int count = 0; count < 1000; ++count) uuids.insert(Uuid::create());
    EXPECT_EQ(uuids.size(), 1000u);
    std::string previous;
    for (const Uuid& uuid : uuids) {
        const std::string text = uuid.toStdString();
        // Strictly rising texts prove both the order and that none repeats.
        EXPECT_LT(previous, text);
        // Index 14 is the first digit of the third group, after 8 + 1 + 4 + 1 characters.
        EXPECT_EQ(text[14], '4') << "the version of random identifiers";
        EXPECT_EQ(Uuid::fromString(text), uuid);
        previous = text;
    }
    EXPECT_TRUE(Uuid().isNil());
    EXPECT_FALSE(uuids.begin()->isNil());
}
