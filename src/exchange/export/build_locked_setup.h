#pragma once

#include "exchange/export/export_setup.h"
#include "exchange/locked/locked_setup.h"

/// Exports a setup's file, which nobody changes meanwhile. Serves any thread, and throws as `exportSetup`
/// does.
LockedSetup buildLockedSetup(const quor::String& setupPath, const LockedSetupOptions& options = {},
                             const ExportReport& report = {});
