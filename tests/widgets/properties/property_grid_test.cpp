/*
 * Runs a property grid inside its panel and checks editing, keyboard movement, tool tips, the
 * description below and the stored layout. The fixture fills the panel's model with three texts
 * under two headings, and tests address them by row number. Input goes through simulated mouse and
 * keys, an editor opens over the value column, and its commit ends in the fixture's strings or a
 * test's own variables. Editors may close only after further events, so tests wait for that before
 * they go on.
 */
#include "widgets/properties/property_grid.h"

#include "framework/serial/xml/archive_xml.h"
#include "support/window_test.h"
#include "widgets/buttons/button.h"
#include "widgets/inputs/combo_box.h"
#include "widgets/inputs/long_text_edit.h"
#include "widgets/inputs/rich_text_edit.h"
#include "widgets/inputs/text_edit.h"
#include "widgets/properties/choice_policies.h"
#include "widgets/properties/colour_property_policy.h"
#include "widgets/properties/integer_policies.h"
#include "widgets/properties/real_property_policy.h"
#include "widgets/properties/string_policies.h"
#include "widgets/windows/app.h"

using quor::String;

namespace {

/// The policy of texts that are edited in a text box. The default is an empty text.
struct TextPolicy : quor::PropertyPolicy {
    String toText(const String& text) const { return text; }
    std::optional<String> fromText(const String& text) const { return text; }
    bool isDefault(const String& text) const { return text.empty(); }
    // The editor starts with the current value and writes back through its committed signal. The
    // connection is tied to the property, which the handler holds by reference.
    wxWindow* createEditor(quor::TypedProperty<String>& property, const quor::PropertyEditorContext& context,
                           long style) const {
        auto* const edit = new qwx::TextEdit(context.parent, property.getValue(), style);
        edit->committed.connect(&property, [&property](const String& text) { property.assignValue(text); });
        return edit;
    }
};

/// A property grid with Colours (front back) and Place (left).
class PropertyGrids : public WindowTest {
  protected:
    String values[3] = {"red", "", "12"};
    qwx::SimplePropertyPanel* const panel = new qwx::SimplePropertyPanel(frame);
    qwx::PropertyGrid& grid = panel->grid();

