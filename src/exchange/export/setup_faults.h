#pragma once

#include "exchange/export/export_setup.h"
#include "framework/base/string_list.h"

/// The errors that Setup Check lists for an open setup. The copy that is exported isn't checked, and the
/// export may be all that others get.
quor::StringList listSetupFaults(const Setup& setup);
/// Tells each as a warning. The answer leaves out what the export finds again.
ExportReport tellSetupFaults(const quor::StringList& faults, const ExportReport& report);
