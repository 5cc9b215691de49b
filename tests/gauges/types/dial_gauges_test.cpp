/*
 * Checks round tachos, needles and arcs on two levels. The arithmetic of angles, ticks and bounds
 * is tested on RoundTachoDial and NeedleGeometry alone, by setting their fields. The rest edits
 * gauges on a page through their property rows or the selection, then compares sizes, undo steps
 * and the pixels of the drawn page.
 */
#include <numbers>

#include "gauges/gauge_selection.h"
#include "gauges/types/needle_gauge.h"
#include "gauges/types/reference_pictures.h"
#include "gauges/types/round_tacho_gauge.h"
#include "setup/store/setup_item_adaptor.h"

namespace {

constexpr quor::ColourRgba dialRed{255, 0, 0};

double degreesOf(double radians) {
    return radians * 180 / std::numbers::pi;
}

class RoundTachos : public testing::Test, protected DrawnSetup {
  protected:
    const std::shared_ptr<Gauge> tacho = addGauge(GAUGE_ROUND_TACHO, {100, 50, 200, 200});
    // Built from the item of the tacho, which therefore has to be declared first.
    RoundTachoDial dial{tacho->item().get()};
    FontManager& fonts = FontManager::of(*setup);
};

class Needles : public testing::Test, protected DrawnSetup {
  protected:
    const std::shared_ptr<NeedleGauge> needle = addGauge<NeedleGauge>(GAUGE_RTACHO_BMP, {100, 100, 100, 60});
};

} // namespace

TEST_F(RoundTachos, PointAtTheNearestTickButNotBeyondTheEnds) {
    // The scale runs from 0 to 10 over 270 degrees, so a unit takes 27 degrees from 315 on. With
    // ticks at 0, 3, 6 and 9, the value 9.9 goes back to 9, but 10 and more show the end itself,
    // though no tick is there. NAN rests at the start.
    dial.tickInterval = 3;
    const std::pair<double, double> cases[] = {{0, 0},   {1.49, 0}, {1.5, 3}, {9.9, 9},
                                               {10, 10}, {99, 10},  {NAN, 0}};
    for (const auto& [value, shown] : cases)
        EXPECT_NEAR(degreesOf(dial.needleAngle(value)), 315 + 27 * shown, 1e-9) << value;
    dial.isSmooth = true;
    dial.angleOffset = 10;
    // The offset turns the needle but not the scale: the value 1 lies at 342 degrees, and the
    // needle for it stands at 352.
    EXPECT_NEAR(degreesOf(dial.needleAngle(1)), 315 + 27 + 10, 1e-9);
    EXPECT_NEAR(degreesOf(dial.valueToAngle(1)), 315 + 27, 1e-9);
    // An end below the start leaves no range to divide by, so the angle stays at the start instead
    // of running backwards.
    dial.endValue = -5;
    EXPECT_NEAR(degreesOf(dial.valueToAngle(-1)), 315, 1e-9);
}

TEST_F(RoundTachos, HaveNoTicksWhereThereWouldBeTooMany) {
    // On a scale of 10, an interval of 0.002 still gives its 5000 ticks, while 0.00001 would give
    // a million and gets none. Zero and negative intervals must not reach the division as a count
    // either.
    for (const auto& [interval, count] :
         {std::pair{1.0, 10}, {0.1, 100}, {0.002, 5000}, {0.00001, 0}, {0, 0}, {-1, 0}}) {
        dial.tickInterval = interval;
        EXPECT_EQ(dial.tickCount(), count) << interval;
    }
}

TEST_F(RoundTachos, StayAlikeAndApartWhenTheyAreResizedTogether) {
    using enum GaugeEdge;
    tacho->setRect({100, 50, 100, 100});
    const auto other = addGauge(GAUGE_ROUND_TACHO, {200, 50, 100, 100});
    GaugeSelection& selection = model.gaugeSelection();
    selection.selectOnly({tacho, other});
    selection.drag().snapsToGrid = false;
    // The selection grows from 200x100 to 240x150, by 1.2 across and 1.5 down. Square gauges can't
    // follow both, so the smaller factor decides: 100 becomes 120. With 1.5 they would overlap.
    selection.beginDrag().resizeTo({60, 0, 240, 150}, Left | Top);
    EXPECT_EQ(tacho->size(), wxSize(120, 120));
    EXPECT_EQ(other->size(), wxSize(120, 120));
    EXPECT_FALSE(tacho->boundingRect().Intersects(other->boundingRect()));
}

