/*
 * Shows notifications as pop-ups that are stacked upwards from the lower right corner of the main
 * window. The show functions fill a Notification in post(), and add() puts it in the controller's
 * list, creates its pop-up, places it and fades it in. The list shares ownership of the
 * notification, while the pop-up has just a weak pointer to it. Closing can start at either end,
 * in remove() or in dismiss(), and each calls the other, so dismiss() cuts the links between the
 * two first. Without a main window, notifications are kept but get no pop-up.
 */
#include "widgets/dialogs/notification.h"

#include <algorithm>
#include <utility>
#include <vector>

#include <wx/dialog.h>

#include "framework/base/exception.h"
#include "widgets/buttons/button.h"
#include "widgets/buttons/icon_label.h"
#include "widgets/dialogs/fading_popup.h"
#include "widgets/dialogs/html_view.h"
#include "widgets/graphics/find_icon.h"
#include "widgets/layout/sizer_chain.h"
#include "widgets/popups/shadow_frame.h"
#include "widgets/popups/tool_tip.h"
#include "widgets/windows/app.h"

namespace qwx {

namespace {

constexpr int border = 5;
constexpr int popupGap = 10; // between pop-ups, and beside the edges of the main window
constexpr int popupOpacity = 248;

/// Returns the buttons in the last row of a dialog, and the one that closes it.
std::vector<const wxWindow*> buttonsBelow(const wxWindow& dialog) {
    // FindWindow() gives null if the dialog has no such button; the entry is removed below,
    // together with hidden buttons.
    std::vector<const wxWindow*> buttons{dialog.FindWindow(wxID_CANCEL)};
    const int end = dialog.GetClientSize().y;
    // A button belongs to the last row if no further button of its height would fit below it. In a
    // dialog 300 high, a button 30 high at 255 has its bottom at 284, and 284 + 30 exceeds 300, so
    // it counts. One at 100 doesn't.
    for (const wxWindow* const child : dialog.GetChildren())
        if (dynamic_cast<const Button*>(child) && child->GetRect().GetBottom() + child->GetSize().y > end)
            buttons.push_back(child);
    std::erase_if(buttons, [](const wxWindow* button) { return !button || !button->IsShown(); });
    return buttons;
}

/// Returns the height above the area's lower edge at which a pop-up covers no buttons of a dialog.
int heightAboveButtons(const wxRect& area, const wxSize& popup, int height) {
    for (const wxWindow* const window : wxTopLevelWindows) {
        if (!dynamic_cast<const wxDialog*>(window) || !window->IsShown()) continue;
        for (const wxWindow* const each : buttonsBelow(*window)) {
            // The place is computed anew for each button, as an earlier one may have raised the
            // height. With the area's corner at (1000, 700), a pop-up of 400 x 80 and a height of
            // 10, it begins at (590, 610). A button there with its top at 640 raises the height to
            // 700 - 640 + 10 = 70, which leaves a gap of 10 above the button.
            const wxRect place(area.GetBottomRight() - wxPoint(popupGap, height) - popup, popup);
            if (const wxRect button = each->GetScreenRect(); place.Intersects(button))
                height = area.GetBottom() - button.y + popupGap;
        }
    }
    return height;
}

Icon iconOf(const Notification& notification) {
    if (!notification.icon.isEmpty()) return notification.icon;
    return FindThemedPng(notification.severity == Notification::Error     ? "error"
                         : notification.severity == Notification::Warning ? "warning"
                                                                          : "info");
}

} // namespace

/// Shows a notification, and fades out when the notification is closed.
class NotificationPopup final : public FadingPopup {
  public:
    NotificationPopup(wxWindow* mainWindow, const NotificationPtr& notification);

    void dismiss() override;

  private:
    void showText(const quor::String& html);
    Button* createActionButton(const Notification::Action& action);

