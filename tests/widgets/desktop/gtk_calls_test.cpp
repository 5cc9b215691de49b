/*
 * Exercises the functions that go past wxWidgets to GTK: painting covered windows, passing clicks
 * and dropped files on, setting cursors and switching themes. The window manager and GTK react
 * with a delay. Results that depend on them are therefore awaited with runUntil() or read after
 * settle().
 */
#include "widgets/desktop/gtk_calls.h"

#include <gtk/gtk.h>
#include <wx/bitmap.h>
#include <wx/cursor.h>
#include <wx/dnd.h>
#include <wx/frame.h>

#include "support/window_test.h"
#include "widgets/buttons/button.h"
#include "widgets/buttons/label.h"
#include "widgets/dialogs/code_editor.h"
#include "widgets/windows/app.h"
#include "widgets/windows/panel.h"

namespace {

class GtkCalls : public WindowTest {
  protected:
    qwx::Panel* const panel = new qwx::Panel(frame);
};

TEST_F(GtkCalls, PaintWindowsThatOthersCover) {
    auto* part = new qwx::Panel(panel);
    part->SetSize(100, 50, 200, 100);
    part->SetBackgroundColour(wxColour(200, 0, 0));
    auto* inner = new qwx::Panel(part);
    inner->SetSize(10, 10, 30, 30);
    inner->SetBackgroundColour(wxColour(0, 0, 200));
    // Taken while nothing covers the panel, as the picture that the later painting must match.
    const auto shown = picture(*panel);
    wxFrame cover(frame, wxID_ANY, wxEmptyString, frame->GetPosition(), frame->GetSize());
    cover.Show();
    // Only an active cover is sure to lie over the frame, which has the same place and size.
    ASSERT_TRUE(runUntil([&] { return cover.IsActive(); }));

    const auto painted = qwx::gtk::paintWindow(*panel, panel->GetBackgroundColour()).ConvertToImage();
    ASSERT_EQ(painted.GetSize(), shown.GetSize());
    // An image has 3 bytes per pixel. The sizes are asserted to be equal first, since std::equal()
    // reads as many bytes from the second image.
    const std::size_t size = 3 * painted.GetWidth() * painted.GetHeight();
    EXPECT_TRUE(std::equal(painted.GetData(), painted.GetData() + size, shown.GetData()));
}

TEST_F(GtkCalls, LetClicksThroughToWhatLiesBehind) {
    auto* button = new qwx::Button(panel, "Button");
    settle();
    int clicks = 0;
    button->clicked.connect(button, [&] { ++clicks; });
    wxFrame cover(frame, wxID_ANY, wxEmptyString, frame->GetPosition(), frame->GetSize());
    cover.Show();
    ASSERT_TRUE(runUntil([&] { return cover.IsActive(); }));
    click(*button);
    // Proves that the cover catches clicks, without which the second half would show nothing.
    EXPECT_EQ(clicks, 0);

    qwx::gtk::letClicksThrough(cover);
    // Every attempt clicks again, so more than one click may arrive.
    EXPECT_TRUE(runUntil([&] { // the window manager reacts a little later
        click(*button);
        return clicks > 0;
    }));
}

TEST_F(GtkCalls, LetFilesThroughToTheWindowAroundAText) {
    wxString dropped;
    struct Target final : wxFileDropTarget {
        explicit Target(wxString& dropped) : dropped(dropped) {}
        bool OnDropFiles(int, int, const wxArrayString& files) override {
            dropped = files[0];
            return true;
        }
        wxString& dropped;
    };
    // The frame takes ownership of the target.
    frame->SetDropTarget(new Target(dropped));
    auto* const source = new qwx::Panel(panel);
    source->Bind(wxEVT_MOTION, [&](wxMouseEvent& event) {
        // Plain mouse moves must not start a drag; this needs a pressed button.
        if (!event.Dragging()) return;
        auto* const files = new wxFileDataObject;
        files->AddFile(L"/car.jw6.qvn");
        wxDataObjectComposite both; // file managers offer both formats
        // The second argument makes files the preferred format. The text is offered as well, so a
        // text control could be tempted to insert it.
        both.Add(files, true);
        both.Add(new wxTextDataObject(L"file:///car.jw6.qvn"));
        wxDropSource(both, source).DoDragDrop();
    });
    // These are functions and not controls, so that each control is created in its own turn and
    // does not cover the next one.
    const std::function<wxTextEntryBase*()> texts[] = {
        [this] { return new wxTextCtrl(panel, wxID_ANY); },
        [this] { return new wxTextCtrl(panel, wxID_ANY, {}, {}, {}, wxTE_MULTILINE); },
        [this] { return new qwx::CodeEditor(panel); },
    };
    for (const auto& makeText : texts) {
        // Otherwise the path from the previous round would satisfy the wait below.
        dropped.clear();
        wxTextEntryBase* const text = makeText();
        // The text interface is not a window itself, so the cast goes across to the control's
        // other base class.
        auto* const edit = dynamic_cast<wxWindow*>(text);
        source->SetSize(0, 0, 100, 100);
        edit->SetSize(0, 200, 200, 100);
        settle();
        dragAndDrop(*source, {50, 50}, *edit, {50, 20});
        EXPECT_TRUE(runUntil([&] { return dropped == L"/car.jw6.qvn"; }));
        // The control must stay empty: the frame gets the file, and its address is not inserted as
        // text.
        EXPECT_EQ(text->GetValue(), L"");
        edit->Destroy();
    }
}

TEST_F(GtkCalls, GiveALabelACursorOfItsOwn) {
    auto* label = new qwx::Label(panel, "Label");
    // Asks GDK for the cursor of the window that is really under the pointer. A window without a
    // cursor of its own gives null, which is reported as GDK_LAST_CURSOR.
    const auto cursorAt = [&](wxPoint position) {
        moveMouse(*label, position);
        auto* pointer = gdk_seat_get_pointer(gdk_display_get_default_seat(gdk_display_get_default()));
        auto* cursor = gdk_window_get_cursor(gdk_device_get_window_at_position(pointer, nullptr, nullptr));
        return cursor ? gdk_cursor_get_cursor_type(cursor) : GDK_LAST_CURSOR;
    };
    qwx::gtk::setCursor(*label, wxCURSOR_SIZENS);
    label->SetSize(100, 100, 200, 30);
    settle();
    // The label gets its size after its cursor, and the cursor's area has to follow. At a width of
    // 200, x = 190 is inside and 210 is outside.
    EXPECT_EQ(GDK_SB_V_DOUBLE_ARROW, cursorAt({190, 20}));
    EXPECT_EQ(GDK_LAST_CURSOR, cursorAt({210, 20}));
    label->Hide();
    settle();
    // The area must vanish with the label, or the cursor would remain over the bare panel.
    EXPECT_EQ(GDK_LAST_CURSOR, cursorAt({10, 20}));
}

TEST_F(GtkCalls, ShowTheChosenThemeAtOnce) {
    // The sum of the channels, from 0 for black to 765 for white.
    const auto brightness = [](const wxColour& colour) {
        return colour.Red() + colour.Green() + colour.Blue();
    };
    int changes = 0;
    qwx::systemColoursChanged().connect(panel, [&] { ++changes; });
    const auto light = panel->GetBackgroundColour();
    qwx::App::useTheme(qwx::ThemeMode::Dark);
    settle();
    EXPECT_LT(brightness(panel->GetBackgroundColour()), brightness(light) / 2);
    EXPECT_GT(changes, 0);
    qwx::App::useTheme(qwx::ThemeMode::Native);
    settle();
    // Going back must restore the very same colour, not just a light one.
    EXPECT_EQ(panel->GetBackgroundColour(), light);
}

} // namespace
