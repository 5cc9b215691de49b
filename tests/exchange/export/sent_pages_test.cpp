/*
 * Exports a test setup to a device image, opens that image as a setup again, and compares the
 * pages drawn from both. The gauges and the smoothing are added to the setup first, because the
 * export works on a saved copy that later changes wouldn't reach. Both sides go through the same
 * preview drawing and are shrunk to a quarter of the width and height, which evens out differences
 * in single pixels. The parameter is the display type, and the whole path runs once for each of
 * them.
 */
#include "exchange/command_line/test_setup.h"
#include "exchange/export/device_image.h"
#include "exchange/export/export_setup.h"
#include "exchange/whole_setup.h"
#include "setup/displaytypes/display_type_info.h"
#include "setup/model/setup_undo_scope.h"
#include "setup/store/session.h"
#include "setup/store/setup_item_adaptor.h"

namespace {

/// Draws the pages of a setup, and what is sent for them.
class SentPages : public testing::TestWithParam<uint16_t>, protected WholeSetup {
  protected:
    // addDials dereferences the page with this number unchecked, so the setup of each display
    // under test has to contain it.
    static constexpr uint16_t pageOfDials = 100;

    SentPages() : WholeSetup(GetParam()) {}

    /// Adds needles and dials that are turned or have long labels. A lamp stands in the corner that each of
    /// them leaves free, and one behind it. The needles are dull, as the display smooths their edges in
    /// another way.
    void addDials() const {
        const ScreenPage& page = *shown->part<Screen>().page(pageOfDials);
        // All places derive from half the height. At a height of 480, half is 240 and the third
        // column, with the arc, spans x from 480 to 600, so the page has to be at least 1.25 times
        // as wide as it is high.
        const int half = page.screenSize().y / 2;
        wxImage picture(half / 2, half / 2);
        picture.SetRGB(wxRect(picture.GetSize()), 60, 160, 60);
        // Covers the top left quarter only, so that the picture has both see-through and solid
        // pixels.
        picture.SetRGB(wxRect(picture.GetSize() / 2), 255, 0, 255); // becomes transparent
        shown->part<GraphicModel>().addTemporary(Graphic::temporaryFromBitmap("masked.png", picture));

        using Settings = std::vector<std::pair<const char*, const char*>>;
        const Settings dial{{"gauge/fillColour", "#8c8c8c"}};
        // The image is referred to by the name under which it was added to the graphics above; the
        // two names have to match.
        const Settings needle{{"gauge/lineColour", "#8c8c8c"},
                              {"gauge/backgroundImage", "masked.png"},
                              {"gauge/transparent", "1"}};
        const struct {
            uint16_t type;
            wxRect area;
            Settings settings;
        } gauges[] = {
            {GAUGE_ROUND_TACHO,
             {0, 0, half - 10, half - 10},
             {{"gauge/endValue", "8000"}, {"gauge/segmentSize", "1000"}}},
            {GAUGE_ROUND_TACHO,
             {half + 30, 4, half - 30, half - 30},
             {{"gauge/endValue", "12000"}, {"gauge/segmentSize", "2000"}, {"gauge/angleDegrees", "30.4"}}},
            {GAUGE_ROUND_TACHO,
             {0, half, half / 2, half / 2},
             {{"gauge/endValue", "150"},
              {"gauge/segmentSize", "50"},
              {"gauge/angleDegrees", "-90"},
              {"gauge/Needle/startAngle", "0"},
              {"gauge/Needle/endAngle", "360"}}},
            {GAUGE_RTACHO_BMP, {half, half, half / 2, half / 2}, {{"gauge/angleDegrees", "60"}}},
            {GAUGE_ARC, {2 * half, half, half / 2, half / 2}, {{"gauge/angleDegrees", "200"}}}};
        for (const auto& [type, area, settings] : gauges) {
            // An area of 230 by 230 gets lamps of 25 by 25, one at its corner and one 150 to the
            // right and 100 down. They are created before the gauge that the second one is to lie
            // behind.
            const wxSize lamp = area.GetSize() / 9;
            for (const wxPoint place : {wxPoint(0, 0), wxPoint(6 * lamp.x, 4 * lamp.y)})
                page.gaugeModel().createGauge(GAUGE_WARNING, {area.GetPosition() + place, lamp});
            Gauge& gauge = *page.gaugeModel().createGauge(type, area);
            // The gauge's own settings are followed by the list that its kind shares. No name
            // occurs in both, so neither overwrites the other.
            for (const Settings& list : {settings, type == GAUGE_ROUND_TACHO ? dial : needle})
                for (const auto& [name, text] : list) setProperty(gauge, name, text);
            // Holds for the second and third tacho, at y = 4 and y = half. The first, at y = 0,
            // keeps its background, so both kinds are compared.
            if (type == GAUGE_ROUND_TACHO && area.y > 0) {
                // Some displays don't support it. There, a converted gauge has the value nevertheless.
                const SetupUndoScope step(*shown, "Transparent Background");
                gauge.item()->insertValueT<bool>(VID_TRANSPARENT, true);
            }
        }
    }

