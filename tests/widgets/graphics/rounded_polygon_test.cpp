/*
 * Rounds the corners of polygons and judges the outline by its area, its number of vertices and
 * its distance from the original corners. rounded() builds the path and checks that it is closed,
 * vertices() extracts the points, and area() measures them.
 */
#include "widgets/graphics/rounded_polygon.h"

#include <cmath>
#include <vector>

#include <gtest/gtest.h>

using agg::point_d;

namespace {

std::vector<point_d> vertices(agg::path_storage& path) {
    std::vector<point_d> all;
    for (unsigned i = 0; i < path.total_vertices(); ++i) {
        double x, y;
        // The closing command at the end of the path carries no point and is left out.
        if (agg::is_vertex(path.vertex(i, &x, &y))) all.emplace_back(x, y);
    }
    return all;
}

std::vector<point_d> rounded(const std::vector<point_d>& points, double radius) {
    agg::path_storage path;
    qwx::roundedPolygonPath(points, radius, path);
    EXPECT_TRUE(agg::is_close(path.command(path.total_vertices() - 1)));
    return vertices(path);
}

// Sums the cross products of neighbouring points, the last joined to the first. The sign depends
// on the direction of travel, so the absolute value serves both.
double area(const std::vector<point_d>& outline) {
    double sum = 0;
    for (size_t i = 0; i < outline.size(); ++i) {
        const point_d& next = outline[(i + 1) % outline.size()];
        sum += outline[i].x * next.y - next.x * outline[i].y;
    }
    return std::abs(sum) / 2;
}

} // namespace

TEST(RoundedPolygon, CornersBecomeArcsInEitherDirection) {
    const std::vector<point_d> square{{0, 0}, {10, 0}, {10, 10}, {0, 10}};
    // A corner of radius 2 loses 4 - pi of its area, so four of them leave about 96.57 of 100.
    const double expected = 100 - (4 - std::acos(-1.0)) * 4;
    // Each of the four arcs consists of nine vertices.
    EXPECT_EQ(rounded(square, 2).size(), 4 * 9u);
    EXPECT_NEAR(area(rounded(square, 2)), expected, 0.2);
    EXPECT_NEAR(area(rounded({square.rbegin(), square.rend()}, 2)), expected, 0.2);
    // A radius of 100 is cut to half the side, 5, and the square becomes a circle of area 25 * pi.
    EXPECT_NEAR(area(rounded(square, 100)), 25 * std::acos(-1.0), 1) << "no more than a circle";
}

TEST(RoundedPolygon, EveryCornerStaysNearItsPoint) {
    const std::vector<point_d> cases[] = {
        {{0, 0}, {5, 0}, {10, 0}, {10, 10}, {0, 10}},           // a point on a straight edge
        {{0, 0}, {10, 0}, {10, 10}, {5, 5}, {0, 10}},           // a corner that points inwards
        {{0, 0}, {10, 0}, {20, 0}, {10, 0}, {10, 10}, {0, 10}}, // an edge that goes back on itself
    };
    for (const auto& points : cases) {
        const auto outline = rounded(points, 1);
        EXPECT_NEAR(area(outline), area(points), 3);
        for (const point_d& vertex : outline) {
            double nearest = 100;
            for (const point_d& point : points)
                nearest = std::min(nearest, std::hypot(vertex.x - point.x, vertex.y - point.y));
            // At a very sharp corner an arc that touches both edges would start far from the
            // point. The limit of 2.5 for a radius of 1 catches such outliers, also where an edge
            // turns back on itself.
            EXPECT_LE(nearest, 2.5) << vertex.x << ", " << vertex.y;
        }
    }
}

TEST(RoundedPolygon, NothingToRoundStaysAsItIs) {
    // Two points enclose no area and are passed on unchanged, even with a radius.
    EXPECT_EQ(rounded({{0, 0}, {10, 0}}, 5).size(), 2u);
    EXPECT_EQ(rounded({{0, 0}, {10, 0}, {0, 10}}, 0).size(), 3u);
}
