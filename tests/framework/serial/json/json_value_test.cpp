/*
 * Checks the relaxed JSON dialect from parsing to writing. Texts are parsed into values that are
 * compared directly, in their written form, or by the message and location of an error. Numbers
 * are tested apart, as they convert only without loss, and the writer is also driven by hand to
 * show its rules for quoting and nesting.
 */
#include "framework/serial/json/json_value.h"

#include <cmath>

#include <gtest/gtest.h>

#include "framework/serial/json/json_reader.h"

using namespace quor;
using parsers::Code;

namespace {

// The root has to be an object, so the text is wrapped as its member "v". The closing brace
// follows directly, so a line comment in the text must end with a line break.
JsonValue valueOf(std::string_view json) {
    JsonParseResult result = JsonValue::parse("{v: " + std::string(json) + "}");
    EXPECT_TRUE(result) << json << ": " << result.message.text;
    return result.object.member("v");
}

} // namespace

TEST(JsonValues, AreReadAsPeopleWriteThem) {
    // "0x1e5" is hexadecimal, 256 + 224 + 5 = 485, and no exponent. 2 to the power of 64 is cut to
    // the largest unsigned value. A backslash before a line break removes both, the two escapes
    // D83C and DFC1 form one character, and a word such as "truex" is a string although it begins
    // with true.
    const struct {
        const char* json;
        JsonValue value;
    } cases[] = {
        {"1", 1U},
        {"-2", -2},
        {"1.5", 1.5},
        {"-2.5e-3", -0.0025},
        {"1e5", 1e5},
        {"0x1F", 31U},
        {"0x1e5", 485U},
        {"0b101", 5U},
        {"-0o17", -15},
        {"18446744073709551616", 18446744073709551615U},
        {"[true, null, /* no */ false, ]", JsonArray{true, {}, false}},
        {"'single \\\"' // quotes\n", "single \""},
        {"`two\nlines`", "two\nlines"},
        {"\"caf\\u00e9 \\uD83C\\uDFC1\"", "caf\xC3\xA9 \xF0\x9F\x8F\x81"},
        {"\"one \\\n line\"", "one  line"},
        {"oil-pressure.raw", "oil-pressure.raw"},
        {"truex", "truex"},
    };
    for (const auto& [json, value] : cases) EXPECT_EQ(valueOf(json), value) << json;
}

TEST(JsonValues, KeepTheOrderOfNames) {
    const auto result = JsonValue::parse("{b: 1, 'a': {c: []}, # comment\n b: 2}");
    ASSERT_TRUE(result);
    EXPECT_EQ(result.object.toText(), R"({"b":1,"a":{"c":[]},"b":2})");
    // Both members named "b" are kept and find returns the first.
    EXPECT_EQ(*result.object.find("b"), JsonValue(1U));
    // The offset is that of the value, the opening brace after "'a': ", counted from 0.
    EXPECT_EQ(result.object.find("a")->offset, 12);
    JsonObject changed = result.object;
    // Asking for an absent member of a changeable object adds it as null; the object it was copied
    // from stays as it was.
    changed.member("d");
    EXPECT_NE(changed, result.object);
    EXPECT_TRUE(changed.find("d")->isNull());
}

TEST(JsonValues, TellWhatIsWrongAndWhere) {
    // Lines and columns count from 1, and 0, 0 means that the message has no place. In the last
    // case the brackets begin at column 5, so column 1005 is the 1001st of them: the depth limit
    // stops the parser long before the 2000 are read.
    const struct {
        std::string json;
        Code code;
        const char* text;
        int line, column;
    } cases[] = {
        {"[]", Code::RequiredObject, "JSON does not specify an object at the document root.", 0, 0},
        {"{a: [1,\n 2", Code::SyntaxError, "Unexpected end of input, expected ]", 2, 3},
        {"{a: {", Code::SyntaxError, "Unexpected end of input, expected }", 1, 6},
        {"{a: }", Code::UnexpectedSymbol, "Unexpected symbol: EndObject \"}\". Expected Value", 1, 5},
        {"{a: -}", Code::SyntaxError, "Failed to parse integer value -", 1, 5},
        {"{a: \"\\u12\"}", Code::SyntaxError, "Escape sequence \\u expected 4 hexadecimal digits.", 1, 7},
        {"{} x", Code::UnexpectedSymbol, "Unexpected symbol: Identifier \"x\".", 1, 4},
        {"{a: " + std::string(2000, '['), Code::UnexpectedSymbol, "Objects and arrays are nested too deeply.",
         1, 1005},
    };
    for (const auto& each : cases) {
        const auto message = JsonValue::parse(each.json).message;
        EXPECT_EQ(message.code, each.code) << each.json.substr(0, 20);
        EXPECT_EQ(message.text, each.text);
        EXPECT_EQ(message.location.line, each.line) << each.text;
        EXPECT_EQ(message.location.column, each.column) << each.text;
    }
}

