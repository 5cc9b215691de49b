/*
 * Follows setup scripts all the way: parsed into a formula, turned into a list of display
 * operators, computed by FormulaEvaluator, and printed as a script again. Random formulas have to
 * keep their value on this path, and fixed cases pin down the printed form, the inputs given to
 * channels, the refusals and the warnings. Further tests build operator lists by hand, to show how
 * displays read them from left to right. The last ones check the table of built-in functions and
 * that displays can compute their share of it.
 */
#include "maths/setup_script.h"

#include <cmath>
#include <random>

#include <gtest/gtest.h>

#include "maths/built_in_functions.h"
#include "maths/formula_evaluator.h"
#include "maths/math_errors.h"
#include "maths/operator_list_parser.h"

using namespace qtr;

namespace {

// Computes a script that may not name channels. A refused script is reported as a failure and then
// computed from its empty list, so the test goes on.
double valueOf(const quor::String& script, std::vector<double> inputs = {}) {
    const SetupScript parsed = parseSetupScript(script);
    EXPECT_TRUE(parsed.result.ok) << script << ": " << parsed.result.message;
    return FormulaEvaluator(parsed.formula.toOperatorList().entries).value(inputs);
}

/// A random formula, and its value.
struct Formula {
    std::string script;
    double value;
};

// Builds the text and the expected value side by side, so the value never depends on the parser.
// The depth bounds the recursion, and one in four formulas ends early as an input or a number.
Formula randomFormula(std::mt19937& random, int depth, const std::vector<double>& inputs) {
    if (depth == 0 || random() % 4 == 0) {
        const size_t input = random() % inputs.size();
        if (random() % 2 == 0) return {"$" + std::to_string(input + 1), inputs[input]};
        // Gives 0.125 to 125 in steps of an eighth. Such numbers are exact in binary, and none is
        // 0.
        const double number = double(random() % 1000) / 8 + 0.125;
        return {quor::String("%0").arg(number).text().toUtf8(), number};
    }
    // Both sides are drawn even if a case uses only the left one. Separate variables fix the order
    // of the draws, which arguments of one call would leave open, so a seed gives the same
    // formulas everywhere.
    const Formula left = randomFormula(random, depth - 1, inputs),
                  right = randomFormula(random, depth - 1, inputs);
    // Nothing here divides and each operation is put in brackets, so the values stay finite and
    // don't depend on precedence.
    switch (random() % 8) {
        case 0:
            return {"(" + left.script + " + " + right.script + ")", left.value + right.value};
        case 1:
            return {"(" + left.script + " - " + right.script + ")", left.value - right.value};
        case 2:
            return {"(" + left.script + " * " + right.script + ")", left.value * right.value};
        case 3:
            return {"(" + left.script + " * -" + right.script + ")", left.value * -right.value};
        case 4:
            return {"sqr(" + left.script + ")", left.value * left.value};
        case 5:
            return {"(3 * pow(" + left.script + ", 2))", 3 * left.value * left.value};
        case 6:
            return {"max(" + left.script + ", " + right.script + ")", std::max(left.value, right.value)};
        default:
            return {"(" + left.script + " > " + right.script + ")", left.value > right.value ? 1.0 : 0.0};
    }
}

} // namespace

TEST(SetupScripts, ComputeTheSameOnTheDisplayAndWhenPrinted) {
    std::mt19937 random(24);
    const std::vector<double> inputs = {1.5, -20, 0, 300};
    for (int count = 0; count < 2000; ++count) {
        const Formula formula = randomFormula(random, 4, inputs);
        const SetupScript parsed = parseSetupScript(formula.script);
        ASSERT_TRUE(parsed.result.ok) << formula.script << ": " << parsed.result.message;
        const MathOperatorList list = parsed.formula.toOperatorList();
        // Relative to the value, so a formula that gives 0 has to give exactly 0.
        const double tolerance = 1e-9 * std::abs(formula.value);
        ASSERT_NEAR(FormulaEvaluator(list.entries).value(inputs), formula.value, tolerance) << formula.script;
        // Printing starts from the operator list, not from the parsed formula, so the second value
        // also proves that the list can be read back.
        const quor::String printed = list.scriptTextFromTree();
        ASSERT_NEAR(valueOf(printed, inputs), formula.value, tolerance) << formula.script << "\n" << printed;
    }
}

