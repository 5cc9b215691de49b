/*
 * These tests draw on small images and read the pixels back. Sheet ties an image to a renderer
 * with known colours, and sketch() turns the result into text, so shapes with hard edges can be
 * compared pixel by pixel. allDrawings() supplies one list of shapes for the rules that hold for
 * all of them: no mixed colours without antialiasing, correct shifting and clipping, and no harm
 * from extreme coordinates. Smooth shapes have no exact expected pixels here, so they are measured
 * against the output of rsvg-convert.
 */
#include "gauges/gauge_renderer.h"

#include <climits>
#include <fstream>
#include <functional>
#include <numbers>

#include <gtest/gtest.h>

#include "graphics/bitmaps/image_files.h"
#include "graphics/colours/gradient_span.h"
#include "graphics/fonts/font_manager.h"
#include "graphics/fonts/font_setup.h"
#include "support/temporary_folder.h"

namespace {

using quor::ColourRgba;
using Drawing = std::function<void(GaugeRenderer&)>;

constexpr ColourRgba red{255, 0, 0};
constexpr ColourRgba green{0, 255, 0};
constexpr float pi = std::numbers::pi_v<float>;

/// A black image, with a red pen and a green brush.
struct Sheet {
    Sheet(int width, int height, bool isSmooth = false) : image(width, height) {
        // The renderer paints into this sheet's own image, so at() and sketch() see the result
        // directly.
        renderer.attachBitmap(image);
        renderer.setAntialiased(isSmooth);
        renderer.setPen(red);
        renderer.setBrush(green);
    }

    ColourRgba at(int x, int y) const {
        return {image.GetRed(x, y), image.GetGreen(x, y), image.GetBlue(x, y)};
    }
    /// Returns rows of '#' for the pen, 'o' for the brush, '.' for nothing and '?' for a mixture.
    std::string sketch() const {
        // Rows are separated by a space: an image 3 wide and 2 high, red above green, gives "###
        // ooo".
        std::string text;
        for (int y = 0; y < image.GetHeight(); ++y) {
            if (y) text += ' ';
            for (int x = 0; x < image.GetWidth(); ++x)
                text += at(x, y) == red            ? '#'
                        : at(x, y) == green        ? 'o'
                        : at(x, y) == ColourRgba() ? '.'
                                                   : '?';
        }
        return text;
    }

    // The renderer is built from the font manager, so the manager must be declared before it.
    FontManager fonts;
    wxImage image;
    GaugeRenderer renderer{fonts};
};

ColourGradient between(ColourRgba first, ColourRgba last) {
    ColourGradient gradient;
    gradient.addStop({first, 0});
    gradient.addStop({last, 1});
    return gradient;
}

// Passes the same two ends for both directions, so a test can switch isVertical and keep its
// numbers.
GradientSpan spanOver(int first, int last, bool isVertical = false) {
    return {0, 100, 0, 100, first, last, first, last, isVertical};
}

// With green at both ends, a gradient fill looks like a brush fill in the sketch, and a '?' can
// only come from an edge.
const ColourGradient allGreen = between(green, green);
const std::vector<wxPoint> triangle = {{4, 50}, {30, 3}, {57, 40}};

/// Returns a drawing for each way to paint around the given box.
std::vector<Drawing> allDrawings(wxRect box) {
    const GradientSpan span = spanOver(0, 60);
    const wxPoint corner = box.GetPosition();
    const std::vector<wxPoint> points = {corner, {box.width, box.y}, {30, box.height}};
    return {
        [=](auto& r) { r.drawRectangle(box); },
        [=](auto& r) { r.fillRectangleGradient(box, allGreen, span); },
        [=](auto& r) { r.fillRectangleTwoColour(box, green, green, GaugeRenderer::Direction::Up); },
        [=](auto& r) { r.drawRoundedRectangle(box, 12); },
        [=](auto& r) { r.fillRoundedRectangle(box, 12), r.strokeRoundedRectangle(box, 12); },
        [=](auto& r) { r.fillRoundedRectangleGradient(box, 12, allGreen, span); },
        [=](auto& r) { r.drawEllipse(box); },
        [=](auto& r) { r.fillEllipseGradient(box, allGreen, span); },
        [=](auto& r) { r.drawLine(corner, {box.width, box.height}); },
        [=](auto& r) { r.fillPolygon(points), r.drawPolygonOutline(points); },
        [=](auto& r) { r.fillPolygonGradient(points, allGreen, span); },
        [=](auto& r) { r.fillRingSector({30, 30}, box.y, box.width / 2, 1, float(box.height)); },
        [=](auto& r) { r.fillRingSectorSmooth({30, 30}, box.y, box.width / 2, 1, box.height); },
        [=](auto& r) {
            agg::path_storage path;
            path.move_to(3, 3), path.line_to(55, 20), path.line_to(20, 55);
            r.fillPathGradient(path, allGreen, span);
        },
    };
}

} // namespace

