/*
 * Drives the functions with which scripts find, click, type into and close windows, and checks the
 * effect on real widgets. Most tests give one window the name "subject" and let the fixture add
 * the same name to the options, so both sides must agree on it. A request runs at once unless it
 * is deferred; deferred ones wait for runPosted. Modal dialogs and menus block the test, so
 * whatever has to happen inside them is posted with CallAfter before they open. Refusals are
 * expected as exceptions, a closed or unsuitable window as a return value.
 */
#include "app/automation/automation_input.h"

#include <wx/listbox.h>

#include "app/automation/automation_windows.h"
#include "app/automation/window_description.h"
#include "framework/base/paths.h"
#include "support/modal_dialog_test.h"
#include "support/temporary_folder.h"
#include "widgets/actions/action.h"
#include "widgets/actions/menu_popup.h"
#include "widgets/buttons/button.h"
#include "widgets/dialogs/custom_dialog.h"
#include "widgets/dialogs/file_dialog.h"
#include "widgets/dialogs/run_with_pauses.h"
#include "widgets/frames/dialog.h"
#include "widgets/inputs/combo_box.h"
#include "widgets/inputs/text_edit.h"
#include "widgets/windows/panel.h"

using quor::String;

namespace {

class AutomatedInput : public ModalDialogTest {
  protected:
    // Gives the window back with its own type, so that a test can wrap this around new and still
    // use the signals of the widget.
    template <class Window>
    Window* named(Window* window) {
        window->SetName(String("subject"));
        window->SetSize(20, 20, 200, 100);
        settle();
        return window;
    }
    // Takes a copy, so the options of the test stay as they are. A name that is already among them
    // is replaced.
    AutomationOptions with(AutomationOptions options) {
        options["name"] = "subject";
        return options;
    }
};

} // namespace

TEST_F(AutomatedInput, EachNameOfAWindowReplacesTheOneBefore) {
    auto* const first = new wxPanel(frame, 4711);
    auto* const second = new wxPanel(frame, 4712);
    second->SetName(String("second"));
    second->SetLabel(String("Second"));
    // The window passed as second argument is the answer only if the options name none.
    EXPECT_EQ(findAutomationWindow({}, frame), frame);
    EXPECT_EQ(findAutomationWindow({{"id", 4711}}), first);
    // An empty label counts as not given, so the window found by its id stays.
    EXPECT_EQ(findAutomationWindow({{"id", "4711"}, {"label", ""}}, frame), first);
    // The id 1 finds nothing, but the search goes on to the name.
    EXPECT_EQ(findAutomationWindow({{"id", "1"}, {"name", "second"}}), second);
    EXPECT_EQ(findAutomationWindow({{"id", "4711"}, {"label", "Second"}}), second);
    // The name replaces the match of the id even if it finds nothing. Falling back to the frame
    // here would let a script act on the wrong window.
    EXPECT_EQ(findAutomationWindow({{"id", "4711"}, {"name", "nobody"}}, frame), nullptr);
    EXPECT_EQ(findAutomationWindow({{"id", "x"}}, frame), nullptr);
}

TEST_F(AutomatedInput, ButtonsAreClickedWithAndWithoutThePointer) {
    auto* const button = named(new qwx::Button(frame, "Press"));
    int clicks = 0;
    button->clicked.connect([&] { ++clicks; });
    // The button covers 20 to 220 by 20 to 120 in the frame, so the pointer waits outside it. A
    // click that moved the pointer would change the position compared below.
    moveMouse(*frame, {500, 500});
    const wxPoint before = wxGetMousePosition();
    simulateClick(with({}));
    EXPECT_EQ(clicks, 1);
    EXPECT_EQ(wxGetMousePosition(), before);

    // With always_simulate the pointer really moves; x and y count from the corner of the button's
    // client area.
    simulateClick(with({{"always_simulate", true}, {"x", 7}, {"y", 8}}));
    EXPECT_EQ(clicks, 2);
    EXPECT_EQ(wxGetMousePosition(), button->ClientToScreen(wxPoint(7, 8)));

    // Pressing alone leaves the count at 2. Only the release in the next call completes the click.
    simulateClick(with({{"press", true}}));
    EXPECT_EQ(clicks, 2);
    simulateClick(with({{"press", false}}));
    EXPECT_EQ(clicks, 3);
    simulateClick(with({{"move_only", true}}));
    EXPECT_EQ(clicks, 3);
    EXPECT_THROW(simulateClick({{"name", "nobody"}}), AutomationError);
}

