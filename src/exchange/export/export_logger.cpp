/*
 * Builds the record table for displays with logging and, on request, the logger's own setup from
 * the same exported items. buildLoggerSetup needs only the root item, so it also serves for the
 * unpacked image of a locked setup.
 */
#include "exchange/export/export_steps.h"
#include "framework/base/translate.h"
#include "logdata/logger/log_setup_extractor.h"
#include "logdata/logger/record_table_builder.h"
#include "setup/displaytypes/display_type_info.h"

void buildRecordTable(SetupExport& work) {
    if (!work.display.hasLogging) return;
    work.report.info(quor::translate("Building record table..."));
    const RecordTable table = RecordTableBuilder(work.store.root()).build(CanLogging::Messages);
    for (const quor::String& warning : table.warnings()) work.report.warning(warning);
    // Comes after the table is built, from the same root.
    if (work.options.withLoggerSetup) work.result.loggerSetup = buildLoggerSetup(work.store.root());
}

std::string buildLoggerSetup(Velmora5::ItemHandle exportedRoot) {
    const std::vector<char> file = LogSetupExtractor(exportedRoot, CanLogging::Messages).session().toBytes();
    return {file.begin(), file.end()};
}
