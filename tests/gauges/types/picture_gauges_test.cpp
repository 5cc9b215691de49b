/*
 * Tests the gauges that show pictures: images, animations, cross hairs and cameras. Plain
 * one-coloured graphics or files made by ImageMagick go into a drawn setup, the page is rendered,
 * and the bounds of a colour tell where and how large a gauge was drawn. Stored sizes are read
 * separately, since a preview may change what is shown but not what is saved. Several tests delete
 * a channel or graphic and undo it, which requires the gauge to remember its link meanwhile.
 */
#include "gauges/types/animation_gauge.h"
#include "gauges/types/bitmap_gauge.h"
#include "gauges/types/camera_gauge.h"
#include "gauges/types/cross_hair_gauge.h"
#include "gauges/types/drawn_setup.h"

namespace {

constexpr quor::ColourRgba pictureRed{200, 0, 0};

class PictureGauges : public testing::Test, protected DrawnSetup {
  protected:
    /// Creates a file with ImageMagick, and returns its path.
    std::string convert(const std::string& arguments, const std::string& name) const {
        // The command runs inside the temporary folder, so arguments can name a file from an
        // earlier call without its path. They reach the shell as they are: callers must quote
        // parentheses and the like themselves.
        const std::string command = "cd '" + folder.path.string() + "' && convert " + arguments + ' ' + name;
        EXPECT_EQ(std::system(command.c_str()), 0) << command;
        return (folder.path / name).string();
    }
    // A single colour lets boundsOfColour find exactly the rectangle that the graphic covers.
    quor::GuardedPtr<Graphic> addPlain(const char* name, wxSize size, quor::ColourRgba colour = pictureRed) {
        return addGraphic(name, plainImage(size, colour));
    }
    // Reads the size from the setup item, which can differ from boundingRect() while another
    // graphic is previewed.
    static wxSize storedSize(const Gauge& gauge) {
        return {int(gauge.item()->getInteger(VID_SIZEX)), int(gauge.item()->getInteger(VID_SIZEY))};
    }

    const TemporaryFolder folder;
};

} // namespace

TEST_F(PictureGauges, TheMaskHidesWhatImageMagickHides) {
    const wxImage source = loadImageFile(
        convert("rose: -alpha set -region 70x9+0+0 -channel A -evaluate set 50% +channel +region +antialias "
                "-fill magenta -draw 'circle 30,20 30,35' -fill '#fe00ff' -draw 'line 0,20 69,20' -depth 8",
                "source.png"));
    const wxImage expected = loadImageFile(convert("source.png -transparent magenta -depth 8", "keyed.png"));
    const wxImage keyed = colourKeyBitmap(source, {255, 0, 255});
    // The built-in rose picture is 70 x 46 pixels, with one alpha byte for each.
    EXPECT_TRUE(std::equal(keyed.GetAlpha(), keyed.GetAlpha() + 70 * 46, expected.GetAlpha()));
    // This point is inside the circle, 5 pixels below its centre and off the line, so it has the
    // key colour itself. The source must keep its alpha there: wxImage copies share their data
    // until they are separated.
    EXPECT_EQ(keyed.GetAlpha(30, 25), 0);
    EXPECT_NE(source.GetAlpha(30, 25), 0);
}

TEST_F(PictureGauges, AnImageIsAsLargeAsItsGraphicAndKeepsThatSize) {
    const auto image = addGauge<BitmapGauge>(GAUGE_BITMAP, {700, 20, 80, 70});
    EXPECT_EQ(problemsOf(*image), "Graphic missing");
    const auto source = graphicSourceForGraphic(addPlain("wide.png", {120, 40})->item());
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { image->setGraphicSource(source); }));
    // At x 700 a width of 120 would end at 820, beyond the 800 pixel screen, so the image moves
    // left to 680.
    EXPECT_EQ(boundsOfColour(picture(), pictureRed), wxRect(680, 20, 120, 40));
    EXPECT_EQ(image->name(), "Image: wide.png");
    // Choosing the same source again must not leave an empty step in the history.
    EXPECT_TRUE(changesNothing(*setup, [&] { image->setGraphicSource(source); }));
    EXPECT_THROW(image->setGraphicSource(nullptr), std::logic_error);

    // The key colour is that of the whole graphic, so switching transparency on makes the image
    // vanish.
    assign(*image, "transparentColour", pictureRed);
    set(*image, {{"transparent", "1"}});
    EXPECT_TRUE(boundsOfColour(picture(), pictureRed).IsEmpty());
    history.undo();

    const std::string other = convert("-size 30x50 'xc:rgb(0,0,200)'", "other.png");
    // Replacing the file changes the graphic, and the image's new size belongs to the same undo
    // step. The position stays at 680, although 30 pixels would now fit at 700.
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { source->graphicAt(0)->replaceFile(other); }));
    EXPECT_EQ(boundsOfColour(picture(), {0, 0, 200}), wxRect(680, 20, 30, 50));
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { image->graphicSource()->graphicAt(0)->removeFromSetup(); }));
    // Without its graphic the image keeps the last size.
    EXPECT_TRUE(storedSize(*image) == wxSize(30, 50));
    history.undo();
    EXPECT_EQ(boundsOfColour(picture(), {0, 0, 200}), wxRect(680, 20, 30, 50));
}

