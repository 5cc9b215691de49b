/*
 * Drives the password dialog with keys and clicks, on a log with two groups of which Crew alone
 * may view it. inNextDialog has to be given its handler before request() is called, since the
 * handler acts while the request waits for an answer. Successful answers leave grants in
 * SetupAclGrantCache, which outlives a test.
 */
#include "logdata/access/setup_acl_password_dialog.h"

#include "logdata/access/protected_session.h"
#include "support/modal_dialog_test.h"
#include "widgets/buttons/button.h"
#include "widgets/buttons/icon_label.h"
#include "widgets/graphics/theme_colours.h"
#include "widgets/inputs/check_box.h"
#include "widgets/inputs/text_edit.h"
#include "widgets/windows/app.h"

namespace qtr {

namespace {

class SetupAclPasswordDialogs : public ModalDialogTest, protected ProtectedSession {
  protected:
    SetupAclPasswordDialogs() {
        // The test's name as the salt gives the tests different verifiers, so a grant cached by
        // one does not open the log of another.
        const std::string salt = testing::UnitTest::GetInstance()->current_test_info()->name();
        addGroup("Guests", verifierBy(salt, "guest"));
        addGroup("Crew", verifierBy(salt, "crew"), {{"view_log"}});
        access.load();
    }
    ~SetupAclPasswordDialogs() override { qwx::App::useTheme(qwx::ThemeMode::Native); }

    bool request(const quor::Signal<>* closing = nullptr) {
        return SetupAclPasswordDialog::requestAccess(access, SetupAclInterface::viewLog,
                                                     "A password is required to open monza.stf", closing);
    }
};

} // namespace

TEST_F(SetupAclPasswordDialogs, AskUntilAPasswordHasTheRight) {
    inNextDialog([this](wxDialog& window) {
        auto& dialog = dynamic_cast<SetupAclPasswordDialog&>(window);
        EXPECT_FALSE(dialog.okButton->IsEnabled());
        // "crew1" belongs to no group, and "guest" opens a group without the right; the dialog
        // treats both alike.
        for (const char* wrong : {"crew1", "guest"}) {
            type(wrong);
            EXPECT_TRUE(dialog.okButton->IsEnabled());
            press(WXK_RETURN);
            EXPECT_TRUE(dialog.error->IsShown() && !dialog.hasEnded()) << wrong;
        }
        click(*dialog.showsPassword);
        keepPicture(dialog, "log_password");
        typeOver(*dialog.password, "crew");
        click(*dialog.okButton);
    });
    EXPECT_TRUE(request());
    EXPECT_TRUE(request()); // without a dialog
    // No handler waits for a further dialog, so the request after this must also succeed without
    // asking.
    access.unload();
    EXPECT_TRUE(request());
}

TEST_F(SetupAclPasswordDialogs, TakeNoForAnAnswer) {
    const size_t before = SetupAclGrantCache::instance().grants().size();
    qwx::App::useTheme(qwx::ThemeMode::Dark);
    qwx::registerThemeColours();
    inNextDialog([this](wxDialog& dialog) {
        type("crew");
        keepPicture(dialog, "log_password_dark");
        press(WXK_ESCAPE); // undoes the typing
        // The text is back as it was, so this key closes the dialog. "crew" was right but not
        // confirmed, and gives no access.
        press(WXK_ESCAPE);
    });
    EXPECT_FALSE(request());

    const quor::Signal<> closing;
    inNextDialog([&](wxDialog&) { closing.emit(); });
    EXPECT_FALSE(request(&closing));
    EXPECT_EQ(SetupAclGrantCache::instance().grants().size(), before);
}

} // namespace qtr
