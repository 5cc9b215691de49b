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

/// A short notice that doesn't interrupt the user. The `NotificationController` holds it until it is closed.
/// Create notifications by `std::make_shared`.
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
        bool dismisses = true; ///< true if the notification closes before the callback runs
    };

    Severity severity = Information;
    Icon icon;         ///< if empty, the icon of the severity is used
    quor::String html; ///< the text, which may have a heading, line breaks and links
    std::string key;   ///< a key by which the notification can be found again
    std::list<Action> actions;
    std::function<void(const quor::String& target)> onLink;

    void close();
    /// Sets a time in milliseconds after which the notification closes; 0 for never. Only has an effect while
    /// the notification is shown.
    void setAutoHide(int delay) const;
    bool isShown() const;

  private:
    friend class NotificationController;
    friend class NotificationPopup;

    quor::GuardedPtr<NotificationPopup> popup;
};

using NotificationPtr = std::shared_ptr<Notification>;

/// The notifications of the program. They are stacked in the lower right corner of the main window. Only for
/// the UI thread.
class NotificationController {
  public:
    static NotificationController& instance();

    /// Sets the window that shows notifications. Earlier notifications aren't shown. Call it only once.
    void setMainWindow(wxWindow* window);

    using Actions = std::list<Notification::Action>;
    static NotificationPtr showInfo(const Icon& icon, const quor::String& html, Actions actions = {});
    static NotificationPtr showInfo(const quor::String& html, Actions actions = {});
    static NotificationPtr showWarning(const quor::String& html, Actions actions = {});
    static NotificationPtr showError(const quor::String& html, Actions actions = {});

    void add(const NotificationPtr& notification);
    void remove(const NotificationPtr& notification);
    /// Returns the first notification with that key, or null.
    NotificationPtr find(const std::string& key) const;

  private:
    NotificationController() = default;

    void layoutPopups();

    wxWeakRef<wxWindow> mainWindow;
    std::list<NotificationPtr> notifications;
};

/// Closes a notification, unless it has been destroyed already.
void closeNotification(const std::weak_ptr<Notification>& notification);

} // namespace qwx