TEST_F(PictureGauges, AGraphicMayNotBeLargerThanTheScreen) {
    const auto image = addGauge<BitmapGauge>(GAUGE_BITMAP, {0, 0, 80, 70});
    image->setGraphicSource(graphicSourceForGraphic(addPlain("whole.png", {800, 480})->item()));
    EXPECT_EQ(problemsOf(*image), "");
    // One pixel too wide is enough, however low the graphic is; exactly 800 x 480 still passes.
    image->setGraphicSource(graphicSourceForGraphic(addPlain("more.png", {801, 20})->item()));
    EXPECT_EQ(problemsOf(*image),
              "Graphic will not display because its size (801x20) is larger than the screen (800x480).");
}

TEST_F(PictureGauges, AnImageReportsAnInputWithoutGraphics) {
    const auto image = addGauge<BitmapGauge>(GAUGE_BITMAP);
    const auto selector = graphicSourceForChannel(add(ChannelKind::BitmapSelector, "Gear").item())->asInput();
    image->setGraphicSource(selector.get());
    EXPECT_EQ(problemsOf(*image), "Graphic missing: \"Gear\" has no graphics");
    // One graphic in any place will do: here the second place is filled and the first stays empty.
    selector->setGraphic(1, addPlain("one.png", {20, 20}));
    EXPECT_EQ(problemsOf(*image), "");
    image->setGraphicSource(graphicSourceForChannel(add(ChannelKind::Scalar, "Speed").item()));
    EXPECT_EQ(problemsOf(*image), "Graphic missing: \"Speed\" has no graphics");
}

TEST_F(PictureGauges, PreviewingASelectorWritesNothing) {
    const auto selector = graphicSourceForChannel(add(ChannelKind::BitmapSelector, "Gear").item())->asInput();
    selector->setCount(2);
    selector->setGraphic(0, addPlain("n.png", {20, 20}));
    selector->setGraphic(1, addPlain("one.png", {40, 30}, {0, 200, 0}));
    const auto image = addGauge<BitmapGauge>(GAUGE_BITMAP);
    image->setGraphicSource(selector.get());

    EXPECT_TRUE(changesNothing(*setup, [&] { image->setPreviewValue(selector->valueAt(1)); }));
    // The preview shows the second graphic, and the gauge's rectangle follows it to 40 x 30.
    EXPECT_EQ(boundsOfColour(picture(), {0, 200, 0}), image->boundingRect());
    image->moveBy({5, 5});
    // Moving writes to the setup while the preview is on. The size saved must still be that of the
    // first graphic, 20 x 20, not the previewed 40 x 30.
    EXPECT_TRUE(storedSize(*image) == wxSize(20, 20));

    const auto larger = addPlain("larger.png", {25, 26});
    // The first graphic decides the stored size even while the second is previewed, and the update
    // joins the step that replaced it.
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { selector->setGraphic(0, larger); }));
    EXPECT_TRUE(storedSize(*image) == wxSize(25, 26));
}

TEST_F(PictureGauges, AnImageGetsItsDeletedSelectorBack) {
    UnifiedChannel& gear = add(ChannelKind::BitmapSelector, "Gear");
    const auto selector = graphicSourceForChannel(gear.item())->asInput();
    selector->setGraphic(0, addPlain("n.png", {20, 20}));
    const auto image = addGauge<BitmapGauge>(GAUGE_BITMAP, {100, 100, 80, 70});
    image->setGraphicSource(selector.get());
    ASSERT_EQ(boundsOfColour(picture(), pictureRed), wxRect(100, 100, 20, 20));

    gear.remove();
    EXPECT_TRUE(boundsOfColour(picture(), pictureRed).IsEmpty());
    add(ChannelKind::Scalar, "Oil"); // the image still waits for its channel
    // The first undo takes Oil away again, the second brings Gear back.
    history.undo();
    history.undo();
    EXPECT_EQ(boundsOfColour(picture(), pictureRed), wxRect(100, 100, 20, 20));
    EXPECT_EQ(image->name(), "Image: Gear");
}

