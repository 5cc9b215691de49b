#pragma once

#include <cstdint>
#include <string>

#include "ecu/model/ecu_identity.h"
#include "framework/base/string.h"

namespace quorcom {

/// An installed definition, or a request to install or uninstall one.
struct EcuInstallation {
    /// The name of a file in the installation folder, or the whole path of a file in another one.
    quor::String fileName;
    /// The path from which it was installed.
    quor::String originalPath;
    bool checkUpdates = true;
    /// May include "OriginalPath", "InstallPath" and "FileSha1".
    EcuIdentity identity;
    /// The text in the manifest: the identity as JSON, or only the original path in older manifests.
    std::string identityText;
    uint64_t fileTime = 0; ///< 0 if the file is missing
    bool skipped = false;  ///< whether the definition was skipped, as it was already installed

    /// Returns an empty path if there is no file name.
    quor::String fullPath() const;
    /// Returns the SHA-1 in the identity, or else that of the file. It is empty if there is neither.
    std::string digest() const;

    bool operator==(const EcuInstallation&) const = default;
};

// These functions create the folder if it is missing.

quor::String installationFolder();
quor::String manifestFolder();

quor::String manifestFilePath();
/// Returns the SHA-1 of a file in hexadecimal digits. Throws if the file can't be read.
std::string definitionFileDigest(const quor::String& path);
/// Returns the identity of a QIN archive. It is empty for any other file.
EcuIdentity identityOfDefinitionFile(const quor::String& path);

} // namespace quorcom
