/*
 * Tests a code editor through real key presses: its own undo against the window's shortcuts, the
 * end of editing, suggestions, call tips and theme colours. The fixture gives the editor the focus
 * and keeps a second text control to move the focus to. Signals are collected in strings or
 * counters, so order and number can be checked together. Work that the editor posts is run with
 * runPosted() or settle() before its result is read.
 */
#include "widgets/dialogs/code_editor.h"

#include <cmath>
#include <map>

#include <wx/textctrl.h>

#include "framework/models/standard_item_model.h"
#include "support/window_test.h"
#include "widgets/actions/action.h"
#include "widgets/graphics/theme.h"
#include "widgets/grid/model_grid.h"
#include "widgets/popups/transient_window.h"
#include "widgets/windows/app.h"

namespace {

using qwx::CallTipPlace;
using qwx::EditorColour;

class CodeEditors : public WindowTest {
  protected:
    wxPanel* const page = new wxPanel(frame);
    qwx::CodeEditor* const editor = new qwx::CodeEditor(page);
    wxTextCtrl* const other = new wxTextCtrl(page, wxID_ANY);

    void SetUp() override {
        editor->SetSize(10, 10, 600, 300);
        other->SetSize(10, 330, 200, 30);
        editor->SetFocus();
        settle();
    }
    // Runs after a failed test too, so a dark theme does not leak into the next one.
    void TearDown() override { qwx::App::useTheme(qwx::ThemeMode::Native); }

