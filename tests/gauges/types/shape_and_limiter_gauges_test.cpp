/*
 * Checks how shape and limiter gauges are drawn and how their settings affect each other. Each
 * fixture is a DrawnSetup with one gauge on it; a test changes the gauge through property texts or
 * setters, then looks at pixels of a new picture, at the rows or at the values stored in the item.
 * Turned shapes are compared with what rsvg-convert draws from an equivalent SVG. Changes made
 * directly to an item need a SetupUndoScope, whereas the setters make their own undo step.
 */
#include "gauges/types/limiter_gauge.h"
#include "gauges/types/reference_pictures.h"
#include "gauges/types/shape_gauge.h"
#include "setup/channels/input_modifier_chain.h"

namespace {

class Shapes : public testing::Test, protected DrawnSetup {
  protected:
    // The middle of this box is (100, 100), on which the SVG figures and the pixel positions in
    // the tests depend.
    const std::shared_ptr<ShapeGauge> shape = addGauge<ShapeGauge>(GAUGE_SHAPE, {50, 70, 100, 60});
};

class Limiters : public testing::Test, protected DrawnSetup {
  protected:
    const std::shared_ptr<LimiterGauge> lights = addGauge<LimiterGauge>(GAUGE_LIMITER, {10, 10, 162, 20});

    // Lights are counted from 0. Each is 20 wide with a gap of 3, so the middle of light 0 is at x
    // = 20 and that of light 1 at x = 43.
    quor::ColourRgba colourOf(int light) const { return pixelOf(picture(), 20 + 23 * light, 20); }
};

} // namespace

TEST_F(Shapes, AreTurnedAsAnSvgViewerTurnsThem) {
    assign(*shape, "lineColour", quor::ColourRgba{255, 255, 255});
    assign(*shape, "fillColour", quor::ColourRgba{255, 0, 0});
    const DrawnSetup::Settings figures = {
        {"Rectangle", "rect x='-50' y='-30' width='100' height='60'"},
        {"Ellipse", "ellipse rx='50' ry='30'"},
        {"Rounded Rectangle", "rect x='-50' y='-30' width='100' height='60' rx='12'"},
        {"Marker", "polygon points='-15,-35 0,-50 15,-35 15,50 -15,50'"}};
    const TemporaryFolder folder;
    const std::string file = (folder.path / "figure.svg").string();
    for (const auto& [name, element] : figures) {
        // The angles stay texts because the same characters go into the property and into the SVG.
        for (const std::string angle : {"17", "90", "-200"}) {
            set(*shape, {{"Shape/shape", name},
                         {"angleDegrees", angle},
                         {"cornerRadius", name == "Marker" ? "0" : "12"}});
            // SVG applies the last transform first: the figure is turned about its own middle at
            // the origin and then moved to (100, 100).
            quor::writeFileBytes(file, "<svg xmlns='http://www.w3.org/2000/svg' width='200' height='200'><" +
                                           element + " transform='translate(100 100) rotate(" + angle +
                                           ")' fill='red' stroke='white' stroke-width='3'/></svg>");
            // The cut has the size of the SVG, as differenceOf returns 255 for pictures of
            // different sizes.
            const double difference = differenceOf(picture(true).GetSubImage({0, 0, 200, 200}),
                                                   decodeImage(printedBy("rsvg-convert -b black " + file)));
            RecordProperty(name + ' ' + angle, std::to_string(difference));
            EXPECT_LT(difference, 0.3) << name << ' ' << angle;
        }
    }
}

// The settings are added one after another without removing the earlier ones, which shows their
// precedence: a colour from a channel wins over transparency, transparency over a gradient, and a
// gradient over the plain fill.
TEST_F(Shapes, AreFilledByTheFirstThingThatTheyHave) {
    const auto middle = [&] { return pixelOf(picture(), 100, 100); };
    const auto brightnessRise = [&] {
        // The two points are 30 rows apart in a box 60 high, so they differ by half of the
        // gradient. From black to white that is about 127. A positive result means that the upper
        // point is brighter.
        return pixelOf(picture(), 100, 85).red - pixelOf(picture(), 100, 115).red;
    };
    EXPECT_EQ(middle(), page.look.fill);
    set(*shape, {{"gradientFillEnable", "1"}, {"gradientDirection", "Down"}});
    EXPECT_NEAR(brightnessRise(), 130, 5);
    set(*shape, {{"angleDegrees", "180"}});
    EXPECT_NEAR(brightnessRise(), 130, 5) << "the gradient doesn't turn";

    ColourGradient greys;
    greys.setStyle(ColourGradient::Style::Monochrome);
    set(*shape, {{"gradientDirection", "Up"}});
    EXPECT_FALSE(row(*shape, "fillColour").isEnabled());
    assign(*shape, "bgGradient", greys);
    EXPECT_NEAR(brightnessRise(), 127, 5) << "black is at the bottom";

    set(*shape, {{"transparentBackground", "1"}});
    EXPECT_EQ(middle(), quor::ColourRgba());
    EXPECT_FALSE(row(*shape, "bgGradient").isEnabled());
    addChannel("Oil");
    set(*shape, {{"colourSourceInput", "Oil"}, {"colourSourcePreview", "255"}});
    // The preview value is read as 0xRRGGBB, so 255 is pure blue.
    EXPECT_EQ(middle(), (quor::ColourRgba{0, 0, 255}));
}

