#include "app/shell/view_commands.h"

#include "app/settings/theme_setting.h"
#include "app/shell/shell.h"
#include "app/shell/workspace.h"
#include "framework/base/product.h"
#include "framework/base/translate.h"
#include "widgets/core/app.h"
#include "widgets/core/frame.h"
#include "widgets/dialogs/message_box.h"
#include "widgets/graphics/theme.h"

using quor::String;
using quor::translate;

namespace {

void changeTheme(wxWindow& window) {
    const String question = translate("Changing the theme will require restarting %0\n\nContinue?")
                                .arg(String(quor::product::title));
    if (AppMessageBox(question, wxYES_NO | wxICON_QUESTION, &window) != wxID_YES) return;
    writeDarkThemeSetting(!qwx::isDarkTheme());
    qwx::App::restart();
}

void resetWorkspace(Shell& shell) {
    const String question = translate("Are you sure you wish to reset the workspace?");
    if (AppMessageBox(question, wxYES_NO | wxICON_QUESTION, &shell.window) == wxID_YES)
        shell.workspace.reset();
}

} // namespace

void addViewCommands(Shell& shell) {
    shell.actions.add("exit", "cross", [&shell] { shell.window.Close(); });
    shell.actions.add("darkTheme", "theme", [&shell] { changeTheme(shell.window); });
    shell.actions.add("resetWorkspaceLayout", nullptr, [&shell] { resetWorkspace(shell); });
}
