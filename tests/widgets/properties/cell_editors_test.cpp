/*
 * Checks the editors that a grid opens in its cells, from typed text down to the value in the row.
 * SignalTraits describes one column per kind of editor, and the setters it makes write into a
 * shared Signal and count the writes. The fixture shows two such rows in a grid, and the tests
 * type, press keys or change the data behind an open editor. They then compare the values, the
 * number of writes and whether an editor is still open. Rows are shared pointers, so the tests see
 * what the editors write without asking the model.
 */
#include "widgets/properties/cell_editors.h"

#include <memory>

#include "framework/models/random_access_model.h"
#include "support/modal_dialog_test.h"
#include "widgets/desktop/gtk_calls.h"
#include "widgets/grid/model_grid.h"
#include "widgets/inputs/combo_box.h"
#include "widgets/inputs/text_edit.h"
#include "widgets/properties/field_delegates.h"
#include "widgets/windows/typed_text.h"

using quor::FieldTraitsEditorParams;
using quor::String;

namespace {

struct Signal {
    String name = "Speed";
    double scalar = 0.5;
    int startBit = 8;
    uint64_t mask = 255;
    uint8_t byte = 10;
    unsigned char side = 0;
    quor::CanId id = quor::CanId(0x100);
    // Counts the calls of the setters made by SignalTraits::setter(), so a value written twice is
    // noticed even if it stays the same.
    int writes = 0;
};
using Row = std::shared_ptr<Signal>;

// These are column indices, so their order has to match the add() calls in the constructor of
// SignalTraits.
enum Column { Name, Scalar, StartBit, Mask, Byte, Side, Id, Field };

class SignalTraits : public quor::FieldTraitsColumns<Row> {
  public:
    SignalTraits() {
        add([](const Row& row, const auto& cell) {
            return quor::createTextEdit(cell, row->name, setter(row, &Signal::name));
        });
        add([](const Row& row, const auto& cell) {
            return quor::createDoubleEdit(cell, row->scalar, setter(row, &Signal::scalar));
        });
        add([](const Row& row, const auto& cell) {
            return quor::createSpinBox(cell, 0, 63, row->startBit, setter(row, &Signal::startBit));
        });
        add([](const Row& row, const auto& cell) {
            return quor::createUIntEdit(cell, row->mask, setter(row, &Signal::mask));
        });
        add([](const Row& row, const auto& cell) {
            return quor::createByteHexEdit(cell, row->byte, setter(row, &Signal::byte));
        });
        add([](const Row& row, const auto& cell) {
            // The list order differs from the values: "Left" is item 0 with value 1, and "Right"
            // is item 1 with value 0, the default.
            const quor::ChoicePolicy<unsigned char> sides({{"Left", 1}, {"Right", 0}});
            return quor::createChoiceBox(cell, sides, row->side, setter(row, &Signal::side));
        });
        add([this](const Row& row, const auto& cell) {
            return idEditor.createEditor(cell, row->id, setter(row, &Signal::id));
        });
        // This column writes through its own lambda and so does not raise the count of writes.
        add(quor::FieldDelegates::stringEditorFactory<Row>(
            &Signal::name, [](const Row& row, const String& name) { row->name = name; }));
        // The edit for identifiers is used again for other cells, so the grid has to be told not
        // to treat it as an editor made for one cell. The lambda holds this, so the traits must
        // stay at their address.
        keepsEditor = [this](const wxWindow* editor) { return idEditor.keeps(editor); };
        closeAfterEdit = true;
    }

  private:
    template <class T>
    static quor::CellSetter<T> setter(const Row& row, T Signal::* member) {
        // The row is captured as a shared pointer, which keeps it alive as long as an editor holds
        // the setter.
        return [row, member](const T& value) {
            // A shared_ptr has no ->* operator, hence the plain pointer.
            row.get()->*member = value;
            ++row->writes;
        };
    }
    template <class Factory>
    void add(Factory factory) {
        auto& column = columns.emplace_back();
        // Each column shows the values of the whole row, so a change to one member alters the text
        // of every cell in it.
        column.textGetter = [](const Row& row) {
            return String("%0 %1 %2 %3 %4 %5 %6")
                .arg(row->name)
                .arg(row->scalar)
                .arg(row->startBit)
                .arg(int(row->mask))
                .arg(int(row->byte))
                .arg(int(row->side))
                .arg(int(row->id.bits()));
        };
        column.editorFactory = factory;
    }

    quor::CanIdCellEditor idEditor;
};

class CellEditors : public ModalDialogTest {
  protected:
    quor::VectorModel<Row, SignalTraits> model;
    // Guarded because a test may destroy the grid, and TearDown() has to notice that.
    const quor::GuardedPtr<qwx::ModelGrid> grid{new qwx::ModelGrid(frame)};
    const Row first = std::make_shared<Signal>();
    const Row second = std::make_shared<Signal>();