TEST(GaugeRenderers, PutSolidShapesOnTheirPixels) {
    // Filling leaves out the right and bottom edges, and the outline includes them. This square is
    // filled over columns 1 to 4 and rows 1 to 3, while its outline reaches column 5 and row 4.
    // The gradient fill also covers those edges.
    const std::vector<wxPoint> square = {{1, 1}, {5, 1}, {5, 4}, {1, 4}};
    // The notch from above must stay empty: row 1 is painted only in columns 0 and 5.
    const std::vector<wxPoint> notched = {{0, 0}, {3, 3}, {6, 0}, {6, 4}, {0, 4}};
    // An outline lies inside its box: {1, 1, 5, 3} covers columns 1 to 5, with three brush pixels
    // in the middle. A negative size means the same box from the opposite corner, so {6, 4, -5,
    // -3} fills those same pixels. A pen of width 2 puts its second pixel to the left and above,
    // so the box at 1 starts at 0. Width 0 means no outline, and a brush with alpha 0 no filling.
    // Lines include both end points, and a thick pen widens them only sideways. A radius that is
    // too large is limited.
    const std::vector<std::pair<Drawing, std::string>> cases = {
        {[](auto& r) { r.drawRectangle({1, 1, 5, 3}); }, "....... .#####. .#ooo#. .#####. ......."},
        {[](auto& r) { r.fillRectangle({6, 4, -5, -3}); }, "....... .ooooo. .ooooo. .ooooo. ......."},
        {[](auto& r) { r.drawRectangle({1, 1, 0, 3}); }, "....... ....... ....... ....... ......."},
        {[](auto& r) { r.setPen(red, 2), r.drawRectangle({1, 1, 6, 4}); },
         "####### ####### ##ooo## ####### #######"},
        {[](auto& r) { r.setPen(red, 0), r.drawRectangle({0, 0, 2, 2}); },
         "oo..... oo..... ....... ....... ......."},
        {[](auto& r) { r.setBrush({9, 9, 9, 0}), r.drawRectangle({0, 0, 3, 3}); },
         "###.... #.#.... ###.... ....... ......."},
        {[](auto& r) { r.drawEllipse({0, 0, 7, 5}); }, "..###.. ##ooo## #ooooo# ##ooo## ..###.."},
        {[](auto& r) { r.drawRoundedRectangle({0, 0, 7, 5}, 99); },
         ".#####. #ooooo# #ooooo# #ooooo# .#####."},
        {[](auto& r) { r.drawLine({0, 0}, {4, 4}); }, "#...... .#..... ..#.... ...#... ....#.."},
        {[](auto& r) { r.drawLine({5, 2}, {1, 2}); }, "....... ....... .#####. ....... ......."},
        {[](auto& r) { r.drawLine({2, 2}, {2, 2}); }, "....... ....... ..#.... ....... ......."},
        {[](auto& r) { r.setPen(red, 3), r.drawLine({2, 1}, {2, 3}); },
         "....... .###... .###... .###... ......."},
        {[&](auto& r) { r.fillPolygon(square); }, "....... .oooo.. .oooo.. .oooo.. ......."},
        {[&](auto& r) { r.drawPolygonOutline(square); }, "....... .#####. .#...#. .#...#. .#####."},
        {[&](auto& r) { r.fillPolygon(notched); }, "....... o....o. oo..oo. oooooo. ......."},
        {[&](auto& r) { r.fillPolygonGradient(square, allGreen, spanOver(0, 6)); },
         "....... .ooooo. .ooooo. .ooooo. .ooooo."},
        // If a shape is cut off at the edge of the screen, it has no rounded corners there.
        {[](auto& r) { r.fillRoundedRectangleGradient({-9, -9, 14, 13}, 2, allGreen, spanOver(0, 6)); },
         "ooooo.. ooooo.. ooooo.. oooo... ......."},
    };
    for (const auto& [draw, expected] : cases) {
        // A new sheet for each case keeps a changed pen or brush from reaching the next one.
        Sheet sheet(7, 5);
        draw(sheet.renderer);
        EXPECT_EQ(sheet.sketch(), expected);
    }
}

