#include "widgets/inputs/text_edit.h"

#include <vector>

#include <wx/sizer.h>

#include "support/window_test.h"
#include "widgets/core/panel.h"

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
        edit->SetFocus();
        edit->SelectAll();
    }
    void record(const String& name, const quor::Signal<const String&>& signal) {
        signal.connect(edit, [this, name](const String& text) { signals.push_back(name + " " + text); });
    }
    std::vector<String> taken() { return std::exchange(signals, {}); }
};

using Signals = std::vector<String>;

TEST_F(TextEdits, CommitOnEnterAndWhenTheUserLeaves) {
    type("ab");
    EXPECT_EQ(taken(), Signals({"text a", "edited a", "text ab", "edited ab"}));
    press(WXK_RETURN);
    EXPECT_EQ(taken(), Signals({"enter ab", "committed ab", "value ab"}));
    press(WXK_RETURN);
    EXPECT_EQ(taken(), Signals({"enter ab", "committed ab"}));

    press(WXK_END);
    type("c");
    taken();
    other->SetFocus();
    settle();
    EXPECT_EQ(taken(), Signals({"committed abc", "value abc", "left"}));

    edit->SetFocus();
    settle();
    other->SetFocus();
    settle();
    EXPECT_EQ(taken(), Signals({"left"}));
}

TEST_F(TextEdits, TakeTheCommittedTextBackOnEscape) {
    type("ab");
    taken();
    press(WXK_ESCAPE);
    EXPECT_EQ(edit->text(), "dash");
    EXPECT_EQ(taken(), Signals({"text dash", "escape"}));
    other->SetFocus();
    settle();
    EXPECT_EQ(taken(), Signals({"left"}));
}

} // namespace
