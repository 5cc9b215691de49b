/*
 * Checks how texts are measured and drawn, both with bitmap fonts, which are found by face name,
 * and with vector fonts, whose files are embedded in the setup. A `FontManager` turns a
 * `GaugeFont` into shared `FontMetrics`, and these measure a text or draw it on a black
 * `TextCanvas`, whose raw pixels are then compared. Expected values come from fixed numbers, from
 * fontTools, from AGG itself or from a second drawing that must look the same. `fonts` is the
 * manager of the open setup, while some tests make another in `Mode::Device` to compare the two.
 */
#include "graphics/fonts/font_metrics.h"

#include <numbers>
#include <sstream>

#include <agg_font_freetype.h>
#include <gtest/gtest.h>

#include "framework/base/paths.h"
#include "framework/services/files.h"
#include "framework/services/known_folders.h"
#include "graphics/fonts/font_manager.h"
#include "graphics/fonts/font_setup.h"
#include "widgets/properties/choice_policies.h"

namespace {

class FontDrawing : public testing::Test, protected FontSetup {
  protected:
    // White on black gives only the bytes 0 and 255 unless edges are blended, so one byte of
    // another value proves smoothing.
    static bool isSmooth(FontManager& fonts, const GaugeFont& font) {
        TextCanvas canvas;
        fonts.getMetrics(font)->drawText(canvas.surface, "Oil 98", {5, 5}, canvas.white);
        return canvas.hasGrey();
    }
    std::string pixelsOf(const GaugeFont& font, const char* text) {
        TextCanvas canvas;
        fonts.getMetrics(font)->drawText(canvas.surface, text, {5, 5}, canvas.white);
        return canvas.pixels();
    }

