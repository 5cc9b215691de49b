/*
 * Tests choosing a colour map for a gauge, from the presets in the setup up to the picker with its
 * modal dialog and the editor above it. A modal dialog blocks the call that opens it, so
 * inNextDialog() or answerNextNativeDialog() has to be called beforehand. Presets made in the
 * dialog are in the setup at once, so the tests check the dialog's value and the preset list side
 * by side.
 */
#include "graphics/colours/colour_map_picker.h"

#include <gmock/gmock.h>

#include "graphics/colours/colour_map_editor_dialog.h"
#include "graphics/colours/colour_map_picker_dialog.h"
#include "graphics/colours/colour_map_preview_panel.h"
#include "graphics/colours/gauge_colour_map.h"
#include "setup/store/setup_item_adaptor.h"
#include "support/modal_dialog_test.h"
#include "support/new_setup.h"
#include "widgets/buttons/button.h"
#include "widgets/graphics/theme_colours.h"
#include "widgets/grid/model_grid.h"
#include "widgets/inputs/double_edit.h"
#include "widgets/inputs/model_combo_box.h"
#include "widgets/layout/sizer_chain.h"
#include "widgets/windows/app.h"

namespace {

using Style = ColourGradient::Style;

class ColourMapPickers : public ModalDialogTest, protected NewSetup {
  protected:
    ColourMapPickers() {
        gauge->setReference(RID_COLOUR_SOURCE, add(ChannelKind::Scalar, "Oil").item());
        map.attach(gauge, RID_COLOUR_SOURCE);
    }
    ~ColourMapPickers() override {
        // The windows go while the setup they use still exists, since the base classes are
        // destroyed after this body. The theme belongs to the application and has to be put back
        // for the next test.
        frame->DestroyChildren();
        qwx::App::useTheme(qwx::ThemeMode::Native);
    }

    static ColourGradient ofStyle(Style style) {
        ColourGradient gradient{.fillType = ColourGradient::FillType::Fill};
        gradient.setStyle(style);
        return gradient;
    }
    static wxWindow& control(wxWindow& dialog, const std::string& name) {
        return *dialog.FindWindow(quor::String("ColourMapPickerDialog/" + name));
    }
    void enterName(const std::string& name) {
        // The handler runs after enterName() has returned, so name is captured by value.
        inNextDialog([this, name](wxDialog& dialog) {
            findIn<qwx::TextEdit>(dialog)->SelectAll();
            type(name);
            press(WXK_RETURN);
        });
    }

