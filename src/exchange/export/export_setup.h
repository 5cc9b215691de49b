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
    /// That of the display which gets the setup. With it, each feature that it lacks is a warning.
    std::optional<FirmwareVersion> firmware = {};
    /// Also makes the logger's own setup, if the display has a logger.
    bool withLoggerSetup = false;
    /// Whether the image tells its length. Otherwise it has zeros there.
    bool patchesLength = true;
    /// Of the only displays that shall take the setup. With none, the setup's own restriction stays.
    std::vector<uint32_t> serialNumbers = {};
};

/// Who hears of an export, on the thread that runs it. Both may be missing.
struct ExportReport {
    using Sink = std::function<void(quor::logging::Level, const quor::String&)>;

    Sink sink = {};
    quor::WorkProgress* progress = nullptr; ///< also tells when the export shall stop

    static ExportReport of(quor::BackgroundTask& task);

    void info(const quor::String& text) const;
    void warning(const quor::String& text) const;
    /// From 0 to 1. Throws a quor::OperationAbortedException once the export is cancelled.
    void proceed(double fraction) const;
};

/// Where nobody sees the list of Setup Check: tells its errors as warnings.
void tellSetupErrors(const Setup& setup, const ExportReport& report);

struct ExportedSetup {
    uint16_t displayType = 0;
    std::string image;       ///< see exchange/export/device_image.h
    std::string loggerSetup; ///< a store's file; empty unless it was asked for
    std::vector<UsedFeature> features;
};

/// Turns a setup into what a display or the simulator runs. Of a locked setup, that is the image inside.
/// Throws a quor::Exception when it fails, and a quor::OperationAbortedException when it is cancelled.
///
/// Any thread may export a file, and many at once. The open setup gets there by `Setup::saveCopy`.
ExportedSetup exportSetup(const quor::String& setupPath, const ExportSetupOptions& options = {},
                          const ExportReport& report = {});
/// The same for a file that this thread has opened as a preview. The setup stays as it is.
ExportedSetup exportSetup(Setup& saved, const ExportSetupOptions& options = {},
                          const ExportReport& report = {});
