/*
 * Checks bar gauges at two levels. The plain tests compute geometry from a LinearBar,
 * BarTachoLayout or BarScale without any setup, so their expected pixels follow directly from the
 * scale and size given. The fixture tests edit real gauges through their property rows, then look
 * at the stored item, the number of undo steps, the refusal text or the colours in a drawn
 * picture. Many expectations build on the edits before them in the same test, so the order of the
 * steps matters.
 */
#include <gmock/gmock.h>

#include "gauges/types/bar_gauge_painter.h"
#include "gauges/types/bar_tacho_gauge.h"
#include "gauges/types/bar_tacho_layout.h"
#include "gauges/types/drawn_setup.h"
#include "gauges/types/linear_bar_gauge.h"
#include "setup/model/item_references.h"
#include "widgets/properties/property_clipboard.h"

using namespace std::chrono_literals;

namespace {

// Gives a test a page with one bar of 20 x 100 pixels at (10, 10), whose frame leaves 18 x 98
// pixels inside from (11, 11).
class BarGauges : public testing::Test, protected DrawnSetup {
  protected:
    // Turns a scale into an array, which the checks can compare and print.
    static std::array<double, 3> numbersOf(const BarScale& scale) {
        return {scale.start, scale.end, scale.segmentSize};
    }

    const std::shared_ptr<LinearBarGauge> bar = addGauge<LinearBarGauge>(GAUGE_VS_BAR, {10, 10, 20, 100});
    const quor::ColourRgba fill = page.look.fill;
};

/// Returns a bar from 0 to 10 over 100 pixels. The letters stand for Vertical, flip X, flip Y, Centre,
/// Smooth, Rounded, single Line, Triangular and sQuare.
LinearBar barOf(std::string_view letters, double value = 0) {
    // The order of the letters doesn't matter, and a missing letter leaves its option off.
    const auto has = [letters](char letter) { return letters.find(letter) != letters.npos; };
    return {.bounds = has('V') ? wxRect(0, 0, 20, 100) : wxRect(0, 0, 100, 20),
            .value = value,
            .isVertical = has('V'),
            .isTriangular = has('T'),
            .isSquare = has('R') || has('Q'),
            .fillsFromCentre = has('C'),
            .isSingleLine = has('L'),
            .isSmooth = has('S'),
            .flipX = has('X'),
            .flipY = has('Y'),
            .cornerRadius = has('R') ? 5 : 0};
}

} // namespace

TEST(LinearBars, FillTheSpanOfTheirValue) {
    const struct {
        const char* letters;
        double value;
        // Pixels along the length of the bar. Without S the fill ends at whole segments: 3.7 gives
        // 3 segments or 30 pixels, which is 70 to 100 on a vertical bar, as it grows from the
        // bottom. With S it gives 37 pixels, so 63 to 100. Values past the end aren't cut off
        // here, as 12 gives 120, but huge ones stop at the limits of 16-bit coordinates.
        int from, to;
    } cases[] = {
        {"V", 3.7, 70, 100}, {"VS", 3.7, 63, 100},    {"VR", 3.7, 63, 100},  {"VTR", 3.7, 70, 100},
        {"VY", 3.7, 0, 30},  {"VX", 3.7, 70, 100},    {"", 3.7, 0, 30},      {"X", 3.7, 70, 100},
        {"Y", 3.7, 0, 30},   {"S", 3.75, 0, 37},      {"XS", 3.75, 62, 100}, {"", 0, 0, 0},
        {"", 12, 0, 120},    {"C", 7, 50, 70},        {"C", 2, 30, 50},      {"C", 4.5, 0, 0},
        {"C", 5, 50, 50},    {"C", 0, 0, 50},         {"CS", 2.25, 22, 50},  {"CS", 7.25, 50, 73},
        {"VC", 7, 30, 50},   {"VC", 2, 50, 70},       {"CR", 7.5, 50, 70},   {"CS", -1e300, -32768, 50},
        {"L", 3.7, 35, 39},  {"LX", 3.7, 35, 39},     {"VL", 3.7, 61, 65},   {"VLY", 3.7, 61, 65},
        {"L", -2, 18, 22},   {"", INFINITY, 0, 32767}};
    for (const auto& [letters, value, from, to] : cases) {
        const LinearBar bar = barOf(letters, value);
        // A single line is 4 pixels long, centred on the value (37 gives 35 to 39), and sticks out
        // 3 pixels on both sides of the bar.
        const int overhang = bar.isSingleLine ? 3 : 0;
        EXPECT_EQ(bar.filledPart(), bar.isVertical ? wxRect(-overhang, from, 20 + 2 * overhang, to - from)
                                                   : wxRect(from, -overhang, to - from, 20 + 2 * overhang))
            << letters << ' ' << value;
    }
}

