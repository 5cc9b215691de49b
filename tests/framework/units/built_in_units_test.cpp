#include "framework/units/built_in_units.h"

#include <gtest/gtest.h>

#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <map>
#include <sstream>

#include "framework/base/numbers.h"

using namespace quor;
using namespace quor::units;

namespace {

template <class Check>
void forEachUnit(Check check) {
    for (const auto& quantity : builtInUnits().rows())
        for (const Unit& unit : quantity->units) check(*quantity, unit);
}

/// What GNU units calls a part of a unit's id, or a whole id where the parts mean something else there.
std::string gnuName(const std::string& id) {
    static const std::map<std::string, std::string> names = {
        {"angular_speed:Hz", "turn/s"},
        {"pressure:kg/cm2", "kg gravity/cm2"},
        {"fuel_economy:mpg UK", "mile/brgallon"},
        {"fuel_economy:mpg US", "mile/usgallon"},
        {"%", "percent"},
        {"Beats", "1"},
        {"Breaths", "1"},
        {"C", "degC"},
        {"F", "degF"},
        {"G", "gravity"},
        {"N.cm", "N cm"},
        {"N.m", "N m"},
        {"Packets", "1"},
        {"UKgal", "brgallon"},
        {"USgal", "usgallon"},
        {"W.h", "W hr"},
        {"W.s", "W s"},
        {"bpm", "1/min"},
        {"cc", "cm3"},
        {"cft", "ft3"},
        {"cin", "in3"},
        {"cmH2O", "cm water"},
        {"dC", "degC"},
        {"dF", "degF"},
        {"dK", "K"},
        {"deg", "degree"},
        {"dyn.cm", "dyne cm"},
        {"frac", "1"},
        {"ft.lb", "ft lbf"},
        {"h", "hr"},
        {"kW.h", "kW hr"},
        {"kt", "knot"},
        {"mG", "milligravity"},
        {"mH2O", "m water"},
        {"rad", "radian"},
        {"rev", "turn"},
        {"rph", "turn/hr"},
        {"rpm", "turn/min"},
        {"rps", "turn/s"},
        {"uG", "microgravity"},
    };
    const auto name = names.find(id);
    return name == names.end() ? "" : name->second;
}

std::string gnuExpression(const UnitQuantity& quantity, const Unit& unit) {
    std::string id = unit.id.unit.toUtf8();
    std::string quantityId = quantity.id.toUtf8();
    if (id.ends_with("(g)")) {
        id.resize(id.size() - 3);
        quantityId = "pressure";
    }
    const std::string whole = gnuName(quantityId + ":" + id);
    if (!whole.empty()) return "(" + whole + ")";
    std::istringstream parts(id);
    std::string expression;
    for (std::string part; std::getline(parts, part, '/');) {
        const std::string name = gnuName(part);
        expression += (expression.empty() ? "((" : "/(") + (name.empty() ? part : name) + ")";
    }
    return expression + ")";
}

/// One line for each pair of expressions.
std::istringstream askGnuUnits(const std::string& pairs) {
    const std::string command = "LC_ALL=C units --quiet --terse -o %.12g 2>&1 <<'END'\n" + pairs + "END\n";
    std::string answers;
    FILE* const pipe = popen(command.c_str(), "r");
    for (int character = fgetc(pipe); character != EOF; character = fgetc(pipe)) answers += char(character);
    pclose(pipe);
    return std::istringstream(answers);
}

} // namespace

TEST(BuiltInUnits, AreAllThereInTheirOrder) {
    const auto& quantities = builtInUnits().rows();
    ASSERT_EQ(quantities.size(), 35u);
    EXPECT_EQ(quantities.front()->id, "unitless");
    EXPECT_EQ(quantities.back()->id, "volume_flow");
    std::size_t count = 0;
    forEachUnit([&](const UnitQuantity& quantity, const Unit& unit) {
        ++count;
        EXPECT_EQ(quantity.findUnitById(unit.id.unit), &unit) << unit.id.toText() << " stands twice";
        EXPECT_EQ(unit.relativeScaling, unit.scaling);
    });
    EXPECT_EQ(count, 221u);
    for (const auto& quantity : quantities) EXPECT_EQ(quantity->rootUnit(), &quantity->units.front());
}

TEST(BuiltInUnits, UseTheSignsForUnitsNotTheirGreekTwins) {
    const std::pair<const char*, const wchar_t*> cases[] = {
        {"current:uA", L"\u00B5A"},
        {"resistance:kohm", L"k\u2126"},
        {"far:phi", L"\u03D5"},
        {"afr:LA", L"\u03BB"},
        {"angular_speed:rad/s", L"\u03C9"},
        {"temperature_diff:dC", L"\u0394\u00B0C"},
        {"volume:m3", L"m\u00B3"},
    };
    for (const auto& [id, abbreviation] : cases)
        EXPECT_EQ(builtInUnits().abbreviationOf(UnitID::fromText(id)), abbreviation) << id;
}

TEST(BuiltInUnits, ConvertAlongEveryWayAlike) {
    constexpr double value = 123.456;
    for (const auto& quantity : builtInUnits().rows())
        for (const Unit& a : quantity->units)
            for (const Unit& b : quantity->units) {
                const double inB = quantity->conversion(a, b)->apply(value);
                EXPECT_NEAR(quantity->conversion(b, a)->apply(inB), value, 1e-9) << a.name << b.name;
                for (const Unit& c : quantity->units) {
                    const double inC = quantity->conversion(a, c)->apply(value);
                    EXPECT_NEAR(quantity->conversion(b, c)->apply(inB), inC, std::abs(inC) * 1e-12 + 1e-12)
                        << a.name << b.name << c.name;
                }
            }
}

TEST(BuiltInUnits, HaveTheFactorsThatGnuUnitsHas) {
    if (std::system("command -v units > /dev/null") != 0) GTEST_SKIP() << "GNU units isn't installed";
    std::string pairs;
    std::vector<const Unit*> asked;
    forEachUnit([&](const UnitQuantity& quantity, const Unit& unit) {
        if (quantity.id == "unitless" || quantity.id == "afr" || quantity.id == "far") return;
        pairs +=
            gnuExpression(quantity, quantity.units.front()) + "\n" + gnuExpression(quantity, unit) + "\n";
        asked.push_back(&unit);
    });
    std::istringstream answers = askGnuUnits(pairs);
    for (const Unit* unit : asked) {
        std::string answer;
        std::getline(answers, answer);
        // Inches of water differ most.
        EXPECT_NEAR(parseNumber<double>(answer).value_or(0) / unit->scaling.m, 1, 0.002)
            << unit->id.toText() << ": " << answer;
    }
}
