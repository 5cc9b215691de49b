/*
 * Tests editing a unit in place, once in a grid cell and once as a property. Each way hands the
 * editor a function that stores the chosen unit and appends it to a list, so the tests see how
 * often a value is written and not just the last one.
 */
#include "maths/units_editor.h"

#include <gmock/gmock.h>
#include <wx/sizer.h>

#include "framework/models/random_access_model.h"
#include "maths/unit_selector.h"
#include "support/window_test.h"
#include "widgets/grid/model_grid.h"
#include "widgets/inputs/text_edit.h"

using quor::units::UnitID;
using testing::ElementsAre;

namespace {

const auto unitSystem = [] { return std::make_shared<const quor::units::UnitSystem>(); };

struct SignalRow {
    UnitID units{"km/h", "speed"};
    std::vector<quor::String> written;
};
using Row = std::shared_ptr<SignalRow>;

class SignalTraits : public quor::FieldTraitsColumns<Row> {
  public:
    SignalTraits() {
        auto& column = columns.emplace_back();
        column.textGetter = [](const Row& row) { return row->units.toText(); };
        // The captured unit system is created once and shared by the editors of this column. The
        // callback holds the row by value, so the shared pointer keeps the row alive as long as
        // the callback exists.
        column.editorFactory = [units = unitSystem()](const Row& row, const auto& cell) {
            return qtr::createUnitsEdit(cell, row->units, units, [row](const UnitID& unit) {
                row->units = unit;
                row->written.push_back(unit.toText());
            });
        };
        closeAfterEdit = true;
    }
};

class UnitsEditors : public WindowTest {};

// Four edits lead to two writes. Empty text with Return closes the editor without writing, and so
// does a second Escape after the first has closed the suggestions.
TEST_F(UnitsEditors, WriteIntoTheCellOnceAndClose) {
    quor::VectorModel<Row, SignalTraits> model;
    const Row row = std::make_shared<SignalRow>();
    model.append(row);
    model.append(std::make_shared<SignalRow>());
    auto* const grid = new qwx::ModelGrid(frame);
    grid->setModel(&model);
    grid->setEditorFactory(&model);
    const auto edit = [&](std::string_view typed) {
        grid->editCell(0, 0, true);
        settle();
        type(typed);
    };
    edit("mph");
    keepPicture(*frame, "units_cell");
    press(WXK_RETURN);
    EXPECT_FALSE(grid->openEditor());
    edit("");
    press(WXK_RETURN);
    EXPECT_FALSE(grid->openEditor());
    edit("psi");
    press(WXK_ESCAPE); // closes the suggestions
    EXPECT_TRUE(grid->openEditor());
    press(WXK_ESCAPE);
    EXPECT_FALSE(grid->openEditor());
    edit("bar");
    press(WXK_TAB);
    EXPECT_FALSE(grid->openEditor()) << "Tab ends the edit";
    EXPECT_THAT(row->written, ElementsAre("speed:mph", "pressure:bar"));
    // The model is a local variable while the grid belongs to the frame, so the grid must let go
    // of it before the test returns.
    grid->setEditorFactory(nullptr);
    grid->setModel(nullptr);
}

TEST_F(UnitsEditors, ShowAPropertyAndWriteOnlyWhatTheUserChooses) {
    UnitID stored{"kph"}; // "speed:km/h" in other words
    std::vector<quor::String> written;
    const auto set = [&](const UnitID& unit) {
        stored = unit;
        written.push_back(unit.toText());
    };
    const auto property = quor::makeAccessorProperty<UnitID>(
        {[&] { return stored; }, set, {}},
        std::make_shared<quor::PropertyDescription>("base_units", "Base Units"),
        qtr::UnitsPropertyPolicy(unitSystem()));
    auto* const selector = dynamic_cast<qtr::UnitSelector*>(property->createEditor(nullptr, frame));
    ASSERT_TRUE(selector);
    settle();
    EXPECT_EQ("Kilometres / Hour [km/h]", selector->text());
    // Return on the untouched text must not rewrite kph as speed:km/h.
    click(*selector->edit);
    press(WXK_RETURN);
    EXPECT_THAT(written, ElementsAre());
    // The change goes from the property to the selector here, and from the selector to the
    // property below. Each direction writes once, so the selector's update doesn't come back as
    // another write.
    property->setStringValue("pressure:psi");
    EXPECT_EQ("psi", selector->unit().unit);
    selector->setUnit({"bar", "pressure"});
    EXPECT_THAT(written, ElementsAre("pressure:psi", "pressure:bar"));
}

} // namespace