TEST_F(PictureGauges, TheChecksMoveNoImageForItsPreview) {
    const auto selector = graphicSourceForChannel(add(ChannelKind::BitmapSelector, "Gear").item())->asInput();
    selector->setCount(2);
    selector->setGraphic(0, addPlain("n.png", {20, 20}));
    selector->setGraphic(1, addPlain("one.png", {200, 100}));
    // The first graphic fits here, ending at 790 and 470. The previewed one reaches 970 and 550,
    // beyond the screen, which must neither count as a problem nor make the check shift the gauge.
    const auto image = addGauge<BitmapGauge>(GAUGE_BITMAP, {770, 450, 20, 20});
    image->setGraphicSource(selector.get());
    image->setPreviewValue(selector->valueAt(1));

    EXPECT_TRUE(changesNothing(*setup, [&] { EXPECT_EQ(problemsOf(*image), ""); }));
    EXPECT_EQ(image->boundingRect(), wxRect(770, 450, 200, 100));
}

TEST_F(PictureGauges, RoundCursorsFillTheirBox) {
    const auto cross = addGauge(GAUGE_XHAIR, {0, 0, 40, 40});
    // What each shape shows at two probe points: the centre, and a point 4 pixels left of it.
    const struct {
        const char* shape;
        bool hasCentre, hasInnerRing;
    } cursors[] = {{"Round Block", true, true}, {"Target", false, true}, {"Circle", false, false}};
    for (const auto& each : cursors) {
        SCOPED_TRACE(each.shape);
        set(*cross, {{"cursorShape", each.shape}, {"cursorPixelSize", "20"}, {"cursorThickness", "4"}});
        const wxImage image = picture();
        // A 20 pixel cursor in the middle of a 40 pixel box covers pixels 10 to 29.
        EXPECT_EQ(boundsOfColour(image, page.look.line), wxRect(10, 10, 20, 20));
        // The corner of that box stays empty because the shape is round.
        EXPECT_EQ(image.GetRed(10, 10), 0);
        EXPECT_EQ(image.GetRed(20, 20) != 0, each.hasCentre);
        // The outer ring is 4 thick and takes pixels 10 to 13 of this row, so ink at 16 comes from
        // an inner ring or a filled disc.
        EXPECT_EQ(image.GetRed(16, 20) != 0, each.hasInnerRing);
    }
}

TEST_F(PictureGauges, ACrossHairGetsItsDeletedGraphicBack) {
    const auto cross = addGauge(GAUGE_XHAIR, {100, 100, 200, 100});
    const auto map = addPlain("map.png", {60, 50});
    assign(*cross, "backgroundImage", map);
    map->removeFromSetup();
    EXPECT_TRUE(boundsOfColour(picture(), pictureRed).IsEmpty());
    history.undo();
    // The cross hair kept its link while the graphic was gone, so it needs no new assignment.
    EXPECT_EQ(boundsOfColour(picture(), pictureRed), wxRect(100, 100, 60, 50));
}