TEST(LinearBars, HaveTheOutlineAndTheSeparatorsOfTheirKind) {
    const struct {
        const char* letters;
        std::vector<wxPoint> outline;
        // The third separator lies at 3 of 10 segments: x = 30 on a horizontal bar, y = 70 on a
        // vertical one. Flipping mirrors it to 69 or 29, as the last pixel is 99. On a triangular
        // bar it is shorter.
        wxPoint from, to; // of the third separator
    } cases[] = {{"VT", {{0, 99}, {0, 0}, {19, 0}}, {5, 70}, {0, 70}},
                 {"VTXY", {{19, 0}, {19, 99}, {0, 99}}, {14, 29}, {19, 29}},
                 {"T", {{0, 19}, {99, 19}, {99, 0}}, {30, 19}, {30, 15}},
                 {"TXY", {{99, 0}, {0, 0}, {0, 19}}, {69, 1}, {69, 5}},
                 {"V", {{0, 99}, {0, 0}, {19, 0}, {19, 95}, {10, 99}, {0, 99}}, {19, 70}, {0, 70}},
                 {"", {{0, 19}, {99, 19}, {99, 0}, {5, 0}, {0, 10}, {0, 19}}, {30, 19}, {30, 0}},
                 {"Q", {{0, 19}, {99, 19}, {99, 0}, {0, 0}}, {30, 19}, {30, 0}},
                 {"VC", {{0, 99}, {0, 0}, {19, 0}, {19, 99}}, {19, 70}, {0, 70}},
                 {"R", {}, {30, 19}, {30, 0}}};
    // The rounded bar expects an empty outline, but has its separators like the others.
    for (const auto& each : cases) {
        const LinearBar bar = barOf(each.letters);
        EXPECT_TRUE(bar.outline() == each.outline) << each.letters;
        // Ten segments have nine boundaries between them.
        ASSERT_EQ(bar.separators().size(), 9u);
        EXPECT_TRUE(bar.separators()[2].from == each.from && bar.separators()[2].to == each.to)
            << each.letters;
    }
}

TEST_F(BarGauges, KeepTheirEndsApartAndFitTheSegmentsInOneStep) {
    const struct {
        const char *key, *text;
        // The edits run one after another on the same bar, so each scale starts from the previous
        // one. The moved end pushes the other away: a start of 100000 makes the end 100001.
        // Changing an end also refits the segments between a 5000th and a half of the range:
        // 100000 / 5000 = 20, and 160 / 2 = 80.
        std::array<double, 3> scale;
    } edits[] = {{"endValue", "100000", {0, 100000, 20}},  {"startValue", "100000", {100000, 100001, 0.5}},
                 {"endValue", "1", {0, 1, 0.5}},           {"segmentSize", "0.0002", {0, 1, 0.0002}},
                 {"endValue", "169", {0, 169, 169 / 5e3}}, {"segmentSize", "100", {0, 169, 100}},
                 {"endValue", "160", {0, 160, 80}}};
    for (const auto& each : edits) {
        EXPECT_TRUE(isOneUndoStep(*setup, [&] { set(*bar, {{each.key, each.text}}); })) << each.text;
        EXPECT_EQ(numbersOf(bar->scale()), each.scale);
    }
    EXPECT_EQ(refusal, "");
    // A refused value must leave the setup as it was, not merely show a message.
    EXPECT_TRUE(changesNothing(*setup, [&] { set(*bar, {{"segmentSize", "0"}}); }));
    EXPECT_EQ(refusal, "The graticule size must be greater than zero.");
    // The range is still 160, so the smallest size is 160 / 5000 = 0.032.
    EXPECT_TRUE(changesNothing(*setup, [&] { set(*bar, {{"segmentSize", "0.01"}}); }));
    EXPECT_EQ(refusal, "The graticule size is too small.");
}