    // The base class `FontSetup` is constructed before this member, so `setup` already exists
    // here.
    FontManager& fonts = FontManager::of(*setup);
};

TEST_F(FontDrawing, LegacySizeIsTheCellAndOtherwiseTheEm) {
    // With legacy mapping, 18 is the height of the whole cell: the em shrinks to 16, and four
    // digits of 9 pixels fill 36 by 18. Without it, 18 is the em and the line grows to 21.
    GaugeFont font("Arial", 18);
    EXPECT_EQ(16, fonts.getMetrics(font)->measures().em);
    EXPECT_EQ(15, fonts.getMetrics(font)->measures().baseline);
    EXPECT_EQ(wxSize(9 * 4, 18), fonts.getMetrics(font)->textExtent("1234"));
    font.useLegacyFontMapping = false;
    EXPECT_EQ(18, fonts.getMetrics(font)->measures().em);
    EXPECT_EQ(21, fonts.getMetrics(font)->lineHeight());
    // This face takes its size as the em although legacy mapping is left at its default.
    EXPECT_EQ(18, fonts.getMetrics({"MARNET Next UI", 18})->measures().em);
}

TEST_F(FontDrawing, AdvancesAreThoseOfFontToolsWithinAPixel) {
    // The text goes to the command line without quotes, so it must not contain blanks or
    // characters that are special to the shell.
    const std::string text = "Wil0@g";
    // The script scales each advance from font units to 40 pixels per em: 1024 units in an em of
    // 2048 would give 20.
    std::istringstream advances(
        printedByFontTools("f = TTFont(sys.argv[1])\n"
                           "for c in sys.argv[2]:\n"
                           "  print(f[\"hmtx\"][f.getBestCmap()[ord(c)]][0] * 40 / "
                           "f[\"head\"].unitsPerEm)",
                           fileOfFamily("DejaVu Sans") + " " + text));
    GaugeFont installed("DejaVu Sans", 40);
    installed.useLegacyFontMapping = false;
    const GaugeFont vector = embedded("DejaVu Sans", 40);
    for (const char character : text) {
        double expected = 0;
        ASSERT_TRUE(advances >> expected);
        EXPECT_NEAR(expected, fonts.getMetrics(installed)->charWidth(character), 1);
        EXPECT_NEAR(expected, fonts.getMetrics(vector)->charWidth(character), 1);
    }
}

TEST_F(FontDrawing, VectorFontsMeasureAsAggDoes) {
    agg::font_engine_freetype_int32 engine;
    agg::font_cache_manager cache(engine);
    ASSERT_TRUE(engine.load_font(fileOfFamily("DejaVu Sans").c_str(), 0, agg::glyph_ren_agg_gray8));
    for (const uint16_t size : {11, 20, 64}) {
        engine.height(size);
        // The first glyph of each size must have no predecessor, or it could be kerned against the
        // last one of the previous text.
        cache.reset_last_glyph();
        double width = 0, rise = 0;
        for (const char character : std::string("AVATAR To 12")) {
            width += cache.glyph(character)->advance_x;
            // This adds the kerning between the previous glyph and the current one. Only the sum
            // counts, so it may follow the advance.
            cache.add_kerning(&width, &rise);
        }
        // The descender is negative, so subtracting it adds the depth below the baseline to the
        // size. Fractions are cut off, not rounded.
        EXPECT_EQ(wxSize(int(width), int(size - engine.descender())),
                  fonts.getMetrics(embedded("DejaVu Sans", size))->textExtent("AVATAR To 12"));
    }
}

TEST_F(FontDrawing, ATextWithKerningEndsWhereItIsMeasured) {
    const auto metrics = fonts.getMetrics(embedded("DejaVu Sans", 40));
    // `charWidth` knows no neighbour, so the pair, which is kerned, must be narrower than the sum
    // of its letters.
    EXPECT_LT(metrics->textExtent("AV").x, metrics->charWidth('A') + metrics->charWidth('V'));
    TextCanvas canvas;
    const std::string text = "AVATAR To ";
    // An H drawn alone at the measured end of the text must end where the H at the end of the
    // whole text does. One pixel is allowed because the lone H starts at a whole pixel.
    EXPECT_NEAR(
        metrics->drawText(canvas.surface, "H", {metrics->textExtent(text).x, 0}, canvas.white).GetRight(),
        metrics->drawText(canvas.surface, text + "H", {0, 0}, canvas.white).GetRight(), 1);
}

TEST_F(FontDrawing, TheBaselineOfAVectorFontLiesItsSizeBelowTheTop) {
    const auto metrics = fonts.getMetrics(embedded("DejaVu Sans", 20));
    TextCanvas canvas;
    const wxRect box = metrics->drawText(canvas.surface, "H", {10, 5}, {0, 255, 0, 7});
    // The top is at 5 and the size is 20, so the baseline is at 25. An H stands on it without a
    // descender, which makes 25 the lower edge of its box.
    EXPECT_EQ(25, box.y + box.height);
    EXPECT_EQ(box, canvas.inked());
    // The colour has an alpha of 7, yet pixels of full green must appear. The explicit length is
    // needed because the string begins with a zero byte.
    EXPECT_NE(std::string::npos, canvas.pixels().find(std::string("\0\xFF\0", 3))) << "opaque";
    EXPECT_EQ(wxRect(), metrics->drawText(canvas.surface, "  ", {10, 5}, canvas.white));
    // Both texts cross the edges of the canvas of 400 by 120 pixels. Nothing is compared; the
    // calls only have to return.
    metrics->drawText(canvas.surface, "Over the edges", {-30, -12}, canvas.white);
    metrics->drawText(canvas.surface, "Over the edges", {390, 110}, canvas.white);
}

TEST_F(FontDrawing, LinesStandBelowOneAnotherInBothKinds) {
    for (GaugeFont font : {GaugeFont("Arial", 20), embedded("DejaVu Sans", 20)}) {
        for (const int16_t crop : {0, 12}) {
            font.cropY = crop;
            const auto metrics = fonts.getMetrics(font);
            // A crop height replaces the line height of the face: with 12, two lines are 24 pixels
            // high. Zero means no crop.
            const int line = crop ? crop : metrics->measures().lineHeight;
            // The widest line gives the width, and "\r\n" counts as a single break.
            EXPECT_EQ(wxSize(metrics->textExtent("Water").x, 2 * line), metrics->textExtent("Oil\r\nWater"));
            TextCanvas apart;
            metrics->drawText(apart.surface, "Oil", {5, 5}, apart.white);
            metrics->drawText(apart.surface, "Water", {5, 5 + line}, apart.white);
            EXPECT_TRUE(apart.pixels() == pixelsOf(font, "Oil\r\nWater"));
        }
    }
}

TEST_F(FontDrawing, ATransformTurnsVectorTextAndIsForgotten) {
    const auto metrics = fonts.getMetrics(embedded("DejaVu Sans", 20));
    const agg::trans_affine_rotation clockwise(std::numbers::pi / 2);
    TextCanvas canvas;
    const wxRect turned =
        metrics->drawText(canvas.surface, "HHH", {50, 0}, canvas.white, {.transform = &clockwise});
    // Drawn second with the same metrics, so a transform that lingered would turn this text too.
    const wxRect plain = metrics->drawText(canvas.surface, "HHH", {0, 0}, canvas.white);
    // The text turns about the start of its baseline, here (50, 20). What reached up from the
    // baseline now reaches right from x = 50, and the distance `plain.x` from the start now points
    // down, so width and height change places.
    EXPECT_EQ(wxRect(50, 20 + plain.x, plain.height, plain.width), turned);
}

TEST_F(FontDrawing, FontsWithoutAFaceMeasureNothing) {
    GaugeFont missing("Gone", 20);
    missing.embedded = true;
    const GaugeFont broken = embedded("DejaVu Serif", 20);
    // The item stays in the setup, but its data is no longer a font file. `missing`, by contrast,
    // has no item at all.
    embeddedFontItems(*setup).front().insertData(std::string(100, 'x'));
    for (const GaugeFont& font : {GaugeFont(), GaugeFont("", 14), GaugeFont("Arial", 0), missing, broken}) {
        EXPECT_EQ(wxSize(0, 0), fonts.getMetrics(font)->textExtent("Oil"));
        EXPECT_TRUE(TextCanvas().pixels() == pixelsOf(font, "Oil"));
    }
}

TEST_F(FontDrawing, MetricsOutliveTheirFileAndNewOnesFollowUndo) {
    const GaugeFont font = embedded("DejaVu Sans", 20);
    const auto shown = fonts.getMetrics(font);
    // The same font gives the same object as long as the setup is unchanged.
    EXPECT_EQ(shown, fonts.getMetrics(font));
    const int width = shown->charWidth('W');
    eraseFont(*setup, font.name);
    // The answer for the erased font must not be kept either, or the undo below would still find a
    // width of 0.
    EXPECT_EQ(0, fonts.getMetrics(font)->charWidth('W'));
    history.undo();
    EXPECT_EQ(width, fonts.getMetrics(font)->charWidth('W'));

    // `other` and its setup end with the block, and only this pointer keeps the metrics alive.
    // They must still draw like the font in this setup, which the undo above has brought back.
    std::shared_ptr<FontMetrics> orphan;
    {
        FontSetup other;
        orphan = FontManager::of(*other.setup).getMetrics(other.embedded("DejaVu Sans", 20));
        eraseFont(*other.setup, font.name);
    }
    TextCanvas canvas;
    orphan->drawText(canvas.surface, "Still here", {5, 5}, canvas.white);
    EXPECT_TRUE(canvas.pixels() == pixelsOf(font, "Still here"));
}

TEST_F(FontDrawing, WhichFacesAreSmooth) {
    using quor::ProgramFolder;
    const auto list = [](ProgramFolder folder, const char* name, const char* text) {
        quor::writeFileBytes(quor::appendPath(quor::getAppDataFolder(folder), name), text);
    };
    // The lists name faces as section headings, in the user's folder and in the shared one. Lines
    // that make no sense, a byte order mark before the first heading and both kinds of line ending
    // must not hide a face. They are written before `device` is made.
    list(ProgramFolder::UserData, "cleartype.ini", "[Liberation Serif]\nkey=1\nnonsense\n");
    list(ProgramFolder::SharedData, "cleartype.ini", "\xEF\xBB\xBF[Liberation Mono]\r\n");
    list(ProgramFolder::SharedData, "logfontbypass.txt", "Other\r\nLiberation Mono\r\n");
    FontManager device(setup.get(), FontManager::Mode::Device);
    for (const char* const face : {"Brisel", "Liberation Serif", "Liberation Mono"})
        EXPECT_TRUE(isSmooth(device, {face, 20})) << face;
    // The bypass list makes 20 the em of this face, where legacy mapping would make it the cell.
    EXPECT_EQ(20, device.getMetrics({"Liberation Mono", 20})->measures().em);

    GaugeFont arial("Arial", 20);
    // No list names Arial, so it has hard edges in `device` but smooth ones in `fonts`, until
    // `useClearType` takes the greys away there too.
    EXPECT_FALSE(isSmooth(device, arial));
    EXPECT_TRUE(isSmooth(fonts, arial));
    arial.useClearType = true;
    EXPECT_FALSE(isSmooth(fonts, arial));

    GaugeFont vector = embedded("DejaVu Sans", 20);
    EXPECT_TRUE(isSmooth(device, vector));
    vector.enableAA = quor::YesNoDefault::No;
    EXPECT_FALSE(isSmooth(fonts, vector));
}

TEST_F(FontDrawing, TextsAreAsLongOnTheScreenAsOnTheDisplay) {
    FontManager device(nullptr, FontManager::Mode::Device);
    // The two managers may differ in smoothing, but a text must take the same room at each size
    // from 8 to 29.
    for (uint16_t size = 8; size < 30; ++size)
        EXPECT_EQ(device.getMetrics({"Arial", size})->textExtent("Minimum Water 105"),
                  fonts.getMetrics({"Arial", size})->textExtent("Minimum Water 105"));
}

TEST_F(FontDrawing, EachStyleShowsAlsoWhereTheFamilyHasNoFaceForIt) {
    for (const char* const family : {"Arial", "DejaVu Math TeX Gyre"}) {
        // A set drops duplicates, so a style that looked like another would leave fewer than eight
        // pictures.
        std::set<std::string> pictures;
        GaugeFont font(family, 40);
        font.useLegacyFontMapping = false;
        for (font.style = 0; font.style < 8; ++font.style) pictures.insert(pixelsOf(font, "Oil"));
        EXPECT_EQ(8u, pictures.size()) << family;
    }
}

TEST_F(FontDrawing, OnlyBitmapFontsBorrowMissingCharacters) {
    // A code point for private use at the very end of Unicode, for which no font is expected to
    // have a glyph. Its picture is therefore that of a missing character, and a flag that looks
    // different must have come from another font.
    const char* const none = "\U0010FFF0";
    EXPECT_FALSE(pixelsOf({"Liberation Sans", 30}, "⚑") == pixelsOf({"Liberation Sans", 30}, none));
    const GaugeFont vector = embedded("Liberation Sans", 30);
    EXPECT_TRUE(pixelsOf(vector, "⚑") == pixelsOf(vector, none));
}

} // namespace