TEST_F(AutomatedInput, KeysGoDownInTheirOrderAndUpInReverse) {
    // Without wxWANTS_CHARS, wxWidgets may keep some keys for moving between controls.
    auto* const panel = named(new qwx::Panel(frame, wxWANTS_CHARS));
    std::vector<int> keys;
    panel->Bind(wxEVT_KEY_DOWN, [&](wxKeyEvent& event) { keys.push_back(event.GetKeyCode()); });
    // Releases are noted as negative codes, so one list shows both the order and the direction.
    panel->Bind(wxEVT_KEY_UP, [&](wxKeyEvent& event) { keys.push_back(-event.GetKeyCode()); });
    // Empties the list first, so each result holds the keys of one call only.
    const auto keysOf = [&](const AutomationOptions& options) {
        keys.clear();
        simulateKeyboard(with(options));
        return keys;
    };
    using Keys = std::vector<int>;
    constexpr int shift = WXK_SHIFT, control = WXK_CONTROL;
    EXPECT_EQ(keysOf({{"key", "Ctrl+Shift+A"}}), (Keys{control, shift, 'A', -'A', -shift, -control}));
    EXPECT_EQ(keysOf({{"key", "Ctrl+Shift+A"}, {"pressed", true}}), (Keys{control, shift, 'A'}));
    EXPECT_EQ(keysOf({{"key", "Ctrl+Shift+A"}, {"pressed", false}}), (Keys{-'A', -shift, -control}));
    EXPECT_EQ(keysOf({{"key", int(WXK_F5)}}), (Keys{WXK_F5, -WXK_F5}));
    // Ctrl is a valid key, yet the list stays empty: the whole combination is checked before the
    // first key goes down. Otherwise Ctrl would remain pressed after the exception.
    EXPECT_THROW(keysOf({{"key", "Ctrl+Nonsense"}}), AutomationError);
    EXPECT_EQ(keys, Keys());
}

TEST_F(AutomatedInput, AnyTextCanBeTyped) {
    auto* const edit = named(new qwx::TextEdit(frame, "old"));
    const String text = String("Öl-Temp. 90°C (\"A_b\") → €\\/@#~|");
    simulateKeyboard(with({{"text", text}}));
    // Nothing of "old" is left, so the typed text replaces the content and isn't added to it.
    EXPECT_EQ(edit->text(), text);
}

TEST_F(AutomatedInput, EntriesAreSelectedByTheirTexts) {
    auto* const box = named(new qwx::ComboBox(frame, "Oil", {"Oil", "Fuel", "Water"}));
    std::vector<int> chosen;
    box->indexSignal.connect([&](int index) { chosen.push_back(index); });
    simulateKeyboard(with({{"select", "Water"}}));
    // Choosing "Water" must reach the program through the signal, once, with index 2.
    EXPECT_EQ(chosen, std::vector{2});
    EXPECT_THROW(simulateKeyboard(with({{"select", "Air"}})), quor::Exception);
    EXPECT_EQ(box->GetValue(), String("Water"));
    // The list box below takes the name "subject" too, so the combo box has to go first.
    box->Destroy();

    auto* const list = new wxListBox(frame, wxID_ANY);
    list->Append(String("Oil"));
    list->Append(String("Fuel"));
    named(list);
    simulateKeyboard(with({{"select", "Fuel"}}));
    EXPECT_EQ(list->GetSelection(), 1);
}

