/*
 * Checks the machine that compiles and evaluates formulas, and the interpolation in maps. Python
 * scripts generate random cases whose results come from a C program or from SciPy, while tables of
 * cases cover the rules that differ from C, the error texts and the limits. The fixture builds one
 * calibration with known bytes and keeps one machine, which each compile() gives a new formula and
 * which can then be evaluated repeatedly.
 */
#include "ecu/formula/formula_a2l_vm.h"

#include <cmath>
#include <sstream>

#include "ecu/calibration/test_calibration.h"
#include "ecu/formula/interpolation.h"
#include "ecu/model/null_calibration.h"
#include "ecu/python.h"
#include "framework/serial/parsers/parser_errors.h"
#include "support/damaged_input.h"
#include "support/thrown_message.h"

using namespace quorcom;
using testing::ElementsAre;
using testing::NanSensitiveDoubleEq;

namespace {

std::string repeated(const std::string& text, int count) {
    std::string all;
    while (count-- > 0) all += text;
    return all;
}

class Formulas : public testing::Test, protected TestCalibration {
  protected:
    // The objects have to be defined before start(), and the bytes follow it, because they go into
    // the started calibration.
    Formulas() {
        addRegion("Flash", {0, 0x100});
        addOption("Idle").setScaling({.scale = 10.0});
        addOption("Größe").setOldNames({"Size"});
        Enumeration& modes = qin->add<Enumeration>();
        modes.addEntry(1, " Wet ");
        addOption("Mode").setEnumerationIndex(modes.index());
        qin->add<Parameter>("Speed", DataRef{0x200, 1});
        Table& curve = qin->add<Table>("Curve", DataRef{0x10, 1});
        curve.setScaling({.scale = 4.0});
        // The points lie at 0, 10 and 20, and the input is Speed. The bytes 25, 0 and 100 with the
        // scale 4 give 100, 0 and 400, so a Speed of 15 gives 200, halfway between the last two.
        curve.axis().setSettings({.size = 3, .step = 10, .tableOrParameterIndex = 0});
        addMap("Grid", 0x20, 2, 2);
        qin->add<EcuString>("Serial", DataRef{0x30, 1}).setLength(3);
        // Names and texts alternate. A constant is an expression of its own, not pasted text:
        // TWICE is (1 + 2) * 2 = 6 and not 1 + 2 * 2, and LOOSE is an error although it would be
        // valid within parentheses.
        qin->namedLists.push_back({"SYSTEM_CONSTANTS", "SUM", "1 + 2", "TWICE", "sysc(SUM) * 2 // six",
                                   "LOOP", "sysc(LOOP)", "BAD", "1 +", "OUTER", "sysc(BAD)", "LOOSE",
                                   "1) + (2", "SIGNS", repeated("-", 600) + "1"});
        start();
        put(0, {8, 3, 1});
        put(0x10, {25, 0, 100});
        // A cell of the grid takes two bytes with the high one first, so the cells are 1, 2, 5 and
        // 8.
        put(0x20, {0, 1, 0, 2, 0, 5, 0, 8});
        put(0x30, {'A', 'b', 0});
        put(0x200, {15});
    }

    // Without a reporter, a syntax error is thrown as ReporterError instead of making compile()
    // return false. A formula whose result is a text evaluates to NaN.
    double valueOf(const std::string& formula) {
        machine.compile(formula, calibration.get(), nullptr);
        return machine.evaluate();
    }
    // Gives the first message as "code at column: text". A failed compilation must not leave the
    // former formula in the machine, hence the check for NaN.
    std::string errorOf(const std::string& formula) {
        quor::parsers::ListReporter reporter;
        EXPECT_FALSE(machine.compile(formula, calibration.get(), &reporter));
        EXPECT_TRUE(std::isnan(machine.evaluate()));
        const quor::parsers::Message& first = reporter.messages().at(0);
        return std::to_string(int(first.code)) + " at " + std::to_string(first.location.column) + ": " +
               first.text;
    }

