/*
 * Tests keyboard shortcuts in the scheme model, in the dialog that captures keys, and in the
 * naming of scheme files. The fixture points the user data folder at a temporary one and registers
 * five actions, so saved schemes land there. Shortcuts reach the actions either from the user's
 * scheme file through applyUserActionScheme, or from the dialog once OK is pressed.
 */
#include "app/shortcuts/action_config_dialog.h"

#include "app/shortcuts/main_frame_actions.h"
#include "framework/base/paths.h"
#include "framework/services/files.h"
#include "framework/services/known_folders.h"
#include "support/modal_dialog_test.h"
#include "support/temporary_folder.h"
#include "widgets/actions/action.h"
#include "widgets/buttons/button.h"

using quor::String;

namespace {

class Shortcuts : public ModalDialogTest {
  protected:
    Shortcuts() {
        quor::overrideKnownFolder(quor::ProgramFolder::UserData, quor::fromSystemPath(folder.path));
        for (const char* key : {"fileNew", "fileOpen", "fileSave", "undo", "redo"})
            actions.add({.key = key, .run = [this, key] {
                             done += key;
                             done += ' ';
                             return true;
                         }});
    }
    // The override ends before the members are destroyed, so the folder still exists while the
    // path points at it.
    ~Shortcuts() override { quor::overrideKnownFolder(quor::ProgramFolder::UserData, {}); }

    String textOf(const char* key) const { return shortcutText(actions.find(key)->accelerator()); }

    const TemporaryFolder folder;
    MainFrameActions actions{*frame};
    std::string done;
};

} // namespace

TEST_F(Shortcuts, SurviveTheirFile) {
    ActionGroupModel model(actions);
    EXPECT_TRUE(model.isDefault());
    // Returns the address of the model's own row, so writing through it changes the model. An
    // unknown key gives null, which the callers dereference at once, so use keys that the
    // constructor has added.
    const auto infoOf = [&](ActionGroupModel& groups, const char* key) {
        for (const auto& group : groups.rows())
            for (ActionInfo& info : group->actions.rows())
                if (info.action == actions.find(key)) return &info;
        return static_cast<ActionInfo*>(nullptr);
    };
    infoOf(model, "fileSave")->accelerator = {};
    infoOf(model, "fileNew")->accelerator = wxAcceleratorEntry(wxACCEL_CTRL | wxACCEL_SHIFT, 'K');
    infoOf(model, "redo")->accelerator = wxAcceleratorEntry(wxACCEL_NORMAL, WXK_ESCAPE);
    const String path = userActionSchemePath();
    model.save(path, "Race");

    ActionGroupModel loaded(actions);
    // The saved model has no Alt+U, so the comparison below shows that loading also resets a
    // shortcut the scheme left alone.
    infoOf(loaded, "undo")->accelerator = wxAcceleratorEntry(wxACCEL_ALT, 'U');
    EXPECT_TRUE(loaded.load(path));
    EXPECT_EQ(loaded.schemeName, "Race");
    for (const char* key : {"fileNew", "fileOpen", "fileSave", "undo", "redo"})
        EXPECT_TRUE(isSameShortcut(infoOf(loaded, key)->accelerator, infoOf(model, key)->accelerator)) << key;

    applyUserActionScheme(actions);
    EXPECT_EQ(textOf("fileNew"), "Ctrl+Shift+K");
    EXPECT_EQ(textOf("fileSave"), "");
    EXPECT_EQ(actions.schemeName, "Race");

    // An unfinished tag can't be parsed. The shortcuts applied earlier must stay, and a file with
    // ".damaged" added to the name must appear.
    quor::writeFileBytes(path, "<actions");
    applyUserActionScheme(actions);
    EXPECT_EQ(textOf("fileNew"), "Ctrl+Shift+K");
    EXPECT_TRUE(quor::pathExists(path + ".damaged"));
}

TEST_F(Shortcuts, AreCapturedFromTheKeyboard) {
    auto* const dialog = new ActionConfigDialog(frame, actions);
    dialog->Show();
    settle();
    keepPicture(*dialog, "shortcuts");
    const auto clickButton = [&](const char* label) {
        for (wxWindow* child : dialog->GetChildren())
            if (String(child->GetLabel()) == label) dynamic_cast<qwx::ButtonBase&>(*child).press();
    };
    inNextDialog([this](wxDialog&) { press('K', wxMOD_CONTROL | wxMOD_SHIFT); });
    clickButton("&Setup...");
    // Tab, Return, Space, Down and a bare K must not end the capture. Escape comes last, and the
    // combination from the first capture must survive this second one.
    inNextDialog([this](wxDialog& capture) {
        for (const int key : {int(WXK_TAB), int(WXK_RETURN), int(WXK_SPACE), int(WXK_DOWN), int('K')}) {
            press(key);
            EXPECT_TRUE(capture.IsModal()) << key;
        }
        press(WXK_ESCAPE);
    });
    clickButton("&Setup...");
    EXPECT_NE(textOf("fileNew"), "Ctrl+Shift+K") << "the user hasn't confirmed";
    dynamic_cast<qwx::ButtonBase&>(*dialog->FindWindow(wxID_OK)).press();
    runPosted();
    EXPECT_EQ(textOf("fileNew"), "Ctrl+Shift+K");
    EXPECT_TRUE(quor::pathExists(userActionSchemePath()));
}

TEST_F(Shortcuts, SchemesStayInTheirFolder) {
    // Names that are empty, lead out of the folder, begin with a dot or contain a backslash must
    // throw instead of giving a path.
    for (const char* name : {"", "../user_actions", ".hidden", "a\\b"})
        EXPECT_THROW(actionSchemePath(name), quor::Exception) << name;
    ActionGroupModel(actions).save(actionSchemePath("Night"), "Night");
    ASSERT_EQ(findActionSchemes().size(), 1U);
    EXPECT_EQ(findActionSchemes().front().name, "Night");
}
