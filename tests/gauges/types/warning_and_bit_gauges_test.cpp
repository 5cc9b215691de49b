/*
 * Checks gauges that show states as coloured areas, and the table in which the elements of a bit
 * gauge are edited. LightGauges draws the page into a picture and looks for the rectangle that
 * encloses a given colour, so expected positions are exact to the pixel. BitGaugeRows puts a real
 * property form into a window and works it with mouse and keys. Both also read the stored items,
 * because old or incomplete ones have to be completed when they are met.
 */
#include "gauges/types/bit_gauge.h"
#include "gauges/types/bit_gauge_item_model.h"
#include "gauges/types/drawn_setup.h"
#include "gauges/types/warning_gauge.h"
#include "support/window_test.h"
#include "widgets/buttons/button.h"
#include "widgets/graphics/theme_colours.h"
#include "widgets/grid/model_grid.h"
#include "widgets/properties/property_form.h"
#include "widgets/windows/app.h"

namespace {

class LightGauges : public testing::Test, protected DrawnSetup {
  protected:
    // Writes to items directly, past the setters of the gauges, but still as an undo step. This is
    // how the tests produce contents that a setter might not.
    void change(const std::function<void()>& write) {
        const SetupUndoScope step(*setup, "Change");
        write();
    }
    const quor::ColourRgba lit = page.look.fill;
};

class BitGaugeRows : public WindowTest, protected DrawnSetup {
  protected:
    // The theme belongs to the whole application, so it must be put back for the tests that
    // follow.
    ~BitGaugeRows() override { qwx::App::useTheme(qwx::ThemeMode::Native); }

    // Searches depth first, looking at a child before its descendants, and returns null when no
    // table is found.
    static BitGaugeItemsEditor* tableIn(wxWindow& window) {
        for (wxWindow* const child : window.GetChildren()) {
            if (auto* const table = dynamic_cast<BitGaugeItemsEditor*>(child)) return table;
            if (auto* const table = tableIn(*child)) return table;
        }
        return nullptr;
    }
};

// Reads the items and not the gauge. An element without a stored mask counts as 0, so such a gap
// becomes visible in the result.
std::vector<uint32_t> storedMasks(const Gauge& gauge) {
    std::vector<uint32_t> masks;
    for (const auto& element : gauge.item()->getGroup(TID_GROUP)->items())
        masks.push_back(element->getValueOr<uint32_t>(VID_LONG_BITMASK, 0));
    return masks;
}

} // namespace

TEST_F(LightGauges, AWarningIsLitByAnyValueButZero) {
    const auto warning = addGauge<WarningGauge>(GAUGE_WARNING, {10, 20, 30, 40});
    // The border takes one pixel on each side: the box {10, 20, 30, 40} leaves {11, 21, 28, 38}
    // for the background.
    EXPECT_EQ(boundsOfColour(picture(), page.look.background), wxRect(11, 21, 28, 38));
    set(*warning, {{"inputPreviewValue", "-1"}});
    EXPECT_EQ(boundsOfColour(picture(), lit), wxRect(11, 21, 28, 38));
    warning->setBorderless(true);
    EXPECT_EQ(boundsOfColour(picture(), lit), warning->boundingRect());
    // A preview value lights the gauge but does not replace an input.
    EXPECT_EQ(problemsOf(*warning), "Missing input");
}