TEST(SetupScripts, HaveLogicThatDisplaysLack) {
    // The inputs are $1 = 3 and $2 = 0. The limits belong to near: 3 is 1 away from 4 and still
    // counts as near with a tolerance of 1, while it is 2 away from 5.
    const std::pair<const char*, double> cases[] = {
        {"$1 > 3", 0},
        {"$1 >= 3", 1},
        {"$1 < 3", 0},
        {"$1 <= 3", 1},
        {"$1 == 3", 1},
        {"$1 != 3", 0},
        {"!$1", 0},
        {"$1 && $2", 0},
        {"$1 || $2", 1},
        {"sgn(-$1)", -1},
        {"sgn($2)", 0},
        {"near($1, 4, 1)", 1},
        {"not_near($1, 5, 1)", 1},
        {"clamp($1, -1, 2)", 2},
    };
    for (const auto& [script, value] : cases) {
        EXPECT_DOUBLE_EQ(valueOf(script, {3, 0}), value) << script;
    }
}

TEST(SetupScripts, ArePrintedShortAndExact) {
    // Terms that change nothing are dropped, but brackets that matter stay, as in $1 - ($2 - $1).
    // Constants are computed first: filter_avg(2 * 5, $1 + $2) takes its number from either place
    // and prints it last, as 10. With a single argument, the 2 in filter_avg(2 - $1) belongs to
    // the value and must not be taken for that number.
    const std::pair<const char*, const char*> cases[] = {
        {"3 * pow($1, 2)", "3 * ($1 ** (2))"},
        {"$2 * 1 + 0", "$2"},
        {"$2 * 0", "0"},
        {"1234567.8 + $1", "1.2345678e+06 + $1"},
        {"$1 - ($2 - x)", "$1 - ($2 - $1)"},
        {"derivative($1, 5)", "derivative($1, 5)"},
        {"-($1 + 2) * 2", "-($1 + 2) * 2"},
        {"max($1, 2, 3)", "max($1, 2, 3)"},
        {"$1 * 1e999", "$1 * 1e999"},
        {"filter_avg($1 + $2, 5)", "filter_avg($1 + $2, 5)"},
        {"filter_avg(2 * 5, $1 + $2)", "filter_avg($1 + $2, 10)"},
        {"integrate(2 * $1) + 1", "integrate(2 * $1) + 1"},
        {"filter_avg(2 - $1)", "filter_avg(2 - $1)"},
        {"derivative(-2 + $1)", "derivative(-2 + $1)"},
    };
    for (const auto& [script, printed] : cases) {
        // The formula and the list made from it have to print the same text.
        EXPECT_EQ(parseSetupScript(script).formula.toScript(), printed);
        EXPECT_EQ(parseSetupScript(script).formula.toOperatorList().scriptTextFromTree(), printed);
    }
}

TEST(SetupScripts, GiveChannelsTheFreeInputs) {
    const quor::String script = "'Driver\\'s load' + $1 * 'RPM' + 'RPM'";
    EXPECT_FALSE(parseSetupScript(script).result.ok);
    const SetupScript parsed = parseSetupScript(script, ChannelNames::Allowed);
    ASSERT_TRUE(parsed.result.ok) << parsed.result.message;
    const MathOperatorList list = parsed.formula.toOperatorList();
    // $1 keeps the first input, and the channels get the next free ones in the order they appear.
    // RPM is named twice but takes one input.
    EXPECT_EQ(list.channelNames, (quor::StringList{"", "Driver's load", "RPM"}));
    EXPECT_EQ(list.scriptTextFromTree(), "'Driver\\'s load' + ($1 * 'RPM') + 'RPM'");
    // Only inputs that have a name are replaced. $10 has none and the $1 in the comment isn't an
    // input, so both stay, as do the blanks.
    EXPECT_EQ(nameScriptInputs("x + $1*$10 # µ $1", {"Driver's load"}),
              "'Driver\\'s load' + 'Driver\\'s load'*$10 # µ $1");
}

