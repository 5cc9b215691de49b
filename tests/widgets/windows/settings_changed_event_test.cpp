/*
 * Checks the order and reach of a settings broadcast: handlers bound by note() append one letter
 * each to order, which then reads as the path the event took.
 */
#include "widgets/windows/settings_changed_event.h"

#include <string>

#include <wx/app.h>
#include <wx/panel.h>

#include "support/window_test.h"

namespace {

class SettingsBroadcast : public WindowTest {
  protected:
    std::string order;

    void note(wxWindow* window, char name, wxWindow* victim = nullptr) {
        window->Bind(qwx::EVT_SETTINGS_CHANGED, [=, this](qwx::SettingsChangedEvent& event) {
            order += name;
            event.Skip();
            if (victim) victim->Destroy();
        });
    }
};

TEST_F(SettingsBroadcast, ReachesEachWindowOnceChildrenFirst) {
    auto* outer = new wxPanel(frame);
    auto* inner = new wxPanel(outer);
    auto* next = new wxPanel(frame);
    note(frame, 'A');
    note(outer, 'B');
    note(inner, 'C');
    note(next, 'D');
    wxTheApp->SetTopWindow(frame);

    qwx::SettingsChangedEvent::broadcast();
    // C is inner, which comes before its parent outer (B); D is outer's later sibling, and the
    // frame (A) comes last.
    EXPECT_EQ(order, "CBDA");
    // This only posts the broadcast, so order stays the same until runPosted().
    qwx::SettingsChangedEvent::broadcastDeferred();
    EXPECT_EQ(order, "CBDA");
    runPosted();
    EXPECT_EQ(order, "CBDACBDA");
}

TEST_F(SettingsBroadcast, LeavesOutWindowsThatDieMeanwhile) {
    auto* outer = new wxPanel(frame);
    auto* next = new wxPanel(frame);
    // This handler destroys next before its turn comes, so 'c' is never added.
    note(new wxPanel(outer), 'a', next);
    note(outer, 'b');
    note(next, 'c');
    qwx::SettingsChangedEvent event;
    qwx::broadcastEvent(*frame, event);
    EXPECT_EQ(order, "ab");
}

} // namespace