TEST_F(PictureGauges, CursorsStandInTheirPixels) {
    const auto cross = addGauge(GAUGE_XHAIR, {0, 0, 12, 12});
    const struct {
        const char *shape, *size, *thickness;
        // The gauge is 12 pixels wide, so its middle is at 6, which is character 4 of row 4.
        // Trailing blanks are left out. The block of size 4 covers 4 pixels, 4 to 7, while the
        // diamond of size 4 spans 5, from 4 to 8, with its middle on a pixel.
        std::array<std::string, 9> rows; // from pixel 2, 2
    } cursors[] = {
        {"Square Block", "4", "1", {"", "", "  ####", "  ####", "  ####", "  ####", "", "", ""}},
        {"Square", "6", "1", {"", " ######", " #    #", " #    #", " #    #", " #    #", " ######", "", ""}},
        {"Diamond", "4", "1", {"", "", "    #", "   # #", "  #   #", "   # #", "    #", "", ""}},
        {"Plus", "4", "2", {"", "", "   ##", "  #####", "  #####", "   ##", "   ##", "", ""}},
        {"Open Plus", "8", "1", {"    #", "    #", "    #", "", "###   ###", "", "    #", "    #", "    #"}},
        {"Times", "4", "1", {"", "", "  #   #", "   # #", "    #", "   # #", "  #   #", "", ""}},
        {"Times",
         "4",
         "2",
         {"", "      #", "  ## ###", "  #####", "   ###", "  #####", "  ## ###", "      #", ""}},
        {"Corners",
         "8",
         "1",
         {"###   ###", "#       #", "#       #", "", "", "", "#       #", "#       #", "###   ###"}}};
    for (const auto& each : cursors) {
        set(*cross, {{"cursorShape", each.shape},
                     {"cursorPixelSize", each.size},
                     {"cursorThickness", each.thickness}});
        const wxImage image = picture();
        std::array<std::string, 9> rows;
        for (int y = 0; y < 9; ++y) {
            for (int x = 0; x < 9; ++x) rows[y] += image.GetRed(x + 2, y + 2) ? '#' : ' ';
            // In a blank row find_last_not_of returns npos, and npos + 1 is 0, so the whole row is
            // erased and equals "".
            rows[y].erase(rows[y].find_last_not_of(' ') + 1);
        }
        EXPECT_EQ(rows, each.rows) << each.shape;
    }
}

TEST_F(PictureGauges, ACrossHairFollowsItsInputsAndKeepsItsSizeWithoutAGraphic) {
    const auto cross = addGauge(GAUGE_XHAIR, {100, 100, 200, 100});
    set(*cross, {{"cursorPixelSize", "2"}, {"inputPreviewValueX", "25"}, {"inputPreviewValueY", "1e30"}});
    // 25 stands a quarter across the 200 pixels, at x 150, and the 2 pixel cursor covers 149 and
    // 150. The huge Y value is held at the end of the range, the lower edge at 200.
    EXPECT_EQ(boundsOfColour(picture(), page.look.line), wxRect(149, 199, 2, 2));
    set(*cross, {{"maximumValueX", "0"}});
    // A maximum of 0 must still give a usable place: the left edge at 100, less half the cursor.
    EXPECT_EQ(boundsOfColour(picture(), page.look.line).x, 99);

    cross->setInput(CrossHairGauge::inputY, &addChannel("Long"));
    // Only Y is linked so far; a cross hair with one input reports the other.
    EXPECT_EQ(problemsOf(*cross), "Missing Input X");
    cross->setInput(CrossHairGauge::inputX, &addChannel("Lat"));
    EXPECT_EQ(cross->name(), "Cross Hair: Lat vs Long");
    {
        const SetupUndoScope step(*setup, "Delete");
        cross->inputChannel(CrossHairGauge::inputX)->item()->remove();
    }
    cross->reloadFromItem();
    // The name still has the deleted channel after a reload, so it does not depend on the channel
    // being there.
    EXPECT_EQ(cross->name(), "Cross Hair: Lat vs Long") << "Lat may come back";
    history.undo();

    const auto map = addPlain("map.png", {60, 50});
    // Taking over the graphic's size is part of the same step as the assignment.
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { assign(*cross, "backgroundImage", map); }));
    assign(*cross, "backgroundImage", quor::GuardedPtr<Graphic>());
    EXPECT_FALSE(cross->item()->hasReference(RID_GRAPHIC));
    // Clearing the background drops the reference but does not bring back the old 200 x 100.
    EXPECT_TRUE(storedSize(*cross) == wxSize(60, 50));
}