    FormulaA2LVM machine;
};

// Numbers travel as the decimal form of their 64 bits, so that no rounding occurs and NaN and
// infinity arrive like other values.
double numberIn(std::istream& line) {
    uint64_t bits = 0;
    line >> bits;
    return std::bit_cast<double>(bits);
}

/// Computes random formulas in C, with all their parentheses. Prints the bits of each result, and the
/// formula.
constexpr const char* formulasInC = R"py(
import os, random
random.seed(3)
levels = [['||'], ['&&'], ['|'], ['^'], ['&'], ['==', '!='], ['<', '<=', '>', '>='], ['<<', '>>'], ['+', '-'], ['*', '/', '%']]
def inside(part, level): return part[0] if part[2] >= level and random.random() < 0.9 else '(' + part[0] + ')'
def formula(depth):
    choice = random.random()
    if depth == 0 or choice < 0.1:
        number = random.choice([random.randrange(4), random.randrange(300), round(random.uniform(0, 9), 2)])
        return hex(number) if type(number) is int and choice < 0.3 else str(number), 'N(%r)' % float(number), 12
    a, b = formula(depth - 1), formula(depth - 1)
    if choice < 0.2:
        sign = random.choice('-+!')
        return sign + inside(a, 11), '(double)(%s(%s))' % (sign, a[1]), 11
    if choice < 0.3:
        c = formula(depth - 1)
        return '%s?%s:%s' % (inside(c, 0), a[0], b[0]), '(%s?%s:%s)' % (c[1], a[1], b[1]), -1
    if choice < 0.42:
        name = random.choice('sin cos tan asin acos atan sinh cosh tanh asinh acosh atanh exp log log10 sqrt abs ceil floor pow atan2'.split())
        parts = [a, b] if name in ('pow', 'atan2') else [a]
        return name + '(' + ', '.join(p[0] for p in parts) + ')', name.replace('abs', 'fabs') + '(' + ','.join(p[1] for p in parts) + ')', 12
    level = random.choice([*range(10), 8, 8, 9, 9])
    sign = random.choice(levels[level])
    c = 'fmod({0},{2})' if sign == '%' else '(I({0}){1}(I({2})&63))' if level == 7 else '(I({0}){1}I({2}))' if 2 <= level <= 4 else '({0}{1}{2})'
    return inside(a, level) + random.choice(['', ' ', ' /* c */ ']) + sign + inside(b, level + 1), '(double)' + c.format(a[1], sign, b[1]), level
formulas = [formula(random.randint(1, 3)) for _ in range(10000)]
with open('f.c', 'w') as c:
    c.write('#include <math.h>\n#include <stdio.h>\n#include <limits.h>\nstatic double N(double x) { return x; }\n'
            'static long I(double x) { return fabs(x) < 0x1p63 ? (long)x : LONG_MIN; }\n'
            'static void P(double x, char* text) { union { double x; unsigned long bits; } u = {x}; printf("%lu %s\\n", u.bits, text); }\n')
    for start in range(0, len(formulas), 50):
        c.write('static void f%d() {\n' % start + ''.join('P(%s, "%s");\n' % (f[1], f[0]) for f in formulas[start:start + 50]) + '}\n')
    c.write('int main() {' + ''.join('f%d();' % start for start in range(0, len(formulas), 50)) + '}\n')
exit(os.system('gcc -w -fwrapv -fno-builtin -fsignaling-nans -frounding-math f.c -lm && ./a.out') != 0)
)py";

/// Prints for each map: its axes, each with a coordinate and its points; its cells; the result.
constexpr const char* mapsInScipy = R"py(
import numpy as np
from scipy.interpolate import RegularGridInterpolator
random = np.random.default_rng(4)
bits = lambda numbers: np.array(numbers, float).ravel().view(np.uint64)
for case in range(500):
    axes = [np.cumsum(random.uniform(0.1, 9, random.integers(2, 5))) * random.choice([-1, 1]) for _ in range(1 + case % 5)]
    cells = random.uniform(-99, 99, [len(axis) for axis in axes])
    place = [random.choice(axis) if random.random() < 0.2 else random.uniform(axis.min() - 2, axis.max() + 2) for axis in axes]
    result = RegularGridInterpolator(axes, cells)([np.clip(x, axis.min(), axis.max()) for x, axis in zip(place, axes)])
    print(len(axes), *(each for x, axis in zip(place, axes) for each in (len(axis), *bits(x), *bits(axis))), *bits(cells), *bits(result))
)py";

} // namespace

