#include "widgets/frames/geometry_setting.h"

#include <wx/dialog.h>

#include "support/window_test.h"

namespace {

using GeometrySettings = WindowTest;

TEST_F(GeometrySettings, BringsAWindowBackWhereItWas) {
    qwx::GeometrySetting setting("window/geometry", frame);
    frame->SetSize(200, 150, 500, 400);
    settle();
    ASSERT_TRUE(runUntil([&] { return frame->GetPosition() == wxPoint(200, 150); }));
    const auto stored = setting.getValue();

    frame->SetSize(50, 60, 300, 200);
    ASSERT_TRUE(runUntil([&] { return frame->GetPosition() == wxPoint(50, 60); }));
    setting.setValue(stored);
    EXPECT_TRUE(runUntil([&] { return frame->GetRect() == wxRect(200, 150, 500, 400); }))
        << stored.toString().toUtf8();

    auto elsewhere = stored.toString();
    elsewhere.Replace(quor::String("x=200"), quor::String("x=90000"));
    for (const auto& useless : {elsewhere, quor::String(), quor::String("nonsense")}) {
        setting.setValue(useless);
        settle();
        EXPECT_TRUE(runUntil([&] { return frame->GetPosition() == wxPoint(200, 150); })) << useless.toUtf8();
    }
}

TEST_F(GeometrySettings, MaximisesAWindowWhoseTitleBeganAboveTheScreen) {
    qwx::GeometrySetting setting("window/geometry", frame);
    frame->Maximize();
    ASSERT_TRUE(runUntil([&] { return frame->IsMaximized(); }));
    settle();
    quor::String stored = setting.getValue().toString();
    stored.Replace(quor::String("y=0"), quor::String("y=-1"));
    frame->Maximize(false);
    ASSERT_TRUE(runUntil([&] { return !frame->IsMaximized(); }));
    setting.setValue(stored);
    EXPECT_TRUE(runUntil([&] { return frame->IsMaximized(); })) << stored.toUtf8();
}

TEST_F(GeometrySettings, ShowsAWindowThatWasClosedWhileItWasMinimised) {
    quor::Variant stored;
    for (const bool isMinimised : {true, false}) {
        wxFrame window(frame, wxID_ANY, wxS("Units"));
        qwx::GeometrySetting setting("window/geometry", &window);
        if (!isMinimised) setting.setValue(stored);
        window.Show();
        ASSERT_TRUE(runUntil([&] { return window.IsActive(); }));
        if (isMinimised) window.Iconize();
        ASSERT_TRUE(runUntil([&] { return window.IsIconized() == isMinimised; }));
        stored = setting.getValue();
    }
}

TEST_F(GeometrySettings, KeepsThePlaceOfAWindowThatIsClosedAndOpenedAgain) {
    const wxRect place(150, 120, 300, 250);
    quor::Variant stored;
    for (int opening = 0; opening < 3; ++opening) {
        wxDialog dialog(frame, wxID_ANY, wxS("Units"), wxDefaultPosition, wxDefaultSize,
                        wxDEFAULT_DIALOG_STYLE | wxRESIZE_BORDER);
        qwx::GeometrySetting setting("dialog/geometry", &dialog);
        // The window manager tells nothing when it leaves a window where it is.
        dialog.Bind(wxEVT_MOVE, [](wxMoveEvent&) {});
        dialog.SetSize(place); // the dialog also has this size without a setting
        if (opening > 0) setting.setValue(stored);
        dialog.Show();
        settle();
        click(dialog); // works once the window manager has placed the dialog
        ASSERT_TRUE(runUntil([&] { return dialog.GetRect() == place; })) << opening;
        dialog.Hide();
        settle();
        stored = setting.getValue();
    }
}

} // namespace