    // Weak, as the pop-up outlives the notification while it fades out, and must not keep it
    // alive.
    std::weak_ptr<Notification> notification;
    HtmlView* const text;
};

NotificationPopup::NotificationPopup(wxWindow* mainWindow, const NotificationPtr& shown)
    : FadingPopup(mainWindow, "NotificationPanel", popupOpacity),
      notification(shown),
      text(new HtmlView(content, wxHW_SCROLLBAR_NEVER | wxBORDER_NONE)) {
    auto* icon = new ImageWidget(content, iconOf(*shown));
    icon->setBackgroundSmartColour(SmartColour(wxSYS_COLOUR_WINDOW));
    auto row = SizerChain::horizontal(0);
    row.add(icon, 0, wxLEFT | wxTOP | wxBOTTOM, border)
        .add(text, 1, wxEXPAND)
        .add(createCloseButton({24, 24}, SmartColour(wxSYS_COLOUR_BTNFACE)));
    auto buttons = SizerChain::horizontal(0);
    // Takes the spare room, which pushes the action buttons to the right.
    buttons.addSpacer(0, 1);
    for (const auto& action : shown->actions) {
        buttons.add(createActionButton(action), 0, wxALIGN_CENTER_VERTICAL | wxLEFT, border);
    }
    auto* column = SizerChain::vertical(0).add(row, 1, wxEXPAND).add(buttons, 0, wxEXPAND).build();
    // The text extent of this sample sets the least width of the pop-up, in the current font. The
    // text is wrapped to the resulting width.
    const wxString widestLine = L"1234567890 1234567890 1234567890 1234567890 1234567890 1234567890";
    column->SetMinSize(content->GetTextExtent(widestLine).x, 0);
    content->SetSizer(column);
    // Gives the pop-up its width, which showText() needs to measure the text.
    Fit();
    showText(shown->html);
    new ShadowDecoratorFrame(this, 16);
}

void NotificationPopup::showText(const quor::String& html) {
    text->Bind(wxEVT_HTML_LINK_CLICKED, [this](wxHtmlLinkEvent& event) {
        // The lock fails once the notification is gone, and then a click does nothing. While the
        // handler runs, it keeps the notification alive, even if the handler closes it.
        const auto shown = notification.lock();
        if (shown && shown->onLink) shown->onLink(event.GetLinkInfo().GetHref());
    });
    Layout(); // the height of the text depends on its width
    content->Layout();
    // Setting the page lays the text out at the present width. Its height then becomes the least
    // height of the view, and the last Fit() enlarges the pop-up to match.
    text->SetPage(toolTipPage(html));
    text->SetMinSize({wxDefaultCoord, text->GetInternalRepresentation()->GetHeight()});
    Fit();
}

Button* NotificationPopup::createActionButton(const Notification::Action& action) {
    auto* button = new Button(content, action.label);
    button->SetToolTip(action.toolTip);
    // Buttons that close the notification stand out by the highlight colour.
    if (action.dismisses) {
        button->setFaceColour(SmartColour(wxSYS_COLOUR_HIGHLIGHT), SmartColour(wxSYS_COLOUR_HIGHLIGHTTEXT));
        button->setHoverColour(windowHighlightTint(0.8));
    }
    button->clicked.connect(this, [this, dismisses = action.dismisses, callback = action.callback] {
        const auto call = callback; // a copy, as the button may be destroyed with its notification
        if (dismisses) dismiss();
        // An action may have no callback, and then its button does no more than close the
        // notification. Nothing after dismiss() uses the pop-up or the captures.
        if (call) call();
    });
    return button;
}

void NotificationPopup::dismiss() {
    if (const auto shown = notification.lock()) {
        // Both links are cut before remove() is called. Otherwise remove() would find the pop-up
        // and call dismiss() again, without end. The local pointer keeps the notification alive
        // meanwhile. If remove() came first, it calls dismiss() once, and the nested remove()
        // finds no pop-up.
        notification.reset();
        shown->popup.reset();
        NotificationController::instance().remove(shown);
    }
    fadeOut();
}

void Notification::close() {
    // Needs a notification that is owned by a shared pointer; for any other, shared_from_this()
    // throws.
    NotificationController::instance().remove(shared_from_this());
}

void Notification::setAutoHide(int delay) const {
    if (popup) popup->setAutoHide(delay);
}

bool Notification::isShown() const {
    return popup && popup->IsShown();
}

void closeNotification(const std::weak_ptr<Notification>& notification) {
    if (const auto open = notification.lock()) open->close();
}

NotificationController& NotificationController::instance() {
    static auto& controller = *new NotificationController; // never destroyed, as the toolkit ends earlier
    return controller;
}

void NotificationController::setMainWindow(wxWindow* window) {
    // A second call would bind a second idle handler and leave the earlier pop-ups with another
    // window.
    if (mainWindow) throw quor::Exception("NotificationController: main window already set");
    mainWindow = window;
    // Places the pop-ups when the program is idle, as not every move of the window sends an event.
    window->Bind(wxEVT_IDLE, [this](wxIdleEvent& event) {
        // Lets other handlers of the idle event run as well.
        event.Skip();
        layoutPopups();
    });
}

void NotificationController::layoutPopups() {
    const wxRect area(mainWindow->ClientToScreen(wxPoint()), mainWindow->GetClientSize());
    // The distance from the lower edge grows with each pop-up. Without buttons in the way, pop-ups
    // of 80 and 60 pixels stand at 10 and at 10 + 80 + 10 = 100.
    int height = popupGap;
    for (auto* child : mainWindow->GetChildren()) { // also pop-ups that are fading out
        auto* popup = dynamic_cast<NotificationPopup*>(child);
        if (!popup) continue;
        height = heightAboveButtons(area, popup->GetSize(), height);
        popup->placeIn(area, {popupGap, height});
        height += popup->GetSize().y + popupGap;
    }
}

void NotificationController::add(const NotificationPtr& notification) {
    notifications.push_back(notification);
    // Without a main window the notification stays in the list, where find() still reaches it.
    if (notification->popup || !mainWindow) return;
    notification->popup = new NotificationPopup(mainWindow, notification);
    // Placed before the fade begins, so that the pop-up doesn't appear elsewhere and jump.
    layoutPopups();
    notification->popup->fadeIn();
}

void NotificationController::remove(const NotificationPtr& notification) {
    const NotificationPtr kept = notification; // a copy, as the caller's pointer may be the one in the list
    // Does nothing if the notification isn't in the list, so a second call for the same one does
    // no harm.
    notifications.remove(kept);
    if (kept->popup) kept->popup->dismiss();
}

NotificationPtr NotificationController::find(const std::string& key) const {
    // Notifications without a key have an empty one, so an empty key finds the first of these.
    const auto found = std::ranges::find(notifications, key, &Notification::key);
    return found == notifications.end() ? nullptr : *found;
}

namespace {

NotificationPtr post(Notification::Severity severity, const Icon& icon, const quor::String& html,
                     std::list<Notification::Action>&& actions) {
    const auto notification = std::make_shared<Notification>();
    notification->severity = severity;
    notification->icon = icon;
    notification->html = html;
    notification->actions = std::move(actions);
    // The pop-up reads the icon, the text and the actions while it is created, so they must be set
    // before this. The key and onLink are read later, so callers can still set them on the
    // returned notification.
    NotificationController::instance().add(notification);
    return notification;
}

} // namespace

NotificationPtr NotificationController::showInfo(const Icon& icon, const quor::String& html,
                                                 Actions actions) {
    return post(Notification::Information, icon, html, std::move(actions));
}

NotificationPtr NotificationController::showInfo(const quor::String& html, Actions actions) {
    // The empty icon makes iconOf() choose by severity.
    return post(Notification::Information, {}, html, std::move(actions));
}

NotificationPtr NotificationController::showWarning(const quor::String& html, Actions actions) {
    return post(Notification::Warning, {}, html, std::move(actions));
}

NotificationPtr NotificationController::showError(const quor::String& html, Actions actions) {
    return post(Notification::Error, {}, html, std::move(actions));
}

} // namespace qwx
