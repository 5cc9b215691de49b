/*
 * Checks how an edit and the dialog for its long text pass the text between them. The button
 * copies the edit's text into the dialog, and setting the edit's text replaces what the dialog
 * holds. The way back is accept(), which also commits the text, once.
 */
#include "widgets/inputs/long_text_edit.h"

#include "support/window_test.h"
#include "widgets/buttons/button.h"
#include "widgets/inputs/rich_text_edit.h"
#include "widgets/inputs/text_edit.h"

namespace {

using quor::String;

class LongTextEdits : public WindowTest {
  protected:
    qwx::LongTextEdit* const edit = new qwx::LongTextEdit(new qwx::Panel(frame));
    std::vector<String> committed;

    void SetUp() override {
        edit->SetSize(10, 10, 300, 34);
        edit->setText("first");
        edit->edit->committed.connect(edit, [this](const String& text) { committed.push_back(text); });
        settle();
    }
    static qwx::LongTextEditDialog* openDialog() {
        // A closed top-level window stays in this list until it is deleted, hence the test for
        // IsShown().
        for (wxWindow* const window : wxTopLevelWindows)
            if (auto* const dialog = dynamic_cast<qwx::LongTextEditDialog*>(window);
                dialog && dialog->IsShown())
                return dialog;
        return nullptr;
    }
};

TEST_F(LongTextEdits, TakeTheTextOfTheirDialog) {
    edit->button->press();
    qwx::LongTextEditDialog* const dialog = openDialog();
    ASSERT_TRUE(dialog);
    EXPECT_EQ("first", dialog->text());
    dialog->setText("unsaved");
    edit->setText("second");
    EXPECT_EQ("second", dialog->text());
    dialog->setText("one\ntwo");
    // Pressing again fills the open dialog anew, which drops the text that wasn't accepted.
    edit->button->press();
    EXPECT_EQ(dialog, openDialog()) << "there is one at a time";
    EXPECT_EQ("second", dialog->text());

    dialog->setText("one\ntwo");
    keepPicture(*dialog, "long_text_edit");
    dialog->accept();
    EXPECT_EQ("one\ntwo", edit->text());
    EXPECT_EQ(std::vector<String>{"one\ntwo"}, committed);
    EXPECT_TRUE(runUntil([] { return !openDialog(); }));
}

TEST_F(LongTextEdits, CloseTheirDialogWithThem) {
    edit->button->press();
    EXPECT_TRUE(openDialog());
    edit->Destroy();
    EXPECT_TRUE(runUntil([] { return !openDialog(); }));
}

} // namespace