TEST(GaugeRenderers, MixNoColoursWithoutAntialiasing) {
    for (const Drawing& draw : allDrawings({3, 5, 55, 47})) {
        Sheet sheet(60, 60);
        draw(sheet.renderer);
        // Makes sure that something was drawn; on an empty sheet the next check would prove
        // nothing.
        EXPECT_NE(sheet.sketch().find_first_of("#o"), std::string::npos);
        EXPECT_EQ(sheet.sketch().find('?'), std::string::npos) << sheet.sketch();
    }
}

TEST(GaugeRenderers, SmoothOnlySlantedLines) {
    Sheet sheet(9, 9, true);
    sheet.renderer.drawLine({1, 1}, {7, 1});
    sheet.renderer.drawLine({1, 1}, {1, 7});
    // Two lines of 7 pixels share the corner at (1, 1), so 7 + 7 - 1 = 13. Straight lines stay
    // sharp even with antialiasing on.
    EXPECT_EQ(std::ranges::count(sheet.sketch(), '#'), 13);
    EXPECT_EQ(std::ranges::count(sheet.sketch(), '?'), 0);
    sheet.renderer.drawLine({3, 3}, {8, 6});
    EXPECT_GT(std::ranges::count(sheet.sketch(), '?'), 5);
}

TEST(GaugeRenderers, MoveByTheOriginAndKeepToTheClip) {
    std::vector<Drawing> drawings = allDrawings({3, 5, 55, 47});
    drawings.emplace_back(
        [](auto& r) { r.setFont(GaugeFont("DejaVu Sans", 40), red), r.drawText("WM", {0, 0}); });
    drawings.emplace_back([](auto& r) {
        wxImage picture(50, 50);
        picture.Clear(255);
        r.drawBitmap(picture, {2, 2});
    });
    // The clip covers columns 20 to 50 and rows 15 to 47, which cuts through the shapes.
    const wxRect clip(20, 15, 31, 33);
    const wxPoint origin(7, 4);
    for (const bool isSmooth : {false, true})
        for (size_t i = 0; i < drawings.size(); ++i) {
            // The first sheet is the reference without shift or clip, the second has both, and the
            // third has a clip without any height.
            Sheet whole(70, 70, isSmooth), part(70, 70, isSmooth), none(70, 70, isSmooth);
            drawings[i](whole.renderer);
            part.renderer.setOrigin(origin);
            part.renderer.setClip(clip);
            drawings[i](part.renderer);
            int wrong = 0;
            for (int y = 0; y < 70; ++y)
                for (int x = 0; x < 70; ++x) {
                    // The origin moves the drawing but not the clip. Pixel (20, 15) of the clipped
                    // sheet must therefore equal pixel (13, 11) of the reference, and outside the
                    // clip the image stays black.
                    const ColourRgba expected =
                        clip.Contains(x, y) ? whole.at(x - origin.x, y - origin.y) : ColourRgba();
                    // AGG rounds colours where the clip cuts an edge.
                    wrong += std::abs(part.at(x, y).red - expected.red) > 4 ||
                             std::abs(part.at(x, y).green - expected.green) > 4;
                }
            EXPECT_EQ(wrong, 0) << i << (isSmooth ? " smooth" : " solid");

            // An empty clip means that nothing is painted. It mustn't be taken for no clip at all.
            none.renderer.setClip({20, 15, 30, 0});
            drawings[i](none.renderer);
            EXPECT_EQ(none.sketch().find_first_not_of(". "), std::string::npos) << i;
        }
}