TEST_F(Formulas, GiveTheValuesThatCGives) {
    const auto lines = linesOfPython(formulasInC);
    // A generated program that stopped early would otherwise pass with fewer comparisons.
    ASSERT_EQ(lines.size(), 10000U);
    for (const std::string& line : lines) {
        std::istringstream fields(line);
        // The bits end at the first blank, and the rest of the line is the formula. The matcher
        // takes two NaNs as equal and allows for differences in the last places.
        ASSERT_THAT(valueOf(line.substr(line.find(' '))), NanSensitiveDoubleEq(numberIn(fields))) << line;
    }
}

TEST_F(Formulas, HaveRulesOfTheirOwn) {
    // Here ^ is an exclusive or, so 2 ^ 3 is 1, and a leading zero doesn't mean octal: 10 + 16 + 0
    // + 1 + 2 + 1500 makes 1529. Shifts count modulo 64. A text within arithmetic counts as 0. Of
    // several names, the first that exists is taken, regardless of case and also by old names:
    // Größe is 3, and 3 * 3 gives 9.
    const std::pair<const char*, double> cases[] = {
        {"2 ^ 3", 1},
        {"010 + 0X10 + 0x + 1e + 2. + 1.5e3", 1529},
        {"0xEE", 238},
        {"0x1E+3", 33},
        {"99999999999999999999", 0x1p63},
        {"1e999", INFINITY},
        {"1e-999", 0},
        {"1 << 64", 1},
        {"(0/0) ? 1 : 2", 1},
        {"1 2 3f", 1},
        {"1.2.3", 1.2},
        {"3 = 4", 3},
        {"/*/ 1 // one\r+ 2 /* open", 3},
        // Texts.
        {"'abc'", NAN},
        {"'abc' + 1", 1},
        {"'a' + \"b\" == 'ab'", 1},
        {"'ab' < 'abc' && 'é' > 'z' && 'b' != 'a'", 1},
        {"'7' * 2", 0},
        {R"('\q\é"\'\t\\' == "\"'	\\)", 1},
        {"trim(' \\ta b  ') == 'a b'", 1},
        {"upper_case('aé') + lower_case('BÉ') == 'AébÉ'", 1},
        {"string(1e6) + string(3.14159265) + string('x') == '1e+063.14159x'", 1},
        {"min(3) + max('a') + hex(2) + arg(0)", 5},
        // Objects.
        {"option('idle') + hex(option('Idle'))", 88},
        {"option('no', 'größe', 'Idle') * option('SIZE')", 9},
        {"exists option('no', 'Mode') + 2 * exists map('Curve')", 1},
        {"option('Mode') == ' Wet '", 1},
        {"trim(option('Mode')) + '!' == 'Wet!'", 1},
        {"trim(option('Idle')) + 1", 81},
        {"option('Mode') + option('Idle')", 81},
        {"ecu_string('Serial') == 'Ab'", 1},
        {"channel('Speed')", 15},
        {"table('Curve')", 200},
        {"hex(table('Curve'))", 50},
        {"phy(map('Grid'))", 1},
        {"min(table('Curve')) + max(table('Curve')) + max(map('Grid')) + min(option('Idle'))", 488},
        {"interp(table('Curve'), 5) + interp(table('Curve'), -3)", 150},
        {"interp(table('Curve'), 0/0, 9)", 400},
        {"interp(map('Grid'), 0.5, 0.5)", 4},
        {"interp(map('Grid'), 0.25)", 2},
        // Parts that are evaluated during the compilation.
        {"version('>=1.3') + version_raw('1.20') + version_extension('.1.*') + version('<1.3')", 3},
        {"2 * sysc(SUM) + sysc( TWICE )", 12},
    };
    // Coordinates outside the axis are clamped: interp() of the curve gives 50 at 5 and 100 at -3,
    // together 150. In the grid, 0.25 on the first axis leads from 1 towards 5 and gives 2, and
    // the middle of both axes gives (1 + 2 + 5 + 8) / 4 = 4.
    for (const auto& [formula, value] : cases)
        EXPECT_THAT(valueOf(formula), NanSensitiveDoubleEq(value)) << formula;
}