TEST_F(BarGauges, FlagsTouchOnlyWhatTheyExclude) {
    bar->setFillFromCentre(true);
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { bar->setSingleLineMode(true); }));
    // The default of true makes this fail if the value is missing, so the flag must be stored as
    // false.
    EXPECT_FALSE(bar->item()->getBool(VID_BOOL, true));
    // Switching off a flag that is already off must not count as choosing the other mode.
    EXPECT_TRUE(changesNothing(*setup, [&] { bar->setFillFromCentre(false); }));
    bar->setFillFromCentre(true);
    EXPECT_FALSE(bar->item()->getBool(VID_GAUGE_NO_FILL, true));

    {
        const SetupUndoScope step(*setup, "Bits");
        // Sets a bit that neither flip uses, 0x40, beside the 0x01 of flip X. Setting flip Y adds
        // 0x02 and clearing flip X removes 0x01, so 0x42 remains and the foreign bit survives.
        bar->item()->insertValueT<uint8_t>(VID_INVERT, 0x41);
    }
    bar->setFlipY(true);
    bar->setFlipX(false);
    EXPECT_EQ(bar->item()->getInteger(VID_INVERT), 0x42u);
}

TEST_F(BarGauges, HaveTheRowsOfTheirKindAndDisplay) {
    // A second setup for another display, beside the one of the fixture, since the rows depend on
    // the display as well as on the type.
    DrawnSetup old(DISPLAY_JW24);
    EXPECT_TRUE(
        propertyKeys(*old.addGauge(GAUGE_VT_BAR))
            .ends_with("height lineColour backgroundColour fillColour startValue endValue segmentSize "
                       "inputPreviewValue separatorsBetweenBars"));
    EXPECT_THAT(
        propertyKeys(*addGauge(GAUGE_HS_BAR)),
        testing::HasSubstr("bgGradient transparentBackground fillColour fillGradient startValue endValue "
                           "segmentSize enableAA inputPreviewValue cornerRadius "
                           "fillBarFromCenter singleLineMode separatorsBetweenBars squareMode "
                           "smoothPosition flipX flipY colourSourceInput"));
}

TEST_F(BarGauges, AGradientReplacesTheFillUnlessAChannelGivesTheColour) {
    // The corner radius can be edited only once square mode is on, which the next edit does.
    EXPECT_FALSE(row(*bar, "cornerRadius").isEnabled());
    set(*bar, {{"inputPreviewValue", "3.7"}, {"separatorsBetweenBars", "0"}, {"squareMode", "1"}});
    EXPECT_TRUE(row(*bar, "cornerRadius").isEnabled());
    // The fill takes 29 rows, three tenths of the 98 inside, rounded down, and ends at the bottom
    // row 108. The background has the other 69.
    EXPECT_EQ(boundsOfColour(picture(), fill), wxRect(11, 80, 18, 29));
    EXPECT_EQ(boundsOfColour(picture(), page.look.background), wxRect(11, 11, 18, 69));

    ColourGradient grey;
    grey.setStyle(ColourGradient::Style::Monochrome);
    // Spreads the gradient over the whole bar instead of the filled part. Row 85 is about a
    // quarter of the way up, hence a grey near 255 / 4 = 64.
    grey.useGaugeRange = true;
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { assign(*bar, "fillGradient", grey); }));
    EXPECT_FALSE(row(*bar, "fillColour").isEnabled());
    EXPECT_NEAR(picture().GetRed(20, 85), 64, 3);

    // The gradient is still set here, so a plain blue fill shows that the colour channel takes
    // precedence.
    bar->setInput(RID_COLOUR_SOURCE, &addChannel("Tint"));
    set(*bar, {{"colourSourcePreview", "255"}});
    EXPECT_EQ(boundsOfColour(picture(), {0, 0, 255}), wxRect(11, 80, 18, 29));

    // Assigning a default gradient removes the stored item instead of writing an empty one.
    assign(*bar, "fillGradient", ColourGradient());
    EXPECT_EQ(bar->item()->itemCount(TID_COLOUR_GRADIENT), 0u);
}

