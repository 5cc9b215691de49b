#include "widgets/dialogs/message_box.h"

#include "support/modal_dialog_test.h"
#include "widgets/core/app.h"

namespace {

class MessageBoxes : public ModalDialogTest {
  protected:
    ~MessageBoxes() override { qwx::App::useTheme(qwx::ThemeMode::Native); }
};

TEST_F(MessageBoxes, AnswerWithTheirDefaultButton) {
    const auto ask = [this] {
        return AppMessageBox("Title\n\nOverwrite a&b?", wxYES_NO | wxNO_DEFAULT | wxICON_QUESTION, frame);
    };
    qwx::App::useTheme(qwx::ThemeMode::Light);
    inNextNativeDialog([&] { press(WXK_RETURN); });
    EXPECT_EQ(ask(), wxID_NO);
    qwx::App::useTheme(qwx::ThemeMode::Dark);
    inNextDialog([&](wxDialog& dialog) {
        keepPicture(dialog, "message_box_dark");
        press(WXK_RETURN);
    });
    EXPECT_EQ(ask(), wxID_NO);
}

} // namespace