// The boxes have corners and sizes at the limits of int, where adding a width to a position would
// overflow, and also sizes of 0 and 1. The test asks only that drawing ends normally and that
// nothing is painted once the image is detached.
TEST(GaugeRenderers, SurviveAnyCoordinatesAndNoImage) {
    for (const bool isSmooth : {false, true})
        for (const wxRect box :
             {wxRect(INT_MIN, INT_MIN, INT_MAX, INT_MAX), wxRect(INT_MAX, 5, INT_MIN, INT_MIN),
              wxRect(-30000, -30000, 60000, 60000), wxRect(5, 5, 0, 0), wxRect(5, 5, 1, 1)})
            for (const Drawing& draw : allDrawings(box)) {
                Sheet sheet(20, 20, isSmooth);
                sheet.renderer.setOrigin({9, -9});
                sheet.renderer.setPen(red, 3);
                draw(sheet.renderer);
                // After this the renderer has no image. Setting the clip and the brush must still
                // work, and the red brush would make any further painting of a filled shape
                // visible.
                const std::string before = sheet.sketch();
                sheet.renderer.detachBitmap();
                sheet.renderer.setClip({0, 0, 20, 20});
                sheet.renderer.setBrush(red);
                draw(sheet.renderer);
                ASSERT_EQ(sheet.sketch(), before);
            }
}

TEST(GaugeRenderers, PaintOnlyTheirAreaOfTheirOwnImage) {
    Sheet sheet(5, 3);
    // Copies of a wxImage share their pixels until one is changed. The renderer must give its
    // image pixels of its own before it writes, or this copy would change too.
    const wxImage copy = sheet.image;
    // The area reaches below the image and is cut to columns 1 to 3 and rows 1 to 2.
    sheet.renderer.attachBitmap(sheet.image, {1, 1, 3, 9});
    sheet.renderer.setClip({2, 0, 9, 2});
    // Clearing uses the brush and fills the whole area, regardless of the clip. The red rectangle
    // keeps to both, so only columns 2 and 3 of row 1 turn red.
    sheet.renderer.clear();
    sheet.renderer.setBrush(red);
    sheet.renderer.fillRectangle({0, 0, 9, 9});
    EXPECT_EQ(sheet.sketch(), "..... .o##. .ooo.");
    EXPECT_EQ(copy.GetGreen(1, 1), 0);
    // The size is that of the whole image, not of the area.
    EXPECT_EQ(sheet.renderer.screenWidth(), 5);

    sheet.renderer.detachBitmap();
    // Asking for the size without an image is an error, whereas an attached image without pixels
    // has the size 0.
    EXPECT_THROW(sheet.renderer.screenWidth(), std::runtime_error);
    wxImage invalid;
    sheet.renderer.attachBitmap(invalid);
    EXPECT_EQ(sheet.renderer.screenHeight(), 0);
}

TEST(GaugeRenderers, LayGradientsOverThePixelsOfTheImage) {
    const ColourGradient gradient = between(red, green);
    for (const bool isSmooth : {false, true})
        for (const bool isVertical : {false, true}) {
            const GradientSpan span = spanOver(15, 35, isVertical);
            Sheet sheet(50, 50, isSmooth);
            // The origin moves the shape to 5, but the gradient stays tied to the pixels of the
            // image: pixel 20 must have the colour that the span gives for 20, not for 15.
            sheet.renderer.setOrigin({5, 5});
            sheet.renderer.fillRoundedRectangleGradient({0, 0, 40, 40}, 3, gradient, span);
            // Reads along the middle of the shape, which covers pixels 5 to 44, and leaves out its
            // outermost pixels.
            for (int pixel = 7; pixel < 44; ++pixel)
                ASSERT_EQ(isVertical ? sheet.at(25, pixel) : sheet.at(pixel, 25),
                          span.colourAt(gradient, pixel))
                    << pixel;
            // This span has no length, so a plain division by it would fail. The first colour is
            // expected, even at pixel 30, which lies beyond both ends.
            sheet.renderer.fillEllipseGradient({20, 20}, {9, 9}, gradient, spanOver(20, 20, isVertical));
            EXPECT_EQ(sheet.at(30, 30), red);
        }

    using enum GaugeRenderer::Direction;
    // The direction says where the second colour lies: with Up, the first one is at the bottom.
    // Three columns have a middle one that mixes the two colours, while two rows have none.
    for (const auto& [direction, expected] : {std::pair(Right, "#?o #?o"), std::pair(Left, "o?# o?#"),
                                              std::pair(Up, "ooo ###"), std::pair(Down, "### ooo")}) {
        Sheet sheet(3, 2);
        sheet.renderer.fillRectangleTwoColour({0, 0, 3, 2}, red, green, direction);
        EXPECT_EQ(sheet.sketch(), expected);
    }
}