TEST_F(BarGauges, FollowTheColoursOfASharedPreset) {
    set(*bar, {{"inputPreviewValue", "5"}, {"separatorsBetweenBars", "0"}});
    // The gauges below refer to this preset by its name, so both texts must match.
    const quor::RCPtr<SetupItem> presetItem = addItem(TID_COLOUR_GRADIENT, "Heat");
    const auto paintPreset = [&](uint8_t red) {
        ColourGradient preset;
        // Two stops of the same colour make the gradient uniform, so the pixels picked don't
        // depend on its direction or span.
        for (const double position : {0, 1}) preset.addStop({{red, 0, 0}, position});
        const SetupUndoScope step(*setup, "Edit preset");
        preset.writePresetItem(presetItem.get());
    };
    const auto reds = [&] {
        const wxImage image = picture();
        // At the value 5 the lower half is filled, so row 85 shows the fill and row 30 the
        // background.
        return std::pair<int, int>(image.GetRed(20, 85), image.GetRed(20, 30));
    };
    paintPreset(100);
    for (const char* key : {"fillGradient", "bgGradient"})
        assign(*bar, key, ColourGradient{.style = ColourGradient::Style::SharedPreset, .preset = "Heat"});
    EXPECT_EQ(reds(), std::pair(100, 100));

    // Only the preset's item is edited, yet the bar must show the new colour, so neither drawing
    // nor undo may leave an old gradient in use.
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { paintPreset(200); }));
    EXPECT_EQ(reds(), std::pair(200, 200));
    history.undo();
    EXPECT_EQ(reds(), std::pair(100, 100));
}

TEST_F(BarGauges, HandTheirGradientOnThroughTheClipboard) {
    ColourGradient own;
    own.addStop({{1, 2, 3}, 0.25});
    own.addStop({{200, 100, 0}, 0.75});
    own.direction = ColourGradient::Direction::Turned90;
    assign(*bar, "fillGradient", own);
    const quor::String copied = qwx::copiedProperties("gauge", std::array{&row(*bar, "fillGradient")});
    // A different type of bar, so the copied text must not depend on the type it came from.
    const auto other = addGauge(GAUGE_HT_BAR);
    EXPECT_TRUE(
        isOneUndoStep(*setup, [&] { qwx::pasteProperties(copied, "gauge", other->properties().tree()); }));
    EXPECT_EQ(textOf(*other, "fillGradient"), "Custom");
    EXPECT_TRUE(row(*other, "fillGradient").equals(row(*bar, "fillGradient")));
}

TEST_F(BarGauges, StayInsideTheClipThatTheyWereGiven) {
    addGauge(GAUGE_BAR_TACHO, {40, 10, 100, 80});
    wxImage image(200, 200);
    GaugeRenderer renderer(FontManager::of(*setup));
    renderer.attachBitmap(image);
    // Both gauges reach below row 50, so a painter that replaced this clip with its own, instead
    // of narrowing it, would colour rows past 49.
    renderer.setClip({0, 0, 200, 50});
    model.drawPage(renderer);
    EXPECT_EQ(boundsOfColour(image, page.look.background).GetBottom(), 49);
}

TEST_F(BarGauges, WantANumberAsInput) {
    EXPECT_EQ(problemsOf(*bar), "Missing input");
    {
        const SetupUndoScope step(*setup, "Paste");
        // Neither channel exists, so the references hold only names, which the messages then
        // quote.
        setReferenceByName(*bar->item(), RID_CHANNEL, TID_OUTPUT, "Clock");
        setReferenceByName(*bar->item(), RID_WARNING_2_SOURCE, TID_OUTPUT, "Hot");
    }
    EXPECT_EQ(problemsOf(*bar),
              "Input: Missing channel 'Clock'\n"
              "Warning 2 Source: Missing channel 'Hot'");
    // Takes back both missing references, so that the warning source doesn't add its own message
    // below.
    history.undo();
    SetupChannel& clock = addChannel("Clock");
    bar->setInputChannel(&clock);
    EXPECT_EQ(problemsOf(*bar), "");
    {
        const SetupUndoScope step(*setup, "Sensor");
        // Changes the channel after it was connected, so the check must look at its present sensor
        // and not rely on what was true when it was chosen.
        clock.item()->setReference(RID_SENSOR, addItem(TID_TIME_OF_DAY, "Time"));
    }
    EXPECT_EQ(
        problemsOf(*bar),
        "Incompatible channel: Bar gauge input \"Clock\" is a time channel - a numeric value expected.");
}

