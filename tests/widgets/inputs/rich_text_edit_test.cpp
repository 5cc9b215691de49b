/*
 * Records the signals of a multi-line edit as one list of strings, so that a test checks their
 * order as well as their text. Typing tells edited; committed comes with Validate() or with
 * leaving the edit, if the user has changed something, and focusLost follows. leave() moves the
 * focus to a second edit to bring this about.
 */
#include "widgets/inputs/rich_text_edit.h"

#include "support/window_test.h"
#include "widgets/inputs/text_edit.h"
#include "widgets/windows/panel.h"

namespace {

using quor::String;
using Signals = std::vector<String>;

class RichTextEdits : public WindowTest {
  protected:
    qwx::Panel* const panel = new qwx::Panel(frame);
    qwx::RichTextEdit* const edit = new qwx::RichTextEdit(panel, "one");
    qwx::TextEdit* const other = new qwx::TextEdit(panel);
    Signals signals;

    void SetUp() override {
        edit->SetSize(10, 10, 300, 100);
        other->SetSize(10, 150, 200, 34);
        settle();
        edit->edited.connect(edit, [this](const String& text) { signals.push_back("edited " + text); });
        edit->committed.connect(edit, [this](const String& text) { signals.push_back("committed " + text); });
        edit->focusLost.connect(edit, [this] { signals.push_back("left"); });
        edit->SetFocus();
        settle();
    }
    // Lets the edit commit while `signals` still exists.
    void TearDown() override { frame->DestroyChildren(); }
    void leave() {
        other->SetFocus();
        settle();
    }
};

TEST_F(RichTextEdits, CommitTheUsersChangesOnce) {
    // A change by the program tells neither edited nor committed.
    edit->setText("two");
    leave();
    EXPECT_EQ(signals, Signals({"left"}));

    signals.clear();
    edit->SetFocus();
    edit->setMultiple();
    EXPECT_EQ(edit->text(), "");
    type("x");
    // Return adds a line here and doesn't commit.
    press(WXK_RETURN);
    // Commits, so that leaving right after finds nothing more to commit.
    edit->Validate();
    leave();
    EXPECT_EQ(signals, Signals({"edited x", "edited x\n", "committed x\n", "left"}));
}

TEST_F(RichTextEdits, HoldNoTypingThatNobodyCanType) {
    edit->SetEditable(false);
    edit->WriteText(L"more"); // typed by the program, not by the user
    EXPECT_FALSE(edit->isUnfinished()) << "Escape would take it back instead of closing the dialog";
}

TEST_F(RichTextEdits, CommitNothingForManyUntilThereIsAText) {
    type("x");
    // Discards the x typed before. Once the y is deleted too, there is no text to commit.
    edit->setMultiple();
    type("y");
    press(WXK_BACK);
    signals.clear();
    leave();
    EXPECT_EQ(signals, Signals({"left"}));
}

TEST_F(RichTextEdits, MayDieWhenTheyCommit) {
    // Runs within the commit that leaving causes. The edit is gone before focusLost is told, so
    // "left" is missing.
    edit->committed.connect(edit, [this] { edit->Destroy(); });
    type("x");
    signals.clear();
    leave();
    EXPECT_EQ(signals, Signals({"committed xone"}));
    EXPECT_EQ(panel->GetChildren().size(), 1u);
}

TEST_F(RichTextEdits, ScrollToTheirEnd) {
    // Fifty lines are more than a height of 100 pixels can show.
    for (int line = 0; line < 50; ++line) edit->AppendText(L"line\n");
    edit->ShowPosition(0);
    EXPECT_FALSE(edit->isEndVisible());
    edit->scrollToEnd();
    EXPECT_TRUE(edit->isEndVisible());
}

} // namespace
