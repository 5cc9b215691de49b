#pragma once

#include <functional>
#include <list>
#include <memory>
#include <string>

#include <wx/weakref.h>
#include <wx/window.h>

#include "framework/base/guarded_object.h"
#include "widgets/graphics/icon.h"

namespace qwx {

class NotificationPopup;

/// A short notice that doesn't interrupt the user. It stands on the list of the `NotificationController`
/// until somebody closes it; whoever posted it may keep the pointer. Notifications are made by
/// `std::make_shared`.
class Notification : public std::enable_shared_from_this<Notification> {
  public:
    enum Severity { Error = 1, Warning = 2, Information = 3 };

    /// A button below the text.
    struct Action {
        Action(quor::String label, std::function<void()> callback)
            : label(std::move(label)), callback(std::move(callback)) {}

        quor::String label;
        quor::String toolTip;
        std::function<void()> callback;
        bool dismisses = true; ///< the notification closes before the call
    };

    Severity severity = Information;
    Icon icon;         ///< when empty, that of the severity
    quor::String html; ///< the text: a heading, line breaks and links
    std::string key;   ///< by which its poster finds it again
    std::list<Action> actions;
    std::function<void(const quor::String& target)> onLink;

    void close();
    /// Closes after a time in milliseconds; 0 for never. Counts only while the notification is shown.
    void setAutoHide(int delay) const;
    bool isShown() const;

  private:
    friend class NotificationController;
    friend class NotificationPopup;

    quor::GuardedPtr<NotificationPopup> popup;
};

using NotificationPtr = std::shared_ptr<Notification>;

/// The notifications of the program. They stand above one another in the lower right corner of the main
/// window, the oldest lowest. For the UI thread.
class NotificationController {
  public:
    static NotificationController& instance();

    /// What is posted before there is a main window isn't shown. Throws quor::Exception while there is
    /// another one.
    void setMainWindow(wxWindow* window);

    using Actions = std::list<Notification::Action>;
    static NotificationPtr showInfo(const Icon& icon, const quor::String& html, Actions actions = {});
    static NotificationPtr showInfo(const quor::String& html, Actions actions = {});
    static NotificationPtr showWarning(const quor::String& html, Actions actions = {});
    static NotificationPtr showError(const quor::String& html, Actions actions = {});

    void add(const NotificationPtr& notification);
    void remove(const NotificationPtr& notification);
    /// The first with that key, or null.
    NotificationPtr find(const std::string& key) const;

  private:
    NotificationController() = default;

    /// Once in each turn of the event loop.
    void layoutPopups();

    wxWeakRef<wxWindow> mainWindow;
    std::list<NotificationPtr> notifications;
};

/// Closes a notification that may have gone by itself.
void closeNotification(const std::weak_ptr<Notification>& notification);

} // namespace qwx
