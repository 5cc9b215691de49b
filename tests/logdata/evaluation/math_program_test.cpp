/*
 * Follows scripts from parsing through folding to their results, and checks operators, messages,
 * the choice of timebase, units and layers. Single numbers come from valueOf() and series from
 * expectSeries() or seriesOf(), while prepared() exposes the program itself so that its
 * instructions and properties can be inspected. Where a script depends on its owner, the test
 * builds a maths channel, links or sets what it needs, compiles it and only then reads its values
 * or its error state.
 */
#include "logdata/evaluation/math_program.h"

#include "logdata/evaluation/math_optimiser.h"
#include "logdata/python_output.h"
#include "logdata/script_test.h"
#include "maths/formula_evaluator.h"
#include "maths/math_errors.h"
#include "maths/setup_script.h"

using namespace qtr;

namespace {

using MathPrograms = ScriptTest;

// The returned edit keeps the pointer and not a copy of the text, so the text must live until the
// edit is applied; the callers pass literals.
MemoryLog::Edit inUnits(const char* text) {
    return [text](LogChannelInfo& info) { info.sourceUnits = quor::units::UnitID::fromText(text); };
}

} // namespace

// Three evaluators must agree on 10,000 random expressions: Python, the script program and
// FormulaEvaluator, which works on the parsed formula. Python evaluates each expression a second
// time with inputs scaled by 1 + 1e-14 and drops it if the result moves by more than 1e-11.
// Otherwise near-singular expressions would fail through rounding alone. Domain errors and results
// above a million are dropped too.
TEST_F(MathPrograms, AgreeWithPythonAndWithTheDisplay) {
    auto cases = pythonOutput(R"py(
import random
from math import *
random.seed(1)
def term(depth):
    pick = random.random()
    if depth == 0 or pick < 0.1: return random.choice(["x", "y", "z", "%.2f" % random.uniform(0.5, 9)])
    if pick < 0.65: return "(%s %s %s)" % (term(depth - 1), random.choice("+-*/"), term(depth - 1))
    if pick < 0.7: return "(-%s)" % term(depth - 1)
    if pick < 0.75: return "pow(abs(%s), %.1f)" % (term(depth - 1), random.uniform(0.5, 2))
    if pick < 0.85: return "%s(%s, %s)" % (random.choice(["min", "max"]), term(depth - 1), term(depth - 1))
    return "%s(%s)" % (random.choice(["sin", "cos", "atan", "abs", "sqrt"]), term(depth - 1))
count = 0
while count < 10000:
    text, values = term(random.randint(1, 4)), [random.uniform(-5, 5) for _ in range(3)]
    try: value, near = (eval(text, globals(), dict(zip("xyz", (each * factor for each in values)))) for factor in (1, 1 + 1e-14))
    except (ValueError, ZeroDivisionError): continue
    if abs(value) > 1e6 or abs(value - near) > 1e-11: continue
    count += 1
    print(*values, value, text)
)py");
    int count = 0;
    std::string text;
    // The expression comes last on its line because it contains blanks, so getline takes whatever
    // remains after the four numbers.
    for (double x, y, z, expected; cases >> x >> y >> z >> expected && std::getline(cases, text); ++count) {
        const double value = valueOf(text, {x, y, z}).toReal(), inputs[] = {x, y, z};
        ASSERT_NEAR(value, expected, 1e-8) << text;
        ASSERT_NEAR(value,
                    FormulaEvaluator(parseSetupScript(text).formula.toOperatorList().entries).value(inputs),
                    1e-8)
            << text;
    }
    EXPECT_EQ(count, 10'000);
}

// Division by a zero divisor gives infinity for inputs but INT64_MIN for integer literals, and %
// gives the same bit pattern. Shift counts wrap at 64, so x << 65 shifts by one. INT64_MIN % -1 is
// 0 and needs care, because the plain C++ expression overflows.
TEST_F(MathPrograms, ComputeOperatorsInTheirKinds) {
    constexpr int64_t lowest = INT64_MIN;
    constexpr double infinite = INFINITY;
    const MathValue yes = true, no = false;
    // Literals with i or u stay integers, so 7i / 2i is 3, while the inputs 7 and 2 give 3.5.
    // Likewise 2^53 + 1 equals 2^53 as inputs, compared as doubles, but not as literals. With an
    // unsigned operand -1 % 10 becomes (2^64 - 1) % 10 = 5. In the long chain $a runs through 8,
    // 11, 10, 11, 22 and 21, while $b keeps the earlier 1.
    const std::tuple<const char*, std::vector<MathValue>, MathValue> cases[] = {
        {"x / y", {-7L, 0L}, infinite},
        {"x / y", {7L, 2L}, 3.5},
        {"7i / 2i", {}, 3L},
        {"7.0 / 2", {}, 3.5},
        {"7i / 0i", {}, lowest},
        {"x / 0", {-1.0}, -infinite},
        {"2u - 3u", {}, UINT64_MAX},
        {"2u - 3i", {}, -1L},
        {"x % y", {-7L, 3L}, -1L},
        {"x % y", {7.5, 2L}, 1.5},
        {"x % y", {-1L, 10UL}, 5UL},
        {"x % y", {5L, 0L}, lowest},
        {"5u % 0u", {}, 1UL << 63},
        {"x % y", {lowest, -1L}, 0L},
        {"(1 << 63) / -1i", {}, lowest},
        {"-x", {lowest}, lowest},
        {"x << 65", {1L}, 2L},
        {"x >> 1", {-8.9}, -4L},
        {"-8 >> 1", {}, -4L},
        {"~x", {5.0}, ~5UL},
        {"~0", {}, UINT64_MAX},
        {"(x & 6) | (x ^ 9)", {3UL}, 10L},
        {"x ** 2", {3L}, 9.0},
        {"2i ** -1i", {}, 0.5},
        {"10 - x", {1L}, 9.0},
        {"10 / x", {-0.0}, -infinite},
        {"!x", {0.5}, yes},
        {"!0.5", {}, no},
        {"x && 1", {0.5}, no},
        {"0.5 && 1", {}, yes},
        {"x || 0", {none}, yes},
        {"if(x, 1i, 2i)", {0.5}, 1L},
        {"x == y", {(1L << 53) + 1, 0x1p53}, yes},
        {"9007199254740993i == 9007199254740992i", {}, no},
        {"x != x", {none}, yes},
        {"x <= x", {none}, no},
        {"-1i < 1u", {}, yes},
        {"1u < 2u", {}, 1UL},
        {"$a = 7; $a /= 2", {}, 3.5},
        {"$a = 7; $a %= 0", {}, lowest},
        {"$a = -8.5; $a >>= 1", {}, -4L},
        {"$a = 1; $b = $a; $a <<= 3; $a |= 3; $a &= 10; $a ^= 1; $a *= 2; $a -= $b; $a", {}, 21.0},
        {"(layer(1) 5) + 1", {}, 6.0}};
    for (const auto& [script, inputs, expected] : cases)
        EXPECT_EQ(valueOf(script, inputs), expected) << script;
}

// A channel with one sample counts as a constant, so the first script shrinks to one number.
// Division by 4 becomes a multiplication. delta(1i) keeps its call although its argument is
// constant.
TEST_F(MathPrograms, AreFolded) {
    using enum MathOp;
    fixed("Constant", second, {4});
    const std::pair<const char*, std::vector<MathOp>> cases[] = {
        {"sqrt('Constant') + 3 * PI[m][km]", {PushF64, End}},
        {"2 * (1 - (x + 1) / 4)",
         {PushInputVariable, AddConst, MultiplyConst, SubtractFromConst, MultiplyConst, End}},
        {"1 / seconds()[s]", {Call, DivideConst, End}},
        {"delta(1i)", {PushInt, Call, End}}};
    for (const auto& [script, expected] : cases) {
        const auto program = prepared(script);
        std::vector<MathOp> code;
        for (const MathInstruction& instruction : program->code()) code.push_back(instruction.op);
        EXPECT_EQ(code, expected) << script;
    }
    // Folding is a single pass: code that already holds instructions with a built-in constant is
    // refused as input.
    const auto folded = prepared("x * 2");
    EXPECT_THROW(MathOptimiser(*folded).optimise(folded->code()), MathVMException);
}

// The first problem wins: foo(1) + BAR reports only foo. Channel names respect case, so 'speed'
// does not find Speed. The last script goes round in circles, since sample 0 asks for sample 1,
// whose prev() asks for sample 0 again.
TEST_F(MathPrograms, TellWhatIsWrong) {
    fixed("Speed", second, {0, 2}, inUnits("speed:km/h"));
    const std::pair<const char*, const char*> cases[] = {
        {"1[bogus]", "Undefined units: 'bogus'."},
        {"foo(1) + BAR", "Undefined function: 'foo'."},
        {"BAR", "Undefined constant: 'BAR'."},
        {"sqrt(1, 2)", "Invalid number of arguments for function: 'sqrt'. 1 expected."},
        {"mask(1, 2, 3)",
         "Invalid number of arguments for function: 'mask'. Between 1 and 2 arguments expected."},
        {"'speed'", "Layer '1' does not have a channel named 'speed'"},
        {"'Speed'[km]", "Cannot convert between quantities: [speed] and [distance]"},
        {"layer(1) 1", "Invalid layer: '1'"},
        {"$a + 1", "Variable '$a' does not have a value"},
        {"$a; $b = 1; $a", "Variable '$a' does not have a value"},
        {"Y", "Variable 'Y' does not have a value"},
        {"'Speed' = 1", "operator=: assignment to a non-variable is not allowed."},
        {"1 += 1", "Internal error: assigning to non-variable."},
        {"int(if('Speed', 1u, 2))", "castInt: invalid argument type."},
        {"at_sample(prev() + 'Speed', 1)", "Stack overflow error"}};
    for (const auto& [script, message] : cases) EXPECT_EQ(failureOf(script), message) << script;

    // Finds the exact limit: 511 statements still run, shown by an empty message, and one more
    // overflows.
    std::string statements = "1";
    for (int count = 1; count < 511; ++count) statements += ";1";
    EXPECT_EQ(failureOf(statements), "");
    EXPECT_EQ(failureOf(statements + ";1"), "Stack overflow error");
    // Parsing succeeds without a context. The unknown name is recorded as an error at offset 4,
    // where sin begins.
    MathProgram unknown(nullptr, "1 + sin(2)");
    EXPECT_TRUE(unknown.parse().ok);
    EXPECT_EQ(unknown.errors().at(0).error.offset, 4);
}

// RPM and rpm are two channels that differ only in case. Each RPM sample lasts two seconds, so
// nothing is left at 4 seconds. Beacon is irregular and yields the pace to RPM: at 0 it has not
// begun, at 2 it holds 8, giving 28. seconds() names no channel and follows rpm, because the finer
// Off is disabled.
TEST_F(MathPrograms, ArePacedByTheirFinestChannel) {
    fixed("RPM", 2 * second, {10, 20});
    fixed("rpm", second, {1, 2, 3, 4, 5});
    timed("Beacon", {second, 1500 * millisecond}, {7, 8});
    fixed("Off", millisecond, {1, 1, 1}, [](LogChannelInfo& info) { info.isEnabled = false; });
    expectSeries({{"'RPM' + 'rpm'", {11, 12, 23, 24, none}},
                  {"'Beacon' + 'RPM'", {none, 28}},
                  {"'Beacon'", {7, 8}},
                  {"seconds()", {0, 1, 2, 3, 4}},
                  {"if('rpm' > 2, 'RPM', 'rpm')", {1, 2, 20, 20, none}},
                  {"$held = 'rpm'; $held * $held", {1, 4, 9, 16, 25}}});
    // Samples fall at 0, 1.25, 2.5 and 3.75 seconds and hold the latest value. The next would be
    // at 5 seconds, where the data has ended.
    const auto resampled = [](LogChannelInfo& info) {
        info.isResampled = true;
        info.resampleMs = 1250;
    };
    EXPECT_THAT(seriesOf("'rpm'", resampled), areNear({1, 2, 3, 4}));
    EXPECT_THAT(seriesOf("msecs()", resampled), areNear({0, 1250, 2500, 3750}));
    EXPECT_EQ(prepared("filter_avg('Beacon')")->timebaseRate(), 10'000);

    // Brackets the length at which a program asks for a cache: a further negation stays below it,
    // a further addition, which also loads an operand, goes over.
    std::string sum = "-x";
    for (int count = 0; count < 14; ++count) sum += " + x";
    EXPECT_FALSE(prepared("-" + sum)->needsCache());
    EXPECT_TRUE(prepared(sum + " + x")->needsCache());
}

// With a source attached, $1 and y both read that source and not two separate inputs, so each
// sample is doubled. The source must be linked before compiling.
TEST_F(MathPrograms, ReadTheirOwnersSourceAsEveryInput) {
    const Channel speed = fixed("Speed", second, {1, 2});
    const auto channel =
        maths("Result", "$1 + y", [&](LogChannelInfo& info) { info.attachSource(speed->info()); });
    channel->linkSource(*speed);
    channel->compile();
    EXPECT_THAT(valuesOf(channel), areNear({2, 4}));
}

// Units survive negation, scaling and sums of like units. Speed + Wind mixes km/h with m/s, so the
// bare numbers are added and [m/s] then only labels the 37. Converting first gives 10 + 1 = 11
// m/s, or 39.6 km/h. abs and % also drop the unit. An unrecognised unit behaves like none: [km]
// labels it and [m] multiplies by 1000.
TEST_F(MathPrograms, CarryUnitsFromOperationToOperation) {
    fixed("Speed", second, {36, 72}, inUnits("speed:km/h"));
    fixed("Wind", second, {1, 1}, inUnits("speed:m/s"));
    fixed("Odd", second, {1, 2}, inUnits("furlongs"));
    expectSeries({{"'Speed'[m/s]", {10, 20}},
                  {"(2 * -'Speed' + 'Speed')[m/s]", {-10, -20}},
                  {"('Speed' + 'Wind')[m/s]", {37, 73}},
                  {"('Speed'[m/s] + 'Wind')[km/h]", {39.6, 75.6}},
                  {"abs('Speed')[m/s]", {36, 72}},
                  {"('Speed' % 100)[m/s]", {36, 72}},
                  {"'Odd'[km][m]", {1000, 2000}}});
}

TEST_F(MathPrograms, CompareLayersByTimeOrByDistance) {
    MemoryLog other;
    fixed("Speed", second, {36, 72, 108}, inUnits("speed:km/h"));
    other.fixed("Speed", second, {1, 2, 3, 4, 5, 6}, inUnits("speed:m/s"));
    MathLayers layers{{makeLayer(source.get()), makeLayer(other.source.get())}};
    // The second layer starts one second in, so the first sample of the main log is compared with
    // the second one of the other: 10 - 2 = 8.
    layers.layers[1].startTime = second;
    const auto channel = maths("Result", "");
    // layers is captured by reference, so changes made to it further down reach the channel at the
    // next run.
    const auto run = [&](const char* script) {
        channel->setLayers(layers);
        channel->setScript(script);
        channel->compile();
        return valuesOf(channel);
    };
    EXPECT_THAT(run("'Speed'[m/s] - layer(2) 'Speed'[m/s]"), areNear({8, 17, 26}));
    EXPECT_TRUE(channel->info()->usesLayers);
    // The layer number may change from sample to sample: samples 0 and 2 read the main log, sample
    // 1 reads 3 m/s from the other, which is 10.8 km/h.
    EXPECT_THAT(run("layer(1 + sample_pos() % 2) 'Speed'[km/h]"), areNear({36, 10.8, 108}));
    EXPECT_THAT(run("(layer(2) 'Speed')[km/h]"), areNear({7.2, 10.8, 14.4}));
    // The innermost layer decides, so the outer layer(2) has no effect.
    EXPECT_THAT(run("layer(2) (layer(1) 'Speed')[m/s]"), areNear({10, 20, 30}));
    // Sums over the second layer begin at the first sample of the main log: 0, 3, 7. Adding the
    // seconds and the main speed gives 36, 76 and 117.
    EXPECT_THAT(run("(layer(2) integrate_sum('Speed') + layer_seconds()) + 'Speed'"), areNear({36, 76, 117}));
    EXPECT_THAT(run("integrate_sum(layer(2) prev('Speed'))"), areNear({0, 2, 5}));
    run("layer(3) 'Speed'");
    EXPECT_EQ(channel->mathsState().message, "Invalid layer: '3'");
    run("layer(0) 'Speed'");
    EXPECT_EQ(channel->mathsState().message, "Invalid layer '0'.");

    // Alignment by distance needs a distance channel on both logs. They are supplied one at a time
    // so that both messages appear.
    layers.areAlignedByDistance = true;
    run("layer(2) 'Speed'");
    EXPECT_EQ(channel->mathsState().message, "Invalid distance channel on layer 2");
    other.source->setDistance(other.fixed("Distance", second, {0, 5, 10, 15, 20, 25}));
    run("layer(2) +'Speed'");
    EXPECT_EQ(channel->mathsState().message, "Invalid distance channel on main layer");
    source->setDistance(fixed("Distance", second, {0, 10, 20}));
    // The start time still counts: one second into the other log is 5 metres, so 0, 10 and 20
    // metres meet 5, 15 and 25, where the speeds are 2, 4 and 6.
    EXPECT_THAT(run("layer(2) 'Speed'"), areNear({2, 4, 6}));
    // The shift of -5 cancels that offset. The speeds become 1, 3 and 5, to which 0, 10 and 20
    // metres are added.
    layers.layers[1].distanceShift = -5;
    EXPECT_THAT(run("layer(2) 'Speed' + layer_metres()"), areNear({1, 13, 25}));
    // The layers point into other, which is local to this test, so the evaluation is dropped
    // before that log is destroyed.
    channel->resetEvaluation();
}
