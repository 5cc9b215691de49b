/*
 * Reports the errors of Setup Check ahead of an export, and filters the same messages out of what
 * the export reports later.
 */
#include "exchange/export/setup_faults.h"

#include <algorithm>

#include "framework/base/translate.h"
#include "setup/model/setup.h"
#include "setup/model/setup_check_model.h"

using quor::String;

quor::StringList listSetupFaults(const Setup& setup) {
    quor::StringList faults;
    for (const auto& item : setup.getSetupCheck().rows())
        if (item->severity == SetupCheckSeverity::Error) faults.push_back(item->message);
    return faults;
}

ExportReport tellSetupFaults(const quor::StringList& faults, const ExportReport& report) {
    for (const String& fault : faults) report.warning(quor::translate("Setup Check: %0").arg(fault));
    // Captures copies, because the returned report is used after this call. Messages are compared
    // without the "Setup Check" prefix, and must match exactly.
    const auto sink = [faults, report](quor::logging::Level level, const String& text) {
        if (report.sink && std::ranges::count(faults, text) == 0) report.sink(level, text);
    };
    return {sink, report.progress};
}
