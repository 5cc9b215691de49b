/*
 * Checks the application-wide services: filters that see events before the windows do, news about
 * the focus, and work posted for a receiver that may be gone by then.
 */
#include "widgets/windows/app.h"

#include <string>

#include <wx/panel.h>
#include <wx/textctrl.h>

#include "support/window_test.h"

namespace {

class Application : public WindowTest {};

struct Owner : quor::GuardedObject {};

TEST_F(Application, OffersEventsToTheNewestPopUpFirstAndStopsAtAnAnswer) {
    // A type of its own, so that the filters can tell the test's event from the real ones passing
    // through meanwhile.
    const wxEventType type = wxNewEventType();
    std::string order;
    int handled = 0;
    frame->Bind(wxEventTypeTag<wxCommandEvent>(type), [&](wxCommandEvent&) { ++handled; });
    const auto note = [&](char name, int answer) {
        // The name and the answer are copied, as they are gone when note() returns. The order is
        // shared by all filters.
        return [&, name, answer](wxEvent& event) {
            if (event.GetEventType() != type) return static_cast<int>(wxEventFilter::Event_Skip);
            order += name;
            return answer;
        };
    };
    const auto send = [&] {
        order.clear();
        wxCommandEvent event(type);
        frame->ProcessWindowEvent(event);
    };

    Owner first;
    auto second = std::make_unique<Owner>();
    qwx::App::addTransientWindow(&first, note('a', wxEventFilter::Event_Skip));
    qwx::App::addTransientWindow(second.get(), note('b', wxEventFilter::Event_Skip));
    send();
    // The filter added last is asked first. Both skip the event, so it still reaches the frame.
    EXPECT_EQ(order, "ba");
    EXPECT_EQ(handled, 1);

    // Replaces the owner's former filter.
    qwx::App::addTransientWindow(&first, note('c', wxEventFilter::Event_Processed));
    send();
    // Adding a filter again also makes its owner the newest. It answers the event, so neither b
    // nor the frame gets to see it.
    EXPECT_EQ(order, "c");
    EXPECT_EQ(handled, 1);

    qwx::App::removeTransientWindow(&first);
    // The filter goes with its owner and needs no call to remove it.
    second.reset();
    send();
    EXPECT_EQ(order, "");
    EXPECT_EQ(handled, 2);
}

TEST_F(Application, TellsWhereTheFocusWent) {
    auto* panel = new wxPanel(frame);
    auto* first = new wxTextCtrl(panel, wxID_ANY);
    auto* second = new wxTextCtrl(panel, wxID_ANY, wxEmptyString, wxPoint(0, 100));
    settle();
    first->SetFocus();
    // The first field has to have the focus before anybody listens, or that change would be
    // counted too.
    settle();

    Owner owner;
    std::vector<std::pair<wxWindow*, wxWindow*>> changes;
    qwx::App::focusChanged().connect(&owner,
                                     [&](wxWindow* from, wxWindow* to) { changes.emplace_back(from, to); });
    click(*second);
    // A single change, straight from one field to the other, with no step in between where nothing
    // has the focus.
    ASSERT_EQ(changes.size(), 1U);
    EXPECT_EQ(changes[0], std::make_pair(static_cast<wxWindow*>(first), static_cast<wxWindow*>(second)));
}

TEST_F(Application, DropsWorkWhoseReceiverHasGone) {
    int runs = 0;
    auto owner = std::make_unique<Owner>();
    qwx::App::postToMainThread(owner.get(), [&] { ++runs; });
    runPosted();
    qwx::App::postToMainThread(owner.get(), [&] { ++runs; });
    // The owner goes while its work is still waiting, so only the first function has run.
    owner.reset();
    runPosted();
    EXPECT_EQ(runs, 1);
}

} // namespace
