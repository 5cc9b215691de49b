/*
 * Turns a script's options into a window and acts on it. Both focusing and closing go through
 * `requireAutomationWindow`, so a failed search ends in an `AutomationError` before anything is
 * changed; focusing falls back on the main window, while closing has no fallback. Focusing handles
 * events while it waits, and an event may delete any window, so the code holds windows by weak
 * references across each wait and tests them afterwards. `windowMembers` makes the functions
 * callable by name.
 */
#include "app/automation/automation_windows.h"

#include <chrono>

#include <wx/app.h>
#include <wx/toplevel.h>
#include <wx/utils.h>

#include "app/automation/window_description.h"
#include "app/shell/configure_tab.h"
#include "app/shell/shell.h"
#include "docking/docked_window.h"
#include "framework/base/numbers.h"
#include "framework/base/translate.h"
#include "widgets/desktop/gtk_calls.h"
#include "widgets/frames/dialog.h"
#include "widgets/frames/frame.h"
#include "widgets/windows/modal_dialogs.h"

using quor::String;
using quor::translate;
using quor::Variant;

namespace {

/// Looks for a window with the toolkit's function, and then among the desktop's own dialogs, which the
/// toolkit doesn't find.
template <class Find, class Fits>
wxWindow* findAnywhere(const Find& find, const Fits& fits) {
    // The toolkit's result wins; `fits` is asked only about open modal dialogs, and only when
    // `find` returned null.
    if (wxWindow* const found = find()) return found;
    for (wxDialog* const dialog : qwx::openModalDialogs())
        if (fits(*dialog)) return dialog;
    return nullptr;
}

wxWindow* findById(int id) {
    return findAnywhere([&] { return wxWindow::FindWindowById(id); },
                        [&](const wxWindow& window) { return window.GetId() == id; });
}

wxWindow* findByLabel(const String& label) {
    return findAnywhere([&] { return wxWindow::FindWindowByLabel(label); },
                        [&](const wxWindow& window) { return window.GetLabel() == label; });
}

wxWindow* findByName(const String& name) {
    return findAnywhere([&] { return wxWindow::FindWindowByName(name); },
                        [&](const wxWindow& window) { return window.GetName() == name; });
}

} // namespace

// The options are applied in the order id, label, name, and each one given replaces the earlier
// result, even with null. With id "12" and name "plot", the window called "plot" is returned or
// nothing at all, whatever 12 refers to.
wxWindow* findAutomationWindow(const AutomationOptions& options, wxWindow* fallback) {
    wxWindow* found = fallback;
    if (const String id = readStringOption(options, "id"); !id.empty()) {
        const std::optional<int> number = quor::stringToInt(id);
        // An id that is no number means that there's no such window. The fallback must not be used
        // here, or a mistyped id would act on the main window.
        found = number ? findById(*number) : nullptr;
    }
    if (const String label = readStringOption(options, "label"); !label.empty()) found = findByLabel(label);
    if (const String name = readStringOption(options, "name"); !name.empty()) found = findByName(name);
    return found;
}

wxWindow& requireAutomationWindow(const AutomationOptions& options, wxWindow* fallback) {
    if (wxWindow* const found = findAutomationWindow(options, fallback)) return *found;
    throw AutomationError(AutomationError::Kind::InvalidArgument, translate("There is no such window."));
}

void handlePendingEvents() {
    qwx::gtk::syncDisplay();
    // With `true`, a call from inside another yield returns quietly instead of raising an
    // assertion.
    wxTheApp->Yield(true);
}

void focusWithKeyboard(wxWindow& window) {
    constexpr std::chrono::milliseconds patience(500), pause(5);
    const wxWeakRef<wxWindow> target(&window);
    const wxWeakRef<wxWindow> top(wxGetTopLevelParent(&window));
    // A hidden top-level window is neither raised nor waited for, as it can't become active.
    if (top && top->IsShown()) {
        top->Raise();
        const auto end = std::chrono::steady_clock::now() + patience;
        // Ends after 500 ms at the latest, apart from the time that a round of events takes. `top`
        // is tested in every round, because the events handled in the round before may have
        // deleted it.
        while (top && !qwx::gtk::hasKeyboard(top) && std::chrono::steady_clock::now() < end) {
            handlePendingEvents();
            wxMilliSleep(pause.count());
        }
    }
    // Runs even if the wait timed out, so the window has the focus within its top-level window
    // once that becomes active.
    if (target && !qwx::gtk::isNativeDialog(*target)) target->SetFocusFromKbd();
}

void focusAndRaise(wxWindow& window) {
    const wxWeakRef<wxWindow> self(&window);
    focusWithKeyboard(window);
    // A top-level window is left out, since `focusWithKeyboard` has already raised it if it was
    // shown.
    if (self && !self->IsTopLevel()) self->Raise();
    handlePendingEvents();
}

void focusWindow(const Shell& shell, const AutomationOptions& options) {
    wxWindow& window = requireAutomationWindow(options, &shell.window);
    shell.pages.showPageContaining(&window);
    focusAndRaise(window);
}

namespace {

// OK and Cancel take the dialog's own paths for accepting and cancelling; any other code is handed
// to `endDialog` as it is.
void endDialog(qwx::Dialog& dialog, int code) {
    if (code == wxID_OK) {
        dialog.accept();
    } else if (code == wxID_CANCEL) {
        dialog.cancel();
    } else {
        dialog.endDialog(code);
    }
}

int returnCode(const AutomationOptions& options) {
    const String text = readStringOption(options, "code");
    const std::optional<int> code = quor::stringToInt(text, 10, wxID_OK);
    if (!code)
        throw AutomationError(AutomationError::Kind::InvalidArgument,
                              translate("\"%0\" is no return code.").arg(text));
    return *code;
}

} // namespace

Variant closeWindow(const AutomationOptions& options) {
    // Must stay a named variable: it has to live until the function returns, so that it spans the
    // closing below.
    const quor::FileHandlingScope files(readFileHandlingFlags(options));
    if (readBoolOption(options, "menu", false)) {
        if (!qwx::gtk::closeOpenMenu())
            throw AutomationError(AutomationError::Kind::InvalidArgument, translate("No menu is open."));
        return {};
    }
    wxWindow& window = requireAutomationWindow(options);
    // Dialogs are tried before general top-level windows, because only this branch passes on the
    // return code. The code is read only here, so a bad "code" option doesn't matter for other
    // windows.
    if (auto* const dialog = dynamic_cast<qwx::Dialog*>(&window)) {
        endDialog(*dialog, returnCode(options));
    } else if (auto* const panel = dynamic_cast<AppPanel*>(&window)) {
        if (DockedWindow* const host = panel->dockedWindow()) host->closeWindowContaining(panel);
    } else if (auto* const top = dynamic_cast<wxTopLevelWindow*>(&window)) {
        // `Close` only asks the window, which may refuse, so `true` doesn't prove that the window
        // is gone.
        if (!qwx::gtk::cancelNativeDialog(*top)) top->Close();
    } else {
        return false;
    }
    return true;
}

namespace {

String enumerateWindows(const Shell& shell, const AutomationOptions& options) {
    return answerText(options, describeWindows(shell.window));
}

} // namespace

std::vector<AutomationMember> windowMembers() {
    using Member = AutomationMember;
    return {
        Member::method("EnumerateWindows", {"options"}, enumerateWindows,
                       "Enumerate Windows in the application"),
        Member::method("CloseWindow", {"options"}, closeWindow, "Close a window (if possible)"),
        Member::method("FocusWindow", {"options"}, focusWindow, "Focus a window"),
    };
}
