/*
 * Calls methods of the path renderer without the calls that must come before them, and compares
 * the messages of the exceptions.
 */
#include "widgets/graphics/svg_path_renderer.h"

#include <gtest/gtest.h>

using agg::svg::path_renderer;

namespace {

// Gives each act a new renderer, with nothing begun or pushed. Lambdas convert to this pointer
// because they capture nothing.
std::string errorOf(void (*act)(path_renderer&)) {
    path_renderer picture;
    try {
        act(picture);
    } catch (const agg::svg::exception& error) {
        return error.msg();
    }
    return {};
}

} // namespace

TEST(SvgPathRenderer, RefusesUnbalancedCalls) {
    EXPECT_EQ(errorOf([](path_renderer& picture) { picture.end_path(); }),
              "end_path : The path was not begun");
    EXPECT_EQ(errorOf([](path_renderer& picture) { picture.pop_attr(); }),
              "pop_attr : Attribute stack is empty");
    EXPECT_EQ(errorOf([](path_renderer& picture) { picture.cur_attr(); }),
              "cur_attr : Attribute stack is empty");
}
