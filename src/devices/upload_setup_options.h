#pragma once

#include "framework/base/string.h"

namespace Display {

/// What is uploaded, and which questions are answered beforehand.
struct UploadSetupOptions {
    /// Nobody is asked: what would need an answer fails. It goes with none of the options for raw setups,
    /// firmware and the log.
    bool unattended = false;
    bool allowDisplayMismatch = false;
    /// The setup's own file goes along, to a display that keeps it.
    bool enableSetupDownload = false;
    /// Empty for the open setup.
    quor::String fileName = {};
    /// The file is an exported image, or the package of one.
    bool rawSetup = false;
    /// The path of a logger's setup that goes with a raw one.
    quor::String rawLoggerSetup = {};
    bool checkFirmwareUpdate = true;
    bool acceptFirmwareUpdate = false;
    bool acceptEraseLog = false;
};

} // namespace Display
