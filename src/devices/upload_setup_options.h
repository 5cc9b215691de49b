#pragma once

#include "framework/base/string.h"

namespace Display {

/// The files to upload, and which questions to the user are skipped.
struct UploadSetupOptions {
    /// The user is never asked. If an answer is needed, the upload fails. This can't be combined with the
    /// options for raw setups, firmware and the log.
    bool unattended = false;
    bool allowDisplayMismatch = false;
    /// Also uploads the original setup, if the display can store it.
    bool enableSetupDownload = false;
    /// Empty for the open setup.
    quor::String fileName = {};
    /// True if the file is an exported image, or a package with one.
    bool rawSetup = false;
    /// The path of a logger setup that is uploaded with a raw setup; may be empty.
    quor::String rawLoggerSetup = {};
    bool checkFirmwareUpdate = true;
    bool acceptFirmwareUpdate = false;
    bool acceptEraseLog = false;
};

} // namespace Display
