/*
 * Checks when Delete and Backspace in a grid ask the model to erase the selection, and that the
 * list of a combo box doesn't ask at all. The model counts the requests and can refuse them by
 * throwing. The tests focus a widget, let it settle, press keys and compare the count. Delete
 * erases a selection that is in sight, while Backspace belongs first to the text typed to find a
 * row.
 */
#include "framework/base/exception.h"
#include "framework/models/standard_item_model.h"
#include "support/modal_dialog_test.h"
#include "widgets/grid/model_grid.h"
#include "widgets/inputs/model_combo_box.h"
#include "widgets/windows/panel.h"

namespace {

class DeleteKey : public ModalDialogTest {
  protected:
    // Counts before it throws, so a refused request counts as well. It removes no row, so row 0
    // stays valid however often a test erases.
    struct Rows : quor::StandardItemModel {
        bool eraseSelection(const quor::ModelSelection&) override {
            ++erasures;
            if (isInUse) throw quor::Exception("The channel is in use");
            return true;
        }
        int erasures = 0;
        bool isInUse = false;
    };

    DeleteKey() {
        for (const char* text : {"Oil", "Water"})
            model.append(quor::RCPtr(new quor::StandardModelItem(text)));
    }

    Rows model;
};

TEST_F(DeleteKey, TellsWhyARowStays) {
    auto* const grid = new qwx::ModelGrid(frame);
    grid->setModel(&model);
    grid->setSelection(quor::ModelSelection(model.index(0, 0)));
    grid->SetFocus();
    settle();
    press(WXK_DELETE);
    EXPECT_EQ(model.erasures, 1);

    model.isInUse = true;
    bool isTold = false;
    inNextNativeDialog([&](GtkDialog* box) {
        isTold = true;
        gtk_dialog_response(box, GTK_RESPONSE_OK);
    });
    // Handed straight to the viewport, so that an exception leaving the key handler ends up in
    // EXPECT_NO_THROW.
    wxKeyEvent key(wxEVT_KEY_DOWN);
    key.m_keyCode = WXK_DELETE;
    EXPECT_NO_THROW(grid->viewport().ProcessWindowEvent(key));
    EXPECT_TRUE(isTold);
}

TEST_F(DeleteKey, OnlyScrollsToARowThatIsOutOfSight) {
    for (int row = 0; row < 100; ++row) model.append(quor::RCPtr(new quor::StandardModelItem("Fuel")));
    auto* const grid = new qwx::ModelGrid(frame, wxVSCROLL);
    grid->setModel(&model);
    grid->setSelection(quor::ModelSelection(model.index(0, 0)));
    grid->SetFocus();
    settle();
    // There are 102 rows, so going to row 100 takes the selected row 0 out of sight. The first
    // Delete only brings it back, and the second one erases.
    grid->ensureVisible(100, 0);
    press(WXK_DELETE);
    EXPECT_EQ(model.erasures, 0);
    EXPECT_TRUE(grid->isSelectionVisible());
    press(WXK_DELETE);
    EXPECT_EQ(model.erasures, 1);
}

TEST_F(DeleteKey, LeavesTheRowAloneWhoseNameIsTyped) {
    auto* const grid = new qwx::ModelGrid(frame);
    grid->setModel(&model);
    grid->SetFocus();
    settle();
    const auto selectedRow = [&] { return grid->selection().first().row(); };
    // The "o" finds "Oil", but no row begins with "ox". The third Backspace comes when both
    // letters are used up, and still mustn't erase.
    type("ox");
    for (int count = 0; count < 3; ++count) press(WXK_BACK);
    EXPECT_EQ(selectedRow(), 0);
    type("w");
    EXPECT_EQ(selectedRow(), 1);
    press(WXK_BACK);
    press(WXK_BACK, wxMOD_CONTROL);
    press(WXK_BACK);
    EXPECT_EQ(model.erasures, 0) << "who holds the key only wants the text to go";

    // Moving the selection ends the typing, as does the click further down, so the next Backspace
    // erases.
    press(WXK_UP);
    press(WXK_BACK);
    EXPECT_EQ(model.erasures, 1);
    type("w");
    click(grid->viewport(), {20, 5});
    press(WXK_BACK);
    EXPECT_EQ(model.erasures, 2);
    type("w");
    press(WXK_DELETE);
    EXPECT_EQ(model.erasures, 3);
}

TEST_F(DeleteKey, LeavesTheRowAloneWhereNothingCanBeTyped) {
    auto* const grid = new qwx::ModelGrid(frame);
    grid->setModel(&model);
    grid->setEditTriggers(qwx::EditTrigger::Usual | qwx::EditTrigger::Typing);
    grid->setSelection(quor::ModelSelection(model.index(0, 0)));
    grid->SetFocus();
    settle();
    // Neither row begins with "5", so these digits find nothing and open no editor.
    type("50");
    ASSERT_FALSE(grid->openEditor());
    for (int count = 0; count < 3; ++count) press(WXK_BACK);
    EXPECT_EQ(model.erasures, 0);
    press(WXK_DELETE);
    EXPECT_EQ(model.erasures, 1);
}

TEST_F(DeleteKey, LeavesTheChoicesOfAComboBoxAlone) {
    auto* const box = new qwx::ModelComboBox(frame);
    box->setModel(&model);
    box->SetFocus();
    settle();
    press(WXK_DOWN, wxMOD_ALT);
    ASSERT_TRUE(runUntil([&] { return box->IsPopupShown(); }));
    for (const int key : {WXK_DOWN, WXK_BACK, WXK_DELETE, WXK_ESCAPE}) press(key);
    EXPECT_EQ(model.erasures, 0);
}

} // namespace
