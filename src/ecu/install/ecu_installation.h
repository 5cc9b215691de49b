#pragma once

#include <cstdint>
#include <string>

#include "ecu/model/ecu_identity.h"
#include "framework/base/string.h"

namespace quorcom {

/// An installed definition, or the request to install or uninstall one.
struct EcuInstallation {
    /// In the installation folder, unless it has a folder of its own.
    quor::String fileName;
    /// Where it was installed from.
    quor::String originalPath;
    bool checkUpdates = true;
    /// With "OriginalPath", "InstallPath" and "FileSha1".
    EcuIdentity identity;
    /// What the manifest holds of these: the identity as JSON, or in older ones only the original path.
    std::string identityText;
    uint64_t fileTime = 0; ///< 0 when the file is missing
    bool skipped = false;  ///< whether installing found it installed already

    /// Empty without a file name.
    quor::String fullPath() const;
    /// The SHA-1 that its identity tells, or else that of its file; empty without either.
    std::string digest() const;

    bool operator==(const EcuInstallation&) const = default;
};

// Both are made when they are missing.

quor::String installationFolder();
quor::String manifestFolder();

quor::String manifestFilePath();
/// The SHA-1 of a file in hexadecimal digits. Throws when it can't be read.
std::string definitionFileDigest(const quor::String& path);
/// Empty for a file that is no QIN archive.
EcuIdentity identityOfDefinitionFile(const quor::String& path);

} // namespace quorcom
