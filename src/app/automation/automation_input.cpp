/*
 * Lets clients run actions and imitate the mouse and keyboard. The options are read and checked
 * while the client's call is running, and the work then goes through `runStep`, which does it at
 * once or, for a deferred step, posts it to the message server. Since windows and actions may
 * vanish before a deferred step runs, steps hold them by weak pointers and do nothing if they are
 * gone. Errors of an immediate step reach the caller, while those of a deferred one end up as the
 * last suppressed message.
 */
#include "app/automation/automation_input.h"

#include <algorithm>
#include <type_traits> // wx/weakref.h needs it

#include <wx/accel.h>
#include <wx/app.h>
#include <wx/textentry.h>
#include <wx/uiaction.h>
#include <wx/weakref.h>

#include "app/automation/automation_windows.h"
#include "exchange/setup_saver.h"
#include "framework/base/message_delegate_server.h"
#include "framework/services/file_handling.h"
#include "framework/services/message_suppression.h"
#include "widgets/actions/action.h"
#include "widgets/actions/action_handler.h"
#include "widgets/buttons/button.h"
#include "widgets/desktop/gtk_calls.h"
#include "widgets/dialogs/progress_dialog.h"
#include "widgets/inputs/combo_box.h"
#include "widgets/windows/modal_dialogs.h"
#include "widgets/windows/window_nesting.h"

using quor::String;
using quor::translate;
using quor::Variant;

namespace {

void runStep(const AutomationOptions& options, std::function<void()> step) {
    // Keeps its own copies of the flags and the step, since a deferred run happens after the
    // options are gone. The flags apply only while the step runs.
    const auto run = [files = readFileHandlingFlags(options), step = std::move(step)] {
        const quor::FileHandlingScope scope(files);
        step();
    };
    if (!readBoolOption(options, "deferred", false)) return run();
    // No caller is left to catch an exception here, so it is stored as the last message.
    quor::MessageDelegateServer::instance().post([run] {
        const quor::MessageSuppression nobodyWaits;
        try {
            run();
        } catch (const std::exception& error) {
            quor::MessageSuppression::setLastMessage(error.what());
        }
    });
}

/// True unless the value is empty or an empty text.
bool isGiven(const Variant& value) {
    return !value.isEmpty() && !value.isNull() && !(value.isText() && value.toString().empty());
}

// Tells three cases apart: on, off and not given. `press` and `pressed` need this, as a missing
// value means both pressing and releasing.
std::optional<bool> readSwitch(const AutomationOptions& options, const char* name) {
    const Variant value = readVariantOption(options, name);
    return isGiven(value) ? std::optional(value.toBool()) : std::nullopt;
}

int readInt(const AutomationOptions& options, const char* name, int usual) {
    const Variant value = readVariantOption(options, name);
    return isGiven(value) ? value.toInt() : usual;
}

void requireEnabled(const qwx::Action& action) {
    // While a progress dialog is open, users can't reach the menus either.
    for (const wxDialog* const dialog : qwx::openModalDialogs())
        if (dynamic_cast<const qwx::ProgressDialog*>(dialog))
            throw AutomationError(AutomationError::Kind::Failed,
                                  translate("The action \"%0\" can't be run until \"%1\" has ended.")
                                      .arg(action.name())
                                      .arg(dialog->GetTitle()));
    // Brings the enabled state up to date first, as it may stem from an earlier moment.
    if (action.refresh) action.refresh();
    if (!action.isEnabled())
        throw AutomationError(AutomationError::Kind::Failed,
                              translate("The action \"%0\" is disabled now.").arg(action.name()));
}

} // namespace

void invokeAction(const String& name, const AutomationOptions& options) {
    qwx::Action* const action = qwx::ActionHandler::instance().findByName(name);
    if (!action)
        throw AutomationError(AutomationError::Kind::InvalidArgument,
                              translate("There is no action \"%0\".").arg(name));
    requireEnabled(*action); // checked here, as a deferred step can't report it to the client
    // The action is checked again in the step, because it may have been disabled or destroyed
    // since the call. A given `toggle` sets the state of a checkable action directly; for other
    // actions it is ignored and they are triggered.
    runStep(options, [action = quor::GuardedPtr(action), toggle = readSwitch(options, "toggle")] {
        if (!action) return;
        requireEnabled(*action);
        if (toggle && action->isCheckable())
            action->setChecked(*toggle);
        else
            action->trigger();
    });
}

