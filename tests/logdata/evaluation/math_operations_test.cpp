/*
 * Runs short scripts through the compiled evaluator and compares the built-in functions with fixed
 * tables and with results from Python, canmatrix, scipy and geod. Most tests put channels into the
 * fixture's source with fixed() or timed(), then pass script text to valueOf() for a single
 * number, to expectSeries() or seriesOf() for one number per sample, or to failureOf() for the
 * message. A few prepare a program and drive a MathVM themselves, which lets them choose the first
 * sample and the number of lanes. Channels, laps and distance are shared through the fixture, so
 * they must be set before the script that reads them.
 */
#include "logdata/evaluation/math_operations.h"

#include <numbers>
#include <random>

#include "logdata/evaluation/fir_design.h"
#include "logdata/evaluation/math_lookup_table.h"
#include "logdata/python_output.h"
#include "logdata/script_test.h"
#include "maths/math_errors.h"

using namespace qtr;
using std::numbers::pi;

using MathFunctions = ScriptTest;

// Checks robustness, not results: a run passes if lane 0 holds a number or if it throws
// MathVMException or std::overflow_error. An exception of another type escapes the catches and
// fails the test.
TEST_F(MathFunctions, AllTakeExtremeValues) {
    // The values sit on conversion edges: 0x1p64 is one above UINT64_MAX, -0x1p63 equals
    // INT64_MIN, 64 is a shift by the full word width and 5e-324 is the smallest positive double.
    const std::vector<double> reals{0,      -0.0,  0.5,    -1,     3,        64,        0x1p31, -0x1p63,
                                    0x1p64, 1e308, -1e308, 5e-324, INFINITY, -INFINITY, none};
    // Seven integers and the fifteen reals make 22 extremes, so there are 484 ordered pairs for
    // the first two inputs.
    std::vector<MathValue> extremes{0L, -1L, INT64_MIN, INT64_MAX, int64_t(INT32_MIN), UINT64_MAX, 0UL};
    extremes.insert(extremes.end(), reals.begin(), reals.end());
    // The distance channel uses the same values, so distance runs backwards and turns infinite or
    // invalid on the way. Its 15 samples cover 0 to 14 ms, which puts the lap boundary at 5 ms
    // among them.
    source->setDistance(fixed("A", millisecond, reals));
    setLaps({0, 5 * millisecond, second});
    std::vector<std::string> scripts{"-x", "!x", "~x"};
    // Walks the enum by number, so operators to be covered must lie between Add and XorAssign.
    // Those from Assign onwards need a variable on their left, hence the $a that first takes x.
    for (int op = int(MathOp::Add); op <= int(MathOp::XorAssign); ++op) {
        const std::string sign(nameOf(MathOp(op)));
        if (operandCount(MathOp(op)) == 2)
            scripts.push_back(MathOp(op) >= MathOp::Assign ? "$a = x; $a " + sign + " y"
                                                           : "x " + sign + " y");
    }
    for (const MathFunctionPtr& function : builtInFunctions().rows()) {
        // layer(n) is a prefix to an operand, as in layer(1) 5, so the plain call built below does
        // not suit it.
        if (function->name == "layer") continue;
        ASSERT_NO_THROW(handlerOf(*function)) << function->name;
        // The first argument is once a plain input and once a channel, because functions that look
        // at other samples need something that varies along the timebase. A function of two
        // arguments gives f($1,$2) and f('A',$2).
        for (const char* first : {"$1", "'A'"}) {
            std::string script = function->name.toUtf8() + "(";
            // A negative argumentCount stands for a variable number of arguments; such functions
            // are called with three.
            for (int index = 0; index < (function->argumentCount < 0 ? 3 : function->argumentCount); ++index)
                script += index == 0 ? first : ",$" + std::to_string(index + 1);
            scripts.push_back(script + ")");
        }
    }
    // The fixed seed makes a failing combination come back on the next run.
    std::mt19937 random(1);
    for (const std::string& script : scripts) {
        // Naming 'A' first gives even a script such as -x a timebase of 15 samples. The run below
        // starts at sample 2 with at most 13 lanes, which ends exactly on the last one.
        const auto program = prepared("'A'; " + script);
        // round encodes a pair: 100 gives 100 / 22 = 4 and 100 % 22 = 12, so x is INT32_MIN and y
        // is 64. Calls end in a bracket and try one pair in three to save time. As 3 and 22 share
        // no factor, y still takes all the extremes.
        for (size_t round = 0; round < extremes.size() * extremes.size();
             round += script.ends_with(')') ? 3 : 1) {
            MathVM machine;
            // Inputs 2 to 6 serve the third to seventh arguments, and seven is what the can_decode
            // functions take. They are drawn at random because trying all combinations would take
            // far too long.
            for (uint64_t input = 2; input < 7; ++input)
                machine.setInputVariable(input, extremes[random() % extremes.size()]);
            machine.setInputVariable(0, extremes[round / extremes.size()]);
            machine.setInputVariable(1, extremes[round % extremes.size()]);
            // The machine is new in each round but the program is shared, so whatever it keeps
            // from the previous pair of inputs is cleared before it runs again.
            program->resetRunState();
            try {
                ASSERT_TRUE(
                    machine.run(*program, 2, std::min<size_t>(13, program->mostLanes()))[0].isNumber())
                    << script;
            } catch (const MathVMException&) {
            } catch (const std::overflow_error&) {
            }
        }
    }
}

