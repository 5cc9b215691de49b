#pragma once

#include "sim/packages/diagnostics.h"

class Setup;
class SetupItem;

namespace JwModelPackageLocal {

// These functions change an installed model. Each change is one undo step. If a change is impossible, the
// functions with a reporter report the reason, return false, and change nothing.

/// Hides or shows the model's signals. If the setup was protected when it was opened, the signals can't be
/// shown.
bool setProtection(Setup& setup, bool isProtected, quor::parsers::Reporter& reporter);
/// Removes the model with its firmware, and all signals that are received and sent on its port.
bool removeJwxModel(Setup& setup, quor::parsers::Reporter& reporter);
/// Removes the firmware from the setup. The model's identity and its signals stay.
bool eraseEmbeddedModelFirmware(Setup& setup, quor::parsers::Reporter& reporter);
/// Sets the folder that `getModelProjectFolder` returns. Throws a quor::Exception if the setup's model can't
/// be changed.
void changeProjectLocation(Setup& setup, const quor::String& folder);

// Functions that the installation uses, too. The caller makes the undo step.

void checkEditableModelSetup(const Setup& setup, Diagnostics& diagnostics);
bool hasModelPort(const Setup& setup);
void applyProtection(Setup& setup, bool isProtected);
/// Removes the firmware from the model's item. Returns false if that fails.
bool clearEmbeddedFirmware(SetupItem& model);

} // namespace JwModelPackageLocal