TEST_F(Formulas, TellWhatIsWrongAndWhere) {
    // An error within a constant is reported at the place where the formula names the outermost
    // constant, since the constant's text has no columns in the formula. The message names the
    // innermost one: OUTER includes BAD, so the column is that of OUTER, and the text tells BAD.
    const std::pair<const char*, const char*> cases[] = {
        {"", "1001 at 1: Expected Expression"},
        {"1 + $", "1001 at 5: Unexpected symbol: Undefined \"$\". Expected Expression"},
        {"(1, 2)", "1001 at 3: Unexpected symbol: Comma \",\". Expected RightParen"},
        {"1 ? 2", "1001 at 6: Expected Colon"},
        {"idle + 1", "1001 at 6: Unexpected symbol: Plus \"+\". Expected ArgumentList"},
        {"exists 1", "1001 at 8: Unexpected symbol: IntLiteral \"1\". Expected ObjectReference"},
        {"map(Grid)", "1001 at 5: Unexpected symbol: Identifier \"Grid\". Expected StringLiteral"},
        {"version(/**/'1')", "1001 at 9: Unexpected symbol: Comment \"/**/\". Expected StringLiteral"},
        {"1 2f", "1000 at 3: Invalid character in numeric literal"},
        {"X0", "1000 at 1: Invalid input variable: X0"},
        {"X0x10", "1000 at 1: Invalid input variable: X0x10"},
        {"sin(1, 2)", "1000 at 1: Too many arguments for function: sin"},
        {"1 + interp(map('Grid'))", "1000 at 5: Too few arguments for function: interp"},
        {"Sin(1)", "2005 at 1: Unknown function: Sin"},
        {"option('a', 'b')", "2005 at 8: OptionReference not found: 'a', 'b'"},
        {"sysc(NONE)", "2005 at 6: System constant not defined: NONE"},
        {"1 + sysc(OUTER)", "1001 at 10: Expected Expression (in system constant BAD)"},
        {"sysc(LOOSE)", "1001 at 6: Unexpected symbol: RightParen \")\". (in system constant LOOSE)"},
        {"sysc(LOOP)",
         "3013 at 6: Too many system constants included, possible infinite recursion (in system constant "
         "LOOP)"},
    };
    for (const auto& [formula, error] : cases) EXPECT_EQ(errorOf(formula), error);
    EXPECT_THROW(valueOf("1 +"), quor::parsers::ReporterError);

    // These errors have another exception class than syntax errors. "0 && X1" is among them
    // because a 0 on the left doesn't spare the right side its evaluation.
    for (const auto& [formula, error] :
         {std::pair("X2", "Input variable index out of range"),
          {"0 && X1", "Input variable index out of range"},
          {"interp(1, 2)", "Object reference is null"},
          {"trim(1)", "getString called for non-string value"},
          {"interp(map('Grid'), 1, 2, 3, 4, 5, 6)", "Too many arguments for interp()"}})
        EXPECT_EQ(messageThrownBy<FormulaA2LVMException>([&, formula = formula] { valueOf(formula); }),
                  error);
}

TEST_F(Formulas, ReadThroughTheirOwnCalibrationAndNameWhatTheyRead) {
    const Option* const idle = qin->find<Option>("Idle");
    const Table* const curve = qin->at<Table>(0);
    machine.setInputs({FormulaA2LValue::of(2.0), FormulaA2LValue::of(curve)});
    // X and X01 both mean the first input, while arg() counts from 0 and drops the fraction, so
    // arg(1.9) is the curve. The sum is 2 + 2 + 400 + 400 + 80 * 1 - 80 = 804.
    EXPECT_EQ(valueOf("X + X01 + interp(X2, 20) + max(arg(1.9)) + option('Idle') * exists option('Mode') - "
                      "option('Idle')"),
              804);
    // Each object is named once although the formula reads it twice, and the curve is included
    // although it came in as an input.
    EXPECT_THAT(machine.referencedObjects(), ElementsAre(curve, idle));
    valueOf("'<' + string(option('Idle')) + '>' == '<20>'");
    set("Idle", 2);
    // The formula was compiled while Idle was 80. Both evaluations must read the new 20 without
    // another compilation, and each gives 1.
    EXPECT_EQ(machine.evaluate() + machine.evaluate(), 2);

    // With a definition but no calibration, objects are found and their values are 0. Without a
    // definition, nothing exists and no version matches.
    const NullCalibration zeros(qin.get()), nothing(nullptr);
    machine.compile("option('Idle') + 1", &zeros, nullptr);
    EXPECT_EQ(machine.evaluate(), 1);
    for (const ICalibration* const context : std::initializer_list<const ICalibration*>{&nothing, nullptr}) {
        machine.compile("exists option('Idle') + version('>0')", context, nullptr);
        EXPECT_EQ(machine.evaluate(), 0);
    }
}