TEST_F(RoundTachos, StaySquareWithANeedleThatFits) {
    assign(*tacho, "fillColour", dialRed);
    set(*tacho, {{"Needle/startAngle", "400"}});
    EXPECT_EQ(textOf(*tacho, "Needle/startAngle"), "360");
    set(*tacho, {{"Needle/startAngle", "0"}});
    const wxRect inked = boundsOfColour(picture(), dialRed);
    // The needle points down at 0 degrees and stretches the red bounds, so just the top 19 rows
    // are compared. They hold the hub around the centre at 200,150.
    EXPECT_EQ(wxRect(inked.GetPosition(), wxSize(inked.width, 19)), wxRect(191, 141, 19, 19)) << "the hub";
    EXPECT_NEAR(inked.GetBottom(), 50 + 190, 10);

    // The height follows the width within the same undo step; otherwise one undo would leave a
    // tacho that isn't square.
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { set(*tacho, {{"width", "59"}}); }));
    EXPECT_EQ(tacho->size(), wxSize(59, 59));
    // The cut-out holds the lowest 24 rows of the gauge, below the hub. The needle is a single
    // column there, in the middle of 59 pixels, and ends 10 rows above the lower edge.
    EXPECT_EQ(boundsOfColour(picture().GetSubImage({100, 50 + 35, 59, 24}), dialRed), wxRect(29, 0, 1, 14));
}

TEST_F(RoundTachos, StayInPlaceWhenPulledBeyondTheDisplay) {
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { tacho->setRect({300, 0, 700, 700}); }));
    EXPECT_EQ(tacho->boundingRect(), wxRect(300, 0, 480, 480));
}

TEST_F(RoundTachos, HaveATickAtTheirEndInAnyUnits) {
    // In floating-point numbers, these quotients are a little less than 12 and 8.
    for (const auto& [end, interval, count] : {std::tuple{1.2, 0.1, 12}, {198.838781333, 24.8548476667, 8}}) {
        dial.endValue = end;
        dial.tickInterval = interval;
        EXPECT_EQ(dial.tickCount(), count);
    }
}

TEST_F(RoundTachos, AsAPictureLookLikeTheFaceOnAnyGround) {
    dial.endValue = 8000; // its label is longer than the room inside the rim
    dial.tickInterval = 1000;
    dial.lineColour = dial.textColour = {255, 255, 255};
    for (const bool isTransparent : {false, true}) {
        dial.isTransparent = isTransparent;
        const wxImage face = dial.renderRotated(fonts);
        // The face is larger than the dial, since labels may stick out. Half of the excess is the
        // margin on each side, and drawing with that origin puts the direct picture in the same
        // place.
        const int margin = (face.GetWidth() - dial.width) / 2;
        EXPECT_GT(margin, 0);
        wxImage drawn = plainImage(face.GetSize(), {20, 90, 220});
        GaugeRenderer renderer(fonts);
        renderer.attachBitmap(drawn);
        renderer.setOrigin({margin, margin});
        dial.drawFace(renderer);
        renderer.detachBitmap();
        EXPECT_LT(differenceOf(converted(face, "-background 'rgb(20,90,220)' -flatten"), drawn), 0.1);
    }
}

TEST_F(RoundTachos, AreTurnedClockwiseWithTheirLabels) {
    dial.endValue = 12000;
    dial.tickInterval = 2000;
    const wxImage upright = dial.renderRotated(fonts);
    dial.angleOffset = 90;
    const wxImage turned = dial.renderRotated(fonts);
    const std::string onBlack = "-background black -flatten";
    EXPECT_LT(differenceOf(converted(turned, onBlack), converted(upright, onBlack + " -rotate 90")), 0.7);
    const int middle = turned.GetWidth() / 2;
    EXPECT_EQ(pixelOf(turned, middle, middle), dial.backgroundColour);
    // The dial has a radius of 100 pixels, so 102 above the middle is outside and transparent,
    // while 99 is on the rim.
    EXPECT_EQ(pixelOf(turned, middle, middle - 102).alpha, 0);
    EXPECT_NEAR(pixelOf(turned, middle, middle - 99).red, dial.lineColour.red, 4);
    // A side of 0 or of the largest 16-bit number must give an invalid image, which callers can
    // test with IsOk().
    for (const int side : {0, 65535}) {
        dial.width = side;
        EXPECT_FALSE(dial.renderRotated(fonts).IsOk());
    }
}

