#pragma once

#include <functional>
#include <memory>
#include <type_traits> // wx/weakref.h needs it
#include <vector>

#include <wx/app.h>
#include <wx/weakref.h>
#include <wx/window.h>

#include "framework/base/guarded_object.h"
#include "framework/base/message_delegate_server.h"
#include "framework/base/signal.h"
#include "framework/base/string.h"
#include "widgets/graphics/theme.h"

namespace qwx {

/// The base of all applications with windows. Knows the focused window, offers events to filters first, and
/// restarts the program.
class App : public wxApp {
  public:
    /// Gets an event before its window does. The result `Event_Skip` passes the event on. With `Event_Ignore`
    /// or `Event_Processed`, nothing else gets the event.
    using EventFilter = std::function<int(wxEvent& event)>;

    /// Returns null before the application's start and after its end.
    static App* instance();

    /// Adds a filter that gets every event while its owner lives, before all older filters. An owner has only
    /// one filter. Pop-ups, drags, and code that waits for a key use it.
    static void addTransientWindow(const quor::GuardedObject* owner, EventFilter filter);
    static void removeTransientWindow(const quor::GuardedObject* owner);

    /// Emitted with the window that has lost the focus, and the one that has got it. Either may be null.
    static const quor::Signal<wxWindow*, wxWindow*>& focusChanged();

    /// Runs the callable later on the UI thread, unless the receiver has been destroyed by then. May be
    /// called from any thread. Without a receiver, use `quor::MessageDelegateServer` directly.
    template <class Callable>
    static void postToMainThread(const quor::GuardedObject* receiver, Callable callable) {
        quor::MessageDelegateServer::instance().post(
            [receiver = quor::Guard(receiver), callable = std::move(callable)]() mutable {
                if (receiver.isAlive()) callable();
            });
    }

    /// Applies a theme to all windows and native controls, including open ones.
    static void useTheme(ThemeMode mode);

    /// True while pictures for the manual are taken. Buttons, for instance, don't show the focus then.
    static bool isTakingScreenshots();
    static void setTakingScreenshots(bool taking);

    /// Restarts the program with the same command line. Returns false if the top window refuses to close.
    static bool restart();

    /// Closes the splash screen. Modal dialogs call it before they open, so that it doesn't cover them.
    virtual void closeSplashScreen() {}
    /// Shows a text in the status bar, until the next one.
    virtual void showStatusText(const quor::String&) {}
    /// Logs an error message. Programs override it to show the message over `parent`, which may be null.
    virtual void showError(const quor::String& message, wxWindow* parent);

    bool Initialize(int& count, wxChar** arguments) override;
    int FilterEvent(wxEvent& event) override;
    int OnExit() override;

  private:
    struct TransientWindow {
        quor::Guard guard;
        const quor::GuardedObject* owner;
        EventFilter filter;
    };
    using TransientWindows = std::vector<std::shared_ptr<const TransientWindow>>;

    static TransientWindows& transientWindows();
    static int offerToTransientWindows(wxEvent& event);
    void noteFocus(wxEvent& event);
    void setFocused(wxWindow* window);

    wxWeakRef<wxWindow> focused;
};

} // namespace qwx
