/*
 * Checks where text gauges put their text, how they turn it and what colours it. Placement is
 * first tested without drawing, with invented character widths; the fixture then draws real gauges
 * and compares them with pictures that ImageMagick has turned. The colour tests switch modes
 * through the property rows and follow the effect on rows, stored channels, undo and the check for
 * problems. Displays without direct colours get a DrawnSetup of their own, because the fixture
 * uses the default display.
 */
#include "gauges/types/default_text.h"
#include "gauges/types/reference_pictures.h"
#include "gauges/types/text_gauge.h"
#include "gauges/types/text_msg_gauge.h"

namespace {

/// Directions, and the options of ImageMagick for them.
const DrawnSetup::Settings turns{{"Flip X", "-flop"},
                                 {"Flip Y", "-flip"},
                                 {"Rotate CW", "-rotate 90"},
                                 {"Rotate CCW", "-rotate -90"},
                                 {"Rotate 180", "-rotate 180"}};

class TextGauges : public testing::Test, protected DrawnSetup {
  protected:
    const std::shared_ptr<TextGauge> caption = addGauge<TextGauge>(GAUGE_TEXT, {200, 100, 30, 30});

    wxImage pictureOf(const Gauge& gauge) const { return picture().GetSubImage(gauge.boundingRect()); }
};

} // namespace

TEST(TextPlacement, FollowsTheDirection) {
    // "A" is 7 wide, and any other character 10.
    const auto extentOf = [](const quor::String& text) {
        // Unequal widths reveal a mix-up of characters: "AB" is 20 - 3 = 17 wide, and a stacked A
        // is centred differently from a B.
        return wxSize(10 * int(text.length()) - 3 * int(text.Freq('A')), 12);
    };
    using enum GaugeDirection;
    // Stacked characters are centred on x = 0, with halves rounded down: B starts at -5 and A at
    // -3. Up puts the first character at the bottom, so A is at y = 12. The last case shows that
    // an unknown direction is treated like Right.
    const std::tuple<GaugeDirection, wxSize, std::string> cases[] = {
        {Right, {17, 12}, "AB 0,0;"},
        {Left, {17, 12}, "B 0,0;A 10,0;"},
        {Up, {10, 24}, "A -3,12;B -5,0;"},
        {Down, {10, 24}, "A -3,0;B -5,12;"},
        {FlipX, {17, 12}, "AB 17,0;"},
        {FlipY, {17, 12}, "AB 0,-12;"},
        {RotateClockwise, {12, 17}, "AB 0,-12;"},
        {RotateAnticlockwise, {12, 17}, "AB 12,5;"},
        {Rotate180, {17, 12}, "AB 17,-12;"},
        {GaugeDirection(77), {17, 12}, "AB 0,0;"}};
    for (const auto& [direction, size, expected] : cases) {
        std::ostringstream places;
        // The runs are joined in order, so a different division of the text fails as well: Right
        // gives one run, Left one for each character.
        for (const TextRun& run : placeText("AB", direction, {extentOf, 12, {}}))
            places << run.text.toUtf8() << ' ' << run.position.x << ',' << run.position.y << ';';
        EXPECT_EQ(places.str(), expected);
        EXPECT_EQ(placedTextSize("AB", direction, {extentOf, 12, {}}), size) << expected;
    }
}

TEST_F(TextGauges, AreTurnedInTheirBoxAsImageMagickTurnsThem) {
    GaugeFont font("DejaVu Sans", 60);
    font.set(GaugeFont::Underline, true);
    caption->setFont(font);
    caption->setText("Fg");
    // Taken before any direction is set, as the common original for all turns. A quarter turn must
    // also swap width and height, since differenceOf returns 255 for different sizes.
    const wxImage upright = pictureOf(*caption);
    for (const auto& [direction, operation] : turns) {
        set(*caption, {{"textDirection", direction}});
        const double difference = differenceOf(pictureOf(*caption), converted(upright, operation));
        RecordProperty(direction, std::to_string(difference));
        EXPECT_LT(difference, 0.5) << direction;
    }
}

TEST_F(TextGauges, AnEmbeddedFontIsTurnedAsImageMagickTurnsIt) {
    caption->setFont(vectorFontOf(embedFont(*setup, fileOfFamily("DejaVu Sans")), 60));
    caption->setText("Fg");
    // Trimming leaves only the ink, so its place within the box doesn't matter here. The cut must
    // be large enough to hold the text in every direction, and +repage drops the offset that
    // trimming leaves.
    const auto ink = [&] { return converted(picture().GetSubImage({150, 50, 200, 200}), "-trim +repage"); };
    const wxImage upright = ink();
    for (const auto& [direction, operation] : turns) {
        set(*caption, {{"textDirection", direction}});
        EXPECT_LT(differenceOf(ink(), converted(upright, operation)), 0.5) << direction;
    }
}