TEST_F(RoundTachos, ATurnedFaceFollowsItsSettings) {
    set(*tacho, {{"angleDegrees", "30"}});
    const wxImage first = picture();
    assign(*tacho, "backgroundColour", dialRed);
    // This point is 40 pixels above the centre, on the face. The turned face has to be rendered
    // anew after the edit and again after the undo.
    EXPECT_EQ(pixelOf(picture(), 200, 110), dialRed);
    history.undo();
    EXPECT_TRUE(hasSamePixels(picture(), first));
}

TEST(NeedleGeometries, SweepInWholeDegreesOnRisingAndFallingScales) {
    // A sweep runs from the lower end of the scale to the value, in whole degrees: 5 of 1000 is
    // 1.6 of 320 degrees, and 21.6 becomes 22. On a falling scale the lower end lies at endAngle.
    // An end angle below the start gets a full turn, so 350 to 10 runs to 370. A scale without
    // length is swept completely.
    const struct {
        int startAngle, endAngle;
        double start, end, value, from, to;
    } cases[] = {{20, 340, 0, 1000, 0, 20, 20},     {20, 340, 0, 1000, 5, 20, 22},
                 {20, 340, 1000, 0, 1000, 340, 20}, {20, 340, 1000, 0, 500, 340, 180},
                 {20, 340, 5, 5, 6, 20, 340},       {350, 10, 0, 100, 1e9, 350, 370},
                 {20, 340, 0, 1000, NAN, 20, 20}};
    for (const auto& each : cases) {
        const auto sweep = NeedleGeometry{.startAngle = each.startAngle, .endAngle = each.endAngle}.sweepTo(
            each.value, each.start, each.end);
        // 630 / 11 is 180 / π with 22/7 for π, which the geometry uses too. With the exact π, the
        // differences would exceed the tolerance.
        EXPECT_NEAR(sweep.from * 630 / 11, each.from, 1e-6) << each.value;
        EXPECT_NEAR(sweep.to * 630 / 11, each.to, 1e-6) << each.value;
    }
    // Angles start at the bottom and run clockwise. From the centre 20,20 with a length of 20, the
    // tip at 20 degrees is at 13.2,38.8, which is cut to 13,38.
    EXPECT_EQ(NeedleGeometry().needleAt(20 * 11.0 / 630),
              (std::array<wxPoint, 3>{{{18, 19}, {13, 38}, {21, 20}}}));
    EXPECT_EQ(NeedleGeometry().hubRect(), wxRect(15, 15, 10, 10));
    EXPECT_EQ(NeedleGeometry().sweepBounds(), wxRect(0, 0, 41, 39));
    EXPECT_EQ((NeedleGeometry{.startAngle = 1, .endAngle = 0, .turn = -0.5}.sweepBounds().width), 41);
    // The bounds have to include the rightmost point at -90 degrees, 20 + 10 = 30. The two ends of
    // the arc reach just 29.8.
    EXPECT_EQ(NeedleGeometry().arcBounds(10, -100, -80).GetRight(), 30);
}

TEST_F(Needles, FitThemselvesIntoTheirGauge) {
    // Packs offset and length into x and y, so that one comparison checks both.
    const auto radii = [&] { return wxPoint(needle->geometry().offset, needle->geometry().length); };
    EXPECT_EQ(needle->geometry().centre, wxPoint(50, 30));
    EXPECT_EQ(radii(), wxPoint(0, 30));
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { set(*needle, {{"Needle/centreOffset", "40"}}); }));
    // The automatic length would be 30, half the height, but a needle must end beyond its offset.
    // So it becomes 41 within the same step.
    EXPECT_EQ(radii(), wxPoint(40, 41));
    EXPECT_EQ(needle->item()->getValueOr<int16_t>(VID_SIZE, 0), 41);

    EXPECT_FALSE(row(*needle, "Needle/centreX").isEnabled());

    set(*needle, {{"Needle/centreOffset", "10"}, {"type", "Arc"}});
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { set(*needle, {{"height", "90"}}); }));
    // Half of the height of 90 is the outer radius, and the thickness of 20 leaves 25 inside. At a
    // height of 20, the outer radius stays at 20 rather than sinking to 10.
    EXPECT_EQ(radii(), wxPoint(25, 45));
    set(*needle, {{"height", "20"}});
    EXPECT_EQ(radii(), wxPoint(0, 20));
    EXPECT_FALSE(row(*needle, "Arc/outerRadius").isEnabled());
    set(*needle, {{"Arc/autoSize", "0"}, {"Arc/thickness", "0"}});
    EXPECT_EQ(radii(), wxPoint(19, 20));
    set(*needle, {{"Arc/outerRadius", "1"}});
    EXPECT_EQ(radii().y, 2);
}