TEST(JsonNumbers, ConvertOnlyWhatFitsExactly) {
    EXPECT_EQ(JsonNumber(255.0).to<uint8_t>(), uint8_t(255));
    EXPECT_EQ(JsonNumber(256.0).to<uint8_t>(), std::nullopt);
    EXPECT_EQ(JsonNumber(-0.5).to<int>(), std::nullopt);
    // 2 to the power of 63 is one more than the largest int64_t; the next line tries the same
    // value as a double.
    EXPECT_EQ(JsonNumber(std::uint64_t(1) << 63).to<std::int64_t>(), std::nullopt);
    EXPECT_EQ(JsonNumber(9223372036854775808.0).to<std::int64_t>(), std::nullopt);
    // 2 to the power of 53 plus 1 is the first whole number a double cannot hold, and 0.1 as a
    // double has more digits than a float keeps.
    EXPECT_EQ(JsonNumber((std::int64_t(1) << 53) + 1).to<double>(), std::nullopt);
    EXPECT_EQ(JsonNumber(0.1).to<float>(), std::nullopt);
    EXPECT_EQ(JsonNumber(std::uint64_t(18446744073709551615U)).toDouble(), 18446744073709551616.0);
}

TEST(JsonWriters, WriteLinesForPeopleAndNoneForPrograms) {
    const auto object = JsonValue::parse("{a: 1.0, b: [2, 3], c: [{d: 'x\\ty'}], e: {}, f: []}").object;
    EXPECT_EQ(object.toText(), R"({"a":1,"b":[2,3],"c":[{"d":"x\ty"}],"e":{},"f":[]})");
    // An array of plain numbers stays on one line, one that holds an object is spread out, and
    // empty ones stay closed.
    EXPECT_EQ(object.toText(JsonWriter::Layout::Indented), R"({
    "a": 1,
    "b": [2, 3],
    "c": [
        {
            "d": "x\ty"
        }
    ],
    "e": {},
    "f": []
}
)");
}

TEST(JsonWriters, QuoteOnlyWhatIsNoWord) {
    std::string text;
    JsonWriter writer(text, JsonWriter::Layout::Compact, JsonWriter::Words::Bare);
    // "true" is quoted because it would be read back as a bool, "a b" for its blank and "1st" for
    // its leading digit.
    writer.beginObject()
        .key("pages")
        .beginArray()
        .value(1)
        .value("two")
        .value("true")
        .value("a b")
        .endArray();
    // The empty string given to putString leaves no member at all, so "none" is absent from the
    // text below.
    writer.putString("none", "").put("1st", 0.1).put("nan", std::nan("")).put("big", 1e300).endObject();
    EXPECT_EQ(text, R"({pages:[1,two,"true","a b"],"1st":0.1,nan:nan,big:1.0e+300})");
    // The root object is closed, so neither a key nor another end has a place to go.
    EXPECT_THROW(writer.key("outside"), std::logic_error);
    EXPECT_THROW(writer.endObject(), std::logic_error);
}

TEST(JsonValues, AreReadAtTheEdgesOfEscapesAndRanges) {
    // An escape takes exactly four digits, and "u0041" without a backslash is ordinary text. A
    // number too small for a double becomes 0.
    const std::pair<const char*, const char*> cases[] = {
        {R"({a: "H\u00e4user"})", R"({a: "Häuser"})"},
        {R"({a: "B\u00e4u0041"})", R"({a: "Bäu0041"})"},
        {"{a: 1e-999}", "{a: 0.0}"},
    };
    for (const auto& [json, same] : cases)
        EXPECT_TRUE(JsonValue::parse(json).object == JsonValue::parse(same).object) << json;
    // A number too large for a double becomes an infinity with its sign kept, not an error.
    for (const double sign : {1, -1}) {
        parsers::SourceStack source(sign < 0 ? "-1e999" : "1e999");
        parsers::JsonReader reader(source, nullptr);
        ASSERT_TRUE(reader.number());
        EXPECT_TRUE(reader.numberValue() == JsonNumber(sign * HUGE_VAL));
    }
}
