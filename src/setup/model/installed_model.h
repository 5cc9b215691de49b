#pragma once

#include "setup/model/setup_item.h"

/// Returns the item of the model package that is installed in a setup, or null.
quor::RCPtr<SetupItem> installedModelItem(const Setup& setup);
/// Returns the folder of the project from which the user builds models for this setup. Empty if none was
/// chosen.
quor::String getModelProjectFolder(const Setup& setup);

/// Returns the path of the package file from which the model was installed. Empty without a model.
quor::String modelPackagePath(const Setup& setup);

/// True if the setup contains the model's firmware. Otherwise the firmware is programmed separately.
bool hasEmbeddedModelFirmware(const Setup& setup);

/// True if the setup isn't null, its display can run models, and it isn't locked.
bool canChangeModel(const Setup* setup);