TEST(GaugeRenderers, FillRingSectorsBetweenAnyTwoAngles) {
    // The pairs include a reversed one {5, 1}, one across the full turn {5, 8}, a negative start,
    // more than a full turn {3, 40} and an empty sector {2, 2}.
    const std::vector<std::pair<float, float>> sectors = {
        {0, pi / 2}, {0.3f, 1.2f}, {1, 5},     {5, 1},      {pi / 2, pi}, {0, 2 * pi}, {5, 8},
        {0.001f, 3}, {1.2f, 6.6f}, {-2, 0.5f}, {2, 1.575f}, {3, 40},      {2, 2},      {pi, 1.5f * pi}};
    for (const auto& [from, to] : sectors)
        for (const bool isSmooth : {false, true}) {
            // The sector covers the angles from the smaller to the larger number, whichever comes
            // first: {5, 1} starts at 1 and sweeps 4. The smooth function is given the two in
            // rising order.
            const float low = std::min(from, to), sweep = std::abs(to - from);
            Sheet sheet(90, 90, isSmooth);
            if (isSmooth)
                sheet.renderer.fillRingSectorSmooth({45, 45}, 20, 40, low, low + sweep);
            else
                sheet.renderer.fillRingSector({45, 45}, 20, 40, from, to);
            for (float angle = 0.01f; angle < 2 * pi; angle += 0.05f) {
                const auto isPainted = [&](float radius) {
                    // Angle 0 points down, and growing angles go clockwise: a quarter turn points
                    // to the left.
                    return sheet.at(45 - int(std::lround(radius * std::sin(angle))),
                                    45 + int(std::lround(radius * std::cos(angle)))) != ColourRgba();
                };
                // Gives the distance from the start of the sector within one turn; adding 4 * pi
                // keeps the dividend positive. For {5, 8} and angle 1 it is 1 - 5 + 12.57 = 8.57,
                // less one turn 2.28. That is below the sweep of 3, so the pixel must be painted.
                const float along = std::fmod(angle - low + 4 * pi, 2 * pi);
                // Close to either end, rounding to whole pixels decides what is painted, so those
                // angles aren't checked.
                if (std::min({along, 2 * pi - along, std::abs(along - sweep)}) > 0.1f)
                    ASSERT_EQ(isPainted(30), along < sweep) << from << " to " << to << " at " << angle;
                // The ring lies between the radii 20 and 40, and three pixels inside or outside of
                // it nothing may be painted.
                ASSERT_FALSE(isPainted(17) || isPainted(43));
            }
        }
}

TEST(GaugeRenderers, DrawPicturesThroughAlphaAndMask) {
    wxImage picture(4, 1);
    picture.SetRGB(wxRect(0, 0, 4, 1), 255, 0, 0);
    picture.SetRGB(3, 0, 1, 2, 3);
    // Comes before the mask is set, because InitAlpha() turns an existing mask into alpha and
    // removes it. The picture then has both: a solid, a half transparent, a fully transparent and
    // a masked pixel.
    picture.InitAlpha();
    picture.SetAlpha(1, 0, 128);
    picture.SetAlpha(2, 0, 0);
    picture.SetMaskColour(1, 2, 3);
    Sheet sheet(5, 2);
    sheet.renderer.clear();
    sheet.renderer.drawBitmap(picture, {1, 0});
    // The first pixel falls off the left edge, so the row starts with the half transparent one.
    sheet.renderer.drawBitmap(picture, {-1, 1});
    sheet.renderer.drawBitmap(wxImage(), {0, 0});
    EXPECT_EQ(sheet.sketch(), "o#?oo ?oooo");
}