TEST_F(Shapes, OfferACornerRadiusWhereItIsSeen) {
    for (const auto [type, hasOne] : {std::pair(ShapeType::Rectangle, false),
                                      {ShapeType::Ellipse, false},
                                      {ShapeType::RoundedRectangle, true},
                                      {ShapeType::Marker, true}}) {
        shape->setShape(type);
        EXPECT_EQ(row(*shape, "cornerRadius").isEnabled(), hasOne);
    }
}

TEST_F(Shapes, LeaveOutAnOutlineOfTheirOwnColourWhenTurned) {
    assign(*shape, "lineColour", page.look.fill);
    set(*shape, {{"angleDegrees", "90"}});
    // Turned by 90 degrees about (100, 100), the box of 100 by 60 covers exactly 60 by 100. An
    // outline drawn along its edge would make the coloured area larger.
    EXPECT_EQ(boundsOfColour(picture(true), page.look.fill), wxRect(70, 50, 60, 100));
}

TEST_F(Shapes, OnlyARectangleKeepsTwoColours) {
    shape->setGradientFill(true);
    // Changing the shape also clears the gradient flag, and both must be undone together.
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { shape->setShape(ShapeType::Marker); }));
    EXPECT_EQ(lastStepOf(*this), "Set Shape Type");
    EXPECT_EQ(shape->item()->getInteger(VID_GRADIENT_FILL_ACTIVE), 0u);
    EXPECT_EQ(shape->name(), "Shape: Marker");
    EXPECT_TRUE(row(*shape, "arrowAspectRatio").isEnabled());
    // An unknown shape type is named like a rectangle but nothing is drawn for it, so the picture
    // stays as black as a new wxImage.
    shape->setShape(ShapeType(7));
    EXPECT_EQ(shape->name(), "Shape: Rectangle");
    EXPECT_TRUE(hasSamePixels(picture(), wxImage(picture().GetSize())));
}

TEST_F(Limiters, KeepTheirEndWhenTheyGetOtherLights) {
    set(*lights, {{"Limiter/lightCount", "10"}, {"Limiter/start", "6000"}, {"Limiter/increment", "200"}});
    // Ten lights end at 6000 + 9 * 200 = 7800. Three lights keep this end, so the increment
    // becomes 1800 / 2 = 900.
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { lights->setLightCount(3); }));
    EXPECT_EQ(textOf(*lights, "Limiter/limiterBreakpoints"), "L1: v >= 6000\nL2: v >= 6900\nL3: v >= 7800\n");
    EXPECT_EQ(lights->size(), wxSize(66, 20));
    // A single light has no increment from which the end could be derived, yet the end must return
    // with the next lights.
    for (const uint8_t count : {1, 3}) lights->setLightCount(count);
    EXPECT_EQ(textOf(*lights, "Limiter/end"), "7800") << "even after a single light";

    const int screenWidth = int(setup->getDisplayType().width);
    lights->setLightCount(255);
    // A row of n lights is 23 * n - 3 wide, so the largest n that fits is (screenWidth + 3) / 23,
    // rounded down.
    EXPECT_EQ(lights->count(), (screenWidth + 3) / 23);
    EXPECT_LE(lights->boundingRect().GetRight(), screenWidth - 1);
    lights->setLightCount(5);
    lights->setHeight(1000);
    EXPECT_EQ(lights->size().y, (screenWidth - 3) / 5 - 3);
    lights->setWidth(62);
    // Five lights have four gaps of 3, which leaves 62 - 12 = 50, or 10 for each light.
    EXPECT_EQ(lights->size(), wxSize(62, 10));
}

