/*
 * Draws the different kinds of icon source at several scales and compares sizes and pixels. Many
 * sources wrap another one, so the tests also check that a change of theme or colour gets through
 * the outer source, although finished bitmaps are kept and returned again. Text scale and theme
 * mode are shared by the program: the fixture resets the theme, and the test of the text scale
 * ends at 100 percent. The last tests cover equality and the base size of ICO frames.
 */
#include "widgets/graphics/icon_sources.h"

#include "icon_pictures.h"
#include "support/window_test.h"
#include "widgets/graphics/icon.h"
#include "widgets/graphics/text_scale.h"
#include "widgets/graphics/theme.h"

using namespace qwx;

namespace {

const wxColour red(255, 0, 0);
const wxColour clear(0, 0, 0, 0);

IconSourcePtr scaled(const wxBitmap& bitmap) {
    return std::make_shared<IconSourceScaled>(bitmap);
}

class IconSourceTest : public WindowTest {
  protected:
    ~IconSourceTest() override { setThemeMode(ThemeMode::Native); }
};

} // namespace

TEST_F(IconSourceTest, KeepsItsLengthAtEveryScale) {
    const wxBitmap large = filled({48, 48}, red);
    // These sources all have a length of 16. The ICO frames are given out of order on purpose: the
    // smallest, not the first, sets the base size.
    const IconSourcePtr sources[] = {
        scaled(filled({16, 16}, red)),
        std::make_shared<IconSourceBitmaps>(
            std::map<int, wxBitmap>{{100, filled({16, 16}, red)}, {300, large}}),
        std::make_shared<IconSourceIco>(std::vector{large, filled({16, 16}, red), filled({32, 32}, red)}),
        std::make_shared<IconSourceText>("R", wxSize(16, 16)),
        std::make_shared<IconSourceColourized>(scaled(filled({16, 16}, red))),
        std::make_shared<IconSourceBackground>(scaled(filled({16, 16}, red)), SmartColour(), SmartColour(),
                                               1),
    };
    for (const auto& source : sources) {
        for (const int percent : {100, 150, 200, 300, 400}) {
            const wxBitmap bitmap = source->bitmap(percent);
            const auto& kind = *source;
            // The pixels grow with the scale, 24 at 150 percent, while the logical size below
            // stays 16.
            EXPECT_EQ(bitmap.GetSize(), wxSize(16, 16) * percent / 100) << typeid(kind).name();
            EXPECT_EQ(bitmap.GetLogicalSize(), wxSize(16, 16)) << typeid(kind).name() << percent;
            // IsSameAs compares the shared data and not the pixels, so the second call has to
            // return the very bitmap of the first.
            EXPECT_TRUE(source->bitmap(percent).IsSameAs(bitmap)) << "is drawn once";
        }
        // A scale of 0 gives an invalid bitmap and no exception.
        EXPECT_FALSE(source->bitmap(0).IsOk());
    }
}

TEST_F(IconSourceTest, GrowsWithTheTextsInStepsOfWholePixels) {
    const Icon icon(scaled(filled({16, 16}, red)));
    const Icon fixed = Icon::fromFixedBitmap(filled({16, 16}, red));
    // The bundle is made once, before the scale changes, and has to follow each later change.
    const wxBitmapBundle inMenus = icon.toBitmapBundle();
    // Sizes move in steps: 124 percent would be 19.84 pixels and gives 20, but 110 percent would
    // be 17.6 and stays at 16. Below 100 percent nothing shrinks. The row for 100 comes last so
    // that the following tests start from the normal scale.
    for (const auto& [percent, side] :
         {std::pair(150, 24), {80, 16}, {110, 16}, {124, 20}, {200, 32}, {100, 16}}) {
        setTextScale(percent);
        const wxBitmap bitmap = icon.getBitmap(frame);
        EXPECT_EQ(bitmap.GetSize(), wxSize(side, side)) << percent;
        EXPECT_EQ(icon.bitmapSize(frame), wxSize(side, side)) << percent;
        EXPECT_EQ(fixed.bitmapSize(frame), wxSize(16, 16)) << percent;
        EXPECT_EQ(inMenus.GetDefaultSize(), wxSize(side, side)) << percent;
        EXPECT_EQ(inMenus.GetBitmapFor(frame).GetLogicalSize(), wxSize(side, side)) << percent;
    }
}

TEST_F(IconSourceTest, FitsIntoASizeWithItsProportions) {
    const auto source = scaled(filled({20, 10}, red));
    EXPECT_EQ(source->scaledInside({10, 10}).GetSize(), wxSize(10, 5));
    // The tighter side decides: 90 / 20 = 4.5 and 30 / 10 = 3, so the picture grows by 3 to 60 x
    // 30.
    EXPECT_EQ(source->scaledInside({90, 30}).GetSize(), wxSize(60, 30));
    EXPECT_EQ(IconSourceColourized(source).scaledInside({10, 10}).GetSize(), wxSize(10, 5));
    // Without any bitmap there are no proportions to keep, and the call throws.
    EXPECT_THROW(IconSourceBitmaps({}).scaledInside({10, 10}), quor::Exception);
}

