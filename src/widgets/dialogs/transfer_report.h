#pragma once

#include "framework/base/transfer_log.h"

class wxWindow;

enum class TransferKind { SetupExport, SetupImport };

/// Informs the user about a failure, errors and warnings, if there are any. All messages are written to a
/// log, whose path is `path` with ".log" added. Without a path, there is no log.
void reportTransferResult(wxWindow* parent, const TransferLog& messages, TransferKind kind, bool hasFailed,
                          const quor::String& path = {});