TEST_F(Limiters, CountAtLeastOneLight) {
    {
        const SetupUndoScope step(*setup, "Damage");
        // The setters are bypassed to store a count of 0. The gauge then acts as if it had one
        // light: its height follows the whole width, and there is no increment for an end value to
        // change.
        lights->item()->insertValueT<uint16_t>(VID_COUNT, 0);
    }
    lights->setWidth(40);
    EXPECT_EQ(lights->size(), wxSize(40, 40));
    EXPECT_TRUE(changesNothing(*setup, [&] { lights->setEndValue(9); }));
}

TEST_F(Limiters, LightUpToTheirValueAndDimWhereTheDisplayHidesThem) {
    set(*lights, {{"inputPreviewValue", "5"}});
    EXPECT_EQ(colourOf(1), page.look.fill);
    EXPECT_EQ(colourOf(2), page.look.background);
    set(*lights, {{"Limiter/hideAboveValue", "4"}});
    // A hidden limiter is still drawn, in a dimmer colour, so that it can be seen on the page.
    EXPECT_EQ(colourOf(1), (quor::ColourRgba{126, 92, 9}));
    set(*lights, {{"Limiter/hideAboveValue", ""}});
    // An empty text deletes the stored limit instead of setting it to 0.
    EXPECT_FALSE(lights->item()->hasValue(VID_HIDE_ABOVE_VALUE));
    EXPECT_EQ(colourOf(1), page.look.fill);
}

TEST_F(Limiters, BecomeLedsAndBack) {
    addChannel("Oil");
    set(*lights, {{"input", "Oil"}, {"Limiter/lightCount", "8"}, {"Limiter/hideBelowValue", "-4"}});
    // Counted before the filter is added, so the later comparison shows that the change of type
    // leaves no channel of the filter behind.
    const uint32_t channelCount = info->itemCount(TID_OUTPUT);
    {
        const SetupUndoScope step(*setup, "Filter");
        InputModifierChain(lights->item(), RID_CHANNEL).addFilter();
    }
    const std::string keys = propertyKeys(*lights);
    const wxImage first = picture();
    const SetupItem& item = *lights->item();

    EXPECT_TRUE(isOneUndoStep(*setup, [&] { lights->setGaugeType(GAUGE_ONSCREEN_LED); }));
    EXPECT_EQ(item.getInteger(VID_SEGMENT), 8u);
    EXPECT_FALSE(item.hasValue(VID_COUNT) || item.hasValue(VID_HIDE_BELOW_VALUE) ||
                 item.hasReference(RID_CHANNEL));
    EXPECT_EQ(info->itemCount(TID_OUTPUT), channelCount);
    // The limit below which the limiter was hidden is gone as a value; the first LED rule has one
    // condition.
    EXPECT_EQ(item.itemAt(TID_LED_GROUP, 0)->itemAt(TID_LED_RULE, 0)->itemCount(TID_CONDITION), 1u);
    EXPECT_TRUE(propertyKeys(*lights).ends_with(
        "Limiter/lightCount Limiter/priorityGroupCycleTime Limiter/ledRules"));
    EXPECT_EQ(lights->name(), "On-Screen LED: Rule Based");
    EXPECT_EQ(colourOf(4), (quor::ColourRgba{0, 255, 0}));
    EXPECT_EQ(problemsOf(*lights), "");

    history.undo();
    EXPECT_EQ(propertyKeys(*lights), keys);
    EXPECT_TRUE(hasSamePixels(picture(), first));
    history.redo();

    lights->setHeight(5);
    // Fifty lights of height 5 need only 50 * 8 - 3 = 397 pixels, so the 32 expected below is not
    // due to the screen width.
    lights->setLightCount(50);
    {
        const SetupUndoScope step(*setup, "As saving leaves the program of the rules");
        // The cast gives all elements of the list the type int, without which the loop would not
        // compile. Of these references only the one for visibility may survive the return to a
        // limiter.
        for (const uint16_t number : {1, 64, 1000, int(RID_VISIBILITY_INPUT)})
            lights->item()->setReference(number, setup->findChannelItem("Oil"));
        lights->item()->insertValueT<uint16_t>(VID_RULE_COUNT, 1);
    }
    lights->setGaugeType(GAUGE_LIMITER);
    EXPECT_EQ(item.itemCount(TID_REFERENCE), 1u);
    EXPECT_TRUE(item.hasReference(RID_VISIBILITY_INPUT));
    EXPECT_FALSE(item.hasValue(VID_RULE_COUNT));
    EXPECT_EQ(item.getInteger(VID_COUNT), 32u);
    EXPECT_FALSE(item.hasValue(VID_SEGMENT) || item.itemCount(TID_LED_GROUP));
    EXPECT_EQ(lights->name(), "Limiter");
}
