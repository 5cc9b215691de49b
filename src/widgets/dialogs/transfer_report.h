#pragma once

#include "framework/base/transfer_log.h"

class wxWindow;

enum class TransferKind { SetupExport, SetupImport, SignalImport };

/// Tells the user of a failure, of errors and of warnings. Without messages it does nothing. The log, the
/// path with ".log" behind it, has all of them; there is none without a path.
void reportTransferResult(wxWindow* parent, const TransferLog& messages, TransferKind kind, bool hasFailed,
                          const quor::String& path = {});