TEST_F(IconSourceTest, RecoloursPixelsAndKeepsTheirAlpha) {
    const wxColour original(200, 100, 50, 128);
    const auto source = scaled(filled({4, 4}, original));
    // The new colour has alpha 4, but the pixel keeps its own 128.
    EXPECT_EQ(pixelAt(IconSourceColourized(source, {SmartColour(wxColour(1, 2, 3, 4))}).bitmap(100), 1, 1),
              wxColour(1, 2, 3, 128));
    EXPECT_EQ(pixelAt(IconSourceInverted(source).bitmap(100), 1, 1), wxColour(55, 155, 205, 128));
    // Each channel moves by 255 minus the largest and the smallest one: 255 - 200 - 50 = 5, so
    // 200, 100, 50 become 205, 105, 55. The differences between the channels, and with them the
    // hue, stay. For the grey 10 below the shift is 235, which gives 245.
    EXPECT_EQ(pixelAt(IconSourceInvertLightness(source).bitmap(100), 1, 1), wxColour(205, 105, 55, 128));

    SmartColour followed(*wxBLUE);
    const Icon coloured = Icon(source).colourized(SmartColour(&followed));
    EXPECT_EQ(pixelAt(coloured.bitmapAtPercent(100), 1, 1), wxColour(0, 0, 255, 128));
    // The icon was already drawn in blue. The bitmap it kept must not be returned after this
    // change.
    followed.setFixedValue({1, 2, 3});
    EXPECT_EQ(pixelAt(coloured.bitmapAtPercent(100), 1, 1), wxColour(1, 2, 3, 128));

    // A wxImage has no alpha channel unless one is added, so this covers the path for opaque
    // pictures.
    wxImage photo(4, 4);
    photo.SetRGB(wxRect(0, 0, 4, 4), 10, 10, 10);
    const auto opaque = scaled(wxBitmap(photo));
    EXPECT_EQ(pixelAt(IconSourceColourized(opaque).bitmap(100), 1, 1), wxColour(10, 10, 10));
    EXPECT_EQ(pixelAt(IconSourceInvertLightness(opaque).bitmap(100), 1, 1), wxColour(245, 245, 245));
}

TEST_F(IconSourceTest, FollowsTheThemeAtOnceAlsoInsideOthers) {
    const auto themed = std::make_shared<IconSourceAutoTheme>(scaled(filled({4, 4}, *wxWHITE)));
    // The outer source has no theme of its own. It must still draw again when the mode changes, or
    // it would keep the inversion of the light picture.
    const IconSourceInverted inverted(themed);
    setThemeMode(ThemeMode::Light);
    EXPECT_EQ(pixelAt(themed->bitmap(100), 0, 0), *wxWHITE);
    EXPECT_EQ(pixelAt(inverted.bitmap(100), 0, 0), *wxBLACK);
    setThemeMode(ThemeMode::Dark);
    EXPECT_EQ(pixelAt(themed->bitmap(100), 0, 0), *wxBLACK);
    EXPECT_EQ(pixelAt(themed->scaledInside({8, 8}), 0, 0), *wxBLACK);
    EXPECT_EQ(pixelAt(inverted.bitmap(100), 0, 0), *wxWHITE);
}

TEST_F(IconSourceTest, BackgroundsFollowTheirColoursAndMoveTheirBorderInwards) {
    SmartColour fill(*wxGREEN);
    const auto background = [&](int width) {
        // The picture in front is fully transparent, so what the checks see is the background
        // alone. fill is passed by address and is followed, while the border colour is fixed.
        return IconSourceBackground(scaled(filled({16, 16}, clear)), SmartColour(&fill), SmartColour(*wxBLUE),
                                    width);
    };
    EXPECT_EQ(pixelAt(background(0).bitmap(100), 0, 0), *wxGREEN);
    EXPECT_EQ(pixelAt(background(1).bitmap(100), 0, 0), *wxBLUE);
    EXPECT_EQ(pixelAt(background(1).bitmap(100), 1, 1), *wxGREEN);
    const auto wide = background(4);
    // With a width of 4 the border starts two pixels inside the edge and leaves the outermost ones
    // clear. Its far corner is at 15 - 2 = 13.
    EXPECT_EQ(pixelAt(wide.bitmap(100), 1, 1).Alpha(), 0);
    EXPECT_EQ(pixelAt(wide.bitmap(100), 2, 2), *wxBLUE);
    EXPECT_EQ(pixelAt(wide.bitmap(100), 13, 13), *wxBLUE);
    fill.setFixedValue({9, 9, 9, 255});
    EXPECT_EQ(pixelAt(wide.bitmap(100), 8, 8), wxColour(9, 9, 9));
}

