#pragma once

#include "setup/model/setup_item.h"

/// The item of the model package that is installed in a setup; null when there is none, and for displays that
/// run no models.
quor::RCPtr<SetupItem> installedModelItem(const Setup& setup);
/// The folder of the project from which the user builds models for this setup; empty when none was chosen.
quor::String getModelProjectFolder(const Setup& setup);