    const quor::RCPtr<SetupItem> gauge = addItem(TID_GAUGE, "Bar");
    const ColourMapPresets presets{*setup};
    GaugeColourMap map;
};

TEST_F(ColourMapPickers, UsersKeepTheirLookWhenAPresetIsRenamedOrDeleted) {
    ColourGradient heat = ofStyle(Style::Sunrise);
    // Differs from the map's own 50 below, which shows whose range is kept.
    heat.end = 7;
    for (const bool usesPresetRange : {false, true}) {
        EXPECT_TRUE(isOneUndoStep(*setup, [&] { presets.create("Heat", heat); }));
        EXPECT_FALSE(presets.find("heat"));
        map.setValue({.style = Style::SharedPreset,
                      .end = 50,
                      .usePresetRange = usesPresetRange,
                      .preset = "Heat",
                      .fillType = ColourGradient::FillType::Fill,
                      .direction = ColourGradient::Direction::Turned90});
        EXPECT_TRUE(isOneUndoStep(*setup, [&] { presets.rename(*presets.find("Heat"), "Glow"); }));
        EXPECT_EQ(map.value().preset, "Glow");
        EXPECT_EQ(ColourMapPresets::userNames(*presets.find("Glow")).size(), 1u);
        // The map refers to the preset by name, so on removal it becomes a custom map with a copy
        // of the stops. Its end is 7 if it used the preset's range, otherwise its own 50, and its
        // direction stays.
        EXPECT_TRUE(isOneUndoStep(*setup, [&] { presets.remove(*presets.find("Glow")); }));
        EXPECT_TRUE(presets.list().empty());
        EXPECT_EQ(map.value().style, Style::Custom);
        EXPECT_EQ(map.value().stops, heat.stops);
        EXPECT_EQ(map.value().end, usesPresetRange ? 7 : 50);
        EXPECT_EQ(map.value().direction, ColourGradient::Direction::Turned90);
    }
}

TEST_F(ColourMapPickers, BreakpointsNeedNoOrderAndMayBeAlone) {
    ColourMapModel model;
    model.insertNew({});
    EXPECT_EQ(model.toGradient().stops, (std::vector<ColourStop>{{{0, 0, 0}, 0}}));
    EXPECT_EQ(model.toGradient().end, 0);
    // Stops come out sorted and scaled to the range 20 to 80, so 50 lies at (50 - 20) / (80 - 20)
    // = 0.5.
    model.assign({{{3, 0, 0}, 80}, {{1, 0, 0}, 20}, {{2, 0, 0}, 50}});
    EXPECT_EQ(model.toGradient().stops,
              (std::vector<ColourStop>{{{1, 0, 0}, 0}, {{2, 0, 0}, 0.5}, {{3, 0, 0}, 1}}));
    // Row 1 holds 20, as the model itself keeps the order given; sorting would have put 50 there.
    model.insertNew(quor::ModelSelection(model.index(1, 0)));
    EXPECT_EQ(model.breakpoint(2).value, 20);
    model.clear();
    // With no breakpoints the end is 100, unlike the 0 of a lone breakpoint at 0.
    EXPECT_EQ(model.toGradient().end, 100);
}

TEST_F(ColourMapPickers, CancelTakesPresetsBackAfterAsking) {
    ColourMapPickerDialog dialog(frame, setup);
    dialog.setValue(ofStyle(Style::Sunrise));
    dialog.Show();
    for (const char* const name : {"a", "b"}) {
        enterName(name);
        dialog.newPreset();
    }
    enterName("c");
    // Renames b, the preset made last, so a and c are left and c is in the last row.
    dialog.renamePreset();
    auto& box = *findIn<qwx::ModelComboBox>(dialog);
    EXPECT_EQ(box.model()->rowCount(), 16);
    EXPECT_EQ(box.selectedIndex().row(), 15);
    EXPECT_EQ(dialog.value().preset, "c");

    answerNextNativeDialog(GTK_RESPONSE_YES);
    dialog.deletePreset();
    EXPECT_EQ(dialog.value(), [] {
        ColourGradient custom = ofStyle(Style::Sunrise);
        custom.setStyle(Style::Custom);
        return custom;
    }());
    // A refusal keeps the dialog open and a in the setup; agreement ends the dialog and takes a
    // back.
    answerNextNativeDialog(GTK_RESPONSE_NO);
    dialog.cancel();
    EXPECT_FALSE(dialog.hasEnded());
    EXPECT_EQ(presets.list().size(), 1u);
    answerNextNativeDialog(GTK_RESPONSE_YES);
    dialog.cancel();
    EXPECT_TRUE(dialog.hasEnded());
    EXPECT_TRUE(presets.list().empty());
}

TEST_F(ColourMapPickers, LeaveSeveralMapsUntilOneIsChosen) {
    auto* const picker = new ColourMapPicker(frame, setup, ofStyle(Style::Sunrise));
    picker->setMultiple();
    std::vector<Style> told;
    picker->changed.connect([&](const ColourGradient& map) { told.push_back(map.style); });
    for (const bool chooses : {false, true}) {
        inNextDialog([&](wxDialog& dialog) {
            // Sunrise is also the value the picker started with, so the announcement must follow
            // from the act of choosing, not from a difference in value.
            if (chooses) findIn<qwx::ModelComboBox>(dialog)->setSelectedIndex({int(Style::Sunrise), 0});
            dynamic_cast<qwx::Dialog&>(dialog).accept();
        });
        picker->configure();
    }
    EXPECT_THAT(told, testing::ElementsAre(Style::Sunrise));
}

TEST_F(ColourMapPickers, APresetOfSeveralUsersStays) {
    const auto preset = presets.create("Heat", ofStyle(Style::Sunrise));
    const ColourGradient shared{.style = Style::SharedPreset, .usePresetRange = true, .preset = "Heat"};
    for (const char* const name : {"Left", "Right"}) {
        const SetupUndoScope step(*setup, "Fill");
        shared.writeToItem(addItem(TID_GAUGE, name)->appendItem(TID_COLOUR_GRADIENT).get());
    }
    EXPECT_THAT(ColourMapPresets::userNames(*preset), testing::UnorderedElementsAre("Left", "Right"));
    ColourMapPickerDialog dialog(frame, setup);
    dialog.setValue(shared);
    // The answer is OK, not yes: with two users the preset stays and the setup is untouched.
    answerNextNativeDialog(GTK_RESPONSE_OK);
    EXPECT_TRUE(changesNothing(*setup, [&] { dialog.deletePreset(); }));

    // Deep Sea is not a preset of this setup, so choosing it clears the flag for the preset's
    // range and frees the start field.
    findIn<qwx::ModelComboBox>(dialog)->selectText("Deep Sea");
    EXPECT_FALSE(dialog.value().usePresetRange);
    EXPECT_TRUE(control(dialog, "start").IsThisEnabled());
}

TEST_F(ColourMapPickers, TheEditorIsUsedAboveTheModalDialogInBothThemes) {
    for (const auto mode : {qwx::ThemeMode::Light, qwx::ThemeMode::Dark}) {
        const std::string theme = mode == qwx::ThemeMode::Dark ? "dark" : "light";
        qwx::App::useTheme(mode);
        qwx::registerThemeColours();
        ColourGradientWithPreview fill(ColourGradient::FillType::Fill);
        fill.gradient.direction = ColourGradient::Direction::Turned180;
        auto* const picker = new ColourMapPicker(frame, setup, fill.gradient);
        picker->setPreviewTarget(&fill);
        frame->SetSizer(qwx::SizerChain::vertical().add(picker).build());
        picker->SetMinSize({250, 24});
        settle();
        inNextDialog([&](wxDialog& dialog) {
            // Nothing has been chosen yet: the open dialog already previews its own first value in
            // fill.
            EXPECT_EQ(fill.shown().style, Style::Colour5);
            keepPicture(dialog, "colour_map_dialog_" + theme);
            click(control(dialog, "edit"));
            auto& editor = *findIn<ColourMapEditorDialog>(dialog);
            // Keys go to the active window, so typing has to wait for the editor.
            EXPECT_TRUE(runUntil([&] { return editor.IsActive(); }));
            typeOver(*findIn<qwx::DoubleEdit>(editor), "20");
            press(WXK_TAB);
            auto& grid = *findIn<qwx::AbstractModelGrid>(editor);
            // The five breakpoints now run evenly from 20 to 100, so the second is at 20 + 80 / 4
            // = 40.
            EXPECT_EQ(grid.model()->getText(grid.model()->index(1, 0)), "40");
            // The last breakpoint sets the end of the range, which the picker reports as 180
            // below.
            EXPECT_TRUE(grid.editCell(4, 0, true));
            typeOver("180");
            press(WXK_RETURN);
            keepPicture(editor, "colour_map_editor_" + theme);
            click(*editor.FindWindow(wxID_OK));
            EXPECT_EQ(fill.shown().style, Style::Custom);
            dynamic_cast<qwx::Dialog&>(dialog).accept();
        });
        picker->configure();
        EXPECT_FALSE(fill.isPreviewActive());
        EXPECT_EQ(picker->value().start, 20);
        EXPECT_EQ(picker->value().end, 180);
        EXPECT_EQ(picker->value().direction, ColourGradient::Direction::Turned180);
        settle();
        keepPicture(*picker, "colour_map_picker_" + theme);
        EXPECT_EQ(picture(*findIn<ColourMapPreviewPanel>(*picker)).GetBlue(0, 3), 255);
        click(*picker->FindWindow(quor::String("ColourMapPicker/clearButton")));
        EXPECT_EQ(picker->value().style, Style::None);
        // The picker was given the address of fill, so it has to go before fill does at the end of
        // the round.
        picker->Destroy();
    }
}

} // namespace