// The mouse

namespace {

// Reads its options in the constructor, so that errors in them reach the client even if the click
// itself is deferred.
struct Click {
    explicit Click(const AutomationOptions& options)
        : window(&requireAutomationWindow(options)),
          position(readInt(options, "x", 1), readInt(options, "y", 1)),
          button(readInt(options, "button", wxMOUSE_BTN_LEFT)),
          press(readSwitch(options, "press")),
          isDouble(readBoolOption(options, "double", false)),
          onlyMoves(readBoolOption(options, "move_only", false)),
          alwaysSimulates(readBoolOption(options, "always_simulate", false)) {}

    void run() const {
        if (!window) return;
        // Only a single, complete left click counts as plain. On a qwx::Button it calls `press`
        // directly, without moving the pointer, so `x` and `y` have no effect. Other clicks and
        // other windows use the simulator, as does any click with `always_simulate`.
        const bool isPlain = !onlyMoves && !isDouble && !press && button == wxMOUSE_BTN_LEFT;
        auto* const pressed = dynamic_cast<qwx::Button*>(window.get());
        if (isPlain && !alwaysSimulates && pressed) {
            pressed->press();
        } else {
            simulate();
        }
        handlePendingEvents();
    }

  private:
    void simulate() const {
        wxUIActionSimulator mouse;
        // The position is relative to the window's client area and has to become a screen
        // position. The move comes first because the simulator clicks wherever the pointer is.
        mouse.MouseMove(window->ClientToScreen(position));
        if (onlyMoves) return;
        // A double click takes precedence, so `press` is ignored together with `double`.
        if (isDouble) {
            mouse.MouseDblClick(button);
        } else if (!press) {
            mouse.MouseClick(button);
        } else if (*press) {
            mouse.MouseDown(button);
        } else {
            mouse.MouseUp(button);
        }
    }

    const wxWeakRef<wxWindow> window;
    const wxPoint position;
    const int button;
    const std::optional<bool> press;
    const bool isDouble;
    const bool onlyMoves;
    const bool alwaysSimulates;
};

} // namespace

void simulateClick(const AutomationOptions& options) {
    runStep(options, [click = Click(options)] { click.run(); });
}

// The keyboard

