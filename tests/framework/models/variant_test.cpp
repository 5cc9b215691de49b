/*
 * Pins down how a Variant converts, compares, copies and moves. Each table row gives a value with
 * its expected results in several forms, so that differences between the conversions stand side by
 * side. The helpers build the kinds that have no literal, and turn a missing result into "none" so
 * that it fits in the same column as a text.
 */
#include "framework/models/variant.h"

#include <cmath>
#include <limits>

#include <gtest/gtest.h>

#include "framework/base/numbers.h"

using quor::ColourRgba;
using quor::String;
using quor::Variant;
using quor::VariantList;
using quor::VariantMap;
using Type = Variant::Type;

namespace {

constexpr uint64_t largest = std::numeric_limits<uint64_t>::max();
constexpr double notANumber = std::numeric_limits<double>::quiet_NaN();
constexpr double infinite = std::numeric_limits<double>::infinity();

// Has no equals() of its own, which makes a picture unequal even to itself.
struct Picture : quor::VariantObject {};
struct Face : quor::VariantObject {
    explicit Face(int size) : size(size) {}
    bool equals(const VariantObject& other) const override {
        // The cast is not checked, so the other object has to be a Face. In these tests font() is
        // the one place that makes values of Type::Font, always with a Face.
        return static_cast<const Face&>(other).size == size;
    }
    int size;
};

Variant picture() {
    return Variant::object(Type::Bitmap, std::make_shared<Picture>());
}
Variant font(int size) {
    return Variant::object(Type::Font, std::make_shared<Face>(size));
}
// Takes a view with a length, not a C string, so that content may go on behind a null byte.
Variant bytes(std::string_view content) {
    return std::vector<char>(content.begin(), content.end());
}
std::string bytesOf(const Variant& value) {
    const auto bytes = value.toBytes();
    return bytes ? std::string(bytes->begin(), bytes->end()) : "none";
}
String jsonOf(const Variant& value) {
    return value.toJson().value_or("none");
}

} // namespace

