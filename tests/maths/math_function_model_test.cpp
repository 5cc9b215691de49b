/*
 * Checks how findFunction picks among functions of one name: a disabled one doesn't even make the
 * name known, and an exact number of arguments wins over any number.
 */
#include "maths/math_function_model.h"

#include <gtest/gtest.h>

using namespace qtr;

TEST(MathFunctionModel, PrefersTheExactNumberOfArgumentsAndSkipsWhatIsDisabled) {
    MathFunctionModel model;
    const auto add = [&](const char* signature, int count, bool enabled = true) {
        MathFunction function;
        function.name = "f";
        function.argumentCount = count;
        function.signature = signature;
        function.enabled = enabled;
        model.append(std::make_shared<const MathFunction>(function));
    };
    add("f()", 0, false);
    EXPECT_FALSE(findFunction(model, "f", 0).isNameKnown);
    // Added before the exact one, so taking the first match isn't enough.
    add("f(...)", MathFunction::anyCount);
    add("f(x)", 1);
    EXPECT_EQ(findFunction(model, "f", 1).function->signature, "f(x)");
    EXPECT_EQ(findFunction(model, "f", 0).function->signature, "f(...)");
}
