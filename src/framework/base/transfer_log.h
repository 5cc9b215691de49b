#pragma once

#include <vector>

#include "framework/base/log.h"
#include "framework/base/string.h"

struct TransferMessage {
    quor::logging::Level level;
    quor::String text;
};

/// What an export or an import has to tell, in its order.
using TransferLog = std::vector<TransferMessage>;
