/*
 * Copies the open setup's store into a session of its own, so that the export steps can change
 * items without touching the setup.
 */
#include "exchange/export/export_steps.h"

#include "setup/model/setup.h"

SetupExport::SetupExport(Setup& setup, const ExportSetupOptions& options, const ExportReport& report)
    : setup(setup), display(setup.getDisplayType()), options(options), report(report) {
    if (VM5_copyContents(setup.getRoot()->storeItem(), store.root()) != 0)
        throw quor::Exception(store.lastErrorString());
    contents = Velmora5::getItemAt(store.root(), setup.getInfoItem()->getTid(), 0);
}