TEST(SetupScripts, KeepTheirInputsWhereTheyCantBeNamed) {
    // A script with any error comes back unchanged. 4294967297 is 2 to the power of 32 plus 1, so
    // an index cut to 32 bits would wrongly name it Oil.
    for (const char* const script : {"$1 + (", "$1 + $0", "$99999999999999999999", "$4294967297"})
        EXPECT_EQ(nameScriptInputs(script, {"Oil"}), script);
    // Renaming needs only a script that parses. It doesn't matter that displays know no foo and
    // can't compute %.
    EXPECT_EQ(nameScriptInputs("foo($1, y) % $01", {"Oil", "Air"}), "foo('Oil', 'Air') % 'Oil'");
}

TEST(SetupScripts, RefuseWhatDisplaysCantCompute) {
    // 64 inputs are the most, so $65 is the first one refused. An index too long for an integer
    // gets the same message instead of wrapping around to a valid one.
    const std::pair<const char*, const char*> cases[] = {
        {"foo(1)", "Undefined function: foo"},
        {"near(1, 2)", "Function near requires 3 argument(s)"},
        {"bar + 1", "Undefined constant: 'bar'."},
        {"$1 [km/h]", "Unit expressions are not supported: [km/h]"},
        {"$1 % 2", "Displays can't compute '%'"},
        {"$1; $2", "The script must be a single expression"},
        {"$65", "Only function argument variables ($0, $1, $2...$N) from 0 to 64 are supported"},
        {"$99999999999999999999",
         "Only function argument variables ($0, $1, $2...$N) from 0 to 64 are supported"},
        {"@1", "Undefined constant: '@'."},
        {"1 + (2", "Expected )"},
        {"derivative($1, $2)", "The last argument of derivative has to be a constant"},
    };
    for (const auto& [script, message] : cases) {
        const SetupScript parsed = parseSetupScript(script);
        EXPECT_EQ(parsed.result.message, message);
        // A refused formula gives no entries at all, so that no part of it can pass for a program.
        EXPECT_TRUE(parsed.formula.toOperatorList().entries.empty()) << script;
    }
}

TEST(OperatorLists, AreReadAsDisplaysDo) {
    using enum DisplayOperator;
    const MathOperatorEntry first = MathOperatorEntry::input(0);
    // Displays know no precedence: 1 + 2 * $1 is read as (1 + 2) * $1, and the script gets
    // brackets to keep that meaning. Entries of Nothing are skipped. A moving average stores its
    // number before its value, but the script has it after.
    const struct {
        std::vector<MathOperatorEntry> entries;
        const char* script;
    } cases[] = {
        {{{Number, 1}, {Add}, {Number, 2}, {Multiply}, {Nothing}, first}, "(1 + 2) * $1"},
        {{{MovingAverage}, {Number, 10}, first}, "filter_avg($1, 10)"},
        {{{Power}, {OpenParen}, first, {Comma}, {Number, 3}, {CloseParen}, {Add}, {Pi}}, "($1 ** (3)) + PI"},
        {{{SquareRoot}, first}, "sqrt($1)"},
        {{{CloseParen}}, ""},
    };
    for (const auto& each : cases)
        EXPECT_EQ((MathOperatorList{each.entries, {}}.scriptTextFromTree()), each.script);
    // These lists lack an operand or nest too deeply, and each has to throw rather than print a
    // script with another meaning.
    for (const std::vector<MathOperatorEntry>& entries :
         {std::vector<MathOperatorEntry>{{Maximum}, {OpenParen}, {CloseParen}},
          {{SquareRoot}},
          {{Subtract}},
          {{MovingAverage}, {Number, 10}},
          {{MovingAverage}, {Number, 2}, {Comma}, {Comma}},
          std::vector<MathOperatorEntry>(5000, {OpenParen})})
        EXPECT_THROW((MathOperatorList{entries, {}}.scriptTextFromTree()), MathVMException);
}

