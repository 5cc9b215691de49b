/*
 * Feeds cut-off, damaged, oversized and random input to the setup script parser and to lists of
 * display operators, which have to answer with a program or a refusal. isAnswered holds the rules
 * for one script, and the tests differ in where their scripts come from: beginnings of
 * realScripts, damaged copies of them, or one piece repeated thousands of times. The last test
 * starts from random entries instead, which have to print as a script that parses or throw a
 * MathVMException.
 */
#include <random>

#include <gtest/gtest.h>

#include "maths/formula_evaluator.h"
#include "maths/math_errors.h"
#include "maths/script_suggestions.h"
#include "maths/setup_script.h"
#include "support/damaged_input.h"

using namespace qtr;

namespace {

const std::string realScripts[] = {
    "$1 * 3.6",
    "('Wheel FL' + 'Wheel FR') / 2",
    "($1 - 32) * 5 / 9 # to °C",
    "100 * 'Brake F' / max('Brake F' + 'Brake R', 1e-3)",
    "sqrt(sqr(x) + sqr(y))",
    "atan($1 / $2) * 180 / PI",
    "'RPM' > 3000 && 'Oil P' < 2.5 || !'Pump'",
    "clamp(($1 - 0.5) * 25, 0, 100)",
    "sgn('Steer') * abs('Lat G') ** 1.5",
    "near('Gear', 3, 0.1) * 'RPM'",
    "not_near($1, $2, 5) + not($3)",
    "filter_avg('Fuel level' * 0.74, 20)",
    "derivative('Speed' / 3.6, 2) / 9.81",
    "integrate_lap('Fuel flow') + integrate($1 * -$2)",
    "1 / (1.129e-3 + 2.341E-4 * ln($1) + 8.775e-8 * pow(ln($1), 3)) - 273.15",
    "min('Driver\\'s load', 0xFF, 200u, 12i, 1.5f)",
    "# slip\n(w - z) / z >= 0.08\n# both rear wheels\n",
    "ge($1, 4) * le($1, 6) != eq($2, true)",
    "exp(-$1 / 8400) * log10($2) - cos(tan(asin(+$3)))",
    "$a = 'Speed' [km/h]; layer(2) $a - (~$1 << 2) % 7;",
};

std::string repeated(const std::string& text, size_t count) {
    std::string all;
    while (count--) all += text;
    return all;
}

/// Checks that a script gives either a program or an error message.
testing::AssertionResult isAnswered(const quor::String& script) {
    const SetupScript parsed = parseSetupScript(script, ChannelNames::Allowed);
    const MathOperatorList program = parsed.formula.toOperatorList();
    const auto failure = [&] { return testing::AssertionFailure() << script.toUtf8() << ": "; };
    // Each comparison catches both ways to disagree. A good script has entries and no message, a
    // refused one has a message and no entries.
    if (parsed.result.ok == program.entries.empty() || parsed.result.ok != parsed.result.message.empty())
        return failure() << program.entries.size() << " entries, and " << parsed.result.message.toUtf8();
    // The range counts bytes of the UTF-8 text and may end exactly at its end, where a missing
    // operand is reported.
    const auto [offset, length] = parsed.result.error;
    if (size_t(offset + length) > script.toUtf8().size()) return failure() << "the error lies outside";
    // Comes before the early return, because an operator without its operands is wrong even in a
    // script that is refused for another reason.
    for (const MathParseResult& error : parsed.formula.errors())
        if (error.message == "Stack underflow") return failure() << "an operand was missing";
    if (!parsed.result.ok) return testing::AssertionSuccess();
    // Both rewritten forms have to parse again: the printed formula, and the script with channel
    // names in place of its inputs. The apostrophe in one name needs escaping, or it would end the
    // name early.
    for (const quor::String& other : {parsed.formula.toScript(), nameScriptInputs(script, {"A", "", "B's"})})
        if (!parseSetupScript(other, ChannelNames::Allowed).result.ok) return failure() << other.toUtf8();
    return testing::AssertionSuccess();
}

} // namespace

