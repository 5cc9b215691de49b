/*
 * Lets the shell open and save screen packages. Opening one copies its first screen to a page of
 * the current setup: the selected page on "Screens", or the one on the canvas of "Design".
 * `importScreenPackage` finishes its checks before it assigns anything and reports most failures
 * by exceptions, which is why the opener calls it within `runGuarded`. So that there is a
 * destination, `selectUnusedPage` can select one beforehand.
 */
#include "app/shell/screen_packages.h"

#include <algorithm>

#include "app/shell/configure_tab.h"
#include "app/shell/shell.h"
#include "exchange/open_setup.h"
#include "exchange/setup_saver.h"
#include "framework/base/exception.h"
#include "framework/base/log.h"
#include "framework/base/paths.h"
#include "framework/base/translate.h"
#include "screens/editor/screens_tab.h"
#include "screens/editor/screens_tab_panel.h"
#include "screens/library/library_page_assignment.h"
#include "screens/library/screen_commands.h"
#include "screens/library/screen_library_panel.h"
#include "screens/screen.h"
#include "screens/screen_page.h"
#include "setup/displaytypes/setup_file_patterns.h"
#include "setup/model/setup.h"
#include "setup/panels/current_setup.h"
#include "widgets/frames/frame.h"
#include "widgets/windows/run_guarded.h"

using quor::String;
using quor::translate;

namespace {

// Throws where no page can be found, so the caller gets a reference and needs no check of its own.
ScreenPage& destinationOfPackage(AppPanel* currentPage) {
    if (const auto* const screens = dynamic_cast<ScreensTab*>(currentPage)) {
        if (!screens->currentPage())
            throw quor::Exception(translate("A page to import into has not been selected."));
        return *screens->currentPage();
    }
    const auto* const design = dynamic_cast<ScreensTabPanel*>(currentPage);
    if (!design)
        throw quor::Exception(
            translate("Can only drop screen packages on either the Screens or Design pages."));
    if (!design->canvas().page())
        throw quor::Exception(translate("Unexpected error selecting destination page."));
    // The canvas gives up its selection before the caller assigns new content to the page.
    design->canvas().selectNone();
    return *design->canvas().page();
}

/// Selects an unused screen on "Screens" if none is selected.
void selectUnusedPage(AppPanel* currentPage) {
    const auto* const screens = dynamic_cast<ScreensTab*>(currentPage);
    // A selection that the user has made is left alone.
    if (!screens || screens->currentPage() || !screens->getSetup()) return;
    const Screen& screen = screens->getSetup()->part<Screen>();
    const auto isUnused = [&](uint16_t id) {
        const ScreenPage& page = *screen.page(id);
        // A special page is passed over even if it is empty. Other pages qualify if they are
        // default pages or have nothing on them.
        return !page.isSpecialPage() && (page.isDefaultPage() || page.isEmpty());
    };
    const auto unused = std::ranges::find_if(screen.pageIds(), isUnused);
    // Takes the first match in the order of the page ids. If every page is in use, nothing gets
    // selected, and a later import throws for want of a destination.
    if (unused != screen.pageIds().end()) screens->tiles().selectPageIds({*unused});
}

} // namespace

void importScreenPackage(AppPanel* currentPage, const quor::String& path) {
    const std::shared_ptr<Setup> setup = CurrentSetup::instance().get();
    // Without a setup the import ends silently, whereas a locked one is reported.
    if (!setup) return;
    if (setup->getSetupKind() == Setup::Kind::Locked)
        throw quor::Exception(translate("Can't import into a locked setup."));
    const std::shared_ptr<Setup> package = openSetupWithProgress(currentPage, path);
    // Nothing was opened, so there is nothing to import and no further message.
    if (!package) return;
    if (package->getSetupKind() != Setup::Kind::ScreenPackage)
        throw quor::Exception(translate("File does not appear to be a screen package."));

    // Looked up only now because this can clear the selection in "Design", which a file of the
    // wrong kind shouldn't do.
    ScreenPage& destination = destinationOfPackage(currentPage);
    const Screen& screen = package->part<Screen>();
    // Only the first page counts: if it is empty, the import fails even when later pages have
    // content. `first` points into `package`, which therefore has to live until the assignment is
    // done.
    const ScreenPage* const first =
        screen.pageIds().empty() ? nullptr : screen.page(screen.pageIds().front());
    if (!first || first->isEmpty())
        throw quor::Exception(translate("A suitable screen was not found in the screen package."));
    LibraryPageAssignment(*first, destination).assign();
}

void addScreenPackages(Shell& shell) {
    shell.openers.add({.opens = isScreenPackageFile,
                       .open =
                           [&shell](const quor::String& path) {
                               runGuarded(&shell.window,
                                          [&] { importScreenPackage(shell.pages.currentPage(), path); });
                           },
                       .needsSetup = true,
                       .prepareAtStart = [&shell] { selectUnusedPage(shell.pages.currentPage()); }});
    setScreenPackageSaver([](const UserTask& task) {
        quor::logging::Log::writeInfo("AppMainFrame::saveScreenPackage");
        SetupSaver::instance().saveScreenPackage(task);
    });
}