TEST(BarTachoLayouts, WidenAndRiseFromLeftToRight) {
    // 8000 / 500 gives 16 bars with 17 boundaries, 0 to 16. Boundary 8 is at 41 rather than 50
    // because the bars on the left are narrower, and the heights grow from 19 through 26 to 32.
    const BarTachoLayout arc({0, 8000, 500}, {100, 80}, false, 0);
    ASSERT_EQ(arc.barCount(), 16);
    EXPECT_TRUE(arc.boundary(0).bottom == wxPoint(0, 80) && arc.boundary(0).top == wxPoint(0, 61));
    EXPECT_TRUE(arc.boundary(8).bottom == wxPoint(41, 44) && arc.boundary(8).top == wxPoint(41, 18));
    EXPECT_TRUE(arc.boundary(16).bottom == wxPoint(99, 32) && arc.boundary(16).top == wxPoint(99, 0));
    // 4400 is 8.8 steps, so it falls back to boundary 8 at 41, while the smooth 4250 lies halfway
    // to boundary 9.
    EXPECT_EQ(arc.steppedX(4400), 41);
    EXPECT_EQ(arc.smoothX(4250), 44);
    EXPECT_EQ(arc.smoothX(8000), 100);
    EXPECT_EQ(arc.steppedX(-1e6), 0);

    // The range has 200 steps of 50 but gets just 100 bars, so 5001, past step 100, is already at
    // the last boundary. The bottom stays 20 pixels above the height of 80.
    const BarTachoLayout halved({0, 10000, 50}, {400, 80}, true, 20);
    EXPECT_EQ(halved.barCount(), 100);
    EXPECT_EQ(halved.steppedX(5001), 399);
    EXPECT_EQ(halved.boundary(7).bottom.y, 60);

    // 25 / 10 leaves a last bar of half a step, from 20 to 25. The smooth position must use that
    // shorter span: 22.5 is its middle.
    const BarTachoLayout partial({0, 25, 10}, {100, 80}, false, 0);
    EXPECT_EQ(partial.barCount(), 3);
    EXPECT_EQ(partial.smoothX(22.5), (71 + 99) / 2);
}

TEST(BarScales, CountWholeStepsInSpiteOfRoundingErrors) {
    // In floating point 1.2 / 0.1 comes out just below 12, 0.6 / 0.1 just below 6 and 0.29 / 0.01
    // just below 29. Plain truncation would lose a segment in each case.
    const BarTachoLayout tacho({0, 1.2, 0.1}, {120, 20}, true, 0);
    EXPECT_EQ(tacho.wholeSegments(), 12);
    EXPECT_EQ(tacho.steppedX(0.6), tacho.boundary(6).bottom.x);
    LinearBar bar = barOf("", 0.29);
    bar.scale = {0, 1, 0.01};
    EXPECT_EQ(bar.filledPart().width, 29);
    // Half of 0.3 - 0.1 comes out slightly below 0.1, which must not make the size count as too
    // large.
    EXPECT_EQ(BarScale({0.1, 0.3, 0.1}).fittedSegmentSize(), 0.1);
}

