/*
 * Types text that a number field can't read and waits for the notice about it, which opens as a
 * top-level child of the frame. The fixture first names the frame as main window and switches the
 * remarks on. Notices come and go with a delay, so the tests poll for them.
 */
#include "widgets/dialogs/field_remarks.h"

#include "support/window_test.h"
#include "widgets/dialogs/html_view.h"
#include "widgets/dialogs/notification.h"
#include "widgets/inputs/double_edit.h"
#include "widgets/windows/unread_text.h"

namespace {

class FieldRemarks : public WindowTest {
  protected:
    FieldRemarks() {
        qwx::NotificationController::instance().setMainWindow(frame);
        qwx::showFieldRemarks();
    }
    void enter(const char* text) {
        edit->SetFocus();
        settle();
        typeOver(text);
        press(WXK_RETURN);
    }
    // Returns null while no notice is open, which is also the state awaited after a readable text.
    wxWindow* notice() const {
        for (wxWindow* const child : frame->GetChildren())
            if (child->IsTopLevel()) return child;
        return nullptr;
    }

    qwx::DoubleEdit* const edit = new qwx::DoubleEdit(frame, 3);
};

TEST_F(FieldRemarks, StandUntilAnotherTextIsRead) {
    enter("5 <b>");
    ASSERT_TRUE(runUntil([&] { return notice(); }));
    EXPECT_EQ(edit->text(), "3");
    keepPicture(*frame, "field_remark");
    enter("7");
    EXPECT_TRUE(runUntil([&] { return !notice(); }));
    EXPECT_EQ(edit->text(), "7");
    // The field itself can read "8", but this listener reports it as unread, and that alone must
    // raise a notice.
    edit->committed.connect(edit, [&](const quor::String& text) { qwx::noteUnreadText(*edit, text); });
    enter("8");
    EXPECT_TRUE(runUntil([&] { return notice(); })) << "who takes the text can't read it";
}

TEST_F(FieldRemarks, KeepNobodyFromTheFieldBehindThem) {
    auto* const covered = new qwx::DoubleEdit(frame, 4);
    enter("5 <b>");
    ASSERT_TRUE(runUntil([&] { return notice(); }));
    settle();
    // The notice has screen coordinates and the field those of the frame, hence the conversion.
    // The field ends up under the notice, so the click is aimed at a spot that both cover.
    covered->Move(frame->ScreenToClient(notice()->GetScreenPosition()) + wxPoint(20, 10));
    settle();
    click(*covered);
    EXPECT_TRUE(runUntil([&] { return covered->HasFocus(); }));
}

} // namespace
