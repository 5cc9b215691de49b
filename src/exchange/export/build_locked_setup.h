#pragma once

#include "exchange/export/export_setup.h"
#include "exchange/locked/locked_setup.h"

/// Exports a setup's file as a locked setup. Nobody may change the file meanwhile. Can be called in any
/// thread, and throws like `exportSetup`.
LockedSetup buildLockedSetup(const quor::String& setupPath, const LockedSetupOptions& options = {},
                             const ExportReport& report = {});
