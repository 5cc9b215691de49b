/*
 * Runs scripts through parseMathScript with a builder that writes down each call it gets, and
 * compares the words with the expected ones. Operators come after their operands, so precedence
 * and grouping show in the order alone, without brackets. Failing scripts are checked for the
 * message and place of their first error, and for what the builder was told before it.
 */
#include "maths/math_parser.h"

#include <gtest/gtest.h>

using namespace qtr;

namespace {

/// Writes down all parts of a script, separated by blanks.
class Recorder : public IMathProgramBuilder {
  public:
    // Negate and LeaveLayer get words of their own, to tell a sign from a subtraction and the end
    // of a layer from its beginning.
    void emitOperator(MathOp op) override {
        add(op == MathOp::Negate ? "neg" : op == MathOp::LeaveLayer ? "/layer" : std::string(nameOf(op)));
    }
    void emitInteger(std::int64_t value) override { add(std::to_string(value) + "i"); }
    void emitUnsigned(std::uint64_t value) override { add(std::to_string(value) + "u"); }
    void emitReal(double value) override { add(quor::String("%0").arg(value).text().toUtf8()); }
    void emitChannel(const quor::String& name, ScriptRange) override { add("'" + name.toUtf8() + "'"); }
    void emitUnits(const quor::String& units, ScriptRange) override { add("[" + units.toUtf8() + "]"); }
    void emitVariable(const quor::String& name, ScriptRange) override { add(name.toUtf8()); }
    // The index counts from 0: $1 and x both give #0, and w gives #3.
    void emitInputVariable(std::uint64_t index, ScriptRange) override { add("#" + std::to_string(index)); }
    void emitCall(const quor::String& name, int count, ScriptRange) override {
        add(name.toUtf8() + "/" + std::to_string(count));
    }
    void emitConstant(const quor::String& name, ScriptRange) override { add(name.toUtf8()); }

    std::string text;

  private:
    void add(const std::string& word) {
        if (word != "Symbol") text += (text.empty() ? "" : " ") + word; // the name of `End`
    }
};

} // namespace

TEST(MathParser, TellsOperatorsAfterTheirOperands) {
    // Chains group from the left, even powers: a ** b ** c is (a ** b) ** c. A sign binds tighter
    // than a power, so -2 ** 2 squares -2. A plus sign before a value leaves no trace. In 0x1E+3
    // the E is a hexadecimal digit, so this is 30 + 3 and no exponent. Hexadecimal numbers are
    // integers, unsigned where they exceed 64 bits with a sign, while a plain 3 is a real number.
    const std::pair<const char*, const char*> cases[] = {
        {"1 + 2 * 3 - 4", "1 2 3 * + 4 -"},
        {"a - b - c", "a b - c -"},
        {"a ** b ** c", "a b ** c **"},
        {"-2 ** 2", "2 neg 2 **"},
        {"!a && ~b | +c", "a ! b ~ c | &&"},
        {"a = b = c", "a b = c ="},
        {"a < b == c >= d", "a b < c d >= =="},
        {"x + Y * (w)", "#0 #1 #3 * +"},
        {"xx", "xx"},
        {"f() + f(a, b) # sum\n * 2", "f/0 a b f/2 2 * +"},
        {"$a = $1 * 2; $a + 1;", "$a #0 2 * = $a 1 +"},
        {"layer(2) $1 - $1", "2 layer #0 #0 - /layer"},
        {"'Speed' [km/h] [mph]", "'Speed' [km/h] [mph]"},
        {"'Driver\\'s load\\\\'", "'Driver's load\\'"},
        {"0xFFFFFFFFFFFFFFFF + 0x10 + 10i + 10u", "18446744073709551615u 16i + 10i + 10u +"},
        {"0xEE + 0x1E+3", "238i 30i + 3 +"},
        {"1e-5 + 2E+3 + 1.5f", "1e-05 2000 + 1.5 +"},
        {"1e999 + 1e-999 + 1e-99999", "inf 0 + 0 +"},
        {"@a1 + @_", "@a1 @_ +"},
        {"@1", "@"},
        {"$1 $2", "#0"},
        {"1 {", "1"},
    };
    for (const auto& [script, steps] : cases) {
        Recorder recorder;
        // Text after a complete expression doesn't make the parser fail: "$1 $2" gives #0, and "1
        // {" gives 1. Callers who need the whole script read have to check for the rest
        // themselves.
        const auto result = parseMathScript(script, recorder);
        EXPECT_TRUE(result.ok) << script << ": " << result.message;
        EXPECT_EQ(recorder.text, steps) << script;
    }
}

TEST(MathParser, TellsTheFirstErrorAndItsPlace) {
    // Offsets count bytes, not characters. In 'µ' + [] the quoted name takes 4 bytes and the plus
    // with its blanks 3, so the empty units are at 7. Where the text ends too early, the offset is
    // its length, such as 9 for "# nothing".
    const struct {
        std::string script;
        const char* message;
        int offset;
    } cases[] = {
        {"", "Expected Expression", 0},
        {"# nothing", "Expected Expression", 9},
        {"1 +", "Expected Expression", 3},
        {"1+*2", "Unexpected symbol: * \"*\". Expected Expression", 2},
        {"(1 2 + 3", "Unexpected symbol: Real Number \"2\". Expected )", 3},
        {"$0 + 1", "Invalid input variable: $0, must be $1 or greater.", 0},
        {"sgn(", "Expected Expression", 4},
        {"not(-)", "Unexpected symbol: ) \")\". Expected Expression", 5},
        {"(1 + 2", "Expected )", 6},
        {"(a b", "Unexpected symbol: Identifier \"b\". Expected )", 3},
        {"f(1,)", "Unexpected symbol: ) \")\". Expected Expression", 4},
        {"$0", "Invalid input variable: $0, must be $1 or greater.", 0},
        {"1 + ''", "Empty channel reference", 4},
        {"µ + []", "Unexpected symbol: INVALID \"µ\". Expected Expression", 0},
        {"'µ' + []", "Empty units expression", 7},
        {"12abc", "Invalid character in numeric literal", 0},
        {"1.5u", "Invalid suffix on floating point number", 0},
        {"1 + $", "Unexpected end of input in variable name / input variable index", 4},
        {std::string(100'000, '('), "The script is nested too deeply", 1000},
    };
    for (const auto& each : cases) {
        Recorder recorder;
        const auto result = parseMathScript(each.script, recorder);
        EXPECT_FALSE(result.ok) << each.script.substr(0, 20);
        EXPECT_EQ(result.message, each.message);
        EXPECT_EQ(result.error.offset, each.offset) << each.script.substr(0, 20);
    }
}

TEST(MathParser, TellsNothingThatLacksAnOperand) {
    // Operands are told as soon as they are read, so a failed script leaves a part behind: "1 + (2
    // *" gives 1 and 2, but neither operator. What a builder holds counts only if the result is
    // ok.
    const std::pair<const char*, const char*> cases[] = {
        {"f(", ""}, {"f(1, -)", "1"}, {"1 + (2 *", "1 2"}, {"-!", ""}, {"layer(1)", "1 layer"}};
    for (const auto& [script, steps] : cases) {
        Recorder recorder;
        EXPECT_FALSE(parseMathScript(script, recorder).ok) << script;
        EXPECT_EQ(recorder.text, steps) << script;
    }
}
