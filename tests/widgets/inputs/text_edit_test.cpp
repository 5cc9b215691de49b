/*
 * Checks when a text edit reports, commits, restores or refuses text as the user types, leaves,
 * presses Escape or undoes, and as the program sets it. The fixture connects to the signals of
 * `edit` and appends each one to `signals` in the order of arrival. Tests act on the edit and then
 * compare taken(), which also empties the list, so an expectation covers just what came since the
 * last call. The second edit, `other`, mostly serves to take the focus away.
 */
#include "widgets/inputs/text_edit.h"

#include <functional>
#include <vector>

#include <wx/dialog.h>

#include "support/window_test.h"
#include "widgets/inputs/number_validators.h"
#include "widgets/popups/tool_tip.h"
#include "widgets/windows/panel.h"
#include "widgets/windows/typed_text.h"

namespace {

using quor::String;

class TextEdits : public WindowTest {
  protected:
    qwx::Panel* const panel = new qwx::Panel(frame);
    qwx::TextEdit* const edit = new qwx::TextEdit(panel, "dash");
    qwx::TextEdit* const other = new qwx::TextEdit(panel);
    std::vector<String> signals;

    void SetUp() override {
        edit->SetSize(10, 10, 200, 34);
        other->SetSize(10, 60, 200, 34);
        settle();
        record("text", edit->textChanged);
        record("edited", edit->edited);
        record("enter", edit->enterPressed);
        record("committed", edit->committed);
        record("value", edit->valueChanged);
        edit->focusLost.connect(edit, [this] { signals.push_back("left"); });
        edit->escapePressed.connect(edit, [this] { signals.push_back("escape"); });
        // Recording is connected by now. With "dash" selected, the first key a test types replaces
        // it.
        edit->SetFocus();
        edit->SelectAll();
    }
    // Lets the edit commit while `signals` still exists.
    void TearDown() override { frame->DestroyChildren(); }
    // Records a signal as its name and text, such as "committed ab". The name is captured by value
    // because the connection outlives this call.
    void record(const String& name, const quor::Signal<const String&>& signal) {
        signal.connect(edit, [this, name](const String& text) { signals.push_back(name + " " + text); });
    }
    std::vector<String> taken() { return std::exchange(signals, {}); }
};

using Signals = std::vector<String>;

TEST_F(TextEdits, MakeOneLineOfWhatIsPasted) {
    edit->SetFocus();
    edit->SelectAll();
    // The tab and the pair \r\n become one space each, and the line break at the end is dropped.
    edit->WriteText(L"Oil\tLow\r\nPit\n");
    EXPECT_EQ(edit->text(), "Oil Low Pit");
}

TEST_F(TextEdits, TakeClicksAnywhereWithinTheirFrame) {
    // The edit is 200 pixels wide, so 1 and 198 lie at its very edges. A click there must still
    // put the caret at the nearer end of the text.
    for (const auto& [x, expected] : {std::pair(1, "!dash"), {194, "dash!"}, {5, "!dash"}, {198, "dash!"}}) {
        edit->setText("dash");
        // At x = 5 the edit keeps the focus from the case before, which tests a click on an edit
        // that already has it.
        if (x != 5) other->SetFocus();
        settle();
        click(*edit, {x, 17});
        settle();
        type("!");
        EXPECT_EQ(edit->text(), expected) << x;
    }
}

TEST_F(TextEdits, SelectTheWholeNumberOnADoubleClick) {
    // The sign and the decimal point must be selected along with the digits.
    for (const auto& [field, number] : {std::pair(edit, "-40"), {other, "2.5"}}) {
        field->setValidator(new qwx::DoubleValidator);
        field->setText(number);
        doubleClick(*field, {20, 17});
        settle();
        EXPECT_EQ(quor::String(field->GetStringSelection()), number);
    }
}

TEST_F(TextEdits, KeepTheKeyboardWhenAnArrowIsHeld) {
    for (const int key : {WXK_DOWN, WXK_UP}) press(key);
    settle();
    EXPECT_TRUE(edit->HasFocus());
    // The second edit is tried too, as Up could lead from there back to the first.
    other->SetFocus();
    press(WXK_UP);
    settle();
    EXPECT_TRUE(other->HasFocus());
}

TEST_F(TextEdits, CommitOnEnterAndWhenTheUserLeaves) {
    type("ab");
    // Each key sends "text" before "edited".
    EXPECT_EQ(taken(), Signals({"text a", "edited a", "text ab", "edited ab"}));
    press(WXK_RETURN);
    EXPECT_EQ(taken(), Signals({"enter ab", "committed ab", "value ab"}));
    press(WXK_RETURN);
    // Return commits again, but "value" is sent only when the committed text differs from the last
    // one.
    EXPECT_EQ(taken(), Signals({"enter ab", "committed ab"}));

    press(WXK_END);
    type("c");
    taken();
    other->SetFocus();
    settle();
    // The commit comes before the report that the focus has left.
    EXPECT_EQ(taken(), Signals({"committed abc", "value abc", "left"}));

    edit->SetFocus();
    settle();
    other->SetFocus();
    settle();
    // Nothing was typed since the last commit, so leaving commits nothing.
    EXPECT_EQ(taken(), Signals({"left"}));
}

TEST_F(TextEdits, StayAsTypedWhileACommandTakesTheTextUntilTheUserLeaves) {
    // Hides the fixture's taken() within this test.
    String taken;
    edit->committed.connect(edit, [&](const String& text) {
        taken = String::fromTrimmed(text).upper();
        // The text set during the commit is held back while the user is still in the edit. "oil "
        // keeps its space, so a "p" typed next gives "oil p", and "OIL P" appears only once the
        // focus leaves.
        edit->setText(taken);
    });
    type("oil ");
    qwx::finishTyping();
    EXPECT_EQ(taken, "OIL");
    edit->setText(taken); // like a form's update
    type("p");
    EXPECT_EQ(edit->text(), "oil p");
    qwx::finishTyping();
    other->SetFocus();
    settle();
    EXPECT_EQ(edit->text(), "OIL P");

    edit->SetFocus();
    settle();
    type("!");
    qwx::finishTyping();
    // A text that doesn't come from the commit replaces the typed one at once, even with the focus
    // in the edit.
    edit->setText("Water"); // like Undo
    EXPECT_EQ(edit->text(), "Water");

    edit->isComplete = [](const String& text) { return text == "Fuel"; };
    typeOver("Fue");
    qwx::finishTyping();
    // "Fue" is unfinished, so finishTyping() doesn't commit it, and the "!" committed earlier is
    // still the last text taken.
    EXPECT_EQ(taken, "!");
    EXPECT_TRUE(edit->isUnfinished());
    type("l");
    qwx::finishTyping();
    EXPECT_EQ(taken, "FUEL");
    EXPECT_FALSE(edit->isUnfinished());
}

TEST_F(TextEdits, KeepWhatIsHalfTypedWhileADialogHasTheKeyboard) {
    edit->isComplete = [](const String& text) { return text == "Fuel"; };
    typeOver("Fue");
    taken();
    wxDialog dialog(frame, wxID_ANY, L"Save Setup");
    dialog.Show();
    ASSERT_TRUE(runUntil([&] { return dialog.IsActive(); }));
    // Losing the focus to the dialog reports "left" but commits nothing, as "Fue" isn't complete.
    EXPECT_EQ(taken(), Signals({"left"}));
    dialog.Hide();
    ASSERT_TRUE(runUntil([&] { return edit->HasFocus(); }));
    // This gives "Fuel" only if the text and the caret are as they were before the dialog.
    type("l");
    taken();
    other->SetFocus();
    settle();
    EXPECT_EQ(taken(), Signals({"committed Fuel", "value Fuel", "left"}));
}

TEST_F(TextEdits, TakeTheCommittedTextBackOnEscape) {
    type("ab");
    taken();
    press(WXK_ESCAPE);
    EXPECT_EQ(edit->text(), "dash");
    // Escape changes the text without "edited", as the user hasn't typed it. Leaving afterwards
    // commits nothing.
    EXPECT_EQ(taken(), Signals({"text dash", "escape"}));
    other->SetFocus();
    settle();
    EXPECT_EQ(taken(), Signals({"left"}));
}

TEST_F(TextEdits, SelectWhatWasSelectedWhenTheyTakeTypingBack) {
    type("x");
    // Undo brings back "dash" and its selection, so "Oil" replaces it whole. Further down, "!" was
    // typed without a selection, so undoing it leaves the caret at the end and " P" is appended.
    press('z', wxMOD_CONTROL);
    type("Oil");
    EXPECT_EQ(edit->text(), "Oil");
    press(WXK_RETURN);
    edit->SetFocus();
    edit->SetInsertionPointEnd();
    type("!");
    press('z', wxMOD_CONTROL);
    type(" P");
    EXPECT_EQ(edit->text(), "Oil P");
}

TEST_F(TextEdits, TakeInvalidKeysBack) {
    class NoDigits final : public qwx::Validator {
        qwx::ValidationState validate(const String& text) const override {
            return text.find_first_of(L"0123456789") == text.npos ? qwx::ValidationState::Acceptable
                                                                  : qwx::ValidationState::Invalid;
        }
    };
    edit->setValidator(new NoDigits);
    edit->SetInsertionPointEnd();
    // The digits are refused one by one while the "x" between them stays.
    type("1x2");
    EXPECT_EQ(edit->text(), "dashx");
    edit->SelectAll();
    type("1");
    type("dish");
    EXPECT_EQ(edit->text(), "dish") << "the text had stayed selected";
    edit->setText("d4sh"); // the program can't set an invalid text either
    // The edit goes back to the initial "dash", not to "dish", which was typed but never
    // committed.
    EXPECT_EQ(edit->text(), "dash");
}

TEST_F(TextEdits, CommitWhatIsTypedBeforeTheyEnd) {
    // Validating the parent, closing the edit, destroying the edit and destroying its parent must
    // each commit the typed text first. The edit is the parent's only child, hence index 0.
    const std::function<void(wxWindow*)> ends[] = {
        [](wxWindow* parent) { parent->Validate(); },
        [](wxWindow* parent) { parent->GetChildren()[0]->Close(); },
        [](wxWindow* parent) { parent->GetChildren()[0]->Destroy(); },
        [](wxWindow* parent) { parent->Destroy(); }};
    for (const auto& end : ends) {
        SCOPED_TRACE(&end - ends);
        auto* parent = new qwx::Panel(panel);
        auto* mortal = new qwx::TextEdit(parent);
        parent->SetSize(10, 110, 200, 34);
        settle();
        Signals texts;
        mortal->committed.connect(mortal, [&](const String& text) { texts.push_back(text); });
        mortal->SetFocus();
        type("x");
        end(parent);
        EXPECT_EQ(texts, Signals({"x"}));
        // Runs what the ending has posted while `texts`, to which the handler refers, still
        // exists.
        runPosted();
    }
}

TEST_F(TextEdits, TakeSeveralLines) {
    auto* lines = new qwx::TextEdit(panel, "", wxTE_MULTILINE);
    lines->SetSize(10, 110, 200, 80);
    settle();
    lines->SetFocus();
    type("a");
    // With several lines, Return adds a line break to the text.
    press(WXK_RETURN);
    type("b");
    EXPECT_EQ(lines->text(), "a\nb");
    lines->setMultiple();
    EXPECT_EQ(lines->text(), "");
}

TEST_F(TextEdits, TellWhatTheyHaveNoRoomFor) {
    const String longest = "Missing channel 'RPM'";
    edit->setText(longest);
    // At 300 pixels the text fits and nothing is told; at 90 it is cut off, so the query gets the
    // full text.
    for (const auto& [width, told] : {std::pair(300, String()), {90, longest}}) {
        edit->SetSize(10, 10, width, 34);
        QwxToolTipQueryEvent question(edit);
        edit->ProcessWindowEvent(question);
        EXPECT_EQ(question.cutText, told) << width;
    }
}

TEST_F(TextEdits, TellWhatIsSelected) {
    std::vector<int> lengths;
    int selections = 0;
    edit->lengthChanged.connect(edit, [&](int, int length) { lengths.push_back(length); });
    edit->selectionChanged.connect(edit, [&] { ++selections; });
    press(WXK_END);
    settle();
    type("!");
    press('a', wxMOD_CONTROL);
    settle();
    // "dash" has 4 characters and "dash!" has 5. End, "!" and Ctrl+A together report one change of
    // the selection.
    EXPECT_EQ(lengths, std::vector<int>({4, 5}));
    EXPECT_EQ(selections, 1);
}

TEST_F(TextEdits, KnowWhatTheProgramHasSet) {
    edit->setText("rpm");
    // A text set by the program sends "text" and "value", but neither "edited" nor "committed".
    EXPECT_EQ(taken(), Signals({"text rpm", "value rpm"}));
    edit->SelectAll();
    type("x");
    // Escape returns to the text the program set last, not to the initial "dash".
    press(WXK_ESCAPE);
    EXPECT_EQ(edit->text(), "rpm");
    edit->SelectAll();
    type("dash"); // the initial text counts as a change now
    taken();
    other->SetFocus();
    settle();
    EXPECT_EQ(taken(), Signals({"committed dash", "value dash", "left"}));
}

TEST_F(TextEdits, CommitNothingForManyUntilThereIsAText) {
    edit->setMultiple();
    EXPECT_EQ(String(edit->GetHint()), "{Multiple}");
    type("x");
    press(WXK_BACK);
    taken();
    press(WXK_RETURN);
    // Typing and erasing leaves the edit empty, which still stands for many values, so Return
    // sends "enter" with an empty text and commits nothing.
    EXPECT_EQ(taken(), Signals({"enter "}));
    type("dash");
    taken();
    press(WXK_RETURN);
    // "dash" equals the initial text but counts as a new value after setMultiple(), and its commit
    // removes the hint.
    EXPECT_EQ(taken(), Signals({"enter dash", "committed dash", "value dash"}));
    EXPECT_EQ(String(edit->GetHint()), "");
}

TEST_F(TextEdits, MayEndWithTheirCommit) {
    // The edit is closed inside its own signal. It must live long enough to send "value x" and be
    // gone after settle(), which leaves `other` as the panel's only child.
    edit->committed.connect(edit, [this] { edit->Close(); });
    type("x");
    press(WXK_RETURN);
    settle();
    EXPECT_EQ(taken().back(), "value x");
    EXPECT_EQ(panel->GetChildren().size(), 1u);
}

} // namespace
