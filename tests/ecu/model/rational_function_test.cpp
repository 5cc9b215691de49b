/*
 * Tests the arithmetic of rational functions and their storage in setup items. The four numbers
 * are the factors of x and 1 in the numerator, then in the denominator: {1, 2, 3, 4} gives (2 + 2)
 * / (6 + 4) = 0.4 for x = 2. One setup item is used throughout the storage test, so later writes
 * meet earlier values.
 */
#include "ecu/model/rational_function.h"

#include <cmath>

#include <gtest/gtest.h>

#include "framework/base/exception.h"
#include "setup/store/ids.h"
#include "setup/store/session.h"
#include "setup/store/setup_item_adaptor.h"

using quorcom::RationalFunction;

TEST(RationalFunctions, EvaluateInvertAndCompose) {
    const auto line = RationalFunction::linear(2.0, 1.0), hyperbola = RationalFunction::reciprocal(10.0, 2.0);
    for (const double x : {-7.5, 0.0, 3.0}) {
        // The argument of `compose` is applied first.
        EXPECT_DOUBLE_EQ(line.compose(hyperbola).evaluate(x).toDouble(), 2 * (10 / (x + 2)) + 1);
        EXPECT_DOUBLE_EQ(hyperbola.compose(line).evaluate(x).toDouble(), 10 / (2 * x + 1 + 2));
        for (const RationalFunction& function : {line, hyperbola, line.compose(hyperbola)})
            EXPECT_NEAR(function.evaluateInverse(function.evaluate(x)).toDouble(), x, 1e-12);
    }
    EXPECT_EQ(RationalFunction::reciprocal(-1.0, 2.0).evaluate(-2).toDouble(), INFINITY);
    const RationalFunction integers{1, 0, 2, 0};
    // 3 / 6 is 0 in integers. A conversion to floating point on the way would give 0.5.
    EXPECT_EQ(integers.compose({}).evaluate(3).toDouble(), 0) << "integers stay integers";
    EXPECT_EQ(RationalFunction().compose(integers).evaluate(3).toDouble(), 0);
}

TEST(RationalFunctions, AreStoredInBothForms) {
    Velmora5::Session session;
    SetupItemAdaptor item = SetupItemAdaptor(session.root()).appendItem(TID_RATIONAL);
    EXPECT_TRUE(RationalFunction::loadRational(item).isIdentity());
    EXPECT_TRUE(RationalFunction::loadLinear(item).isIdentity());

    const RationalFunction general{1, 2, 3, 4};
    EXPECT_THROW(general.writeVelmoraLinear(item), quor::Exception);
    EXPECT_TRUE(item.getValueList().empty());
    general.saveRational(item);
    EXPECT_EQ(item.getValueOr<double>(VID_RATIONAL_D1, 0), 3);
    EXPECT_DOUBLE_EQ(RationalFunction::loadRational(item).evaluate(2).toDouble(), 0.4);

    // (x + 10) / x equals 10 / x + 1, which the linear form can hold as a reciprocal.
    RationalFunction{1.0, 10.0, 1.0, 0.0}.writeVelmoraLinear(item);
    EXPECT_EQ(item.getValueOr<double>(VID_MULTIPLIER, 0), 10);
    EXPECT_EQ(RationalFunction::loadLinear(item).evaluate(5).toDouble(), 3);
    RationalFunction::linear(2, 1).writeVelmoraLinear(item);
    // A flag left over from the write before would turn 2x + 1 into 2 / x + 1.
    EXPECT_FALSE(item.hasValue(VID_RECIPROCAL));
    EXPECT_EQ(RationalFunction::loadLinear(item).evaluate(5).toDouble(), 11);
}