TEST_F(TextGauges, ACaptionKeepsThePointAtWhichItIsJustified) {
    set(*caption, {{"textJustify", "Right"}});
    EXPECT_EQ(caption->position(), wxPoint(200, 100));
    const int right = caption->boundingRect().GetRight();
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { set(*caption, {{"caption", "Oil pressure"}}); }));
    EXPECT_EQ(caption->boundingRect().GetRight(), right);
    EXPECT_EQ(caption->name(), "Text: Oil pressure");

    set(*caption, {{"textJustify", "Centre"}});
    const wxRect before = caption->boundingRect();
    caption->setText("Oil");
    // The middle stays and the left edge moves. If the box began at 200 and was 40 wide, a text 30
    // wide would begin at 220 - 15 = 205.
    EXPECT_EQ(caption->position().x, before.x + before.width / 2 - caption->size().x / 2);
}

TEST_F(TextGauges, AValueTextFollowsItsInputAndMayReachBeyondTheEdge) {
    const auto text = addGauge<TextBaseGauge>(GAUGE_TEXT_INPUT, {200, 50, 30, 30});
    EXPECT_EQ(text->shownText(), "No input");
    EXPECT_EQ(problemsOf(*text), "Missing input");
    const wxRect box = text->boundingRect();
    set(*text, {{"textJustify", "Right"}});
    EXPECT_EQ(text->boundingRect(), box);
    // The box stays where it was, so the position, which is now its right edge, moves by the
    // width.
    EXPECT_EQ(text->position().x, 200 + box.width);

    add(ChannelKind::Text, "Gear name");
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { set(*text, {{"input", "Gear name"}}); }));
    EXPECT_NE(text->shownText(), "No input");
    // With an input the gauge shows the default text derived from its item, so input and shown
    // text must change together.
    EXPECT_EQ(text->shownText(), getDefaultStringText(*text->item()));

    set(*text, {{"textJustify", "Left"}, {"left", "5000"}});
    // Only the position is limited to the last column of the display; the text itself may extend
    // past it.
    EXPECT_EQ(text->position().x, int(setup->getDisplayType().width) - 1);
}

TEST_F(TextGauges, AHistoryRepeatsItsText) {
    const auto lines = addGauge(GAUGE_TEXT_HISTORY, {20, 20, 30, 30});
    // The height of one line is half of the gauge's, as a new history has two lines.
    const wxSize line(lines->size().x, lines->size().y / 2);
    set(*lines, {{"textHistoryLineCount", "3"}});
    EXPECT_EQ(lines->size(), wxSize(line.x, 3 * line.y));
    const wxImage shown = pictureOf(*lines);
    // Without this check the comparison of the first and third lines would also pass if both were
    // empty.
    EXPECT_FALSE(hasSamePixels(shown.GetSubImage(wxRect(line)), wxImage(line)));
    EXPECT_TRUE(hasSamePixels(shown.GetSubImage(wxRect(line)), shown.GetSubImage({{0, 2 * line.y}, line})));
}

TEST_F(TextGauges, ColourModesBringTheirRowsAndUndoTakesThemAway) {
    addChannel("Oil");
    const std::string plain = propertyKeys(*caption);
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { set(*caption, {{"colourMode", "Logic"}}); }));
    EXPECT_NE(propertyKeys(*caption).find("colourMode colourModeInput alarmColour alarmFlash"),
              std::string::npos);
    EXPECT_EQ(caption->alarmColour(), page.look.warning);
    EXPECT_EQ(caption->effectiveTextColour(), page.look.text);
    set(*caption, {{"colourSourceInput", "Oil"}});
    // A channel that supplies the colour replaces the fixed alarm colour, but flashing can still
    // be chosen.
    EXPECT_FALSE(row(*caption, "alarmColour").isEnabled());
    EXPECT_TRUE(row(*caption, "alarmFlash").isEnabled());
    // This takes back only the Oil input; the mode is still Logic until the next line changes it.
    history.undo();

    set(*caption, {{"colourMode", "Direct"}});
    EXPECT_EQ(caption->effectiveTextColour(), quor::ColourRgba());
    set(*caption, {{"colourPreview", "16711680"}});
    // 16711680 is 0xFF0000, which is red.
    EXPECT_EQ(caption->effectiveTextColour(), (quor::ColourRgba{255, 0, 0}));
    // Counted before the colour map is assigned, so that the comparison below shows that leaving
    // the mode removes everything the map added.
    const int channelCount = int(info->itemCount(TID_OUTPUT));
    ColourGradient greys;
    greys.setStyle(ColourGradient::Style::Monochrome);
    assign(*caption, "colourDriveColourMap", greys);
    // With a map the preview value is no longer a colour itself but is looked up, and this large
    // value gives the last stop.
    EXPECT_EQ(caption->effectiveTextColour(), greys.stops.back().colour);

    EXPECT_TRUE(isOneUndoStep(*setup, [&] { set(*caption, {{"colourMode", "Normal"}}); }));
    EXPECT_EQ(int(info->itemCount(TID_OUTPUT)), channelCount) << "the colour map goes, too";
    EXPECT_EQ(propertyKeys(*caption), plain);
    history.undo();
    EXPECT_EQ(caption->colourMode(), ColourMode::Direct);
    EXPECT_TRUE(findProperty(*caption, "gauge/colourDriveInput"));
}

