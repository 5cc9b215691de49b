/*
 * Checks how the fonts of a setup are collected, traced to their users, replaced and deleted. The
 * constructor fills one page with gauges whose fonts are partly equal, partly different and partly
 * absent; the tests then list, change or delete by font and look at the items that remain. Edits
 * go through the undo history, so that each can be checked as a single step.
 */
#include "graphics/fonts/font_uses.h"

#include <gmock/gmock.h>

#include "graphics/fonts/font_manager.h"
#include "graphics/fonts/font_setup.h"
#include "graphics/fonts/gauge_font_model.h"
#include "support/edit_checks.h"

namespace {

class FontUses : public testing::Test, protected FontSetup {
  protected:
    FontUses() {
        arial.offsetX = 1;
        GaugeFont clear = arial;
        // Oil differs from `arial` only in this flag and still counts as a user of the same font.
        clear.useClearType = true;
        page.setString(VID_NAME, "Race");
        arial.writeToItem(page);
        addWithFont(page, TID_GAUGE, "Oil", clear).insertValueT<int16_t>(VID_POSX, 30);
        addWithFont(page, TID_GAUGE, "Lap", other);
        addWithFont(page, TID_GAUGE, "Bar", {});
        // The font belongs to an entry inside the gauge, and the use is reported under the name of
        // the gauge.
        addWithFont(addWithFont(page, TID_GAUGE, "Messages", {}), TID_GROUP, "entry", arial);
        // Fonts on the page `PAGE_FONTS` do not count as used.
        addWithFont(addPage(contents, PAGE_FONTS), TID_GAUGE, "file", {"File", 14});
    }

    std::vector<std::string> usesOf(const GaugeFont& font) const {
        std::vector<std::string> texts;
        for (const FontUse& use : findFontUses(*setup, font)) texts.push_back(use.text.toUtf8());
        return texts;
    }
    // Draws the text where the display would put it, at the gauge's position plus the font's
    // offset.
    std::string pictureOfFirstGauge() const {
        const SetupItemAdaptor gauge = page.getItem(TID_GAUGE, 0);
        const GaugeFont font(gauge);
        const wxPoint position(gauge.getValueOr<int16_t>(VID_POSX, 0) + font.offsetX,
                               gauge.getValueOr<int16_t>(VID_POSY, 0) + font.offsetY);
        TextCanvas canvas;
        FontManager(nullptr, FontManager::Mode::Device)
            .getMetrics(font)
            ->drawText(canvas.surface, "98", position, canvas.white);
        return canvas.pixels();
    }

    GaugeFont arial{"Arial", 18};
    const GaugeFont other{"Arial", 9};
    SetupItemAdaptor page = addPage(contents, 1);
};

TEST_F(FontUses, EachFontIsListedOnce) {
    GaugeFontModel model;
    model.rebuild(*setup);
    // Four places use a font, but they amount to two rows, with size 9 before 18.
    EXPECT_THAT(model.rows(), testing::ElementsAre(other, arial));
    // An offset alone, here `offsetX` = 1, is enough for "Cropped".
    EXPECT_EQ("Arial, 18pt (Cropped)", model.getText(model.index(1, 0)).toUtf8());
    int changes = 0;
    // Connected after the first rebuild, so it counts only the second, which finds the same fonts
    // and must stay silent.
    model.changed.connect([&](auto&&...) { ++changes; });
    model.rebuild(*setup);
    EXPECT_EQ(0, changes);

    EXPECT_THAT(usesOf(arial), testing::ElementsAre("Gauge: Oil", "Gauge: Messages", "Screen: Race"));
    EXPECT_TRUE(usesOf({"File", 14}).empty());
    EXPECT_TRUE(usesOf({"", 14}).empty());
}

TEST_F(FontUses, ReplacingKeepsTextsInPlace) {
    GaugeFont shifted = arial;
    shifted.offsetX = 3;
    shifted.offsetY = -5;
    const std::string before = pictureOfFirstGauge();
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { updateFontDefinitions(*setup, arial, shifted); }));
    history.undo();
    EXPECT_THAT(fontsInUse(*setup), testing::ElementsAre(other, arial));
    history.redo();
    EXPECT_THAT(fontsInUse(*setup), testing::ElementsAre(other, shifted));
    // The position makes up for the new offset: 30 + 1 = 28 + 3. Vertically, the gauge moves to 5
    // to balance the offset of -5.
    EXPECT_EQ(28, page.getItem(TID_GAUGE, 0).getValueOr<int16_t>(VID_POSX, 0));
    EXPECT_TRUE(before == pictureOfFirstGauge());
    // Neither a font replaced by itself nor an invalid replacement may touch the setup.
    EXPECT_TRUE(changesNothing(*setup, [&] {
        updateFontDefinitions(*setup, shifted, shifted);
        updateFontDefinitions(*setup, shifted, {});
    }));
}

TEST_F(FontUses, DeletingTakesGaugesButNoPage) {
    EXPECT_TRUE(changesNothing(*setup, [&] { deleteGaugesWithFont(*setup, {"Unused", 12}); }));
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { deleteGaugesWithFont(*setup, arial); }));
    EXPECT_THAT(usesOf(arial), testing::ElementsAre("Screen: Race"));
    // Oil and Messages go, Lap and Bar stay. The page uses the font as well but is kept.
    EXPECT_EQ(2, page.itemCount(TID_GAUGE));
}

} // namespace
