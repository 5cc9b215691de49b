#pragma once

#include <memory>

#include "exchange/xml/transfer_steps.h"
#include "framework/base/string.h"
#include "framework/base/transfer_log.h"

class Setup;

// Setups as readable XML, to compare setups and to generate them with other tools. To be used in the UI
// thread. Needs neither a window nor an X11 display.

/// Writes the setup. Returns messages for the user. Throws a quor::Exception and leaves an existing file
/// unchanged if writing fails.
TransferLog writeDisplaySetupXml(Setup& setup, const quor::String& path,
                                 const TransferProgress& progress = {});

struct ImportedSetup {
    std::shared_ptr<Setup> setup; ///< null if the import has failed
    TransferLog messages;
};

/// Makes a new setup from an XML file. The setup has no file of its own. Errors are among the messages; only
/// a quor::OperationAbortedException is thrown.
ImportedSetup readDisplaySetupXml(const quor::String& path, const TransferProgress& progress = {});
/// Reads a file as XML if its name ends in ".xml"; otherwise opens it as a setup.
ImportedSetup loadSetupForImport(const quor::String& path, const TransferProgress& progress = {});
