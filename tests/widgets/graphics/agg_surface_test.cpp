#include "widgets/graphics/agg_surface.h"

#include <agg_rounded_rect.h>
#include <gtest/gtest.h>

#include "support/window_test.h"

using quor::ColourRgba;
using qwx::AggSurface;

namespace {

constexpr ColourRgba red{255, 0, 0, 255};

agg::path_storage rectangle(double x1, double y1, double x2, double y2) {
    agg::path_storage path;
    path.move_to(x1, y1);
    path.line_to(x2, y1);
    path.line_to(x2, y2);
    path.line_to(x1, y2);
    path.close_polygon();
    return path;
}

ColourRgba pixel(const wxImage& image, int x, int y) {
    return {image.GetRed(x, y), image.GetGreen(x, y), image.GetBlue(x, y),
            image.HasAlpha() ? image.GetAlpha(x, y) : uint8_t(255)};
}

} // namespace

using AggSurfaceTest = WindowTest;

TEST_F(AggSurfaceTest, DrawsOnBitmapsWithAlpha) {
    wxBitmap bitmap(4, 2, 32);
    bitmap.UseAlpha();
    {
        wxAlphaPixelData data(bitmap);
        AggSurface surface;
        ASSERT_TRUE(surface.attach(data));
        surface.clear({0, 0, 0, 0});
        auto first = rectangle(0, 0, 1, 1);
        surface.fillShape(first, {200, 100, 50, 128});
        auto half = rectangle(2, 0, 2.5, 1);
        surface.fillShape(half, red);
        surface.outlineRect(0, 1, 9, 1, {0, 0, 255, 255});
    }
    const wxImage image = bitmap.ConvertToImage();
    EXPECT_NEAR(pixel(image, 0, 0).red, 200, 1) << "a faint colour isn't darkened";
    EXPECT_EQ(pixel(image, 0, 0).alpha, 128);
    EXPECT_EQ(pixel(image, 1, 0).alpha, 0);
    EXPECT_EQ(pixel(image, 2, 0).red, 255);
    EXPECT_NEAR(pixel(image, 2, 0).alpha, 128, 1);
    EXPECT_EQ(pixel(image, 3, 1), (ColourRgba{0, 0, 255, 255}));
}

TEST_F(AggSurfaceTest, TakesOnlyPixelsThatAreThere) {
    wxBitmap opaque(4, 4, 24);
    wxImage noImage;
    AggSurface surface;
    EXPECT_FALSE(surface.attach(wxAlphaPixelData(opaque)));
    EXPECT_FALSE(surface.attach(noImage));
    surface.clear(red);
    auto shape = rectangle(0, 0, 5, 5);
    surface.fillShape(shape, red);

    wxNativePixelData data(opaque);
    EXPECT_TRUE(surface.attach(data));
}

TEST(AggSurfacePixels, CoverageIsWholeOnlyWithoutAntialiasing) {
    for (const bool antialiased : {false, true}) {
        wxImage image(4, 1);
        AggSurface surface;
        ASSERT_TRUE(surface.attach(image));
        surface.setAntialiased(antialiased);
        auto shape = rectangle(0.25, 0, 2.75, 1);
        surface.fillShape(shape, red);
        EXPECT_EQ(pixel(image, 1, 0), red);
        const int edge = pixel(image, 0, 0).red;
        EXPECT_EQ(edge > 0 && edge < 255, antialiased) << edge;
        EXPECT_EQ(pixel(image, 3, 0).red, 0);
    }
}

TEST(AggSurfacePixels, GradientsGoOnBeforeAndAfterTheirColours) {
    const ColourRgba table[] = {{10, 0, 0, 255}, {20, 0, 0, 255}, {30, 0, 0, 255}, {40, 0, 0, 255}};
    const struct {
        double start, end;
        std::vector<int> reds;
    } cases[] = {
        {2, 6, {10, 10, 10, 20, 30, 40, 40, 40}},
        {4, 4, {10, 10, 10, 10, 40, 40, 40, 40}},
    };
    for (const auto& each : cases) {
        wxImage image(8, 8);
        AggSurface surface;
        ASSERT_TRUE(surface.attach(image));
        auto top = rectangle(0, 0, 8, 1);
        surface.rasterizer().add_path(top);
        surface.fillGradientX(table, each.start, each.end);
        surface.rasterizer().reset();
        auto left = rectangle(0, 0, 1, 8);
        surface.rasterizer().add_path(left);
        surface.fillGradientY(table, each.start, each.end);
        for (int i = 0; i < 8; ++i) {
            EXPECT_EQ(pixel(image, i, 0).red, i ? each.reds[i] : 10) << i;
            EXPECT_EQ(pixel(image, 0, i).red, each.reds[i]) << i;
        }
    }
}

TEST(AggSurfacePixels, ImagesAreMixedByTheirOpacity) {
    wxImage source(2, 1);
    source.InitAlpha();
    source.SetRGB(0, 0, 200, 100, 0);
    source.SetRGB(1, 0, 0, 0, 0);
    source.SetAlpha(0, 0, 255);
    source.SetAlpha(1, 0, 0);

    wxImage image(4, 1);
    image.SetRGB(wxRect(0, 0, 4, 1), 255, 255, 255);
    AggSurface surface;
    ASSERT_TRUE(surface.attach(image));
    auto all = rectangle(0, 0, 4, 1);
    surface.rasterizer().add_path(all);
    surface.fillImage(source, agg::trans_affine_scaling(2, 1));
    EXPECT_EQ(pixel(image, 0, 0), (ColourRgba{200, 100, 0, 255})) << "the first pixel as it is";
    EXPECT_EQ(pixel(image, 3, 0), (ColourRgba{255, 255, 255, 255})) << "the transparent one leaves no trace";
    const ColourRgba between = pixel(image, 1, 0); // has three quarters of the first pixel's opacity
    EXPECT_NEAR(between.red, 200 + 55 / 4, 2);
    EXPECT_NEAR(between.blue, 255 / 4, 2);
}
