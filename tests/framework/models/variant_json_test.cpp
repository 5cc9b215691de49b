/*
 * Parses JSON texts into Variants and compares the result, or the place where parsing failed. The
 * syntax is wider than plain JSON in some places, with comments, bare names and hexadecimal
 * numbers, and the tables mark where this ends. The last test also writes a parsed value back to
 * text.
 */
#include "framework/models/variant_json.h"

#include <gtest/gtest.h>

#include "framework/serial/json/json_errors.h"

using quor::parseJsonToVariant;
using quor::String;
using quor::Variant;
using quor::VariantList;
using quor::VariantMap;

TEST(ParseJsonToVariant, EveryKindOfValueIsUnderstood) {
    // A null value marks a text that must be refused, here for its single quotes. Of two equal
    // keys the last one wins. A surrogate pair becomes one character, D83C DFC1 giving 1F3C1, and
    // // within a string starts no comment.
    const struct {
        const char* json;
        Variant value;
    } cases[] = {
        {" {\"a\": 1, \"b\": [true, null], \"c\": \"x\"} ",
         VariantMap{{"a", 1.0}, {"b", VariantList{true, Variant()}}, {"c", "x"}}},
        {"[]", VariantList{}},
        {"[[], {}, [1, [2]]]", VariantList{VariantList{}, VariantMap{}, VariantList{1.0, VariantList{2.0}}}},
        {"{bare_1: 0x1F, 'b': 2}", Variant::null()},
        {"{bare_1: 0x1F, // comment\n \"b\" /* * / */ : -2.5e1,}",
         VariantMap{{"bare_1", 31.0}, {"b", -25.0}}},
        {"{\"a\": [1, 2], \"a\": 3}", VariantMap{{"a", 3.0}}},
        {"1e3", 1000.0},
        {"0.10000000000000001", 0.1},
        {R"("\"\/\\\b\f\n\r\t\u0041\uD83C\uDFC1 // \u20ac")",
         String(L"\"/\\\b\f\n\r\tA\U0001F3C1 // \u20AC")},
        {"\"\xE2\x82\xAC\"", String(L"\u20AC")},
    };
    for (const auto& [json, value] : cases) {
        if (value.isNull()) {
            EXPECT_THROW(parseJsonToVariant(json), quor::JsonParserException) << json;
        } else {
            EXPECT_EQ(value, parseJsonToVariant(json)) << json;
        }
    }
}

TEST(ParseJsonToVariant, WhatIsNoJsonIsRefusedWhereItGoesWrong) {
    // Lines count from 1 and columns from 0: in "[1}" the brace is at column 2. A word is read to
    // its end before it is refused, so "truth" gives 5. A comma before the end is refused in an
    // array, though an object may have one.
    const struct {
        const char* json;
        int line;
        int column;
    } cases[] = {
        {"", 1, 0},       {"{\"a\": 1", 1, 7},   {"[1,]", 1, 3},
        {"[1}", 1, 2},    {"[\n1,\n 01]", 3, 3}, {"truth", 1, 5},
        {"\"open", 1, 5}, {"\"\\x\"", 1, 2},     {"1 2", 1, 2},
        {"{1: 2}", 1, 1}, {"[1 /* open", 1, 10}, {"1 / 2", 1, 3},
    };
    for (const auto& [json, line, column] : cases) {
        try {
            parseJsonToVariant(json);
            // Reached if the text was accepted, which would otherwise pass unnoticed.
            ADD_FAILURE() << json;
        } catch (const quor::JsonParserException& error) {
            EXPECT_EQ(line, error.position.line) << json;
            EXPECT_EQ(column, error.position.column) << json;
        }
    }
}

TEST(ParseJsonToVariant, SixtyFourLevelsMayBeNested) {
    const auto nested = [](int depth) { return std::string(depth, '[') + std::string(depth, ']'); };
    EXPECT_NO_THROW(parseJsonToVariant(nested(64)));
    EXPECT_THROW(parseJsonToVariant(nested(65)), quor::JsonParserException);
}

TEST(ParseJsonToVariant, WholeNumbersStayExactAndAreWrittenAsTheyWere) {
    // This is 2^53 + 1, which a double would round to 9007199254740992.
    EXPECT_EQ(parseJsonToVariant("9007199254740993").toUInt64(), 9007199254740993u);
    EXPECT_EQ(parseJsonToVariant("-9007199254740993").toInt64(), -9007199254740993);
    // Beyond the range of 64 bits, so it becomes a double.
    EXPECT_EQ(parseJsonToVariant("100000000000000000000"), Variant(1e20));
    // Characters outside ASCII are written as escapes with capital digits, so the text has to use
    // that form to come back unchanged.
    const char* const json = R"({"\u00D6l":[1,-2,3000000000,2.5,"\u20AC\uD83C\uDFC1"]})";
    EXPECT_EQ(parseJsonToVariant(json).toJson(), String(json));
}
