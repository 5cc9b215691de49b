#pragma once

#include "sim/packages/diagnostics.h"

class Setup;
class SetupItem;

namespace JwModelPackageLocal {

// What changes an installed model. Each is one undo step or nothing, and answers false when it has reported
// why not.

/// Hides the model's signals, or shows them. A setup that was opened with protection keeps it.
bool setProtection(Setup& setup, bool isProtected, quor::parsers::Reporter& reporter);
/// With its firmware and all that is received and sent on its port.
bool removeJwxModel(Setup& setup, quor::parsers::Reporter& reporter);
/// The model's identity and signals stay.
bool eraseEmbeddedModelFirmware(Setup& setup, quor::parsers::Reporter& reporter);
/// See `getModelProjectFolder`. Throws a quor::Exception in a setup that can't have one.
void changeProjectLocation(Setup& setup, const quor::String& folder);

// What these share with the installation. They write in the caller's undo step.

void checkEditableModelSetup(const Setup& setup, Diagnostics& diagnostics);
bool hasModelPort(const Setup& setup);
void applyProtection(Setup& setup, bool isProtected);
/// Whether the model's item is without firmware now.
bool clearEmbeddedFirmware(SetupItem& model);

} // namespace JwModelPackageLocal
