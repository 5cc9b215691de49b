/*
 * Opens the library dialog to import, duplicate or move a page, and passes a package with a single
 * page to a saver that is set from outside. Importing and duplicating differ in the source of the
 * pages, but both leave the copying to the dialog. Moving connects its own handler. These
 * functions return while the dialog is still open, so the work is done in handlers of `accepted`.
 */
#include "screens/library/screen_commands.h"

#include <wx/utils.h>

#include "framework/base/exception.h"
#include "framework/base/translate.h"
#include "screens/library/screen_library_dialog.h"
#include "screens/library/screen_library_panel.h"
#include "screens/library/screen_library_source_setup.h"
#include "screens/library/screen_reduction.h"
#include "screens/screen.h"
#include "screens/screen_page.h"
#include "setup/model/setup.h"
#include "setup/panels/current_setup.h"
#include "setup/panels/user_task.h"
#include "widgets/windows/app.h"
#include "widgets/windows/run_guarded.h"

using quor::translate;

namespace {

ScreenPackageSaver& screenPackageSaver() {
    // Made at the first call, so it doesn't depend on the order in which the static objects of
    // other files are made. It is empty until setScreenPackageSaver() fills it.
    static ScreenPackageSaver saver;
    return saver;
}

ScreenLibraryDialog* makeDialogOfOwnPages(wxWindow* parent, const ScreenPage& page, qwx::CacheContext* cache,
                                          const quor::String& title, const quor::String& settingsKey) {
    auto source = std::make_shared<ScreenLibrarySourceSetup>(cache, page.getSetup().shared_from_this());
    return new ScreenLibraryDialog(parent, title, std::move(source), settingsKey);
}

void showUntilEnded(ScreenLibraryDialog* dialog) {
    // The callers keep no pointer to the dialog, so it has to destroy itself.
    dialog->setDestroyWhenEnded(true);
    // The dialog refers to a page of the setup that was current when it opened, so it must not
    // stay open for another one.
    CurrentSetup::instance().changed.connect(dialog, &ScreenLibraryDialog::cancel);
    dialog->Show();
}

void showToReplace(ScreenLibraryDialog* dialog, ScreenPage& page, const quor::String& stepName) {
    // The handler is connected before the dialog is shown, so it is in place when the user
    // accepts.
    dialog->setReplacedPage(page, stepName);
    showUntilEnded(dialog);
}

} // namespace

void ImportScreen(wxWindow* parent, ScreenPage& page, qwx::CacheContext* cache) {
    // The dialog for files takes the cache by reference, whereas the dialogs for the setup's own
    // pages accept null.
    if (!cache) throw quor::Exception(translate("The screen library has no folder for its pictures."));
    showToReplace(
        new ScreenLibraryDialog(parent, translate("Import Screen"), *cache, "ScreenLibraryDialog/Import"),
        page, translate("Import screen"));
}

void DuplicateScreen(wxWindow* parent, ScreenPage& page, qwx::CacheContext* cache) {
    showToReplace(makeDialogOfOwnPages(parent, page, cache, translate("Duplicate Screen"),
                                       "ScreenLibraryDialog/Duplicate"),
                  page, translate("Duplicate screen"));
}

void MoveScreen(wxWindow* parent, ScreenPage& page, qwx::CacheContext* cache) {
    ScreenLibraryDialog* const dialog =
        makeDialogOfOwnPages(parent, page, cache, translate("Move Screen To"), "ScreenLibraryDialog/Move");
    dialog->setExplanation(translate("Move \"%0\" to the place of this screen:").arg(page.displayName()));
    dialog->accepted.connect(&page, [dialog, &page, window = wxWeakRef<wxWindow>(parent)] {
        // The selection is read now, as the dialog may be destroyed by the time the posted
        // function runs. For the same reason, that function captures a weak reference to the
        // parent window and not the dialog.
        const std::optional<uint16_t> target = dialog->libraryPanel().firstSelectedPageId();
        if (!target) return;
        // Moves the page later, as the dialog is still handling the click.
        qwx::App::postToMainThread(&page, [&page, window, target] {
            // The page's number is read at the time of the move, so it is right even if it has
            // changed since the click.
            runGuarded(window, [&] { page.screen().movePage(page.number(), *target); });
        });
    });
    showUntilEnded(dialog);
}

void setScreenPackageSaver(ScreenPackageSaver saver) {
    screenPackageSaver() = std::move(saver);
}

void saveScreenAsPackage(wxWindow* parent, const ScreenPage& page) {
    if (!screenPackageSaver()) throw quor::InternalException("Nothing saves screen packages");
    // The lambda ends the busy cursor as soon as the package is made, before the saver asks the
    // user anything.
    const std::shared_ptr<Setup> package = [&] {
        const wxBusyCursor busy;
        return makeScreenPackage(page.getSetup(), page.number());
    }();
    screenPackageSaver()(UserTask(parent, translate("Save Screen Package"), package));
}