TEST(BarTachoLayouts, MakeBarsOfAnyScale) {
    // Odd scales must still give a countable number of bars. A step of 20 in a range of 10 is cut
    // to half the range, so 2 bars. Equal ends of 5 are moved apart, but adding 1 to 1e300 changes
    // nothing in a double, so that scale, like the one with NAN, ends up with 10 bars.
    const std::pair<BarScale, int> cases[] = {
        {{0, 10, 0}, 79}, {{0, 10, 1e-300}, 79}, {{10, 0, 1}, 10},       {{0, 10, 20}, 2},
        {{5, 5, 1}, 2},   {{0, NAN, 1}, 10},     {{1e300, 1e300, 1}, 10}};
    for (const auto& [scale, count] : cases)
        EXPECT_EQ(BarTachoLayout(scale, {100, 80}, false, 0).barCount(), count);
}

TEST_F(BarGauges, ATachoColoursItsLimitsAndFlashes) {
    // Removes the bar of the fixture, whose colours would otherwise get into the measured areas.
    model.clear();
    const auto tacho = addGauge<BarTachoGauge>(GAUGE_BAR_TACHO, {0, 0, 270, 80});
    set(*tacho, {{"barTachoRectangular", "1"},
                 {"labelFrequency", "0"},
                 {"separatorsBetweenBars", "0"},
                 {"lowerLimitEnabled", "1"},
                 {"lowerLimitEnd", "2"},
                 {"upperLimitEnabled", "1"},
                 {"upperLimitStart", "6"},
                 {"inputPreviewValue", "8.5"},
                 {"flashRate", "400"}});
    // The three areas adjoin: the lower limit ends at x = 38, where the normal fill starts, and
    // the upper limit takes over at 138.
    EXPECT_EQ(boundsOfColour(picture(), {0, 128, 0}), wxRect(1, 1, 37, 78));
    EXPECT_EQ(boundsOfColour(picture(), fill), wxRect(38, 1, 100, 78));
    EXPECT_EQ(boundsOfColour(picture(), {255, 0, 0}), wxRect(138, 1, 62, 78));
    EXPECT_FALSE(tacho->isAnimated());

    set(*tacho, {{"upperLimitFlash", "1"}});
    EXPECT_TRUE(model.isAnimated());
    // The times below are offsets from one moment and only move forward, as the flashing runs in
    // phases.
    auto now = BarTachoGauge::Clock::now();
    EXPECT_EQ(tacho->shownValue(now), 8.5);
    EXPECT_EQ(tacho->shownValue(now + 400ms), 8.5);
    // The first phase lasts through 400 ms. In the second the bar drops back to the start of the
    // upper limit, 6, so only the part above it flashes.
    EXPECT_EQ(tacho->shownValue(now + 401ms), 6);
    set(*tacho, {{"flashAllEnabled", "1"}, {"flashAllStart", "3"}, {"flashRate", "501"}});
    // The start of 3 was raised to that of the upper limit. The rate of 501 was refused, so 400
    // still holds.
    EXPECT_EQ(textOf(*tacho, "flashAllStart"), "6");
    EXPECT_EQ(refusal, "Flash rate must be between 100 and 500 milliseconds.");
    // With everything flashing the bar drops to 0 instead of 6. The second phase ends at 800 ms,
    // so 801 shows the value again.
    EXPECT_EQ(tacho->shownValue(now + 800ms), 0);
    EXPECT_EQ(tacho->shownValue(now + 801ms), 8.5);
}

TEST_F(BarGauges, ATachoWritesWhatTheDisplayReads) {
    const auto tacho = addGauge<BarTachoGauge>(GAUGE_BAR_TACHO);
    // A new tacho must store these values explicitly, even where they equal a default.
    for (const uint16_t vid : {VID_SEPARATOR, VID_GRATICULE_SIZE, VID_FORMAT, VID_DIVISOR, VID_SQUARE_TACHO,
                               VID_BOOL, VID_FLASH_ALL_START, VID_DURATION, VID_SMOOTH})
        EXPECT_TRUE(tacho->item()->hasValue(vid)) << vid;
    EXPECT_FALSE(tacho->item()->hasValue(VID_TEXT_RGB));
    tacho->setSmoothPosition(true);
    // Smooth movement is kept under VID_INTERPOLATE here; VID_SMOOTH is a separate value that must
    // stay 0.
    EXPECT_EQ(tacho->item()->getInteger(VID_INTERPOLATE), 1u);
    EXPECT_EQ(tacho->item()->getInteger(VID_SMOOTH), 0u);
}
