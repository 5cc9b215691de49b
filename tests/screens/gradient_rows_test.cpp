/*
 * Drives the screen editor through real dialogs to check that the fill colour gradient of a bar
 * gauge survives its path from the picker to the setup and back. The fixture selects one bar, so
 * that its properties appear in the tab; tests change the gradient in the picker's dialog and
 * compare what the gauge item stores with what the picker shows. Events are settled after a
 * change, because the picker is looked up again and read as it then stands.
 */
#include "gauges/gauge.h"
#include "gauges/gauge_gradient_items.h"
#include "graphics/colours/colour_map_picker.h"
#include "graphics/colours/colour_map_picker_dialog.h"
#include "screens/editor/screen_panel.h"
#include "screens/editor/screens_tab_panel.h"
#include "screens/screen_setup.h"
#include "support/modal_dialog_test.h"
#include "widgets/inputs/model_combo_box.h"
#include "widgets/inputs/text_edit.h"

namespace {

using Style = ColourGradient::Style;

class GradientRows : public ModalDialogTest, protected ScreenSetup {
  protected:
    GradientRows() : ScreenSetup(DISPLAY_JW6) {
        frame->SetClientSize(1240, 900);
        edit([this] {
            bar = page(1).gaugeModel().createGauge(GAUGE_VT_BAR, {20, 20, 80, 200});
            bar->setRect({20, 20, 80, 200});
        });
        tab->setSetup(setup);
        settle();
        tab->canvas().selection().selectOnly({bar});
        settle();
    }
    // Runs before the base classes are torn down, so the panel goes while its frame and setup
    // still exist.
    ~GradientRows() override { delete tab; }

    /// Returns the first picker for a fill.
    static ColourMapPicker* pickerIn(const wxWindow& parent) {
        for (wxWindow* const child : parent.GetChildren()) {
            auto* found = dynamic_cast<ColourMapPicker*>(child);
            if (!found) found = pickerIn(*child);
            // Pickers for other fill types are passed over, and the search goes on with the next
            // sibling.
            if (found && found->value().fillType == ColourGradient::FillType::Fill) return found;
        }
        return nullptr;
    }
    // The handler must be registered before the picker opens its dialog. The closing click on OK
    // is what commits the changes made by `act`.
    void configure(const std::function<void(ColourMapPickerDialog&)>& act) {
        inNextDialog([&](wxDialog& opened) {
            auto& dialog = dynamic_cast<ColourMapPickerDialog&>(opened);
            act(dialog);
            click(*dialog.FindWindow(wxID_OK));
        });
        pickerIn(*tab)->configure();
        settle();
    }
    // Reads the gauge's item rather than the picker, so a test can compare the two independently.
    ColourGradient stored() const { return loadGaugeGradient(*bar->item(), ColourGradient::FillType::Fill); }

    ScreensTabPanel* const tab = new ScreensTabPanel(frame);
    std::shared_ptr<Gauge> bar;
};

TEST_F(GradientRows, AFillIsPickedAndFollowsItsPreset) {
    ASSERT_TRUE(pickerIn(*tab));
    configure([](auto& dialog) { findIn<qwx::ModelComboBox>(dialog)->selectText("Sunrise"); });
    EXPECT_EQ(stored().style, Style::Sunrise);
    history.undo();
    settle();
    EXPECT_EQ(pickerIn(*tab)->value().style, Style::None);
    history.redo();
    settle();
    EXPECT_EQ(pickerIn(*tab)->value().style, Style::Sunrise);

    configure([this](ColourMapPickerDialog& dialog) {
        // Registered before `newPreset()`, which opens a second dialog to ask for the name.
        inNextDialog([this](wxDialog&) {
            type("heat");
            press(WXK_RETURN);
        });
        dialog.newPreset();
        settle();
        click(*dialog.FindWindow(quor::String("ColourMapPickerDialog/useRangeFromPreset")), {10, 10});
    });
    ASSERT_EQ(stored().preset, "heat");
    keepPicture(*tab, "gradient_rows");

    const ColourMapPresets presets(*setup);
    // Differs from the preset in both stops and end, so the picker can show these values only by
    // following the changed preset.
    ColourGradient grey{.end = 7};
    grey.setStyle(Style::Monochrome);
    presets.modify(*presets.find("heat"), grey);
    settle();
    EXPECT_EQ(pickerIn(*tab)->value().stops, grey.stops);
    EXPECT_EQ(pickerIn(*tab)->value().end, 7);
    presets.rename(*presets.find("heat"), "grey");
    settle();
    EXPECT_EQ(pickerIn(*tab)->value().preset, "grey");

    configure([this](ColourMapPickerDialog& dialog) {
        answerNextNativeDialog(GTK_RESPONSE_YES);
        dialog.deletePreset();
        settle();
    });
    // The gauge loses its link to the deleted preset but keeps the look: the stops now belong to
    // the gauge itself.
    EXPECT_EQ(stored().style, Style::Custom);
    EXPECT_EQ(stored().stops, grey.stops);
    EXPECT_EQ(pickerIn(*tab)->value(), stored());
}

TEST_F(GradientRows, TheirRangeIsInTheUnitsOfTheGauge) {
    UnifiedChannel& speed = add(ChannelKind::Scalar, "Speed");
    speed.setSensorUnits({"km/h", "speed"});
    speed.setUnitsMode(ChannelUnitsMode::PassThrough);
    edit([&] { bar->setInputChannel(&speed); });
    settle();
    configure([this](ColourMapPickerDialog& dialog) {
        findIn<qwx::ModelComboBox>(dialog)->selectText("Sunrise");
        auto& end =
            dynamic_cast<qwx::TextEdit&>(*dialog.FindWindow(quor::String("ColourMapPickerDialog/end")));
        EXPECT_EQ(end.endText(), "km/h");
        end.SetFocus();
        settle();
        // Typed with a decimal comma; the stored number is 160.9, still in km/h.
        typeOver("160,9");
        press(WXK_TAB);
    });
    EXPECT_EQ(stored().end, 160.9);
}

} // namespace