TEST_F(LightGauges, AWarningTakesItsColourFromTheValueOrAMap) {
    const auto warning = addGauge<WarningGauge>(GAUGE_WARNING);
    warning->setInputChannel(&addChannel("Tint"));
    set(*warning, {{"Warning/direct", "1"}, {"inputPreviewValue", "16711935.9"}});
    EXPECT_EQ(boundsOfColour(picture(), {255, 0, 255}), warning->boundingRect());

    ColourGradient grey;
    grey.setStyle(ColourGradient::Style::Monochrome);
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { assign(*warning, "colourMap", grey); }));
    EXPECT_EQ(boundsOfColour(picture(), {255, 255, 255}), warning->boundingRect());
    // Turning off the direct colour takes the map away in the same step but leaves the input
    // connected.
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { warning->setDirect(false); }));
    EXPECT_EQ(textOf(*warning, "colourMap"), "{None}");
    EXPECT_EQ(textOf(*warning, "input"), "Tint");

    assign(*warning, "colourMap", grey);
    warning->setDirect(false);
    EXPECT_EQ(textOf(*warning, "colourMap"), "{None}");
    // With an input of its own for the colour, neither the direct colour nor the map can be
    // chosen, so both rows are disabled.
    warning->setInput(RID_COLOUR_SOURCE, warning->mainInputChannel());
    EXPECT_FALSE(row(*warning, "Warning/direct").isEnabled() || row(*warning, "colourMap").isEnabled());
}

TEST_F(LightGauges, BitsStandInTheirDirection) {
    const auto bits = addGauge<BitGauge>(GAUGE_BIT, {0, 0, 1, 1});
    // The value 1 sets bit 0 alone, so the lit area found below is the box of that bit.
    bits->setPreviewValue(1);
    const struct {
        Settings settings;
        wxSize size;
        wxRect first;
    } cases[] = {{{}, {155, 15}, {0, 0, 15, 15}},
                 {{{"bit/direction", "Pos 0 Right"}}, {155, 15}, {140, 0, 15, 15}},
                 {{{"bit/direction", "Pos 0 Bottom"},
                   {"bitCount", "4"},
                   {"bit/boxHeight", "10"},
                   {"bit/spacing", "2"}},
                  {15, 46},
                  {0, 36, 15, 10}},
                 {{{"bit/direction", "Pos 0 Top"}, {"bit/styleCircles", "1"}}, {15, 66}, {0, 0, 15, 15}},
                 {{{"bit/boxHeight", "20"}}, {20, 86}, {0, 0, 20, 20}}};
    for (const auto& each : cases) {
        set(*bits, each.settings);
        EXPECT_EQ(bits->boundingRect(), wxRect(each.size));
        EXPECT_EQ(boundsOfColour(picture(), lit), each.first);
    }
    // The size follows from the boxes, so a rectangle of another size at the same place must write
    // nothing.
    EXPECT_TRUE(changesNothing(*setup, [&] { bits->setRect({0, 0, 5, 5}); }));

    // For a direction outside the known ones no lit box is drawn. Without any elements, the gauge
    // still keeps the size of one box.
    change([&] { bits->item()->insertValueT<uint8_t>(VID_DIRECTION, 7); });
    EXPECT_TRUE(boundsOfColour(picture(), lit).IsEmpty());
    change([&] { bits->item()->deleteItems(TID_GROUP); });
    EXPECT_EQ(bits->boundingRect(), wxRect(0, 0, 20, 20));
}

TEST_F(LightGauges, AnOldBitCountBecomesElementsInAStepOfItsOwn) {
    const auto other = getPageItem(*setup, 2);
    change([&] {
        // Clears the page first, so that the gauge made here is the one that front() returns
        // below.
        other->deleteItems(TID_GAUGE);
        const auto item = other->appendItem(TID_GAUGE);
        item->insertValueT<uint16_t>(VID_GAUGE, GAUGE_BIT);
        item->insertValueT<uint16_t>(VID_COUNT, 5);
    });
    BarePage oldPage(*setup, 2);
    GaugeModel old(oldPage);
    // The stored item has just a count. Reloading turns it into one element per bit, with the
    // masks 1 << 0 to 1 << 4, and drops the count.
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { old.reload(); }));
    auto& bits = dynamic_cast<BitGauge&>(*old.allGauges().front());
    EXPECT_EQ(storedMasks(bits), (std::vector<uint32_t>{1, 2, 4, 8, 16}));
    EXPECT_FALSE(bits.item()->hasValue(VID_COUNT));
    history.undo();
    // Undo brings back the old form, which the gauge must still understand.
    EXPECT_EQ(bits.bitCount(), 5);

    history.redo();
    // An element that loses its mask gets the one for its position back, for index 3 the value 1
    // << 3 = 8.
    change([&] { bits.item()->itemAt(TID_GROUP, 3)->deleteValue(VID_LONG_BITMASK); });
    EXPECT_EQ(storedMasks(bits)[3], 8u);
}