TEST(DamagedScripts, EveryBeginningIsAnswered) {
    for (const std::string& text : realScripts) {
        const quor::String script = text;
        for (size_t length = 0; length <= script.length(); ++length) {
            const quor::String typed = script.Left(length);
            ASSERT_TRUE(isAnswered(typed));
            // start is a byte offset that equals the size when the word to complete is still
            // empty.
            EXPECT_LE(size_t(suggestionsAtEnd(typed.toUtf8(), nullptr).start), typed.toUtf8().size());
        }
        // The script with a layer is the only one that displays have to refuse. The others must
        // parse as a whole, or their beginnings would prove little.
        const bool isForLogs = text.find("layer") != std::string::npos;
        EXPECT_NE(parseSetupScript(script, ChannelNames::Allowed).result.ok, isForLogs) << script.toUtf8();
    }
}

TEST(DamagedScripts, EverySlipIsAnswered) {
    const auto check = [](const std::string& script) { EXPECT_TRUE(isAnswered(script)); };
    for (const std::string& script : realScripts) EXPECT_TRUE(survivesDamage(script, check, 5000));
}

TEST(DamagedScripts, WhatGrowsTooLongIsRefused) {
    // Twenty nested sgn calls are only 101 characters, yet they are refused like 50,000 terms. The
    // limit is on what a script turns into, not on its length.
    const std::string scripts[] = {
        "x" + repeated(" + x", 50'000),
        "x" + repeated(" > x", 50'000),
        "x" + repeated("; x", 50'000),
        "max(x" + repeated(", x", 50'000) + ")",
        repeated("sgn(", 20) + "x" + repeated(")", 20),
        repeated("sgn(", 900) + "x" + repeated(")", 900),
    };
    for (const std::string& script : scripts)
        EXPECT_EQ(parseSetupScript(script).result.message, "The formula is too long for a display")
            << script.substr(0, 20);

    // These 60,001 entries never pass the parser, so scriptTextFromTree has to refuse the length
    // by itself.
    MathOperatorList sum{{MathOperatorEntry::input(0)}};
    for (int count = 0; count < 30'000; ++count)
        sum.entries.insert(sum.entries.end(), {{DisplayOperator::Add}, MathOperatorEntry::input(0)});
    EXPECT_THROW(sum.scriptTextFromTree(), MathVMException);
}

TEST(DamagedScripts, TheLongestAndDeepestAreStillComputed) {
    // A sum of n terms has n inputs and n - 1 additions, so 2n - 1 nodes, which stays just below
    // mostNodes. With x = 2, its value is 2n.
    constexpr size_t terms = MathAst::mostNodes / 2;
    const std::pair<std::string, double> cases[] = {
        {"x" + repeated(" + x", terms - 1), 2.0 * terms},
        {"sgn(x" + repeated(" + x", terms / 2 - 10) + ")", 1},
        {repeated("abs(", deepestNesting - 1) + "x" + repeated(")", deepestNesting - 1), 2},
    };
    for (const auto& [script, value] : cases) {
        const MathOperatorList program = parseSetupScript(script).formula.toOperatorList();
        EXPECT_EQ(FormulaEvaluator(program.entries).value(std::vector{2.0}), value);
        EXPECT_EQ(parseSetupScript(program.scriptTextFromTree()).formula.toOperatorList().entries,
                  program.entries);
    }
}

TEST(DamagedScripts, AnyStoredEntriesArePrintedOrRefused) {
    constexpr int codes[] = {0, -1, 1, 2, 3, 4, 5, 5, 6, 6, 7, 7, 9, 17, 18, 21, 24, 25, 40, 43, 255, 255};
    std::mt19937 random(30);
    for (int count = 0; count < 20'000; ++count) {
        MathOperatorList list;
        for (size_t left = random() % 9; left > 0; --left)
            list.entries.push_back({DisplayOperator(codes[random() % std::size(codes)]), 2});
        // The result doesn't matter. The call stands outside the try block, so an exception from
        // it fails the test.
        FormulaEvaluator(list.entries).value(std::vector{1.0, 2.0});
        const std::string notation = list.scriptText().toUtf8();
        try {
            const quor::String script = list.scriptTextFromTree();
            // Some lists, such as a lone closing bracket, print as nothing, which the parser would
            // refuse.
            ASSERT_TRUE(script.empty() || parseSetupScript(script).result.ok) << notation;
        } catch (const MathVMException& error) {
            ASSERT_TRUE(error.message().toUtf8().starts_with("Syntax Error: ")) << notation;
        }
    }
}
