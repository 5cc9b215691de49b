#pragma once

#include "exchange/xml/transfer_log.h"

struct Shell;
class wxWindow;

/// The commands that export the open setup and move it, or components of it, through files of other formats.
/// Also has locked setups saved by themselves.
void addTransferCommands(Shell& shell);

enum class TransferDirection { Export, Import };

/// Writes the messages into the path with ".log" behind it, and tells the user of a failure, of errors and of
/// warnings. Without messages it does nothing.
void reportTransferResult(wxWindow* parent, const TransferLog& messages, const quor::String& path,
                          TransferDirection direction, bool hasFailed);
