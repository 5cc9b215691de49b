/*
 * Registers an opener for files with the extension "dbc", which brings the CAN page to the front
 * and hands it the path.
 */
#include "app/shell/can_databases.h"

#include "app/shell/configure_tab.h"
#include "app/shell/shell.h"
#include "can/pages/can_tab.h"
#include "framework/base/exception.h"
#include "framework/base/paths.h"
#include "framework/base/translate.h"
#include "widgets/frames/frame.h"
#include "widgets/windows/run_guarded.h"

void importCanDbc(ConfigureTab& pages, const quor::String& path) {
    if (!pages.getSetup()) return;
    // The table offers the CAN page for editable setups only, so with a locked one the selection
    // fails.
    if (!pages.selectPageByName("can"))
        throw quor::Exception(quor::translate("Can't import into a locked setup."));
    if (auto* const page = dynamic_cast<CanTab*>(pages.currentPage())) page->importDbc(path);
}

void addCanDatabases(Shell& shell) {
    // The extension is compared in lower case, so "CAR.DBC" matches too.
    const auto isDbcFile = [](const quor::String& path) { return quor::lowerExtensionNoDot(path) == "dbc"; };
    const auto open = [&shell](const quor::String& path) {
        runGuarded(&shell.window, [&] { importCanDbc(shell.pages, path); });
    };
    shell.openers.add({.opens = isDbcFile, .open = open, .needsSetup = true});
}