TEST_F(TextGauges, TheUserChoosesWhatColoursThem) {
    SetupChannel& pit = addChannel("Pit");
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { set(*caption, {{"colourMode", "Logic"}}); }));
    EXPECT_EQ(textOf(*caption, "colourModeInput"), "");
    EXPECT_EQ(problemsOf(*caption), "Missing Colour Input");
    // The mode must be stored in the item even without an input; otherwise reloading would bring
    // back Normal.
    caption->reloadFromItem();
    EXPECT_EQ(caption->colourMode(), ColourMode::Logic);

    EXPECT_TRUE(isOneUndoStep(*setup, [&] { set(*caption, {{"colourModeInput", "Pit"}}); }));
    EXPECT_EQ(caption->inputChannel(RID_COLOUR_MODE_INPUT), &pit);
    EXPECT_EQ(problemsOf(*caption), "");
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { set(*caption, {{"colourModeInput", ""}}); }));
    EXPECT_EQ(caption->colourMode(), ColourMode::Logic);
    // Clearing an input that is already empty must not leave an undo step without effect.
    EXPECT_TRUE(changesNothing(*setup, [&] { set(*caption, {{"colourModeInput", ""}}); }));
}

TEST_F(TextGauges, TheCheckRemovesALimitBesideAColourInput) {
    SetupChannel& oil = addChannel("Oil");
    caption->setColourMode(ColourMode::Logic);
    caption->setInput(RID_COLOUR_MODE_INPUT, &oil);
    {
        // The damage is written directly to the item: a limit beside the colour input, and no
        // warning colour.
        const SetupUndoScope step(*setup, "Damage");
        caption->item()->insertValueT<double>(VID_LIMITER_START, 3);
        caption->item()->deleteValue(VID_WARNING_RGB);
    }
    EXPECT_EQ(problemsOf(*caption),
              "mended: Fixed gauge 'Text: Text' had both a limit and a colour mode input, removed "
              "limit for correct functioning");
    EXPECT_EQ(caption->alarmColour(), page.look.warning);
    // The check itself mends the setup, so a second run must find nothing and write nothing.
    EXPECT_TRUE(changesNothing(*setup, [&] { EXPECT_EQ(problemsOf(*caption), ""); }));
}

TEST(TextGaugesOfOldDisplays, HaveNoDirectColours) {
    DrawnSetup old(DISPLAY_JW24);
    // The test has a meaning only on a display type without direct colours, so it stops here if
    // that changes.
    ASSERT_FALSE(old.setup->getDisplayType().hasDirectColourDriveOnTextGauges);
    const auto caption = old.addGauge<TextGauge>(GAUGE_TEXT);
    // The refusal must come before anything is written, or a failed call would leave a partial
    // change.
    EXPECT_TRUE(changesNothing(
        *old.setup, [&] { EXPECT_THROW(caption->setColourMode(ColourMode::Direct), quor::PropertyError); }));
}

TEST(TextGaugesOfOldDisplays, ShowOnlyUrgentMessagesInEitherColourMode) {
    DrawnSetup old(DISPLAY_JW24);
    old.addChannel("Oil");
    const auto messages = old.addGauge<TextMsgGauge>(GAUGE_TXT_MSG);
    old.set(*messages, {{"TextMessage/urgentOnly", "1"}, {"colourMode", "Logic"}});
    EXPECT_EQ(messages->colourMode(), ColourMode::Logic);
    // The flag for urgent messages must survive the switch to Logic, which changes other values of
    // the same item.
    EXPECT_EQ(messages->item()->getInteger(VID_BOOL), 1u);
}

TEST_F(TextGauges, MessagesShowTheNewestAsAskedAndKeepTheirSize) {
    constexpr quor::ColourRgba red{255, 0, 0};
    const auto messages = addGauge<TextMsgGauge>(GAUGE_TXT_MSG, {10, 200, 150, 80});
    for (const auto weight : {TextMsgGauge::Normal, TextMsgGauge::Bold})
        messages->setMessageFont(weight, GaugeFont("DejaVu Sans", 30));
    assign(*messages, "TextMessage/boldTextColour", red);
    // Red is used only for bold text, so no red pixel may appear until the newest message is shown
    // in bold.
    EXPECT_TRUE(boundsOfColour(picture(), red).IsEmpty());
    set(*messages, {{"TextMessage/newestInBold", "1"}});
    const wxRect below = boundsOfColour(picture(), red);
    set(*messages, {{"TextMessage/newestOnTop", "1"}, {"width", "260"}});
    // The newest message moves up by exactly one line of 30, as two lines fit into the height of
    // 80.
    EXPECT_EQ(boundsOfColour(picture(), red).y, below.y - 30);
    model.reload();
    // Reloading builds the gauges anew from the setup, so the size is read from the model's last
    // gauge and not through the older pointer.
    EXPECT_EQ(model.allGauges().back()->size(), wxSize(260, 80));
}