// Python prints the script text followed by its own result, so one line supplies both sides of the
// comparison. The text must contain no blanks, because it is read back with >>. Here ln is the
// natural logarithm and log the one to base ten, and acosh gets 1.7 because its domain starts at
// 1. The noise seeds show that the fraction is dropped towards zero: noise(-5.9) uses seed -5,
// wrapped to 32 bits.
TEST_F(MathFunctions, OfOneNumberAreThoseOfPython) {
    auto cases = pythonOutput(R"py(
from math import *
ln, log, sqr, degtorad, radtodeg = log, log10, lambda x: x * x, radians, degrees
for name in "sin cos tan asin acos atan sinh cosh tanh asinh acosh atanh exp ln log log10 floor ceil sqr sqrt degtorad radtodeg".split():
    text = name + ("(1.7)" if name == "acosh" else "(0.7)")
    print(text, eval(text))
print("atan2(1,-2)", atan2(1, -2))
def mix(s):
    h = (s ^ s << 13) % 2 ** 32
    return (h * (h * h * 15731 + 789221) - 771171059) % 2 ** 31
for seed in range(-5, 50): print("noise(%d.9)" % seed, 1 - mix(seed % 2 ** 32) / 2 ** 30)
)py");
    int count = 0;
    std::string script;
    for (double expected = 0; cases >> script >> expected; ++count)
        EXPECT_NEAR(valueOf(script).toReal(), expected, 1e-13) << script;
    // Reading stops at the first line that does not parse, so the count shows that nothing was
    // skipped: 22 functions, atan2 and 55 noise seeds.
    EXPECT_EQ(count, 78);

    // Each sample is its own index, which gives 20,000 different seeds. The standard error of the
    // mean is then about 0.007 and that of the deviation about 0.005, so a tolerance of 0.03
    // leaves ample room.
    fixed("A", 1, valuesBy(20'000, std::identity()));
    const auto gaussian = maths("Noise", "noise_gaussian('A')");
    gaussian->compile();
    gaussian->computeLimitsNow();
    EXPECT_NEAR(gaussian->info()->limits.mean, 0, 0.03);
    EXPECT_NEAR(gaussian->info()->limits.deviation, 1, 0.03);
}

// Argument order matters once a value is invalid: max(1, invalid()) keeps 1 but max(invalid(), 1)
// stays invalid, as comparisons with NaN are false and the first argument is kept. With crossed
// limits the lower one wins, so clamp(5, 10, 0) is 10. Half rounds away from zero, bool(0.5)
// truncates to 0, and avg_nonzero(2, 0, 4) divides 6 by 2. abs(1 << 63) stays INT64_MIN because
// its positive counterpart does not fit.
TEST_F(MathFunctions, KeepToTheirKindsAndEdges) {
    // In the bit functions combine(0x12, 0x345, 8) keeps the low 8 bits of the second argument and
    // gives 0x12 << 8 | 0x45. complement(0xFF, 8) finds bit 7 set and gives -1, while
    // complement(0x1F0, 4) finds bit 3 clear and leaves the value alone, higher bits included.
    // bitrev8(0x101) drops the upper byte and moves bit 0 to bit 7. rational1(2, 3, 4, 1, 2) is (3
    // * 2 + 4) / (1 * 2 + 2) = 2.5.
    const std::pair<const char*, MathValue> cases[] = {{"abs(1 << 63)", INT64_MIN},
                                                       {"abs(-3i)", 3L},
                                                       {"abs(-0.0)", 0.0},
                                                       {"abs(~0)", UINT64_MAX},
                                                       {"sgn(-2.5)", -1L},
                                                       {"sgn(5u)", 1UL},
                                                       {"sgn(invalid())", 0L},
                                                       {"round(-2.5)", -3.0},
                                                       {"round(-0.2)", 0.0},
                                                       {"frac(-1.25)", -0.25},
                                                       {"log2(0)", 0L},
                                                       {"log2(5.9)", 2L},
                                                       {"log2(~0)", 63UL},
                                                       {"int(-2.9)", -2L},
                                                       {"int(1e30)", INT64_MIN},
                                                       {"uint(1e19)", 10'000'000'000'000'000'000UL},
                                                       {"bool(0.5)", 0L},
                                                       {"real(~0)", 0x1p64},
                                                       {"mod(-7i, 3i)", -1L},
                                                       {"max()", 0.0},
                                                       {"max(1, 5, 2)", 5.0},
                                                       {"max(1, invalid())", 1.0},
                                                       {"min(4, 5, invalid(), 6)", 4.0},
                                                       {"max(invalid(), 1)", none},
                                                       {"avg()", 0.0},
                                                       {"avg(1, 0, 5)", 2.0},
                                                       {"avg_nonzero(2, 0, 4)", 3.0},
                                                       {"avg_nonzero(0, 0)", 0.0},
                                                       {"clamp(5, 10, 0)", 10.0},
                                                       {"clamp(150, 0, 100)", 100.0},
                                                       {"clamp(5, invalid(), invalid())", 5.0},
                                                       {"clamp(invalid(), 0, 1)", none},
                                                       {"near(-1, 1)", 1L},
                                                       {"not_near(-2, 1)", 1L},
                                                       {"not_near(invalid(), 1)", 0L},
                                                       {"is_valid(1.0 / 0)", 1L},
                                                       {"rational1(2, 3, 4, 1, 2)", 2.5},
                                                       {"mask(4, 4)", 0xF0UL},
                                                       {"mask(0)", UINT64_MAX},
                                                       {"combine(0x12, 0x345, 8)", 0x1245UL},
                                                       {"combine8(1, 0x2FF)", 0x1FFUL},
                                                       {"combine16(1, 2)", 0x10002UL},
                                                       {"combine16_float32(0x3F80, 0)", 1.0},
                                                       {"reinterpret_float32(0x3FC00000)", 1.5},
                                                       {"reinterpret_float64(0x4000000000000000)", 2.0},
                                                       {"reinterpret_int(~0)", -1L},
                                                       {"reinterpret_uint(-1)", UINT64_MAX},
                                                       {"complement(0xFF, 8)", -1L},
                                                       {"complement(0x1F0, 4)", 0x1F0L},
                                                       {"complement(0x8000000000, 40)", -549'755'813'888},
                                                       {"eswap16(0x12345678)", 0x7856L},
                                                       {"eswap32(0x1122334455667788u)", 0x88776655UL},
                                                       {"eswap64(1)", 1L << 56},
                                                       {"bitrev8(0x101)", 128L},
                                                       {"bitrev16(1)", 32768L},
                                                       {"bitrev32(6)", 0x60000000L},
                                                       {"bitrev64(1u)", 1UL << 63}};
    for (const auto& [script, expected] : cases) EXPECT_EQ(valueOf(script), expected) << script;

    // The bytes form the little-endian words 0xFFFE and 3. Read as signed they are -2 and 3, and
    // the scaling of 0.5 turns them into -1 and 1.5.
    record("Coded", {.raw = {0xFE, 0xFF, 3, 0}, .period = second}, [](LogChannelInfo& info) {
        info.ensureSensor().scaling = quorcom::RationalFunction::linear(0.5, 0.0);
        info.ensureSensor().isSigned = true;
    });
    // raw() reaches the unscaled numbers through a channel or through a variable that was assigned
    // one. Adding 0 makes the argument an ordinary value, so raw() merely truncates the scaled 1.5
    // to 1.
    expectSeries({{"'Coded'", {-1, 1.5}},
                  {"raw('Coded')", {-2, 3}},
                  {"raw('Coded' + 0)", {-1, 1}},
                  {"$a = 'Coded'; raw($a)", {-2, 3}}});
}

// Two samples share the time of one second. integrate and integrate_add weight by elapsed time, so
// the second of them adds nothing: 0, 2, 2, 6. integrate_sum ignores time and adds its 4 all the
// same.
TEST_F(MathFunctions, SumUpSamplesOfOneMoment) {
    timed("Twice", {0, second, second, 2 * second}, {2, 2, 4, 4});
    expectSeries({{"integrate('Twice')", {0, 2, 2, 6}},
                  {"integrate_add('Twice')", {0, 2, 2, 6}},
                  {"integrate_sum('Twice')", {0, 2, 6, 10}}});
}

// The whole message is compared, punctuation included, so rewording one means changing it here
// too.
TEST_F(MathFunctions, TellWhatTheyCannotDo) {
    timed("Twice", {0, 5, 5}, {1, 2, 3});
    timed("Backwards", {0, 5, 4}, {1, 2, 3});
    // Several cases sit just past a limit: 65 bits where a CAN signal holds at most 64, and a
    // window of 1048577 against a maximum of 1048576. Backwards fails because its third time, 4,
    // comes before its second, 5. rate_seconds needs a channel and refuses a plain number, and
    // filter_avg(1) has no channel to take a fixed rate from.
    const std::pair<const char*, const char*> cases[] = {
        {"asinh(invalid())", "Invalid value passed to asinh function"},
        {"atanh(2)", "Invalid value passed to atanh function"},
        {"rate_seconds(3.0)", "Invalid argument passed to rate_seconds"},
        {"can_decode_le(0, 65, 0, 0, 0, 0, 0)", "Invalid CAN bit count (65)"},
        {"integrate('Backwards')", "Integration time ordering error."},
        {"declick_if('Twice', 1)", "declick_if: condition is never true"},
        {"declick('Twice', 1, 1048577)", "Maximum window size of 1048576 exceeded in declick() at sample 0"},
        {"filter_avg(1)",
         "Cannot filter variable rate maths.  Channels can be resampled to enable filtering features."}};
    for (const auto& [script, message] : cases) EXPECT_EQ(failureOf(script), message) << script;
}

// canmatrix decodes eight random bytes, and the script receives the same bytes as four 16-bit
// words. The last argument tells whether the words were unpacked with their bytes swapped, so both
// word orders must lead to the same signal. Start bits stop at 64 - size to keep the signal inside
// the frame.
TEST_F(MathFunctions, DecodeSignalsAsCanmatrixDoes) {
    auto cases = pythonOutput(R"py(
import canmatrix, random, struct
random.seed(2)
for _ in range(2000):
    size, little, swapped = random.randint(1, 64), random.randint(0, 1), random.randint(0, 1)
    signal = canmatrix.Signal("s", start_bit=random.randint(0, 64 - size), size=size, is_little_endian=bool(little), is_signed=False)
    data = random.randbytes(8)
    arguments = (signal.get_startbit(bit_numbering=1), size, *struct.unpack("<>"[swapped] + "4H", data), swapped)
    print("can_decode_%s(%s)" % ("le" if little else "be", ",".join(map(str, arguments))),
          canmatrix.Frame("f", size=8, signals=[signal]).decode(data)["s"].raw_value)
)py");
    int count = 0;
    std::string script;
    // Python prints an unsigned number, up to 64 bits wide. The cast keeps its bits, so a signal
    // with bit 63 set is compared as a negative integer.
    for (uint64_t expected = 0; cases >> script >> expected; ++count)
        ASSERT_EQ(valueOf(script), MathValue(int64_t(expected))) << script;
    EXPECT_EQ(count, 2000);
}

// The first half runs without laps or distance, the second with both. The order matters, as the
// fallbacks can only be seen before setLaps() and setDistance() are called.
TEST_F(MathFunctions, TellTimeLapAndDistance) {
    fixed("A", second, {1, 1, 1, 1, 1});
    timed("Irregular", {0, 1500}, {1, 1});
    // A channel without a regular period reports a rate of -1, so the fourth script adds 2
    // samples, 1 second and -1 to get 2. The time 1500 is 1.5 microseconds, which usecs() cuts to
    // 1. Without laps the duration is invalid, not zero.
    expectSeries({{"'Irregular' * usecs()", {0, 1}},
                  {"'Irregular' * rate_hz()", {-1, -1}},
                  {"sample_count() + sample_pos()", {5, 6, 7, 8, 9}},
                  {"sample_count('Irregular') + rate_seconds('A') + rate_hz('Irregular')", {2, 2, 2, 2, 2}},
                  {"lap() + lap_seconds() + lap_end_metres() + is_lap_start()", {-1, 0, 1, 2, 3}},
                  {"is_valid(lap_duration_seconds())", {0, 0, 0, 0, 0}}});
    // The laps run from 0 to 1.5, 1.5 to 4 and 4 to 5 seconds, so the samples at 0 to 4 seconds
    // fall into laps 0, 0, 1, 1 and 2. The second boundary lies between two samples on purpose.
    setLaps({0, 1500 * millisecond, 4 * second, 5 * second});
    // Linear interpolation puts the lap boundary at 1.5 seconds at 15 metres; a held value would
    // give 10. The last lap ends at 5 seconds, after the final sample, and its end stays at 40.
    source->setDistance(fixed("Distance", second, {0, 10, 20, 30, 40},
                              [](LogChannelInfo& info) { info.interpolation = Interpolation::Linear; }));
    // is_lap_start() marks the first sample inside a lap, so the lap begun at 1.5 seconds is
    // marked at 2. The argument of lap_duration_seconds is a lap number cut towards zero: -1.1
    // becomes -1, which has no duration, while -0.1 and 0.9 both become lap 0. integrate_lap
    // starts again from 0 on each marked sample.
    expectSeries({{"lap()", {0, 0, 1, 1, 2}},
                  {"is_lap_start()", {1, 0, 1, 0, 1}},
                  {"lap_start_seconds()", {0, 0, 1.5, 1.5, 4}},
                  {"lap_end_seconds()", {1.5, 1.5, 4, 4, 5}},
                  {"lap_seconds()", {0, 1, 0.5, 1.5, 0}},
                  {"lap_duration_seconds()", {1.5, 1.5, 2.5, 2.5, 1}},
                  {"lap_duration_seconds(seconds() - 1.1)", {none, 1.5, 1.5, 2.5, 1}},
                  {"metres_abs()", {0, 10, 20, 30, 40}},
                  {"lap_start_metres()", {0, 0, 15, 15, 40}},
                  {"lap_end_metres()", {15, 15, 40, 40, 40}},
                  {"lap_metres()", {0, 10, 5, 15, 0}},
                  {"layer_metres() + layer_seconds()", {0, 11, 22, 33, 44}},
                  {"integrate_lap('A')", {0, 1, 0, 1, 0}}});
}

// derivative takes its reach from the second argument. With 0 it uses the step from the previous
// sample, (6 - 5) / 0.5 = 2. With -1 it spans one neighbour on each side, (8 - 5) / 1 = 3 at
// sample 1. By default it spans two, (4 - 5) / 2 = -0.5 at sample 2. At the ends the span shrinks
// to the samples that exist.
TEST_F(MathFunctions, LookAtOtherSamples) {
    fixed("A", 500 * millisecond, {5, 6, 8, 4, 4});
    timed("Late", {second, 1500 * millisecond, 2 * second}, {1, 2, 3});
    // integrate follows trapezoids: (5 + 6) / 2 * 0.5 = 2.75. A non-zero second argument resets
    // it; 6 / 7 truncates to 0 but 8 / 7 to 1, hence the 0 at sample 2. Samples where Late has no
    // value yet add nothing. at_sample gives the first sample for -1 but is invalid past the end.
    // In the last script the argument is also evaluated at sample 2, giving 8, yet $v keeps the
    // value from the current sample: 8 + 5 * 10 = 58.
    expectSeries({{"integrate('A')", {0, 2.75, 6.25, 9.25, 11.25}},
                  {"integrate('A' * 'Late')", {0, 0, 0, 4, 9}},
                  {"integrate_sum('A' * 'Late')", {0, 0, 8, 16, 28}},
                  {"integrate_add('A')", {0, 3, 7, 9, 11}},
                  {"integrate_sum('A')", {0, 6, 14, 18, 22}},
                  {"integrate('A', 'A' / 7)", {0, 2.75, 0, 3, 5}},
                  {"delta('A')", {0, 1, 2, -4, 0}},
                  {"abs_delta('A')", {0, 1, 2, 4, 0}},
                  {"derivative('A', 0)", {0, 2, 4, -8, 0}},
                  {"derivative('A', -1)", {2, 3, -2, -4, 0}},
                  {"derivative('A')", {3, -2.0 / 3, -0.5, -4.0 / 3, -4}},
                  {"prev('A')", {0, 5, 6, 8, 4}},
                  {"prev() + 'A'", {5, 11, 19, 23, 27}},
                  {"at_sample('A', 2 * sample_pos() - 1)", {5, 6, 4, none, none}},
                  {"at_seconds('A', seconds() - 0.75)", {5, 5, 5, 6, 8}},
                  {"at_seconds_lerp('A', seconds() + 0.25)", {5.5, 7, 6, 4, 4}},
                  {"$v = 1; at_sample($v = 'A' + 0, 2) + $v * 10", {58, 68, 88, 48, 48}}});
}

// With no channel there is a single sample, and any index leads to it, even 2^61 - 1, where a
// channel would give an invalid value past its end. integrate(1) and delta(1) are 0 on a first
// sample, which leaves the 3.
TEST_F(MathFunctions, HaveOneSampleToLookAtWithoutATimebase) {
    expectSeries({{"at_sample(integrate(1) + 3, 5)", {3}},
                  {"at_sample(delta(1) + 3, 1e13)", {3}},
                  {"at_sample(delta(1) + 3, 2305843009213693951i)", {3}}});
}

// $n counts samples and prev() adds up the counts, so sample 2 gives 1 + 2 + 3 = 6. If fetching
// the last result ran the assignment a second time and kept it, $n would grow too fast and the
// sums would leave the triangular numbers.
TEST_F(MathFunctions, TakeTheirOwnLastValueWithoutCountingTwice) {
    fixed("A", second, std::vector<double>(5000));
    EXPECT_THAT(seriesOf("$n = if(sample_pos() == 0, 0, $n) + 1; prev() + $n"),
                areNear(valuesBy(5000, [](double index) { return (index + 1) * (index + 2) / 2; })));
}

// A lone sample holds for the whole timebase, so 7 is still there at one second. It has no
// distance to a neighbour, so both rates are -1 although the channel was given a period.
TEST_F(MathFunctions, TellOfAChannelWithOneSample) {
    fixed("A", second, {10, 20});
    fixed("Once", second, {7});
    expectSeries({{"'A' + 'Once' * sample_count('Once')", {17, 27}},
                  {"'A' + rate_hz('Once') + rate_seconds('Once')", {8, 18}}});
}

// acosh(0) is outside the domain, so looking back from sample 1 to sample 0 throws after $n was
// already raised there. The same machine then runs sample 2 and must find one count from sample 1
// and add its own, giving 2. A count left over from the failed look would give 3.
TEST_F(MathFunctions, LeaveTheMachineAsItWasWhenAnotherSampleFails) {
    fixed("A", second, {0, 1, 2});
    const auto program = prepared("$n = if(sample_pos() == 1, 0, $n); prev(($n += 1) + acosh('A')); $n");
    MathVM machine;
    EXPECT_THROW(machine.run(*program, 1, 1), MathVMException);
    EXPECT_EQ(machine.run(*program, 2, 1)[0], MathValue(2.0));
}

// A click is a jump that returns within the window. Here the threshold is 5 in either direction
// and the window two samples, so 10, 20 is flattened, but a plateau of three samples or a step
// that never returns is kept. The gap is filled along a straight line: between 2 and 5 the two bad
// samples become 3 and 4.
TEST_F(MathFunctions, BridgeClicks) {
    const std::pair<std::vector<double>, std::vector<double>> clicks[] = {
        {{0, 0, 10, 0, 0}, {0, 0, 0, 0, 0}},
        {{0, 0, 10, 10, 10}, {0, 0, 10, 10, 10}},
        {{1, 1, 2, -20, -20, 5, 5, 5}, {1, 1, 2, 3, 4, 5, 5, 5}},
        {{0, 0, 0, 10, 10, 10, 0, 0, 0}, {0, 0, 0, 10, 10, 10, 0, 0, 0}},
        {{0, 0, 0, 10, 20, 0, 0, 0}, {0, 0, 0, 0, 0, 0, 0, 0}},
        {{0, 0, 0, 10, 0, 10, 0, 0, 0}, {0, 0, 0, 0, 0, 0, 0, 0, 0}}};
    for (const auto& [values, expected] : clicks) {
        const Channel recorded = fixed("A", second, values);
        EXPECT_THAT(seriesOf("declick('A', -5, 2)"), areNear(expected)) << testing::PrintToString(values);
        // The next round adds another channel called A, so this one has to go first or the name
        // would be ambiguous.
        source->removeChannel(recorded);
    }
    // Samples that meet the condition are bridged by time, not by index. From 2 at time 2 to 14 at
    // time 8 the slope is 2, so times 3 and 4 give 4 and 6. Before the first good sample and after
    // the last, the nearest good value is held.
    timed("B", {0, 1, 2, 3, 4, 8, 9}, {-1, -1, 2, -1, -1, 14, -1});
    expectSeries({{"declick_if('B', 'B' < 0)", {2, 2, 2, 4, 6, 14, 14}}});
}

// These scripts depend on earlier or neighbouring samples, so their state must be rebuilt
// correctly when evaluation jumps. One pass in order is the reference for random starts and block
// sizes.
TEST_F(MathFunctions, GiveTheSameInAnyOrderAndAnyLanes) {
    std::mt19937 random(1);
    fixed("A", 10 * millisecond,
          valuesBy(700, [&](double index) { return std::sin(index / 9) + (random() % 17 == 0) * 9; }));
    setLaps({0, 1234 * millisecond, 7 * second});
    for (const char* script :
         {"integrate('A', 'A' > 9.9)", "integrate_lap(derivative('A', sample_pos() % 5))",
          "delta(prev('A') * 2)", "prev() * 0.5 + 'A'", "integrate(prev() * 0.1 + 'A')", "declick('A', 5, 3)",
          "declick_if('A', sample_pos() % 300 < 200)", "filter_lp(filter_avg('A'), 7)",
          "filter_bp('A', 3, 5 + sample_pos() % 2, 151)",
          "gps_haversine_delta('A' / 1e4, seconds() / 1e3, 1000)", "at_seconds_lerp('A', 7 - seconds())"}) {
        const std::vector<double> inOrder = seriesOf(script);
        ASSERT_EQ(inOrder.size(), 700u);
        const auto program = prepared(script);
        // One machine serves all 40 rounds of a script, so whatever the previous jump left in it
        // takes part in the next.
        MathVM machine;
        for (int round = 0; round < 40; ++round) {
            // The block is cut at the end of the data: a start at 690 leaves at most 10 lanes,
            // even if 64 were drawn.
            const size_t first = random() % 700, lanes = std::min<size_t>(1 + random() % 64, 700 - first);
            const MathValueBlock& values = machine.run(*program, first, lanes);
            // NaN must match NaN here, since an ordinary comparison would reject samples that are
            // rightly invalid in both passes.
            for (size_t lane = 0; lane < lanes; ++lane)
                ASSERT_THAT(values[lane].toReal(), testing::NanSensitiveDoubleEq(inOrder[first + lane]))
                    << script << " at " << first + lane;
        }
    }
}

// The cutoff is a fraction of the sample rate. Odd and even lengths are both covered because only
// odd ones have a single middle tap. The end taps are rounding residue around zero, which the
// absolute tolerance of 1e-15 absorbs.
TEST_F(MathFunctions, DesignLowPassesAsScipyDoes) {
    // From scipy.signal.firwin(count, cutoff, window="blackman", fs=1).
    const std::pair<double, std::vector<double>> cases[] = {
        {0.1,
         {-1.5102993992708602e-34, 0.002625582329242508, 0.028280439806917124, 0.10771276216189186,
          0.22179201124395703, 0.2791784089159829, 0.22179201124395703, 0.10771276216189186,
          0.028280439806917124, 0.002625582329242508, -1.5102993992708602e-34}},
        {0.23,
         {1.2828490952929363e-18, -0.005648336356942731, 0.08706249411547898, 0.4185858422414638,
          0.4185858422414638, 0.08706249411547898, -0.005648336356942731, 1.2828490952929363e-18}},
        {0.02, {-1.2840337338560513e-18, 0.0008991558680826075, 0.004128915729560658, 0.01085700362620533,
                0.0222844070345656,      0.03888458454803451,   0.05973154978539852,  0.0822717162577356,
                0.10273141008949796,     0.11708472834318494,   0.1222530574354687,   0.11708472834318494,
                0.10273141008949796,     0.0822717162577356,    0.05973154978539852,  0.03888458454803451,
                0.0222844070345656,      0.01085700362620533,   0.004128915729560658, 0.0008991558680826075,
                -1.2840337338560513e-18}},
    };
    for (const auto& [cutoff, taps] : cases)
        EXPECT_THAT(quor::fir::lowPass(taps.size(), cutoff), areNear(taps, 1e-15));
    // A single tap is an edge case, because window formulas that divide by the count minus one
    // would divide zero by zero. It must pass the signal unchanged.
    EXPECT_THAT(quor::fir::lowPass(1, 0.1), areNear({1}));
    EXPECT_THAT(quor::fir::gaussian(1), areNear({1}));
}

// The signal is the sum of waves at 2, 20 and 40 Hz, sampled at 100 Hz, so 50 Hz is the highest
// frequency it can hold. Each script lists the waves that must survive, and an empty list means
// silence.
TEST_F(MathFunctions, FilterTheirBands) {
    const auto wave = [](double hertz, double index) { return std::sin(2 * pi * hertz * index / 100); };
    fixed("A", 10 * millisecond,
          valuesBy(400, [&](double index) { return wave(2, index) + wave(20, index) + wave(40, index); }));
    // Limits given in the wrong order are swapped, so 30 and 10 pass 20 Hz. A low pass at 50 keeps
    // everything and one at 0 nothing, a band above 50 Hz is empty, and a length of 0 leaves the
    // signal unfiltered.
    const std::pair<const char*, std::vector<double>> passed[] = {{"filter_lp('A', 10)", {2}},
                                                                  {"filter_hp('A', 30, 100)", {40}},
                                                                  {"filter_bp('A', 30, 10)", {20}},
                                                                  {"filter_bs('A', 10, 30, -1)", {2, 40}},
                                                                  {"filter_lp('A', 0)", {}},
                                                                  {"filter_lp('A', 50)", {2, 20, 40}},
                                                                  {"filter_hp('A', 50)", {}},
                                                                  {"filter_hp('A', -1)", {2, 20, 40}},
                                                                  {"filter_bp('A', 0, 100)", {2, 20, 40}},
                                                                  {"filter_bs('A', 0, 100)", {}},
                                                                  {"filter_bs('A', -2, -1)", {2, 20, 40}},
                                                                  {"filter_bp('A', 60, 70)", {}},
                                                                  {"filter_bp('A', 0, 10)", {2}},
                                                                  {"filter_bp('A', 30, 90)", {40}},
                                                                  {"filter_lp('A', 10, 0)", {2, 20, 40}}};
    for (const auto& [script, frequencies] : passed) {
        const std::vector<double> values = seriesOf(script);
        // The first and last 60 samples are left out, as the filter reaches past the data there
        // and the result fades.
        for (size_t index = 60; index < 340; ++index) {
            double expected = 0;
            for (const double hertz : frequencies) expected += wave(hertz, double(index));
            ASSERT_NEAR(values.at(index), expected, 2e-3) << script;
        }
    }
    // The average spans five samples and counts those outside the data as zero, so the first gives
    // 3 * 5 / 5 = 3. The Gaussian has three taps with side weights of exp(-4.5) before
    // normalising; each end loses one of them, about 0.054.
    fixed("B", second, {5, 5, 5, 5, 5, 5});
    const double side = std::exp(-4.5) / (1 + 2 * std::exp(-4.5)) * 5;
    expectSeries({{"filter_avg('B')", {3, 4, 5, 5, 4, 3}},
                  {"filter_avg('B', 0)", {3, 4, 5, 5, 4, 3}},
                  {"filter_gaussian('B', 2)", {5 - side, 5, 5, 5, 5, 5 - side}}});
}

// The table lists latitude first but the function takes longitude first, hence the reordering in
// the call. The last pair crosses the pole: 1 + 2 degrees of arc on this radius are about 333,589
// metres.
TEST_F(MathFunctions, MeasureTheEarthAsGeodDoes) {
    // From geod -I +a=6371072 +b=6371072: latitude and longitude of two places, and metres.
    const std::array<double, 5> cases[] = {
        {52.0786, -1.0169, 50.4372, 5.9714, 519167.097837},
        {45.6156, 9.2811, 45.6157, 9.2813, 19.121291},
        {-37.8497, 144.968, 30.1328, -97.6411, 14286219.795432},
        {34.8431, 136.541, -23.7036, -46.6997, 18737620.698558},
        {89, 10, 88, -170, 333588.549845},
    };
    for (const auto& [lat1, lon1, lat2, lon2, metres] : cases)
        EXPECT_NEAR(valueOf("gps_haversine_metres(degtorad(x), degtorad(y), degtorad(z), degtorad(w))",
                            {lon1, lat1, lon2, lat2})
                        .toReal(),
                    metres, 1e-5);
    // Dividing by the radius turns metres along the equator into radians. The step of 4890 exceeds
    // the limit of 1000 and counts as 0, and the next is measured from the new place, giving 3.
    fixed("Metres", second, {100, 110, 5000, 5003});
    EXPECT_THAT(seriesOf("gps_haversine_delta('Metres' / 6371072, 0, 1000)"), areNear({0, 10, 0, 3}, 1e-6));
}

// Arguments are the acceleration, the direction that is to become z, and a final turn about z. For
// (3, 0, 4) along itself the length 5 ends up on z. A zero direction changes nothing, and an
// exactly opposite one, which has no unique rotation axis, flips x and z.
TEST_F(MathFunctions, SetAccelerationsUpright) {
    const std::pair<const char*, std::vector<double>> cases[] = {
        {"(1, 2, 3, 0, 0, 1, 0)", {1, 2, 3}},      {"(1, 2, 3, 0, 0, 0, 0)", {1, 2, 3}},
        {"(3, 0, 4, 3, 0, 4, 1)", {0, 0, 5}},      {"(1, 2, 3, 0, 0, -1, 0)", {-1, 2, -3}},
        {"(1, 0, 0, 0, 0, 1, PI / 2)", {0, 1, 0}}, {"(0, 1, 0, 2, 0, 0, PI / 2)", {-1, 0, 0}}};
    for (const auto& [arguments, expected] : cases) {
        std::vector<double> corrected;
        for (const std::string axis : {"x", "y", "z"})
            corrected.push_back(valueOf("g_correct_" + axis + arguments).toReal());
        EXPECT_THAT(corrected, areNear(expected)) << arguments;
    }
}

// The first axis varies fastest, so the values form the rows 1, 2 at 10, then 10, 20 at 5, then
// 100, 200 at 0. Inputs beyond an axis are held at its end: (-1, 11) gives 1. At (0.5, 7.5) both
// axes are halfway, giving (1 + 2 + 10 + 20) / 4 = 8.25. A missing argument selects the first
// entry of its axis, not the number 0, so map(1) is 2.
TEST_F(MathFunctions, LookValuesUpInTheirTable) {
    const auto functions = std::make_shared<MathFunctionModel>();
    const MathLookupTable table{{{{0, 1}}, {{10, 5, 0}, MathLookupAxis::Order::Descending}},
                                {1, 2, 10, 20, 100, 200}};
    functions->append(std::make_shared<const MathFunction>(
        MathFunction{.name = "map",
                     .argumentCount = MathFunction::anyCount,
                     .operation = MathOperation::LookupTable,
                     .attachment = std::make_shared<MathLookupTable>(table)}));
    // The scripts take their names from this context, so PI is 7.5 here and map is the one
    // function they know.
    host.context = std::make_shared<MathInfo>(MathInfo{.constants = {{"PI", 7.5}}, .functions = functions});
    for (const auto& [script, value] : {std::pair("map(-1, 11)", 1.0),
                                        {"map(9, 5)", 20},
                                        {"map(0.5, PI)", 8.25},
                                        {"map(1, -1)", 200},
                                        {"map(1)", 2}})
        EXPECT_EQ(valueOf(script), MathValue(value)) << script;
    // An invalid input on either axis must stay invalid and not be held at an end like an ordinary
    // number out of range.
    for (const char* script : {"map(x, 5)", "map(1, x)"})
        EXPECT_TRUE(std::isnan(valueOf(script, {none}).toReal())) << script;
    EXPECT_EQ(failureOf("map()"), "No parameters given to lookup table query");
}
