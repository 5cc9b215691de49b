/*
 * Runs every settings panel in `panelCases` through the same three checks: showing a setup leaves
 * it unchanged, random use of the controls makes clean undo steps, and both themes can be drawn.
 * The random test collects the usable controls of the open panel as functions, calls one, and
 * compares the setup's hash with the history position. A new panel joins all three tests with one
 * line in the table.
 */
#include <random>

#include "features/panels/brightness_input_setup_panel.h"
#include "features/panels/brightness_setup_panel.h"
#include "features/panels/display_types.h"
#include "features/panels/general_setup_panel.h"
#include "features/panels/lap_timing_setup_panel.h"
#include "features/panels/low_side_driver_setup_panel.h"
#include "features/panels/monitor_setup_panel.h"
#include "features/panels/night_mode_setup_panel.h"
#include "features/panels/odometer_setup_panel.h"
#include "features/panels/page_select_setup_panel.h"
#include "features/panels/panel_test.h"
#include "features/panels/pdu_tab_page.h"
#include "features/panels/power_setup_panel.h"
#include "features/panels/setup_name_setup_panel.h"
#include "setup/panels/item_table.h"
#include "widgets/graphics/theme_colours.h"
#include "widgets/grid/model_grid.h"
#include "widgets/inputs/can_id_edit.h"
#include "widgets/inputs/check_box.h"
#include "widgets/inputs/model_combo_box.h"
#include "widgets/inputs/spin_box.h"

namespace {

struct PanelCase {
    const char* name;
    SetupPanel* (*make)(wxWindow* parent);
    uint16_t displayType; ///< a display that supports all settings of the page
};

template <class Panel>
SetupPanel* make(wxWindow* parent) {
    return new Panel(parent);
}

// The page select panel is listed twice, with different display types, so that both of its forms
// are covered.
constexpr PanelCase panelCases[] = {
    {"name", make<SetupNameSetupPanel>, DISPLAY_JW34},
    {"odometer", make<OdometerSetupPanel>, DISPLAY_JW34},
    {"laps", make<LapTimingSetupPanel>, DISPLAY_QHW_43},
    {"page_sources", make<PageSelectSetupPanel>, DISPLAY_JW34},
    {"page_numbering", make<PageSelectSetupPanel>, DISPLAY_JW6},
    {"brightness", make<BrightnessSetupPanel>, DISPLAY_KLX_JW7},
    {"brightness_input", make<BrightnessInputSetupPanel>, DISPLAY_JW6},
    {"night", make<NightModeSetupPanel>, DISPLAY_KLX_JW7},
    {"monitors", make<MonitorSetupPanel>, DISPLAY_WZN_510},
    {"drivers", make<LowSideDriverSetupPanel>, DISPLAY_JW6},
    {"power", make<PowerSetupPanel>, DISPLAY_JW6},
    {"general", make<GeneralSetupPanel>, DISPLAY_JW6},
    {"pdu", make<PduTabPage>, DISPLAY_KLX_JW7},
};

class AllPanels : public PanelTest {
  protected:
    void openCase(const PanelCase& each) {
        // Removes the panel of the case before, so that searches in the frame find controls of the
        // current one only.
        frame->DestroyChildren();
        createSetup(each.displayType);
        each.make(frame)->setSetup(setup);
        settle();
    }

    // Adds one function for each visible and enabled window of the type. The functions hold plain
    // pointers, so they are valid only as long as the panel exists.
    template <class Window, class Use>
    void collect(std::vector<std::function<void()>>& uses, Use use) {
        for (Window* const window : allIn<Window>(*frame))
            if (window->IsShownOnScreen() && window->IsEnabled()) uses.push_back([=] { use(*window); });
    }

