#pragma once

#include <memory>

#include "exchange/xml/transfer_steps.h"
#include "framework/base/string.h"
#include "framework/base/transfer_log.h"

class Setup;

// A setup in the program's own words, to compare setups and to generate them with other tools. All of this
// belongs to the UI thread, and needs no display.

/// Answers the problems that didn't stop it. Throws a quor::Exception otherwise, and leaves a former file
/// whole.
TransferLog writeDisplaySetupXml(Setup& setup, const quor::String& path,
                                 const TransferProgress& progress = {});

struct ImportedSetup {
    std::shared_ptr<Setup> setup; ///< null when it has failed
    TransferLog messages;
};

/// Makes a new setup, which has no file. Throws a quor::OperationAbortedException alone.
ImportedSetup readDisplaySetupXml(const quor::String& path, const TransferProgress& progress = {});
/// The same for a name that ends in ".xml"; any other file is opened as a setup.
ImportedSetup loadSetupForImport(const quor::String& path, const TransferProgress& progress = {});
