#pragma once

#include "sim/packages/package.h"

namespace JwModelPackageLocal {

enum class FirmwareStorage {
    Embedded,   ///< stored and programmed with the setup
    Independent ///< stays in the package, and is programmed by itself
};

/// Puts a model in the place of the setup's last one: its identity, its firmware, and all that is received
/// and sent on its port. That is one undo step, or nothing at all. False when a problem was reported.
bool installPackage(const Package& package, Setup& setup, FirmwareStorage storage, bool isProtected,
                    quor::parsers::Reporter& reporter);

/// The same from the file of the installed model, with the storage that it has. Protection is never weakened.
bool reloadModel(Setup& setup, quor::parsers::Reporter& reporter);

} // namespace JwModelPackageLocal