TEST(OperatorLists, HaveANotationOfTheirOwn) {
    using enum DisplayOperator;
    const MathOperatorEntry first = MathOperatorEntry::input(0), third = MathOperatorEntry::input(2);
    // scriptText writes the entries down one by one, without reading them as a formula. Open
    // brackets and stray commas therefore stay, while Nothing and the unknown operator 99 leave no
    // trace. An input without a name is written as $3.
    const struct {
        std::vector<MathOperatorEntry> entries;
        const char* text;
    } cases[] = {
        {{{SquareRoot}, {OpenParen}, first, {CloseParen}, {Multiply}, {Number, 3.6}}, "sqrt('Speed') * 3.6"},
        {{{Minimum}, {OpenParen}, first, {Comma}, third, {CloseParen}}, "min('Speed', $3)"},
        {{{Number, 65535}, {Add}, {Number, 1e-7}, {Nothing}, {Multiply}, {Pi}}, "65535 + 1e-07 * PI"},
        {{first, {Power}, {OpenParen}, {OpenParen}, {Subtract}, {Number, 2}, {CloseParen}},
         "'Speed' ** ((- 2)"},
        {{{DisplayOperator(99)}, {MovingAverage}, {Number, 2}, {Comma}, {Comma}}, "filter_avg 2,,"},
    };
    for (const auto& [entries, text] : cases)
        EXPECT_EQ((MathOperatorList{entries, {"Speed"}}.scriptText().toUtf8()), text);
}