TEST(Variant, ConvertsToNumbers) {
    const struct {
        // Numbers in text are read up to the first character that doesn't fit, or the first null
        // byte: "0x1F" is 31 as a whole number but 0 as a real one. Fractions are cut off, so -2.9
        // gives -2. A colour counts as one number with its alpha in the highest byte.
        Variant value;
        int64_t whole;
        double real;
    } cases[] = {
        {true, 1, 1},
        {-5, -5, -5},
        {3'000'000'000u, 3'000'000'000, 3e9},
        {int64_t{-5'000'000'000}, -5'000'000'000, -5e9},
        {2.9, 2, 2.9},
        {-2.9f, -2, double{-2.9f}},
        {"0x1F", 31, 0},
        {std::string("12"), 12, 12},
        {bytes(std::string_view("12\0ab", 5)), 12, 12},
        {"", 0, 0},
        {ColourRgba{0x11, 0x22, 0x33, 0x7F}, 0x7F112233, 0x7F112233},
        {Variant::identifier(0x80000001), 0x80000001, 0x80000001},
        {Variant(), 0, 0},
        {picture(), 0, 0},
    };
    for (const auto& each : cases) {
        EXPECT_EQ(each.value.toInt64(), each.whole) << each.value.toString();
        EXPECT_EQ(each.value.toDouble(), each.real) << each.value.toString();
        // A value too large for 32 bits keeps its low ones: 3'000'000'000 becomes -1'294'967'296.
        EXPECT_EQ(each.value.toInt(), static_cast<int32_t>(each.whole));
        // Negative numbers wrap around, so -5 becomes 2^64 - 5.
        EXPECT_EQ(each.value.toUInt64(), static_cast<uint64_t>(each.whole));
    }
    // 2^64 - 1 has no exact double and rounds up to 2^64.
    EXPECT_EQ(Variant(largest).toDouble(), 0x1p64);
    EXPECT_EQ(Variant(0x1.8p63).toUInt64(), 0xC000000000000000);
    // Doubles out of range stop at the nearest limit instead of wrapping around.
    EXPECT_EQ(Variant(1e300).toUInt64(), largest);
    EXPECT_EQ(Variant(-1e300).toInt64(), std::numeric_limits<int64_t>::min());
    EXPECT_TRUE(Variant(notANumber).toBool());
    EXPECT_TRUE(Variant("yes").toBool());
}

TEST(Variant, TellsWhatIsNoNumber) {
    EXPECT_FALSE(Variant("x").tryInt());
    EXPECT_THROW(Variant("x").toInt(), quor::BadStringConversion);
    // An empty text is 0 as an int but has no truth value.
    EXPECT_THROW(Variant("").toBool(), quor::BadStringConversion);
    EXPECT_EQ(Variant("").tryInt(), 0);
    EXPECT_FALSE(Variant::null().tryDouble());
    EXPECT_FALSE(Variant(VariantList{1}).tryInt());
    EXPECT_FALSE(Variant(ColourRgba{1, 2, 3}).tryBool());
    // toBool() throws for a text it can't read, but for a colour it returns false. Only tryBool()
    // tells that there was nothing to convert.
    EXPECT_FALSE(Variant(ColourRgba{1, 2, 3}).toBool());
}

TEST(Variant, HasATextABytesAndAJsonForm) {
    using namespace std::literals;
    const struct {
        Variant value;
        const char* text;
        // The bytes of a value are its text with a null at the end, except that real numbers keep
        // more digits: 0.1234567 has the text "0.123457" but the bytes "0.1234567". Bytes that
        // were stored as such come back unchanged, without an added null. The suffix s keeps the
        // nulls in these literals.
        std::string bytes;
        // Values without a plain JSON number, such as nan, are written in quotes, and so is a
        // uint64_t. One element without a JSON form, like the font, leaves the whole list without
        // one.
        const char* json;
    } cases[] = {
        {true, "1", "1\0"s, "true"},
        {-7, "-7", "-7\0"s, "-7"},
        {uint64_t{7}, "7", "7\0"s, "\"7\""},
        {2.0, "2", "2\0"s, "2"},
        {100000.0, "100000", "100000\0"s, "100000"},
        {0.1234567, "0.123457", "0.1234567\0"s, "0.1234567"},
        {12345.678, "12345.7", "12345.678\0"s, "12345.678"},
        {0.1f, "0.1", "0.1\0"s, "0.1"},
        {0.00001, "1e-05", "1e-05\0"s, "1.0e-05"},
        {1e20, "1e+20", "1e+20\0"s, "1.0e+20"},
        {notANumber, "nan", "nan\0"s, "\"nan\""},
        {-infinite, "-inf", "-inf\0"s, "\"-inf\""},
        {Variant::identifier(0xAB), "0xAB", "0xAB\0"s, "171"},
        {Variant::raw(Type::Raw13, 0xAB), "AB", "AB\0"s, "none"},
        {ColourRgba{0x11, 0x22, 0x33}, "#FF112233", "#FF112233\0"s, "\"#FF112233\""},
        {"a\"\\\t\r\n\x01\x7Fé😀", "a\"\\\t\r\n\x01\x7Fé😀", "a\"\\\t\r\n\x01\x7Fé😀\0"s,
         "\"a\\\"\\\\\\t\\r\\n\\u0001\\u007F\\u00E9\\uD83D\\uDE00\""},
        {"é"s, "é", "é\0"s, "\"\\u00E9\""},
        {bytes("1\0a"sv), "1", "1\0a"s, "\"1\""},
        {VariantMap{{"b", 1}, {"a", VariantList{"x", Variant()}}}, R"({"a":["x",null],"b":1})",
         "{\"a\":[\"x\",null],\"b\":1}\0"s, R"({"a":["x",null],"b":1})"},
        {VariantList{font(1)}, "", "none", "none"},
        {Variant(), "", "none", "null"},
        {Variant::null(), "", "none", "null"},
        {picture(), "", "none", "none"},
    };
    for (const auto& each : cases) {
        EXPECT_EQ(each.value.toString(), each.text);
        EXPECT_EQ(bytesOf(each.value), each.bytes) << each.text;
        EXPECT_EQ(jsonOf(each.value), each.json) << each.text;
    }
}

TEST(Variant, ReadsColoursAndIdentifiers) {
    const ColourRgba colour{0x11, 0x22, 0x33, 0x7F};
    const ColourRgba transparent{0, 0, 0, 0};
    EXPECT_EQ(Variant(colour).toColour(), colour);
    EXPECT_EQ(Variant(Variant(colour).toString()).toColour(), colour);
    EXPECT_EQ(Variant(0x7F112233).toColour(), colour);
    // Six digits carry no alpha, so it is taken as FF. A text that is no colour gives the
    // transparent one instead of an error.
    EXPECT_EQ(Variant("#112233").toColour(), (ColourRgba{0x11, 0x22, 0x33})) << "not transparent";
    EXPECT_EQ(Variant("red").toColour(), transparent);
    EXPECT_EQ(Variant(VariantList()).toColour(), transparent);

    const Variant identifier = Variant::identifier(0xFFFF0001);
    // Larger than the largest int32_t, so the high bit must survive, both directly and through the
    // text "0xFFFF0001".
    EXPECT_EQ(identifier.toIdentifier(), 0xFFFF0001);
    EXPECT_EQ(Variant(identifier.toString()).toIdentifier(), 0xFFFF0001);
    EXPECT_EQ(Variant(17.9).toIdentifier(), 17u);
}

TEST(Variant, OrdersAndEqualsByDifferentRules) {
    const struct {
        Variant left;
        Variant right;
        // Numbers are ordered by value, but a number and a text as texts: 5 comes after "10"
        // because '5' is greater than '1'. Bytes and identifiers count as unsigned. Lists and maps
        // go by their first difference, and by length if there is none. Alpha plays no part in the
        // order of colours.
        int order;
        // Not the same as an order of 0. -1 equals the largest uint64_t, whose bits it shares, yet
        // is ordered before it. Colours that differ in alpha alone have the order 0 but are not
        // equal.
        bool equal;
    } cases[] = {
        {-1, 5u, -1, false},
        {-1, largest, -1, true},
        {int64_t{-1}, uint64_t{1} << 63 | 1, -1, false},
        {-2, int64_t{-1}, -1, false},
        {2, 2.0f, 0, true},
        {true, 1, 0, true},
        {1.0, notANumber, 1, false},
        {5, "10", 1, false},
        {5, "5", 0, true},
        {"é", std::string("é"), 0, true},
        {ColourRgba{9, 0, 1}, ColourRgba{0, 1, 1}, -1, false},
        {ColourRgba{1, 2, 3, 4}, ColourRgba{1, 2, 3, 5}, 0, false},
        {Variant(), Variant(), 0, true},
        {Variant(), picture(), -1, false},
        {"", Variant(), 1, false},
        {bytes("a"), bytes("a\x80"), -1, false},
        {bytes("\x7F"), bytes("\x80"), -1, false},
        {Variant::identifier(1), Variant::identifier(0x80000000), -1, false},
        {VariantList{1, 2}, VariantList{1, 2, 0}, -1, false},
        {VariantList{1, 3}, VariantList{1, 2, 0}, 1, false},
        {VariantMap{{"a", 2}}, VariantMap{{"a", 1}, {"b", 0}}, 1, false},
        {VariantMap{{"a", 1}}, VariantMap{{"a", 1.0}}, 0, true},
        {VariantMap{{"a", 1}}, VariantMap{{"a", 1}, {"b", 0}}, -1, false},
    };
    for (const auto& each : cases) {
        const String shown = each.left.toString() + " and " + each.right.toString();
        EXPECT_EQ(each.left.compare(each.right), each.order) << shown;
        EXPECT_EQ(each.left == each.right, each.equal) << shown;
        // Equality has to hold in both directions, even between different types.
        EXPECT_EQ(each.right == each.left, each.equal) << shown;
    }
}

TEST(Variant, HasKindsWithoutAnOrder) {
    const Variant shown = picture();
    // compare() throws for these pairs instead of choosing an order. Equality can still be asked:
    // below, bytes equal a number with the same text.
    for (const auto& [left, right] : {std::pair(shown, Variant(1)),
                                      {"x", font(1)},
                                      {bytes("1"), "1"},
                                      {Variant::null(), 1},
                                      {1, Variant::null()}})
        EXPECT_THROW(left.compare(right), quor::ComparisonException);
    EXPECT_FALSE(shown == shown);
    // Null equals nothing, not even null, while two empty Variants are equal.
    EXPECT_FALSE(Variant::null() == Variant::null());
    // Two separate objects, which are equal because Face::equals() compares their sizes.
    EXPECT_TRUE(font(1) == font(1));
    EXPECT_FALSE(font(1) == font(2));
    EXPECT_TRUE(bytes("5") == Variant(5));
}

TEST(Variant, CopiesDeeplyAndMovesAway) {
    Variant original = VariantMap{{"list", VariantList{1, "x"}}};
    Variant copy = original;
    // Changes the inner list of the copy. If the two shared it, the original would have three
    // elements as well.
    copy.map()->at("list").list()->push_back(2);
    EXPECT_EQ(original.map()->at("list").list()->size(), 2u);

    // The source is part of the value being replaced, so it has to be taken out before the old
    // content is destroyed.
    copy = *copy.map()->at("list").list();
    EXPECT_EQ(copy.toJson(), String("[1,\"x\",2]")) << "assigned from its own inside";
    const Variant moved = std::move(copy);
    // A moved-from Variant is empty and can still be used, as the next lines do.
    EXPECT_TRUE(copy.isEmpty());
    EXPECT_EQ(copy.map(), nullptr);
    EXPECT_EQ(copy.toJson(), String("null"));
    EXPECT_EQ(moved.list()->size(), 3u);
}
