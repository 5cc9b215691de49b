/*
 * Checks the helpers that the other window tests rely on: input that reaches real controls, a
 * modal dialog run from a test, and pictures with the right colours.
 */
#include "support/window_test.h"

#include <wx/app.h>
#include <wx/button.h>
#include <wx/dialog.h>
#include <wx/panel.h>
#include <wx/textctrl.h>

TEST_F(WindowTest, SendsKeysAndClicks) {
    auto* panel = new wxPanel(frame);
    auto* text = new wxTextCtrl(panel, wxID_ANY, wxString(), wxPoint(10, 10), wxSize(200, 40));
    auto* button = new wxButton(panel, wxID_ANY, wxString::FromUTF8("Go"), wxPoint(10, 100), wxSize(80, 40));
    int clicks = 0;
    button->Bind(wxEVT_BUTTON, [&](wxCommandEvent&) { ++clicks; });
    settle();
    click(*text);
    type("Rpm 10");
    // Replaces the whole text, so that only the x is left of "Rpm 10".
    typeOver("x");
    click(*button);
    EXPECT_EQ(text->GetValue(), wxString::FromUTF8("x"));
    EXPECT_EQ(clicks, 1);
}

TEST_F(WindowTest, DrivesModalDialogs) {
    wxDialog dialog(frame, wxID_ANY, wxString::FromUTF8("Question"));
    new wxButton(&dialog, wxID_CANCEL);
    // ShowModal() returns only when the dialog ends, so the key has to be queued before. It waits
    // for the dialog to be active, as keys go to the active window.
    dialog.CallAfter([&] {
        EXPECT_TRUE(runUntil([&] { return dialog.IsActive(); }));
        press(WXK_ESCAPE);
    });
    EXPECT_EQ(dialog.ShowModal(), wxID_CANCEL);
}

TEST_F(WindowTest, TakesPicturesOfWhatTheScreenShows) {
    auto* panel = new wxPanel(frame);
    panel->SetBackgroundColour(wxColour(200, 30, 10));
    const auto image = picture(*panel);
    ASSERT_EQ(image.GetSize(), panel->GetSize());
    // The three parts of the colour differ, so mixed-up channels would be noticed.
    EXPECT_EQ(image.GetRed(400, 300), 200);
    EXPECT_EQ(image.GetGreen(400, 300), 30);
    EXPECT_EQ(image.GetBlue(400, 300), 10);
}
