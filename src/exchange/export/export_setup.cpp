/*
 * Turns a saved setup into the image for a display. exportSetup rejects screen packages, takes the
 * finished image out of a locked setup, and compiles other setups. For this, compileSetup passes
 * one SetupExport through a fixed list of steps, which change its store and fill its result, and
 * then writes the image. Both ways end with the same work on the length and the firmware warnings.
 */
#include "exchange/export/export_setup.h"

#include "exchange/export/device_image.h"
#include "exchange/export/export_steps.h"
#include "exchange/locked/locked_setup.h"
#include "framework/base/translate.h"
#include "framework/services/background_task.h"
#include "setup/model/serial_restriction.h"
#include "setup/model/setup.h"
#include "setup/model/setup_check_model.h"

using quor::translate;
using quor::logging::Level;

namespace {

struct ExportStep {
    const char* message; ///< may be null
    void (*run)(SetupExport&);
};

// The order matters. For example, turnNeedles and replaceRoundTachos add pictures as PNG files,
// which convertPictures must find still unconverted.
constexpr ExportStep exportSteps[] = {
    {nullptr, dropDisabledPages},
    {nullptr, dropUnusedImages},
    {nullptr, dropDisabledChannels},
    // Done before the following steps change the user's gauges.
    {nullptr, listFeatures},
    {nullptr, dropLostConditions},
    {nullptr, rewriteTolerances},
    {nullptr, lightLampsByTheirInputs},
    {"Optimizing setup...", optimizeSetup},
    {nullptr, fixPlaceholderTexts},
    {nullptr, turnNeedles},
    {nullptr, replaceRoundTachos},
    {nullptr, insertCanMasks},
    {nullptr, resolveCrcs},
    {nullptr, buildRecordTable},
    {"Checking font usage...", checkFontUsage},
    {"Building font tables...", buildFontTables},
    {nullptr, convertPictures},
};

ExportedSetup compileSetup(Setup& saved, const ExportSetupOptions& options, const ExportReport& report) {
    SetupExport work(saved, options, report);
    if (!options.serialNumbers.empty()) storeSerialRestriction(work.contents, options.serialNumbers);
    double done = 0;
    for (const ExportStep& step : exportSteps) {
        // Also the point where a cancelled export stops. The extra part in the divisor is for
        // writing the image: with 17 steps, progress goes from 0 to 17/18, and exportSetup reports
        // the final 1.
        report.proceed(done++ / (std::size(exportSteps) + 1));
        if (step.message) report.info(translate(step.message));
        step.run(work);
    }
    report.proceed(done / (std::size(exportSteps) + 1));
    work.result.image = writeDeviceImage(work.display.id, work.store);
    // A member isn't moved implicitly on return, so without std::move the image would be copied.
    return std::move(work.result);
}

ExportedSetup unpackLockedSetup(const Setup& saved, const ExportSetupOptions& options) {
    const LockedSetup locked(saved.getSession());
    ExportedSetup result{.image = locked.setupBinary(), .loggerSetup = {}, .features = locked.features()};
    // The logger's setup isn't taken from the locked setup but extracted from its image.
    if (options.withLoggerSetup && saved.getDisplayType().hasLogging)
        result.loggerSetup = buildLoggerSetup(openDeviceImage(result.image).root());
    return result;
}

} // namespace

ExportReport ExportReport::of(quor::BackgroundTask& task) {
    // The report refers to the task, so it must not outlive it.
    return {[&task](Level level, const quor::String& text) { task.postMessage(level, text); },
            &task.workProgress()};
}

void ExportReport::info(const quor::String& text) const {
    if (sink) sink(Level::Info, text);
}

void ExportReport::warning(const quor::String& text) const {
    if (sink) sink(Level::Warning, text);
}

void ExportReport::proceed(double fraction) const {
    // Without a progress object, the export can't be cancelled through the report.
    if (!progress) return;
    progress->throwIfCancelled();
    progress->setFraction(fraction);
}

void tellSetupErrors(const Setup& setup, const ExportReport& report) {
    for (const auto& item : setup.getSetupCheck().rows())
        if (item->severity == SetupCheckSeverity::Error)
            report.warning(translate("Setup Check: %0").arg(item->message));
}

ExportedSetup exportSetup(const quor::String& setupPath, const ExportSetupOptions& options,
                          const ExportReport& report) {
    // The preview lives until the call has returned, so the result must not refer to it.
    return exportSetup(*Setup::openPreview(setupPath), options, report);
}

ExportedSetup exportSetup(Setup& saved, const ExportSetupOptions& options, const ExportReport& report) {
    if (saved.getSetupKind() == Setup::Kind::ScreenPackage)
        throw quor::Exception(translate("A package of screens can't be exported for a display."));
    ExportedSetup result = saved.getSetupKind() == Setup::Kind::Locked ? unpackLockedSetup(saved, options)
                                                                       : compileSetup(saved, options, report);
    result.displayType = saved.getDisplayType().id;
    if (options.patchesLength) patchImageLength(result.image);
    if (options.firmware)
        for (const quor::String& text : firmwareWarnings(result.features, *options.firmware))
            report.warning(text);
    // Can still throw: an export that is cancelled at the very end gives no result.
    report.proceed(1);
    return result;
}