namespace {

using Keys = std::vector<int>;

/// Returns the keys to hold down for a key code or a shortcut like "Ctrl+S", in their order.
Keys keysOf(const Variant& key) {
    if (!isGiven(key)) return {};
    // A number is taken as one key code, without modifiers.
    if (!key.isText()) return {key.toInt()};
    wxAcceleratorEntry shortcut;
    // wxWidgets looks for the shortcut behind a tab, as in a menu label, so one is put in front.
    if (!shortcut.FromString("\t" + key.toString()))
        throw AutomationError(AutomationError::Kind::InvalidArgument,
                              translate("\"%0\" is no shortcut.").arg(key.toString()));
    Keys keys;
    // Modifiers come first, in a fixed order whatever the text says: "Shift+Ctrl+S" gives Control,
    // Shift, S.
    if (shortcut.GetFlags() & wxACCEL_ALT) keys.push_back(WXK_ALT);
    if (shortcut.GetFlags() & wxACCEL_CTRL) keys.push_back(WXK_CONTROL);
    if (shortcut.GetFlags() & wxACCEL_SHIFT) keys.push_back(WXK_SHIFT);
    keys.push_back(shortcut.GetKeyCode());
    return keys;
}

/// True if the input simulator can type the character on every keyboard.
bool hasKey(wxUniChar character) {
    return character == ' ' || (character.IsAscii() && wxIsalnum(character));
}

void insert(wxUniChar character) {
    wxWindow* const focus = wxWindow::FindFocus();
    if (!focus) return;
    // Text fields get the character written directly. Other windows receive a made-up character
    // event, and without a focused window the character is dropped.
    if (auto* const text = dynamic_cast<wxTextEntryBase*>(focus)) return text->WriteText(wxString(character));
    wxKeyEvent event(wxEVT_CHAR);
    event.SetEventObject(focus);
    event.SetId(focus->GetId());
    event.m_uniChar = character.GetValue();
    // A character outside ASCII has no key code, so it is carried by `m_uniChar` alone.
    event.m_keyCode = character.IsAscii() ? int(character.GetValue()) : WXK_NONE;
    focus->HandleWindowEvent(event);
}

void type(wxUIActionSimulator& keyboard, const String& text) {
    // For "a.B", "a" is typed as a key, the full stop is inserted directly once the pending events
    // are handled, and "B" is typed with Shift.
    for (const wxUniChar character : text) {
        if (hasKey(character)) {
            keyboard.Char(int(character.GetValue()), wxIsupper(character) ? wxMOD_SHIFT : wxMOD_NONE);
        } else {
            handlePendingEvents(); // earlier keys have to arrive first
            insert(character);
        }
    }
}

void selectEntry(wxUIActionSimulator& keyboard, const String& text) {
    wxWindow* const focus = wxWindow::FindFocus();
    // The focus may be on a child inside the combo box, so the search climbs through the parents
    // up to the top-level window.
    for (wxWindow* each = focus; each && !each->IsTopLevel(); each = each->GetParent()) {
        auto* const box = dynamic_cast<qwx::ComboBox*>(each);
        if (!box) continue;
        box->selectItem(text);
        // Comparing the value shows whether the box has taken the entry. If not, the search goes
        // on, and at last the simulator tries to select it in the focused control.
        if (String(box->GetValue()) == text) return;
    }
    if (!keyboard.Select(text)) throw quor::Exception(translate("There is no entry \"%0\".").arg(text));
}

/// Throws if another program has the keyboard and would receive the text.
void requireKeyboard() {
    if (!qwx::gtk::hasKeyboard()) throw quor::Exception(translate("The window doesn't get the keyboard."));
}

struct Keystrokes {
    explicit Keystrokes(const AutomationOptions& options)
        : window(&requireAutomationWindow(options)),
          keys(keysOf(readVariantOption(options, "key"))),
          pressed(readSwitch(options, "pressed")),
          text(readStringOption(options, "text")),
          entry(readStringOption(options, "select")) {}

    void run() const {
        if (!window) return;
        // The focus has to be set before the check below, and both before the first key, or the
        // keys could go to another program.
        focusWithKeyboard(*window);
        requireKeyboard();
        wxUIActionSimulator keyboard;
        // Without `pressed`, the keys go down and up again; true only presses them and false only
        // releases them. Releasing runs backwards: Ctrl+S goes down as Control, S and comes up as
        // S, Control. After `pressed` = true the keys are still held while the text is typed.
        if (pressed.value_or(true))
            for (const int key : keys) keyboard.KeyDown(key);
        if (!pressed.value_or(false))
            std::for_each(keys.rbegin(), keys.rend(), [&](int key) { keyboard.KeyUp(key); });
        type(keyboard, text);
        if (!entry.empty()) selectEntry(keyboard, entry);
        handlePendingEvents();
    }

  private:
    const wxWeakRef<wxWindow> window;
    const Keys keys;
    const std::optional<bool> pressed;
    const String text;
    const String entry;
};

} // namespace

void simulateKeyboard(const AutomationOptions& options) {
    // The options are read here, before `runStep` starts, so an invalid shortcut is reported to
    // the client even for a deferred step.
    runStep(options, [strokes = Keystrokes(options)] { strokes.run(); });
}

std::vector<AutomationMember> inputMembers() {
    using Member = AutomationMember;
    // These functions return nothing, so a client learns of a failure only through an error or,
    // after a deferred step, through the last message.
    return {
        Member::method("InvokeAction", {"action_id", "options"}, invokeAction,
                       "Invokes the application action specified by 'action_id'."),
        Member::method("Click", {"options"}, simulateClick, "Simulate a mouse click."),
        Member::method("Keyboard", {"options"}, simulateKeyboard, "Simulate a keyboard event."),
    };
}
