/*
 * Opens real pop-ups through the shared controller and checks where they stand, how they close and
 * what closing does to the controller's list. The tests read the pop-ups back as top-level
 * children of the frame, so that frame has to be handed to the controller before anything is
 * shown. Position and disappearance are polled with `runUntil`, while the effects of pressing an
 * action are checked at once.
 */
#include "widgets/dialogs/notification.h"

#include "framework/base/exception.h"
#include "support/window_test.h"
#include "widgets/buttons/button.h"
#include "widgets/dialogs/html_view.h"
#include "widgets/windows/app.h"

namespace {

using qwx::Notification;
using qwx::NotificationController;

class Notifications : public WindowTest {
  protected:
    NotificationController& controller = NotificationController::instance();

    // The controller is one instance for all of these tests, so it has to be pointed at the frame
    // of the current one. This is possible only while no pop-ups are open; the first test expects
    // an exception otherwise.
    void SetUp() override { controller.setMainWindow(frame); }

    /// Returns the open pop-ups, the oldest first.
    std::vector<wxWindow*> popups() const {
        std::vector<wxWindow*> found;
        for (auto* child : frame->GetChildren()) {
            // Ordinary controls of the frame are children too; only the pop-ups are windows of
            // their own. New children are appended, which gives the order by age.
            if (child->IsTopLevel()) found.push_back(child);
        }
        return found;
    }

    static qwx::Button* buttonOf(wxWindow* popup, const char* label) {
        return dynamic_cast<qwx::Button*>(wxWindow::FindWindowByLabel(wxString::FromUTF8(label), popup));
    }
};

TEST_F(Notifications, StandAboveOneAnotherInTheCorner) {
    const auto first = NotificationController::showInfo("<b>Update</b><br>Version 2.5 is available.");
    const auto second = NotificationController::showWarning("The simulation may not match the setup.");
    // The lambda below indexes the first two pop-ups without a check, so the test has to stop here
    // if one is missing.
    ASSERT_EQ(popups().size(), 2U);
    EXPECT_THROW(controller.setMainWindow(frame), quor::Exception);
    const auto areInPlace = [this] {
        const auto lower = popups()[0]->GetScreenRect();
        const auto upper = popups()[1]->GetScreenRect();
        // `GetBottomRight` is the last pixel inside a rectangle, but the client size points just
        // past the last one. With a client area of 800 x 600 at the screen's origin, the lower
        // pop-up ends at (788, 588). If it is 60 high, it begins at 529 and the upper one ends at
        // 518, which leaves 10 free rows.
        return lower.GetBottomRight() + wxPoint(12, 12) ==
                   frame->ClientToScreen(wxPoint() + frame->GetClientSize()) &&
               upper.GetBottomRight() + wxPoint(0, lower.height + 10) == lower.GetBottomRight();
    };
    EXPECT_TRUE(runUntil(areInPlace));
    picture(*popups()[1]); // makes sure that it has been drawn
    keepPicture(*frame, "notifications");
    // The lambda reads the frame's rectangle anew each time, so the same check shows that the
    // pop-ups follow a move and a resize.
    frame->Move(90, 70);
    frame->SetClientSize(600, 500);
    EXPECT_TRUE(runUntil(areInPlace));
    first->close();
    second->close();
    EXPECT_TRUE(runUntil([this] { return popups().empty(); }));
}

TEST_F(Notifications, LeaveTheButtonsBelowADialogFree) {
    // The button is tried both as the dialog's cancel button and with no particular id.
    for (const wxWindowID id : {wxID_CANCEL, wxID_ANY}) {
        wxDialog dialog(nullptr, wxID_ANY, wxS("Build"));
        auto* const below = new qwx::Button(&dialog, "Close");
        below->SetId(id);
        dialog.SetSize(frame->GetScreenRect());
        // Puts the button 10 pixels from the right and lower edges, in the corner where a pop-up
        // would stand.
        below->SetSize(wxRect(wxPoint() + dialog.GetClientSize() - wxSize(100, 50), wxSize(90, 40)));
        dialog.Show();
        settle();
        const auto notification = NotificationController::showInfo("The model is ready to load.");
        EXPECT_TRUE(runUntil([&] {
            const wxRect popup = popups()[0]->GetScreenRect(), button = below->GetScreenRect();
            // The pop-up has to end above the button and still reach over its column, so it must
            // move up and not aside.
            return popup.GetBottom() < button.y && popup.GetRight() > button.x;
        }));
        keepPicture(*popups()[0], "notification_above_dialog");
        notification->close();
        // The next round looks at `popups()[0]`, which would be the old pop-up if that were still
        // fading.
        EXPECT_TRUE(runUntil([this] { return popups().empty(); }));
    }
}

TEST_F(Notifications, CloseByTheirActions) {
    std::string calls;
    Notification::Action details("Details", [&] { calls += 'd'; });
    // This has to be set before the action is copied into the list below.
    details.dismisses = false;
    // "Reload" records `r` only if the notification can no longer be found by its key while the
    // callback runs; `x` would mean that it was still listed.
    const auto notification = NotificationController::showError(
        "The model has changed on disk.",
        {details, {"Reload", [&] { calls += controller.find("model") ? 'x' : 'r'; }}});
    notification->key = "model";
    keepPicture(*popups()[0], "notification_actions");
    buttonOf(popups()[0], "Details")->press();
    EXPECT_EQ(controller.find("model"), notification);
    buttonOf(popups()[0], "Reload")->press();
    EXPECT_EQ(calls, "dr"); // it is removed from the list before it has faded out
    EXPECT_TRUE(runUntil([this] { return popups().empty(); }));
}

TEST_F(Notifications, CloseAfterAWhile) {
    const auto notification = NotificationController::showInfo("Exported");
    notification->key = "export";
    notification->setAutoHide(1);
    EXPECT_TRUE(runUntil([this] { return popups().empty(); }));
    // The notification outlives its window, so it can still be asked after the pop-up has gone.
    EXPECT_FALSE(notification->isShown());
    EXPECT_FALSE(controller.find("export"));
}

TEST_F(Notifications, CloseWhileTheMouseIsHeldOnTheirTextOrButton) {
    const auto closeUnderMouse = [this](const auto& findTarget) {
        const auto notification = NotificationController::showInfo("The setup was exported to the card.");
        settle();
        holdMouse(findTarget(*popups()[0]), {5, 10}, {15, 10});
        // Without a capture at this point, the check after closing would prove nothing.
        EXPECT_TRUE(wxWindow::GetCapture());
        notification->close();
        EXPECT_TRUE(runUntil([this] { return popups().empty(); }));
        EXPECT_FALSE(wxWindow::GetCapture());
        releaseMouse();
    };
    // The return type is spelled out because the lambda would otherwise return the window by
    // value, and windows can't be copied.
    closeUnderMouse([](wxWindow& popup) -> wxWindow& { return *findIn<qwx::HtmlView>(popup); });
    closeUnderMouse([](wxWindow& popup) -> wxWindow& { return *findIn<qwx::Button>(popup); });
}

} // namespace
