/*
 * Drives the script panel in a window by key presses and mouse moves, and checks its completion,
 * call tips, help texts and colours. Names provides the channels, functions, constants and units,
 * and the fixture hands it to the panel and focuses the editor before each test. The panel does
 * part of its work in later events, so tests settle or wait with runUntil before they look.
 */
#include "maths/math_script_panel.h"

#include "maths/built_in_functions.h"
#include "maths/setup_script.h"
#include "support/window_test.h"
#include "widgets/dialogs/code_editor.h"
#include "widgets/windows/app.h"

using namespace qtr;

namespace {

// A provider whose info a test can replace. The info itself is const, so a change means a new
// pointer in current and then mathInfoChanged.
class Names final : public MathInfoProvider {
  public:
    Names() {
        auto info = std::make_shared<MathInfo>();
        // Names that are easily confused: one begins another, two differ only in case, and two
        // hold a character that has to be escaped in a script.
        info->channels = {{"Speed", {"km/h", "speed"}},
                          {"Speed Limit", {"km/h", "speed"}},
                          {"speed", {}},
                          {"In\\Out", {}},
                          {"Driver's load", {"N", "force"}}};
        info->constants = builtInConstants();
        // Shares no ownership: the pointer has an empty owner, so it never deletes the built-in
        // functions, which live elsewhere.
        info->functions = {std::shared_ptr<void>(), &builtInFunctions()};
        info->units = std::make_shared<quor::units::UnitSystem>();
        current = std::move(info);
    }
    std::shared_ptr<const MathInfo> getMathInfo() const override { return current; }

    std::shared_ptr<const MathInfo> current;
};

class MathScriptPanels : public WindowTest {
  protected:
    Names names;
    MathScriptPanel* const panel = new MathScriptPanel(frame);
    qwx::CodeEditor* const editor = panel->editor;

    void SetUp() override {
        panel->setMathInfoProvider(&names);
        settle();
        editor->SetFocus();
        settle();
    }
    // The theme belongs to the whole application and would carry over to the next test.
    void TearDown() override { qwx::App::useTheme(qwx::ThemeMode::Native); }

    // Sets the text without key presses and puts the cursor at its end, where the typing goes on.
    void write(const char* text) {
        editor->SetText(quor::String(text));
        editor->GotoPos(editor->GetTextLength());
        settle();
    }
    quor::String text() const { return editor->GetText(); }
};

} // namespace

TEST_F(MathScriptPanels, CompleteWhatIsTyped) {
    constexpr char suggest = '\t'; // stands for Ctrl+Space
    // The closing quote or bracket accepts the suggestion, so 'Speed L' becomes 'Speed Limit' and
    // [mp] becomes [mph]. A name that matches exactly, such as speed, or that nothing matches,
    // such as Boost, stays as typed. An open bracket completes integ to integrate, but a plus
    // leaves sqr alone. Return repeats the indentation of its line.
    const struct {
        const char* before;
        const char* typed;
        const char* after;
    } cases[] = {
        {"max(", "'Speed L'", "max('Speed Limit'"},
        {"", "'speed' + 'Speed'", "'speed' + 'Speed'"},
        {"", "'dri'", "'Driver\\'s load'"},
        {"", "'In\\Out'", "'In\\\\Out'"},
        {"", "'Boost' + 1", "'Boost' + 1"},
        {"'Speed'", "[mp]", "'Speed'[mph]"},
        {"2 * ", "\tsqr+1", "2 * sqr+1"},
        {"2 * ", "\tinteg(", "2 * integrate("},
        {"", "\tx + ", "x + "},
        {"", "max (x", "max (x"},
        {"# ", "driver's\n", "# driver's\n"},
        {"if\n    a", "\nb", "if\n    a\n    b"},
        {"a", "\nb", "a\nb"},
    };
    for (const auto& [before, typed, after] : cases) {
        write(before);
        for (const char* character = typed; *character; ++character) {
            if (*character == suggest) {
                press(WXK_SPACE, wxMOD_CONTROL);
            } else if (*character == '\n') {
                press(WXK_RETURN);
            } else {
                press(*character);
            }
        }
        EXPECT_EQ(text(), after) << before << "|" << typed;
        EXPECT_EQ(editor->GetCurrentPos(), editor->GetTextLength()) << after;
        // An open list would take the first keys of the next case.
        editor->suggestions.close();
    }
}

