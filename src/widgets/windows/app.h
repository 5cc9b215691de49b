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

/// What all windows of a program share: who has the focus, who sees events first, and how it starts again.
/// Programs with windows derive their application from it.
class App : public wxApp {
  public:
    /// Sees an event before its window does. `Event_Skip` lets it go on, `Event_Ignore` and `Event_Processed`
    /// end it.
    using EventFilter = std::function<int(wxEvent& event)>;

    /// Null before the application's start and after its end.
    static App* instance();

    /// Offers every event to the filter for as long as the owner lives, before all filters that are there. An
    /// owner has one filter: pop-ups, drags and whoever waits for a key.
    static void addTransientWindow(const quor::GuardedObject* owner, EventFilter filter);
    static void removeTransientWindow(const quor::GuardedObject* owner);

    /// Tells the window that had the keyboard's focus and the one that has it now. Either may be null.
    static const quor::Signal<wxWindow*, wxWindow*>& focusChanged();

    /// Runs the callable on the UI thread, later, unless the receiver has gone by then. For any thread; work
    /// without receiver goes to `quor::MessageDelegateServer` itself.
    template <class Callable>
    static void postToMainThread(const quor::GuardedObject* receiver, Callable callable) {
        quor::MessageDelegateServer::instance().post(
            [receiver = quor::Guard(receiver), callable = std::move(callable)]() mutable {
                if (receiver.isAlive()) callable();
            });
    }

    /// What the user has chosen, for the program's own windows and for native controls. Those that are open
    /// change at once.
    static void useTheme(ThemeMode mode);

    /// While pictures for the manual are taken, controls don't show that they have the focus.
    static bool isTakingScreenshots();
    static void setTakingScreenshots(bool taking);

    /// Closes the top window, which may refuse: false then. Otherwise the program starts again with the same
    /// command line once it has ended.
    static bool restart();

    /// Modal dialogs call it before they open, so that nothing covers them.
    virtual void closeSplashScreen() {}
    /// Shows a text where the program tells its state, until the next one.
    virtual void showStatusText(const quor::String&) {}
    /// Tells the user what went wrong, over a window or none. A program shows its own kind of message.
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
