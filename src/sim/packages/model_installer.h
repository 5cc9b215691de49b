#pragma once

#include "sim/packages/package.h"

namespace JwModelPackageLocal {

enum class FirmwareStorage {
    Embedded,   ///< stored and programmed with the setup
    Independent ///< stays in the package, and is programmed separately
};

/// Replaces the setup's model: its identity, its firmware, and all signals that are received and sent on its
/// port. This is one undo step. Returns false and changes nothing if a problem was reported.
bool installPackage(const Package& package, Setup& setup, FirmwareStorage storage, bool isProtected,
                    quor::parsers::Reporter& reporter);

/// Installs the setup's model again from its package, and stores the firmware in the same way as before. If
/// the model was protected, it stays protected.
bool reloadModel(Setup& setup, quor::parsers::Reporter& reporter);

} // namespace JwModelPackageLocal