    // Turns the image back into a setup by way of two files: the copy that is exported, and the
    // session read from the image, which is saved to be opened as a preview. The masks are changed
    // in that session, so this has to happen before it is saved.
    std::shared_ptr<::Setup> sentSetup() const {
        shown->saveCopy(pathOf("shown"));
        const Velmora5::Session sent = openDeviceImage(exportSetup(pathOf("shown")).image);
        if (shown->getDisplayType().has16BitColour) compareMasksIn16Bits(sent);
        EXPECT_EQ(sent.saveFile(pathOf("sent")), 0u);
        return ::Setup::openPreview(pathOf("sent"));
    }

    /// Makes the editor find masks as a display with 16-bit pixels does.
    static void compareMasksIn16Bits(const Velmora5::Session& sent) {
        // The mask below clears the lowest 3, 2 and 3 bits of the colour's bytes, so that 0xFF00FF
        // becomes 0xF800F8. Gauges without a transparent background keep their colour.
        const SetupItemAdaptor contents = Velmora5::getItemAt(sent.root(), EQUIP_JW24, 0);
        for (const SetupItemAdaptor& page : contents.childRange(TID_SCREEN_PAGES))
            for (SetupItemAdaptor gauge : page.childRange(TID_GAUGE))
                if (gauge.getBool(VID_TRANSPARENT, false))
                    gauge.setInteger(VID_BK_RGB, gauge.getInteger(VID_BK_RGB) & 0xF8FCF8);
    }

    /// Draws a page with needles and lamps at the ends of their scales. Each pixel is the mean of 16.
    static wxImage seenFromAfar(const ScreenPage& page) {
        // The value lies beyond the largest end value that addDials sets, 12000. It is written to
        // the gauges themselves, so both setups have to be drawn through this method to stay
        // comparable.
        for (const auto& gauge : page.gaugeModel().allGauges())
            for (const uint16_t type : {GAUGE_ROUND_TACHO, GAUGE_RTACHO_BMP, GAUGE_WARNING})
                if (gauge->typeNumber() == type) setProperty(*gauge, "gauge/inputPreviewValue", "100000");
        const wxImage picture = ScreenImage(page.getSetup().part<ScreenGraphics>()).renderPreview(page);
        return picture.Scale(picture.GetWidth() / 4, picture.GetHeight() / 4, wxIMAGE_QUALITY_BOX_AVERAGE);
    }

    const std::shared_ptr<::Setup> shown = createTestSetup(GetParam());
};

} // namespace

TEST_P(SentPages, LookAsTheEditorDrawsThem) {
    addDials();
    {
        const SetupUndoScope step(*shown, "Smooth all lines");
        getPageItem(*shown, PAGE_ALL_SCREENS)->insertValueT<bool>(VID_ENABLE_AA_SHAPE, true);
    }
    const std::shared_ptr<::Setup> sent = sentSetup();
    int compared = 0;
    for (const uint16_t id : shown->part<Screen>().pageIds()) {
        const ScreenPage& page = *shown->part<Screen>().page(id);
        if (page.gaugeModel().allGauges().size() < 2) continue; // it shows only its number
        const wxImage drawn = seenFromAfar(page), now = seenFromAfar(*sent->part<Screen>().page(id));
        int largest = 0;
        // The image data holds three bytes for each pixel without gaps. The count comes from one
        // picture and indexes both, so the two have to be of equal size.
        for (int at = 0; at < 3 * now.GetWidth() * now.GetHeight(); ++at)
            largest = std::max(largest, std::abs(now.GetData()[at] - drawn.GetData()[at]));
        // One pixel of 16 that is wrong by 255 moves the mean by about 16 and passes. Eight such
        // pixels move it by about 127 and fail.
        EXPECT_LT(largest, 64) << "page " << id << ": only the edges of needles may differ";
        ++compared;
    }
    // Without this, the test would pass even if the loop skipped all pages.
    EXPECT_GT(compared, 15);
}

INSTANTIATE_TEST_SUITE_P(Displays, SentPages, testing::Values(DISPLAY_JW6, DISPLAY_MVK4, DISPLAY_WZN_510));