    /// Returns functions that use the enabled controls, one for each.
    std::vector<std::function<void()>> possibleUses() {
        std::vector<std::function<void()>> uses;
        collect<qwx::RadioButton>(uses, [this](auto& button) {
            // Picking "Channel" while no channel is chosen opens a dialog. It would block the
            // test, so its cancellation is arranged before the click. In all other cases a plain
            // tick will do.
            const bool asks =
                button.GetLabel() == L"Channel" && !button.GetValue() && textOf("channelPageSelect").empty();
            if (!asks) return tick(button);
            inNextDialog([](wxDialog& dialog) { dialog.EndModal(wxID_CANCEL); });
            choose("pageSelectUseChannel");
        });
        collect<qwx::CheckBox>(uses, [this](auto& box) { tick(box); });
        collect<qwx::AbstractSpinBox>(uses,
                                      [this](auto& box) { enter(box, std::to_string(random() % 120)); });
        collect<qwx::CanIdEdit>(uses, [this](auto& id) { enter(id, std::to_string(random() % 700)); });
        collect<qwx::ComboBox>(uses, [this](auto& box) { box.setSelection(int(random() % box.GetCount())); });
        collect<qwx::ModelComboBox>(
            uses, [this](auto& box) { box.setSelectedIndex({int(random() % box.model()->rowCount()), 0}); });
        // The empty name stands for no channel, so a picker can also be cleared.
        collect<ChannelPicker>(uses, [this](auto& picker) {
            picker.setChannelFromList(std::array{"Dial", "Paddle", ""}[random() % 3]);
        });
        collect<qwx::AbstractModelGrid>(uses, [this](auto& grid) {
            // An empty grid is passed over, as the remainder by zero is undefined.
            if (grid.rowCount() > 0)
                grid.setModelSelection(quor::ModelSelection({int(random() % grid.rowCount()), -1}));
        });
        collect<ItemTable>(uses, [](auto& table) { table.deleteSelection(); });
        collect<SetupNameSetupPanel>(uses, [this](auto&) {
            click(control("setupNameEdit"));
            // Two times out of three this types a capital letter, otherwise it deletes one.
            press(random() % 3 ? 'A' + int(random() % 26) : WXK_BACK);
            press(WXK_RETURN);
        });
        return uses;
    }

    // The fixed seed gives the same sequence in each run, so a failure can be repeated.
    std::mt19937 random{48};
};

// All panels exist side by side and get each setup together, including display types other than
// those in their table row.
TEST_F(AllPanels, ShowingASetupChangesNothing) {
    std::vector<SetupPanel*> panels;
    for (const PanelCase& each : panelCases) panels.push_back(each.make(frame));
    for (SetupPanel* const panel : panels) panel->SetSize(frame->GetClientSize());
    const auto showInAll = [&](const std::shared_ptr<::Setup>& shown) {
        for (SetupPanel* const panel : panels) panel->setSetup(shown);
        settle();
    };
    for (const uint16_t type : testedDisplayTypes()) {
        const NewSetup fresh(type, {plugInLapTiming});
        EXPECT_TRUE(changesNothing(*fresh.setup, [&] { showInAll(fresh.setup); }))
            << fresh.setup->getDisplayType().name;
    }

    createSetup(DISPLAY_JW6);
    // In a screen package the panels are disabled. It is checked by its change count, which must
    // stay the same.
    const auto package = setup->cloneAsScreenPackage();
    const uint64_t before = package->getChangeCount();
    showInAll(package);
    EXPECT_EQ(package->getChangeCount(), before);
    for (SetupPanel* const panel : panels) EXPECT_FALSE(panel->IsEnabled());
    showInAll(nullptr);
}

TEST_F(AllPanels, EachUseIsOneStepAtMostAndAllAreUndone) {
    constexpr int usesOfEach = 25;
    for (const PanelCase& each : panelCases) {
        SCOPED_TRACE(each.name);
        openCase(each);
        const uint64_t first = treeHash(*setup);
        const unsigned start = history().position();
        for (int count = 0; count < usesOfEach; ++count) {
            const uint64_t hash = treeHash(*setup);
            const unsigned position = history().position();
            // Collected anew each time, because the use before may have shown, hidden or disabled
            // controls.
            const auto uses = possibleUses();
            uses[random() % uses.size()]();
            settle();
            // The comparison adds 0 or 1: from position 4 a use that altered the setup must lead
            // to 5, and one that didn't must stay at 4. It stops at the first failure, as later
            // uses would build on it.
            ASSERT_EQ(history().position(), position + (treeHash(*setup) != hash)) << "use " << count;
        }
        // Guards against a panel on which none of the 25 uses did anything, where the undo check
        // would prove nothing.
        EXPECT_GT(history().position(), start);
        while (history().position() > start) history().undo();
        settle();
        // The hash covers the setup after every step is undone, so leftovers of any use show up
        // here.
        EXPECT_EQ(treeHash(*setup), first);
        EXPECT_EQ(history().position(), start);
    }
}

TEST_F(AllPanels, AreShownInBothThemes) {
    for (const auto mode : {qwx::ThemeMode::Light, qwx::ThemeMode::Dark}) {
        qwx::App::useTheme(mode);
        qwx::registerThemeColours();
        for (const PanelCase& each : panelCases) {
            openCase(each);
            keepPicture(*frame, std::string("panel_") + each.name +
                                    (mode == qwx::ThemeMode::Dark ? "_dark" : "_light"));
        }
    }
}

} // namespace