    void SetUp() override {
        fill();
        settle();
    }
    // Makes five rows: 0 Colours, 1 Front, 2 Back, 3 Place and 4 Left. What a test adds without a
    // heading starts at row 5. Calling it again replaces the properties, but the strings keep
    // their values.
    void fill() {
        auto& model = panel->model();
        // Clearing and adding are bracketed as one rebuild. Tests that only add a property call
        // notifyChanged() afterwards instead.
        model.beginRebuild();
        model.clear();
        auto* const colours = model.getOrAddCategory("colours", "Colours");
        add("front", "Front", "What texts are drawn in.", values[0], colours);
        add("back", "Back", "What lies behind them.", values[1], colours);
        add("left", "Left", "", values[2], model.getOrAddCategory("place", "Place"));
        model.endRebuild();
    }
    void add(const char* name, const char* label, const char* text, String& value, quor::Property* heading) {
        const auto description = std::make_shared<const quor::PropertyDescription>(name, label, text);
        panel->model().addProperty(
            quor::makeAccessorProperty(quor::variableAccessor(value), description, TextPolicy()), heading);
    }
    // Clicks the middle of the cell, in the coordinates of the viewport. Column 0 holds the labels
    // and column 1 the values.
    void clickCell(int row, int column) {
        const wxRect cell = grid.cellClientRect(row, column);
        click(grid.viewport(), cell.GetPosition() + cell.GetSize() / 2);
    }
};

TEST_F(PropertyGrids, EditTheValueWhereverTheRowIsClicked) {
    // The click goes to the label of Front, yet the editor has to open in column 1.
    clickCell(1, 0);
    ASSERT_TRUE(grid.openEditor());
    EXPECT_EQ(1, grid.editedCell().column);
    typeOver("blue");
    keepPicture(*frame, "property_grid");
    press(WXK_RETURN);
    EXPECT_TRUE(runUntil([&] { return !grid.openEditor(); }));
    EXPECT_EQ("blue", values[0]);
    EXPECT_TRUE(grid.HasFocus());
}

TEST_F(PropertyGrids, LongLabelsGetTheirRoomAndOthersATip) {
    const char* const label = "How long the display waits for the next lap";
    auto& model = panel->model();
    model.beginRebuild();
    add("wait", label, "", values[2], model.getOrAddCategory("place", "Place"));
    model.endRebuild();
    settle();
    const int row = grid.rowCount() - 1;
    ASSERT_EQ(grid.cellText(row, 0), label);
    // A label that is cut off has itself as its tip. "Left" in the row above fits and needs none,
    // and once the column is fitted the long label needs none either.
    EXPECT_EQ(grid.cellToolTip(row, 0), label);
    EXPECT_EQ(grid.cellToolTip(row - 1, 0), "");
    grid.fitLabels(50);
    EXPECT_EQ(grid.cellToolTip(row, 0), "");
    keepPicture(*frame, "property_grid_long");
}

TEST_F(PropertyGrids, KeysGoFromValueToValue) {
    new wxTextCtrl(panel, wxID_ANY); // the next control after the grid
    clickCell(1, 1);
    type("1");
    // Page Down takes the editor from Front to the next value, Back.
    press(WXK_PAGEDOWN);
    EXPECT_EQ(2, grid.editedCell().row);
    ASSERT_TRUE(grid.openEditor());
    type("white");
    // Shift+Tab commits "white" and closes the editor, but the focus stays in the grid. The next
    // Tab opens an editor again instead of leaving.
    press(WXK_TAB, wxMOD_SHIFT);
    EXPECT_FALSE(grid.openEditor());
    EXPECT_EQ("white", values[1]);
    EXPECT_TRUE(grid.HasFocus());
    press(WXK_TAB);
    EXPECT_TRUE(grid.openEditor());
    press(WXK_TAB);
    EXPECT_TRUE(grid.openEditor());
    EXPECT_EQ(4, grid.editedCell().row) << "the next value, below a heading";
    // Left is the last value, so this Tab leaves the grid and needs the text control made above as
    // its target.
    press(WXK_TAB);
    EXPECT_FALSE(grid.isFocusInside());
    EXPECT_FALSE(grid.openEditor());
}

TEST_F(PropertyGrids, TypeIntoEditorsOfEveryKind) {
    short left = 3;
    double scale = 1;
    quor::CanId id;
    quor::ColourRgba colour;
    quor::RealPropertyPolicy turned;
    turned.knobSpan = 10;
    // Hides the fixture's function of the same name, which takes only strings. The properties get
    // no heading and land in rows 5 to 8, in the order of the calls.
    const auto add = [&](auto& value, const auto& policy) {
        const auto description = std::make_shared<const quor::PropertyDescription>("value", "Value", "");
        panel->model().addProperty(
            quor::makeAccessorProperty(quor::variableAccessor(value), description, policy));
    };
    add(left, quor::BoundedIntPolicy(0, 100));
    add(scale, turned);
    add(id, quor::CanIdPropertyPolicy());
    add(colour, quor::ColourPropertyPolicy());
    panel->model().notifyChanged();
    settle();
    int row = 5;
    // One text for each row, in the order in which the properties were added. "2,5" must be read
    // with a decimal comma, and "7e8" as the hexadecimal 0x7E8, which is 2024, not as a number
    // with an exponent.
    for (const char* const text : {"42", "2,5", "7e8", "#102030"}) {
        ASSERT_TRUE(grid.editCell(row, 1, true));
        settle();
        typeOver(text);
        if (row == 5) keepPicture(*frame, "property_grid_spin_box");
        press(WXK_RETURN);
        // The editor has to be gone before the next row is edited.
        EXPECT_TRUE(runUntil([&] { return !grid.openEditor(); }));
        ++row;
    }
    EXPECT_EQ(42, left);
    EXPECT_EQ(2.5, scale);
    EXPECT_EQ(quor::CanId(0x7E8), id);
    EXPECT_EQ("#102030", quor::colourToString(colour));
}

TEST_F(PropertyGrids, EnterTakesTheMarkedRowOfAnOpenList) {
    uint8_t side = 0;
    panel->model().addProperty(quor::makeAccessorProperty(
        quor::variableAccessor(side), std::make_shared<const quor::PropertyDescription>("side", "Side", ""),
        quor::ChoicePolicy<uint8_t>({{"Left", 0}, {"Right", 1}})));
    panel->model().notifyChanged();
    settle();
    auto* const box = dynamic_cast<qwx::ComboBox*>(grid.editCell(5, 1, true));
    ASSERT_TRUE(box);
    box->Popup();
    settle();
    // The list opens at Left, the value 0, so one Down marks Right. A single Return then has to
    // take the marked row and close the editor too, which leaves 1 in the variable.
    press(WXK_DOWN);
    press(WXK_RETURN);
    EXPECT_TRUE(runUntil([&] { return !grid.openEditor(); }));
    EXPECT_EQ(1, side);
}

TEST_F(PropertyGrids, KeepAnEditorWhoseDialogIsOpen) {
    const auto description = std::make_shared<const quor::PropertyDescription>("note", "Note", "");
    panel->model().addProperty(quor::makeAccessorProperty(quor::variableAccessor(values[0]), description,
                                                          quor::LongStringPropertyPolicy()));
    panel->model().notifyChanged();
    settle();
    auto* const editor = dynamic_cast<qwx::LongTextEdit*>(grid.editCell(5, 1, true));
    ASSERT_TRUE(editor);
    settle();
    click(*editor->button);
    // The dialog is the newest top-level window, hence the last in the list.
    auto* const dialog = dynamic_cast<qwx::LongTextEditDialog*>(wxTopLevelWindows.GetLast()->GetData());
    ASSERT_TRUE(dialog);
    EXPECT_TRUE(runUntil([&] { return dialog->IsActive(); }));
    // The dialog has taken the focus from the editor. Anything posted to close the editor would
    // run here, and the text of the dialog could then no longer reach the property.
    runPosted();
    EXPECT_EQ(editor, grid.openEditor());
    dialog->setText("one\ntwo");
    dialog->accept();
    EXPECT_EQ("one\ntwo", values[0]);
}

TEST_F(PropertyGrids, DescribeTheSelectedProperty) {
    // Row 2 is Back. The description shows the label, an empty line and the text, and is cleared
    // together with the model.
    grid.setSelection(quor::ModelSelection(grid.indexOf(2, 0)));
    auto* const description = dynamic_cast<qwx::RichTextEdit*>(grid.GetNextSibling());
    ASSERT_TRUE(description);
    EXPECT_EQ("Back\n\nWhat lies behind them.", description->text());
    panel->model().clear();
    EXPECT_EQ("", description->text());
}

TEST_F(PropertyGrids, RememberWhatIsCollapsedAndHowHighTheDescriptionIs) {
    // Collapsing Colours hides Front and Back, which leaves 3 of the 5 rows.
    grid.setExpanded(grid.indexOf(0, 0), false);
    EXPECT_EQ(3, grid.rowCount());
    // A rebuild shows all rows again. The panel has remembered what was collapsed and applies it
    // only when restoreExpansion() is called.
    fill();
    EXPECT_EQ(5, grid.rowCount());
    panel->restoreExpansion();
    EXPECT_EQ(3, grid.rowCount());

    quor::ArchiveXml layout(quor::ArchiveMode::Load);
    layout.fromString("<grid sash=\"200\"/>");
    // Enters the "grid" element, so that the panel finds the sash attribute there. The scope has
    // to last until the layout is read.
    const quor::ArchiveScope element("grid", layout);
    panel->serializeLayout(layout);
    settle();
    EXPECT_NEAR(200, grid.GetNextSibling()->GetSize().y, 1);
}

TEST_F(PropertyGrids, LetTheUserResizeTheLabels) {
    const int y = grid.cellClientRect(1, 0).y + 8;
    moveMouse(grid.viewport(), {100, y});
    settle(); // lets the pointer enter the windows one after the other
    // Takes the border at 159 and moves it by 80 pixels. The column then ends with pixel 239 and
    // is 240 wide, counted from 0. The button is still down, so the width has to follow during the
    // drag.
    holdMouse(grid.viewport(), {159, y}, {239, y});
    EXPECT_TRUE(runUntil([&] { return grid.columnWidth(0) == 240; })) << grid.columnWidth(0);
    releaseMouse();
    // The value column gives up what the labels gain, so both together still fill the grid
    // exactly.
    EXPECT_EQ(grid.dataAreaRect().width, grid.columnAxis().totalLength());
}

} // namespace
