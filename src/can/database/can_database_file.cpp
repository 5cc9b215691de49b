/*
 * Loads a CAN file whole and gives callers its DBC text in the same form, whether or not it was
 * protected.
 */
#include "can/database/can_database_file.h"

#include "can/database/protected_can_file.h"
#include "framework/base/paths.h"
#include "framework/base/translate.h"
#include "framework/services/files.h"
#include "widgets/dialogs/run_unless_aborted.h"

using quor::String;

CanDatabaseFile readCanDatabaseFile(const String& path) {
    std::string bytes = quor::readFileBytes(path);
    // An empty result means that the bytes are not a protected file; they then pass on unchanged.
    std::optional<std::string> secret = readProtectedCanFile(bytes);
    const bool isProtected = secret.has_value();
    return {quor::fileName(path), isProtected ? *std::move(secret) : std::move(bytes), isProtected};
}

std::optional<CanDatabaseFile> readCanDatabaseFileWithProgress(wxWindow* window, const String& path) {
    // The path is captured by value, so the reading thread doesn't depend on the caller's string.
    return runUnlessAborted(window, quor::translate("Import CAN"),
                            [path] { return readCanDatabaseFile(path); });
}
