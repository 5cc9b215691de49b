#pragma once

#include "framework/base/transfer_log.h"

namespace quor {
class DomElement;
}

/// Tells of each text of a document that didn't count. The other document is what the setup says that was
/// made of the first one. A text that an earlier message quotes isn't told again.
void tellUntakenWords(const quor::DomElement& read, const quor::DomElement& made, TransferLog& messages);