TEST(GaugeRenderers, DrawTextAsTheFontAndTheSetupSay) {
    FontSetup open;
    GaugeFont font = open.embedded("DejaVu Sans", 20);
    GaugeRenderer renderer(FontManager::of(*open.setup));
    EXPECT_EQ(renderer.isAntialiased(), open.setup->getDisplayType().antiAliasingOptions.canBeAvailable());
    // Uses a new canvas for each text, while the renderer stays the same. Changes to the font or
    // to the renderer's defaults between two calls thus show in the next picture.
    const auto draw = [&](const agg::trans_affine& transform = {}) {
        auto canvas = std::make_unique<TextCanvas>();
        renderer.attachBitmap(canvas->image);
        renderer.setFont(font, TextCanvas::white);
        renderer.drawText("Oil 98", {100, 20}, transform);
        return canvas;
    };
    const wxRect plain = draw()->inked();
    EXPECT_NEAR(plain.width, renderer.measureText("Oil 98").x, 4);
    EXPECT_TRUE(draw()->hasGrey());
    // Mirrors the text at its own position, x = 100, so its ink must lie to the left of that.
    EXPECT_LT(draw(agg::trans_affine_scaling(-1, 1))->inked().GetRight(), 101);

    font.offsetX = 3;
    font.offsetY = -2;
    EXPECT_EQ(draw()->inked().GetPosition(), plain.GetPosition() + wxPoint(3, -2));
    renderer.setFontsAntialiasedByDefault(false);
    EXPECT_FALSE(draw()->hasGrey());
    font.name = "Gone";
    // A font that can't be found leaves the text out; no other font takes its place.
    EXPECT_TRUE(draw()->inked().IsEmpty());
}

TEST(GaugeRenderers, DrawSmoothShapesAsLibrsvgDoes) {
    const std::string pen = " stroke='#f00' stroke-width='3' ", brush = " fill='#0f0' ",
                      hollow = " fill='none' ";
    // SVG coordinates lie between pixels, so the centre of pixel (5, 8) is at (5.5, 8.5). That is
    // where the halves in these elements come from.
    const std::string rounded = "<rect x='5.5' y='8.5' width='48' height='40' rx='12'";
    // The radius of 500 is limited to half the shorter side, 40 / 2 = 20. The ring sector between
    // the radii 15 and 25 corresponds to an arc of radius 20 with a stroke of 10, from the bottom
    // clockwise to the right.
    const std::vector<std::pair<Drawing, std::string>> cases = {
        {[](auto& r) { r.fillRoundedRectangle({5, 8, 48, 40}, 12); }, rounded + brush},
        {[](auto& r) { r.strokeRoundedRectangle({5, 8, 48, 40}, 12); }, rounded + pen + hollow},
        {[](auto& r) { r.drawRoundedRectangle({5, 8, 49, 41}, 500); },
         "<rect x='5' y='8' width='48' height='40' rx='20'" + pen + brush},
        {[](auto& r) { r.drawEllipse({5, 8, 48, 40}); },
         "<ellipse cx='29.5' cy='28.5' rx='24' ry='20'" + pen + brush},
        {[](auto& r) { r.drawLine({5, 8}, {50, 31}); }, "<line x1='5.5' y1='8.5' x2='50.5' y2='31.5'" + pen},
        {[](auto& r) { r.fillPolygon(triangle), r.drawPolygonOutline(triangle); },
         "<polygon points='4.5,50.5 30.5,3.5 57.5,40.5'" + pen + brush},
        {[](auto& r) { r.fillRingSectorSmooth({30, 30}, 15, 25, 0, 1.5 * pi); },
         "<path d='M30,50 A20,20 0 1 1 50,30' stroke='#0f0' stroke-width='10'" + hollow},
    };
    const TemporaryFolder folder;
    const std::string file = (folder.path / "shape.svg").string();
    for (const auto& [draw, element] : cases) {
        // The stream is a temporary, so the file is written and closed at the end of this
        // statement, before the converter reads it.
        std::ofstream(file) << "<svg xmlns='http://www.w3.org/2000/svg' width='60' height='60'>" << element
                            << "/></svg>";
        // The black background matches that of a new sheet.
        const wxImage reference = decodeImage(printedBy("rsvg-convert -b black " + file));
        Sheet sheet(60, 60, true);
        sheet.renderer.setPen(red, 3);
        draw(sheet.renderer);
        // Two limits work together over the 3 * 60 * 60 = 10800 colour values. Edge pixels may
        // differ somewhat because of rounding, but by less than 64, and the small average rules
        // out a shape that is slightly displaced as a whole.
        int largest = 0;
        double sum = 0;
        for (int i = 0; i < 3 * 60 * 60; ++i) {
            const int difference = std::abs(sheet.image.GetData()[i] - reference.GetData()[i]);
            largest = std::max(largest, difference);
            sum += difference;
        }
        EXPECT_LT(largest, 64) << element;
        EXPECT_LT(sum / (3 * 60 * 60), 1) << element;
        std::printf("differs by at most %d, on average by %.2f\n", largest, sum / (3 * 60 * 60));
    }
}
