#pragma once

#include "setup/model/setup_item.h"

/// The item of the model package that is installed in a setup; null when there is none, and for displays that
/// run no models.
quor::RCPtr<SetupItem> installedModelItem(const Setup& setup);
/// The folder of the project from which the user builds models for this setup; empty when none was chosen.
quor::String getModelProjectFolder(const Setup& setup);

/// The package file from which the model was installed; empty without a model.
quor::String modelPackagePath(const Setup& setup);

/// Whether the setup carries the model's firmware. Otherwise that is programmed by itself.
bool hasEmbeddedModelFirmware(const Setup& setup);

/// Whether there is a setup, its display runs models, and it isn't locked.
bool canChangeModel(const Setup* setup);