TEST_F(IconSourceTest, TextsHaveTheirColourAndATransparentGround) {
    SmartColour colour(red);
    const IconSourceText source("M", {32, 32}, 30, SmartColour(&colour));
    const wxBitmap bitmap = source.bitmap(200);
    const wxImage image = bitmap.ConvertToImage();
    int solid = 0;
    for (int y = 0; y < 64; ++y) {
        for (int x = 0; x < 64; ++x) {
            // Pixels at the edge of the letter are partly transparent, so the colour is checked on
            // the nearly opaque ones.
            if (image.GetAlpha(x, y) < 250) continue;
            ++solid;
            EXPECT_GT(image.GetRed(x, y), 250);
            EXPECT_LT(image.GetGreen(x, y), 5);
        }
    }
    // Of 64 * 64 = 4096 pixels more than 100 must be solid, so that something was drawn, and fewer
    // than 2000, so that the ground was not filled.
    EXPECT_GT(solid, 100);
    EXPECT_LT(solid, 2000);
    EXPECT_EQ(image.GetAlpha(0, 0), 0);
    colour.setFixedValue({0, 0, 255, 255});
    // A new text colour has to give a new bitmap instead of the one kept for 200 percent.
    EXPECT_FALSE(source.bitmap(200).IsSameAs(bitmap));
}

TEST_F(IconSourceTest, SvgPicturesFillTheirSizeAtEveryScale) {
    const auto source = [](int baseSize) {
        SvgDocument document;
        document.parse(R"(<svg viewBox="0 0 24 12"><rect width="24" height="12" fill="#0000ff"/></svg>)");
        return IconSourceSvg(std::move(document), baseSize);
    };
    // A base size of -1 or 0 takes the size of the view box, 24 x 12. A positive one sets the
    // longer side: 16 gives 16 x 8, and 150 percent of that is 24 x 12.
    const struct {
        int baseSize;
        int percent;
        wxSize size;
    } cases[] = {{-1, 100, {24, 12}}, {-1, 150, {36, 18}}, {16, 150, {24, 12}}, {0, 200, {48, 24}}};
    for (const auto& each : cases) {
        const wxBitmap bitmap = source(each.baseSize).bitmap(each.percent);
        ASSERT_EQ(bitmap.GetSize(), each.size) << each.baseSize << " " << each.percent;
        EXPECT_EQ(bitmap.GetScaleFactor(), each.percent / 100.0);
        EXPECT_EQ(pixelAt(bitmap, 0, 0), *wxBLUE);
        EXPECT_EQ(pixelAt(bitmap, each.size.x - 1, each.size.y - 1), *wxBLUE);
    }
    const wxBitmap fitted = source(-1).scaledInside({48, 48});
    // A picture twice as wide as high fills only 24 of the 48 rows. Row 24 lies inside it, row 10
    // in the clear part above.
    EXPECT_EQ(pixelAt(fitted, 0, 24), *wxBLUE);
    EXPECT_EQ(pixelAt(fitted, 0, 10).Alpha(), 0);
    EXPECT_FALSE(IconSourceSvg(SvgDocument()).bitmap(100).IsOk());

    const auto arrow = svgIcon("m 4,6 4,4 4,-4 z", red).source();
    EXPECT_TRUE(arrow->equals(*svgIcon("m 4,6 4,4 4,-4 z", red).source()));
    EXPECT_FALSE(arrow->equals(*svgIcon("m 4,6 4,4 4,-4 z", *wxBLUE).source()));
    EXPECT_FALSE(arrow->equals(*svgIcon("m 3,6 4,4 4,-4 z", red).source()));
}

TEST_F(IconSourceTest, AreEqualByTheirContent) {
    const auto one = scaled(filled({8, 8}, red));
    const auto same = scaled(filled({8, 8}, red));
    const auto other = scaled(filled({8, 8}, *wxBLUE));
    EXPECT_TRUE(one->equals(*same));
    EXPECT_FALSE(one->equals(*other));
    // 4 x 16 and 8 x 8 have equally many pixels of the same colour, so comparing the pixel data
    // without the size would call them equal.
    EXPECT_FALSE(one->equals(*scaled(filled({4, 16}, red))));
    // The same pixels in another class of source are not equal.
    EXPECT_FALSE(one->equals(IconSourceFixed(filled({8, 8}, red))));
    EXPECT_TRUE(IconSourceColourized(one).equals(IconSourceColourized(same)));
    EXPECT_FALSE(IconSourceColourized(one).equals(IconSourceColourized(same, {SmartColour(red)})));
    EXPECT_FALSE(IconSourceIco(std::vector{filled({16, 16}, red)})
                     .equals(IconSourceIco(std::vector{filled({16, 16}, *wxBLUE)})));
}

TEST_F(IconSourceTest, BaseSizesTellWhichFrameIsWhichScale) {
    const std::vector frames{filled({32, 32}, red), filled({16, 16}, red), filled({48, 48}, red)};
    // Without a base size the smallest frame counts as 100 percent, and the largest is 48 * 100 /
    // 16 = 300. With a base size of 32 it is 48 * 100 / 32 = 150.
    const struct {
        int baseSize;
        int used;
        int largest;
    } cases[] = {{-1, 16, 300}, {0, 16, 300}, {32, 32, 150}};
    for (const auto& each : cases) {
        const IconSourceIco source(frames, each.baseSize);
        EXPECT_EQ(source.baseSize(), each.used);
        EXPECT_EQ(source.baseScale(), each.largest);
    }
}