    struct Edit {
        Column column;
        const char* typed;
        std::function<bool()> isWritten;
    };
    // Typed texts with the check for the first row. The spin box ends at 63, so "99" is written as
    // 63; "f" and "7e8" are read as hexadecimal; "l" picks "Left", which is 1.
    const std::vector<Edit> edits{
        {Name, "Rpm", [&] { return first->name == "Rpm"; }},
        {Scalar, "0.25", [&] { return first->scalar == 0.25; }},
        {StartBit, "99", [&] { return first->startBit == 63; }},
        {Mask, "7", [&] { return first->mask == 7; }},
        {Byte, "f", [&] { return first->byte == 15; }},
        {Id, "7e8", [&] { return first->id == quor::CanId(0x7E8); }},
        {Side, "l", [&] { return first->side == 1; }},
    };

    void SetUp() override {
        model.append(first);
        model.append(second);
        grid->setModel(&model);
        grid->setEditorFactory(&model);
        settle();
    }
    void TearDown() override {
        if (!grid) return;
        // The model is a member of this class and ends before the frame of the base class, so the
        // grid must let go of it here.
        grid->setEditorFactory(nullptr);
        grid->setModel(nullptr);
    }
    static String textInEditor() {
        const auto* const edit = dynamic_cast<const qwx::TextEdit*>(wxWindow::FindFocus());
        // The substitute text makes a failed comparison say that the focus was wrong.
        return edit ? edit->text() : String("no text has the focus");
    }
    // Opens an editor, types over the old value and confirms with Return. The result is used only
    // for the identifier column, whose editor lives on after it closes.
    wxWindow* enter(int row, Column column, std::string_view text) {
        wxWindow* const editor = grid->editCell(row, column, true);
        settle();
        type(text);
        press(WXK_RETURN);
        return editor;
    }
};

TEST_F(CellEditors, WriteTypedValuesOnceAndClose) {
    for (const auto& [column, typed, isWritten] : edits) {
        SCOPED_TRACE(typed);
        first->writes = 0;
        enter(0, column, typed);
        EXPECT_TRUE(isWritten());
        EXPECT_EQ(1, first->writes);
        EXPECT_FALSE(grid->openEditor());
        // Return without typing closes the editor but must not write, so the count stays at 1.
        enter(0, column, "");
        EXPECT_EQ(1, first->writes) << "the value is the same";
        EXPECT_FALSE(grid->openEditor());
    }
    EXPECT_EQ("Speed", second->name);
}

TEST_F(CellEditors, LeadAColumnDownAndUpByTheArrows) {
    grid->setEditTriggers(qwx::EditTrigger::Typing);
    grid->setSelection(quor::ModelSelection({0, Scalar}));
    grid->SetFocus();
    // No editor is open yet; the first typed character opens one in the selected cell. Down and Up
    // then write the value and move the selection by a row.
    type("12");
    press(WXK_DOWN);
    type("34");
    press(WXK_UP);
    EXPECT_FALSE(grid->openEditor());
    EXPECT_EQ(12, first->scalar);
    EXPECT_EQ(34, second->scalar);
    type("5");
    // Undo takes back the 5 inside the open editor. If it did not, the value would be 56 instead
    // of 6.
    press('z', wxMOD_CONTROL);
    type("6");
    press(WXK_DOWN);
    EXPECT_EQ(6, first->scalar);
}

TEST_F(CellEditors, CountByTheArrowsUntilANumberIsTyped) {
    grid->setEditTriggers(qwx::EditTrigger::Typing);
    grid->setSelection(quor::ModelSelection({0, StartBit}));
    grid->SetFocus();
    // Once a number is typed, Down leaves the spin box for the next row, as in the other columns.
    type("24");
    press(WXK_DOWN);
    type("40");
    press(WXK_RETURN);
    EXPECT_EQ(24, first->startBit);
    EXPECT_EQ(40, second->startBit);
    grid->editCell(0, StartBit, true);
    settle();
    // Nothing is typed here, so Down counts from 24 to 23 and stays in the cell.
    press(WXK_DOWN);
    press(WXK_RETURN);
    EXPECT_EQ(23, first->startBit);
    // Typing alone decides what the arrow does: although the value does not change, Down has to
    // move on, or the 41 would land in the first row.
    type("23"); // the same value
    press(WXK_DOWN);
    type("41");
    press(WXK_RETURN);
    EXPECT_EQ(23, first->startBit);
    EXPECT_EQ(41, second->startBit);
}

TEST_F(CellEditors, CloseOnceAChoiceIsPickedFromItsList) {
    auto* const box = dynamic_cast<qwx::ComboBox*>(grid->editCell(0, Side, true));
    settle();
    click(*box);
    // The list opens at "Right", the second item, so Up leads to "Left".
    press(WXK_UP);
    press(WXK_RETURN);
    EXPECT_TRUE(runUntil([&] { return !grid->openEditor(); }));
    EXPECT_EQ(1, first->side);
}

TEST_F(CellEditors, StayOpenWhileTheValueMayStillChange) {
    grid->editCell(0, StartBit, true);
    settle();
    press(WXK_UP);
    press(WXK_UP);
    // Each step of the arrow is written at once, 8 to 9 to 10, and the editor stays open for more.
    EXPECT_EQ(10, first->startBit);
    EXPECT_TRUE(grid->openEditor());

    auto* const box = dynamic_cast<qwx::ComboBox*>(grid->editCell(0, Side, true));
    // A selection made by the program is written as well, but it is not a pick from the list and
    // does not close the editor.
    box->setSelection(0);
    EXPECT_EQ(1, first->side);
    EXPECT_EQ(box, grid->openEditor());

    model.traits().closeAfterEdit = false;
    enter(0, Name, "Rpm");
    EXPECT_EQ("Rpm", first->name);
    EXPECT_TRUE(grid->openEditor());
}

TEST_F(CellEditors, GiveAChoiceBackOnEscapeAndTakeNoLetterThatBeginsNone) {
    grid->editCell(0, Side, true);
    settle();
    // No item begins with these characters, so the choice stays at "Right".
    type("x7");
    press(WXK_RETURN);
    EXPECT_EQ(0, first->side);
    grid->editCell(0, Side, true);
    settle();
    type("l");
    press(WXK_ESCAPE);
    EXPECT_FALSE(grid->openEditor());
    EXPECT_EQ(0, first->side);
    EXPECT_EQ(0, first->writes);
    // Types a letter while the list is open, where it may only move the mark: nothing is written
    // before the last key. The caller decides with that key whether the choice is taken.
    const auto typeIntoOpenList = [&](int lastKey) {
        wxWindow* const box = grid->editCell(0, Side, true);
        settle();
        click(*box);
        settle();
        type("l");
        EXPECT_EQ(0, first->writes);
        press(lastKey);
        settle();
    };
    typeIntoOpenList(WXK_ESCAPE);
    // The first Escape closed only the list; this one closes the editor.
    press(WXK_ESCAPE);
    EXPECT_FALSE(grid->openEditor());
    EXPECT_EQ(0, first->writes);
    typeIntoOpenList(WXK_RETURN);
    EXPECT_TRUE(runUntil([&] { return !grid->openEditor(); }));
    EXPECT_EQ(1, first->side);
    *first = {};

    // The row was reset to its defaults above, including the count of writes.
    grid->editCell(0, Side, true);
    settle();
    press(WXK_UP);
    grid->editCell(1, Name, true);
    EXPECT_EQ(1, first->side) << "leaving writes the choice";
    EXPECT_EQ(1, first->writes);
}

/// The value may be changed by Undo, or with its unit.
TEST_F(CellEditors, ShowWhatOthersMakeOfTheirValue) {
    for (const auto& [column, typed, isWritten] : edits) {
        SCOPED_TRACE(typed);
        // Kept to play the part of an undo after the typed value is written.
        const Signal before = *first;
        grid->editCell(0, column, true);
        settle();
        type(typed);
        // Writes the typed value without closing the editor, unlike Return.
        EXPECT_TRUE(qwx::finishTyping());
        settle();
        EXPECT_TRUE(isWritten());
        // The choice has no text edit to read, so its text is not compared.
        const quor::String shown = column == Side ? "" : textInEditor();
        EXPECT_TRUE(grid->openEditor()) << "the user may type on";

        *first = before;
        model.notifyChanged();
        settle();
        EXPECT_TRUE(grid->openEditor());
        if (column != Side) EXPECT_NE(textInEditor(), shown);
        // The refreshed editor has to be ready for a new value: a mask typed as 7 must replace the
        // restored 255 and not be added to its digits.
        type(typed);
        press(WXK_RETURN);
        settle();
        EXPECT_TRUE(isWritten()) << "typed once more";
        EXPECT_FALSE(grid->openEditor());
    }
}

TEST_F(CellEditors, StayAsTheyAreWhileSomebodyTypes) {
    // The beginnings are texts that change when their value is formatted anew. If "1." became "1",
    // the 5 would make 15 instead of 1.5, and "Oil " must not lose its space.
    const struct {
        Column column;
        const char *begin, *rest;
        std::function<bool()> isWritten;
    } cases[] = {
        {Scalar, "1.", "5", [&] { return first->scalar == 1.5; }},
        {Scalar, "2.0", "5", [&] { return first->scalar == 2.05; }},
        {StartBit, "0", "7", [&] { return first->startBit == 7; }},
        {Byte, "f", "a", [&] { return first->byte == 0xFA; }},
        {Id, "7", "e8", [&] { return first->id == quor::CanId(0x7E8); }},
        {Name, "Oil ", "Temp", [&] { return first->name == "Oil Temp"; }},
    };
    for (const auto& [column, begin, rest, isWritten] : cases) {
        SCOPED_TRACE(begin);
        grid->editCell(0, column, true);
        settle();
        type(begin);
        // The model reports changes both before and after the typed part is written. Neither may
        // replace the text or move the cursor.
        model.notifyChanged();
        settle();
        EXPECT_TRUE(qwx::finishTyping());
        model.notifyChanged();
        settle();
        type(rest);
        press(WXK_RETURN);
        settle();
        EXPECT_TRUE(isWritten());
    }
}

TEST_F(CellEditors, LetTheUserTypeOnAfterALookAtAnotherWindow) {
    const auto lookAt = [this](wxTopLevelWindow* window) {
        window->Raise();
        // Being active is not enough for typing; the window must have the keyboard as well.
        EXPECT_TRUE(runUntil([&] { return window->IsActive() && qwx::gtk::hasKeyboard(window); }));
        settle();
    };
    auto* const other = new wxFrame(nullptr, wxID_ANY, L"Data sheet");
    other->Show();
    lookAt(other);
    lookAt(frame);
    for (const int column : {Scalar, Id}) {
        grid->editCell(0, column, true);
        settle();
        type("12");
        lookAt(other);
        lookAt(frame);
        // The 3 has to be added to the 12. If the return to the window selected the text, only the
        // 3 would remain.
        type("3");
        press(WXK_RETURN);
        EXPECT_FALSE(grid->openEditor());
    }
    EXPECT_EQ(123, first->scalar);
    EXPECT_EQ(quor::CanId(0x123), first->id);
    // This frame has no parent that would destroy it.
    other->Destroy();
}

TEST_F(CellEditors, GoOnToTheNextRowAfterATypedChoice) {
    for (const int modifiers : {int(wxMOD_NONE), int(wxMOD_SHIFT)}) {
        first->side = second->side = 1;
        grid->editCell(0, Side, true);
        settle();
        // Before a letter is typed the arrows move through the items, so these two steps lead to
        // "Right" and back to "Left".
        press(WXK_DOWN); // chooses the next item
        press(WXK_UP);
        type("r");
        // After a typed letter the same key writes the choice and goes to the next row, with Shift
        // as well.
        press(WXK_DOWN, modifiers);
        EXPECT_EQ(0, first->side) << modifiers;
        EXPECT_EQ(1, grid->selection().first().row()) << modifiers;
        EXPECT_FALSE(grid->openEditor());
    }
}

TEST_F(CellEditors, OneEditServesAllCanIdentifiers) {
    wxWindow* const editor = enter(0, Id, "7e8");
    // The edit is only hidden after use, so the pointer stays valid and the second cell gets the
    // same window.
    EXPECT_FALSE(editor->IsShown());
    EXPECT_EQ(editor, enter(1, Id, "123"));
    // Each cell brings its own setter; with the old one still in place, the second entry would
    // overwrite the first row.
    EXPECT_EQ(quor::CanId(0x7E8), first->id);
    EXPECT_EQ(quor::CanId(0x123), second->id);
    EXPECT_EQ(1, first->writes);
}

TEST_F(CellEditors, FieldsAreWrittenWithTheirCell) {
    std::vector<String> values;
    // The column's setter has to be called in addition to the lambda that changes the row, and
    // exactly once.
    model.traits().columns[Field].valueSetter = [&](Row&, const auto&, quor::ValueRole,
                                                    const quor::Variant& value) {
        values.push_back(value.toString());
        return true;
    };
    enter(1, Field, "Rpm");
    EXPECT_EQ("Rpm", second->name);
    EXPECT_EQ(std::vector<String>{"Rpm"}, values);
}

TEST_F(CellEditors, MayEndWithTheirTable) {
    grid->editCell(0, Name, true);
    settle();
    type("Rpm");
    // A child window is deleted at once, with its editor still open. The typed text has to be
    // written on the way, and TearDown() then finds no grid.
    grid->Destroy();
    EXPECT_EQ("Rpm", first->name);
}

} // namespace