TEST(FormulaEvaluators, GoFromLeftToRight) {
    using enum DisplayOperator;
    const auto value = [](std::vector<MathOperatorEntry> entries, std::vector<double> inputs = {}) {
        return FormulaEvaluator(std::move(entries)).value(inputs);
    };
    // (1 + 2) * 3 is 9. With the usual precedence it would be 7.
    EXPECT_EQ(value({{Number, 1}, {Add}, {Number, 2}, {Multiply}, {Number, 3}}), 9);
    EXPECT_EQ(value({{Subtract}, {Number, 4}, {Add}, {Number, 1}}), -3);
    // invalid equals itself here, so it can't be a NaN. It stands for a failed computation, such
    // as a division by 0 or a missing operand, while an input that wasn't given makes the result
    // NaN.
    EXPECT_EQ(value({{Number, 1}, {Divide}, {Number, 0}}), FormulaEvaluator::invalid);
    EXPECT_EQ(value({{Number, 1}, {Number, 2}}), FormulaEvaluator::invalid);
    EXPECT_EQ(value({{SquareRoot}}), FormulaEvaluator::invalid);
    EXPECT_EQ(value(std::vector<MathOperatorEntry>(100'000, {OpenParen})), FormulaEvaluator::invalid);
    EXPECT_TRUE(std::isnan(value({MathOperatorEntry::input(1)}, {1})));
}

TEST(SetupScripts, TellWhatADisplayMakesOfThemThatNobodyWants) {
    // 2 < $1 < 5 is read as (2 < $1) < 5, which compares 1 or 0 with 5 and so holds for any $1.
    const char* const chain =
        "Compares a yes or no (1 or 0) with a value. For a range, write $1 > 2 && $1 < 5";
    // A yes or no may be compared with another one, or be added up and then compared. Text left
    // after a complete expression is quoted, which catches a decimal comma: 1,5 * $1 would compute
    // just 1. A divisor counts as 0 only if constants make it so, as 3 - 3 does. An unfinished
    // script such as "$1 * " gets no warning.
    const struct {
        const char *script, *told;
    } cases[] = {
        {"2 < $1 < 5", chain},
        {"$1 * (2 < $1 <= $2)", chain},
        {"0.85 < $1 <= 1", chain},
        {"1 > $1 > -1", chain},
        {"!$1 > 3", chain},
        {"$1 == $2 == 3", chain},
        {"2 < $1 && $1 < 5", ""},
        {"($1 > 2) == $2 && ($1 > 2) != ($2 > 3)", ""},
        {"($1 > 2) + ($2 > 3) >= 2 || ($1 < 1) > 0", ""},
        {"$1 * 1.5", ""},
        {"$1 * 2; # twice\n", ""},
        {"max($1, 5) ", ""},
        {"$1 * ", ""},
        {"$1 * 1,5", "Not computed: \",5\". Decimals take a point"},
        {"1,5 * $1", "Not computed: \",5 * $1\". Decimals take a point"},
        {"$1 * 1 000", "Not computed: \"000\""},
        {"$1 ) * 3", "Not computed: \") * 3\""},
        {"$1 $2\n+ 1", "Not computed: \"$2\""},
        {"max($1, 2 / (3 - 3))", "Divides by 0"},
        {"$1 / 0.5 + 0 / $2", ""},
    };
    for (const auto& each : cases) EXPECT_EQ(warningOfScript(each.script), each.told) << each.script;
}

TEST(BuiltInFunctions, KnowTheirArguments) {
    const auto& functions = builtInFunctions();
    // Adding or removing a built-in function changes this number, and a new one has to go before
    // layer.
    EXPECT_EQ(functions.rowCount(), 125);
    EXPECT_EQ(functions.rows().back()->name, "layer");
    // found is the argumentCount of the function picked. filter_lp exists with 2 and with 3
    // arguments, and max gives -1 because it takes any number.
    const struct {
        const char* name;
        int count, found;
    } cases[] = {{"filter_lp", 3, 3}, {"filter_lp", 2, 2},     {"max", 0, -1}, {"mask", 2, 2},
                 {"lap", 0, 0},       {"can_decode_le", 7, 7}, {"layer", 1, 1}};
    for (const auto& each : cases) {
        const auto search = findFunction(functions, each.name, each.count);
        ASSERT_TRUE(search.function) << each.name;
        EXPECT_EQ(search.function->argumentCount, each.found) << each.name;
    }
    // The name is known but takes no 2 arguments, so there is no function, and mostArguments tells
    // how many it would take.
    const auto wrong = findFunction(functions, "prev", 2);
    EXPECT_FALSE(wrong.function);
    EXPECT_TRUE(wrong.isNameKnown);
    EXPECT_EQ(wrong.mostArguments, 1);
    EXPECT_FALSE(findFunction(functions, "ABS", 1).isNameKnown);
    EXPECT_EQ(findFunction(functions, "integrate_lap", 1).function->needs, 6U);
    EXPECT_EQ(findFunction(functions, "lap_metres", 0).function->needs, 13U);
}

TEST(BuiltInFunctions, OfDisplaysAreAllComputedThere) {
    // Calls each function with as many constants as it takes, such as clamp(0.5, 0.25, 0.25).
    // Constants suit even the arguments that can't be inputs.
    for (const MathFunctionPtr& function : deviceFunctions()->rows()) {
        std::string script = function->name.toUtf8() + "(0.5";
        for (int argument = 1; argument < std::max(function->argumentCount, 0); ++argument)
            script += ", 0.25";
        // The loop adds nothing for such a function, as max turns its count into 0. The extra 1
        // gives it two arguments, as in max(0.5, 1).
        if (function->argumentCount == MathFunction::anyCount) script += ", 1";
        EXPECT_TRUE(parseSetupScript(script + ")").result.ok) << script;
    }
}
