/*
 * Drives a UnitSelector by simulated clicks and keys, and checks the text it shows, the unit it
 * holds and the units it reports. The fixture places a second text field below the selector, so
 * that a test can take the focus away, and collects the reports of unitChanged in told. Tests that
 * open the dialog hand inNextDialog a callback first and press the selector's button afterwards,
 * because the callback acts while the dialog is open. The last test uses UnitSelectorDialog alone.
 */
#include "maths/unit_selector.h"

#include <gmock/gmock.h>
#include <wx/sizer.h>

#include "maths/unit_selector_dialog.h"
#include "support/modal_dialog_test.h"
#include "widgets/buttons/button.h"
#include "widgets/grid/model_grid.h"
#include "widgets/inputs/text_edit.h"

using qtr::UnitSelector;
using qtr::UnitSelectorDialog;
using quor::units::UnitID;
using testing::ElementsAre;

namespace {

class UnitSelectors : public ModalDialogTest {
  protected:
    // The selector starts with kph in speed, which it resolves to km/h. That unit is the starting
    // point of the tests. The connection is made after construction, so told holds only later
    // changes.
    UnitSelectors() {
        column->Add(selector, 0, wxEXPAND);
        column->Add(other, 0, wxEXPAND);
        panel->SetSizer(column);
        selector->unitChanged.connect([this](const UnitID& unit) { told.push_back(unit.toText()); });
        settle();
    }

    /// Replaces the selector's text by typing.
    void enter(std::string_view text) {
        // Ctrl+A selects the old text, so typing replaces it. Empty text has no key to type, so
        // Delete removes the selection instead.
        click(*selector->edit);
        press('A', wxMOD_CONTROL);
        text.empty() ? press(WXK_DELETE) : type(text);
    }
    quor::String toolTip() const { return selector->edit->GetToolTipText(); }
    quor::String unit() const { return selector->unit().toText(); }