TEST_F(AutomatedInput, ActionsRunNowOrLater) {
    qwx::Action action;
    action.setName("actions/test");
    action.setCheckable(true);
    std::vector<bool> states;
    action.triggered.connect([&](bool isOn, qwx::ActionEventArgs&) { states.push_back(isOn); });
    invokeAction("actions/test", {});
    // A call without "toggle" flips the action, so the first one has turned it on. "toggle" tells
    // the wanted state, which is already reached, and thus nothing is triggered.
    invokeAction("actions/test", {{"toggle", true}});
    EXPECT_EQ(states, (std::vector{true}));
    invokeAction("actions/test", {{"deferred", true}});
    EXPECT_EQ(states, (std::vector{true}));
    runPosted();
    EXPECT_EQ(states, (std::vector{true, false}));
    // The name is looked up during the call even if the run is deferred, as a later error could no
    // longer reach the script.
    EXPECT_THROW(invokeAction("actions/nonsense", {{"deferred", true}}), AutomationError);

    bool isPossible = false; // only `refresh` can enable the action, as the program isn't idle in between
    action.refresh = [&] { action.setEnabled(isPossible); };
    EXPECT_THROW(invokeAction("actions/test", {}), AutomationError);
    EXPECT_THROW(invokeAction("actions/test", {{"deferred", true}}), AutomationError);
    isPossible = true;
    invokeAction("actions/test", {});
    EXPECT_EQ(states, (std::vector{true, false, true}));
}

TEST_F(AutomatedInput, ActionsWaitForTheEndOfLongWork) {
    qwx::Action action;
    action.setName("actions/test");
    int runs = 0;
    action.triggered.connect([&] { ++runs; });
    // Turns the exception into text, because the call runs inside a posted function, where no test
    // could catch it.
    const auto invoke = [&] {
        try {
            invokeAction("actions/test", {});
            return std::string();
        } catch (const AutomationError& error) {
            return error.text().toUtf8();
        }
    };
    std::string refusal;
    EXPECT_TRUE(runWithPauses(frame, "Export", [&](const WorkPause& pause) {
        // Posted before the pause, which handles events while the work is still going on. So the
        // call arrives in the middle of "Export".
        frame->CallAfter([&] { refusal = invoke(); });
        pause(0.5);
    }));
    EXPECT_THAT(refusal, testing::HasSubstr("until \"Export\" has ended"));
    EXPECT_EQ(runs, 0);
    qwx::Dialog question(frame, "Question");
    // Runs in the loop of ShowModal. The cancel is needed for the test to go on.
    frame->CallAfter([&] {
        EXPECT_EQ(invoke(), "");
        question.cancel();
    });
    question.ShowModal();
    EXPECT_EQ(runs, 1) << "a script may go on while its dialog is open";
}

TEST_F(AutomatedInput, ADeferredStepPassesOverAWindowThatHasGone) {
    auto* const button = named(new qwx::Button(frame, "Press"));
    simulateClick(with({{"deferred", true}}));
    simulateKeyboard(with({{"deferred", true}, {"text", "a"}}));
    // Both steps are still waiting when their target goes. The test passes if running them neither
    // throws nor touches the button.
    button->Destroy();
    runPosted();
}

TEST_F(AutomatedInput, DialogsEndAsTheScriptSays) {
    const auto answer = [&](AutomationOptions options) {
        qwx::Dialog dialog(frame, "Question");
        dialog.SetName(String("subject"));
        // Has to be posted before ShowModal, which returns only after the dialog has been closed.
        frame->CallAfter([&] { EXPECT_TRUE(closeWindow(with(options)).toBool()); });
        return dialog.ShowModal();
    };
    EXPECT_EQ(answer({}), wxID_OK);
    // The code comes as text. 5101 is the value of wxID_CANCEL; other numbers such as 42 are
    // returned unchanged, and without a code the dialog ends with OK.
    EXPECT_EQ(answer({{"code", "5101"}}), wxID_CANCEL);
    EXPECT_EQ(answer({{"code", "42"}}), 42);
    named(new wxPanel(frame));
    // A panel can't be closed like a dialog, which is told by false and not by an exception.
    EXPECT_EQ(closeWindow(with({})), quor::Variant(false));
}

