#pragma once

#include <optional>
#include <string>
#include <vector>

#include "framework/base/string.h"

class Setup;
namespace quor::parsers {
class Reporter;
}

namespace JwModelPackageLocal {

struct DbcReference {
    quor::String path; ///< the path in the archive
    std::string bytes;
};

/// A "*.jwxmodel" file in memory: the firmware of a model, and the frames that it exchanges with the display.
struct Package {
    quor::String name;
    quor::String epk; ///< the identity of the firmware's build
    std::optional<quor::String> ipcHash;
    std::string firmware;
    bool isProtected = false;
    std::vector<DbcReference> receive;  ///< what the display receives from the model
    std::vector<DbcReference> transmit; ///< what the display sends to the model
    quor::String sourceFile;

    /// Installs the package in a setup, with its firmware embedded. Throws a quor::Exception that lists all
    /// problems.
    void install(Setup& setup) const;
};

/// Reads and checks a package. Empty if a problem was reported.
std::optional<Package> loadPackage(const quor::String& path, quor::parsers::Reporter& reporter);
/// Does the same, but throws a quor::Exception that lists all problems.
Package loadPackage(const quor::String& path);

} // namespace JwModelPackageLocal