TEST_F(LightGauges, AFileExplorerHasTwoStylesAlsoInAnOldSetup) {
    const auto explorer = addGauge(GAUGE_FILE_EXPLORER, {0, 0, 320, 240});
    const int line = FontManager::of(*setup).getMetrics(page.look.font)->lineHeight();
    // The coloured band starts below two lines of text and leaves one pixel for the border at each
    // side of the 320.
    EXPECT_EQ(boundsOfColour(picture(), {30, 144, 255}), wxRect(1, 2 * line + 10, 318, line + 2));

    EXPECT_TRUE(isOneUndoStep(*setup, [&] {
        assign(*explorer, "FileExplorerGauge/selectedTextColour", quor::ColourRgba{1, 2, 3});
    }));
    // Red is stored in the lowest byte, so {1, 2, 3} becomes 0x030201. The other style must keep
    // its colour.
    EXPECT_EQ(explorer->item()->itemAt(TID_GROUP, 1)->getInteger(VID_TEXT_RGB), 0x030201u);
    EXPECT_EQ(explorer->item()->itemAt(TID_GROUP, 0)->getColour(VID_TEXT_RGB, {}), page.look.text);

    // Both styles must come back at once, with the font of the page's look.
    change([&] { explorer->item()->deleteItems(TID_GROUP); });
    ASSERT_EQ(explorer->item()->itemCount(TID_GROUP), 2u);
    EXPECT_EQ(GaugeFont(*explorer->item()->itemAt(TID_GROUP, 1)), page.look.font);
}

TEST_F(BitGaugeRows, AreEditedInATableOfTheForm) {
    const auto bits = addGauge<BitGauge>(GAUGE_BIT);
    bits->setBitCount(3);
    frame->SetSize(480, 940);
    // The form is built anew for each theme after the old one is destroyed. The last one, in dark
    // colours, stays open for the clicks below.
    for (const auto mode : {qwx::ThemeMode::Light, qwx::ThemeMode::Dark}) {
        frame->DestroyChildren();
        qwx::App::useTheme(mode);
        qwx::registerThemeColours();
        auto* const form = new qwx::PropertyForm(frame);
        form->setObject(&bits->properties().tree());
        frame->SendSizeEvent();
        settle();
        keepPicture(*form, mode == qwx::ThemeMode::Dark ? "bit_gauge_dark" : "bit_gauge_light");
    }
    BitGaugeItemsEditor* const table = tableIn(*frame);
    ASSERT_TRUE(table);
    const auto clickCell = [&](int row, int column) {
        const wxRect cell = table->grid().cellClientRect(row, column);
        click(table->grid().viewport(), cell.GetPosition() + cell.GetSize() / 2);
    };
    using Action = ItemTable::Editor::Action;

    // The third element had the mask 4. Typing 33 leaves the mask 2, which is bit 1, the remainder
    // of 33 divided by 32.
    clickCell(2, 1);
    type("33");
    press(WXK_RETURN);
    settle();
    EXPECT_EQ(storedMasks(*bits), (std::vector<uint32_t>{1, 2, 2}));

    // Add puts a copy of the selected row after it, so the mask 1 appears twice.
    clickCell(0, 0);
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { click(*table->editor().button(Action::Add)); }));
    EXPECT_EQ(storedMasks(*bits), (std::vector<uint32_t>{1, 1, 2, 2}));
    settle();
    clickCell(3, 0);
    click(*table->editor().button(Action::Remove));
    EXPECT_EQ(bits->bitCount(), 3);
    EXPECT_EQ(textOf(*bits, "bit/items"), "{items}");

    // The gauges go while the form is still open. It has to stand this, and pending events are
    // handled before its windows are destroyed.
    model.clear();
    settle();
    frame->DestroyChildren();
}