TEST_F(Needles, UndoBringsTheFormerTypeBack) {
    const wxImage first = picture();
    const std::string keys = propertyKeys(*needle);
    EXPECT_TRUE(changesNothing(*setup, [&] { needle->setGaugeType(GAUGE_VALUE); }));
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { set(*needle, {{"type", "Arc"}}); }));
    EXPECT_EQ(needle->name(), "Arc");
    EXPECT_TRUE(findProperty(*needle, "gauge/Arc/thickness"));
    EXPECT_FALSE(findProperty(*needle, "gauge/fillGradient"));
    history.undo();
    // The two types have different rows, so the undo has to rebuild the list of properties as well
    // as the picture.
    EXPECT_EQ(propertyKeys(*needle), keys);
    EXPECT_TRUE(hasSamePixels(picture(), first));
}

TEST_F(Needles, AreCheckedWhereTheyReallyDraw) {
    addChannel("Oil");
    set(*needle, {{"input", "Oil"},
                  {"top", "0"},
                  {"Needle/autoSize", "0"},
                  {"Needle/needleLength", "80"},
                  {"Needle/startAngle", "330"},
                  {"Needle/endAngle", "30"}});
    EXPECT_EQ(problemsOf(*needle), "");
    set(*needle, {{"angleDegrees", "-180"}});
    // The needle sweeps through the bottom, from 330 to 390 degrees, and reaches down from the
    // centre at row 30. Turned by 180 degrees it reaches up to row -50, above the screen, although
    // the gauge's rectangle is still inside.
    EXPECT_EQ(problemsOf(*needle), "Will draw out of bounds of the screen");
    set(*needle, {{"type", "Arc"}});
    EXPECT_EQ(problemsOf(*needle), "");
    set(*needle, {{"Arc/innerRadius", "-80"}});
    EXPECT_EQ(problemsOf(*needle), "") << "it is drawn from the centre";
}

TEST_F(Needles, ShowTheirReachOnlyWhileSelected) {
    constexpr quor::ColourRgba contrast{255, 76, 76};
    assign(*needle, "lineColour", dialRed);
    EXPECT_TRUE(boundsOfColour(picture(), contrast).IsEmpty());
    model.gaugeSelection().selectOnly({needle});
    // From the centre at 150,130, a length of 30 covers columns 120 to 180. The sweep leaves out
    // the lowest part of the circle, so the rows end at 158 instead of 160.
    EXPECT_EQ(boundsOfColour(picture(), contrast), wxRect(120, 100, 61, 59));
}

TEST_F(Needles, TakeTheSizeOfTheirPictureAndTurnIt) {
    assign(*needle, "backgroundImage", addGraphic("face.png", plainImage({80, 40}, dialRed)));
    EXPECT_EQ(needle->size(), wxSize(80, 40));
    EXPECT_EQ(boundsOfColour(picture(), dialRed), wxRect(100, 100, 80, 40));
    set(*needle, {{"angleDegrees", "90"}});
    // Turned around its middle at 140,120, the picture would cover rows 80 to 159. What is outside
    // the gauge's own rows, 100 to 139, is cut off.
    EXPECT_EQ(boundsOfColour(picture(), dialRed), wxRect(120, 100, 40, 40));
}

TEST(Arcs, GrowFromTheLowerEndOfTheirScale) {
    for (const uint16_t display : {DISPLAY_JW6, DISPLAY_JW32}) {
        DrawnSetup drawn(display);
        const auto arc = drawn.addGauge(GAUGE_ARC, {0, 0, 100, 100});
        drawn.assign(*arc, "lineColour", dialRed);
        const auto sides = [&] {
            const wxImage shown = drawn.picture();
            return std::pair(pixelOf(shown, 5, 50) == dialRed, pixelOf(shown, 95, 50) == dialRed);
        };
        EXPECT_EQ(sides(), std::pair(true, true));
        drawn.set(*arc, {{"inputPreviewValue", "500"}});
        // The arc is red on the left at half the scale. Once the scale falls from 1000 to 0, its
        // lower end is on the right, and the same value fills that side instead.
        EXPECT_EQ(sides(), std::pair(true, false));
        drawn.set(*arc, {{"startValue", "1000"}, {"endValue", "0"}});
        EXPECT_EQ(sides(), std::pair(false, true));
    }
}