    // Members are initialised in this order, and the selector needs both units and panel, so these
    // must stay above it.
    const quor::units::UnitSystemImmutable units = std::make_shared<quor::units::UnitSystem>();
    qwx::Panel* const panel = new qwx::Panel(frame);
    wxBoxSizer* const column = new wxBoxSizer(wxVERTICAL);
    UnitSelector* const selector = new UnitSelector(panel, units, {"kph", "speed"});
    qwx::TextEdit* const other = new qwx::TextEdit(panel);
    std::vector<quor::String> told;
};

TEST_F(UnitSelectors, UnderstandWhatIsTyped) {
    EXPECT_EQ("Kilometres / Hour [km/h]", selector->text());
    EXPECT_EQ("Speed: Kilometres / Hour [km/h]", toolTip());
    // The rows depend on their order, since the selector keeps its unit from row to row. Both
    // temperature:mph and nonsense expect temperature:F because the row before them chose it, and
    // temperature:K in speed expects the km/h that K has just found.
    const struct {
        const char* typed;
        const char* quantity;
        const char* unit;
    } cases[] = {
        {"MPH", "", "speed:mph"},                 // an alias
        {"kilom", "", "distance:km"},             // the first suggestion
        {"litre", "", "volume:L"},                // not litres for 100 km
        {"Litres", "", "volume:L"},               //
        {"Kelvin", "", "temperature:K"},          // a name
        {"Celsius", "", "temperature:C"},         // not the unit of differences
        {"Cels", "", "temperature:C"},            //
        {"temperature:F", "", "temperature:F"},   // as in scripts
        {"temperature:mph", "", "temperature:F"}, // that quantity has no such unit
        {"nonsense", "", "temperature:F"},        //
        {"", "", ""},                             //
        {"knots", "speed", "speed:kt"},           //
        {"K", "speed", "speed:km/h"},             // Kelvin isn't offered
        {"temperature:K", "speed", "speed:km/h"}, //
        {"Miles / Hour", "speed", "speed:mph"},   //
    };
    for (const auto& [typed, quantity, expected] : cases) {
        SCOPED_TRACE(typed);
        selector->setQuantity(quantity);
        enter(typed);
        press(WXK_RETURN);
        EXPECT_EQ(expected, unit());
        const auto shown = selector->text();
        // The first pass has set the unit, so typing the same text again and leaving the field
        // must report nothing.
        told.clear();
        enter(typed);
        other->SetFocus(); // uses the typed text, and accepts no suggestion
        settle();
        EXPECT_EQ(expected, unit());
        EXPECT_EQ(shown, selector->text());
        EXPECT_THAT(told, ElementsAre());
    }
}

TEST_F(UnitSelectors, SuggestUnits) {
    enter("KM");
    keepPicture(*frame, "unit_selector");
    // The first Escape only closes the suggestions and keeps the typed KM. The second one gives up
    // the text and shows the held unit again.
    press(WXK_ESCAPE);
    EXPECT_EQ("KM", selector->text());
    press(WXK_ESCAPE);
    EXPECT_EQ("Kilometres / Hour [km/h]", selector->text());

    enter("pressure");
    press(WXK_DOWN);
    press(WXK_TAB); // leaves the field, and accepts no suggestion
    EXPECT_EQ("speed:km/h", unit());
    EXPECT_TRUE(other->HasFocus());
    EXPECT_THAT(told, ElementsAre());
}

// A Down in the closed field opens the list at the held unit, so Return right after it changes
// nothing. With two Downs the second moves on to another unit. Typing while the list is open still
// reaches the field.
TEST_F(UnitSelectors, OpenTheirListWithArrows) {
    click(*selector->edit);
    press(WXK_DOWN);
    press(WXK_RETURN); // the list opens at the present unit
    EXPECT_EQ("speed:km/h", unit());
    press(WXK_DOWN);
    press(WXK_DOWN);
    press(WXK_RETURN);
    EXPECT_NE("speed:km/h", unit());
    EXPECT_TRUE(selector->edit->HasFocus());
    press(WXK_DOWN);
    type("km/h");
    press(WXK_RETURN);
    EXPECT_EQ("speed:km/h", unit());
}

// setUnit with another name of the held unit is silent, and so is showUnit, although it does
// change the unit. Setting kph again is therefore a change from mph and gives the first entry of
// told.
TEST_F(UnitSelectors, TellOfUnitsOnlyWhenTheyAreOthers) {
    selector->setUnit({"kph"});
    selector->showUnit({"mph", "speed"});
    EXPECT_THAT(told, ElementsAre());
    selector->setUnit({"kph"});
    selector->setUnit({"furlong", "distance"});
    EXPECT_EQ("distance:furlong", selector->text());
    selector->setMultiple();
    selector->setUnit({});
    EXPECT_THAT(told, ElementsAre("speed:km/h", "distance:furlong", ""));
    EXPECT_EQ("No Selection", toolTip());

    // With acceptsUnknown, kilo is kept as typed rather than completed to a suggestion. Once none
    // is disallowed, an emptied field falls back to the unit held before.
    selector->acceptsUnknown = true;
    enter("kilo");
    press(WXK_RETURN);
    EXPECT_EQ("kilo", unit());
    selector->setAllowsNone(false);
    enter("");
    press(WXK_RETURN);
    EXPECT_EQ("kilo", unit());
}

TEST_F(UnitSelectors, BrowseInADialog) {
    inNextDialog([&](wxDialog& window) {
        auto& dialog = dynamic_cast<UnitSelectorDialog&>(window);
        EXPECT_EQ("speed:km/h", dialog.unitId().toText());
        keepPicture(dialog, "unit_selector_dialog");
        // Two steps down from km/h lead to mph, and Return accepts the dialog.
        press(WXK_DOWN);
        press(WXK_DOWN);
        press(WXK_RETURN);
    });
    selector->button->press();
    EXPECT_EQ("speed:mph", unit());
    EXPECT_THAT(told, ElementsAre("speed:mph"));
    selector->showUnit({"KPH"}); // another name for km/h
    // Accepting without moving the selection still reports here: what was shown as KPH comes back
    // as speed:km/h, the name the dialog uses.
    inNextDialog([](wxDialog& dialog) { dynamic_cast<qwx::Dialog&>(dialog).accept(); });
    selector->button->press();
    EXPECT_THAT(told, ElementsAre("speed:mph", "speed:km/h"));
    selector->showUnit({"mph", "speed"});

    // Changing the quantity leaves the held mph alone, and so does Escape after the selection has
    // moved in the dialog.
    selector->setQuantity("temperature");
    inNextDialog([&](wxDialog& dialog) {
        keepPicture(dialog, "unit_selector_dialog_of_a_quantity");
        press(WXK_DOWN);
        press(WXK_ESCAPE);
    });
    selector->button->press();
    EXPECT_EQ("speed:mph", unit());
}

TEST_F(UnitSelectors, LeaveSeveralUnitsUntilOneIsChosen) {
    selector->setMultiple();
    selector->setQuantity("speed");
    // told isn't cleared between the rounds. Accepting the untouched dialog keeps the several
    // units and reports nothing, so the size is 0, then 1 after a unit has been picked.
    for (const bool chooses : {false, true}) {
        inNextDialog([&](wxDialog& dialog) {
            if (chooses) press(WXK_DOWN);
            dynamic_cast<qwx::Dialog&>(dialog).accept();
        });
        selector->button->press();
        EXPECT_EQ(told.size(), chooses ? 1u : 0u);
    }
}

// A wanted unit that isn't offered gives way to a unit of the offered or wanted quantity: furlong
// in speed ends at speed:m/s, and so does psi when only speed is listed. An unknown quantity
// leaves nothing to select.
TEST_F(UnitSelectors, TheDialogSelectsWhatIsClosest) {
    const struct {
        const char* quantity;
        UnitID wanted;
        const char* selected;
    } cases[] = {
        {"", {}, ""}, // the unitless unit comes first
        {"", {"psi", "pressure"}, "pressure:psi"},
        {"", {"furlong", "speed"}, "speed:m/s"},
        {"speed", {"psi", "pressure"}, "speed:m/s"},
        {"speed", {"mph", "speed"}, "speed:mph"},
        {"luck", {"mph", "speed"}, ""},
    };
    for (const auto& [quantity, wanted, selected] : cases) {
        auto* const dialog = new UnitSelectorDialog(frame, "Select Units", units->effective(), quantity);
        dialog->setSelection(wanted);
        EXPECT_EQ(selected, dialog->unitId().toText());
        // wxWidgets windows made with new are released by Destroy, so the unit has to be read
        // before this.
        dialog->Destroy();
    }
}

} // namespace