TEST_F(PictureGauges, AnAnimationLivesInTheSetup) {
    const auto gauge = addGauge<AnimationGauge>(GAUGE_GIF, {10, 20, 80, 70});
    EXPECT_EQ(problemsOf(*gauge), "Animation file has not been set");
    const std::string still = convert("rose:", "still.png");
    // The file is an image but no animation. The refusal must leave the setup as it was and name
    // the file.
    EXPECT_TRUE(changesNothing(*setup, [&] { set(*gauge, {{"animationFile", still}}); }));
    EXPECT_EQ(refusal, "Could not load animation from file " + still);

    // The first frame takes no time, so that it is never seen while the animation plays.
    const std::string file = convert("-size 120x60 -delay 0 'xc:rgb(200,0,0)' -delay 10 xc:blue", "two.gif");
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { gauge->setAnimationFile(file); }));
    // With the file gone, what is drawn below can only come from the data in the setup.
    std::filesystem::remove(file);
    EXPECT_EQ(gauge->name(), "Animation: two.gif");
    // Without the preview the first frame stands still, so red is what shows.
    EXPECT_EQ(boundsOfColour(picture(), pictureRed), wxRect(10, 20, 120, 60));
    EXPECT_FALSE(gauge->isAnimated());
    EXPECT_TRUE(changesNothing(*setup, [&] {
        gauge->setPreviewEnabled(true);
        // Playing skips the first frame because it takes no time, leaving blue over the whole
        // gauge.
        EXPECT_EQ(boundsOfColour(picture(), {0, 0, 255}), gauge->boundingRect());
    }));
    EXPECT_TRUE(gauge->isAnimated());

    {
        const SetupUndoScope step(*setup, "Damage");
        // Just the signature of a GIF with no picture after it, so loading from the setup fails
        // and the gauge counts as having no file.
        gauge->item()->insertData(std::string("GIF89a"));
    }
    EXPECT_EQ(problemsOf(*gauge), "Could not load animation from setup\nAnimation file has not been set");
    EXPECT_EQ(setup->getSetupCheck().rowCount(), 0);
}

TEST(CameraGauges, KeepThePicturesShapeUntilTheyMayScaleIt) {
    DrawnSetup drawn(DISPLAY_JW32);
    ASSERT_EQ(drawn.setup->getDisplayType().cameraWidth, 720);
    const auto camera = drawn.addGauge<CameraGauge>(GAUGE_CAMERA, {0, 0, 300, 10});
    // The picture is 720 x 480, a ratio of 3 to 2, so a width of 300 gives a height of 200 and the
    // requested 10 is ignored.
    EXPECT_EQ(camera->boundingRect(), wxRect(0, 0, 300, 200));
    EXPECT_TRUE(isOneUndoStep(*drawn.setup, [&] { camera->setWidth(301); }));
    // 301 x 480 / 720 is 200.67, which is rounded up to 201.
    EXPECT_EQ(camera->size().y, 201);
    camera->setWidth(799);
    // 799 would need a height of 533; the gauge stops at 720 x 480.
    EXPECT_EQ(camera->boundingRect(), wxRect(0, 0, 720, 480));
    camera->setHeight(100);
    // Setting the height works the other way round: 100 x 3 / 2 is 150.
    EXPECT_EQ(camera->size().x, 150);
    EXPECT_FALSE(drawn.row(*camera, "height").isEnabled() || drawn.row(*camera, "cameraCropTop").isEnabled());

    // The order of the list counts: the mirror row is disabled once the mode is Crop To Area, and
    // the height row is disabled until then.
    drawn.set(*camera, {{"cameraMirror", "1"}, {"cameraDisplayMode", "Crop To Area"}, {"height", "33"}});
    EXPECT_EQ(camera->item()->getInteger(VID_CAMERA_MODE), 0x83u);
    EXPECT_EQ(camera->boundingRect(), wxRect(0, 0, 150, 33));
    EXPECT_TRUE(drawn.row(*camera, "cameraCropTop").isEnabled() &&
                !drawn.row(*camera, "cameraMirror").isEnabled());
    EXPECT_TRUE(isOneUndoStep(
        *drawn.setup, [&] { camera->setDisplayMode(CameraGauge::DisplayMode::PreserveAspectRatio); }));
    // Going back to the fixed ratio computes the height from the width again, 150 x 2 / 3, within
    // the same undo step.
    EXPECT_EQ(camera->item()->getInteger(VID_SIZEY), 100u);
}

TEST_F(PictureGauges, ACameraIsFreeWhereItsPictureHasNoSize) {
    const auto camera = addGauge<CameraGauge>(GAUGE_CAMERA, {0, 0, 300, 10});
    camera->setHeight(77);
    // On this display the picture has no size to take a ratio from, so the height changes alone
    // and the width stays 300.
    EXPECT_EQ(camera->boundingRect(), wxRect(0, 0, 300, 77));

    DrawnSetup wide(DISPLAY_WZN_510);
    const auto other = wide.addGauge<CameraGauge>(GAUGE_CAMERA, {0, 0, 300, 10});
    wide.set(*other, {{"cameraDisplayMode", "Preserve Aspect Ratio"}});
    // A ratio cannot be kept here either, so the request to preserve it ends as Scale.
    EXPECT_EQ(wide.textOf(*other, "cameraDisplayMode"), "Scale");
}
