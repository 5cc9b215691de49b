/*
 * Checks the layout of the status bar and its messages. Two CAN ports are added with a callback
 * that tells whether they are open and another that is called on a click, and the tests switch
 * isOpen and let the bar settle. Fields of closed ports have no width, and the other parts move to
 * make room for an open one.
 */
#include "app/shell/status_bar.h"

#include "support/window_test.h"
#include "widgets/actions/help_id.h"
#include "widgets/buttons/icon_label.h"
#include "widgets/graphics/find_icon.h"
#include "widgets/graphics/theme_colours.h"

namespace {

class StatusBars : public WindowTest {
  protected:
    StatusBars() {
        new wxPanel(frame);
        frame->SetStatusBar(bar);
        for (const int port : {0, 1})
            bar->addCanPort([this, port] { return isOpen[port]; }, [this, port] { shown.push_back(port); });
        settle();
    }

    // The comma operator registers the theme colours before the bar is constructed.
    StatusBar* const bar = (qwx::registerThemeColours(), new StatusBar(frame));
    bool isOpen[2] = {};
    std::vector<int> shown;
};

} // namespace

TEST_F(StatusBars, APortHasRoomOnlyWhileItIsOpen) {
    auto* const check = new qwx::IconLabel(bar, FindThemedPng("warning"), "2 Warnings");
    bar->setIndicator(StatusBar::Indicator::SetupCheck, check);
    EXPECT_EQ(bar->GetFieldsCount(), 6);
    EXPECT_EQ(bar->GetStatusWidth(5), 0);
    const int checkPlace = check->GetPosition().x;

    // The second port has index 1, is the last of the six fields, 5, and is called CAN2.
    isOpen[1] = true;
    settle();
    EXPECT_EQ(bar->GetStatusWidth(4), 0);
    const int width = bar->GetStatusWidth(5);
    EXPECT_GT(width, 30);
    EXPECT_EQ(check->GetPosition().x, checkPlace - width);
    // The field ends at the right edge of the bar, so half its width from there is its middle.
    click(*bar, wxPoint(bar->GetSize().x - width / 2, bar->GetSize().y / 2));
    EXPECT_EQ(shown, std::vector{1});
    EXPECT_EQ(quor::helpId("StatusBar/can2").tip, "CAN2 open. Click to view or close the port.");
    frame->SetStatusText(wxS("Ready"));
    settle();
    keepPicture(*bar, "status_bar");

    // The label is put in a wrong place on purpose: if it stays there, no layout has run.
    check->Move(1, 1);
    settle();
    EXPECT_EQ(check->GetPosition().x, 1) << "nothing is laid out while nothing changes";
    isOpen[1] = false;
    settle();
    EXPECT_EQ(check->GetPosition().x, checkPlace);
}

TEST_F(StatusBars, AMessageIsShownAsItIsAndComesBackAfterAMenu) {
    const auto& label = *findIn<qwx::Label>(*bar);
    // In a label, wxWidgets takes a single & as the mark of a shortcut key, so the bar has to
    // escape it for the text to read back unchanged.
    frame->SetStatusText(wxS("Oil & Water"));
    bar->PushStatusText(wxString(L'x', 500));
    settle();
    // However long the message, it has to end before the fields at the right.
    EXPECT_LE(label.GetRect().GetRight(), bar->GetSize().x - 3 * bar->GetStatusWidth(1));
    bar->PopStatusText();
    EXPECT_EQ(label.GetLabelText(), wxS("Oil & Water"));
}
