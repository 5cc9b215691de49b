/*
 * Checks the table of built-in units for completeness, spelling, consistent conversions and
 * unambiguous names, and compares its factors with GNU units where that is installed. Most tests
 * walk the table through forEachUnit. The factors are relative to the first unit of a quantity,
 * which must therefore be its root.
 */
#include "framework/units/built_in_units.h"

#include <gtest/gtest.h>

#include <cmath>

#include "support/gnu_units.h"

using namespace quor;
using namespace quor::units;

namespace {

// Passes references into the table itself, so a check may compare or keep the addresses of units.
template <class Check>
void forEachUnit(Check check) {
    for (const auto& quantity : builtInUnits().rows())
        for (const Unit& unit : quantity->units) check(*quantity, unit);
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
        // Comparing addresses finds duplicates: of two units with the same id, the lookup can
        // return only one.
        EXPECT_EQ(quantity.findUnitById(unit.id.unit), &unit) << unit.id.toText() << " stands twice";
        EXPECT_EQ(unit.relativeScaling, unit.scaling);
    });
    // Both totals have to be changed along with the table.
    EXPECT_EQ(count, 221u);
    for (const auto& quantity : quantities) EXPECT_EQ(quantity->rootUnit(), &quantity->units.front());
}

TEST(BuiltInUnits, UseTheSignsForUnitsNotTheirGreekTwins) {
    // Micro, ohm and phi have look-alikes among the Greek letters, such as U+03BC for U+00B5,
    // which would look right but compare as different. Lambda, omega and delta are the Greek
    // letters themselves.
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
                    // Going from a to c by way of b must give the same as going directly. The
                    // tolerance is relative, with a small absolute part for results near zero.
                    EXPECT_NEAR(quantity->conversion(b, c)->apply(inB), inC, std::abs(inC) * 1e-12 + 1e-12)
                        << a.name << b.name << c.name;
                }
            }
}

TEST(BuiltInUnits, HaveTheFactorsThatGnuUnitsHas) {
    if (!hasGnuUnits()) GTEST_SKIP() << "GNU units isn't installed";
    std::vector<std::pair<std::string, std::string>> pairs;
    std::vector<const Unit*> asked;
    forEachUnit([&](const UnitQuantity& quantity, const Unit& unit) {
        // Returning before both lists grow keeps them in step, so that an answer belongs to the
        // unit with the same index.
        if (quantity.id == "unitless" || quantity.id == "afr" || quantity.id == "far") return;
        pairs.emplace_back(gnuExpression(quantity, quantity.units.front()), gnuExpression(quantity, unit));
        asked.push_back(&unit);
    });
    // All pairs go out in one call; a missing answer would shift the rest, hence the check of the
    // size.
    const std::vector<double> answers = askGnuUnits(pairs);
    ASSERT_EQ(answers.size(), asked.size());
    // The quotient makes the tolerance relative, 0.2 percent for large and small factors alike.
    // Only the factor m is compared, not an offset.
    for (size_t index = 0; index < asked.size(); ++index)
        // The largest difference is that of inches of water.
        EXPECT_NEAR(answers[index] / asked[index]->scaling.m, 1, 0.002) << asked[index]->id.toText();
}

TEST(BuiltInUnits, AreMeantByOneNameEach) {
    forEachUnit([](const UnitQuantity&, const Unit& unit) {
        // The alias is looked up without its quantity, so one that two units share would fail for
        // at least one of them.
        for (const String& alias : unit.aliases)
            EXPECT_EQ(builtInUnits().canonicalUnitId({alias}), unit.id) << alias;
    });
}