TEST_F(MathScriptPanels, ExplainTheFunctionWhoseArgumentsAreTyped) {
    write("1 + sqrt");
    press('(');
    EXPECT_TRUE(editor->isCallTipShown());
    keepPicture(*frame, "math_script_call_tip");
    // The list of channels takes the place of the call tip. Return accepts a name, and the tip
    // comes back in a later event.
    press('\'');
    EXPECT_TRUE(editor->suggestions.isPopupShown());
    EXPECT_FALSE(editor->isCallTipShown());
    press(WXK_RETURN);
    EXPECT_TRUE(runUntil([&] { return editor->isCallTipShown(); })) << "again after the list";
    press(')');
    EXPECT_FALSE(editor->isCallTipShown());

    for (const MathFunctionPtr& function : builtInFunctions().rows()) {
        const quor::String help = panel->functionHelpText(function->name);
        EXPECT_TRUE(help.Contains(function->signature)) << function->name;
        EXPECT_TRUE(help.Contains(function->description)) << function->name;
    }
    EXPECT_EQ(panel->functionHelpText("abs"), "abs(x)\n\nReturns the absolute value of 'x', |x|.\n");
    // Names of functions are case-sensitive.
    EXPECT_EQ(panel->functionHelpText("ABS"), "");
}

TEST_F(MathScriptPanels, ExplainCallsUnderThePointer) {
    write("'Speed' + sqrt(2)");
    panel->setFunctionHints(parseSetupScript("'Speed' + sqrt(2)", ChannelNames::Allowed).names);
    // Position 12 is the r of sqrt, which begins at 10.
    const wxPoint word = editor->PointFromPosition(12) + wxPoint(0, 5);
    const wxPoint elsewhere[] = {word + wxPoint(300, 0), word + wxPoint(10, 40)}; // the second is in the hint
    for (const wxPoint place : elsewhere) {
        moveMouse(*editor, word);
        EXPECT_TRUE(runUntil([&] { return editor->isCallTipShown(); }));
        moveMouse(*editor, place);
        EXPECT_TRUE(runUntil([&] { return !editor->isCallTipShown(); })) << place.x;
    }
}

TEST_F(MathScriptPanels, FollowWhatScriptsMayName) {
    write("abs(PI) + 'Driver\\'s load'[N] # comment\n$1 * $gear + x - 0x1F * unknown(2)");
    const auto styleAt = [&](int position) { return ScriptStyle(editor->GetStyleAt(position)); };
    EXPECT_EQ(styleAt(0), ScriptStyle::Function);
    EXPECT_EQ(styleAt(4), ScriptStyle::Constant);
    for (const auto& [mode, name] : {std::pair(qwx::ThemeMode::Light, "math_script_light"),
                                     std::pair(qwx::ThemeMode::Dark, "math_script_dark")}) {
        qwx::App::useTheme(mode);
        runPosted();
        editor->GotoPos(4);
        press(WXK_SPACE, wxMOD_CONTROL);
        keepPicture(*frame, name);
        editor->suggestions.close();
    }

    // getMathInfo returns null from here on, so abs becomes an unknown name and nothing is
    // suggested. The signal has to come after the assignment, or the panel would read the old info
    // again.
    names.current = nullptr;
    names.mathInfoChanged.emit();
    settle();
    EXPECT_EQ(styleAt(0), ScriptStyle::UnknownName);
    press(WXK_SPACE, wxMOD_CONTROL);
    EXPECT_FALSE(editor->suggestions.isPopupShown());
    panel->setMathInfoProvider(nullptr);
    EXPECT_EQ(panel->functionHelpText("abs"), "");
}