TEST_F(Formulas, HostileOnesEndSoon) {
    // The limit is 1000 levels, whichever construct makes them. The longer formula lacks its
    // closing parentheses, but the depth has to be noticed before that.
    for (const auto& [opening, closing] :
         {std::pair("(", ")"), {"+", ""}, {"0?0:", ""}, {"abs(", ")"}, {"0||1&&0|0^1&1==1<2<<0+1*(", ")"}}) {
        EXPECT_EQ(valueOf(repeated(opening, 1000) + "1" + repeated(closing, 1000)), 1) << opening;
        EXPECT_THAT(errorOf(repeated(opening, 1001) + "1"),
                    testing::EndsWith("Expression is nested too deeply"));
    }
    // Depth adds up across constants: 600 signs here and 600 in SIGNS exceed the limit, though
    // neither does so alone.
    EXPECT_THAT(errorOf(repeated("!", 600) + "sysc(SIGNS)"),
                testing::EndsWith("too deeply (in system constant SIGNS)"));
    EXPECT_EQ(valueOf(repeated("sysc(SUM)+", 4096) + "0"), 3 * 4096);
    EXPECT_THAT(errorOf(repeated("sysc(SUM)+", 4097) + "0"), testing::StartsWith("3013"));
    // The number of terms isn't limited by the depth, since a chain of additions groups to the
    // left and doesn't nest.
    EXPECT_EQ(valueOf(repeated("'a'+", 100'000) + "'' == '" + std::string(100'000, 'a') + "'"), 1);
    EXPECT_TRUE(survivesDamage(
        "exists map('a') ? -0x1F % 2.5e3 : interp(map('Grid'), sysc(TWICE), min(table('Curve'))) /* c */ >= "
        "(trim(option('Mode')) + 'a\\n' == upper_case(string(arg(0)))) << version('>=1.2')",
        [&](const std::string& formula) { valueOf(formula); }, 3000));
}

TEST(Interpolation, ScipyAgreesOnMapsOfUpToFiveDimensions) {
    const auto lines = linesOfPython(mapsInScipy);
    ASSERT_EQ(lines.size(), 500U);
    for (const std::string& line : lines) {
        std::istringstream fields(line);
        const auto numbers = [&](size_t count) {
            std::vector<double> read(count);
            for (double& number : read) number = numberIn(fields);
            return read;
        };
        size_t dimensions = 0, cellCount = 1;
        fields >> dimensions;
        std::vector<AxisPlace> places(dimensions);
        for (AxisPlace& place : places) {
            fields >> place.pointCount;
            const double coordinate = numberIn(fields);
            const auto points = numbers(place.pointCount);
            // The script clips the coordinate before it asks SciPy, but prints it unclipped, up to
            // 2 beyond the axis. So axisPosition() has to clamp it, and it has to cope with
            // falling axes too.
            place.position =
                axisPosition(place.pointCount, [&](uint32_t index) { return points.at(index); }, coordinate);
            cellCount *= place.pointCount;
        }
        const auto cells = numbers(cellCount);
        const double value = interpolateAt(places, [&](std::span<const uint32_t> indexes) {
            size_t offset = 0;
            // The last axis runs fastest, as in the printed array. With 2 by 3 points, the indexes
            // 1 and 2 give (0 * 2 + 1) * 3 + 2 = 5.
            for (size_t axis = 0; axis < dimensions; ++axis)
                offset = offset * places[axis].pointCount + indexes[axis];
            return cells.at(offset);
        });
        ASSERT_NEAR(value, numberIn(fields), 1e-9);
    }
    // No axis and six axes are both refused. The cell reader is null here, so the check has to
    // come before its first use.
    EXPECT_THROW(interpolateAt({}, nullptr), std::domain_error);
    EXPECT_THROW(interpolateAt(std::vector<AxisPlace>(6), nullptr), std::domain_error);
}
