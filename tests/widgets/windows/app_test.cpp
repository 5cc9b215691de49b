#include "widgets/windows/app.h"

#include <string>

#include <gtk/gtk.h>
#include <wx/panel.h>
#include <wx/sizer.h>
#include <wx/stattext.h>
#include <wx/statusbr.h>
#include <wx/textctrl.h>

#include "support/window_test.h"
#include "widgets/buttons/icon_label.h"
#include "widgets/graphics/find_icon.h"
#include "widgets/grid/model_grid.h"

namespace {

class Application : public WindowTest {};

struct Owner : quor::GuardedObject {};

TEST_F(Application, OffersEventsToTheNewestPopUpFirstAndStopsAtAnAnswer) {
    const wxEventType type = wxNewEventType();
    std::string order;
    int handled = 0;
    frame->Bind(wxEventTypeTag<wxCommandEvent>(type), [&](wxCommandEvent&) { ++handled; });
    const auto note = [&](char name, int answer) {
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
    EXPECT_EQ(order, "ba");
    EXPECT_EQ(handled, 1);

    qwx::App::addTransientWindow(&first, note('c', wxEventFilter::Event_Processed)); // replaces its own
    send();
    EXPECT_EQ(order, "c");
    EXPECT_EQ(handled, 1);

    qwx::App::removeTransientWindow(&first);
    second.reset();
    send();
    EXPECT_EQ(order, "");
    EXPECT_EQ(handled, 2);
}

TEST_F(Application, GivesControlsAndIconsTheRoomThatLargerTextsNeed) {
    auto* const area = new wxPanel(frame);
    auto* const text = new wxStaticText(area, wxID_ANY, L"Background");
    area->SetSizer(new wxBoxSizer(wxHORIZONTAL));
    area->GetSizer()->Add(text);
    auto* const icon = new qwx::ImageWidget(area, FindThemedPng("channels"));
    area->GetSizer()->Add(icon);
    auto* const grid = new qwx::ModelGrid(area);
    auto* const otherPage = new wxPanel(area, wxID_ANY, {0, 0}, {500, 100});
    auto* const hidden = new wxStaticText(otherPage, wxID_ANY, L"Background");
    otherPage->SetSizer(new wxBoxSizer(wxHORIZONTAL));
    otherPage->GetSizer()->Add(hidden);
    otherPage->Hide();
    const wxStatusBar& status = *frame->CreateStatusBar();
    settle();
    const int before = text->GetSize().x;
    EXPECT_EQ(icon->GetSize(), wxSize(16, 16));
    constexpr int usual = 96 * 1024;
    g_object_set(gtk_settings_get_default(), "gtk-xft-dpi", 2 * usual, nullptr);
    EXPECT_TRUE(runUntil([&] { return text->GetSize().x > before * 3 / 2; }));
    EXPECT_EQ(icon->GetSize(), wxSize(32, 32));
    otherPage->Show();
    EXPECT_TRUE(runUntil([&] { return hidden->GetSize().x > before * 3 / 2; }));
    EXPECT_GE(grid->rowAxis().defaultItemSize(), grid->GetCharHeight());
    EXPECT_GE(status.GetSize().y, status.GetCharHeight());
    g_object_set(gtk_settings_get_default(), "gtk-xft-dpi", usual, nullptr);
    EXPECT_TRUE(runUntil([&] { return text->GetSize().x == before; }));
    EXPECT_EQ(icon->GetSize(), wxSize(16, 16));
}

TEST_F(Application, TellsWhereTheFocusWent) {
    auto* panel = new wxPanel(frame);
    auto* first = new wxTextCtrl(panel, wxID_ANY);
    auto* second = new wxTextCtrl(panel, wxID_ANY, wxEmptyString, wxPoint(0, 100));
    settle();
    first->SetFocus();
    settle();

    Owner owner;
    std::vector<std::pair<wxWindow*, wxWindow*>> changes;
    qwx::App::focusChanged().connect(&owner,
                                     [&](wxWindow* from, wxWindow* to) { changes.emplace_back(from, to); });
    click(*second);
    ASSERT_EQ(changes.size(), 1U);
    EXPECT_EQ(changes[0], std::make_pair(static_cast<wxWindow*>(first), static_cast<wxWindow*>(second)));
}

TEST_F(Application, DropsWorkWhoseReceiverHasGone) {
    int runs = 0;
    auto owner = std::make_unique<Owner>();
    qwx::App::postToMainThread(owner.get(), [&] { ++runs; });
    runPosted();
    qwx::App::postToMainThread(owner.get(), [&] { ++runs; });
    owner.reset();
    runPosted();
    EXPECT_EQ(runs, 1);
}

} // namespace
