#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "exchange/export/firmware_check.h"
#include "framework/base/log.h"
#include "framework/base/string.h"
#include "setup/displaytypes/firmware_version.h"

class Setup;

namespace quor {
class BackgroundTask;
class WorkProgress;
} // namespace quor

struct ExportSetupOptions {
    /// The firmware of the display that gets the setup. If it is set, there is a warning for each feature
    /// that the firmware lacks.
    std::optional<FirmwareVersion> firmware = {};
    /// True to also make the logger's own setup, if the display has a logger.
    bool withLoggerSetup = false;
    /// True to store the image's length in it. Otherwise the length is 0.
    bool patchesLength = true;
    /// The serial numbers of the only displays that accept the setup. If empty, the setup's own restriction
    /// applies.
    std::vector<uint32_t> serialNumbers = {};
};

/// Receives the messages and the progress of an export, in the thread that runs it. Both may be missing.
struct ExportReport {
    using Sink = std::function<void(quor::logging::Level, const quor::String&)>;

    Sink sink = {};
    quor::WorkProgress* progress = nullptr; ///< also used to cancel the export

    static ExportReport of(quor::BackgroundTask& task);

    void info(const quor::String& text) const;
    void warning(const quor::String& text) const;
    /// Reports the progress, from 0 to 1. Throws a quor::OperationAbortedException if the export is
    /// cancelled.
    void proceed(double fraction) const;
};

/// Reports the errors of the Setup Check as warnings.
void tellSetupErrors(const Setup& setup, const ExportReport& report);

struct ExportedSetup {
    uint16_t displayType = 0;
    std::string image;       ///< see exchange/export/device_image.h
    std::string loggerSetup; ///< empty unless it was requested
    std::vector<UsedFeature> features;
};

/// Exports a setup as the image that a display or the simulator runs. Throws a quor::Exception if it fails,
/// and a quor::OperationAbortedException if it is cancelled.
///
/// Can be called in any thread. To export the open setup, write it with `Setup::saveCopy` first.
ExportedSetup exportSetup(const quor::String& setupPath, const ExportSetupOptions& options = {},
                          const ExportReport& report = {});
/// Exports a setup that this thread has opened as a preview. The setup isn't changed.
ExportedSetup exportSetup(Setup& saved, const ExportSetupOptions& options = {},
                          const ExportReport& report = {});