    /// Sets the editor's text, and puts the caret at its end.
    void write(const char* text) {
        editor->showText(quor::String(text));
        editor->GotoPos(editor->GetTextLength());
        settle();
    }
    quor::String text() const { return editor->GetText(); }
    // Returns the first visible TransientWindow among the editor's children, or null if there is
    // none.
    const wxWindow* callTip() const {
        for (const auto* child : editor->GetChildren()) {
            const auto* popup = dynamic_cast<const qwx::TransientWindow*>(child);
            if (popup && popup->IsShown()) return popup;
        }
        return nullptr;
    }
};

TEST_F(CodeEditors, KeepTheirKeysFromTheShortcutsOfTheWindow) {
    std::string shortcuts;
    qwx::Action paste, home, save, undo, redo;
    // Each action adds its one-letter label to the string, which thus lists the shortcuts that the
    // editor let through, in order.
    const auto addShortcut = [&](qwx::Action& action, const char* title) {
        action.configure(frame, title);
        action.triggered.connect([&] { shortcuts += action.label().toUtf8(); });
    };
    addShortcut(paste, "p\tCtrl-V");
    addShortcut(home, "h\tCtrl-Home");
    addShortcut(save, "s\tCtrl-S");
    addShortcut(undo, "u\tCtrl-Z");
    addShortcut(redo, "r\tCtrl-Y");
    write("speed");
    editor->SelectAll();
    // The cut empties the text and the two pastes fill it twice. A single undo then takes back the
    // second paste.
    press('X', wxMOD_CONTROL);
    press('V', wxMOD_CONTROL);
    press('V', wxMOD_CONTROL);
    EXPECT_EQ(text(), "speedspeed");
    press(WXK_HOME, wxMOD_CONTROL);
    EXPECT_EQ(editor->GetCurrentPos(), 0);
    press('Z', wxMOD_CONTROL);
    EXPECT_EQ(text(), "speed");
    EXPECT_EQ(shortcuts, "");
    // The editor has no use for Ctrl-S and leaves it to the window. From then on Ctrl-Z goes to
    // the window too, although the cut and the first paste were not undone.
    press('S', wxMOD_CONTROL);
    press('Z', wxMOD_CONTROL); // the program's command undoes what is committed
    EXPECT_EQ(text(), "speed");
    EXPECT_EQ(shortcuts, "su");

    // New typing gives the editor a step of its own again. The first Ctrl-Z and Ctrl-Y take the x
    // away and bring it back; the second Ctrl-Y finds nothing to redo but still does not reach the
    // window.
    type("x");
    press('Z', wxMOD_CONTROL);
    press('Y', wxMOD_CONTROL);
    press('Y', wxMOD_CONTROL);
    EXPECT_EQ(text(), "speedx");
    press('Z', wxMOD_CONTROL);
    EXPECT_EQ(shortcuts, "su");
    // The x is already undone, so this Ctrl-Z goes to the window. The Ctrl-Y after it must go
    // there as well, although the editor could still redo the x.
    press('Z', wxMOD_CONTROL);
    press('Y', wxMOD_CONTROL);
    EXPECT_EQ(text(), "speed") << "the setup's step comes back, which was undone last";
    EXPECT_EQ(shortcuts, "suur");
}

TEST_F(CodeEditors, TellOnceThatTheTextIsFinished) {
    std::string told;
    editor->textChanged.connect([&] { told += 'c'; });
    editor->focusLost.connect([&] { told += 'l'; });
    editor->editFinished.connect([&] { told += 'f'; });
    type("ab");
    other->SetFocus();
    runPosted();
    editor->SetFocus();
    runPosted();
    other->SetFocus();
    runPosted();
    // Two letters give "cc" and the first loss of focus "lf". The second loss comes without a
    // change and gives just "l".
    EXPECT_EQ(told, "cclfl");
}

TEST_F(CodeEditors, ReplaceTheWordByASuggestion) {
    quor::StandardItemModel model;
    for (const char* const name : {"Öltemp", "Oil Temp", "Speed"})
        model.append(quor::RCPtr(new quor::StandardModelItem(quor::String(name))));
    int closed = 0;
    auto& suggestions = editor->suggestions;
    suggestions.setModel(&model);
    suggestions.closed.connect([&] { ++closed; });
    suggestions.accepted.connect(
        [&](const quor::ModelIndex& index) { editor->insertSuggestion(model.getText(index)); });

    // The micro sign takes two bytes in UTF-8, and the editor's positions count bytes: the caret
    // is at 5 after four characters. Mixing up the two counts would replace the wrong part.
    write("µ + ");
    editor->showCallTip("max(a, b)", 0);
    editor->startSuggestions(editor->GetCurrentPos());
    EXPECT_TRUE(suggestions.isPopupShown());
    // The suggestions take the place of the call tip.
    EXPECT_FALSE(editor->isCallTipShown());
    type("sp");
    runPosted();
    keepPicture(*frame, "code_editor_suggestions");
    press(WXK_RETURN);
    // Return accepts "Speed" for the typed "sp", whatever the case of its letters, and adds no
    // line break.
    EXPECT_EQ(text(), "µ + Speed");
    EXPECT_EQ(editor->GetCurrentPos(), editor->GetTextLength());
    EXPECT_EQ(closed, 1);

    editor->startSuggestions(editor->GetCurrentPos());
    press(WXK_LEFT);
    EXPECT_TRUE(runUntil([&] { return !suggestions.isPopupShown(); })) << "the caret has left the word";
    editor->startSuggestions(0);
    press(WXK_ESCAPE);
    EXPECT_FALSE(suggestions.isPopupShown());
    // One for the accepted suggestion, one for the caret that moved away and one for Escape.
    EXPECT_EQ(closed, 3);
    EXPECT_EQ(text(), "µ + Speed");
}

TEST_F(CodeEditors, ShowCallTipsBelowTheLine) {
    write("max(1,\n2,\n");
    // Gives the expected corner of a tip on the screen: x comes from a text position, y from the
    // lower edge of a line that may be another one.
    const auto corner = [&](int position, int line) {
        return editor->ClientToScreen(
            wxPoint(editor->PointFromPosition(position).x,
                    editor->PointFromPosition(editor->PositionFromLine(line)).y + editor->TextHeight(line)));
    };
    editor->showCallTip("max(a, b)\n\nThe larger one of a & b.", 4);
    ASSERT_TRUE(callTip());
    EXPECT_EQ(callTip()->GetScreenPosition(), corner(4, 2));
    keepPicture(*frame, "code_editor_call_tip");
    press(WXK_RETURN);
    EXPECT_TRUE(runUntil([&] { return callTip()->GetScreenPosition() == corner(4, 3); }));
    press(WXK_ESCAPE);
    EXPECT_FALSE(callTip());

    editor->showCallTip("hovered", 4, CallTipPlace::BelowPosition);
    ASSERT_TRUE(callTip());
    EXPECT_EQ(callTip()->GetScreenPosition(), corner(4, 0));
    editor->hideCallTip();
    EXPECT_FALSE(editor->isCallTipShown());
}

TEST_F(CodeEditors, FollowTheTheme) {
    const struct {
        qwx::ThemeMode mode;
        wxColour function;
        wxColour selection;
        const char* picture;
    } cases[] = {{qwx::ThemeMode::Light, {0x00, 0x80, 0x80}, {0x33, 0x67, 0xD1}, "code_editor_light"},
                 {qwx::ThemeMode::Dark, {0xDC, 0xDC, 0xAA}, {0x26, 0x4F, 0x78}, "code_editor_dark"}};
    const std::map<int, EditorColour> kinds = {
        {7, EditorColour::Function}, {8, EditorColour::Number}, {9, EditorColour::Variable}};
    for (const auto& [style, colour] : kinds) editor->setStyleColour(style, colour);
    write("plain max selected");
    // Position 6 follows "plain ", so the three letters of "max" get style 7. The selection from
    // 10 to 18 covers "selected".
    editor->StartStyling(6);
    editor->SetStyling(3, 7);
    editor->SetSelection(10, 18);
    for (const auto& [mode, function, selection, name] : cases) {
        SCOPED_TRACE(name);
        qwx::App::useTheme(mode);
        // The colours are read only after the work posted by the theme change has run.
        runPosted();
        editor->SetFocus();
        editor->showCallTip("max(a, b)", 6);
        EXPECT_EQ(editor->StyleGetForeground(7), function);
        EXPECT_EQ(editor->StyleGetBackground(7), wxColour(qwx::systemColour(wxSYS_COLOUR_WINDOW)));
        const double background = editor->StyleGetBackground(7).GetLuminance();
        // Every kind must stand out from the background by more than 0.4 of the luminance range
        // from 0 to 1, in both themes.
        for (const auto& [style, colour] : kinds)
            EXPECT_GT(std::abs(editor->StyleGetForeground(style).GetLuminance() - background), 0.4) << style;
        const wxImage shown = picture(*editor);
        // Position 11 is inside the selected word, after its first letter. One pixel below the
        // line's top is above the small letters, so the selection's own colour shows there.
        const wxPoint space = editor->PointFromPosition(11);
        EXPECT_EQ(wxColour(shown.GetRed(space.x, space.y + 1), shown.GetGreen(space.x, space.y + 1),
                           shown.GetBlue(space.x, space.y + 1)),
                  selection);
        keepPicture(*frame, name);
        editor->hideCallTip();
    }
}

} // namespace