/// Scripts may close dialogs in any order, and also find dialogs without a parent.
TEST_F(AutomatedInput, ADialogUnderAnotherOneEndsAfterIt) {
    const auto close = [](const char* label) {
        EXPECT_TRUE(closeWindow({{"label", label}, {"code", "5101"}}).toBool());
    };
    wxTheApp->SetTopWindow(frame);
    int above = 0;
    qwx::Dialog below(frame, "Below");
    frame->CallAfter([&] {
        qwx::CustomDialog question(nullptr, "Above", "Go on?");
        // Runs in the loop of "Above", which itself runs in the loop of "Below". Closing "Below"
        // first can therefore only end its modal state; its ShowModal returns after the inner one
        // has.
        frame->CallAfter([&] {
            EXPECT_TRUE(describeWindows(*frame).Contains(String("\"label\": \"Above\"")));
            close("Below");
            close("Above");
        });
        above = question.ShowModal();
        EXPECT_FALSE(below.IsModal());
    });
    EXPECT_EQ(below.ShowModal(), wxID_CANCEL);
    EXPECT_EQ(above, wxID_CANCEL);
}

TEST_F(AutomatedInput, TheDesktopsFileDialogTakesAPathAndKeys) {
    const TemporaryFolder folder;
    const String path = quor::fromSystemPath(folder.path / "spa.xml");
    qwx::FileDialog dialog(frame, "Export", {}, {}, "*.*", wxFD_SAVE);
    const AutomationOptions byName{{"name", "filedialog"}};
    // The function is handed over first, since ShowModal blocks. The dialog is found as
    // "filedialog" although the test has set no name.
    inNextNativeDialog([&](GtkDialog*) {
        EXPECT_EQ(findAutomationWindow(byName), &dialog);
        EXPECT_TRUE(describeWindows(*frame).Contains(String("class qwx::FileDialog")));
        dialog.SetPath(path);
        simulateKeyboard({{"name", "filedialog"}, {"key", int(WXK_RETURN)}});
    });
    EXPECT_EQ(dialog.ShowModal(), wxID_OK);
    EXPECT_EQ(dialog.GetPath(), path);
    // Without a code a file dialog is cancelled, while the dialogs above end with OK.
    inNextNativeDialog([&](GtkDialog*) { EXPECT_TRUE(closeWindow(byName).toBool()); });
    EXPECT_EQ(dialog.ShowModal(), wxID_CANCEL);
}

TEST_F(AutomatedInput, AnOpenMenuIsClosedWithAllThatItHasOpened) {
    EXPECT_THROW(closeWindow({{"menu", true}}), AutomationError);
    qwx::MenuPopup menu;
    int chosen = 0;
    menu.append("One", [&] { ++chosen; });
    menu.appendSubMenu("More")->append("Two", [&] { ++chosen; });
    // End selects the last entry, "More", and Right opens its submenu, so two menus are open when
    // the request comes. Closing them must not choose an entry.
    frame->CallAfter([&] {
        press(WXK_END);
        press(WXK_RIGHT);
        EXPECT_TRUE(closeWindow({{"menu", true}}).isEmpty());
    });
    frame->PopupMenu(&menu);
    EXPECT_EQ(chosen, 0);
    // Once closed, the menu must be forgotten, and the request fails as it did before the menu was
    // opened.
    EXPECT_THROW(closeWindow({{"menu", true}}), AutomationError);
}
