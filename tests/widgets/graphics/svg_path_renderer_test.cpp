#include "widgets/graphics/svg_path_renderer.h"

#include <gtest/gtest.h>

#include "widgets/graphics/agg_surface.h"

using agg::svg::path_renderer;

namespace {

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

TEST(SvgPathRenderer, ChangesTheColoursOfFillsAlone) {
    path_renderer picture;
    picture.begin_path();
    picture.fill({10, 20, 30});
    picture.stroke({10, 20, 30});
    picture.cur_attr().stroke_width = 4;
    picture.move_to(0, 0);
    picture.line_to(20, 0);
    picture.line_to(0, 20, true);
    picture.line_to(0, 20);
    picture.close_subpath();
    picture.end_path();

    const struct {
        double scale, offset;
        int red, green, blue;
    } cases[] = {{2, 5, 25, 45, 65}, {1, 5, 10, 20, 30}, {20, 0, 200, 255, 255}, {0, -3, 0, 0, 0}};
    for (const auto& each : cases) {
        wxImage image(20, 20);
        qwx::AggSurface surface;
        ASSERT_TRUE(surface.attach(image));
        picture.render(surface, {}, 1, each.scale, each.offset);
        EXPECT_EQ(image.GetRed(10, 10), each.red);
        EXPECT_EQ(image.GetGreen(10, 10), each.green);
        EXPECT_EQ(image.GetBlue(10, 10), each.blue);
        EXPECT_EQ(image.GetRed(10, 0), 10) << "the stroke keeps its colour";
    }
}
